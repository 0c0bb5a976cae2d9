#pragma once

#include "epsg/domain_summaries.h"
#include "epsg/entities/angle_text.h"
#include "epsg/entities/epsg_codes.h"
#include "epsg/entities/epsg_entity.h"
#include "epsg/entities/parm_detail.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The seventeen kinds of entity. Each is a row (the columns of its table, without the metadata that `Entity` holds)
/// and a class that adds the pointers to other entities and what can be computed. Codes are 0 when not given.
namespace Domain::EPSG {

class Area;
class CoordOp;
class CoordRefSys;
class Ellipsoid;
class Extent;
class PrimeMeridian;
class Scope;
class UOM;

/// An entity over its row: code, name and copying, the same for every kind.
template <class RowType, EntityType Kind> class EntityOf : public Entity, public RowType {
  public:
    using Row = RowType;
    static constexpr EntityType Type = Kind;

    EntityOf() : Entity(Kind) {}

    int GetCode() const override { return this->code; }
    void SetCode(int newCode) override { this->code = newCode; }
    std::string GetName() const override {
        if constexpr (requires(const RowType &row) { row.name; }) {
            return this->name;
        } else {
            return {};
        }
    }
    void SetName(std::string_view newName) override {
        if constexpr (requires(const RowType &row) { row.name; }) {
            this->name = newName;
        }
    }
    void Assign(const Entity &other) override { GetRow() = dynamic_cast<const EntityOf &>(other).GetRow(); }

    /// For comparing all columns at once.
    const Row &GetRow() const { return *this; }
    Row &GetRow() { return *this; }
};

/// `epsg_unitofmeasure`. A value v of the unit is v * factorB / factorC of the target unit.
struct UOMRow {
    int code = 0;
    std::string name;
    UOMType type = UOMType::Other;
    int targetUOMCode = 0;
    double factorB = 0;
    double factorC = 0;
    bool operator==(const UOMRow &) const = default;
};

/// A unit of measure, and the way to convert: everything is computed in metres, radians, unity and seconds, and a
/// stored value is never used without its unit. Converts the units that are notations of degrees, too; their numeric
/// values are decimal degrees, those of the sexagesimal units pack minutes and seconds into the digits.
class UOM : public EntityOf<UOMRow, EntityType::UOM> {
  public:
    UOM *targetUOM = nullptr; ///< itself for a standard unit

    bool IsStandardUnit() const { return code == targetUOMCode; }
    bool IsDMSHUnit() const { return code == UnitCode::DegreeMinuteSecondHemisphere; }
    bool IsSexagesimalUnit() const;
    bool IsLengthUnit() const { return type == UOMType::Length; }

    /// 0 for a unit without factors.
    double ToStandardUnit(double value) const;
    double FromStandardUnit(double value) const;
    /// Only between units of one type.
    static double ConvertValue(const UOM &from, const UOM &to, double value);

    /// Reads a text in the unit's own notation, with "." or "," as decimal separator; nothing when it can't.
    std::optional<double> ValueFromText(std::string_view text) const;
    std::string ValueToText(double value, AxisKind axisKind = AxisKind::None) const;
    /// A text that can't be read stays as it is.
    static std::string ConvertText(const UOM &from, const UOM &to, std::string_view text,
                                   AxisKind axisKind = AxisKind::None);
    /// The least decimals with which a length is shown: those of a millimetre.
    int GetLengthDecimals() const;

    void DumpText(std::vector<std::string> &lines, int level) const override;
    void Validate() override;

