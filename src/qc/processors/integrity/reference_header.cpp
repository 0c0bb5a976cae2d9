#include "qc/processors/integrity/reference_header.h"

#include "foundation/files/text_compare.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "px11/file_stamps.h"

namespace Domain {

namespace {

bool BelongsToOneFile(std::string_view line) {
    return line.starts_with("H0201") || line.starts_with("OGP") || line.starts_with("IOGP") ||
           line.starts_with("N1,") || line.find("WAYPOINT") != std::string_view::npos;
}

/// What P1/90 says of a file's origin in comments, P1/11 says in records of their own.
bool IsComment(std::string_view line) {
    return line.starts_with("H2600") || line.starts_with("CC,") || IsP111StampRecord(line);
}

} // namespace

ReferenceHeader::ReferenceHeader(const QCParms &parms) : withComments_(parms.integrity.compareComments) {
    if (const auto reader = OpenP1Reader(parms.readerParms, parms.referenceFile)) {
        text_ = ComparedText(reader->GetHeaderRecords());
        isRead_ = !reader->Failed();
    }
}

std::vector<std::string> ReferenceHeader::FindDifferences(const std::vector<P1HeaderRecord> &header) const {
    const std::string text = ComparedText(header);
    if (text == text_) {
        return {};
    }
    std::vector<std::string> lines = Utils::SplitString(Utils::CompareTexts(text_, text), '\n');
    lines.pop_back(); // behind the last line end
    return lines;
}

std::string ReferenceHeader::ComparedText(const std::vector<P1HeaderRecord> &header) const {
    std::string text;
    for (const P1HeaderRecord &record : header) {
        if (!BelongsToOneFile(record.text) && (withComments_ || !IsComment(record.text))) {
            text += record.text + '\n';
        }
    }
    return text;
}

} // namespace Domain
