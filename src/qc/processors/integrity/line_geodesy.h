#pragma once

#include <string>
#include <vector>

namespace App {
class ReportWriter;
}

/// What QC has to say about the geodesy in a file's header. `line` is the database that the file's reader has made of
/// it, null when it has none.
namespace Domain {

namespace EPSG {
class EPSG_DB;
}

struct GeodesyFindings {
    std::string referenceVersion;
    std::vector<std::string> exceptions; ///< one of them says so when the check couldn't be made
};
/// Against the EPSG dataset in the folder.
GeodesyFindings CheckEPSG(EPSG::EPSG_DB *line, const std::string &databasesFolder);

/// A line of text for each CRS, projection and transformation.
std::vector<std::string> SummariseGeodesy(EPSG::EPSG_DB *line);

/// Each CRS and operation with all its defining values.
void WriteGeodesyReport(App::ReportWriter &writer, EPSG::EPSG_DB *line, const std::string &lineName);

} // namespace Domain
