/*
 * Turns a stored operation into a transformation that is ready to run, and holds the conversion
 * functions common to the transformations. Creation looks the method up in a table, checks the
 * CRSs, reads the parameters and hands them to the method's maker; a `TransformationError` on the
 * way becomes a null result with a text. The point functions then work on copies of the caller's
 * values, run `TransformAll` on them and write back only on success. Geocentric x, y and z are
 * converted before and after that call, so the methods themselves see only latitude, longitude and
 * height.
 */
#include "epsg/transformations/coordinate_transformation.h"

#include "epsg/transformations/transformation_method.h"
#include "foundation/app_constants.h"
#include "foundation/math/math_error.h"

#include <algorithm>
#include <iterator>

namespace Domain::EPSG {

namespace {

struct SupportedMethod {
    int code;
    std::size_t parameterCount;
    TransformationMaker *make;
    /// The method inverts its formulas, where others take the negative values of parameters.
    bool invertsExactly = false;
};

// A method can be used only if it is listed here, and an operation must have exactly the number of
// parameters given. Related methods share a maker, so the same maker may get 3 values or 7.
constexpr SupportedMethod SupportedMethods[] = {
    {MethodCode::GeocentricTranslationsGeocentric, 3, MakeParm7_CoordinateTransformation},
    {MethodCode::GeocentricTranslationsGeog3D, 3, MakeParm7_CoordinateTransformation},
    {MethodCode::GeocentricTranslationsGeog2D, 3, MakeParm7_CoordinateTransformation},
    {MethodCode::PositionVectorGeog3D, 7, MakeParm7_CoordinateTransformation},
    {MethodCode::PositionVectorGeog2D, 7, MakeParm7_CoordinateTransformation},
    {MethodCode::CoordinateFrameGeog3D, 7, MakeParm7_CoordinateTransformation},
    {MethodCode::CoordinateFrameGeog2D, 7, MakeParm7_CoordinateTransformation},
    {MethodCode::TimeDependentPositionVectorGeocentric, 15, MakeTD_Geocen_CoordinateTransformation},
    {MethodCode::TimeDependentPositionVectorGeog2D, 15, MakeTD_Geocen_CoordinateTransformation},
    {MethodCode::TimeDependentPositionVectorGeog3D, 15, MakeTD_Geocen_CoordinateTransformation},
    {MethodCode::TimeDependentCoordinateFrameGeocentric, 15, MakeTD_Geocen_CoordinateTransformation},
    {MethodCode::TimeDependentCoordinateFrameGeog2D, 15, MakeTD_Geocen_CoordinateTransformation},
    {MethodCode::TimeDependentCoordinateFrameGeog3D, 15, MakeTD_Geocen_CoordinateTransformation},
    {MethodCode::MolodenskyBadekasCFGeocentric, 10, MakeMolodensky_Badekas_CoordinateTransformation, true},
    {MethodCode::MolodenskyBadekasCFGeog3D, 10, MakeMolodensky_Badekas_CoordinateTransformation, true},
    {MethodCode::MolodenskyBadekasCFGeog2D, 10, MakeMolodensky_Badekas_CoordinateTransformation, true},
    {MethodCode::MolodenskyBadekasPVGeocentric, 10, MakeMolodensky_Badekas_CoordinateTransformation, true},
    {MethodCode::MolodenskyBadekasPVGeog3D, 10, MakeMolodensky_Badekas_CoordinateTransformation, true},
    {MethodCode::MolodenskyBadekasPVGeog2D, 10, MakeMolodensky_Badekas_CoordinateTransformation, true},
    {MethodCode::LongitudeRotation, 1, MakeGeographic2DOffsets_CoordinateTransformation},
    {MethodCode::Geographic2DOffsets, 2, MakeGeographic2DOffsets_CoordinateTransformation},
    {MethodCode::Geographic2DWithHeightOffsets, 3, MakeGeographic2DOffsets_CoordinateTransformation},
    {MethodCode::GeographicGeocentric, 0, MakeGeogGeocen_CoordinateTransformation},
    {MethodCode::Geographic3DTo2D, 0, MakeGeographic3Dto2D_CoordinateTransformation},
    {MethodCode::ReversiblePolynomialDegree4, 33, MakePoly4_CoordinateTransformation},
    {MethodCode::Nadcon, 2, MakeNadcon_CoordinateTransformation},
    {MethodCode::NTv2, 1, MakeNTv2_CoordinateTransformation},
    {MethodCode::BinGridRightHanded, 10, MakeSeismicBinGridCoordinateTransformation},
    {MethodCode::BinGridLeftHanded, 10, MakeSeismicBinGridCoordinateTransformation},
};

// Stands outside the table because a concatenated operation is recognised by its kind and not by a
// method code. With a count of 0, one that has parameter values of its own is refused.
constexpr SupportedMethod Concatenation = {0, 0, MakeConcatenated_CoordinateTransformation};

// The result refers to a constant with static lifetime, so it stays valid after the call.
const SupportedMethod &FindMethod(const CoordOp &operation) {
    // Comes first, so a concatenated operation needs no method.
    if (operation.IsConcatenated()) {
        return Concatenation;
    }
    if (!operation.method) {
        throw TransformationError(operation.name + "invalid transformation method");
    }
    const CoordOpMethod &method = *operation.method;
    if (method.code == 0) {
        throw TransformationError(operation.name + "\n\nNo method for operation");
    }
    const auto *const found = std::ranges::find(SupportedMethods, method.code, &SupportedMethod::code);
    if (found == std::end(SupportedMethods)) {
        throw TransformationError(method.name + "\n\nMethod not supported - contact " + App::MakerName);
    }
    return *found;
}

/// `label` names the operation and the side of it.
void CheckCRS(const CoordRefSys *crs, const std::string &label) {
    // Both parts of a compound CRS are checked by recursion, vertical first, and the label grows
    // on the way so that the text tells which part is at fault.
    if (!crs) {
        throw TransformationError(label + "CRS undefined");
    }
    if (crs->IsCompound()) {
        CheckCRS(crs->verticalCRS, label + ", Vertical ");
        CheckCRS(crs->horizontalCRS, label + ", Horizontal ");
        return;
    }
    // A projected CRS is accepted here without a look at its datum.
    if (crs->IsProjected()) {
        return;
    }
    const Datum *const datum = crs->datum;
    if (!datum) {
        throw TransformationError(label + "Datum undefined");
    }
    // These datums pass without an ellipsoid; for the remaining types one is required, and its
    // constants must be computable.
    if (datum->type == DatumType::Vertical || datum->type == DatumType::Engineering) {
        return;
    }
    if (!datum->ellipsoid) {
        throw TransformationError(label + "Ellipsoid undefined");
    }
    if (!datum->ellipsoid->ComputeConstants()) {
        throw TransformationError(label + "Ellipsoid - cannot compute constants");
    }
}

// Collects the values by parameter code, in standard units, with signs that suit the direction.
std::map<int, double> ReadParameters(const CoordOp &operation, const SupportedMethod &method, bool inverse) {
    if (operation.parmValues.size() != method.parameterCount) {
        throw TransformationError(operation.name + "\n" + (operation.method ? operation.method->name : "") +
                                  "\n\nParameters required: " + std::to_string(method.parameterCount) +
                                  "\nParameters found: " + std::to_string(operation.parmValues.size()));
    }
    std::map<int, double> parameters;
    for (const CoordOpParmVal &value : operation.parmValues) {
        // An inverse run of most methods uses the forward formulas with negated parameters: a
        // shift of 84 becomes -84. Parameters without `signReversal` keep their sign, and so do
        // those of a method that inverts its formulas, as negating them too would undo the
        // inversion.
        const bool negate = inverse && !method.invertsExactly && value.signReversal;
        parameters[value.code] = negate ? -value.GetStandardValue() : value.GetStandardValue();
    }
    return parameters;
}

// Empty for a CRS that isn't geocentric, which tells the point functions to leave x, y and z alone
// on that side.
std::optional<GeocentricFrame> GeocentricFrameOf(const CoordRefSys *crs) {
    return crs && crs->IsGeocentric() ? GetGeocentricFrame(crs->datum) : std::nullopt;
}

} // namespace

// Only a `TransformationError` is turned into a text; other exceptions reach the caller.
// `errorText` isn't touched on success.
std::unique_ptr<CoordinateTransformation> CreateCoordinateTransformation(const CoordOp *operation, bool inverse,
                                                                         std::string &errorText,
                                                                         const std::string &dataFolder) {
    if (!operation) {
        errorText = "invalid coordinate operation";
        return nullptr;
    }
    try {
        const SupportedMethod &method = FindMethod(*operation);
        TransformationDefinition definition{.operation = *operation, .inverse = inverse, .dataFolder = dataFolder};
        // The ends of a conversion are neither set nor checked. For other operations they swap
        // with the direction, and the output is checked first, so its fault is the one reported
        // when both have one.
        if (operation->type != CoordOpType::Conversion) {
            definition.inputCRS = inverse ? operation->targetCRS : operation->sourceCRS;
            definition.outputCRS = inverse ? operation->sourceCRS : operation->targetCRS;
            CheckCRS(definition.outputCRS, operation->name + ": Output ");
            CheckCRS(definition.inputCRS, operation->name + ": Input ");
        }
        definition.parameters = ReadParameters(*operation, method, inverse);

        std::unique_ptr<CoordinateTransformation> transformation = method.make(definition);
        // Set here and not by the makers, so a maker needn't know of them. The copy constructor
        // takes them along, which a dated copy depends on.
        transformation->parmDetails_ = operation->GetParmDetails();
        transformation->geocentricInput_ = GeocentricFrameOf(definition.inputCRS);
        transformation->geocentricOutput_ = GeocentricFrameOf(definition.outputCRS);
        return transformation;
    } catch (const TransformationError &error) {
        errorText = error.what();
        return nullptr;
    }
}

// Steps without an epoch are passed over; an empty list gives none.
std::optional<double> FindParameterEpoch(const TransformationSteps &steps) {
    for (const auto &step : steps) {
        if (const auto epoch = step->GetParameterEpoch()) {
            return epoch;
        }
    }
    return {};
}

// Goes through all steps, even after one was replaced, since several may depend on time.
bool MoveToEpoch(TransformationSteps &steps, double decimalYear) {
    bool isTimeDependent = false;
    for (auto &step : steps) {
        if (std::shared_ptr<const CoordinateTransformation> dated = step->AtEpoch(decimalYear)) {
            // Replaces the pointer and leaves the old step as it is, because other transformations
            // may share it.
            step = std::move(dated);
            isTimeDependent = true;
        }
    }
    return isTimeDependent;
}

// With a geocentric input the latitude, longitude and height passed in are overwritten in the
// local copies before use. With a geocentric output only x, y and z are written, otherwise only
// the other three.
bool CoordinateTransformation::TransformNoThrow(double &latitude, double &longitude, double &height, double &x,
                                                double &y, double &z) const {
    double latitudeNow = latitude;
    double longitudeNow = longitude;
    double heightNow = height;
    if (geocentricInput_) {
        GeocentricToGeographic(*geocentricInput_, x, y, z, latitudeNow, longitudeNow, heightNow);
    }
    TransformAll({&latitudeNow, 1}, {&longitudeNow, 1}, {&heightNow, 1});
    // One value is enough to test, since a point that fails becomes NaN in all of them.
    if (!std::isfinite(latitudeNow)) {
        return false;
    }
    if (geocentricOutput_) {
        GeographicToGeocentric(*geocentricOutput_, latitudeNow, longitudeNow, heightNow, x, y, z);
    } else {
        latitude = latitudeNow;
        longitude = longitudeNow;
        height = heightNow;
    }
    return true;
}

// The height that results is dropped. Geocentric frames play no part here.
bool CoordinateTransformation::TransformLatLon(double &latitude, double &longitude) const {
    double latitudeNow = latitude;
    double longitudeNow = longitude;
    double height = 0;
    TransformAll({&latitudeNow, 1}, {&longitudeNow, 1}, {&height, 1});
    if (!std::isfinite(latitudeNow)) {
        return false;
    }
    latitude = latitudeNow;
    longitude = longitudeNow;
    return true;
}

// Failed points aren't reported; the caller finds them by their NaN values.
void CoordinateTransformation::TransformLatLon(std::span<double> latitudes, std::span<double> longitudes,
                                               std::span<double> heights) const {
    TransformAll(latitudes, longitudes, heights);
}

} // namespace Domain::EPSG
