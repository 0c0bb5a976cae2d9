#pragma once

#include "foundation/streams/stream_source.h"
#include "p1/p1_header_record.h"

#include <string>
#include <string_view>
#include <vector>

/// The header of a P1/90, P1/11 or SPS file, for tools that go through the lines themselves. It is all that
/// stands before the first data line, whatever that is.
namespace Domain {

/// Also of a header alone, or a part of one; P1/90 when no line tells. Leaves the source at its start.
DataFormat FormatOfLines(App::IStreamSource &source);

/// A line that describes the survey, or a comment. Not so the preplot of P1/11, an empty line or any other text.
bool IsHeaderLine(DataFormat format, std::string_view line);
/// The first line of a header, as it also stands in mid-file where files have been joined.
bool BeginsHeader(DataFormat format, std::string_view line);
/// A P1/90 line with the position of one object and a line name, whatever its letter.
bool IsP190ObjectLine(std::string_view line);

/// Leaves the source at the first data line or "EOF". Raises when there is none in 64 MB.
std::vector<P1HeaderRecord> ReadLinesBeforeData(App::IStreamSource &source, DataFormat format);
/// The same for a P1 file that was just opened, whose header is to be written anew: sets the source up for the format,
/// and returns no blank lines. What stands behind the last header line of P1/90 may be a broken position, and is left
/// in the source, as is all beyond 64 MB, such as a huge preplot. `linesRead` came before the source's next line.
std::vector<P1HeaderRecord> ReadLeadingHeader(App::IStreamSource &source, DataFormat format, int &linesRead);

/// What the user has chosen as the header of other files.
struct HeaderFile {
    DataFormat format = DataFormat::None;
    std::vector<P1HeaderRecord> lines;
    std::string error; ///< when it can't be read, or holds no header
};

/// Every line of a file that is only a header; of one with positions its header lines. Of a zip archive the first
/// member.
HeaderFile ReadHeaderFile(const std::string &path);

} // namespace Domain
