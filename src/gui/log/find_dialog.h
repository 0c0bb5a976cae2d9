#pragma once

#include <QDialog>
#include <QTextDocument>

class QCheckBox;
class QLabel;
class QLineEdit;
class QPushButton;
class QRadioButton;

namespace Gui {

class LogEdit;

/// Finds and replaces in a `LogEdit`, beside which it stays open.
class FindDialog : public QDialog {
  public:
    enum class Purpose { Find, Replace };

    explicit FindDialog(LogEdit *log);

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

    LogEdit *log_;
};

} // namespace Gui
