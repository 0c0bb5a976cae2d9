/*
 * Lets the user enter or edit the parameters of a project and closes with OK only when they have
 * been checked and the folders exist. The constructors for a new and an existing project share a
 * third, which builds and connects the controls, and then fill them through ShowValues. Changes
 * lead to UpdateControls, which proposes folders and sets what is enabled, visible and how large
 * the dialog is; `updating_` holds it back while code fills the fields. While cloud processing has
 * replaced the folders by default ones, `formerFolders_` keeps the earlier ones. The caller reads
 * the result with GetParms.
 */
#include "app/project_dialog.h"

#include "app/line_type_mapping_form.h"
#include "app/test_report_mail.h"
#include "foundation/files/paths.h"
#include "gui/base/control_values.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/forms.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/text.h"
#include "gui/controls/tag_combo.h"
#include "gui/frames/seq_parms_frame.h"
#include "project/tarvomi_project_manager.h"

#include <array>
#include <cstddef>
#include <utility>

#include <QCheckBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QStandardPaths>
#include <QToolButton>
#include <QVBoxLayout>

namespace Gui {

namespace {

constexpr char SequenceLabel[] = "Sequence number field in line name:"; ///< the widest of the dialog's labels
// The message in ValidateAndCreateFolders spells this number out, so both have to change together.
constexpr int FewestShots = 10;

/// Of the column that all labels of the dialog stand in.
int LabelWidth(const QWidget &dialog) { return dialog.fontMetrics().horizontalAdvance(SequenceLabel) + 8; }

std::string InDocuments(const char *folder) {
    return Utils::CombinePath(s(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation)), folder);
}

// Characters that a file name can't have become "_": "Block 7/8" gives the folder "Tarvomi/Block
// 7_8" in the user's documents.
std::string ProposeP1Folder(const std::string &projectName) {
    return Utils::CombinePath(InDocuments("Tarvomi"), Utils::MakeValidFileName(projectName, "_"));
}

std::string ProposeCloudRoot() { return InDocuments("Velkor"); }

/// A project that was renamed keeps its folders, and a new one must not share them.
std::string ProposeProjectName() {
    // Counts up until the name and both its folders are free. If "Project 1" was renamed but its
    // folder is still there, the proposal is "Project 2".
    for (int number = 1;; ++number) {
        const std::string name = "Project " + std::to_string(number);
        App::ProjectPaths onServer;
        // The database folder is worked out as for cloud processing on a server, so that the name
        // is still free if the user switches that on later.
        onServer.SetForProject(name, {}, true, false, ProposeCloudRoot());
        if (!App::TarvomiProjectManager::IsNameTaken(name, {}) && !Utils::FolderExists(ProposeP1Folder(name)) &&
            !Utils::FolderExists(onServer.DatabaseFolder)) {
            return name;
        }
    }
}

/// As large as its page, and scrolls it where the screen isn't.
class PageScroller : public QScrollArea {
  public:
    explicit PageScroller(QWidget *page) {
        setFrameShape(QFrame::NoFrame);
        // The Tab key should go from field to field, without a stop at the scroller.
        setFocusPolicy(Qt::NoFocus);
        setWidgetResizable(true);
        setWidget(page);
    }
    // QScrollArea limits its own hint, which would make the dialog scroll on a large screen too,
    // so the page is asked instead. Room for the vertical bar is included, so that the bar doesn't
    // narrow the page and bring up a horizontal one as well.
    QSize sizeHint() const override { // a screen scaled by 1.5 may take a pixel off
        return widget()->minimumSizeHint() + QSize(verticalScrollBar()->sizeHint().width(), 1);
    }
};

} // namespace

TProjectDialog::TProjectDialog(QWidget *owner) : TProjectDialog(owner, "New Project", {}) {
    App::TarvomiProjectMainParms fresh;
    fresh.ProjectName = ProposeProjectName();
    // Remembered as the program's own proposal: as long as the folder is still this one,
    // ProjectNameChange lets it follow the name.
    fresh.Paths.ProjectFolder = proposedP1Folder_ = ProposeP1Folder(fresh.ProjectName);
    ShowValues(fresh, {});
    // The toggle runs UpdateControls, which proposes the folders that `fresh` leaves empty.
    UseDefaultFolderNames->setChecked(true);
    ProjectName->selectAll();
}

