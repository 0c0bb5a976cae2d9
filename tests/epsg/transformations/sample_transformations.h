/*
 * Puts together coordinate reference systems and operations in memory, so that transformations can
 * be tried without a dataset. A GeodeticCRS links its own ellipsoid, meridian and datum; an
 * Operation points to two such systems and takes its parameters from Translations or
 * SevenParameters. The links are plain pointers, so both systems must outlive the operation.
 */
#pragma once

#include "tests/epsg/sample_projected_crs.h"

#include <utility>
#include <vector>

namespace Samples {

// A geographic or geocentric CRS on a datum of its own.
struct GeodeticCRS {
    Ellipsoid ellipsoid;
    PrimeMeridian meridian;
    Datum datum;
    CoordRefSys crs;

    GeodeticCRS(int code, const EllipsoidRow &ellipsoidRow, CRSKind kind = CRSKind::Geographic2D) {
        ellipsoid.GetRow() = ellipsoidRow;
        ellipsoid.uom = &Metre;
        meridian.uom = &Degree;
        datum.ellipsoid = &ellipsoid;
        datum.primeMeridian = &meridian;
        crs.code = code;
        crs.name = "crs " + std::to_string(code);
        crs.kind = kind;
        crs.datum = &datum;
    }
    // The datum and the CRS point to members of this same object; a copy would go on pointing into
    // the original.
    GeodeticCRS(const GeodeticCRS &) = delete;
};

// With its own method. All parameters change their sign on the way back, except evaluation points and epochs.
struct Operation : CoordOp {
    CoordOpMethod ownMethod;

    Operation(int operationCode, int operationMethodCode, CoordRefSys &source, CoordRefSys &target,
              std::vector<CoordOpParmVal> values) {
        code = operationCode;
        name = "operation " + std::to_string(operationCode);
        type = CoordOpType::Transformation;
        methodCode = operationMethodCode;
        ownMethod.code = operationMethodCode;
        ownMethod.name = "method";
        ownMethod.reversible = true;
        method = &ownMethod;
        // Codes and pointers are both filled in and must name the same CRS.
        sourceCRSCode = source.code;
        sourceCRS = &source;
        targetCRSCode = target.code;
        targetCRS = &target;
        parmValues = std::move(values);
        for (CoordOpParmVal &value : parmValues) {
            // Set for the values that are negated to go back, such as a translation. Points,
            // epochs, the scaling of differences and the bin grid codes from BinGridOriginI to
            // BinNodeIncrementJ, both ends included, keep their sign.
            value.signReversal = value.code != ParmCode::EvaluationPoint1 && value.code != ParmCode::EvaluationPoint2 &&
                                 value.code != ParmCode::EvaluationPoint3 && value.code != ParmCode::ReferenceEpoch &&
                                 value.code != ParmCode::CoordDifferenceScaling &&
                                 !(value.code >= ParmCode::BinGridOriginI && value.code <= ParmCode::BinNodeIncrementJ);
        }
    }
    Operation(const Operation &) = delete;
};

inline std::vector<CoordOpParmVal> Translations(double x, double y, double z) {
    return {Value(ParmCode::XTranslation, x, Metre), Value(ParmCode::YTranslation, y, Metre),
            Value(ParmCode::ZTranslation, z, Metre)};
}

// Metres, arc-seconds and ppm.
inline std::vector<CoordOpParmVal> SevenParameters(double x, double y, double z, double rx, double ry, double rz,
                                                   double scale) {
    // Static, so one unit serves all calls and outlives the values returned. Its factor is 1 /
    // 1e6: a scale of 2.5 means 2.5e-6.
    static UOM partsPerMillion = Unit(9202, "parts per million", UOMType::Scale, 9201, 1, 1e6);
    std::vector<CoordOpParmVal> values = Translations(x, y, z);
    values.push_back(Value(ParmCode::XRotation, rx, ArcSecond));
    values.push_back(Value(ParmCode::YRotation, ry, ArcSecond));
    values.push_back(Value(ParmCode::ZRotation, rz, ArcSecond));
    values.push_back(Value(ParmCode::ScaleDifference, scale, partsPerMillion));
    return values;
}

} // namespace Samples
