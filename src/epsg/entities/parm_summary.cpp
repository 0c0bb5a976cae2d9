/*
 * Turns the parameters of an operation's method into rows that each pair a text with the code of
 * its unit. The parameter's default unit picks the unit to show, and the stored value's unit
 * replaces it where the two measure different things. A value whose unit changes goes through the
 * standard unit, while others keep the text that the parameter itself formats.
 */
#include "epsg/entities/parm_summary.h"

#include "epsg/entities/epsg_entities.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/string_utils.h"

#include <numbers>

namespace Domain::EPSG {

namespace {

struct ShownUnit {
    int code = 0;
    UOMType type = UOMType::Other;
    // Multiplies a value in radians, metres or plain scale: one radian gives 57.29578 degrees or
    // 206264.8 arc-seconds.
    double perStandardUnit = 1;
};

constexpr ShownUnit Degree = {UnitCode::Degree, UOMType::Angle, 180 / std::numbers::pi};

/// `Other` for parameters whose values are shown as stored.
ShownUnit ShownUnitOf(const CoordOpParm &parameter, const UOM *lengthUnit) {
    switch (parameter.GetDefaultUOMCode()) {
    case UnitCode::DegreeMinuteSecondHemisphere:
    case UnitCode::DegreeMinuteSecond:
    case UnitCode::Degree:
        return Degree;
    case UnitCode::ArcSecond:
        return {UnitCode::ArcSecond, UOMType::Angle, Degree.perStandardUnit * 3600};
    case UnitCode::Metre:
        return lengthUnit ? ShownUnit{lengthUnit->code, UOMType::Length, lengthUnit->FromStandardUnit(1)}
                          : ShownUnit{UnitCode::Metre, UOMType::Length};
    case UnitCode::Unity:
        return {UnitCode::Unity, UOMType::Scale};
    case UnitCode::PartsPerMillion:
        return {UnitCode::PartsPerMillion, UOMType::Scale, 1e6};
    default:
        return {};
    }
}

ParmSummary Summarise(const CoordOpParm &parameter, const CoordOpParmVal *value, const UOM *lengthUnit) {
    ParmSummary summary{{parameter.code, parameter.name}, parameter.FormatValue(value), 0};
    // Such a row keeps the text of `FormatValue` and the unit code 0, since there is nothing to
    // convert.
    if (!value || !value->uom || parameter.IsFileParameter()) {
        return summary;
    }
    const UOM &unit = *value->uom;
    ShownUnit shown = ShownUnitOf(parameter, lengthUnit);
    if (shown.type != unit.type) {
        // Nobody reads 46.3 as 46 degrees and 30 minutes, whatever the parameter.
        shown = unit.IsSexagesimalUnit() ? Degree : ShownUnit{unit.code, unit.type};
    }
    summary.unitCode = shown.code;
    if (shown.code != unit.code) {
        // A stored 46.3 in degrees and minutes becomes 46.5 degrees here. Rounding to twelve
        // decimals removes the tail that the way through radians leaves.
        const double converted = unit.ToStandardUnit(value->value) * shown.perStandardUnit;
        summary.value = Utils::FormatAtLeast(Utils::RoundToDecimals(converted, 12), parameter.GetValueDecimals());
    }
    return summary;
}

} // namespace

std::vector<ParmSummary> SummariseParameters(const CoordOp &operation, const UOM *lengthUnit) {
    std::vector<ParmSummary> rows;
    if (operation.method) {
        for (const CoordOpParm &parameter : operation.method->parameters) {
            rows.push_back(Summarise(parameter, operation.FindParmValue(parameter.code), lengthUnit));
        }
    }
    return rows;
}

} // namespace Domain::EPSG
