#pragma once

#include "project/tarvomi_project.h"

#include <string>
#include <vector>

namespace App {

/// Loads and saves project files. Nothing here raises. The functions that save keep what else a file holds, leave its
/// former text in NAME.prj.bak, and tell the reason of a failure, after which the project's file is as it was.
///
/// To change a project, change a copy, save that, and make it the current one when it has been saved:
///
///     TarvomiProject changed = current;
///     changed.main = dialogValues;
///     if (TarvomiProjectManager::SaveUnderItsName(changed, fileName, &error))
///         current = changed;
class TarvomiProjectManager {
  public:
    /// Missing keys give the defaults; what has no key in the file stays as it was. False, and nothing changes, when
    /// there is no such file, it can't be read, or it is another kind of file (`IsParameterFile`).
    static bool Load(const std::string &fileName, TarvomiProject &project, std::string *error = nullptr);
    /// What the project's file should hold now: the changes in `project` since `before`, which was loaded or saved
    /// last, and whatever another running copy of the program has changed in the file.
    static TarvomiProject MergeWithFile(const std::string &fileName, const TarvomiProject &project,
                                        const TarvomiProject &before);
    /// The folders that a project has lost: it was moved, or a disk or server isn't there. None as long as those of its
    /// P1 files and databases exist, since the others can be made anew, nor for a file that was never saved here.
    static std::vector<std::string> FindMissingFolders(const std::string &fileName);
    /// What has to be done before tools use a project that is new, was loaded or got other folders: its folders, and
    /// its QC parameters database in its place. Returns a warning for the user, or an empty text; the project can be
    /// used in either case. An older database beside the one in use is told of once: then that is a known one.
    /// `makesFolders` is false when the user knows that some are missing.
    static std::string PrepareForUse(TarvomiProject &project, std::vector<std::string> &knownDbs,
                                     bool makesFolders = true);

    /// Refuses an empty name, and to add to another kind of file.
    static bool Save(const std::string &fileName, const TarvomiProject &project, std::string *error = nullptr);
    /// Saves what the project dialog has made or changed, under the project's own name: a new project, which has no
    /// `fileName`, in the projects folder, another one where it lies. After success `fileName` is the new one, and
    /// after renaming the old file is gone.
    static bool SaveUnderItsName(const TarvomiProject &project, std::string &fileName, std::string *error = nullptr);
    /// False when either is missing.
    static bool IsSameFile(const std::string &fileName, const std::string &otherFileName);
    /// True when `SaveUnderItsName` would replace another project than the one in `fileName`: ask the user first.
    static bool IsNameTaken(const std::string &name, const std::string &fileName);
    /// Saves a copy to `newFileName`, which becomes `fileName` after success. The name needs its ".prj"; ask the user
    /// before a file of that name gets replaced.
    static bool SaveAs(const TarvomiProject &project, const std::string &newFileName, std::string &fileName,
                       std::string *error = nullptr);
};

} // namespace App
