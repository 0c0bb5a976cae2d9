/*
 * Shows P1 files in a virtual list and lets the user add, sort, mark, change and remove them. The
 * files live in `files_`, and the list asks for texts and icons by row, so its item count must
 * never exceed the number of files. New files come in through the adder, which calls back for each
 * one; rows are then sorted, and the observer hears of the change when adding has finished.
 * Changes to a single row go through `ChangeFile`, which looks the file up again by its full path
 * name, because rows can move or vanish while a dialog is open. Files that are locked for
 * processing can't be removed or changed by the user.
 */
#include "gui/file_list/p1_list_frame.h"

#include "foundation/app_constants.h"
#include "foundation/files/folder_lookup.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/prompt_dialog.h"
#include "gui/base/text.h"
#include "gui/controls/empty_hint.h"
#include "gui/controls/virtual_list.h"
#include "gui/file_list/p1_file_adder.h"
#include "gui/frames/wait_for_worker.h"
#include "gui/log/log_view.h"

#include <algorithm>
#include <unordered_set>

#include <QAction>
#include <QDropEvent>
#include <QMimeData>
#include <QSignalBlocker>
#include <QUrl>
#include <QVBoxLayout>

using Domain::P1FileDetails;
using Domain::P1ProcessingStatus;

namespace Gui {

namespace {

// Pixels added to a measured text, so that it doesn't fill its column from edge to edge.
constexpr int ColumnMargin = 12;
constexpr int WidestLineName = 300;
constexpr int FirstYear = 1900;
constexpr int LastYear = 9999;
constexpr char RemovalLoss[] = "\n\nResults and reports will be deleted, too.";

// The status number is the index: 0 is unknown, 1 failed, 2 passed and 3 missing. A number outside
// that range gives an empty icon. The icons are loaded at the first call and then shared.
QIcon StatusIcon(int status) {
    static const std::vector<QIcon> icons = {Icon("status_unknown"), Icon("status_failed"), Icon("status_passed"),
                                             Icon("status_missing")};
    return status >= 0 && status < static_cast<int>(icons.size()) ? icons[static_cast<std::size_t>(status)] : QIcon();
}

// Excluded files show no QC statuses and are passed over when a file to process is looked for.
bool IsExcluded(const P1FileDetails &file) { return file.IsSuperseded() || file.IsChecksumFailed(); }

/// Where the files have results that would go, it adds the loss, and the Enter key alone says No.
bool Confirm(const std::string &question, const std::vector<P1FileDetails> &files, const std::string &loss = {}) {
    // Superseded files don't count, since their statuses and shots were cleared when they were
    // marked.
    const bool hasResults = std::ranges::any_of(
        files, [](const P1FileDetails &file) { return file.HasBeenChecked() && !file.IsSuperseded(); });
    return ShowWarningBox(hasResults ? question + loss : question,
                          hasResults ? App::MessageButtons::NoYes : App::MessageButtons::YesNo) ==
           App::MessageResult::Yes;
}

/// What is listed of a file once it was read again.
P1FileDetails Renewed(const P1FileDetails &listed, P1FileDetails present) {
    // The new reading supplies everything except the id and the user's choices, which come from
    // the listed row.
    present.id = listed.id;
    present.KeepChoicesOf(listed);
    return present;
}

} // namespace

// `descending_` holds one direction for each possible column, including those that this list
// hides, so a column's number can index it directly.
TP1ListFrame::TP1ListFrame(P1ListFrameObserver *observer, const P1ListFrameParms &parms, std::string inputFolder,
                           QWidget *parent)
    : QWidget(parent), P1List(Named<VirtualList>("P1List")), observer_(observer), parms_(parms),
      inputFolder_(std::move(inputFolder)), files_(parms), descending_(P1ListColumns().size()),
      adder_(Named<P1FileAdder>("P1FileAdder", parms)), missingFiles_([this] { P1List->Refresh(); }),
      zipMemberViewer_(this) {
    setObjectName("P1ListFrame");
    setAcceptDrops(true);
    setFocusProxy(P1List);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(P1List);
    layout->addWidget(adder_);
    HintWhileEmpty(P1List, "Add files with the button above, or drop files and folders here");

    AddColumns();
    AddCommands();
    connect(P1List, &VirtualList::SelectionChanged, this, [this] {
        UpdateCommands();
        Notify(&P1ListFrameObserver::OnSelectionChanged);
    });
    // A click reverses the direction that this column had last, and each column remembers its own.
    // Sorting blocks the list's signals, so the observer is told here that the selected rows may
    // have new numbers.
    connect(P1List, &VirtualList::ColumnClicked, this, [this](int tag) {
        SetSortColumn(static_cast<P1ListColumn>(tag), !descending_.at(static_cast<std::size_t>(tag)));
        Notify(&P1ListFrameObserver::OnSelectionChanged);
    });
    // The adder gets an empty text when the file was taken or needs nothing more, else the reason
    // for its rejection.
    adder_->Put = [this](const P1FileDetails &file) { return PutAddedFile(file); };
    adder_->Compared = [this](const P1FileAddedAgain &file) { TakeComparison(file); };
    // Files that were put only cause a sort, so they appear while others are still being read. The
    // observer's `OnFileListChanged` waits for `Finished`.
    connect(adder_, &P1FileAdder::FilesPut, this, &TP1ListFrame::SortRows);
    connect(adder_, &P1FileAdder::Finished, this, &TP1ListFrame::RefreshList);
    SortRows();
    UpdateCommands();
}

void TP1ListFrame::AddColumns() {
    const auto widthOf = [this](std::string_view text) {
        return P1List->fontMetrics().horizontalAdvance(q(text)) + ColumnMargin;
    };
    for (const P1ListColumnInfo &column : P1ListColumns()) {
        // Hidden columns are left out altogether, so a column's position in the view can differ
        // from its number. The tag passed to `AddColumn` carries the number, and the callbacks
        // below rely on it.
        if (!column.isShown(parms_)) {
            continue;
        }
        // Zero must stay zero, as it asks for the space that is left. Otherwise the widest wins:
        // with a minimum of 50, a caption of 40 and a sample of 62 pixels, margins included, the
        // column gets 62.
        const int width =
            column.width == 0 ? 0 : std::max({column.width, widthOf(column.caption), widthOf(column.sample)});
        P1List->AddColumn(column.caption, width, static_cast<int>(column.column),
                          column.alignRight ? Qt::AlignRight : Qt::AlignLeft);
    }
    P1List->SetMultiSelect(parms_.MultiSelect);
    P1List->setMinimumSize(320, 100);
    P1List->CellText = [this](int row, int tag) { return InfoOf(static_cast<P1ListColumn>(tag)).text(files_.At(row)); };
    P1List->CellIcon = [this](int row, int tag) { return CellIcon(row, static_cast<P1ListColumn>(tag)); };
    P1List->RowHint = [this](int row) { return RowHint(row); };
}

// Measures every line name, but stops at a limit so that one long name can't crowd out the other
// columns: a name of 350 pixels plus the margin asks for 362 and gets 300.
void TP1ListFrame::WidenLineNameColumn() {
    const QFontMetrics metrics = P1List->fontMetrics();
    int width = 0;
    for (const P1FileDetails &file : GetFiles()) {
        width = std::max(width, metrics.horizontalAdvance(q(file.lineName)));
    }
    P1List->WidenColumn(static_cast<int>(P1ListColumn::LineName), std::min(width + ColumnMargin, WidestLineName));
}

// The order of these calls is the order of the context menu, because the list shows its own
// actions there.
void TP1ListFrame::AddCommands() {
    using Frame = TP1ListFrame;
    AddCommand("PopupMenuSelectAll", "Select All", Needs::Files, parms_.AllowSelectAll, &Frame::SelectAllFiles);
    AddCommand("PopupMenuRemove", "Remove", Needs::Selection, true, &Frame::RemoveSelectedFiles);
    AddCommand("PopupMenuRemoveAll", "Remove All", Needs::Files, true, &Frame::RemoveAllFiles);
    AddSeparator();
    AddCommand("PopupMenuSetFSP", "Set FSP", Needs::OneSelected, parms_.AllowSPRange, &Frame::SetFSP);
    AddCommand("PopupMenuSetLSP", "Set LSP", Needs::OneSelected, parms_.AllowSPRange, &Frame::SetLSP);
    AddCommand("PopupMenuResetSPRange", "Reset SP Range", Needs::Selection, parms_.AllowSPRange, &Frame::ResetSPRange);
    AddCommand("PopupMenuSetYear", "Set Year", Needs::OneSelected, parms_.AllowSetYear, &Frame::SetYear);
    AddSeparator();
    AddCommand("PopMenuSetRef", "Set as Header Reference", Needs::OneSelected, parms_.AllowHeaderReference,
               &Frame::SetAsHeaderReference);
    AddCommand("PopMenuSetSuperceded", "Set as Superceded", Needs::OneSelected, parms_.ShowQCStatus,
               &Frame::SetAsSuperseded);
    AddCommand("PopMenuClearSuperceded", "Clear Superceded", Needs::OneExcluded, true, &Frame::ClearSuperseded);
    AddSeparator(parms_.AllowHeaderReference);
    AddCommand("PopupMenuEdit", "Edit", Needs::OneSelected, true, &Frame::Edit);
    P1List->setContextMenuPolicy(Qt::ActionsContextMenu);

    // The actions are found by their object names, here and in `UpdateCommands`, so a renamed
    // command must be renamed in all these places or the lookup gives null.
    P1List->findChild<QAction *>("PopupMenuSelectAll")->setShortcut(QKeySequence::SelectAll);
    P1List->findChild<QAction *>("PopupMenuRemove")->setShortcut(QKeySequence::Delete);
}

void TP1ListFrame::AddCommand(const char *name, const char *caption, Needs needs, bool visible,
                              void (TP1ListFrame::*run)()) {
    auto *command = Named<QAction>(name, caption, P1List);
    command->setVisible(visible);
    // The shortcut works only while the list itself has the focus, so Delete in another control
    // doesn't remove files.
    command->setShortcutContext(Qt::WidgetShortcut);
    connect(command, &QAction::triggered, this, run);
    P1List->addAction(command);
    // Separators aren't kept here, as they have no state to update.
    commands_.emplace_back(command, needs);
}

void TP1ListFrame::AddSeparator(bool visible) {
    auto *separator = new QAction(P1List);
    separator->setSeparator(true);
    separator->setVisible(visible);
    P1List->addAction(separator);
}

void TP1ListFrame::UpdateCommands() {
    const int selected = GetSelectedCount();
    // The count is tested before `IsExcluded`, so the selected file is only fetched when there is
    // exactly one.
    for (const auto &[command, needs] : commands_) {
        command->setEnabled((needs == Needs::OneExcluded && selected == 1 && IsExcluded(GetFirstSelectedFile())) ||
                            (needs == Needs::Files && HasFiles()) || (needs == Needs::Selection && selected > 0) ||
                            (needs == Needs::OneSelected && selected == 1));
    }
    // Locks only take commands away from what the selection allows, so this has to come after the
    // loop above.
    if (lockedFiles_.empty()) {
        return;
    }
    const auto disable = [this](const char *name) { P1List->findChild<QAction *>(name)->setEnabled(false); };
    // One locked file is enough to rule out removing all, whatever is selected. The other commands
    // depend on whether the selection contains a locked file.
    disable("PopupMenuRemoveAll");
    if (HasLockedFile(GetSelectedFiles())) {
        for (const char *name : {"PopupMenuRemove", "PopupMenuSetFSP", "PopupMenuSetLSP", "PopupMenuResetSPRange",
                                 "PopupMenuSetYear", "PopMenuSetSuperceded", "PopMenuClearSuperceded"}) {
            disable(name);
        }
    }
}

// Replaces the earlier locks; an empty list lifts them all.
void TP1ListFrame::SetLockedFiles(std::vector<std::string> fullPathNames) {
    lockedFiles_ = std::move(fullPathNames);
    UpdateCommands();
}

// Compares full path names, the same key by which `files_` is searched.
bool TP1ListFrame::HasLockedFile(const std::vector<P1FileDetails> &files) const {
    return std::ranges::any_of(files, [this](const P1FileDetails &file) {
        return std::ranges::find(lockedFiles_, file.GetFullPathName()) != lockedFiles_.end();
    });
}

QIcon TP1ListFrame::CellIcon(int row, P1ListColumn column) {
    const P1FileDetails &file = files_.At(row);
    if (column == P1ListColumn::File) {
        static const QIcon excluded = Icon("status_excluded");
        static const QIcon missing = Icon("status_missing");
        static const QIcon reference = Icon("status_reference");
        // Only one icon fits, so the order is the priority: a missing file that is also superseded
        // shows as excluded, and the reference mark appears only on a file that is neither
        // excluded nor missing. The row hint can name several states at once.
        return IsExcluded(file)                              ? excluded
               : missingFiles_.IsMissing(file.GetFilePath()) ? missing
               : file.GetFullPathName() == headerReference_  ? reference
                                                             : QIcon();
    }
    const Domain::QCType status = InfoOf(column).status;
    return status != Domain::QCType::None && !IsExcluded(file) ? StatusIcon(file.GetQCStatus(status)) : QIcon();
}

std::string TP1ListFrame::RowHint(int row) {
    const P1FileDetails &file = files_.At(row);
    std::string hint = file.GetFilePath();
    if (missingFiles_.IsMissing(file.GetFilePath())) {
        hint += "\n(File appears to have been moved or deleted)";
    }
    if (file.hasBrokenPositionsOnly) {
        hint += "\n(No position in it can be read)";
    }
    if (file.IsSuperseded()) {
        hint += "\n(File has been superceded and will not be processed)";
    }
    if (file.IsChecksumFailed()) {
        hint += "\n(File failed checksum verification and will not be processed)";
    }
    return hint;
}

void TP1ListFrame::BrowseForFiles(const std::string &filter) {
    FileDialogParms dialog{.Title = {}, .DefaultFolder = inputFolder_, .Filter = filter};
    // A filter from the caller is used alone and without a title. Otherwise the filter is put
    // together from the formats that this list accepts, followed by archives and all files.
    if (filter.empty()) {
        if (parms_.AcceptP190 || parms_.AcceptP111) {
            dialog.Title = "Select P1 Files";
            dialog.Filter += App::Filter::P1;
        }
        if (parms_.AcceptP294) {
            dialog.Filter += App::Filter::P2;
        }
        if (parms_.AcceptSPS) {
            // The P1 title wins where a list accepts both kinds.
            dialog.Title = dialog.Title.empty() ? "Select SPS Files" : dialog.Title;
            dialog.Filter += App::Filter::Sps;
        }
        dialog.Filter += std::string(App::Filter::Zip) + App::Filter::All;
    }
    // The first row's folder replaces the input folder as the starting point, but only while that
    // file still exists.
    if (HasFiles() && Utils::FileExists(files_.At(0).GetFilePath())) {
        dialog.DefaultFolder = Utils::ExtractFileDir(files_.At(0).GetFilePath());
    }
    std::vector<std::string> paths;
    if (ShowOpenFilesDialog(dialog, paths)) {
        AddFiles(paths);
    }
}

void TP1ListFrame::AddFiles(const std::vector<std::string> &paths) { adder_->Add(paths); }

/// Dropping a folder once more, for its new files, must not cost the others their statuses, marks and good SPs.
std::string TP1ListFrame::PutAddedFile(const P1FileDetails &file) {
    // Only lists with QC statuses look for an existing row. For the others, and for a file that
    // isn't listed, `listed` holds default details.
    const P1FileDetails listed =
        parms_.ShowQCStatus ? GetFileDetails(files_.Find(file.GetFullPathName())) : P1FileDetails();
    // The row stays as it is for now, and the comparison reports back through `TakeComparison`.
    // The empty text means that nothing was rejected.
    if (listed.HasBeenChecked() || listed.IsSuperseded()) {
        adder_->Compare(listed, file);
        return {};
    }
    // A file that failed its checksum keeps that mark while its modification time is the same;
    // with another time it goes in as newly read.
    if (listed.IsChecksumFailed() && Domain::IsSameTime(listed.modified, file.modified)) {
        return {};
    }
    return files_.Put(Renewed(listed, file));
}

/// The row may have changed or gone meanwhile, and a run finds out for itself.
void TP1ListFrame::TakeComparison(P1FileAddedAgain file) {
    P1FileDetails listed = GetFileDetails(files_.Find(file.row.GetFullPathName()));
    // The result is dropped if the file is being processed, or if the row no longer stands for the
    // version that was compared.
    if (HasLockedFile({listed}) || !Domain::IsSameVersion(listed, file.row)) {
        return;
    }
    // Only these two values are taken from the comparison, so whatever else changed in the row
    // meanwhile is kept.
    listed.modified = file.row.modified;
    listed.checkedVersion = file.row.checkedVersion;
    // `listed` is still needed here, so it may only be moved into `file.row` afterwards. The row
    // in `files_` isn't touched: the observer gets both states and decides.
    file.present = Renewed(listed, std::move(file.present));
    file.row = std::move(listed);
    Notify(&P1ListFrameObserver::OnFileCompared, file);
}

bool TP1ListFrame::IsAdding() const { return adder_->IsAdding(); }

// Puts the files directly, without the comparison that added files go through. A rejected file
// doesn't stop the rest; its reason is appended to `reasons`, and the result is false if there was
// at least one.
bool TP1ListFrame::AddFileDetails(const std::vector<P1FileDetails> &files, std::vector<std::string> &reasons) {
    bool allAccepted = true;
    for (const P1FileDetails &file : files) {
        const std::string reason = files_.Put(file);
        if (!reason.empty()) {
            reasons.push_back(reason);
            allAccepted = false;
        }
    }
    SortRows();
    RefreshList();
    return allAccepted;
}

void TP1ListFrame::UpdateFileDetails(const P1FileDetails &file) {
    // A file without a row is put as a new one, and the item count follows only if it was
    // accepted. Rows aren't sorted here, and the observer isn't notified.
    if (!files_.Replace(file) && files_.Put(file).empty()) {
        P1List->ResizeItemCount(files_.Count());
    }
    P1List->Refresh();
    UpdateCommands();
}

void TP1ListFrame::RemoveSelectedFiles() {
    const std::vector<P1FileDetails> files = GetSelectedFiles();
    if (files.empty()) {
        return;
    }
    if (!parms_.ConfirmRemove ||
        Confirm("Remove selected " + Utils::ChooseNounForm(static_cast<int>(files.size()), "file") + ", are you sure ?",
                files, RemovalLoss)) {
        RemoveFiles(files);
    }
}

void TP1ListFrame::RemoveAllFiles() {
    if (!parms_.ConfirmRemove || Confirm("Remove all files, are you sure ?", GetFiles(), RemovalLoss)) {
        // Files still being added are given up first, or they would turn up in the emptied list.
        // The files are then fetched anew, so those that arrived during the question go too.
        adder_->Discard();
        RemoveFiles(GetFiles());
    }
}

void TP1ListFrame::RemoveFiles(const std::vector<P1FileDetails> &files) {
    if (HasLockedFile(files)) { // an automatic run has begun while the user was asked
        ShowWarningBox("Files can't be removed while they are being processed.");
        return;
    }
    DropFiles(files);
    // The observer gets copies, which remain valid although the rows are gone.
    Notify(&P1ListFrameObserver::OnFilesRemoved, files);
}

void TP1ListFrame::DropFiles(std::vector<P1FileDetails> files) {
    // Files that have left the list meanwhile mustn't be counted: with 10 rows and 3 files given,
    // one of them already gone, the list must shrink to 8 and not to 7.
    std::erase_if(files, [this](const P1FileDetails &file) { return files_.Find(file.GetFullPathName()) < 0; });
    P1List->ClearSelection();
    P1List->ResizeItemCount(files_.Count() - static_cast<int>(files.size())); // first: rows always have a file
    files_.Remove(files);
    RefreshList();
}

// Empties the list without a question and without `OnFilesRemoved`; the observer only hears that
// the list has changed.
void TP1ListFrame::Clear() {
    adder_->Discard();
    P1List->ClearSelection();
    // The list has to forget its rows before the files go, as a repaint in between would ask for a
    // row without a file.
    P1List->ResizeItemCount(0);
    files_.Clear();
    RefreshList();
}

// Returns copies, so the caller can remove or change rows while going through them.
std::vector<P1FileDetails> TP1ListFrame::GetFiles() const {
    std::vector<P1FileDetails> files;
    for (int row = 0; row < files_.Count(); ++row) {
        files.push_back(files_.At(row));
    }
    return files;
}

// A row out of range, such as the negative one for a file that wasn't found, gives default details
// instead of an error.
P1FileDetails TP1ListFrame::GetFileDetails(int row) const {
    return row >= 0 && row < files_.Count() ? files_.At(row) : P1FileDetails();
}

std::vector<P1FileDetails> TP1ListFrame::GetSelectedFiles() const {
    std::vector<P1FileDetails> files;
    for (const int row : P1List->GetSelectedIndexes()) {
        files.push_back(files_.At(row));
    }
    return files;
}

int TP1ListFrame::GetSelectedCount() const { return P1List->GetSelectedCount(); }

int TP1ListFrame::GetSelectedIndex() const {
    const std::vector<int> rows = P1List->GetSelectedIndexes();
    return rows.empty() ? -1 : rows.front();
}

// Goes through the rows in their present order, so sorting can change the answer. `file` is only
// written when the result is true.
bool TP1ListFrame::FindFirstProcessableFile(P1FileDetails &file) const {
    Utils::FolderLookup lookup; // the files may have gone with their folder
    for (int row = 0; row < files_.Count(); ++row) {
        // The exclusion is tested first, which spares a look at the disk for files that are out
        // anyway.
        if (!IsExcluded(files_.At(row)) && lookup.FileExists(files_.At(row).GetFilePath())) {
            file = files_.At(row);
            return true;
        }
    }
    return false;
}

void TP1ListFrame::SelectFile(int row) {
    // Does nothing if this row is already the whole selection.
    if (P1List->GetSelectedIndexes() != std::vector{row}) {
        P1List->SelectIndexes({row}, true);
    }
}

void TP1ListFrame::SelectFileByPath(const std::string &fullPathName) {
    P1List->SelectIndexes({files_.Find(fullPathName)}, true);
}

void TP1ListFrame::ClearSelection() { P1List->ClearSelection(); }

// The reference is kept by name and looked up at each call, so after its file was removed this
// gives default details.
P1FileDetails TP1ListFrame::GetHeaderReference() const { return GetFileDetails(files_.Find(headerReference_)); }

void TP1ListFrame::SetHeaderReference(const std::string &fullPathName) {
    // The old reference goes first: a name that isn't listed, or whose file doesn't exist, leaves
    // the list without one.
    headerReference_.clear();
    const int row = files_.Find(fullPathName);
    if (row < 0 || !Utils::FileExists(files_.At(row).GetFilePath())) {
        return;
    }
    headerReference_ = fullPathName;
    RefreshList();
}

void TP1ListFrame::SetSortColumn(P1ListColumn column, bool descending) {
    descending_.at(static_cast<std::size_t>(column)) = descending;
    sorter_ = {column, descending};
    SortRows();
    RefreshList();
}

/// Brings new files to their places. The selection goes with its files.
void TP1ListFrame::SortRows() {
    // Rows get new numbers, so selected files are remembered by the address of their details. This
    // relies on `Sort` changing the order without moving the details in memory.
    std::unordered_set<const P1FileDetails *> selected;
    for (const int row : P1List->GetSelectedIndexes()) {
        selected.insert(&files_.At(row));
    }
    files_.Sort(sorter_);

    // Restoring the selection would otherwise look like a choice by the user and reach the
    // observer.
    const QSignalBlocker quiet(P1List);
    P1List->ResizeItemCount(files_.Count());
    P1List->ShowSortColumn(static_cast<int>(sorter_.column), sorter_.descending);
    std::vector<int> rows;
    // Without a selection the loop ends at once, which saves a pass through a long list.
    for (int row = 0; !selected.empty() && row < files_.Count(); ++row) {
        if (selected.count(&files_.At(row)) > 0) {
            rows.push_back(row);
        }
    }
    if (!rows.empty()) {
        P1List->SelectIndexes(rows, false);
    }
    P1List->Refresh();
}

// The observer comes last, so it finds the list and the commands up to date when it asks for them.
void TP1ListFrame::RefreshList() {
    WidenLineNameColumn();
    P1List->Refresh();
    UpdateCommands();
    Notify(&P1ListFrameObserver::OnFileListChanged);
}

void TP1ListFrame::SelectAllFiles() { P1List->SelectAll(); }

void TP1ListFrame::SetFSP() {
    const P1FileDetails file = GetFirstSelectedFile();
    // Zero stands for "no point", whether the user cancelled or the entry was refused, and ends
    // the command.
    if (const int point = AskForPoint("Set First Shotpoint", "FSP:", file, file.GetFirstGoodSP())) {
        // The other end is passed on as stored and not as shown. If the user never set it, it
        // remains unset instead of being fixed at the file's own last point.
        ChangeFile(file, &P1ListFrameObserver::OnSPRangeChanged,
                   [point](P1FileDetails &changed) { changed.ChooseGoodSPs(point, changed.lastGoodSP); });
    }
}

void TP1ListFrame::SetLSP() {
    const P1FileDetails file = GetFirstSelectedFile();
    if (const int point = AskForPoint("Set Last Shotpoint", "LSP:", file, file.GetLastGoodSP())) {
        ChangeFile(file, &P1ListFrameObserver::OnSPRangeChanged,
                   [point](P1FileDetails &changed) { changed.ChooseGoodSPs(changed.firstGoodSP, point); });
    }
}

int TP1ListFrame::AskForPoint(const char *caption, const char *prompt, const P1FileDetails &file, int proposal) {
    const DialogResult answer =
        ShowTextInputDialog(window(), caption, prompt, std::to_string(proposal), PromptText::Integer);
    // Cancelling, text that isn't a number and numbers below 1 all end quietly with 0. Only a
    // positive number that isn't in the file gets a message.
    const int point = answer.Ok ? Utils::TextToIntDef(answer.Text1, 0) : 0;
    if (point <= 0) {
        return 0;
    }
    if (!file.IsSPInFile(point)) {
        ShowErrorBox("Please select a number between FSP and LSP");
        return 0;
    }
    return point;
}

void TP1ListFrame::ResetSPRange() {
    // The loop runs over copies, so changing the rows is harmless to it. The observer is notified
    // for each changed file separately.
    for (const P1FileDetails &file : GetSelectedFiles()) {
        if (file.firstGoodSP != 0 || file.lastGoodSP != 0) { // the others stay as they are stored
            ChangeFile(file, &P1ListFrameObserver::OnSPRangeChanged,
                       [](P1FileDetails &changed) { changed.ChooseGoodSPs(0, 0); });
        }
    }
}

void TP1ListFrame::SetYear() {
    const P1FileDetails file = GetFirstSelectedFile();
    const DialogResult answer = ShowTextInputDialog(window(), "Set Year", "Year:", {}, PromptText::Integer);
    const int year = answer.Ok ? Utils::TextToIntDef(answer.Text1, 0) : 0;
    if (year <= 0) {
        return;
    }
    // An entry such as 24 is refused with a message and isn't completed to a year of this century.
    // Zero, negative and cancelled input has already ended above.
    if (year < FirstYear || year > LastYear) {
        ShowErrorBox("Please enter a valid year");
        return;
    }
    ChangeFile(file, &P1ListFrameObserver::OnYearChanged,
               [year](P1FileDetails &changed) { changed.firstTime.SetYear(year); });
}

// The change is applied to the row as it is now and not to the copy taken before the dialog, so
// updates that came in between survive. The observer is told after the row was replaced. No sort
// follows: an edited row keeps its place until the next one.
void TP1ListFrame::ChangeFile(const P1FileDetails &file, FileNotification notification,
                              const std::function<void(P1FileDetails &)> &change) {
    const int row = files_.Find(file.GetFullPathName());
    if (row < 0) {
        return;
    }
    if (HasLockedFile({file})) { // an automatic run has begun while the user was asked
        ShowWarningBox("Files can't be changed while they are being processed.");
        return;
    }
    P1FileDetails changed = files_.At(row);
    change(changed);
    files_.Replace(changed);
    P1List->Refresh();
    Notify(notification, changed);
}

void TP1ListFrame::SetAsHeaderReference() {
    const P1FileDetails file = GetFirstSelectedFile();
    // Tested here as well as in `SetHeaderReference`, because that one drops a missing file
    // without a word and the user should learn why.
    if (Utils::FileExists(file.GetFilePath())) {
        SetHeaderReference(file.GetFullPathName());
    } else {
        ShowWarningBox("The file \"" + Utils::ExtractFileName(file.GetFilePath()) +
                       "\" cannot be found, \nand therefore cannot be used as the header reference file.");
    }
}

void TP1ListFrame::SetAsSuperseded() {
    const P1FileDetails file = GetFirstSelectedFile();
    // No extra loss is passed, as the question already names it. Files with results still make No
    // the default.
    if (!parms_.ConfirmRemove ||
        Confirm("Set the selected file as superceded and delete its results, are you sure ?", {file})) {
        SetProcessingStatus(file, P1ProcessingStatus::Superseded);
    }
}

// Asks nothing. The command is also enabled for a file that failed its checksum, since that counts
// as excluded too.
void TP1ListFrame::ClearSuperseded() { SetProcessingStatus(GetFirstSelectedFile(), P1ProcessingStatus::None); }

void TP1ListFrame::SetProcessingStatus(const P1FileDetails &file, P1ProcessingStatus status) {
    // Marking and clearing both wipe the statuses and the number of shots, so a cleared file
    // doesn't get its former results back.
    ChangeFile(file, &P1ListFrameObserver::OnSupersededChanged, [status](P1FileDetails &changed) {
        changed.processingStatus = status;
        changed.qcStatuses = {};
        changed.numShots = 0; // once it is cleared, it is due again
    });
    // `ChangeFile` leaves the commands alone, but whether the file can be cleared depends on the
    // status that has just changed.
    UpdateCommands();
}

void TP1ListFrame::Edit() {
    const P1FileDetails file = GetFirstSelectedFile();
    const std::string path = file.GetFilePath();
    // The lambda holds its own copy of the path. An empty result means that there is no answer and
    // ends the command silently; false means that the file wasn't found.
    const auto exists = WaitForValue(window(), "Looking for " + path, [path] { return Utils::FileExists(path); });
    if (!exists) {
        return;
    }
    if (!*exists) {
        ShowErrorBox("Cannot open file: " + path);
    } else if (file.IsFileInZipFile()) {
        // For an archive member the path names the archive, which was what the check looked for.
        // The full path name says which member to show.
        zipMemberViewer_.Show(file.GetFullPathName());
    } else if (TLogView *editor = EditTextFile(window(), path)) {
        editor->setWindowTitle(q(file.GetFileName()));
    }
}

void TP1ListFrame::dragEnterEvent(QDragEnterEvent *event) {
    if (!event->mimeData()->hasUrls()) {
        return;
    }
    event->setDropAction(Qt::CopyAction); // a move would let the other program delete the files
    event->accept();
}

void TP1ListFrame::dropEvent(QDropEvent *event) {
    std::vector<std::string> paths;
    for (const QUrl &url : event->mimeData()->urls()) {
        // Addresses that aren't local files are passed on as text, so the adder can deal with them
        // like any other path instead of their vanishing here.
        paths.push_back(s(url.isLocalFile() ? url.toLocalFile() : url.toDisplayString()));
    }
    // The drop is an event of its own, so the copy action has to be set again.
    event->setDropAction(Qt::CopyAction);
    event->accept();
    AddFiles(paths);
}

} // namespace Gui
