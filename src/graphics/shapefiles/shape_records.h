#pragma once

#include "graphics/poly_node.h"

#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <vector>

/// The geometry and the attribute rows of shapefiles, in the file's own coordinates.
namespace App::Shapefiles {

struct shPoint_struct {
    double x = 0;
    double y = 0;
    double z = 0; ///< 0 when the file has none
    double m = 0; ///< 0 when the file has none

    /// Smaller values stand for "no data". Says nothing for a file without measures.
    bool HasMeasure() const { return m >= -1e39; }
    bool operator==(const shPoint_struct &) const = default;
};

/// One record of several vertices.
struct shShape_struct {
    std::vector<int> parts; ///< where each part begins in `points`
    std::vector<shPoint_struct> points;

    /// Empty for a part that doesn't fit into the points.
    std::span<const shPoint_struct> Part(std::size_t index) const {
        const auto first = static_cast<std::size_t>(parts[index]);
        const std::size_t end = index + 1 < parts.size() ? static_cast<std::size_t>(parts[index + 1]) : points.size();
        return first < end && end <= points.size() ? std::span(points).subspan(first, end - first)
                                                   : std::span<const shPoint_struct>();
    }
};
using shPolyline_struct = shShape_struct;
/// Each part is a ring: outer ones clockwise, holes counter-clockwise.
using shPolygon_struct = shShape_struct;
/// Has no parts.
using shMultipoint_struct = shShape_struct;

/// Appends.
inline void ToPolyNodes(std::span<const shPoint_struct> points, std::vector<poly_node_struct> &nodes) {
    for (const shPoint_struct &point : points) {
        nodes.push_back({point.x, point.y});
    }
}

/// The attributes of one point of a postplot map.
struct DBRecordP1Point {
    std::string record; ///< the P1/90 letter of the node's type
    std::string lineName;
    int vesselId = 0;
    int sourceId = 0;
    int otherId = 0;
    double sp = 0;
    std::string latitude;  ///< degrees, minutes, seconds and letter
    std::string longitude; ///< degrees, minutes, seconds and letter
    double easting = 0;
    double northing = 0;
    std::optional<double> waterDepth;
    std::optional<int> dayOfYear;
    std::string time; ///< hh:nn:ss
};

/// The attributes of one line of a postplot map, from its start (SOL) to its end (EOL).
struct DBRecordPolylineLeg {
    std::string record;
    std::string lineName;
    int leg = 0;
    double firstSP = 0;
    std::string solLatitude;
    std::string solLongitude;
    double solEasting = 0;
    double solNorthing = 0;
    double lastSP = 0;
    std::string eolLatitude;
    std::string eolLongitude;
    double eolEasting = 0;
    double eolNorthing = 0;
    double gridDistance = 0;
    double gridAzimuth = 0;
    double gridAzimuthDifference = 0;
};

} // namespace App::Shapefiles
