#pragma once

#include "foundation/app_constants.h"

#include <cstdint>
#include <string>

namespace Domain::Px11 {

/// How the text of a value is laid out: the formats' DATATYPEREF codes. Codes beyond these occur in files; their values
/// have no number.
enum class VariantDataType : std::int32_t {
    None = 0,
    Integer = 1,
    FloatingPoint = 2,
    Engineering = 3, ///< 1.5E+2
    Text = 4,
    Boolean = 5,
    RelativeTime = 10,     ///< days:hh:mm:ss.ssssss
    DateAndTime = 11,      ///< yyyy:mm:dd:hh:mm:ss.ssssss
    JulianDayAndTime = 12, ///< yyyy:ddd:hh:mm:ss.ssssss
    TwoDecimals = 13,      ///< not of the formats
    DegreeHemisphere = 20,
    DegreeMinute = 21,
    DegreeMinuteHemisphere = 22,
    DegreeMinuteSecond = 23,
    DegreeMinuteSecondHemisphere = 24,
    HemisphereDegree = 25,
    HemisphereDegreeMinute = 26,
    HemisphereDegreeMinuteSecond = 27,
    SexagesimalDM = 28,
    SexagesimalDMS = 29,
    SexagesimalDMSS = 30
};

enum class Hemisphere : std::uint8_t { None = 0, Latitude = 1, Longitude = 2 };

/// A value whose data type the file's own header tells, so that it is mostly known after the value was read: the text
/// of the file waits until `SetDataType` reads it. Headers are built the other way, from a number. Times are days: a
/// duration, or a date-time counted like `App::DateTime`, in whole seconds and microseconds beside them. Angles are
/// decimal degrees; the sexagesimal types hold the number as it is written (12.3 for 12 degrees 30').
class Variant {
  public:
    Variant() = default;
    Variant(std::string text, VariantDataType type);
    Variant(double value, VariantDataType type, Hemisphere hemisphere = Hemisphere::None);
    Variant(double value, std::int32_t microseconds, VariantDataType type);

    /// Keeps the data type.
    void SetText(std::string text);
    /// Reads the original text, or writes the text anew where the value came from a number.
    void SetDataType(VariantDataType type, Hemisphere hemisphere = Hemisphere::None);
    /// `SetDataType` and `GetValue` in one.
    double GetValueAs(VariantDataType type);

    /// False only for a value that was given neither text nor number: a blank field.
    bool IsSet() const { return isSet_; }
    const std::string &GetText() const { return text_; }
    /// `App::NullValue` for texts, unreadable ones too.
    double GetValue() const { return value_; }
    bool HasValue() const { return value_ != App::NullValue; }
    VariantDataType GetDataType() const { return type_; }
    Hemisphere GetHemisphere() const { return hemisphere_; }
    bool HasMicroseconds() const { return hasMicroseconds_; }
    /// Of a time, what its value lacks; of other numbers the millionths of their fraction.
    std::int32_t GetMicroseconds() const;
    bool IsTimeType() const;
    /// Whether the text of this data type has a letter N, S, E or W.
    bool HasHemisphere() const;

    /// Seconds between a date-time and this one, in a unit of factor1 / factor2 seconds.
    double ElapsedSince(double epoch, double factor1, double factor2) const;
    /// The date-time, in whole seconds, that lies this value after the epoch.
    double FromElapsed(double epoch, double factor1, double factor2) const;

    /// Texts compare by text alone, other values by text, value and data type.
    bool operator==(const Variant &other) const;

  private:
    void ParseText();
    void FormatValue();

    std::string text_;
    double value_ = App::NullValue;
    std::int32_t microseconds_ = 0;
    VariantDataType type_ = VariantDataType::None;
    Hemisphere hemisphere_ = Hemisphere::None;
    bool isSet_ = false;
    bool fromNumber_ = false;
    bool hasMicroseconds_ = false;
};

} // namespace Domain::Px11
