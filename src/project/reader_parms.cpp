/*
 * Translates line-type codes by searching the mappings in order for an exact, case-sensitive
 * match.
 */
#include "project/reader_parms.h"

namespace Domain {

std::string P1LineTypeMappings::GetLineTypeName(std::string_view type) const {
    for (const P1LineTypeMapping &mapping : mappings) {
        if (mapping.Type == type) {
            return mapping.Name;
        }
    }
    return std::string(type);
}

} // namespace Domain
