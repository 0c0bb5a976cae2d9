#pragma once

#include "epsg/domain_summaries.h"
#include "p1/p1_types.h"
#include "project/exdat_parms.h"

#include <string>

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
    int LinenameStart = 0;  ///< only shown and stored, as the next
    int LinenameLen = 0;
    int SequenceStart = 0; ///< in the line name, from 1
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

/// A split project: an ini file with the extension "spf".
class SplitFilesParmsFile {
  public:
    static constexpr char Section[] = "SPLIT_FILES";

    explicit SplitFilesParmsFile(std::string fileName) : fileName_(std::move(fileName)) {}

    /// Missing keys give the defaults, and so does a missing file. Members without a key keep their values.
    bool Read(SplitFilesParms &parms) const;
    bool Write(const SplitFilesParms &parms, std::string *reason = nullptr) const;

  private:
    std::string fileName_;
};

} // namespace Domain
