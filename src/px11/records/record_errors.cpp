/*
 * Copies what identifies a header record out of its entity, so that its errors can be listed
 * without the record.
 */
#include "px11/records/record_errors.h"

namespace Domain {

PxRecordErrors::PxRecordErrors(const Px11::Px11Entity &entity)
    : entityType(entity.EntityType), lineNumber(entity.LineNumber), recordLine(entity.RecordLine.Text()),
      contextCRSNumber(entity.ContextCRSNumber), contextCRSName(entity.ContextCRSName) {}

std::vector<std::string> ListErrorTexts(const PxRecordErrors &errors, std::string_view prefix) {
    std::vector<std::string> texts;
    for (const PxRecordError &error : errors.errors) {
        texts.push_back(std::string(prefix) + error.message);
        // A count of 1 leaves the bare message; 3 adds " (occurs 3 times)".
        if (error.count > 1) {
            texts.back() += " (occurs " + std::to_string(error.count) + " times)";
        }
    }
    return texts;
}

} // namespace Domain
