#pragma once

#include "project/halvo_parms.h"
#include "project/qc_parms.h"

#include <span>
#include <string>
#include <string_view>

/// Each QC type is described here, once. The columns of its status, its names in windows, files and databases, what is
/// deleted with its results and what a run asks before it starts follow from its row.
namespace Domain {

/// What the parameters of all checks have in common; null where one has no such thing.
struct QCCheckOptions {
    bool *run = nullptr;
    bool *autoName = nullptr;
    std::string *outputFile = nullptr; ///< used when `autoName` is off
    bool outputIsReport = false;       ///< a text report rather than a CSV file
    bool *acceptanceTests = nullptr;
};

enum class QCReportFormats { None, TextAndHtml, TextPdfAndHtml };

struct QCTypeInfo {
    QCType type;
    const char *word; ///< in messages and configurations' names; in small letters in the names of files
    const char *caption = "";
    std::span<const std::string_view> series = {}; ///< each type that has some has a database for each line
    QCType owner = QCType::None;                   ///< the check that makes these results along with its own
    QCReportFormats reports = QCReportFormats::None;

    // The checks with a status in a file's row.
    const char *statusColumn = nullptr; ///< in "qc.db"
    const char *listCaption = nullptr;  ///< above the column in file lists
    const char *letter = nullptr;       ///< in the daily mail

    const char *plotTitle = nullptr; ///< of the plots of one line
    const char *trendWord = nullptr; ///< "Offset Trends"; null for a type without trends
    const char *testsWord = nullptr; ///< "Offsets acceptance tests"; null for a type without them

    /// Of a check that QC runs make.
    QCCheckOptions (*options)(QCParms &) = nullptr;

