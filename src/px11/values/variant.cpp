/*
 * Converts values between the text of a file and a number, in the layout that the data type names.
 * The text or the number is the source, and fromNumber_ remembers which: ParseText derives the
 * number from a text, FormatValue the text from a number, and a change of type runs the matching
 * one again. The parsers take a text apart from the front through one cursor and give
 * App::NullValue as soon as a part doesn't fit. The angle writers share SplitAngle, which rounds
 * before it splits. Times keep their microseconds apart from the value, which counts days.
 */
#include "px11/values/variant.h"

#include "foundation/math/math_utils.h"
#include "foundation/text/date_time.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "px11/values/decimal_text.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <string_view>

namespace Domain::Px11 {

namespace {

constexpr int SecondsPerDay = 86400;

/// Takes numbers and characters off the front of a text.
class TextCursor {
  public:
    explicit TextCursor(std::string_view text) : text_(text) {}

    template <class Number> bool Read(Number &value) {
        // std::from_chars accepts a minus but no plus, so a leading plus is stepped over here.
        // When reading fails, the plus stays in the text with the rest.
        const bool hasPlus = text_.starts_with('+');
        const char *end = text_.data() + text_.size();
        const auto result = std::from_chars(text_.data() + hasPlus, end, value);
        if (result.ec != std::errc()) {
            return false;
        }
        text_.remove_prefix(static_cast<std::size_t>(result.ptr - text_.data()));
        return true;
    }
    /// A number of 1 to `maximum` digits, without sign.
    bool ReadDigits(std::size_t maximum, int &value) {
        // Counting the digits first makes a longer run fail instead of being split: "12345" with a
        // maximum of 4 is no number. A sign gives a count of 0 and fails too.
        const auto end = std::find_if(text_.begin(), text_.end(), [](char c) { return !Utils::IsDigit(c); });
        const auto count = static_cast<std::size_t>(end - text_.begin());
        return count >= 1 && count <= maximum && Read(value);
    }
    /// One character of any kind; 0 at the end.
    char ReadAny() {
        // Callers take the 0 as the end of the text. Nothing may be removed from an empty view,
        // hence the second check.
        const char character = text_.empty() ? '\0' : text_.front();
        text_.remove_prefix(text_.empty() ? 0 : 1);
        return character;
    }
    // When only blanks are left the search gives npos, which std::min brings down to the length of
    // the text.
    void SkipBlanks() { text_.remove_prefix(std::min(text_.find_first_not_of(" \t"), text_.size())); }
    std::string_view Rest() const { return text_; }

  private:
    std::string_view text_;
};

struct TimeOfDay {
    int hour = 0;
    int minute = 0;
    int second = 0;

