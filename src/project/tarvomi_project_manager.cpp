#include "project/tarvomi_project_manager.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/ini/ini_settings.h"
#include "foundation/ini/keyed_fields.h"
#include "foundation/ini/parameter_file.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <exception>
#include <filesystem>

namespace App {

namespace fs = std::filesystem;

namespace {

constexpr int FewestShotsForNodeSearch = 10;
constexpr char LastSection[] = "WINFROG"; ///< only a project that was saved has them all, and had its folders then

/// All sections as one record.
struct WholeProject {
    TarvomiProject &project;

    void Fields(auto &f) {
        project.Sections([&](std::string_view, auto &record) { record.Fields(f); });
    }
};

bool Fail(std::string *error, const std::string &reason) {
    if (error) {
        *error = reason;
    }
    return false;
}

std::vector<std::string> FoldersOf(const TarvomiProject &project) {
    return {project.GetProjectFolder(), project.GetDatabaseFolder(), project.GetOutputFolder(),
            project.GetReportFolder()};
}

std::string BackupName(const std::string &fileName) { return fileName + ".bak"; }

bool CopyFile(const std::string &from, const std::string &to, std::string *error) {
    std::string bytes;
    return Utils::ReadWholeFile(from, bytes) ? SafeFile::WriteAll(to, bytes, error)
                                             : Fail(error, "cannot read " + from);
}

/// A link, as desktops make them, stands for the project that it leads to. Any other file is none of ours to write.
std::string FollowProjectLinks(const std::string &fileName) {
    const std::string target = Utils::FollowLinks(Utils::NativePath(fileName));
    const bool leadsToProject =
        target != fileName && Utils::HasFileExt(Utils::LowerCase(target), "prj") && IsParameterFile(target);
    return leadsToProject ? target : fileName;
}

/// Writes `fileName` with all that `basis` holds besides the project's keys.
bool Write(const std::string &basis, const std::string &fileName, const TarvomiProject &project, std::string *error) {
    if (std::string reason; !IsParameterFile(basis, {}, &reason) && Utils::FileExists(basis)) {
        return Fail(error, basis + "\n\n" + reason);
    }
    IniSettings settings(basis, true);
    if (!settings.IsOk()) {
        return Fail(error, settings.ErrorText());
    }
    if (Utils::FileExists(fileName) && !CopyFile(fileName, BackupName(fileName), error)) {
        return false;
    }
    TarvomiProject copy = project; // its sections can't be listed while it is const
    copy.Sections([&](std::string_view section, auto &record) { WriteFields(settings, section, record); });
    // Headers state this factor with twelve decimals, and a US foot needs them all.
    if (const double scale = copy.tide.height_unit_scale; Utils::RoundToDecimals(scale, 6) != scale) {
        settings.WriteDouble("TIDE", "height_unit_scale", scale, 12);
    }
    return settings.SaveAs(FollowProjectLinks(fileName)) || Fail(error, settings.ErrorText());
}

/// A project's file may have gone or been spoilt; then its new one has to do.
const std::string &Basis(const std::string &oldFile, const std::string &newFile) {
    return IsParameterFile(oldFile) ? oldFile : newFile;
}

/// The file for a project of that name, which so far lies in `fileName`; a new one has none.
std::string FileForName(const std::string &name, const std::string &fileName) {
    if (fileName.empty()) {
        return GetProjectFileName(GetProjectsFolder(), name);
    }
    return name == Utils::ExtractFileStem(fileName) ? fileName
                                                    : GetProjectFileName(Utils::ExtractFileDir(fileName), name);
}

/// Runs what may raise on paths of other systems.
template <class Work> bool Guarded(std::string *error, Work work) {
    try {
        return work();
    } catch (const std::exception &failure) {
        return Fail(error, failure.what());
    }
}

/// The folders may be on different disks, where renaming doesn't work.
bool MoveFile(const std::string &from, const std::string &to, std::string *error) {
    return Guarded(error, [&] {
        std::error_code failure;
        fs::rename(Utils::ExistingPath(from), Utils::NativePath(to), failure);
        if (!failure) {
            return true;
        }
        if (!CopyFile(from, to, error)) {
            return false;
        }
        fs::remove(Utils::ExistingPath(from), failure); // what stays is ignored from now on
        return true;
    });
}

} // namespace

bool TarvomiProjectManager::Load(const std::string &fileName, TarvomiProject &project, std::string *error) {
    if (!IsParameterFile(fileName, {}, error)) { // nor can an empty name mean the application's settings
        return false;
    }
    const IniSettings settings(fileName, true);
    if (!settings.IsOk()) {
        return Fail(error, settings.ErrorText());
    }
    TarvomiProject stored;
    stored.Sections([&](std::string_view section, auto &record) { ReadFields(settings, section, record); });
    WholeProject whole{project};
    TakeOverFields(whole, WholeProject{stored});
    return true;
}

TarvomiProject TarvomiProjectManager::MergeWithFile(const std::string &fileName, const TarvomiProject &project,
                                                    const TarvomiProject &before) {
    TarvomiProject merged = project;
    if (Load(fileName, merged)) {
        TarvomiProject now = project; // sections can't be listed while they are const
        TarvomiProject old = before;
        WholeProject whole{merged};
        TakeOverChanges(whole, WholeProject{now}, WholeProject{old});
    }
    return merged;
}

std::vector<std::string> TarvomiProjectManager::FindMissingFolders(const std::string &fileName) {
    TarvomiProject project;
    if (!IsParameterFile(fileName, LastSection) || !Load(fileName, project)) {
        return {};
    }
    const auto isMissing = [](const std::string &folder) { return !folder.empty() && !Utils::FolderExists(folder); };
    // Older versions had their database among the P1 files, and no other folder.
    const bool hasOldDatabase = Utils::FileExists(project.GetLegacyQCParmsDbPath());
    std::vector<std::string> missing;
    if (isMissing(project.GetProjectFolder()) || (isMissing(project.GetDatabaseFolder()) && !hasOldDatabase)) {
        std::ranges::copy_if(FoldersOf(project), std::back_inserter(missing), isMissing);
    }
    return missing;
}

std::string TarvomiProjectManager::PrepareForUse(TarvomiProject &project, std::vector<std::string> &knownDbs,
                                                 bool makesFolders) {
    project.main.NumShotsForNodeSearch = std::max(project.main.NumShotsForNodeSearch, FewestShotsForNodeSearch);
    if (makesFolders) {
        std::ranges::for_each(FoldersOf(project), Utils::ForceFolderExists);
    }

    const std::string oldPath = project.GetLegacyQCParmsDbPath();
    const std::string newPath = project.GetQCParmsDbPath();
    if (newPath.empty()) {
        return "This project has no database folder. QC needs one for its results and node "
               "configurations. The project dialog proposes one.";
    }
    if (!Utils::FileExists(oldPath) || IsSameFile(oldPath, newPath)) {
        return {};
    }
    if (Utils::FileExists(newPath)) {
        if (std::ranges::count(knownDbs, newPath) > 0) {
            return {};
        }
        knownDbs.push_back(newPath);
        return "This project has two databases of node configurations and other QC parameters.\n\nIn use:\n    " +
               newPath + "\n\nNot in use, from an older version:\n    " + oldPath +
               "\n\nDelete or rename the one that you don't need.";
    }
    // An interrupted write left a journal, without which the database is damaged: both places have it during the move.
    const std::string oldJournal = oldPath + "-journal";
    const std::string newJournal = newPath + "-journal";
    const bool hasJournal = Utils::FileExists(oldJournal);
    std::string reason;
    const bool moved =
        (!hasJournal || CopyFile(oldJournal, newJournal, &reason)) && MoveFile(oldPath, newPath, &reason);
    if (hasJournal) {
        Guarded(nullptr, [&] { return fs::remove(Utils::ExistingPath(moved ? oldJournal : newJournal)); });
    }
    if (!moved) {
        return "The project's QC parameters could not be moved to " + newPath + "\n\n" + reason;
    }
    return {};
}

bool TarvomiProjectManager::Save(const std::string &fileName, const TarvomiProject &project, std::string *error) {
    if (fileName.empty()) {
        return Fail(error, "The project has no file name");
    }
    return Guarded(error, [&] {
        const std::string path = Utils::ExistingPath(fileName);
        return Write(path, path, project, error);
    });
}

bool TarvomiProjectManager::SaveUnderItsName(const TarvomiProject &project, std::string &fileName, std::string *error) {
    if (!IsValidProjectName(project.main.ProjectName)) {
        return Fail(error, "\"" + project.main.ProjectName + "\" can't be the name of a project");
    }
    return Guarded(error, [&] {
        const std::string newFile = FileForName(project.main.ProjectName, fileName);
        const bool hasOldFile = IsParameterFile(fileName);
        const bool replaces = Utils::FileExists(newFile);
        // Afterwards the old name may find the new file, when they differ by letter case alone.
        const fs::path oldPath = hasOldFile ? Utils::ExistingPath(fileName) : fs::path();
        if (!Write(Basis(fileName, newFile), newFile, project, error)) {
            return false;
        }
        fileName = newFile;

        // An old file that can't be removed is one copy too many, no failure.
        const fs::path newPath = Utils::ExistingPath(newFile);
        std::error_code unsure;
        std::error_code ignored;
        if (!hasOldFile || fs::equivalent(oldPath, newPath, unsure) || unsure) {
            return true;
        }
        if (replaces) {
            fs::remove(oldPath, ignored);
        } else {
            fs::rename(oldPath, BackupName(newPath), ignored);
        }
        return true;
    });
}

bool TarvomiProjectManager::IsSameFile(const std::string &fileName, const std::string &otherFileName) {
    std::error_code different;
    return Utils::FileExists(fileName) && Utils::FileExists(otherFileName) &&
           fs::equivalent(Utils::ExistingPath(fileName), Utils::ExistingPath(otherFileName), different);
}

bool TarvomiProjectManager::IsNameTaken(const std::string &name, const std::string &fileName) {
    const std::string path = FileForName(name, fileName);
    return Utils::FileExists(path) && !IsSameFile(path, fileName);
}

bool TarvomiProjectManager::SaveAs(const TarvomiProject &project, const std::string &newFileName, std::string &fileName,
                                   std::string *error) {
    if (newFileName.empty()) {
        return Fail(error, "The project has no file name");
    }
    return Guarded(error, [&] {
        if (!Write(Basis(fileName, newFileName), newFileName, project, error)) {
            return false;
        }
        fileName = newFileName;
        return true;
    });
}

} // namespace App
