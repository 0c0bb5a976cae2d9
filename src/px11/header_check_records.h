#pragma once

#include "foundation/app_constants.h"
#include "foundation/app_types.h"
#include "px11/values/variant.h"

#include <array>
#include <string>
#include <vector>

/// What the checks of a whole header work on: its CRSs in brief, its example conversions, the checks' options. An
/// "index" is a place in the header's list of that record type.
namespace Domain {

namespace EPSG {
class CoordRefSys;
}

/// One CRS of a header with the EPSG CRS that it maps to.
struct CRS_Summary {
    int crsNumber = 0;
    int epsgCode = 0;
    std::string name;
    std::string kindName;
    int decimals = 2; ///< of its coordinates
    bool isEngineering = false;
};

/// One example unit conversion: all HC,1,1,1 records with the same example number.
struct UOMExample {
    struct Conversion {
        int unitIndex = 0;
        double value = App::NullValue;
        bool toCheck = true;
    };
    int exampleNumber = 0;
    int recordIndex = 0; ///< of its last record
    int baseUnitIndex = 0;
    double baseValue = App::NullValue;
    bool hasBaseValue = false;
    std::vector<Conversion> conversions;
};

/// One example time conversion: all HC,1,2,1 records with the same example number.
struct TRSExample {
    struct Conversion {
        int trsIndex = 0;
        Px11::Variant timeValue;
    };
    int exampleNumber = 0;
    int recordIndex = 0; ///< of its last record
    std::vector<Conversion> conversions;
};

/// A point as computations want it, see px11/mapping/axis_order.h. The CRS stays with its EPSG database.
struct HeaderPoint {
    const EPSG::CoordRefSys *crs = nullptr;
    std::array<double, 3> values{}; ///< the third one may be `App::NullValue`
    /// By how much each value may have been rounded: half a unit of the last digit in the header, up to two metres.
    std::array<double, 3> rounding{};
};

/// One example point: all HC,1,9,0 records with the same point number.
struct PointConversionExample {
    struct Conversion {
        int crsNumber = 0;
        int recordIndex = 0;
        HeaderPoint point;
    };
    int pointNumber = -1;
    int recordIndex = 0; ///< of its first record
    int crsNumber = 0;
    HeaderPoint point;
    std::vector<Conversion> conversions;

    bool HasCRS(int number) const;
    /// 0, 0 for a CRS that the example lacks.
    App::Coord2D GetCoordinates(int number) const;
};

/// Which checks run, and how.
struct Px11IntegrityOptions {
    double tolerance = 0.01; ///< metres by which a converted position may differ from the one in the file

    bool checkMandatoryRecords = true;
    bool checkSummaryCounts = true;
    bool checkUnitSources = true;
    bool checkExampleUnitConversions = true;
    bool checkReverseUnitConversions = false; ///< from the base unit, too
    bool checkExampleTimeConversionsRequired = true;
    bool checkExampleTimeConversions = true;
    bool checkRecordSets = true;
    bool checkWGS84Presence = true; ///< only with `checkEPSG`, as example points and bin grids
    bool checkTransformationRequired = true;
    bool checkEPSG = true;
    bool compareEPSGNames = true;
    bool checkExamplePointConversions = true;
    bool preferGeographicExampleSource = true; ///< else an example is converted from its first CRS
    bool checkBinGrids = true;
    bool checkObjectsTowed = true;
    bool checkM1Perimeters = true;
    bool checkM6Perimeters = true;
    bool preferGeographicPositionSource = false; ///< else an M1 position is converted from CRS A
    bool checkFirstM1PositionOnly = false;
};

/// How many records of each type the definition of one CRS should have.
struct CRSRecordSetCounts {
    int baseGeographicCRS = 0;   ///< HC,1,4,3
    int datum = 0;               ///< HC,1,4,4 and HC,1,4,5
    int ellipsoid = 0;           ///< HC,1,4,6
    int compoundHorizontal = 0;  ///< HC,1,4,1
    int compoundVertical = 0;    ///< HC,1,4,2
    int verticalDatum = 0;       ///< HC,1,4,7
    int engineeringDatum = 0;    ///< HC,1,4,8
    int projection = 0;          ///< HC,1,5,0
    int projectionMethod = 0;    ///< HC,1,5,1
    int projectionParameter = 0; ///< HC,1,5,2
    int coordinateSystem = 0;    ///< HC,1,6,0
    int axis = 0;                ///< HC,1,6,1
};

} // namespace Domain
