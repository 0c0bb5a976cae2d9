/*
 * Joins the data folder with the fixed names of its subfolders and files. Databases exist under a
 * newer and an older name, and the newer one is preferred. Asking for the user database may also
 * write a file, whereas the other functions only put a path together.
 */
#include "epsg/epsg_paths.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"

#include <stdexcept>

namespace Domain::EPSG {

namespace {

std::string DatabasePath(const std::string &dataFolder, const char *fileName) {
    return Utils::CombinePath(Utils::CombinePath(dataFolder, "EPSG"), fileName);
}

} // namespace

std::string ReferenceDbPath(const std::string &dataFolder) {
    const std::string path = DatabasePath(dataFolder, "epsg_v10.db");
    // With neither file there, the older name is returned, and the caller has to check that it
    // exists.
    return Utils::FileExists(path) ? path : DatabasePath(dataFolder, "epsg.db");
}

std::string UserDbPath(const std::string &dataFolder) {
    const std::string path = DatabasePath(dataFolder, "epsg_user_v10.db");
    const std::string olderPath = DatabasePath(dataFolder, "epsg_user.db");
    // Copied only while the newer file is missing, so later changes in it are never overwritten.
    // The older file stays as it is.
    if (!Utils::FileExists(path) && Utils::FileExists(olderPath)) {
        std::string bytes;
        if (!Utils::ReadWholeFile(olderPath, bytes)) {
            throw std::runtime_error("cannot read " + olderPath);
        }
        std::string error;
        if (!App::SafeFile::WriteAll(Utils::FollowLinks(Utils::NativePath(path)), bytes, &error)) {
            throw std::runtime_error("cannot copy " + olderPath + ": " + error);
        }
    }
    return path;
}

std::string NadconDirectory(const std::string &dataFolder) { return Utils::CombinePath(dataFolder, "Nadcon"); }

std::string NTv2Directory(const std::string &dataFolder) { return Utils::CombinePath(dataFolder, "NTv2"); }

// Folders in the name are dropped, so "../other/grid.las" ends up as "grid.las" in the Nadcon
// folder.
std::string NadconFilePath(const std::string &dataFolder, const std::string &fileName) {
    // The name comes out of a database: it must not lead anywhere else.
    return Utils::ExpandFullPath(Utils::CombinePath(NadconDirectory(dataFolder), Utils::ExtractFileName(fileName)));
}

} // namespace Domain::EPSG
