#pragma once

#include "reports/page.h"
#include "reports/print_system.h"

#include <memory>
#include <string>

#include <QBuffer>
#include <QPainter>
#include <QPdfWriter>
#include <QPointer>
#include <QProgressDialog>

namespace Gui {

/// One document for a printer, on that printer's own paper, or for a PDF file. The pages are drawn first, with a Cancel
/// that the user sees when it takes long; then all of them are handed over, or none. UI thread only:
///     const auto printer = FindChosenPrinter(this);
///     if (!printer) return;
///     PrintJob job(this, *printer);
///     job.SetTitle(title);
///     if (job.Begin()) {
///         Draw(job.Painter(), job.PageSize());    // and job.NewPage() between pages
///     }
///     job.Finish();
class PrintJob {
  public:
    /// The output is vectors: the resolution only says what the painter's units are.
    PrintJob(QWidget *window, const App::Printer &printer, int unitsPerInch = App::ReportUnitsPerInch);

    /// Title, copies and the number of pages, for the progress bar, are set before `Begin`. A file gets one copy, and
    /// the title as its proposed name.
    void SetTitle(const std::string &title);
    void SetCopies(int copies) { copies_ = copies; }
    void SetPageCount(int count) { pageCount_ = count; }
    /// Before `Begin` or `NewPage`, for the pages from there on.
    void SetOrientation(App::Orientation orientation);

    /// Asks for the file where it takes one. Once this or `NewPage` is false, nothing will come of the job: what is
    /// drawn on it then goes nowhere.
    bool Begin();
    bool NewPage();
    /// Hands the pages over and waits for the answer. False when nothing was printed: `ErrorText` tells why, and is
    /// empty where the user gave no file.
    bool End();
    const std::string &ErrorText() const { return errorText_; }
    /// `End`, with a message when nothing was printed.
    void Finish();

    QPainter &Painter() { return painter_; }
    QPaintDevice &Device() { return writer_; }
    /// The part of the paper that can be printed on, at whose corner the painter's coordinates begin.
    QSize PageSize() const { return {writer_.width(), writer_.height()}; }

  private:
    bool GoesToFile() const;
    bool AskForFile();
    bool SendToPrinter();
    void Cancel();

    const QPointer<QWidget> window_;
    const std::string printerName_;
    int copies_ = 1;
    int pageCount_ = 0;
    int page_ = 1;
    std::string title_;
    std::string fileName_;
    std::string errorText_;
    QBuffer pdf_;
    QPdfWriter writer_;
    QPainter painter_;
    std::unique_ptr<QProgressDialog> progress_; ///< while the pages are wanted
};

} // namespace Gui
