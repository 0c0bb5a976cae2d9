#include "epsg/entities/entity_dump.h"
#include "epsg/entities/epsg_entities.h"
#include "epsg/entities/parm_summary.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <array>
#include <optional>

namespace Domain::EPSG {

namespace {

// The coefficients of a polynomial of degree 4 by their powers of u and v: 00, 10, 01, 20, 11, 02, 30, 21, 12, 03 ...
constexpr std::array PolynomialA = {8623, 8716, 8717, 8718, 8719, 8720, 8721, 8722,
                                    8723, 8632, 8633, 8634, 8635, 8636, 8637};
constexpr std::array PolynomialB = {8639, 8724, 8725, 8726, 8643, 8644, 8645, 8646,
                                    8647, 8648, 8649, 8650, 8651, 8652, 8653};

struct Rot7Field {
    int parameterCode;
    double Rot7Values::*field;
};
constexpr Rot7Field Rot7Fields[] = {
    {ParmCode::XTranslation, &Rot7Values::dx},       {ParmCode::YTranslation, &Rot7Values::dy},
    {ParmCode::ZTranslation, &Rot7Values::dz},       {ParmCode::XRotation, &Rot7Values::rx},
    {ParmCode::YRotation, &Rot7Values::ry},          {ParmCode::ZRotation, &Rot7Values::rz},
    {ParmCode::ScaleDifference, &Rot7Values::scale},
};

struct BinGridField {
    int parameterCode;
    double BinGridParms::*field;
};
constexpr BinGridField BinGridFields[] = {
    {ParmCode::BinGridOriginI, &BinGridParms::originI},
    {ParmCode::BinGridOriginJ, &BinGridParms::originJ},
    {ParmCode::BinGridOriginEasting, &BinGridParms::originEasting},
    {ParmCode::BinGridOriginNorthing, &BinGridParms::originNorthing},
    {ParmCode::BinGridScaleFactor, &BinGridParms::scaleFactor},
    {ParmCode::BinWidthI, &BinGridParms::binWidthI},
    {ParmCode::BinWidthJ, &BinGridParms::binWidthJ},
    {ParmCode::BinGridBearingJ, &BinGridParms::mapGridBearingJ},
    {ParmCode::BinNodeIncrementI, &BinGridParms::binNodeIncrementI},
    {ParmCode::BinNodeIncrementJ, &BinGridParms::binNodeIncrementJ},
};

bool IsOneOf(int code, std::initializer_list<int> codes) {
    return std::find(codes.begin(), codes.end(), code) != codes.end();
}

} // namespace

std::string CoordOpParmVal::GetValueText() const { return fileRef.empty() ? Utils::FormatGeneral(value) : fileRef; }

std::string CoordOpParmVal::GetName() const { return std::to_string(operationCode); }

bool CoordOpParm::IsEastingParameter() const { return IsOneOf(code, {8735, 8806, 8816, 8826}); }

bool CoordOpParm::IsNorthingParameter() const { return IsOneOf(code, {8736, 8807, 8817, 8827}); }

bool CoordOpParm::IsEvaluationPointParameter() const { return (code >= 8617 && code <= 8622) || code == 8667; }

bool CoordOpParm::IsFileParameter() const {
    return IsOneOf(code, {1024, 1025, 8656, 8657, 8658, 8661, 8662, 8664, 8665, 8666, 8727, 8732});
}

int CoordOpParm::GetValueDecimals() const {
    if (IsLatitudeParameter() || IsLongitudeParameter()) {
        return 8;
    }
    if (IsEastingParameter() || IsNorthingParameter() || code == ParmCode::BinWidthI || code == ParmCode::BinWidthJ) {
        return 1;
    }
    if ((code >= ParmCode::XTranslation && code <= ParmCode::ZRotation) || (code >= 8614 && code <= 8616)) {
        return 3;
    }
    return code == ParmCode::ScaleDifference ? 7 : 0;
}

std::string CoordOpParm::FormatValue(const CoordOpParmVal *value) const {
    if (!value) {
        return {};
    }
    // Younger methods have file parameters that the list doesn't know.
    const bool isFile = IsFileParameter() || !value->fileRef.empty();
    return isFile ? value->fileRef : Utils::FormatAtLeast(value->value, GetValueDecimals());
}

bool CoordOpMethod::IsRot7Method() const {
    return IsOneOf(code, {MethodCode::GeocentricTranslationsGeocentric, MethodCode::GeocentricTranslationsGeog3D,
                          MethodCode::PositionVectorGeog3D, MethodCode::CoordinateFrameGeog3D,
                          MethodCode::GeocentricTranslationsGeog2D, MethodCode::PositionVectorGeog2D,
                          MethodCode::CoordinateFrameGeog2D});
}

bool CoordOpMethod::IsMolodenskyBadekasMethod() const {
    return IsOneOf(code, {MethodCode::MolodenskyBadekasCFGeocentric, MethodCode::MolodenskyBadekasCFGeog3D,
                          MethodCode::MolodenskyBadekasCFGeog2D, MethodCode::MolodenskyBadekasPVGeocentric,
                          MethodCode::MolodenskyBadekasPVGeog3D, MethodCode::MolodenskyBadekasPVGeog2D});
}

void CoordOpMethod::DumpText(std::vector<std::string> &lines, int level) const {
    EntityDump dump(lines, level, "Coordinate Operation Method");
    dump.Add("code", code);
    dump.Add("name", name);
    dump.Add("is reversible", reversible ? "Yes" : "No");
    dump.Add("number of parameters", parameters.size());
}

bool CoordOp::IsConversion() const {
    return type == CoordOpType::Conversion && methodCode != MethodCode::Geographic3DTo2D;
}

bool CoordOp::IsTransformation() const {
    return type == CoordOpType::Transformation || methodCode == MethodCode::Geographic3DTo2D;
}

bool CoordOp::IsReversible() const {
    if (!IsConcatenated()) {
        return method && method->reversible;
    }
    return std::all_of(steps.begin(), steps.end(),
                       [](const CoordOp *step) { return step->method && step->method->reversible; });
}

bool CoordOp::MatchesTypeFilter(CoordOpSearchKind kind) const {
    switch (kind) {
    case CoordOpSearchKind::Any:
        return true;
    case CoordOpSearchKind::Conversion:
        return IsConversion();
    case CoordOpSearchKind::Transformation:
        return IsTransformation();
    case CoordOpSearchKind::Concatenated:
        return IsConcatenated();
    case CoordOpSearchKind::TransformationOrConcatenated:
        return IsTransformation() || IsConcatenated();
    }
    return false;
}

std::string CoordOp::GetScopeText() const { return scope ? scope->name : scopeText; }

const CoordOpParmVal *CoordOp::FindParmValue(int parameterCode) const {
    const auto found = std::find_if(parmValues.begin(), parmValues.end(), [parameterCode](const CoordOpParmVal &value) {
        return value.code == parameterCode;
    });
    return found == parmValues.end() ? nullptr : &*found;
}

std::vector<ParmDetail> CoordOp::GetParmDetails() const {
    std::vector<ParmDetail> details;
    for (const CoordOpParmVal &value : parmValues) {
        details.push_back({std::string(ParameterNameFromCode(value.code)), value.code, value.value, value.uom});
    }
    return details;
}

Rot7Values CoordOp::GetRot7Values() const {
    Rot7Values values;
    if (method && method->IsRot7Method()) {
        for (const auto &[parameterCode, field] : Rot7Fields) {
            if (const CoordOpParmVal *value = FindParmValue(parameterCode)) {
                values.*field = value->GetStandardValue();
            }
        }
    }
    return values;
}

Rot7Values CoordOp::GetPositionVector(bool reverse) const {
    if (!method) {
        return {};
    }
    const auto get = [this](int parameterCode) {
        const CoordOpParmVal *const value = FindParmValue(parameterCode);
        return value ? value->GetStandardValue() : 0;
    };
    const double sign = IsCoordinateFrameMethod(method->code) ? -1 : 1;
    const double rx = sign * get(ParmCode::XRotation);
    const double ry = sign * get(ParmCode::YRotation);
    const double rz = sign * get(ParmCode::ZRotation);
    const double scale = get(ParmCode::ScaleDifference);
    // Of Molodensky-Badekas methods: what turning and scaling about this point, not the geocentre, adds to the shift.
    const double px = get(ParmCode::EvaluationPoint1);
    const double py = get(ParmCode::EvaluationPoint2);
    const double pz = get(ParmCode::EvaluationPoint3);
    const double dx = get(ParmCode::XTranslation) - scale * px - (1 + scale) * (ry * pz - rz * py);
    const double dy = get(ParmCode::YTranslation) - scale * py - (1 + scale) * (rz * px - rx * pz);
    const double dz = get(ParmCode::ZTranslation) - scale * pz - (1 + scale) * (rx * py - ry * px);
    const double direction = reverse ? -1 : 1;
    return {direction * dx, direction * dy, direction * dz,         direction * rx,
            direction * ry, direction * rz, direction * scale * 1e6};
}

Poly4Coefficients CoordOp::GetPolynomialCoefficients() const {
    Poly4Coefficients coefficients;
    if (method && method->IsPolynomialMethod()) {
        for (std::size_t i = 0; i < PolynomialA.size(); ++i) {
            if (const CoordOpParmVal *value = FindParmValue(PolynomialA[i])) {
                coefficients.a[i] = value->value;
            }
            if (const CoordOpParmVal *value = FindParmValue(PolynomialB[i])) {
                coefficients.b[i] = value->value;
            }
        }
    }
    return coefficients;
}

BinGridParms CoordOp::GetBinGridParms() const {
    BinGridParms parms;
    if (method && method->IsBinGridMethod()) {
        for (const auto &[parameterCode, field] : BinGridFields) {
            if (const CoordOpParmVal *value = FindParmValue(parameterCode)) {
                parms.*field = value->value;
            }
        }
    }
    return parms;
}

TransformationSummary CoordOp::GetTransformationSummary() const {
    TransformationSummary summary;
    summary.transformation = {code, name};
    if (IsConcatenated()) {
        summary.method.name = "<concatenated>";
    } else if (method) {
        summary.method = {method->code, method->name};
        summary.parameters = SummariseParameters(*this);
    }
    return summary;
}

void CoordOp::DumpText(std::vector<std::string> &lines, int level) const {
    EntityDump dump(lines, level, "Coordinate Operation");
    dump.Add("code", code);
    dump.Add("name", name);
    dump.Add("type", CoordOpTypeName(type));
    if (sourceCRS) {
        dump.Add("source CRS", sourceCRS->name);
    }
    if (targetCRS) {
        dump.Add("target CRS", targetCRS->name);
    }
    if (method) {
        dump.Add("method", method->name);
    }
    DumpReferences({areaOfUse, extent}, lines, level + 1);
    for (const CoordOp *step : steps) {
        DumpReferences({step}, lines, level + 1);
    }
    if (!method) {
        return;
    }
    for (const CoordOpParm &parameter : method->parameters) {
        if (const CoordOpParmVal *value = FindParmValue(parameter.code)) {
            const std::string unit = value->uom ? " " + value->uom->name : std::string();
            dump.Add("parameter", parameter.GetCodeAndName(" ") + " " + parameter.FormatValue(value) + unit);
        }
    }
}

void CoordOp::Validate() {
    if (!IsConcatenated()) {
        RequirePart(method, "coordinate operation method is missing");
    }
    if (IsTransformation()) {
        RequirePart(sourceCRS, "source CRS is missing");
        RequirePart(targetCRS, "target CRS is missing");
    }
}

std::vector<const Entity *> CoordOp::GetReferences() const {
    std::vector<const Entity *> references = {sourceCRS, targetCRS,     areaOfUse,    extent,
                                              method,    sourceDiffUOM, targetDiffUOM};
    references.insert(references.end(), steps.begin(), steps.end());
    return references;
}

} // namespace Domain::EPSG