// `proposedP1Folder_` stays empty here, so that a new name for an existing project doesn't move
// its folder. The box for default names stays off as well, unless the caller ticks it, and the
// stored folders are shown as they are.
TProjectDialog::TProjectDialog(QWidget *owner, const App::TarvomiProject &project, const std::string &fileName)
    : TProjectDialog(owner, "Edit Project", fileName) {
    App::TarvomiProjectMainParms mainParms = project.main;
    // The name is that of the file, whatever the project says inside, so a file that was renamed
    // on disk shows its present name.
    mainParms.ProjectName = Utils::ExtractFileStem(fileName);
    // Projects of older versions name only the first of the folders.
    App::ProjectPaths proposed;
    proposed.SetLocal(mainParms.GetProjectFolder());
    // Fills only the gaps; a folder that the project names is never replaced.
    for (const auto folder :
         {&App::ProjectPaths::DatabaseFolder, &App::ProjectPaths::OutputFolder, &App::ProjectPaths::ReportFolder}) {
        if ((mainParms.Paths.*folder).empty()) {
            mainParms.Paths.*folder = proposed.*folder;
        }
    }
    ShowValues(mainParms, project.cloudQC);
}

// Builds the controls without values. The constructor that delegates here has to call ShowValues
// afterwards, which also gives the dialog its first size. An empty file name stands for a project
// that has no file yet.
TProjectDialog::TProjectDialog(QWidget *owner, const char *caption, std::string fileName)
    : QDialog(owner), ProjectName(Named<QLineEdit>("ProjectName")),
      UseDefaultFolderNames(Named<QCheckBox>("UseDefaultFolderNames", "Use default folder names")),
      HalvoRootFolder(Named<QLineEdit>("HalvoRootFolder")), P1Folder(Named<QLineEdit>("P1Folder")),
      DatabaseFolder(Named<QLineEdit>("DatabaseFolder")), OutputFolder(Named<QLineEdit>("OutputFolder")),
      ReportFolder(Named<QLineEdit>("ReportFolder")),
      SeqTime(Named<QCheckBox>("SeqTime", "Use recorded time of first shotpoint to establish line sequence")),
      YearPanel(Named<QWidget>("YearPanel")), StartDate(Named<QLineEdit>("StartDate")),
      SeqPanel(new TSeqParmsFrame(SequenceLabel)),
      LineNumberPanel(new TSeqParmsFrame("Line number field in line name:")),
      LineTypePanel(new TSeqParmsFrame("Line type field in line name:")),
      ShotCountForNodeSearchEdit(Named<QLineEdit>("ShotCountForNodeSearchEdit")),
      AllowShortLines(Named<QCheckBox>("AllowShortLines", "Allow short lines (UKOOA files)")),
      AllowWaypointsAfterHeader(
          Named<QCheckBox>("AllowWaypointsAfterHeader", "Allow waypoints within shot records (P1/11 files)")),
      HalvoProcessingActive(Named<QCheckBox>("HalvoProcessingActive", "Halvo processing")),
      HalvoDeployment(Named<TagCombo>("HalvoDeployment")), HalvoOptionsPanel(Named<QWidget>("HalvoOptionsPanel")),
      HalvoSendStatusReports(Named<QCheckBox>("HalvoSendStatusReports", "Send Halvo email reports")),
      HalvoEmailOptionsGroupBox(Named<QGroupBox>("HalvoEmailOptionsGroupBox", "Halvo Email Options")),
      HalvoEmailList(Named<QLineEdit>("HalvoEmailList")), HalvoProjectTitle(Named<QLineEdit>("HalvoProjectTitle")),
      HalvoProjectName(Named<QLineEdit>("HalvoProjectName")), fileName_(std::move(fileName)) {
    setObjectName("TProjectDialog");
    setWindowTitle(caption);

    auto *page = new QWidget;
    auto *column = new QVBoxLayout(page);
    column->addLayout(ArrangeFolders());
    column->addSpacing(8);
    column->addLayout(ArrangeLineNames());
    column->addSpacing(8);
    column->addLayout(ArrangeReaderOptions());
    // Returns no layout, because it fills HalvoOptionsPanel, which is shown or hidden as a whole.
    ArrangeCloudOptions();
    column->addWidget(HalvoOptionsPanel);
    column->addStretch();
    column->setContentsMargins({});
    auto *outer = new QVBoxLayout(this);
    outer->addWidget(scroller_ = new PageScroller(page));
    outer->addSpacing(8);
    outer->addWidget(MakeOkCancel(this));

    // Connected only now, because UpdateControls uses the folder rows and the scroller made above.
    // The name has its own slot, which may have to change the P1 folder first.
    connect(ProjectName, &QLineEdit::textChanged, this, &TProjectDialog::ProjectNameChange);
    // Other folders are derived from these two, so a change in them has to reach the proposals;
    // the other folder fields feed nothing else.
    for (QLineEdit *edit : {P1Folder, HalvoRootFolder}) {
        connect(edit, &QLineEdit::textChanged, this, &TProjectDialog::UpdateControls);
    }
    for (QCheckBox *box : {UseDefaultFolderNames, SeqTime, HalvoSendStatusReports}) {
        connect(box, &QCheckBox::toggled, this, &TProjectDialog::UpdateControls);
    }
    // Needs its own slot, since folders have to be exchanged before UpdateControls works with
    // them.
    connect(HalvoProcessingActive, &QCheckBox::toggled, this, &TProjectDialog::HalvoProcessingActiveClick);
    connect(HalvoDeployment, &TagCombo::currentIndexChanged, this, &TProjectDialog::UpdateControls);
}

