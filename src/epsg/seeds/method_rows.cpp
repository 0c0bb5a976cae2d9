/*
 * Holds the coordinate operation methods and their parameters as constant tables, which Methods
 * and Parameters hand out as spans. A method names its parameters through a list of codes, and the
 * name and sign behaviour of each code stand once in ParameterRows. The seeding code joins the two
 * by code and numbers the parameters by their position in the list. Reordering a list therefore
 * changes what is written to the database, and a code used in a list needs its row in
 * ParameterRows.
 */
#include "epsg/seeds/seed_rows.h"

namespace Domain::EPSG::Seeds {

namespace {

// Parameter, name, and whether its sign changes when the operation runs backwards.
constexpr ParameterRow ParameterRows[] = {
    {1040, "Rate of change of X-axis translation", true},
    {1041, "Rate of change of Y-axis translation", true},
    {1042, "Rate of change of Z-axis translation", true},
    {1043, "Rate of change of X-axis rotation", true},
    {1044, "Rate of change of Y-axis rotation", true},
    {1045, "Rate of change of Z-axis rotation", true},
    {1046, "Rate of change of scale difference", true},
    {1047, "Parameter reference epoch", false},
    {8601, "Latitude offset", true},
    {8602, "Longitude offset", true},
    {8604, "Geoid height", true},
    {8605, "X-axis translation", true},
    {8606, "Y-axis translation", true},
    {8607, "Z-axis translation", true},
    {8608, "X-axis rotation", true},
    {8609, "Y-axis rotation", true},
    {8610, "Z-axis rotation", true},
    {8611, "Scale difference", true},
    {8617, "Ordinate 1 of evaluation point", false},
    {8618, "Ordinate 2 of evaluation point", false},
    {8623, "A0", true},
    {8632, "Au0v3", true},
    {8633, "Au4v0", true},
    {8634, "Au3v1", true},
    {8635, "Au2v2", true},
    {8636, "Au1v3", true},
    {8637, "Au0v4", true},
    {8639, "B0", true},
    {8643, "Bu1v1", true},
    {8644, "Bu0v2", true},
    {8645, "Bu3v0", true},
    {8646, "Bu2v1", true},
    {8647, "Bu1v2", true},
    {8648, "Bu0v3", true},
    {8649, "Bu4v0", true},
    {8650, "Bu3v1", true},
    {8651, "Bu2v2", true},
    {8652, "Bu1v3", true},
    {8653, "Bu0v4", true},
    {8656, "Latitude and longitude difference file", true},
    {8657, "Latitude difference file", true},
    {8658, "Longitude difference file", true},
    {8667, "Ordinate 3 of evaluation point", false},
    {8696, "Scaling factor for coord differences", false},
    {8716, "Au1v0", true},
    {8717, "Au0v1", true},
    {8718, "Au2v0", true},
    {8719, "Au1v1", true},
    {8720, "Au0v2", true},
    {8721, "Au3v0", true},
    {8722, "Au2v1", true},
    {8723, "Au1v2", true},
    {8724, "Bu1v0", true},
    {8725, "Bu0v1", true},
    {8726, "Bu2v0", true},
    {8733, "Bin grid origin I", false},
    {8734, "Bin grid origin J", false},
    {8735, "Bin grid origin Easting", false},
    {8736, "Bin grid origin Northing", false},
    {8737, "Scale factor of bin grid", false},
    {8738, "Bin width on I-axis", false},
    {8739, "Bin width on J-axis", false},
    {8740, "Map grid bearing of bin grid J-axis", false},
    {8741, "Bin node increment on I-axis", false},
    {8742, "Bin node increment on J-axis", false},
    {8801, "Latitude of natural origin", false},
    {8802, "Longitude of natural origin", false},
    {8805, "Scale factor at natural origin", false},
    {8806, "False easting", false},
    {8807, "False northing", false},
    {8811, "Latitude of projection centre", false},
    {8812, "Longitude of projection centre", false},
    {8813, "Azimuth at projection centre", false},
    {8814, "Angle from Rectified to Skew Grid", false},
    {8815, "Scale factor at projection centre", false},
    {8816, "Easting at projection centre", false},
    {8817, "Northing at projection centre", false},
    {8821, "Latitude of false origin", false},
    {8822, "Longitude of false origin", false},
    {8823, "Latitude of 1st standard parallel", false},
    {8824, "Latitude of 2nd standard parallel", false},
    {8826, "Easting at false origin", false},
    {8827, "Northing at false origin", false},
    {8832, "Latitude of standard parallel", false},
    {8833, "Longitude of origin", false},
};

// The parameters of a method in their order; several methods share a list.
constexpr int Translations[] = {8605, 8606, 8607};
// The Helmert list followed by the evaluation point. Its third ordinate has a code apart from the
// other two, 8667, and takes place 10.
constexpr int MolodenskyBadekas[] = {8605, 8606, 8607, 8608, 8609, 8610, 8611, 8617, 8618, 8667};
// Three translations, three rotations and the scale difference. All of them change sign when the
// operation runs backwards.
constexpr int Helmert[] = {8605, 8606, 8607, 8608, 8609, 8610, 8611};
// Serves both bin grid methods, I=J-90 and I=J+90: the handedness lies in the method code and not
// in a parameter. None of these values changes sign.
constexpr int BinGrid[] = {8733, 8734, 8735, 8736, 8737, 8738, 8739, 8740, 8741, 8742};
// The seven Helmert parameters, their rates in the same order, and the reference epoch. A rate
// stands seven places after its parameter: the X-axis rotation 8608 has place 4 and its rate 1043
// place 11. The epoch at place 15 is the only one that keeps its sign, being a point in time.
constexpr int TimeDependentHelmert[] = {8605, 8606, 8607, 8608, 8609, 8610, 8611, 1040,
                                        1041, 1042, 1043, 1044, 1045, 1046, 1047};
constexpr int LongitudeOffset[] = {8602};
// Two files, latitude differences first; NTv2 below has both in a single file.
constexpr int NadconFiles[] = {8657, 8658};
constexpr int NTv2File[] = {8656};
constexpr int OffsetsWithHeight[] = {8601, 8602, 8604};
constexpr int Offsets[] = {8601, 8602};
// The evaluation point and the scaling factor, then 15 A and 15 B coefficients, 33 in all. Each
// group rises by degree, and within a degree the power of u falls: Au2v0, Au1v1, Au0v2. The codes
// don't follow that order, since Au0v3 is 8632 but Au3v0 is 8721, so sorting the list by code
// would scramble the terms.
constexpr int Polynomial4[] = {8617, 8618, 8696, 8623, 8716, 8717, 8718, 8719, 8720, 8721, 8722,
                               8723, 8632, 8633, 8634, 8635, 8636, 8637, 8639, 8724, 8725, 8726,
                               8643, 8644, 8645, 8646, 8647, 8648, 8649, 8650, 8651, 8652, 8653};
// Latitude, longitude and scale factor of the natural origin, then the false coordinates. Six
// methods share it, so a change for one of them changes the stored lists of all six.
constexpr int ScaledOrigin[] = {8801, 8802, 8805, 8806, 8807};
// The false origin comes first, then the two parallels, then the grid coordinates of that origin.
// There is no scale factor, because the parallels settle the scale.
constexpr int TwoParallels[] = {8821, 8822, 8823, 8824, 8826, 8827};
// Takes the code of the 1st standard parallel although there is no second. The parallel stands in
// for the scale factor of variant A.
constexpr int MercatorB[] = {8823, 8802, 8806, 8807};
// ScaledOrigin without the scale factor, which moves the false easting from place 4 to place 3.
constexpr int PlainOrigin[] = {8801, 8802, 8806, 8807};
constexpr int HotineA[] = {8811, 8812, 8813, 8814, 8815, 8806, 8807};
// Differs from variant A in the last two codes only: the grid coordinates given are those of the
// projection centre, not the false ones of the natural origin.
constexpr int HotineB[] = {8811, 8812, 8813, 8814, 8815, 8816, 8817};
// The false coordinates belong to the pole. The standard parallel fixes the scale, and its sign
// tells which pole is meant.
constexpr int PolarB[] = {8832, 8833, 8806, 8807};
// As variant B, but with the easting and northing of a point on the standard parallel, from which
// the projection works out those of the pole.
constexpr int PolarC[] = {8832, 8833, 8826, 8827};

// Code, name, parameter list and, for a few, a remark. A method without parameters needs an
// explicit empty list, as 9659 has, when a remark follows. Each code may stand here only once: the
// seeding checks against the rows stored before it began, so it would insert a repeated one twice.
constexpr MethodRow MethodRows[] = {
    {1031, "Geocentric translations (geocentric domain)", Translations},
    {1034, "Molodensky-Badekas (CF geocentric domain)", MolodenskyBadekas},
    {1035, "Geocentric translations (geog3D domain)", Translations},
    {1037, "Position Vector transformation (geog3D domain)", Helmert},
    {1038, "Coordinate Frame rotation (geog3D domain)", Helmert},
    {1039, "Molodensky-Badekas (CF geog3D domain)", MolodenskyBadekas},
    {1049, "P6 I=J-90 seismic bin grid coordinate operation", BinGrid},
    {1053, "Time-dependent Position Vector tfm (geocentric)", TimeDependentHelmert},
    {1054, "Time-dependent Position Vector tfm (geog2D)", TimeDependentHelmert},
    {1055, "Time-dependent Position Vector tfm (geog3D)", TimeDependentHelmert},
    {1056, "Time-dependent Coordinate Frame rotation (geocen)", TimeDependentHelmert},
    {1057, "Time-dependent Coordinate Frame rotation (geog2D)", TimeDependentHelmert},
    {1058, "Time-dependent Coordinate Frame rotation (geog3D)", TimeDependentHelmert},
    {1061, "Molodensky-Badekas (PV geocentric domain)", MolodenskyBadekas},
    {1062, "Molodensky-Badekas (PV geog3D domain)", MolodenskyBadekas},
    {1063, "Molodensky-Badekas (PV geog2D domain)", MolodenskyBadekas},
    {9601, "Longitude rotation", LongitudeOffset},
    {9603, "Geocentric translations (geog2D domain)", Translations},
    {9606, "Position Vector transformation (geog2D domain)", Helmert},
    {9607, "Coordinate Frame rotation (geog2D domain)", Helmert},
    {9613, "NADCON", NadconFiles, "Grid files count longitudes positive to the west."},
    {9615, "NTv2", NTv2File, "Grid files count longitudes positive to the west."},
    {9618, "Geographic2D with Height Offsets", OffsetsWithHeight},
    {9619, "Geographic2D offsets", Offsets},
    {9636, "Molodensky-Badekas (CF geog2D domain)", MolodenskyBadekas},
    {9651, "Reversible polynomial of degree 4", Polynomial4},
    {9659, "Geographic3D to 2D conversion", {}, "Drops the height; takes no parameters."},
    {9666, "P6 I=J+90 seismic bin grid coordinate operation", BinGrid},
    {9801, "Lambert Conic Conformal (1SP)", ScaledOrigin},
    {9802, "Lambert Conic Conformal (2SP)", TwoParallels},
    {9804, "Mercator (variant A)", ScaledOrigin},
    {9805, "Mercator (variant B)", MercatorB},
    {9806, "Cassini-Soldner", PlainOrigin},
    {9807, "Transverse Mercator", ScaledOrigin},
    {9808, "Transverse Mercator (South Orientated)", ScaledOrigin},
    {9809, "Oblique Stereographic", ScaledOrigin},
    {9810, "Polar Stereographic (variant A)", ScaledOrigin},
    {9811, "New Zealand Map Grid", PlainOrigin},
    {9812, "Hotine Oblique Mercator (variant A)", HotineA},
    {9815, "Hotine Oblique Mercator (variant B)", HotineB},
    {9818, "American Polyconic", PlainOrigin},
    {9820, "Lambert Azimuthal Equal Area", PlainOrigin},
    {9822, "Albers Equal Area", TwoParallels},
    {9829, "Polar Stereographic (variant B)", PolarB},
    {9830, "Polar Stereographic (variant C)", PolarC},
};

} // namespace

// The span views a constant array that lives as long as the program, so callers may keep it and
// have nothing to release.
std::span<const ParameterRow> Parameters() { return ParameterRows; }

// The rows run by rising code, but the seeding doesn't depend on that; only the order inside a
// parameter list counts.
std::span<const MethodRow> Methods() { return MethodRows; }

} // namespace Domain::EPSG::Seeds
