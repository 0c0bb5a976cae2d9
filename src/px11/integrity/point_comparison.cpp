#include "px11/integrity/point_comparison.h"

#include "epsg/transformations/custom_concatenated_operation.h"
#include "foundation/text/number_text.h"
#include "px11/mapping/axis_order.h"

#include <cmath>
#include <optional>

namespace Domain {

namespace {

using namespace EPSG;
using App::NullValue;

constexpr double HeightTolerance = 0.1;

bool HorizontalIs(const CoordRefSys &crs, bool (CoordRefSys::*test)() const) {
    const CoordRefSys *part = HorizontalPart(crs);
    return part && (part->*test)();
}

/// A chain reads and writes each kind of CRS in values of its own.
struct ChainValues {
    HeaderPoint geographic{nullptr, NullValue, NullValue, NullValue}; ///< I and J of a bin grid too
    HeaderPoint grid = geographic;
    HeaderPoint geocentric = geographic;

    HeaderPoint &For(const CoordRefSys &crs) {
        return HorizontalIs(crs, &CoordRefSys::IsProjected) ? grid : crs.IsGeocentric() ? geocentric : geographic;
    }
};

/// With a third value where there is one to compare; none when the chain fails.
std::optional<HeaderPoint> Convert(CustomConcatenatedOperation &chain, const HeaderPoint &source,
                                   const CoordRefSys &target) {
    ChainValues values;
    values.For(*source.crs) = source;
    double &latitude = values.geographic.first;
    double &longitude = values.geographic.second;
    double &height = values.geographic.third;
    const bool hasTargetHeight = HorizontalIs(target, &CoordRefSys::IsGeographic3D);
    bool isConverted = false;
    if (source.crs->IsGeocentric() || target.IsGeocentric()) {
        HeaderPoint &space = values.geocentric;
        height = height == NullValue ? 0 : height; // a point without one lies on the ellipsoid
        isConverted = chain.TransformToGeocentric(latitude, longitude, height, space.first, space.second, space.third);
    } else {
        const bool is3D = hasTargetHeight && HorizontalIs(*source.crs, &CoordRefSys::IsGeographic3D);
        height = is3D ? height : NullValue;
        isConverted = chain.TransformWithHeight(latitude, longitude, height, values.grid.first, values.grid.second);
    }
    if (!isConverted) {
        return std::nullopt;
    }
    HeaderPoint result = values.For(target);
    result.crs = &target;
    result.third = hasTargetHeight || target.IsGeocentric() ? result.third : NullValue;
    return result;
}

/// Angles in the units of their axes; still the latitude first.
HeaderPoint InAxisUnits(HeaderPoint point) {
    if (HorizontalIs(*point.crs, &CoordRefSys::IsGeographic)) {
        const CoordinatePair inFile = ToAxisOrder(*point.crs, {point.first, point.second});
        const bool keepsOrder = IsNorthFirst(*point.crs);
        point.first = keepsOrder ? inFile.first : inFile.second;
        point.second = keepsOrder ? inFile.second : inFile.first;
    }
    return point;
}

std::string FormatConversionValues(const HeaderPoint &point) {
    const int decimals = point.crs->GetDecimals();
    return Utils::FormatFixed(point.first, decimals) + " , " + Utils::FormatFixed(point.second, decimals) +
           (point.third == NullValue ? "" : " , " + Utils::FormatFixed(point.third, 1));
}

} // namespace

HeaderPoint ReadHeaderPoint(const CoordRefSys &crs, const Px11::Variant &coordinate1, const Px11::Variant &coordinate2,
                            const Px11::Variant &coordinate3) {
    const CoordinatePair pair = FromAxisOrder(crs, {coordinate1.GetValue(), coordinate2.GetValue()});
    return {&crs, pair.first, pair.second, coordinate3.GetValue()};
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
    const HeaderPoint calculated = InAxisUnits(*converted);
    HeaderPoint inFile = InAxisUnits(target);
    inFile.third = calculated.third == NullValue ? NullValue : inFile.third;
    const double tolerance = target.crs->GetResolution();
    if (std::abs(calculated.first - inFile.first) <= tolerance &&
        std::abs(calculated.second - inFile.second) <= tolerance &&
        std::abs(calculated.third - inFile.third) <= HeightTolerance) {
        return {};
    }
    return "conversion results differ:\n    value in file:    " + FormatConversionValues(inFile) +
           "\n    value calculated: " + FormatConversionValues(calculated);
}

} // namespace Domain