TProjectDialog::FolderRow TProjectDialog::AddFolderRow(QGridLayout *grid, const char *caption, QLineEdit *edit,
                                                       const char *buttonName) {
    const FolderRow row{new QLabel(caption), edit, Named<QToolButton>(buttonName)};
    row.button->setText("...");
    row.button->setToolTip("Choose the folder");
    // The next free row: project name and check box take rows 0 and 1, so the first folder gets
    // row 2 and the fifth row 6.
    const int line = grid->rowCount();
    grid->addWidget(row.label, line, 0);
    grid->addWidget(row.edit, line, 1);
    grid->addWidget(row.button, line, 2);
    // The row is captured by value, as `row` is gone after the return; the widgets that it points
    // to belong to the dialog.
    connect(row.button, &QToolButton::clicked, this, [this, row] { BrowseFolder(row); });
    return row;
}

QLayout *TProjectDialog::ArrangeFolders() {
    auto *grid = new QGridLayout;
    grid->setColumnMinimumWidth(0, LabelWidth(*this));
    grid->addWidget(new QLabel("Project name:"), 0, 0);
    grid->addWidget(ProjectName, 0, 1);
    grid->addWidget(UseDefaultFolderNames, 1, 1);
    // A braced list is evaluated from left to right, so the rows stand in the dialog in this
    // order.
    folderRows_ = {AddFolderRow(grid, "Halvo Root Folder:", HalvoRootFolder, "BrowseHalvoRootFolderButton"),
                   AddFolderRow(grid, "P1 folder:", P1Folder, "BrowseP1FolderButton"),
                   AddFolderRow(grid, "Database folder:", DatabaseFolder, "BrowseDatabaseFolderButton"),
                   AddFolderRow(grid, "Output folder:", OutputFolder, "BrowseOutputFolderButton"),
                   AddFolderRow(grid, "Report folder:", ReportFolder, "BrowseReportFolderButton")};
    return grid;
}

QLayout *TProjectDialog::ArrangeLineNames() {
    const int labelWidth = LabelWidth(*this);
    for (TSeqParmsFrame *frame : {SeqPanel, LineNumberPanel, LineTypePanel}) {
        frame->SetLabelPosition(0, labelWidth);
    }

    // In this mask a 0 is a digit that may be left out and a 9 one that must be there: day and
    // month can have one digit, the year needs four.
    StartDate->setInputMask("00/00/9999");
    StartDate->setFixedWidth(fontMetrics().horizontalAdvance("00/00/0000000"));
    auto *year = new QGridLayout(YearPanel);
    year->setContentsMargins({});
    year->setColumnMinimumWidth(0, labelWidth);
    year->addWidget(new QLabel("Date at start of survey (dd/mm/yyyy):"), 0, 0);
    year->addWidget(StartDate, 0, 1, Qt::AlignLeft);
    year->setColumnStretch(1, 1);

    auto *namesButton = Named<QPushButton>("LineTypeNamesButton", "Line Type Names");
    // Otherwise Enter in one of the fields could press this button instead of OK.
    namesButton->setAutoDefault(false);
    connect(namesButton, &QPushButton::clicked, this, &TProjectDialog::LineTypeNamesButtonClick);
    auto *lineType = new QHBoxLayout;
    lineType->addWidget(LineTypePanel);
    lineType->addWidget(namesButton);

    auto *column = new QVBoxLayout;
    // SeqPanel and YearPanel can stand together here because UpdateControls shows only one of
    // them, depending on SeqTime.
    column->addWidget(SeqTime);
    column->addWidget(SeqPanel);
    column->addWidget(YearPanel);
    column->addWidget(LineNumberPanel);
    column->addLayout(lineType);
    return column;
}

