#pragma once

#include "gui/base/window_placement.h"
#include "qc/config/config_node_manager.h"

#include <string>
#include <vector>

#include <QDialog>
#include <QTimer>

class QToolButton;

namespace Gui {

class AutoConfigGroup;
class ReceiverSelectionGroup;
class TConfigNodeListFrame;
class WarningLabel;

/// Chooses the nodes of a configuration among those of a file. It works on the manager's lists, whatever the user
/// answers in the end, and stores nothing: see `NodeConfigFormFactory`.
class TNodeSinglesConfigForm : public QDialog {
  public:
    /// The missing nodes are those of the configuration that the file lacks; the user is told.
    TNodeSinglesConfigForm(QWidget *owner, const std::string &caption, Domain::ConfigNodeManager &manager,
                           Domain::NodeSelectionMode mode, std::vector<Domain::P1Node> missingNodes);

    WarningLabel *Warnings = nullptr;
    TConfigNodeListFrame *AvailableNodes;
    TConfigNodeListFrame *Configuration;
    AutoConfigGroup *AutoConfigNodes;
    ReceiverSelectionGroup *Receivers;
    QToolButton *MoveRightButton;
    QToolButton *MoveAllRightButton;
    QToolButton *MoveLeftButton;
    QToolButton *MoveAllLeftButton;
    QToolButton *MoveUpButton;
    QToolButton *MoveDownButton;

  protected:
    void showEvent(QShowEvent *event) override;

  private:
    void Refresh();
    void UpdateButtons();
    void Include();
    void Remove();
    void Move(std::vector<int> (Domain::ConfigNodeManager::*operation)(Domain::NodeList, const std::vector<int> &));
    void Build();

    Domain::ConfigNodeManager &manager_;
    QTimer updateTimer_; ///< a selection goes and comes back within one action
    const Domain::NodeSelectionMode mode_;
    std::vector<Domain::P1Node> missingNodes_;
    WinParmsMediator placement_{this, "NodeSinglesConfigForm"};
};

} // namespace Gui