  protected:
    std::vector<const Entity *> GetReferences() const override;
};

/// `epsg_area`, where objects apply, in databases of data model 9. Bounds are degrees.
struct AreaRow {
    int code = 0;
    std::string name;
    std::string areaOfUse;
    double southBoundLat = 0;
    double northBoundLat = 0;
    double westBoundLon = 0;
    double eastBoundLon = 0;
    std::string polygonFileRef;
    std::string isoA2Code;
    std::string isoA3Code;
    std::string isoNCode;
    bool operator==(const AreaRow &) const = default;
};

class Area : public EntityOf<AreaRow, EntityType::Area> {
  public:
    void DumpText(std::vector<std::string> &lines, int level) const override;
};

/// `epsg_extent`, what areas became in data models 10 and 11.
struct ExtentRow {
    int code = 0;
    std::string name;
    std::string description;
    double southBoundLat = 0; ///< degrees
    double westBoundLon = 0;
    double northBoundLat = 0;
    double eastBoundLon = 0;
    std::string polygonFileRef;
    std::string isoA2Code;
    std::string isoA3Code;
    std::string isoNCode;
    double verticalMin = 0;
    double verticalMax = 0;
    int verticalCRSCode = 0;
    std::string temporalBegin;
    std::string temporalEnd;
    bool operator==(const ExtentRow &) const = default;
};

class Extent : public EntityOf<ExtentRow, EntityType::Extent> {
  public:
    /// Becomes the successor of an area, under its code. Polygon files are left to the caller.
    void TakeArea(const AreaRow &area);
    void DumpText(std::vector<std::string> &lines, int level) const override;
};

/// `epsg_scope`, what an object is for; the text is the name.
struct ScopeRow {
    int code = 0;
    std::string name; ///< column `scope`
    bool operator==(const ScopeRow &) const = default;
};

class Scope : public EntityOf<ScopeRow, EntityType::Scope> {
  public:
    void DumpText(std::vector<std::string> &lines, int level) const override;
};

/// `epsg_usage`, which ties a CRS, datum or operation to an extent and a scope.
struct UsageRow {
    int code = 0;
    std::string objectTableName; ///< "epsg_datum"
    int objectCode = 0;
    int extentCode = 0;
    int scopeCode = 0;
    bool operator==(const UsageRow &) const = default;
};

class Usage : public EntityOf<UsageRow, EntityType::Usage> {
  public:
    void DumpText(std::vector<std::string> &lines, int level) const override;
};

/// `epsg_ellipsoid`. Of the two axes and the inverse flattening the dataset gives two, the third is 0.
struct EllipsoidRow {
    int code = 0;
    std::string name;
    double semiMajorAxis = 0; ///< in the ellipsoid's unit
    int uomCode = UnitCode::Metre;
    double inverseFlattening = 0;
    double semiMinorAxis = 0;
    bool isEllipsoid = false; ///< column `ellipsoid_shape`; false for a sphere
    bool operator==(const EllipsoidRow &) const = default;
};

/// All that formulas ask of an ellipsoid, in metres.
struct EllipsoidConstants {
    double a = 0;
    double b = 0;
    double f = 0;
    double inverseFlattening = 0; ///< 0 for a sphere
    double e = 0;
    double e2 = 0;  ///< e squared
    double ep2 = 0; ///< second eccentricity squared: e2 / (1 - e2)
    double n = 0;   ///< third flattening: (a - b) / (a + b)
    double e1 = 0;  ///< (1 - sqrt(1 - e2)) / (1 + sqrt(1 - e2))
    bool computed = false;
    /// Which of the row's values was computed from the other two.
    bool semiMajorAxisDerived = false;
    bool semiMinorAxisDerived = false;
    bool inverseFlatteningDerived = false;
};

class Ellipsoid : public EntityOf<EllipsoidRow, EntityType::Ellipsoid> {
  public:
    UOM *uom = nullptr;

    /// Valid after `ComputeConstants` said so.
    EllipsoidConstants constants;

    /// Once per ellipsoid, later calls answer at once. Also fills in the value that the row lacks. False without a
    /// unit, or when fewer than two of the values are given.
    bool ComputeConstants();
    /// Call it after a change of axes, flattening or unit.
    void ResetConstants() { constants = {}; }
    bool IsSemiMajorAxisDerived() const { return constants.semiMajorAxisDerived; }
    bool IsSemiMinorAxisDerived() const { return constants.semiMinorAxisDerived; }
    bool IsInverseFlatteningDerived() const { return constants.inverseFlatteningDerived; }

