/*
 * Checks that project files are read into a TarvomiProject and written from it without loss. One
 * complete file text and one record built by hand describe the same project, and each is converted
 * and compared with the other. A second check needs no such text: MakeUnusual is passed through
 * the sections and their Fields methods, alters the members it is shown, and the result must
 * survive saving and loading. The remaining tests load empty, incomplete or odd texts and state
 * which values come out.
 */
#include "project/tarvomi_project_manager.h"
#include "tests/support/temp_folder.h"

#include <sstream>

#include <gtest/gtest.h>

using App::TarvomiProject;
using App::TarvomiProjectManager;

namespace {

// Each key of a project file, in its place, with a value that differs from the default or from its neighbour's.
constexpr char FullProject[] = R"([GENERAL]
Projectfolder=/data/p1
database_dir=/data/db
output_dir=/data/out
report_dir=/data/rep
Seqstart=7
Seqlen=4
Seqfromright=0
Seqtime=1
Startdate=01/02/2024
line_num_start=2
line_num_len=5
line_num_from_right=1
line_type_start=6
line_type_len=2
line_type_from_right=0
NumShotsForNodeSearch=12
AllowShortLines=1
allow_waypoints_after_header=0
grid_units=feet
num_line_type_mappings=2
line_type_mapping_type0=T
line_type_mapping_name0=Test
line_type_mapping_type1=
line_type_mapping_name1=None

[CLOUDQC]
apply=1
local_computer=0
cloud_root_dir=/cloud
project_title=Title
project_name=Name
run_integrity=0
run_offsets=1
run_nodes=0
run_streamer_depths=1
run_rx_interval=0
run_feather=1
run_comparison=1
run_offsets_acc_test=0
run_nodes_acc_test=1
run_streamer_depths_acc_test=0
status_report_active=1
status_report_email_list=a@velkor.example;b@velkor.example
status_report_last_sent_date=2024-03-05T00:00:00.000Z

[QC]
QCIntegrity=0
QCOffsets=1
QCNodes=0
QCStreamerDepths=1
QCReceiverInterval=0
QCFeather=1
QCAttributes=0
ref_p1_file_extended_path=/data/a.zip > b.p111
QCSortOptionsCol=1
QCSortOptionsReverse=1
QCAutoProcessNew=0
qc_auto_process_time=9
QcIntegrityTxtFile=integrity.txt
QcIntegrityTxtAutoTxtFile=0
Qcnvessels=2
Qcnstreamers=12
Qcnreceivers=648
Qcsource_seq_mode=1
Qcsourcesequence=1,2,3
Qcspinterval=-3
Qcformatchecking=3
Qcformatcheckstrict=1
Qcformatcheckallowhires=0
QcIntegrityHeaderComparison=0
QcIntegrityHeaderComparisonIncludeComments=1
QcIntegrityCheckEPSG=0
Qcconfigname=pairs
Qccsvfile=offsets.csv
Qcautocsvfile=0
Qcazimuth=1
WpQc=2
Runlacqc=0
Qc2Configname=nodes
Qc2Csvfile=nodes.csv
Qc2Autocsvfile=1
WpQc2=0
Runlacqc2=1
QcFeatherCsvfile=feather.csv
QcFeatherAutocsvfile=0
QcFeatherWp=7
QcFeatherTolerance=4.125
qc.attributes.sp_interval=25
qc.attributes.use_modulus_interval=0
PlotFlagsOffsets_Count=2
PlotFlagsOffsets_0=1
PlotFlagsOffsets_1=0
PlotFlagsNodes_Count=1
PlotFlagsNodes_0=1
PlotFlagsStreamerDepths_Count=1
PlotFlagsStreamerDepths_0=0
PlotFlagsRxDepth_Count=2
PlotFlagsRxDepth_0=0
PlotFlagsRxDepth_1=1
PlotFlagsRxInterval_Count=0
PlotFlagsFeather_Count=2
PlotFlagsFeather_0=1
PlotFlagsFeather_1=1
PlotFlagsCompare_Count=2
PlotFlagsCompare_0=0
PlotFlagsCompare_1=0

[STREAMER_DEPTH]
SdpUseSdp=1
SdpMode=0
SdpSdpfile=depths.sdp
SdpCsvfile=depths.csv
SdpAutocsvfile=0
SdpCngdepth=8.500
SdpSpec=5.000
SdpTolerance=0.750
SdpRunlac=1

[RX_ANALYSIS]
Rxanalysiscsvfile=rx.csv
RxAnalysisAutocsvfile=0
RxAnalysisNominal=6.250
RxAnalysisTolerance=0.500

[QC_PREPLOT]
preplot_file_path=/data/lines.p190
sp_inc=2
sp_interval_distance=18.750
line_num_start=4
line_num_len=6
line_num_from_right=0
line_num_own=1

[COMPARE]
default_dir_1=/one
default_dir_2=/two
config_name=compared
csv_file=compare.csv
auto_csv_file=0
parse_line_name=1
line_name_col=3
line_name_len=8
run_stat_tests=0
config_include_rx=1
auto_process_new=0
auto_process_time=11

[TASTE]
abs_vals_crossline_plots=0
run_offset_acc_tests=1
run_nodes_acc_tests=0
run_streamer_depth_acc_tests=1
run_comparison_acc_tests=0

[REPLAY]
P190Replayfile1=/data/a.zip
P1ReplayfileInZip1=a.p190
P190Replayfile2=/data/b.zip
P1ReplayfileInZip2=b.p190
Replaygride=500
Replaygridn=250
Replayvessels=0
Replaysources=1
Replayzrecords=1
Replaycrecords=0
Replayarecords=1
Replaystreamers=0
Replayreceivers=0
Replaytailbuoys=1
Replayechosounders=0
ReplayOtherRecords=1
ReplayErrorEllipses=1
Replaygrid=0
Replaylabels=1
Replaysurveyline=0
Replaylinerelative=1
Replaytrackbarpos=900
Replayplotstreamerdepths=1
Replaystreamerdepthmin=6.000
Replaystreamerdepthmax=9.000
Replaystreamerdepthmincol=0x0000FF00
Replaystreamerdepthmaxcol=0x00FF00FF
Replaynumgraphicsfiles=1
Replayplotextgraphics=0
ReplayGraphicsAttributes_Count=1
ReplayGraphicsAttributes_0_Filename=block.shp
ReplayGraphicsAttributes_0_Plot=0
ReplayGraphicsAttributes_0_Colour=255
Replayplotcoastline=1
ReplaycoastlineResolution=2
ReplaycoastlineLimits=0
ReplaycoastlineMinLon=-3.000
ReplaycoastlineMaxLon=12.000
ReplaycoastlineMinLat=51.000
ReplaycoastlineMaxLat=62.000
Replaywinparms_Top=10
Replaywinparms_Left=20
Replaywinparms_Height=300
Replaywinparms_Width=500
Replaywinparms_State=2
Replaywinparms_Visible=0
WpReplay=1

[STREAMER_SHAPE]
P190Shapefile=/data/s.zip
P190ShapefileInZip=s.p190
P190Shapespnumbers=1
P190Shaperxnumbers=0
P190Shapespinterval=50
P190Shaperxinterval=100

[EXTRACT]
default_dir=/extract
output_file=$.txt
config_name=extracted
negate_depth=1
delimiter=^t
output_p1=0
sp_interval=5
use_modulus_interval=0
rx_modify_reverse=0
rx_modify_renumber=1
rx_modify_renumber_reverse=0
rx_modify_renumber_start_number=101
rx_modify_renumber_increment=2
rx_modify_renumber_restart=1
num_output_records=3
output_record_0=Line Name
output_record_1=Depth
output_record_2=Line Name

[COORD_CONVERT]
Convertdir=/convert
OutputFilenameModifier=utm
UseGeogCoords=1
UseIntegerNorthings=0
IncludeCrsInFilename=0
AddProcessingComments=1
CrsFromCode=32631
CrsFromDBSource=0
CrsToCode=23031
CrsToDBSource=1
OpCode=1612
OpDBSource=0
ApplyWGS84Transformation=1
OpCodeWGS84Input=1613
OpWGS84InputDBSource=1
OpCodeWGS84Output=1614
OpWGS84OutputDBSource=0
SourceLinksToOutput=1
ShowAllTransformations=1
CrsFromName=File's grid
CrsToName=Block 7
OpName=Block 7 to WGS 84
OpWGS84InputName=First
OpWGS84OutputName=Second

[POSTPLOT]
node_config_name=plotted
SetName=/maps/client.pdx
Set_Count=2
Set_0=[CRS]
Set_1=CrsCode=23031

[TIDE]
output_filename_modifier=tide
apply_tidal_reduction=1
tide_operation=4
apply_datum_correction=0
datum_correction=1.234568
apply_scale_correction=1
scale_correction=0.987654
draft=5.500000
operation_records=VE
vertical_datum=2
edit_height_units=1
height_unit_scale=0.304800
height_units=FEET
existing_vertical_crs_code=5715
replace_crs=1
new_vertical_crs_code=5861

[TIDE_EXDAT]
Type=1
DataFilePath=<</data/tide.txt>>
Format=<<  hh:mm xxx >>
Delimited=1
Delimiter=<< ^t>>
StartRecord=3
PolylineEndpointsOnly=0
ColonAsDelimiter=1
SHPDBLineNameField=<<NAME>>
SHPDBFSPField=<<FIRST>>
SHPDBLSPField=<<LAST>>
SHPDBSPField=<<POINT>>

[STREAMER_STEERING_SIMULATOR]
SssFilenameMod=steered
SssDirectionSource=1
SssDirection=12.500
SssAngle=-3.250
SssRotate=1
SssStraighten=0
SssParallel=1

[SPLIT_FILES]
SplitProjectFile=/data/b.spf
SplitRecentProjectFiles_Count=2
SplitRecentProjectFiles_0=/data/b.spf
SplitRecentProjectFiles_1=/data/a.spf

[MERGE]
MergeProjectName=merged
SetName=night
Set_Count=0

[INTERSECT]
intersect_rec_type=9
intersect_output_format=1
intersect_include_sps_type=0
intersect_include_reverse=1
intersect_output_file_path=/data/cross.txt

[WINFROG]
header_file_path=/data/header.p190
output_single_file=1
line_name_from_file_name=0
line_name_start=8
line_name_len=9
line_name_from_right=0
num_record_setups=2
record_name_1=Vessel
record_type_1=S
record_name_2=Buoy
record_type_2=T

)";

