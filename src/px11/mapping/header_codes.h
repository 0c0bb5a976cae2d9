#pragma once

#include "epsg/entities/epsg_definitions.h"
#include "px11/values/variant.h"

#include <string_view>

/// What the codes and words of a header are in the terms of the EPSG dataset.
namespace Domain {

namespace EPSG {
class UOM;
}

/// 0, for no code, of a blank or negative field.
inline int CodeOfHeaderValue(int value) { return value < 0 ? 0 : value; }
/// By the word "length", "angle", "scale" or "time" in the name; the later of these counts.
EPSG::UOMType UOMTypeOfQuantity(std::string_view quantityName);
/// Cartesian for a code that the formats don't have.
EPSG::CoordSysType CoordSysTypeOfHeader(int typeCode);
/// Geographic 2D for a code that the formats don't have.
EPSG::CRSKind CRSKindOfHeader(int typeCode);
/// Of what HC,1,7,0 defines: a transformation, unless it only drops the height.
EPSG::CoordOpType TypeOfHeaderTransformation(int methodCode);
/// The unit whose values pack minutes and seconds as those of the data type do; 0 for the other data types.
int SexagesimalUnitOfDataType(Px11::VariantDataType type);
/// A typed value as the number that the unit takes; `App::NullValue` for a blank or unreadable one. The data type tells
/// how an angle is written, even where the unit's code is that of another notation.
double ValueInUnit(const Px11::Variant &value, const EPSG::UOM &unit);

} // namespace Domain
