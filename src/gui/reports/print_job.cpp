#include "gui/reports/print_job.h"

#include "foundation/app_constants.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/qt_ui_services.h"
#include "gui/base/text.h"
#include "gui/reports/printer_setup.h"

#include <algorithm>

#include <QDir>
#include <QPdfWriter>
#include <QPrinter>

namespace Gui {

namespace {

/// Points at each edge that stay blank, since most printers can't reach them; a file may be printed later.
constexpr double SmallestMargin = 18;

/// Where the last file of this run of the program went.
std::string lastFolder;

std::string ProposeFile(const std::string &title) {
    const bool isPath = title.starts_with('/');
    const std::string folder = isPath               ? Utils::ExtractFileDir(title)
                               : lastFolder.empty() ? s(QDir::homePath())
                                                    : lastFolder;
    const std::string name = isPath ? Utils::ExtractFileName(title) : title;
    return Utils::CombinePath(folder, (name.empty() ? "Print" : Utils::MakeValidFileName(name, " ")) + ".pdf");
}

} // namespace

PrintJob::PrintJob(int unitsPerInch) : printerName_(CurrentPrinterName()) {
    if (printerName_ == PdfFilePrinter) {
        pdf_.open(QIODevice::WriteOnly);
        auto writer = std::make_unique<QPdfWriter>(&pdf_);
        writer->setResolution(unitsPerInch);
        writer->setPageSize(QPageSize(QPageSize::A4));
        writer->setCreator(App::MakerFullName);
        device_ = std::move(writer);
    } else {
        auto printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
        printer->setPrinterName(q(printerName_));
        printer->setResolution(unitsPerInch);
        printer_ = printer.get();
        device_ = std::move(printer);
    }
    QPageLayout layout = device_->pageLayout();
    layout.setUnits(QPageLayout::Point);
    const QMarginsF least = layout.minimumMargins();
    const double margin = std::max({SmallestMargin, least.left(), least.top(), least.right(), least.bottom()});
    device_->setPageMargins(QMarginsF(margin, margin, margin, margin), QPageLayout::Point);
}

PrintJob::~PrintJob() {
    if (printer_ && painter_.isActive()) {
        printer_->abort();
    }
}

void PrintJob::SetTitle(const std::string &title) {
    title_ = title;
    if (printer_) {
        printer_->setDocName(q(title));
    } else {
        static_cast<QPdfWriter &>(*device_).setTitle(q(title));
    }
}

void PrintJob::SetCopies(int copies) {
    if (printer_) {
        printer_->setCopyCount(std::max(copies, 1));
    }
}

void PrintJob::SetOrientation(App::Orientation orientation) {
    device_->setPageOrientation(orientation == App::Orientation::Landscape ? QPageLayout::Landscape
                                                                           : QPageLayout::Portrait);
}

QSize PrintJob::PageSize() const { return {device_->width(), device_->height()}; }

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
    // Qt puts another printer in the place of one that has gone.
    if ((printer_ && s(printer_->printerName()) != printerName_) || !painter_.begin(device_.get())) {
        Fail();
        return false;
    }
    painter_.setRenderHint(QPainter::LosslessImageRendering);
    return printer_ || AskForFile();
}

void PrintJob::NewPage() {
    if (painter_.isActive() && !device_->newPage()) {
        Fail();
    }
}

PrintJob::Outcome PrintJob::End() {
    if (!painter_.isActive() || !painter_.end() || (printer_ && printer_->printerState() == QPrinter::Error)) {
        Fail();
    }
    if (!errorText_.empty()) {
        return Outcome::Failed;
    }
    if (printer_) {
        return Outcome::Printed;
    }
    if (fileName_.empty()) {
        return Outcome::Cancelled;
    }
    const std::string_view bytes(pdf_.data().constData(), static_cast<std::size_t>(pdf_.size()));
    return App::SafeFile::WriteAll(fileName_, bytes, &errorText_) ? Outcome::Printed : Outcome::Failed;
}

void PrintJob::Fail() {
    errorText_ = "Unable to print on " + printerName_ + ": it doesn't take the job. Printer Setup offers others.";
}

} // namespace Gui
