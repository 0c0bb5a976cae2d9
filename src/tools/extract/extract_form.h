#pragma once

#include "gui/frames/tool_frame.h"
#include "qc/config/config_node_manager.h"
#include "qc/config/config_node_store.h"
#include "qc_gui/nodes/node_config_management_frame.h"
#include "tools/extract/extract_process_parms.h"

class QLineEdit;
class QRadioButton;
class QToolButton;

namespace Gui {

class HintLabel;
class OutputRecordsFrame;
class ReceiverOptionsFrame;
class ShotRangeFrame;

/// The window of the extract tool.
class TExtractForm : public ToolFrame, private NodeConfigManagementFrameObserver {
  public:
    TExtractForm(QWidget *owner, App::ApplicationData *appData);

    TNodeConfigManagementFrame *NodeConfigs;
    QLineEdit *OutputFile;
    HintLabel *OutputFileHint; ///< what the output file rule makes of the first input file
    QToolButton *OutputFileBtn;
    QRadioButton *OutputFormatDelimited;
    QRadioButton *OutputFormatP1;
    OutputRecordsFrame *DelimitedOutputOptions;
    ReceiverOptionsFrame *P1OutputOptions;
    ShotRangeFrame *ShotRangeOptions;

  protected:
    void StartProcessing() override;
    void StoreOptions(App::TarvomiProject &project) const override { project.extract = GetOptions(); }
    void OnFileListChanged() override { UpdateOutputFileHint(); }

  private:
    void Arrange();
    void LoadOptions(const Domain::ExtractParms &parms);
    Domain::ExtractParms GetOptions() const;
    Domain::ExtractProcessParms GetProcessParms() const;
    void UpdateOutputFileHint();
    void OutputFileBtnClick();

    void OnEditConfig(Domain::QCType qcType, const std::string &name) override;
    void OnNewConfig(Domain::QCType qcType, const std::string &name) override;
    void OnDeleteConfig(Domain::QCType qcType, const std::string &name) override;
    bool EditConfig();
    /// Offers to fill a configuration that has none. False when there are none in the end.
    bool ReadNodes(std::vector<Domain::P1Node> &nodes);

    Domain::ConfigNodeManager nodeManager_;
    Domain::ConfigNodeDBManager nodeStore_;
};

} // namespace Gui
