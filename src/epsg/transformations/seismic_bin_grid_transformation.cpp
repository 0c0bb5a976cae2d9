/*
 * Converts positions between map coordinates and bin grid coordinates by a shift, a rotation and a
 * scale for each axis. The constructor takes the direction from the kinds of the two CRSs, checks
 * the parameters and reduces them to a few factors, which Convert then applies to one point at a
 * time. Between the two systems all lengths are in metres.
 */
#include "epsg/transformations/transformation_method.h"

namespace Domain::EPSG {

/// Between a projected CRS and the seismic bin grid that is laid out on it. EPSG Guidance Note 7-2, methods 9666 and
/// 1049.
class SeismicBinGridCoordinateTransformation final
    : public TransformationMethod<SeismicBinGridCoordinateTransformation> {
  public:
    explicit SeismicBinGridCoordinateTransformation(const TransformationDefinition &definition)
        : originI_(definition[ParmCode::BinGridOriginI]), originJ_(definition[ParmCode::BinGridOriginJ]),
          originEasting_(definition[ParmCode::BinGridOriginEasting]),
          originNorthing_(definition[ParmCode::BinGridOriginNorthing]) {
        const CoordRefSys *const input = definition.inputCRS;
        const CoordRefSys *const output = definition.outputCRS;
        // The input CRS decides the direction; `definition.inverse` isn't consulted.
        toBinGrid_ = input && input->IsProjected();
        if (!input || !output ||
            !(toBinGrid_ ? output->IsEngineering() : input->IsEngineering() && output->IsProjected())) {
            throw TransformationError("Bin grid transformation must be applied to one projected and one bin grid CRS");
        }
        const double scale = definition[ParmCode::BinGridScaleFactor];
        const double widthI = definition[ParmCode::BinWidthI];
        const double widthJ = definition[ParmCode::BinWidthJ];
        const double incrementI = definition[ParmCode::BinNodeIncrementI];
        const double incrementJ = definition[ParmCode::BinNodeIncrementJ];
        // Convert divides by the products of these values, so none may be 0. Written as a negated
        // comparison, the width test also rejects NaN.
        if (!(widthI > 0 && widthJ > 0) || scale == 0 || incrementI == 0 || incrementJ == 0) {
            throw TransformationError(definition.operation.name +
                                      "\n\nBin widths must be above 0, scale factor and node increments not 0");
        }
        // The I-axis lies right of the J-axis, or left of it.
        const int side = definition.operation.method->code == MethodCode::BinGridLeftHanded ? -1 : 1;
        // Bins 25 m wide with a scale of 1 and a node increment of 1 give 25 metres per I, with an
        // increment of 2 they give 12.5. A left-handed grid makes this negative, so Convert needs
        // no case for it.
        metresPerI_ = side * scale * widthI / incrementI;
        metresPerJ_ = scale * widthJ / incrementJ;
        sinBearing_ = std::sin(definition[ParmCode::BinGridBearingJ]);
        cosBearing_ = std::cos(definition[ParmCode::BinGridBearingJ]);
        metresPerUnit_ = (toBinGrid_ ? input : output)->GetLinearUnitFactor();
    }

    GeodeticPoint Convert(GeodeticPoint point) const {
        if (toBinGrid_) {
            // The origin is in metres, so the coordinate is converted before the subtraction: 1000
            // international feet become 304.8 m.
            const double easting = point.latitude * metresPerUnit_ - originEasting_;
            const double northing = point.longitude * metresPerUnit_ - originNorthing_;
            // With a bearing of 90° the J-axis points east. A point 100 m east of the origin then
            // has no share in I, and at 25 metres per J it lies 4 above the origin's J.
            return {originI_ + (easting * cosBearing_ - northing * sinBearing_) / metresPerI_,
                    originJ_ + (easting * sinBearing_ + northing * cosBearing_) / metresPerJ_, point.height};
        }
        const double alongI = (point.latitude - originI_) * metresPerI_;
        const double alongJ = (point.longitude - originJ_) * metresPerJ_;
        // The inverse of the rotation above: those 4 units of J are 100 m along J, which the sine
        // turns into 100 m of easting. The division comes last, as the origin is added in metres.
        return {(originEasting_ + alongI * cosBearing_ + alongJ * sinBearing_) / metresPerUnit_,
                (originNorthing_ - alongI * sinBearing_ + alongJ * cosBearing_) / metresPerUnit_, point.height};
    }

  private:
    double originI_;
    double originJ_;
    double originEasting_;  ///< metres
    double originNorthing_; ///< metres
    // Signed, and never 0 once constructed.
    double metresPerI_;
    double metresPerJ_;
    double sinBearing_; ///< of the J-axis, clockwise from grid north
    double cosBearing_;
    double metresPerUnit_; ///< of the projected CRS
    bool toBinGrid_;
};

std::unique_ptr<CoordinateTransformation>
MakeSeismicBinGridCoordinateTransformation(const TransformationDefinition &definition) {
    return std::make_unique<SeismicBinGridCoordinateTransformation>(definition);
}

} // namespace Domain::EPSG
