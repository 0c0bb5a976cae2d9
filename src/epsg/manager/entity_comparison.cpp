#include "epsg/manager/entity_comparison.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>

namespace Domain::EPSG {

namespace {

std::string CodeText(int code) { return IsEpsgCode(code) ? std::to_string(code) : "non EPSG"; }

/// Letters, digits and inner blanks alone, in lower case.
std::string NormaliseText(std::string_view text) {
    std::string kept;
    for (const char character : Utils::Trim(text)) {
        const bool isLetter = (character >= 'A' && character <= 'Z') || (character >= 'a' && character <= 'z');
        if (isLetter || (character >= '0' && character <= '9') || character == ' ') {
            kept += character;
        }
    }
    return Utils::LowerCase(Utils::Trim(kept));
}

/// Releases of the dataset name these two differently, ensemble or not.
bool AreNamesOfOneEnsemble(std::string_view a, std::string_view b) {
    for (const std::string_view name : {"European Terrestrial Reference System 1989", "World Geodetic System 1984"}) {
        if (a.starts_with(name) && b.starts_with(name)) {
            return true;
        }
    }
    return false;
}

/// Collects the differences of one entity.
class Comparison {
  public:
    explicit Comparison(Entity &found) : found_(found) {}
    bool Passed() const { return passed_; }

    void Report(std::string message) {
        found_.AddError(std::move(message));
        passed_ = false;
    }
    void ReportValues(const std::string &label, std::string_view expected, std::string_view found) {
        Report(label + ":\n    expected: " + Utils::Quoted(expected) + "\n    found:    " + Utils::Quoted(found));
    }

    void Text(const std::string &label, std::string_view expected, std::string_view found) {
        if (!expected.empty() && !found.empty() && NormaliseText(expected) != NormaliseText(found)) {
            ReportValues(label, expected, found);
        }
    }
    void Number(const std::string &label, double expected, double found) {
        constexpr double Tolerance = 1e-8;
        if (!(std::abs(expected - found) < Tolerance)) { // so that NaN is a difference
            ReportValues(label, Utils::FormatGeneral(expected), Utils::FormatGeneral(found));
        }
    }
    void Integer(const std::string &label, int expected, int found) {
        if (expected != found) {
            ReportValues(label, std::to_string(expected), std::to_string(found));
        }
    }
    /// 0 for none.
    void OptionalInteger(const std::string &label, int expected, int found) {
        if (expected != 0 && found != 0) {
            Integer(label, expected, found);
        }
    }
    void Flag(const std::string &label, bool expected, bool found) {
        if (expected != found) {
            ReportValues(label, expected ? "Yes" : "No", found ? "Yes" : "No");
        }
    }

    /// An entity that both refer to, by code and name.
    void Part(const std::string &label, const Entity *expected, const Entity *found) {
        if (!expected) {
            return;
        }
        if (!found) {
            Report("invalid " + label);
            return;
        }
        int foundCode = found->GetCode();
        std::string foundName = found->GetName();
        if (expected->GetEntityType() == EntityType::UOM && expected->GetCode() == UnitCode::DegreeAnyNotation &&
            foundCode == UnitCode::Degree) {
            foundCode = UnitCode::DegreeAnyNotation;
            foundName = expected->GetName();
        }
        if (expected->GetCode() != foundCode) {
            ReportValues(label + " code", CodeText(expected->GetCode()), CodeText(foundCode));
        }
        if (!AreNamesOfOneEnsemble(expected->GetName(), foundName)) {
            Text(label + " name", expected->GetName(), foundName);
        }
    }

