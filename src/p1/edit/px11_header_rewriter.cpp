#include "p1/edit/px11_header_rewriter.h"

#include "foundation/streams/stream_writer.h"
#include "px11/entities/px11_entity.h"
#include "px11/export/px11_export.h"
#include "px11/file_stamps.h"

namespace Domain {

namespace {

class HeaderCollector final : public App::StreamWriter {
  public:
    HeaderCollector() : StreamWriter({}) {}
    void WriteLine(std::string_view line) override {
        records.push_back({std::string(line), DataFormat::P111, {}, static_cast<int>(records.size()) + 1});
    }
    bool Close() override { return true; }

    std::vector<P1HeaderRecord> records;
};

Px11Revision Decode(const std::vector<P1HeaderRecord> &records, Px11HeaderDecoder &decoded) {
    for (const P1HeaderRecord &record : records) {
        decoded.Add(record.text, record.lineNumber);
    }
    decoded.Finish();
    return decoded.Revision();
}

void WriteRecords(const Px11Export &exporter, const Px11Header &header, HeaderCollector &lines) {
    exporter.WriteCommonHeader(header, lines);
    exporter.WriteP1HeaderRecords(header, lines);
    exporter.WriteCommentRecords(header, lines);
}

/// What the exporter makes of one line.
std::vector<P1HeaderRecord> Rewritten(const Px11Export &exporter, const PxRecord &record) {
    Px11Header header;
    record.CopyToHeader(header);
    HeaderCollector lines;
    WriteRecords(exporter, header, lines);
    return std::move(lines.records);
}

/// CRSs, transformations and example points, whose numbers an edit may give another meaning.
bool IsGeodetic(std::string_view line) { return line >= "HC,1,3," && line < "HC,1,:"; }

} // namespace

Px11HeaderRewriter::Px11HeaderRewriter(const std::vector<P1HeaderRecord> &records, const std::string &databasesFolder)
    : builder_(decoded_.header, Decode(records, decoded_), databasesFolder) {
    const Px11Export exporter({}, decoded_.Revision());
    for (std::size_t i = 0; i < records.size(); ++i) {
        const std::unique_ptr<PxRecord> record = std::move(decoded_.lines[i].record);
        const bool isIdentification =
            record->Type() == Px11::RecordType::OGP || record->Type() == Px11::RecordType::IOGP;
        if (!exporter.Writes(record->Type())) {
            otherLines_.push_back(records[i]);
        } else if (record->IsReadable() || isIdentification) {
            continue;
        } else if (const std::vector<P1HeaderRecord> rewritten = Rewritten(exporter, *record); rewritten.size() == 1) {
            faultyLines_.emplace(rewritten.front().text, records[i].text);
        } else if (rewritten.empty() && IsGeodetic(records[i].text)) {
            lostLines_.Add(records[i].lineNumber);
        } else if (rewritten.empty()) {
            otherLines_.push_back(records[i]);
        }
    }
}

void Px11HeaderRewriter::Stamp(std::string_view moduleName, const std::vector<std::string> &comments,
                               const std::string &inputName, App::DateTime time) {
    builder_.RebuildSummaryRecords(true);
    builder_.AddFileProcessingDetails(MakeFileWrittenByComment(moduleName, false, time));
    for (const std::string &comment : comments) {
        builder_.AddFileProcessingDetails(comment);
    }
    builder_.AddFileContentsAttribute("Original File", 2, Px11::Variant(inputName, Px11::VariantDataType::Text),
                                      Px11::NullInteger, {});
}

std::vector<P1HeaderRecord> Px11HeaderRewriter::Export(const std::string &outputPath) const {
    HeaderCollector lines;
    const Px11Export exporter(outputPath, decoded_.Revision());
    exporter.WriteFileIdentificationRecord(lines);
    WriteRecords(exporter, decoded_.header, lines);
    std::multimap<std::string, std::string> faulty = faultyLines_;
    for (P1HeaderRecord &line : lines.records) {
        if (const auto [first, end] = faulty.equal_range(line.text); first != end) {
            line.text = faulty.extract(first).mapped();
        }
    }
    return std::move(lines.records);
}

} // namespace Domain
