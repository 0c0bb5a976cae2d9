/*
 * Keeps the picture of a replay in step with the frames handed to it. Begin fixes the line's
 * bearing and the rotation that goes with it; each Show then derives headings from the movement
 * since the last frame and either refits the view, shifts it along the line or leaves it. The
 * extent is held in the display frame, so it loses its meaning when the rotation changes. Whether
 * the view fits itself is decided from the options and from whether the user has set an extent.
 */
#include "qc/replay/replay_data.h"

#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "graphics/colours.h"
#include "p1/p1_node.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Domain {

namespace {

bool HasHeading(const ReplayPoint &point) {
    return point.nodeType == NodeType::Vessel || point.nodeType == NodeType::Float ||
           point.nodeType == NodeType::Tailbuoy;
}

/// The sources take turns to fire, so the view can't follow one of them.
const ReplayPoint &ChoosePrimaryVessel(const std::vector<ReplayPoint> &points) {
    return *std::ranges::min_element(points, {}, [](const ReplayPoint &point) {
        return point.nodeType == NodeType::Vessel ? 0 : point.nodeType == NodeType::FiringSource ? 2 : 1;
    });
}

/// Bow, then beam fore and aft, in half beams.
constexpr App::Coord2D VesselCorners[] = {{0, 4}, {1, 1.5}, {1, -1.5}, {-1, -1.5}, {-1, 1.5}};

} // namespace

bool ReplayOptions::Shows(NodeType type) const {
    switch (type) {
    // A streamer is drawn through its receivers, so these count as shown for either option.
    case NodeType::Receiver:
        return receivers || streamers;
    case NodeType::Vessel:
        return vessels;
    case NodeType::Antenna:
        return antennas;
    case NodeType::Echo:
        return echoSounders;
    case NodeType::Source:
        return sources;
    case NodeType::FiringSource:
        return firingSources;
    case NodeType::CMP:
        return cmps;
    case NodeType::Float:
    case NodeType::Tailbuoy:
        return buoys;
    default:
        return otherNodes;
    }
}

App::Colour ReplayOptions::GetDepthColour(int band) const {
    return Gui::InterpolateColour(depthColourMin, depthColourMax, static_cast<float>(band) / (DepthBands - 1));
}

int ReplayOptions::FindDepthBand(double depth) const {
    // The limits lie a quarter of the range apart, the first at depthMin. From 5 to 9 m they are
    // 5, 6, 7 and 8: a depth of 6.5 passes the first two and gets band 2, and one of exactly 6
    // stays in band 1. Anything below depthMin is in band 0.
    int band = 0;
    while (band < DepthBands - 1 && depth > depthMin + band * (depthMax - depthMin) / (DepthBands - 1)) {
        ++band;
    }
    return band;
}

std::string ReplayOptions::PointLabel(const ReplayPoint &point, bool withSemiMajorAxis) const {
    if (!Shows(point.nodeType)) {
        return {};
    }
    std::string label = point.name; // records of other kinds always have one
    if (point.IsReceiver()) {
        label = "R" + std::to_string(point.receiverNumber) + " " +
                (label.empty() ? StreamerShortName(point.streamerNumber) : label);
    }
    if (withSemiMajorAxis && point.ellipse.semiMajorAxis > 0) {
        label += " (sma=" + Utils::FormatFixed(point.ellipse.semiMajorAxis, 1) + ")";
    }
    return label;
}

void ReplayData::Begin(std::vector<P1Waypoint> waypoints, bool hasSameFiles) {
    // Taken before UpdateRotation overwrites it, to tell whether a user's extent still fits the
    // display frame.
    const double oldRotation = rotationAngle_;
    waypoints_ = std::move(waypoints);
    // East comes before north, which makes the angle clockwise from north. Fewer than two
    // different waypoints leave no direction to take.
    lineBearing_ = waypoints_.empty() ? 0
                                      : Utils::SafeAtan2(waypoints_.back().easting - waypoints_.front().easting,
                                                         waypoints_.back().northing - waypoints_.front().northing);
    UpdateRotation();
    frame_ = {};
    motions_ = {};
    // A view that stays follows the vessel back to the start.
    userView_ = userView_ && hasSameFiles && rotationAngle_ == oldRotation;
    // Without an extent the next Show fits the view, and without a primary vessel it chooses one
    // anew and counts no advance.
    if (!userView_) {
        extent_.reset();
        primaryVessel_.reset();
    }
}

void ReplayData::SetOptions(const ReplayOptions &options) {
    const auto before = AroundPoints({});
    Options = options;
    const auto now = AroundPoints({});
    // FitsItself is asked after the new options are in place, so switching on freezeGrid keeps the
    // view. When nothing is left to show, the old extent stays.
    if (now && now != before && FitsItself()) {
        extent_ = now;
    }
}

