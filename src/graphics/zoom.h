#pragma once

#include "graphics/plotter_canvas.h"

/// How every map and picture zooms.
namespace Gui {

/// A zoom window that is narrower or lower, in pixels, was a slip of the hand.
inline constexpr double SmallestZoomBand = 10;

/// The span grows by two parts in `divisor`, or shrinks for a negative one; the point keeps its place in it.
App::BoundingBox ZoomedAbout(const App::BoundingBox &extent, App::Coord2D fixedPoint, int divisor);
/// False where the wanted extent is not finite, or the pixels of the area could not be told apart in it. The way out
/// stays open from any extent, however narrow.
bool CanZoom(const App::BoundingBox &current, const App::BoundingBox &wanted, const PixelRect &area);

} // namespace Gui
