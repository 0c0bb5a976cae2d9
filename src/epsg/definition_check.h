#pragma once

#include <optional>
#include <string>
#include <vector>

namespace Domain::EPSG {

class CoordOp;
class CoordRefSys;
class EPSG_DB;

/// Whether two projected CRSs give each point the same numbers, within what a header can state with its digits. Names,
/// codes and methods may differ. Nothing when one of them can't be computed.
std::optional<bool> HaveSameGrid(const CoordRefSys &a, const CoordRefSys &b);

/// The code under which a file's header defines the projected CRS that the user chose: `preferredCode` if it can be,
/// else that of the positions, else any. 0 when the header defines others alone.
int FindChosenCRS(EPSG_DB &file, int preferredCode, int positionsCode, const CoordRefSys &chosen);

/// Lines for the log on how the projected CRS that the user chose, and its shift to WGS 84, differ from what a file's
/// header defines under the code. The file's database and the shift may be null.
std::vector<std::string> CheckEPSGDefinitions(EPSG_DB *file, const std::string &databasesFolder, int code,
                                              const CoordRefSys &chosen, const CoordOp *chosenShift);

/// The file's projected CRSs as lines for the log, when it has more than one.
std::vector<std::string> ListSeveralProjectedCRSs(EPSG_DB *file);

} // namespace Domain::EPSG
