/*
 * Prepares a grid once so that later questions about single points are cheap. The constructor
 * turns the rings into edges, LayGrid sizes the grid, Add marks the cells near an edge and lists
 * the edge in its rows, and FillRow settles the untouched cells. FillRow may start only when all
 * edges are in, because it counts crossings from the row lists through PlaceInRow, as Place does
 * for touched cells.
 */
#include "foundation/math/prepared_polygon.h"

#include <cmath>

namespace Utils {

namespace {

constexpr int MostCells = 512;       // each way
constexpr double MostRowEdges = 2e6; // of all rows together

} // namespace

void PreparedPolygon::Axis::Divide(int cells) {
    count = cells;
    cellsPerUnit = cells / (high - low);
}

PreparedPolygon::PreparedPolygon(const std::vector<Ring> &rings) {
    std::vector<Edge> edges;
    for (const Ring &ring : rings) {
        for (std::size_t i = 0; i < ring.size(); ++i) {
            // The modulo joins the last corner to the first. A ring that repeats its first corner
            // at the end gets one edge of no length.
            edges.push_back({ring[i], ring[(i + 1) % ring.size()]});
        }
    }
    if (edges.empty()) {
        // Both axes keep a high end below their low end, so they hold no value and Place answers
        // Outside.
        return;
    }
    LayGrid(edges);
    for (const Edge &edge : edges) {
        Add(edge);
    }
    for (int row = 0; row < rows_.count; ++row) {
        FillRow(row);
    }
}

void PreparedPolygon::LayGrid(const std::vector<Edge> &edges) {
    // Looking at one end is enough: in a closed ring each corner is the end of an edge.
    const auto [left, right] = std::ranges::minmax(edges, {}, [](const Edge &edge) { return edge.to.x; });
    const auto [bottom, top] = std::ranges::minmax(edges, {}, [](const Edge &edge) { return edge.to.y; });
    const double largest = std::max({-left.to.x, right.to.x, -bottom.to.y, top.to.y});
    // The second part grows with the coordinates, as the rounding of doubles does: 6e-6 for a
    // largest coordinate of 6,000,000.
    margin_ = 100 * RayCrossings::Tolerance + 1e-12 * largest;
    columns_ = {left.to.x - margin_, right.to.x + margin_};
    rows_ = {bottom.to.y - margin_, top.to.y + margin_};

    double edgesPerRow = 0;
    for (const Edge &edge : edges) {
        // The shares of the height add up to the average number of edges that cross a row.
        edgesPerRow += std::abs(edge.to.y - edge.from.y) / (rows_.high - rows_.low);
    }
    columns_.Divide(MostCells);
    // Long edges are stored in many rows, so their number is limited. With 10,000 edges per row,
    // 512 rows would hold 5.12 million, and 1 + 200 rows are laid instead.
    rows_.Divide(edgesPerRow * MostCells > MostRowEdges ? 1 + static_cast<int>(MostRowEdges / edgesPerRow) : MostCells);
    // The index one row past the end is the number of cells, and needs the columns divided first.
    // Outside means no more than untouched until FillRow has run.
    cells_.assign(IndexOf(rows_.count, 0), Cell::Outside);
    rowEdges_.resize(static_cast<std::size_t>(rows_.count));
}

void PreparedPolygon::Add(const Edge &edge) {
    const auto [bottom, top] = std::minmax(edge.from.y, edge.to.y);
    // A level edge has no single x for a y, so the two calls pass its ends and span it whole. The
    // clamp keeps x on the edge where the row reaches beyond it.
    const auto xAt = [&](double y, double ofLevelEdge) {
        const double along = std::clamp((y - edge.from.y) / (edge.to.y - edge.from.y), 0.0, 1.0);
        return edge.to.y == edge.from.y ? ofLevelEdge : edge.from.x + along * (edge.to.x - edge.from.x);
    };
    for (int row = rows_.CellOf(bottom - margin_); row <= rows_.CellOf(top + margin_); ++row) {
        rowEdges_[static_cast<std::size_t>(row)].push_back(edge);
        const double x1 = xAt(rows_.At(row) - margin_, edge.from.x);
        const double x2 = xAt(rows_.At(row + 1) + margin_, edge.to.x);
        const int last = columns_.CellOf(std::max(x1, x2) + margin_);
        for (int column = columns_.CellOf(std::min(x1, x2) - margin_); column <= last; ++column) {
            cells_[IndexOf(row, column)] = Cell::Touched;
        }
    }
}

void PreparedPolygon::FillRow(int row) {
    // Makes the first untouched cell of the row, and the first after each touched stretch, count
    // its crossings; the others copy their neighbour.
    Cell before = Cell::Touched;
    for (int column = 0; column < columns_.count; ++column) {
        Cell &cell = cells_[IndexOf(row, column)];
        if (cell != Cell::Touched && before != Cell::Touched) {
            cell = before; // no edge lies between them
        } else if (cell != Cell::Touched) {
            const PointPlace middle = PlaceInRow(row, columns_.At(column + 0.5), rows_.At(row + 0.5));
            cell = middle == PointPlace::Inside ? Cell::Inside : Cell::Outside;
        }
        before = cell;
    }
}

// The row must be the one that holds y, since edges that don't reach its height are missing from
// the list.
PointPlace PreparedPolygon::PlaceInRow(int row, double x, double y) const {
    RayCrossings crossings(x, y);
    for (const Edge &edge : rowEdges_[static_cast<std::size_t>(row)]) {
        crossings.AddEdge(edge.from, edge.to);
    }
    return crossings.Place();
}

} // namespace Utils