// The counterpart of FullProject: a key added to the text needs its value here as well, or loading
// and saving both fail to match. Members that an initialiser omits keep their defaults, so a
// changed default can also break the match.
TarvomiProject FullProjectRecord() {
    using Domain::QCType;
    TarvomiProject project;
    project.main = {.Paths = {"/data/p1", "/data/db", "/data/out", "/data/rep"},
                    .SequenceParms = {7, 4, false},
                    .LineNumberParms = {2, 5, true},
                    .LineTypeParms = {6, 2, false},
                    .LineTypeMappings = {{{"T", "Test"}, {"", "None"}}},
                    .NumShotsForNodeSearch = 12,
                    .AllowShortLines = true,
                    .AllowWaypointsAfterHeader = false};
    // The initialiser above sets the first three members of the sequence parameters; these two
    // have keys of their own, Seqtime and Startdate.
    project.main.SequenceParms.fromTime = true;
    project.main.SequenceParms.startDate = "01/02/2024";
    project.GridUnits = "feet";
    // The recipients stay one string with semicolons. The date is midnight of 5 March 2024, which
    // the file holds as 2024-03-05T00:00:00.000Z.
    project.cloudQC = {.apply = true,
                       .localComputer = false,
                       .cloudRootFolder = "/cloud",
                       .projectTitle = "Title",
                       .projectName = "Name",
                       .qcTypes = {.integrity = false,
                                   .offsets = true,
                                   .nodes = false,
                                   .streamerDepths = true,
                                   .receiverInterval = false,
                                   .feather = true,
                                   .comparison = true,
                                   .offsetsAcceptanceTests = false,
                                   .nodesAcceptanceTests = true,
                                   .streamerDepthsAcceptanceTests = false},
                       .sendStatusReport = true,
                       .recipients = "a@velkor.example;b@velkor.example",
                       .lastSentDate = App::DateTime::Encode(2024, 3, 5)};

    Domain::QCParms &qc = project.qc;
    qc.referenceFile = "/data/a.zip > b.p111";
    qc.sortColumn = 1;
    qc.sortReversed = true;
    qc.autoProcessNew = false;
    qc.autoProcessTime = 9;
    // In the format check the member for Qcformatcheckallowhires is not set, so its default has to
    // agree with the 0 in the text. The negative shot increment must keep its sign.
    qc.integrity = {.run = false,
                    .autoReportFile = false,
                    .reportFile = "integrity.txt",
                    .vessels = 2,
                    .streamers = 12,
                    .receiversPerStreamer = 648,
                    .sourceSequenceMode = Domain::SourceSequenceMode::ShortName,
                    .sourceSequence = "1,2,3",
                    .shotIncrement = -3,
                    .formatCheck = {.level = Domain::FormatCheckLevel::Full, .strict = true},
                    .compareHeaders = false,
                    .compareComments = true,
                    .checkGeodesy = false};
    // The waypoint sources are stored as numbers: UserDefined is WpQc=2 here, FirstAndLastRecords
    // is WpQc2=0 for the nodes, and Preplot is WpReplay=1 for the replay.
    qc.offsets = {.run = true,
                  .autoCsvFile = false,
                  .csvFile = "offsets.csv",
                  .azimuthFromShots = true,
                  .waypoints = {.source = Domain::WaypointSource::UserDefined},
                  .acceptanceTests = false,
                  .configName = "pairs"};
    qc.nodes = {.run = false,
                .autoCsvFile = true,
                .csvFile = "nodes.csv",
                .waypoints = {.source = Domain::WaypointSource::FirstAndLastRecords},
                .acceptanceTests = true,
                .configName = "nodes"};
    // This record is spread over two sections: its run flag is QCStreamerDepths in QC, while the
    // rest is in STREAMER_DEPTH. The receiver interval is divided in the same way between QC and
    // RX_ANALYSIS.
    qc.streamerDepths = {.run = true,
                         .autoCsvFile = false,
                         .csvFile = "depths.csv",
                         .nominalDepth = 8.5,
                         .tolerance = 0.75,
                         .spec = 5,
                         .acceptanceTests = true,
                         .useSdp = true,
                         .sdpMode = Domain::SdpMode::Heights,
                         .sdpFile = "depths.sdp"};
    qc.rxInterval = {
        .run = false, .autoCsvFile = false, .csvFile = "rx.csv", .nominalInterval = 6.25, .tolerance = 0.5};
    qc.feather = {.run = true,
                  .autoCsvFile = false,
                  .csvFile = "feather.csv",
                  .waypoints = {.source = static_cast<Domain::WaypointSource>(7)}, // no source, but kept as read
                  .tolerance = 4.125};
    qc.attributes = {.run = false, .shotInterval = 25, .useModulusInterval = false};
    // The flags are stored as a count followed by numbered entries. ReceiverInterval gets none
    // here, which the file shows as PlotFlagsRxInterval_Count=0.
    project.plotFlags[QCType::Offsets] = {true, false};
    project.plotFlags[QCType::Nodes] = {true};
    project.plotFlags[QCType::StreamerDepth] = {false};
    project.plotFlags[QCType::ReceiverDepth] = {false, true};
    project.plotFlags[QCType::Feather] = {true, true};
    project.plotFlags[QCType::Compare] = {false, false};

    project.preplotImport.preplotFilePath = "/data/lines.p190";
    project.preplotImport.shotIncrement = 2;
    project.preplotImport.shotIntervalDistance = 18.75;
    // GENERAL uses the same three key names for other values, 2, 5 and true, so a mix-up of the
    // sections would show.
    project.preplotImport.lineNumberParms = {4, 6, false};
    project.preplotImport.hasOwnLineNumbers = true;
    project.compare = {.defaultFolder1 = "/one",
                       .defaultFolder2 = "/two",
                       .configName = "compared",
                       .csvFile = "compare.csv",
                       .autoCsvFile = false,
                       .parseLineName = true,
                       .lineNameStart = 3,
                       .lineNameLength = 8,
                       .acceptanceTests = false,
                       .includeReceivers = true,
                       .autoProcessNew = false,
                       .autoProcessTime = 11};
    project.taste = {.absoluteCrosslineValues = false,
                     .offsetsTests = true,
                     .nodesTests = false,
                     .streamerDepthTests = true,
                     .comparisonTests = false};
    // Colours have two forms in the file: the depth colours are eight hexadecimal digits,
    // 0x0000FF00 for the first, while the colour of a graphics file is decimal, 255 for Red. The
    // coastline limits are written with three decimals although they are whole degrees here.
    project.replay = {.file1 = "/data/a.zip",
                      .member1 = "a.p190",
                      .file2 = "/data/b.zip",
                      .member2 = "b.p190",
                      .gridEast = 500,
                      .gridNorth = 250,
                      .display = {.vessels = false,
                                  .firingSources = true,
                                  .sources = true,
                                  .cmps = false,
                                  .antennas = true,
                                  .streamers = false,
                                  .receivers = false,
                                  .buoys = true,
                                  .echoSounders = false,
                                  .otherNodes = true,
                                  .errorEllipses = true,
                                  .grid = false,
                                  .labels = true,
                                  .surveyLine = false,
                                  .lineRelative = true},
                      .speedPosition = 900,
                      .plotStreamerDepths = true,
                      .minDepth = 6,
                      .maxDepth = 9,
                      .minDepthColour = 0x00FF00,
                      .maxDepthColour = 0xFF00FF,
                      .plotGraphics = false,
                      .graphicsFiles = {App::GraphicsFileAttributes("block.shp", false, App::Colours::Red)},
                      .plotCoastline = true,
                      .coastlineResolution = Domain::CoastlineResolution::High,
                      .manualCoastlineLimits = false,
                      .coastlineMinLongitude = -3,
                      .coastlineMaxLongitude = 12,
                      .coastlineMinLatitude = 51,
                      .coastlineMaxLatitude = 62,
                      .window = {.top = 10, .left = 20, .height = 300, .width = 500, .state = 2, .visible = false},
                      .waypointSource = Domain::WaypointSource::Preplot};

    project.streamerShape = {.P190Shapefile = "/data/s.zip",
                             .P190ShapefileInZip = "s.p190",
                             .P190Shapespnumbers = true,
                             .P190Shaperxnumbers = false,
                             .P190Shapespinterval = 50,
                             .P190Shaperxinterval = 100};
    // The output records are stored by name and numbered from 0. LineName occurs twice and must
    // stay so, in this order. The tab delimiter is written as ^t.
    project.extract = {
        .default_dir = "/extract",
        .output_file = "$.txt",
        .config_name = "extracted",
        .output_p1 = false,
        .sp_interval = 5,
        .use_modulus_interval = false,
        .RxModify = {.rx_modify_reverse = false,
                     .rx_modify_renumber = true,
                     .rx_modify_renumber_reverse = false,
                     .rx_modify_renumber_start_number = 101,
                     .rx_modify_renumber_increment = 2,
                     .rx_modify_renumber_restart = true},
        .OutputRecords = {Domain::OutputRecord::LineName, Domain::OutputRecord::Depth, Domain::OutputRecord::LineName},
        .negate_depth = true,
        .delimiter = "\t"};
    project.coordConvert = {.Convertdir = "/convert",
                            .OutputFilenameModifier = "utm",
                            .UseGeogCoords = true,
                            .UseIntegerNorthings = false,
                            .IncludeCrsInFilename = false,
                            .AddProcessingComments = true,
                            .CrsFromCode = 32631,
                            .CrsFromDBSource = 0,
                            .CrsToCode = 23031,
                            .CrsToDBSource = 1,
                            .OpCode = 1612,
                            .OpDBSource = 0,
                            .ApplyWGS84Transformation = true,
                            .OpCodeWGS84Input = 1613,
                            .OpWGS84InputDBSource = 1,
                            .OpCodeWGS84Output = 1614,
                            .OpWGS84OutputDBSource = 0,
                            .SourceLinksToOutput = true,
                            .ShowAllTransformations = true,
                            .CrsFromName = "File's grid",
                            .CrsToName = "Block 7",
                            .OpName = "Block 7 to WGS 84",
                            .OpWGS84InputName = "First",
                            .OpWGS84OutputName = "Second"};
    // The stored lines look like a section header and a key themselves. In Set_1=CrsCode=23031 the
    // value has to start after the first equals sign and keep the second.
    project.postplot = {"plotted", {"/maps/client.pdx", {"[CRS]", "CrsCode=23031"}}};

    Domain::TideParms &tide = project.tide;
    tide.output_filename_modifier = "tide";
    tide.apply_tidal_reduction = true;
    tide.tide_operation = Domain::TideOperation::ReplaceTideByCorrection;
    // The file keeps six decimals of this number, so a value with more digits would not come back
    // equal.
    tide.datum_correction = 1.234568;
    tide.apply_scale_correction = true;
    tide.scale_correction = 0.987654;
    tide.draft = 5.5;
    tide.operation_records = "VE";
    tide.vertical_datum = Domain::VerticalReference::SeaLevel;
    tide.edit_height_units = true;
    tide.height_unit_scale = 0.3048;
    tide.height_units = "FEET";
    tide.existing_vertical_crs_code = 5715;
    tide.replace_crs = true;
    tide.new_vertical_crs_code = 5861;
    // Format and Delimiter begin or end with blanks that matter. The file encloses the texts of
    // this section in << and >> to keep them, and writes the tab as ^t within the brackets.
    tide.DataFileParms = {.Type = Domain::ExdatType::Points,
                          .DataFilePath = "/data/tide.txt",
                          .Format = "  hh:mm xxx ",
                          .Delimited = true,
                          .Delimiter = " \t",
                          .StartRecord = 3,
                          .ColonAsDelimiter = true,
                          .PolylineEndpointsOnly = false,
                          .SHPDBLineNameField = "NAME",
                          .SHPDBFSPField = "FIRST",
                          .SHPDBLSPField = "LAST",
                          .SHPDBSPField = "POINT"};

    project.steeringSimulator = {.SssFilenameMod = "steered",
                                 .SssDirectionSource = true,
                                 .SssDirection = 12.5,
                                 .SssAngle = -3.25,
                                 .SssRotate = true,
                                 .SssStraighten = false,
                                 .SssParallel = true};
    project.splitFiles = {"/data/b.spf", {"/data/b.spf", "/data/a.spf"}};
    // A named set without lines: the name must survive a Set_Count of 0. POSTPLOT has the same
    // keys for its own set.
    project.merge = {"merged", {"night", {}}};
    project.intersect = {.intersect_rec_type = 9,
                         .intersect_output_format = 1,
                         .intersect_include_sps_type = false,
                         .intersect_include_reverse = true,
                         .intersect_output_file_path = "/data/cross.txt"};
    // The setups are numbered from 1 in the file, unlike the lists that start at 0, and each type
    // is a single character.
    project.winFrog = {.header_file_path = "/data/header.p190",
                       .output_single_file = true,
                       .line_name_from_file_name = false,
                       .LineNameParms = {8, 9, false},
                       .RecordSetups = {{"Vessel", 'S'}, {"Buoy", 'T'}}};
    return project;
}

