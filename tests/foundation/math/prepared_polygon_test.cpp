/*
 * Checks PreparedPolygon against PointInPolygon on random rings, then checks on hand-made squares
 * how several rings combine. In the random part the plain function supplies the expected place, so
 * what is shown there is that both agree, edge cases included.
 */
#include "foundation/math/prepared_polygon.h"

#include <random>
#include <set>

#include <gtest/gtest.h>

using App::Coord2D;
using Utils::PointPlace;
using Utils::PreparedPolygon;

// Corners on a coarse raster make level, upright, doubled and crossing edges.
TEST(PreparedPolygon, AnswersAsPointInPolygon) {
    // The standard fixes the numbers that this engine gives for a seed, and the code takes them
    // with % instead of a distribution, whose results differ between libraries. A failure can
    // therefore be repeated.
    std::mt19937 random(7);
    std::set<PointPlace> seen;
    // Near 6.7 million neighbouring doubles are about 1e-9 apart, so the offsets of 5e-9 below are
    // just a few steps of the last digit there.
    for (const Coord2D origin : {Coord2D{-40, -40}, Coord2D{505231.4, 6707123.9}}) {
        for (const int corners : {1, 2, 3, 4, 9, 60}) {
            // Draws a point from a raster of steps + 1 positions each way over a square of 80;
            // with 8 steps they are 10 apart.
            const auto any = [&](unsigned steps) {
                return Coord2D{origin.x + static_cast<double>(random() % (steps + 1)) * 80 / steps,
                               origin.y + static_cast<double>(random() % (steps + 1)) * 80 / steps};
            };
            PreparedPolygon::Ring ring(static_cast<std::size_t>(corners));
            std::ranges::generate(ring, [&] { return any(8); });

            std::vector<Coord2D> points(3000);
            std::ranges::generate(points, [&] { return any(random() % 2 ? 32 : 100000); });
            for (std::size_t i = 0; i < ring.size(); ++i) {
                const Coord2D from = ring[i];
                // The last corner joins the first. A ring of one corner gives an edge without
                // length.
                const Coord2D to = ring[(i + 1) % ring.size()];
                // A corner, two points along the edge and one on its line beyond the end, which
                // must not count as lying on the edge.
                for (const double along : {0.0, 0.25, 0.5, 1.5}) {
                    for (const double off : {0.0, 5e-9, -5e-9, 1e-6, -0.01}) {
                        const Coord2D point{from.x + along * (to.x - from.x), from.y + along * (to.y - from.y)};
                        points.insert(points.end(), {{point.x + off, point.y}, {point.x, point.y + off}});
                    }
                }
            }

            const PreparedPolygon prepared({ring});
            for (const Coord2D &point : points) {
                const PointPlace expected = Utils::PointInPolygon(point, ring);
                ASSERT_EQ(prepared.Place(point.x, point.y), expected) << corners << ": " << point.x << ' ' << point.y;
                seen.insert(expected);
            }
        }
    }
    // Four different places must have come up, or the comparison above could pass without having
    // tried one of them.
    EXPECT_EQ(seen.size(), 4u);
}

TEST(PreparedPolygon, InsideIsWhatAnOddNumberOfRingsEnclose) {
    const auto square = [](double x, double y, double size) {
        return PreparedPolygon::Ring{{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}};
    };
    // The second square lies within the first, so (5, 5) is in two rings, an even number, and
    // counts as outside. The other two stand apart, leaving a gap inside the common extent.
    const PreparedPolygon blocks({square(0, 0, 10), square(4, 4, 2), square(100, 0, 10), square(50, 100, 10)});
    EXPECT_EQ(blocks.Place(1, 1), PointPlace::Inside);
    EXPECT_EQ(blocks.Place(55, 105), PointPlace::Inside);
    EXPECT_EQ(blocks.Place(5, 5), PointPlace::Outside);   // the hole
    EXPECT_EQ(blocks.Place(50, 40), PointPlace::Outside); // between the blocks
    EXPECT_EQ(blocks.Place(std::nan(""), 1), PointPlace::Outside);
    EXPECT_EQ(PreparedPolygon({}).Place(0, 0), PointPlace::Outside);
}
