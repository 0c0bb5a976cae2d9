/*
 * Lets the user collect WinFrog files, choose a header, a line name and a record mapping, and run
 * the conversion. `files_` holds the chosen files and the list draws its cells from it, so each
 * change must be followed by `UpdateFileList`. The other settings live in the controls:
 * `LoadParms` fills them from the project and `GetParms` reads them back. `StartProcessing`
 * commits the open grid cell, takes the parameters, checks them and the outputs, and hands both
 * parameters and paths to a `ConvertWinFrogProcess`.
 */
#include "tools/winfrog/convert_winfrog_form.h"

#include "foundation/text/text_encoding.h"
#include "gui/base/control_values.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"
#include "gui/controls/empty_hint.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/string_grid.h"
#include "gui/controls/virtual_list.h"
#include "gui/log/log_view_frame.h"
#include "tools/winfrog/convert_winfrog_process.h"

#include <algorithm>
#include <ranges>

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QSplitter>
#include <QTabWidget>
#include <QToolButton>

namespace Gui {

namespace {

// Grid rows for mappings, not counting the heading row. `LoadParms` and `GetParms` both stop at
// this number.
constexpr int MappingRows = 10;
enum FileColumn { FileTag, SizeTag };
// In the order in which `MakeSetupPage` adds the columns, as `GetCell` takes these values as
// column numbers.
enum MappingColumn { NameColumn, TypeColumn };
// In the order of the items in `LineNameMode`, whose current index is compared with these values.
enum LineNameIndex { Fixed, FromFileName };

} // namespace

TConvertWinFrogForm::TConvertWinFrogForm(QWidget *owner, App::ApplicationData *appData)
    : ToolFrame(owner, appData,
                {.Caption = "Convert WinFrog Version 2 Files (WinFrog v3.5.7 and later)",
                 .LogTitle = "Tarvomi Convert WinFrog utility",
                 .Progress = {.showLine = false, .showShotPoint = false}}),
      BrowseFilesButton(AddToolButton("BrowseFilesButton", "Select &Files", "folder")),
      FileList(Named<VirtualList>("FileList")), PageControl(Named<QTabWidget>("PageControl")),
      HeaderFilePath(Named<QLineEdit>("HeaderFilePath")), HeaderFileButton(Named<QToolButton>("HeaderFileButton")),
      LineNameMode(Named<QComboBox>("LineNameMode")), LineName(Named<QLineEdit>("LineName")),
      LineNameExtractPanel(Named<QWidget>("LineNameExtractPanel")), LineNameStart(Named<QLineEdit>("LineNameStart")),
      LineNameFromRight(Named<QCheckBox>("LineNameFromRight", "From right")),
      LineNameLen(Named<QLineEdit>("LineNameLen")), RecordSetupGrid(Named<StringGrid>("RecordSetupGrid", 2)) {
    setObjectName("ConvertWinFrogForm");
    StatusBar->EnsurePanels(1);
    connect(BrowseFilesButton, &QToolButton::clicked, this, [this] { BrowseFilesButtonClick(); });
    SetUpFileList();
    PageControl->addTab(MakeSetupPage(), "Setup");
    PageControl->addTab(LogFrame, "Log");

    auto *splitter = Named<QSplitter>("Splitter", Qt::Vertical);
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(FileList);
    splitter->addWidget(PageControl);
    splitter->setSizes({160, 400});
    Content->addWidget(splitter, 1);
    // Only now do the combo box have its items and the grid its rows; before `MakeSetupPage` there
    // would be nothing to select or fill.
    LoadParms(Project->winFrog);
    resize(800, 640);
}

void TConvertWinFrogForm::SetUpFileList() {
    FileList->AddColumn("File", 0, FileTag);
    FileList->AddColumn("Size", 100, SizeTag, Qt::AlignRight);
    FileList->SetMultiSelect(true);
    HintWhileEmpty(FileList, "Add WinFrog files with the button above");
    // The list asks for each text when it needs it and keeps no copy. A row that `files_` does not
    // have, as can happen between a change and `UpdateFileList`, gives a blank cell.
    FileList->CellText = [this](int row, int tag) {
        if (row < 0 || row >= std::ssize(files_)) {
            return std::string();
        }
        const Utils::FileAttr &file = files_[static_cast<std::size_t>(row)];
        return tag == FileTag ? file.name : Utils::FormatFileSize(file.size);
    };

    auto *menu = Named<QMenu>("FileListPopupMenu", this);
    QAction *selectAll = menu->addAction("Select All", this, [this] { FileList->SelectAll(); });
    QAction *removeSelected = menu->addAction("Remove Selected", this, [this] { RemoveSelectedFiles(); });
    QAction *removeAll = menu->addAction("Remove All", this, [this] {
        files_.clear();
        UpdateFileList();
    });
    // The actions are enabled afresh whenever the menu opens, so changes to the files or the
    // selection need not update them.
    connect(menu, &QMenu::aboutToShow, this, [=, this] {
        selectAll->setEnabled(!files_.empty());
        removeSelected->setEnabled(FileList->GetSelectedCount() > 0);
        removeAll->setEnabled(!files_.empty());
    });
    FileList->setContextMenuPolicy(Qt::CustomContextMenu);
    // For a scrolling view Qt gives this position relative to the viewport, not the widget, so the
    // viewport must translate it; otherwise the menu would be off by the height of the column
    // headings.
    connect(FileList, &QWidget::customContextMenuRequested, this,
            [this, menu](const QPoint &place) { menu->popup(FileList->viewport()->mapToGlobal(place)); });
}

QLayout *TConvertWinFrogForm::MakeLineNameRow() {
    LineNameMode->addItems({"Fixed", "Extract From File Name"});
    // Connected after the items are added, because adding the first one already changes the index
    // from -1 to 0.
    connect(LineNameMode, &QComboBox::currentIndexChanged, this, [this] { UpdateLineNameMode(); });
    LineName->setToolTip("P1/90 has room for 12 characters");
    AcceptIntegers(LineNameStart);
    AcceptIntegers(LineNameLen);
    // Two characters allow a start up to 99, and the single one for the length allows up to 9.
    LineNameStart->setMaxLength(2);
    LineNameStart->setFixedWidth(40);
    LineNameLen->setMaxLength(1);
    LineNameLen->setFixedWidth(40);
    LineNameExtractPanel->setToolTip("The file's extension counts as part of its name");

    auto *extract = new QHBoxLayout(LineNameExtractPanel);
    extract->setContentsMargins(0, 0, 0, 0);
    extract->addWidget(Named<QLabel>("LineNameStartLabel", "Start character:"));
    extract->addWidget(LineNameStart);
    extract->addSpacing(8);
    extract->addWidget(LineNameFromRight);
    extract->addSpacing(8);
    extract->addWidget(Named<QLabel>("LineNameLenLabel", "Length:"));
    extract->addWidget(LineNameLen);
    extract->addStretch();
    auto *row = new QHBoxLayout;
    row->addWidget(LineNameMode);
    row->addSpacing(14);
    // The fixed name and the extraction panel share the rest of the row. `UpdateLineNameMode`
    // shows one of them at a time, and the equal stretch gives either the same room.
    row->addWidget(LineName, 1);
    row->addWidget(LineNameExtractPanel, 1);
    return row;
}

QWidget *TConvertWinFrogForm::MakeSetupPage() {
    HeaderFileButton->setText("...");
    HeaderFileButton->setToolTip("Choose a header, or a P1/90 file that has the right one");
    connect(HeaderFileButton, &QToolButton::clicked, this, [this] { HeaderFileButtonClick(); });
    auto *header = new QHBoxLayout;
    header->addWidget(HeaderFilePath);
    header->addWidget(HeaderFileButton);

    RecordSetupGrid->AddColumn("Object Name", 120);
    RecordSetupGrid->AddColumn("Record Type", 120);
    // Row 0 holds the headings, so mappings run from row 1 to `MappingRows`.
    RecordSetupGrid->SetRowCount(1 + MappingRows);
    RecordSetupGrid->SetShowSelection(false);

    auto *page = Named<QWidget>("SetupTabSheet");
    auto *form = new QFormLayout(page);
    form->addRow("Header file path:", header);
    form->addRow("Line name:", MakeLineNameRow());
    form->addRow("Record mapping:", RecordSetupGrid);
    return page;
}

void TConvertWinFrogForm::LoadParms(const Domain::WinFrogParms &parms) {
    HeaderFilePath->setText(q(parms.header_file_path));
    LineNameMode->setCurrentIndex(parms.line_name_from_file_name ? FromFileName : Fixed);
    SetControlTextInt(LineNameStart, parms.LineNameParms.start);
    LineNameFromRight->setChecked(parms.LineNameParms.fromRight);
    SetControlTextInt(LineNameLen, parms.LineNameParms.length);
    LineName->setText(q(parms.LineName));
    int row = 1;
    // Setups beyond the tenth do not fit and are dropped, so a later `GetParms` does not return
    // them either.
    for (const Domain::WinFrogRecordSetup &setup : parms.RecordSetups | std::views::take(MappingRows)) {
        // The record type is a single ANSI character, passed as a text of length 1 to become UTF-8
        // for the grid.
        RecordSetupGrid->SetRowTexts(row++, setup.RecordName, Utils::ToUtf8({&setup.RecordType, 1}));
    }
    // Needed even though the combo box is connected: Qt sends no signal when the index set is the
    // one it already has, and both line name controls would then be visible.
    UpdateLineNameMode();
}

Domain::WinFrogParms TConvertWinFrogForm::GetParms() const {
    Domain::WinFrogParms parms{.header_file_path = s(HeaderFilePath->text()),
                               .line_name_from_file_name = LineNameMode->currentIndex() == FromFileName,
                               .LineName = s(LineName->text()),
                               .LineNameParms = {ControlTextToIntDef(LineNameStart, 0),
                                                 ControlTextToIntDef(LineNameLen, 0), LineNameFromRight->isChecked()}};
    for (int row = 1; row <= MappingRows; ++row) {
        const std::string name = RecordSetupGrid->GetCell(NameColumn, row);
        // Converted back to ANSI before the first character is taken, since in UTF-8 that could be
        // just a part of it.
        const std::string type = Utils::ToAnsi(RecordSetupGrid->GetCell(TypeColumn, row));
        // A row counts only with both cells filled, and only the first character of the type is
        // kept: "Vessel" becomes V. Blank rows in between are skipped, so the mappings close up
        // when they are loaded again.
        if (!name.empty() && !type.empty()) {
            parms.RecordSetups.push_back({name, type.front()});
        }
    }
    return parms;
}

// Text in an open cell editor reaches the grid only when the current cell changes. Leaving the
// cell commits it, and going back keeps the user's place. Without this `GetParms` would miss the
// last entry.
void TConvertWinFrogForm::FinishEditing() {
    const QModelIndex cell = RecordSetupGrid->currentIndex();
    RecordSetupGrid->setCurrentIndex({});
    RecordSetupGrid->setCurrentIndex(cell);
}

void TConvertWinFrogForm::BrowseFilesButtonClick() {
    std::vector<std::string> paths;
    if (!ShowOpenFilesDialog({"Select WinFrog files to Convert", Project->GetProjectFolder()}, paths)) {
        return;
    }
    for (const std::string &path : paths) {
        // A file already in the list is passed over, so choosing it again neither repeats it nor
        // moves it. The comparison is by full path, exactly as written.
        if (std::ranges::find(files_, path, &Utils::FileAttr::fullPath) == files_.end()) {
            files_.push_back(Utils::GetFileAttr(path));
        }
    }
    UpdateFileList();
}

void TConvertWinFrogForm::HeaderFileButtonClick() {
    // The dialog starts from the present path and overwrites it with the choice; after a cancel
    // the edit field is left alone.
    std::string path = s(HeaderFilePath->text());
    if (ShowOpenFileDialog(
            {.Title = "Select Header File", .DefaultFolder = Project->GetProjectFolder(), .ProposeFileName = true},
            path)) {
        HeaderFilePath->setText(q(path));
    }
}

void TConvertWinFrogForm::RemoveSelectedFiles() {
    const std::vector<int> rows = FileList->GetSelectedIndexes();
    // Erasing shifts all later files down, so the highest row must go first: with rows 1 and 3,
    // erasing 1 first would make row 3 another file. This relies on the indexes being in ascending
    // order.
    for (const int row : rows | std::views::reverse) {
        files_.erase(files_.begin() + row);
    }
    UpdateFileList();
}

void TConvertWinFrogForm::UpdateFileList() {
    FileList->SetItemCount(static_cast<int>(files_.size()));
    // Selection goes by row, and after a removal the same row may show another file.
    FileList->ClearSelection();
}

void TConvertWinFrogForm::UpdateLineNameMode() {
    LineName->setVisible(LineNameMode->currentIndex() == Fixed);
    LineNameExtractPanel->setVisible(LineNameMode->currentIndex() != Fixed);
}

void TConvertWinFrogForm::StartProcessing() {
    // Must come before `GetParms`, or a mapping still being typed would be left out of the run.
    FinishEditing();
    const Domain::WinFrogParms parms = GetParms();
    std::vector<std::string> paths;
    for (const Utils::FileAttr &file : files_) {
        paths.push_back(file.fullPath);
    }
    if (paths.empty()) {
        ShowWarningBox("Please select one or more WinFrog files to process.");
    } else if (parms.header_file_path.empty()) {
        ShowWarningBox("Please select a header file.");
    } else if (CheckOutputs([=](auto &folder) { return Domain::CheckWinFrogOutputs(parms, paths, folder); })) {
        SaveOptions();
        PageControl->setCurrentWidget(LogFrame);
        StartRun(std::make_unique<Domain::ConvertWinFrogProcess>(parms, paths));
    }
}

void TConvertWinFrogForm::ShowProgress(const App::ProcessProgress &progress) {
    // The fraction is cut off, so 99.7 shows as 99 and 100 appears only at the very end.
    Progress.SetProgress(static_cast<int>(progress.percent), {});
    StatusBar->SetStatusBarFirstPanelText(progress.inputFile);
}

void TConvertWinFrogForm::OnProcessFinished(App::ThreadableProcess &) { StatusBar->ClearFirstPanel(); }

bool TConvertWinFrogForm::QueryClose() {
    // Commits the open cell, so that whatever reads the controls after this gets the last entry
    // too. Closing is never refused here.
    FinishEditing();
    return true;
}

} // namespace Gui