// Sets every member that it is shown to another value than before.
class MakeUnusual {
  public:
    // Has the form of call that the Fields methods make for each key, so it can take the place of
    // a real reader or writer. The counter goes up first, and the values derived from it differ
    // from one member to the next.
    template <class T, class... Form> void operator()(std::string_view key, T &member, const Form &...form) {
        ++count_;
        // True for a key with exactly one form argument that is not Decimals. Such a text gets
        // blanks at both ends, for example a blank, a tab and "7= " at count 7. Other texts start
        // with a bracket and hold a non-ASCII letter, a semicolon, a hash and an equals sign, but
        // have no blanks at their ends.
        constexpr bool keepsBlanks = sizeof...(Form) == 1 && !(std::is_same_v<Form, App::Keyed::Decimals> || ...);
        if constexpr (std::is_same_v<T, std::string>) {
            member = keepsBlanks ? " \t" + std::to_string(count_) + "= " : "[x] " + std::string(key) + " \xC3\xA9;#=";
        } else {
            Change(member);
        }
        (static_cast<void>(form), ...);
    }
    // Gives the list three records whatever it held, and sends this object through the fields of
    // each, so the members inside are counted and changed like those outside.
    template <class Record, class... Form> void Records(std::string_view, std::vector<Record> &list, const Form &...) {
        list.resize(3);
        for (Record &record : list) {
            record.Fields(*this);
        }
    }
    // The functions for reading and writing are ignored and the member itself is changed. The
    // counter does not go up, so such a member takes the number of the call before it.
    template <class T, class Read, class Write> void ByHand(T &member, Read, Write) { Change(member); }