    void DumpText(std::vector<std::string> &lines, int level) const override;
    void Assign(const Entity &other) override;
    void Validate() override;

  protected:
    std::vector<const Entity *> GetReferences() const override;
};

/// `epsg_primemeridian`.
struct PrimeMeridianRow {
    int code = 0;
    std::string name;
    double greenwichLongitude = 0; ///< in the meridian's unit
    int uomCode = 0;
    bool operator==(const PrimeMeridianRow &) const = default;
};

class PrimeMeridian : public EntityOf<PrimeMeridianRow, EntityType::PrimeMeridian> {
  public:
    UOM *uom = nullptr;

    void DumpText(std::vector<std::string> &lines, int level) const override;
    void Validate() override;

  protected:
    std::vector<const Entity *> GetReferences() const override;
};

/// `epsg_datum`. Epochs and dates are texts as the dataset has them: "1984", "2015-06", "2020-01-31".
struct DatumRow {
    int code = 0;
    std::string name;
    DatumType type = DatumType::Geodetic;
    std::string originDescription;
    std::string realizationEpoch;
    int ellipsoidCode = 0;
    int primeMeridianCode = 0;
    int areaOfUseCode = 0;
    std::string scopeText;
    int conventionalRSCode = 0; ///< this and the next three since data model 10
    std::string publicationDate;
    double frameReferenceEpoch = 0; ///< decimal year
    int realizationMethodCode = 0;
    double anchorEpoch = 0; ///< decimal year; since data model 11
    bool operator==(const DatumRow &) const = default;
};

/// An ensemble has the ellipsoid, prime meridian, origin and epoch of its first member.
class Datum : public EntityOf<DatumRow, EntityType::Datum> {
  public:
    Ellipsoid *ellipsoid = nullptr;
    PrimeMeridian *primeMeridian = nullptr;
    Area *areaOfUse = nullptr; ///< data model 9
    Extent *extent = nullptr;  ///< later ones
    Scope *scope = nullptr;

    bool IsGeodetic() const { return type == DatumType::Geodetic; }
    bool IsEnsemble() const { return type == DatumType::Ensemble; }
    /// The frame reference epoch of a dynamic datum, else the publication date or the realization epoch. `complete`
    /// makes a full date of a year, or of a year and month.
    std::string GetEpochText(bool complete) const;
    /// None without an epoch. Raises `std::invalid_argument` for an impossible date.
    App::DateTime GetEpochDate() const;
    /// The same, but of a dynamic datum too the publication date.
    App::DateTime GetPublicationDate() const;
    void SetEpochText(std::string_view text);
    void SetEpoch(double value);

    void DumpText(std::vector<std::string> &lines, int level) const override;
    void Validate() override;

  protected:
    std::vector<const Entity *> GetReferences() const override;
};

/// `epsg_datumensemblemember`. Ensemble and datum together are the key.
struct DatumEnsembleMemberRow {
    int ensembleCode = 0;
    int code = 0; ///< of the datum that is the member
    int sequence = 0;
    bool operator==(const DatumEnsembleMemberRow &) const = default;
};

class DatumEnsembleMember : public EntityOf<DatumEnsembleMemberRow, EntityType::DatumEnsembleMember> {
  public:
    void DumpText(std::vector<std::string> &lines, int level) const override;
};

/// `epsg_coordinateaxisname`.
struct CoordAxisNameRow {
    int code = 0;
    std::string name;
    std::string description;
    bool operator==(const CoordAxisNameRow &) const = default;
};

class CoordAxisName : public EntityOf<CoordAxisNameRow, EntityType::CoordAxisName> {
  public:
    void DumpText(std::vector<std::string> &, int) const override {}
};

/// `epsg_coordinateaxis`; the table has no metadata.
struct CoordAxisRow {
    int code = 0;
    int coordSysCode = 0;
    int axisNameCode = 0;
    std::string orientation; ///< "north"
    std::string abbreviation;
    int uomCode = 0;
    int order = 0; ///< in its coordinate system, from 1
    bool operator==(const CoordAxisRow &) const = default;
};

/// Its name is that of its axis name.
class CoordAxis : public EntityOf<CoordAxisRow, EntityType::CoordAxis> {
  public:
    CoordAxisName *axisName = nullptr;
    UOM *uom = nullptr;

