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

} // namespace

Px11HeaderRewriter::Px11HeaderRewriter(const std::vector<P1HeaderRecord> &records, const std::string &databasesFolder)
    : builder_(decoded_.header, Decode(records, decoded_), databasesFolder) {
    const Px11Export exporter({}, decoded_.Revision());
    for (std::size_t i = 0; i < records.size(); ++i) {
        if (!exporter.Writes(decoded_.lines[i].type)) {
            otherLines_.push_back(records[i]);
        }
    }
}

void Px11HeaderRewriter::Stamp(std::string_view moduleName, const std::vector<std::string> &comments,
                               const std::string &inputName) {
    builder_.RebuildSummaryRecords(true);
    builder_.AddFileProcessingDetails(MakeFileWrittenByComment(moduleName, false));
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
    exporter.WriteCommonHeader(decoded_.header, lines);
    exporter.WriteP1HeaderRecords(decoded_.header, lines);
    exporter.WriteCommentRecords(decoded_.header, lines);
    return std::move(lines.records);
}

} // namespace Domain
