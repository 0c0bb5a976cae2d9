/*
 * Shifts points by values interpolated in pairs of grid files, one for latitude and one for
 * longitude. The constructor has AddArea read and check the pairs; a pair that can't be used is
 * left out without an error. Forward takes the first area around a point and adds its shift.
 * Transform calls it once for the way forward and repeatedly for the way back, which has no
 * formula of its own. Degrees are used inside and radians by the callers of Transform, while the
 * grids hold seconds.
 */
#include "epsg/transformations/nadcon.h"

#include "foundation/app_constants.h"
#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

namespace Domain::EPSG {

namespace {

/// The areas of NAD27, of which each has a pair of files.
constexpr std::array Nad27Areas = {"conus", "hawaii", "prvi", "stlrnc", "stgeorge", "stpaul", "alaska"};
// The last field that ParseHeader reads is the number of 4 bytes at position 92.
constexpr std::size_t HeaderSize = 96;
constexpr int MaxPasses = 10;
constexpr double Tolerance = 1e-9; // degrees: 0.1 mm

/// Little-endian numbers of 4 bytes, at a place that the caller has checked.
template <class Number> Number ReadAt(std::string_view bytes, std::size_t position) {
    static_assert(sizeof(Number) == 4);
    Number number;
    // Copied instead of cast, because the position needn't be aligned for the number. The bytes
    // are taken in the order of the machine.
    std::memcpy(&number, bytes.data() + position, sizeof number);
    return number;
}

// Interpolation needs a next column and a next row, hence two of each at least, and it divides by
// the spacings, hence no zero. NaN fails the comparison with 360 and is refused too.
bool DescribesGrid(const NadconHeader &header) {
    const auto isAngle = [](float degrees) { return std::abs(degrees) <= 360; };
    const auto isSpacing = [&](float degrees) { return isAngle(degrees) && degrees != 0; };
    return header.columns >= 2 && header.rows >= 2 && isAngle(header.west) && isAngle(header.south) &&
           isSpacing(header.longitudeSpacing) && isSpacing(header.latitudeSpacing);
}

NadconHeader ParseHeader(std::string_view bytes) {
    NadconHeader header;
    if (bytes.size() < HeaderSize) {
        return header;
    }
    header.ident = bytes.substr(0, 56);
    header.program = bytes.substr(56, 8);
    header.columns = ReadAt<int>(bytes, 64);
    header.rows = ReadAt<int>(bytes, 68);
    header.layers = ReadAt<int>(bytes, 72);
    header.west = ReadAt<float>(bytes, 76);
    header.longitudeSpacing = ReadAt<float>(bytes, 80);
    header.south = ReadAt<float>(bytes, 84);
    header.latitudeSpacing = ReadAt<float>(bytes, 88);
    header.angle = ReadAt<float>(bytes, 92);
    header.ok = DescribesGrid(header);
    return header.ok ? header : NadconHeader{};
}

/// The rows of a grid without the record marks; empty when the file doesn't hold as many as its header says, or
/// holds what can be no shift.
std::vector<float> ReadShifts(std::string_view bytes, const NadconHeader &header) {
    const std::size_t columns = static_cast<std::size_t>(header.columns);
    const std::size_t rows = static_cast<std::size_t>(header.rows);
    // A record is a mark of 4 bytes and one float per column. The header fills the first record,
    // so with 25 columns a record has 104 bytes and the shifts of the first row start at 108.
    const std::size_t recordSize = 4 * columns + 4;
    // Dividing the size avoids a product that could overflow with a damaged row count, and testing
    // before the allocation keeps such a count from asking for huge memory. One record more than
    // the rows is needed, for the header.
    if (bytes.size() / recordSize < rows + 1) {
        return {};
    }
    std::vector<float> shifts(rows * columns);
    for (std::size_t row = 0; row < rows; ++row) {
        std::memcpy(&shifts[row * columns], bytes.data() + (row + 1) * recordSize + 4, 4 * columns);
    }
    // The limit is a full circle in seconds, 1296000; NaN fails here as well.
    const auto isShift = [](float seconds) { return std::abs(seconds) <= 360 * 3600; };
    if (!std::ranges::all_of(shifts, isShift)) {
        return {};
    }
    return shifts;
}

// Compared exactly, because an area keeps one geometry for both files and uses one node index for
// both grids.
bool DescribeSameGrid(const NadconHeader &a, const NadconHeader &b) {
    return a.columns == b.columns && a.rows == b.rows && a.layers == b.layers && a.west == b.west &&
           a.longitudeSpacing == b.longitudeSpacing && a.south == b.south && a.latitudeSpacing == b.latitudeSpacing &&
           a.angle == b.angle;
}

} // namespace

double NadconHeader::North() const {
    // There is one spacing less than there are rows: from 20 degrees, 121 rows at 0.25 reach 20 +
    // 120 * 0.25 = 50.
    return Utils::RoundToDecimals(south + (rows - 1) * static_cast<double>(latitudeSpacing), 2);
}

double NadconHeader::South() const { return Utils::RoundToDecimals(south, 2); }

double NadconHeader::East() const {
    return Utils::RoundToDecimals(west + (columns - 1) * static_cast<double>(longitudeSpacing), 2);
}

double NadconHeader::West() const { return Utils::RoundToDecimals(west, 2); }

NadconHeader ReadNadconHeader(const std::string &path) {
    std::string start;
    Utils::ReadFileBlocks(path, [&start](std::string_view block) {
        // Blocks may be shorter than the header, so they are collected until there is enough.
        if (start.size() < HeaderSize) {
            start += block.substr(0, HeaderSize);
        }
    });
    return ParseHeader(start);
}

NadCon::NadCon(const std::string &folder, const std::string &latitudeFile, const std::string &longitudeFile) {
    // The named pair goes in first and so wins where areas overlap, since Forward takes the first
    // match.
    AddArea(Utils::CombinePath(folder, latitudeFile), Utils::CombinePath(folder, longitudeFile));
    const auto isNamed = [&latitudeFile](const char *area) {
        return Utils::SameText(Utils::ExtractFileStem(latitudeFile), area);
    };
    // A pair with a name outside the list stays alone; the others join just where the named one
    // belongs to NAD27.
    if (std::ranges::none_of(Nad27Areas, isNamed)) {
        return;
    }
    for (const char *const area : Nad27Areas) {
        // The named area is in already and would otherwise be loaded twice.
        if (!isNamed(area)) {
            const std::string path = Utils::CombinePath(folder, area);
            AddArea(path + ".las", path + ".los");
        }
    }
}

void NadCon::AddArea(const std::string &latitudePath, const std::string &longitudePath) {
    std::string latitudeBytes;
    std::string longitudeBytes;
    if (!Utils::ReadWholeFile(latitudePath, latitudeBytes) || !Utils::ReadWholeFile(longitudePath, longitudeBytes)) {
        return;
    }
    const NadconHeader header = ParseHeader(latitudeBytes);
    const NadconHeader otherHeader = ParseHeader(longitudeBytes);
    // The header has to fit into the first record, or the rows wouldn't start where ReadShifts
    // looks: 23 columns give just 96 bytes. The product is formed in 64 bits, as the column count
    // comes straight from the file.
    if (!header.ok || !otherHeader.ok || !DescribeSameGrid(header, otherHeader) ||
        4 * static_cast<std::int64_t>(header.columns) + 4 < static_cast<int>(HeaderSize)) {
        return;
    }
    Area area;
    area.columns = header.columns;
    area.longitudeSpacing = std::abs(header.longitudeSpacing);
    area.latitudeSpacing = std::abs(header.latitudeSpacing);
    area.west = header.west;
    area.south = header.south;
    area.width = (header.columns - 1) * static_cast<double>(header.longitudeSpacing);
    area.north = area.south + (header.rows - 1) * static_cast<double>(header.latitudeSpacing);
    area.latitudeShifts = ReadShifts(latitudeBytes, header);
    area.longitudeShifts = ReadShifts(longitudeBytes, header);
    if (!area.latitudeShifts.empty() && !area.longitudeShifts.empty()) {
        areas_.push_back(std::move(area));
    }
}

// Works in degrees and changes both values or, outside all areas, neither.
bool NadCon::Forward(double &latitude, double &longitude) const {
    // Alaska's western edge has the longitude -194 degrees.
    const auto fromWest = [longitude](const Area &area) {
        const double difference = longitude - area.west;
        // From that edge a point at 170 degrees east is 170 + 194 = 364 degrees away, which
        // becomes 4.
        return difference > 360 ? difference - 360 : difference;
    };
    // Points on an edge count as outside. Both distances are thus positive, and cutting off the
    // decimals below gives the node to the south-west.
    const auto area = std::ranges::find_if(areas_, [&](const Area &candidate) {
        return fromWest(candidate) > 0 && fromWest(candidate) < candidate.width && candidate.south < latitude &&
               latitude < candidate.north;
    });
    if (area == areas_.end()) {
        return false;
    }
    const double x = fromWest(*area) / area->longitudeSpacing;
    const double y = (latitude - area->south) / area->latitudeSpacing;
    // Next to the eastern and northern edges a quotient can round up to the last node.
    const int rows = static_cast<int>(area->latitudeShifts.size()) / area->columns;
    // The cap keeps the next node inside the grid. A distance of 1.1 degrees at a spacing of 0.25
    // gives x = 4.4, so column 4 and a share of 0.4 for the eastern nodes.
    const int column = std::min(static_cast<int>(x), area->columns - 2);
    const int row = std::min(static_cast<int>(y), rows - 2);
    const double right = x - column;
    const double up = y - row;
    const std::size_t first = static_cast<std::size_t>(row) * area->columns + column;
    const auto interpolate = [&](const std::vector<float> &shifts) {
        const double southWest = shifts[first];
        const double southEast = shifts[first + 1];
        const double northWest = shifts[first + area->columns];
        const double northEast = shifts[first + area->columns + 1];
        // Bilinear: with both shares 0 the south-western value remains, with both 1 the
        // north-eastern one.
        return southWest + (southEast - southWest) * right + (northWest - southWest) * up +
               (northEast - northWest - southEast + southWest) * right * up;
    };
    const double north = interpolate(area->latitudeShifts);
    const double west = interpolate(area->longitudeShifts);
    latitude += north / 3600;
    // Longitude shifts count positive to the west, so they are subtracted: 3.6 seconds move the
    // point by -0.001 degrees.
    longitude -= west / 3600;
    return true;
}

// The way back looks for the point that Forward would take to the given one. Say the shift is
// 0.0001 degrees and the given latitude 40: the first pass reaches 40.0001 and steps back to
// 39.9999, the second reaches 40 and ends the search.
bool NadCon::Transform(double &latitude, double &longitude, bool reverse) const {
    const double givenLatitude = latitude * App::RadToDeg;
    const double givenLongitude = longitude * App::RadToDeg;
    double newLatitude = givenLatitude;
    double newLongitude = givenLongitude;
    bool found = !reverse && Forward(newLatitude, newLongitude);
    for (int pass = 0; reverse && !found && pass < MaxPasses; ++pass) {
        double reachedLatitude = newLatitude;
        double reachedLongitude = newLongitude;
        // A trial point can leave the grids although the given one lies inside; then there is no
        // result.
        if (!Forward(reachedLatitude, reachedLongitude)) {
            return false;
        }
        const double latitudeError = reachedLatitude - givenLatitude;
        const double longitudeError = reachedLongitude - givenLongitude;
        found = std::abs(latitudeError) <= Tolerance && std::abs(longitudeError) <= Tolerance;
        newLatitude -= latitudeError;
        newLongitude -= longitudeError;
    }
    // The caller's values are written on success alone, so they stay untouched when the passes run
    // out.
    if (found) {
        latitude = newLatitude * App::DegToRad;
        longitude = newLongitude * App::DegToRad;
    }
    return found;
}

} // namespace Domain::EPSG
