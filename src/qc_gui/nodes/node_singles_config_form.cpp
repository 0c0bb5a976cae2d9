/*
 * A dialog that moves nodes between the available and the configured ones, with the manager as the
 * only holder of the lists' content. An action first changes the manager, then calls `Refresh`,
 * and only then selects rows by index, since the indexes count in the changed list. Selection
 * signals of both lists start a timer of zero length, so that the arrow buttons are updated once,
 * after the action. The manager is held by reference and has to outlive the dialog.
 */
#include "qc_gui/nodes/node_singles_config_form.h"

#include "gui/base/number_fields.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/text.h"
#include "gui/controls/virtual_list.h"
#include "gui/controls/warning_label.h"
#include "qc_gui/nodes/config_editor_controls.h"
#include "qc_gui/nodes/config_node_list_frame.h"
#include "qc_gui/nodes/missing_nodes_report.h"

#include <utility>

#include <QCheckBox>
#include <QPushButton>
#include <QToolButton>

using Domain::ConfigNodeManager;
using Domain::NodeList;
using Domain::NodeType;

namespace Gui {

namespace {

// A check box caption of the automatic configuration and the node type that it adds.
struct TypeRule {
    const char *text;
    NodeType type;
};

// The position in this table links a check box to its type: `RuleTexts` hands out the captions in
// this order and `Build` asks for the check marks by the same index. `Build` also adds the types
// in this order.
constexpr TypeRule TypeRules[] = {{"Vessels", NodeType::Vessel},    {"Echosounders", NodeType::Echo},
                                  {"Sources", NodeType::Source},    {"Firing Sources", NodeType::FiringSource},
                                  {"CMPs", NodeType::CMP},          {"Streamers", NodeType::Streamer},
                                  {"Tailbuoys", NodeType::Tailbuoy}};

std::vector<std::string> RuleTexts() {
    std::vector<std::string> texts;
    for (const TypeRule &rule : TypeRules) {
        texts.emplace_back(rule.text);
    }
    return texts;
}

} // namespace

TNodeSinglesConfigForm::TNodeSinglesConfigForm(QWidget *owner, const std::string &caption, ConfigNodeManager &manager,
                                               Domain::NodeSelectionMode mode, std::vector<Domain::P1Node> missingNodes)
    : QDialog(owner), AvailableNodes(new TConfigNodeListFrame("Available Nodes", manager, NodeList::Available, true)),
      Configuration(new TConfigNodeListFrame("Configuration", manager, NodeList::Configured, true)),
      AutoConfigNodes(new AutoConfigGroup("AutoConfigNodes", "Nodes", RuleTexts(), 2)),
      Receivers(new ReceiverSelectionGroup(true)), manager_(manager), mode_(mode),
      missingNodes_(std::move(missingNodes)) {
    setObjectName("NodeSinglesConfigForm");
    setWindowTitle(q(caption));
    resize(793, 621);
    placement_.CentreIfNotSaved(owner);

    auto *arrows = new ArrowButtons;
    MoveRightButton = arrows->Add("MoveRightButton", "Include", "next", [this] { Include(); });
    MoveAllRightButton = arrows->Add("MoveAllRightButton", "Include All", "last", [this] {
        manager_.IncludeAllNodes();
        Refresh();
    });
    MoveLeftButton = arrows->Add("MoveLeftButton", "Remove", "previous", [this] { Remove(); });
    MoveAllLeftButton = arrows->Add("MoveAllLeftButton", "Remove All", "first", [this] {
        manager_.RemoveAllNodes();
        Refresh();
    });
    MoveUpButton = arrows->Add("MoveUpButton", "Move Up", "up", [this] { Move(&ConfigNodeManager::MoveNodesUp); });
    MoveDownButton =
        arrows->Add("MoveDownButton", "Move Down", "down", [this] { Move(&ConfigNodeManager::MoveNodesDown); });

    auto *lists = new QHBoxLayout;
    lists->addWidget(AvailableNodes, 1);
    lists->addLayout(arrows);
    lists->addWidget(Configuration, 1);
    auto *groups = new QHBoxLayout;
    groups->addWidget(AutoConfigNodes, 1);
    groups->addWidget(Receivers, 1);
    Warnings = new WarningLabel;
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(Warnings);
    layout->addLayout(lists, 1);
    layout->addLayout(groups);
    layout->addWidget(MakeOkCancel(this));

    // With a single node there is nothing to order or to move in bulk. The two plain arrows stay,
    // and `Remove` then empties the configuration without looking at the selection.
    if (mode == Domain::NodeSelectionMode::OneNode) {
        AvailableNodes->SetMultiSelect(false);
        Configuration->SetMultiSelect(false);
        for (QToolButton *button : {MoveAllRightButton, MoveAllLeftButton, MoveUpButton, MoveDownButton}) {
            button->hide();
        }
        Receivers->HideSelection();
    }
    // The box has to take the manager's value before the first `Refresh` below, which writes the
    // state of the box back into the manager.
    Receivers->ShowRxInLists->setChecked(manager.GetShowReceivers());
    AutoConfigNodes->CheckAll(true);

    // Starting the timer again while it waits only restarts it, so several selection changes in a
    // row lead to one `UpdateButtons`, when control is back in the event loop.
    updateTimer_.setSingleShot(true);
    connect(&updateTimer_, &QTimer::timeout, this, [this] { UpdateButtons(); });
    for (const TConfigNodeListFrame *list : {AvailableNodes, Configuration}) {
        connect(list, &TConfigNodeListFrame::SelectionChanged, this, [this] { updateTimer_.start(0); });
    }
    // Not `activated`: Enter presses OK.
    connect(AvailableNodes->NodeList, &VirtualList::doubleClicked, this, [this] { Include(); });
    connect(Configuration->NodeList, &VirtualList::doubleClicked, this, [this] { Remove(); });
    connect(AutoConfigNodes->BuildButton, &QPushButton::clicked, this, [this] { Build(); });
    connect(Receivers->ShowRxInLists, &QCheckBox::clicked, this, [this] { Refresh(); });
    connect(Receivers->ApplyRxSelectionButton, &QPushButton::clicked, this, [this] {
        // Receivers and lists stay as they are when the number fields don't pass this check.
        if (HasAllNumbers(Receivers)) {
            manager_.ApplyReceiverSelection(Receivers->GetInterval());
            Refresh();
        }
    });
    connect(Receivers->RemoveAllRxButton, &QPushButton::clicked, this, [this] {
        manager_.RemoveAllReceivers();
        Refresh();
    });
    Refresh();
    // `Refresh` has only started the timer; this call sets the buttons before the dialog is first
    // seen.
    UpdateButtons();
}

// The exchange leaves the member empty, so the missing nodes are handed over at the first showing
// and not again when the dialog is hidden and shown once more.
void TNodeSinglesConfigForm::showEvent(QShowEvent *event) {
    QDialog::showEvent(event);
    ReportMissingConfigNodes(this, {}, std::exchange(missingNodes_, {}));
}

// The receiver setting goes to the manager first, so that both lists are refreshed under it.
// Selections that should survive have to be set again by the caller, afterwards.
void TNodeSinglesConfigForm::Refresh() {
    manager_.SetShowReceivers(Receivers->ShowRxInLists->isChecked());
    AvailableNodes->Refresh();
    Configuration->Refresh();
    updateTimer_.start(0);
}

// The single arrows depend on a selection in their source list, the two for all nodes on the
// manager's counts, whatever is selected.
void TNodeSinglesConfigForm::UpdateButtons() {
    const bool hasConfigured = Configuration->GetSelectedCount() > 0;
    ArrowButtons::SetEnabled(MoveRightButton, AvailableNodes->GetSelectedCount() > 0, AvailableNodes);
    ArrowButtons::SetEnabled(MoveAllRightButton, manager_.GetNodeCount(NodeList::Available) > 0, Configuration);
    ArrowButtons::SetEnabled(MoveLeftButton, hasConfigured, Configuration);
    ArrowButtons::SetEnabled(MoveAllLeftButton, manager_.GetNodeCount(NodeList::Configured) > 0, AvailableNodes);
    ArrowButtons::SetEnabled(MoveUpButton, hasConfigured, Configuration);
    ArrowButtons::SetEnabled(MoveDownButton, hasConfigured, Configuration);
}

// Adds the selected available nodes at the first selected row of the configuration; -1 stands for
// no such row. Both selections are read before the manager changes. With rows 2 and 4 selected and
// three nodes added, the manager gets row 2, and rows 5 and 7 are selected afterwards.
void TNodeSinglesConfigForm::Include() {
    const std::vector<Domain::ConfigNode> nodes = AvailableNodes->GetSelectedNodes();
    std::vector<int> selected = Configuration->GetSelectedIndexes();
    manager_.IncludeNodes(nodes, selected.empty() ? -1 : selected.front());
    Refresh();
    // The same nodes as before, now below the new ones.
    for (int &index : selected) {
        index += static_cast<int>(nodes.size());
    }
    Configuration->SelectIndexes(selected);
}

void TNodeSinglesConfigForm::Remove() {
    if (mode_ == Domain::NodeSelectionMode::OneNode) {
        manager_.RemoveAllNodes();
    } else {
        manager_.RemoveNodes(Configuration->GetSelectedNodes());
    }
    Refresh();
}

// The operation returns the rows where the moved nodes are now. Selecting these lets the user
// press the button repeatedly to carry the same nodes further.
void TNodeSinglesConfigForm::Move(std::vector<int> (ConfigNodeManager::*operation)(NodeList,
                                                                                   const std::vector<int> &)) {
    const std::vector<int> moved = (manager_.*operation)(NodeList::Configured, Configuration->GetSelectedIndexes());
    Refresh();
    Configuration->SelectIndexes(moved);
}

// Every checked type is given the same row, the first selected one, which is negative without a
// selection. The growth of the list then tells where that row's node has gone: with row 2 selected
// and a count that rises from 5 to 9, row 6 is selected. Of a multiple selection only this first
// node stays selected.
void TNodeSinglesConfigForm::Build() {
    const int row = Configuration->GetFirstSelectedIndex();
    const int countBefore = manager_.GetNodeCount(NodeList::Configured);
    for (std::size_t i = 0; i < std::size(TypeRules); ++i) {
        if (AutoConfigNodes->IsChecked(i)) {
            manager_.IncludeNodesOfType(TypeRules[i].type, row);
        }
    }
    Refresh();
    if (row >= 0) {
        Configuration->SelectIndexes({row + manager_.GetNodeCount(NodeList::Configured) - countBefore});
    }
}

} // namespace Gui
