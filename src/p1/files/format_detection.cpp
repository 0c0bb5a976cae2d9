/*
 * Finds a survey file's format from its text, line by line, until one line settles it. Each line
 * is tried as an identification record, then as a header, and last as a data record in fixed
 * columns, which is the weakest evidence. An empty verdict sends the loop to the next line,
 * whereas `None` is an answer and ends the search. The source is left behind the line that told.
 */
#include "p1/files/format_detection.h"

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace Domain {

namespace {

constexpr std::int64_t SearchLimit = 64 * 1024 * 1024;

/// Nothing: the next line may tell.
using Verdict = std::optional<DataFormat>;

/// Columns count from 1. A blank behind the end of the line.
char Column(std::string_view line, std::size_t column) {
    // The column must be 1 or more: 0 would pass the size test and index in front of the line.
    const char character = column <= line.size() ? line[column - 1] : ' ';
    return character >= 'a' && character <= 'z' ? static_cast<char>(character - 'a' + 'A') : character;
}

bool HasLetter(std::string_view line, std::size_t column) {
    const char character = Column(line, column);
    return character >= 'A' && character <= 'Z';
}

bool IsOneOf(char character, std::string_view characters) { return characters.find(character) != characters.npos; }

Verdict JudgePx11Identification(std::string_view line) {
    if (!Utils::BeginsWithText(line, "IOGP") && !Utils::BeginsWithText(line, "OGP")) {
        return {};
    }
    const std::vector<std::string> fields = Utils::SplitCommaList(line, true);
    if (!Utils::SameText(fields[0], "IOGP") && !Utils::SameText(fields[0], "OGP")) {
        return {}; // an "O" record of line GP1001, say
    }
    // `None` is a verdict too: "OGP,x,2" stops the search here, and so does a line with fewer than
    // three fields.
    return fields.size() >= 3 && fields[2] == "1" ? DataFormat::P111 : DataFormat::None; // 2 is P2/11, 6 is P6/11
}

Verdict JudgeHeader(std::string_view line) {
    // Both full codes come before the test for H00, which would claim H0000 and turn H0100 away.
    if (Utils::BeginsWithText(line, "H0000")) {
        return DataFormat::P294;
    }
    if (Utils::BeginsWithText(line, "H0100")) {
        return DataFormat::P190;
    }
    if (!Utils::BeginsWithText(line, "H00")) {
        return {};
    }
    if (Utils::ContainsText(line, "2.1")) {
        return DataFormat::SPS21;
    }
    if (Utils::ContainsText(line, "SPS001", true) || Utils::ContainsText(line, "1.0")) {
        return DataFormat::SPS10;
    }
    return {};
}

/// Latitude and longitude end with their hemispheres.
bool IsP190Position(std::string_view line) {
    return line.size() >= 47 && IsOneOf(Column(line, 1), "VSZCAETGOQ") &&
           (IsOneOf(Column(line, 35), "ENWS") || IsOneOf(Column(line, 46), "ENWS"));
}

Verdict JudgeSPSRecord(std::string_view line) {
    if (line.size() != 80 || Column(line, 80) == ' ') {
        return {};
    }
    const char kind = Column(line, 1);
    if (kind == 'X') {
        const bool hasDecimals = Column(line, 25) == '.' && Column(line, 67) == '.' && Column(line, 77) == '.';
        return hasDecimals ? DataFormat::SPS21 : DataFormat::SPS10;
    }
    if (kind != 'S' && kind != 'R') {
        return {};
    }
    // The point code stands in another column of each version.
    if (HasLetter(line, 25)) {
        return DataFormat::SPS21;
    }
    return HasLetter(line, 27) ? Verdict(DataFormat::SPS10) : Verdict();
}

/// Long binary files have lines that look like records by chance.
bool IsBinary(std::string_view line) {
    // Bytes above 127 pass whether `char` is signed or not, so accented text is not taken for
    // binary.
    return std::any_of(line.begin(), line.end(),
                       [](char character) { return character >= 0 && character < ' ' && character != '\t'; });
}

Verdict Judge(std::string_view line) {
    if (const Verdict format = JudgePx11Identification(line)) {
        return format;
    }
    if (const Verdict format = JudgeHeader(line)) {
        return format;
    }
    // Only verdicts from columns are checked for control characters. P1/90 goes first, since S is
    // a record letter in both formats.
    const Verdict format = IsP190Position(line) ? DataFormat::P190 : JudgeSPSRecord(line);
    return format && !IsBinary(line) ? format : Verdict();
}

} // namespace

std::optional<DataFormat> DetectFormat(App::IStreamSource &source) {
    // The limit is tested before a line, so one that begins below 64 MB is still read whole.
    for (std::string_view line; source.Position() < SearchLimit && source.ReadLineView(line);) {
        if (const Verdict format = Judge(line)) {
            return format;
        }
    }
    return {};
}

} // namespace Domain
