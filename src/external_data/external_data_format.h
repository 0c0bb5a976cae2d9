#pragma once

#include "foundation/log/module_error_handler.h"
#include "project/exdat_parms.h"

#include <string_view>
#include <vector>

namespace Domain {

/// What a field of a record holds.
enum class ExdatFieldKind {
    None, ///< not imported
    Year,
    DayOfYear,
    Month, ///< a number, or the start of an English name
    DayOfMonth,
    Hour,
    Minute,
    Second,
    Value,
    LineName,
    SP,
    Easting,
    Northing,
    Depth,
    LatDegrees,
    LatMinutes,
    LatSeconds,
    LatHemisphere,
    LonDegrees,
    LonMinutes,
    LonSeconds,
    LonHemisphere,
    PointNumber
};

/// A run of equal characters in a picture.
struct ExdatField {
    int Start = 0; ///< in characters, from 0
    int Width = 0;
    ExdatFieldKind Kind = ExdatFieldKind::None;

    bool operator==(const ExdatField &) const = default;
};

/// A shapefile or a DXF drawing, by its extension. These need no picture.
bool IsExdatGraphicsFile(std::string_view path);

/// The fields of a picture such as "yyyy ddd hh mm ssss xxxxx". In a file of fixed width they stand in the picture's
/// columns; in a delimited one the n-th field of the picture is the n-th of a record.
/// Holds one error when the picture lacks what the type of data needs; the fields are there all the same.
class ExternalDataFormat : public App::ModuleErrorHandler {
  public:
    std::vector<ExdatField> Fields; ///< cover the whole picture, blanks too
    bool HasShotPoint = false;
    ExdatParms Parms; ///< with tabs for "^t" in the delimiter

    explicit ExternalDataFormat(const ExdatParms &parms);

    /// With `monthMode`, "d" is the day of the month.
    ExdatFieldKind FieldKindOfLetter(char letter, bool monthMode) const;
    /// Whether a field is of one of the kinds from `first` to `last`.
    bool Has(ExdatFieldKind first, ExdatFieldKind last) const;
    bool Has(ExdatFieldKind kind) const { return Has(kind, kind); }
    /// The texts of a line's fields, as views of the line. A short line has fewer than the picture.
    std::vector<std::string_view> SplitRecord(std::string_view line) const;

  private:
    void Parse(std::string_view picture);
    void Validate();
    /// Empty when nothing is missing.
    std::string_view MissingFieldsText() const;
};

} // namespace Domain
