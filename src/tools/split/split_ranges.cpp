/*
 * Gathers the shots of a line into ranges and words them for the log, a warning and the report.
 * SPRuns::Note must get the shots in their order; the other functions only read the ranges that it
 * has built. Heading and rows of the report have the same column widths, so a change to one format
 * needs the same in the other.
 */
#include "tools/split/split_ranges.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "tools/split/split_files_parms.h"

#include <algorithm>

using Utils::StrFormat;

namespace Domain {

namespace {

// At least four characters: a SequenceLen of 0 gives 4, and sequence 7 is then printed as "0007".
int SequenceWidth(const SplitFilesParms &parms) { return std::clamp(parms.SequenceLen, 4, 80); }

} // namespace

void SPRuns::Note(int sp, bool belongs) {
    // Shots 101, 102 and 104 that belong, with 103 that doesn't, give the ranges 101 - 102 and 104
    // - 104 and a count of 3. The numbers aren't compared: a gap in them ends no run, and falling
    // ones give a range such as 104 - 101.
    if (belongs && isOpen_) {
        ranges_.back().to = sp;
    } else if (belongs) {
        ranges_.push_back({sp, sp});
    }
    shotCount_ += belongs;
    isOpen_ = belongs;
}

std::vector<std::string> LogLinesOf(const SplitLine &line, const std::string &insideName,
                                    const std::string &outsideName) {
    std::vector<std::string> lines;
    const auto add = [&](const SPRuns &runs, const char *name) {
        if (runs.Ranges().empty()) {
            lines.push_back(StrFormat("%-50s SP %6s - %6s", name, "", ""));
        }
        for (const SPRuns::Range range : runs.Ranges()) {
            lines.push_back(StrFormat("%-50s SP %6d - %6d", name, range.from, range.to));
            // Only the first range of a side carries the file name.
            name = "";
        }
    };
    add(line.inside, insideName.c_str());
    add(line.outside, outsideName.c_str());
    lines.emplace_back();
    return lines;
}

std::string UntestedShotsWarning(const SplitLine &line) {
    if (line.untested.ShotCount() == 0) {
        return {};
    }
    std::vector<std::string> ranges;
    for (const SPRuns::Range range : line.untested.Ranges()) {
        ranges.push_back(std::to_string(range.from) + (range.to == range.from ? "" : " - " + std::to_string(range.to)));
    }
    return "Line " + line.name + ": " + Utils::FormatCount(line.untested.ShotCount(), "shot") +
           " without a position to test, in neither file: SP " + Utils::JoinStrings(ranges, ", ");
}

std::string ReportHeading(const SplitFilesParms &parms) {
    return StrFormat("%-10s %-20s %*s %8s %8s", "In/Out", "Line name", SequenceWidth(parms), "Seq", "From SP", "To SP");
}

std::vector<std::string> ReportRowsOf(const SplitLine &line, const SplitFilesParms &parms) {
    std::vector<std::string> rows;
    const auto add = [&](const SPRuns &runs, const char *side) {
        for (const SPRuns::Range range : runs.Ranges()) {
            rows.push_back(StrFormat("%-10s %-20s %0*d %8d %8d", side, line.name.c_str(), SequenceWidth(parms),
                                     line.sequence, range.from, range.to));
        }
    };
    if (parms.ReportIn) {
        add(line.inside, "In");
    }
    if (parms.ReportOut) {
        add(line.outside, "Out");
    }
    return rows;
}

} // namespace Domain