QLayout *TProjectDialog::ArrangeReaderOptions() {
    ShotCountForNodeSearchEdit->setToolTip("Minimum shot count required for config/process initialisation");
    AcceptIntegers(ShotCountForNodeSearchEdit);
    ShotCountForNodeSearchEdit->setFixedWidth(fontMetrics().horizontalAdvance("0000000"));
    // The order counts: ShowValues, GetParms and ProposeFolders take index 1 for the local
    // computer.
    HalvoDeployment->AddItem("Server");
    HalvoDeployment->AddItem("Local Computer");

    auto *deployment = Named<QWidget>("DeploymentPanel");
    auto *deploymentRow = new QHBoxLayout(deployment);
    deploymentRow->setContentsMargins({});
    deploymentRow->addWidget(new QLabel("Deployment on:"));
    deploymentRow->addWidget(HalvoDeployment);
    // Hidden by hand, since the box starts unticked and sends no signal until it changes. This
    // connection is made before the one to HalvoProcessingActiveClick, and Qt calls slots in that
    // order, so the panel has its new state when UpdateControls measures the page.
    deployment->hide();
    connect(HalvoProcessingActive, &QCheckBox::toggled, deployment, &QWidget::setVisible);
    auto *cloud = new QHBoxLayout;
    cloud->addWidget(HalvoProcessingActive);
    cloud->addSpacing(24);
    cloud->addWidget(deployment);
    cloud->addStretch();

    auto *grid = new QGridLayout;
    grid->setColumnMinimumWidth(0, LabelWidth(*this));
    grid->addWidget(new QLabel("Shot count for initialisation:"), 0, 0);
    grid->addWidget(ShotCountForNodeSearchEdit, 0, 1, Qt::AlignLeft);
    grid->addWidget(AllowShortLines, 1, 0);
    grid->addWidget(AllowWaypointsAfterHeader, 1, 1);
    grid->addLayout(cloud, 2, 0, 1, 2);
    grid->setColumnStretch(1, 1);
    return grid;
}

// Makes one column for each type that has a caption for the cloud, with a second box below it
// where the type has acceptance tests there.
QGroupBox *TProjectDialog::MakeQCTypeBoxes() {
    auto *group =
        Named<QGroupBox>("QCTypeOptionsGroupBox", "QC Type Options (selected items will be visible in Halvo GUI)");
    auto *grid = new QGridLayout(group);
    for (const Domain::QCTypeInfo &info : Domain::QCTypes) {
        if (!info.cloudCaption) {
            continue;
        }
        // The number of boxes made so far, and not the place in the table, so that skipped types
        // leave no empty columns.
        const int column = static_cast<int>(qcTypeBoxes_.size());
        // `acceptanceTests` stays null for types without such tests; ShowValues and GetParms check
        // for that.
        QCTypeBoxes boxes{info, new QCheckBox(info.cloudCaption), nullptr};
        grid->addWidget(boxes.type, 0, column);
        if (info.testsInCloud) {
            boxes.acceptanceTests = new QCheckBox("Acceptance tests");
            grid->addWidget(boxes.acceptanceTests, 1, column);
            connect(boxes.type, &QCheckBox::toggled, boxes.acceptanceTests, &QWidget::setEnabled);
        }
        qcTypeBoxes_.push_back(boxes);
    }
    return group;
}

void TProjectDialog::ArrangeCloudOptions() {
    auto *grid = new QGridLayout(HalvoEmailOptionsGroupBox);
    grid->addWidget(new QLabel("Email list:"), 0, 0);
    grid->addWidget(HalvoEmailList, 0, 1, 1, 3);
    grid->addWidget(new QLabel("Project title:"), 1, 0);
    grid->addWidget(HalvoProjectTitle, 1, 1);
    grid->addWidget(new QLabel("Project name:"), 1, 2);
    grid->addWidget(HalvoProjectName, 1, 3);
    auto *tests = new QHBoxLayout;
    const auto addTest = [&](const char *name, const char *caption, bool send) {
        auto *button = Named<QPushButton>(name, caption);
        button->setAutoDefault(false);
        // `send` is captured by value because the click comes long after this function has
        // returned.
        connect(button, &QPushButton::clicked, this, [this, send] { SendTestStatusReport(send); });
        tests->addWidget(button);
    };
    addTest("HalvoStatusReportTestAndOpenButton", "Test and Open", false);
    addTest("HalvoStatusReportTestAndSendButton", "Test and Send", true);
    tests->addStretch();
    grid->addLayout(tests, 2, 1, 1, 3);

    auto *column = new QVBoxLayout(HalvoOptionsPanel);
    column->setContentsMargins({});
    column->addWidget(MakeQCTypeBoxes());
    column->addWidget(HalvoSendStatusReports);
    column->addWidget(HalvoEmailOptionsGroupBox);
}

