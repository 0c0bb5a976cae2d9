/*
 * Converts between the text of one field and the typed member that the field fills. `ReadField`
 * deals with blank texts and reserved characters first, then `std::visit` picks the `Reader`
 * function for the pointer type in the field's value; `WriteField` does the same with `Writer`.
 * The kind matters where the type alone can't decide, as for dates and times or the several sorts
 * of string. Problems come back as a status, or as a warning where the field still counts as
 * valid. Both tables are indexed by enumerator value, so their rows must keep the order of the
 * enums.
 */
#include "px11/values/field_kinds.h"

#include "foundation/math/math_utils.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "px11/records/fields.h"
#include "px11/values/decimal_text.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Domain::Px11 {

namespace {

// A row that leaves out the second text gets the full reserved set, while an explicit "" allows
// every character. The two are easily confused when a row is added.
struct KindTraits {
    std::string_view name;
    std::string_view reserved = ":;&"; ///< characters that the kind doesn't allow
};

// A kind must not reserve a character that its own syntax needs: dates and times contain colons,
// lists are split at '&', and extension fields come with all of them allowed.
constexpr std::array<KindTraits, 17> Kinds = {{
    {"Integer", ""},
    {"Float", ""},
    {"Character"},
    {"Date", ";&"},
    {"Time", ";&"},
    {"Text"},
    {"Raw Text", ""},
    {"Description"},
    {"Description"},
    {"Comment", ""},
    {"Variant", ";&"},
    {"ExtensionFieldDefinition", ":"},
    {"ExtensionField", ""},
    {"Dummy Field", ""},
    {"IntegerList", ":;"},
    {"FloatList", ":;"},
    {"TextList", ":;"},
}};

constexpr std::array<std::string_view, 12> StatusTexts = {"none",
                                                          "not initialised",
                                                          "unknown record or end of file",
                                                          "record contains too few fields",
                                                          "record contains too many fields",
                                                          "mandatory field missing",
                                                          "found reserved character(';' or ':')",
                                                          "found illegal character ( < 0x20 or > 0x7E )",
                                                          "invalid data",
                                                          "invalid field",
                                                          "one or more fields invalid",
                                                          "incorrect value"};

/// "2012:05:01"
bool ParseDate(std::string_view text, App::DateTime &date) {
    int year = 0;
    int month = 0;
    int day = 0;
    // The length test has to stay first, because it makes the two index accesses and the `substr`
    // offsets valid.
    if (text.size() == 10 && text[4] == ':' && text[7] == ':' && Utils::ParseInt(text.substr(0, 4), year) &&
        Utils::ParseInt(text.substr(5, 2), month) && Utils::ParseInt(text.substr(8), day)) {
        date = App::DateTime::Encode(year, month, day);
    }
    return !date.IsNone();
}

/// "12:34:56.5", half a second after
bool ParseTime(std::string_view text, App::DateTime &time) {
    int hour = 0;
    int minute = 0;
    double second = 0;
    // With the first eight characters in place, only a point may follow, so "12:34:567" fails. The
    // seconds test is a negated range, which also turns away a NaN. On failure `time` keeps its
    // former value.
    if (text.size() < 8 || text[2] != ':' || text[5] != ':' || (text.size() > 8 && text[8] != '.') ||
        !Utils::ParseInt(text.substr(0, 2), hour) || !Utils::ParseInt(text.substr(3, 2), minute) ||
        !Utils::ParseDouble(text.substr(6), second) || hour < 0 || hour > 23 || minute < 0 || minute > 59 ||
        !(second >= 0 && second < 60)) {
        return false;
    }
    // The result has no date part, just a fraction of a day: 12:34:56.5 becomes (12 * 60 + 34) *
    // 60 + 56.5 = 45296.5 seconds.
    time = App::DateTime(Utils::SecondsToDays((hour * 60 + minute) * 60 + second));
    return true;
}

std::string FormatTime(App::DateTime time) {
    // Subtracting the floor drops the date. Rounding can reach a full day, and the remainder then
    // wraps it: 23:59:59.9996 becomes 86400000 milliseconds and is written as 00:00:00, not
    // 24:00:00.
    const auto milliseconds = std::llround((time.Days() - std::floor(time.Days())) * 86'400'000) % 86'400'000;
    const auto seconds = static_cast<int>(milliseconds / 1000);
    const std::string text = Utils::StrFormat("%02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
    // Decimals appear only when there are milliseconds, and then as three digits: half a second
    // gives ".500".
    return milliseconds % 1000 ? text + Utils::StrFormat(".%03d", static_cast<int>(milliseconds % 1000)) : text;
}

/// Only what would shift fields or lists: times have colons, and the other bytes stay as the file had them.
std::string EscapeSeparators(std::string_view text) {
    std::string escaped;
    for (const char &c : text) {
        const std::string_view character(&c, 1);
        escaped += c == ',' || c == ';' || c == '&' ? Utils::EncodeUnicodeEscapes(character) : std::string(character);
    }
    return escaped;
}

/// Whether a text with a reserved character is reported, but still tells what was meant.
bool KeepsReservedCharacters(FieldKind kind) {
    using enum FieldKind;
    return kind == Text || kind == Description || kind == TextList || kind == Variant || kind == REFDefinition;
}

bool IsExpectedDescription(std::string_view expected, std::string_view found) {
    const auto isOneOf = [&](auto... wordings) { return (Utils::SameText(found, wordings) || ...); };
    // The first 22 characters are "Coordinate System Axis", so whatever stands for the "n" is
    // ignored and "Coordinate System Axis 2" matches.
    if (expected == "Coordinate System Axis n") {
        return Utils::SameText(found.substr(0, 22), expected.substr(0, 22));
    }
    if (expected == "Projection or Conversion") {
        return isOneOf("Map Projection", "Projection", "Conversion");
    }
    if (expected == "Projection Method or Conversion Method") {
        return isOneOf("Projection Method", "Conversion Method");
    }
    return Utils::SameText(found, expected);
}

// Empty items are skipped, so "1&&3" gives 1 and 3. One unreadable item discards the whole list,
// so that a caller doesn't get a part of it: "1&x&3" leaves it empty and returns false.
template <class Number, class Parse> bool ParseList(std::string_view text, std::vector<Number> &list, Parse parse) {
    list.clear();
    for (const std::string &part : Utils::SplitString(text, '&', true)) {
        Number value{};
        if (part.empty()) {
            continue;
        }
        if (!parse(part, value)) {
            list.clear();
            return false;
        }
        list.push_back(value);
    }
    return true;
}

RecordStatus ReadText(FieldKind kind, std::string_view text, std::string &value) {
    value = Utils::DecodeUnicodeEscapes(Utils::ToUtf8(text));
    // The check looks at the bytes of the file, not at the decoded value, so an escape sequence
    // may stand for a character outside ASCII. The value is stored even when the status reports an
    // illegal character.
    const bool isPrintable = std::all_of(text.begin(), text.end(), [](char c) { return c >= 0x20 && c <= 0x7E; });
    return isPrintable || kind == FieldKind::RawText ? RecordStatus::Ok : RecordStatus::IllegalCharacter;
}

/// Reads a text that isn't blank; one function per type of member.
struct Reader {
    const Field &field;
    std::string_view text;
    std::string &warning;

    static RecordStatus Status(bool ok) { return ok ? RecordStatus::Ok : RecordStatus::InvalidData; }

    RecordStatus operator()(std::monostate) const { return RecordStatus::Ok; }
    RecordStatus operator()(std::int32_t *value) const {
        *value = Utils::TextToIntDef(text, NullInteger);
        // The null value doubles as the failure mark, so a file that really contains -2147483648
        // is reported as invalid data.
        return Status(*value != NullInteger);
    }
    RecordStatus operator()(double *value) const {
        const bool ok = Utils::TryTextToFloat(text, *value);
        *value = ok ? *value : NullReal;
        return Status(ok);
    }
    RecordStatus operator()(char *value) const {
        *value = text.size() == 1 ? text[0] : ' ';
        return Status(text.size() == 1);
    }
    RecordStatus operator()(App::DateTime *value) const {
        // Dates and times share one member type, so the kind decides here. A bad time is an error
        // of the field, whereas a bad date only sets the warning.
        if (field.kind == FieldKind::Time) {
            return Status(ParseTime(text, *value));
        }
        if (!ParseDate(text, *value)) {
            warning = "Field " + Utils::Int64ToText(field.place.number) + '"' + std::string(field.place.name) +
                      "\": invalid date: " + std::string(text);
        }
        return RecordStatus::Ok;
    }
    RecordStatus operator()(std::string *value) const {
        if (field.kind != FieldKind::FixedDescription) {
            return ReadText(field.kind, text, *value);
        }
        // Without a wording in the field, the member's present text is the expected one. It is
        // copied here because the next line overwrites the member.
        const std::string expected = field.expected.empty() ? *value : std::string(field.expected);
        *value = Utils::ToUtf8(text);
        // A different wording stays in the member as the file had it; only the warning tells of
        // the mismatch.
        if (!IsExpectedDescription(expected, *value)) {
            warning = "Field " + Utils::Int64ToText(field.place.number) + " \"Description\": expected \"" + expected +
                      "\" but found \"" + *value + '"';
        }
        return RecordStatus::Ok;
    }
    RecordStatus operator()(Variant *value) const {
        value->SetText(std::string(text));
        return RecordStatus::Ok;
    }
    RecordStatus operator()(REF *value) const {
        *value = REF(text);
        return RecordStatus::Ok;
    }
    RecordStatus operator()(std::vector<REFDefinition> *value) const {
        // Appends instead of replacing, so one vector collects a definition from each field that
        // is read into it.
        value->emplace_back(text);
        return Status(value->back().set);
    }
    RecordStatus operator()(std::vector<std::int32_t> *value) const {
        return Status(ParseList(text, *value, Utils::ParseInt));
    }
    RecordStatus operator()(std::vector<double> *value) const {
        return Status(ParseList(text, *value, Utils::TryTextToFloat));
    }
    RecordStatus operator()(std::vector<std::string> *value) const {
        *value = Utils::SplitString(Utils::ToUtf8(text), '&', true);
        return RecordStatus::Ok;
    }
};

// Gives the text for each type of member. Null numbers, a blank character and a date that is none
// become an empty text, which `ReadField` treats as a blank field.
struct Writer {
    const Field &field;

    std::string operator()(std::monostate) const { return {}; }
    std::string operator()(const std::int32_t *value) const { return IntegerText(*value); }
    std::string operator()(const double *value) const { return RealText(*value); }
    std::string operator()(const char *value) const { return std::string(*value == ' ' ? 0 : 1, *value); }
    std::string operator()(const App::DateTime *value) const {
        if (field.kind == FieldKind::Time) {
            // The first 8 characters are hh:mm:ss, so whole seconds are cut and not rounded:
            // 12:34:56.900 becomes 12:34:56.
            return FormatTime(*value).substr(0, field.options & WholeSeconds ? 8 : std::string::npos);
        }
        const App::DateTimeFields date = value->Decode();
        return value->IsNone() ? std::string() : Utils::StrFormat("%04d:%02d:%02d", date.year, date.month, date.day);
    }
    std::string operator()(const std::string *value) const {
        // A comment runs to the end of the line, so its commas can't shift any field and it goes
        // out without escapes.
        if (field.kind == FieldKind::Comment) {
            return *value;
        }
        if (field.kind == FieldKind::FixedDescription) {
            return Utils::PadTextTo50(
                Utils::EncodeUnicodeEscapes(field.expected.empty() ? std::string_view(*value) : field.expected));
        }
        const std::string text = Utils::EncodeUnicodeEscapes(*value);
        // Padding comes after escaping, because escapes lengthen the text and the width has to
        // count what is written.
        return field.kind == FieldKind::Description ? Utils::PadTextTo50(text) : text;
    }
    std::string operator()(const Variant *value) const {
        // A real with a value is formatted anew when all digits are wanted. Anything else keeps
        // its own text, with the separators escaped.
        const bool isReal = value->GetDataType() == VariantDataType::FloatingPoint && value->HasValue();
        return isReal && (field.options & AllDigits) ? RealText(value->GetValue()) : EscapeSeparators(value->GetText());
    }
    std::string operator()(const REF *value) const { return value->ToText(); }
    std::string operator()(const std::vector<REFDefinition> *value) const {
        std::vector<std::string> texts;
        std::ranges::transform(*value, std::back_inserter(texts), &REFDefinition::ToText);
        return Utils::JoinStrings(texts, ",");
    }
    std::string operator()(const std::vector<std::int32_t> *value) const { return ListText(*value); }
    std::string operator()(const std::vector<double> *value) const { return ListText(*value); }
    template <class Number> std::string ListText(const std::vector<Number> &numbers) const {
        std::vector<std::string> texts;
        for (const Number &number : numbers) {
            texts.push_back((*this)(&number));
        }
        // Null numbers gave empty texts; without this they would leave gaps such as "1&&3".
        std::erase(texts, "");
        return Utils::JoinStrings(texts, "&");
    }
    std::string operator()(const std::vector<std::string> *value) const { return Utils::JoinStrings(*value, "&"); }

    static std::string IntegerText(std::int32_t value) {
        return value == NullInteger ? std::string() : Utils::Int64ToText(value);
    }
    std::string RealText(double value) const {
        // Exact comparison works because the null value is a whole number that a double holds
        // without rounding.
        if (value == NullReal) {
            return {};
        }
        // `AllDigits` wins over `TwoDecimals`. Two decimals are an upper limit, not a fixed width:
        // 12.504 rounds to "12.50" and is written as "12.5".
        return field.options & AllDigits ? FormatAllDigits(value)
                                         : FormatDecimals(value, 1, field.options & TwoDecimals ? 2 : 6);
    }
};

} // namespace

std::string_view FieldKindName(FieldKind kind) {
    // The unsigned cast turns a negative value into a huge index, so one comparison catches values
    // on both sides of the table.
    const auto index = static_cast<std::size_t>(kind);
    return index < Kinds.size() ? Kinds[index].name : std::string_view();
}

std::string_view RecordStatusText(RecordStatus status) {
    const auto index = static_cast<std::size_t>(status);
    return index < StatusTexts.size() ? StatusTexts[index] : std::string_view();
}

std::string FieldPlace::Label() const {
    return "Field " + Utils::Int64ToText(number) + " \"" + std::string(name) + "\" ";
}

RecordStatus ReadField(const Field &field, std::string_view text, std::string &warning) {
    if (text.empty()) {
        if (auto *const *definitions = std::get_if<std::vector<REFDefinition> *>(&field.value)) {
            (*definitions)->emplace_back(); // keeps its place in the list
        }
        return RecordStatus::Ok;
    }
    // The kind is used as an index without a check, so it must be one of the enumerators.
    if (text.find_first_of(Kinds[static_cast<std::size_t>(field.kind)].reserved) != std::string_view::npos) {
        if (KeepsReservedCharacters(field.kind)) {
            // The member is filled, but the reader's own status is dropped in favour of the
            // reserved character. For the other kinds the member stays as it was.
            std::visit(Reader{field, text, warning}, field.value);
        }
        return RecordStatus::ReservedCharacter;
    }
    return std::visit(Reader{field, text, warning}, field.value);
}

std::string WriteField(const Field &field) { return std::visit(Writer{field}, field.value); }

} // namespace Domain::Px11
