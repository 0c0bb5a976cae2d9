#pragma once

#include "px11/header.h"
#include "px11/header_check_records.h"
#include "px11/integrity/px11_integrity_error_handler.h"

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

namespace EPSG {
class CoordOp;
}
namespace Px11 {
struct P1_SurveyPerimeterPositions;
}
class HeaderGeodesy;
class PxRecordsVariantData;

/// Checks a decoded header as a whole: that it has the records it must have and as many as it says, that its examples
/// and perimeters follow from its definitions, and that these agree with the EPSG dataset. Whatever is wrong, with a
/// database too, becomes a finding, and the other checks go on.
///
///     Px11IntegrityChecker checker(1, decoded.Revision(), {}, decoded.header, none, decoded.dataTypes, folder);
///     checker.Check();
///     for (const PxRecordErrors &finding : checker.GetErrors()) ...
class Px11IntegrityChecker {
  public:
    /// The file type is 1 for P1/11, 2 for P2/11, 6 for P6/11. Records of the second header count where records are
    /// counted, and are not looked at otherwise. Headers and variant data must outlive the checker. With an empty
    /// databases folder, all that needs the dataset or a conversion of positions is left out.
    Px11IntegrityChecker(int fileType, Px11Revision revision, const Px11IntegrityOptions &options, Px11Header &header,
                         const Px11Header &secondHeader, const PxRecordsVariantData &variantData,
                         std::string databasesFolder);
    ~Px11IntegrityChecker();

    /// Once. Leaves in the header's geodetic records the `EPSGVersion` that they refer to.
    void Check();
    bool HasErrors() const { return findings_.HasErrors(); }
    /// In the order of the checks. One without a line has a line number below 1.
    const std::vector<PxRecordErrors> &GetErrors() const { return findings_.GetErrors(); }
    /// By CRS number; empty when the header hasn't been mapped.
    std::vector<CRS_Summary> GetMappedCRSSummaries() const;

  private:
    using PointExamples = std::map<int, PointConversionExample>;

    struct Step {
        void (Px11IntegrityChecker::*check)();
        bool Px11IntegrityOptions::*option = nullptr; ///< none for what always runs
    };

    // px11_integrity_checker.cpp
    void Run(std::initializer_list<Step> steps);
    void StampEPSGVersions();
    void CheckRecordSets();
    void CheckTransformationRequired();
    /// Tries once; false when there is nothing to compute with.
    bool MapHeaderToEPSG();
    /// `Field 6 "CRS Number" `, with the blank.
    static std::string FieldText(int number, std::string_view name, bool capitalised);

    // definition_checks.cpp
    template <class Record> int CountRecords() const;
    template <class Record> void CheckMandatoryRecord();
    void CheckMandatoryRecords();
    void CheckBinGridAttributeCounts();
    void CheckGeographicExtent();
    void CheckDuplicateUOMCodes();
    void CheckExampleTimeConversionsRequired();
    void CheckSummaryCounts();
    void CheckObjectsTowed();
    void CheckUnitSources();

    // unit_example_checks.cpp
    void CheckExampleUnitConversions();
    std::map<int, UOMExample> BuildUOMExamples();
    void CheckUnitConversion(const UOMExample &example, const UOMExample::Conversion &conversion);

    // time_example_checks.cpp
    void CheckExampleTimeConversions();

    // epsg_checks.cpp
    void CheckEPSG();
    void CheckWGS84Definitions();
    void CheckDeprecatedEPSGCodes();
    template <class Record, class Entity> void CheckDeprecatedDefinitions();
    void CheckEPSGSourceDetails();
    template <class Record> void CheckDatasetOfUncoded();

    // bin_grid_checks.cpp
    void CheckBinGridAxisOrientation();
    void CheckBinGrids();
    void CheckBinGridExamplePoints(int binGridNumber, int projectedNumber, int geographicNumber,
                                   const EPSG::CoordOp &transformation, const PointExamples &examples);
    void AddBinGridFinding(int binGridNumber, std::string message);

    // point_checks.cpp
    void CheckExamplePointConversions();
    /// Reports the points that it has to leave out, at each call.
    PointExamples BuildPointConversionExamples();
    void CheckPointConversionExample(const PointConversionExample &example);
    void CheckM1PositionConversions();
    void CheckM1PositionConversion(const Px11::P1_SurveyPerimeterPositions &position);

    // perimeter_checks.cpp
    void CheckM1SurveyPerimeters();
    void CheckM6SurveyPerimeters();
    template <class Position> void CheckSurveyPerimeterPositions();
    void CheckMandatoryCoordinates(const Px11::Px11Entity &position, int firstField, const std::string &crsLabel,
                                   const Px11::Variant &coordinate1, const Px11::Variant &coordinate2);
    void CheckSegmentMethod(const Px11::Px11Entity &position, int method, bool isLast);

    int fileType_;
    Px11Revision revision_;
    Px11IntegrityOptions options_;
    Px11Header &header_;
    const Px11Header &secondHeader_;
    const PxRecordsVariantData &variantData_;
    std::string databasesFolder_;
    Px11IntegrityErrorHandler findings_;
    bool mappingAttempted_ = false;
    std::unique_ptr<HeaderGeodesy> mapped_;
};

} // namespace Domain
