#pragma once

#include "gui/base/window_project.h"
#include "gui/frames/window_run.h"
#include "qc/replay/streamer_shape_plotter.h"

#include <memory>
#include <vector>

#include <QWidget>

class QCheckBox;
class QComboBox;
class QLabel;
class QLineEdit;
class QProgressBar;
class QToolButton;

namespace Gui {

class FileSelectionMediator;
class TStreamerShapeImageForm;

/// The streamer-shape tool: reads one P1 file, lets the user choose what of it to see, and plots that in its image
/// window. Closing stops a reading first.
class TStreamerShape : public QWidget {
  public:
    TStreamerShape(QWidget *owner, App::ApplicationData *appData);
    ~TStreamerShape() override;

    bool IsReading() const { return run_.IsRunning(); }
    TStreamerShapeImageForm &ImageForm() { return *imageForm_; }

    QToolButton *RunBtn;
    QToolButton *PlotBtn;
    QToolButton *PrinterSetupBtn;
    QToolButton *PrintBtn;
    QToolButton *ExitBtn;
    QLineEdit *P1File;
    QComboBox *P1FileInZip;
    QToolButton *P1FileBtn;
    std::vector<QCheckBox *> VesselBoxes;   ///< by slot
    std::vector<QCheckBox *> StreamerBoxes; ///< by slot
    std::vector<QCheckBox *> TailbuoyBoxes; ///< by slot
    QCheckBox *GChkBox;                     ///< the source
    QCheckBox *SPNumbers;
    QLineEdit *SPNumInt;
    QCheckBox *RXNumbers;
    QLineEdit *RXNumInt;
    QLabel *FSP;
    QLabel *LSP;
    QLineEdit *FGSP;
    QLineEdit *LGSP;
    QLineEdit *Spinc;
    QLineEdit *StreamerRotation;
    QWidget *ProgressPanel;
    QLabel *SPLabel;
    QProgressBar *ProgressBar;

  protected:
    void closeEvent(QCloseEvent *event) override;

  private:
    QLayout *CreateButtons();
    QLayout *CreateFileRow();
    QLayout *CreateSelectionBoxes();
    QWidget *CreateLabelsGroup();
    QWidget *CreateRangeGroup();
    QWidget *CreateProgressPanel();
    void LoadSettings();
    void SaveSettings();

    void P1FileBtnClick();
    void RunBtnClick();
    void ShowProgress(const App::ProcessProgress &progress);
    void ReadFinished(App::ThreadableProcess &process);
    void ShowData();
    void PlotBtnClick();
    StreamerShapeSelection GetSelection() const;

    App::ApplicationData *const appData_;
    App::WindowProject project_;
    std::unique_ptr<FileSelectionMediator> mediator_;
    Domain::StreamerShapeData data_;
    std::string fileName_; ///< of the data, without its folder
    int rotation_ = 0;     ///< that the data's streamers have, in degrees clockwise
    std::unique_ptr<TStreamerShapeImageForm> imageForm_;
    App::Logger logger_{false}; ///< leads nowhere: the tool has no log
    WindowRun run_;
};

} // namespace Gui
