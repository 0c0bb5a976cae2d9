/*
 * Turns the numeric codes and words of a header into EPSG enumerations, and its typed values into
 * numbers for a given unit. The lookups keep no state and answer an unlisted code with a default
 * instead of an error. ValueInUnit asks SexagesimalUnitOfDataType how an angle was packed and goes
 * through radians where the packing has to change.
 */
#include "px11/mapping/header_codes.h"

#include "epsg/entities/epsg_entities.h"
#include "foundation/text/string_utils.h"

namespace Domain {

using namespace EPSG;

UOMType UOMTypeOfQuantity(std::string_view quantityName) {
    for (const UOMType type : {UOMType::Time, UOMType::Scale, UOMType::Angle, UOMType::Length}) {
        if (Utils::ContainsText(quantityName, UOMTypeName(type), true)) {
            return type;
        }
    }
    return UOMType::Other;
}

CoordSysType CoordSysTypeOfHeader(int typeCode) {
    using enum CoordSysType;
    // Indexed by code less one: 1 gives Affine and 6 Ordinal, while 0 and 7 are out of range.
    constexpr CoordSysType Types[] = {Affine, Cartesian, Ellipsoidal, Polar, Vertical, Ordinal};
    return typeCode >= 1 && typeCode <= std::ssize(Types) ? Types[typeCode - 1] : Cartesian;
}

CRSKind CRSKindOfHeader(int typeCode) {
    using enum CRSKind;
    // 9 to 11 are the dynamic CRSs, 12 is projected with heights.
    constexpr CRSKind Kinds[] = {Projected, Geographic2D, Geographic3D, Geocentric,   Vertical,   Engineering,
                                 Compound,  Derived,      Geographic2D, Geographic3D, Geocentric, Projected};
    return typeCode >= 1 && typeCode <= std::ssize(Kinds) ? Kinds[typeCode - 1] : Geographic2D;
}

CoordOpType TypeOfHeaderTransformation(int methodCode) {
    return methodCode == MethodCode::Geographic3DTo2D ? CoordOpType::Conversion : CoordOpType::Transformation;
}

int SexagesimalUnitOfDataType(Px11::VariantDataType type) {
    switch (type) {
    case Px11::VariantDataType::SexagesimalDM:
        return UnitCode::SexagesimalDM;
    case Px11::VariantDataType::SexagesimalDMS:
        return UnitCode::SexagesimalDMS;
    case Px11::VariantDataType::SexagesimalDMSS:
        return UnitCode::SexagesimalDMSs;
    default:
        return 0;
    }
}

double ValueInUnit(const Px11::Variant &value, const UOM &unit) {
    using enum Px11::VariantDataType;
    const Px11::VariantDataType type = value.GetDataType();
    const double number = value.GetValue();
    // Leaves before any conversion, which would scale the null value into something that looks
    // like a number.
    if (!value.HasValue()) {
        return number;
    }
    UOM written;
    written.code = SexagesimalUnitOfDataType(type);
    if (written.code != 0 && written.code != unit.code) {
        const double radians = written.ToStandardUnit(number);
        // A unit that isn't sexagesimal gets decimal degrees: 30 degrees 30 minutes comes out as
        // 30.5.
        return unit.IsSexagesimalUnit() ? unit.FromStandardUnit(radians) : radians / App::DegToRad;
    }
    // Compares enumerators as a range, so it depends on their order in VariantDataType.
    const bool isDegrees = type >= DegreeHemisphere && type <= HemisphereDegreeMinuteSecond;
    return isDegrees && unit.IsSexagesimalUnit() ? unit.FromStandardUnit(number * App::DegToRad) : number;
}

} // namespace Domain
