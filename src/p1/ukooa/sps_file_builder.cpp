/*
 * Lays out the header and data lines of SPS files in two versions, chosen once by is21_. Header
 * records pass through the WriteHeaderRecord override, which ends free texts with a semicolon
 * before the base class aligns them. WriteDataRecord clears the shared line_, picks one of three
 * layouts, lets the Add methods append their fields from left to right, and then fits the line to
 * its full width. The versions split the first 46 columns differently but agree from there on,
 * which is why the coordinates need no version check.
 */
#include "p1/ukooa/sps_file_builder.h"

#include "foundation/math/math_utils.h"
#include "foundation/text/date_time.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>

namespace Domain {

void SPSFileBuilder::WriteGeneralRecords(const UkooaGeneralHeader &general) {
    WriteHeaderRecord("H00", "SPS format version num.", is21_ ? "SPS 2.1" : "SPS001,01.10.90(Shell EP 90-2935)");
    WriteHeaderRecord("H01", "Description of survey area", general.surveyArea);
    WriteHeaderRecord("H02", "Date of survey", general.surveyDate);
    WriteHeaderRecord("H021", "Post-plot date of issue", TapeDate(general));
    WriteHeaderRecord("H022", "Tape/disk identifier", general.tapeVersion);
    if (is21_) {
        WriteHeaderRecord("H023", "Line sequence number", Utils::StrFormat("%5d", general.lineSequenceNumber));
    }
    WriteHeaderRecord("H03", "Client", general.client);
    WriteHeaderRecord("H04", "Geophysical contractor", general.geophysicalContractor);
    WriteHeaderRecord("H05", "Positioning contractor", general.positioningContractor);
    WriteHeaderRecord("H06", "Pos. proc. contractor", general.positioningProcessingContractor);
    WriteHeaderRecord("H07", "Field computer system(s)", general.fieldComputerSystems);
    WriteHeaderRecord("H08", "Coordinate location", general.coordinatePosition);
    const std::string &offset = general.offsetFromCoordinateLocation;
    WriteHeaderRecord("H09", "Offset from coord. location", offset.empty() ? "None" : offset);
    WriteHeaderRecord("H10", "Clock time w.r.t. GMT", general.clockTime);
    WriteHeaderRecord("H11", "Spare", "");
}

void SPSFileBuilder::WriteGeodetics(const UkooaGeodeticsStrings &geodetics) {
    WriteHeaderRecord("H12", "Geodetic datum, spheroid", geodetics.SurveyDatumText);
    WriteHeaderRecord("H13", "Spare", "");
    WriteHeaderRecord("H14", "Geodetic datum parameters", geodetics.SurveyShiftTextSPS);
    WriteHeaderRecord("H15", "Spare", "");
    WriteHeaderRecord("H16", "Spare", "");
    WriteHeaderRecord("H17", "Vertical datum description", geodetics.VerticalDatumText);
    // WriteComment bypasses WriteHeaderRecord, so the semicolon has to be added here.
    for (const std::string &comment : geodetics.Comments) {
        WriteComment(comment + ";");
    }
    WriteHeaderRecord("H18", "Projection type", geodetics.ProjectionTypeText);
    // A zone text of exactly "N/A" stands for no zone and leaves the record out; an empty text
    // would still write it.
    if (geodetics.ProjectionZoneText != "N/A") {
        WriteHeaderRecord("H19", "Projection zone", geodetics.ProjectionZoneText);
    }
    WriteHeaderRecord("H20", "Description of grid units", geodetics.GridUnitName);
    WriteHeaderRecord("H201", "Factor to metre", geodetics.GridUnitFactorText);
    if (!geodetics.StandardParallelsTextSPS.empty()) {
        WriteHeaderRecord("H210", "Lat of standard parallel(s)", geodetics.StandardParallelsTextSPS);
    }
    if (!geodetics.CentralMeridianTextSPS.empty()) {
        WriteHeaderRecord("H220", "Long. of central meridian", geodetics.CentralMeridianTextSPS);
    }
    WriteHeaderRecord("H231", "Grid origin (lat, lon)", geodetics.GridOriginLatLonTextSPS);
    WriteHeaderRecord("H232", "Grid coord. at origin (E, N)", geodetics.GridOriginENText);
    if (!geodetics.ScaleFactorText.empty()) {
        WriteHeaderRecord("H241", "Scale factor", geodetics.ScaleFactorText);
        WriteHeaderRecord("H242", "Lat., long. scale factor", geodetics.GridOriginLatLonTextSPS);
    }
    if (!geodetics.InitialLineBearingTextSPS.empty()) {
        WriteHeaderRecord("H257", "Circular bearing of H256", geodetics.InitialLineBearingTextSPS);
        WriteHeaderRecord("H259", "Angle from skew", geodetics.SkewAngleTextSPS);
    }
    WriteComments(geodetics.TransformationNotes);
}

// The base class's detail and labelled comment records come through here too, as the method is
// virtual. Trailing blanks go first so that the semicolon follows the text directly; an empty free
// text becomes ";" alone. Ids outside the lists, such as H12 or H201, get none.
void SPSFileBuilder::WriteHeaderRecord(std::string_view id, std::string_view label, std::string_view value) {
    // Free texts end with ";".
    constexpr std::string_view FreeTexts =
        "H00 H01 H02 H021 H022 H03 H04 H05 H06 H07 H08 H09 H10 H11 H13 H15 H16 H17 H18 H19 H31";
    constexpr std::string_view FreeTextGroups = "H4 H6 H7";
    // The first two characters decide for whole groups: H400 is found as H4.
    const bool isFreeText = Utils::ContainsText(FreeTexts, id) || Utils::ContainsText(FreeTextGroups, id.substr(0, 2));
    UkooaFileBuilder::WriteHeaderRecord(id, label, std::string(Utils::TrimRight(value)) + (isFreeText ? ";" : ""));
}

// PositionsOnly comes before the record's own kind, so with it even a time record is written as a
// position. The line goes to WriteRawLine because WriteLine would cut the 87 and 107 column forms
// to 80.
void SPSFileBuilder::WriteDataRecord(const UkooaDataRecord &record) {
    line_.Clear();
    if (parms_.PositionsOnly) {
        AddPositionRecord(record);
    } else if (parms_.SPSTimeRecord && record.isTimeRecord) {
        AddTimeRecord(record);
    } else {
        AddPointRecord(record);
    }
    line_.Fit(parms_.SPSExtendedRecord ? 107 : parms_.HighResolutionTime && !parms_.SPSTimeRecord ? 87 : 80);
    WriteRawLine(line_.Text());
}

// The point index is always 1 here. Up to the optional datum the line has 34 columns in 2.1 and 36
// in 1.0; Fit(46) evens this out, with or without a datum, so that the easting starts at column 47
// as in a point record.
void SPSFileBuilder::AddPositionRecord(const UkooaDataRecord &record) {
    line_.Add(record.recordCode);
    line_.AddLeft(record.lineName, is21_ ? 10 : 16);
    AddPoint(record, 1);
    line_.AddBlanks(8);
    if (record.hasSeismicDatum) {
        AddInteger(record.seismicDatum, 4);
    }
    line_.Fit(46);
    AddCoordinates(record);
}

void SPSFileBuilder::AddTimeRecord(const UkooaDataRecord &record) {
    const UkooaRecordTime &time = record.time;
    int month = 0;
    int day = 0;
    // The year matters for the date: day 61 is 2 March in 2023 but 1 March in 2024.
    Utils::DayOfYearToMonthDay(time.year, time.dayOfYear, month, day);
    line_.Add('C');
    line_.AddLeft(parms_.TimeRecordName, 7);
    AddNumber(record.pointNumber, 10, 2);
    line_.AddBlanks(16);
    AddInteger(time.year, 4, '0');
    for (const int part : {month, day, time.hour, time.minute}) {
        AddInteger(part, 2, '0');
    }
    AddSeconds(time.seconds);
}

// Both versions reach column 46 before the coordinates. 2.1 has 10 columns for the line name, 15
// for the point and 6 for the water depth; 1.0 has 16, 11 and 4. Change one width and another must
// make up for it. Coordinates, elevation and a time in whole seconds then end at column 80.
void SPSFileBuilder::AddPointRecord(const UkooaDataRecord &record) {
    line_.Add(record.recordCode);
    if (is21_) {
        line_.AddRight(record.lineName, 10);
    } else {
        line_.AddLeft(record.lineName, 16);
    }
    AddPoint(record, record.pointIndex);
    line_.AddBlanks(4); // static correction
    AddDepth(record.pointDepth, 4, "");
    AddInteger(record.seismicDatum, 4);
    line_.AddBlanks(2); // uphole time
    AddDepth(record.waterDepth, is21_ ? 6 : 4, "");
    AddCoordinates(record);
    AddNumber(record.elevation, 6, 1);
    AddRecordTime(record.time);
    if (parms_.SPSExtendedRecord) {
        AddExtension(record);
    }
}

/// Number, index and code.
void SPSFileBuilder::AddPoint(const UkooaDataRecord &record, int pointIndex) {
    if (is21_) {
        AddNumber(record.pointNumber, 10, 2);
        line_.AddBlanks(2);
    } else {
        AddNumber(record.pointNumber, 8, 0);
    }
    AddInteger(pointIndex, 1);
    line_.AddLeft(record.pointCode, 2);
}

// The northing has a column more than the easting, so 10000000.0 fits with its decimal and needs
// no reduction.
void SPSFileBuilder::AddCoordinates(const UkooaDataRecord &record) {
    const int decimals = parms_.SPSIntegerCoordinates ? 0 : 1;
    AddNumber(record.easting, 9, decimals);
    AddNumber(record.northing, 10, decimals);
}

// Follows a time in whole seconds, since AddRecordTime leaves out the fraction when
// SPSExtendedRecord is set; the fraction goes here as microseconds, 12.25 seconds giving 250000.
void SPSFileBuilder::AddExtension(const UkooaDataRecord &record) {
    const double seconds = record.time.seconds;
    const double microseconds = Utils::RoundHalfUp((seconds - std::floor(seconds)) * 1000000);
    line_.Add(record.extensionQuality);
    // A fraction of 0.9999997 rounds to 1000000, which has 7 digits. The whole seconds are already
    // in the line and can't take a carry, so it is held at 999999.
    line_.AddNumber(std::min(microseconds, 999999.0), 6, 0, '0');
    AddInteger(record.extensionNumbers[0], 5);
    AddInteger(record.extensionNumbers[1], 3, '0');
    AddInteger(record.extensionNumbers[2], 2, '0');
    for (const int status : record.extensionStatus) {
        // A status other than 0, 1 or 2 becomes a blank, which keeps the later ones in their
        // columns.
        line_.Add(status >= 0 && status <= 2 ? static_cast<char>('0' + status) : ' ');
    }
    if (record.extensionOptional != UkooaDataRecord::NoExtension) {
        AddInteger(record.extensionOptional, 5);
    }
}

} // namespace Domain
