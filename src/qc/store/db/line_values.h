#pragma once

#include "foundation/files/keyed_spool.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Domain {

class ProcessShotData;

/// The values of one line and QC type: they come shot by shot, and are given back plot by plot, as the database wants
/// them. What the memory doesn't hold waits in the folder. Failures raise.
class LineValues {
  public:
    struct Point {
        int shotIndex;
        int row; ///< for `Plot::Value`
    };
    struct Plot {
        std::vector<Point> points; ///< by shot index
        std::vector<double> values;
        std::size_t seriesCount = 0;

        double Value(const Point &point, int series) const { return values[point.row * seriesCount + series]; }
    };

    LineValues(std::string folder, int seriesCount, std::size_t memory = App::KeyedSpool::DefaultMemory);

    void Add(const ProcessShotData &shot);
    /// Valid until the next call.
    const Plot &ReadPlot(int plotIndex);

    int SeriesCount() const { return static_cast<int>(plot_.seriesCount); }
    /// One more than the highest plot index.
    int PlotCount() const { return static_cast<int>(spool_.KeyCount()); }
    std::int64_t PointCount() const { return pointCount_; }

  private:
    App::KeyedSpool spool_;
    std::vector<std::byte> record_; ///< of one point: the shot index, then the values
    std::int64_t pointCount_ = 0;
    Plot plot_;
};

} // namespace Domain
