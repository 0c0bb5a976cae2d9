#pragma once

#include "project/tarvomi_project.h"

#include <string>

namespace App {

/// Loads and saves project files. Nothing here raises. The functions that save keep what else a file holds, leave its
/// former text in NAME.prj.bak, and tell the reason of a failure, after which the project's file is as it was.
///
/// To change a project, change a copy, save that, and make it the current one when it has been saved:
///
///     TarvomiProject changed = current;
///     changed.main = dialogValues;
///     if (TarvomiProjectManager::SaveEdited(changed, fileName, &error))
///         current = changed;
class TarvomiProjectManager {
  public:
    /// Missing keys give the defaults; what has no key in the file stays as it was. False, and nothing changes, when
    /// there is no such file or it can't be read.
    static bool Load(const std::string &fileName, TarvomiProject &project);
    /// What has to be done after `Load` before tools use the project: its folders, and its QC parameters database in
    /// its place. Returns a warning for the user, or an empty text; the project can be used in either case.
    static std::string PrepareForUse(TarvomiProject &project);

    /// Refuses an empty name. This serves a new project, too.
    static bool Save(const std::string &fileName, const TarvomiProject &project, std::string *error = nullptr);
    /// Saves to the projects folder under the project's own name, which may be a new one: then the old file goes,
    /// unless it lies elsewhere. `fileName` is the file so far, and the new one after success.
    /// Ask before another project of that name gets replaced.
    static bool SaveEdited(const TarvomiProject &project, std::string &fileName, std::string *error = nullptr);
    /// Saves a copy to `newFileName`, which becomes `fileName` after success. Ask before that replaces a file.
    static bool SaveAs(const TarvomiProject &project, const std::string &newFileName, std::string &fileName,
                       std::string *error = nullptr);
};

} // namespace App
