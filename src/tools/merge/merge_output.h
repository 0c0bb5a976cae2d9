#pragma once

#include "foundation/files/output_check.h"
#include "foundation/files/safe_file.h"
#include "p1/edit/lost_record_types.h"
#include "p1/edit/p111_line.h"
#include "tools/merge/merge_segments.h"

#include <map>
#include <optional>
#include <set>
#include <string>
#include <unordered_set>
#include <vector>

namespace Domain {

/// The line name in the output; for P1/90 exactly 12 bytes.
std::string ModifiedLineName(const MergeOptions &options, const std::string &lineName, DataFormat format);

/// What a run may write, for the questions before it. Which lines overlap, and so which of them gives an output its
/// name, is known only later. A folder takes the place of that in the options.
App::OutputCheck ListMergeOutputs(MergeOptions options, const std::vector<P1FileDetails> &files,
                                  const std::string &folder);

/// Writes one output of a merge, with the header of its first segment's file. Call `WriteMore` until it is false; then
/// the file is complete, unless there is an error. Without that the file doesn't appear.
///
/// A note of P1/11 is written when a shot that it speaks of is: in its place, or behind the segment where that place
/// is left out. Only one input gives its preplot.
class MergeOutput {
  public:
    /// The options and the analysis have to outlive this. The file gets the first free number behind its name.
    MergeOutput(const MergeOptions &options, const MergeAnalysis &analysis, std::vector<MergeSegment> segments,
                App::DateTime stampTime);

    /// One shot a call.
    bool WriteMore();
    const std::string &ErrorText() const { return error_; }
    const std::string &Path() const { return file_.FileName(); }
    const std::vector<MergeSegment> &Segments() const { return segments_; }
    /// Those at hand.
    const MergeLine &Line() const { return analysis_.Line(segments_[segment_].line); }
    double SP() const { return sp_; }
    double ShareWritten() const;

  private:
    void WriteHeader(App::DateTime stampTime);
    void BeginSegment();
    bool IsWritten(std::size_t shot) const;
    void ChooseNotes();
    void WriteLines(ShotPlace place);
    void AppendP190Line(const P1Line &line);
    void AppendP111Line(std::string_view line);
    bool EndSegment();

    const MergeOptions &options_;
    const MergeAnalysis &analysis_;
    const std::vector<MergeSegment> segments_;
    App::SafeFile file_;
    std::size_t segment_ = 0;
    std::size_t shot_ = 0;
    double sp_ = 0;
    std::optional<P1Lines> input_;
    std::optional<std::string> newName_;
    std::unordered_set<std::string_view> headerLines_;
    LostRecordTypes lostTypes_;                   ///< of the segment's line
    std::map<std::int64_t, ShotPlace> owedNotes_; ///< of the segment's line, by their positions
    std::set<std::int64_t> droppedNotes_;         ///< of the segment's line, by their positions
    bool hasPreplot_ = false;
    bool owesEOF_ = false;
    std::string text_; ///< of the shot
    std::string p190Line_;
    P111Line p111Line_;
    std::string error_;
};

} // namespace Domain
