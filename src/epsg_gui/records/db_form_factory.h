#pragma once

#include "epsg_gui/model/epsg_names.h"

class QWidget;

namespace Gui {
class DBForm;
}

/// The one place that knows which window edits which kind of entity. There is no editor without a database, for code 0
/// or one that the database lacks, and for values, ensemble members, scopes and usages. Area and extent mean whichever
/// of the two the database has.
namespace Gui::DBFormFactory {

/// A window that isn't shown yet; null when there is no editor, as in the next.
DBForm *CreateEditor(EntityType type, QWidget *owner, int code, EPSG_DB *database);
/// A control for the host to lay out and to save. It opens no other records.
DBForm *CreateEmbeddedEditor(EntityType type, QWidget *host, int code, EPSG_DB *database);
/// Opens the record in a window of its own, which the window of `caller` owns. False when nothing opened.
bool ShowEditor(EntityType type, QWidget *caller, int code, EPSG_DB *database);

} // namespace Gui::DBFormFactory
