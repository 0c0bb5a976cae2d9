#pragma once

#include "p1/edit/file_layout.h"
#include "p1/files/file_stamp.h"
#include "p1/files/p1_file_details.h"
#include "p1/p1_header_record.h"
#include "tools/merge/merge_parms.h"

#include <string>
#include <vector>

namespace Domain {

struct MergeShot {
    double sp = 0;
    ShotPlace place;
};

/// Where the merge record was at a shot.
struct MergePoint {
    double sp = 0;
    double easting = 0;
    double northing = 0;
    int shot = 0; ///< index among the shots of its line
};

/// One input file.
struct MergeLine {
    P1FileDetails details;
    FileStamp stamp; ///< when the file was read
    std::string lineName;
    int sequence = 0;
    double metresPerUnit = 1; ///< of the points
    std::vector<P1HeaderRecord> header;
    bool hasEOFRecord = false;
    std::vector<MergeShot> shots;   ///< all, in the file's order
    std::vector<MergePoint> points; ///< of the shots that have the merge record; at least one
    std::vector<ShotNote> notes;    ///< of the preplot, of several shots, or of another one than they stand with

    const MergePoint &Point(int index) const { return points[static_cast<std::size_t>(index)]; }
    bool IsDescending() const { return points.back().sp < points.front().sp; }
    bool HasFileChanged() const { return stamp != StampOf(details.GetFullPathName()); }
    /// Once the shots are read: lines that a reader counts to the header, or to the shot before, go to their own shot.
    void TakeLayout(FileLayout layout);
};

/// One line's part in an overlap: its index, and those of points in it.
struct MergeOverlapSide {
    int line = -1;
    int first = -1;
    int last = -1;
    int tie = -1; ///< -1 when the user has removed it
};

struct MergeOverlap {
    MergeOverlapSide side1; ///< of the line that begins lower
    MergeOverlapSide side2;
    double tieSP = 0;       ///< 0 without a tie point
    double tieDistance = 0; ///< 0 without a tie point

    bool HasTiePoint() const { return side1.tie >= 0; }
    void ClearTiePoint() { *this = {{side1.line, side1.first, side1.last}, {side2.line, side2.first, side2.last}}; }
};

/// The lines of a merge, where they share SPs, and at which of these the output passes from one to the next. A value:
/// the window, its plot and a run each have their own.
struct MergeAnalysis {
    std::vector<MergeLine> lines;
    std::vector<MergeOverlap> overlaps; ///< by first line, then by second

    const MergeLine &Line(int index) const { return lines[static_cast<std::size_t>(index)]; }
    /// Sorts the lines by their lowest SPs, and finds the pairs that share two SPs or more, with their tie points.
    void FindOverlaps(const MergeOptions &options);
    /// Ties each overlap where its lines are closest.
    void ComputeTiePoints();
    /// Removes the tie at this point, or moves one there. False when no overlapping line has its SP.
    bool ToggleTiePoint(int line, int point);
    /// How far the merged line would jump at this tie point, in metres; 0 when no further than lines usually do.
    double FindJump(const MergeOverlap &overlap) const;
    /// The overlaps that hang together by their lines: one output for each group.
    std::vector<std::vector<MergeOverlap>> GroupOverlaps() const;
};

/// For the log: the distances and SP steps between points that differ from their line's median.
std::vector<std::string> CheckSPIntervals(const MergeAnalysis &analysis, double tolerance);

} // namespace Domain
