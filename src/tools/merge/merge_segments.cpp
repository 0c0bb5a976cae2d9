/*
 * Turns one group of overlapping lines into the shots of a merged line. SelectSegments picks a
 * chain of overlaps, and CheckChain makes sure that it runs unbroken through tie points.
 * ShotsBetween then cuts each line of the chain at its tie points, in rising order, and
 * FindMissingSPs compares the result with the inputs. A broken chain gives an error and no
 * segments; skipped lines and missing SPs give warnings.
 */
#include "tools/merge/merge_segments.h"

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <map>
#include <set>

namespace Domain {

namespace {

std::string Describe(const MergeLine &line) { return line.lineName + " (" + line.details.GetFileDisplayName() + ")"; }

/// Why the overlaps, one for each line that they leave, don't lead from one end to the other; empty when they do.
std::string CheckChain(const MergeAnalysis &analysis, const std::vector<MergeOverlap> &chain, bool reachesEnd) {
    for (std::size_t i = 0; i < chain.size(); ++i) {
        const std::string from = Describe(analysis.Line(chain[i].side1.line));
        const std::string to = Describe(analysis.Line(chain[i].side2.line));
        if (!chain[i].HasTiePoint()) {
            return from + " has no tie point with " + to + ". Pick one on the plot, or press Revert.";
        }
        if (const double jump = analysis.FindJump(chain[i]); jump > 0) {
            return "at their tie point, SP " + Utils::FormatGeneral(chain[i].tieSP) + ", " + from + " and " + to +
                   " are " + Utils::FormatFixed(jump, 0) +
                   " m apart, too far for parts of one line. Select fewer files, or a record near the vessel.";
        }
        // The last overlap has no successor, so reachesEnd decides for it. A-B and B-C pass; with
        // A-B and C-D, the first one fails, as the second doesn't start from B.
        if (i + 1 < chain.size() ? chain[i + 1].side1.line != chain[i].side2.line : !reachesEnd) {
            return "they form no chain: " + from + " is tied to " + to +
                   ", which doesn't lead on to the other lines. Select fewer files.";
        }
    }
    return {};
}

/// From behind one point to another one, in rising order; -1 stands for the line's own end.
std::vector<MergeShot> ShotsBetween(const MergeLine &line, int behind, int upTo) {
    std::vector<MergeShot> shots = line.shots;
    const int count = static_cast<int>(shots.size());
    if (line.IsDescending()) {
        std::ranges::reverse(shots);
    }
    const auto after = [&](int point) {
        // The number of shots up to and including the point's, counted in rising order. With ten
        // shots and the point at shot index 3, that is 4, or 7 in a descending line, where index 3
        // becomes 6 after the reversal.
        return line.IsDescending() ? count - line.Point(point).shot : line.Point(point).shot + 1;
    };
    const int begin = behind < 0 ? 0 : after(behind);
    const int end = upTo < 0 ? count : after(upTo);
    // The shot at behind is left out and the one at upTo is taken, so a tie point is written from
    // the earlier line alone. If upTo comes before behind, std::max makes the range empty instead
    // of reversed.
    return {shots.begin() + begin, shots.begin() + std::max(begin, end)};
}

/// "1001 to 1005, 1010"
std::string FindMissingSPs(const MergeAnalysis &analysis, const std::set<int> &lines,
                           const std::vector<MergeSegment> &segments) {
    std::map<double, bool> isWritten;
    for (const int line : lines) {
        for (const MergeShot &shot : analysis.Line(line).shots) {
            isWritten[shot.sp] = false;
        }
    }
    for (const MergeSegment &segment : segments) {
        for (const MergeShot &shot : segment.shots) {
            isWritten[shot.sp] = true;
        }
    }
    std::vector<std::string> ranges;
    std::string first;
    // The map is sorted by SP, and a range ends at the next written SP, not at a number that no
    // input has: if 1001 and 1003 are missing and there is no 1002, the text is "1001 to 1003".
    for (const auto &[sp, written] : isWritten) {
        if (written) {
            first.clear();
        } else if (first.empty()) {
            first = ranges.emplace_back(Utils::FormatGeneral(sp));
        } else {
            ranges.back() = first + " to " + Utils::FormatGeneral(sp);
        }
    }
    return Utils::JoinStrings(ranges, ", ");
}

} // namespace

MergeChoice SelectSegments(const MergeAnalysis &analysis, const std::vector<MergeOverlap> &group) {
    std::set<int> lines;
    std::vector<MergeOverlap> chain;
    for (const MergeOverlap &overlap : group) {
        lines.insert({overlap.side1.line, overlap.side2.line});
        // Takes the first overlap of each run with the same side1 line. The group must not be
        // empty, as chain.back() is used below.
        if (chain.empty() || chain.back().side1.line != overlap.side1.line) {
            chain.push_back(overlap);
        }
    }
    MergeChoice choice;
    const std::string reason = CheckChain(analysis, chain, chain.back().side2.line == group.back().side2.line);
    if (!reason.empty()) {
        std::vector<std::string> names;
        for (const int line : lines) {
            names.push_back(Describe(analysis.Line(line)));
        }
        choice.error = "The lines " + Utils::JoinStrings(names, ", ") + " were not merged: " + reason;
        return choice;
    }
    // A chain of n overlaps joins n + 1 lines. For A-B and B-C, these are A up to its tie, B from
    // behind its tie with A up to its tie with C, and C from behind its tie to its end.
    for (std::size_t i = 0; i <= chain.size(); ++i) {
        const int line = i == 0 ? chain[0].side1.line : chain[i - 1].side2.line;
        std::vector<MergeShot> shots = ShotsBetween(analysis.Line(line), i == 0 ? -1 : chain[i - 1].side2.tie,
                                                    i < chain.size() ? chain[i].side1.tie : -1);
        if (!choice.segments.empty()) {
            // Keeps the SPs rising across the seam: after 1050, a line with 1049, 1050 and 1051
            // starts at 1051. back() is valid on the shots because empty segments are not added.
            const double lastSP = choice.segments.back().shots.back().sp;
            const auto next = std::ranges::find_if(shots, [&](const MergeShot &shot) { return shot.sp > lastSP; });
            shots.erase(shots.begin(), next);
        }
        if (shots.empty()) {
            choice.warnings.push_back("Line " + Describe(analysis.Line(line)) +
                                      " is skipped: it has no shots left between its tie points.");
        } else {
            choice.segments.push_back({line, std::move(shots)});
        }
    }
    if (const std::string missing = FindMissingSPs(analysis, lines, choice.segments); !missing.empty()) {
        choice.warnings.push_back("The merged line lacks these SPs of its input files: " + missing);
    }
    return choice;
}

} // namespace Domain
