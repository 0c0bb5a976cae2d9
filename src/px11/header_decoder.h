#pragma once

#include "px11/checks/ref_data.h"
#include "px11/checks/variant_data.h"
#include "px11/header.h"
#include "px11/records/record_factory.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Domain {

/// All that is wrong with a checked record, as its line's messages; empty for a good one.
std::vector<std::string> MessagesOfRecord(const PxRecord &record);

struct Px11DecoderOptions {
    Px11Revision revision = Px11Revision::Version11; ///< until an identification record tells better
    int fileType = 1;                                ///< 1 for P1/11, 2 for P2/11, 6 for P6/11
    bool reportBlankFields = false;
    bool keepRecords = false;
};

/// Decodes the lines of a header and checks each against the others. Bad lines never raise; they get messages.
///
///     Px11HeaderDecoder decoded;
///     for (const P1HeaderRecord &record : records)
///         decoded.Add(record.text, record.lineNumber);
///     decoded.Finish();
///     ... decoded.header, decoded.lines[i].messages
///
/// Lines behind the header are read with `factory` and checked against `definitions` and `dataTypes`.
class Px11HeaderDecoder {
  public:
    struct Line {
        Px11::RecordType type = Px11::RecordType::Unknown;
        std::vector<std::string> messages;
        std::unique_ptr<PxRecord> record; ///< only with `keepRecords`
    };

    explicit Px11HeaderDecoder(const Px11DecoderOptions &options = {});

    void Add(std::string text, int lineNumber);
    /// Once, behind the last line. Definitions may be used before they come, so header and messages are complete only
    /// now.
    void Finish();
    Px11Revision Revision() const { return options_.revision; }

    Px11Header header;
    PxRecordsRefData definitions;
    PxRecordsVariantData dataTypes;
    PxRecordFactory factory;
    std::vector<Line> lines; ///< one for each `Add`

  private:
    void TakeRevision(PxRecord &record);
    void NameCRS(PxRecord &record);
    void Complete(Line &line);

    Px11DecoderOptions options_;
    std::map<int, std::string> crsNames_; ///< by number, as far as the header has come
};

} // namespace Domain
