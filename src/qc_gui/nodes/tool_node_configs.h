#pragma once

#include "gui/base/window_project.h"
#include "p1/p1_node.h"
#include "qc/config/config_node_manager.h"
#include "qc/config/config_node_store.h"
#include "qc_gui/nodes/node_config_management_frame.h"

#include <functional>

namespace Gui {

/// The node configurations of a tool that works on single nodes: choosing, editing, making and deleting them. A member
/// of the tool's window, which gives `Frame` its place and calls `Show`.
class ToolNodeConfigs : private NodeConfigManagementFrameObserver {
  public:
    struct Tool {
        Domain::QCType type;
        std::string editorCaption;
        std::function<std::string()> firstFile; ///< whose nodes the editor offers; empty without files
        std::function<void()> changed = [] {};  ///< the user has chosen another one, or edited it
    };

    ToolNodeConfigs(QWidget *window, App::WindowProject project, Tool tool);

    void Show(const std::string &name) { ShowNodeConfigs(*Frame, store_, name); }
    /// Of the chosen one. False when it can't be read, and the user has been told, or when he cancels.
    bool GetNodes(std::vector<Domain::P1Node> &nodes);
    /// For a run: offers to fill one that is empty. False when there are none in the end.
    bool DemandNodes(std::vector<Domain::P1Node> &nodes);

    TNodeConfigManagementFrame *const Frame;

  private:
    /// Reads the list again when that had failed, or was cancelled.
    bool HasChoice();
    bool Edit();
    void OnEditConfig(Domain::QCType, const std::string &) override { Edit(); }
    void OnNewConfig(Domain::QCType, const std::string &name) override;
    void OnDeleteConfig(Domain::QCType, const std::string &name) override;

    QWidget *const window_;
    const App::WindowProject project_;
    const Tool tool_;
    Domain::ConfigNodeManager manager_;
    Domain::ConfigNodeDBManager store_;
};

} // namespace Gui
