#pragma once

#include "epsg_gui/manager/crs_manager_mediator.h"
#include "epsg_gui/pickers/first_file_crs.h"
#include "gui/base/window_placement.h"
#include "gui/frames/parameter_file_menu.h"
#include "gui/frames/tool_frame.h"
#include "qc_gui/nodes/tool_node_configs.h"
#include "tools/postplot/node_plot_parm.h"
#include "tools/postplot/postplot_parms.h"

class QCheckBox;
class QLabel;
class QLineEdit;
class QTabWidget;

namespace Domain {
struct PostplotProcessParms;
}

namespace Gui {

class NodePlotListFrame;
class PostplotOptionsFrame;
class TCRSSelectionFrame;
class WarningLabel;

/// The window of the postplot tool. Its settings are a parameter set, which each run saves.
class TPostPlotForm : public ToolFrame, private ParameterFileMenu::Client {
  public:
    TPostPlotForm(QWidget *owner, App::ApplicationData *appData);
    ~TPostPlotForm() override;

    /// What the controls show.
    Domain::PostPlotParms GetParms() const;

    QTabWidget *MainPageControl;
    QToolButton *OutputDXFButton = nullptr;
    QToolButton *OutputShapeButton = nullptr;
    QToolButton *OutputKMLButton = nullptr;
    QLineEdit *OutputFolder;
    QLineEdit *OutputFileRootName;
    QCheckBox *IncludeCRSInFileName;
    QCheckBox *Metric;
    TCRSSelectionFrame *CRSFrame; ///< hidden while there is no file
    NodePlotListFrame *NodesList = nullptr;

  protected:
    void StartProcessing() override;
    void BrowseP1ButtonClick() override;
    void OnFileListChanged() override;
    void OnProcessFinished(App::ThreadableProcess &process) override;
    bool QueryClose() override;
    void StoreOptions(App::TarvomiProject &project) const override;
    bool event(QEvent *event) override;

  private:
    QWidget *MakeGeneralPage();
    QWidget *MakeCRSPage();
    QToolButton *AddOutput(const char *name, const char *caption, PostplotOptionsFrame *page);
    /// Empty for the project's own.
    void ShowOutputFolder(const std::string &folder);
    bool ShowsProjectsFolder() const;
    /// Edit Project may have changed the folders.
    void FollowProject();
    void ShowParms(const Domain::PostPlotParms &parms);
    void ShowCRS();
    void ShowNodes();
    bool CheckRun(Domain::PostplotProcessParms &parms);
    /// Asks before maps are replaced, but only once for the project's maps of that name in that folder.
    bool MayReplaceMaps(const Domain::PostplotProcessParms &parms);

    bool MayLeave() override;
    std::string LoadParameters(const App::IniSettings &file) override;
    void SaveParameters(App::IniSettings &file) override;
    void TakeFromShared(const App::IniSettings &file, bool hasOwn) override;

    Domain::PostPlotParms parms_; ///< as loaded, for what no control shows
    App::ProjectPaths folders_;   ///< of the project, when the output folder was shown
    std::vector<PostplotOptionsFrame *> pages_;
    QLabel *noCRSHint_;
    WarningLabel *noCRSWarning_;
    WinParmsMediator placement_{this, "FormLocation"};
    ToolNodeConfigs nodeConfigs_;
    CRSManagerMediator crsManager_{this};
    FirstFileCRS firstFile_;
    Domain::EPSG::EPSG_DB *fileDatabase_ = nullptr; ///< of `firstFile_`
    int fileCRSCode_ = 0;
    ParameterFileMenu *menu_;
};

} // namespace Gui
