/*
 * Keeps the known changes of single records as a table and serves them as a history per key.
 * ValueBaselines groups records that changed alike; Index spreads these groups into one entry per
 * record, sorted by key and step at compile time. CollectValueHistory finds the entries of a key
 * by binary search and gives two elements for each, the state before the step and the state after
 * it. Table and index are constant, so a lookup needs no set-up call. An empty history means that
 * no change is listed, and says nothing of the value itself.
 */
#include "epsg/history/value_baselines.h"

#include "epsg/history/snapshots.h"

#include <array>
#include <initializer_list>

namespace Domain::EPSG {

namespace {

using enum HistoryColumn;

/// The same change in some records of one table.
struct ValueBaseline {
    // First part of the key under which the row is found. It keeps apart records of different
    // kinds that share a code: 6326 is a datum in DatumName and PublicationDate, but an operation
    // in OperationMethodCode and ParameterFile.
    HistoryColumn column;
    // Named by the later of its two snapshots: "9.8.6" stands for the passage from "9.8.3" to
    // "9.8.6", and the change may have come anywhere in it. The name has to be one of
    // SnapshotStep::Snapshots other than the first, which has nothing before it. Any other makes
    // the constructor throw, and because the table is constexpr, the build fails instead of the
    // program.
    SnapshotStep step;
    // The whole value before the step, unlike the pieces of wording among the renames. Empty
    // stands for a null, which ValuesOfVersion leaves out, so that a version in such a stretch
    // gets nothing from the history. The datum of CRS 8050 shows it: "5100" up to 10.011, none
    // from 10.026 to 11.029, "5100" again from 12.014. For version 11.002 the list of values stays
    // empty, and the reference value decides.
    std::string_view earlier;
    // The whole value after the step. When a record changes again in a later step, that row should
    // take up from here: the name of CRS 6184 loses its accent in 8.6, and the row of 11.002
    // begins with the form without it. ValuesOfVersion takes the value between two steps from the
    // `earlier` of the second and reads `later` for the last entry alone, so it wouldn't notice a
    // break in the chain.
    std::string_view later;
    // Each code makes an entry of its own in the index, so {124, 127, 173} in the first row
    // becomes three entries with the same values. The list only refers to its array; as the table
    // has static storage, that array lasts as long as the program.
    std::initializer_list<int> codes; ///< of parameter values those of their operations
    // Part of the key, so a value kept under one method isn't found under another. Operation 8361
    // changed from method 9635 to 1088 in 10.011, and its rows for parameter 1048 stand under
    // 1088.
    int methodCode = 0;               ///< these two for parameter values alone
    // Zero marks a row that isn't about a parameter's value, and Index picks the form of the key
    // by it. The rows of ParameterValue, ParameterFile and ParameterUnitCode set it together with
    // the method. Those of ParameterName don't, since there the parameter is the record itself and
    // its code stands in `codes`.
    int parameterCode = 0;
};

// In any order. Records that were deleted from the dataset have no rows for that.
constexpr ValueBaseline ValueBaselines[] = {
    {AxisOrientation, "8.6", "north-east", "northeast", {124, 127, 173}},
    {AxisOrientation, "8.6", "north-west", "northwest", {125, 126, 174}},
    {AxisOrientation, "9.8.6", "J-axis plus 90°", "J-axis plus 90 degrees", {1428}},
    {AxisOrientation, "9.8.6", "J-axis minus 90°", "J-axis minus 90 degrees", {1431}},
    {AxisOrientation, "9.8.6", "Geocentre > equator/0°E", "geocentricX", {115}},
    {AxisOrientation, "9.8.6", "Geocentre > equator/90°E", "geocentricY", {116}},
    {AxisOrientation, "9.8.6", "Geocentre > north pole", "geocentricZ", {117}},
    {AxisAbbreviation, "8.8", "Long", "Lon", {59, 104, 107, 109, 215, 217, 220, 222, 226, 227, 231, 233}},

    {CRSName,
     "8.6",
     "Cais da Figueirinha - Angra do Heroísmo height",
     "Cais da Figueirinha - Angra do Heroismo height",
     {6184}},
    {CRSName, "10.026", "OSGB 1936 / British National Grid", "OSGB36 / British National Grid", {27700}},
    {CRSName, "10.047", "Luxembourg 1930", "LUREF", {4181}},
    {CRSName, "10.047", "RGF93 + NGF-IGN69 height", "RGF93 v2 + NGF-IGN69 height", {9538}},
    {CRSName, "10.047", "RGF93 + NGF-IGN78 height", "RGF93 v2 + NGF-IGN78 height", {9539}},
    {CRSName, "10.081", "ISN93 + ISH2004 height ", "ISN93 + ISH2004 height", {9948}},
    {CRSName, "11.002", "Cais da Figueirinha - Angra do Heroismo height", "Cais da Figueirinha height", {6184}},
    {CRSName, "12.047", "RGF93 v2 + NGF-IGN69 height", "ETRS89-FRA [RGF93 v2] + NGF-IGN69 height", {9538}},
    {CRSName, "12.047", "ETRS89 + NN2000 height", "ETRS89-NOR [EUREF89] + NN2000 height", {5942}},
    {CRSKind, "10.003", "geographic 2D", "geographic 3D", {61266413}},
    {CRSCoordSysCode, "8.2", "4462", "1035", {3576}},
    {CRSCoordSysCode, "8.6", "4500", "1044", {5482}},
    {CRSCoordSysCode, "8.8", "4498", "4400", {2056}},
    {CRSCoordSysCode, "12.047", "4499", "1054", {28991, 28992}},
    {DatumCode, "10.011", "1191", "1272", {9380}},
    {DatumCode, "10.026", "5100", "", {5715, 8050, 8051, 8052, 8053}},
    {DatumCode, "10.047", "", "6120", {61206405}},
    {DatumCode, "10.047", "", "6126", {61266413}},
    {DatumCode, "10.047", "", "6903", {69036405}},
    {DatumCode, "10.066", "", "6600", {2000}},
    {DatumCode, "10.066", "", "6148", {2052}},
    {DatumCode, "10.081", "6600", "", {2000}},
    {DatumCode, "10.081", "6148", "", {2052}},
    {DatumCode, "11.002", "5206", "1371", {5799}},
    {DatumCode, "12.014", "", "5100", {5715, 8050, 8051, 8052, 8053}},
    {DatumCode, "12.047", "6747", "1421", {4747, 4908, 4909}},
    {ProjectionCode, "8.3", "15590", "15592", {4891}},
    {ProjectionCode, "8.3", "15588", "15592", {4893}},
    {ProjectionCode, "8.3", "15586", "15592", {4895}},
    {ProjectionCode, "10.003", "", "15593", {4312}},
    {ProjectionCode, "10.026", "", "7812", {5336, 5612, 5706, 5715, 5734, 5789, 5831, 6357, 6358, 6359, 7976, 8358}},
    {ProjectionCode, "10.026", "", "7813", {5614, 6360, 7962, 7968, 8050, 8051, 8052, 8053, 8228}},
    {ProjectionCode, "10.047", "", "15593", {4181}},
    {ProjectionCode, "10.047", "15592", "15593", {9057, 9066}},
    {HorizontalCRSCode, "10.047", "4171", "9777", {9538, 9539}},
    {HorizontalCRSCode, "12.047", "4258", "10875", {5942}},
    {HorizontalCRSCode, "12.047", "9067", "11163", {10659}},
    {HorizontalCRSCode, "12.047", "25831", "11021", {5971, 6171}},
    {HorizontalCRSCode, "12.047", "25832", "11022", {5972, 6172}},
    {HorizontalCRSCode, "12.047", "25833", "11023", {5973, 6173}},
    {HorizontalCRSCode, "12.047", "25834", "11024", {5974, 6174}},
    {HorizontalCRSCode, "12.047", "25835", "11025", {5975, 6175}},
    {HorizontalCRSCode, "12.047", "25836", "11026", {5976, 6176}},

    {CoordSysName, "9.8.6", "Bin grid CS (I = J+90°). Axes: I,J.", "Bin grid I=J+90 CS. Axes: I,J.", {1033}},
    {CoordSysName, "9.8.6", "Bin grid CS (I = J-90°). Axes: I,J.", "Bin grid I=J-90 CS. Axes: I,J.", {1034}},
    {CoordSysName,
     "9.8.6",
     "Earth centred, earth fixed, righthanded 3D coordinate system, consisting of 3 orthogonal axes with X and Y axes "
     "in the equatorial plane, positive Z-axis parallel to mean earth rotation axis and pointing towards North Pole. "
     "UoM: m.",
     "Cartesian 3D CS (geocentric). Axes: geocentric X Y Z. Orientations: X and Y in equatorial plane, X positive "
     "through intersection with prime meridian, Y through 0°N 90°E. Z axis parallel to mean earth rotation axis and "
     "positive towards North Pole. UoM: m.",
     {6500}},
    {CoordSysName,
     "10.026",
     "Cartesian 2D CS. Axes: easting, northing (M,P). Orientations east, north. UoM m.",
     "Cartesian 2D CS. Axes: easting, northing (M,P). Orientations east, north. UoM: m.",
     {1024}},
    {CoordSysName,
     "10.026",
     "Bin grid I=J+90 CS. Axes: I,J.",
     "Bin grid I=J+90 CS (datatype=integer). Axes: I,J.",
     {32760}},
    {CoordSysName,
     "10.026",
     "Bin grid I=J-90 CS. Axes: I,J.",
     "Bin grid I=J-90 CS (datatype=integer). Axes: I,J.",
     {32761}},
    {CoordSysType, "10.066", "Affine", "affine", {1051, 1052}},

    {OperationName,
     "9.8.11",
     "NGF IGN69 height to EVRF2000 height (1)",
     "NGF-IGN69 height to EVRF2000 height (1)",
     {5419}},
    {OperationName,
     "10.003",
     "NGF-IGN69 height to EVRF2000 height (1)",
     "NGF IGN69 height to EVRF2000 height (1)",
     {5419}},
    {OperationName,
     "11.009",
     "NGF IGN69 height to EVRF2000 height (1)",
     "NGF-IGN69 height to EVRF2000 height (1)",
     {5419}},
    {OperationName, "9.8.13", "Spain", "Spain Lambert Conic Conformal Projection", {19921}},
    {OperationName, "10.003", "Spain Lambert Conic Conformal Projection", "Spain", {19921}},
    {OperationName, "10.081", "Lyon Turin Ferroviaire 2004 (C) ", "Lyon Turin Ferroviaire 2004 (C)", {9548}},
    {OperationName, "10.081", "NAD83(CSRS)v6 to NAD83(CSRS)v2 (1) ", "NAD83(CSRS)v6 to NAD83(CSRS)v2 (1)", {10121}},
    {OperationName, "12.047", "IRENET95 to WGS 84 (1)", "ETRS89-IRE [ETRF2000] to WGS 84 (1)", {1678}},
    {OperationName, "12.047", "SRB_ETRS89 to WGS 84 (1)", "ETRS89-SRB [STRS00} to WGS 84 (1)", {8894}},
    {OperationType, "10.003", "transformation", "point motion operation", {7957, 8676, 9375}},
    {SourceCRSCode, "8.8", "6980", "7136", {6992}},
    {SourceCRSCode, "8.8", "6987", "7139", {6993}},
    {SourceCRSCode, "9.3", "5705", "8357", {5201, 5202, 5435}},
    {SourceCRSCode, "9.8.2", "5360", "9184", {5375}},
    {SourceCRSCode, "9.8.6", "6323", "6324", {7648, 7649}},
    {SourceCRSCode, "9.8.6", "6320", "6321", {7650}},
    {SourceCRSCode, "9.8.6", "4280", "4211", {8452}},
    {SourceCRSCode, "10.047", "4965", "9776", {8371, 8372, 8885, 9638, 9639}},
    {SourceCRSCode, "12.047", "4937", "11075", {8361}},
    {TargetCRSCode, "8.8", "6987", "7139", {6992}},
    {TargetCRSCode, "9.8.2", "5360", "9184", {6949, 6950, 6951, 6968, 6970, 7448, 7449}},
    {TargetCRSCode, "9.8.6", "6647", "9245", {9125}},
    {TargetCRSCode, "9.8.15", "9184", "5360", {6949, 6950, 6951, 6968, 6970, 7448, 7449}},
    {TargetCRSCode, "10.003", "5818", "32764", {6918}},
    {TargetCRSCode, "10.003", "5859", "32765", {6919}},
    {TargetCRSCode, "11.029", "4258", "10690", {10098}},
    {TargetCRSCode, "12.047", "8360", "11312", {8361}},
    {OperationMethodCode, "10.011", "9635", "1088", {8361, 8362}},
    {OperationMethodCode, "10.026", "1069", "1104", {7813}},
    {OperationMethodCode, "10.047", "9665", "1047", {9484, 9485}},
    {OperationMethodCode, "10.047", "1088", "1093", {9593, 9594}},
    {OperationMethodCode, "10.066", "9606", "9607", {1825}},
    {OperationMethodCode, "11.002", "1065", "1033", {9126, 9127, 9128, 9129}},
    {OperationMethodCode, "11.029", "9665", "1134", {6326, 6327, 7646, 7647, 7648, 7649, 7650, 9160, 9161,
                                                     9162, 9163, 9164, 9165, 9166, 9167, 9168, 9169, 9170,
                                                     9171, 9172, 9173, 9174, 9175, 9176, 9229, 9230, 9231}},
    {OperationMethodCode, "11.029", "1088", "1135", {9595, 9596, 9622, 9623, 9624, 9625, 9626}},
    {OperationMethodCode, "12.014", "1070", "1141", {8676, 9483, 10707}},

    {MethodName, "9.2", "axis order reversal (2D)", "Axis Order Reversal (2D)", {9843}},
    {MethodName,
     "9.2",
     "axis order reversal (geographic3D horizontal)",
     "Axis Order Reversal (Geographic3D horizontal)",
     {9844}},
    {MethodName,
     "9.3",
     "Coordinate Frame Rotation (geocentric domain)",
     "Coordinate Frame rotation (geocentric domain)",
     {1032}},
    {MethodName,
     "9.3",
     "Coordinate Frame Rotation (geog3D domain)",
     "Coordinate Frame rotation (geog3D domain)",
     {1038}},
    {MethodName,
     "9.3",
     "Coordinate Frame Rotation (geog2D domain)",
     "Coordinate Frame rotation (geog2D domain)",
     {9607}},
    {MethodName,
     "9.3",
     "Geographic3D to GravityRelatedHeight (US)",
     "Geographic3D to GravityRelatedHeight (US .gtx)",
     {9665}},
    {MethodName,
     "9.8.6",
     "Geographic3D to GravityRelatedHeight (US .gtx)",
     "Geographic3D to GravityRelatedHeight (gtx)",
     {9665}},
    {MethodName,
     "9.9.1",
     "Geographic3D to GravityRelatedHeight (Ausgeoid v2)",
     "Geographic3D to GravityRelatedHeight (AUSGeoid v2)",
     {1048}},
    {MethodName,
     "9.9.1",
     "Geographic3D to GravityRelatedHeight (Ausgeoid98)",
     "Geographic3D to GravityRelatedHeight (AUSGeoid98)",
     {9662}},
    {ReverseOp, "10.066", "0", "1", {1110}},
    {ReverseOp, "11.009", "0", "1", {1070, 1114}},

    {ParameterName, "10.003", "Interpolation CRS code", "EPSG code for Interpolation CRS", {1048}},
    {ParameterName, "10.091", "EPSG code for \"standard\" CT", "EPSG code for standard transformation T0", {1062}},
    {ParameterName, "11.029", "Geoid undulation", "Geoid height", {8604}},
    {ParameterName, "11.029", "Azimuth of initial line", "Azimuth at projection centre", {8813}},
    {ParameterName, "11.029", "Scale factor on initial line", "Scale factor at projection centre", {8815}},

    // The usages of a method share its key, and keep the order that they have here.
    {UsageSignReversal, "9.7", "No", "Yes", {1071}},
    {UsageSignReversal, "10.003", "No", "Yes", {1083}},
    {UsageSignReversal, "10.066", "", "Yes", {1110}},
    {UsageSignReversal, "10.066", "", "No", {1110}},
    {UsageSignReversal, "11.009", "", "No", {1070, 1114}},
    {UsageSignReversal, "11.009", "", "No", {1114}},
    {UsageSortOrder, "10.026", "0", "1", {1088, 1102}},
    {UsageSortOrder, "10.026", "1", "2", {1088, 1102}},
    {UsageSortOrder, "10.026", "2", "3", {1102}},
    {UsageSortOrder, "10.026", "3", "4", {1102}},
    {UsageSortOrder, "10.026", "4", "5", {1102}},
    {UsageSortOrder, "10.026", "5", "6", {1102}},
    {UsageSortOrder, "12.014", "10", "9", {9654}},
    {UsageSortOrder, "12.014", "11", "10", {9654}},
    {UsageSortOrder, "12.014", "14", "11", {9654}},
    {UsageSortOrder, "12.014", "20", "12", {9654}},
    {UsageSortOrder, "12.014", "34", "13", {9654}},
    {UsageSortOrder, "12.014", "48", "14", {9654}},
    {UsageSortOrder, "12.014", "49", "15", {9654}},
    {UsageSortOrder, "12.014", "56", "16", {9654}},
    {UsageSortOrder, "12.014", "68", "17", {9654}},
    {UsageSortOrder, "12.014", "91", "18", {9654}},
    {UsageSortOrder, "12.014", "109", "19", {9654}},
    {UsageSortOrder, "12.014", "110", "20", {9654}},
    {UsageSortOrder, "12.014", "111", "21", {9654}},
    {UsageSortOrder, "12.014", "112", "22", {9654}},
    {UsageSortOrder, "12.014", "113", "23", {9654}},
    {UsageSortOrder, "12.014", "114", "24", {9654}},
    {UsageSortOrder, "12.014", "115", "25", {9654}},
    {UsageSortOrder, "12.014", "119", "26", {9654}},
    {UsageSortOrder, "12.014", "122", "27", {9654}},
    {UsageSortOrder, "12.014", "124", "28", {9654}},
    {UsageSortOrder, "12.014", "127", "29", {9654}},
    {UsageSortOrder, "12.014", "128", "30", {9654}},
    {UsageSortOrder, "12.014", "129", "31", {9654}},
    {UsageSortOrder, "12.014", "130", "32", {9654}},
    {UsageSortOrder, "12.014", "133", "33", {9654}},
    {UsageSortOrder, "12.014", "134", "34", {9654}},
    {UsageSortOrder, "12.014", "135", "35", {9654}},
    {UsageSortOrder, "12.014", "137", "36", {9654}},
    {UsageSortOrder, "12.014", "138", "37", {9654}},
    {UsageSortOrder, "12.014", "149", "38", {9654}},
    {UsageSortOrder, "12.014", "155", "39", {9654}},
    {UsageSortOrder, "12.014", "156", "40", {9654}},
    {UsageSortOrder, "12.014", "161", "41", {9654}},
    {UsageSortOrder, "12.014", "163", "42", {9654}},
    {UsageSortOrder, "12.014", "170", "43", {9654}},
    {UsageSortOrder, "12.014", "177", "44", {9654}},
    {UsageSortOrder, "12.014", "178", "45", {9654}},
    {UsageSortOrder, "12.014", "194", "46", {9654}},
    {UsageSortOrder, "12.014", "204", "47", {9654}},
    {UsageSortOrder, "12.014", "209", "48", {9654}},

    {ParameterValue, "9.6", "0.0", "1.0", {1035}, 9621, 8611},
    {ParameterValue, "10.011", "4167.0", "", {7866}, 1071, 1048},
    {ParameterValue, "10.011", "4167.0", "", {9318}, 1084, 1048},
    {ParameterValue, "10.026", "", "4167.0", {7866}, 1071, 1048},
    {ParameterValue, "10.026", "", "4167.0", {9318}, 1084, 1048},
    {ParameterValue, "10.026", "", "4258.0", {8361, 8362}, 1088, 1048},
    {ParameterValue, "10.091", "-1.9092", "-1.90921", {8970}, 1056, 8606},
    {ParameterValue, "12.047", "4258.0", "11076.0", {8361}, 1088, 1048},
    {ParameterFile, "8.8", "g2012au0.bin", "g2012Bu0.bin", {6326}, 9665, 8666},
    {ParameterFile, "8.8", "g2012aa0.bin", "g2012Ba0.bin", {6327}, 9665, 8666},
    {ParameterFile, "9.8.2", "g2012Bu0.bin", "g2012bu0.bin", {6326}, 9665, 8666},
    {ParameterFile, "9.8.2", "g2012Ba0.bin", "g2012ba0.bin", {6327}, 9665, 8666},
    {ParameterFile, "9.8.2", "g2012Bp0.bin", "g2012bp0.bin", {7646, 7647}, 9665, 8666},
    {ParameterFile, "9.8.2", "g2012Bg0.bin", "g2012bg0.bin", {7648, 7649}, 9665, 8666},
    {ParameterFile, "9.8.2", "g2012Bs0.bin", "g2012bs0.bin", {7650}, 9665, 8666},
    {ParameterFile, "9.8.9", "ED50 to ETRF89 (1)", "ED50 to ETRS89 (1)", {1589}, 9620, 8661},
    {ParameterFile, "10.003", "ED50 to ETRS89 (1)", "ED50 to ETRF89 (1)", {1589}, 9620, 8661},
    {ParameterFile, "11.029", "ED50 to ETRF89 (1)", "ED50 to ETRS89 (1)", {1589}, 9620, 8661},
    {ParameterFile, "9.8.9", "ED50 to ETRF89 (2)", "ED50 to ETRS89 (2)", {1589}, 9620, 8662},
    {ParameterFile, "10.003", "ED50 to ETRS89 (2)", "ED50 to ETRF89 (2)", {1589}, 9620, 8662},
    {ParameterFile, "11.029", "ED50 to ETRF89 (2)", "ED50 to ETRS89 (2)", {1589}, 9620, 8662},
    {ParameterFile, "10.011", "", "4167", {7866}, 1071, 1048},
    {ParameterFile, "10.011", "", "4167", {9318}, 1084, 1048},
    {ParameterFile, "10.026", "4167", "", {7866}, 1071, 1048},
    {ParameterFile, "10.026", "4167", "", {9318}, 1084, 1048},
    {ParameterFile, "10.026", "4258", "", {8361, 8362}, 1088, 1048},
    {ParameterUnitCode, "8.4", "9110", "9102", {19930}, 9807, 8802},
    {ParameterUnitCode, "8.6", "", "9201", {1450, 1589, 1590}, 9620, 8659},
    {ParameterUnitCode, "8.6", "", "9201", {1450, 1589, 1590}, 9620, 8660},
    {ParameterUnitCode, "9.6", "9202", "9201", {1035}, 9621, 8611},
    {ParameterUnitCode, "10.003", "9201", "", {1450, 1589, 1590}, 9620, 8659},
    {ParameterUnitCode, "10.003", "9201", "", {1450, 1589, 1590}, 9620, 8660},
    {ParameterUnitCode, "10.003", "9201", "", {7866}, 1071, 1048},
    {ParameterUnitCode, "10.066", "9001", "", {9926}, 1098, 1048},

    {DatumName, "8.6", "Cais da Figueirinha - Angra do Heroísmo", "Cais da Figueirinha - Angra do Heroismo", {1107}},
    {DatumName, "11.002", "Cais da Figueirinha - Angra do Heroismo", "Cais da Figueirinha", {1107}},
    {DatumName,
     "10.003",
     "European Terrestrial Reference System 1989",
     "European Terrestrial Reference System 1989 ensemble",
     {6258}},
    {DatumName, "10.003", "World Geodetic System 1984", "World Geodetic System 1984 ensemble", {6326}},
    {DatumName, "10.003", "Seismic bin grid datum", "EPSG example datum for local bin grid", {9315}},
    {DatumType, "10.003", "geodetic", "ensemble", {6258, 6326}},
    {DatumType,
     "12.014",
     "geodetic",
     "dynamic geodetic",
     {1178, 1179, 1180, 1181, 1182, 1183, 1184, 1185, 1186, 1204, 1206, 1382}},
    {OriginDescription,
     "10.011",
     "Fixed to the stable part of the Eurasian continental plate and consistent with ITRS at the epoch 1989.0.",
     "",
     {6258}},
    {OriginDescription,
     "12.047",
     "Densification of ETRS89, based on ITRS89 at epoch 1995.55.",
     "Densification of ETRS89, based on ITRF96 at epoch 1995.55 aligned to ETRF96 following the EUREF conventions.",
     {6765}},
    {PublicationDate, "8.6", "1984-01-01", "", {6326}},
    {PublicationDate, "9.0", "2005-01-01", "2005-05-26", {1033}},
    {PublicationDate, "10.003", "2005-05-26", "2005-01-01", {1033}},
    {PublicationDate, "10.003", "1989-01-01", "1993-01-01", {6258}},
    {PublicationDate, "10.003", "", "1993-01-01", {6326}},
    {PublicationDate, "10.011", "1993-01-01", "", {6258, 6326}},
    {PublicationDate, "10.026", "1936-01-01", "1936-1962", {6277}},
    {PublicationDate, "10.066", "1936-1962", "1936-01-01", {6277}},
    {EllipsoidCode, "10.003", "7019", "", {6258}},
    {EllipsoidCode, "10.003", "7030", "", {6326}},
    {EllipsoidCode, "10.003", "7019", "7030", {1062}},
    {EllipsoidCode, "10.011", "7030", "7019", {6670}},
    {PrimeMeridianCode, "10.003", "8901", "", {6258, 6326}},

    {GreenwichLongitude, "9.8.13", "-3.411658", "-3.411455", {8905}},

    {UnitName, "9.4", "metres per second", "metre per second", {1026}},
    {UnitName, "9.4", "radians per second", "radian per second", {1035}},
    {UnitName, "10.003", "bin", "(bin)", {1024}},
    {UnitType, "8.4", "length", "scale", {1030}},
    {TargetUnitCode, "9.0", "9102", "9104", {9121}},
};

// Ties one key to one row of the table. The row isn't copied: `change` points into ValueBaselines,
// which is constant and lasts as long as the program. Several entries may share a key, for the
// changes of one record, and several may share a row, for its codes.
struct IndexEntry {
    ValueKey key;
    // Null only until Index has filled the entry. The sort and CollectValueHistory follow the
    // pointer without asking, so no entry may be left unfilled.
    const ValueBaseline *change = nullptr;
};

// Gives the size of the index, a constant because std::array takes it as a template argument. It
// counts codes, not rows: the first three rows hold 3, 3 and 1 and add 7. The loops in Index go
// over the same table and have to stay in step with this. With too few places the writing would
// run past the array, and the build would fail; with too many, some entries would keep a null row,
// which the sort then follows.
constexpr std::size_t CountChanges() {
    std::size_t count = 0;
    for (const ValueBaseline &change : ValueBaselines) {
        count += change.codes.size();
    }
    return count;
}

/// By key, then by step.
constexpr auto Index = [] {
    // Filled and sorted while compiling, as the result initialises a constexpr variable. At run
    // time there is no order of initialisation to mind.
    std::array<IndexEntry, CountChanges()> index;
    auto entry = index.begin();
    for (const ValueBaseline &change : ValueBaselines) {
        // A parameter row has the parameter's code where the others have the record's, then the
        // operation and the method. The row from "4258.0" to "11076.0" goes under {ParameterValue,
        // 1048, 8361, 1088}, the first row of the table under {AxisOrientation, 124} and two more
        // like it. Whoever asks for a history has to build the key in the same form, or nothing is
        // found.
        for (const int code : change.codes) {
            *entry++ = {change.parameterCode == 0
                            ? ValueKey{change.column, code}
                            : ValueKey{change.column, change.parameterCode, code, change.methodCode},
                        &change};
        }
    }
    // Two things rest on this order. The binary search in CollectValueHistory needs the keys
    // ascending, with equal ones side by side, and ValuesOfVersion needs the steps of a key from
    // old to new, as it compares each with the one before.
    std::sort(index.begin(), index.end(), [](const IndexEntry &a, const IndexEntry &b) {
        // Steps are compared by their place among the snapshots, since as texts "10.003" would
        // come before "9.8.9". That matters for parameter 8661 of operation 1589, whose value
        // changes in 9.8.9, 10.003 and 11.029. Rows with the same key and step keep their order in
        // the table: method 1110 gets "Yes" before "No" in 10.066. std::sort may swap elements
        // that compare equal, so the addresses decide, which is well defined within one array.
        return a.key != b.key                                 ? a.key < b.key
               : a.change->step.index != b.change->step.index ? a.change->step.index < b.change->step.index
                                                              : a.change < b.change;
    });
    return index;
}();

} // namespace

// Gives the steps of a key from old to new. For the datum of CRS 2000 the elements are {"10.047",
// ""}, {"10.066", "6600"}, {"10.066", "6600"}, {"10.081", ""}. The size is therefore even, and
// ValuesOfVersion goes through the list in strides of two. The versions are the snapshots around a
// step; for a version between them either value may hold.
std::vector<VersionValue> CollectValueHistory(const ValueKey &key) {
    std::vector<VersionValue> history;
    // Compares `key` with the `key` member of the entries, in the same order as the sort; the
    // empty braces stand for the default comparison. A key without changes gives an empty range,
    // and the result stays empty.
    for (const IndexEntry &entry : std::ranges::equal_range(Index, key, {}, &IndexEntry::key)) {
        history.push_back({entry.change->step.Earlier(), entry.change->earlier});
        // Nothing in an element says on which side of the step it is. Callers tell by its place,
        // so the two have to be added in this order with nothing between them.
        history.push_back({entry.change->step.Later(), entry.change->later});
    }
    return history;
}

} // namespace Domain::EPSG
