#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace App {

struct TarvomiProjectMainParms;

/// What a tool was last saved with in a project: the lines of its parameter file, which the project file keeps whole.
/// It is one value: when two programs save a project, the name of one must not get the lines of the other.
struct ParameterSet {
    std::string name; ///< of the file that was saved with it, empty for none
    std::vector<std::string> lines;
    bool operator==(const ParameterSet &) const = default;

    void Fields(auto &f) {
        f("SetName", name);
        f("Set", lines);
    }
};

/// What earlier versions left. They had one set for all projects, which notes the project that saved it last, and
/// copies in the database folders.
struct FormerSets {
    std::vector<std::string> own; ///< this project's, as far as one can tell
    std::vector<std::string> shared;
};

/// Opens files, so a worker calls it. `copy` is their name in the database folder. `isNamed` means that the project
/// names the shared set.
FormerSets FindFormerSets(const TarvomiProjectMainParms &project, const std::string &shared, bool isNamed,
                          std::string_view copy, std::string_view section);

} // namespace App
