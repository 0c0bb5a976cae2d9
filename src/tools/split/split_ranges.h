#pragma once

#include <string>
#include <vector>

namespace Domain {

struct SplitFilesParms;

/// The runs of shots of a line that have something in common, such as their side.
class SPRuns {
  public:
    struct Range {
        int from;
        int to;
    };

    /// For each shot in its turn. One that doesn't belong ends the run.
    void Note(int sp, bool belongs);
    const std::vector<Range> &Ranges() const { return ranges_; }
    int ShotCount() const { return shotCount_; }

  private:
    std::vector<Range> ranges_;
    int shotCount_ = 0;
    bool isOpen_ = false;
};

/// Where the shots of a line went. One may lie on both sides.
struct SplitLine {
    std::string name;
    int sequence = 0;
    SPRuns inside = {};
    SPRuns outside = {};
    SPRuns untested = {}; ///< written nowhere
};

/// The ranges of both sides, under the names of their files, and an empty line.
std::vector<std::string> LogLinesOf(const SplitLine &line, const std::string &insideName,
                                    const std::string &outsideName);
/// Empty when all shots were tested.
std::string UntestedShotsWarning(const SplitLine &line);

/// The report's table.
std::string ReportHeading(const SplitFilesParms &parms);
std::vector<std::string> ReportRowsOf(const SplitLine &line, const SplitFilesParms &parms);

} // namespace Domain
