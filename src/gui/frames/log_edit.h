#pragma once

#include <string>
#include <string_view>
#include <vector>

#include <QPlainTextEdit>

class QPrinter;

namespace Gui {

class FindDialog;

/// The text of every log and of the text editor, with search, filter and print. A log keeps no undo history; switch it
/// on with `setUndoRedoEnabled` for editing. Call `Document` for the text: while a filter is active, the control shows
/// a document with the matching lines only, and nothing can be edited.
class LogEdit : public QPlainTextEdit {
  public:
    explicit LogEdit(QWidget *parent = nullptr);
    ~LogEdit() override;

    void AddLines(const std::vector<std::string> &lines);
    /// Replaces the last line when `keyLength` is below 1, or when that many characters after the first `prefixLength`
    /// are the same in both; adds the line otherwise.
    void UpdateLastLine(const std::string &line, int keyLength, int prefixLength);
    void Clear();
    /// Also removes the filter. The new text counts as unmodified.
    void SetText(const QString &text);
    /// All lines, also those that a filter hides.
    const QTextDocument *Document() const { return document_; }
    bool IsModified() const { return document_->isModified(); }
    void SetModified(bool modified) { document_->setModified(modified); }
    void SetReadOnly(bool readOnly);

    void SetFixedPitchFont();
    void ScrollToTop();
    void ScrollToEnd();
    /// "Line: 1  Col: 1"
    std::string CaretText() const;

    /// Selects the next hit after the selection, or the one before it. It doesn't start again at the other end.
    bool Find(const QString &text, QTextDocument::FindFlags flags);
    /// Scrolls the count-th occurrence of a whole word to the top.
    void GoToOccurrence(const std::string &text, int count);
    /// All hits in the selection, in the whole text without one.
    int ReplaceAll(const QString &text, const QString &replacement, QTextDocument::FindFlags flags);

    /// Of the lines that are shown: filters add up.
    void ApplyFilter(const QString &phrase, bool caseSensitive);
    void RemoveFilter();
    bool IsFiltered() const { return document() != document_; }

    /// What is shown, on the printer that the user has chosen. `margin` is a fraction of the page.
    void Print(const std::string &title, double margin = 0);
    void PrintOn(QPrinter &printer, double margin) const;

    void ShowFindDialog();
    void ShowReplaceDialog();
    void FindNext();
    void ShowFilterPrompt();
    void CloseFindDialog();

  private:
    QTextDocument *NewDocument();
    void Show(QTextDocument *document);

    QTextDocument *document_;
    FindDialog *findDialog_ = nullptr;
    bool readOnly_ = false;
};

} // namespace Gui
