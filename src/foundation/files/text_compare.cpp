/*
 * Splits both texts into lines and walks through them side by side. Where the lines differ, it
 * searches each text for the other's current line, lists lines of one side, and goes on from
 * there. The lines are views into the caller's texts, which must outlive the comparison.
 */
#include "foundation/files/text_compare.h"

#include "foundation/files/file_utils.h"

#include <algorithm>
#include <vector>

namespace Utils {

namespace {

using Lines = std::vector<std::string_view>;

/// Lines end with CR, LF or CR LF.
Lines SplitLines(std::string_view text) {
    Lines lines;
    while (!text.empty()) {
        const std::size_t length = std::min(text.find_first_of("\r\n"), text.size());
        lines.push_back(text.substr(0, length));
        text.remove_prefix(length);
        // Takes off the line end: two characters for CR LF, one for a single CR or LF, none where
        // the text stops without one. A line end at the very end therefore adds no empty line.
        text.remove_prefix(text.substr(0, 2) == "\r\n" ? 2 : std::min<std::size_t>(text.size(), 1));
    }
    return lines;
}

/// How many lines further on the other text has this line with the same line after it; 0 when that isn't found.
std::size_t FindResyncDistance(const Lines &own, std::size_t ownLine, const Lines &other, std::size_t otherLine) {
    constexpr std::size_t Furthest = 2001;
    for (std::size_t distance = 1; distance <= Furthest && otherLine + distance < other.size(); ++distance) {
        const std::size_t found = otherLine + distance;
        // One equal line may be chance, such as a blank one, so the next must agree too. That is
        // waived where either text has no next line, and at the furthest distance.
        if (other[found] == own[ownLine] && (distance == Furthest || ownLine + 1 == own.size() ||
                                             found + 1 == other.size() || own[ownLine + 1] == other[found + 1])) {
            return distance;
        }
    }
    return 0;
}

} // namespace

std::string CompareTexts(std::string_view firstText, std::string_view secondText) {
    const Lines first = SplitLines(firstText);
    const Lines second = SplitLines(secondText);
    std::size_t f = 0;
    std::size_t s = 0;
    std::string listing;
    const auto listLines = [&listing](const char *mark, const Lines &lines, std::size_t &next, std::size_t count) {
        for (; count > 0 && next < lines.size(); --count, ++next) {
            listing.append(mark).append(lines[next]).append("\n");
        }
    };

    enum class Block { None, First, Second } block = Block::None;
    while (f < first.size() && s < second.size()) {
        if (first[f] == second[s]) {
            block = Block::None;
            ++f;
            ++s;
            continue;
        }
        const std::size_t firstCount = FindResyncDistance(first, f, second, s);
        const std::size_t secondCount = FindResyncDistance(second, s, first, f);
        // A distance of 0 means not found. For A B against X A B, A is found 1 line on and X not
        // at all, so "> X" is listed and A meets A. At least one line is listed each time, or the
        // loop would never end.
        const std::size_t count = std::max<std::size_t>(std::min(firstCount, secondCount), 1);
        const Block next = firstCount <= secondCount ? Block::First : Block::Second;
        if (block != next) {
            listing += '\n';
            block = next;
        }
        if (next == Block::First) {
            listLines("< ", first, f, count);
        } else {
            listLines("> ", second, s, count);
        }
    }
    // At most one text has lines left; `listLines` stops at its end.
    listLines("< ", first, f, first.size());
    listLines("> ", second, s, second.size());
    return listing.empty() ? "No differences.\n" : listing;
}

bool CompareTextFiles(std::string_view firstPath, std::string_view secondPath, std::string &listing) {
    std::string first;
    std::string second;
    // On failure `listing` keeps its old contents.
    if (!ReadWholeFile(firstPath, first) || !ReadWholeFile(secondPath, second)) {
        return false;
    }
    listing = CompareTexts(first, second);
    return true;
}

} // namespace Utils
