/*
 * Runs the postplot tool over its P1 files and passes their shots to a DXF map and to the track
 * outputs. The start checks the parameters, names the outputs and opens them. Each step then
 * either carries on with waiting track work or reads on, and when all files are through, the
 * outputs are completed in a final phase. The DXF map is given up as soon as it reports an error,
 * so `map_` can become null after any report and is tested before use, while the track outputs go
 * on without it.
 */
#include "tools/postplot/postplot_process.h"

#include "foundation/files/output_check.h"
#include "foundation/text/string_utils.h"
#include "graphics/shapefiles/companion_files.h"
#include "p1/p190/p190_reader.h"
#include "tools/postplot/map_geodesy.h"
#include "tools/postplot/postplot_dxf_writer.h"
#include "tools/postplot/track_outputs.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Domain {

// The base takes its share before `parms` is moved from, and the registry reads the nodes from
// `parms_`, which must therefore be declared ahead of `registry_`.
PostplotFileWriterProcess::PostplotFileWriterProcess(PostplotProcessParms parms)
    : P1FilesProcess(parms.reader, parms.files), parms_(std::move(parms)), registry_(parms_.nodes) {
    logTexts_ = {"Processing initialised: ", "Processing file: ", "Processing complete."};
}

PostplotFileWriterProcess::~PostplotFileWriterProcess() = default;

void PostplotFileWriterProcess::Begin() {
    // Tested before anything else because BeginRun takes the first file without asking whether
    // there is one.
    if (Files().empty()) {
        LogError("No P1 files given, processed aborted.");
        SetFinished();
        return;
    }
    P1FilesProcess::Begin();
    // A finished process may have no `tracks_`: they are created only once the checks in BeginRun
    // have passed.
    if (IsFinished()) {
        return;
    }
    if (map_) {
        LogCreation(*this, map_->GetKindName(), map_->GetOutputPath(), map_->OpenOutput());
        ReportMap();
    }
    tracks_->Open();
}

void PostplotFileWriterProcess::BeginRun() {
    // Both checks run before the decision, so that one attempt shows the errors of the parameters
    // and of the first file together.
    AppendErrors(CheckPostplot(parms_));
    if (!OpenP1Reader(parms_.reader, Files().front().GetFullPathName())) {
        AddError("Unable to open first file " + Utils::Quoted(Files().front().GetFilePath()) + ", processed aborted.");
    }
    if (!HasErrors()) {
        NameOutputs();
    }
    ShortenErrors();
}

App::OutputCheck PostplotFileWriterProcess::CheckMaps() {
    tracks_ = std::make_unique<TrackOutputs>(parms_, *this);
    std::vector<std::string> outputs = tracks_->ListOutputs();
    if (parms_.postplot.OutputDXF) {
        // The DXF map must stay last in the list, since NameOutputs takes it from the end.
        outputs.push_back(MakeOutputFileName(parms_, nullptr, nullptr, ".dxf"));
    }
    std::vector<std::string> inputs;
    for (const P1FileDetails &file : Files()) {
        inputs.push_back(file.GetFullPathName());
    }
    App::OutputCheck check = App::CheckOutputs(inputs, outputs);
    // Files that go along with the outputs. Those that exist are reported like existing maps, but
    // their problems are not taken over.
    std::vector<std::string> companions;
    for (const std::string &output : check.outputs) {
        std::ranges::move(App::Shapefiles::CompanionFiles(output), std::back_inserter(companions));
    }
    // One that can't be written costs its own map alone.
    std::ranges::move(App::CheckOutputs({}, companions).existing, std::back_inserter(check.existing));
    return check;
}

void PostplotFileWriterProcess::NameOutputs() {
    App::OutputCheck check = CheckMaps();
    for (const std::string &note : check.notes) {
        LogWarning(note);
    }
    AppendErrors(std::move(check.problems));
    if (parms_.postplot.OutputDXF && !HasErrors()) {
        // Of "a.kml", "b.kml" and "m.dxf" the map gets the last, and the two others are left for
        // the tracks in their order.
        map_ = std::make_unique<PostplotDXFWriter>(parms_, check.outputs.back());
        check.outputs.pop_back();
    }
    tracks_->SetOutputs(std::move(check.outputs));
}

