#pragma once

#include "gui/frames/tool_frame.h"

class QLineEdit;

namespace Gui {

/// The window that joins P1 files end to end.
class TConcatForm : public ToolFrame {
  public:
    TConcatForm(QWidget *owner, App::ApplicationData *appData);

    QLineEdit *OutputFile;
    QToolButton *OutputFileBtn;

  protected:
    void StartProcessing() override;
    void ShowProgress(const App::ProcessProgress &progress) override;
    void OnProcessFinished(App::ThreadableProcess &) override;
    void OnFileListChanged() override;

  private:
    void OutputFileBtnClick();
};

} // namespace Gui
