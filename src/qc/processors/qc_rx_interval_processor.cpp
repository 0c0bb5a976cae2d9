/*
 * Turns the receiver layout once into a chain of links, each of which names the interval that
 * begins at it, and walks that chain at every shot. A walk measures from the last receiver with a
 * grid position to the next one and adds the distance to the statistics of its interval, to the
 * count of those out of tolerance and to the extremes of the whole line. Finalise makes a verdict
 * for each interval from these and collects the names of those without values. The CSV file and
 * the report read what it leaves behind, so they have to come after it.
 */
#include "qc/processors/qc_rx_interval_processor.h"

#include "foundation/text/first_names.h"
#include "foundation/text/number_text.h"
#include "qc/processors/receiver_checks.h"
#include "qc/run/qc_file_writer.h"
#include "reports/report_writer.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace Domain {

namespace {

using Utils::StrFormat;

double DistanceBetween(const P1Record &from, const P1Record &to) {
    const double east = to.easting - from.easting;
    const double north = to.northing - from.northing;
    return Utils::RoundToDecimals(std::sqrt(east * east + north * north), 3);
}

/// The first item of all when none has values.
const RxIntervalResult &FirstToReach(const std::vector<RxIntervalResult> &items, double distance) {
    // An extreme keeps its distance and shot but not its interval, so the name is looked up here.
    // The exact comparison works because AddDistance gives the same rounded number to the
    // statistics and to the extremes.
    const auto found = std::ranges::find_if(items, [distance](const RxIntervalResult &item) {
        const Utils::SeriesStats &stats = item.intervalStats;
        return stats.HasValues() && (stats.Min() == distance || stats.Max() == distance);
    });
    // Taking the front needs a list that is not empty, which Initialise ensures by refusing to run
    // without intervals.
    return found == items.end() ? items.front() : *found;
}

} // namespace

bool QCRxIntervalProcessor::Initialise(IP1Reader &) {
    if (Data().receivers.Count() == 0) {
        return Refuse(NoReceiversText(File()));
    }
    // Rounded like the distances, so that one that lies on a limit passes.
    const QCRxIntervalParms &parms = Parms().rxInterval;
    // With a nominal interval of 12.5 and a tolerance of 0.1 the limits are 12.4 and 12.6: a
    // distance of 12.6 passes and one of 12.601 does not.
    lowerLimit_ = Utils::RoundToDecimals(parms.nominalInterval - parms.tolerance, 6);
    upperLimit_ = Utils::RoundToDecimals(parms.nominalInterval + parms.tolerance, 6);
    // A distance of NoValue tells AddDistance that nothing has been measured yet, so the first
    // distance becomes both extremes.
    shortest_ = longest_ = {};
    BuildIntervals();
    if (results_.items.empty()) {
        return Refuse("There is no interval to measure: no streamer has two receivers");
    }
    if (!singles_.empty()) {
        AddWarning("Streamers with a single receiver, which have no interval to measure: " +
                   Utils::FirstNames(singles_));
    }
    OpenResults(results_);
    return true;
}

// Only the last link is compared with the next receiver, so those of one streamer must stand
// together in the layout. Streamer 1 with receivers 1, 2 and 3 gives links with the items 0, 1 and
// -1; a streamer 2 with one receiver adds a link with -1 and goes to the singles.
void QCRxIntervalProcessor::BuildIntervals() {
    results_.Reset();
    links_.clear();
    singles_.clear();
    const std::vector<P1Record> &receivers = Data().receivers.Receivers();
    for (std::size_t slot = 0; slot < receivers.size(); ++slot) {
        const int streamer = receivers[slot].GetStreamerNumber();
        const int number = receivers[slot].GetReceiverNumber();
        const P1Record *before = links_.empty() ? nullptr : &receivers[links_.back().slot];
        if (before && before->GetStreamerNumber() == streamer) {
            // Such an entry is skipped only behind another receiver of its streamer; as the first
            // of a streamer it still gets a link.
            if (number == 0) { // fills up a line of the file
                continue;
            }
            // The count is taken before the push, so it is the index that the new interval is
            // about to get.
            links_.back().item = results_.ItemCount();
            results_.items.push_back(
                {streamer, StrFormat("S%02d R%05d-R%05d", streamer, before->GetReceiverNumber(), number)});
        }
        links_.push_back({slot});
    }
    for (std::size_t i = 0; i < links_.size(); ++i) {
        // No interval begins at this link and none ends at it, since the link before, if there is
        // one, closes its own streamer.
        if (links_[i].item < 0 && (i == 0 || links_[i - 1].item < 0)) {
            singles_.push_back(receivers[links_[i].slot].GetShortName());
        }
    }
}

