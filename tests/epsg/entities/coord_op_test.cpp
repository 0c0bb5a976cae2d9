/*
 * Tests coordinate operations put together in memory, with no database behind them. Methods, steps
 * and units are linked by plain pointers to locals and shared samples, so a change to a method
 * shows at once in the operation that points to it. Several tests use this: they change the
 * method's code and call the same getter again. The code of the method, not the presence of
 * values, decides whether a getter reads the values or returns its defaults.
 */
#include "tests/epsg/sample_entities.h"

#include <numbers>

#include <gtest/gtest.h>

using namespace Domain::EPSG;
using Samples::Value;

namespace {

// Joins value and unit code so that a whole summary compares as one list. A parameter without a
// value appears as " 0", an empty text and code 0.
std::vector<std::string> TextsOf(const std::vector<Domain::ParmSummary> &rows) {
    std::vector<std::string> texts;
    for (const Domain::ParmSummary &row : rows) {
        texts.push_back(row.value + " " + std::to_string(row.unitCode));
    }
    return texts;
}

} // namespace

TEST(CoordOp, TypesAndReversibility) {
    CoordOp conversion;
    // Only the method code is set and the type keeps its default, which has to count as a
    // transformation.
    conversion.methodCode = 9659;
    EXPECT_TRUE(conversion.IsTransformation());
    EXPECT_FALSE(conversion.IsConversion());
    conversion.Validate();
    EXPECT_EQ(conversion.GetErrors().size(), 3u);

    CoordOp chain;
    chain.type = CoordOpType::ConcatenatedOperation;
    // A chain without steps is reversible, as there is no step that could prevent it.
    EXPECT_TRUE(chain.IsReversible());
    EXPECT_TRUE(chain.MatchesTypeFilter(CoordOpSearchKind::TransformationOrConcatenated));
    EXPECT_FALSE(chain.MatchesTypeFilter(CoordOpSearchKind::Transformation));
    EXPECT_FALSE(chain.MatchesTypeFilter(CoordOpSearchKind(5)));
    CoordOpMethod method = Samples::Method(9603, "Geocentric translations", {});
    CoordOp step;
    step.method = &method;
    chain.steps = {&step};
    EXPECT_TRUE(chain.IsReversible());
    // The chain must ask its steps anew on each call. A stored answer would still say reversible
    // after this change.
    method.reversible = false;
    EXPECT_FALSE(chain.IsReversible());
}

TEST(CoordOp, ParameterValuesShowAllTheirDecimals) {
    // The unit is the same in all rows, so the format depends on the parameter and the value. A
    // parameter has a least number of decimals, and further ones are kept: for 8609, 0.2 is padded
    // to 0.200 but 0.8465 stays whole. A very small value switches to an exponent instead of being
    // rounded to zero.
    const struct {
        int parameter;
        double value;
        const char *text;
    } cases[] = {
        {8801, 52.5, "52.50000000"}, {8806, 500000, "500000.0"}, {8806, 1968500.0625, "1968500.0625"},
        {8611, 0, "0.0000000"},      {8609, 0.8465, "0.8465"},   {8609, 0.2, "0.200"},
        {8609, 0.0000025, "2.5E-6"}, {8805, 0.9996, "0.9996"},   {8611, 20.4894, "20.4894000"},
    };
    for (const auto &[code, number, text] : cases) {
        CoordOpParm parameter;
        parameter.code = code;
        const CoordOpParmVal value = Value(code, number, Samples::Metre);
        EXPECT_EQ(parameter.FormatValue(&value), text);
    }
    CoordOpParm file;
    file.code = 8656;
    CoordOpParmVal value = Value(8656, 3, Samples::Metre);
    // For a parameter that names a file the text is this reference, and the number 3 is ignored.
    value.fileRef = "NTV2_0.GSB";
    EXPECT_EQ(file.FormatValue(&value), "NTV2_0.GSB");
    file.code = 1050; // "Point motion velocity grid file"
    EXPECT_EQ(file.FormatValue(&value), "NTV2_0.GSB");
    EXPECT_EQ(file.FormatValue(nullptr), "");
}

