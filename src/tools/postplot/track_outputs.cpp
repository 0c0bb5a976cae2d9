/*
 * Collects positions while inputs are read, then writes them to files in a queue of small steps.
 * `SetOutputs` must come before `Open`, which without paths makes no track store, and then nothing
 * is collected. `EndInput` and `EndRun` queue the reading of pieces and a commit, and `Work` calls
 * the front step until it answers true. Outputs for all nodes are written within the steps, those
 * for one node in tasks of `threads_`, which leave an `Outcome` to be reported. An exception in a
 * step ends all writing.
 */
#include "tools/postplot/track_outputs.h"

#include "foundation/files/paths.h"
#include "foundation/process/ordered_pieces.h"
#include "foundation/process/threadable_process.h"
#include "foundation/text/first_names.h"
#include "p1/reader/p1_reader.h"
#include "tools/postplot/map_geodesy.h"

#include <algorithm>
#include <utility>

namespace Domain {

namespace {

// Limits what one step reads before `Work` returns, and how large a node's track may be before the
// tasks are waited for.
constexpr std::size_t PointsAtOnce = 50'000;
/// Making the files of a node takes about as long as writing so many points.
constexpr std::size_t PointsPerPiece = 500;

/// A node's positions of one input or of many.
void WriteWholeTrack(PostplotTrackWriter &writer, const NodeTracks &tracks, std::span<const TrackPoint> track) {
    // The binary search relies on the positions of an input standing together. Each kept input is
    // handed over on its own, so that no track runs from one input into the next; one that was not
    // kept is passed over.
    while (!track.empty() && !writer.HasErrors()) {
        const TrackInput &input = tracks.InputOf(track.front());
        const auto end =
            std::ranges::partition_point(track, [&](auto &point) { return &tracks.InputOf(point) == &input; });
        if (input.isKept) {
            writer.WritePoints({track.begin(), end});
            writer.WriteTrack({track.begin(), end});
        }
        track = {end, track.end()};
    }
}

} // namespace

void LogCreation(App::ThreadableProcess &run, std::string_view kindName, const std::string &path, bool isOpen) {
    const std::string output = std::string(kindName) + ": " + path;
    isOpen ? run.LogInfo("  Creating " + output) : run.LogError("Unable to create " + output);
}

/// What is left of a writer.
struct TrackOutputs::Outcome {
    // Copies the results, so that the writer can be destroyed before they are reported.
    explicit Outcome(const PostplotTrackWriter &writer, bool opened = true)
        : kindName(writer.GetKindName()), path(writer.GetOutputPath()), wasOpen(opened), hasPoints(writer.hasPoints),
          errors(writer.GetErrors()), unconverted(writer.unconverted) {}