void QCRxIntervalProcessor::ProcessShot(int shotIndex, const QCShot &shot) {
    const std::span<const P1Record *const> records = shot.ReceiversBySlot();
    const int sp = shot.GetSPNumber();
    ProcessShotData values(results_, shotIndex);
    const P1Record *from = nullptr;
    int item = -1;
    // With receivers at 0, 12.5 and 25 along a streamer and the middle one missing, the first
    // interval gets 25 at this shot and the second gets nothing.
    for (const Link &link : links_) {
        if (const P1Record *record = records[link.slot]; record && record->HasGrid()) {
            if (from) {
                const double distance = DistanceBetween(*from, *record);
                AddDistance(item, distance, sp);
                values.Add(item, {distance});
            }
            // The start and its interval change together, so that the next distance is booked
            // under the interval that begins at this receiver.
            from = record;
            item = link.item;
        }
        // The end of a streamer cuts the chain even when its last receiver has no position.
        // Otherwise a distance would run across to the next streamer, or be added under item -1,
        // which is no valid index.
        if (link.item < 0) {
            from = nullptr;
        }
    }
    SaveShotData(values);
}

void QCRxIntervalProcessor::AddDistance(int item, double distance, int sp) {
    RxIntervalResult &interval = results_.items[static_cast<std::size_t>(item)];
    interval.intervalStats.Add(distance);
    if (distance < lowerLimit_ || distance > upperLimit_) {
        interval.outOfTolerance = true;
        ++interval.outOfToleranceCount;
    }
    // The strict comparisons here and below keep the earlier shot when a later one only equals the
    // extreme.
    if (shortest_.distance == NoValue || distance < shortest_.distance) {
        shortest_ = {distance, sp};
    }
    if (longest_.distance == NoValue || distance > longest_.distance) {
        longest_ = {distance, sp};
    }
}

QCStatus QCRxIntervalProcessor::Finalise(IP1Reader &) {
    std::vector<QCProcessPlotResult> verdicts;
    bool hasFailed = false;
    for (const RxIntervalResult &interval : results_.items) {
        // A single distance out of tolerance fails the interval for the whole line, and so does
        // having no distance at all.
        const bool isRight = interval.intervalStats.HasValues() && !interval.outOfTolerance;
        hasFailed = hasFailed || !isRight;
        verdicts.push_back({.plot_idx = static_cast<int>(verdicts.size()),
                            .result_type = isRight ? StatTestState::Pass : StatTestState::Fail,
                            .num_failures = interval.outOfToleranceCount});
    }
    unmeasured_ = UnmeasuredItems(results_);
    StoreResults(results_, std::move(verdicts));
    // The verdicts are stored before this test, so they are kept even when nothing was measured.
    if (unmeasured_.size() == results_.items.size()) {
        return MeasuredNothing("No shot gives the positions of two neighbouring receivers");
    }
    if (!unmeasured_.empty()) {
        AddError("Not measured at any shot: " + Utils::FirstNames(unmeasured_));
    }
    return FailForLateReceivers(hasFailed ? QCStatus::Failed : QCStatus::Passed);
}