  private:
    Entity &found_;
    bool passed_ = true;
};

void CompareParameterValues(Comparison &comparison, const CoordOp &expected, const CoordOp &found) {
    for (std::size_t i = 0; i < found.parmValues.size(); ++i) {
        const CoordOpParmVal &expectedValue = expected.parmValues[i];
        const CoordOpParmVal &foundValue = found.parmValues[i];
        const std::string name =
            "parameter " + Utils::Quoted(i < found.method->parameters.size() ? found.method->parameters[i].name : "");
        if (expectedValue.code != foundValue.code) {
            comparison.Report("operation has parameter code " + Utils::Quoted(std::to_string(foundValue.code)) +
                              " but reference operation has parameter code " +
                              Utils::Quoted(std::to_string(expectedValue.code)));
        }
        if (expectedValue.GetValueText() != foundValue.GetValueText()) {
            comparison.Report(name + " has value " + Utils::Quoted(foundValue.GetValueText()) +
                              " but reference parameter has value " + Utils::Quoted(expectedValue.GetValueText()));
        }
        if (expectedValue.uomCode != foundValue.uomCode) {
            comparison.Report(name + " has uom code " + Utils::Quoted(CodeText(foundValue.uomCode)) +
                              " but reference parameter has uom code " +
                              Utils::Quoted(CodeText(expectedValue.uomCode)));
        }
    }
}

} // namespace

bool CompareEntity(CoordRefSys &expected, CoordRefSys &found) {
    Comparison comparison(found);
    comparison.Text("name", expected.name, found.name);
    comparison.Integer("type", static_cast<int>(expected.kind), static_cast<int>(found.kind));
    comparison.Part("coord sys", expected.coordSys, found.coordSys);
    comparison.Part("datum", expected.datum, found.datum);
    if (found.extent) {
        comparison.Part("extent", expected.extent, found.extent);
    }
    if (expected.IsProjected()) {
        comparison.Part("base geographic CRS", expected.baseCRS, found.baseCRS);
        comparison.Part("projection", expected.projection, found.projection);
    }
    comparison.Part("compound horizontal CRS", expected.horizontalCRS, found.horizontalCRS);
    comparison.Part("compound vertical CRS", expected.verticalCRS, found.verticalCRS);
    return comparison.Passed();
}

bool CompareEntity(Datum &expected, Datum &found) {
    Comparison comparison(found);
    if (!AreNamesOfOneEnsemble(expected.name, found.name)) {
        comparison.Text("name", expected.name, found.name);
        comparison.Text("type", DatumTypeName(expected.type), DatumTypeName(found.type));
        comparison.Text("realization epoch", expected.GetEpochText(true), found.GetEpochText(true));
    }
    comparison.Part("ellipsoid", expected.ellipsoid, found.ellipsoid);
    comparison.Part("prime meridian", expected.primeMeridian, found.primeMeridian);
    comparison.OptionalInteger("conventional rs code", expected.conventionalRSCode, found.conventionalRSCode);
    if (found.extent) {
        comparison.Part("extent", expected.extent, found.extent);
    }
    return comparison.Passed();
}

bool CompareEntity(Ellipsoid &expected, Ellipsoid &found) {
    Comparison comparison(found);
    expected.ComputeConstants();
    found.ComputeConstants();
    comparison.Text("name", expected.name, found.name);
    if (!expected.IsSemiMajorAxisDerived()) {
        comparison.Number("SMA", expected.semiMajorAxis, found.semiMajorAxis);
    }
    if (!expected.IsInverseFlatteningDerived()) {
        comparison.Number("inverse flattening", expected.inverseFlattening, found.inverseFlattening);
    }
    if (!expected.IsSemiMinorAxisDerived()) {
        comparison.Number("SMinA", expected.semiMinorAxis, found.semiMinorAxis);
    }
    comparison.Part("UOM", expected.uom, found.uom);
    return comparison.Passed();
}

bool CompareEntity(PrimeMeridian &expected, PrimeMeridian &found) {
    Comparison comparison(found);
    comparison.Text("name", expected.name, found.name);
    comparison.Number("greenwich longitude", expected.greenwichLongitude, found.greenwichLongitude);
    comparison.Part("UOM", expected.uom, found.uom);
    return comparison.Passed();
}

bool CompareEntity(UOM &expected, UOM &found) {
    Comparison comparison(found);
    const bool isAnyDegree = expected.code == UnitCode::DegreeAnyNotation || found.code == UnitCode::DegreeAnyNotation;
    if (!isAnyDegree || !Utils::SameText(found.name, "degree")) {
        comparison.Text("name", expected.name, found.name);
    }
    comparison.Text("type", UOMTypeName(expected.type), UOMTypeName(found.type));
    if (!found.IsStandardUnit()) {
        comparison.Part("target UOM", expected.targetUOM, found.targetUOM);
    }
    comparison.Number("factor b", expected.factorB, found.factorB);
    comparison.Number("factor c", expected.factorC, found.factorC);
    return comparison.Passed();
}

bool CompareEntity(Extent &expected, Extent &found) {
    Comparison comparison(found);
    comparison.Text("name", expected.name, found.name);
    comparison.Text("description", expected.description, found.description);
    comparison.Number("bbox south bound lat", expected.southBoundLat, found.southBoundLat);
    comparison.Number("bbox west bound lon", expected.westBoundLon, found.westBoundLon);
    comparison.Number("bbox north bound lat", expected.northBoundLat, found.northBoundLat);
    comparison.Number("bbox east bound lon", expected.eastBoundLon, found.eastBoundLon);
    comparison.Text("iso a2 code", expected.isoA2Code, found.isoA2Code);
    comparison.Text("iso a3 code", expected.isoA3Code, found.isoA3Code);
    comparison.Text("iso n code", expected.isoNCode, found.isoNCode);
    comparison.Number("vertical extent min", expected.verticalMin, found.verticalMin);
    comparison.Number("vertical extent max", expected.verticalMax, found.verticalMax);
    comparison.OptionalInteger("vertical extent crs code", expected.verticalCRSCode, found.verticalCRSCode);
    comparison.Text("temporal extent begin", expected.temporalBegin, found.temporalBegin);
    comparison.Text("temporal extent end", expected.temporalEnd, found.temporalEnd);
    return comparison.Passed();
}

bool CompareEntity(CoordSys &expected, CoordSys &found) {
    Comparison comparison(found);
    comparison.Text("name", expected.name, found.name);
    comparison.Text("type", CoordSysTypeName(expected.type), CoordSysTypeName(found.type));
    comparison.Integer("dimension", expected.dimension, found.dimension);
    if (found.dimension >= 1) {
        comparison.Part("axis 1", expected.axis1, found.axis1);
    }
    if (found.dimension >= 2) {
        comparison.Part("axis 2", expected.axis2, found.axis2);
    }
    if (found.dimension >= 3) {
        comparison.Part("axis 3", expected.axis3, found.axis3);
    }
    return comparison.Passed();
}

bool CompareEntity(CoordAxis &expected, CoordAxis &found) {
    Comparison comparison(found);
    comparison.Part("name", expected.axisName, found.axisName);
    comparison.Text("orientation", expected.orientation, found.orientation);
    comparison.Text("abbreviation", expected.abbreviation, found.abbreviation);
    comparison.Part("UOM", expected.uom, found.uom);
    comparison.Integer("order", expected.order, found.order);
    return comparison.Passed();
}

bool CompareEntity(CoordAxisName &expected, CoordAxisName &found) {
    Comparison comparison(found);
    comparison.Text("name", expected.name, found.name);
    comparison.Text("description", expected.description, found.description);
    return comparison.Passed();
}

bool CompareEntity(CoordOpMethod &expected, CoordOpMethod &found) {
    Comparison comparison(found);
    comparison.Text("name", expected.name, found.name);
    comparison.Flag("reverse op", expected.reversible, found.reversible);
    return comparison.Passed();
}

bool CompareEntity(CoordOp &expected, CoordOp &found) {
    Comparison comparison(found);
    comparison.Text("name", expected.name, found.name);
    comparison.Text("type", CoordOpTypeName(expected.type), CoordOpTypeName(found.type));
    comparison.Part("source CRS", expected.sourceCRS, found.sourceCRS);
    comparison.Part("target CRS", expected.targetCRS, found.targetCRS);
    if (found.extent) {
        comparison.Part("extent", expected.extent, found.extent);
    }
    if (expected.IsConcatenated()) {
        return comparison.Passed();
    }
    if (!expected.method) {
        comparison.Report("invalid ref method");
    } else if (!found.method) {
        comparison.Report("invalid method");
    } else {
        comparison.Part("method", expected.method, found.method);
        const std::size_t expectedParameters = expected.method->parameters.size();
        const std::size_t foundParameters = found.method->parameters.size();
        if (foundParameters != expectedParameters) {
            comparison.Report("method has " + std::to_string(foundParameters) +
                              " parameters, but reference method has " + std::to_string(expectedParameters));
        } else if (found.parmValues.size() != expected.parmValues.size()) {
            comparison.Report("operation has " + std::to_string(found.parmValues.size()) +
                              " parameter values, but reference operation has " +
                              std::to_string(expected.parmValues.size()));
        } else {
            CompareParameterValues(comparison, expected, found);
        }
    }
    return comparison.Passed();
}

} // namespace Domain::EPSG
