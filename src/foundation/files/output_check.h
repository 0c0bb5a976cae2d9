#pragma once

#include <string>
#include <vector>

namespace App {

/// What a run is going to write, checked before it starts: the window shows the problems and asks about the files that
/// exist, the process checks again and refuses a run with problems.
struct OutputCheck {
    std::vector<std::string> outputs;  ///< in the order given, no file twice
    std::vector<std::string> existing; ///< those that the run replaces: ask once for all of them
    std::vector<std::string> notes;    ///< for the log: outputs that got another name
    std::vector<std::string> problems; ///< with any, the run must not start
};

/// No output may be an input of the run or a folder, whatever links, "..", or letter case make of their names. Of two
/// equal outputs the later one takes the next number that is free within the run: "line_2.txt". Inputs may be members
/// of zip archives.
OutputCheck CheckOutputs(const std::vector<std::string> &inputs, const std::vector<std::string> &outputs);

} // namespace App