    bool IsNorthingAxis() const;
    bool IsEastingAxis() const;
    bool IsLongitudeAxis() const;
    bool IsLatitudeAxis() const;

    std::string GetName() const override;
    /// Renames the axis name, for every axis that has it.
    void SetName(std::string_view newName) override;
    void DumpText(std::vector<std::string> &lines, int level) const override;
    void Validate() override;

  protected:
    std::vector<const Entity *> GetReferences() const override;
};

/// `epsg_coordinatesystem`.
struct CoordSysRow {
    int code = 0;
    std::string name;
    CoordSysType type = CoordSysType::Cartesian;
    int dimension = 0;
    bool operator==(const CoordSysRow &) const = default;
};

class CoordSys : public EntityOf<CoordSysRow, EntityType::CoordSys> {
  public:
    CoordAxis *axis1 = nullptr; ///< the axis of order 1
    CoordAxis *axis2 = nullptr;
    CoordAxis *axis3 = nullptr;

    void DumpText(std::vector<std::string> &lines, int level) const override;
    void Validate() override;

  protected:
    std::vector<const Entity *> GetReferences() const override;
};

/// `epsg_coordoperationparam`, with the flag of the method that the parameter was read for.
struct CoordOpParmRow {
    int code = 0;
    std::string name;
    std::string description;
    bool signReversal = false; ///< the reversed operation takes the negative value; from the method's usage row
    bool operator==(const CoordOpParmRow &) const = default;
};

/// `epsg_coordoperationparamvalue`; the table has no metadata.
struct CoordOpParmValRow {
    int code = 0; ///< of the parameter
    int operationCode = 0;
    int methodCode = 0;
    double value = 0;    ///< in its own unit
    std::string fileRef; ///< the grid file's name, for file parameters
    int uomCode = 0;
    bool signReversal = false; ///< of the method's usage row
    bool operator==(const CoordOpParmValRow &) const = default;
};

/// The value of one parameter in one operation, which owns it.
class CoordOpParmVal : public EntityOf<CoordOpParmValRow, EntityType::CoordOpParmVal> {
  public:
    UOM *uom = nullptr;

    /// In the standard unit; as it is when there is no unit.
    double GetStandardValue() const { return uom ? uom->ToStandardUnit(value) : value; }
    /// The file's name, or the number as stored.
    std::string GetValueText() const;

    void SetCode(int) override {}
    /// The operation's code.
    std::string GetName() const override;
    void DumpText(std::vector<std::string> &, int) const override {}
};

/// A parameter of an operation method, which owns it.
class CoordOpParm : public EntityOf<CoordOpParmRow, EntityType::CoordOpParm> {
  public:
    int GetDefaultUOMCode() const { return ParameterDefaultUOMCode(code); }
    bool IsLatitudeParameter() const { return IsLatitudeParameterCode(code); }
    bool IsLongitudeParameter() const { return IsLongitudeParameterCode(code); }
    bool IsEastingParameter() const;
    bool IsNorthingParameter() const;
    bool IsEvaluationPointParameter() const;
    /// Its value is the name of a grid file.
    bool IsFileParameter() const;
    /// The least decimals with which a value is shown.
    int GetValueDecimals() const;
    /// The value as stored, in its own unit: with the decimals above, or with more when it has more.
    std::string FormatValue(const CoordOpParmVal *value) const;

