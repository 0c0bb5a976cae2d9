/*
 * Builds the bytes of NTv2 and NADCON files in memory from a short description of each grid. A
 * Grid gives limits, spacing and a Plane; the two functions walk over its nodes, ask the plane for
 * the shift there and pass the numbers to a ByteWriter, which settles the byte order. Tests ask
 * the same plane for the value to expect, so file and expectation can't drift apart.
 */
#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <string>
#include <vector>

// Grid files whose shifts lie in a plane, so that what is interpolated between the nodes is exact.
namespace Samples {

inline constexpr double SecondsPerDegree = 3600;

// Arc-seconds, positive north and east, at a point in degrees.
struct Plane {
    double north = 0;
    double east = 0;

    // The slopes are powers of two, so at nodes on quarter degrees the products carry no rounding:
    // 1 + 0.5 * 50 - 0.25 * 4 is exactly 25.
    double NorthAt(double latitude, double longitude) const { return north + 0.5 * latitude - 0.25 * longitude; }
    double EastAt(double latitude, double longitude) const { return east - 0.125 * latitude + 0.5 * longitude; }
};

// Degrees, longitudes positive east.
struct Grid {
    std::string name;
    std::string parent;
    double south;
    double west;
    double north;
    double east;
    double spacing;
    Plane shifts;

    // One is for the node at the far end, and the half rounds to nearest, as the cast cuts off: 4
    // / 0.5 + 1.5 = 9.5 gives 9 rows.
    int Rows() const { return static_cast<int>((north - south) / spacing + 1.5); }
    int Columns() const { return static_cast<int>((east - west) / spacing + 1.5); }
};

class ByteWriter {
  public:
    explicit ByteWriter(bool isBigEndian) : isBigEndian_(isBigEndian) {}

    // Writes as many bytes as the type has, so callers must cast to the width of the field. They
    // are turned round when the wanted order isn't the machine's.
    template <class Number> ByteWriter &Add(Number number) {
        const char *const first = reinterpret_cast<const char *>(&number);
        std::string text(first, sizeof number);
        if (isBigEndian_ != (std::endian::native == std::endian::big)) {
            std::ranges::reverse(text);
        }
        bytes += text;
        return *this;
    }
    // A field of fixed width: longer text is cut, shorter text is filled with blanks.
    ByteWriter &Add(std::string text, std::size_t width) {
        text.resize(width, ' ');
        bytes += text;
        return *this;
    }

    std::string bytes;

  private:
    bool isBigEndian_;
};

// An NTv2 file in arc-seconds. Old ones lack the four bytes behind integers.
inline std::string NTv2Bytes(const std::vector<Grid> &grids, bool isBigEndian = false, bool isPadded = true) {
    ByteWriter file(isBigEndian);
    const auto addInteger = [&](const char *name, std::int32_t value) {
        file.Add(name, 8).Add(value);
        // Brings the record from 12 bytes to the 16 that the text and real records have.
        file.bytes.append(isPadded ? 4 : 0, '\0');
    };
    const auto addText = [&](const char *name, const std::string &value) { file.Add(name, 8).Add(value, 8); };
    const auto addReal = [&](const char *name, double value) { file.Add(name, 8).Add(value); };
    addInteger("NUM_OREC", 11);
    addInteger("NUM_SREC", 11);
    addInteger("NUM_FILE", static_cast<std::int32_t>(grids.size()));
    addText("GS_TYPE", "SECONDS");
    addText("VERSION", "1");
    addText("SYSTEM_F", "OLD");
    addText("SYSTEM_T", "NEW");
    addReal("MAJOR_F", 6378388);
    addReal("MINOR_F", 6356911.946);
    addReal("MAJOR_T", 6378137);
    addReal("MINOR_T", 6356752.314);
    for (const Grid &grid : grids) {
        addText("SUB_NAME", grid.name);
        addText("PARENT", grid.parent);
        addText("CREATED", "20240101");
        addText("UPDATED", "20240101");
        addReal("S_LAT", grid.south * SecondsPerDegree);
        addReal("N_LAT", grid.north * SecondsPerDegree);
        // NTv2 counts longitudes positive west, so the signs flip: an eastern edge at 4 becomes
        // -14400 and a western one at -1 becomes 3600.
        addReal("E_LONG", -grid.east * SecondsPerDegree);
        addReal("W_LONG", -grid.west * SecondsPerDegree);
        addReal("LAT_INC", grid.spacing * SecondsPerDegree);
        addReal("LONG_INC", grid.spacing * SecondsPerDegree);
        addInteger("GS_COUNT", grid.Rows() * grid.Columns());
        for (int row = 0; row < grid.Rows(); ++row) {
            for (int column = 0; column < grid.Columns(); ++column) {
                const double latitude = grid.south + row * grid.spacing;
                const double longitude = grid.east - column * grid.spacing;
                // Nodes run from the south-east corner westwards, then row by row to the north.
                // The shift in longitude is positive west as well; the last two floats are the
                // accuracies.
                file.Add(static_cast<float>(grid.shifts.NorthAt(latitude, longitude)))
                    .Add(static_cast<float>(-grid.shifts.EastAt(latitude, longitude)))
                    .Add(0.5F)
                    .Add(0.25F);
            }
        }
    }
    file.Add("END", 8);
    file.bytes.append(8, '\0');
    return file.bytes;
}

// One of a pair of NADCON files: shifts to the north, or to the west.
inline std::string NadconBytes(const Grid &grid, bool isLatitude) {
    ByteWriter file(false);
    const std::size_t recordSize = 4 * static_cast<std::size_t>(grid.Columns()) + 4;
    file.Add("NADCON EXTRACTED REGION", 56).Add("NADGRD", 8).Add(grid.Columns()).Add(grid.Rows()).Add(1);
    file.Add(static_cast<float>(grid.west)).Add(static_cast<float>(grid.spacing)).Add(static_cast<float>(grid.south));
    file.Add(static_cast<float>(grid.spacing)).Add(0.0F);
    // The header fills a whole record. It has 96 bytes itself, more than a record of fewer than 23
    // columns, and max keeps it from being cut there.
    file.bytes.resize(std::max(recordSize, file.bytes.size()));
    for (int row = 0; row < grid.Rows(); ++row) {
        file.Add(row);
        for (int column = 0; column < grid.Columns(); ++column) {
            const double latitude = grid.south + row * grid.spacing;
            const double longitude = grid.west + column * grid.spacing;
            // Unlike in NTv2Bytes, columns run from west to east, behind the number that starts
            // the row.
            file.Add(static_cast<float>(isLatitude ? grid.shifts.NorthAt(latitude, longitude)
                                                   : -grid.shifts.EastAt(latitude, longitude)));
        }
    }
    return file.bytes;
}

} // namespace Samples
