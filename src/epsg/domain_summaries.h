#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

/// Geodetic definitions in brief, as map info blocks, `.prj` files and file headers need them.
namespace Domain {

enum class EPSGDatabaseKind { Reference = 0, User = 1, Working = 2 };
std::string_view EPSGDatabaseKindName(EPSGDatabaseKind kind);

struct EntitySummary {
    int code = 0; ///< EPSG or user code
    std::string name;
    bool operator==(const EntitySummary &) const = default;
};

/// One parameter of an operation; the value as it is shown.
struct ParmSummary {
    EntitySummary parameter;
    std::string value;
    int unitCode = 0; ///< EPSG unit: 9001 metre, 9102 degree, 9201 unity; 0 not given
    bool operator==(const ParmSummary &) const = default;
};

struct SpheroidSummary {
    EntitySummary ellipsoid;
    double semiMajorAxis = 0; ///< metres
    double inverseFlattening = 0;
};

struct PmSummary {
    EntitySummary primeMeridian;
    double longitude = 0; ///< degrees from Greenwich
};

/// A seven-parameter datum shift: metres, and what the operation's units say for rotations and scale.
struct Rot7Parms {
    double dx = 0;
    double dy = 0;
    double dz = 0;
    double rx = 0;
    double ry = 0;
    double rz = 0;
    double scale = 0;
    bool operator==(const Rot7Parms &) const = default;
};
using Rot7Values = Rot7Parms;

/// A projected CRS.
struct ProjectionSummary {
    bool geodeticPartKnown = false; ///< set by readers of text definitions
    bool projectionKnown = false;   ///< likewise
    EntitySummary crs;
    EntitySummary baseCrs;
    EntitySummary datum;
    SpheroidSummary ellipsoid;
    PmSummary primeMeridian;
    Rot7Parms datumShift;
    EntitySummary conversion;
    EntitySummary method;
    std::vector<ParmSummary> parameters;
    double linearUnitFactor = 1.0; ///< metres per unit of the CRS's axes
};

struct TransformationSummary {
    EntitySummary transformation;
    EntitySummary method; ///< "<concatenated>" for a concatenated operation
    std::vector<ParmSummary> parameters;
};

/// Coefficients of a polynomial transformation of degree 4, one array per output coordinate.
struct Poly4Coefficients {
    std::array<double, 15> a{};
    std::array<double, 15> b{};
};

/// A seismic bin grid; the comments give the EPSG parameters.
struct BinGridParms {
    double originI = 1.0;           ///< 8733
    double originJ = 1.0;           ///< 8734
    double originEasting = 0.0;     ///< 8735
    double originNorthing = 0.0;    ///< 8736
    double scaleFactor = 1.0;       ///< 8737
    double binWidthI = 10.0;        ///< 8738
    double binWidthJ = 10.0;        ///< 8739
    double mapGridBearingJ = 0.0;   ///< 8740
    double binNodeIncrementI = 1.0; ///< 8741
    double binNodeIncrementJ = 1.0; ///< 8742
};

} // namespace Domain
