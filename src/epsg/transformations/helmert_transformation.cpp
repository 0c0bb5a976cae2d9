/*
 * Turns the parameters of an operation into one matrix with an offset and leaves the work on
 * points to the Cartesian base class. With constant parameters that is all. With rates, the values
 * are first brought to years, and AtEpoch then makes a new transformation for a date instead of
 * changing the present one. Until a date is given, the parameters apply as they are at the
 * reference epoch.
 */
#include "epsg/transformations/cartesian_coordinate_transformation.h"

/// Geocentric translations and Helmert's transformation with seven and fifteen parameters: EPSG Guidance Note 7-2,
/// methods 1031, 1033, 1032 and 1053 with their kin.
namespace Domain::EPSG {

namespace {

/// Rates per year and the epoch as a decimal year. The dataset's units make seconds of years; values that a user gave
/// without a unit are in years already.
TransformationDefinition InYears(TransformationDefinition definition) {
    constexpr double SecondsPerYear = 31556925.445;
    for (auto &[code, value] : definition.parameters) {
        // The unit is known to the stored parameter value alone, so it is looked up there by its
        // code.
        const CoordOpParmVal *const stored = definition.operation.FindParmValue(code);
        // The range test relies on the codes of the rates and of the epoch lying together, with
        // the epoch last.
        if (stored && stored->uom && code >= ParmCode::XTranslationRate && code <= ParmCode::ReferenceEpoch) {
            // An epoch of 2010 years arrives as 2010 * 31556925.445 seconds and is divided back to
            // 2010. A rate is per second and has to grow by the same factor to count per year.
            value = code == ParmCode::ReferenceEpoch ? value / SecondsPerYear : value * SecondsPerYear;
        }
    }
    return definition;
}

struct HelmertParameters {
    double translation[3];
    double rotation[3]; ///< of the position vector
    double scaleDifference;

    GeocentricShift GetShift() const {
        GeocentricShift shift = GeocentricShift::Rotation(rotation[0], rotation[1], rotation[2], scaleDifference);
        std::copy(std::begin(translation), std::end(translation), shift.offset.begin());
        return shift;
    }
};

/// `codes` are the parameters in the order of the record above.
HelmertParameters ReadParameters(const TransformationDefinition &definition, const std::array<int, 7> &codes) {
    // Coordinate frame methods turn the axes instead of the position vector, which is the same
    // rotation with the opposite sign: an angle of 2 is kept as -2. Rates are read through here as
    // well and so get the same sign as their angles.
    const double sign = IsCoordinateFrameMethod(definition.operation.method->code) ? -1 : 1;
    return {{definition[codes[0]], definition[codes[1]], definition[codes[2]]},
            {sign * definition[codes[3]], sign * definition[codes[4]], sign * definition[codes[5]]},
            definition[codes[6]]};
}

HelmertParameters ReadParameters(const TransformationDefinition &definition) {
    return ReadParameters(definition,
                          {ParmCode::XTranslation, ParmCode::YTranslation, ParmCode::ZTranslation, ParmCode::XRotation,
                           ParmCode::YRotation, ParmCode::ZRotation, ParmCode::ScaleDifference});
}

// Keeps the parameters beside the finished shift, because a new date needs them one by one.
class TD_Geocen_CoordinateTransformation final : public CartesianCoordinateTransformation {
  public:
    /// The definition counts in years.
    explicit TD_Geocen_CoordinateTransformation(const TransformationDefinition &definition)
        : CartesianCoordinateTransformation(definition, ReadParameters(definition).GetShift()),
          parameters_(ReadParameters(definition)),
          ratesPerYear_(
              ReadParameters(definition, {ParmCode::XTranslationRate, ParmCode::YTranslationRate,
                                          ParmCode::ZTranslationRate, ParmCode::XRotationRate, ParmCode::YRotationRate,
                                          ParmCode::ZRotationRate, ParmCode::ScaleDifferenceRate})),
          referenceEpoch_(definition[ParmCode::ReferenceEpoch]) {}

    std::optional<double> GetParameterEpoch() const override { return referenceEpoch_; }

    // Counts from the reference epoch in each call: with 2010 as reference, a translation of 0.1
    // and a rate of 0.002 give 0.12 for 2020. The copy keeps the original parameters and just its
    // shift is replaced, so asking the result for another year doesn't add up the two spans. Years
    // before the reference give a negative span.
    std::unique_ptr<CoordinateTransformation> AtEpoch(double decimalYear) const override {
        const double years = decimalYear - referenceEpoch_;
        HelmertParameters now = parameters_;
        for (int i = 0; i < 3; ++i) {
            now.translation[i] += years * ratesPerYear_.translation[i];
            now.rotation[i] += years * ratesPerYear_.rotation[i];
        }
        now.scaleDifference += years * ratesPerYear_.scaleDifference;
        auto dated = std::make_unique<TD_Geocen_CoordinateTransformation>(*this);
        dated->SetShift(now.GetShift());
        return dated;
    }

  private:
    HelmertParameters parameters_;
    HelmertParameters ratesPerYear_;
    double referenceEpoch_; ///< decimal year
};

} // namespace

std::unique_ptr<CoordinateTransformation>
MakeParm7_CoordinateTransformation(const TransformationDefinition &definition) {
    return std::make_unique<CartesianCoordinateTransformation>(definition, ReadParameters(definition).GetShift());
}

std::unique_ptr<CoordinateTransformation>
MakeTD_Geocen_CoordinateTransformation(const TransformationDefinition &definition) {
    // The conversion to years has to come first, since AtEpoch multiplies the rates by a
    // difference of decimal years.
    return std::make_unique<TD_Geocen_CoordinateTransformation>(InYears(definition));
}

} // namespace Domain::EPSG
