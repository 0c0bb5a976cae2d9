#pragma once

#include "gui/frames/work_queue.h"
#include "gui/log/large_text_file.h"
#include "gui/plot/wheel_steps.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <string>

#include <QAbstractScrollArea>
#include <QTemporaryDir>
#include <QTextDocument>
#include <QTextLayout>
#include <QTimer>

namespace Gui {

class FindDialog;

/// Shows a text file of any size at once, to read, search, filter, copy and print. It holds only the lines around those
/// in view, which a worker reads, so that its cost doesn't grow with the file.
class LargeTextView : public QAbstractScrollArea {
    Q_OBJECT

  public:
    explicit LargeTextView(QWidget *parent = nullptr);

    /// From the top. `ReadFailed` tells when the file can't be read.
    void ShowFile(const std::string &path);
    /// Lets go of the file.
    void Close();
    void CloseFindDialog();

    /// As `LogEdit::Find`; nothing when the user cancels.
    std::optional<bool> Find(const QString &text, QTextDocument::FindFlags options);
    /// Shows only lines with the phrase, of those that are shown.
    void ApplyFilter(const QString &phrase, bool caseSensitive);
    void RemoveFilter();

    void SelectAll();
    void Copy();
    /// All that is shown.
    void Print(const std::string &title, double margin);

    /// Writes a copy of the whole file, and goes on with that.
    bool SaveAs(const std::string &path);

    void GoToEnd();
    /// In the file, from 1; 0 while it isn't known.
    int CaretLine() const { return IsFiltered() ? 0 : caretLine_; }
    /// "Line: 1  Col: 1"; the line's number follows a moment later.
    std::string CaretText() const;
    /// The lines in view.
    QString VisibleText() const;
    bool IsEmpty() const { return piece_.lines.empty(); }

  signals:
    void CaretMoved();
    void ReadFailed(const std::string &reason);
    /// The user types, or pastes.
    void EditingWanted();

  protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;

  private:
    /// Each for one of the two queues.
    struct File {
        std::unique_ptr<App::IStreamSource> lines;
        std::unique_ptr<App::IStreamSource> counted;
    };
    /// A line that comes into view, and how many others above it.
    struct Target {
        std::int64_t line = 0;
        int rowsAbove = 0;
    };
    enum class Selection { Ends, Grows };

    bool IsFiltered() const { return shownFile_ != path_; }
    void Open(const std::string &path);
    void GoTo(Target target);
    void ReadAround(std::int64_t position);
    void TakePiece(TextPiece &piece);
    void SetTop(int row);
    void ScrollRows(int rows) { SetTop(top_ + rows); }
    void ShowScrollPosition();
    void ShowWidth();
    void OnScrollBar(int action);

    const TextPiece::Line &LineOf(int row) const { return piece_.lines[static_cast<std::size_t>(row)]; }
    int RowCount() const { return static_cast<int>(piece_.lines.size()); }
    /// Of the last line that begins at the position or before it.
    int RowOf(std::int64_t position) const;
    bool Holds(std::int64_t position) const;
    int RowHeight() const { return fontMetrics().height(); }
    int RowsInView() const { return std::max(viewport()->height() / RowHeight(), 1); }
    int LastRowInView() const { return std::min(top_ + RowsInView(), RowCount()) - 1; }
    int LastTop() const;
    void LayOut(QTextLayout &layout) const;
    TextPosition PositionAt(QPoint point) const;

    int CaretLineLength() const;
    void MoveCaret(TextPosition caret, Selection selection);
    void MoveCaretRows(int rows, Selection selection);
    void ShowCaret();
    void CountLines();
    void ShowFilterPrompt();

    std::string path_;
    std::string shownFile_; ///< the same, or the lines that a filter has left
    std::shared_ptr<File> file_;
    TextPiece piece_;
    int top_ = 0; ///< the first row in view
    bool isReading_ = false;
    std::int64_t centre_ = -1;     ///< the line that a piece was last read for
    std::optional<Target> target_; ///< what to show once its piece is there, in place of the same top
    TextPosition anchor_;
    TextPosition caret_;
    int caretLine_ = 1; ///< its number, 0 until it is counted
    int widest_ = 0;
    WheelSteps wheel_;
    QTimer dragTimer_; ///< scrolls while the mouse is held outside
    FindDialog *findDialog_;
    std::unique_ptr<QTemporaryDir> filterFolder_;
    int filterCount_ = 0;
    WorkQueue reads_;
    WorkQueue counts_; ///< of lines, which takes a while at the end of a large file
};

} // namespace Gui
