/*
 * Sorts out which earlier parameter set belongs to a project. The shared set counts as its own
 * when the notes in it fit the project; otherwise the copies in the database folder are tried, and
 * last the shared set again if it notes no folder.
 */
#include "project/parameter_set.h"

#include "foundation/files/paths.h"
#include "foundation/files/real_path.h"
#include "foundation/ini/ini_settings.h"
#include "foundation/ini/parameter_file.h"
#include "project/tarvomi_project.h"

namespace App {

FormerSets FindFormerSets(const TarvomiProjectMainParms &project, const std::string &shared, bool isNamed,
                          std::string_view copy, std::string_view section) {
    FormerSets sets = {{}, ReadParameterFile(shared, section)};
    const IniSettings notes(sets.shared);
    // Notes stand under either of two spellings; the second is read as the default of the first.
    const auto note = [&](std::string_view key, std::string_view keyOfMerge) {
        return notes.ReadString(section, key, notes.ReadString(section, keyOfMerge));
    };
    const auto isSame = [](const std::string &noted, const std::string &folder) {
        return !noted.empty() && Utils::IsSamePlace(noted, folder);
    };
    const std::string name = note("ProjectName", "Project_name");
    const std::string p1Folder = note("ProjectFolder", "Project_folder");
    const std::string databases = note("DatabaseFolder", "Database_folder");
    // A matching name isn't enough, since projects in different places can share one: a folder
    // must match too. A missing name is no objection.
    const bool isOwn =
        (name.empty() || name == project.ProjectName) &&
        (isSame(databases, project.Paths.DatabaseFolder) || isSame(p1Folder, project.Paths.ProjectFolder));
    if (isOwn) {
        sets.own = sets.shared;
    } else if (const std::string last = PathInFolder(project.Paths.DatabaseFolder, copy); !last.empty()) {
        sets.own = ReadParameterFile(Utils::InsertFileNameSuffix(last, "." + project.ProjectName), section);
        if (sets.own.empty()) { // the project had another name
            sets.own = ReadParameterFile(last, section);
        }
    }
    // Without any noted folder nothing contradicts the project, which names this set itself.
    if (sets.own.empty() && isNamed && p1Folder.empty() && databases.empty()) {
        sets.own = sets.shared;
    }
    return sets;
}

} // namespace App
