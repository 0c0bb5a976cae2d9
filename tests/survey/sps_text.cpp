/*
 * Writes a short header, a record for each source position in the order of the shots, and "EOF".
 * Both versions share the header and the tail of the record and differ in how name, SP and depth
 * are laid out.
 */
#include "tests/survey/sps_text.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

using Utils::StrFormat;

namespace Survey {

std::string SpsText(const Line &line, SpsVersion version) {
    const bool is21 = version == SpsVersion::Sps21;
    std::string text;
    // Every record passes through here, so none can miss its width of 80 bytes or its line feed.
    const auto add = [&](std::string record) {
        Utils::FitBytes(record, 80);
        text += record + '\n';
    };
    const auto addHeader = [&](const char *id, const char *label, const std::string &value) {
        // The value starts in column 33, behind 4 + 28 bytes.
        add(StrFormat("%-4s%-28s%s", id, label, value.c_str()));
    };
    const App::DateTimeFields date = line.parms.start.Decode();
    addHeader("H00", "SPS format version num.", is21 ? "SPS 2.1;" : "SPS001,01.10.90;");
    addHeader("H01", "Description of survey area", "EXAMPLE AREA;");
    addHeader("H02", "Date of survey", StrFormat("%04d-%02d-%02d;", date.year, date.month, date.day));
    if (is21) {
        addHeader("H023", "Line sequence number", "    1");
    }
    for (const Shot &shot : line.shots) {
        for (const Position &position : shot.positions) {
            if (position.node.kind != 'S') {
                continue;
            }
            const App::DateTimeFields time = shot.time.Decode();
            // Either layout fills 46 columns, provided that name and numbers fit their widths.
            std::string record = is21 ? StrFormat("S%10s%10.2f  1A%d     6.0   0  %6.1f", shot.lineName.c_str(),
                                                  double(shot.sp), position.node.source, position.depth)
                                      : StrFormat("S%-16s%8d1A%d     6.0   0  %4.0f", shot.lineName.c_str(), shot.sp,
                                                  position.node.source, position.depth);
            // Adds 9 + 10 + 6 + 3 + 2 + 2 + 2 = 34 columns to those 46, which makes 80.
            record += StrFormat("%9.1f%10.1f%6.1f%03d%02d%02d%02d", position.easting, position.northing, 0.0, shot.day,
                                time.hour, time.minute, time.second);
            add(record);
        }
    }
    add("EOF");
    return text;
}

} // namespace Survey
