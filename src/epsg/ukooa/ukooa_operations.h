#pragma once

#include "epsg/entities/epsg_entities.h"
#include "epsg/ukooa/ukooa_datum.h"

#include <vector>

namespace Domain {

/// The EPSG method of an operation, 0 for none, and the values of its parameters.
struct UkooaOperation {
    int methodCode = 0;
    std::vector<EPSG::CoordOpParmVal> parmValues;
};

/// The conversion from the base CRS to the grid, whose coordinates are in this unit.
UkooaOperation ConversionOfProjection(const projection_struct &projection, int gridUnitCode);

using ProjectionValue = double projection_struct::*;
/// The members that this conversion is made of; none when it has no method.
std::vector<ProjectionValue> ValuesOfConversion(const projection_struct &projection);

/// The datum's shift to or from WGS 84, as it is stated.
UkooaOperation TransformationOfDatum(const datum_struct &datum);

} // namespace Domain