void TProjectDialog::ShowValues(const App::TarvomiProjectMainParms &mainParms, const Domain::HalvoParms &cloudQC) {
    // Without this, the first field to change would run UpdateControls with the others still
    // unset, and default names could overwrite folders that are just being shown.
    updating_ = true;
    SetControlText(ProjectName, mainParms.ProjectName);
    ShowFolders(mainParms.Paths);
    SeqPanel->SetParms(mainParms.SequenceParms);
    SeqTime->setChecked(mainParms.SequenceParms.fromTime);
    SetControlText(StartDate, mainParms.SequenceParms.startDate);
    LineNumberPanel->SetParms(mainParms.LineNumberParms);
    LineTypePanel->SetParms(mainParms.LineTypeParms);
    mappings_ = mainParms.LineTypeMappings;
    SetControlTextInt(ShotCountForNodeSearchEdit, mainParms.NumShotsForNodeSearch);
    AllowShortLines->setChecked(mainParms.AllowShortLines);
    AllowWaypointsAfterHeader->setChecked(mainParms.AllowWaypointsAfterHeader);

    HalvoDeployment->SetItemIndex(cloudQC.localComputer ? 1 : 0);
    // Has to be filled before the box below is ticked: that runs HalvoProcessingActiveClick even
    // during the update, which replaces the default root by one in the user's documents. The other
    // way round, the default would be written over that proposal.
    SetControlText(HalvoRootFolder, cloudQC.cloudRootFolder);
    HalvoProcessingActive->setChecked(cloudQC.apply);
    for (const QCTypeBoxes &boxes : qcTypeBoxes_) {
        // `inCloud` and `testsInCloud` are pointers to members of `qcTypes`, so this loop and the
        // one in GetParms also serve a type that is added to the table.
        boxes.type->setChecked(cloudQC.qcTypes.*boxes.info.inCloud);
        if (boxes.acceptanceTests) {
            boxes.acceptanceTests->setChecked(cloudQC.qcTypes.*boxes.info.testsInCloud);
            // The connection reports changes only; a type box that was unticked and stays so sends
            // nothing, and its tests would remain enabled.
            boxes.acceptanceTests->setEnabled(boxes.type->isChecked());
        }
    }
    HalvoSendStatusReports->setChecked(cloudQC.sendStatusReport);
    SetControlText(HalvoEmailList, cloudQC.recipients);
    SetControlText(HalvoProjectTitle, cloudQC.projectTitle);
    SetControlText(HalvoProjectName, cloudQC.projectName);
    // Taken after the boxes are set, so that a root proposed on the way counts as shown.
    // ValidateWholePaths compares with these texts to find what the user has typed himself.
    for (const FolderRow &row : folderRows_) {
        shownFolders_[row.edit] = ControlTextTrimmed(row.edit);
    }
    // Reset first, as UpdateControls returns at once while it is set.
    updating_ = false;
    UpdateControls();
}

