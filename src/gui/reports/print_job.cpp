/*
 * Draws a document into a PDF held in memory and, once it is complete, writes it to a file or
 * sends it to a printer. `Begin` starts the painter, `NewPage` moves on, and `End` closes the PDF
 * before its bytes are read. `progress_` doubles as the state of the job: it is created only when
 * `Begin` succeeds, and `Cancel` drops it. So after a refusal or a cancel the caller can draw on,
 * but `End` returns false.
 */
#include "gui/reports/print_job.h"

#include "foundation/app_constants.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"
#include "gui/frames/wait_for_worker.h"
#include "gui/reports/printer_setup.h"

#include <algorithm>
#include <exception>

#include <QDir>
#include <QTimer>

namespace Gui {

namespace {

/// Points at each edge that stay blank, since most printers can't reach them; a file may be printed later.
constexpr double SmallestMargin = 18;

/// Where the last file of this run of the program went.
std::string lastFolder;

// A title that is an absolute path proposes its own folder: "/data/run" gives "/data/run.pdf". Any
// other title goes to the folder of the last file, or else to the home folder, and an empty name
// becomes "Print.pdf".
std::string ProposeFile(const std::string &title) {
    const bool isPath = title.starts_with('/');
    const std::string folder = isPath               ? Utils::ExtractFileDir(title)
                               : lastFolder.empty() ? s(QDir::homePath())
                                                    : lastFolder;
    const std::string name = isPath ? Utils::ExtractFileName(title) : title;
    return Utils::CombinePath(folder, (name.empty() ? "Print" : Utils::MakeValidFileName(name, " ")) + ".pdf");
}

} // namespace

PrintJob::PrintJob(QWidget *window, const App::Printer &printer, int unitsPerInch)
    : window_(window), printerName_(printer.name), writer_(&pdf_) {
    pdf_.open(QIODevice::WriteOnly);
    writer_.setResolution(unitsPerInch);
    writer_.setPageSize(QPageSize(QSizeF(printer.width, printer.height), QPageSize::Point));
    writer_.setCreator(App::MakerFullName);
    const double margin = std::max(SmallestMargin, printer.margin);
    writer_.setPageMargins(QMarginsF(margin, margin, margin, margin), QPageLayout::Point);
}

void PrintJob::SetTitle(const std::string &title) {
    title_ = title;
    writer_.setTitle(q(title));
}

void PrintJob::SetOrientation(App::Orientation orientation) {
    writer_.setPageOrientation(orientation == App::Orientation::Landscape ? QPageLayout::Landscape
                                                                          : QPageLayout::Portrait);
}

bool PrintJob::GoesToFile() const { return printerName_ == PdfFilePrinter; }

bool PrintJob::AskForFile() {
    std::string fileName = ProposeFile(title_);
    if (!AskForFileToWrite({.Title = "Print to PDF File", .Filter = App::Filter::Pdf, .ProposeFileName = true}, "pdf",
                           fileName)) {
        return false;
    }
    fileName_ = fileName;
    lastFolder = Utils::ExtractFileDir(fileName);
    return true;
}

bool PrintJob::Begin() {
    // The painter starts before the question for a file, so the caller can draw even when the user
    // refuses.
    painter_.begin(&writer_);
    painter_.setRenderHint(QPainter::LosslessImageRendering);
    if (GoesToFile() && !AskForFile()) {
        return false;
    }
    progress_ = std::make_unique<QProgressDialog>("Printing ...", "Cancel", 0, pageCount_, window_);
    progress_->setObjectName("WaitDialog");
    progress_->setWindowTitle("Print");
    progress_->setWindowModality(Qt::ApplicationModal);
    progress_->setMinimumDuration(300);
    progress_->setValue(0);
    return true;
}

bool PrintJob::NewPage() {
    if (progress_) {
        // `page_` starts at 1, so the first call announces page 2 and reports 1 page as done.
        progress_->setLabelText(QString("Drawing page %1").arg(++page_));
        progress_->setValue(page_ - 1);
        if (progress_->wasCanceled()) {
            Cancel();
        }
    }
    return writer_.newPage() && progress_;
}

void PrintJob::Cancel() {
    errorText_ = "The print was cancelled. Nothing was printed.";
    progress_.reset();
}

bool PrintJob::End() {
    // `painter_.end()` has to come first: it completes the PDF, and it fails if the painter was
    // never started.
    const bool isComplete = painter_.end() && progress_;
    progress_.reset();
    if (!isComplete) {
        return false;
    }
    if (!GoesToFile()) {
        return window_ && SendToPrinter();
    }
    const std::string_view bytes(pdf_.data().constData(), static_cast<std::size_t>(pdf_.size()));
    return App::SafeFile::WriteAll(fileName_, bytes, &errorText_);
}

bool PrintJob::SendToPrinter() {
    // Shared with the lambda, so the order lives on if the wait ends while `Send` still runs.
    const auto order = std::make_shared<App::PrintOrder>();
    order->printer = printerName_;
    order->title = title_;
    order->copies = copies_;
    order->pdf = pdf_.data().toStdString();
    try {
        const auto isPrinting =
            WaitForValue(window_, "Sending the pages to " + printerName_, [order] { return order->Send(); });
        if (!isPrinting) {
            using State = App::PrintOrder::State;
            // A cancel can come too late. `Complete` warns that it may be printed, `Sent` sets no
            // text and so counts as success, and any other state is a plain cancel.
            const State reached = order->Cancel();
            if (reached == State::Complete) {
                errorText_ = "The print was cancelled when the print system had all of it: it may be printed.";
            } else if (reached != State::Sent) {
                Cancel();
            }
        } else if (!*isPrinting) { // told later, since the caller may still need its window
            // The job may be gone when this runs, so the name is copied. With `window_` as
            // context, the message is dropped if the window is destroyed first.
            QTimer::singleShot(0, window_, [printer = printerName_] {
                ShowWarningBox("The printer " + printer +
                               " is stopped. The pages wait in its queue until somebody starts it again.");
            });
        }
    } catch (const std::exception &error) {
        errorText_ = error.what();
    }
    return errorText_.empty();
}

void PrintJob::Finish() {
    // A refused file dialog leaves the text empty and so shows no message.
    if (!End() && !errorText_.empty()) {
        ShowWarningBox(errorText_);
    }
}

} // namespace Gui
