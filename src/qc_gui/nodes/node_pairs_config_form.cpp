/*
 * Lets the user build a list of node pairs from two node lists, by hand or by ticked rules. The
 * manager holds nodes and pairs; the lists only show them, so a change goes to the manager first
 * and `RefreshLists` follows. Selection changes and refreshes start one shared timer, which sets
 * the state of the buttons. The form has two modes, comparison and offsets, which differ in rules,
 * sizes and the receiver group. It edits the manager directly and stores nothing, so undoing after
 * a cancel is left to the caller.
 */
#include "qc_gui/nodes/node_pairs_config_form.h"

#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/text.h"
#include "gui/controls/warning_label.h"
#include "qc/config/config_editing.h"
#include "qc/config/default_pairs.h"
#include "qc_gui/nodes/config_editor_controls.h"
#include "qc_gui/nodes/config_mapping_list_frame.h"
#include "qc_gui/nodes/config_node_list_frame.h"
#include "qc_gui/nodes/missing_nodes_report.h"

#include <cstdint>
#include <utility>

#include <QPushButton>
#include <QSplitter>
#include <QToolButton>

using Domain::AutoConfigCompareParms;
using Domain::AutoConfigOffsetsParms;
using Domain::ConfigNodeManager;
using Domain::NodeList;

