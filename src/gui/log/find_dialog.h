#pragma once

#include <functional>
#include <optional>

#include <QDialog>
#include <QTextDocument>

class QCheckBox;
class QLabel;
class QLineEdit;
class QPushButton;
class QRadioButton;

namespace Gui {

class LogEdit;

/// Finds in a text, beside which it stays open, and replaces in a `LogEdit`.
class FindDialog : public QDialog {
  public:
    enum class Purpose { Find, Replace };

    /// Whether there is a next hit, which it selects; nothing when the user cancels the search.
    using Find = std::function<std::optional<bool>(const QString &text, QTextDocument::FindFlags options)>;

    explicit FindDialog(LogEdit *log);
    /// For a text that can't be changed.
    FindDialog(QWidget *text, Find find);

    void Open(Purpose purpose);
    /// Asks for the text if there is none yet. The search ends where the text does, and the dialog tells when it finds
    /// nothing.
    void FindNext();

    QLineEdit *FindText;
    QLabel *ReplaceLabel;
    QLineEdit *ReplaceText;
    QCheckBox *WholeWord;
    QCheckBox *MatchCase;
    QWidget *Direction;
    QRadioButton *Up;
    QRadioButton *Down;
    QLabel *NothingFound; ///< what the last search has to say
    QPushButton *FindNextButton;
    QPushButton *ReplaceButton;
    QPushButton *ReplaceAllButton;
    QPushButton *CloseButton;

  private:
    QTextDocument::FindFlags Options() const;
    void ReplaceAll();

    const Find find_;
    LogEdit *log_ = nullptr;
};

struct FilterChoice {
    QString phrase;
    bool caseSensitive;
};
/// Nothing when the user would rather see all lines.
std::optional<FilterChoice> AskForFilter(QWidget *window);

} // namespace Gui
