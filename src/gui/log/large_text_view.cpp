/*
 * Shows a text file of which it holds one piece of lines at a time, and lets the user select,
 * copy, search, filter, save and print it. Scrolling and caret moves end in GoTo or SetTop, which
 * have another piece read in the background when the wanted line is missing or the edge comes
 * near. Rows are numbers within the piece and change with it, so whatever has to last, such as
 * caret, anchor and target, is kept as a byte position. Longer work opens the file anew and waits
 * behind a dialog. With a filter, shownFile_ is a temporary file, while path_ stays the user's.
 */
#include "gui/log/large_text_view.h"

#include "gui/base/message_boxes.h"
#include "gui/base/text.h"
#include "gui/controls/popup_commands.h"
#include "gui/frames/wait_for_worker.h"
#include "gui/log/find_dialog.h"
#include "gui/log/text_pages.h"
#include "gui/reports/print_job.h"
#include "gui/reports/printer_setup.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <stdexcept>
#include <utility>

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>

namespace Gui {

namespace {

/// The vertical scroll bar stands for the file, not for its lines, whose number nobody knows.
constexpr int ScrollSteps = 1'000'000;
constexpr int RowsPerWheelStep = 3;
/// With fewer rows left to scroll through, the next piece is read.
constexpr int Reserve = 1000;
constexpr int LeftMargin = 4;

/// Waits for work that is told when nobody waits any more. Failures are shown. Nothing for either, as for a window that
/// was closed.
template <class Work> auto WaitFor(QWidget *window, const std::string &text, Work work) {
    // Held by the work as well, so the flag is still there when the work outlives this call.
    const auto stop = std::make_shared<std::atomic<bool>>(false);
    const auto task = [work = std::move(work), stop] { return work(stop); };
    try {
        auto value = WaitForValue(window, text, task);
        if (!value) {
            *stop = true;
        }
        return value;
    } catch (const std::exception &error) {
        ShowErrorBox(error.what());
        return std::optional<std::invoke_result_t<decltype(task) &>>();
    }
}

} // namespace

// A count that fails is not reported: its answer is then the default 0, for which CaretText shows
// dots.
LargeTextView::LargeTextView(QWidget *parent)
    : QAbstractScrollArea(parent),
      findDialog_(new FindDialog(this, [this](const auto &text, auto options) { return Find(text, options); })),
      reads_([this](const std::string &reason) { emit ReadFailed(reason); }), counts_([](const std::string &) {}) {
    setFocusPolicy(Qt::StrongFocus);
    viewport()->setCursor(Qt::IBeamCursor);
    connect(verticalScrollBar(), &QScrollBar::actionTriggered, this, &LargeTextView::OnScrollBar);
    dragTimer_.setInterval(40);
    // Mouse moves outside the viewport don't reach the caret, so the timer moves it there. That
    // keeps the text scrolling while the mouse is held still above or below.
    connect(&dragTimer_, &QTimer::timeout, this, [this] {
        const QPoint mouse = viewport()->mapFromGlobal(QCursor::pos());
        if (!viewport()->rect().contains(mouse)) {
            MoveCaret(PositionAt(mouse), Selection::Grows);
        }
    });

    PopupCommands menu(this, "PopupMenu");
    menu.Add(
        "Find", "Find", [this] { findDialog_->Open(FindDialog::Purpose::Find); }, QKeySequence::Find);
    menu.Add("Filter", "Filter", [this] { ShowFilterPrompt(); });
    menu.AddSeparator();
    menu.Add(
        "SelectAll", "Select All", [this] { SelectAll(); }, QKeySequence::SelectAll);
    menu.Add(
        "Copy", "Copy", [this] { Copy(); }, QKeySequence::Copy);
    menu.AddSeparator();
}

void LargeTextView::ShowFile(const std::string &path) {
    path_ = path;
    // The temporary folder deletes its files with it, and the view leaves them for the file
    // itself.
    filterFolder_.reset();
    Open(path);
}

void LargeTextView::Close() {
    path_.clear();
    filterFolder_.reset();
    Open({});
}

void LargeTextView::CloseFindDialog() { findDialog_->close(); }

// Everything that refers to the old file is reset, and a new File object takes its place.
// ReadAround compares that pointer, so a piece still on its way for the old file is ignored, and
// isReading_ can be cleared at once.
void LargeTextView::Open(const std::string &path) {
    shownFile_ = path;
    file_ = std::make_shared<File>();
    piece_ = {};
    top_ = widest_ = 0;
    isReading_ = false;
    // No line starts there, so the first comparison in SetTop can't match.
    centre_ = -1;
    target_.reset();
    caret_ = anchor_ = {};
    caretLine_ = 1;
    horizontalScrollBar()->setRange(0, 0);
    viewport()->update();
    if (!path.empty()) {
        ReadAround(0);
    }
    emit CaretMoved();
}

void LargeTextView::ReadAround(std::int64_t position) {
    if (isReading_) {
        return; // the piece on its way will look for what is wanted
    }
    isReading_ = true;
    centre_ = position;
    // The first read opens the file and later ones use it again. Here lines is used, in CountLines
    // counted, so the workers of the two queues never share a source.
    reads_.Add(
        [file = file_, path = shownFile_, position] {
            if (!file->lines) {
                file->lines = OpenText(path);
            }
            return ReadPieceAround(*file->lines, position);
        },
        [this, file = file_](TextPiece &piece) {
            if (file == file_) {
                // Cleared before TakePiece, which may have to ask for the next piece itself.
                isReading_ = false;
                TakePiece(piece);
            }
        });
}

void LargeTextView::TakePiece(TextPiece &piece) {
    // A piece can bring an error together with the lines before it, so both are handled.
    if (!piece.error.empty()) {
        emit ReadFailed(piece.error);
    }
    if (!piece.lines.empty()) {
        // Without a target the line at the top has to stay there. Its row will be another in the
        // new piece, so it is found again by its position.
        const Target top{IsEmpty() ? 0 : LineOf(top_).start, 0};
        piece_ = std::move(piece);
        GoTo(target_.value_or(top));
    }
}

// When the piece reaches the end of the file, positions behind it count as held too, even
// EndOfText. RowOf gives the last row for them. Otherwise GoTo would read the same piece again
// without end.
bool LargeTextView::Holds(std::int64_t position) const {
    return !IsEmpty() && position >= piece_.lines.front().start && (position < piece_.end || piece_.end >= piece_.size);
}

void LargeTextView::GoTo(Target target) {
    if (Holds(target.line)) {
        target_.reset();
        SetTop(RowOf(target.line) - target.rowsAbove);
    } else {
        // Remembered even when a read is under way and ReadAround does nothing: TakePiece then
        // comes back here with it. A later target replaces an earlier one.
        target_ = target;
        ReadAround(target.line);
    }
}

void LargeTextView::SetTop(int row) {
    if (IsEmpty()) {
        return;
    }
    top_ = std::clamp(row, 0, LastTop());
    ShowScrollPosition();
    const std::int64_t line = LineOf(top_).start;
    const bool isNearStart = top_ < Reserve && piece_.lines.front().start > 0;
    const bool isNearEnd = RowCount() - top_ < Reserve && piece_.end < piece_.size;
    // Long lines can fill the byte limit with fewer than Reserve rows on a side. The comparison
    // with centre_ keeps such a piece from being read over and over around the same line.
    if ((isNearStart || isNearEnd) && line != centre_) {
        ReadAround(line);
    }
}

int LargeTextView::LastTop() const {
    // At the end of the file the last row stops at the bottom of the view: of 500 rows with 40 in
    // view, the last top is 460. While more is to follow it is 499, so that scrolling can go on
    // until the next piece arrives.
    return std::max(piece_.end >= piece_.size ? RowCount() - RowsInView() : RowCount() - 1, 0);
}

int LargeTextView::RowOf(std::int64_t position) const {
    // Finds the last line that starts at or before the position. With starts 0, 10 and 25,
    // position 12 gives row 1. The lines must be in ascending order, as they are read.
    const auto next = std::ranges::upper_bound(piece_.lines, position, {}, &TextPiece::Line::start);
    return std::max(static_cast<int>(next - piece_.lines.begin()) - 1, 0);
}

void LargeTextView::ShowScrollPosition() {
    // An empty file would otherwise divide by zero.
    const std::int64_t size = std::max<std::int64_t>(piece_.size, 1);
    const std::int64_t first = LineOf(top_).start;
    const std::int64_t shown = LineOf(LastRowInView()).start - first;
    const bool isAtEnd = piece_.end >= piece_.size && top_ == LastTop();
    QScrollBar *bar = verticalScrollBar();
    // There is nothing to scroll when the first and the last line are both in view.
    bar->setRange(0, isAtEnd && first == 0 ? 0 : ScrollSteps);
    bar->setPageStep(std::max(static_cast<int>(shown * ScrollSteps / size), 1));
    // While the user holds the slider, it isn't moved under the mouse. Setting the value doesn't
    // trigger an action, so OnScrollBar isn't called again.
    if (!bar->isSliderDown()) {
        // Byte 500,000 of 2,000,000 gives 250,000. At the end the first row still lies some way
        // before the end of the file, so the bar is put to its full range there.
        bar->setValue(isAtEnd ? ScrollSteps : static_cast<int>(first * ScrollSteps / size));
    }
    viewport()->update();
}

void LargeTextView::OnScrollBar(int action) {
    switch (action) {
    case QAbstractSlider::SliderSingleStepAdd:
    // One step of the bar may stand for many lines, about 1,000 bytes in a file of 1 GB, so the
    // arrows move by rows instead.
    case QAbstractSlider::SliderSingleStepSub:
        return ScrollRows(action == QAbstractSlider::SliderSingleStepAdd ? 1 : -1);
    case QAbstractSlider::SliderPageStepAdd:
    case QAbstractSlider::SliderPageStepSub:
        return ScrollRows(action == QAbstractSlider::SliderPageStepAdd ? RowsInView() : -RowsInView());
    default:
        // Dragging and jumps to either end. The slider position is already the new one here, while
        // the value of the bar still lags behind.
        GoTo({piece_.size * verticalScrollBar()->sliderPosition() / ScrollSteps, 0});
    }
}

// Makes a single line without wrapping, which callers read as lineAt(0). Painting and PositionAt
// both use it, so a click meets the column that was drawn there.
void LargeTextView::LayOut(QTextLayout &layout) const {
    QTextOption option;
    option.setWrapMode(QTextOption::NoWrap);
    option.setTabStopDistance(8 * fontMetrics().horizontalAdvance(' '));
    layout.setTextOption(option);
    layout.setFont(font());
    layout.beginLayout();
    layout.createLine();
    layout.endLayout();
}

void LargeTextView::paintEvent(QPaintEvent *) {
    QPainter painter(viewport());
    const auto [first, last] = std::minmax(anchor_, caret_);
    const int left = LeftMargin - horizontalScrollBar()->value();
    int width = widest_;
    int y = 0;
    for (int row = top_; row < RowCount() && y < viewport()->height(); ++row) {
        const TextPiece::Line &line = LineOf(row);
        const int length = static_cast<int>(line.text.size());
        QTextLayout layout(line.text);
        LayOut(layout);
        QList<QTextLayout::FormatRange> selected;
        // Lines between the first and the last are selected whole. Columns are limited to the
        // length shown, and an empty selection gives a range of length 0.
        if (line.start >= first.line && line.start <= last.line) {
            QTextLayout::FormatRange range;
            range.start = line.start == first.line ? std::min(first.column, length) : 0;
            range.length = (line.start == last.line ? std::min(last.column, length) : length) - range.start;
            range.format.setBackground(palette().highlight());
            range.format.setForeground(palette().highlightedText());
            selected.append(range);
        }
        layout.draw(&painter, QPointF(left, y), selected);
        if (line.start == caret_.line && hasFocus()) {
            layout.drawCursor(&painter, QPointF(left, y), std::min(caret_.column, length));
        }
        width = std::max(width, static_cast<int>(layout.lineAt(0).naturalTextWidth()) + 2 * LeftMargin);
        y += RowHeight();
    }
    // Nobody knows the widest line of the file, so the range grows with what has been painted. The
    // bar is changed later, from the event loop, because a new range can cause another paint.
    if (width > widest_) {
        widest_ = width;
        QMetaObject::invokeMethod(this, &LargeTextView::ShowWidth, Qt::QueuedConnection);
    }
}

void LargeTextView::ShowWidth() {
    horizontalScrollBar()->setPageStep(viewport()->width());
    horizontalScrollBar()->setSingleStep(20);
    horizontalScrollBar()->setRange(0, std::max(widest_ - viewport()->width(), 0));
}

void LargeTextView::resizeEvent(QResizeEvent *event) {
    QAbstractScrollArea::resizeEvent(event);
    ShowWidth();
    ScrollRows(0);
}

// The text isn't shifted but painted anew, from top_ and the value of the horizontal bar.
void LargeTextView::scrollContentsBy(int, int) { viewport()->update(); }

void LargeTextView::wheelEvent(QWheelEvent *event) {
    // Sideways scrolling is left to the base class.
    if (event->modifiers() & Qt::ShiftModifier || event->angleDelta().y() == 0) {
        return QAbstractScrollArea::wheelEvent(event);
    }
    // A positive angle means towards the start of the text, hence the sign.
    ScrollRows(-RowsPerWheelStep * wheel_.Add(event->angleDelta().y()));
    event->accept();
}

TextPosition LargeTextView::PositionAt(QPoint point) const {
    if (IsEmpty()) {
        return {};
    }
    // Division rounds towards zero, so a point just above the view would fall into the top row.
    // With rows of 16 pixels, y = -5 gives 0 - 1, the row above, and dragging upward scrolls.
    const int row = top_ + (point.y() < 0 ? point.y() / RowHeight() - 1 : point.y() / RowHeight());
    const TextPiece::Line &line = LineOf(std::clamp(row, 0, RowCount() - 1));
    QTextLayout layout(line.text);
    LayOut(layout);
    return {line.start, layout.lineAt(0).xToCursor(point.x() - LeftMargin + horizontalScrollBar()->value())};
}

void LargeTextView::mousePressEvent(QMouseEvent *event) {
    if (event->button() == Qt::LeftButton) {
        const bool grows = event->modifiers() & Qt::ShiftModifier;
        MoveCaret(PositionAt(event->position().toPoint()), grows ? Selection::Grows : Selection::Ends);
        dragTimer_.start();
    }
}

void LargeTextView::mouseMoveEvent(QMouseEvent *event) {
    if (event->buttons() & Qt::LeftButton && viewport()->rect().contains(event->position().toPoint())) {
        MoveCaret(PositionAt(event->position().toPoint()), Selection::Grows);
    }
}

/// Selects a word.
void LargeTextView::mouseDoubleClickEvent(QMouseEvent *event) {
    if (IsEmpty()) {
        return;
    }
    const TextPosition position = PositionAt(event->position().toPoint());
    const QString &text = LineOf(RowOf(position.line)).text;
    // Grows both ways from the click: in "shot 125 ok", column 6 gives 5 to 8.
    int first = position.column;
    int last = position.column;
    while (first > 0 && text[first - 1].isLetterOrNumber()) {
        --first;
    }
    while (last < text.size() && text[last].isLetterOrNumber()) {
        ++last;
    }
    // Set before the caret moves, since Grows leaves the anchor where it is.
    anchor_ = {position.line, first};
    MoveCaret({position.line, last}, Selection::Grows);
}

void LargeTextView::mouseReleaseEvent(QMouseEvent *) { dragTimer_.stop(); }

void LargeTextView::keyPressEvent(QKeyEvent *event) {
    const Selection selection = event->modifiers() & Qt::ShiftModifier ? Selection::Grows : Selection::Ends;
    const bool wholeText = event->modifiers() & Qt::ControlModifier;
    switch (event->key()) {
    case Qt::Key_Escape:
        return CloseFindDialog();
    case Qt::Key_Up:
        return MoveCaretRows(-1, selection);
    case Qt::Key_Down:
        return MoveCaretRows(1, selection);
    case Qt::Key_PageUp:
        return MoveCaretRows(-RowsInView(), selection);
    case Qt::Key_PageDown:
        return MoveCaretRows(RowsInView(), selection);
    case Qt::Key_Left:
        return MoveCaret({caret_.line, std::max(caret_.column - 1, 0)}, selection);
    case Qt::Key_Right:
        return MoveCaret({caret_.line, std::min(caret_.column + 1, CaretLineLength())}, selection);
    case Qt::Key_Home:
        return MoveCaret({wholeText ? 0 : caret_.line, 0}, selection);
    case Qt::Key_End:
        return MoveCaret(wholeText ? EndOfText : TextPosition{caret_.line, CaretLineLength()}, selection);
    default:
        break;
    }
    if (event->matches(QKeySequence::FindNext)) {
        return findDialog_->FindNext();
    }
    // Keys with Ctrl can carry a text too, but don't type anything.
    const bool types = !event->text().isEmpty() && !wholeText;
    if (types || event->matches(QKeySequence::Paste) || event->matches(QKeySequence::Cut)) {
        emit EditingWanted();
        return;
    }
    QAbstractScrollArea::keyPressEvent(event);
}

int LargeTextView::CaretLineLength() const {
    // A caret outside the piece, or behind the last line as with EndOfText, has no row to measure.
    return Holds(caret_.line) && caret_.line < piece_.end ? static_cast<int>(LineOf(RowOf(caret_.line)).text.size())
                                                          : 0;
}

void LargeTextView::MoveCaretRows(int rows, Selection selection) {
    if (IsEmpty()) {
        return;
    }
    // A caret outside the piece moves from the top row in view. One behind the text counts as the
    // row after the last, so that Up from there reaches the last line: of 500 rows, 500 - 1 is row
    // 499.
    const int row = !Holds(caret_.line) ? top_ : caret_.line >= piece_.end ? RowCount() : RowOf(caret_.line);
    const TextPiece::Line &line = LineOf(std::clamp(row + rows, 0, RowCount() - 1));
    MoveCaret({line.start, std::min(caret_.column, static_cast<int>(line.text.size()))}, selection);
}

void LargeTextView::MoveCaret(TextPosition caret, Selection selection) {
    // CaretText tells the line where the selection starts. Lines are counted again only when that
    // one changes, not while the other end moves.
    const std::int64_t line = std::min(caret_, anchor_).line;
    caret_ = caret;
    if (selection == Selection::Ends) {
        anchor_ = caret;
    }
    ShowCaret();
    if (std::min(caret_, anchor_).line != line) {
        CountLines();
    }
    viewport()->update();
    emit CaretMoved();
}

void LargeTextView::ShowCaret() {
    if (!Holds(caret_.line)) {
        // The line will be in the middle of the view once its piece has arrived.
        return GoTo({caret_.line, RowsInView() / 2});
    }
    const int row = RowOf(caret_.line);
    // One of the two terms is zero, so it scrolls no further than needed. With rows 100 to 139 in
    // view, row 145 gives 6, row 95 gives -5 and row 120 gives 0.
    ScrollRows(std::min(row - top_, 0) + std::max(row - LastRowInView(), 0));
}

void LargeTextView::CountLines() {
    const std::int64_t line = std::min(caret_, anchor_).line;
    // Shown as dots until the number arrives. Counting goes through the file and can take long, so
    // a newer request drops the older ones.
    caretLine_ = 0;
    counts_.AddNewest(
        "line",
        [file = file_, path = shownFile_, line] {
            if (!file->counted) {
                file->counted = OpenText(path);
            }
            return file->counted->LineNumberAt(std::min(line, file->counted->Size()));
        },
        [this](int number) {
            caretLine_ = number;
            emit CaretMoved();
        });
}

std::string LargeTextView::CaretText() const {
    return "Line: " + (caretLine_ > 0 ? std::to_string(caretLine_) : "...") +
           "  Col: " + std::to_string(std::min(caret_, anchor_).column + 1);
}

QString LargeTextView::VisibleText() const {
    QString text;
    for (int row = top_; row <= LastRowInView(); ++row) {
        text += LineOf(row).text + '\n';
    }
    return text;
}

void LargeTextView::GoToEnd() { MoveCaret(EndOfText, Selection::Ends); }

void LargeTextView::SelectAll() {
    anchor_ = {};
    caret_ = EndOfText;
    caretLine_ = 1;
    viewport()->update();
    emit CaretMoved();
}

void LargeTextView::Copy() {
    const auto [from, to] = std::minmax(anchor_, caret_);
    if (from == to) {
        return;
    }
    // Here from and to are references to members, so the captures copy them for the worker. It
    // opens the file for itself, as the source in file_ belongs to the reads.
    const auto text =
        WaitFor(window(), "Copying the selection", [path = shownFile_, from = from, to = to](const StopSign &) {
            return ReadSelection(*OpenText(path), from, to);
        });
    if (text) {
        QApplication::clipboard()->setText(*text);
    }
}

std::optional<bool> LargeTextView::Find(const QString &text, QTextDocument::FindFlags options) {
    const auto [first, last] = std::minmax(anchor_, caret_);
    // Goes on behind the selection, or backward before it, so the hit selected last isn't found
    // again.
    const TextPosition from = options & QTextDocument::FindBackward ? first : last;
    const auto hit =
        WaitFor(window(), "Searching " + path_, [path = shownFile_, text, options, from](const StopSign &stop) {
            return LineSearch(text, options).FindInFile(*OpenText(path), from, stop);
        });
    if (!hit) {
        return std::nullopt;
    }
    if (*hit) {
        anchor_ = **hit;
        MoveCaret({anchor_.line, anchor_.column + static_cast<int>(text.size())}, Selection::Grows);
        // The anchor has moved before MoveCaret compares, which can then miss a new line. From
        // line start 500 back to a hit at 100, it sees 100 both times.
        CountLines();
        setFocus();
    }
    return hit->has_value();
}

void LargeTextView::ShowFilterPrompt() {
    if (const std::optional<FilterChoice> filter = AskForFilter(window())) {
        ApplyFilter(filter->phrase, filter->caseSensitive);
    } else {
        RemoveFilter();
    }
}

void LargeTextView::ApplyFilter(const QString &phrase, bool caseSensitive) {
    if (!filterFolder_) {
        filterFolder_ = std::make_unique<QTemporaryDir>();
    }
    // Each filter writes under a new name, since the file shown now is the source, and earlier
    // work may still have an older one open.
    const std::string filtered = s(filterFolder_->filePath(QString::number(++filterCount_)));
    const auto options = caseSensitive ? QTextDocument::FindCaseSensitively : QTextDocument::FindFlags();
    // Reads what is shown, so a second filter narrows down the first. The view changes only when
    // the file is written in full.
    if (WaitFor(window(), "Filtering " + path_, [path = shownFile_, filtered, phrase, options](const StopSign &stop) {
            WriteLinesWith(LineSearch(phrase, options), *OpenText(path), filtered, stop);
            return true;
        })) {
        Open(filtered);
    }
}

void LargeTextView::RemoveFilter() {
    if (IsFiltered()) {
        ShowFile(std::string(path_));
    }
}

bool LargeTextView::SaveAs(const std::string &path) {
    // Copies path_, thus the whole file, even while a filter shows part of it.
    const bool isSaved = WaitFor(window(), "Writing " + path, [from = path_, path](const StopSign &stop) {
                             CopyFileTo(path, from, stop);
                             return true;
                         }).has_value();
    if (isSaved) {
        // A filtered view goes on showing its temporary file, and only the file behind it changes.
        shownFile_ = IsFiltered() ? shownFile_ : path;
        path_ = path;
    }
    return isSaved;
}

void LargeTextView::Print(const std::string &title, double margin) {
    const auto printer = FindChosenPrinter(window());
    if (!printer) {
        return;
    }
    PrintJob job(window(), *printer, TextPages::UnitsPerInch);
    job.SetTitle(title);
    if (job.Begin()) {
        TextPages pages(job, font(), margin);
        // The size of 1 just lets the loop begin; the first piece brings the real one. A piece at
        // a time is in memory, and with a filter its lines alone are printed.
        for (std::int64_t next = 0, size = 1; next < size;) {
            const auto piece = WaitFor(window(), "Reading " + path_, [path = shownFile_, next](const StopSign &) {
                TextPiece read = ReadPieceFrom(*OpenText(path), next);
                // Raised in the worker, so that WaitFor shows the error and gives no piece.
                return read.error.empty() ? read : throw std::runtime_error(read.error);
            });
            if (!piece) {
                return;
            }
            if (!std::ranges::all_of(piece->lines, [&](const auto &line) { return pages.AddLine(line.text); })) {
                break;
            }
            next = piece->end;
            size = piece->size;
        }
    }
    job.Finish();
}

} // namespace Gui
