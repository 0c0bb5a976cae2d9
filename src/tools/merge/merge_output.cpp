/*
 * Writes one output of a merge in small steps. The constructor chooses the path and writes the
 * header; each WriteMore then does one thing: a shot, a note still owed, a step of verifying the
 * input, or the end of a segment. BeginSegment opens the segment's input, works out its new name
 * and sorts its notes into owed and dropped, which WriteLines consults for each line. EndSegment
 * moves to the next segment or, after the last, commits the file, so a run that stops earlier
 * leaves none.
 */
#include "tools/merge/merge_output.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "p1/edit/p111_notes.h"
#include "p1/edit/p190_line.h"
#include "p1/edit/stamped_header.h"
#include "p1/p111/p111_line_decoder.h"

#include <utility>

namespace Domain {

namespace {

// The name is trimmed because a P1/90 name is padded to 12 bytes. Line "AB12" of a merge thus
// gives "AB12_merged" with the input's extension, before any number is added.
std::string OutputPath(const MergeOptions &options, const std::string &lineName, const P1FileDetails &input) {
    const std::string name(Utils::Trim(ModifiedLineName(options, lineName, input.dataFormat)));
    const std::string base = Utils::MakeValidFileName(name + (options.merge ? "_merged" : ""), "_");
    return Utils::NumberedFileName(Utils::CombinePath(options.outputFolder, base),
                                   Utils::ExtractFileExtNoDot(input.GetFileName()), Utils::NumberedName::NextFree);
}

/// The fields of a P1/11 data line that name the line that was shot.
std::vector<int> LineNameFields(std::string_view line) {
    if (IsP111DataLine(line) || line.starts_with("A1,")) {
        return {3, 4};
    }
    // A field number of 0 means that the note names no line, so there is nothing to replace.
    const int field = LineNameFieldOfNote(line);
    return field == 0 ? std::vector<int>() : std::vector{field};
}

} // namespace

std::string ModifiedLineName(const MergeOptions &options, const std::string &lineName, DataFormat format) {
    std::string name = options.applyLineNamePrefix ? options.lineNamePrefix : std::string();
    // Columns count from 1 and SubText from 0. With start 5 and length 4, "ABCD1234" gives "1234";
    // with prefix "X" and suffix "-M" it becomes "X1234-M", which P1/90 fills up with five more
    // bytes.
    name += options.modifyLineName ? Utils::SubText(lineName, options.lineNameStartCol - 1, options.lineNameLen)
                                   : std::string_view(lineName);
    name += options.applyLineNameSuffix ? options.lineNameSuffix : std::string();
    if (format == DataFormat::P190) {
        Utils::FitBytes(name, 12);
    }
    return name;
}

App::OutputCheck ListMergeOutputs(MergeOptions options, const std::vector<P1FileDetails> &files,
                                  const std::string &folder) {
    if (!folder.empty()) {
        // `options` is a copy, so the caller's folder stays as it was.
        options.outputFolder = folder;
    }
    App::OutputCheck check;
    for (const P1FileDetails &file : files) {
        check.outputs.push_back(OutputPath(options, file.lineName, file));
        check.lines.emplace_back(Utils::Trim(ModifiedLineName(options, file.lineName, file.dataFormat)));
    }
    return check;
}

// `segments` must not be empty. The path is made from `segments_`, not from the moved-from
// parameter, so `segments_` has to stay declared before `file_`.
MergeOutput::MergeOutput(const MergeOptions &options, const MergeAnalysis &analysis, std::vector<MergeSegment> segments,
                         App::DateTime stampTime)
    : options_(options), analysis_(analysis), segments_(std::move(segments)),
      file_(OutputPath(options, analysis.Line(segments_.front().line).lineName,
                       analysis.Line(segments_.front().line).details)) {
    if (options_.outputHeader || Line().details.IsP111()) {
        WriteHeader(stampTime);
    }
}

void MergeOutput::WriteHeader(App::DateTime stampTime) {
    const MergeLine &line = Line();
    const HeaderStamp stamp = {
        .module = "Merge", .outputPath = Path(), .inputPaths = {line.details.GetFullPathName()}, .time = stampTime};
    for (const std::string &text : StampedHeader(line.details.dataFormat, line.header, stamp)) {
        file_.Write(text + "\r\n");
    }
    // The texts are kept as they were read, not as stamped, to be compared with input lines later.
    // The set holds views, one more reason for the analysis to outlive this object.
    for (const P1HeaderRecord &record : line.header) {
        headerLines_.insert(record.text);
        hasPreplot_ = hasPreplot_ || IsP111PreplotLine(record.text);
    }
}

void MergeOutput::BeginSegment() {
    const MergeLine &line = Line();
    input_.emplace(line.details.GetFullPathName(), line.details.dataFormat);
    // The header in the file is that of the first segment, so a later line is checked against that
    // one as well as its own.
    lostTypes_ = {line.header, analysis_.Line(segments_.front().line).header};
    if (options_.modifyLineName || options_.applyLineNamePrefix || options_.applyLineNameSuffix) {
        const std::string name = ModifiedLineName(options_, line.lineName, line.details.dataFormat);
        newName_ = line.details.IsP111() ? Utils::EncodeUnicodeEscapes(name) : name;
    }
    ChooseNotes();
}

// The first and last shots are written whatever their number. With increment 4, shots 1001 to 1010
// give 1001, 1004, 1008 and 1010.
bool MergeOutput::IsWritten(std::size_t shot) const {
    const std::vector<MergeShot> &shots = segments_[segment_].shots;
    return shot == 0 || shot + 1 == shots.size() ||
           Utils::SaturatedToInt(shots[shot].sp) % options_.outputSpIncrement == 0;
}

void MergeOutput::ChooseNotes() {
    const std::vector<MergeShot> &shots = segments_[segment_].shots;
    std::set<int> written;
    for (std::size_t i = 0; i < shots.size(); ++i) {
        if (IsWritten(i)) {
            written.insert(Utils::SaturatedToInt(shots[i].sp));
        }
    }
    // Fixed before the loop, which sets `hasPreplot_`: otherwise the first preplot note of a
    // segment would shut out the rest of the same segment.
    const bool givesPreplot = segment_ == 0 || !hasPreplot_;
    droppedNotes_.clear();
    for (const ShotNote &note : Line().notes) {
        // The one candidate is the first written shot at or above the note's lowest. With 1004 and
        // 1008 written, a note from 1006 is tested against 1008.
        const auto sp = written.lower_bound(note.lowestSP);
        if (note.isPreplot ? givesPreplot : sp != written.end() && note.SpeaksOf(*sp)) {
            owedNotes_[note.place.begin] = note.place;
        } else {
            droppedNotes_.insert(note.place.begin);
        }
        hasPreplot_ = hasPreplot_ || note.isPreplot;
    }
}

bool MergeOutput::WriteMore() {
    if (!input_) {
        BeginSegment();
    }
    const std::vector<MergeShot> &shots = segments_[segment_].shots;
    bool hasMore = true;
    if (shot_ < shots.size()) {
        // Set for shots that are left out too, so SP() moves on with each of them.
        sp_ = shots[shot_].sp;
        if (IsWritten(shot_)) {
            WriteLines(shots[shot_].place);
        }
        ++shot_;
    } else if (!owedNotes_.empty()) {
        // Taken out of the map first, since WriteLines erases from it as well. The lowest position
        // goes first, which keeps the notes in file order.
        WriteLines(owedNotes_.extract(owedNotes_.begin()).mapped());
    } else if (!input_->VerifyMore()) {
        hasMore = EndSegment();
    }
    // Checked after EndSegment, so that a failed commit is reported too.
    if (!file_.IsOk()) {
        error_ = "Unable to write output file: " + file_.ErrorText();
    } else if (const std::string lost = lostTypes_.ErrorText(); !lost.empty()) {
        error_ = "Error processing line " + Line().lineName + ": " + lost;
    }
    return hasMore && error_.empty();
}

bool MergeOutput::EndSegment() {
    if (input_->Failed() || Line().HasFileChanged()) {
        const std::string changed = Line().details.GetFullPathName() + " has changed since it was analysed";
        error_ = "Error processing line " + Line().lineName + ": " + (input_->Failed() ? input_->ErrorText() : changed);
        return false;
    }
    input_.reset();
    // Read before `segment_` moves on. An EOF record in one P1/90 input is enough, and it is
    // written once, behind the last segment.
    owesEOF_ = owesEOF_ || (Line().details.IsP190() && Line().hasEOFRecord);
    if (segment_ + 1 < segments_.size()) {
        ++segment_;
        shot_ = 0;
        return true;
    }
    if (owesEOF_) {
        file_.Write(Utils::PadText("EOF", 80) + "\r\n");
    }
    file_.Commit();
    return false;
}

void MergeOutput::WriteLines(ShotPlace place) {
    const bool isP111 = Line().details.IsP111();
    text_.clear();
    input_->Select(place);
    for (P1Line line; input_->Next(line);) {
        // A note met within a shot's own place is no longer owed, so it isn't written again behind
        // the segment.
        owedNotes_.erase(line.position);
        if (!isP111) {
            AppendP190Line(line);
        } else if (droppedNotes_.contains(line.position) ||
                   (IsP111PreplotLine(line.text) && headerLines_.contains(line.text))) {
            continue; // the reader may have added the preplot behind the data to the header
        } else {
            AppendP111Line(line.text);
        }
        text_ += "\r\n";
    }
    file_.Write(text_);
}

void MergeOutput::AppendP190Line(const P1Line &line) {
    if ((!newName_ && options_.outputRecordIds) || line.kind != P1LineKind::Position) {
        text_ += line.text;
        return;
    }
    p190Line_ = line.text;
    if (newName_) {
        SetColumns(p190Line_, P190Columns::LineName, *newName_);
    }
    if (!options_.outputRecordIds) {
        SetColumns(p190Line_, P190Columns::Ids, "");
    }
    text_ += p190Line_;
}

void MergeOutput::AppendP111Line(std::string_view line) {
    // Comes before the early return, so that lines are followed whether or not they are renamed.
    lostTypes_.Follow(line);
    if (!newName_) {
        text_ += line;
        return;
    }
    p111Line_.Assign(line);
    for (const int field : LineNameFields(line)) {
        // An empty name field stays empty; only names that are there get replaced.
        if (!p111Line_.Field(field).empty()) {
            p111Line_.Set(field, *newName_);
        }
    }
    p111Line_.AppendTo(text_);
}

// With 50 of 200 shots done in the second of four segments this is (1 + 0.25) / 4 = 0.3125. Owed
// notes and verifying don't move it.
double MergeOutput::ShareWritten() const {
    const double ofSegment = static_cast<double>(shot_) / static_cast<double>(segments_[segment_].shots.size());
    return (static_cast<double>(segment_) + ofSegment) / static_cast<double>(segments_.size());
}

} // namespace Domain
