#pragma once

#include "epsg/domain_summaries.h"
#include "epsg/entities/epsg_definitions.h"

#include <cstdint>
#include <vector>

namespace Domain::EPSG {

enum class CRSManagerAction { None = 0, Copied = 1, Deleted = 2 };

/// A CRS or coordinate operation that was copied into a database or deleted from it.
struct CRSManagerLogEntry {
    EPSGDatabaseKind sourceDbKind = EPSGDatabaseKind::User;
    EPSGDatabaseKind targetDbKind = EPSGDatabaseKind::Working; ///< of the database that changed
    int sourceCode = 0;
    int targetCode = 0;
    EntityType entityType = EntityType::CoordRefSys;
    CRSManagerAction action = CRSManagerAction::None;
    /// Of a copy, `EPSG_DAO::GetIdentity` of the two rows: kinds and codes alone may mean others by now.
    std::uint64_t sourceIdentity = 0;
    std::uint64_t targetIdentity = 0;
    bool operator==(const CRSManagerLogEntry &) const = default;
};

/// In the order of the events.
using CRSManagerLog = std::vector<CRSManagerLogEntry>;

} // namespace Domain::EPSG
