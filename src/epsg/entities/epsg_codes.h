#pragma once

#include <span>
#include <string_view>

/// Codes of the EPSG dataset that the program knows by heart: units, operation methods and their parameters.
namespace Domain::EPSG {

namespace UnitCode {
inline constexpr int Bin = 1024;
inline constexpr int Metre = 9001;
inline constexpr int Radian = 9101;
inline constexpr int Degree = 9102;
inline constexpr int ArcSecond = 9104;
inline constexpr int DegreeMinuteSecond = 9107;
inline constexpr int DegreeMinuteSecondHemisphere = 9108;
inline constexpr int SexagesimalDMS = 9110; ///< DDD.MMSSsss
inline constexpr int SexagesimalDM = 9111;  ///< DDD.MMmmm
inline constexpr int DegreeMinute = 9115;
inline constexpr int DegreeHemisphere = 9116;
inline constexpr int HemisphereDegree = 9117;
inline constexpr int DegreeMinuteHemisphere = 9118;
inline constexpr int HemisphereDegreeMinute = 9119;
inline constexpr int HemisphereDegreeMinuteSecond = 9120;
inline constexpr int SexagesimalDMSs = 9121;   ///< DDDMMSS.sss
inline constexpr int DegreeAnyNotation = 9122; ///< degree, the notation left to the supplier of the data
inline constexpr int Unity = 9201;
inline constexpr int PartsPerMillion = 9202;
inline constexpr int Coefficient = 9203;
} // namespace UnitCode

namespace MethodCode {
inline constexpr int GeocentricTranslationsGeocentric = 1031;
inline constexpr int MolodenskyBadekasCFGeocentric = 1034;
inline constexpr int GeocentricTranslationsGeog3D = 1035;
inline constexpr int PositionVectorGeog3D = 1037;
inline constexpr int CoordinateFrameGeog3D = 1038;
inline constexpr int MolodenskyBadekasCFGeog3D = 1039;
inline constexpr int BinGridLeftHanded = 1049; ///< P6, I = J - 90 degrees
inline constexpr int TimeDependentPositionVectorGeocentric = 1053;
inline constexpr int TimeDependentPositionVectorGeog2D = 1054;
inline constexpr int TimeDependentPositionVectorGeog3D = 1055;
inline constexpr int TimeDependentCoordinateFrameGeocentric = 1056;
inline constexpr int TimeDependentCoordinateFrameGeog2D = 1057;
inline constexpr int TimeDependentCoordinateFrameGeog3D = 1058;
inline constexpr int MolodenskyBadekasPVGeocentric = 1061;
inline constexpr int MolodenskyBadekasPVGeog3D = 1062;
inline constexpr int MolodenskyBadekasPVGeog2D = 1063;
inline constexpr int LongitudeRotation = 9601;
inline constexpr int GeographicGeocentric = 9602;
inline constexpr int GeocentricTranslationsGeog2D = 9603;
inline constexpr int PositionVectorGeog2D = 9606;
inline constexpr int CoordinateFrameGeog2D = 9607;
inline constexpr int Nadcon = 9613;
inline constexpr int NTv2 = 9615;
inline constexpr int Geographic2DWithHeightOffsets = 9618;
inline constexpr int Geographic2DOffsets = 9619;
inline constexpr int MolodenskyBadekasCFGeog2D = 9636;
inline constexpr int ReversiblePolynomialDegree4 = 9651;
inline constexpr int Geographic3DTo2D = 9659;   ///< a conversion that the program treats as a transformation
inline constexpr int BinGridRightHanded = 9666; ///< P6, I = J + 90 degrees
inline constexpr int LambertConic1SP = 9801;
inline constexpr int LambertConic2SP = 9802;
inline constexpr int MercatorA = 9804;
inline constexpr int MercatorB = 9805;
inline constexpr int CassiniSoldner = 9806;
inline constexpr int TransverseMercator = 9807;
inline constexpr int TransverseMercatorSouthOrientated = 9808;
inline constexpr int ObliqueStereographic = 9809;
inline constexpr int PolarStereographicA = 9810;
inline constexpr int NewZealandMapGrid = 9811;
inline constexpr int HotineObliqueMercatorA = 9812;
inline constexpr int HotineObliqueMercatorB = 9815;
inline constexpr int AmericanPolyconic = 9818;
inline constexpr int LambertAzimuthalEqualArea = 9820;
inline constexpr int AlbersEqualArea = 9822;
inline constexpr int PolarStereographicB = 9829;
inline constexpr int PolarStereographicC = 9830;
} // namespace MethodCode

namespace ParmCode {
inline constexpr int XTranslationRate = 1040;
inline constexpr int YTranslationRate = 1041;
inline constexpr int ZTranslationRate = 1042;
inline constexpr int XRotationRate = 1043;
inline constexpr int YRotationRate = 1044;
inline constexpr int ZRotationRate = 1045;
inline constexpr int ScaleDifferenceRate = 1046;
inline constexpr int ReferenceEpoch = 1047;
inline constexpr int LatitudeOffset = 8601;
inline constexpr int LongitudeOffset = 8602;
inline constexpr int GeoidUndulation = 8604;
inline constexpr int XTranslation = 8605;
inline constexpr int YTranslation = 8606;
inline constexpr int ZTranslation = 8607;
inline constexpr int XRotation = 8608;
inline constexpr int YRotation = 8609;
inline constexpr int ZRotation = 8610;
inline constexpr int ScaleDifference = 8611;
inline constexpr int EvaluationPoint1 = 8617;
inline constexpr int EvaluationPoint2 = 8618;
inline constexpr int EvaluationPoint3 = 8667;
inline constexpr int LatitudeLongitudeDifferenceFile = 8656;
inline constexpr int LatitudeDifferenceFile = 8657;
inline constexpr int LongitudeDifferenceFile = 8658;
inline constexpr int CoordDifferenceScaling = 8696;
inline constexpr int BinGridOriginI = 8733;
inline constexpr int BinGridOriginJ = 8734;
inline constexpr int BinGridOriginEasting = 8735;
inline constexpr int BinGridOriginNorthing = 8736;
inline constexpr int BinGridScaleFactor = 8737;
inline constexpr int BinWidthI = 8738;
inline constexpr int BinWidthJ = 8739;
inline constexpr int BinGridBearingJ = 8740;
inline constexpr int BinNodeIncrementI = 8741;
inline constexpr int BinNodeIncrementJ = 8742;
inline constexpr int LatitudeOfNaturalOrigin = 8801;
inline constexpr int LongitudeOfNaturalOrigin = 8802;
inline constexpr int ScaleFactorAtNaturalOrigin = 8805;
inline constexpr int FalseEasting = 8806;
inline constexpr int FalseNorthing = 8807;
inline constexpr int LatitudeOfProjectionCentre = 8811;
inline constexpr int LongitudeOfProjectionCentre = 8812;
inline constexpr int AzimuthOfInitialLine = 8813;
inline constexpr int AngleFromRectifiedToSkewGrid = 8814;
inline constexpr int ScaleFactorOnInitialLine = 8815;
inline constexpr int EastingAtProjectionCentre = 8816;
inline constexpr int NorthingAtProjectionCentre = 8817;
inline constexpr int LatitudeOfFalseOrigin = 8821;
inline constexpr int LongitudeOfFalseOrigin = 8822;
inline constexpr int LatitudeOfStandardParallel1 = 8823;
inline constexpr int LatitudeOfStandardParallel2 = 8824;
inline constexpr int EastingAtFalseOrigin = 8826;
inline constexpr int NorthingAtFalseOrigin = 8827;
inline constexpr int LatitudeOfStandardParallel = 8832;
inline constexpr int LongitudeOfOrigin = 8833;
} // namespace ParmCode

/// The dataset's name of a parameter; empty for one that no supported method takes.
std::string_view ParameterNameFromCode(int parameterCode);

/// Methods that the program computes: 17 map projections, 28 transformations, and both in this order.
std::span<const int> SupportedProjectionMethodCodes();
std::span<const int> SupportedTransformationMethodCodes();
std::span<const int> SupportedMethodCodes();
/// Methods of the dataset, computed or not.
std::span<const int> ConversionMethodCodes();
std::span<const int> TransformationMethodCodes();

/// Seismic bin grids.
bool IsBinGridMethod(int methodCode);
/// Helmert and Molodensky-Badekas methods that turn the coordinate frame, where others turn the position vector: their
/// rotations have the other sign.
bool IsCoordinateFrameMethod(int methodCode);
/// Operations of such a method, polynomials mostly, name the units of their coordinate differences.
bool UsesCoordDiffUnits(int methodCode);

/// The unit in which people give a parameter; 0 for none.
int ParameterDefaultUOMCode(int parameterCode);
bool IsLatitudeParameterCode(int parameterCode);
bool IsLongitudeParameterCode(int parameterCode);

} // namespace Domain::EPSG
