#pragma once

#include "p1/ukooa/ukooa_records.h"

#include <optional>
#include <string_view>
#include <vector>

namespace Domain {

/// `App::NullValue` stands for a number that can't be read.
struct WinFrogPosition {
    double easting;
    double northing;
    double depth;
};

/// A line of a WinFrog log in version 2: point number, "version=2", date and time, then 31 fields for each object, all
/// between commas. Holds views of the text.
class WinFrogLine {
  public:
    explicit WinFrogLine(std::string_view text);

    /// `App::NullValue` when it can't be read.
    double PointNumber() const;
    /// Month-day-year and the time of day, in either order. False when one of them can't be read: its members stay 0.
    bool ParseDateTime(UkooaRecordTime &time) const;
    /// Of the first object of exactly that name. Lines of other versions and other texts have no objects.
    std::optional<WinFrogPosition> FindObject(std::string_view name) const;

  private:
    std::vector<std::string_view> fields_; ///< trimmed; three empty ones unless it is such a line
};

} // namespace Domain
