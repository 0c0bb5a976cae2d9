#pragma once

#include "px11/values/variant.h"

#include <array>
#include <map>
#include <string>
#include <string_view>

namespace Domain {

class Px11Header;
class PxRecordsVariantData;

/// A coordinate reference system of the header, as far as positions are read with it.
struct CRSSummary {
    enum class Kind { Other, Projected, Geographic, Vertical };

    Kind kind = Kind::Other;  ///< that of the horizontal part of a compound CRS
    int horizontalNumber = 0; ///< its own number in the header, or that of this part
    std::string name;
    bool northFirst = false;               ///< coordinate 1 is the northing or latitude
    double unitFactor = 1;                 ///< metres per unit of a projected CRS
    double radiansPerUnit = App::DegToRad; ///< of a geographic CRS
    /// How latitude and longitude are written, in their order.
    std::array<Px11::VariantDataType, 2> angleTypes{};

    /// Coordinate 1 or 2 of a geographic CRS in radians; `NoValue` for a text that can't be read.
    double ReadAngle(std::string_view text, int coordinate) const;
};

/// Of a unit of length; 1 for a base unit, and for one that the header doesn't define.
double MetresPerUnit(const Px11Header &header, int unitNumber);

/// By CRS number, from what the header's own records say; the EPSG dataset only supplies axes that they leave out.
std::map<int, CRSSummary> FindCRSs(const Px11Header &header, PxRecordsVariantData &dataTypes);

} // namespace Domain
