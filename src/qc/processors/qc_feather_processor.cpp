#include "qc/processors/qc_feather_processor.h"

#include "qc/run/line_offsets.h"

#include <algorithm>
#include <cmath>

namespace Domain {

namespace {

/// From -90 to 90 degrees; `NoValue` unless the shot has two ends of the streamer.
double FeatherAngle(const QCShot &shot, const P1Streamer &streamer, double lineAzimuth) {
    const P1Record *first = shot.FindReceiver(streamer.num, streamer.first_rcvr_num);
    const P1Record *last = shot.FindReceiver(streamer.num, streamer.last_rcvr_num);
    if (!first || !last || PositionOf(*first) == PositionOf(*last)) {
        return NoValue;
    }
    const double angle = (lineAzimuth - GridAzimuth(PositionOf(*first), PositionOf(*last))) * App::RadToDeg;
    return Utils::RoundToDecimals(std::remainder(angle, 180), 6);
}

/// It is only in the header.
bool HasNoReceivers(const P1Streamer &streamer) { return streamer.num_rcvrs == 0; }
bool HasSingleReceiver(const P1Streamer &streamer) {
    return !HasNoReceivers(streamer) && streamer.first_rcvr_num == streamer.last_rcvr_num;
}

} // namespace

bool QCFeatherProcessor::Initialise(IP1Reader &reader) {
    if (std::ranges::all_of(Streamers(), HasNoReceivers)) {
        return Refuse("There is no streamer to measure: the first shots of the line have no receivers");
    }
    if (!SetUpWaypoints(reader, Parms().feather.waypoints)) {
        return Refuse("Could not find any waypoints to process files, cannot perform Feather processing");
    }
    results_.Reset();
    for (const P1Streamer &streamer : Streamers()) {
        results_.items.push_back({.name = streamer.name});
        Data().attributes.AddLineAttribute({LineAttributeType::Feather, streamer.num}, "Feather " + streamer.name);
    }
    OpenResults(results_);
    return true;
}

void QCFeatherProcessor::ProcessShot(int shotIndex, const QCShot &shot) {
    FollowLine(shot);
    ProcessShotData values(results_, shotIndex);
    for (std::size_t i = 0; i < Streamers().size(); ++i) {
        const P1Streamer &streamer = Streamers()[i];
        const double angle = FeatherAngle(shot, streamer, Waypoints().GetSegmentAzimuth());
        results_.items[i].seriesStats[0].Add(angle);
        values.Add(static_cast<int>(i), {angle});
        Data().attributes.AddLineAttributeValue({LineAttributeType::Feather, streamer.num}, angle);
    }
    SaveShotData(values);
}

/// The leg that counts is the one on which the middle of the streamers' heads is.
void QCFeatherProcessor::FollowLine(const QCShot &shot) {
    Utils::SeriesStats eastings;
    Utils::SeriesStats northings;
    for (const P1Streamer &streamer : Streamers()) {
        if (const P1Record *head = shot.FindReceiver(streamer.num, streamer.first_rcvr_num)) {
            eastings.Add(head->easting);
            northings.Add(head->northing);
        }
    }
    if (eastings.HasValues()) {
        Waypoints().UpdatePosition(0, {eastings.Mean(), northings.Mean()});
    }
}

QCStatus QCFeatherProcessor::Finalise(IP1Reader &) {
    const double tolerance = Parms().feather.tolerance;
    QCStatus verdict = QCStatus::Passed;
    bool isAnyMeasured = false;
    for (std::size_t i = 0; i < Streamers().size(); ++i) {
        const Utils::SeriesStats &angles = results_.items[i].seriesStats[0];
        isAnyMeasured = isAnyMeasured || angles.HasValues();
        if (!angles.HasValues()) {
            const bool isSingle = HasSingleReceiver(Streamers()[i]);
            AddWarning("No feather for " + results_.items[i].name +
                       (isSingle ? ": it has a single receiver" : ": no shot gives positions for both of its ends"));
            verdict = isSingle || HasNoReceivers(Streamers()[i]) ? verdict : QCStatus::Failed;
        } else if (angles.Max() > tolerance || angles.Min() < -tolerance) {
            verdict = QCStatus::Failed;
        }
    }
    StoreResults(results_);
    return isAnyMeasured ? FailForLateReceivers(verdict) : MeasuredNothing("No shot gives the ends of a streamer");
}

void QCFeatherProcessor::WriteOutputs() { WriteSummaryCsv(results_, {"Streamer", ""}); }

} // namespace Domain
