#include "p1/edit/file_header.h"

#include "foundation/files/zip_path.h"
#include "foundation/text/string_utils.h"
#include "p1/files/format_detection.h"
#include "p1/p111/p111_line_decoder.h"
#include "p1/p190/p190_lines.h"

#include <algorithm>
#include <stdexcept>

namespace Domain {

namespace {

bool EndsHeader(DataFormat format, std::string_view line) {
    if (format == DataFormat::P111) {
        return IsP111DataLine(line);
    }
    const P190LineKind kind = KindOfLine(line);
    if (kind == P190LineKind::EndOfFile) {
        return true;
    }
    if (format != DataFormat::P190) {
        return line.find_first_of("SRX") == 0;
    }
    return IsP190ObjectLine(line) || (kind == P190LineKind::Receivers && ColumnInt(line, 2, 4) != -1);
}

} // namespace

DataFormat FormatOfLines(App::IStreamSource &source) {
    std::string_view line;
    while (source.ReadLineView(line) && IsBlankLine(line)) {
    }
    const bool isP111Record = line.find(',') == 2; // "HC,0,1,0": the identification record is missing
    source.Seek(0);
    const DataFormat format = isP111Record ? DataFormat::P111 : DetectFormat(source).value_or(DataFormat::P190);
    source.Seek(0);
    if (format == DataFormat::P111) {
        source.SetHasLineBreaks();
    }
    return format;
}

bool IsHeaderLine(DataFormat format, std::string_view line) {
    if (format == DataFormat::P111) {
        return line.starts_with('H') || line.starts_with("CC") || line.starts_with("OGP") || line.starts_with("IOGP");
    }
    return IsP190HeaderLine(line);
}

bool IsP190ObjectLine(std::string_view line) {
    // The second test finds lines with a letter of the user's own, and "O" records without latitude and longitude.
    double easting = 0;
    return KindOfLine(line) == P190LineKind::Data || (line.find_first_of("HR") != 0 && ShotPointOfLine(line) != -1 &&
                                                      Utils::ParseDouble(ColumnText(line, 47, 9), easting));
}

std::vector<P1HeaderRecord> ReadLinesBeforeData(App::IStreamSource &source, DataFormat format) {
    constexpr std::size_t MostBytes = 64 * 1024 * 1024;
    std::vector<P1HeaderRecord> lines;
    std::size_t bytes = 0;
    std::int64_t end = source.Position();
    for (std::string_view line; source.ReadLineView(line) && !EndsHeader(format, line); end = source.Position()) {
        lines.push_back({std::string(line), format});
        bytes += line.size() + sizeof(P1HeaderRecord);
        if (bytes > MostBytes) {
            throw std::runtime_error("no position in 64 MB: this is no survey file");
        }
    }
    source.Seek(end);
    return lines;
}

HeaderFile ReadHeaderFile(const std::string &path) {
    const std::vector<std::string> members =
        App::IsZipPath(path) ? std::vector<std::string>() : App::ListZipMembers(path);
    const auto source = App::CreateStreamSource(members.empty() ? path : members.front());
    if (!source || !source->IsOpen()) {
        return {.error = "Unable to find header file:\n" + path};
    }
    source->SetStripBOM();
    HeaderFile header{.format = FormatOfLines(*source)};
    header.lines = ReadLinesBeforeData(*source, header.format);
    const auto isOther = [&](const P1HeaderRecord &line) { return !IsHeaderLine(header.format, line.text); };
    if (!source->IsEof()) {
        std::erase_if(header.lines, isOther);
    }
    while (source->VerifyMore()) {
    }
    if (source->Failed()) {
        return {.error = source->ErrorText()};
    }
    if (std::ranges::all_of(header.lines, isOther)) {
        return {.error = "The header file has no header records:\n" + path};
    }
    if (header.lines.front().text.find('\0') != std::string::npos) {
        return {.error = "The header file is no plain text (it may have been saved as UTF-16):\n" + path};
    }
    return header;
}

} // namespace Domain
