/*
 * Decodes a header one line at a time. Add creates and checks a record and completes it at once,
 * unless it holds definitions; such a record waits for Finish, which registers its definitions
 * first. Completing copies the record into the header, collects its messages and only then lets it
 * go. The format revision and the CRS names carry over from earlier lines to later ones, so lines
 * must be added in header order.
 */
#include "px11/header_decoder.h"

#include "px11/entities/entities_hc.h"

namespace Domain {

std::vector<std::string> MessagesOfRecord(const PxRecord &record) {
    std::vector<std::string> messages = record.ErrorReport();
    const std::string_view status = Px11::RecordStatusText(record.Status());
    // An undecoded record gets its status as first message unless its report already starts with
    // that text, so an empty report still leaves a message.
    if (!record.IsDecoded() && (messages.empty() || !messages.front().starts_with(status))) {
        messages.emplace(messages.begin(), status);
    }
    return messages;
}

Px11HeaderDecoder::Px11HeaderDecoder(const Px11DecoderOptions &options)
    : definitions(options.fileType), factory(options.revision), options_(options) {}

void Px11HeaderDecoder::Add(std::string text, int lineNumber) {
    Line &line = lines.emplace_back();
    line.record = factory.CreateRecord(std::move(text), lineNumber);
    PxRecord &record = *line.record;
    line.type = record.Type();
    TakeRevision(record);
    record.RunChecks(definitions, dataTypes, options_.reportBlankFields);
    NameCRS(record);
    if (!record.HasDefinitions()) {
        Complete(line);
    }
}

void Px11HeaderDecoder::Finish() {
    for (Line &line : lines) {
        // Without `keepRecords`, lines completed by Add have no record left; with it,
        // HasDefinitions keeps them from being completed twice.
        if (line.record && line.record->HasDefinitions()) {
            line.record->RegisterDefinitions(definitions, dataTypes);
            Complete(line);
        }
    }
}

void Px11HeaderDecoder::TakeRevision(PxRecord &record) {
    const auto take = [this](const auto *identifications) {
        if (identifications && !identifications->empty() && identifications->front().FormatVersionNumber > 0) {
            options_.revision = Px11VersionToRevision(identifications->front().FormatVersionNumber);
            factory.SetRevision(options_.revision);
        }
    };
    take(record.EntitiesOf<Px11::HC_FileIdentificationRecordv2>());
    take(record.EntitiesOf<Px11::HC_FileIdentificationRecord>());
}

void Px11HeaderDecoder::NameCRS(PxRecord &record) {
    if (!IsCRSDefinitionRecordType(record.Type())) {
        return;
    }
    const int number = record.DefinedCRSNumber();
    const auto *identifications = record.EntitiesOf<Px11::HC_CoordinateReferenceSystemImplicitIdentification>();
    if (identifications && !identifications->empty()) {
        crsNames_[number] = identifications->front().CRSName;
    }
    // A definition without a name of its own gets the one seen earlier for its number, or an empty
    // one.
    record.SetCRS(number, crsNames_[number]);
}

void Px11HeaderDecoder::Complete(Line &line) {
    line.record->CopyToHeader(header);
    line.messages = MessagesOfRecord(*line.record);
    if (!options_.keepRecords) {
        line.record.reset();
    }
}

} // namespace Domain
