#pragma once

#include "epsg/manager/crs_manager_log.h"

namespace Domain::EPSG {

class EPSG_DB;

/// Copies entities from one EPSG database into another, each with all that it refers to. Entities of the dataset keep
/// their code and are brought up to date where the target has them already; a user's own get new codes, except a CRS
/// that the history shows as copied before.
class Importer {
  public:
    Importer(EPSG_DB &source, EPSG_DB &target) : source_(source), target_(target) {}

    /// The code in the target. 0 when there is no such entity, when its kind isn't copied by itself, or when the target
    /// refuses a row; nothing has changed then.
    int Import(int code, EntityType type);
    int ImportWithHistory(int code, EntityType type, const CRSManagerLog &history);
    /// CRSs and operations that were copied, parts before what they belong to.
    const CRSManagerLog &GetLog() const { return log_; }

  private:
    EPSG_DB &source_;
    EPSG_DB &target_;
    CRSManagerLog log_;
    CRSManagerLog history_;
};

} // namespace Domain::EPSG
