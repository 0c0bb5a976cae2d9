/*
 * Turns the findings of the integrity checker on a P1/11 header into report texts, and tracks
 * which kinds of data record have not turned up yet. The header is decoded from its record texts
 * at each request, apart from any other decoding. The list of missing kinds starts full and
 * CheckShot strikes out what it meets, so it tells something about the file only after the shots
 * have been passed in.
 */
#include "p1/p111/p111_format_checker.h"

#include "px11/header_decoder.h"
#include "px11/integrity/px11_integrity_checker.h"

#include <utility>

namespace Domain {

namespace {

constexpr int P111FileType = 1;

constexpr char PositionKind[] = "P1 - Position Record";
constexpr char SourceKind[] = "S1 - Fired Energy Source Position Record";
constexpr char ReceiverKind[] = "R1 - Receiver Position Record";

bool IsPositionRecordNode(const P1Record &record) {
    return record.IsVessel() || record.Is(NodeType::Echo) || record.Is(NodeType::Source) || record.Is(NodeType::Float);
}

// The first test that holds decides. Other records give an empty text, which equals no entry of
// the missing list and so strikes out nothing.
std::string_view KindOf(const P1Record &record) {
    return record.IsFiringSource()        ? SourceKind
           : record.IsReceiver()          ? ReceiverKind
           : IsPositionRecordNode(record) ? PositionKind
                                          : "";
}

std::string ReportEntry(const PxRecordErrors &finding) {
    // This heading stays only for a finding without a line number; otherwise the line itself, with
    // its CRS if that has a name, replaces it.
    std::string entry = "Integrity error:\n";
    if (finding.lineNumber > 0) {
        entry = "Line " + std::to_string(finding.lineNumber) + ":\n    " + finding.recordLine + "\n";
        if (!finding.contextCRSName.empty()) {
            entry += "    ( for CRSREF " + std::to_string(finding.contextCRSNumber) + " \"" + finding.contextCRSName +
                     "\" )\n";
        }
        entry += "contains the following integrity errors:\n";
    }
    for (const PxRecordError &error : finding.errors) {
        entry += "    " + error.message + "\n";
    }
    return entry;
}

} // namespace

P111FormatChecker::P111FormatChecker(std::string databasesFolder, const P1FormatCheckParms &parms,
                                     Px11Revision revision)
    : P1FormatChecker(parms), databasesFolder_(std::move(databasesFolder)),
      revision_(revision), missingRecordKinds_{PositionKind, SourceKind, ReceiverKind} {}

std::vector<std::string> P111FormatChecker::GetHeaderMessages(const std::vector<P1HeaderRecord> &header) {
    Px11HeaderDecoder decoded({.revision = revision_, .fileType = P111FileType});
    for (const P1HeaderRecord &record : header) {
        decoded.Add(record.text, record.lineNumber);
    }
    // Must come before the checker is made, which works on the decoder's header and data types.
    decoded.Finish();

    const Px11Header none;
    Px11IntegrityChecker checker(P111FileType, revision_, {}, decoded.header, none, decoded.dataTypes,
                                 databasesFolder_);
    checker.Check();
    std::vector<std::string> report;
    for (const PxRecordErrors &finding : checker.GetErrors()) {
        report.push_back(ReportEntry(finding));
    }
    return report;
}

void P111FormatChecker::CheckShot(const P1Shot &shot) {
    for (const P1Record &record : shot.GetRecords()) {
        // Once all three kinds have been seen, further records can't change the list.
        if (missingRecordKinds_.empty()) {
            break;
        }
        std::erase(missingRecordKinds_, KindOf(record));
    }
}

} // namespace Domain
