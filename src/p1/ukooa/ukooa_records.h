#pragma once

#include "foundation/app_constants.h"

#include <map>
#include <string>
#include <vector>

/// What tools hand to a writer of P1/90, SPS or P6/98 files. Each writer takes the fields that its format has.
/// `App::NullValue` leaves the columns of a number blank.
namespace Domain {

/// Name and five codes of a vessel, source, streamer or other item.
struct UkooaDetailsEntry {
    std::string name;
    std::string code1;
    std::string code2;
    std::string code3;
    std::string code4;
    std::string code5;
};

struct UkooaVesselDetails {
    UkooaDetailsEntry vessel;
    std::vector<UkooaDetailsEntry> sources;
    std::vector<UkooaDetailsEntry> streamers;
    std::vector<UkooaDetailsEntry> others;
    std::string comment;
};

/// One node offset line.
struct UkooaNodeDescription {
    std::string name;
    int nodeId = 0;
    int kind = 0;
    double offset1 = 0;
    double offset2 = 0;
};

struct UkooaGeneralHeader {
    std::string surveyName;        ///< P6/98
    std::string binGridDescriptor; ///< P6/98
    std::string surveyArea;
    std::string surveyDetails;
    std::string surveyDate;
    std::string tapeDate;       ///< empty: now
    std::string tapeDateLabel;  ///< empty: "TAPE DATE"
    std::string tapeVersion;    ///< empty: "UK00A P1/90"
    std::string linePrefix;     ///< empty: "N/A"
    int lineSequenceNumber = 0; ///< SPS 2.1
    std::string client;
    std::string geophysicalContractor;
    std::string positioningContractor;
    std::string positioningProcessingContractor;
    std::string positioningSystem;
    std::string coordinatePosition;
    std::string offsetFromCoordinateLocation; ///< SPS
    std::string clockTime;
    std::string fieldComputerSystems; ///< SPS
    int receiverGroupsPerShot = 0;
    std::vector<UkooaVesselDetails> vessels;
    std::vector<UkooaNodeDescription> nodeDescriptions;
};

struct UkooaRecordTime {
    int year = 0;
    int dayOfYear = 0;
    int hour = 0;
    int minute = 0;
    int second = 0;
    double seconds = 0; ///< with fraction
};

/// One positioned object at one shot.
struct UkooaDataRecord {
    char recordCode = ' ';
    std::string lineName;
    std::string spareText = "   ";
    char vesselId = ' ';
    char sourceId = ' ';
    char otherId = ' ';
    double pointNumber = 0;
    double latitude = 0; ///< radians
    double longitude = 0;
    double easting = 0;
    double northing = 0;
    double waterDepth = 0;
    double pointDepth = 0;
    double elevation = 0;
    UkooaRecordTime time;
    bool hasLongValue = false;
    double longValue = 0;
    bool hasShortValue = false;
    double shortValue = 0;
    int pointIndex = 1;
    std::string pointCode = "  ";
    bool hasSeismicDatum = false;
    int seismicDatum = 0;
    bool isTimeRecord = false;
    char extensionQuality = ' ';
    int extensionNumbers[3] = {};
    int extensionStatus[5] = {};
    int extensionOptional = 0;
    static constexpr int NoExtension = -999999999; ///< `extensionOptional` is absent
};

/// New coordinates for a line whose other columns stay.
struct UkooaDataRecordPartial {
    std::string prefix;
    std::string suffix;
    double latitude = 0;
    double longitude = 0;
    double easting = 0;
    double northing = 0;
};

struct UkooaRxRecord {
    int receiverNumber = 0;
    double easting = 0;
    double northing = 0;
    double depth = 0; ///< App::NullValue leaves it blank
};
/// The receivers of one shot by streamer number.
using UkooaRxRecordsForShot = std::map<int, std::vector<UkooaRxRecord>>;

struct UkooaFRecord {
    std::string lineName;
    int pointNumber = 0;
    std::string text;
    double value = App::NullValue;
    UkooaRecordTime time;
};

} // namespace Domain