    std::string_view kindName;
    std::string path;
    bool wasOpen;
    bool hasPoints;
    std::vector<std::string> errors;
    std::map<std::size_t, std::int64_t> unconverted;
};

TrackOutputs::TrackOutputs(const PostplotProcessParms &parms, App::ThreadableProcess &run) : parms_(parms), run_(run) {
    const PostPlotParms &options = parms.postplot;
    if (options.OutputShapeFilePointZ) {
        kinds_.push_back({MakeShapefilePointWriter, "_P.shp", options.ShapeLinesInSeparateFiles,
                          options.ShapeRecordsInSeparateFiles, true, std::nullopt});
    }
    if (options.OutputShapeFilePolylineM) {
        kinds_.push_back({MakeShapefilePolylineWriter, "_L.shp", options.ShapeLinesInSeparateFiles,
                          options.ShapeRecordsInSeparateFiles, false, Order::Lines});
    }
    // Without a way to WGS 84 there is no KML kind at all; `Open` reports the reasons.
    if (options.OutputKML && parms.geodesy->wgs84Errors.empty()) {
        kinds_.push_back({MakeKMLWriter, options.KMLZipped ? ".kmz" : ".kml", options.KMLLinesInSeparateFiles,
                          options.KMLRecordsInSeparateFiles, true, Order::Nodes});
    }
    // Each kind gets a block of consecutive paths. With 3 inputs and 4 nodes, a kind with a file
    // for each of both takes 12 of them, so the next kind starts at 12; a kind with a single file
    // takes 1.
    std::size_t count = 0;
    for (Kind &kind : kinds_) {
        kind.firstPath = count;
        count += (kind.perInput ? parms.files.size() : 1) * (kind.perNode ? parms.nodes.size() : 1);
    }
}

TrackOutputs::~TrackOutputs() = default;

// The order of kind, input and node is what `MakeWriter` computes its index from, so the two must
// change together.
std::vector<std::string> TrackOutputs::ListOutputs() const {
    std::vector<std::string> paths;
    for (const Kind &kind : kinds_) {
        for (std::size_t input = 0; input < (kind.perInput ? parms_.files.size() : 1); ++input) {
            for (std::size_t node = 0; node < (kind.perNode ? parms_.nodes.size() : 1); ++node) {
                paths.push_back(MakeOutputFileName(parms_, kind.perInput ? &parms_.files[input] : nullptr,
                                                   kind.perNode ? &parms_.nodes[node] : nullptr, kind.suffix));
            }
        }
    }
    return paths;
}

// A file for all nodes is fed after each input even if it spans the run. Only files for one node
// over all inputs wait for the end.
bool TrackOutputs::WritesAfterEachInput() const {
    return std::ranges::any_of(kinds_, [](const Kind &kind) { return kind.perInput || !kind.perNode; });
}

bool TrackOutputs::WritesNodesAtEnd() const {
    return std::ranges::any_of(kinds_, [](const Kind &kind) { return !kind.perInput && kind.perNode; });
}

void TrackOutputs::Open() {
    if (parms_.postplot.OutputKML) {
        std::ranges::for_each(parms_.geodesy->wgs84Errors, [this](const std::string &error) { ReportError(error); });
    }
    const bool hasShapefiles = parms_.postplot.OutputShapeFilePointZ || parms_.postplot.OutputShapeFilePolylineM;
    if (hasShapefiles && !parms_.geodesy->datumShift && !parms_.geodesy->wgs84Errors.empty()) {
        run_.LogWarning("The shift from " + parms_.geodesy->summary.baseCrs.name +
                        " to WGS 84 is unknown: the .prj files state none.");
    }
    if (paths_.empty()) {
        return;
    }
    // A set, since several kinds may read the same order. Only the orders named here are prepared,
    // so whatever is planned later must be among them.
    std::set<Order> orders;
    for (const Kind &kind : kinds_) {
        if (kind.perNode) {
            orders.insert(kind.perInput ? Order::Nodes : Order::NodesOfRun);
            continue;
        }
        if (kind.readsPoints) {
            orders.insert(Order::Shots);
        }
        if (kind.trackOrder) {
            orders.insert(*kind.trackOrder);
        }
    }
    tracks_.emplace(parms_.nodes, orders, Utils::ExtractFileDir(paths_.front()), parms_.trackMemory);
    threads_ = std::make_unique<App::OrderedPieces>();
    // Files that span all inputs and nodes are opened now and stay open until the commit of
    // `EndRun`.
    OpenOfAllNodes(false);
}

TrackOutputs::Writer TrackOutputs::MakeWriter(const Kind &kind, std::size_t node) {
    // With 4 nodes, input 2 and node 1 lead to 2 * 4 + 1 = 9 places after the first path of the
    // kind. Tasks call this too, so `input_` must not change before they are finished.
    const std::size_t path =
        kind.firstPath + (kind.perInput ? input_ : 0) * (kind.perNode ? parms_.nodes.size() : 1) + node;
    return kind.make({parms_, *tracks_, kind.perInput ? filesOfInput_ : filesOfRun_, paths_[path], kind.perInput});
}

void TrackOutputs::OpenOfAllNodes(bool perInput) {
    for (Kind &kind : kinds_) {
        if (!kind.perNode && kind.perInput == perInput) {
            kind.ofAllNodes = MakeWriter(kind, 0);
            const bool isOpen = kind.ofAllNodes->OpenOutput();
            LogCreation(run_, kind.ofAllNodes->GetKindName(), kind.ofAllNodes->GetOutputPath(), isOpen);
            if (!isOpen) {
                // The writer becomes null, so later steps pass it over. The exchanged one lives
                // until the end of this statement, long enough for the outcome to copy from it.
                Report(Outcome(*std::exchange(kind.ofAllNodes, nullptr)));
            }
        }
    }
}

void TrackOutputs::CloseOfAllNodes(bool perInput) {
    for (Kind &kind : kinds_) {
        if (kind.ofAllNodes && kind.perInput == perInput) {
            // A writer without positions is dropped unclosed, so its file never gets to the group
            // and no empty map appears.
            if (kind.ofAllNodes->hasPoints) {
                kind.ofAllNodes->CloseOutput();
            }
            Report(Outcome(*std::exchange(kind.ofAllNodes, nullptr)));
        }
    }
}

void TrackOutputs::BeginInput(std::size_t input, IP1Reader &reader, std::optional<double> coordinateEpoch) {
    input_ = input;
    if (tracks_) {
        // Only placemarks ask for the last SP, and finding it reads a zipped file to its end.
        tracks_->BeginInput(input, parms_.postplot.OutputKML ? reader.GetGeneralInfo(true).lastSP : NoValue,
                            coordinateEpoch);
    }
}

void TrackOutputs::AddShot(const P1Shot &shot, std::span<const NodeRecord> records) {
    if (tracks_) {
        tracks_->AddShot(shot, records);
    }
}

// The input must be kept before anything is planned, because planning asks for the number of
// pieces. The commit is queued last, as it closes what the steps before it write. The next input
// may begin only when this work is done.
void TrackOutputs::EndInput() {
    if (!tracks_) {
        return;
    }
    tracks_->KeepInput();
    piecesPlanned_ = piecesDone_ = 0;
    OpenOfAllNodes(true);
    for (Kind &kind : kinds_) {
        PlanOfAllNodes(kind);
    }
    PlanNodes(true);
    PlanCommit(true);
}

// Files for all nodes got their positions after each input, so only those for one node are left to
// write. The commit closes both sorts.
void TrackOutputs::EndRun() {
    if (tracks_) {
        piecesPlanned_ = piecesDone_ = 0;
        PlanNodes(false);
        PlanCommit(false);
    }
}

void TrackOutputs::PlanPieces(Order order, std::function<void(std::size_t, std::span<const TrackPoint>)> write) {
    piecesPlanned_ += tracks_->PieceCount(order);
    // The step remembers its piece from call to call. With pieces of 30,000 points it stops after
    // two, at 61,000, and goes on with the third at the next `Work`.
    work_.emplace_back([this, order, write = std::move(write), piece = std::size_t{0}]() mutable {
        const std::size_t count = tracks_->PieceCount(order);
        for (std::size_t points = 0; piece < count && points < PointsAtOnce; ++piece, ++piecesDone_) {
            const std::span<const TrackPoint> read = tracks_->Read(order, piece);
            write(piece, read);
            // The extra makes empty pieces count as well: at most 100 of them go into one call.
            points += read.size() + PointsPerPiece;
        }
        return piece == count;
    });
}

// The steps hold a reference to the writer's place in `kinds_`, not to the writer. After an error
// it is null, and the remaining pieces are read but not written. `kinds_` must therefore not grow
// or shrink while such steps are queued.
void TrackOutputs::PlanOfAllNodes(Kind &kind) {
    const auto plan = [&](Order order, void (PostplotTrackWriter::*write)(std::span<const TrackPoint>)) {
        PlanPieces(order, [this, &writer = kind.ofAllNodes, write](std::size_t, std::span<const TrackPoint> points) {
            if (writer && !points.empty()) {
                (*writer.*write)(points);
                if (writer->HasErrors()) {
                    Report(Outcome(*std::exchange(writer, nullptr)));
                }
            }
        });
    };
    if (kind.ofAllNodes && kind.readsPoints) {
        plan(Order::Shots, &PostplotTrackWriter::WritePoints);
    }
    if (kind.ofAllNodes && kind.trackOrder) {
        plan(*kind.trackOrder, &PostplotTrackWriter::WriteTrack);
    }
}

void TrackOutputs::PlanNodes(bool perInput) {
    if (std::ranges::any_of(kinds_, [=](const Kind &kind) { return kind.perNode && kind.perInput == perInput; })) {
        PlanPieces(perInput ? Order::Nodes : Order::NodesOfRun,
                   [this, perInput](std::size_t piece, std::span<const TrackPoint> track) {
                       // A piece without positions is passed on too, so that its outputs are named
                       // among those not written.
                       WriteNode(perInput, tracks_->NodeOfPiece(piece), track);
                   });
    }
}

// The task may run after the span has gone, so it gets its own copy of the positions. Both
// functions share the outcomes: the first writes the files and fills them, the second logs and
// reports. Logging stays out of the first, because the members that `Report` changes have no lock.
void TrackOutputs::WriteNode(bool perInput, std::size_t node, std::span<const TrackPoint> track) {
    const auto outcomes = std::make_shared<std::vector<Outcome>>();
    const auto points = std::make_shared<std::vector<TrackPoint>>(track.begin(), track.end());
    threads_->Add(
        [this, perInput, node, outcomes, points] {
            for (const Kind &kind : kinds_) {
                if (kind.perNode && kind.perInput == perInput) {
                    const Writer writer = MakeWriter(kind, node);
                    const bool isOpen = writer->OpenOutput();
                    WriteWholeTrack(*writer, *tracks_, *points);
                    if (writer->hasPoints) {
                        writer->CloseOutput();
                    }
                    outcomes->emplace_back(*writer, isOpen);
                }
            }
        },
        [this, outcomes] {
            for (const Outcome &outcome : *outcomes) {
                // A file that opened but got no position will not appear, so it is not logged as
                // created; `Report` lists it instead.
                if (outcome.hasPoints || !outcome.wasOpen) {
                    LogCreation(run_, outcome.kindName, outcome.path, outcome.wasOpen);
                }
                Report(outcome);
            }
        });
    if (track.size() > PointsAtOnce) { // many of this size would fill the memory
        threads_->FinishAll();
    }
}

void TrackOutputs::PlanCommit(bool perInput) {
    // The order matters: the tasks read the tracks, and closing a point file may still look up the
    // shot of its last position. Only then can the input be released.
    work_.emplace_back([this, perInput] {
        threads_->FinishAll();
        CloseOfAllNodes(perInput);
        tracks_->ReleaseInput();
        return true;
    });
    work_.emplace_back([this, &files = perInput ? filesOfInput_ : filesOfRun_] {
        // While the files are not yet synced the step answers false and is called again, so the
        // wait is split into short parts. Nothing is committed before that.
        if (!files.Sync(std::chrono::milliseconds(100))) {
            return false;
        }
        std::ranges::for_each(
            files.Commit(), [this](const std::string &error) { ReportError("Unable to write output file: " + error); });
        NameEmptyMaps();
        WarnOfUnconverted();
        return true;
    });
}

// Needs `HasWork`, as there is no front step in an empty queue. A step stays at the front until it
// answers true.
void TrackOutputs::Work() {
    try {
        if (work_.front()()) {
            work_.pop_front();
        }
    } catch (...) {
        GiveUp(App::CurrentExceptionText());
    }
}

double TrackOutputs::GetShareDone() const {
    // The added 1 stands for the commit and avoids a division by zero. After 9 of 9 pieces the
    // share is 0.9, and it becomes 1 only when the queue is empty.
    return HasWork() ? static_cast<double>(piecesDone_) / static_cast<double>(piecesPlanned_ + 1) : 1;
}

void TrackOutputs::Report(const Outcome &outcome) {
    for (const std::string &error : outcome.errors) {
        ReportError(error);
    }
    hasMaps_ = hasMaps_ || outcome.hasPoints;
    // An output with errors is not called empty, since its lack of positions may come from the
    // failure.
    if (!outcome.hasPoints && outcome.errors.empty()) {
        emptyMaps_.push_back(Utils::ExtractFileName(outcome.path));
        if (Utils::FileExists(outcome.path)) {
            run_.LogWarning("An old map stays, though no position belongs there now: " + outcome.path);
        }
    }
    // Writers for different nodes can count positions of the same input: 3 and 2 become one
    // warning of 5.
    for (const auto &[input, count] : outcome.unconverted) {
        unconverted_[input] += count;
    }
}

void TrackOutputs::ReportError(const std::string &error) {
    run_.LogError(error);
    run_.AddError(error);
}

void TrackOutputs::NameEmptyMaps() {
    if (!emptyMaps_.empty()) {
        // The list is emptied as it is named, so the next commit starts afresh and repeats
        // nothing.
        run_.LogInfo("  Not written, since no position belongs there: " +
                     Utils::FirstNames(std::exchange(emptyMaps_, {})));
    }
}

void TrackOutputs::WarnOfUnconverted() {
    for (const auto &[input, count] : std::exchange(unconverted_, {})) {
        run_.LogWarning(
            parms_.files[input].GetFileDisplayName() +
            ": Positions that can't be converted to WGS 84 and are not in the KML: " + std::to_string(count) + ".");
    }
}

/// The tracks are lost, so no output that is still to come would be complete.
void TrackOutputs::GiveUp(const std::string &reason) {
    // Tasks use the kinds, the tracks and the file groups, so they have to end before any of these
    // go. The steps go before the kinds they refer to.
    threads_.reset();
    work_.clear();
    kinds_.clear();
    filesOfInput_.Discard();
    filesOfRun_.Discard();
    // The writers in `kinds_` refer to the tracks, so these go after them. With no tracks left,
    // later calls of `BeginInput`, `AddShot`, `EndInput` and `EndRun` queue and collect nothing,
    // and the run can go on with its other output.
    tracks_.reset();
    ReportError("No more shapefiles and KML files are written: " + reason);
}

} // namespace Domain
