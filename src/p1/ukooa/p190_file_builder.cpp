/*
 * Lays out the header, data and receiver lines of a P1/90 file. Header methods pass ready-made
 * texts to the base class, which pads or cuts each record to 80 columns. Data methods share the
 * buffer line_: each clears it, appends fields from left to right and hands it to WriteRawLine, so
 * a change to one field's width shifts all that follow. Coordinates pass through P190GridFormat,
 * and NorthingReduced remembers whether it took ten million off a northing.
 */
#include "p1/ukooa/p190_file_builder.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>

namespace Domain {

namespace {

/// The least northing that 9 columns can't hold with its decimal, once it is rounded.
constexpr double LargeNorthing = App::TenMillion - 0.1;

// The result is a view of one of the two arguments, so it must not be kept longer than they live.
std::string_view TextOr(const std::string &text, std::string_view otherwise) {
    return text.empty() ? otherwise : std::string_view(text);
}

} // namespace

// An empty tape date label, tape version or line prefix gets a default, and an empty tape date the
// current time. An empty client or survey area still gives a record, with its label alone.
void P190FileBuilder::WriteGeneralRecords(const UkooaGeneralHeader &general) {
    WriteHeaderRecord("H0100", "SURVEY AREA", general.surveyArea);
    WriteHeaderRecord("H0101", "SURVEY DETAILS", general.surveyDetails);
    WriteVessels(general.vessels);
    WriteHeaderRecord("H0200", "SURVEY DATE", general.surveyDate);
    WriteHeaderRecord("H0201", TextOr(general.tapeDateLabel, "TAPE DATE"), TapeDate(general));
    WriteHeaderRecord("H0202", "TAPE VERSION", TextOr(general.tapeVersion, "UK00A P1/90"));
    WriteHeaderRecord("H0203", "LINE PREFIX", TextOr(general.linePrefix, "N/A"));
    WriteHeaderRecord("H0300", "CLIENT", general.client);
    WriteHeaderRecord("H0400", "GEOPHYSICAL CONTRACTOR", general.geophysicalContractor);
    WriteHeaderRecord("H0500", "POSITIONING CONTRACTOR", general.positioningContractor);
    WriteHeaderRecord("H0600", "POSITIONING PROCESSING", general.positioningProcessingContractor);
    WriteHeaderRecord("H0700", "POSITIONING SYSTEM", general.positioningSystem);
    WriteHeaderRecord("H0800", "COORDINATE POSITION", general.coordinatePosition);
    int number = 0;
    for (const UkooaNodeDescription &node : general.nodeDescriptions) {
        WriteHeaderRecord(Utils::StrFormat("H09%02d", number++), node.name,
                          Utils::StrFormat("%4d%4d%8.2f%8.2f", node.nodeId, node.kind, node.offset1, node.offset2));
    }
    WriteHeaderRecord("H1000", "CLOCK TIME", general.clockTime);
    WriteHeaderRecord("H1100", "RECEIVER GROUPS PER SHOT", Utils::StrFormat("%4d", general.receiverGroupsPerShot));
}

void P190FileBuilder::WriteVessels(const std::vector<UkooaVesselDetails> &vessels) {
    const struct {
        std::string_view id;
        std::string_view label;
        std::vector<UkooaDetailsEntry> UkooaVesselDetails::*entries;
    } kinds[] = {
        {"H0103", "SOURCE DETAILS", &UkooaVesselDetails::sources},
        {"H0104", "STREAMER DETAILS", &UkooaVesselDetails::streamers},
        {"H0105", "OTHER DETAILS", &UkooaVesselDetails::others},
    };
    for (const UkooaVesselDetails &vessel : vessels) {
        WriteDetailsRecord("H0102", "VESSEL DETAILS", vessel.vessel);
        for (const auto &kind : kinds) {
            for (const UkooaDetailsEntry &entry : vessel.*kind.entries) {
                WriteDetailsRecord(kind.id, kind.label, entry);
            }
        }
        if (!vessel.comment.empty()) {
            WriteComment(vessel.comment);
        }
    }
    // A kind that no vessel has still gets one record, with N/A. If one vessel has only sources
    // and another only streamers, just H0105 is added here; without vessels all_of is true for the
    // empty range and all three are.
    for (const auto &kind : kinds) {
        if (std::all_of(vessels.begin(), vessels.end(),
                        [&](const UkooaVesselDetails &vessel) { return (vessel.*kind.entries).empty(); })) {
            WriteHeaderRecord(kind.id, kind.label, "N/A");
        }
    }
}

void P190FileBuilder::WriteGeodetics(const UkooaGeodeticsStrings &geodetics) {
    WriteHeaderRecord("H1400", "GEODETIC DATUM AS SURVEYED", geodetics.SurveyDatumText);
    WriteHeaderRecord("H1401", "DATUM SHIFT SURVEY TO WGS84", geodetics.SurveyShiftText);
    WriteHeaderRecord("H1500", "GEODETIC DATUM AS PLOTTED", geodetics.PlotDatumText);
    WriteHeaderRecord("H1501", "DATUM SHIFT PLOT TO WGS84", geodetics.PlotShiftText);
    WriteHeaderRecord("H1510", "TOWNSHIP SYSTEM", "N/A");
    WriteHeaderRecord("H1600", "DATUM SHIFT SURVEY TO PLOT", geodetics.SurveyToPlotShiftText);
    WriteHeaderRecord("H1700", "VERTICAL DATUM", geodetics.VerticalDatumText);
    WriteComments(geodetics.Comments);
    WriteHeaderRecord("H1800", "PROJECTION TYPE", geodetics.ProjectionTypeText);
    WriteHeaderRecord("H1810", "TOWNSHIP RELATIVE COORDS", "N/A");
    WriteHeaderRecord("H1900", "PROJECTION ZONE", geodetics.ProjectionZoneText);
    WriteHeaderRecord("H1910", "TOWNSHIP PRINCIPLE MERIDIAN", "N/A");
    WriteHeaderRecord("H2000", "GRID UNITS", geodetics.GridUnitsText);
    WriteHeaderRecord("H2001", "HEIGHT UNITS", geodetics.HeightUnitsText);
    WriteHeaderRecord("H2002", "ANGULAR UNITS", "1Degrees");
    if (!geodetics.StandardParallelsText.empty()) {
        WriteHeaderRecord("H2100", "LATITUDE STANDARD PARALLELS", geodetics.StandardParallelsText);
    }
    if (!geodetics.CentralMeridianText.empty()) {
        WriteHeaderRecord("H2200", "LONGITUDE OF CM", geodetics.CentralMeridianText);
    }
    WriteHeaderRecord("H2301", "GRID ORIGIN (LAT, LON)", geodetics.GridOriginLatLonText);
    WriteHeaderRecord("H2302", "GRID ORIGIN (E, N)", geodetics.GridOriginENText);
    // The scale origin repeats the grid origin, so it is written only along with a scale factor.
    if (!geodetics.ScaleFactorText.empty()) {
        WriteHeaderRecord("H2401", "SCALE FACTOR", geodetics.ScaleFactorText);
        WriteHeaderRecord("H2402", "SCALE ORIGIN (LAT, LON)", geodetics.GridOriginLatLonText);
    }
    if (!geodetics.InitialLineBearingText.empty()) {
        WriteHeaderRecord("H2507", "BEARING OF INITIAL LINE", geodetics.InitialLineBearingText);
        WriteHeaderRecord("H2509", "ANGLE SKEW TO RECTIFIED", geodetics.SkewAngleText);
    }
    WriteComments(geodetics.TransformationNotes);
}

// With one column each for the code and the three ids, the point number ends at column 25, the
// position at 64 and the water depth, if written, at 70. A time of 9 columns then ends at 79, one
// with microseconds (16 columns) at 86.
void P190FileBuilder::WriteDataRecord(const UkooaDataRecord &record) {
    line_.Clear();
    line_.Add(record.recordCode);
    line_.AddLeft(record.lineName, 12);
    // A spare text of more than 3 characters is replaced by blanks, not cut.
    line_.AddRight(record.spareText.size() > 3 ? std::string_view() : std::string_view(record.spareText), 3);
    line_.Add(record.vesselId);
    line_.Add(record.sourceId);
    line_.Add(record.otherId);
    AddNumber(record.pointNumber, 6, 0);
    AddPosition(record.latitude, record.longitude, record.easting, record.northing);
    if (parms_.WriteWaterDepth) {
        AddDepth(record.waterDepth, 6, "999999");
    }
    // Time, long value and short value share the same place: the time wins when the parameters ask
    // for it, then the long value.
    if (parms_.WriteTime) {
        AddRecordTime(record.time);
    } else if (record.hasLongValue) {
        AddNumber(record.longValue, 16, 3);
    } else if (record.hasShortValue) {
        AddNumber(record.shortValue, 6, 1);
    }
    line_.Fit(parms_.HighResolutionTime && !parms_.SPSTimeRecord ? 86 : 80);
    WriteRawLine(line_.Text());
}

// Puts a position between two pieces of ready text. A prefix under 25 columns is padded so that
// the latitude starts at column 26, as in WriteDataRecord; a longer one isn't cut and pushes the
// position to the right.
void P190FileBuilder::WritePartialDataRecord(const UkooaDataRecordPartial &record) {
    constexpr std::size_t PositionColumn = 25;
    line_.Clear();
    line_.Add(record.prefix);
    if (record.prefix.size() < PositionColumn) {
        line_.Fit(PositionColumn);
    }
    AddPosition(record.latitude, record.longitude, record.easting, record.northing);
    line_.Add(record.suffix);
    WriteRawLine(line_.Text());
}

// A line holds up to three receivers of one streamer, so 5 receivers give a line of 3 and one of
// 2. Three times 26 columns after the R end at 79; Fit pads shorter lines to that, which keeps the
// streamer in column 80.
void P190FileBuilder::WriteShotReceivers(const UkooaRxRecordsForShot &receivers) {
    constexpr std::size_t PerLine = 3;
    for (const auto &[streamer, records] : receivers) {
        const char streamerId = Utils::DigitToChar(streamer);
        for (std::size_t first = 0; first < records.size(); first += PerLine) {
            line_.Clear();
            line_.Add('R');
            for (std::size_t i = first; i < std::min(first + PerLine, records.size()); ++i) {
                AddReceiver(records[i]);
            }
            line_.Fit(79);
            line_.Add(streamerId);
            WriteRawLine(line_.Text());
        }
    }
}

void P190FileBuilder::AddReceiver(const UkooaRxRecord &receiver) {
    AddInteger(receiver.receiverNumber, 4);
    AddCoordinates(receiver.easting, receiver.northing, 0);
    if (receiver.depth == App::NullValue) {
        line_.AddBlanks(4);
    } else {
        // Four columns hold 99.9 but not 100.0, so beyond 99.9 the decimal goes: 123.4 becomes
        // 123.
        AddNumber(receiver.depth, 4, receiver.depth > 99.9 ? 0 : 1);
    }
}

void P190FileBuilder::AddPosition(double latitude, double longitude, double easting, double northing) {
    AddAngle(latitude, Utils::AngleKind::Latitude);
    AddAngle(longitude, Utils::AngleKind::Longitude);
    AddCoordinates(easting, northing, 1);
}

void P190FileBuilder::AddAngle(double radians, Utils::AngleKind kind) {
    if (!AddP190Angle(line_, radians, kind)) {
        ReportNoRoom(radians * App::RadToDeg);
    }
}

// The reduction must be noted here because the written number no longer shows it. Once true,
// NorthingReduced stays true through later calls.
void P190FileBuilder::AddCoordinates(double easting, double northing, int largeEastingDecimals) {
    const P190GridFormat format(northing, parms_.NorthingMode, largeEastingDecimals);
    NorthingReduced = NorthingReduced || format.reduction != 0;
    AddNumber(easting, 9, format.eastingDecimals);
    AddNumber(northing - format.reduction, 9, format.northingDecimals);
}

// A null angle becomes blanks and counts as a success. The blanks are as wide as the angle, 10
// columns for a latitude and 11 for a longitude, so the fields after it stay in place.
bool AddP190Angle(Utils::ColumnLine &line, double radians, Utils::AngleKind kind) {
    const int degreeWidth = kind == Utils::AngleKind::Latitude ? 2 : 3;
    if (radians == App::NullValue) {
        line.AddBlanks(degreeWidth + 8);
        return true;
    }
    Utils::DMS angle = Utils::RadiansToDMS(radians, kind);
    // Seconds get 2 decimals, so 59.996 would be printed as 60.00; the carry moves it into the
    // minutes first.
    Utils::CarryDMS(angle, 2);
    const bool hasRoom = line.AddInteger(angle.degrees, degreeWidth, '0');
    line.AddInteger(angle.minutes, 2, '0');
    line.AddNumber(angle.seconds, 5, 2, '0');
    line.Add(angle.letter);
    return hasRoom;
}

// Take a northing of 10,234,567.8: mode 0 writes it as 234567.8, reduced by ten million; mode 1
// writes 10234568 and gives the easting largeEastingDecimals, 1 in data records and 0 for
// receivers. Smaller northings keep one decimal in both modes. Any other mode drops the decimals
// of both numbers and never reduces.
P190GridFormat::P190GridFormat(double northing, int northingMode, int largeEastingDecimals) {
    if (northingMode != 0 && northingMode != 1) {
        eastingDecimals = 0;
        northingDecimals = 0;
    } else if (northing >= LargeNorthing && northingMode == 0) {
        reduction = App::TenMillion;
    } else if (northing >= LargeNorthing) {
        eastingDecimals = largeEastingDecimals;
        northingDecimals = 0;
    }
}

} // namespace Domain