TEST(CoordOp, DatumShiftInStandardUnits) {
    CoordOpMethod method =
        Samples::Method(9607, "Coordinate Frame rotation", {8605, 8606, 8607, 8608, 8609, 8610, 8611});
    CoordOp shift;
    shift.code = 1073;
    shift.type = CoordOpType::Transformation;
    shift.method = &method;
    // Four of the seven parameters get no value and must read as zero.
    shift.parmValues = {Value(8605, 446.448, Samples::Metre), Value(8608, 150, Samples::MilliarcSecond),
                        Value(8611, -20489.4, Samples::PartsPerBillion)};
    const Domain::Rot7Values values = shift.GetRot7Values();
    EXPECT_EQ(values.dx, 446.448);
    EXPECT_EQ(values.dy, 0);
    // 150 milliarc-seconds are 0.15 seconds; divided by 3600 they are degrees, and times pi / 180
    // radians, about 7.27e-7.
    EXPECT_NEAR(values.rx, 0.15 / 3600 * std::numbers::pi / 180, 1e-18);
    // -20489.4 parts per billion are -20489.4e-9, the same as -20.4894e-6.
    EXPECT_NEAR(values.scale, -20.4894e-6, 1e-18);

    const std::vector<ParmDetail> details = shift.GetParmDetails();
    // The details hold just the three values present, in their original units. The summary further
    // down has a row for each of the method's seven parameters and converts, so 150
    // milliarc-seconds become 0.150 seconds.
    ASSERT_EQ(details.size(), 3u);
    EXPECT_EQ(details[1].name, "X-axis rotation");
    EXPECT_EQ(details[1].code, 8608);
    EXPECT_EQ(details[1].value, 150);
    EXPECT_EQ(details[1].unit, &Samples::MilliarcSecond);

    // In customary units, since who shows them shows no unit.
    EXPECT_EQ(TextsOf(shift.GetTransformationSummary().parameters),
              (std::vector<std::string>{"446.448 9001", " 0", " 0", "0.150 9104", " 0", " 0", "-20.4894000 9202"}));

    // The values are still there, but under this method they no longer describe a datum shift, so
    // all seven stay at their defaults.
    method.code = 9807;
    EXPECT_EQ(shift.GetRot7Values(), Domain::Rot7Values());
}

TEST(CoordOp, PolynomialAndBinGridTakeTheirOwnParameters) {
    CoordOpMethod polynomial = Samples::Method(9651, "Reversible polynomial of degree 4", {});
    CoordOp operation;
    operation.method = &polynomial;
    // These are the first and last coefficients of each series. The codes 8623 to 8637 fill a, and
    // b starts at 8639, so 8638 lies between them and b does not follow on directly.
    operation.parmValues = {Value(8623, 1, Samples::Unity), Value(8637, 2, Samples::Unity),
                            Value(8639, 3, Samples::Unity), Value(8653, 4, Samples::Unity),
                            Value(8739, 41.25, Samples::SurveyFoot)};
    const Domain::Poly4Coefficients coefficients = operation.GetPolynomialCoefficients();
    EXPECT_EQ(coefficients.a.front(), 1);
    EXPECT_EQ(coefficients.a.back(), 2);
    EXPECT_EQ(coefficients.b.front(), 3);
    EXPECT_EQ(coefficients.b.back(), 4);
    // The value for 8739 is present, yet the polynomial method leaves the bin width at its default
    // of 10.
    EXPECT_EQ(operation.GetBinGridParms().binWidthJ, 10);
    polynomial.code = 1049;
    // The width comes back as the number given, in survey feet and not converted to metres.
    EXPECT_EQ(operation.GetBinGridParms().binWidthJ, 41.25);
    EXPECT_EQ(operation.GetPolynomialCoefficients().a.front(), 0);
}

TEST(CoordOp, ConcatenatedOperationsHaveNoMethod) {
    CoordOp chain;
    chain.type = CoordOpType::ConcatenatedOperation;
    chain.name = "NTF to WGS 84";
    // The summary must not rely on a method: it shows a placeholder for the name and no
    // parameters.
    const Domain::TransformationSummary summary = chain.GetTransformationSummary();
    EXPECT_EQ(summary.transformation.name, "NTF to WGS 84");
    EXPECT_EQ(summary.method.name, "<concatenated>");
    EXPECT_TRUE(summary.parameters.empty());
}
