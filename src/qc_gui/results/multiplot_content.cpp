/*
 * Converts QC results and trends to the parameters and point texts of TMultiplot, and makes its
 * window. Streamer depths get one shot list per plot, running along the receivers; other results
 * share one list along time, and a trend shares one along its sequence records. Vectors are moved
 * out of the data on the way, so each count or offset has to be taken before its vector goes.
 */
#include "qc_gui/results/multiplot_content.h"

#include "foundation/ini/ini_settings.h"
#include "gui/multiplot/multiplot.h"
#include "qc/acceptance/taste_names.h"
#include "qc/acceptance/trend_process.h"
#include "qc/view/plot_data.h"

#include <algorithm>
#include <cmath>

namespace Gui {

namespace {

void PlotAgainstTime(const std::vector<Domain::ShotTime> &shots, MultiplotContent &content) {
    multiplot_parms_struct &parms = content.parms;
    parms.shared_shot_list = true;
    parms.max_points = static_cast<int>(shots.size());
    auto &list = parms.shot_lists.emplace_back();
    for (const Domain::ShotTime &shot : shots) {
        list.push_back(Domain::MakeShotSummary(shot));
        content.days.push_back(std::to_string(shot.day));
        content.times.push_back(Domain::ShotTimeText(shot));
    }
    // The first shot's time is the offset and the extent is in whole seconds: shots from 100.0 to
    // 460.7 give an extent of 360. Without shots neither is set, as front() and back() need an
    // element.
    if (!shots.empty()) {
        parms.x_offsets = {shots.front().seconds};
        parms.x_extent = std::trunc(shots.back().seconds - shots.front().seconds);
    }
}

/// The "shots" of streamer depths are the receivers of one streamer after the other, with their position for a time.
/// Each streamer's plot begins at its own first receiver.
void PlotAgainstReceivers(Domain::QCResultsPlotData &data, multiplot_parms_struct &parms) {
    parms.x_label = "Rcvr:";
    int before = 0;
    for (Domain::QCPlotPoints &plot : data.points) {
        auto &list = parms.shot_lists.emplace_back();
        for (int point = 0; point < plot.Count(); ++point) {
            // Without indexes of its own a plot goes on where the one before ended: after a plot
            // of 100 points, point 5 of the next is shot 105.
            const int shot = plot.shotIndexes.empty() ? before + point : plot.shotIndexes[point];
            // An index past the last shot is left out, so the list can be shorter than the plot.
            if (shot < std::ssize(data.shots)) {
                list.push_back(Domain::MakeShotSummary(data.shots[shot]));
            }
        }
        // Keeps where the plot really begins, since the loop below shifts its x values to start at
        // 0: 101, 102, 103 become 0, 1, 2. If no shot was found, the number of points before this
        // plot stands in.
        parms.x_offsets.push_back(list.empty() ? before : list.front().xValue);
        const double start = plot.x.empty() ? 0 : plot.x.front();
        for (double &x : plot.x) {
            x -= start;
        }
        before += plot.Count();
        parms.max_points = std::max(parms.max_points, plot.Count());
    }
    // The longest plot sets the extent for all of them.
    parms.x_extent = parms.max_points;
}

void SetLook(multiplot_parms_struct &parms, std::string outputFolder) {
    parms.show_time = true;
    parms.series_checked = true;
    parms.bright_palette = true;
    parms.num_visible_plots = 4;
    parms.parms_file = App::GetDefaultIniFileName();
    parms.csv_folder = std::move(outputFolder);
}

} // namespace

MultiplotContent MakeMultiplotContent(Domain::QCResultsPlotData data, std::string outputFolder) {
    MultiplotContent content;
    multiplot_parms_struct &parms = content.parms;
    // Has to come before the loop that moves the points out, because the receiver lists and
    // offsets are made from them.
    if (data.header.qc_type == Domain::QCType::StreamerDepth) {
        PlotAgainstReceivers(data, parms);
    } else {
        PlotAgainstTime(data.shots, content);
    }
    parms.title = Domain::PlotTitle(data.header);
    parms.num_plots = static_cast<int>(data.points.size());
    parms.num_series = static_cast<int>(data.seriesNames.size());
    parms.plot_names = std::move(data.plotNames);
    parms.series_names = std::move(data.seriesNames);
    for (Domain::QCPlotPoints &plot : data.points) {
        // Counted while the plot still has its vectors.
        parms.point_counts.push_back(plot.Count());
        parms.x_values.push_back(std::move(plot.x));
        parms.y_values.push_back(std::move(plot.values));
        parms.point_status.push_back(std::move(plot.statuses));
    }
    SetLook(parms, std::move(outputFolder));
    return content;
}

MultiplotContent MakeMultiplotContent(Domain::QCType type, Domain::TrendPlotData data, std::string outputFolder) {
    MultiplotContent content;
    multiplot_parms_struct &parms = content.parms;
    parms.title = "P1 " + Domain::TrendPlotTitle(type);
    parms.series_names.assign(Domain::TrendSeries::StatNames.begin(), Domain::TrendSeries::StatNames.end());
    parms.num_series = static_cast<int>(parms.series_names.size());
    parms.num_plots = static_cast<int>(data.series.size());
    for (Domain::TrendSeries &series : data.series) {
        parms.plot_names.push_back(std::move(series.name));
        parms.y_values.emplace_back(series.values.begin(), series.values.end());
        parms.point_status.push_back(std::move(series.statuses));
    }
    // Taken before xRecords is moved into the shot list below.
    parms.max_points = static_cast<int>(data.xRecords.size());
    // The extent counts the steps between records: 10 records span 9.
    parms.x_extent = parms.max_points - 1;
    parms.x_label = "Sequence:";
    parms.shared_shot_list = true;
    parms.shot_lists = {std::move(data.xRecords)};
    // The line names go where a line's results have their days. The times are blank, but as many,
    // so that both lists match.
    content.days = std::move(data.lineNames);
    content.times.resize(content.days.size());
    SetLook(parms, std::move(outputFolder));
    return content;
}

TMultiplot *MakeMultiplot(QWidget *owner, MultiplotContent content) {
    auto *window = new TMultiplot(owner);
    window->SetParms(std::move(content.parms));
    // Streamer depths leave the days empty, as their points are receivers, and so set no point
    // texts.
    if (!content.days.empty()) {
        window->SetPointTexts(std::move(content.days), std::move(content.times));
    }
    return window;
}

} // namespace Gui