    int Count() const { return count_; }

  private:
    // Takes the types without an overload below, such as integers and enumerations. An enumeration
    // gets a number above 1000 that need not name any enumerator, and it has to come back from the
    // file unaltered.
    template <class T> void Change(T &member) { member = static_cast<T>(count_ + 1000); }
    void Change(bool &member) { member = !member; }
    void Change(char &member) { member = static_cast<char>('a' + count_ % 26); }
    // An eighth is exact in binary and has three decimals, so -7.125 at count 7 loses nothing in a
    // field that is written with three.
    void Change(double &member) { member = -count_ - 0.125; }
    void Change(App::DateTime &member) { member = App::DateTime::Encode(2001, 2, 3, 4, 5, 6, count_); }
    void Change(App::WinParms &member) { member = {count_, -5, count_ + 1, 6, 1, false}; }
    // The empty entry in the middle must neither be dropped nor end the list.
    void Change(std::vector<std::string> &member) { member = {"b", "", std::to_string(count_)}; }
    void Change(std::vector<bool> &member) { member = {true, false, count_ % 2 == 0}; }
    void Change(std::vector<App::GraphicsFileAttributes> &member) {
        member = {App::GraphicsFileAttributes("a b.dxf", false, static_cast<App::Colour>(count_))};
    }
    // A parameter set has keys of its own, so it is visited like a section and its members are
    // counted one by one.
    void Change(App::ParameterSet &member) { member.Fields(*this); }
    // Real enumerators are needed here, since output records are stored by name and a number
    // outside the enumeration would have none.
    void Change(std::vector<Domain::OutputRecord> &member) {
        member = {Domain::OutputRecord::ErrorEllipses, Domain::OutputRecord::RecordIdentifier};
    }

