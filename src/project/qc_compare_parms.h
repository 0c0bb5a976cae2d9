#pragma once

#include <string>

namespace Domain {

/// The QC compare of two sets of P1 files.
struct QCCompareParms {
    std::string defaultFolder1; ///< offered when files are added to the first set
    std::string defaultFolder2;
    std::string configName; ///< node configuration
    std::string csvFile;
    bool autoCsvFile = true;
    bool parseLineName = false; ///< match lines by a part of their names
    int lineNameStart = 1;      ///< from 1
    int lineNameLength = 12;
    bool acceptanceTests = false;
    bool includeReceivers = false; ///< in the node configuration
    bool autoProcessNew = false;
    int autoProcessTime = 5; ///< seconds
    bool operator==(const QCCompareParms &) const = default;

    void Fields(auto &f) {
        f("default_dir_1", defaultFolder1);
        f("default_dir_2", defaultFolder2);
        f("config_name", configName);
        f("csv_file", csvFile);
        f("auto_csv_file", autoCsvFile);
        f("parse_line_name", parseLineName);
        f("line_name_col", lineNameStart);
        f("line_name_len", lineNameLength);
        f("run_stat_tests", acceptanceTests);
        f("config_include_rx", includeReceivers);
        f("auto_process_new", autoProcessNew);
        f("auto_process_time", autoProcessTime);
    }
};

} // namespace Domain
