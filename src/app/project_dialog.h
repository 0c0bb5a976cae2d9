#pragma once

#include "project/qc_type_table.h"
#include "project/tarvomi_project.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

#include <QDialog>

class QCheckBox;
class QGridLayout;
class QGroupBox;
class QLabel;
class QLineEdit;
class QScrollArea;
class QToolButton;

namespace Gui {

class TSeqParmsFrame;
class TagCombo;

/// Edits the main parameters of a project and its link to the cloud. OK makes the project's folders but writes no
/// project file: the caller takes the values with `GetParms` and saves them.
class TProjectDialog : public QDialog {
  public:
    /// For a new project, with a name and a folder proposed: OK is all that a user has to press.
    explicit TProjectDialog(QWidget *owner);
    /// For an existing one, whose file this is.
    TProjectDialog(QWidget *owner, const App::TarvomiProject &project, const std::string &fileName);

    /// What the dialog doesn't show stays as it is.
    void GetParms(App::TarvomiProjectMainParms &mainParms, Domain::HalvoParms &cloudQC) const;
    void accept() override;

    QLineEdit *ProjectName;
    QCheckBox *UseDefaultFolderNames;
    QLineEdit *HalvoRootFolder;
    QLineEdit *P1Folder;
    QLineEdit *DatabaseFolder;
    QLineEdit *OutputFolder;
    QLineEdit *ReportFolder;

    QCheckBox *SeqTime;
    QWidget *YearPanel;
    QLineEdit *StartDate;
    TSeqParmsFrame *SeqPanel;
    TSeqParmsFrame *LineNumberPanel;
    TSeqParmsFrame *LineTypePanel;
    QLineEdit *ShotCountForNodeSearchEdit;
    QCheckBox *AllowShortLines;
    QCheckBox *AllowWaypointsAfterHeader;

    QCheckBox *HalvoProcessingActive;
    TagCombo *HalvoDeployment;
    QWidget *HalvoOptionsPanel;
    QCheckBox *HalvoSendStatusReports;
    QGroupBox *HalvoEmailOptionsGroupBox;
    QLineEdit *HalvoEmailList;
    QLineEdit *HalvoProjectTitle;
    QLineEdit *HalvoProjectName;

  private:
    struct FolderRow {
        QLabel *label;
        QLineEdit *edit;
        QToolButton *button;
    };
    /// A type of QC that the cloud service may show, with its acceptance tests where it has any.
    struct QCTypeBoxes {
        const Domain::QCTypeInfo &info;
        QCheckBox *type;
        QCheckBox *acceptanceTests;
    };

    TProjectDialog(QWidget *owner, const char *caption, std::string fileName);
    QLayout *ArrangeFolders();
    QLayout *ArrangeLineNames();
    QLayout *ArrangeReaderOptions();
    void ArrangeCloudOptions();
    QGroupBox *MakeQCTypeBoxes();
    FolderRow AddFolderRow(QGridLayout *grid, const char *caption, QLineEdit *edit, const char *buttonName);
    void ShowValues(const App::TarvomiProjectMainParms &mainParms, const Domain::HalvoParms &cloudQC);
    void UpdateControls();
    App::ProjectPaths GetFolders() const;
    void ShowFolders(const App::ProjectPaths &paths);
    void ProposeFolders();
    void HalvoProcessingActiveClick();
    void ProjectNameChange();
    void BrowseFolder(const FolderRow &row);
    void LineTypeNamesButtonClick();
    void SendTestStatusReport(bool send);
    bool ValidateAndCreateFolders();
    bool ValidateName(const std::string &name);
    bool ValidateWholePaths();
    bool CreateFolder(const std::string &folder, QWidget *control);

    std::map<const QLineEdit *, std::string> shownFolders_; ///< as the dialog opened
    std::string fileName_;                                  ///< of the edited project, empty for a new one
    QScrollArea *scroller_ = nullptr;
    bool updating_ = false;
    std::string proposedP1Folder_;                   ///< follows the project's name until the user changes it
    std::optional<App::ProjectPaths> formerFolders_; ///< while those of the cloud stand in their place
    Domain::P1LineTypeMappings mappings_;
    std::vector<FolderRow> folderRows_; ///< root folder, then in the order of the project's folders
    std::vector<QCTypeBoxes> qcTypeBoxes_;
};

} // namespace Gui
