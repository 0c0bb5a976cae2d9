#pragma once

#include "px11/records/record_errors.h"

#include <string>
#include <vector>

namespace Domain {

/// The findings of one integrity check in the order in which they were made. Nothing is merged or sorted.
class Px11IntegrityErrorHandler {
  public:
    /// About the header as a whole.
    void AddGeneralError(std::string message);
    void AddError(std::string message, const Px11::Px11Entity &entity);
    /// "Mandatory record missing: " with the type's label, and the remark behind it.
    void AddMissingRecord(Px11::RecordType type, const std::string &remark, const Px11::Px11Entity &entity);
    void AddRecordErrors(PxRecordErrors entry) { findings_.push_back(std::move(entry)); }

    bool HasErrors() const { return !findings_.empty(); }
    const std::vector<PxRecordErrors> &GetErrors() const { return findings_; }

  private:
    std::vector<PxRecordErrors> findings_;
};

} // namespace Domain
