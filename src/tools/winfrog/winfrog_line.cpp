/*
 * Splits a log line at its commas and reads the point number, the time and the objects' positions
 * from the fields. The constructor replaces the fields of any unsuitable text with three empty
 * ones, so PointNumber and ParseDateTime can index them unchecked and FindObject finds nothing.
 * The text must outlive the object.
 */
#include "tools/winfrog/winfrog_line.h"

#include "foundation/text/date_time.h"
#include "foundation/text/string_utils.h"

#include <algorithm>

namespace Domain {

namespace {

constexpr std::size_t FieldsBeforeObjects = 3;
// The first object takes fields 3 to 33 and the second 34 to 64, each with its name in the last
// field.
constexpr std::size_t FieldsOfObject = 31;
enum ObjectField { Northing = 3, Easting = 4, Depth = 5, Name = 30 };

double Number(std::string_view text) { return Utils::TextToFloatDef(text, App::NullValue); }

/// None when one of them is no number or is negative. Empty fields are passed over.
std::vector<double> Numbers(std::string_view text, char delimiter) {
    std::vector<double> numbers;
    for (const std::string &field : Utils::SplitString(text, delimiter, true)) {
        if (!field.empty() && (!Utils::ParseDouble(field, numbers.emplace_back()) || numbers.back() < 0)) {
            return {};
        }
    }
    return numbers;
}

bool ParseDate(std::string_view text, UkooaRecordTime &time) {
    // "05-11-2026" gives month 5, day 11 and day of the year 131. The final test needs dayOfYear
    // to be 0 on entry, which ParseDateTime sees to.
    const std::vector<double> numbers = Numbers(text, '-');
    if (numbers.size() == 3) {
        time.year = Utils::SaturatedToInt(numbers[2]);
        time.dayOfYear =
            Utils::DayOfYear(time.year, Utils::SaturatedToInt(numbers[0]), Utils::SaturatedToInt(numbers[1]));
    }
    return time.dayOfYear != 0;
}

bool ParseTime(std::string_view text, UkooaRecordTime &time) {
    std::vector<double> numbers = Numbers(text, ':');
    if (numbers.size() == 2) {
        // Two numbers are minutes and seconds: "10:30" becomes 0, 10, 30.
        numbers.insert(numbers.begin(), 0);
    }
    if (numbers.size() != 3 || numbers[0] > 24 || numbers[1] >= 60 || numbers[2] >= 61) {
        return false;
    }
    time.hour = static_cast<int>(numbers[0]);
    time.minute = static_cast<int>(numbers[1]);
    time.second = static_cast<int>(numbers[2]);
    time.seconds = numbers[2];
    return true;
}

} // namespace

WinFrogLine::WinFrogLine(std::string_view text) {
    // With <= a trailing comma still gives a last, empty field, and an empty text gives one.
    for (std::size_t start = 0; start <= text.size();) {
        const std::size_t end = std::min(text.find(',', start), text.size());
        fields_.push_back(Utils::Trim(text.substr(start, end - start)));
        start = end + 1;
    }
    if (fields_.size() < FieldsBeforeObjects || !Utils::SameText(fields_[1], "version=2")) {
        fields_.assign(FieldsBeforeObjects, {});
    }
}

double WinFrogLine::PointNumber() const { return Number(fields_[0]); }

bool WinFrogLine::ParseDateTime(UkooaRecordTime &time) const {
    std::string parts[2];
    Utils::SplitAtFirstDelimiter(fields_[2], parts[0], parts[1], ' ', true);
    std::string_view date;
    std::string_view timeOfDay;
    for (const std::string &part : parts) {
        if (part.find('-') != part.npos) {
            date = part;
        } else if (part.find(':') != part.npos) {
            timeOfDay = part;
        }
    }
    time = {};
    const bool hasDate = ParseDate(date, time);
    // ParseTime comes first so that the time is filled in even when the date failed.
    return ParseTime(timeOfDay, time) && hasDate;
}

std::optional<WinFrogPosition> WinFrogLine::FindObject(std::string_view name) const {
    // An object cut off at the end of the line is passed over.
    for (std::size_t first = FieldsBeforeObjects; first + FieldsOfObject <= fields_.size(); first += FieldsOfObject) {
        const std::string_view *object = &fields_[first];
        if (object[Name] == name) {
            return WinFrogPosition{Number(object[Easting]), Number(object[Northing]), Number(object[Depth])};
        }
    }
    return std::nullopt;
}

} // namespace Domain
