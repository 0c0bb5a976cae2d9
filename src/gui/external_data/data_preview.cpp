/*
 * Shows the start of a file in a read-only editor with a strip of line numbers at its left. The
 * strip is a plain child widget: the editor catches its paint events in an event filter and draws
 * the numbers beside its own text blocks, and each update of the text repaints the strip too.
 * Lines don't wrap, so a row is both a block number and a position of the vertical scroll bar.
 */
#include "gui/external_data/data_preview.h"

#include "foundation/files/paths.h"
#include "foundation/streams/stream_source.h"
#include "gui/base/text.h"

#include <algorithm>

#include <QFontDatabase>
#include <QPainter>
#include <QScrollBar>
#include <QTextBlock>

namespace Gui {

namespace {

constexpr int GutterWidth = 60;
constexpr int MostLines = 1000;
constexpr std::size_t MostColumns = 4000; ///< for files that are no text

} // namespace

DataPreviewEdit::DataPreviewEdit() : gutter_(new QWidget(this)) {
    QFont fixed = font();
    fixed.setFamily(QFontDatabase::systemFont(QFontDatabase::FixedFont).family());
    fixed.setStyleHint(QFont::Monospace);
    setFont(fixed);
    setTabStopDistance(QFontMetricsF(fixed).horizontalAdvance(' '));
    setReadOnly(true);
    setTabChangesFocus(true);
    setLineWrapMode(NoWrap);
    setViewportMargins(GutterWidth, 0, 0, 0);
    QPalette colours = palette(); // the highlight matters while another control has the focus
    for (const QPalette::ColorRole role : {QPalette::Highlight, QPalette::HighlightedText}) {
        colours.setColor(role, colours.color(QPalette::Active, role));
    }
    setPalette(colours);
    gutter_->installEventFilter(this);
    connect(this, &QPlainTextEdit::updateRequest, gutter_, qOverload<>(&QWidget::update));
    connect(this, &QPlainTextEdit::cursorPositionChanged, this, &DataPreviewEdit::MarkActiveLine);
}

void DataPreviewEdit::LoadFile(const std::string &path) {
    QStringList lines;
    // A file that doesn't exist gives no source, the list stays empty, and the text of the
    // previous file is cleared.
    if (const auto source = Utils::FileExists(path) ? App::CreateStreamSource(path) : nullptr) {
        source->SetStripBOM();
        source->SetHasLineBreaks();
        for (std::string_view line; lines.size() < MostLines && source->ReadLineView(line);) {
            // Cut before the conversion, so that a huge line costs little. A carriage return
            // becomes a blank, as the document would start a new row at it and the row numbers
            // would no longer fit the file.
            lines.append(q(line.substr(0, MostColumns)).replace('\r', ' '));
        }
    }
    setPlainText(lines.join('\n'));
}

QString DataPreviewEdit::Line(int row) const { return document()->findBlockByNumber(row).text(); }

void DataPreviewEdit::Highlight(int row, int column, int width) {
    QTextCursor cursor = textCursor();
    cursor.clearSelection();
    if (const QTextBlock line = document()->findBlockByNumber(row); line.isValid()) {
        // The length of a block counts its end mark. Both ends are held within the text: in a line
        // of 10 characters, column 8 with width 5 marks 8 to 10.
        const int length = line.length() - 1;
        cursor.setPosition(line.position() + std::min(column, length));
        cursor.setPosition(line.position() + std::min(column + width, length), QTextCursor::KeepAnchor);
    }
    // setTextCursor scrolls to the cursor, so the top line is noted before and put back after it.
    const int top = verticalScrollBar()->value();
    horizontalScrollBar()->setValue(0); // where the picture stands under the data, unless the field lies further right
    setTextCursor(cursor);
    ScrollToRow(top);
}

void DataPreviewEdit::ScrollToRow(int row) { verticalScrollBar()->setValue(row); }

int DataPreviewEdit::TextIndent() const { return frameWidth() + GutterWidth + qRound(document()->documentMargin()); }

void DataPreviewEdit::resizeEvent(QResizeEvent *event) {
    QPlainTextEdit::resizeEvent(event);
    // The strip fills the margin that setViewportMargins keeps free, and is as high as the
    // viewport, so the positions of the blocks hold for both.
    gutter_->setGeometry(frameWidth(), frameWidth(), GutterWidth, viewport()->height());
}

bool DataPreviewEdit::eventFilter(QObject *watched, QEvent *event) {
    if (watched == gutter_ && event->type() == QEvent::Paint) {
        PaintLineNumbers();
        return true;
    }
    return QPlainTextEdit::eventFilter(watched, event);
}

void DataPreviewEdit::PaintLineNumbers() {
    QPainter painter(gutter_);
    painter.fillRect(gutter_->rect(), palette().window());
    painter.setPen(palette().color(QPalette::PlaceholderText));
    // Even an empty document has one block, which would get the number 1 without the second check.
    for (QTextBlock line = firstVisibleBlock(); line.isValid() && !document()->isEmpty(); line = line.next()) {
        const QRectF place = blockBoundingGeometry(line).translated(contentOffset());
        if (place.top() > gutter_->height()) {
            break;
        }
        painter.drawText(QRectF(0, place.top(), GutterWidth - 8, place.height()), Qt::AlignRight,
                         QString::number(line.blockNumber() + 1));
    }
}

// Runs at each move of the cursor and replaces the previous mark. The full width applies only to a
// cursor without a selection, hence the cleared copy; the real selection stays.
void DataPreviewEdit::MarkActiveLine() {
    QTextEdit::ExtraSelection line;
    line.cursor = textCursor();
    line.cursor.clearSelection();
    line.format.setBackground(palette().alternateBase());
    line.format.setProperty(QTextFormat::FullWidthSelection, true);
    setExtraSelections({line});
}

} // namespace Gui
