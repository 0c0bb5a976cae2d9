/*
 * Tells whether another file's header agrees with the first one: the lines that define something
 * are picked from the first header and kept, and those of each other header are compared with
 * them. Differences in the remaining lines don't matter.
 */
#include "p1/shared_header.h"

#include "foundation/text/string_utils.h"

namespace Domain {

namespace {

// Compares as text: a line beginning with `H1800` lies within, while `H2600` and whatever begins
// with it lie outside.
bool IsP190Definition(std::string_view line) { return line >= "H1400" && line < "H2600"; }

bool IsSpsDefinition(std::string_view line) { return line >= "H12" && line < "H26"; }

bool IsP111Definition(std::string_view line) {
    const bool isExamplePoint = line.starts_with("HC,1,9,");
    return (line.starts_with("HC,1,") && !isExamplePoint) || line.starts_with("HC,2,3,0,") ||
           line.starts_with("H1,1,0,0,") || line.starts_with("H1,2,0,0,");
}

} // namespace

// `FindDefinitions` reads `format_`, so that must be declared before `definitions_`.
SharedHeader::SharedHeader(DataFormat format, const std::vector<P1HeaderRecord> &first)
    : format_(format), definitions_(FindDefinitions(first)) {}

std::vector<std::string> SharedHeader::FindDefinitions(const std::vector<P1HeaderRecord> &header) const {
    const auto isDefinition = format_ == DataFormat::P111 ? IsP111Definition
                              : IsSPSFormat(format_)      ? IsSpsDefinition
                                                          : IsP190Definition;
    std::vector<std::string> lines;
    for (const P1HeaderRecord &record : header) {
        if (isDefinition(record.text)) {
            // Trailing blanks would otherwise make equal lines differ.
            lines.emplace_back(Utils::TrimRight(record.text));
        }
    }
    return lines;
}

std::string SharedHeader::Compare(const std::vector<P1HeaderRecord> &other) const {
    // The order counts too: the same lines in another order are a difference.
    if (FindDefinitions(other) == definitions_) {
        return {};
    }
    return format_ == DataFormat::P111
               ? "The header of this file defines other reference systems, objects or record types than that of the "
                 "output file. Its lines are copied as they are."
               : "The datum or projection in the header of this file differs from that in the header of the output "
                 "file. Its coordinates are copied as they are.";
}

} // namespace Domain
