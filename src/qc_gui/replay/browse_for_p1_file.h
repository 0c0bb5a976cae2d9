#pragma once

class QWidget;

namespace Gui {

class FileSelectionMediator;

/// For a browse button: a file that is neither P1/90 nor P1/11 is refused with a message. True when one was taken.
bool BrowseForP1File(QWidget *window, FileSelectionMediator &mediator, bool assumeP190);

} // namespace Gui
