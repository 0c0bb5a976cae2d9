#include "qc/processors/qc_line_attributes_processor.h"

#include "p1/reader/p1_reader.h"
#include "qc/store/qc_results.h"

#include <algorithm>

namespace Domain {

bool QCLineAttributesProcessor::Initialise(IP1Reader &reader) {
    rows_ = {};
    vessel_.clear();
    firingSourceCount_ = static_cast<int>(std::ranges::count(reader.GetNodes(), NodeType::FiringSource, &P1Node::type));
    for (const LineAttributeCapture::Attribute &attribute : Data().attributes.GetLineAttributes()) {
        rows_.attributes.emplace_back(attribute.number, attribute.name);
    }
    rows_.replaces = [checks = Data().attributes.GetChecks()](int attributeIdx) {
        return checks.contains(CheckOfLineAttribute(attributeIdx));
    };
    return true;
}

void QCLineAttributesProcessor::PreShot(int shotIndex, const QCShot &shot) {
    const P1Record *vessel = shot.FindVessel(vessel_);
    if (!vessel || Data().attributes.IsOpen()) {
        return;
    }
    if (!rows_.node) {
        rows_.node = {.name = vessel->GetNodeName(), .node_type = NodeType::Vessel};
    }
    const QCAttributesParms &parms = Parms().attributes;
    const int sp = shot.GetSPNumber();
    if (sp == File().GetFirstGoodSP() || sp == File().GetLastGoodSP() ||
        Utils::IsOnShotInterval(parms.shotInterval, parms.useModulusInterval, shotIndex, sp)) {
        Data().attributes.OpenWindow();
        windowShotCount_ = 0;
    }
}

void QCLineAttributesProcessor::PostShot(int shotIndex, const QCShot &shot) {
    LineAttributeCapture &capture = Data().attributes;
    if (!capture.IsOpen()) {
        return;
    }
    const bool hasPoint = capture.HasValues() || rows_.attributes.empty(); // without attributes, it is the track alone
    if (const P1Record *vessel = shot.FindVessel(vessel_); vessel && hasPoint) { // else the values wait for the next
        AddPoint(shotIndex, shot, *vessel);
    }
    if (capture.IsComplete() || windowShotCount_ >= firingSourceCount_) {
        capture.CloseWindow();
    }
}

void QCLineAttributesProcessor::AddPoint(int shotIndex, const QCShot &shot, const P1Record &vessel) {
    const ShotTime previous{.seconds = rows_.points.empty() ? 0 : rows_.points.back().shot.time};
    const ShotTime time = shot.GetShotTime(&previous);
    QCLineAttributeRows::Point &point = rows_.points.emplace_back();
    point.shot = {.idx = shotIndex, .sp = shot.GetSP(), .day = time.day, .time = time.seconds};
    point.E = vessel.easting;
    point.N = vessel.northing;
    for (const auto &[number, value] : Data().attributes.TakeValues()) {
        point.values.push_back({number, value});
    }
}

bool QCLineAttributesProcessor::CommitResults(std::string &reason) {
    QCResults results(Parms().databaseFolder);
    const bool stored = results.SaveLineAttributes(File(), rows_);
    reason = results.LastError();
    static_cast<void>(results.OptimiseLineAttributesDB()); // only makes reading faster
    return stored;
}

} // namespace Domain
