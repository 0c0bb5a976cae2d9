/*
 * Writes plots as comma-separated lines, one plot for each Step, so that progress can be shown
 * between them. Begin opens the file and writes the header, Step works through the plot indices
 * until none is left or the file fails, and End commits the file or drops it. The text helpers
 * keep no state, and the data table uses them for its own cells.
 */
#include "gui/multiplot/csv_export.h"

#include "foundation/files/safe_file.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

namespace Gui {

std::string CsvField(const std::string &text, char separator) {
    // A quote inside is doubled: 3" pipe comes out as "3"" pipe".
    const bool isPlain = text.find_first_of(std::string{separator, '"', '\r', '\n'}) == text.npos;
    return isPlain ? text : '"' + Utils::ReplaceText(text, "\"", "\"\"") + '"';
}

std::string XColumnName(const std::string &label) { return label.substr(0, label.size() - label.ends_with(':')); }

std::string ShotText(const SinglePlot &plot, int point) {
    const double x = plot.Points().x[point];
    const std::vector<Domain::shot_summary_struct> &shots = plot.Data().Shots(plot.Index());
    // Without shots, an x of 12.0 gives 12 and 12.5 stays 12.5. An x that is no plot value goes on
    // to ShotAt.
    if (shots.empty() && IsPlotValue(x)) {
        const std::string text = Utils::FormatFixed(x, 1);
        return text.ends_with(".0") ? text.substr(0, text.size() - 2) : text;
    }
    const int shot = plot.Data().ShotAt(plot.Index(), x);
    return shot < 0 ? "" : std::to_string(shots[shot].pointNumber);
}

std::string TimeText(const SinglePlot &plot, int point) {
    const double time = plot.Points().x[point] + plot.Data().XOffset(plot.Index());
    return IsPlotValue(time) ? Utils::FormatFixed(time, 1) : "";
}

CsvExport::CsvExport(MultiplotView view, std::vector<int> plots, bool withTime, std::string fileName)
    : view_(std::move(view)), plots_(std::move(plots)), withTime_(withTime), fileName_(std::move(fileName)) {}

CsvExport::~CsvExport() = default;

void CsvExport::Begin() {
    file_ = std::make_unique<App::SafeFile>(fileName_);
    std::string header = "Plot Name," + CsvField(XColumnName(view_.data.parms.x_label)) + (withTime_ ? ",Time" : "");
    for (const std::string &name : view_.data.series_names) {
        header += "," + CsvField(view_.options.derived.NameOf(name));
    }
    file_->Write(header + "\r\n");
}

void CsvExport::Step() {
    // Finishing takes a step of its own after the last plot. With no plots it happens at once, so
    // the division below never meets a count of zero.
    if (written_ == plots_.size() || !file_->IsOk()) {
        return SetFinished();
    }
    const int plot = plots_[written_];
    SetStatusText(view_.data.plot_names[plot]);
    WritePlot(*view_.MakePlot(plot));
    SetPercent(100.0 * static_cast<double>(++written_) / static_cast<double>(plots_.size()));
}

void CsvExport::WritePlot(const SinglePlot &plot) {
    const PlotPoints &points = plot.Points();
    const int partner = view_.data.comparison_partners[plot.Index()];
    const std::string name =
        CsvField(view_.data.plot_names[plot.Index()] + (partner < 0 ? "" : " Vs. " + view_.data.plot_names[partner]));
    std::string line;
    const auto add = [&](const std::string &field) { (line += ',') += field; };
    for (int point = 0; point < points.Count(); ++point) {
        line = name;
        add(ShotText(plot, point));
        if (withTime_) {
            add(TimeText(plot, point));
        }
        // Other points keep their line, but it ends after the x or the time.
        if (points.states[point] >= AcceptedPoint) {
            for (const std::span<const double> values : points.series) {
                add(plot.ValueText(values[point]));
            }
        }
        file_->Write(line += "\r\n");
    }
}

void CsvExport::End() {
    // A run stopped early skips Commit. Step also finishes on a file that is not OK, so the result
    // of Commit decides whether an error is added.
    if (IsFinished() && !file_->Commit()) {
        AddError(file_->ErrorText());
    }
    file_.reset();
}

} // namespace Gui
