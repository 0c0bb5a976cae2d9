#include "epsg/transformations/transformation_method.h"

namespace Domain::EPSG {

/// Between the geographic and the geocentric CRS of one datum, EPSG method 9602: the point on the ellipsoid stays what
/// it is.
class GeogGeocen_CoordinateTransformation final : public TransformationMethod<GeogGeocen_CoordinateTransformation> {
  public:
    explicit GeogGeocen_CoordinateTransformation(const TransformationDefinition &definition)
        : hasCRSs_(definition.inputCRS && definition.outputCRS) {}

    GeodeticPoint Convert(GeodeticPoint point) const { return hasCRSs_ ? point : NoPoint; }

  private:
    bool hasCRSs_; ///< an operation of the dataset stands for all CRSs and names none
};

std::unique_ptr<CoordinateTransformation>
MakeGeogGeocen_CoordinateTransformation(const TransformationDefinition &definition) {
    return std::make_unique<GeogGeocen_CoordinateTransformation>(definition);
}

/// EPSG method 9659.
class Geographic3Dto2D_CoordinateTransformation final
    : public TransformationMethod<Geographic3Dto2D_CoordinateTransformation> {
  public:
    GeodeticPoint Convert(GeodeticPoint point) const { return {point.latitude, point.longitude, 0}; }
};

std::unique_ptr<CoordinateTransformation>
MakeGeographic3Dto2D_CoordinateTransformation(const TransformationDefinition &) {
    return std::make_unique<Geographic3Dto2D_CoordinateTransformation>();
}

} // namespace Domain::EPSG
