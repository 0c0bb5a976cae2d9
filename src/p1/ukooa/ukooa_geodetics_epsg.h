#pragma once

#include "epsg/entities/epsg_entities.h"
#include "epsg/projections/projection.h"
#include "p1/ukooa/ukooa_geodetics.h"

#include <string>
#include <vector>

namespace Domain {

/// The geodetics of an output file as EPSG entities. None are owned; what is null is missing in the header.
struct UkooaGeodeticsEPSG {
    const EPSG::CoordRefSys *SurveyCRS = nullptr;        ///< geographic
    const EPSG::CoordOp *SurveyTransformation = nullptr; ///< from or to WGS 84
    const EPSG::CoordRefSys *PlotCRS = nullptr;
    const EPSG::CoordOp *PlotTransformation = nullptr; ///< from or to WGS 84
    const EPSG::CoordRefSys *ProjectedCRS = nullptr;
    const EPSG::Projection *Projection = nullptr;    ///< of the projected CRS
    const EPSG::CoordOp *BinGridOperation = nullptr; ///< P6/98
    double ScaleFactorNodeI = 1;
    double ScaleFactorNodeJ = 1;
    /// What was applied between the two datums. Described in words where a datum's shift has no seven parameters.
    std::vector<const EPSG::CoordOp *> Transformations;
    double GridUnitFactor = 1; ///< metres
    std::string VerticalDatumText1 = " ";
    std::string VerticalDatumText2 = " ";
    std::vector<std::string> Comments;
    std::string HeightUnitName = "METRES";
    double HeightUnitFactor = 1;
    bool MetricGrid = false;     ///< coordinates are written in metres, whatever the grid's unit
    bool CentimetreGrid = false; ///< likewise in centimetres
};

/// Radians from Greenwich to the meridian that a CRS counts longitudes from. These formats know Greenwich alone.
double PrimeMeridianLongitude(const EPSG::CoordRefSys *crs);
/// Whether the formats have a code for the projection's method.
bool HasUkooaProjectionType(const UkooaGeodeticsEPSG &geodetics);

/// The header's texts for every format:
///
///     builder->WriteGeodetics(DescribeGeodetics(geodetics));
UkooaGeodeticsStrings DescribeGeodetics(const UkooaGeodeticsEPSG &geodetics);

} // namespace Domain
