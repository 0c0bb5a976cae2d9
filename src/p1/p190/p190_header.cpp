/*
 * Picks node descriptions, nominal offsets and the survey year out of the stored header records,
 * and tells header lines from data lines. The parsers are independent of each other and keep no
 * state: each collects its records by their key with FindHeaderTexts, pads them with FullLine
 * where it reads fixed columns, and returns what it found in the order of the header.
 */
#include "p1/p190/p190_header.h"

#include "foundation/text/date_time.h"
#include "foundation/text/string_utils.h"
#include "p1/p190/p190_lines.h"

#include <algorithm>
#include <cctype>

namespace Domain {

namespace {

P190NodeDetails::Kind NodeKindOfHeaderLine(std::string_view line) {
    const char digit = line.size() < 5 ? ' ' : line[4];
    // The fifth character numbers the record: "H0102" is a vessel (1), "H0105" another object (4).
    return digit >= '2' && digit <= '5' ? static_cast<P190NodeDetails::Kind>(digit - '1') : P190NodeDetails::Kind::None;
}

/// -1 for a blank, 0 for a character that is no identifier.
int IdOfCharacter(char character) { return character == ' ' ? -1 : Utils::CharToDigit(character); }

/// "STREAMER 3" and "STR B" end in 3 and 11.
int NumberOfNodeName(std::string_view name) {
    // Without a blank, rfind gives npos, which wraps to 0 when 1 is added, so the whole name is
    // the word.
    const std::string_view word = name.substr(name.rfind(' ') + 1);
    int number = 0;
    if (Utils::ParseInt(word, number)) {
        return std::max(number, 0);
    }
    return word.size() == 1 && std::isalpha(static_cast<unsigned char>(word[0])) ? Utils::CharToDigit(word[0]) : 0;
}

} // namespace

bool IsP190HeaderLine(std::string_view line) {
    // An "O" line counts as a comment only if nothing in it looks like a position record.
    return line.starts_with('H') || (line.starts_with('O') && !HasHemisphere(line) && !HasShotPointAndEasting(line));
}

std::vector<std::string_view> FindHeaderTexts(std::string_view key, const std::vector<P1HeaderRecord> &header) {
    std::vector<std::string_view> texts;
    for (const P1HeaderRecord &record : header) {
        if (record.text.starts_with(key)) {
            // The views point into the header's texts and must not outlive them.
            texts.push_back(record.text);
        }
    }
    return texts;
}

std::vector<P190NodeDetails> ParseNodeDescriptions(const std::vector<P1HeaderRecord> &header, bool allowShortLines) {
    std::vector<P190NodeDetails> details;
    for (const std::string_view text : FindHeaderTexts("H010", header)) {
        const auto kind = NodeKindOfHeaderLine(text);
        if (kind == P190NodeDetails::Kind::None || (text.size() < 80 && !allowShortLines)) {
            continue;
        }
        const std::string line = FullLine(text);
        const std::string_view extra = ColumnText(line, 75, 2);
        const bool isNumber = extra.find_first_not_of("0123456789") == std::string_view::npos;
        // Two digits in columns 75 and 76 are one number; otherwise the second character counts,
        // so "12" gives 12, " 5" gives 5 and a blank gives -1.
        details.push_back({std::string(Utils::Trim(ColumnText(line, 33, 24))), kind, ColumnInt(line, 57, 4),
                           ColumnInt(line, 61, 4), IdOfCharacter(line[67]), IdOfCharacter(line[71]),
                           isNumber ? ColumnInt(line, 75, 2) : IdOfCharacter(extra[1])});
    }
    return details;
}

std::vector<P190NodeOffset> ParseNodeOffsets(const std::vector<P1HeaderRecord> &header) {
    std::vector<P190NodeOffset> offsets;
    for (const std::string_view text : FindHeaderTexts("H09", header)) {
        const std::string line = FullLine(text);
        P190NodeOffset offset;
        offset.name = Utils::Trim(ColumnText(line, 6, 27));
        offset.number = NumberOfNodeName(offset.name);
        offset.nodeId = Utils::LeadingInt(ColumnText(line, 33, 4));
        const int kind = Utils::LeadingInt(ColumnText(line, 37, 4));
        offset.kind = kind == 1 || kind == 2 ? kind : 0;
        offset.offset1 = Utils::TextToFloatDef(ColumnText(line, 41, 8), 0);
        offset.offset2 = Utils::TextToFloatDef(ColumnText(line, 49, 8), 0);
        offsets.push_back(std::move(offset));
    }
    return offsets;
}

int FindSurveyYear(const std::vector<P1HeaderRecord> &header) {
    const int thisYear = App::DateTime::Now().Decode().year;
    int surveyYear = 0;
    for (const std::string_view line : FindHeaderTexts("H0200", header)) {
        // Slides a window of four columns along the line until it runs over the end. From
        // "15061998" it gets 1506, 5061, 0619 and 6199, which are out of range, and then 1998.
        for (int column = 33; !ColumnText(line, column, 4).empty(); ++column) {
            const int year = ColumnInt(line, column, 4);
            if (year > 1980 && year <= thisYear) {
                // The first year in a record counts, but a later record with a year replaces it.
                surveyYear = year;
                break;
            }
        }
    }
    return surveyYear;
}

} // namespace Domain
