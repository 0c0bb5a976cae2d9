#pragma once

#include "foundation/files/keyed_spool.h"
#include "tools/postplot/postplot_file_writer.h"

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

namespace Domain {

/// What shapefiles and KML need of one record.
struct TrackPoint {
    double easting;
    double northing;
    double depth;       ///< NaN when the record has none
    double latitude;    ///< radians, NaN when the record has none
    double longitude;   ///< radians, NaN when the record has none
    std::uint32_t node; ///< index in the configuration
    std::uint32_t shot; ///< see `NodeTracks::ShotOf`
    int vesselNumber;
    int idNumber;
    int day;    ///< of the year; -1 for none
    int second; ///< of the day; -1 for none
};

/// What the records of a shot share. Those with another SP or line name have an entry of their own.
struct TrackShot {
    double sp = 0;
    const std::string *lineName = nullptr; ///< equal names have one address
    std::size_t input = 0;                 ///< index in the list of files
    int counter = 0;                       ///< shots before it in its input
    int firingSource = -1;
    bool isFirst = false; ///< of its input
    bool isLast = false;  ///< at or behind the last SP of its input
};

struct TrackInput {
    std::string lineName; ///< of its last shot
    int shotsBefore = 0;  ///< in the inputs that were kept
    bool isKept = false;
    std::optional<double> coordinateEpoch; ///< where the way to WGS 84 depends on it
};

/// The positions of a run, collected shot by shot and handed out in the orders that its outputs need. What exceeds the
/// memory waits in nameless files, whose failures raise `std::system_error`. Several threads may look up shots and
/// inputs while nothing is added.
class NodeTracks {
  public:
    /// How positions are sorted into pieces; within a piece they are in the order of their files.
    enum class Order {
        Shots,      ///< of the latest input
        Lines,      ///< of the latest input, one node on one line: the first lines of all nodes, then the second ones
        Nodes,      ///< of the latest input, in the order of their names
        NodesOfRun, ///< the same for all inputs, those that weren't kept too
    };

    /// The orders share the memory. The nodes outlive the tracks.
    NodeTracks(const std::vector<P1Node> &nodes, const std::set<Order> &orders, std::string folder, std::size_t memory);

    void BeginInput(std::size_t input, double lastSP, std::optional<double> coordinateEpoch);
    void AddShot(const P1Shot &shot, std::span<const NodeRecord> records);
    void KeepInput();
    /// Frees memory and disk of all orders but `NodesOfRun`.
    void ReleaseInput();

    std::size_t PieceCount(Order order) const;
    /// Valid until the next call. Quickest with rising pieces.
    std::span<const TrackPoint> Read(Order order, std::size_t piece);
    /// For the two orders by node.
    std::size_t NodeOfPiece(std::size_t piece) const { return nodesByName_[piece]; }

    const TrackShot &ShotOf(const TrackPoint &point) const { return shots_[point.shot]; }
    const TrackInput &InputOf(const TrackPoint &point) const { return inputs_[ShotOf(point).input]; }
    const P1Node &NodeOf(const TrackPoint &point) const { return nodes_[point.node]; }

  private:
    struct NodeState {
        std::size_t pieceByName = 0;
        std::size_t line = 0; ///< counts its lines in the input
        const std::string *lineName = nullptr;
    };

    TrackPoint MakePoint(const NodeRecord &one);
    std::size_t PieceOf(Order order, const TrackPoint &point);

    const std::vector<P1Node> &nodes_;
    const std::set<Order> orders_;
    const std::string folder_;
    const std::size_t memoryOfOrder_;
    std::vector<std::size_t> nodesByName_;
    std::vector<NodeState> nodeStates_;
    std::map<Order, App::KeyedSpool> spools_;

    std::set<std::string, std::less<>> lineNames_;
    std::vector<TrackShot> shots_;
    std::vector<TrackInput> inputs_;
    TrackShot shot_; ///< the one at hand
    double lastSP_ = 0;
    int keptShots_ = 0;
    App::DateTime time_; ///< of the record before, and its second of the day
    int second_ = 0;
};

} // namespace Domain
