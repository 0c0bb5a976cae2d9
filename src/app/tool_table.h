#pragma once

#include <span>

class QWidget;

namespace App {
class ApplicationData;
}

namespace Gui {

/// Where the main form offers a tool.
enum class ToolPlace { QualityControlButton, UtilitiesButton, ViewerMenuEntry, UtilityMenuEntry };

/// Makes the tool's window, which the owner shows and which ends when it is closed. Null when the user has cancelled.
using OpenTool = QWidget *(*)(QWidget *owner, App::ApplicationData *data);

struct Tool {
    ToolPlace place;
    const char *name; ///< of its button or menu entry
    const char *caption;
    const char *icon;
    const char *hint;
    const char *usageTag; ///< in the usage log; empty for a tool that isn't counted
    OpenTool open;
    bool needsProject = true;
};

/// All tools of the program, as they stand in the main form.
std::span<const Tool> GetTools();

} // namespace Gui
