/*
 * Checks that the definitions of a header are complete and agree with each other: required
 * records, counts stated in summaries, towed objects, geographic extents, and units with their
 * sources. The checks read the decoded headers and add to the findings, and none needs the result
 * of another. Where records are counted by CountRecords, those of the second header count too,
 * while checks that go through records one by one look at the first header only.
 */
#include "foundation/text/string_utils.h"
#include "px11/entities/entities_hc.h"
#include "px11/entities/entities_p1_definitions.h"
#include "px11/entities/entities_p6.h"
#include "px11/integrity/px11_integrity_checker.h"
#include "px11/integrity/uom_catalogue.h"

#include <cmath>
#include <set>

namespace Domain {

namespace {

using namespace Px11;

// A blank count means zero, so a summary may leave a field blank when there are no such records,
// but not when there are some.
int CountOfField(int stated) { return stated == NullInteger ? 0 : stated; }

} // namespace

// A record may stand in either header, so a definition found only in the second one still counts
// as present.
template <class Record> int Px11IntegrityChecker::CountRecords() const {
    return static_cast<int>(header_.All<Record>().size() + secondHeader_.All<Record>().size());
}

// Reports a record type that neither header has. With no record to point at, the finding gets an
// empty one of that type.
template <class Record> void Px11IntegrityChecker::CheckMandatoryRecord() {
    if (CountRecords<Record>() == 0) {
        findings_.AddMissingRecord(Record::type, "", Record());
    }
}

// Picks the record types to require from the file type and the format revision. A new rule is a
// row in the table: when it applies, and the check to call.
void Px11IntegrityChecker::CheckMandatoryRecords() {
    using Checker = Px11IntegrityChecker;
    const bool isP1 = fileType_ == 1;
    const bool isP6 = fileType_ == 6;
    const bool isSurvey = isP1 || fileType_ == 2;
    // With a file type other than 1, 2 or 6 all of these are false, and no record is required.
    const bool isAny = isSurvey || isP6;
    // The identification record has two forms, and the revision decides which one is required; the
    // other form doesn't satisfy the rule.
    const bool isVersion2 = IsPx11Version2(revision_);
    const std::pair<bool, void (Checker::*)()> rules[] = {
        {isAny && isVersion2, &Checker::CheckMandatoryRecord<HC_FileIdentificationRecordv2>},
        {isAny && !isVersion2, &Checker::CheckMandatoryRecord<HC_FileIdentificationRecord>},
        {isAny, &Checker::CheckMandatoryRecord<HC_ProjectName>},
        {isSurvey, &Checker::CheckMandatoryRecord<HC_SurveyDescription>},
        {isAny, &Checker::CheckMandatoryRecord<HC_GeographicExtent>},
        {isAny, &Checker::CheckMandatoryRecord<HC_Client>},
        {isSurvey, &Checker::CheckMandatoryRecord<HC_GeophysicalContractor>},
        {isSurvey, &Checker::CheckMandatoryRecord<HC_PositioningContractor>},
        {isSurvey, &Checker::CheckMandatoryRecord<HC_PositionProcessingContractor>},
        {isAny, &Checker::CheckMandatoryRecord<HC_ReferenceSystemsSummaryInformation>},
        {isAny, &Checker::CheckMandatoryRecord<HC_UnitsofMeasureDefinition>},
        {isAny, &Checker::CheckMandatoryRecord<HC_ExampleUnitConversion>},
        {isAny, &Checker::CheckMandatoryRecord<HC_CoordinateReferenceSystemImplicitIdentification>},
        {isAny, &Checker::CheckMandatoryRecord<HC_CoordinateReferenceSystemDetails_ExplicitDefinition>},
        {isAny, &Checker::CheckMandatoryRecord<HC_CoordinateSystemDetails>},
        {isAny, &Checker::CheckMandatoryRecord<HC_CoordinateAxisDetails>},
        {isAny, &Checker::CheckMandatoryRecord<HC_ExamplePointConversion>},
        {isSurvey, &Checker::CheckMandatoryRecord<HC_GeneralSurveyConfigurationInformation>},
        {isP1, &Checker::CheckMandatoryRecord<P1_FileContentsDescription>},
        {isP1, &Checker::CheckMandatoryRecord<P1_FileProcessingDetails>},
        {isP6, &Checker::CheckMandatoryRecord<P6_FileContentsDescription>},
        {isP6, &Checker::CheckMandatoryRecord<P6_FileProcessingDetails>},
        {isP6, &Checker::CheckBinGridAttributeCounts},
    };
    // The rows run in table order, which is also the order in which missing records are added to
    // the findings.
    for (const auto &[applies, check] : rules) {
        if (applies) {
            (this->*check)();
        }
    }
}

void Px11IntegrityChecker::CheckBinGridAttributeCounts() {
    constexpr int EngineeringType = 6;
    // A set, so that an attribute given twice for the same CRS counts once: the numbers 1, 2, 3
    // and 3 make three attributes, not four.
    std::map<int, std::set<int>> attributes; // by CRS
    for (const auto &attribute : header_.All<P6_BinGridAttributes>()) {
        attributes[attribute.CRSNumber].insert(attribute.UniqueAttributeNumber);
    }
    for (const auto &crs : header_.All<HC_CoordinateReferenceSystemDetails_ExplicitDefinition>()) {
        // A CRS without attributes gets an empty set here, so it is reported with 0 found and not
        // passed over.
        const std::size_t found = attributes[crs.CRSNumber].size();
        // Only the number of different attributes is tested, not which ones they are. The finding
        // points at the CRS definition, as the missing attribute has no record.
        if (crs.CRSTypeCode == EngineeringType && found < 6) {
            findings_.AddMissingRecord(RecordType::H6_3_0_0, " (expected 6, found " + std::to_string(found) + ")", crs);
        }
    }
}

void Px11IntegrityChecker::CheckGeographicExtent() {
    for (const auto &extent : header_.All<HC_GeographicExtent>()) {
        const double west = extent.WesternmostLongitude;
        const double east = extent.EasternmostLongitude;
        const double south = extent.SouthernmostLatitude;
        const double north = extent.NorthernmostLatitude;
        // 180 degrees east are 180 degrees west.
        const bool crossesDateLine = (east < -160 && west > 160) || west == 180 || east == -180;
        // East may be less than west only across the date line, where both edges lie within 20
        // degrees of it or one is on it. West 170 and east -170 pass, while west 20 and east 10
        // are an error.
        const std::pair<bool, const char *> rules[] = {
            {std::abs(east) > 180, "Easternmost Longitude should be within +/- 180"},
            {std::abs(west) > 180, "Westernmost Longitude should be within +/- 180"},
            {east < west && !crossesDateLine, "Easternmost Longitude should be greater than Westernmost Longitude"},
            {std::abs(south) > 90, "Southernmost Latitude should be within +/- 90"},
            {std::abs(north) > 90, "Northernmost Latitude should be within +/- 90"},
            {north < south, "Northernmost Longitude should be greater than Southernmost Longitude"},
        };
        // The rules are independent, so one extent can break several: west 200 and east 190 are
        // both out of range and also in the wrong order, which makes three findings.
        for (const auto &[isBroken, message] : rules) {
            if (isBroken) {
                findings_.AddError(message, extent);
            }
        }
    }
}

void Px11IntegrityChecker::CheckDuplicateUOMCodes() {
    const auto &units = header_.All<HC_UnitsofMeasureDefinition>();
    for (auto unit = units.begin(); unit != units.end(); ++unit) {
        // Compares a unit with those behind it only, so it never meets itself and the finding goes
        // to the later definition. Units without a positive EPSG code are left out, as they would
        // otherwise all match each other.
        for (auto later = unit + 1; unit->EPSGUnitCode > 0 && later != units.end(); ++later) {
            // The same unit may be defined again for another data type reference; only both
            // together make a duplicate.
            if (later->EPSGUnitCode == unit->EPSGUnitCode && later->DataTypeReference == unit->DataTypeReference) {
                findings_.AddError("UOM with EPSG code " + std::to_string(unit->EPSGUnitCode) + " already defined",
                                   *later);
            }
        }
    }
}

void Px11IntegrityChecker::CheckExampleTimeConversionsRequired() {
    // Both headers count together, so one time reference system in each already calls for example
    // conversions, and examples in either header will do.
    if (CountRecords<HC_TimeReferenceSystem>() >= 2 && CountRecords<HC_ExampleTimeConversions>() == 0) {
        // The finding needs a record to point at. If the first header has no time reference
        // system, the two or more that were counted are in the second, so its list can't be empty.
        const auto &own = header_.All<HC_TimeReferenceSystem>();
        findings_.AddMissingRecord(RecordType::HC_1_2_1,
                                   " (required if more than one TRS defined in \"HC,1,2,0: Time Reference System\")",
                                   own.empty() ? secondHeader_.All<HC_TimeReferenceSystem>().front() : own.front());
    }
}

// Compares the counts stated in the two summary records with the records really found in both
// headers.
void Px11IntegrityChecker::CheckSummaryCounts() {
    struct Count {
        const char *fieldName;
        int stated;
        RecordType counted;
        int found;
    };
    const auto check = [this](const Px11Entity &summary, std::initializer_list<Count> counts) {
        // The first count of both summaries is in field 6 and the others follow without a gap. The
        // lists passed in must therefore keep the field order of the record, or the findings name
        // the wrong field; the third count, for example, is field 8.
        int field = 6;
        for (const Count &count : counts) {
            if (CountOfField(count.stated) != count.found) {
                findings_.AddError(FieldText(field, count.fieldName, true) + " specifies " +
                                       std::to_string(CountOfField(count.stated)) + " " +
                                       FormatPxRecordTypeLabel(count.counted) + " records but found " +
                                       std::to_string(count.found),
                                   summary);
            }
            // Moves on for matching counts too, as the number belongs to the field and not to the
            // finding.
            ++field;
        }
    };
    // Only the first summary is compared. Without one there is nothing to compare, and its absence
    // is left to the check for mandatory records.
    if (const auto &records = header_.All<HC_ReferenceSystemsSummaryInformation>(); !records.empty()) {
        const auto &summary = records.front();
        const bool isVersion2 = IsPx11Version2(revision_);
        // From version 2 on, projections count as operations as well: two transformations and one
        // projection must be stated as 3 there, but as 2 in earlier revisions.
        const int operations = CountRecords<HC_CoordinateTransformationImplicitIdentification>() +
                               (isVersion2 ? CountRecords<HC_ProjectionConversionDetails>() : 0);
        check(summary,
              {{"Number of Units of Measure defined", summary.NumberOfUnitsOfMeasureDefined, RecordType::HC_1_1_0,
                CountRecords<HC_UnitsofMeasureDefinition>()},
               {"Number of Time Reference Systems defined", summary.NumberOfTimeReferenceSystemsDefined,
                RecordType::HC_1_2_0, CountRecords<HC_TimeReferenceSystem>()},
               {"Number of Coordinate Reference Systems defined", summary.NumberOfCoordinateReferenceSystemsDefined,
                RecordType::HC_1_3_0, CountRecords<HC_CoordinateReferenceSystemImplicitIdentification>()},
               {isVersion2 ? "Number of Coordinate Transformations defined" : "Number of Coordinate Operations defined",
                summary.NumberOfCoordinateOperationsDefined, RecordType::HC_1_7_0, operations}});
    }
    if (const auto &records = header_.All<HC_GeneralSurveyConfigurationInformation>(); !records.empty()) {
        const auto &summary = records.front();
        check(summary, {{"Number of Production Systems Defined", summary.NumberOfProductionSystemsDefined,
                         RecordType::HC_2_1_0, CountRecords<HC_ProductionSystemInformation>()},
                        {"Number of Receiver Types Defined", summary.NumberOfReceiverTypesDefined, RecordType::HC_2_2_0,
                         CountRecords<HC_ReceiverTypeDefinition>()},
                        {"Number of Positioning Objects Defined", summary.NumberOfPositioningObjectsDefined,
                         RecordType::HC_2_3_0, CountRecords<HC_ObjectSummaryInformation>()}});
    }
}

void Px11IntegrityChecker::CheckObjectsTowed() {
    const auto &objects = header_.All<HC_ObjectSummaryInformation>();
    // By object reference number, how often objects name that object as the one towing them.
    std::map<int, int> towed;
    for (const auto &object : objects) {
        for (const int tower : object.TowedByObjectRefNumbers) {
            ++towed[tower];
        }
    }
    // Needs the finished tally, since an object may be towed by one that comes before or after it.
    // If objects 2 and 3 both name object 1, object 1 must state 2.
    for (const auto &object : objects) {
        const int stated = CountOfField(object.NumberOfObjectsTowed);
        // An object that nobody names gets 0 from the map, which matches a stated 0 as well as a
        // blank.
        if (const int found = towed[object.ObjectReferenceNumber]; found != stated) {
            findings_.AddError(FieldText(17, "Number of Objects Towed by", true) + " specified as " +
                                   std::to_string(stated) + " but found " + std::to_string(found),
                               object);
        }
    }
}

// Looks up the source unit code of units whose source description names a known catalogue. A
// description that names both is checked against both, and one that names neither is left alone.
void Px11IntegrityChecker::CheckUnitSources() {
    struct Source {
        const char *word;
        const char *name;
        const char *codeName;
        // Has no value when the catalogue can't tell whether it knows the code.
        std::optional<bool> (UomCatalogue::*has)(const std::string &);
        bool needsVersion;
    };
    constexpr Source Sources[] = {
        {"posc", "POSC", "POSC id", &UomCatalogue::IsPoscUomId, true},
        {"energistics", "Energistics UOM", "Energistics symbol", &UomCatalogue::IsEnergisticsUomSymbol, false},
    };
    // One catalogue serves all units, so its errors can be collected once at the end.
    UomCatalogue catalogue(databasesFolder_);
    for (const auto &unit : header_.All<HC_UnitsofMeasureDefinition>()) {
        for (const Source &source : Sources) {
            if (!Utils::ContainsText(unit.SourceDescription, source.word, true)) {
                continue;
            }
            const std::string start = std::string("Source Description is ") + source.name + " but ";
            const std::string codeField = start + FieldText(19, "Source Unit Code", false);
            // Escapes are decoded first, because the code is compared and shown as plain text.
            const std::string code = Utils::DecodeUnicodeEscapes(unit.SourceUnitCode.GetText());
            // A blank code is reported as such and never looked up. After a lookup only a definite
            // false is an error; a result without a value compares unequal to false and passes
            // here.
            if (code.empty()) {
                findings_.AddError(codeField + " is blank", unit);
            } else if ((catalogue.*source.has)(code) == false) {
                findings_.AddError(codeField + " value \"" + code + "\" does not match any " + source.codeName, unit);
            }
            if (source.needsVersion && unit.SourceVersionDetails.empty()) {
                findings_.AddError(start + FieldText(18, "Source Version Details", false) + " is blank", unit);
            }
        }
    }
    // Comes after the loop so that errors met during the lookups are included. They concern the
    // catalogue and not a unit, hence no record.
    for (const std::string &error : catalogue.GetErrors()) {
        findings_.AddGeneralError(error);
    }
}

} // namespace Domain
