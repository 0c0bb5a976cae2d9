/*
 * Each call appends an entry of its own with a single message, even when an earlier one concerns
 * the same record; a missing record is reported on another entity that the caller supplies.
 */
#include "px11/integrity/px11_integrity_error_handler.h"

namespace Domain {

void Px11IntegrityErrorHandler::AddGeneralError(std::string message) {
    findings_.emplace_back().errors.push_back({std::move(message)});
}

void Px11IntegrityErrorHandler::AddError(std::string message, const Px11::Px11Entity &entity) {
    findings_.emplace_back(entity).errors.push_back({std::move(message)});
}

void Px11IntegrityErrorHandler::AddMissingRecord(Px11::RecordType type, const std::string &remark,
                                                 const Px11::Px11Entity &entity) {
    AddError("Mandatory record missing: " + FormatPxRecordTypeLabel(type) + remark, entity);
}

} // namespace Domain
