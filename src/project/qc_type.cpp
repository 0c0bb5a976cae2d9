/*
 * Takes the word from the type's row in the table.
 */
#include "project/qc_type.h"

#include "project/qc_type_table.h"

namespace Domain {

std::string_view ProcessTypeName(QCType type) { return QCInfo(type).word; }

} // namespace Domain
