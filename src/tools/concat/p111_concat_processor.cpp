/*
 * Decides whether the headers of P1/11 files go together and merges them into one. CompareHeaders
 * tests one candidate against the reference line by line, leaving out the kinds that vary from
 * file to file. JoinHeaders then takes the first file's header and puts the names and the extent
 * of all files into those same kinds of lines.
 */
#include "tools/concat/p111_concat_processor.h"

#include "foundation/text/string_utils.h"
#include "p1/edit/p111_line.h"

#include <algorithm>
#include <optional>
#include <unordered_set>

namespace Domain::P111ConcatProcessor {

namespace {

constexpr int OriginalFile = 2;
constexpr int OtherPerFileAttribute = 8;
constexpr int WestField = 6; // then east, south, north

bool IsExtent(std::string_view line) { return line.starts_with("HC,0,3,0,"); }

/// 0 for a line that is no file contents attribute.
int AttributeNumber(std::string_view line) {
    return line.starts_with("H1,0,2,0,") ? Utils::LeadingInt(Utils::GetDelimitedField(line, 5, ',')) : 0;
}

bool IsVariableRecord(std::string_view line) {
    const int attribute = AttributeNumber(line);
    return line.starts_with("IOGP,") || line.starts_with("OGP,") || IsExtent(line) || line.starts_with("HC,1,9,0,") ||
           attribute == OriginalFile || attribute == OtherPerFileAttribute;
}

/// Each value keeps the digits that its file gives it.
std::string WidenExtent(const std::string &first, const std::vector<std::string> &extents) {
    std::vector<std::string> fields = Utils::SplitString(first, ',');
    fields.resize(std::max<std::size_t>(fields.size(), WestField + 3));
    P111Line line;
    // West and south grow downwards, so their values are compared with the sign turned: of 2.10
    // and 1.95 west, -1.95 is the larger and "1.95" is kept. A field that can't be read is passed
    // over, and if none can, the first file's text stays.
    for (int side = 0; side < 4; ++side) {
        const double outwards = side % 2 == 0 ? -1 : 1;
        std::optional<double> outermost;
        for (const std::string &extent : extents) {
            line.Assign(extent);
            const std::string_view text = line.Field(WestField + side);
            if (double value = 0; ReadFieldNumber(text, value) && (!outermost || value * outwards > *outermost)) {
                outermost = value * outwards;
                fields[static_cast<std::size_t>(WestField - 1 + side)] = text;
            }
        }
    }
    return Utils::JoinStrings(fields, ",");
}

} // namespace

// Neither the order of the lines nor lines missing from the candidate matter. A reference without
// records makes any line of the candidate a difference. The result points into the candidate and
// lives as long as its records do.
const P1HeaderRecord *CompareHeaders(const ConcatFileInfo &reference, const ConcatFileInfo &candidate) {
    std::unordered_set<std::string_view> lines;
    for (const P1HeaderRecord &record : reference.headerRecords) {
        lines.insert(record.text);
    }
    const auto other = std::ranges::find_if_not(candidate.headerRecords, [&](const P1HeaderRecord &record) {
        return !lines.empty() && (lines.contains(record.text) || IsVariableRecord(record.text));
    });
    return other == candidate.headerRecords.end() ? nullptr : &*other;
}

// Needs at least one file.
std::vector<P1HeaderRecord> JoinHeaders(const std::vector<ConcatFileInfo> &files) {
    std::vector<std::string> extents;
    std::vector<std::string> names;
    for (const ConcatFileInfo &file : files) {
        for (const P1HeaderRecord &record : file.headerRecords) {
            if (IsExtent(record.text)) {
                extents.push_back(record.text);
            } else if (AttributeNumber(record.text) == OriginalFile) {
                names.push_back(Utils::GetDelimitedField(record.text, 6, ','));
            }
        }
    }
    std::vector<P1HeaderRecord> header;
    for (const P1HeaderRecord &record : files.front().headerRecords) {
        if (AttributeNumber(record.text) == OriginalFile) {
            // All names go where the first such line stands. The list is then emptied, so further
            // lines of that kind add nothing: a and b from the first file and c from the second
            // give three lines together.
            for (const std::string &name : names) {
                header.emplace_back(record).text = Utils::SetDelimitedField(record.text, 6, name, ',');
            }
            names.clear();
        } else {
            header.emplace_back(record).text = IsExtent(record.text) ? WidenExtent(record.text, extents) : record.text;
        }
    }
    return header;
}

} // namespace Domain::P111ConcatProcessor
