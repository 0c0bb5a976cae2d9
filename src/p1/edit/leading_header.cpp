#include "p1/edit/leading_header.h"

#include "foundation/streams/stream_source.h"
#include "foundation/text/string_utils.h"
#include "p1/p111/p111_line_decoder.h"
#include "p1/p190/p190_header.h"

namespace Domain {

std::vector<P1HeaderRecord> ReadLeadingHeader(App::IStreamSource &source, DataFormat format, int &linesRead) {
    // More than any header has. What goes on like this, such as a huge preplot, is taken as data.
    constexpr std::size_t MostBytes = 64 * 1024 * 1024;
    const bool isP111 = format == DataFormat::P111;
    source.SetStripBOM();
    if (isP111) {
        source.SetHasLineBreaks();
    }
    std::vector<P1HeaderRecord> header;
    std::size_t bytes = 0;
    std::int64_t end = 0;
    linesRead = 0;
    for (std::string_view line; bytes < MostBytes && source.ReadLineView(line); end = source.Position()) {
        const bool isBlank = Utils::Trim(line).empty();
        if (!isBlank && (isP111 ? IsP111DataLine(line) : !IsP190HeaderLine(line))) {
            break;
        }
        ++linesRead;
        if (!isBlank) {
            header.push_back({std::string(line), format, {}, linesRead});
            bytes += line.size() + sizeof(P1HeaderRecord);
        }
    }
    source.Seek(end);
    return header;
}

} // namespace Domain
