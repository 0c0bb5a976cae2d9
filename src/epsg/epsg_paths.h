#pragma once

#include <string>

/// Where the databases and grid files lie in the data folder. Folders and files are found without regard to case.
namespace Domain::EPSG {

/// "epsg_v10.db", or "epsg.db" when only that is there. The file need not exist.
std::string ReferenceDbPath(const std::string &dataFolder);
/// "epsg_user_v10.db". Where only the older "epsg_user.db" exists, it is copied first; raises when that fails.
std::string UserDbPath(const std::string &dataFolder);
std::string NadconDirectory(const std::string &dataFolder);
std::string NTv2Directory(const std::string &dataFolder);
std::string NadconFilePath(const std::string &dataFolder, const std::string &fileName);

} // namespace Domain::EPSG