    void DumpText(std::vector<std::string> &, int) const override {}
};

/// `epsg_coordoperationmethod`.
struct CoordOpMethodRow {
    int code = 0;
    std::string name;
    bool reversible = false; ///< column `reverse_op`
    std::string formula;
    std::string example;
    bool operator==(const CoordOpMethodRow &) const = default;
};

class CoordOpMethod : public EntityOf<CoordOpMethodRow, EntityType::CoordOpMethod> {
  public:
    /// In the method's order. Each method has its own, since the sign reversal differs.
    std::vector<CoordOpParm> parameters;

    /// Geocentric translations, position vector and coordinate frame.
    bool IsRot7Method() const;
    /// Position vector and coordinate frame about an evaluation point.
    bool IsMolodenskyBadekasMethod() const;
    bool IsPolynomialMethod() const { return code == MethodCode::ReversiblePolynomialDegree4; }
    bool IsBinGridMethod() const { return EPSG::IsBinGridMethod(code); }

    void DumpText(std::vector<std::string> &lines, int level) const override;
};

/// `epsg_coordoperation`.
struct CoordOpRow {
    int code = 0;
    std::string name;
    CoordOpType type = CoordOpType::Conversion;
    int sourceCRSCode = 0;
    int targetCRSCode = 0;
    std::string transformationVersion;
    int variant = 0;
    int areaOfUseCode = 0;
    std::string scopeText;
    double accuracy = 0; ///< metres
    int methodCode = 0;
    int sourceDiffUOMCode = 0; ///< of coordinate differences, see `UsesCoordDiffUnits`
    int targetDiffUOMCode = 0;
    bool showOperation = true;
    bool operator==(const CoordOpRow &) const = default;
};

/// A coordinate operation: a conversion (map projections are conversions), a transformation between two datums, or a
/// concatenation of such.
class CoordOp : public EntityOf<CoordOpRow, EntityType::CoordOp> {
  public:
    CoordRefSys *sourceCRS = nullptr;
    CoordRefSys *targetCRS = nullptr;
    Area *areaOfUse = nullptr; ///< data model 9
    Extent *extent = nullptr;  ///< later ones
    Scope *scope = nullptr;
    CoordOpMethod *method = nullptr;
    UOM *sourceDiffUOM = nullptr;
    UOM *targetDiffUOM = nullptr;
    std::vector<CoordOp *> steps; ///< of a concatenated operation, in order
    /// Which steps run backwards, in a copy that was given other ends. Never stored; when empty, `GetSteps` finds out.
    std::vector<bool> inverseSteps;
    /// In the order of the method's parameters; written with the operation. A database fills them anew when it saves
    /// the operation, so keep no pointer to one.
    std::vector<CoordOpParmVal> parmValues;

    bool IsConversion() const;
    /// True for "Geographic3D to 2D" as well.
    bool IsTransformation() const;
    bool IsConcatenated() const { return type == CoordOpType::ConcatenatedOperation; }
    bool IsReversible() const;
    bool MatchesTypeFilter(CoordOpSearchKind kind) const;
    std::string GetScopeText() const;

    /// Null when the operation has no value for the parameter.
    const CoordOpParmVal *FindParmValue(int parameterCode) const;
    /// Values as stored, each with its unit.
    std::vector<ParmDetail> GetParmDetails() const;
    /// Metres, radians and a factor, with the signs as stored; zeros when the method has no such parameters.
    Rot7Values GetRot7Values() const;
    /// The same as a position vector transformation, for methods with an evaluation point too; `reverse` gives the way
    /// back. Metres, radians and parts per million.
    Rot7Values GetPositionVector(bool reverse) const;
    /// Values as stored; defaults for other methods.
    Poly4Coefficients GetPolynomialCoefficients() const;
    BinGridParms GetBinGridParms() const;
    TransformationSummary GetTransformationSummary() const;

