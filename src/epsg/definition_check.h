#pragma once

#include <string>
#include <vector>

namespace Domain::EPSG {

class CoordOp;
class CoordRefSys;
class EPSG_DB;

/// Lines for the log on how the projected CRS that the user chose, and its shift to WGS 84, differ from what a file's
/// header defines under the code that the CRS was chosen by. The file's database and the shift may be null.
std::vector<std::string> CheckEPSGDefinitions(EPSG_DB *file, const std::string &databasesFolder, int code,
                                              const CoordRefSys &chosen, const CoordOp *chosenShift);

/// The file's projected CRSs as lines for the log, when it has more than one.
std::vector<std::string> ListSeveralProjectedCRSs(EPSG_DB *file);

} // namespace Domain::EPSG
