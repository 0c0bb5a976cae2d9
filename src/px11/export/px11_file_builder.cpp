/*
 * Supplies the groundwork of the builder: which codes are shown, which database is cited, how a
 * CRS is found by its code, and how the summary records are counted. Records go straight into the
 * caller's header, which is held by reference and must outlive the builder. The map of CRS numbers
 * links the steps: adding a CRS or registering the header's own ones fills it, and adding a
 * transformation reads it. The summary counts what the header holds at that moment, so records
 * added later are missing from it.
 */
#include "px11/export/px11_file_builder.h"

#include "epsg/epsg_version.h"
#include "foundation/text/string_utils.h"
#include "px11/entities/entities_hc.h"
#include "px11/entities/entities_p1_definitions.h"

#include <utility>

namespace Domain {

using namespace Px11;

namespace {

template <class Entity> int CountOf(const Px11Header &header) { return static_cast<int>(header.All<Entity>().size()); }

} // namespace

Px11FileBuilder::Px11FileBuilder(Px11Header &header, Px11Revision revision, std::string databasesFolder)
    : header_(header), revision_(revision), databasesFolder_(std::move(databasesFolder)), numbers_(header) {}

DBVersion Px11FileBuilder::GetEPSGDatabaseVersion() const {
    return version_.IsSet() ? version_ : DBVersion{"12.047", {}, {}};
}

// The limit itself still counts as an EPSG code: 32999 is kept, while 33000 and 0 give
// NullInteger.
int Px11FileBuilder::EpsgCodeOrNull(int code) { return code != 0 && code <= 32999 ? code : NullInteger; }

void Px11FileBuilder::FillEPSGSourceFields(std::string_view dataSource, std::string &version, App::DateTime &date,
                                           std::string &source) const {
    constexpr std::string_view Epsg = "EPSG";
    const std::string text(Utils::Trim(dataSource));
    // A version that was set wins over the entity's own data source. If neither branch applies,
    // the three outputs keep the values they came with.
    if (version_.IsSet()) {
        version = version_.version;
        date = version_.date;
        source = Epsg;
    } else if (Utils::SameText(text.substr(0, Epsg.size()), Epsg)) { // "EPSG 10.076" or "EPSG (10.076)"
        version = EPSG::FindVersionNumber(text);
        date = EPSG::EPSGVersionDate(version);
        source = Epsg;
    }
}

void Px11FileBuilder::RegisterHeaderCRSNumbers() {
    for (const auto &crs : header_.All<HC_CoordinateReferenceSystemImplicitIdentification>()) {
        // If two records show the same code, the later number wins. A CRS added under a user code
        // such as 40000 has a blank code in its record, so its entry under 40000 is not touched
        // here.
        crsNumbers_[crs.EPSGCRSCode] = crs.CRSNumber;
    }
}

int Px11FileBuilder::FindCRSNumber(int code) const {
    const auto found = crsNumbers_.find(code);
    return found == crsNumbers_.end() ? 0 : found->second;
}

void Px11FileBuilder::AddFileProcessingDetails(std::string text) {
    Append<P1_FileProcessingDetails>().Details = std::move(text);
}

void Px11FileBuilder::AddFileContentsAttribute(std::string name, int referenceNumber, Variant value, int units,
                                               std::string unitName) {
    auto &record = Append<P1_FileContentsAttribute>();
    record.AttributeName = std::move(name);
    record.AttributeReferenceNumber = referenceNumber;
    record.AttributeValue = std::move(value);
    record.AttributeUnits = units;
    record.AttributeUnitName = std::move(unitName);
}

void Px11FileBuilder::RebuildSummaryRecords(bool withSurveyConfiguration) {
    // Taking the old records out keeps repeated calls from piling them up, yet leaves their offset
    // unit at hand for the new record.
    const auto earlier = std::exchange(header_.All<HC_GeneralSurveyConfigurationInformation>(), {});
    if (withSurveyConfiguration) {
        auto &record = Append<HC_GeneralSurveyConfigurationInformation>();
        record.NumberOfProductionSystemsDefined = CountOf<HC_ProductionSystemInformation>(header_);
        record.NumberOfReceiverTypesDefined = CountOf<HC_ReceiverTypeDefinition>(header_);
        record.NumberOfPositioningObjectsDefined = CountOf<HC_ObjectSummaryInformation>(header_);
        if (earlier.empty()) {
            // This can add the metre to the header, so it must run before the units are counted
            // below.
            const UnitUse metre = UseUnit(GetStandardUnitNumber(StandardUOM::Metre));
            record.OffsetModeUnitCode = metre.number;
            record.OffsetModeUnitName = metre.name;
        } else { // the offsets of the objects stay as they are
            record.OffsetModeUnitCode = earlier.front().OffsetModeUnitCode;
            record.OffsetModeUnitName = earlier.front().OffsetModeUnitName;
        }
    }
    header_.All<HC_ReferenceSystemsSummaryInformation>().clear();
    auto &summary = Append<HC_ReferenceSystemsSummaryInformation>();
    summary.NumberOfUnitsOfMeasureDefined = CountOf<HC_UnitsofMeasureDefinition>(header_);
    summary.NumberOfTimeReferenceSystemsDefined = CountOf<HC_TimeReferenceSystem>(header_);
    summary.NumberOfCoordinateReferenceSystemsDefined =
        CountOf<HC_CoordinateReferenceSystemImplicitIdentification>(header_);
    // With two projected CRSs and one transformation this gives 3 in version 2, where map
    // projections count as operations, and 1 otherwise.
    summary.NumberOfCoordinateOperationsDefined =
        CountOf<HC_CoordinateTransformationImplicitIdentification>(header_) +
        (IsPx11Version2(revision_) ? CountOf<HC_ProjectionConversionDetails>(header_) : 0);
}

} // namespace Domain
