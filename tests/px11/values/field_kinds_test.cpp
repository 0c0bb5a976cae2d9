/*
 * Reads texts into members of various types through a Field and writes them back, comparing
 * status, written text and warning. ReadAndWrite does this for a member the caller keeps, and
 * ReadAs wraps it with a throwaway member so that a table can hold one function per kind. Invalid
 * data shows in the status, whereas a wrong date or an unexpected description shows in the warning
 * and leaves the status alone.
 */
#include "px11/values/field_kinds.h"

#include <gtest/gtest.h>

using namespace Domain::Px11;

namespace {

struct Result {
    RecordStatus status;
    std::string written;
    std::string warning;
};

// Reads a text as field 6, "Name", and writes it again.
template <class Member>
Result ReadAndWrite(FieldKind kind, std::string_view text, Member &member, std::string_view expected = {}) {
    // The field keeps a pointer to the caller's member, so that member must outlive both the
    // reading and the writing.
    const Field field{kind, {6, "Name"}, &member, 0, expected};
    Result result;
    result.status = ReadField(field, text, result.warning);
    // Writing starts from the member, not from the input, so a difference between the two texts
    // shows what reading normalised, such as 2 becoming 2.0.
    result.written = WriteField(field);
    return result;
}

// The same with a blank member that nobody looks at.
template <FieldKind Kind, class Member> Result ReadAs(std::string_view text) {
    Member member{};
    // Numbers start as NullInteger so that an empty or failed read is written as an empty text; a
    // plain zero would look like a value. The type char is arithmetic too, so it has to be
    // excluded by name.
    if constexpr (std::is_arithmetic_v<Member> && !std::is_same_v<Member, char>) {
        member = NullInteger;
    }
    return ReadAndWrite(Kind, text, member);
}

} // namespace

TEST(FieldKinds, ReadWhatTheyWrite) {
    using enum RecordStatus;
    constexpr auto integer = ReadAs<FieldKind::Integer, std::int32_t>;
    constexpr auto real = ReadAs<FieldKind::Float, double>;
    constexpr auto character = ReadAs<FieldKind::Character, char>;
    constexpr auto time = ReadAs<FieldKind::Time, App::DateTime>;
    constexpr auto text = ReadAs<FieldKind::Text, std::string>;
    constexpr auto comment = ReadAs<FieldKind::Comment, std::string>;
    constexpr auto variant = ReadAs<FieldKind::Variant, Variant>;
    constexpr auto values = ReadAs<FieldKind::REF, REF>;
    constexpr auto integers = ReadAs<FieldKind::IntegerList, std::vector<std::int32_t>>;
    constexpr auto reals = ReadAs<FieldKind::FloatList, std::vector<double>>;
    constexpr auto texts = ReadAs<FieldKind::TextList, std::vector<std::string>>;
    constexpr auto definition = ReadAs<FieldKind::REFDefinition, std::vector<REFDefinition>>;
    // Blanks around list entries are dropped. Integer lists skip an empty entry, so "1& 2&&3"
    // becomes "1&2&3", but text lists and REF values keep a trailing one. A bare separator in a
    // text gives ReservedCharacter and is written as an escape, while an existing escape comes
    // back unchanged with Ok. Comments may contain separators freely. A failed time is written as
    // 00:00:00, not as an empty text.
    const struct {
        Result (*read)(std::string_view);
        const char *text;
        RecordStatus status;
        const char *written;
    } cases[] = {
        {integer, "12", Ok, "12"},
        {integer, "", Ok, ""},
        {integer, "1.5", InvalidData, ""},
        {integer, "12:00", InvalidData, ""},
        {real, "1.5", Ok, "1.5"},
        {real, "2", Ok, "2.0"},
        {real, "1,5", InvalidData, ""},
        {character, "A", Ok, "A"},
        {character, "AB", InvalidData, ""},
        {time, "12:34:56", Ok, "12:34:56"},
        {time, "12:34:56.5", Ok, "12:34:56.500"},
        {time, "12:34:56.0051", Ok, "12:34:56.005"},
        {time, "12:34", InvalidData, "00:00:00"},
        {time, "12:34:56x", InvalidData, "00:00:00"},
        {time, "ab:cd:ef", InvalidData, "00:00:00"},
        {text, "a;b", ReservedCharacter, "a\\u003Bb"},
        {text, "a\\u0026b", Ok, "a\\u0026b"},
        {text, "a\tb", IllegalCharacter, "a\tb"},
        {comment, "a;b: c, d & e", Ok, "a;b: c, d & e"},
        {variant, "10:20:30", Ok, "10:20:30"},
        {variant, "1&2", ReservedCharacter, "1\\u00262"},
        {values, "1;2; 3;", Ok, "1;2;3;"},
        {integers, "1& 2&&3", Ok, "1&2&3"},
        {integers, "1&x&3", InvalidData, ""},
        {reals, "1.5 & 2", Ok, "1.5&2.0"},
        {texts, "a& b &", Ok, "a&b&"},
        {definition, "1; 2&3 ;Depth;7", Ok, "1;2&3;Depth;7"},
        {definition, "1;2;3", InvalidData, ""},
    };
    for (const auto &[read, field, status, written] : cases) {
        SCOPED_TRACE(field);
        const Result result = read(field);
        EXPECT_EQ(result.status, status);
        EXPECT_EQ(result.written, written);
        EXPECT_EQ(result.warning, "");
    }
}

TEST(FieldKinds, WarnOfWrongDates) {
    App::DateTime date;
    EXPECT_EQ(ReadAndWrite(FieldKind::Date, "2012:05:01", date).written, "2012:05:01");
    // One text has the wrong separators, the other names 30 February. Both leave the date unset,
    // yet the status stays Ok.
    for (const char *text : {"2012-05-01", "2012:02:30"}) {
        App::DateTime wrong;
        const Result result = ReadAndWrite(FieldKind::Date, text, wrong);
        EXPECT_EQ(result.status, RecordStatus::Ok);
        EXPECT_EQ(result.warning, "Field 6\"Name\": invalid date: " + std::string(text));
        EXPECT_TRUE(wrong.IsNone());
    }
}

TEST(FieldKinds, CompareTheWordingOfDescriptions) {
    // Case is ignored, and the closing n stands for a number that must be present. Where the
    // wording offers two alternatives, one of them is accepted, but the combined wording itself
    // draws a warning.
    const struct {
        const char *expected;
        const char *found;
        bool ok;
    } cases[] = {
        {"Client", "CLIENT", true},
        {"Client", "Customer", false},
        {"Coordinate System Axis n", "Coordinate System Axis 2", true},
        {"Coordinate System Axis n", "Coordinate System", false},
        {"Projection or Conversion", "Map Projection", true},
        {"Projection or Conversion", "Projection or Conversion", false},
        {"Projection Method or Conversion Method", "Conversion Method", true},
    };
    for (const auto &[expected, found, ok] : cases) {
        // No expected text is passed, so the wording to compare with comes from the member, which
        // must be preset before the read.
        std::string description = expected; // the preset of the entity
        const Result result = ReadAndWrite(FieldKind::FixedDescription, found, description);
        // The found wording replaces the preset even when it draws a warning.
        EXPECT_EQ(description, found);
        EXPECT_EQ(result.warning, ok ? std::string()
                                     : "Field 6 \"Description\": expected \"" + std::string(expected) +
                                           "\" but found \"" + found + '"');
    }
}
