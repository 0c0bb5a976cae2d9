/*
 * Keeps a list of graphics files and shows it in a grid with a colour button and a check box for
 * each. The vector files_ is what counts: changes to the list are made there, then Refresh
 * rebuilds the rows from it, and then the observer hears of them. Colours and ticks set in the
 * grid are written straight back to the vector. Grid row n stands for entry n - 1, since row 0 is
 * the header. The colour buttons belong to rows, not to files, and are used again when the files
 * change places.
 */
#include "gui/frames/graphics_files_list_frame.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/colour_button.h"
#include "gui/controls/string_grid.h"

#include <algorithm>
#include <utility>

#include <QAction>
#include <QVBoxLayout>

using App::GraphicsFileAttributes;
using Gui::StringGrid;

namespace {

// The check box column has no constant, as it comes after the type column and so is 3 with it and
// 2 without.
constexpr int FileColumn = 0;
constexpr int ColourColumn = 1;
constexpr int TypeColumn = 2; ///< if shown

} // namespace

TGraphicsFilesListFrame::TGraphicsFilesListFrame(GraphicsFilesListFrameObserver *observer,
                                                 GraphicsFilesListFrameOptions options, QWidget *parent)
    : QWidget(parent), GraphicsFileList(Gui::Named<StringGrid>("GraphicsFileList", options.showType ? 4 : 3)),
      PopupMenuRemoveSelectedFile(Gui::Named<QAction>("PopupMenuRemoveSelectedFile", "Remove Selected File")),
      PopupMenuRemoveAllFiles(Gui::Named<QAction>("PopupMenuRemoveAllFiles", "Remove All Files")),
      options_(std::move(options)), observer_(observer), checkColumn_(options_.showType ? 3 : 2) {
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(GraphicsFileList);
    setFocusProxy(GraphicsFileList);

    GraphicsFileList->AddColumn("File", 70);
    GraphicsFileList->AddColumn("Colour", 70);
    if (options_.showType) {
        GraphicsFileList->AddColumn("Type", 70);
    }
    GraphicsFileList->AddColumn(options_.checkTitle, 60);
    GraphicsFileList->SetStretchColumn(FileColumn);
    GraphicsFileList->setMinimumSize(300, 100);
    GraphicsFileList->SetRowSelect(true, false);
    GraphicsFileList->DisableEditing();
    GraphicsFileList->EnableRowDragDrop();

    PopupMenuRemoveSelectedFile->setShortcut(QKeySequence::Delete);
    // Delete then works just while the grid itself has the focus, and isn't taken from other
    // controls of the window.
    PopupMenuRemoveSelectedFile->setShortcutContext(Qt::WidgetShortcut);
    GraphicsFileList->addActions({PopupMenuRemoveSelectedFile, PopupMenuRemoveAllFiles});
    GraphicsFileList->setContextMenuPolicy(Qt::ActionsContextMenu);
    // The frame owns the actions; adding them to the grid doesn't pass on ownership.
    PopupMenuRemoveSelectedFile->setParent(this);
    PopupMenuRemoveAllFiles->setParent(this);

    connect(PopupMenuRemoveSelectedFile, &QAction::triggered, this, &TGraphicsFilesListFrame::RemoveSelectedFiles);
    connect(PopupMenuRemoveAllFiles, &QAction::triggered, this, &TGraphicsFilesListFrame::ClearFiles);
    connect(GraphicsFileList, &StringGrid::SelectionChanged, this, &TGraphicsFilesListFrame::UpdatePopupMenu);
    connect(GraphicsFileList, &StringGrid::RowsDropped, this, &TGraphicsFilesListFrame::MoveSelectedFiles);
    connect(GraphicsFileList, &StringGrid::CheckBoxClicked, this, [this](int, int row, bool checked) {
        files_.at(static_cast<std::size_t>(row - 1)).plot = checked;
        NotifyAttributesChanged();
    });
    Refresh();
}

// Replaces the whole list without telling the observer, unlike the changes that the user makes.
void TGraphicsFilesListFrame::SetFiles(const std::vector<GraphicsFileAttributes> &files) {
    files_ = files;
    Refresh();
}

bool TGraphicsFilesListFrame::AddFilesFromDialog() {
    std::vector<std::string> names;
    if (!Gui::ShowOpenFilesDialog({.Title = "Select Graphics Files",
                                   .DefaultFolder = options_.initialFolder,
                                   .Filter = std::string(App::Filter::Graphics) + App::Filter::Csv + App::Filter::All},
                                  names)) {
        return false;
    }
    for (const std::string &name : names) {
        const std::string path = Utils::ExpandFullPath(name);
        // Compares expanded paths, so a relative and a full spelling of one file can match. As
        // files_ grows within the loop, names chosen in the same dialog are checked against each
        // other too.
        const auto isSame = [&path](const GraphicsFileAttributes &file) { return file.fileName == path; };
        if (std::any_of(files_.begin(), files_.end(), isSame)) {
            Gui::ShowWarningBox("The file \"" + Utils::ExtractFileName(path) + "\" is already in the list.");
            continue;
        }
        files_.emplace_back(path);
        // Done for each file, so that the grid is up to date while a warning about a later name is
        // open.
        Refresh();
    }
    // Sent once for the whole selection, even if every name was in the list already.
    NotifyFilesChanged();
    return true;
}