// Writes the fields of the dialog and leaves other members alone, so a caller who edits a project
// passes in a copy of it. Nothing is checked here; that is done in ValidateAndCreateFolders, which
// reads the values through this method too.
void TProjectDialog::GetParms(App::TarvomiProjectMainParms &mainParms, Domain::HalvoParms &cloudQC) const {
    mainParms.ProjectName = ControlTextTrimmed(ProjectName);
    mainParms.Paths = GetFolders();
    SeqPanel->GetParms(mainParms.SequenceParms);
    mainParms.SequenceParms.fromTime = SeqTime->isChecked();
    // Because of the input mask an empty date still has its two slashes. For one that is filled
    // in, displayText keeps the blanks of places left out, so that day, month and year stay in
    // fixed columns, as in "1 /2 /2024".
    const bool hasDate = StartDate->text() != "//";
    mainParms.SequenceParms.startDate = hasDate ? s(StartDate->displayText()) : std::string();
    LineNumberPanel->GetParms(mainParms.LineNumberParms);
    LineTypePanel->GetParms(mainParms.LineTypeParms);
    mainParms.LineTypeMappings = mappings_;
    // "12" gives 12, while an empty field and "0" both give -1, which is below FewestShots, so
    // that OK refuses it.
    const int shots = ControlTextToIntDef(ShotCountForNodeSearchEdit, -1);
    mainParms.NumShotsForNodeSearch = shots == 0 ? -1 : shots;
    mainParms.AllowShortLines = AllowShortLines->isChecked();
    mainParms.AllowWaypointsAfterHeader = AllowWaypointsAfterHeader->isChecked();

    cloudQC.apply = HalvoProcessingActive->isChecked();
    cloudQC.localComputer = HalvoDeployment->GetItemIndex() == 1;
    cloudQC.cloudRootFolder = ControlTextTrimmed(HalvoRootFolder);
    for (const QCTypeBoxes &boxes : qcTypeBoxes_) {
        cloudQC.qcTypes.*boxes.info.inCloud = boxes.type->isChecked();
        if (boxes.acceptanceTests) {
            cloudQC.qcTypes.*boxes.info.testsInCloud = boxes.acceptanceTests->isChecked();
        }
    }
    cloudQC.sendStatusReport = HalvoSendStatusReports->isChecked();
    cloudQC.recipients = ControlTextTrimmed(HalvoEmailList);
    cloudQC.projectTitle = ControlTextTrimmed(HalvoProjectTitle);
    cloudQC.projectName = ControlTextTrimmed(HalvoProjectName);
}

// Brings the whole dialog into line with its boxes. It can be called at any time and as often as
// needed, since it works everything out from the present state of the controls.
void TProjectDialog::UpdateControls() {
    if (updating_) {
        return;
    }
    const bool cloud = HalvoProcessingActive->isChecked();
    const bool defaultNames = UseDefaultFolderNames->isChecked();
    // Comes before the rows are enabled or disabled. It can't call itself through the fields that
    // it changes, as ShowFolders sets `updating_` meanwhile.
    if (defaultNames) {
        ProposeFolders();
    }
    for (const FolderRow &row : folderRows_) {
        const bool isRoot = row.edit == HalvoRootFolder;
        const bool isFree = row.edit == P1Folder && !cloud;
        // The root is open to the user only with default names, the other folders only without
        // them. The P1 folder is also free without cloud processing, since the others are derived
        // from it then. With default names and cloud, for example, only the root can be edited.
        SetControlsEnabled({row.edit, row.button}, isFree || defaultNames == isRoot);
        SetControlsVisible({row.label, row.edit, row.button}, cloud || !isRoot);
    }
    YearPanel->setVisible(SeqTime->isChecked());
    SeqPanel->setVisible(!SeqTime->isChecked());
    HalvoEmailOptionsGroupBox->setVisible(HalvoSendStatusReports->isChecked());
    HalvoOptionsPanel->setVisible(cloud);
    // Hidden panels count in the page's size until its layout is worked out again, and the outer
    // layout has to learn of the new hint before sizeHint is read below.
    scroller_->widget()->layout()->activate();
    scroller_->updateGeometry();
    // At least 760 wide and never narrower than now, so that a width chosen by the user stays. The
    // height follows the content both ways, as 0 sets no lower limit.
    resize(sizeHint().expandedTo({std::max(width(), 760), 0}));
    // Once it is open, the dialog stays where the user has put it, and is only moved as far as the
    // screen needs after it has grown.
    if (isVisible()) {
        KeepFormInWorkArea(this);
    } else {
        CentreFormOnScreen(this);
    }
}

App::ProjectPaths TProjectDialog::GetFolders() const {
    return {.ProjectFolder = ControlTextTrimmed(P1Folder),
            .DatabaseFolder = ControlTextTrimmed(DatabaseFolder),
            .OutputFolder = ControlTextTrimmed(OutputFolder),
            .ReportFolder = ControlTextTrimmed(ReportFolder)};
}

void TProjectDialog::ShowFolders(const App::ProjectPaths &paths) {
    // The old state is put back at the end instead of false, because ShowValues calls this in the
    // middle of its own update, which has to go on.
    const bool wasUpdating = std::exchange(updating_, true);
    if (ControlTextTrimmed(P1Folder) != paths.ProjectFolder) { // else the user may be typing, and the caret has to stay
        SetControlText(P1Folder, paths.ProjectFolder);
    }
    SetControlText(DatabaseFolder, paths.DatabaseFolder);
    SetControlText(OutputFolder, paths.OutputFolder);
    SetControlText(ReportFolder, paths.ReportFolder);
    updating_ = wasUpdating;
}