    int count_ = 0;
};

// Names the sections that differ, since a project is too much to print.
void ExpectSame(TarvomiProject actual, TarvomiProject expected) {
    // Does not stop at a difference, so the texts below are still compared and show where it lies.
    // A member without a key can be caught here only, because it never reaches the text.
    EXPECT_TRUE(actual == expected);
    std::vector<std::string> texts;
    for (TarvomiProject *project : {&actual, &expected}) {
        // A folder for each round, so both projects are saved as new files and nothing of the
        // first can carry over into the second.
        const TempFolder folder;
        ASSERT_TRUE(TarvomiProjectManager::Save(folder.Path("x.prj"), *project));
        texts.push_back(folder.Read("x.prj"));
    }
    EXPECT_EQ(texts[0], texts[1]);
}

class ProjectFileTest : public testing::Test {
  protected:
    // Uses EXPECT_TRUE because a fatal assertion cannot stand in a function that returns a value.
    // After a failed load the test goes on with whatever the project then holds. Each call
    // replaces the same file.
    TarvomiProject Loaded(std::string_view text) {
        TarvomiProject project;
        EXPECT_TRUE(TarvomiProjectManager::Load(folder.Write("loaded.prj", text), project));
        return project;
    }

    // GoogleTest builds a new fixture for each test, so the tests do not see each other's files.
    TempFolder folder;
};

} // namespace

