#pragma once

#include "epsg_gui/model/epsg_names.h"

class QWidget;

/// The one place that knows which window edits which kind of entity.
namespace Gui::DBFormFactory {

/// Opens the record in a window of its own, which the window of `caller` owns. False when nothing opened: without a
/// database, for code 0 or one that the database lacks, and for a kind that has no editor.
bool ShowEditor(EntityType type, QWidget *caller, int code, EPSG_DB *database);

} // namespace Gui::DBFormFactory
