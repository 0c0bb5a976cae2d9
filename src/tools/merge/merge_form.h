#pragma once

#include "gui/frames/parameter_file_menu.h"
#include "gui/frames/tool_frame.h"
#include "qc/config/config_node_store.h"
#include "tools/merge/merge_process.h"

#include <QPointer>

class QSplitter;
class TLogView;

namespace Gui {

class MergeOptionsFrame;
class TMergeImageForm;

/// The window of the merge tool. It keeps the last analysis, with the tie points that the user has moved on the plot,
/// and hands a copy to each run as long as the selected files, the merge record and the matching of names are the same.
class TMergeForm : public ToolFrame, private ParameterFileMenu::Client {
  public:
    TMergeForm(QWidget *owner, App::ApplicationData *appData);
    ~TMergeForm() override;

    QToolButton *PlotButton;
    QToolButton *RevertButton;
    MergeOptionsFrame *ParmPanel;
    VirtualList *Info;               ///< the tie points
    TMergeImageForm *Plot = nullptr; ///< until it is first shown

  protected:
    void StartProcessing() override { Start(Domain::MergeGoal::Write); }
    void OnProcessFinished(App::ThreadableProcess &process) override;
    void OnFileListChanged() override;
    bool QueryClose() override;
    bool event(QEvent *event) override;

  private:
    /// What an analysis was made of.
    struct Basis {
        std::vector<std::string> files;
        Domain::ConfigNode mergeRecord;
        std::pair<int, int> nameColumns; ///< zeros when names aren't matched
        bool operator==(const Basis &) const = default;
    };

    std::string LoadParameters(const App::IniSettings &file) override;
    void SaveParameters(App::IniSettings &file) override;
    void OnProjectChanged() override;

    void Arrange();
    void SetUpTieList();
    std::string TieText(int row, int column) const;
    /// Edit Project may have changed the folders.
    void FollowProject();
    void ReadControls();
    bool ReadMergeRecord();
    void SelectRecordClick();
    std::string FindProblem(const std::vector<Domain::P1FileDetails> &files) const;
    void Start(Domain::MergeGoal goal);
    void OpenLog();
    void CloseLog();
    void ShowPlot();
    void ShowTiePoints();
    void PickTiePoint(int line, int point);
    void RevertButtonClick();
    void ZoomToPoint();

    Domain::MergeParms parms_;
    App::ProjectPaths folders_ = Project->main.Paths; ///< as last followed
    Domain::MergeAnalysis analysis_;
    Basis basis_;
    Domain::MergeGoal goal_ = Domain::MergeGoal::Analyse; ///< of the last run
    Domain::ConfigNodeDBManager nodeDB_;
    ParameterFileMenu *menu_;
    QSplitter *splitter_;
    QPointer<TLogView> logView_;
    std::string logPath_;
};

} // namespace Gui
