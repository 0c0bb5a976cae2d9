/*
 * Turns the texts of one line into a record. Plain values go straight into the record's data,
 * while the parts of a time or an angle are gathered aside and joined after the last field, so
 * their order in the line doesn't matter. A text that can't be read doesn't stop the work: it sets
 * a flag, and what becomes of the record is left to the caller.
 */
#include "external_data/external_data_record.h"

#include "foundation/math/angles.h"
#include "foundation/text/decimal_text.h"
#include "foundation/text/string_utils.h"

#include <cmath>

namespace Domain {

namespace {

using Kind = ExdatFieldKind;

/// From 1; 0 for what is no month.
int ParseMonth(std::string_view text) {
    constexpr std::string_view Names[] = {"January", "February", "March",     "April",   "May",      "June",
                                          "July",    "August",   "September", "October", "November", "December"};
    const int number = Utils::TextToIntDef(text, 0);
    // The first match wins, so a short name goes to the earlier month: "Ma" is March, "Ju" is
    // June.
    for (int month = 1; month <= 12; ++month) {
        if (month == number || Utils::BeginsWithText(Names[month - 1], text)) {
            return month;
        }
    }
    // `Read` doesn't count this as unreadable; the 0 fails `AreInReach`, and the record gets no
    // time.
    return 0;
}

/// For numbers that are often above 999: "500,000" is no half kilometre, and may well be 500 of them.
bool ParseLargeNumber(std::string_view text, double &value) {
    const std::size_t comma = text.find(',');
    // Four characters before the comma leave room for a sign: "-500,000" has its comma at 4 and 8
    // characters in all, so it is refused. "500,25" and "12345,678" go on to the parser. Without a
    // comma the position is npos, and the test fails.
    const bool mayPartThousands = comma <= 4 && text.size() == comma + 4;
    return !mayPartThousands && Utils::ParseDecimal(text, value);
}

struct TimeFields {
    int year = 0;
    int month = 1;
    int day = 1;
    bool isDayOfYear = false;
    int hour = 0;
    int minute = 0;
    double second = 0;

    /// One above the last is a writer's way to say the next, as in "24:00".
    bool AreInReach() const {
        constexpr int LongestYear = 366;
        // The month needs no upper limit here, as `ParseMonth` gives at most 12.
        return month > 0 && hour >= 0 && hour <= 24 && minute >= 0 && minute <= 60 && second >= 0 && second < 61 &&
               day >= 0 && day <= LongestYear + 1 && year <= 9999;
    }

    /// In whole seconds.
    App::DateTime Encode(int defaultYear) {
        if (!AreInReach()) {
            return {};
        }
        if (year < 100) {
            // With 2024 as the default, 0 becomes 2024 and 23 becomes 2023. The full year must be
            // known before the steps below, which depend on leap years.
            year = year == 0 ? defaultYear : defaultYear - defaultYear % 100 + year;
        }
        if (isDayOfYear) {
            Utils::NormaliseDayOfYearTime(year, day, hour, minute, second);
            Utils::DayOfYearToMonthDay(year, day, month, day);
        } else {
            Utils::NormaliseDateTimeFields(year, month, day, hour, minute, second);
        }
        return App::DateTime::Encode(year, month, day, hour, minute, Utils::SaturatedToInt(second));
    }
};

struct AngleFields {
    double degrees = 0;
    double minutes = 0;
    double seconds = 0;
    char hemisphere = ' ';

    /// A minus sign, also that of "-0 30", covers the whole angle; with "S" or "W" it says the same twice.
    double Degrees() const {
        // The parts go in without signs so that they add up: "-33 30" is 33.5 degrees below zero,
        // not 32.5.
        const double angle = Utils::DMSToDegrees(std::abs(degrees), std::abs(minutes), std::abs(seconds), hemisphere);
        // -0 isn't less than 0, but its sign bit is set, so "-0 30" still gives -0.5.
        return std::signbit(degrees) || minutes < 0 || seconds < 0 ? -std::abs(angle) : angle;
    }
};

/// The fields of one record as they are read.
struct RecordFields {
    bool isTide = false;
    ExdatRecord record;
    TimeFields time;
    AngleFields latitude;
    AngleFields longitude;

    // Blank parts of a time, and blank minutes, seconds or hemispheres, pass and leave the
    // defaults in place.
    bool MayBeBlank(Kind kind) const {
        const bool isPosition =
            kind == Kind::Easting || kind == Kind::Northing || kind == Kind::LatDegrees || kind == Kind::LonDegrees;
        return !isPosition && !(isTide && (kind == Kind::Value || kind == Kind::SP));
    }

