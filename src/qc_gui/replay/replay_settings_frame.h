#pragma once

#include "gui/frames/graphics_files_list_frame.h"
#include "qc/replay/replay_data.h"

#include <array>
#include <memory>
#include <string>

#include <QWidget>

class QButtonGroup;
class QCheckBox;
class QComboBox;
class QLabel;
class QLineEdit;
class QPlainTextEdit;
class QPushButton;
class QSlider;

namespace Gui {

class ColourButton;
class FileSelectionMediator;

/// The controls of the replay window below its buttons. It shows and gives the settings, and says which kind the user
/// has changed.
class TReplaySettingsFrame : public QWidget, private GraphicsFilesListFrameObserver {
    Q_OBJECT

  public:
    /// The dialogs open in that folder. A browsed file of no known format is taken only with `assumeP190`.
    TReplaySettingsFrame(const std::string &projectFolder, bool assumeP190);
    ~TReplaySettingsFrame() override;

    /// Both leave the image window's placement alone.
    void LoadSettings(const Domain::ReplayParms &parms);
    void StoreSettings(Domain::ReplayParms &parms) const;

    std::array<std::string, 2> GetFilePaths() const;
    Domain::ReplayOptions GetDisplayOptions() const;
    /// Without decimals; 0 for none.
    int GetFromSP() const;
    int GetSPInterval() const;
    /// Milliseconds from shot to shot.
    int GetTimerInterval() const;
    Domain::WaypointParms GetWaypoints() const;
    void ShowWaypoints(const Domain::WaypointParms &waypoints);
    /// None has `plot` unless Plot Graphics is ticked.
    std::vector<App::GraphicsFileAttributes> GetGraphicsFilesToPlot() const;
    void UntickGraphicsFile(const std::string &fileName);
    /// As entered; they are stored as whole degrees.
    App::BoundingBox GetCoastlineLimits() const;

    QLineEdit *FromSP;

  signals:
    void OptionsChanged();
    void PaceChanged();
    void GraphicsChanged();
    /// For a limit, when it has been entered whole.
    void CoastlineChanged();

  private:
    QWidget *MakeFilesAndPace(const std::string &projectFolder);
    QWidget *MakeWaypoints();
    QWidget *MakeDisplay();
    QLayout *MakeDepths();
    QWidget *MakeGraphics(const std::string &projectFolder);
    QWidget *MakeCoastline();
    QCheckBox *MakeOption(const char *name, const char *caption);
    QLineEdit *MakeOptionEdit(const char *name);

    void BrowseForFile(FileSelectionMediator &mediator);
    void SPIntervalChange();
    void UpdateControls();
    void OnGraphicsFilesChanged() override;
    void OnGraphicsFileAttributesChanged() override;

    const bool assumeP190_;
    std::array<std::unique_ptr<FileSelectionMediator>, 2> fileMediators_;
    QLineEdit *spInterval_;
    QLineEdit *gridE_;
    QLineEdit *gridN_;
    QSlider *replaySpeed_;
    QLabel *speed_;
    QButtonGroup *waypoints_;
    QPlainTextEdit *waypointList_;

    std::vector<std::pair<QCheckBox *, bool Domain::ReplayDisplayFlags::*>> displayBoxes_;
    std::array<QCheckBox *, 2> displayFiles_;
    QCheckBox *freezeGrid_;
    QCheckBox *plotStreamerDepths_;
    QLineEdit *depthMin_;
    QLineEdit *depthMax_;
    std::array<ColourButton *, Domain::ReplayOptions::DepthBands> depthColours_;

    QCheckBox *plotGraphics_;
    QPushButton *purgeGraphics_;
    TGraphicsFilesListFrame *graphicsFrame_;
    QCheckBox *plotCoastline_;
    QWidget *coastlinePanel_;
    QComboBox *coastlineResolution_;
    QComboBox *coastlineLimits_;
    std::array<QLineEdit *, 4> limitEdits_; ///< in the order of a `BoundingBox`
};

} // namespace Gui
