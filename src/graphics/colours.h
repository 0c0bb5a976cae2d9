#pragma once

#include "foundation/app_types.h"

namespace Gui {

/// The colour between two at the fraction t. Black takes part as 0x000001, also when it is the result.
App::Colour InterpolateColour(App::Colour first, App::Colour second, float t);
/// Black or white for text on that background. By the colour's number, not by its brightness.
App::Colour ContrastingTextColour(App::Colour background);

} // namespace Gui
