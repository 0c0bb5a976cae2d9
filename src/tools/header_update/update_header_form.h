#pragma once

#include "gui/frames/tool_frame.h"

class QLabel;
class QLineEdit;

namespace Gui {

/// The window that gives P1 files another header. It keeps no log and no options.
class TUpdateHeaderForm : public ToolFrame {
  public:
    TUpdateHeaderForm(QWidget *owner, App::ApplicationData *appData);

    QLineEdit *HeaderFile;
    QToolButton *HeaderFileBtn;
    QLineEdit *OutputFileNameModifier;
    QLabel *ProcessingFile;

  protected:
    void StartProcessing() override;
    void ShowProgress(const App::ProcessProgress &progress) override;
    void OnProcessFinished(App::ThreadableProcess &process) override;

  private:
    void HeaderFileBtnClick();
};

} // namespace Gui
