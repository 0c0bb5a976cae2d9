/*
 * Shifts points by three constants that are read from the definition once, when the transformation
 * is made.
 */
#include "epsg/transformations/transformation_method.h"

namespace Domain::EPSG {

/// Adds constants to latitude, longitude and height, or to the longitude alone. EPSG Guidance Note 7-2, methods 9601,
/// 9618 and 9619.
class Geographic2DOffsets_CoordinateTransformation final
    : public TransformationMethod<Geographic2DOffsets_CoordinateTransformation> {
  public:
    // The direction isn't looked at here, so the values must come with the sign with which they
    // are to be added.
    explicit Geographic2DOffsets_CoordinateTransformation(const TransformationDefinition &definition)
        : latitude_(definition[ParmCode::LatitudeOffset]), longitude_(definition[ParmCode::LongitudeOffset]),
          height_(definition[ParmCode::GeoidUndulation]) {}

    // Sums aren't wrapped: a longitude of 3.14 moved by 0.01 becomes 3.15, which is beyond pi.
    GeodeticPoint Convert(GeodeticPoint point) const {
        return {point.latitude + latitude_, point.longitude + longitude_, point.height + height_};
    }

  private:
    double latitude_;
    double longitude_;
    double height_;
};

std::unique_ptr<CoordinateTransformation>
MakeGeographic2DOffsets_CoordinateTransformation(const TransformationDefinition &definition) {
    return std::make_unique<Geographic2DOffsets_CoordinateTransformation>(definition);
}

} // namespace Domain::EPSG