TEST_F(ProjectFileTest, ReadsAndWritesEachKeyAsFilesHaveIt) {
    ExpectSame(Loaded(FullProject), FullProjectRecord());
    ASSERT_TRUE(TarvomiProjectManager::Save(folder.Path("saved.prj"), FullProjectRecord()));
    // Compares the complete text, so the order of sections and keys, the number of decimals and
    // the blank lines between sections are fixed as well.
    EXPECT_EQ(folder.Read("saved.prj"), FullProject);
}

TEST_F(ProjectFileTest, KeepsWhateverTheMembersHold) {
    TarvomiProject project;
    MakeUnusual change;
    // The visitor is captured by reference, so its counter runs on through all sections instead of
    // starting again in each.
    project.Sections([&](std::string_view, auto &record) { record.Fields(change); });
    // Guards against a hollow success: if the sections showed few or no members, the project would
    // keep its defaults and the round trips below would prove little.
    EXPECT_GT(change.Count(), 230);
    for (int time = 0; time < 2; ++time) { // into a new file, and over an existing one
        ASSERT_TRUE(TarvomiProjectManager::Save(folder.Path("a.prj"), project));
        // Created anew in each round, so a key that was not written cannot be hidden by a value
        // from the round before.
        TarvomiProject loaded;
        ASSERT_TRUE(TarvomiProjectManager::Load(folder.Path("a.prj"), loaded));
        ExpectSame(loaded, project);
    }
}

