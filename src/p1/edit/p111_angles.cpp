#include "p1/edit/p111_angles.h"

#include "epsg/entities/epsg_entities.h"
#include "foundation/text/number_text.h"
#include "p1/p111/crs_summary.h"
#include "px11/mapping/header_codes.h"

#include <cmath>
#include <numbers>

namespace Domain {

std::string P111AngleText(const CRSSummary &crs, int coordinate, double latitude, double longitude) {
    const bool isLatitude = (coordinate == 0) == crs.northFirst;
    const double radians = isLatitude ? latitude : std::remainder(longitude, 2 * std::numbers::pi);
    const Px11::VariantDataType type = crs.angleTypes.at(static_cast<std::size_t>(coordinate));
    if (type == Px11::VariantDataType::FloatingPoint) {
        return Utils::FormatFixed(radians / crs.radiansPerUnit, crs.radiansPerUnit == 1 ? 10 : 8);
    }
    EPSG::UOM unit;
    unit.code = SexagesimalUnitOfDataType(type);
    const double value = unit.code != 0 ? unit.FromStandardUnit(radians) : radians / crs.radiansPerUnit;
    return Px11::Variant(value, type, isLatitude ? Px11::Hemisphere::Latitude : Px11::Hemisphere::Longitude).GetText();
}

} // namespace Domain
