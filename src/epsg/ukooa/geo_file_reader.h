#pragma once

#include "epsg/ukooa/ukooa_datum.h"

#include <cstddef>
#include <string>
#include <vector>

namespace Domain {

/// Reads geodetic parameter files (`.geo`): a datum with its shift, and a projection, one value a line. What a value
/// means depends on its line number alone, so any text file can be read; values that are missing count as 0. The type
/// of a projection becomes 0 when the format has no place for its parameters.
class GeoFileReader {
  public:
    /// False when the file can't be read; the records are untouched then.
    bool Read(const std::string &path, datum_struct &datum, projection_struct &projection);
    /// Names the first value that should be a number and isn't; it counts as 0, too. Empty without any.
    const std::string &GetUnreadableText() const { return unreadable_; }

  private:
    std::string Text(std::size_t line) const;
    double Number(std::size_t line);
    int Integer(std::size_t line) const;
    /// In radians, from a text like `005° 30' 00.000"N`.
    double Angle(std::size_t line) const;

    void ReadDatum(datum_struct &datum);
    void ReadProjection(projection_struct &projection);

    std::vector<std::string> lines_;
    std::string unreadable_;
};

} // namespace Domain
