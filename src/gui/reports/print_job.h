#pragma once

#include "reports/page.h"

#include <memory>
#include <string>

#include <QBuffer>
#include <QPagedPaintDevice>
#include <QPainter>

class QPrinter;

namespace Gui {

/// One document on the printer in use (`printer_setup.h`), or with "PDF File" in a file of A4 pages. UI thread only:
///     PrintJob job;
///     job.SetTitle(title);
///     if (job.Begin()) {
///         Draw(job.Painter(), job.PageSize());    // and job.NewPage() between pages
///     }
///     if (job.End() == PrintJob::Outcome::Failed) ShowErrorBox(job.ErrorText());
/// Without `End` no file is written.
class PrintJob {
  public:
    enum class Outcome { Printed, Cancelled, Failed };

    /// The output is vectors: the resolution only says what the painter's units are.
    explicit PrintJob(int unitsPerInch = App::ReportUnitsPerInch);
    ~PrintJob();

    /// Title and copies are set before `Begin`. A file gets one copy, and the title as its proposed name.
    void SetTitle(const std::string &title);
    void SetCopies(int copies);
    /// Before `Begin` or `NewPage`, for the pages from there on.
    void SetOrientation(App::Orientation orientation);

    /// Asks for the file where it takes one. False when nothing will come of the job; `End` tells why.
    bool Begin();
    void NewPage();
    Outcome End();
    const std::string &ErrorText() const { return errorText_; }

    QPainter &Painter() { return painter_; }
    QPagedPaintDevice &Device() { return *device_; }
    /// The part of the paper that can be printed on, at whose corner the painter's coordinates begin.
    QSize PageSize() const;

  private:
    bool AskForFile();
    void Fail();

    std::string printerName_;
    std::string title_;
    std::string fileName_;
    std::string errorText_;
    QBuffer pdf_;
    std::unique_ptr<QPagedPaintDevice> device_;
    QPrinter *printer_ = nullptr; ///< the device, unless it is a file
    QPainter painter_;
};

} // namespace Gui