void QCRxIntervalProcessor::WriteOutputs() {
    Data().outputs.WriteCsv(MakeCsv(), CsvPath(), GetQCType());
    Data().outputs.WriteReports(
        ReportPath(GetQCType()), QCReportFormats::TextAndHtml,
        [this](App::ReportWriter &writer) {
            WriteReport(writer);
            // A copy, because the singles are appended to it: a further call of this lambda would
            // otherwise list them twice.
            std::vector<std::string> names = unmeasured_;
            for (const std::string &receiver : singles_) {
                names.push_back(receiver + " (the only one of its streamer)");
            }
            WriteUnmeasured(writer, Data().lateReceivers.Text(), names);
        },
        GetQCType());
}

QCFileWriter QCRxIntervalProcessor::MakeCsv() const {
    QCFileWriter csv;
    csv.AddLineHeader(GetLineName(), ShotCount());
    csv.AddLine("Name,Mean,Min,Max");
    for (const RxIntervalResult &item : results_.items) {
        const Utils::SeriesStats &stats = item.intervalStats;
        csv.AddLine(StrFormat("%s,%8.2f,%8.2f,%8.2f", item.name.c_str(), stats.Mean(), stats.Min(), stats.Max()));
    }
    const RxIntervalResult &shortest = FirstToReach(results_.items, shortest_.distance);
    const RxIntervalResult &longest = FirstToReach(results_.items, longest_.distance);
    // The empty fields put the value under its own heading: the shortest distance stands in the
    // Min column, and the longest, in the next row, in the Max column.
    csv.AddLine(StrFormat("Min: %s SP%d,,%8.2f,", shortest.name.c_str(), shortest_.sp, shortest.intervalStats.Min()));
    csv.AddLine(StrFormat("Max: %s SP%d,,,%8.2f", longest.name.c_str(), longest_.sp, longest.intervalStats.Max()));
    return csv;
}

void QCRxIntervalProcessor::WriteReport(App::ReportWriter &writer) const {
    BeginReceiverSummary(writer, "Receiver Interval Summary");
    writer.WriteLine("Line: " + GetLineName());
    writer.WriteLine("FSP:" + Utils::FormatFixed(GetFirstSP(), 2));
    writer.WriteLine("LSP:" + Utils::FormatFixed(GetLastSP(), 2));
    writer.WriteLine("Nominal receiver interval: " + Utils::FormatAtLeast(Parms().rxInterval.nominalInterval, 1));
    writer.WriteLine("Tolerance +/- " + Utils::FormatAtLeast(Parms().rxInterval.tolerance, 1));
    writer.NewParagraph();
    writer.NewParagraph();

    std::map<int, std::vector<std::string>> failures; // by streamer
    for (const RxIntervalResult &item : results_.items) {
        // The lookup creates an entry even for a streamer without failures, so that the table
        // below shows it with a 0.
        std::vector<std::string> &names = failures[item.streamerNumber];
        if (item.outOfTolerance) {
            names.push_back(item.name);
        }
    }
    writer.WriteHeading(1, "Number of receiver intervals out of spec");
    writer.NewParagraph();
    writer.WriteLine("Streamer         Num receiver intervals");
    for (const auto &[streamer, names] : failures) {
        writer.WriteLine(StrFormat("Streamer %2d %27zu", streamer, names.size()));
    }
    writer.NewParagraph();

    // Done only after the table, which needs the empty entries; the lists that follow are for
    // streamers with failures. An interval without values is not among these, as it never went out
    // of tolerance.
    std::erase_if(failures, [](const auto &entry) { return entry.second.empty(); });
    if (!failures.empty()) {
        writer.WriteHeading(2, "Out of spec receiver intervals");
        writer.NewParagraph();
    }
    for (const auto &[streamer, names] : failures) {
        writer.WriteLine("Streamer " + std::to_string(streamer));
        writer.WriteLines(names);
        writer.NewParagraph();
    }
}

} // namespace Domain
