#pragma once

#include "px11/entities/px11_entity.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

struct PxRecordError {
    std::string message;
    int count = 1; ///< how often it occurred
};

/// What was found wrong with one header record, or with the header as a whole: then there is no line.
struct PxRecordErrors {
    Px11::RecordType entityType = Px11::RecordType::Unknown;
    std::int32_t lineNumber = 0;
    std::string recordLine;
    std::int32_t contextCRSNumber = 0;
    std::string contextCRSName;
    std::vector<PxRecordError> errors;

    PxRecordErrors() = default;
    explicit PxRecordErrors(const Px11::Px11Entity &entity);
};

/// "    message (occurs 3 times)", with the prefix in front of each.
std::vector<std::string> ListErrorTexts(const PxRecordErrors &errors, std::string_view prefix);

} // namespace Domain
