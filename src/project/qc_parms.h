#pragma once

#include "foundation/app_types.h"
#include "foundation/ini/keyed_fields.h"
#include "project/format_check_parms.h"
#include "project/qc_type.h"
#include "project/reader_parms.h"
#include "project/waypoint_parms.h"

#include <array>
#include <string>
#include <vector>

/// The parameters of a QC run: a record for each QC type, and `QCParms` that holds them. The run flags stand in
/// `QCParms`' own list of keys, as project files have them. Doubles are stored with three decimals.
namespace Domain {

enum class SourceSequenceMode { IntegerId = 0, ShortName = 1 };

struct QCIntegrityParms {
    bool run = false;
    bool autoReportFile = true; ///< the program names the report
    std::string reportFile;
    int vessels = 1;
    int streamers = 0;
    int receiversPerStreamer = 0;
    SourceSequenceMode sourceSequenceMode = SourceSequenceMode::IntegerId;
    std::string sourceSequence = "1,2"; ///< the order in which the sources fire
    int shotIncrement = 1;
    FormatCheckParms formatCheck;
    bool compareHeaders = true;
    bool compareComments = false;
    bool checkGeodesy = true;
    bool operator==(const QCIntegrityParms &) const = default;

    void Fields(auto &f) {
        f("QcIntegrityTxtFile", reportFile);
        f("QcIntegrityTxtAutoTxtFile", autoReportFile);
        f("Qcnvessels", vessels);
        f("Qcnstreamers", streamers);
        f("Qcnreceivers", receiversPerStreamer);
        f("Qcsource_seq_mode", sourceSequenceMode);
        f("Qcsourcesequence", sourceSequence);
        f("Qcspinterval", shotIncrement);
        f("Qcformatchecking", formatCheck.level);
        f("Qcformatcheckstrict", formatCheck.strict);
        f("Qcformatcheckallowhires", formatCheck.allowHighResolution);
        f("QcIntegrityHeaderComparison", compareHeaders);
        f("QcIntegrityHeaderComparisonIncludeComments", compareComments);
        f("QcIntegrityCheckEPSG", checkGeodesy);
    }
};

struct QCOffsetsParms {
    bool run = false;
    bool autoCsvFile = true;
    std::string csvFile;
    bool azimuthFromShots = false; ///< else from the waypoints
    WaypointParms waypoints;       ///< files hold the source alone
    bool acceptanceTests = false;
    std::string configName; ///< node configuration
    bool operator==(const QCOffsetsParms &) const = default;

    void Fields(auto &f) {
        f("Qcconfigname", configName);
        f("Qccsvfile", csvFile);
        f("Qcautocsvfile", autoCsvFile);
        f("Qcazimuth", azimuthFromShots);
        f("WpQc", waypoints.source);
        f("Runlacqc", acceptanceTests);
    }
};

struct QCNodesParms {
    bool run = false;
    bool autoCsvFile = true;
    std::string csvFile;
    WaypointParms waypoints;
    int numShotsForNodeSearch = 10; ///< set for a run from the project's main parameters
    bool acceptanceTests = false;
    std::string configName;
    bool operator==(const QCNodesParms &) const = default;

    void Fields(auto &f) {
        f("Qc2Configname", configName);
        f("Qc2Csvfile", csvFile);
        f("Qc2Autocsvfile", autoCsvFile);
        f("WpQc2", waypoints.source);
        f("Runlacqc2", acceptanceTests);
    }
};

enum class SdpMode { Heights = 0, Depths = 1 };

/// Serves receiver depths too.
struct QCStreamerDepthParms {
    bool run = false;
    bool autoCsvFile = true;
    std::string csvFile;
    double nominalDepth = 0; ///< used without an SDP file
    double tolerance = 1;    ///< plus or minus
    double spec = 10;        ///< percent of the shots that may be out of tolerance
    bool acceptanceTests = false;
    bool useSdp = false; ///< take the expected depths from `sdpFile`
    SdpMode sdpMode = SdpMode::Depths;
    std::string sdpFile; ///< SDP format or one column of depths
    bool operator==(const QCStreamerDepthParms &) const = default;

    void Fields(auto &f) {
        f("SdpUseSdp", useSdp);
        f("SdpMode", sdpMode);
        f("SdpSdpfile", sdpFile);
        f("SdpCsvfile", csvFile);
        f("SdpAutocsvfile", autoCsvFile);
        f("SdpCngdepth", nominalDepth, App::Keyed::Decimals(3));
        f("SdpSpec", spec, App::Keyed::Decimals(3));
        f("SdpTolerance", tolerance, App::Keyed::Decimals(3));
        f("SdpRunlac", acceptanceTests);
    }
};

struct QCRxIntervalParms {
    bool run = false;
    bool autoCsvFile = true;
    std::string csvFile;
    double nominalInterval = 12.5;
    double tolerance = 1;
    bool operator==(const QCRxIntervalParms &) const = default;

