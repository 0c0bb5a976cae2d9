#include "epsg_gui/records/db_form_factory.h"

namespace Gui::DBFormFactory {

// No kind has an editor yet.
bool ShowEditor(EntityType, QWidget *, int, EPSG_DB *) { return false; }

} // namespace Gui::DBFormFactory
