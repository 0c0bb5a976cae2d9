#pragma once

#include "gui/base/window_placement.h"
#include "p1/p1_streamers.h"
#include "qc/config/config_node_manager.h"

#include <string>
#include <vector>

#include <QDialog>
#include <QTimer>

class QSplitter;
class QToolButton;

namespace Gui {

class AutoConfigGroup;
class ReceiverSelectionGroup;
class TConfigMappingListFrame;
class TConfigNodeListFrame;
class WarningLabel;

/// Edits the pairs of a manager's current set, for offsets within one file or for the comparison of two. It works on
/// the manager, whatever the user answers in the end, and stores nothing: see `NodeConfigFormFactory`.
class TNodePairsConfigForm : public QDialog {
  public:
    struct Parms {
        std::string caption;
        Domain::QCType qcType = Domain::QCType::Offsets; ///< or `Compare`
        std::vector<Domain::P1Node> nodes;               ///< of the (first) file, like the streamers
        std::vector<Domain::P1Streamer> streamers;
        std::vector<Domain::P1Node> missingFrom; ///< configured nodes that the files lack; the user is told
        std::vector<Domain::P1Node> missingTo;
    };

    TNodePairsConfigForm(QWidget *owner, Domain::ConfigNodeManager &manager, Parms parms);

    WarningLabel *Warnings = nullptr;
    TConfigNodeListFrame *FromNodes;
    TConfigNodeListFrame *ToNodes;
    TConfigMappingListFrame *Pairs;
    AutoConfigGroup *AutoConfig;                 ///< offset rules, or node types to compare
    ReceiverSelectionGroup *Receivers = nullptr; ///< only for a comparison
    QToolButton *MoveRightButton;
    QToolButton *MoveLeftButton;
    QToolButton *MoveAllLeftButton;
    QToolButton *MoveUpButton;
    QToolButton *MoveDownButton;

  protected:
    void showEvent(QShowEvent *event) override;

  private:
    bool IsCompare() const { return parms_.qcType == Domain::QCType::Compare; }
    void RefreshLists();
    void UpdateButtons();
    void Include();
    void Remove();
    void Build();

    Domain::ConfigNodeManager &manager_;
    QTimer updateTimer_; ///< a selection goes and comes back within one action
    Parms parms_;
    WinParmsMediator placement_;
    QSplitter *splitter_;
};

} // namespace Gui