    /// False when the text, which isn't blank, can't be read.
    bool Read(Kind kind, std::string_view text) {
        ExdatData &data = record.data;
        // Relies on the time kinds standing together in the enum, from `Year` to `Second`. It is
        // set before parsing, so a part that fails counts too.
        record.hasTime |= kind >= Kind::Year && kind <= Kind::Second;
        switch (kind) {
        case Kind::None:
            return true;
        case Kind::Year:
            return Utils::ParseInt(text, time.year);
        case Kind::Month:
            time.month = ParseMonth(text);
            return true;
        case Kind::DayOfYear:
        case Kind::DayOfMonth:
            // If a format has both kinds of day, the one read last decides.
            time.isDayOfYear = kind == Kind::DayOfYear;
            return Utils::ParseInt(text, time.day);
        case Kind::Hour:
            return Utils::ParseInt(text, time.hour);
        case Kind::Minute:
            return Utils::ParseInt(text, time.minute);
        case Kind::Second:
            return Utils::ParseDecimal(text, time.second);
        case Kind::Value:
            return Utils::ParseDecimal(text, data.Value);
        case Kind::LineName:
            data.LineName = text;
            return true;
        case Kind::SP:
            record.hasShotPoint = true;
            // Outside tide tables a shot point that is no number doesn't make the record
            // unreadable.
            return ParseLargeNumber(text, data.SP) || !isTide;
        case Kind::PointNumber:
            Utils::ParseDecimal(text, data.PointNumber);
            return true;
        case Kind::Easting:
            return ParseLargeNumber(text, data.X);
        case Kind::Northing:
            return ParseLargeNumber(text, data.Y);
        case Kind::Depth:
            return Utils::ParseDecimal(text, data.Z);
        case Kind::LatDegrees:
            return Utils::ParseDecimal(text, latitude.degrees);
        case Kind::LatMinutes:
            return Utils::ParseDecimal(text, latitude.minutes);
        case Kind::LatSeconds:
            return Utils::ParseDecimal(text, latitude.seconds);
        case Kind::LatHemisphere:
            latitude.hemisphere = text.front();
            return true;
        case Kind::LonDegrees:
            return Utils::ParseDecimal(text, longitude.degrees);
        case Kind::LonMinutes:
            return Utils::ParseDecimal(text, longitude.minutes);
        case Kind::LonSeconds:
            return Utils::ParseDecimal(text, longitude.seconds);
        case Kind::LonHemisphere:
            longitude.hemisphere = text.front();
            return true;
        }
        return true;
    }
};

} // namespace

ExdatRecord ReadExdatRecord(const ExternalDataFormat &format, const std::vector<std::string_view> &texts,
                            int defaultYear) {
    RecordFields fields{.isTide = format.Parms.Type == ExdatType::TimeOrSP};
    ExdatRecord &record = fields.record;
    for (std::size_t index = 0; index < format.Fields.size(); ++index) {
        const Kind kind = format.Fields[index].Kind;
        const std::string_view text = Utils::Trim(texts[index]);
        const bool isRead = text.empty() ? fields.MayBeBlank(kind) : fields.Read(kind, text);
        record.isUnreadable |= !isRead;
        // The first character decides: "n/a" counts as words, "12x" is merely unreadable.
        record.hasWords |= !isRead && !text.empty() && !Utils::IsDigit(text.front());
        record.hasBlanks |= text.empty() && ((kind >= Kind::Year && kind <= Kind::Second) ||
                                             (kind >= Kind::LatDegrees && kind <= Kind::LonHemisphere));
    }
    // Blank time parts pass one by one above, so a tide record without any time is caught here,
    // unless the format has a shot point.
    record.isUnreadable |= fields.isTide && !format.HasShotPoint && !record.hasTime;

    if (format.Has(Kind::LatDegrees, Kind::LatHemisphere)) {
        // From here on Y and X hold degrees, replacing a northing or easting read from the same
        // line.
        record.data.IsGeographic = true;
        record.data.Y = fields.latitude.Degrees();
    }
    if (format.Has(Kind::LonDegrees, Kind::LonHemisphere)) {
        record.data.IsGeographic = true;
        record.data.X = fields.longitude.Degrees();
    }
    if (record.hasTime) {
        record.data.Time = fields.time.Encode(defaultYear);
    }
    return record;
}

} // namespace Domain
