#pragma once

#include "foundation/app_types.h"
#include "project/reader_parms.h"
#include "qc/config/config_nodes.h"

#include <string>

namespace App {
class IniSettings;
}

namespace Domain {

/// The options of the merge window. Columns count from 1.
struct MergeOptions {
    bool merge = true; ///< otherwise each file is rewritten on its own
    double spIntervalTolerance = 1;
    bool parseLineName = false; ///< only lines whose names are equal in these columns belong together
    int parseLineNameCol = 1;
    int parseLineNameLen = 4;
    bool modifyLineName = false; ///< the output's line name is these columns of the input's
    int lineNameStartCol = 1;
    int lineNameLen = 4;
    bool applyLineNamePrefix = false;
    std::string lineNamePrefix;
    bool applyLineNameSuffix = false;
    std::string lineNameSuffix;
    std::string inputFolder;
    std::string outputFolder;
    bool outputHeader = true; ///< P1/11 has one anyway
    bool outputRecordIds = true;
    int outputSpIncrement = 1;

    bool operator==(const MergeOptions &) const = default;
    void Fields(auto &f) {
        f("Merge", merge);
        f("SP_interval_tolerance", spIntervalTolerance);
        f("Parse_line_name", parseLineName);
        f("Parse_line_name_col", parseLineNameCol);
        f("Parse_line_name_len", parseLineNameLen);
        f("Modify_line_name", modifyLineName);
        f("Line_name_start_col", lineNameStartCol);
        f("Line_name_len", lineNameLen);
        f("Apply_line_name_prefix", applyLineNamePrefix);
        f("Line_name_prefix", lineNamePrefix);
        f("Apply_line_name_suffix", applyLineNameSuffix);
        f("Line_name_suffix", lineNameSuffix);
        f("Input_folder", inputFolder);
        f("Output_folder", outputFolder);
        f("Output_header", outputHeader);
        f("Output_record_ids", outputRecordIds);
        f("Output_sp_increment", outputSpIncrement);
    }
};

/// All that a merge is given. The project file holds the options, the placements and the heights.
struct MergeParms : MergeOptions {
    App::WinParms plotWindow;
    App::WinParms logWindow;
    int windowHeight = 0;   ///< 0 where the window is to choose
    int p1PanelHeight = 0;  ///< 0 where the window is to choose
    ConfigNode mergeRecord; ///< the node whose positions are held against each other
    App::SeqParms seqParms;
    P1ReaderParms readerParms;
};

/// A missing key gives the default.
MergeParms ReadMergeProject(const App::IniSettings &file);
void WriteMergeProject(App::IniSettings &file, const MergeParms &parms);

} // namespace Domain
