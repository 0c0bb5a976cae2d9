#pragma once

#include "gui/frames/tool_frame.h"

class QCheckBox;
class QLineEdit;
class QRadioButton;
class QTabWidget;
class QToolButton;

namespace Gui {

class HintLabel;
class TagCombo;

/// The window of the intersect tool.
class TIntersect : public ToolFrame {
  public:
    TIntersect(QWidget *owner, App::ApplicationData *appData);

    QToolButton *BrowseSPSButton;
    TagCombo *P1Rec; ///< tagged with the node types
    QCheckBox *IncludeSPSType;
    QCheckBox *Reverse;
    QRadioButton *OutputFormatText;
    QRadioButton *OutputFormatOmega;
    QLineEdit *OutputFile;
    HintLabel *OutputFileHint;
    QToolButton *OutputFileBtn;
    QTabWidget *OutputPageControl;
    TLogViewFrame *ReportFrame;

  protected:
    void StartProcessing() override;
    void StoreOptions(App::TarvomiProject &project) const override { project.intersect = GetOptions(); }
    void BrowseP1ButtonClick() override;
    void ShowProgress(const App::ProcessProgress &progress) override;
    void OnProcessFinished(App::ThreadableProcess &process) override;
    void OnFileListChanged() override;

  private:
    void Arrange();
    Domain::IntersectParms GetOptions() const;
    void UpdateOutputFileHint();
    void OutputFileBtnClick();
    /// Asks when the first P1 file doesn't have the chosen record.
    bool ConfirmRecord();
};

} // namespace Gui
