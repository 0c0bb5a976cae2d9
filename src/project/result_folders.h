#pragma once

#include "project/tarvomi_project.h"

#include <string>

namespace App {

/// Where reports and other results of a project go: in one without a folder for them, beside its databases. A name
/// without a folder would lie beside the program.
inline const std::string &ReportFolderOf(const TarvomiProject &project) {
    return project.GetReportFolder().empty() ? project.GetDatabaseFolder() : project.GetReportFolder();
}
inline const std::string &OutputFolderOf(const TarvomiProject &project) {
    return project.GetOutputFolder().empty() ? project.GetDatabaseFolder() : project.GetOutputFolder();
}

} // namespace App
