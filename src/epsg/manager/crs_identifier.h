#pragma once

#include "epsg/manager/crs_summaries.h"

#include <map>
#include <string>
#include <string_view>

namespace Domain::EPSG {

/// Finds the EPSG CRS that a file header means by a name and an ellipsoid. Names are compared without blanks and the
/// like, and without regard to case: "wgs-84" is "WGS 84". "TIMBALAI 194", as P1/90 cuts it off, is the only one that
/// begins so.
class CRSIdentifier {
  public:
    CRSIdentifier();

    /// The answer has code 0 when no CRS fits. The axis is in the unit of the ellipsoid's definition. The coarse
    /// tolerance doesn't tell the ellipsoids GRS 1980 and WGS 84 apart: it is for headers that give few decimals.
    CRS_Summary IdentifyGeographicCRS(std::string_view name, double semiMajorAxis, double inverseFlattening,
                                      bool coarseTolerance) const;

  private:
    std::map<std::string, std::string, std::less<>> names_; ///< by another form of the name, both without separators
};

} // namespace Domain::EPSG
