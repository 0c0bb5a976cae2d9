#pragma once

#include <string>
#include <vector>

/// What the readers of graphics files deliver: plain values, in the file's coordinates until a converter has run.
namespace App {

struct GR_Base {
    bool StateFlag = false; ///< for clients; readers leave it false

    GR_Base() = default;
    GR_Base(const GR_Base &) = default;
    GR_Base &operator=(const GR_Base &) = default;
    virtual ~GR_Base() = default;

    /// Clears the flags of the vertices and parts, not the shape's own.
    virtual void ResetState() {}
    /// Clears the shape's own flag too.
    void Reset() {
        StateFlag = false;
        ResetState();
    }

  protected:
    static void ResetAll(auto &shapes) {
        for (auto &shape : shapes) {
            shape.Reset();
        }
    }
};

struct GR_Point : GR_Base {
    double X = 0; ///< easting or longitude
    double Y = 0;
    double M = 0; ///< the measure of a shapefile's vertex
    bool HasM = false;

    GR_Point() = default;
    GR_Point(double x, double y) : X(x), Y(y) {}
};

struct GR_Line : GR_Base {
    std::vector<GR_Point> Vertices;

    bool HasVertices() const { return !Vertices.empty(); }
    /// Both are a point at 0, 0 where there are no vertices.
    GR_Point FirstVertex() const { return HasVertices() ? Vertices.front() : GR_Point(); }
    GR_Point LastVertex() const { return HasVertices() ? Vertices.back() : GR_Point(); }
    void ResetState() override { ResetAll(Vertices); }
};

struct GR_PolyLine : GR_Base {
    std::vector<GR_Line> Parts;

    void ResetState() override { ResetAll(Parts); }
};

/// One ring, closed or not as its file has it.
struct GR_Polygon : GR_Base {
    std::vector<GR_Point> Vertices;

    void ResetState() override { ResetAll(Vertices); }
};

struct GR_Circle : GR_Base {
    GR_Point Centre;
    double Radius = 1;
};

/// Runs counter-clockwise from start to end.
struct GR_Arc : GR_Base {
    GR_Point Centre;
    double Radius = 1;
    double StartAngle = 1; ///< radians clockwise from grid north
    double EndAngle = 1;   ///< radians clockwise from grid north
};

struct GR_Text : GR_Base {
    GR_Point Position;
    GR_Point AlignmentPoint;
    double Rotation = 0;         ///< degrees clockwise
    double Height = 1;           ///< in the unit of the coordinates
    int HorizontalAlignment = 1; ///< 0 left, 1 centre, 2 right
    int VerticalAlignment = 2;   ///< 0 baseline, 1 bottom, 2 middle, 3 top
    std::string Text;
};

} // namespace App
