#pragma once

#include "epsg_gui/manager/crs_manager_mediator.h"
#include "epsg_gui/pickers/first_file_crs.h"
#include "foundation/ui_services.h"
#include "gui/frames/parameter_file_menu.h"
#include "gui/frames/tool_frame.h"
#include "tools/split/split_files_process_parms.h"

#include <QPointer>

class QLabel;
class QTabWidget;
class TDialog;
class TLogView;

namespace Gui {

class SplitOptionsFrame;
class SplitReportFrame;
class TCRSSelectionFrame;

/// The window of the tool that splits files by location. It keeps its parameters in split projects of its own.
class TSplitFilesForm : public ToolFrame, private ParameterFileMenu::Client {
  public:
    TSplitFilesForm(QWidget *owner, App::ApplicationData *appData);
    ~TSplitFilesForm() override;

    QTabWidget *PageControl;
    SplitOptionsFrame *Options;
    SplitReportFrame *ReportSheet;
    TCRSSelectionFrame *CRSSelectionFrame; ///< hidden while no file is listed
    QPointer<TDialog> NodeQuestion;        ///< of a run that waits for its answer

  protected:
    void StartProcessing() override;
    void OnProcessFinished(App::ThreadableProcess &) override;
    bool QueryClose() override;
    void StoreOptions(App::TarvomiProject &project) const override;
    void BrowseP1ButtonClick() override;
    void OnFileListChanged() override;

  private:
    using NodeAnswer = std::shared_ptr<std::promise<std::optional<int>>>;

    std::string LoadParameters(const App::IniSettings &file) override;
    void SaveParameters(App::IniSettings &file) override;
    void OnProjectChanged() override;
    void OnNewProject() override;

    void Arrange();
    void ShowParms();
    void GetParmsFromForm();
    void BrowsePolyFileBtnClick();
    void BrowseReportFileBtnClick();
    void OpenOutputFolderClick();
    std::string ReportPath() const;

    /// These two tell the user why they fail.
    bool TakeCRS(Domain::SplitFilesProcessParms &parms);
    bool OpenPolygonFile(Domain::SplitFilesProcessParms &parms);
    void StartLogFile();
    void AskForNode(const std::string &prompt, const NodeAnswer &answer);

    Domain::SplitFilesParms parms_;
    CRSManagerMediator crsManager_{this};
    FirstFileCRS firstFile_;
    QLabel *noCRSHint_;
    QPointer<TLogView> polygonMessages_; ///< of the latest reading
    ParameterFileMenu *menu_;
    App::UiLifetime lifetime_;
};

} // namespace Gui