void ReplayData::Show(ReplayFrame frame, bool steppingBack) {
    // Both are taken before the frame is replaced. The new view then spans the points of the old
    // frame as well as those of the new one.
    const bool fits = FitsItself();
    const auto shownBefore = fits ? AroundPoints({}) : std::nullopt;
    frame_ = std::move(frame);
    steppingBack_ = steppingBack;
    // Must come before AroundPoints, which turns the hulls by these headings.
    UpdateHeadings();
    // Called even when the view fits itself, so that the vessel's last position is up to date if
    // the view starts to follow it later.
    const double advance = UpdateAdvance();
    if (fits) {
        if (const auto box = AroundPoints(shownBefore)) {
            extent_ = box;
        }
    } else if (!Options.freezeGrid) {
        // The direction of the line in the display frame: with LineUp it is 0 and an advance of 25
        // m moves the view 25 up; with LineRight it is a quarter turn and the view moves 25 to the
        // right. There is an extent here, since FitsItself is true without one.
        const double bearing = lineBearing_ + rotationAngle_;
        extent_->Offset(std::sin(bearing) * advance, std::cos(bearing) * advance);
    }
}

double ReplayData::GetDrawingHeading(const ReplayPoint &point) const {
    return (IsTurned() ? lineBearing_ + rotationAngle_ : point.heading) - (steppingBack_ ? App::Pi : 0);
}

void ReplayData::SetUserExtent(const App::BoundingBox &extent) {
    extent_ = extent;
    userView_ = true;
}

void ReplayData::FitExtent() {
    userView_ = false;
    if (const auto box = AroundPoints({})) {
        extent_ = box;
    }
}

void ReplayData::SetOrientation(ReplayOrientation orientation) {
    orientation_ = orientation;
    // The rotation goes first, because fitting places the points with it.
    UpdateRotation();
    FitExtent();
}

ReplayData::NodeKey ReplayData::KeyOf(const ReplayPoint &point) {
    return {point.nodeType, point.vesselNumber, point.IsReceiver() ? point.receiverNumber : point.idNumber,
            point.streamerNumber, point.name};
}

void ReplayData::UpdateRotation() {
    // For a line that runs due east, a bearing of 90 degrees, LineUp turns by -90 degrees and
    // LineRight not at all.
    rotationAngle_ = !IsTurned() ? 0 : (orientation_ == ReplayOrientation::LineRight ? App::Pi / 2 : 0) - lineBearing_;
    turn_ = Gui::Turn::By(rotationAngle_);
}

void ReplayData::UpdateHeadings() {
    for (std::size_t file = 0; file < motions_.size(); ++file) {
        for (ReplayPoint &point : frame_.points[file]) {
            if (!HasHeading(point)) {
                continue;
            }
            // A node seen for the first time has no movement yet and takes the bearing of the
            // line. One that hasn't moved keeps its last heading.
            Motion &motion = motions_[file].try_emplace(KeyOf(point), point.grid, lineBearing_).first->second;
            if (point.grid != motion.grid) {
                motion = {point.grid, Utils::SafeAtan2(point.grid.x - motion.grid.x, point.grid.y - motion.grid.y)};
            }
            point.heading = motion.heading;
        }
    }
}

double ReplayData::UpdateAdvance() {
    // The second file counts only when the first has no points in this frame.
    const std::vector<ReplayPoint> &points = frame_.points[frame_.points[0].empty() ? 1 : 0];
    if (points.empty()) {
        return 0;
    }
    if (!primaryVessel_) {
        const ReplayPoint &primary = ChoosePrimaryVessel(points);
        primaryVessel_ = KeyOf(primary);
        primaryPosition_ = primary.grid;
    }
    for (const ReplayPoint &point : points) {
        // The type is compared first to spare most points the building of a key, which copies the
        // name.
        if (point.nodeType == std::get<NodeType>(*primaryVessel_) && KeyOf(point) == *primaryVessel_) {
            const App::Coord2D before = std::exchange(primaryPosition_, point.grid);
            // Only the part of the movement along the line counts. On a line due east, a step of
            // 25 m east and 3 m north is an advance of 25 m.
            return (point.grid.x - before.x) * std::sin(lineBearing_) +
                   (point.grid.y - before.y) * std::cos(lineBearing_);
        }
    }
    // The last position is kept, so the advance on the vessel's return covers the frames it was
    // missing from.
    return 0;
}

std::optional<App::BoundingBox> ReplayData::AroundPoints(std::optional<App::BoundingBox> start) const {
    App::Bounds all = start ? App::Bounds{*start} : App::Bounds();
    for (std::size_t file = 0; file < frame_.points.size(); ++file) {
        for (const ReplayPoint &point : frame_.points[file]) {
            if (!Options.files[file] || !Options.Shows(point.nodeType)) {
                continue;
            }
            const App::Coord2D at = ToDisplay(point.grid);
            all.Add(at);
            if (point.nodeType == NodeType::Vessel) {
                // The hull is added in the display frame, where the drawing heading applies. Its
                // bow lies 4 half beams, 80 m, ahead of the vessel's position.
                const Gui::Turn turn = Gui::Turn::By(GetDrawingHeading(point));
                for (const auto [right, ahead] : VesselCorners) {
                    const App::Coord2D corner = turn(right * VesselHalfBeam, ahead * VesselHalfBeam);
                    all.Add(at.x + corner.x, at.y + corner.y);
                }
            }
        }
    }
    return all.IsEmpty() ? std::nullopt : std::optional(Gui::ExtentAround(all));
}

} // namespace Domain
