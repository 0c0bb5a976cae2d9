#pragma once

#include "project/exdat_parms.h"

#include <string>

namespace Gui {

/// What the letters of a picture mean for this type of data, with examples.
std::string FormatDescription(const Domain::ExdatParms &parms);

} // namespace Gui