    bool IsValid() const { return hour >= 0 && hour < 24 && minute >= 0 && minute < 60 && second >= 0 && second < 60; }
    int Seconds() const { return (hour * 60 + minute) * 60 + second; }
};

/// "10:20:30.5" with any separators.
bool ReadTimeOfDay(TextCursor &cursor, TimeOfDay &time, std::int32_t &microseconds) {
    double seconds = 0;
    // Hour and minute may be read with a sign here; IsValid rejects negative ones at the end. The
    // negated range check also turns away "nan", which std::from_chars reads as a number.
    if (!cursor.Read(time.hour) || !cursor.ReadAny() || !cursor.Read(time.minute) || !cursor.ReadAny() ||
        !cursor.Read(seconds) || !(seconds >= 0 && seconds < 60)) {
        return false;
    }
    // Seconds become whole microseconds before they are split: 30.5 gives 30500000, thus 30 and
    // 500000. The cap keeps 59.9999999, which would round up to 60 seconds, at 59 and 999999.
    const auto total = std::min(std::llround(seconds * 1e6), 59'999'999LL);
    time.second = static_cast<int>(total / 1'000'000);
    microseconds = static_cast<std::int32_t>(total % 1'000'000);
    return time.IsValid();
}

// The time of day counts forward from a negative day, too: "-1:12:00:00" is -1 + 43200 / 86400 =
// -0.5. FormatTime rounds days down and so gets back to day -1 and 12 hours.
double ParseRelativeTime(std::string_view text, std::int32_t &microseconds) {
    TextCursor cursor(text);
    int days = 0;
    TimeOfDay time;
    if (!cursor.Read(days) || !cursor.ReadAny() || !ReadTimeOfDay(cursor, time, microseconds)) {
        return App::NullValue;
    }
    return days + static_cast<double>(time.Seconds()) / SecondsPerDay;
}

double ParseDateAndTime(std::string_view text, std::int32_t &microseconds) {
    TextCursor cursor(text);
    int year = 0;
    int month = 0;
    int day = 0;
    TimeOfDay time;
    if (!cursor.Read(year) || !cursor.ReadAny() || !cursor.Read(month) || !cursor.ReadAny() || !cursor.Read(day) ||
        !cursor.ReadAny() || !ReadTimeOfDay(cursor, time, microseconds)) {
        return App::NullValue;
    }
    const auto date = App::DateTime::Encode(year, month, day, time.hour, time.minute, time.second);
    // Year, month and day had no range check so far; a date for which Encode gives none ends up
    // without value.
    return date.IsNone() ? App::NullValue : date.Days();
}

/// Day 366 of a common year is the first of the next.
double ParseJulianDayAndTime(std::string_view text, std::int32_t &microseconds) {
    TextCursor cursor(text);
    int year = 0;
    int day = 0;
    TimeOfDay time;
    // Takes the character off as it tests it, so each call moves the cursor on by one.
    const auto isSeparator = [&] {
        const char character = cursor.ReadAny();
        return character != '\0' && !Utils::IsDigit(character);
    };
    // Stricter than ParseDateAndTime: the numbers have a limited count of digits and no sign, and
    // the seconds are whole, since the fraction is read as text below.
    if (!cursor.ReadDigits(4, year) || !isSeparator() || !cursor.ReadDigits(3, day) || !isSeparator() ||
        !cursor.ReadDigits(2, time.hour) || !isSeparator() || !cursor.ReadDigits(2, time.minute) || !isSeparator() ||
        !cursor.ReadDigits(2, time.second) || year < 1 || day < 1 || day > 366 || !time.IsValid()) {
        return App::NullValue;
    }
    microseconds = 0;
    if (!cursor.Rest().empty()) {
        cursor.ReadAny();
        // The fraction is cut after six digits, not rounded, and ends at the first character that
        // is no digit. The ReadAny before it drops the point, whichever character that is.
        std::string digits(cursor.Rest().substr(0, 6));
        digits.erase(std::find_if(digits.begin(), digits.end(), [](char c) { return !Utils::IsDigit(c); }),
                     digits.end());
        // Filling up on the right gives the digits their place value: "5" becomes "500000", half a
        // second. It also leaves std::stoi six digits to read in every case, even when none were
        // found.
        digits.resize(6, '0');
        microseconds = std::stoi(digits);
    }
    return Utils::DateTimeFromDayOfYear(year, day, time.hour, time.minute, time.second).Days();
}

/// How the angle types lay out their parts.
struct AngleLayout {
    int parts = 0; ///< 1 degrees, 2 with minutes, 3 with seconds
    // Digits after the point of the last part. They matter for writing only; ParseAngle takes as
    // many as there are.
    int decimals = 0;
    bool letterFirst = false;
    bool letterLast = false;
};

// Fewer decimals go with more parts, so the last digit is worth about 1e-8 to 3e-8 degrees in each
// layout. Other types get 0 parts, by which ParseText and FormatValue know that they are no
// angles.
AngleLayout LayoutOf(VariantDataType type) {
    switch (type) {
    case VariantDataType::DegreeHemisphere:
        return {1, 8, false, true};
    case VariantDataType::DegreeMinute:
        return {2, 6, false, false};
    case VariantDataType::DegreeMinuteHemisphere:
        return {2, 6, false, true};
    case VariantDataType::DegreeMinuteSecond:
        return {3, 4, false, false};
    case VariantDataType::DegreeMinuteSecondHemisphere:
        return {3, 4, false, true};
    case VariantDataType::HemisphereDegree:
        return {1, 8, true, false};
    case VariantDataType::HemisphereDegreeMinute:
        return {2, 6, true, false};
    case VariantDataType::HemisphereDegreeMinuteSecond:
        return {3, 4, true, false};
    default:
        return {};
    }
}

/// The letter's hemisphere and sign; false for any other character.
bool ReadLetter(TextCursor &cursor, Hemisphere &hemisphere, int &sign) {
    cursor.SkipBlanks();
    const char letter = cursor.ReadAny();
    // The end of the text arrives as '\0' and fails here like lower-case letters do. Both outputs
    // are then left as they were.
    if (std::string_view("NSEW").find(letter) == std::string_view::npos) {
        return false;
    }
    hemisphere = letter == 'N' || letter == 'S' ? Hemisphere::Latitude : Hemisphere::Longitude;
    sign = letter == 'S' || letter == 'W' ? -1 : 1;
    return true;
}

/// A sign before the degrees covers the whole angle: "-11 30" is -11.5.
double ParseAngle(std::string_view text, const AngleLayout &layout, Hemisphere &hemisphere) {
    TextCursor cursor(text);
    // Works on a copy, so that a text that fails halfway doesn't change the caller's hemisphere.
    // Layouts without letter hand back the one they were given.
    Hemisphere found = hemisphere;
    int sign = 1;
    if (layout.letterFirst && !ReadLetter(cursor, found, sign)) {
        return App::NullValue;
    }
    cursor.SkipBlanks();
    // The sign is taken from the text because a whole number can't hold it for zero degrees: "-0
    // 30" has to become -0.5.
    const bool isNegative = cursor.Rest().starts_with('-');
    double degrees = 0;
    for (double part = 1; part <= layout.parts; ++part) {
        cursor.SkipBlanks();
        double value = 0;
        int whole = 0;
        const bool isLast = part == layout.parts;
        // Only the last part may have decimals; those before it are read as whole numbers. "inf"
        // and "nan" can be read as a double and are rejected here.
        if (isLast ? !cursor.Read(value) || !std::isfinite(value) : !cursor.Read(whole)) {
            return App::NullValue;
        }
        value = std::abs(isLast ? value : whole);
        // Minutes and seconds have to stay below 60; the degrees have no limit.
        if (part > 1 && value >= 60) {
            return App::NullValue;
        }
        // Each further part counts a sixtieth of the one before: "11 30 36" gives 11 + 0.5 + 0.01
        // = 11.51.
        degrees += value / std::pow(60.0, part - 1);
    }
    if (layout.letterLast && !ReadLetter(cursor, found, sign)) {
        return App::NullValue;
    }
    hemisphere = found;
    // The sign and the letter multiply, so a minus together with S or W gives a positive angle.
    return (isNegative ? -1 : 1) * sign * degrees;
}

/// An angle without sign, rounded once to the last digit that is written, so that no part becomes 60.
struct AngleParts {
    std::int64_t degrees = 0;
    std::int64_t minutes = 0;
    double last = 0; ///< the part with decimals
};

AngleParts SplitAngle(double degrees, int parts, int decimals) {
    const double scale = std::pow(10.0, decimals);
    const auto unit = static_cast<std::int64_t>(scale);
    // Counts the angle in units of its last written digit. With 2 parts and 6 decimals,
    // 11.999999999 is rounded to 720000000 units, which split into 12 degrees and 0 minutes, not
    // into 11 degrees and 60 minutes.
    const std::int64_t total = std::llround(std::abs(degrees) * std::pow(60.0, parts - 1) * scale);
    if (parts == 1) {
        return {total / unit, 0, static_cast<double>(total) / scale};
    }
    // A minute has `unit` units when minutes are the last part, and 60 times as many when seconds
    // are. The rest below covers 60 of the last part's whole steps in both cases: for 2 parts it
    // is the minutes, for 3 the seconds.
    const std::int64_t minutes = total / (parts == 2 ? unit : 60 * unit);
    const std::int64_t rest = total % (60 * unit);
    return {minutes / 60, minutes % 60, static_cast<double>(rest) / scale};
}

std::string FormatAngle(double value, const AngleLayout &layout, char letter) {
    const AngleParts angle = SplitAngle(value, layout.parts, layout.decimals);
    const bool hasLetter = layout.letterFirst || layout.letterLast;
    std::string text = layout.letterFirst ? std::string{letter, ' '} : std::string();
    // With a letter the direction is told by N, S, E or W, so the minus is left out.
    text += value < 0 && !hasLetter ? "-" : "";
    if (layout.parts == 1) {
        // The width counts three digits for the degrees, the point and the decimals: 11.5 becomes
        // "011.50000000".
        text += Utils::StrFormat("%0*.*f", 4 + layout.decimals, layout.decimals, angle.last);
    } else {
        text += Utils::StrFormat("%03lld ", static_cast<long long>(angle.degrees));
        // With two parts the minutes are already in `last` and are written with their decimals in
        // the next step.
        text += layout.parts == 3 ? Utils::StrFormat("%02lld ", static_cast<long long>(angle.minutes)) : std::string();
        text += Utils::StrFormat("%0*.*f", 3 + layout.decimals, layout.decimals, angle.last);
    }
    return text + (layout.letterLast ? std::string{' ', letter} : std::string());
}

/// Decimal degrees as 12.3045 or 0123045.0000.
std::string FormatSexagesimal(double value, VariantDataType type) {
    const std::string sign = value < 0 ? "-" : "";
    if (type == VariantDataType::SexagesimalDM) {
        // 12.5 degrees are 12 degrees 30 minutes, written as "012.300000": two digits of minutes
        // and their four decimals without a point of their own. ParseText doesn't undo this, it
        // reads such a text as the plain number 12.3.
        const AngleParts angle = SplitAngle(value, 2, 4);
        return sign +
               Utils::StrFormat("%03lld.%06lld", static_cast<long long>(angle.degrees), std::llround(angle.last * 1e4));
    }
    const bool hasPoint = type == VariantDataType::SexagesimalDMS;
    // 12.5125 degrees are 12 degrees 30 minutes 45 seconds: "012.304500" with the point after the
    // degrees, where the seconds go in as hundredths, or "0123045.0000" with the point in the
    // seconds.
    const AngleParts angle = SplitAngle(value, 3, hasPoint ? 2 : 4);
    const auto degrees = static_cast<long long>(angle.degrees);
    const auto minutes = static_cast<long long>(angle.minutes);
    return sign + (hasPoint ? Utils::StrFormat("%03lld.%02lld%04lld", degrees, minutes, std::llround(angle.last * 100))
                            : Utils::StrFormat("%03lld%02lld%07.4f", degrees, minutes, angle.last));
}

std::string FormatEngineering(double value) {
    const std::string text = Utils::StrFormat("%.9e", value); // 1.500000000e+02
    const std::size_t e = text.find('e');
    // Infinity and "nan" are printed without an exponent and are returned as they are.
    if (e == std::string::npos) {
        return text;
    }
    std::string mantissa = text.substr(0, e);
    // Drops the zeros at the end but keeps one digit after the point: "1.500000000" becomes "1.5"
    // and "2.000000000" becomes "2.0".
    mantissa.resize(std::max(mantissa.find('.') + 2, mantissa.find_last_not_of('0') + 1));
    int exponent = 0;
    Utils::ParseInt(text.substr(e + 1), exponent);
    return mantissa + Utils::StrFormat("E%+d", exponent);
}

std::string FormatTime(double value, std::int32_t microseconds, VariantDataType type) {
    // Whole seconds: what the value has beyond them is noise, the sub-second part stands beside it.
    auto days = static_cast<std::int64_t>(std::floor(value));
    // Rounding to milliseconds before cutting keeps a time stored as 37229.9999999 seconds at
    // 37230, where cutting alone would lose a second.
    std::int64_t seconds = std::llround((value - std::floor(value)) * SecondsPerDay * 1000) / 1000;
    // The rounding can reach a full 86400 seconds, as for 1.999999999999; these carry over into
    // the next day instead of being written as hour 24.
    days += seconds / SecondsPerDay;
    seconds %= SecondsPerDay;
    const std::string time =
        Utils::StrFormat("%02d:%02d:%02d.%06d", static_cast<int>(seconds / 3600), static_cast<int>(seconds / 60 % 60),
                         static_cast<int>(seconds % 60), static_cast<int>(microseconds));
    if (type == VariantDataType::RelativeTime) {
        return Utils::Int64ToText(days) + ':' + time;
    }
    // Only whole days go into Decode; the time of day is already written, so its noise can't shift
    // the date.
    const App::DateTimeFields date = App::DateTime(static_cast<double>(days)).Decode();
    return (type == VariantDataType::DateAndTime
                ? Utils::StrFormat("%04d:%02d:%02d:", date.year, date.month, date.day)
                : Utils::StrFormat("%04d:%03d:", date.year, Utils::DayOfYear(date.year, date.month, date.day))) +
           time;
}

} // namespace

Variant::Variant(std::string text, VariantDataType type) : text_(std::move(text)), type_(type), isSet_(true) {
    ParseText();
}

Variant::Variant(double value, VariantDataType type, Hemisphere hemisphere)
    : value_(value), type_(type), hemisphere_(hemisphere), isSet_(true), fromNumber_(true) {
    FormatValue();
}

// With hasMicroseconds_ set, GetMicroseconds returns the given number for every type instead of
// working it out from the fraction.
Variant::Variant(double value, std::int32_t microseconds, VariantDataType type)
    : value_(value), microseconds_(microseconds), type_(type), isSet_(true), fromNumber_(true), hasMicroseconds_(true) {
    FormatValue();
}

void Variant::SetText(std::string text) {
    text_ = std::move(text);
    isSet_ = true;
    // From now on the text is the source, so a later change of type reads it and doesn't write
    // over it.
    fromNumber_ = false;
    ParseText();
}

void Variant::SetDataType(VariantDataType type, Hemisphere hemisphere) {
    // For an unchanged type, Hemisphere::None means "leave it as it is". Together with a new type
    // it resets the hemisphere.
    if (type == type_ && (hemisphere == Hemisphere::None || hemisphere == hemisphere_)) {
        return;
    }
    type_ = type;
    hemisphere_ = hemisphere;
    // Parsing leaves the text untouched, so one type after another can be tried on it. Formatting
    // replaces the text and for some types the value as well, see FormatValue.
    if (fromNumber_) {
        FormatValue();
    } else {
        ParseText();
    }
}

// Changes this object, not a copy: its type stays changed, and with a new type the old hemisphere
// is gone.
double Variant::GetValueAs(VariantDataType type) {
    SetDataType(type);
    return value_;
}

std::int32_t Variant::GetMicroseconds() const {
    if (IsTimeType() || hasMicroseconds_ || !HasValue()) {
        return microseconds_;
    }
    // The fraction keeps the sign of the number: 12.5 gives 500000, -2.25 gives -250000.
    return static_cast<std::int32_t>((value_ - std::trunc(value_)) * 1e6);
}

bool Variant::IsTimeType() const {
    return type_ == VariantDataType::RelativeTime || type_ == VariantDataType::DateAndTime ||
           type_ == VariantDataType::JulianDayAndTime;
}

bool Variant::HasHemisphere() const {
    const AngleLayout layout = LayoutOf(type_);
    return layout.letterFirst || layout.letterLast;
}

double Variant::ElapsedSince(double epoch, double factor1, double factor2) const {
    if (!isSet_ || !HasValue()) {
        return App::NullValue;
    }
    // The distance counts without direction. Rounding to milliseconds first removes the noise of
    // the day fraction, then the part below a second is cut because the microseconds supply it.
    const double seconds = std::trunc(std::round(std::abs(value_ - epoch) * SecondsPerDay * 1000) / 1000);
    // Half a day and 250000 microseconds are 43200.25 seconds; with the factors 1 and 60 the
    // result is about 720.004.
    return (seconds + GetMicroseconds() / 1e6) * factor1 / factor2;
}

double Variant::FromElapsed(double epoch, double factor1, double factor2) const {
    if (!isSet_ || !HasValue()) {
        return App::NullValue;
    }
    // The inverse of the factors in ElapsedSince: 720 with 1 and 60 is 43200 seconds, so half a
    // day is added to the epoch. Parts of a second are dropped downwards.
    return epoch + std::floor(value_ * factor2 / factor1) / SecondsPerDay;
}

bool Variant::operator==(const Variant &other) const {
    if (type_ == VariantDataType::Text) {
        return text_ == other.text_;
    }
    // The hemisphere counts only where the text has a letter for it. Microseconds need no check of
    // their own, as they are part of a time's text.
    return text_ == other.text_ && value_ == other.value_ && type_ == other.type_ &&
           (!HasHemisphere() || hemisphere_ == other.hemisphere_);
}

void Variant::ParseText() {
    // Types that no case below handles, such as Text, None and unknown codes, keep this and so
    // have no number.
    value_ = App::NullValue;
    switch (type_) {
    case VariantDataType::Integer: // "1001.0" is found in this type, too
    case VariantDataType::FloatingPoint:
    case VariantDataType::Engineering:
    case VariantDataType::TwoDecimals:
    case VariantDataType::SexagesimalDM:
    case VariantDataType::SexagesimalDMS:
    case VariantDataType::SexagesimalDMSS:
        Utils::ParseDouble(text_, value_);
        break;
    case VariantDataType::Boolean:
        value_ = text_ == "1" ? 1 : text_ == "0" ? 0 : App::NullValue;
        break;
    case VariantDataType::RelativeTime:
        value_ = ParseRelativeTime(text_, microseconds_);
        // Microseconds count as known only if the whole time could be read.
        hasMicroseconds_ = HasValue();
        break;
    case VariantDataType::DateAndTime:
        value_ = ParseDateAndTime(text_, microseconds_);
        hasMicroseconds_ = HasValue();
        break;
    case VariantDataType::JulianDayAndTime:
        value_ = ParseJulianDayAndTime(text_, microseconds_);
        hasMicroseconds_ = HasValue();
        break;
    default:
        if (const AngleLayout layout = LayoutOf(type_); layout.parts) {
            // The hemisphere goes in as well as out: a letter in the text replaces it, while a
            // layout without letter keeps what SetDataType was given.
            value_ = ParseAngle(text_, layout, hemisphere_);
        }
    }
}

void Variant::FormatValue() {
    text_.clear();
    if (type_ == VariantDataType::Text) {
        // The number is given up for good: the text stays empty, and a later change to another
        // type finds nothing to write.
        value_ = App::NullValue;
    }
    if (!HasValue()) {
        return;
    }
    switch (type_) {
    case VariantDataType::Integer:
        // Only the text is cut, towards zero: 2.9 is written as "2" while value_ stays 2.9 for a
        // later type.
        text_ = Utils::FormatFixed(std::trunc(value_) + 0.0, 0); // + 0.0: no "-0"
        break;
    case VariantDataType::FloatingPoint:
        text_ = hemisphere_ == Hemisphere::None ? FormatDecimals(value_, 1, 6) : Utils::FormatFixed(value_, 8);
        // A hemisphere marks the number as an angle, which gets eight decimals like the one-part
        // layouts in LayoutOf.
        break;
    case VariantDataType::Engineering:
        text_ = FormatEngineering(value_);
        break;
    case VariantDataType::Boolean:
        // Here the value itself changes: anything but 1 becomes 0, and a later type starts from
        // that.
        value_ = value_ == 1 ? 1 : 0;
        text_ = value_ == 1 ? "1" : "0";
        break;
    case VariantDataType::TwoDecimals:
        text_ = FormatDecimals(value_, 2, 6);
        break;
    case VariantDataType::RelativeTime:
    case VariantDataType::DateAndTime:
    case VariantDataType::JulianDayAndTime:
        text_ = FormatTime(value_, microseconds_, type_);
        break;
    case VariantDataType::SexagesimalDM:
    case VariantDataType::SexagesimalDMS:
    case VariantDataType::SexagesimalDMSS:
        text_ = FormatSexagesimal(value_, type_);
        break;
    default:
        if (const AngleLayout layout = LayoutOf(type_); layout.parts) {
            // The sign picks the letter within the hemisphere: -11.5 as a latitude gets 'S', and
            // FormatAngle then writes it without minus.
            const char letter = hemisphere_ == Hemisphere::Latitude    ? (value_ < 0 ? 'S' : 'N')
                                : hemisphere_ == Hemisphere::Longitude ? (value_ < 0 ? 'W' : 'E')
                                                                       : ' ';
            text_ = FormatAngle(value_, layout, letter);
        } else {
            // The value is kept, so SetDataType with a type known here can still replace this text
            // by a proper one.
            text_ = "<No DATATYPEREF>";
        }
    }
}

} // namespace Domain::Px11
