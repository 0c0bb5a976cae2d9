#pragma once

#include "epsg/domain_summaries.h"
#include "p1/p1_types.h"
#include "project/exdat_parms.h"

#include <string>

namespace App {
class IniSettings;
}

namespace Domain {

enum class P2Position { Vessel = 0, Source = 1 };

/// What the user sets in the split window.
struct SplitFilesParms {
    SplitFilesParms() { PolyfileParms.Type = ExdatType::Points; }

    ExdatParms PolyfileParms;
    std::string InsideName; ///< goes between the stem and the extension of the input's name
    std::string OutsideName;
    NodeType P1RecType = NodeType::Vessel; ///< whose position is tested
    P2Position P2Pos = P2Position::Vessel;
    bool ReportOnly = false;
    std::string ReportFile; ///< empty for no report
    int LinenameStart = 0;  ///< only shown and stored
    int LinenameLen = 0;    ///< only shown and stored
    int SequenceStart = 0;  ///< in the line name, from 1
    int SequenceLen = 0;
    bool ReportIn = false;
    bool ReportOut = false;
    std::string InputDir;
    std::string InsideFolder = "IN"; ///< a relative one lies below the first input's; empty for each input's own
    std::string OutsideFolder = "EX";
    int CRSCode = 0; ///< split projects hold neither this nor the next two
    EPSGDatabaseKind CRSSource = EPSGDatabaseKind::Working;
    std::string CRSName;

    bool operator==(const SplitFilesParms &) const = default;
};

/// The text of a split project, which has the extension "spf".
struct SplitFilesParmsFile {
    static constexpr char Section[] = "SPLIT_FILES";

    /// Missing keys give the defaults. Members without a key keep their values.
    static void Read(const App::IniSettings &file, SplitFilesParms &parms);
    static void Write(App::IniSettings &file, SplitFilesParms parms);
};

} // namespace Domain