void TGraphicsFilesListFrame::ClearFiles() {
    files_.clear();
    Refresh();
    NotifyFilesChanged();
}

// An index past the end is ignored. Otherwise vector and check box are set together, since no
// Refresh follows.
void TGraphicsFilesListFrame::SetFileChecked(std::size_t index, bool checked) {
    if (index >= files_.size()) {
        return;
    }
    files_[index].plot = checked;
    GraphicsFileList->SetCheckBoxState(checkColumn_, static_cast<int>(index) + 1, checked);
    NotifyAttributesChanged();
}

void TGraphicsFilesListFrame::Refresh() {
    GraphicsFileList->SetRowCount(static_cast<int>(files_.size()) + 1); // ends the buttons of rows that go
    // Drops the pointers to buttons that went with their rows, before the loop can touch them:
    // with 5 buttons and 3 files left, 3 remain. It never lengthens the list.
    colourButtons_.resize(std::min(colourButtons_.size(), files_.size()));
    for (std::size_t i = 0; i < files_.size(); ++i) {
        const int row = static_cast<int>(i) + 1;
        const GraphicsFileAttributes &file = files_[i];
        GraphicsFileList->SetCell(FileColumn, row, Utils::ExtractFileName(file.fileName));
        GraphicsFileList->SetCellHint(FileColumn, row, file.fileName);
        if (options_.showType) {
            GraphicsFileList->SetCell(TypeColumn, row, file.TypeName());
        }
        GraphicsFileList->AddCheckBox(checkColumn_, row, file.plot);
        // Rows are visited in order, so the first one without a button has just the index that the
        // next button gets.
        if (i == colourButtons_.size()) {
            AddColourButton();
        }
        // Set for buttons used again as well, since another file may now stand in that row.
        colourButtons_[i]->SetColour(file.colour);
    }
    UpdatePopupMenu();
}

/// To the next row without one.
void TGraphicsFilesListFrame::AddColourButton() {
    auto *button = new Gui::ColourButton;
    GraphicsFileList->SetCellControl(ColourColumn, static_cast<int>(colourButtons_.size()) + 1, button);
    // The index is taken before the button is appended, so it is the button's own place. It stays
    // right when files are moved or removed, because the button keeps its row and means whichever
    // file is there now.
    connect(button, &Gui::ColourButton::ColourSelected, this, [this, i = colourButtons_.size()](App::Colour colour) {
        files_.at(i).colour = colour;
        NotifyAttributesChanged();
    });
    colourButtons_.push_back(button);
}

void TGraphicsFilesListFrame::UpdatePopupMenu() {
    // An empty list counts as no selection, whatever the grid reports with just its header left.
    const int selected = files_.empty() ? 0 : GraphicsFileList->GetSelectedRowCount();
    PopupMenuRemoveSelectedFile->setEnabled(selected > 0);
    PopupMenuRemoveAllFiles->setEnabled(!files_.empty());
    // With nothing selected the text keeps its last form, as the action is disabled then.
    if (selected > 0) {
        PopupMenuRemoveSelectedFile->setText(q("Remove Selected " + Utils::ChooseNounForm(selected, "File")));
    }
}

void TGraphicsFilesListFrame::RemoveSelectedFiles() {
    const std::vector<int> rows = GraphicsFileList->GetSelectedRows();
    if (rows.empty()) {
        return;
    }
    // Takes the selected rows as one unbroken run in rising order. Rows 2 to 4 remove the entries
    // 1 to 3: the end of the range is exclusive, so the last row needs no - 1.
    files_.erase(files_.begin() + rows.front() - 1, files_.begin() + rows.back());
    Refresh();
    NotifyFilesChanged();
}

/// They come to stand before the file that the row shows.
void TGraphicsFilesListFrame::MoveSelectedFiles(int row) {
    const std::vector<int> rows = GraphicsFileList->GetSelectedRows();
    // Dropping the block on itself, or on the row right behind it, would leave the order as it is.
    // For rows 2 and 3 those are the targets 2, 3 and 4.
    if (rows.empty() || (row >= rows.front() && row <= rows.back() + 1)) {
        return;
    }
    const auto first = files_.begin() + rows.front() - 1;
    const auto last = files_.begin() + rows.back();
    // A row one past the last file gives the end of the vector, which puts the block at the
    // bottom.
    const auto target = files_.begin() + row - 1;
    if (target < first) {
        // Upwards: with A B C D, rows 3 and 4 dropped on row 1 give C D A B. The order within the
        // block is kept.
        std::rotate(target, first, last);
    } else {
        // Downwards: row 1 dropped on row 4 gives B C A D, so A comes to stand before D.
        std::rotate(first, last, target);
    }
    // The selection goes by rows, and those now show other files; a Delete right after the move
    // would otherwise hit the wrong ones.
    GraphicsFileList->ClearRowSelect();
    Refresh();
    NotifyFilesChanged();
}

void TGraphicsFilesListFrame::NotifyFilesChanged() {
    // The frame also works without an observer.
    if (observer_) {
        observer_->OnGraphicsFilesChanged();
    }
}

void TGraphicsFilesListFrame::NotifyAttributesChanged() {
    if (observer_) {
        observer_->OnGraphicsFileAttributesChanged();
    }
}
