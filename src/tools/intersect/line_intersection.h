#pragma once

#include <optional>
#include <string>
#include <vector>

namespace Domain {

/// One position on a line.
struct i_point_struct {
    double sp = 0;
    char ndx = ' '; ///< point index of SPS files
    double x = 0;
    double y = 0;
};

/// The extent of some points.
struct PointsBox {
    double minX = 0;
    double maxX = 0;
    double minY = 0;
    double maxY = 0;

    PointsBox(const i_point_struct *first, const i_point_struct *last);
    bool Meets(const PointsBox &other) const;
};

/// A run of points of one file that have the same line name.
struct LineSummary {
    std::string name;
    std::vector<i_point_struct> points;
    /// Of the whole line, and of every `SegmentsPerBox` segments: most lines and parts of lines are far from each
    /// other.
    std::vector<PointsBox> boxes;
    static constexpr std::size_t SegmentsPerBox = 32;

    /// Once all points are there.
    void MakeBoxes();
};

/// One crossing of two lines.
struct IntersectSummary {
    std::string line1;
    double sp1 = 0; ///< interpolated
    char ndx1 = ' ';
    std::string line2;
    double sp2 = 0;
    char ndx2 = ' ';
    double x = 0;
    double y = 0;
};

/// At most one crossing, also where lines cross several times: the one nearest to where their chords cross, from end to
/// end or turned by 5 degrees.
std::optional<IntersectSummary> IntersectLines(const LineSummary &line1, const LineSummary &line2);

} // namespace Domain
