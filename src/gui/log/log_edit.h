#pragma once

#include <cstddef>
#include <deque>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include <QKeySequence>
#include <QPlainTextEdit>
#include <QTimer>

class QAction;

namespace Gui {

class FindDialog;

/// The text of every log and of the text editor, with search, filter and print, and a context menu that its owner
/// fills. A log keeps no undo history; `setUndoRedoEnabled` switches it on for editing. While a filter is active, the
/// control shows another document, with the matching lines only, and nothing can be edited.
class LogEdit : public QPlainTextEdit {
    Q_OBJECT

  public:
    explicit LogEdit(QWidget *parent = nullptr);

    /// Many lines arrive little by little, so that the window stays usable. All other operations count them in.
    void AddLines(const std::vector<std::string> &lines);
    /// Replaces the last line when `keyLength` is below 1, or when that many characters after the first `prefixLength`
    /// are the same in both; adds the line otherwise.
    void UpdateLastLine(const std::string &line, int keyLength, int prefixLength);
    void Clear();
    /// Removes the filter. The new text counts as unmodified.
    void SetText(const QString &text);
    /// The same with a document of `NewDocument`, which may have been filled on another thread. Takes it over.
    void SetDocument(QTextDocument *document);
    static QTextDocument *NewDocument(const QFont &font);
    /// All lines, also those that a filter hides.
    QTextDocument *Document();
    void SetReadOnly(bool readOnly);

    enum class AutoScroll { Never, AtEnd, Always }; ///< AtEnd: while the last line is in view
    /// What new lines do to the view. Never at first.
    void SetAutoScroll(AutoScroll autoScroll) { autoScroll_ = autoScroll; }
    void SetFixedPitchFont();
    void ScrollToTop();
    void ScrollToEnd();
    /// "Line: 1  Col: 1"
    std::string CaretText() const;

    /// Selects the next hit after the selection, or backward the one before it; never starts again at the other end.
    bool Find(const QString &text, QTextDocument::FindFlags options);
    /// Brings the count-th occurrence of a whole word to the top of the view.
    void GoToOccurrence(const std::string &text, int count);
    /// Replaces the selection if it is exactly that text.
    void Replace(const QString &text, const QString &replacement);
    /// Every hit in the selection, or in the whole text without one. Returns their number.
    int ReplaceAll(const QString &text, const QString &replacement, QTextDocument::FindFlags options);

    /// Works on the lines that are shown, so that filters add up.
    void ApplyFilter(const QString &phrase, bool caseSensitive);
    void RemoveFilter();
    bool IsFiltered() const { return document() != text_; }

    /// Prints what is shown on the printer in use. `margin` is a fraction of the page.
    void Print(const std::string &title, double margin);

    enum class Needs { Nothing, Selection, Editing };
    /// Adds an entry to the context menu. Its shortcut works while the control has the focus.
    QAction *AddCommand(const char *name, const char *caption, QKeySequence shortcut, Needs needs,
                        std::function<void()> run);
    void AddSeparator();
    /// Adds what every log offers, from finding to copying, and a separator. An editor also replaces and pastes.
    void AddTextCommands(bool forEditor);

    void CloseFindDialog();

  signals:
    void CaretMoved();

  protected:
    void keyPressEvent(QKeyEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    QMimeData *createMimeDataFromSelection() const override;

  private:
    void AddWaitingLines(std::size_t count);
    void AddAllWaitingLines() { AddWaitingLines(waiting_.size()); }
    void Show(QTextDocument *document);
    void UpdateCommands();
    void ShowFilterPrompt();

    QTextDocument *text_;
    std::deque<std::string> waiting_;
    QTimer waitingTimer_;
    AutoScroll autoScroll_ = AutoScroll::Never;
    FindDialog *findDialog_;
    bool readOnly_ = false;
    std::vector<std::pair<QAction *, Needs>> commands_;
};

} // namespace Gui
