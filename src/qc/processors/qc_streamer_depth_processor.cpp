/*
 * Gathers depth statistics for each receiver over the shots and derives a second set of results
 * from them, with one item for each streamer. Initialise settles the nominal depths, from the
 * profile or from the parameters, and ProcessShot adds each depth and its distance from the
 * nominal one. Finalise judges the receivers and only then builds the streamer results, which need
 * the finished statistics. The slot ties all this together: the layout, the records of a shot and
 * the receiver items must keep the same order.
 */
#include "qc/processors/qc_streamer_depth_processor.h"

#include "foundation/text/string_utils.h"
#include "qc/processors/depth_outputs.h"
#include "qc/processors/depth_profile.h"
#include "qc/processors/receiver_checks.h"

#include <algorithm>
#include <cmath>

namespace Domain {

namespace {

/// In the order of `StreamerDepthSeries`.
std::array<double, 7> FiguresOf(const QCRxDepthResults &receiver) {
    const Utils::SeriesStats &depth = receiver.depthStats;
    const Utils::SeriesStats &delta = receiver.deltaDepthStats;
    // A receiver without depths keeps its nominal depth, so that this series has no gap there.
    if (!depth.HasValues()) {
        return {NoValue, NoValue, NoValue, receiver.nominalDepth, NoValue, NoValue, NoValue};
    }
    return {depth.Mean(), depth.Min(), depth.Max(), receiver.nominalDepth, delta.Mean(), delta.Min(), delta.Max()};
}

/// Appends a streamer's receivers to the list that stands for the shots, and tells where its points begin there.
/// Streamers that are numbered like the first share its entries, so that their plots lie over one another.
int AddReceiversAsShots(const std::vector<int> &receiverNumbers, std::vector<ShotTime> &shots) {
    const int ownStart = static_cast<int>(shots.size());
    for (const int number : receiverNumbers) {
        shots.push_back({number, 0, static_cast<double>(shots.size())});
    }
    // The streamer's own numbers have just been appended, so the list is long enough for this
    // comparison. If the first streamer has receivers 1, 2 and 3, a second with the same numbers
    // gets 0, while one with 4, 5 and 6 gets 3. Having the same numbers as the beginning of the
    // first is enough.
    const bool likeTheFirst = std::equal(receiverNumbers.begin(), receiverNumbers.end(), shots.begin(),
                                         [](int number, const ShotTime &shot) { return number == shot.sp; });
    return likeTheFirst ? 0 : ownStart;
}

} // namespace

// The profile is read while the members are being built, and the reader writes to profileError_.
// That string must therefore stay declared before profile_, or it would be written to before it
// exists.
QCStreamerDepthProcessor::QCStreamerDepthProcessor(QCProcessData &processData)
    : QCProcessor(QCType::StreamerDepth, processData), profile_(ReadSDPFile(Parms().streamerDepths, profileError_)),
      receivers_(Parms().streamerDepths.tolerance) {}

bool QCStreamerDepthProcessor::Initialise(IP1Reader &) {
    if (Data().receivers.Count() == 0) {
        return Refuse(NoReceiversText(File()));
    }
    // The constructor can't refuse a run, so an error from reading the profile waits until here.
    if (!profileError_.empty()) {
        return Refuse(profileError_);
    }
    const P1StreamersInfo info = Data().generalInfo.streamers.BuildStreamersInfo();
    const int count = static_cast<int>(profile_.size());
    // With two streamers of 4 receivers, a profile of 4 depths serves each streamer anew and one
    // of 8 runs through both, while one of 6 fits neither and is refused. An empty profile passes
    // and leaves the nominal depth of the parameters.
    if (count > 0 && count != info.first_streamer_rcvrs && count != info.total_rcvrs) {
        return Refuse("Number of receivers in SDP file does not match number of receivers found in first streamer or "
                      "all streamers");
    }
    if (count == 0 && Parms().streamerDepths.useSdp) {
        AddWarning("No depths could be read from the SDP file " + Utils::Quoted(Parms().streamerDepths.sdpFile) +
                   ", the nominal CNG depth will be used");
    }
    BuildReceiverResults(count == info.total_rcvrs);

    nearSlots_.clear();
    for (const P1Streamer &streamer : Data().generalInfo.streamers.GetStreamers()) {
        // A streamer whose first receiver is not in the layout gets neither a slot nor an
        // attribute. The attribute is set up here, before the shots bring its values.
        if (const int slot = Data().receivers.FindSlot(streamer.num, streamer.first_rcvr_num); slot >= 0) {
            nearSlots_.push_back(static_cast<std::size_t>(slot));
            Data().attributes.AddLineAttribute({LineAttributeType::NearReceiverDepth, streamer.num},
                                               "Near Receiver Depth Streamer " + std::to_string(streamer.num));
        }
    }
    OpenResults(receivers_);
    return true;
}

void QCStreamerDepthProcessor::BuildReceiverResults(bool profileIsOfAllStreamers) {
    receivers_.Reset();
    std::map<int, std::size_t> countsOfStreamers;
    for (const P1Record &record : Data().receivers.Receivers()) {
        const int streamer = record.GetStreamerNumber();
        // The second receiver streamer of 4 starts at place 4 in a profile of all streamers, but
        // at place 0 in one that is repeated, where the count is by streamer and taken before it
        // goes up.
        const std::size_t place = profileIsOfAllStreamers ? receivers_.items.size() : countsOfStreamers[streamer]++;
        QCRxDepthResults &receiver = receivers_.items.emplace_back();
        receiver.name = record.GetShortName();
        receiver.streamerNumber = streamer;
        receiver.nominalDepth = place < profile_.size() ? profile_[place] : Parms().streamerDepths.nominalDepth;
    }
}

void QCStreamerDepthProcessor::ProcessShot(int shotIndex, const QCShot &shot) {
    const std::span<const P1Record *const> records = shot.ReceiversBySlot();
    ProcessShotData values(receivers_, shotIndex);
    for (std::size_t slot = 0; slot < records.size(); ++slot) {
        // A receiver without a record at this shot is passed over, and does not count as a blank
        // depth.
        if (!records[slot]) {
            continue;
        }
        QCRxDepthResults &receiver = receivers_.items[slot];
        const double depth = DepthOf(*records[slot]);
        double delta = NoValue;
        if (receiver.depthStats.Add(depth)) {
            // Without the rounding, a depth of 8.3 against a nominal 8 would differ by slightly
            // more than 0.3 and miss a limit of 0.3.
            delta = Utils::RoundToDecimals(std::abs(receiver.nominalDepth - depth), 3);
            receiver.deltaDepthStats.Add(delta);
            receiver.outOfSpecCount += delta > receivers_.depthSpec ? 1 : 0;
        } else {
            // A record without a usable depth counts as out of spec too, and its delta stays
            // NoValue.
            ++receiver.blankDepthCount;
            ++receiver.outOfSpecCount;
        }
        values.Add(static_cast<int>(slot), {delta, depth, receiver.nominalDepth});
    }
    SaveShotData(values);

    for (const std::size_t slot : nearSlots_) {
        if (const P1Record *record = records[slot]) {
            Data().attributes.AddLineAttributeValue({LineAttributeType::NearReceiverDepth, record->GetStreamerNumber()},
                                                    DepthOf(*record));
        }
    }
}

QCStatus QCStreamerDepthProcessor::Finalise(IP1Reader &) {
    std::vector<QCProcessPlotResult> verdicts;
    for (QCRxDepthResults &receiver : receivers_.items) {
        receiver.UpdateOutOfSpecPercent();
        // The percentage must be brought up to date first. One that equals the limit still passes,
        // while a receiver that never had a depth fails whatever its percentage.
        receiver.failed = !receiver.depthStats.HasValues() || receiver.outOfSpecPercent > Parms().streamerDepths.spec;
        // The verdict counts the receiver once, not the shots at which it was out of spec.
        receiver.failCount = receiver.failed ? 1 : 0;
        verdicts.push_back({.plot_idx = static_cast<int>(verdicts.size()),
                            .result_type = receiver.failed ? StatTestState::Fail : StatTestState::Pass,
                            .num_failures = receiver.failCount});
    }
    AppendWarnings(BlankDepthTexts(receivers_.items));
    StoreResults(receivers_, std::move(verdicts));
    SaveStreamerDepthResults();
    const bool hasFailed = std::ranges::any_of(receivers_.items, &QCRxDepthResults::failed);
    return FailForLateReceivers(hasFailed ? QCStatus::Failed : QCStatus::Passed);
}

void QCStreamerDepthProcessor::SaveStreamerDepthResults() {
    const std::vector<P1Streamer> &streamers = Data().generalInfo.streamers.GetStreamers();
    streamers_.Reset();
    // The points wait here until every streamer has added its receivers, so that the results are
    // opened with the complete list of shots.
    std::vector<ProcessShotData> points;
    for (const P1Streamer &streamer : streamers) {
        std::vector<const QCRxDepthResults *> receivers;
        std::vector<int> numbers;
        for (std::size_t slot = 0; slot < receivers_.items.size(); ++slot) {
            if (receivers_.items[slot].streamerNumber == streamer.num) {
                receivers.push_back(&receivers_.items[slot]);
                numbers.push_back(Data().receivers.Receivers()[slot].GetReceiverNumber());
            }
        }
        const int plot = streamers_.ItemCount();
        QCStreamerDepthResults &item = streamers_.items.emplace_back();
        item.name = streamer.name;
        int pointIndex = AddReceiversAsShots(numbers, streamers_.shots);
        for (const QCRxDepthResults *receiver : receivers) {
            std::array figures = FiguresOf(*receiver);
            for (std::size_t series = 0; series < figures.size(); ++series) {
                // The statistics take the figure before it is rounded, and a figure that they do
                // not accept stays as it is.
                if (item.seriesStats[series].Add(figures[series])) {
                    figures[series] = Utils::RoundToDecimals(figures[series], 3);
                }
            }
            // Streamers that share entries give points with the same index but different plots.
            points.emplace_back(streamers_, pointIndex++).Add(plot, figures);
        }
    }
    OpenResults(streamers_);
    for (const ProcessShotData &point : points) {
        SaveShotData(point);
    }
    StoreResults(streamers_);
}

void QCStreamerDepthProcessor::WriteOutputs() {
    const QCStreamerDepthParms &parms = Parms().streamerDepths;
    const DepthOutputs outputs{parms, Data().generalInfo, receivers_.items, !profile_.empty()};
    Data().outputs.WriteCsv(outputs.MakeCsv(ShotCount()), CsvPath(), GetQCType());
    Data().outputs.WriteReports(
        ReportPath(GetQCType()), QCReportFormats::TextAndHtml,
        [&](App::ReportWriter &writer) {
            outputs.WriteReport(writer, GetFirstSP(), GetLastSP());
            // The empty list of names means that only late receivers can add a section here.
            WriteUnmeasured(writer, Data().lateReceivers.Text(), {});
        },
        GetQCType());
}

} // namespace Domain