TEST_F(ProjectFileTest, AnEmptyFileGivesTheDefaults) {
    TarvomiProject expected;
    // Mappings and window come back empty when their keys are absent, which is not what a newly
    // made project holds, so the expected record has to be adjusted.
    expected.main.LineTypeMappings.Clear();
    expected.replay.window = {};
    ExpectSame(Loaded(""), expected);

    // ... also over another project, of which only what has no key stays.
    TarvomiProject project = FullProjectRecord();
    // Each of these lines puts the same value into both projects. These members have no key, so
    // Load must leave them alone while it resets the rest of the full project to what an empty
    // file gives.
    project.main.ProjectName = expected.main.ProjectName = "Survey";
    project.main.LineTypeParms.startDate = expected.main.LineTypeParms.startDate = "x";
    project.qc.nodes.numShotsForNodeSearch = expected.qc.nodes.numShotsForNodeSearch = 99;
    project.tide.InputFormat = expected.tide.InputFormat = 4;
    project.tide.DataFileParms.PointNumbersAllowed = expected.tide.DataFileParms.PointNumbersAllowed = true;
    project.winFrog.LineName = expected.winFrog.LineName = "L1";
    ASSERT_TRUE(TarvomiProjectManager::Load(folder.Write("empty.prj", "\n"), project));
    ExpectSame(project, expected);
}

