#include "px11/integrity/point_comparison.h"

#include "epsg/projections/projection.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "foundation/text/number_text.h"
#include "px11/mapping/axis_order.h"
#include "px11/mapping/header_codes.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>
#include <optional>

namespace Domain {

namespace {

using namespace EPSG;
using App::NullValue;
using Px11::Variant;

constexpr double EarthRadius = 6378137;
constexpr double HeightTolerance = 0.1;

bool HorizontalIs(const CoordRefSys &crs, bool (CoordRefSys::*test)() const) {
    const CoordRefSys *part = HorizontalPart(crs);
    return part && (part->*test)();
}

/// A chain reads and writes each kind of CRS in values of its own.
struct ChainValues {
    std::array<double, 3> geographic = {NullValue, NullValue, NullValue}; ///< I and J of a bin grid too
    std::array<double, 3> grid = geographic;
    std::array<double, 3> geocentric = geographic;

    std::array<double, 3> &For(const CoordRefSys &crs) {
        return HorizontalIs(crs, &CoordRefSys::IsProjected) ? grid : crs.IsGeocentric() ? geocentric : geographic;
    }
};

/// With a third value where there is one to compare; none when the chain fails.
std::optional<HeaderPoint> Convert(CustomConcatenatedOperation &chain, const HeaderPoint &source,
                                   const CoordRefSys &target) {
    ChainValues values;
    values.For(*source.crs) = source.values;
    auto &[latitude, longitude, height] = values.geographic;
    const bool hasTargetHeight = HorizontalIs(target, &CoordRefSys::IsGeographic3D);
    bool isConverted = false;
    if (source.crs->IsGeocentric() || target.IsGeocentric()) {
        auto &[x, y, z] = values.geocentric;
        height = height == NullValue ? 0 : height; // a point without one lies on the ellipsoid
        isConverted = chain.TransformToGeocentric(latitude, longitude, height, x, y, z);
    } else {
        const bool is3D = hasTargetHeight && HorizontalIs(*source.crs, &CoordRefSys::IsGeographic3D);
        height = is3D ? height : NullValue;
        isConverted = chain.TransformWithHeight(latitude, longitude, height, values.grid[0], values.grid[1]);
    }
    if (!isConverted) {
        return std::nullopt;
    }
    HeaderPoint result{&target, values.For(target)};
    result.values[2] = hasTargetHeight || target.IsGeocentric() ? result.values[2] : NullValue;
    return result;
}

/// 180 degrees east are 180 degrees west.
double LongitudeDifference(double longitude1, double longitude2) {
    return std::abs(std::remainder(longitude1 - longitude2, 2 * std::numbers::pi));
}

/// Between two points of one CRS, without their signs.
std::array<double, 3> Differences(const HeaderPoint &a, const HeaderPoint &b) {
    std::array<double, 3> differences{};
    for (std::size_t i = 0; i < differences.size(); ++i) {
        differences[i] = std::abs(a.values[i] - b.values[i]);
    }
    constexpr double FarApart = 1'000'000; // metres or feet
    if (HorizontalIs(*a.crs, &CoordRefSys::IsGeographic)) {
        differences[1] = LongitudeDifference(a.values[1], b.values[1]);
    } else if (HorizontalIs(*a.crs, &CoordRefSys::IsProjected) && differences[0] > FarApart) {
        // A map of the whole earth has the meridian of 180 degrees at both of its edges.
        const CoordRefSys *part = HorizontalPart(*a.crs);
        std::string error;
        const auto map = CreateProjection(part, error);
        GeographicPoint one;
        GeographicPoint other;
        if (map && map->GridToGeographic(a.values[0], a.values[1], one.latitude, one.longitude) &&
            map->GridToGeographic(b.values[0], b.values[1], other.latitude, other.longitude)) {
            const double radius = EarthRadius / part->GetLinearUnitFactor();
            differences[0] = radius * std::cos(one.latitude) * LongitudeDifference(one.longitude, other.longitude);
            differences[1] = radius * std::abs(one.latitude - other.latitude);
        }
    }
    return differences;
}

/// By how much a converted point may differ from the one in the header.
std::array<double, 3> Tolerances(CustomConcatenatedOperation &chain, const HeaderPoint &source,
                                 const HeaderPoint &converted, const HeaderPoint &inFile) {
    const double resolution = converted.crs->GetResolution();
    std::array<double, 3> tolerances = {resolution, resolution, HeightTolerance};
    if (HorizontalIs(*converted.crs, &CoordRefSys::IsGeographic)) {
        tolerances[0] = resolution * App::DegToRad;
        tolerances[1] = tolerances[0] / std::cos(converted.values[0]);
    }
    const auto widen = [&](const std::array<double, 3> &by) {
        std::ranges::transform(tolerances, by, tolerances.begin(), std::plus());
    };
    widen(inFile.rounding);
    for (std::size_t i = 0; i < source.values.size(); ++i) {
        HeaderPoint rounded = source;
        rounded.values[i] += source.rounding[i];
        if (const auto moved = Convert(chain, rounded, *converted.crs)) {
            widen(Differences(*moved, converted));
        }
    }
    chain.ClearError();
    return tolerances;
}

/// Angles in the units of their axes; still the latitude first.
HeaderPoint InAxisUnits(HeaderPoint point) {
    if (HorizontalIs(*point.crs, &CoordRefSys::IsGeographic)) {
        const CoordinatePair inFile = ToAxisOrder(*point.crs, {point.values[0], point.values[1]});
        const bool keepsOrder = IsNorthFirst(*point.crs);
        point.values[0] = keepsOrder ? inFile.first : inFile.second;
        point.values[1] = keepsOrder ? inFile.second : inFile.first;
    }
    return point;
}

std::string FormatConversionValues(const HeaderPoint &point) {
    const auto &[first, second, third] = InAxisUnits(point).values;
    const int decimals = point.crs->GetDecimals();
    return Utils::FormatFixed(first, decimals) + " , " + Utils::FormatFixed(second, decimals) +
           (third == NullValue ? "" : " , " + Utils::FormatFixed(third, 1));
}

/// How far missing digits may move a point: two metres on the ground, in the unit of its coordinates. Bins are whole
/// numbers by nature.
double GreatestRounding(const CoordRefSys *part) {
    constexpr double Metres = 2;
    return !part || part->IsEngineering() ? 0
           : part->IsGeographic()         ? Metres / EarthRadius
                                          : Metres / part->GetLinearUnitFactor();
}

/// The value as it would be with another last digit: "12 30 05.1 N" for "12 30 05.2 N", "1.4E+2" for "1.5E+2".
Variant WithOtherLastDigit(const Variant &value) {
    constexpr char Digits[] = "0123456789";
    std::string text = value.GetText();
    const std::size_t exponent = text.find_first_of("Ee", text.find_first_of(Digits)); // or the letter of the east
    const std::size_t last = text.find_last_of(Digits, exponent);
    if (last != std::string::npos) {
        text[last] = static_cast<char>(text[last] == '0' ? '1' : text[last] - 1); // no minute becomes 60
    }
    return {text, value.GetDataType()};
}

} // namespace

HeaderPoint ReadHeaderPoint(const CoordRefSys &crs, const Variant &coordinate1, const Variant &coordinate2,
                            const Variant &coordinate3) {
    const CoordRefSys *part = HorizontalPart(crs);
    const auto onAxis = [&](const Variant &value, CoordAxis *CoordSys::*member) {
        const CoordAxis *axis = part && part->coordSys ? part->coordSys->*member : nullptr;
        return axis && axis->uom ? ValueInUnit(value, *axis->uom) : value.GetValue();
    };
    const auto read = [&](const Variant &first, const Variant &second, const Variant &third) {
        const CoordinatePair pair =
            FromAxisOrder(crs, {onAxis(first, &CoordSys::axis1), onAxis(second, &CoordSys::axis2)});
        return std::array{pair.first, pair.second, third.GetValue()};
    };
    HeaderPoint point{&crs, read(coordinate1, coordinate2, coordinate3)};
    const std::array next =
        read(WithOtherLastDigit(coordinate1), WithOtherLastDigit(coordinate2), WithOtherLastDigit(coordinate3));
    for (std::size_t i = 0; i < next.size(); ++i) {
        point.rounding[i] = std::abs(next[i] - point.values[i]) / 2;
    }
    // Programs leave out zeros at the end: the other coordinate may tell how many digits were meant.
    point.rounding[0] = point.rounding[1] = std::min({point.rounding[0], point.rounding[1], GreatestRounding(part)});
    return point;
}

bool IsPreferredSourceCRS(const CoordRefSys &a, const CoordRefSys &b) {
    const auto rank = [](const CoordRefSys *crs) {
        return crs->IsGeographic() ? 3 : crs->IsGeocentric() ? 2 : crs->IsProjected() ? 1 : 0;
    };
    return !HorizontalPart(a) || !HorizontalPart(b) || rank(HorizontalPart(a)) >= rank(HorizontalPart(b));
}

std::string ComparePointConversion(CustomConcatenatedOperation &chain, const HeaderPoint &source,
                                   const HeaderPoint &target) {
    const std::optional<HeaderPoint> converted = Convert(chain, source, *target.crs);
    if (!converted) {
        std::string error = chain.GetErrorText();
        chain.ClearError();
        return error;
    }
    HeaderPoint inFile = target;
    inFile.values[2] = converted->values[2] == NullValue ? NullValue : target.values[2];
    const std::array differences = Differences(*converted, inFile);
    const std::array tolerances = Tolerances(chain, source, *converted, inFile);
    if (std::ranges::equal(differences, tolerances, std::less_equal())) {
        return {};
    }
    return "conversion results differ:\n    value in file:    " + FormatConversionValues(inFile) +
           "\n    value calculated: " + FormatConversionValues(*converted);
}

} // namespace Domain