    // Which types the cloud shows; null for one that it always does.
    const char *cloudCaption = nullptr; ///< of the project's option
    bool CloudQCTypeSelection::*inCloud = nullptr;
    bool CloudQCTypeSelection::*testsInCloud = nullptr;
};

template <auto Member> QCCheckOptions OptionsOf(QCParms &all) {
    auto &parms = all.*Member;
    QCCheckOptions options{.run = &parms.run};
    if constexpr (requires { parms.csvFile; }) {
        options.autoName = &parms.autoCsvFile;
        options.outputFile = &parms.csvFile;
    } else if constexpr (requires { parms.reportFile; }) {
        options.autoName = &parms.autoReportFile;
        options.outputFile = &parms.reportFile;
        options.outputIsReport = true;
    }
    if constexpr (requires { parms.acceptanceTests; }) {
        options.acceptanceTests = &parms.acceptanceTests;
    }
    return options;
}

// The position of a series in its list is its index in results, databases, CSV files and acceptance tests.
inline constexpr std::string_view OffsetsSeries[] = {"Radial", "Xline", "Inline", "Azimuth"};
inline constexpr std::string_view NodesSeries[] = {"dRadial", "Xline", "Inline", "dXline", "dInline",
                                                   "Bearing", "Depth", "dTime",  "Speed",  "SMA"};
inline constexpr std::string_view ReceiverDepthSeries[] = {"Delta Depth", "Depth", "Nominal"};
inline constexpr std::string_view StreamerDepthSeries[] = {"Mean Depth", "Min Depth", "Max Depth", "Nominal",
                                                           "Mean Delta", "Min Delta", "Max Delta"};
inline constexpr std::string_view ReceiverIntervalSeries[] = {"Interval"};
inline constexpr std::string_view FeatherSeries[] = {"Feather Angle"};
inline constexpr std::string_view CompareSeries[] = {"Radial", "Xline", "Inline", "Depth"};

/// In the order in which checks run, lists show them, and project files number their columns: a new check with a status
/// goes behind the others that have one.
inline constexpr QCTypeInfo QCTypes[] = {
    {.type = QCType::CRS,
     .word = "CRS",
     .caption = "CRS",
     .owner = QCType::Integrity,
     .reports = QCReportFormats::TextPdfAndHtml},
    {.type = QCType::Integrity,
     .word = "Integrity",
     .caption = "Integrity",
     .reports = QCReportFormats::TextPdfAndHtml,
     .statusColumn = "status_integrity",
     .listCaption = "Integrity",
     .letter = "I",
     .options = OptionsOf<&QCParms::integrity>,
     .cloudCaption = "Integrity",
     .inCloud = &CloudQCTypeSelection::integrity},
    {.type = QCType::Offsets,
     .word = "Offsets",
     .caption = "Offsets",
     .series = OffsetsSeries,
     .statusColumn = "status_offsets",
     .listCaption = "Offsets",
     .letter = "O",
     .plotTitle = "P1_Offsets",
     .trendWord = "Offset",
     .testsWord = "Offsets",
     .options = OptionsOf<&QCParms::offsets>,
     .cloudCaption = "Offsets",
     .inCloud = &CloudQCTypeSelection::offsets,
     .testsInCloud = &CloudQCTypeSelection::offsetsAcceptanceTests},
    {.type = QCType::Nodes,
     .word = "Nodes",
     .caption = "Nodes",
     .series = NodesSeries,
     .statusColumn = "status_nodes",
     .listCaption = "Nodes",
     .letter = "N",
     .plotTitle = "P1_Nodes",
     .trendWord = "Node",
     .testsWord = "Nodes",
     .options = OptionsOf<&QCParms::nodes>,
     .cloudCaption = "Nodes",
     .inCloud = &CloudQCTypeSelection::nodes,
     .testsInCloud = &CloudQCTypeSelection::nodesAcceptanceTests},
    {.type = QCType::ReceiverDepth,
     .word = "Rcvr_Depth",
     .caption = "Receiver Depths",
     .series = ReceiverDepthSeries,
     .owner = QCType::StreamerDepth,
     .plotTitle = "P1_Receiver_depths",
     .inCloud = &CloudQCTypeSelection::streamerDepths},
    {.type = QCType::StreamerDepth,
     .word = "Strmr_Depth",
     .caption = "Streamer Depths",
     .series = StreamerDepthSeries,
     .reports = QCReportFormats::TextAndHtml,
     .statusColumn = "status_streamer_depth",
     .listCaption = "Str. Dep",
     .letter = "S",
     .plotTitle = "P1_Streamer_depths",
     .trendWord = "Streamer Depth",
     .testsWord = "Streamer Depth",
     .options = OptionsOf<&QCParms::streamerDepths>,
     .cloudCaption = "Streamer Depths",
     .inCloud = &CloudQCTypeSelection::streamerDepths,
     .testsInCloud = &CloudQCTypeSelection::streamerDepthsAcceptanceTests},
    {.type = QCType::ReceiverInterval,
     .word = "Rcvr_Int",
     .caption = "Receiver Interval",
     .series = ReceiverIntervalSeries,
     .reports = QCReportFormats::TextAndHtml,
     .statusColumn = "status_rx_interval",
     .listCaption = "Rx Int.",
     .letter = "R",
     .plotTitle = "P1_Receiver_interval",
     .options = OptionsOf<&QCParms::rxInterval>,
     .cloudCaption = "Rx Interval",
     .inCloud = &CloudQCTypeSelection::receiverInterval},
    {.type = QCType::Feather,
     .word = "Feather",
     .caption = "Feather",
     .series = FeatherSeries,
     .statusColumn = "status_feather",
     .listCaption = "Feather",
     .letter = "F",
     .plotTitle = "P1_Feather",
     .trendWord = "Feather",
     .options = OptionsOf<&QCParms::feather>,
     .cloudCaption = "Feather",
     .inCloud = &CloudQCTypeSelection::feather},
    {.type = QCType::Compare,
     .word = "Compare",
     .caption = "Comparison",
     .series = CompareSeries,
     .plotTitle = "P1_Compare",
     .trendWord = "Comparison",
     .testsWord = "Comparison",
     .cloudCaption = "Comparison",
     .inCloud = &CloudQCTypeSelection::comparison},
    {.type = QCType::Attributes,
     .word = "Attributes",
     .caption = "Attributes",
     .options = OptionsOf<&QCParms::attributes>},
    {.type = QCType::Taste, .word = "TASTE"},
    {.type = QCType::Extract, .word = "Extract"},
    {.type = QCType::Postplot, .word = "Postplot"},
    {.type = QCType::Merge, .word = "Merge"},
};

inline constexpr QCTypeInfo UnknownQCType{.type = QCType::None, .word = ""};

/// `UnknownQCType` for a number that no type has: databases may hold any.
constexpr const QCTypeInfo &QCInfo(QCType type) {
    for (const QCTypeInfo &info : QCTypes) {
        if (info.type == type) {
            return info;
        }
    }
    return UnknownQCType;
}

} // namespace Domain