void TProjectDialog::ProposeFolders() {
    const bool cloud = HalvoProcessingActive->isChecked();
    // Kept once, before the first cloud proposal overwrites the fields. Without the second
    // condition the next call would store the cloud folders as the former ones.
    if (cloud && !formerFolders_) {
        formerFolders_ = GetFolders();
    }
    App::ProjectPaths paths;
    paths.SetForProject(ControlTextTrimmed(ProjectName), ControlTextTrimmed(P1Folder), cloud,
                        HalvoDeployment->GetItemIndex() == 1, ControlTextTrimmed(HalvoRootFolder));
    ShowFolders(paths);
}

void TProjectDialog::HalvoProcessingActiveClick() {
    if (HalvoProcessingActive->isChecked()) {
        // The default of project files lies on a drive of another system.
        if (ControlTextTrimmed(HalvoRootFolder) == Domain::HalvoParms().cloudRootFolder) {
            SetControlText(HalvoRootFolder, ProposeCloudRoot());
        }
    } else if (formerFolders_) {
        // Brings back the folders from before and empties the store, so that the next switch to
        // cloud processing keeps the folders of that moment.
        ShowFolders(*std::exchange(formerFolders_, std::nullopt));
    }
    // Has to come last: with default names it derives the other folders from the P1 folder, which
    // must be the restored one by now.
    UpdateControls();
}

// Lets the proposed P1 folder of a new project follow the name. With "Project 1" changed to
// "Survey", the folder ends in "Survey" too; once the user has chosen another folder, it no longer
// equals the proposal and stays.
void TProjectDialog::ProjectNameChange() {
    // While the cloud folders are shown, the local one is in `formerFolders_`, and that is the one
    // to compare and change.
    const std::string p1Folder = formerFolders_ ? formerFolders_->ProjectFolder : ControlTextTrimmed(P1Folder);
    if (!updating_ && !proposedP1Folder_.empty() && p1Folder == proposedP1Folder_) {
        proposedP1Folder_ = ProposeP1Folder(ControlTextTrimmed(ProjectName));
        if (formerFolders_) {
            formerFolders_->ProjectFolder = proposedP1Folder_;
        } else {
            SetControlText(P1Folder, proposedP1Folder_);
        }
    }
    // Also needed when the P1 folder stays, since default names for the cloud depend on the
    // project name.
    UpdateControls();
}

void TProjectDialog::BrowseFolder(const FolderRow &row) {
    std::string folder = ControlTextTrimmed(row.edit);
    const std::string p1Folder = ControlTextTrimmed(P1Folder);
    // Begins at the folder in the field, else at the P1 folder if that exists, else wherever the
    // system's dialog begins.
    const std::string start = !folder.empty() ? folder : Utils::FolderExists(p1Folder) ? p1Folder : std::string();
    // `text()` returns a copy, so the label keeps its colon: "P1 folder:" gives the title "Select
    // P1 folder".
    const std::string title = "Select " + s(row.label->text().remove(':'));
    if (ShowSelectFolderDialog({.Title = title, .DefaultFolder = start}, folder)) {
        // Setting the text sends the same signal as typing, so a new P1 folder or root also renews
        // the folders derived from it.
        SetControlText(row.edit, folder);
    }
}

void TProjectDialog::SendTestStatusReport(bool send) {
    using Domain::HalvoStatusReport;
    constexpr int LineCount = 123;
    // The fields are read as they stand, so a report can be tried before the project is saved. A
    // P1 folder that doesn't exist yet is passed on as empty.
    const std::string folder = s(P1Folder->text());
    const HalvoStatusReport report(s(HalvoProjectTitle->text()), s(HalvoProjectName->text()), s(HalvoEmailList->text()),
                                   Utils::FolderExists(folder) ? folder : "", LineCount);
    MailTestReport(this, report, send ? HalvoStatusReport::Way::Smtp : HalvoStatusReport::Way::MailProgram);
}

void TProjectDialog::LineTypeNamesButtonClick() {
    TLineTypeMappingForm form(this);
    // The form gets the dialog's own `mappings_`. They change only with its OK and reach the
    // project through GetParms, so Cancel in the project dialog drops them.
    form.SetMappings(mappings_);
    if (form.exec() == QDialog::Accepted) {
        form.GetMappings(mappings_);
    }
}