    void Fields(auto &f) {
        f("Rxanalysiscsvfile", csvFile);
        f("RxAnalysisAutocsvfile", autoCsvFile);
        f("RxAnalysisNominal", nominalInterval, App::Keyed::Decimals(3));
        f("RxAnalysisTolerance", tolerance, App::Keyed::Decimals(3));
    }
};

struct QCFeatherParms {
    bool run = false;
    bool autoCsvFile = true;
    std::string csvFile;
    WaypointParms waypoints;
    double tolerance = 10;
    bool operator==(const QCFeatherParms &) const = default;

    void Fields(auto &f) {
        f("QcFeatherCsvfile", csvFile);
        f("QcFeatherAutocsvfile", autoCsvFile);
        f("QcFeatherWp", waypoints.source);
        f("QcFeatherTolerance", tolerance, App::Keyed::Decimals(3));
    }
};

/// At which shots the attributes of a line are collected.
struct QCAttributesParms {
    bool run = false;
    int shotInterval = 10;
    bool useModulusInterval = true; ///< at numbers that are multiples of the interval, else at every n-th record
    bool operator==(const QCAttributesParms &) const = default;

    void Fields(auto &f) {
        f("qc.attributes.sp_interval", shotInterval);
        f("qc.attributes.use_modulus_interval", useModulusInterval);
    }
};

struct QCParms {
    P1ReaderParms readerParms;

    // From here to `preplotShotDistance` the project's other records give the values, anew for each run.
    std::string databaseFolder;
    std::string reportFolder;
    std::string outputFolder;
    std::string qcParmsDbPath;
    std::string gridUnits;
    bool runAllTypes = true; ///< else only what hasn't been done for a file
    App::SeqParms sequenceParms;
    App::SeqParms lineNumberParms;
    App::SeqParms lineTypeParms;
    P1LineTypeMappings lineTypeMappings;
    double preplotShotDistance = 0;

    std::string referenceFile; ///< P1 file for header comparison, "archive > member" inside a zip file
    int sortColumn = 0;        ///< of the file list
    bool sortReversed = false;
    bool autoProcessNew = false;
    int autoProcessTime = 5; ///< seconds

    QCIntegrityParms integrity;
    QCOffsetsParms offsets;
    QCNodesParms nodes;
    QCStreamerDepthParms streamerDepths;
    QCRxIntervalParms rxInterval;
    QCFeatherParms feather;
    QCAttributesParms attributes;

    /// All but that of the attributes.
    void ClearRunFlags();
    bool IsFormatCheckOn() const;
    /// The check covers the records of the first shot too.
    bool IsFirstShotFormatCheck() const;
    /// ... and those of every shot.
    bool IsFullFormatCheck() const;
    bool operator==(const QCParms &) const = default;

    void Fields(auto &f) {
        f("QCIntegrity", integrity.run);
        f("QCOffsets", offsets.run);
        f("QCNodes", nodes.run);
        f("QCStreamerDepths", streamerDepths.run);
        f("QCReceiverInterval", rxInterval.run);
        f("QCFeather", feather.run);
        f("QCAttributes", attributes.run);
        f("ref_p1_file_extended_path", referenceFile);
        f("QCSortOptionsCol", sortColumn);
        f("QCSortOptionsReverse", sortReversed);
        f("QCAutoProcessNew", autoProcessNew);
        f("qc_auto_process_time", autoProcessTime);
        integrity.Fields(f);
        offsets.Fields(f);
        nodes.Fields(f);
    }
};

/// Which series of a QC type its plot shows: a flag for each, in their order. An empty list means every series.
struct QCPlotFlags {
    std::array<std::vector<bool>, QCTypeNumbers> ofType;

    std::vector<bool> &operator[](QCType type) { return ofType.at(static_cast<std::size_t>(type)); }
    const std::vector<bool> &operator[](QCType type) const { return ofType.at(static_cast<std::size_t>(type)); }
    bool operator==(const QCPlotFlags &) const = default;

    void Fields(auto &f) {
        f("PlotFlagsOffsets", (*this)[QCType::Offsets]);
        f("PlotFlagsNodes", (*this)[QCType::Nodes]);
        f("PlotFlagsStreamerDepths", (*this)[QCType::StreamerDepth]);
        f("PlotFlagsRxDepth", (*this)[QCType::ReceiverDepth]);
        f("PlotFlagsRxInterval", (*this)[QCType::ReceiverInterval]);
        f("PlotFlagsFeather", (*this)[QCType::Feather]);
        f("PlotFlagsCompare", (*this)[QCType::Compare]);
    }
};

} // namespace Domain
