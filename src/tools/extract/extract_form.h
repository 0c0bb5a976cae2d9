/*
 * Declares the extract tool's window, which plugs into ToolFrame through three overrides: one
 * starts the run, one stores the options in the project and one follows changes of the file list.
 * The widgets hold the options while the window is open; there is no second copy to keep in step.
 */
#pragma once

#include "gui/frames/tool_frame.h"
#include "qc_gui/nodes/tool_node_configs.h"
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
class TExtractForm : public ToolFrame {
  public:
    TExtractForm(QWidget *owner, App::ApplicationData *appData);

    // Null until the constructor's body points it at the frame of nodeConfigs_.
    TNodeConfigManagementFrame *NodeConfigs = nullptr;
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
    // Replaces the project's whole extract part, so GetOptions has to fill in everything worth
    // keeping.
    void StoreOptions(App::TarvomiProject &project) const override { project.extract = GetOptions(); }
    void OnFileListChanged() override { UpdateOutputFileHint(); }

  private:
    void Arrange();
    void LoadOptions(const Domain::ExtractParms &parms);
    Domain::ExtractParms GetOptions() const;
    Domain::ExtractProcessParms GetProcessParms() const;
    void UpdateOutputFileHint();
    void OutputFileBtnClick();

    ToolNodeConfigs nodeConfigs_;
};

} // namespace Gui
