#pragma once

#include "foundation/app_types.h"
#include "foundation/math/math_utils.h"

#include <cmath>
#include <vector>

namespace Utils {

/// Running statistics of one series, cheap enough for every receiver of every shot. Values that are none are skipped:
/// `App::NullValue`, NaN and infinity. All results are 0 without values.
///
/// Bearings and other angles: set `angular` and `period` first. Each value is then brought near the one before it, so
/// the mean of 359 and 1 degrees is 360.
class SeriesStats {
  public:
    bool angular = false;
    double period = 0;

    /// Keeps `angular` and `period`.
    void Reset();
    /// False when the value was skipped.
    bool Add(double value) {
        if (value == App::NullValue || !std::isfinite(value)) {
            return false;
        }
        if (angular) {
            if (count_ > 0) {
                UnwrapAngleNear(value, last_, period);
            }
            last_ = value;
        }
        if (count_ == 0) {
            first_ = min_ = max_ = value;
        } else if (value < min_) {
            min_ = value;
        } else if (value > max_) {
            max_ = value;
        }
        const double difference = value - first_;
        ++count_;
        sum_ += difference;
        squares_ += difference * difference;
        return true;
    }

    bool HasValues() const { return count_ > 0; }
    int Count() const { return count_; }
    double Min() const { return min_; }
    double Max() const { return max_; }
    double Mean() const { return count_ > 0 ? first_ + sum_ / count_ : 0; }
    /// The divisor is n for a whole population, n - 1 for a sample; 0 for fewer than two values.
    double StdDev(bool population) const;
    double StdDevPopulation() const { return StdDev(true); }
    double StdDevSample() const { return StdDev(false); }
    /// Mean, minimum and maximum; the plots fill in the rest.
    App::SeriesStatValues GetValues() const;

  private:
    int count_ = 0;
    // Sums of the differences from the first value: squares of northings would leave no digits for the deviation.
    double first_ = 0;
    double sum_ = 0;
    double squares_ = 0;
    double min_ = 0;
    double max_ = 0;
    double last_ = 0; ///< in angular mode
};

/// Statistics that keep the values too.
class SeriesStatsAdvanced {
  public:
    void Add(double value) {
        if (stats_.Add(value)) {
            values_.push_back(value);
        }
    }

    /// In the order in which they were added, from 0; 0 outside.
    double ValueAt(int index) const;
    double Min() const { return stats_.Min(); }
    double Max() const { return stats_.Max(); }
    double Mean() const { return stats_.Mean(); }
    int Count() const { return stats_.Count(); }
    /// The most frequent value, the smallest of several.
    double Mode() const;

  private:
    std::vector<double> values_;
    SeriesStats stats_;
};

/// Statistics of many series, one per line for example: how their minima, maxima and means are spread.
class SeriesStatsSummary {
  public:
    void Add(const SeriesStats &series);
    /// A series without a mean is skipped as a whole, so that an index means the same series everywhere.
    void AddValues(double min, double max, double mean, double stdDev);

    double MinOfMinima() const { return minima_.Min(); }
    double MaxOfMinima() const { return minima_.Max(); }
    double MeanOfMinima() const { return minima_.Mean(); }
    double MinOfMaxima() const { return maxima_.Min(); }
    double MaxOfMaxima() const { return maxima_.Max(); }
    double MeanOfMaxima() const { return maxima_.Mean(); }
    double MinOfMeans() const { return means_.Min(); }
    double MaxOfMeans() const { return means_.Max(); }
    double MeanOfMeans() const { return means_.Mean(); }

    int SeriesCount() const { return int(series_.size()); }
    /// Of one series, from 0; 0 outside.
    double MinimumAt(int index) const { return At(index).min; }
    double MaximumAt(int index) const { return At(index).max; }
    double MeanAt(int index) const { return At(index).mean; }
    double StdDevAt(int index) const { return At(index).stdDev; }

  private:
    App::SeriesStatValues At(int index) const;

    std::vector<App::SeriesStatValues> series_;
    SeriesStats minima_;
    SeriesStats maxima_;
    SeriesStats means_;
};

/// The extent of a set of points.
class SeriesStatsXY {
  public:
    void Add(double x, double y) {
        x_.Add(x);
        y_.Add(y);
    }

    double MinX() const { return x_.Min(); }
    double MaxX() const { return x_.Max(); }
    double MinY() const { return y_.Min(); }
    double MaxY() const { return y_.Max(); }
    App::BoundingBox GetBoundingBox() const { return {MinX(), MaxX(), MinY(), MaxY()}; }

  private:
    SeriesStats x_;
    SeriesStats y_;
};

} // namespace Utils
