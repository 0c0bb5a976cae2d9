#pragma once

#include "p1/p1_types.h"
#include "qc/store/qc_records.h"

#include <string>
#include <vector>

namespace Domain {

/// Selects plots or series by position. An empty mask selects all, another one none beyond its end.
using QCMask = std::vector<bool>;

struct QCResultsDBFileHeader {
    std::string line_name;
    int seq = -1;
    QCType qc_type = QCType::Offsets;
    std::string extended_file_path;
    std::string extended_file_path_2;
};

/// The points of one plot: the shots at which its item has values.
struct QCPlotPoints {
    static constexpr int Accepted = 3;
    static constexpr int WithoutValue = 0; ///< in one of the selected series

    std::vector<double> x; ///< seconds since the line's first shot
    std::vector<int> statuses;
    std::vector<int> shotIndexes;            ///< into `QCResultsPlotData::shots`; empty in older files
    std::vector<std::vector<double>> values; ///< for each selected series one for each point, or none at all

    int Count() const { return static_cast<int>(x.size()); }
};

/// The results of one line and QC type as `QCResults` reads them back. May hold millions of points: move it.
struct QCResultsPlotData {
    QCResultsDBFileHeader header;
    std::vector<QCProcessPlot> plots;    ///< the selected ones
    std::vector<QCProcessSeries> series; ///< all that the line has, like the shots
    std::vector<ShotTime> shots;
    std::vector<std::string> plotNames; ///< the selected ones
    std::vector<std::string> seriesNames;
    std::vector<QCPlotPoints> points; ///< of the plots that were read, in their order
};

} // namespace Domain
