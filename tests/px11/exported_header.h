/*
 * Lets tests look at the header text an export yields without writing a file. A stream writer that
 * keeps its lines in memory takes the place of the output, and the exporter fills it in a fixed
 * order: identification record, common header, P1 records, comments. The second overload builds on
 * the first and picks out the lines with a given start.
 */
#pragma once

#include "foundation/streams/stream_writer.h"
#include "px11/export/px11_export.h"

#include <string>
#include <vector>

namespace Domain::Px11 {

// The lines of a header, written as a tool does it, on 16 December 2024 at 14:05:09.75.
inline std::vector<std::string> ExportedLines(const Px11Header &header, Px11Revision revision) {
    struct Lines final : App::StreamWriter {
        Lines() : StreamWriter("") {}
        void WriteLine(std::string_view line) override { all.emplace_back(line); }
        bool Close() override { return true; }
        std::vector<std::string> all;
    } lines;
    const Px11Export exporter("final/L1001, new.p111", revision);
    // Encode gets whole minutes here, so the 9.75 seconds are added as a fraction of a day of
    // 86400 seconds.
    const App::DateTime time(App::DateTime::Encode(2024, 12, 16, 14, 5).Days() + 9.75 / 86400);
    exporter.WriteFileIdentificationRecord(lines, 1, time);
    exporter.WriteCommonHeader(header, lines);
    exporter.WriteP1HeaderRecords(header, lines);
    exporter.WriteCommentRecords(header, lines);
    return lines.all;
}

// Those that begin so, without the blanks that fill the description.
inline std::vector<std::string> ExportedLines(const Px11Header &header, Px11Revision revision, std::string_view start) {
    std::vector<std::string> found;
    for (std::string line : ExportedLines(header, revision)) {
        // Only the first run of blanks before a comma goes: in "Name   ,A" end is 6 and begin is
        // 4, so three characters are erased and "Name,A" remains.
        if (const std::size_t end = line.find(" ,"); end != std::string::npos) {
            const std::size_t begin = line.find_last_not_of(' ', end) + 1;
            line.erase(begin, end + 1 - begin);
        }
        if (line.starts_with(start)) {
            found.push_back(line);
        }
    }
    return found;
}

} // namespace Domain::Px11
