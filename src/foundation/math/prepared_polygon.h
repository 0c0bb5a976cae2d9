#pragma once

#include "foundation/app_types.h"
#include "foundation/math/geometry.h"

#include <algorithm>
#include <vector>

namespace Utils {

/// Gives the answers of `PointInPolygon` for millions of points. A grid lies over the polygon; most of its cells are
/// wholly inside or outside, and a point in one of the others is held against the edges of its row alone.
class PreparedPolygon {
  public:
    using Ring = std::vector<App::Coord2D>;

    /// Each ring closes by itself. Inside is what an odd number of them enclose. All coordinates have to be finite.
    explicit PreparedPolygon(const std::vector<Ring> &rings);

    PointPlace Place(double x, double y) const {
        if (!columns_.Holds(x) || !rows_.Holds(y)) {
            return PointPlace::Outside;
        }
        const int row = rows_.CellOf(y);
        const Cell cell = cells_[IndexOf(row, columns_.CellOf(x))];
        return cell == Cell::Inside    ? PointPlace::Inside
               : cell == Cell::Outside ? PointPlace::Outside
                                       : PlaceInRow(row, x, y);
    }

  private:
    enum class Cell : unsigned char { Outside, Inside, Touched };
    struct Edge {
        App::Coord2D from;
        App::Coord2D to;
    };
    /// The grid along x or y.
    struct Axis {
        double low = 0;
        double high = -1;
        int count = 0;
        double cellsPerUnit = 0;

        void Divide(int cells);
        bool Holds(double value) const { return value >= low && value <= high; }
        int CellOf(double value) const {
            return static_cast<int>(std::clamp((value - low) * cellsPerUnit, 0.0, count - 1.0));
        }
        double At(double cell) const { return low + cell / cellsPerUnit; }
    };

    std::size_t IndexOf(int row, int column) const { return static_cast<std::size_t>(row * columns_.count + column); }
    void LayGrid(const std::vector<Edge> &edges);
    void Add(const Edge &edge);
    void FillRow(int row);
    PointPlace PlaceInRow(int row, double x, double y) const;

    Axis columns_;
    Axis rows_;
    double margin_ = 0; ///< around each edge, far more than any rounding
    std::vector<Cell> cells_;
    std::vector<std::vector<Edge>> rowEdges_;
};

} // namespace Utils