namespace Gui {

namespace {

/// Each with each of a whole spread would be millions.
constexpr std::int64_t MostPairsAtOnce = 100000;

/// What the user can tick, and the flags that it stands for.
template <class Parms> struct Rule {
    const char *text;
    bool Parms::*flag;
    // Stays null for a rule that stands for a single flag.
    bool Parms::*secondFlag = nullptr;
};

// The order is that of the tick boxes, and `TickedRules` reads them back by the same index. A row
// can be moved or added as a whole without other changes. "Source separation" is one box for two
// flags.
constexpr Rule<AutoConfigOffsetsParms> OffsetRules[] = {
    {"Vessels to sources", &AutoConfigOffsetsParms::vesselsToSources},
    {"Source separation", &AutoConfigOffsetsParms::sourceSeparation, &AutoConfigOffsetsParms::outerSourceSeparation},
    {"Vessels to streamers", &AutoConfigOffsetsParms::vesselsToStreamers},
    {"Sources to streamers", &AutoConfigOffsetsParms::sourcesToStreamers},
    {"Streamer near separations", &AutoConfigOffsetsParms::streamerNearSeparations},
    {"Streamer mid separations", &AutoConfigOffsetsParms::streamerMidSeparations},
    {"Streamer far separations", &AutoConfigOffsetsParms::streamerFarSeparations},
    {"Outer streamers near separations", &AutoConfigOffsetsParms::outerStreamerNearSeparations},
    {"Outer streamers mid separations", &AutoConfigOffsetsParms::outerStreamerMidSeparations},
    {"Outer streamers far separations", &AutoConfigOffsetsParms::outerStreamerFarSeparations},
    {"Streamer near to far group", &AutoConfigOffsetsParms::streamerNearToFar},
    {"Streamers to tailbuoys", &AutoConfigOffsetsParms::streamersToTailbuoys}};

constexpr Rule<AutoConfigCompareParms> CompareRules[] = {
    {"Vessels", &AutoConfigCompareParms::vessels},     {"Echosounders", &AutoConfigCompareParms::echosounders},
    {"Sources", &AutoConfigCompareParms::sources},     {"Firing Sources", &AutoConfigCompareParms::firingSources},
    {"CMPs", &AutoConfigCompareParms::cmps},           {"Streamers", &AutoConfigCompareParms::streamers},
    {"Tailbuoys", &AutoConfigCompareParms::tailbuoys}, {"Other Nodes", &AutoConfigCompareParms::otherNodes}};

template <class Rules>
AutoConfigGroup *MakeGroup(const char *prefix, const char *title, const Rules &rules, int columns) {
    std::vector<std::string> texts;
    for (const auto &rule : rules) {
        texts.emplace_back(rule.text);
    }
    return new AutoConfigGroup(prefix, title, texts, columns);
}

// Box i belongs to row i, so the group must have been made from the same table. With the offset
// rules, box 1 sets both `sourceSeparation` and `outerSourceSeparation`. A flag that no row names
// keeps the default of `Parms`.
template <class Parms, std::size_t Count>
Parms TickedRules(const AutoConfigGroup &group, const Rule<Parms> (&rules)[Count]) {
    Parms parms;
    for (std::size_t i = 0; i < Count; ++i) {
        parms.*rules[i].flag = group.IsChecked(i);
        if (rules[i].secondFlag) {
            parms.*rules[i].secondFlag = group.IsChecked(i);
        }
    }
    return parms;
}

} // namespace

// The type's name is part of the placement's name, so that the tools don't share one saved
// placement. `placement_` reads `parms_`, as the argument has been moved from, so `parms_` must be
// declared before it.
TNodePairsConfigForm::TNodePairsConfigForm(QWidget *owner, ConfigNodeManager &manager, Parms parms)
    : QDialog(owner), manager_(manager), parms_(std::move(parms)),
      placement_(this, "NodePairsConfigForm" + std::string(ProcessTypeName(parms_.qcType))),
      splitter_(Named<QSplitter>("NodeListsSplitter")) {
    setObjectName("NodePairsConfigForm");
    setWindowTitle(q(parms_.caption));
    resize(IsCompare() ? 1300 : 1230, 805); // without horizontal scroll bars
    placement_.CentreIfNotSaved(owner);
    // Width of the node lists on the left. They get more in a comparison, where they also show the
    // depth sources.
    placement_.EnableSplitterPos(IsCompare() ? 690 : 462);

    FromNodes = new TConfigNodeListFrame("From Nodes", manager, NodeList::From, IsCompare());
    ToNodes = new TConfigNodeListFrame("To Nodes", manager, NodeList::To, IsCompare());
    Pairs = new TConfigMappingListFrame(parms_.qcType, manager);
    AutoConfig = IsCompare() ? MakeGroup("AutoConfigCompare", "Nodes", CompareRules, 2)
                             : MakeGroup("AutoConfigOffsets", "Auto-configure", OffsetRules, 3);

    auto *arrows = new ArrowButtons;
    MoveRightButton = arrows->Add("MoveRightButton", "Include", "next", [this] { Include(); });
    MoveLeftButton = arrows->Add("MoveLeftButton", "Remove", "previous", [this] { Remove(); });
    MoveAllLeftButton = arrows->Add("MoveAllLeftButton", "Remove All", "first", [this] {
        manager_.RemoveAllMappings();
        RefreshLists();
    });
    MoveUpButton = arrows->Add("MoveUpButton", "Move Up", "up", [this] { Pairs->MoveSelectedUp(); });
    MoveDownButton = arrows->Add("MoveDownButton", "Move Down", "down", [this] { Pairs->MoveSelectedDown(); });

    auto *nodes = Named<QWidget>("NodeListsGridPanel");
    auto *nodeLists = new QHBoxLayout(nodes);
    nodeLists->setContentsMargins(0, 0, 0, 0);
    nodeLists->addWidget(FromNodes, 1);
    nodeLists->addWidget(ToNodes, 1);
    auto *pairs = new QWidget;
    auto *pairList = new QHBoxLayout(pairs);
    pairList->setContentsMargins(0, 0, 0, 0);
    pairList->addLayout(arrows);
    pairList->addWidget(Pairs, 1);
    splitter_->addWidget(nodes);
    splitter_->addWidget(pairs);
    // Only the pairs side has a stretch factor, so it takes the extra width when the window grows.
    splitter_->setStretchFactor(1, 1);
    splitter_->setChildrenCollapsible(false);

    auto *groups = new QHBoxLayout;
    groups->addWidget(AutoConfig);
    if (IsCompare()) {
        // Made only for a comparison. For offsets `Receivers` has to be null, as the test further
        // down decides by it whether there are buttons to connect.
        groups->addWidget(Receivers = new ReceiverSelectionGroup(false));
    } else {
        AutoConfig->CheckAll(true);
    }
    groups->addStretch();
    Warnings = new WarningLabel;
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(Warnings);
    layout->addWidget(splitter_, 1);
    layout->addLayout(groups);
    layout->addWidget(MakeOkCancel(this));

    connect(splitter_, &QSplitter::splitterMoved, this, [this](int position) { placement_.SetSplitterPos(position); });
    // A selection change doesn't update the buttons directly. Starting a running timer again just
    // restarts it, so a burst of signals, such as from refreshing three lists, ends in one
    // `UpdateButtons` once control is back in the event loop.
    for (const TConfigNodeListFrame *list : {FromNodes, ToNodes}) {
        connect(list, &TConfigNodeListFrame::SelectionChanged, this, [this] { updateTimer_.start(0); });
    }
    connect(Pairs, &TConfigMappingListFrame::SelectionChanged, this, [this] { updateTimer_.start(0); });
    updateTimer_.setSingleShot(true);
    connect(&updateTimer_, &QTimer::timeout, this, [this] { UpdateButtons(); });
    connect(AutoConfig->BuildButton, &QPushButton::clicked, this, [this] { Build(); });
    if (Receivers) {
        connect(Receivers->ApplyRxSelectionButton, &QPushButton::clicked, this, [this] {
            // The interval is read only when the number fields are complete; otherwise the pairs
            // stay as they are.
            if (HasAllNumbers(Receivers)) {
                manager_.ApplyReceiverMappingSelection(Receivers->GetInterval());
                RefreshLists();
            }
        });
        connect(Receivers->RemoveAllRxButton, &QPushButton::clicked, this, [this] {
            manager_.RemoveReceiverMappings();
            RefreshLists();
        });
    }
    UpdateButtons();
}

void TNodePairsConfigForm::showEvent(QShowEvent *event) {
    QDialog::showEvent(event);
    // The splitter is set here, where the window has its real width, and the pairs get the rest:
    // at a width of 1300 and a position of 690 that is 610.
    const int left = placement_.GetSplitterPos();
    splitter_->setSizes({left, width() - left});
    // `exchange` empties each list as it is reported, so showing the form again reports nothing
    // twice. No logger is passed, so these reports open as windows, the second below the first.
    ReportMissingConfigNodes(this, "From Nodes", std::exchange(parms_.missingFrom, {}));
    ReportMissingConfigNodes(this, "To Nodes", std::exchange(parms_.missingTo, {}));
}

// Refreshing clears the selection in the node lists, so a caller that wants to keep it must read
// it before and set it afterwards. The timer is started here as well, because the number of pairs
// can change without any selection signal.
void TNodePairsConfigForm::RefreshLists() {
    FromNodes->Refresh();
    ToNodes->Refresh();
    Pairs->Refresh();
    updateTimer_.start(0);
}

// Including needs a selection on both sides. Removing all depends on the manager's count, not on a
// selection.
void TNodePairsConfigForm::UpdateButtons() {
    const bool hasPairs = Pairs->GetSelectedCount() > 0;
    const bool hasNodes = FromNodes->GetSelectedCount() > 0 && ToNodes->GetSelectedCount() > 0;
    ArrowButtons::SetEnabled(MoveRightButton, hasNodes, FromNodes);
    ArrowButtons::SetEnabled(MoveLeftButton, hasPairs, Pairs);
    ArrowButtons::SetEnabled(MoveAllLeftButton, manager_.GetMappingCount() > 0, FromNodes);
    ArrowButtons::SetEnabled(MoveUpButton, hasPairs, Pairs);
    ArrowButtons::SetEnabled(MoveDownButton, hasPairs, Pairs);
}

// Pairs the selected nodes and adds the result at the selected pairs. The selections are read
// first, since the refresh in between would lose them.
void TNodePairsConfigForm::Include() {
    const std::vector<int> from = FromNodes->GetSelectedIndexes();
    const std::vector<int> to = ToNodes->GetSelectedIndexes();
    // Multiplied in 64 bits, because 50000 by 50000 nodes gives 2500000000, too much for a 32-bit
    // int. For offsets, 400 by 250 is exactly the limit and still passes, while 400 by 251 is
    // refused before any pair is made. A comparison has no such limit here.
    const auto count = static_cast<std::int64_t>(from.size()) * static_cast<std::int64_t>(to.size());
    if (!IsCompare() && count > MostPairsAtOnce) {
        ShowWarningBox(std::to_string(count) + " pairs are too many at once. Please select fewer nodes.");
        return;
    }
    int first = -1;
    int last = -1;
    const bool hadSelection = Pairs->GetSelectedRange(first, last);
    const auto pairs =
        Domain::PairSelectedNodes(parms_.qcType, FromNodes->GetSelectedNodes(), ToNodes->GetSelectedNodes());
    const int added = manager_.AddMappings(pairs, first);
    RefreshLists();
    FromNodes->SelectIndexes(from);
    ToNodes->SelectIndexes(to);
    // The new pairs go in before the selected ones and push them down: with pairs 5 to 7 selected
    // and 3 added, the same pairs are now 8 to 10. Without an earlier selection there is nothing
    // to restore.
    if (hadSelection) {
        Pairs->SelectRange(first + added, last + added);
    }
    // What the manager didn't add counts as refused: 10 pairs offered and 8 added makes 2. The
    // added ones stay, and the message waits until the lists are up to date.
    if (const std::string refused = Domain::RefusedPairsText(static_cast<int>(pairs.size()) - added);
        !refused.empty()) {
        ShowWarningBox(refused);
    }
}

void TNodePairsConfigForm::Remove() {
    int first = 0;
    int last = 0;
    // The zeros above are never used as a range: without a selected pair nothing is removed.
    if (Pairs->GetSelectedRange(first, last)) {
        manager_.RemoveMappings(first, last);
    }
    RefreshLists();
}

void TNodePairsConfigForm::Build() {
    // With no nodes on one side this stops early, so the present pairs aren't replaced by the
    // result of an empty list.
    if (manager_.GetNodeCount(NodeList::From) == 0 || manager_.GetNodeCount(NodeList::To) == 0) {
        return;
    }
    // The two modes take their nodes from different places: a comparison uses the manager's From
    // and To sets, offsets use the nodes and streamers handed to the form. Selections in the lists
    // play no part in either.
    manager_.ReplaceMappings(
        IsCompare() ? BuildCompareConfig(TickedRules(*AutoConfig, CompareRules),
                                         ConfigNodesToP1Nodes(manager_.GetNodeSet(NodeList::From)),
                                         ConfigNodesToP1Nodes(manager_.GetNodeSet(NodeList::To)))
                    : BuildOffsetsConfig(TickedRules(*AutoConfig, OffsetRules), parms_.nodes, parms_.streamers));
    RefreshLists();
}

} // namespace Gui
