/*
 * Runs the integrity checks on a header as a list of steps, each with an optional switch. The
 * versions are stamped on the records first, so that later steps find them filled in. A database
 * error ends the step it occurs in and becomes a finding, while the next steps still run. Steps
 * that compute with EPSG entities share one mapping of the header, made when first asked for and
 * also the source of the CRS summaries.
 */
#include "px11/integrity/px11_integrity_checker.h"

#include "px11/integrity/header_geodesy.h"
#include "px11/integrity/px11_record_set_integrity_checker.h"
#include "px11/mapping/mapped_entities.h"

#include <stdexcept>
#include <utility>

namespace Domain {

namespace {

using namespace Px11;

/// Gives the records of each CRS or transformation the version that its identifying record states.
template <class Identification, class... Detail> void StampVersions(Px11Header &header) {
    // All versions are collected before any is stamped, so the order of the records doesn't
    // matter. When identifying records share a number, the last one decides; details whose number
    // has none get an empty version.
    std::map<int, std::string> versions;
    for (const Identification &record : header.All<Identification>()) {
        versions[NumberOf(record)] = record.EPSGDatabaseVersion;
    }
    const auto stamp = [&](auto &records) {
        for (auto &record : records) {
            record.EPSGVersion = versions[NumberOf(record)];
        }
    };
    stamp(header.All<Identification>());
    (stamp(header.All<Detail>()), ...);
}

} // namespace

Px11IntegrityChecker::Px11IntegrityChecker(int fileType, Px11Revision revision, const Px11IntegrityOptions &options,
                                           Px11Header &header, const Px11Header &secondHeader,
                                           const PxRecordsVariantData &variantData, std::string databasesFolder)
    : fileType_(fileType), revision_(revision), options_(options), header_(header), secondHeader_(secondHeader),
      variantData_(variantData), databasesFolder_(std::move(databasesFolder)) {}

// Defaulted here, where HeaderGeodesy is a complete type, as a smart pointer needs that to delete
// it.
Px11IntegrityChecker::~Px11IntegrityChecker() = default;

void Px11IntegrityChecker::Check() {
    using Checker = Px11IntegrityChecker;
    using Options = Px11IntegrityOptions;
    // Steps without an option always run. The order is also that in which findings are added, and
    // stamping has to stay in front. Both M1 steps hang on the same option.
    Run({
        {&Checker::StampEPSGVersions},
        {&Checker::CheckGeographicExtent},
        {&Checker::CheckDuplicateUOMCodes},
        {&Checker::CheckMandatoryRecords, &Options::checkMandatoryRecords},
        {&Checker::CheckExampleTimeConversionsRequired, &Options::checkExampleTimeConversionsRequired},
        {&Checker::CheckSummaryCounts, &Options::checkSummaryCounts},
        {&Checker::CheckRecordSets, &Options::checkRecordSets},
        {&Checker::CheckTransformationRequired, &Options::checkTransformationRequired},
        {&Checker::CheckObjectsTowed, &Options::checkObjectsTowed},
        {&Checker::CheckExampleUnitConversions, &Options::checkExampleUnitConversions},
        {&Checker::CheckExampleTimeConversions, &Options::checkExampleTimeConversions},
        {&Checker::CheckUnitSources, &Options::checkUnitSources},
        {&Checker::CheckEPSG, &Options::checkEPSG},
        {&Checker::CheckM1SurveyPerimeters, &Options::checkM1Perimeters},
        {&Checker::CheckM1PositionConversions, &Options::checkM1Perimeters},
        {&Checker::CheckM6SurveyPerimeters, &Options::checkM6Perimeters},
    });
}

void Px11IntegrityChecker::Run(std::initializer_list<Step> steps) {
    for (const Step &step : steps) {
        // The try is inside the loop, so that an error costs only the rest of its own step;
        // findings added before it remain.
        try {
            if (!step.option || options_.*step.option) {
                (this->*step.check)();
            }
        } catch (const std::runtime_error &error) { // only the databases raise any
            findings_.AddGeneralError(std::string("EPSG: ") + error.what());
        }
    }
}

void Px11IntegrityChecker::StampEPSGVersions() {
    auto &units = header_.All<HC_UnitsofMeasureDefinition>();
    // Units carry their version themselves, but records may share a number: if two for unit 5
    // state different details, both get those of the last.
    std::map<int, std::string> unitVersions;
    for (const auto &unit : units) {
        unitVersions[unit.UnitNumber] = unit.SourceVersionDetails;
    }
    for (auto &unit : units) {
        unit.EPSGVersion = unitVersions[unit.UnitNumber];
    }
    StampVersions<HC_CoordinateReferenceSystemImplicitIdentification,
                  HC_CoordinateReferenceSystemDetails_ExplicitDefinition, HC_CompoundCRSHorizontalCRSIdentification,
                  HC_CompoundCRSVerticalCRSIdentification, HC_BaseCRSDetails, HC_GeodeticDatumDetails,
                  HC_PrimeMeridianDetails, HC_EllipsoidDetails, HC_VerticalDatumDetails, HC_EngineeringDatumDetails,
                  HC_ProjectionConversionDetails, HC_ProjectionConversionMethodDetails,
                  HC_ProjectionConversionParameterDetails, HC_CoordinateSystemDetails, HC_CoordinateAxisDetails>(
        header_);
    // A separate call with a map of its own, so that transformation 1 doesn't take the version of
    // CRS 1.
    StampVersions<HC_CoordinateTransformationImplicitIdentification, HC_CoordinateTransformationName,
                  HC_CoordinateTransformationDetails, HC_CoordinateTransformationMethodDetails,
                  HC_TransformationParameterFileDetails, HC_TransformationParameterDetails>(header_);
}

void Px11IntegrityChecker::CheckRecordSets() {
    Px11RecordSetIntegrityChecker(findings_, revision_, header_, secondHeader_).CheckRecordSets();
}

void Px11IntegrityChecker::CheckTransformationRequired() {
    Px11RecordSetIntegrityChecker(findings_, revision_, header_, secondHeader_).CheckTransformationRequired();
}

bool Px11IntegrityChecker::MapHeaderToEPSG() {
    // The flag is set before the attempt, so a mapping that fails or throws isn't tried again and
    // its findings aren't repeated. Afterwards mapped_ is null and callers skip their work. With
    // an empty folder nothing is mapped, and no finding is added.
    if (!std::exchange(mappingAttempted_, true) && !databasesFolder_.empty()) {
        mapped_ = HeaderGeodesy::Map(header_, databasesFolder_, options_, findings_);
    }
    return mapped_ != nullptr;
}

// Doesn't start the mapping itself: the list is empty until a step has mapped the header. It has
// one entry for each header number in ascending order, so a CRS with two numbers appears twice.
std::vector<CRS_Summary> Px11IntegrityChecker::GetMappedCRSSummaries() const {
    std::vector<CRS_Summary> summaries;
    if (mapped_) {
        for (const auto &[number, crs] : mapped_->CRSs()) {
            summaries.push_back({number, crs->code, crs->name, std::string(EPSG::CRSKindName(crs->kind)),
                                 crs->GetDecimals(), crs->IsEngineering()});
        }
    }
    return summaries;
}

std::string Px11IntegrityChecker::FieldText(int number, std::string_view name, bool capitalised) {
    std::string text = FieldPlace{number, name}.Label();
    // Overwrites the first letter instead of converting it, so the label must not be empty and has
    // to begin with an F of either case. Callers pass false when the label follows other words, as
    // in "Mandatory ".
    text.front() = capitalised ? 'F' : 'f';
    return text;
}

} // namespace Domain
