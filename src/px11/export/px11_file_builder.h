#pragma once

#include "project/db_version.h"
#include "px11/export/px11_file_ref_manager.h"
#include "px11/header.h"
#include "px11/values/px11_revision.h"
#include "px11/values/variant.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

namespace EPSG {
class CoordAxis;
class CoordOp;
class CoordOpParmVal;
class CoordRefSys;
class CoordSys;
class Datum;
class UOM;
} // namespace EPSG

namespace Px11 {
struct HC_UnitsofMeasureDefinition;
}

/// One point, to be shown in the CRSs of a header.
struct Px11ExamplePoint {
    int number = 1;
    std::string name;
    int projectedCRSNumber = 0;
    int baseCRSNumber = 0;
    int thirdCRSNumber = 0; ///< at the other end of the operation
    double easting = 0;     ///< in the unit of the projected CRS, whatever its axis order
    double northing = 0;
};

/// Adds records to a header, made from EPSG entities, with the units that they need. The header may hold those of an
/// input file; only the summary records are ever removed. What returns a number gives 0 when it added nothing.
///
///     Px11FileBuilder builder(header, revision, databasesFolder);
///     builder.SetEPSGDatabaseVersion(database.GetDBVersion());
///     builder.AddGeographicCRS(2, crs->baseCRS);
///     builder.AddProjectedCRS(1, 2, crs);
///     const int wgs84Number = builder.AddGeographicCRS(wgs84);
///     builder.RegisterHeaderCRSNumbers();
///     error = builder.AddTransformation(*shift);
///     warnings = builder.AddExamplePointConversion(crs, shift, {1, "Example point 1", 1, 2, wgs84Number, e, n});
///     builder.RebuildSummaryRecords(true);
///     ... `Px11Export`
class Px11FileBuilder {
  public:
    /// The databases folder has the grid files, for example points.
    Px11FileBuilder(Px11Header &header, Px11Revision revision, std::string databasesFolder);

    /// What the records cite. Without it CRSs and transformations cite their own data source.
    void SetEPSGDatabaseVersion(DBVersion version) { version_ = std::move(version); }
    /// The latest version that the program knows, when none was set.
    DBVersion GetEPSGDatabaseVersion() const;
    /// Blank for 0 and for all codes beyond 32999.
    static int EpsgCodeOrNull(int code);

    /// From now on the CRSs that came with the header are found by their EPSG codes, as the added ones are by theirs.
    void RegisterHeaderCRSNumbers();
    void AddFileProcessingDetails(std::string text);
    void AddFileContentsAttribute(std::string name, int referenceNumber, Px11::Variant value, int units,
                                  std::string unitName);

    /// The unit's number in the header. A missing unit is added, behind its base unit. Blank for null.
    int GetUnitNumber(const EPSG::UOM *unit);
    int GetStandardUnitNumber(StandardUOM unit);

    /// HC,1,3,0 and HC,1,4,0 alone.
    int AddCRSIdentification(int number, int code, const std::string &name, int typeCode, std::string_view dataSource);
    /// A geocentric one, too.
    int AddGeographicCRS(int number, const EPSG::CoordRefSys *crs);
    int AddGeographicCRS(const EPSG::CoordRefSys *crs) { return AddGeographicCRS(numbers_.NextCRSNumber(), crs); }
    /// The caller adds the base CRS.
    int AddProjectedCRS(int number, int baseCRSNumber, const EPSG::CoordRefSys *crs);
    int AddVerticalCRS(const EPSG::CoordRefSys *crs);
    /// Of two CRSs that the header has.
    int AddCompoundCRS(int number, int horizontalCRSNumber, int verticalCRSNumber);

    /// A concatenated operation is written as its steps, with the CRSs between them. The result tells the user why the
    /// operation can't be written, and nothing was added then: both its CRSs must be in the header, say.
    std::string AddTransformation(const EPSG::CoordOp &operation);
    /// The point in the projected CRS, in its base and, with an operation, at that one's other end. Where it can't be
    /// converted it is left out: the result has a reason for each such case, for the user.
    [[nodiscard]] std::vector<std::string> AddExamplePointConversion(const EPSG::CoordRefSys *projectedCRS,
                                                                     EPSG::CoordOp *operation,
                                                                     const Px11ExamplePoint &point);
    /// Last of all, since it counts. Without the flag the header is left without HC,2,0,0.
    void RebuildSummaryRecords(bool withSurveyConfiguration);

  private:
    using UnitRecord = Px11::HC_UnitsofMeasureDefinition;

    /// A unit as other records refer to it, and the data type of its values.
    struct UnitUse {
        int number;
        std::string name;
        Px11::VariantDataType type;
    };

    /// A new record at the end of its kind; valid until the next of that kind.
    template <class Entity> Entity &Append() { return header_.All<Entity>().emplace_back(); }
    void FillEPSGSourceFields(std::string_view dataSource, std::string &version, App::DateTime &date,
                              std::string &source) const;
    int FindCRSNumber(int code) const;

    int FindOrAddUnit(const EPSG::UOM &unit, int depth);
    void AddEPSGUnitOfMeasure(const EPSG::UOM &unit, int baseUnitNumber);
    UnitRecord &AddUnitOfMeasure(int number, std::string_view name, std::string_view quantity,
                                 Px11::VariantDataType type, int baseUnitNumber);
    UnitUse UseUnit(int number) const;
    UnitUse UseUnit(const EPSG::UOM *unit) { return UseUnit(GetUnitNumber(unit)); }
    UnitUse UseUnitOf(const EPSG::CoordOpParmVal &value);
    /// A value as the dataset stores it, with all its digits.
    static Px11::Variant MakeValue(double value, Px11::VariantDataType type, Px11::Hemisphere hemisphere);
    static Px11::Variant GetParameterValue(const EPSG::CoordOpParmVal &value, const UnitUse &unit);

    void AddDatumDetails(int crsNumber, const EPSG::Datum *datum);
    void AddCoordinateSystem(int crsNumber, const EPSG::CoordSys *system);
    void AddCoordinateAxis(int crsNumber, int order, const EPSG::CoordAxis &axis);

    void AddProjection(int crsNumber, const EPSG::CoordOp &conversion);
    void AddSingleTransformation(const EPSG::CoordOp &operation);
    void AddTransformationParameter(int number, const EPSG::CoordOp &operation, const EPSG::CoordOpParmVal &value);
    /// Easting and northing, or latitude and longitude in radians.
    void AddExamplePoint(const Px11ExamplePoint &point, int crsNumber, const EPSG::CoordRefSys &crs, double first,
                         double second);

    Px11Header &header_;
    Px11Revision revision_;
    std::string databasesFolder_;
    Px11FileRefManager numbers_;
    std::map<int, int> crsNumbers_;  ///< by code, EPSG or user
    std::map<int, int> unitNumbers_; ///< of the units whose code the header doesn't show
    DBVersion version_;
};

} // namespace Domain