std::string PostplotFileWriterProcess::DescribeUnopened(const std::string &reason) {
    const std::string path = Files()[static_cast<std::size_t>(CurrentFileIndex())].GetFullPathName();
    // The reason may start with the path, which the message has already: "a.p190: access denied"
    // is cut to "access denied".
    return "Unable to open " + Utils::Quoted(path) +
           ", file will not be processed: " + Utils::ReplaceText(reason, path + ": ", "");
}

void PostplotFileWriterProcess::Step() {
    // Waiting work goes first, so the tracks of one input are written before the next file is
    // read.
    if (tracks_->HasWork()) {
        tracks_->Work();
    } else if (CurrentFileIndex() < std::ssize(Files())) {
        P1FilesProcess::Step();
    } else {
        isEnding_ = true;
        // If no file was completed, neither the tracks nor the map are told to finish, and EndRun
        // logs that they were dropped.
        if (FilesCompleted() > 0) {
            tracks_->EndRun();
        }
    }
    // Tested in the same step as the last work, so the branch above can't call the tracks' EndRun
    // a second time.
    if (isEnding_ && !tracks_->HasWork()) { // in one step with the other shared outputs, so that Stop can't part them
        if (map_ && FilesCompleted() > 0) {
            map_->CloseOutput();
            ReportMap();
        } else if (FilesCompleted() > 0 && !tracks_->HasMaps() && !HasErrors()) {
            AddError("No map was written: no file has a position for one.");
        }
        SetFinished();
    }
    ShowPercent();
}

void PostplotFileWriterProcess::ShowPercent() {
    // Reading gets only 30 % of the bar if nodes are written at the end. With two files and no
    // writing between them, half of the first gives 0.3 * 0.5 / 2, or 7.5 %. Half of the final
    // writing gives 0.3 + 0.7 * 0.5, or 65 %.
    const double shareOfInputs = tracks_->WritesNodesAtEnd() ? 0.3 : 0.99;
    const double shareOfReading = tracks_->WritesAfterEachInput() ? 0.3 : 1;
    double done = shareOfInputs + (1 - shareOfInputs) * tracks_->GetShareDone();
    if (!isEnding_) {
        const App::SingleFileProcess &file = FileProcess();
        const double read =
            static_cast<double>(file.GetPosition()) / std::max(static_cast<double>(file.GetFileSize()), 1.0);
        const double ofFile = shareOfReading * std::min(read, 1.0) +
                              (file.IsFinished() ? (1 - shareOfReading) * tracks_->GetShareDone() : 0);
        done = shareOfInputs * (GetProgress().fileIndex + ofFile) / static_cast<double>(Files().size());
    }
    // The estimate can drop between phases, but the bar must not run backwards.
    percent_ = std::max(percent_, 100 * done);
    SetPercent(percent_);
    if (tracks_->HasWork()) {
        SetStatusText("Writing the maps ...");
    }
}

bool PostplotFileWriterProcess::BeginFile(IP1Reader &reader) {
    for (const std::string &line : parms_.geodesy->CompareWith(reader.GetEPSGDB(), reader.GetProjectedCRSCode())) {
        LogInfo(line);
    }
    positionCount_ = blankCount_ = 0;
    if (auto *const p190 = dynamic_cast<P190Reader *>(&reader)) {
        p190->KeepReceiversWithoutPosition(); // to be counted
    }
    // Kept for HasPlannedLines and NeedsShots, which may only be called once a file has begun.
    reader_ = &reader;
    const auto index = static_cast<std::size_t>(CurrentFileIndex());
    // The epoch is looked up only for KML, whose conversion to WGS 84 uses it. Without KML, or
    // without an epoch in the parameters, the tracks get none.
    std::optional<double> epoch = parms_.postplot.OutputKML ? parms_.geodesy->GetParameterEpoch() : std::nullopt;
    if (epoch) {
        epoch = GetCoordinateEpoch(*epoch);
    }
    tracks_->BeginInput(index, reader, epoch);
    // A failure here doesn't end the file, because the tracks still need its shots.
    if (map_ && !map_->StartFile(reader)) {
        LogError("Unable to write DXF for " + Utils::Quoted(Files()[index].GetFullPathName()));
    }
    ReportMap();
    return true;
}

