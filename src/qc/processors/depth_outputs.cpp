/*
 * Turns the depth results of a line's receivers into a CSV table and a text report; the results
 * themselves are only read, grouped and formatted here. `MakeCsv` writes a row per receiver and
 * then the extremes, each in the column of the figure it belongs to. `WriteReport` goes by
 * streamer: `StatsOfStreamers` groups the receivers, `WriteFailures` prints those marked as
 * failed, and the texts on blank depths close the report. The two outputs round differently, so
 * their figures need not agree to the last digit.
 */
#include "qc/processors/depth_outputs.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "qc/processors/receiver_checks.h"
#include "reports/report_writer.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <map>

namespace Domain {

namespace {

using Receivers = std::vector<QCRxDepthResults>;
using Utils::FormatAtLeast;
using Utils::FormatFixed;
using Utils::SeriesStats;

/// The value stands in its column, counted from 0.
std::string ExtremeRow(const std::string &title, std::size_t column, const std::string &value) {
    // Empty cells keep the value in place: column 5 with 7.50 gives "Max A12,,,,,7.50,,". The
    // column has to be from 1 to 7, since 0 holds the title.
    std::vector<std::string> cells(8);
    cells[0] = title;
    cells[column] = value;
    return Utils::JoinStrings(cells, ",");
}

/// Of the receivers that have a depth at all, the first with the smallest or largest figure.
template <class Better>
std::string ExtremeDeltaRow(const Receivers &receivers, const std::string &word, std::size_t column,
                            double (SeriesStats::*figure)() const, Better isBetter) {
    const QCRxDepthResults *best = nullptr;
    for (const QCRxDepthResults &receiver : receivers) {
        const SeriesStats &deltas = receiver.deltaDepthStats;
        // `HasValues` is asked first, so the figures of a receiver without depths never compete.
        // The comparisons passed in are strict, which leaves the first of equals in place.
        if (deltas.HasValues() && (!best || isBetter((deltas.*figure)(), (best->deltaDepthStats.*figure)()))) {
            best = &receiver;
        }
    }
    // When no receiver has a depth the row is still written, with the bare word as title and no
    // value, so the number of rows doesn't depend on the data.
    return best ? ExtremeRow(word + best->name, column, FormatFixed((best->deltaDepthStats.*figure)(), 2))
                : ExtremeRow(word, column, "");
}

std::string ReceiverRow(const QCRxDepthResults &receiver) {
    const SeriesStats &deltas = receiver.deltaDepthStats;
    // The cells stay empty only where all depths were blank. A receiver with neither depths nor
    // blanks shows the figures of its empty statistics.
    const bool isBlank = !deltas.HasValues() && receiver.blankDepthCount > 0;
    std::string row = receiver.name + "," + FormatFixed(receiver.nominalDepth, 2) + ",";
    for (const double delta : {deltas.Mean(), deltas.Min(), deltas.Max()}) {
        // Rounded to one decimal but printed with two: a mean of 0.26 appears as 0.30 here, while
        // the rows of extremes show it as 0.26.
        row += (isBlank ? "" : FormatFixed(Utils::RoundToDecimals(delta, 1), 2)) + ",";
    }
    return row + FormatFixed(receiver.outOfSpecPercent, 1) + ",";
}

/// Those with receivers: by number, but from starboard to port where the file is P1/11.
std::vector<StreamerDepthStats> StatsOfStreamers(const Receivers &receivers, const P1GeneralInfo &line) {
    // The map brings the streamers into the order of their numbers. An entry exists only once a
    // receiver has been counted, so `receiverCount` is at least 1 and can be divided by.
    std::map<int, StreamerDepthStats> byNumber;
    for (const QCRxDepthResults &receiver : receivers) {
        StreamerDepthStats &stats = byNumber[receiver.streamerNumber];
        ++stats.receiverCount;
        if (receiver.failed) {
            stats.failedReceivers.push_back(receiver);
        }
    }
    const bool isP111 = line.dataFormat == DataFormat::P111;
    std::vector<StreamerDepthStats> streamers;
    for (auto &[number, stats] : byNumber) {
        const bool isListed = line.streamers.GetStreamer(number, stats.streamer);
        // Set after the lookup, so that a streamer the file doesn't list has its number, too.
        stats.streamer.num = number;
        stats.name = isP111 && isListed ? stats.streamer.name : "Streamer " + std::to_string(number);
        streamers.push_back(std::move(stats));
    }
    if (isP111) {
        // The stable sort leaves streamers that compare as equal in the order of their numbers.
        std::ranges::stable_sort(streamers, CompareStreamerAcrossOffset, &StreamerDepthStats::streamer);
    }
    return streamers;
}

// `spec` goes only into the headings. Which receivers have failed was decided before, by their
// `failed` flag, so the two must come from the same limit.
void WriteFailures(App::ReportWriter &writer, const std::vector<StreamerDepthStats> &streamers, double spec) {
    const std::string limit = FormatAtLeast(spec, 1) + "%";
    writer.WriteHeading(1, "Number of receivers with more than " + limit + " of shots out of spec");
    writer.WriteLine(Utils::StrFormat("%-12s%-12s%-12s", "Streamer", "Num rcvrs", "% rcvrs"));
    for (const StreamerDepthStats &stats : streamers) {
        const int failed = stats.FailedReceiverCount();
        // Starting with 100.0 makes this a floating-point division: 3 of 120 receivers give 2.5,
        // where whole numbers would lose the fraction.
        writer.WriteLine(Utils::StrFormat("Streamer %2d %9d   %7.1f", stats.streamer.num, failed,
                                          100.0 * failed / stats.receiverCount));
    }
    writer.NewParagraph();
    writer.NewParagraph();

    writer.WriteHeading(1, "Percentage of shots out of spec (if > " + limit + ")");
    for (const StreamerDepthStats &stats : streamers) {
        writer.WriteHeading(2, stats.name);
        // A streamer without failures keeps its heading but gets no table.
        if (!stats.failedReceivers.empty()) {
            writer.WriteLine("Receiver    Percent");
        }
        for (const QCRxDepthResults &receiver : stats.failedReceivers) {
            writer.WriteLine(Utils::StrFormat("%-12s%7.1f", receiver.name.c_str(), receiver.outOfSpecPercent));
        }
    }
}

} // namespace

// Needs at least one receiver, because the last row names the worst of them.
QCFileWriter DepthOutputs::MakeCsv(int shotCount) const {
    QCFileWriter csv;
    csv.AddLineHeader(line.lineName, shotCount);
    // Ends with a comma, as the rows of the receivers do. The order of the columns is tied to
    // `ReceiverRow` and to the column numbers below: 2 for the mean, 3 for the minimum, 4 for the
    // maximum, 5 for the percentage.
    csv.AddLine("Rx Id,Nominal,Mean Delta,Min Delta,Max Delta,% SPs > " + Utils::FormatGeneral(parms.tolerance) + ",");
    for (const QCRxDepthResults &receiver : receivers) {
        csv.AddLine(ReceiverRow(receiver));
    }
    // The mean gets two rows, its smallest and its largest; of the minima only the smallest is of
    // interest, of the maxima only the largest.
    csv.AddLine(ExtremeDeltaRow(receivers, "Min ", 2, &SeriesStats::Mean, std::less()));
    csv.AddLine(ExtremeDeltaRow(receivers, "Max ", 2, &SeriesStats::Mean, std::greater()));
    csv.AddLine(ExtremeDeltaRow(receivers, "Min ", 3, &SeriesStats::Min, std::less()));
    csv.AddLine(ExtremeDeltaRow(receivers, "Max ", 4, &SeriesStats::Max, std::greater()));
    // Unlike the rows above, this one takes in receivers without any depth, as their percentage
    // counts as well. The first of equals is named.
    const auto worst = std::ranges::max_element(receivers, {}, &QCRxDepthResults::outOfSpecPercent);
    csv.AddLine(ExtremeRow("Max " + worst->name, 5, FormatFixed(worst->outOfSpecPercent, 2)));
    return csv;
}

void DepthOutputs::WriteReport(App::ReportWriter &writer, double firstSP, double lastSP) const {
    BeginReceiverSummary(writer, "Receiver Depth Summary");
    writer.WriteLine("Line: " + line.lineName);
    writer.WriteLine("FSP: " + FormatFixed(firstSP, 2));
    writer.WriteLine("LSP: " + FormatFixed(lastSP, 2));
    writer.WriteLine(usedProfile ? "SDP file: " + Utils::ExtractFileName(parms.sdpFile)
                                 : "SDP file: No file, using nominal CNG depth only");
    writer.WriteLine("Nominal CNG Depth: " + FormatAtLeast(parms.nominalDepth, 1));
    writer.WriteLine("Spec: +/- " + FormatAtLeast(parms.tolerance, 1));
    writer.NewParagraph();
    WriteFailures(writer, StatsOfStreamers(receivers, line), parms.spec);
    // The texts are made first, so that the heading appears only when something stands below it.
    if (const std::vector<std::string> blanks = BlankDepthTexts(receivers); !blanks.empty()) {
        writer.WriteHeading(1, "Blank depths");
        writer.WriteLines(blanks);
    }
}

std::vector<std::string> BlankDepthTexts(const Receivers &receivers) {
    // The sum over a streamer's receivers is kept in 64 bits, wider than the count of one receiver
    // may need. Sorted by number for every format, unlike the tables of the report, which follow
    // the offset for P1/11.
    std::map<int, std::int64_t> counts;
    for (const QCRxDepthResults &receiver : receivers) {
        counts[receiver.streamerNumber] += receiver.blankDepthCount;
    }
    std::vector<std::string> texts;
    for (const auto &[streamer, count] : counts) {
        // Streamers without blanks have an entry of 0 and are left out here. Receivers with 3, 0
        // and 4 on streamer 2 give "Streamer 2: 7 blank depths, counted as out of spec".
        if (count > 0) {
            texts.push_back("Streamer " + std::to_string(streamer) + ": " + std::to_string(count) +
                            (count == 1 ? " blank depth" : " blank depths") + ", counted as out of spec");
        }
    }
    return texts;
}

} // namespace Domain
