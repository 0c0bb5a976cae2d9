#pragma once

#include <optional>

#include <QImage>

/// The world in World Mercator, with Greenwich and the equator in the middle and 40,000 km across.
namespace Gui {

inline constexpr QSize WorldMapSize(640, 518);

/// Degrees; west is above east where the box crosses the 180th meridian.
struct MapBounds {
    double north = 0;
    double south = 0;
    double west = 0;
    double east = 0;
    bool operator==(const MapBounds &) const = default;
};

/// Land, where the coastlines are installed, a graticule of 15 degrees, and the box in red.
QImage DrawWorldMap(const std::optional<MapBounds> &box);

} // namespace Gui