    void DumpText(std::vector<std::string> &lines, int level) const override;
    void Validate() override;

  protected:
    std::vector<const Entity *> GetReferences() const override;
};

/// `epsg_coordinatereferencesystem`.
struct CoordRefSysRow {
    int code = 0;
    std::string name;
    int areaOfUseCode = 0;
    CRSKind kind = CRSKind::Compound;
    int coordSysCode = 0;
    int datumCode = 0;
    int baseCRSCode = 0;
    int projectionCode = 0;    ///< column `projection_conv_code`
    int horizontalCRSCode = 0; ///< of a compound CRS
    int verticalCRSCode = 0;
    std::string scopeText;
    bool showCRS = true;
    bool operator==(const CoordRefSysRow &) const = default;
};

/// A coordinate reference system.
class CoordRefSys : public EntityOf<CoordRefSysRow, EntityType::CoordRefSys> {
  public:
    Area *areaOfUse = nullptr;    ///< data model 9
    Extent *extent = nullptr;     ///< later ones
    CoordSys *coordSys = nullptr; ///< none for a compound CRS
    Datum *datum = nullptr;       ///< a projected CRS has that of its base; see `GetDatum`
    Scope *scope = nullptr;
    CoordRefSys *baseCRS = nullptr;
    CoordOp *projection = nullptr;
    CoordRefSys *horizontalCRS = nullptr;
    CoordRefSys *verticalCRS = nullptr;

    bool IsCompound() const { return kind == CRSKind::Compound; }
    bool IsEngineering() const { return kind == CRSKind::Engineering; }
    bool IsGeocentric() const { return kind == CRSKind::Geocentric; }
    bool IsGeographic() const { return kind == CRSKind::Geographic2D || kind == CRSKind::Geographic3D; }
    bool IsGeographic3D() const { return kind == CRSKind::Geographic3D; }
    bool IsProjected() const { return kind == CRSKind::Projected; }
    bool IsVertical() const { return kind == CRSKind::Vertical; }
    bool IsDerived() const { return kind == CRSKind::Derived; }
    bool MatchesKindFilter(CRSSearchKind searchKind) const;
    bool IsWGS84() const { return EPSG::IsWGS84(code, name); }

    /// Null unless the CRS is projected.
    CoordRefSys *GetBaseGeographicCRS() const { return IsProjected() ? baseCRS : nullptr; }
    Datum *GetDatum() const;
    /// Metres per unit of a projected CRS's coordinates; 1 for all others.
    double GetLinearUnitFactor() const;
    std::string GetLinearUnitName() const;
    std::string GetScopeText() const;
    /// Angles in decimal degrees, false coordinates in the CRS's unit, the ellipsoid in metres. Empty unless the CRS is
    /// projected.
    ProjectionSummary GetProjectionSummary() const;

    /// Decimals to which coordinates are given, and the distance on the ground that they shall show, in their unit: 2
    /// and 0.01. `ComputeCRSResolution` finds them.
    int GetDecimals() const { return decimals_; }
    double GetResolution() const { return resolution_; }
    void SetResolution(int decimals, double resolution);

    /// Geodesics on the datum's ellipsoid; angles in radians, distances in metres. False when the CRS isn't geographic
    /// or has no ellipsoid; the results are untouched then.
    bool GeodesicDirect(double latitude1, double longitude1, double distance, double azimuth, double &latitude2,
                        double &longitude2, double &backAzimuth) const;
    bool GeodesicInverse(double latitude1, double longitude1, double latitude2, double longitude2, double &distance,
                         double &forwardAzimuth, double &backAzimuth) const;

    void DumpText(std::vector<std::string> &lines, int level) const override;
    void Validate() override;

  protected:
    std::vector<const Entity *> GetReferences() const override;

  private:
    int decimals_ = 2;
    double resolution_ = 0.01;
};

} // namespace Domain::EPSG
