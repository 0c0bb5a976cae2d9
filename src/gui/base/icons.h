#pragma once

#include <string_view>

#include <QIcon>

namespace Gui {

/// The icon of `icons/NAME.svg`, listed in icons.qrc: black lines 2 wide on a canvas of 24 x 24, round ends, no fill.
/// It is drawn in the palette's text colour, sharp at every size. Those named "status_" are discs with colours of their
/// own. Raises for a name that isn't there.
QIcon Icon(std::string_view name);

} // namespace Gui
