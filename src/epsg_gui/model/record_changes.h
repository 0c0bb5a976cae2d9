#pragma once

#include "epsg_gui/model/epsg_names.h"

#include <memory>
#include <optional>
#include <string>

/// What the record editors do to a database. Each is one transaction: all of it happens, or nothing.
namespace Gui {

/// A record on its way into the database.
struct RecordDraft {
    std::unique_ptr<EPSG::Entity> entity; ///< from `ReadStoredEntity`, never the cached one
    /// Of a CRS, datum or operation; none leaves its usage as it is.
    std::optional<int> extentCode = {};
    std::optional<std::string> scopeText = {};

    template <class Kind> Kind &As() { return dynamic_cast<Kind &>(*entity); }
};

struct RecordResult {
    int code = 0;            ///< of the record; 0 when nothing was changed
    std::string reason = {}; ///< for that, where the database gave one
};

/// The record counts as not checked afterwards. A new scope text gets a row of its own, since records share theirs.
RecordResult SaveRecord(EPSG_DB &database, RecordDraft &draft);
/// A blank record of the same kind, and of an operation the same type, under the next user code.
RecordResult NewRecordLike(EPSG_DB &database, EntityType type, int code);
/// Under the next user code, with the same extent and scope, values, steps and members.
RecordResult CopyRecord(EPSG_DB &database, EntityType type, int code);
/// Refuses a record that others use, and names them.
RecordResult DeleteRecord(EPSG_DB &database, EntityType type, int code);

} // namespace Gui
