/*
 * Wraps each text to the width between the margins and draws it row by row, with y_ carrying the
 * position from one call to the next. Calls therefore have to come in reading order, and a new
 * page begins only when a row no longer fits.
 */
#include "gui/log/text_pages.h"

#include "gui/reports/print_job.h"

namespace Gui {

namespace {

QRectF Body(QSizeF page, double margin) {
    return {QPointF(page.width(), page.height()) * margin, page * (1 - 2 * margin)};
}

} // namespace

TextPages::TextPages(PrintJob &job, const QFont &font, double margin)
    : job_(job), font_(font), body_(Body(job.PageSize(), margin)), y_(body_.top()) {}

bool TextPages::AddLine(const QString &text, const QList<QTextLayout::FormatRange> &formats) {
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    QTextLayout layout(text, font_, &job_.Device());
    layout.setTextOption(option);
    layout.setFormats(formats);
    layout.beginLayout();
    for (QTextLine row = layout.createLine(); row.isValid(); row = layout.createLine()) {
        row.setLineWidth(body_.width());
    }
    layout.endLayout();
    for (int i = 0; i < layout.lineCount(); ++i) {
        const QTextLine row = layout.lineAt(i);
        // Tested for each row, so one text can run over onto the next page.
        if (y_ + row.height() > body_.bottom()) {
            if (!job_.NewPage()) {
                return false;
            }
            y_ = body_.top();
        }
        row.draw(&job_.Painter(), QPointF(body_.left(), y_));
        y_ += row.height();
    }
    return true;
}

} // namespace Gui
