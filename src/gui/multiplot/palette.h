#pragma once

#include "foundation/app_types.h"

#include <array>
#include <string>

namespace Gui {

namespace PlotColours {
inline constexpr App::Colour Grey = 0x808080;
inline constexpr App::Colour Lime = 0x00FF00;
} // namespace PlotColours

/// The colours of a multiplot window, as a ".pal" file keeps them.
struct MultiplotPalette {
    MultiplotPalette() : MultiplotPalette(false) {}
    explicit MultiplotPalette(bool bright);

    std::array<App::Colour, 10> series;
    App::Colour interpolation = App::Colours::Red;
    App::Colour edit = App::Colours::White;
    App::Colour cursor = PlotColours::Grey;
    App::Colour nominal = App::Colours::Red;
    App::Colour grid = PlotColours::Grey;
    App::Colour background = App::Colours::Black;

    /// A short file leaves the colours that it doesn't reach. False, with the reason in `errno`, changes none.
    bool Load(const std::string &path);
    bool Save(const std::string &path, std::string &error) const;
    bool operator==(const MultiplotPalette &) const = default;
};

/// From red for the plot itself, number 0, to lime for the last of its overlays.
App::Colour OverlayColour(int number, int overlayCount);

} // namespace Gui
