#pragma once

#include "epsg/projections/projection.h"

namespace Domain::EPSG {

/// For a projection that stands in no database; the caller gives every parameter of the method. Null with a text, in
/// which the name and the code appear, when the method isn't supported or the parameters have no solution.
std::unique_ptr<Projection> CreateProjection(const Projection::Definition &definition, const std::string &methodName,
                                             int conversionCode, std::string &errorText);

} // namespace Domain::EPSG
