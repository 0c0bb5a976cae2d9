/*
 * Takes plots out of the window to paper, bitmap and CSV, and moves palettes to and from disk.
 * Printing and CSV export work on a MultiplotView, which View puts together from the plot data,
 * the current display options and the transforms of the panels on screen, so the output follows
 * the zoom the user sees. A cancelled file dialog ends the action before anything is written.
 * Failed writes end in an error box.
 */
#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/text/string_utils.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"
#include "gui/frames/process_dialog.h"
#include "gui/multiplot/csv_export.h"
#include "gui/multiplot/multiplot.h"
#include "gui/multiplot/plot_panel.h"
#include "gui/multiplot/print_plot.h"
#include "gui/plot/painter_canvas.h"
#include "gui/reports/print_job.h"
#include "gui/reports/printer_setup.h"

#include <cerrno>
#include <system_error>

#include <QBuffer>
#include <QRadioButton>
#include <QToolButton>

using namespace Gui;

namespace {

void ShowWriteError(const std::string &pathAndReason) { ShowErrorBox("Unable to write to file:\n\n" + pathAndReason); }

} // namespace

// Only plots with a panel on the page hand on their transform, stored under the plot's index and
// not its place on the page.
MultiplotView TMultiplot::View() const {
    MultiplotView view{data_, Options()};
    for (const auto &panel : panels_) {
        view.ranges[panel->Plot().Index()] = panel->Plot().Transform();
    }
    return view;
}

void TMultiplot::PrintCurrent() {
    if (PlotCount() > 0) {
        // Landscape is fixed here, while PrintChosen takes the orientation from its dialog.
        Print({s(windowTitle()) + data_.plot_names[currentPlot_], {currentPlot_}}, true);
    }
}

void TMultiplot::PrintChosen() {
    // The dialog is created on first use and kept for later calls.
    if (!printDialog_) {
        printDialog_ = new TPrintPlot(this);
    }
    if (printDialog_->Ask(windowTitle(), data_.plot_names)) {
        Print(printDialog_->Pages(), printDialog_->Landscape->isChecked());
    }
}

void TMultiplot::Print(const PlotPages &pages, bool landscape) {
    if (pages.plots.empty()) {
        return;
    }
    const auto printer = FindChosenPrinter(this);
    if (!printer) {
        return;
    }
    PrintJob job(this, *printer);
    // Dots in the job title become spaces, so "run.1" is printed as "run 1".
    job.SetTitle(Utils::ReplaceText(pages.title, ".", " "));
    job.SetPageCount(pages.PageCount());
    job.SetOrientation(landscape ? App::Orientation::Landscape : App::Orientation::Portrait);
    if (job.Begin()) {
        // Taken once before the loop, so all pages of the job share the same options and ranges.
        const MultiplotView view = View();
        const std::unique_ptr<PlotterCanvas> canvas = CreatePlotterCanvasNormal(job.Painter());
        // The first page needs no NewPage, so a job of three pages calls it twice. When NewPage
        // fails, the loop ends and the remaining pages are not drawn.
        for (int page = 0; page < pages.PageCount() && (page == 0 || job.NewPage()); ++page) {
            pages.DrawPage(*canvas, job.PageSize().width(), job.PageSize().height(), view, page);
        }
    }
    job.Finish();
}

void TMultiplot::SaveBitmap(bool wholeWindow) {
    std::string fileName;
    // The whole window can be saved even without plots. A single plot needs a panel, so an empty
    // window is turned away before the file dialog opens.
    if ((!wholeWindow && PlotCount() == 0) ||
        !AskForFileToWrite({.Title = "Save Active Plot", .Filter = "Windows Bitmap|*.bmp"}, "bmp", fileName)) {
        return;
    }
    const QImage picture = wholeWindow ? grab().toImage() : PanelOf(currentPlot_)->WholePicture();
    QBuffer bytes;
    // Preset for a failed encoding: WriteAll is then skipped and cannot supply a reason of its
    // own.
    std::string error = fileName + ": the picture is too large";
    // The picture is encoded in memory first, so a failed encoding never touches the file on disk.
    if (!picture.save(&bytes, "BMP") ||
        !App::SafeFile::WriteAll(fileName, std::string_view(bytes.data().constData(), bytes.size()), &error)) {
        ShowWriteError(error);
    }
}

void TMultiplot::SavePlotsToCsv() {
    TPlotListWindow list(this, nullptr, "Select Plots to Save");
    list.EnableMultiSelect();
    list.SetPlotNames(data_.plot_names, currentPlot_);
    PlacePlotList(list);
    // Accepting the list with nothing selected counts as cancelling.
    if (list.exec() != QDialog::Accepted || list.SelectedIndices().empty()) {
        return;
    }
    const std::string &folder = data_.parms.csv_folder;
    std::string fileName = Utils::CombinePath(folder, Utils::MakeValidFileName(s(windowTitle()), " ") + ".csv");
    if (!AskForFileToWrite({"Select CSV File Path", folder, App::Filter::Csv, true}, "csv", fileName)) {
        return;
    }
    // The flag passed on says whether the time button is enabled, not whether it is checked; the
    // checked state travels in the view's options.
    ProcessDialog dialog(
        this, "Save Plot Data to CSV File",
        std::make_unique<CsvExport>(View(), list.SelectedIndices(), Shot_TimeBtn->isEnabled(), fileName));
    dialog.setObjectName("WaitDialog");
    if (!dialog.Run()) {
        ShowWriteError(dialog.GetErrorText());
    }
}

bool TMultiplot::LoadPalette(const std::string &path) {
    // Cleared so that an error left by some earlier call is not given as the reason. If it is
    // still 0 after a failed load, the message goes out without a system reason.
    errno = 0;
    if (!palette_.Load(path)) {
        Utils::ShowFileAccessError(path, errno == 0 ? "" : std::generic_category().message(errno));
        return false;
    }
    // Remembered only after a successful load, so a failure leaves the palette setting as it was.
    data_.parms.palette_file = path;
    ApplyPalette();
    return true;
}

void TMultiplot::SavePalette(const std::string &path) {
    if (std::string error; palette_.Save(path, error)) {
        // The saved file becomes the current palette file, just as a loaded one does.
        data_.parms.palette_file = path;
    } else {
        ShowErrorBox("File: " + error);
    }
}

void TMultiplot::ChoosePaletteToLoad() {
    std::string fileName;
    if (ShowOpenFileDialog({"Load Palette", Utils::GetDataFolder(), "Palette files|*.pal"}, fileName)) {
        // The result can be ignored, because LoadPalette has already reported a failure.
        LoadPalette(fileName);
    }
}

void TMultiplot::ChoosePaletteToSave() {
    std::string fileName;
    if (AskForFileToWrite({"Save Palette", Utils::GetDataFolder(), "Palette files|*.pal"}, "pal", fileName)) {
        SavePalette(fileName);
    }
}
