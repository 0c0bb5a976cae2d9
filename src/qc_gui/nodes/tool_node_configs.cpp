/*
 * Connects a tool's window with the stored node configurations of its type. The name chosen in
 * `Frame` is the key for reading, editing and deleting, and the nodes are read from the store at
 * each request, not kept here. The tool hears of a new choice or an edit through its `changed`
 * callback.
 */
#include "qc_gui/nodes/tool_node_configs.h"

#include "gui/base/message_boxes.h"
#include "gui/base/wait_cursor.h"
#include "gui/controls/tag_combo.h"
#include "qc/config/missing_nodes.h"
#include "qc_gui/nodes/node_config_form_factory.h"

namespace Gui {

// Members are initialised in the order of their declaration: `Frame` reads the parameter before it
// is moved away, `manager_` and `store_` read `tool_` after that.
ToolNodeConfigs::ToolNodeConfigs(QWidget *window, App::WindowProject project, Tool tool)
    : Frame(new TNodeConfigManagementFrame(tool.type, this)), window_(window), project_(std::move(project)),
      tool_(std::move(tool)), manager_(tool_.type), store_(tool_.type, project_->GetQCParmsDbPath()) {
    QObject::connect(Frame->NodeConfigNames, &QComboBox::activated, window, tool_.changed);
}

// On failure `nodes` keeps its former content.
bool ToolNodeConfigs::GetNodes(std::vector<Domain::P1Node> &nodes) {
    const auto configured = WaitForNodeConfig(window_, store_, Frame->GetSelectedConfigName());
    if (configured) {
        nodes = ConfigNodesToP1Nodes(*configured);
    }
    return configured.has_value();
}

bool ToolNodeConfigs::HasChoice() {
    if (Frame->GetSelectedConfigName().empty()) {
        Show({});
    }
    return !Frame->GetSelectedConfigName().empty();
}

// After a successful edit the loop reads the configuration anew, and asks again if it is still
// empty. A refusal or an edit that fails ends it.
bool ToolNodeConfigs::DemandNodes(std::vector<Domain::P1Node> &nodes) {
    while (HasChoice() && GetNodes(nodes)) {
        if (!nodes.empty()) {
            return true;
        }
        const std::string question = "The configuration \"" + Frame->GetSelectedConfigName() +
                                     "\" has no nodes yet.\n\nChoose vessels, sources and receivers now?";
        if (ShowWarningBox(question, App::MessageButtons::YesNo) != App::MessageResult::Yes || !Edit()) {
            break;
        }
    }
    return false;
}

bool ToolNodeConfigs::Edit() {
    const std::string file = tool_.firstFile();
    if (file.empty()) {
        ShowErrorBox("Select at least one P1 file before editing the configuration");
        return false;
    }
    const TWaitCursor wait;
    if (!HasChoice()) {
        return false;
    }
    if (!NodeConfigFormFactory(window_, tool_.editorCaption)
             .EditSingleNodeConfig(manager_, store_, Frame->GetSelectedConfigName(),
                                   Domain::NodeSelectionMode::AnyNumber, file, project_.GetP1ReaderParms())) {
        return false;
    }
    // Reached only when the editor reports success; a cancelled edit doesn't notify the tool.
    tool_.changed();
    return true;
}

void ToolNodeConfigs::OnNewConfig(Domain::QCType, const std::string &name) {
    MakeNodeConfig(*Frame, store_, name);
    tool_.changed();
}

void ToolNodeConfigs::OnDeleteConfig(Domain::QCType, const std::string &name) {
    DeleteNodeConfig(*Frame, store_, name);
    tool_.changed();
}

} // namespace Gui
