#pragma once

class QToolButton;

/// The two small buttons that stand right of a list of entities.
namespace Gui {

/// "...", which opens the record of the chosen entity.
QToolButton *MakeDetailsButton(const char *name);
QToolButton *MakeSearchButton(const char *name);

} // namespace Gui
