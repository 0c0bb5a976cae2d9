#pragma once

#include "qc/replay/picture_geometry.h"

#include <memory>
#include <optional>
#include <vector>

namespace Domain {

/// Where vessels, source, tail buoys and receivers were at every shot of one file, in 8 bytes a receiver. Only what has
/// a position is held. Each vessel, streamer and buoy has one slot, from 0, through all shots.
///
/// What is stored stays in the file's grid. The two rotations only change what the `Plot...` functions make of it.
class StreamerShapeData {
  public:
    static constexpr int MostVessels = 9;
    static constexpr int MostStreamers = 20;
    static constexpr int MostTailbuoys = 20;

    struct Offset {
        float x;
        float y;
    };
    struct Streamer {
        int slot = 0;
        App::Coord2D head;           ///< the first receiver
        std::vector<Offset> offsets; ///< of all receivers from it, in the file's order; never empty
        std::shared_ptr<const std::vector<int>> receiverNumbers;
        App::BoundingBox bounds; ///< of the offsets
    };
    struct Node {
        int slot = 0;
        App::Coord2D position;
    };
    /// The lists are in the order of the slots.
    struct Shot {
        int sp = 0;
        std::vector<Node> vessels;
        std::optional<App::Coord2D> source;
        std::vector<Streamer> streamers;
        std::vector<Node> tailbuoys;
    };

    std::vector<Shot> Shots;
    int VesselCount = 0;
    int StreamerCount = 0;
    int TailbuoyCount = 0;
    bool HasSource = false;
    /// For each buoy's slot, that of the streamer with which it turns; one that no streamer has for none.
    std::vector<int> TailbuoyStreamers;
    /// The smallest difference above 0 between the numbers of neighbouring receivers; 0 without any.
    int MinReceiverStep = 0;

    /// Radians clockwise from grid north, from the first to the last position of the first vessel; failing that of the
    /// first streamer's first receiver, then of the source.
    double GetHeading() const;
    /// From now on the first position of the file is the plot's origin, and all is turned clockwise by these radians.
    void RotateAboutFirstPoint(double angle);
    /// Turns each streamer further about its first receiver, clockwise, and its buoy with it.
    void RotateStreamers(int degrees);

    App::Coord2D PlotPosition(App::Coord2D grid) const { return lineTurn_(grid.x - origin_.x, grid.y - origin_.y); }
    App::Coord2D PlotTailbuoy(const Shot &shot, const Node &buoy) const;
    App::Coord2D PlotReceiver(const Streamer &streamer, Offset offset) const;
    /// What both rotations do to an offset.
    const Gui::Turn &GetOffsetTurn() const { return offsetTurn_; }

  private:
    App::Coord2D origin_;
    double lineAngle_ = 0;
    long long streamerDegrees_ = 0;
    Gui::Turn lineTurn_;
    Gui::Turn offsetTurn_;
};

/// The shots that a plot shows.
struct ShotRange {
    int fromSP = 0; ///< in the file's direction, and between its first and last SP
    int toSP = 0;
    int firstShot = 0; ///< indexes, both included
    int lastShot = -1;

    bool IsEmpty() const { return lastShot < firstShot; }
};

/// An SP that no shot has gives way to the nearest one inside the range. Where an SP repeats, the range runs from
/// its first shot or to its last one.
ShotRange FindShotRange(const StreamerShapeData &data, int fromSP, int toSP);

} // namespace Domain