// OK ends here, and the dialog stays open with all that was typed until every check has passed.
void TProjectDialog::accept() {
    if (ValidateAndCreateFolders()) {
        QDialog::accept();
    }
}

// True for a valid name that is free or that the user agrees to overwrite. The dialog's own file
// is passed along, so that an existing project can keep its name without a question.
bool TProjectDialog::ValidateName(const std::string &name) {
    if (!App::IsValidProjectName(name)) {
        ShowErrorBox(name.empty() ? "Please enter a project name"
                                  : "This can't be the name of a project: " + name +
                                        "\n\nPlease choose another one, without these characters: \\ / : * ? \" < > |");
    } else if (!App::TarvomiProjectManager::IsNameTaken(name, fileName_) ||
               ShowWarningBox("A project by this name already exists\n\nOverwrite?", App::MessageButtons::YesNo) ==
                   App::MessageResult::Yes) {
        return true;
    }
    // Reached after an invalid name as well as after No to overwriting.
    ProjectName->setFocus();
    return false;
}

/// A relative folder would lie beside the program. One that the project has already stays: its files are there.
bool TProjectDialog::ValidateWholePaths() {
    for (const FolderRow &row : folderRows_) {
        const std::string folder = ControlTextTrimmed(row.edit);
        // Only a folder that the user could edit and has changed is checked. isHidden asks about
        // the row itself, whether or not the dialog is on the screen.
        const bool isTyped = row.edit->isEnabled() && !row.edit->isHidden() && folder != shownFolders_[row.edit];
        // A whole path comes back from CombinePath unchanged, while "data/p1" becomes "/data/p1"
        // and so differs. An empty folder is not counted as relative.
        const bool isRelative = !folder.empty() && Utils::CombinePath("/", folder) != folder;
        if (isTyped && isRelative) {
            ShowErrorBox("Please give the whole path of this folder, beginning with \"/\": " + folder);
            row.edit->setFocus();
            return false;
        }
    }
    return true;
}

bool TProjectDialog::CreateFolder(const std::string &folder, QWidget *control) {
    if (Utils::ForceFolderExists(folder)) {
        return true;
    }
    ShowErrorBox("Unable to create directory: " + folder);
    control->setFocus(); // does nothing when it is disabled
    return false;
}

// Name and paths are checked before the first folder is made, so that a mistyped one leaves
// nothing on the disk. The checks stop at the first failure, and the user sees one message at a
// time.
bool TProjectDialog::ValidateAndCreateFolders() {
    App::TarvomiProjectMainParms values;
    Domain::HalvoParms cloudQC;
    GetParms(values, cloudQC);
    if (!ValidateName(values.ProjectName) || !ValidateWholePaths()) {
        return false;
    }

    // The root matters only when the default names are derived from it. It is made first, so that
    // a failure names the root, which the user can edit, and not a folder whose field is disabled.
    if (cloudQC.apply && UseDefaultFolderNames->isChecked() &&
        !CreateFolder(cloudQC.cloudRootFolder, HalvoRootFolder)) {
        return false;
    }
    if (!CreateFolder(values.Paths.ProjectFolder, P1Folder) ||
        !CreateFolder(values.Paths.DatabaseFolder, DatabaseFolder) ||
        !CreateFolder(values.Paths.OutputFolder, OutputFolder) ||
        !CreateFolder(values.Paths.ReportFolder, ReportFolder)) {
        return false;
    }

    const App::SeqParms &sequence = values.SequenceParms;
    // With the order taken from the time, the panel for the sequence field is hidden, and the user
    // couldn't correct what is wrong there; so these three checks are skipped.
    if (!sequence.fromTime && sequence.start < 1) {
        ShowInformationBox("Sequence no. field start position must be a number greater than 0");
        return false;
    }
    if (!sequence.fromTime && sequence.length < 1) {
        ShowInformationBox("Sequence no. field length must be a number greater than 0");
        return false;
    }
    // Counted from the right, a field that starts at 3 has three characters up to the end of the
    // name: a length of 3 passes, 4 doesn't.
    if (!sequence.fromTime && sequence.fromRight && sequence.length > sequence.start) {
        ShowErrorBox("Sequence no. field length exceeds line name length");
        return false;
    }
    // Also catches the -1 that GetParms returns for an empty field or zero.
    if (values.NumShotsForNodeSearch < FewestShots) {
        ShowErrorBox("Shot count for initialisation must be at least 10");
        ShotCountForNodeSearchEdit->setFocus();
        return false;
    }
    return HasAllNumbers(this);
}

} // namespace Gui
