/*
 * Writes the crossings as text of fixed width, either as a table with a heading or as three
 * records for each crossing. Both formats go through WriteCrossing, which is called a second time
 * with the lines exchanged when reversed crossings are wanted. Errors come back as text, and an
 * empty string means success.
 */
#include "tools/intersect/intersect_report.h"

#include "foundation/streams/stream_writer.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <utility>

using Utils::StrFormat;

namespace Domain {

namespace {

void WriteCrossing(App::StreamWriter &file, const IntersectSummary &crossing, IntersectFormat format, bool reversed) {
    const char *const line1 = crossing.line1.c_str();
    const char *const line2 = crossing.line2.c_str();
    if (format == IntersectFormat::Text) {
        file.WriteLine(StrFormat("%-17s %10.2f %3c %-17s %10.2f %3c %11.1f %11.1f", line1, crossing.sp1, crossing.ndx1,
                                 line2, crossing.sp2, crossing.ndx2, crossing.x, crossing.y));
    } else if (format == IntersectFormat::Omega) {
        // The widths of each of the three records add up to 80 characters, here 8 + 2 + 16 + 54.
        // They are minimum widths: a longer name isn't cut but pushes the rest to the right.
        file.WriteLine(StrFormat("%8s%2s%16s%54s", "INTSLINE", "", line1, ""));
        file.WriteLine(StrFormat("%8s%2s%10.1f%2c%16s%12s%10.1f%2c%10d%8s", "INTSINTR", "", crossing.sp1, crossing.ndx1,
                                 line2, "", crossing.sp2, crossing.ndx2, reversed ? 1 : 0, ""));
        file.WriteLine(StrFormat("%8s%2s%10.1f%2c%3s%10.1f%10.1f%35s", "INTSXYCO", "", crossing.sp1, crossing.ndx1, "",
                                 crossing.x, crossing.y, ""));
    }
}

// The values are given by position, so their order must follow the members of IntersectSummary.
// The place stays the same.
IntersectSummary Reversed(const IntersectSummary &crossing) {
    return {crossing.line2, crossing.sp2,  crossing.ndx2, crossing.line1,
            crossing.sp1,   crossing.ndx1, crossing.x,    crossing.y};
}

} // namespace

std::string WriteIntersectReport(const std::string &path, const std::vector<IntersectSummary> &crossings,
                                 IntersectFormat format, bool includeReverse) {
    const auto file = App::CreateTextStreamWriter(path);
    if (file->HasErrors()) {
        return "Unable to open report file: " + path + '\n' + file->GetErrors().front();
    }
    if (format == IntersectFormat::Text) {
        // The widths must match those of the rows in WriteCrossing.
        file->WriteLine(
            StrFormat("%-17s %10s %3s %-17s %10s %3s %11s %11s", "Line", "Pnt", "Ndx", "Line", "Pnt", "Ndx", "E", "N"));
    }
    for (const IntersectSummary &crossing : crossings) {
        WriteCrossing(*file, crossing, format, false);
        if (includeReverse) {
            WriteCrossing(*file, Reversed(crossing), format, true);
        }
    }
    // Failures of the single writes aren't looked at before this.
    return file->Close() ? std::string() : file->GetErrors().front();
}

} // namespace Domain