TEST_F(ProjectFileTest, UnderstandsOddValues) {
    const TarvomiProject project = Loaded("[GENERAL]\n"
                                          "Seqstart=abc\n"
                                          "num_line_type_mappings=2\n"
                                          "line_type_mapping_type0=P\n"
                                          "[REPLAY]\n"
                                          "ReplaycoastlineMinLon=-3.7\n"
                                          "ReplaycoastlineMaxLon=12.9\n"
                                          "Replaynumgraphicsfiles=5\n"
                                          "[STREAMER_DEPTH]\n"
                                          "SdpCngdepth=\n"
                                          "[RX_ANALYSIS]\n"
                                          "RxAnalysisNominal=abc\n"
                                          "[EXTRACT]\n"
                                          "num_output_records=5\n"
                                          "output_record_0=depth\n"
                                          "output_record_2=Depth\n"
                                          "output_record_3=\n"
                                          "output_record_9=Line Name\n"
                                          "[SPLIT_FILES]\n"
                                          "SplitRecentProjectFiles_0=a\n"
                                          "SplitRecentProjectFiles_99=b\n"
                                          "SplitRecentProjectFiles_100=c\n"
                                          "[WINFROG]\n"
                                          "num_record_setups=2\n"
                                          "record_name_1=Vessel\n"
                                          "record_type_1=VX\n");
    // An integer that cannot be read falls back to 3. The decimal numbers below behave
    // differently: an empty text and "abc" both give 0.
    EXPECT_EQ(project.main.SequenceParms.start, 3);
    // The count of 2 decides the length; a name or type without a key becomes an empty text and
    // its entry stays.
    EXPECT_EQ(project.main.LineTypeMappings, (Domain::P1LineTypeMappings{{{"P", ""}, {"", ""}}}));
    // Decimals are cut off towards zero: -3.7 gives -3, where rounding down would give -4, and
    // 12.9 gives 12, where rounding would give 13.
    EXPECT_EQ(project.replay.coastlineMinLongitude, -3);
    EXPECT_EQ(project.replay.coastlineMaxLongitude, 12);
    // A count of 5 alone creates no entries, as no file names follow it.
    EXPECT_TRUE(project.replay.graphicsFiles.empty());
    EXPECT_EQ(project.qc.streamerDepths.nominalDepth, 0);
    EXPECT_EQ(project.qc.rxInterval.nominalInterval, 0);
    // Of the five announced entries only number 2 remains. "depth" fails because case counts, 1
    // and 4 are absent, 3 is empty, and number 9 lies beyond the count.
    EXPECT_EQ(project.extract.OutputRecords, std::vector{Domain::OutputRecord::Depth});
    // Without a count the entries are still found, up to number 99. The gap between 0 and 99
    // leaves no empty entries, and number 100 is ignored.
    EXPECT_EQ(project.splitFiles.SplitRecentProjectFiles, (std::vector<std::string>{"a", "b"}));
    // Only the first character of "VX" is used. The second setup has no keys but is announced by
    // the count, so it stays with an empty name and a blank as its type.
    EXPECT_EQ(project.winFrog.RecordSetups, (std::vector<Domain::WinFrogRecordSetup>{{"Vessel", 'V'}, {"", ' '}}));
}

TEST_F(ProjectFileTest, UnderstandsEachFormOfADelimiter) {
    const struct {
        const char *stored;
        const char *delimiter;
    } cases[] = {{"delimiter=;", ";"}, {"delimiter=^t", "\t"}, {"delimiter=<< >>", " "}, {"delimiter=<<^t >>", "\t "},
                 {"delimiter=", "\t"}, {"delimiter= ", " "},   {"delimiter=\t", "\t"},   {"", ","}};
    // An absent key gives a comma, but a key with nothing after the equals sign gives a tab. A
    // bare blank or tab is taken as it stands, and ^t is a tab with or without brackets, so <<^t
    // >> is a tab and a blank.
    for (const auto &[stored, delimiter] : cases) {
        EXPECT_EQ(Loaded("[EXTRACT]\n" + std::string(stored) + "\n").extract.delimiter, delimiter) << stored;
    }
}