// Sorts the records of a shot. Of five records, one of a node that isn't configured, one without a
// grid position and three complete ones, three are passed on and one is counted as blank.
// `records_` points into the shot and is valid only during this call.
void PostplotFileWriterProcess::TakeShot(const P1ShotPtr &shot) {
    records_.clear();
    for (const P1Record &record : shot->GetRecords()) {
        const int node = registry_.GetNodeIndex(record);
        if (node >= 0 && record.HasGrid()) {
            records_.push_back({&record, static_cast<std::size_t>(node)});
        } else if (node >= 0) {
            ++blankCount_;
        }
    }
    positionCount_ += std::ssize(records_);
    if (!records_.empty()) {
        NoteWritten(shot->GetSPNumber(), shot->GetLineName());
    }
    // Shots without a usable record are passed on too, with an empty list.
    if (map_) {
        map_->ProcessShot(*shot, records_);
        ReportMap();
    }
    tracks_->AddShot(*shot, records_);
}

bool PostplotFileWriterProcess::HasPlannedLines() const {
    return reader_->GetGeneralInfo(false).dataFormat == DataFormat::P111 && !reader_->GetJoinedWaypoints().empty();
}

/// A file whose positions are all unreadable is no preplot, though its header may have the planned line.
bool PostplotFileWriterProcess::NeedsShots() { return !HasPlannedLines() || reader_->GetSkippedLineCount() > 0; }

bool PostplotFileWriterProcess::EndFile(IP1Reader &) {
    if (blankCount_ > 0) {
        LogWarning("Records without a position, left out: " + std::to_string(blankCount_) + ".");
    }
    // Three cases without positions: there are no planned lines, the data type keeps them from
    // being drawn, or GIS files were asked for, which don't get them. A preplot with only the DXF
    // map needs no warning.
    if (positionCount_ == 0 && !HasPlannedLines()) {
        LogWarning("The file has no position of a configured node.");
    } else if (positionCount_ == 0 && !parms_.postplot.IsPreplot()) {
        LogWarning("The file has no position of a configured node. Its planned lines are drawn in the DXF map with "
                   "the data type \"Preplot\".");
    } else if (positionCount_ == 0 && parms_.postplot.WritesGISFiles()) {
        LogWarning("The file has no position of a configured node. Its planned lines are drawn in the DXF map only.");
    }
    if (map_) {
        map_->FinishFile();
        ReportMap();
    }
    // This may leave work, which Step does before it reads on.
    tracks_->EndInput();
    return true;
}

void PostplotFileWriterProcess::DropFile() {
    if (map_) {
        map_->AbandonFile();
        ReportMap();
    }
}

/// A map with errors is given up.
void PostplotFileWriterProcess::ReportMap() {
    if (!map_) {
        return;
    }
    for (const std::string &warning : map_->GetWarnings()) {
        LogWarning(warning);
    }
    // Cleared so that the next report doesn't log them again. Errors need no clearing, as the map
    // goes with them.
    map_->ClearWarnings();
    for (const std::string &error : map_->GetErrors()) {
        LogError(error);
        AddError(error);
    }
    if (map_->HasErrors()) {
        map_.reset();
    }
}

void PostplotFileWriterProcess::EndRun(bool stopped) {
    if (stopped || FilesCompleted() == 0) { // the log has announced them
        LogWarning("Maps that are not complete have been dropped, and old ones of their names stay.");
    }
    map_.reset();
    tracks_.reset();
    ShortenErrors();
}

void PostplotFileWriterProcess::ShortenErrors() {
    constexpr std::size_t MostErrors = 20;
    if (GetErrors().size() > MostErrors) {
        // 25 errors become the first 20 and "... and 5 more errors." Copy and count must be taken
        // before ClearErrors empties the list.
        std::vector<std::string> errors(GetErrors().begin(), GetErrors().begin() + MostErrors);
        errors.push_back("... and " + std::to_string(GetErrors().size() - MostErrors) + " more errors.");
        ClearErrors();
        AppendErrors(std::move(errors));
    }
}

} // namespace Domain
