#include "p1/edit/file_header.h"

#include "foundation/files/zip_path.h"
#include "foundation/text/string_utils.h"
#include "p1/files/format_detection.h"
#include "p1/lines/p1_lines.h"
#include "p1/p190/p190_lines.h"

#include <algorithm>

namespace Domain {

namespace {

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
        std::erase_if(header.lines, [](const P1HeaderRecord &line) {
            return KindOfLine(line.formatCode, line.text) != P1LineKind::Header;
        });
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
