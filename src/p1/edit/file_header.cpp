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

/// False when 64 MB, more than any header has, have not brought a data line. The lines are numbered from 1.
bool ReadUpToData(App::IStreamSource &source, DataFormat format, std::vector<P1HeaderRecord> &lines) {
    constexpr std::size_t MostBytes = 64 * 1024 * 1024;
    std::size_t bytes = 0;
    std::int64_t end = source.Position();
    for (std::string_view line; bytes < MostBytes && source.ReadLineView(line) && !EndsHeader(format, line);
         end = source.Position()) {
        lines.push_back({std::string(line), format, {}, static_cast<int>(lines.size()) + 1});
        bytes += line.size() + sizeof(P1HeaderRecord);
    }
    source.Seek(end);
    return bytes < MostBytes;
}

/// "H0100", "HC,0,1,0" or "OGP,": more than a text or a picture has by chance.
bool IsHeaderRecord(const P1HeaderRecord &record) {
    const std::string &line = record.text;
    if (record.formatCode == DataFormat::P111) {
        return BeginsHeader(record.formatCode, line) || (line.starts_with('H') && line.find(',') == 2);
    }
    return line.starts_with('H') && ColumnInt(line, 2, 2) >= 0;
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

bool BeginsHeader(DataFormat format, std::string_view line) {
    if (format == DataFormat::P111) {
        return line.starts_with("OGP,") || line.starts_with("IOGP,");
    }
    return line.starts_with(format == DataFormat::SPS10 || format == DataFormat::SPS21 ? "H00" : "H0100");
}

bool IsP190ObjectLine(std::string_view line) {
    // The second test finds lines with a letter of the user's own.
    return KindOfLine(line) == P190LineKind::Data || (line.find_first_of("HR") != 0 && HasShotPointAndEasting(line));
}

std::vector<P1HeaderRecord> ReadLinesBeforeData(App::IStreamSource &source, DataFormat format) {
    std::vector<P1HeaderRecord> lines;
    if (!ReadUpToData(source, format, lines)) {
        throw std::runtime_error("no position in 64 MB: this is no survey file");
    }
    return lines;
}

std::vector<P1HeaderRecord> ReadLeadingHeader(App::IStreamSource &source, DataFormat format, int &linesRead) {
    source.SetStripBOM();
    if (format == DataFormat::P111) {
        source.SetHasLineBreaks();
    }
    std::vector<P1HeaderRecord> lines;
    ReadUpToData(source, format, lines);
    const auto isBlank = [](const P1HeaderRecord &line) { return Utils::Trim(line.text).empty(); };
    if (format != DataFormat::P111) {
        const auto isHeader = [](const P1HeaderRecord &line) { return IsP190HeaderLine(line.text); };
        const auto behindLast = std::find_if(lines.rbegin(), lines.rend(), isHeader).base();
        if (const auto other = std::find_if_not(behindLast, lines.end(), isBlank); other != lines.end()) {
            lines.erase(other, lines.end());
            source.Seek(0);
            for (std::size_t count = lines.size(); count > 0; --count) {
                source.ReadLine();
            }
        }
    }
    linesRead = static_cast<int>(lines.size());
    std::erase_if(lines, isBlank);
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
    if (!source->IsEof()) {
        std::erase_if(header.lines,
                      [](const P1HeaderRecord &line) { return !IsHeaderLine(line.formatCode, line.text); });
    }
    while (source->VerifyMore()) {
    }
    if (source->Failed()) {
        return {.error = source->ErrorText()};
    }
    if (!header.lines.empty() && header.lines.front().text.find('\0') != std::string::npos) {
        return {.error = "The header file is no plain text (it may have been saved as UTF-16):\n" + path};
    }
    if (std::ranges::none_of(header.lines, IsHeaderRecord)) {
        return {.error = "The header file has no header records:\n" + path};
    }
    return header;
}

} // namespace Domain
