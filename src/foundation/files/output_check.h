#pragma once

#include <optional>
#include <set>
#include <string>
#include <vector>

namespace App {

/// What a run is going to write, checked before it starts: the window shows the problems and asks about the files that
/// exist, the process checks again and refuses a run with problems.
struct OutputCheck {
    std::vector<std::string> outputs;  ///< whole paths in the order given, no file twice: write to these
    std::vector<std::string> existing; ///< those that the run replaces: ask once for all of them
    std::vector<std::string> notes;    ///< for the log: outputs that got another name
    std::vector<std::string> problems; ///< with any, the run must not start
    std::vector<std::string> lines;    ///< for the first outputs, when they are P1 files: the line that each holds
};

/// Where an output goes that the user has named: a relative name counts from the folder of the run's first input, or of
/// its zip archive. Other names, and all without an input, stay as they are.
std::string ResolveOutputPath(const std::string &output, const std::string &firstInput);

/// No output may be an input of the run or a folder, whatever links, "..", or letter case make of their names. Of two
/// equal outputs the later one takes the next number that is free within the run: "line_2.txt". Inputs may be members
/// of zip archives. Relative outputs go where `ResolveOutputPath` says. A folder takes all outputs, in place of their
/// own.
OutputCheck CheckOutputs(const std::vector<std::string> &inputs, const std::vector<std::string> &outputs,
                         const std::string &folder = {});

/// What the user has decided about the outputs of a run. Without a window there is nobody to ask: the caller has named
/// them himself, and they replace what is there.
struct OutputChoice {
    std::string folder = {}; ///< for the P1 files that the run writes; empty for where they would go anyway
    /// The existing files that he was asked about, by the names that `CheckOutputs` gives them. No other is replaced,
    /// also none that has appeared since.
    std::optional<std::set<std::string>> replaceable = {};

    /// Why the run may not write there, with the path; empty when it may.
    std::string FindObstacle(const std::string &path) const;
};

} // namespace App
