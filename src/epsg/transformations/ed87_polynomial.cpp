/*
 * Appends a constant table of parameter codes and values to a caller's parameter list, with all
 * signs turned for the way back.
 */
#include "epsg/transformations/ed87_polynomial.h"

namespace Domain::EPSG {

namespace {

struct Coefficient {
    int parameterCode;
    double value;
};

constexpr Coefficient Coefficients[] = {
    {8623, -5.56098e-06}, {8716, -1.55391e-06}, {8717, -4.0262e-07},  {8718, -5.09693e-07}, {8719, -8.19775e-07},
    {8720, -2.47592e-07}, {8721, 1.36682e-07},  {8722, 1.86198e-07},  {8723, 1.2335e-07},   {8632, 5.68797e-08},
    {8633, -2.32217e-09}, {8634, -7.69931e-09}, {8635, -7.86953e-09}, {8636, -6.12216e-09}, {8637, -4.01382e-09},
    {8639, 1.48944e-05},  {8724, 2.68191e-06},  {8725, 2.4529e-06},   {8726, 2.944e-07},    {8643, 1.5226e-06},
    {8644, 9.10592e-07},  {8645, -3.68241e-07}, {8646, -8.51732e-07}, {8647, -5.66713e-07}, {8648, -1.85188e-07},
    {8649, 2.84312e-08},  {8650, 6.84853e-08},  {8651, 5.00828e-08},  {8652, 4.15937e-08},  {8653, 7.62236e-09},
};

} // namespace

// Entries already in the list stay as they are, so a list that holds these codes before the call
// holds them twice afterwards. Code 8623, for example, is added as -5.56098e-06 forward and as
// 5.56098e-06 in reverse.
void AppendFixedPolynomialCoefficients(std::vector<CoordOpParmVal> &values, bool reverse) {
    for (const auto &[parameterCode, value] : Coefficients) {
        CoordOpParmVal &added = values.emplace_back();
        added.code = parameterCode;
        added.value = reverse ? -value : value;
        added.uomCode = UnitCode::Coefficient;
    }
}

} // namespace Domain::EPSG
