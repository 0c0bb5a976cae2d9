/*
 * Translates between the names in .prj files and EPSG codes, by searching constant tables. Reading
 * starts with `GetMethodCode`, whose result then limits the parameter names that
 * `GetParameterCode` accepts, because one name can belong to several parameters. Writing goes from
 * code to name through `EsriMethodName` and `EsriParameterName`, which pick spellings that the
 * reading side recognises too. Names are compared in the plain form that `Plain` makes, so the
 * names to match must be stored in lower case with blanks. There is no changing state, and an
 * unknown code or name gives 0, an empty list or the caller's own name instead of an error.
 */
#include "graphics/shapefiles/prj_names.h"

#include "epsg/entities/epsg_codes.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <array>

namespace App::Shapefiles {

namespace {

using namespace Domain::EPSG;
using namespace Domain::EPSG::ParmCode;

using Names = std::array<std::string_view, 5>;

// One EPSG parameter with the unit its value is kept in and the names it goes by. Unused places in
// `names` are empty views, which `Holds` keeps from matching.
struct Parameter {
    int code;
    int unitCode;
    Names names; ///< the first is the one to write, but for the skew angle
};

// Names repeat on purpose: "false easting" stands for three codes and "standard parallel 1" for
// two. A name alone therefore doesn't identify a parameter; `GetParameterCode` searches only those
// of the method. Codes must be unique, as `FindParameter` stops at the first.
constexpr Parameter Parameters[] = {
    {LatitudeOfNaturalOrigin, UnitCode::Degree, {"latitude of origin", "latitude of natural origin"}},
    {LongitudeOfNaturalOrigin,
     UnitCode::Degree,
     {"central meridian", "longitude of natural origin", "longitude of origin"}},
    {ScaleFactorAtNaturalOrigin, UnitCode::Unity, {"scale factor", "scale factor at natural origin"}},
    {FalseEasting, UnitCode::Metre, {"false easting"}},
    {FalseNorthing, UnitCode::Metre, {"false northing"}},
    {LatitudeOfProjectionCentre, UnitCode::Degree, {"latitude of center", "latitude of projection center"}},
    {LongitudeOfProjectionCentre, UnitCode::Degree, {"longitude of center", "longitude of projection center"}},
    {AzimuthOfInitialLine, UnitCode::Degree, {"azimuth", "azimuth of initial line"}},
    {AngleFromRectifiedToSkewGrid, UnitCode::Degree, {"angle from rectified to skew grid", "xy plane rotation"}},
    {ScaleFactorOnInitialLine, UnitCode::Unity, {"scale factor", "scale factor on initial line"}},
    {EastingAtProjectionCentre, UnitCode::Metre, {"false easting", "easting at projection centre"}},
    {NorthingAtProjectionCentre, UnitCode::Metre, {"false northing", "northing at projection centre"}},
    {LatitudeOfFalseOrigin, UnitCode::Degree, {"latitude of origin", "latitude of false origin"}},
    {LongitudeOfFalseOrigin,
     UnitCode::Degree,
     {"central meridian", "longitude of false origin", "longitude of origin"}},
    {LatitudeOfStandardParallel1, UnitCode::Degree, {"standard parallel 1", "latitude of 1st standard parallel"}},
    {LatitudeOfStandardParallel2, UnitCode::Degree, {"standard parallel 2", "latitude of 2nd standard parallel"}},
    {EastingAtFalseOrigin, UnitCode::Metre, {"false easting", "easting at false origin"}},
    {NorthingAtFalseOrigin, UnitCode::Metre, {"false northing", "northing at false origin"}},
    {LatitudeOfStandardParallel, UnitCode::Degree, {"standard parallel 1", "latitude of standard parallel"}},
    {LongitudeOfOrigin, UnitCode::Degree, {"central meridian", "longitude of origin"}},
};

// In each of these lists no two parameters share a name, so the first match in `GetParameterCode`
// is the only one. A new list must keep to that.
constexpr int PlainOrigin[] = {LatitudeOfNaturalOrigin, LongitudeOfNaturalOrigin, FalseEasting, FalseNorthing};
constexpr int ScaledOrigin[] = {LatitudeOfNaturalOrigin, LongitudeOfNaturalOrigin, ScaleFactorAtNaturalOrigin,
                                FalseEasting, FalseNorthing};
constexpr int TwoParallels[] = {LatitudeOfFalseOrigin,       LongitudeOfFalseOrigin, LatitudeOfStandardParallel1,
                                LatitudeOfStandardParallel2, EastingAtFalseOrigin,   NorthingAtFalseOrigin};
// Has no latitude of origin. A file that gives one with this method gets code 0 for it.
constexpr int OneParallel[] = {LatitudeOfStandardParallel1, LongitudeOfNaturalOrigin, FalseEasting, FalseNorthing};
constexpr int HotineA[] = {LatitudeOfProjectionCentre,
                           LongitudeOfProjectionCentre,
                           AzimuthOfInitialLine,
                           AngleFromRectifiedToSkewGrid,
                           ScaleFactorOnInitialLine,
                           FalseEasting,
                           FalseNorthing};
// Differs from `HotineA` only in the last two codes. Both answer to "false easting" and "false
// northing", so the method decides which code a file's value gets.
constexpr int HotineB[] = {LatitudeOfProjectionCentre,   LongitudeOfProjectionCentre, AzimuthOfInitialLine,
                           AngleFromRectifiedToSkewGrid, ScaleFactorOnInitialLine,    EastingAtProjectionCentre,
                           NorthingAtProjectionCentre};
constexpr int PolarB[] = {LatitudeOfStandardParallel, LongitudeOfOrigin, FalseEasting, FalseNorthing};
constexpr int PolarC[] = {LatitudeOfStandardParallel, LongitudeOfOrigin, EastingAtFalseOrigin, NorthingAtFalseOrigin};

// One projection method. `parameters` is a view of one of the constant arrays above, so it stays
// valid for the whole run.
struct Method {
    int code;
    std::span<const int> parameters;
    Names names; ///< the first is that of the EPSG dataset
};

// A name should stand in one row only, since the first row that holds it wins. The exceptions by
// parameter are settled in `SecondMeanings` before this table is searched.
constexpr Method Methods[] = {
    {MethodCode::LambertConic1SP,
     ScaledOrigin,
     {"lambert conic conformal (1sp)", "lambert conic conformal", "lcc", "lambert conformal conic"}},
    {MethodCode::LambertConic2SP, TwoParallels, {"lambert conic conformal (2sp)"}},
    {MethodCode::MercatorA, ScaledOrigin, {"mercator (variant a)", "mercator"}},
    {MethodCode::MercatorB, OneParallel, {"mercator (variant b)"}},
    {MethodCode::CassiniSoldner, PlainOrigin, {"cassini-soldner", "cassini"}},
    {MethodCode::TransverseMercator,
     ScaledOrigin,
     {"transverse mercator", "gauss-boaga", "gauss-krüger", "gauss kruger", "tm"}},
    {MethodCode::TransverseMercatorSouthOrientated,
     ScaledOrigin,
     {"transverse mercator (south orientated)", "gauss-conform"}},
    {MethodCode::ObliqueStereographic, ScaledOrigin, {"oblique stereographic"}},
    {MethodCode::PolarStereographicA, ScaledOrigin, {"polar stereographic (variant a)", "polar stereographic a"}},
    {MethodCode::NewZealandMapGrid, PlainOrigin, {"new zealand map grid", "nzmg"}},
    {MethodCode::HotineObliqueMercatorA,
     HotineA,
     {"hotine oblique mercator (variant a)", "rectified skew orthomorphic",
      "rectified skew orthomorphic natural origin"}},
    {MethodCode::HotineObliqueMercatorB,
     HotineB,
     {"hotine oblique mercator (variant b)", "rectified skew orthomorphic center"}},
    {MethodCode::AmericanPolyconic, PlainOrigin, {"american polyconic", "polyconic"}},
    {MethodCode::LambertAzimuthalEqualArea, PlainOrigin, {"lambert azimuthal equal area"}},
    {MethodCode::AlbersEqualArea, TwoParallels, {"albers equal area", "albers"}},
    {MethodCode::PolarStereographicB,
     PolarB,
     {"polar stereographic (variant b)", "polar stereographic b", "stereographic north pole",
      "stereographic south pole"}},
    {MethodCode::PolarStereographicC, PolarC, {"polar stereographic (variant c)", "polar stereographic c"}},
};

/// A name that means another method where the file has a certain parameter.
struct SecondMeaning {
    // Compared directly with the result of `Plain`, so it must be in lower case with blanks.
    std::string_view name;
    int parameterCode;
    int methodCode;
};

constexpr SecondMeaning SecondMeanings[] = {
    {"lambert conformal conic", LatitudeOfStandardParallel2, MethodCode::LambertConic2SP},
    {"mercator", LatitudeOfStandardParallel1, MethodCode::MercatorB},
};

/// Under the dataset's names for these, GDAL loses parameters.
struct WrittenName {
    int methodCode;
    // Returned as it stands, without `Underscored`, so it carries its own capitals and
    // underscores. In plain form it must also be found by `GetMethodCode`, or the program couldn't
    // read back what it writes.
    std::string_view name;
};

constexpr WrittenName WrittenNames[] = {
    {MethodCode::LambertConic2SP, "Lambert_Conformal_Conic"},
    {MethodCode::MercatorB, "Mercator"},
    {MethodCode::AlbersEqualArea, "Albers"},
    {MethodCode::HotineObliqueMercatorA, "Rectified_Skew_Orthomorphic_Natural_Origin"},
    {MethodCode::HotineObliqueMercatorB, "Rectified_Skew_Orthomorphic_Center"},
};

// The reverse of the blanks in the tables: "central meridian" becomes "central_meridian".
std::string Underscored(std::string_view name) { return Utils::ReplaceText(Utils::LowerCase(name), " ", "_"); }

// Makes "Gauss_Kruger" into "gauss kruger". The capital Ü is replaced separately, so that
// "GAUSS-KRÜGER" matches even if lowering the case leaves that letter alone.
std::string Plain(std::string_view name) {
    return Utils::ReplaceText(Utils::ReplaceText(Utils::LowerCase(name), "_", " "), "Ü", "ü");
}

// `names` must already be plain; only `name` is converted. The test for an empty name is needed
// because the unused places of a `Names` array are empty and would match it.
bool Holds(std::span<const std::string_view> names, std::string_view name) {
    return !name.empty() && std::ranges::find(names, Plain(name)) != names.end();
}

// Gives a pointer into the constant table, or null for an unknown code.
const Parameter *FindParameter(int code) {
    const auto *const found = std::ranges::find(Parameters, code, &Parameter::code);
    return found == std::end(Parameters) ? nullptr : found;
}

} // namespace

int GetMethodCode(std::string_view name, std::span<const std::string_view> parameterNames) {
    // These must come first, because both names also stand in `Methods`. "Mercator" with
    // "Standard_Parallel_1" among the parameters gives variant B here; without it the search below
    // gives variant A. In the same way "Lambert_Conformal_Conic" needs a second parallel to become
    // the 2SP method.
    for (const SecondMeaning &meaning : SecondMeanings) {
        const auto decides = [&](std::string_view given) { return IsParameterName(meaning.parameterCode, given); };
        if (Plain(name) == meaning.name && std::ranges::any_of(parameterNames, decides)) {
            return meaning.methodCode;
        }
    }
    const auto *const found = std::ranges::find_if(Methods, [&](const Method &one) { return Holds(one.names, name); });
    return found == std::end(Methods) ? 0 : found->code;
}

std::span<const int> GetMethodParameters(int methodCode) {
    const auto *const found = std::ranges::find(Methods, methodCode, &Method::code);
    return found == std::end(Methods) ? std::span<const int>() : found->parameters;
}

int GetParameterCode(int methodCode, std::string_view name) {
    // Method 0 has an empty list, so with an unknown method each name gives 0.
    for (const int code : GetMethodParameters(methodCode)) {
        if (IsParameterName(code, name)) {
            return code;
        }
    }
    return 0;
}

int GetParameterUnitCode(int parameterCode) {
    const Parameter *const parameter = FindParameter(parameterCode);
    return parameter ? parameter->unitCode : 0;
}

bool IsParameterName(int parameterCode, std::string_view name) {
    const Parameter *const parameter = FindParameter(parameterCode);
    return parameter && Holds(parameter->names, name);
}

std::string EsriMethodName(std::string_view name, int methodCode, bool southern) {
    // Both poles share one code, so the table can't hold the name to write. Reading accepts either
    // name for this method.
    if (methodCode == MethodCode::PolarStereographicB) {
        return southern ? "Stereographic_South_Pole" : "Stereographic_North_Pole";
    }
    if (const auto *const own = std::ranges::find(WrittenNames, methodCode, &WrittenName::methodCode);
        own != std::end(WrittenNames)) {
        return std::string(own->name);
    }
    // The last resort: a known method gets its first table name, so Transverse Mercator becomes
    // "transverse_mercator"; an unknown one keeps the given name, in lower case with underscores.
    const auto *const method = std::ranges::find(Methods, methodCode, &Method::code);
    return Underscored(method == std::end(Methods) ? name : method->names.front());
}

std::string EsriParameterName(std::string_view name, int parameterCode) {
    // The table lists this name second, so the general rule below would write
    // "angle_from_rectified_to_skew_grid".
    if (parameterCode == AngleFromRectifiedToSkewGrid) {
        return "XY_Plane_Rotation";
    }
    const Parameter *const parameter = FindParameter(parameterCode);
    return Underscored(parameter ? parameter->names.front() : name);
}

bool IsWGS84DatumName(std::string_view name) {
    constexpr std::string_view WGS84Names[] = {"wgs 1984", "wgs 84", "wgs84", "world geodetic system 1984",
                                               "world geodetic system 1984 ensemble"};
    // `Holds` applies `Plain` once more, which changes nothing in a name that is plain already.
    return Holds(WGS84Names, PlainDatumName(name));
}

std::string PlainDatumName(std::string_view name) {
    // The prefix has to go before `Plain` turns its underscore into a blank: "D_WGS_1984" becomes
    // "WGS_1984" and then "wgs 1984".
    return Plain(Utils::BeginsWithText(name, "D_") ? name.substr(2) : name);
}

} // namespace App::Shapefiles
