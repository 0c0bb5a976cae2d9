#include "epsg/domain_summaries.h"

namespace Domain {

std::string_view EPSGDatabaseKindName(EPSGDatabaseKind kind) {
    switch (kind) {
    case EPSGDatabaseKind::Reference:
        return "Reference";
    case EPSGDatabaseKind::User:
        return "User";
    case EPSGDatabaseKind::Working:
        return "Working";
    }
    return {};
}

} // namespace Domain
