#pragma once

#include "epsg/transformations/coordinate_transformation.h"

#include <cassert>
#include <cmath>
#include <limits>
#include <map>
#include <stdexcept>

/// For the files that hold a transformation method each. To add one, write its class in a .cpp file of its own, declare
/// its maker below and enter it in the table of coordinate_transformation.cpp.
namespace Domain::EPSG {

/// On a bin grid latitude and longitude are I and J, on a projected CRS easting and northing.
struct GeodeticPoint {
    double latitude = 0;  ///< radians
    double longitude = 0; ///< radians from the CRS's own prime meridian
    double height = 0;    ///< metres above the ellipsoid
};

/// What a transformation is made of.
struct TransformationDefinition {
    const CoordOp &operation; ///< only while the transformation is being made
    bool inverse = false;
    /// By parameter code, in metres, radians and unity. Where the method is reversed by taking negative values, they
    /// are that already.
    std::map<int, double> parameters;
    const CoordRefSys *inputCRS = nullptr; ///< null for a conversion, which can stand between any two CRSs
    const CoordRefSys *outputCRS = nullptr;
    std::string dataFolder;

    /// The parameter of this code, 0 when there is none.
    double operator[](int parameterCode) const {
        const auto found = parameters.find(parameterCode);
        return found == parameters.end() ? 0 : found->second;
    }
};

/// Why an operation can't be computed, for the user.
class TransformationError : public std::runtime_error {
  public:
    using std::runtime_error::runtime_error;
};

using TransformationMaker = std::unique_ptr<CoordinateTransformation>(const TransformationDefinition &definition);

/// These raise `TransformationError`.
TransformationMaker MakeParm7_CoordinateTransformation;
TransformationMaker MakeTD_Geocen_CoordinateTransformation;
TransformationMaker MakeMolodensky_Badekas_CoordinateTransformation;
TransformationMaker MakeGeographic2DOffsets_CoordinateTransformation;
TransformationMaker MakeGeogGeocen_CoordinateTransformation;
TransformationMaker MakeGeographic3Dto2D_CoordinateTransformation;
TransformationMaker MakePoly4_CoordinateTransformation;
TransformationMaker MakeNadcon_CoordinateTransformation;
TransformationMaker MakeNTv2_CoordinateTransformation;
TransformationMaker MakeSeismicBinGridCoordinateTransformation;
TransformationMaker MakeConcatenated_CoordinateTransformation;

/// Base of a method's class, which has a function `GeodeticPoint Convert(GeodeticPoint point) const`. A point that the
/// method can't convert gives values that aren't finite.
template <class Method> class TransformationMethod : public CoordinateTransformation {
  protected:
    void TransformAll(std::span<double> latitudes, std::span<double> longitudes,
                      std::span<double> heights) const final {
        assert(latitudes.size() == longitudes.size() && latitudes.size() == heights.size());
        const Method &method = static_cast<const Method &>(*this);
        for (std::size_t i = 0; i < latitudes.size(); ++i) {
            GeodeticPoint point = method.Convert({latitudes[i], longitudes[i], heights[i]});
            if (!std::isfinite(point.latitude + point.longitude + point.height)) {
                point = NoPoint;
            }
            latitudes[i] = point.latitude;
            longitudes[i] = point.longitude;
            heights[i] = point.height;
        }
    }

    static constexpr double NoNumber = std::numeric_limits<double>::quiet_NaN();
    static constexpr GeodeticPoint NoPoint{NoNumber, NoNumber, NoNumber};
};

} // namespace Domain::EPSG
