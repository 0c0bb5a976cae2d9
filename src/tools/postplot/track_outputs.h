#pragma once

#include "foundation/files/file_group.h"
#include "tools/postplot/postplot_track_writer.h"

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace App {
class OrderedPieces;
class ThreadableProcess;
} // namespace App

namespace Domain {

/// The shapefiles and KML files of a postplot run. Positions are collected first, and written only when their input is
/// complete: outputs for all nodes after each input, those for one node on all cores, a few files open at a time.
///
///     Open
///         BeginInput, AddShot ..., and for a complete input EndInput, then Work while HasWork
///     EndRun, then Work while HasWork
///
/// Files appear with the last piece of such work; the destructor drops all others. Messages go to the run.
class TrackOutputs {
  public:
    /// Both outlive it.
    TrackOutputs(const PostplotProcessParms &parms, App::ThreadableProcess &run);
    ~TrackOutputs();

    /// As the parameters name them; two may be equal.
    std::vector<std::string> ListOutputs() const;
    /// The same list as it is to be written.
    void SetOutputs(std::vector<std::string> paths) { paths_ = std::move(paths); }
    void Open();

    void BeginInput(std::size_t input, IP1Reader &reader, std::optional<double> coordinateEpoch);
    void AddShot(const P1Shot &shot, std::span<const NodeRecord> records);
    void EndInput();
    void EndRun();

    bool HasWork() const { return !work_.empty(); }
    /// Takes a small part of a second.
    void Work();
    /// Of the work that was last begun, from 0 to 1.
    double GetShareDone() const;
    bool WritesAfterEachInput() const;
    bool WritesNodesAtEnd() const;
    /// So far, whether an output has got a position.
    bool HasMaps() const { return hasMaps_; }

  private:
    using Order = NodeTracks::Order;
    using Writer = std::unique_ptr<PostplotTrackWriter>;

    struct Kind {
        Writer (*make)(const TrackOutput &);
        std::string_view suffix;
        bool perInput;
        bool perNode;
        /// What an output for all nodes reads.
        bool readsPoints;
        std::optional<Order> trackOrder;

        std::size_t firstPath = 0;
        Writer ofAllNodes = nullptr; ///< while that is open and without errors
    };
    struct Outcome;

    Writer MakeWriter(const Kind &kind, std::size_t node);
    void OpenOfAllNodes(bool perInput);
    void CloseOfAllNodes(bool perInput);
    /// Hands the pieces of an order to `write`, some at each `Work`.
    void PlanPieces(Order order, std::function<void(std::size_t piece, std::span<const TrackPoint>)> write);
    void PlanOfAllNodes(Kind &kind);
    void PlanNodes(bool perInput);
    void PlanCommit(bool perInput);
    void WriteNode(bool perInput, std::size_t node, std::span<const TrackPoint> track);
    void Report(const Outcome &outcome);
    void ReportError(const std::string &error);
    void NameEmptyMaps();
    void WarnOfUnconverted();
    void GiveUp(const std::string &reason);

    const PostplotProcessParms &parms_;
    App::ThreadableProcess &run_;
    std::vector<std::string> paths_;
    std::optional<NodeTracks> tracks_;
    App::FileGroup filesOfInput_;
    App::FileGroup filesOfRun_;
    std::vector<Kind> kinds_;
    std::size_t input_ = 0;
    bool hasMaps_ = false;
    std::vector<std::string> emptyMaps_;
    std::map<std::size_t, std::int64_t> unconverted_; ///< by input

    std::deque<std::function<bool()>> work_; ///< each is called until it answers true
    std::size_t piecesPlanned_ = 0;
    std::size_t piecesDone_ = 0;
    std::unique_ptr<App::OrderedPieces> threads_; ///< end first
};

/// The log's line on an output that has been opened, or could not be.
void LogCreation(App::ThreadableProcess &run, std::string_view kindName, const std::string &path, bool isOpen);

} // namespace Domain
