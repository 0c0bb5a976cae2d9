#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Domain::EPSG {

/// What a NADCON file says of its grid. Degrees, longitudes positive east.
struct NadconHeader {
    bool ok = false;
    std::string ident;
    std::string program;
    int columns = 0;
    int rows = 0;
    int layers = 0; ///< 1
    float west = 0;
    float longitudeSpacing = 0;
    float south = 0;
    float latitudeSpacing = 0;
    float angle = 0;

    /// Rounded to two decimals, for people.
    double North() const;
    double South() const;
    double East() const;
    double West() const;
};

/// Not `ok` when there is no such file, or it is too short, or its numbers describe no grid.
NadconHeader ReadNadconHeader(const std::string &path);

/// Shifts latitudes and longitudes by the NADCON grids that an operation names: a file of latitude shifts (".las") and
/// one of longitude shifts (".los"). The seven areas of NAD27 are one set, in which a point that one area doesn't hold
/// is looked for in the next; the operation's own area comes first. All is read at construction; any thread may convert
/// points.
class NadCon {
  public:
    /// Grids that are missing or unfit are left out.
    NadCon(const std::string &folder, const std::string &latitudeFile, const std::string &longitudeFile);

    bool HasGrids() const { return !areas_.empty(); }
    /// Radians. False, with the point unchanged, when no grid holds it.
    bool Transform(double &latitude, double &longitude, bool reverse) const;

  private:
    struct Area {
        double west = 0;
        double south = 0;
        double north = 0;
        double width = 0; ///< degrees of longitude
        double longitudeSpacing = 0;
        double latitudeSpacing = 0;
        int columns = 0;
        std::vector<float> latitudeShifts;  ///< arc-seconds north, rows from the south
        std::vector<float> longitudeShifts; ///< arc-seconds west
    };

    void AddArea(const std::string &latitudePath, const std::string &longitudePath);
    /// Degrees.
    bool Forward(double &latitude, double &longitude) const;

    std::vector<Area> areas_;
};

} // namespace Domain::EPSG
