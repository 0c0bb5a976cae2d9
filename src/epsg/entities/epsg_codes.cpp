/*
 * Holds fixed tables of EPSG codes and answers lookups in them: names and default units of
 * parameters, and the groups that methods and parameters belong to. The tables are constant and
 * live as long as the program, so the spans and names handed out stay valid. Some lookups rely on
 * how a table is laid out: parameter names must be sorted by code, and the projections must lead
 * the list of supported methods.
 */
#include "epsg/entities/epsg_codes.h"

#include <algorithm>

namespace Domain::EPSG {

namespace {

struct ParameterName {
    int code;
    std::string_view name;
};

// By code, spelled as in the dataset.
constexpr ParameterName ParameterNames[] = {
    {1040, "Rate of change of X-axis translation"},
    {1041, "Rate of change of Y-axis translation"},
    {1042, "Rate of change of Z-axis translation"},
    {1043, "Rate of change of X-axis rotation"},
    {1044, "Rate of change of Y-axis rotation"},
    {1045, "Rate of change of Z-axis rotation"},
    {1046, "Rate of change of scale factor difference"},
    {1047, "Parameter reference epoch"},
    {8601, "Latitude offset"},
    {8602, "Longitude offset"},
    {8604, "Geoid undulation"},
    {8605, "X-axis translation"},
    {8606, "Y-axis translation"},
    {8607, "Z-axis translation"},
    {8608, "X-axis rotation"},
    {8609, "Y-axis rotation"},
    {8610, "Z-axis rotation"},
    {8611, "scale factor difference"},
    {8617, "Ordinate 1 of evaluation point"},
    {8618, "Ordinate 2 of evaluation point"},
    {8623, "A0"},
    {8632, "Au0v3"},
    {8633, "Au4v0"},
    {8634, "Au3v1"},
    {8635, "Au2v2"},
    {8636, "Au1v3"},
    {8637, "Au0v4"},
    {8639, "B0"},
    {8643, "Bu1v1"},
    {8644, "Bu0v2"},
    {8645, "Bu3v0"},
    {8646, "Bu2v1"},
    {8647, "Bu1v2"},
    {8648, "Bu0v3"},
    {8649, "Bu4v0"},
    {8650, "Bu3v1"},
    {8651, "Bu2v2"},
    {8652, "Bu1v3"},
    {8653, "Bu0v4"},
    {8656, "latitude and longitude difference file"},
    {8657, "latitude difference file"},
    {8658, "longitude difference  file"},
    {8667, "Ordinate 3 of evaluation point"},
    {8696, "Scaling factor for coord differences"},
    {8716, "Au1v0"},
    {8717, "Au0v1"},
    {8718, "Au2v0"},
    {8719, "Au1v1"},
    {8720, "Au0v2"},
    {8721, "Au3v0"},
    {8722, "Au2v1"},
    {8723, "Au1v2"},
    {8724, "Bu1v0"},
    {8725, "Bu0v1"},
    {8726, "Bu2v0"},
    {8733, "Bin grid origin I"},
    {8734, "Bin grid origin J"},
    {8735, "Bin grid origin Easting"},
    {8736, "Bin grid origin Northing"},
    {8737, "Scale factor of bin grid"},
    {8738, "Bin width on I-axis"},
    {8739, "Bin width on J-axis"},
    {8740, "Map grid bearing of bin grid J-axis"},
    {8741, "Bin node increment on I-axis"},
    {8742, "Bin node increment on J-axis"},
    {8801, "Latitude of natural origin"},
    {8802, "Longitude of natural origin"},
    {8805, "Scale factor at natural origin"},
    {8806, "False easting"},
    {8807, "False northing"},
    {8811, "Latitude of projection centre"},
    {8812, "Longitude of projection centre"},
    {8813, "Azimuth of initial line"},
    {8814, "Angle from Rectified to Skew Grid"},
    {8815, "Scale factor on initial line"},
    {8816, "Easting at projection centre"},
    {8817, "Northing at projection centre"},
    {8821, "Latitude of false origin"},
    {8822, "Longitude of false origin"},
    {8823, "Latitude of 1st standard parallel"},
    {8824, "Latitude of 2nd standard parallel"},
    {8826, "Easting at false origin"},
    {8827, "Northing at false origin"},
    {8832, "Latitude of standard parallel"},
    {8833, "Longitude of origin"},
};

// Has to equal the number of codes in the projections part of SupportedMethods. With an 18th
// projection added and this left at 17, the last one would be handed out as a transformation.
constexpr std::size_t ProjectionCount = 17;
// Not sorted; only the border between the two groups counts for the lookups here. A new projection
// goes before the transformations, with ProjectionCount raised by one, while a new transformation
// can simply go at the end.
constexpr int SupportedMethods[] = {
    // projections
    9801, 9802, 9804, 9805, 9806, 9807, 9808, 9811, 9812, 9815, 9818, 9810, 9829, 9830, 9809, 9822, 9820,
    // transformations
    1031, 1035, 1037, 1038, 9601, 9603, 9606, 9607, 9613, 9615, 9618, 9619, 9651, 9659, 1034, 1039, 1061, 1062, 1063,
    9636, 9666, 1049, 1053, 1054, 1055, 1056, 1057, 1058};

constexpr int ConversionMethods[] = {
    1024, 1027, 1028, 1029, 1041, 1042, 1043, 1051, 1052, 9602, 9637, 9638, 9639, 9640, 9641, 9642, 9643, 9644, 9801,
    9802, 9803, 9804, 9805, 9806, 9807, 9808, 9809, 9810, 9811, 9812, 9813, 9815, 9816, 9817, 9818, 9819, 9820, 9821,
    9822, 9823, 9824, 9826, 9828, 9829, 9830, 9831, 9832, 9833, 9834, 9835, 9836, 9837, 9838, 9841, 9842, 9843, 9844};

constexpr int TransformationMethods[] = {
    1025, 1030, 1031, 1032, 1033, 1034, 1036, 1037, 1039, 1040, 1045, 1046, 1047, 1048, 1049, 1050, 1053, 1054, 1055,
    1056, 1057, 1058, 1059, 1060, 1061, 1062, 1063, 1065, 1066, 1071, 1072, 1073, 1074, 1075, 1079, 1080, 1081, 1082,
    1083, 1084, 1085, 1087, 1088, 1089, 1090, 1091, 1092, 1093, 1094, 1095, 1096, 1097, 1098, 1099, 1100, 1101, 1103,
    1105, 1106, 1107, 1109, 1110, 1112, 1113, 1114, 1115, 1116, 1117, 1118, 1121, 1122, 1123, 1124, 1126, 1127, 1128,
    1129, 9601, 9603, 9606, 9607, 9613, 9614, 9615, 9616, 9617, 9618, 9619, 9620, 9621, 9624, 9630, 9631, 9632, 9633,
    9634, 9636, 9645, 9648, 9651, 9652, 9653, 9654, 9655, 9656, 9657, 9658, 9659, 9661, 9662, 9663, 9664, 9665, 9666};

// One unit for a run of parameter codes, both ends included.
struct DefaultUnit {
    int firstParameter;
    int lastParameter;
    int uomCode;
};

// The ranges don't overlap, so a parameter has one default at most. Gaps are meaningful: 8617 lies
// between the ranges ending at 8616 and starting at 8623, and so has no default unit. The rows for
// DegreeMinuteSecondHemisphere cover exactly the codes that IsLatitudeParameterCode and
// IsLongitudeParameterCode list, so a new latitude or longitude needs an entry in both places.
constexpr DefaultUnit DefaultUnits[] = {
    {1026, 1035, UnitCode::Coefficient},
    {8601, 8602, UnitCode::DegreeMinuteSecondHemisphere},
    {8603, 8607, UnitCode::Metre},
    {8608, 8610, UnitCode::ArcSecond},
    {8611, 8611, UnitCode::PartsPerMillion},
    {8612, 8613, UnitCode::Unity},
    {8614, 8616, UnitCode::ArcSecond},
    {8623, 8653, UnitCode::Coefficient},
    {8654, 8655, UnitCode::Metre},
    {8663, 8663, UnitCode::Unity},
    {8733, 8734, UnitCode::Bin},
    {8735, 8736, UnitCode::Metre},
    {8737, 8737, UnitCode::Unity},
    {8738, 8739, UnitCode::Metre},
    {8740, 8740, UnitCode::Degree},
    {8741, 8742, UnitCode::Bin},
    {8801, 8802, UnitCode::DegreeMinuteSecondHemisphere},
    {8805, 8805, UnitCode::Unity},
    {8806, 8807, UnitCode::Metre},
    {8811, 8812, UnitCode::DegreeMinuteSecondHemisphere},
    {8813, 8814, UnitCode::DegreeMinuteSecond},
    {8815, 8815, UnitCode::Unity},
    {8816, 8817, UnitCode::Metre},
    {8818, 8818, UnitCode::DegreeMinuteSecondHemisphere},
    {8819, 8819, UnitCode::Unity},
    {8821, 8824, UnitCode::DegreeMinuteSecondHemisphere},
    {8826, 8827, UnitCode::Metre},
    {8828, 8830, UnitCode::DegreeMinuteSecondHemisphere},
    {8832, 8833, UnitCode::DegreeMinuteSecondHemisphere},
};

// Taking the array by reference lets the compiler deduce its size, also from a list in braces at
// the call. The search is linear, so the codes may stand in any order.
template <std::size_t Size> bool IsOneOf(int code, const int (&codes)[Size]) {
    return std::find(std::begin(codes), std::end(codes), code) != std::end(codes);
}

} // namespace

std::string_view ParameterNameFromCode(int parameterCode) {
    // A binary search, which can miss codes if a row is out of order. It stops at the first row
    // whose code is not smaller: 8603 lands on 8604, and the comparison below turns that into an
    // empty name. A code above 8833 lands on the end, which must be tested before the row is read.
    const auto *found = std::lower_bound(std::begin(ParameterNames), std::end(ParameterNames), parameterCode,
                                         [](const ParameterName &row, int code) { return row.code < code; });
    return found != std::end(ParameterNames) && found->code == parameterCode ? found->name : std::string_view();
}

// The first 17 of the supported methods; the transformations are all that follow. Both are views
// into the same array, not copies, so the two together always make up the full list in its order.
std::span<const int> SupportedProjectionMethodCodes() { return SupportedMethodCodes().first(ProjectionCount); }

std::span<const int> SupportedTransformationMethodCodes() { return SupportedMethodCodes().subspan(ProjectionCount); }

std::span<const int> SupportedMethodCodes() { return SupportedMethods; }

std::span<const int> ConversionMethodCodes() { return ConversionMethods; }

std::span<const int> TransformationMethodCodes() { return TransformationMethods; }

bool IsBinGridMethod(int methodCode) {
    return methodCode == MethodCode::BinGridRightHanded || methodCode == MethodCode::BinGridLeftHanded;
}

bool IsCoordinateFrameMethod(int methodCode) {
    using namespace MethodCode;
    // Each of these has a position vector counterpart in MethodCode that gives false here, as 9607
    // has 9606. A new coordinate frame method must be added to this list, or callers will take its
    // rotations for those of a position vector.
    constexpr int Codes[] = {CoordinateFrameGeog3D,
                             CoordinateFrameGeog2D,
                             TimeDependentCoordinateFrameGeocentric,
                             TimeDependentCoordinateFrameGeog2D,
                             TimeDependentCoordinateFrameGeog3D,
                             MolodenskyBadekasCFGeocentric,
                             MolodenskyBadekasCFGeog3D,
                             MolodenskyBadekasCFGeog2D};
    return std::find(std::begin(Codes), std::end(Codes), methodCode) != std::end(Codes);
}

bool UsesCoordDiffUnits(int methodCode) {
    // Of these methods only 9651 is among the supported ones; the others occur just in the list of
    // the dataset's transformations.
    return IsOneOf(methodCode, {9630, 9631, 9632, 9648, 9651, 9652, 9653, 9654});
}

int ParameterDefaultUOMCode(int parameterCode) {
    // For 8807 the search stops at the row 8806 to 8807 and returns the metre, 9001. Callers must
    // be ready for 0, which is what the rates 1040 to 1046 get, for example.
    for (const DefaultUnit &unit : DefaultUnits) {
        if (parameterCode >= unit.firstParameter && parameterCode <= unit.lastParameter) {
            return unit.uomCode;
        }
    }
    return 0;
}

// Covers offsets as well as positions: 8601 is a latitude offset, and 8602 its counterpart among
// the longitudes. No code is in both lists, and azimuths and other angles such as 8813 are in
// neither.
bool IsLatitudeParameterCode(int parameterCode) {
    return IsOneOf(parameterCode, {8601, 8801, 8811, 8818, 8821, 8823, 8824, 8828, 8832});
}

bool IsLongitudeParameterCode(int parameterCode) {
    return IsOneOf(parameterCode, {8602, 8802, 8812, 8822, 8829, 8830, 8833});
}

} // namespace Domain::EPSG
