#pragma once

#include <QFont>
#include <QList>
#include <QRectF>
#include <QTextLayout>

namespace Gui {

class PrintJob;

/// Puts lines of text one below the other on the pages of a job that has begun. Long lines are wrapped.
class TextPages {
  public:
    /// For the job. Qt rounds the size of a font to whole units.
    static constexpr int UnitsPerInch = 1200;

    /// `margin` is a fraction of the page.
    TextPages(PrintJob &job, const QFont &font, double margin);

    /// False when nothing will come of the job.
    bool AddLine(const QString &text, const QList<QTextLayout::FormatRange> &formats = {});

  private:
    PrintJob &job_;
    const QFont font_;
    const QRectF body_;
    double y_;
};

} // namespace Gui
