/*
 * Turns the enumerators of formats, node kinds and depth sources into names or letters, finds a
 * node kind from its letter, and holds small helpers that compare nodes and read or write numbers.
 * The name and letter lookups go through constant tables whose positions are the enumerator
 * values, with `Entry` as the place that checks the range. Nothing here keeps state between calls.
 */
#include "p1/p1_types.h"

#include "foundation/text/date_time.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Domain {

namespace {

struct NodeTypeText {
    std::string_view name;
    char letter;
};

// The position of a row is the value of its `NodeType`, so a new enumerator needs its row at the
// same place. A row lacking at the end would still compile and leave an empty name with a zero
// letter.
constexpr std::array<NodeTypeText, 17> NodeTypes = {{
    {"Unknown", ' '},
    {"Vessel", 'V'},
    {"Antenna", 'A'},
    {"Echo", 'E'},
    {"Source", 'Z'},
    {"Firing Source", 'S'},
    {"CMP", 'C'},
    {"Streamer", 'M'},
    {"Rx", 'R'},
    {"Float", 'F'},
    {"Tailbuoy", 'T'},
    {"Gun String", 'X'},
    {"Gun", 'G'},
    {"Other", 'O'},
    {"NFH", 'N'},
    {"", 'Q'},
    {"UserDefined", 'U'},
}};

// In the order of `DataFormat` from `P190` on; `None` has no entry.
constexpr std::array<std::string_view, 9> FormatNames = {"P1/90", "SPS 1", "SPS 2.1", "P2/94", "P1/11",
                                                         "P2/11", "P6/11", "P6/98",   "P7/17"};

/// The table's entry for an enumerator, null for a value that is none.
template <class Table> auto Entry(const Table &table, auto enumerator) -> decltype(table.data()) {
    // A negative enumerator wraps to a huge index, so `DataFormat::None` (-1) fails the range
    // check like a value past the end.
    const auto index = static_cast<std::size_t>(enumerator);
    return index < table.size() ? &table[index] : nullptr;
}

} // namespace

bool AlmostEqual(double a, double b) { return std::abs(a - b) < 0.0001; }

bool IsNoValue(double value) { return AlmostEqual(value, NoValue); }

std::string FileFormatName(DataFormat format, bool emptyForUnknown, bool longSPSNames) {
    if (longSPSNames && IsSPSFormat(format)) {
        return format == DataFormat::SPS10 ? "SPS version 1.0" : "SPS version 2.1";
    }
    const auto *name = Entry(FormatNames, format);
    return std::string(name ? *name : emptyForUnknown ? "" : "Unknown Format");
}

bool IsSPSFormat(DataFormat format) { return format == DataFormat::SPS10 || format == DataFormat::SPS21; }

std::string_view NodeTypeName(NodeType type) {
    const auto *entry = Entry(NodeTypes, type);
    return entry ? entry->name : std::string_view();
}

char NodeTypeLetter(NodeType type) {
    const auto *entry = Entry(NodeTypes, type);
    return entry ? entry->letter : ' ';
}

NodeType NodeTypeFromLetter(char letter) {
    for (std::size_t i = 0; i < NodeTypes.size(); ++i) {
        const auto type = static_cast<NodeType>(i);
        if (NodeTypes[i].letter == letter && type != NodeType::GunString && type != NodeType::TypeQ) {
            return type;
        }
    }
    return NodeType::Unknown;
}

std::string_view DepthSourceName(DepthSource source) {
    static constexpr std::array<std::string_view, 4> Names = {"Default", "Coord 3", "Ext Water Depth",
                                                              "Ext Point Depth"};
    const auto *name = Entry(Names, source);
    return name ? *name : std::string_view();
}

// Receivers fall under the default too: they are told by `nodeNumber`, not by `receiverNumber`.
int NodeIdNumber(NodeType type, const P1NodeNumbers &numbers) {
    switch (type) {
    case NodeType::Vessel:
        return numbers.vesselNumber;
    case NodeType::Source:
    case NodeType::FiringSource:
        return numbers.sourceNumber;
    default:
        return numbers.nodeNumber;
    }
}

bool NodeAttributesEqual(const P1NodeAttributes &a, const P1NodeAttributes &b) {
    // The cast to the base selects its defaulted comparison, which knows nothing of the names.
    return static_cast<const P1NodeNumbers &>(a) == static_cast<const P1NodeNumbers &>(b);
}

std::string ShotTimeText(const ShotTime &time) {
    int hours = 0;
    int minutes = 0;
    double seconds = 0;
    Utils::SecondsToHMS(time.seconds, hours, minutes, seconds);
    // The width of 9 includes the point and six decimals, so 5.25 seconds become "05.250000".
    return Utils::StrFormat("%02d:%02d:%09.6f", hours, minutes, seconds);
}

// "S03 R00012" gives 3, or 300012 with `allDigits`, where "0300012" is parsed as one number.
int NumberInText(std::string_view text, bool allDigits) {
    constexpr std::string_view Digits = "0123456789";
    int number = 0;
    if (allDigits) {
        Utils::ParseInt(Utils::KeepDigits(text), number);
        return number;
    }
    // Without a digit the search returns `npos`; the minimum turns that into the whole length,
    // which leaves an empty text.
    text.remove_prefix(std::min(text.find_first_of(Digits), text.size()));
    Utils::ParseInt(text.substr(0, text.find_first_not_of(Digits)), number);
    return number;
}

std::string NumberWithZeros(int number, int digits) {
    // The width counts the sign, hence one more for negative numbers: -1 with two digits gets
    // width 3 and becomes "-01".
    return Utils::StrFormat("%0*d", number < 0 ? digits + 1 : digits, number);
}

} // namespace Domain
