#pragma once

#include "foundation/app_types.h"
#include "p1/files/p1_file_details.h"
#include "project/qc_compare_parms.h"
#include "qc/config/config_nodes.h"

#include <optional>
#include <string>
#include <vector>

namespace Domain {

/// All that the compare window hands to one comparison of two files, or of two sets of files line by line.
struct QCCompareProcessParms {
    QCCompareParms compareParms;
    std::vector<P1FileDetails> files1;
    std::vector<P1FileDetails> files2;
    ConfigNodeMappingSet pairs; ///< which of them two files have is found out for each two
    int firstSP = -1;           ///< these two count only above 0, and with a single file in `files1`
    int lastSP = -1;
    std::string databaseFolder;
    std::string reportFolder;
    std::string outputFolder;
    std::string qcParmsDbPath;
    std::string gridUnits;
};

/// Where the node of one compared pair is at the current shot of each file.
struct QCCompareNodeData {
    double depth1 = 0;
    double depth2 = 0;
    std::optional<App::Coord2D> position1;
    std::optional<App::Coord2D> position2;

    void Reset() { *this = {}; }
    bool HasBothPositions() const { return position1 && position2; }
};

} // namespace Domain
