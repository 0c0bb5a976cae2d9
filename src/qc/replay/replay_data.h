#pragma once

#include "project/replay_parms.h"
#include "qc/replay/picture_geometry.h"
#include "qc/replay/replay_point.h"

#include <map>
#include <optional>
#include <tuple>

namespace Domain {

/// Half the beam of the hull that is drawn for a vessel, in metres.
inline constexpr double VesselHalfBeam = 20;

/// What the user has chosen to see.
struct ReplayOptions : ReplayDisplayFlags {
    static constexpr int DepthBands = 5;

    bool freezeGrid = false; ///< the view stays where it is
    int gridE = 1000;        ///< spacing of the grid lines
    int gridN = 1000;
    std::array<bool, 2> files = {true, true};
    bool plotStreamerDepths = false;
    double depthMin = 0;
    double depthMax = 0;
    App::Colour depthColourMin = App::Colours::Red;
    App::Colour depthColourMax = App::Colours::Blue;

    bool Shows(NodeType type) const;
    /// Bands count from 0. Each reaches down to its limit, the last one beyond.
    App::Colour GetDepthColour(int band) const;
    int FindDepthBand(double depth) const;
    /// Empty for a point that isn't shown. Only one with an error ellipse has a semi-major axis.
    std::string PointLabel(const ReplayPoint &point, bool withSemiMajorAxis) const;
};

enum class ReplayOrientation { NorthUp, LineUp, LineRight };

/// The state of a replay's picture: the shot on the screen, the line, and the view that goes along with them. The view
/// lies in the display frame, which is the grid turned about its origin. `Begin` for each run, then `Show` each frame.
class ReplayData {
  public:
    ReplayOptions Options;

    /// The waypoints are those of `ReplayGeodesy::DensifyWaypoints`. For the same files a user's view stays.
    void Begin(std::vector<P1Waypoint> waypoints, bool hasSameFiles);
    /// A view that fits itself to the points follows the choice of them.
    void SetOptions(const ReplayOptions &options);
    /// Fits the view to the points, lets it follow the vessel along the line, or leaves it, as the options say.
    void Show(ReplayFrame frame, bool steppingBack = false);

    const ReplayFrame &GetFrame() const { return frame_; }
    const std::vector<P1Waypoint> &GetWaypoints() const { return waypoints_; }
    /// Radians clockwise from up, for the outline of a vessel or buoy.
    double GetDrawingHeading(const ReplayPoint &point) const;

    /// None until a point has been shown.
    const std::optional<App::BoundingBox> &GetExtent() const { return extent_; }
    /// From now on the view keeps its size.
    void SetUserExtent(const App::BoundingBox &extent);
    void FitExtent();

    /// Fits the view.
    void SetOrientation(ReplayOrientation orientation);
    bool IsTurned() const { return orientation_ != ReplayOrientation::NorthUp; }
    /// Radians clockwise from the grid to the display frame.
    double GetRotationAngle() const { return rotationAngle_; }
    /// For positions and for differences.
    App::Coord2D ToDisplay(App::Coord2D grid) const { return turn_(grid.x, grid.y); }
    App::Coord2D ToGrid(App::Coord2D display) const { return turn_.Back()(display.x, display.y); }

  private:
    using NodeKey = std::tuple<NodeType, int, int, int, std::string>;
    struct Motion {
        App::Coord2D grid;
        double heading = 0;
    };

    static NodeKey KeyOf(const ReplayPoint &point);
    void UpdateRotation();
    void UpdateHeadings();
    /// How far the primary vessel has come along the line since it was last seen.
    double UpdateAdvance();
    bool FitsItself() const { return !extent_ || !(Options.freezeGrid || Options.lineRelative || userView_); }
    /// Around all that is drawn of them, with the hulls of vessels.
    std::optional<App::BoundingBox> AroundPoints(std::optional<App::BoundingBox> start) const;

    ReplayFrame frame_;
    bool steppingBack_ = false;
    std::vector<P1Waypoint> waypoints_;
    double lineBearing_ = 0; ///< radians from grid north

    std::array<std::map<NodeKey, Motion>, 2> motions_; ///< of the vessels and buoys of each file, as last shown
    std::optional<NodeKey> primaryVessel_;
    App::Coord2D primaryPosition_;

    std::optional<App::BoundingBox> extent_;
    bool userView_ = false;
    ReplayOrientation orientation_ = ReplayOrientation::NorthUp;
    double rotationAngle_ = 0;
    Gui::Turn turn_;
};

} // namespace Domain
