/*
 * Edits a named set of acceptance tests in a grid with a row for each plot and a column for each
 * series. Edits work on set_ in memory, clear saved_ and redraw the grid; the database changes
 * only when a set is saved or deleted, or made current through parms_. Loading, deleting and
 * synchronising first go through CheckSaved, so that unsaved edits are not lost unasked. Saving
 * reads the set back, because the stored tests get new ids, and tells the observer which old ids
 * are gone.
 */
#include "qc_gui/taste/acceptance_test_parms_frame.h"

#include "foundation/text/string_utils.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/run_dialog.h"
#include "gui/base/text.h"
#include "gui/controls/popup_commands.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/string_grid.h"
#include "qc/acceptance/taste_names.h"
#include "qc/store/qc_series.h"
#include "qc_gui/taste/acceptance_test_criteria_dialog.h"
#include "qc_gui/taste/named_sets.h"

#include <set>

#include <QAction>
#include <QHeaderView>
#include <QVBoxLayout>

using Domain::QCType;

namespace Gui {

namespace {

constexpr int ColumnWidth = 200;

} // namespace

// The arguments are moved into members, so parms_ is built from the members and must be declared
// after them. The content arrives already read, and the constructor only shows it.
TAcceptanceTestParmsFrame::TAcceptanceTestParmsFrame(AcceptanceTestParmsFrameObserver *observer,
                                                     std::string qcParmsDbPath, std::string configName, QCType type,
                                                     std::string gridUnits, Domain::TestsContent content)
    : ParmsGrid(Named<StringGrid>("ParmsGrid", 1 + Domain::SeriesCountForQCType(type))),
      StatusBar(Named<StatusPanels>("StatusBar", 2)), observer_(observer), qcParmsDbPath_(std::move(qcParmsDbPath)),
      gridUnits_(std::move(gridUnits)), configName_(std::move(configName)), parms_(qcParmsDbPath_, gridUnits_),
      set_(std::move(content.set)) {
    setObjectName(q(ProcessTypeName(type)) + "TAcceptanceTestParmsFrame");
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(ParmsGrid, 1);
    layout->addWidget(StatusBar);
    StatusBar->setSizeGripEnabled(false);
    StatusBar->SetPanelWidth(0, 260);

    ParmsGrid->SetFixedColsRows(1, 1);
    ParmsGrid->SetStretch(false);
    // The names take grid column 0, which puts series n in column n + 1.
    ParmsGrid->AddColumn("Name", ColumnWidth);
    for (const std::string_view series : Domain::SeriesOfQCType(type)) {
        ParmsGrid->AddColumn(series, ColumnWidth);
    }
    ParmsGrid->EnableColumnSizing();
    ParmsGrid->EnableRowSizing();
    ParmsGrid->DisableEditing();
    ParmsGrid->SetMultiLineCells(true);
    ParmsGrid->SetWheelScroll(1);
    connect(ParmsGrid, &QTableView::doubleClicked, this, [this] { EditTestCriteria(); });
    AddCommands();

    // Comes last, since it fills the grid and needs the columns in place.
    ShowParameterSet(content.setName, content.isStored, content.error);
}

void TAcceptanceTestParmsFrame::AddCommands() {
    PopupCommands menu(ParmsGrid, "PopupMenu");
    menu.Add(
        "SelectAll", "Select All", [this] { ParmsGrid->SelectAll(); }, QKeySequence::SelectAll);
    menu.Add("Edit", "Edit Test Criteria", [this] { EditTestCriteria(); })
        ->setShortcuts({QKeySequence(Qt::Key_Return), QKeySequence(Qt::Key_Enter)});
    // Deleting is pasting an empty list of tests.
    menu.Add(
        "Delete", "Delete Test Criteria", [this] { SetTestCriteriaInRange(GetSelectedRange(), {}); },
        QKeySequence::Delete);
    menu.Add(
        "Copy", "Copy Test Criteria", [this] { CopyTestCriteria(); }, QKeySequence::Copy);
    // Before anything is copied, the empty clipboard_ clears the cells just as Delete does.
    menu.Add(
        "Paste", "Paste Test Criteria", [this] { SetTestCriteriaInRange(GetSelectedRange(), clipboard_); },
        QKeySequence::Paste);
    menu.AddSeparator();
    menu.Add("LoadParameterSet", "Load Parameter Set", [this] { SelectParameterSet(); });
    menu.Add("SaveParameterSet", "Save Parameter Set", [this] { SaveParameterSet(set_.name); });
    menu.Add("SaveParameterSetAs", "Save Parameter Set As", [this] { SaveParameterSetAs(); });
    menu.Add("DeleteParameterSet", "Delete Parameter Set", [this] { DeleteParameterSet(); });
    menu.AddSeparator();
    menu.Add("ClearParameterSet", "Clear Parameter Set", [this] { ClearParameterSet(); });
    menu.Add("Synchronise", "Synchronise", [this] { Synchronise(); });
}

void TAcceptanceTestParmsFrame::UpdateGrid() {
    // One heading row, and at least one row below it: 5 plots give 6 rows, none still give 2. The
    // loop therefore asks for plot 0 of an empty set too, which the set's getters have to accept.
    ParmsGrid->SetRowCount(1 + std::max(set_.ItemCount(), 1));
    for (int plot = 0; plot + 1 < ParmsGrid->GetRowCount(); ++plot) {
        ParmsGrid->SetCell(0, 1 + plot, set_.ItemName(plot));
        for (int series = 0; series < set_.SeriesCount(); ++series) {
            ParmsGrid->SetCell(1 + series, 1 + plot, set_.ShortCriteriaText(plot, series, gridUnits_));
            ParmsGrid->SetCellHint(1 + series, 1 + plot, set_.CriteriaText(plot, series, gridUnits_));
        }
    }
    ParmsGrid->AutoSizeRows(0);
    StatusBar->SetPanelText(0, "Parameter set: " + set_.name);
    StatusBar->SetPanelText(
        1, set_.ItemCount() == 0
               ? "No rows yet: run the check on a line, then right-click the grid and choose Synchronise."
               : "Double-click a cell to edit its tests. Right-click to copy them and to save the set.");
}

// Gives the selection in series (x) and plots (y), counted from 0 without the heading row and name
// column. With nothing selected the current cell counts, and a missing one, at -1, becomes 0. The
// result is cut to the size of the set: with 5 plots, rows 3 to 6 become 3 to 4. An empty set
// gives an empty range, which callers must test for.
QRect TAcceptanceTestParmsFrame::GetSelectedRange() const {
    int left = 0, right = 0, top = 0, bottom = 0;
    if (!ParmsGrid->GetSelection(true, left, right, top, bottom)) {
        left = right = std::max(ParmsGrid->currentIndex().column(), 0);
        top = bottom = std::max(ParmsGrid->currentIndex().row(), 0);
    }
    return QRect(QPoint(left, top), QPoint(right, bottom)) & QRect(0, 0, set_.SeriesCount(), set_.ItemCount());
}

// Only the top left cell of the range is read; the other cells may hold different tests. The range
// must not be empty.
TAcceptanceTestParmsFrame::Tests TAcceptanceTestParmsFrame::FirstTestsOf(const QRect &range) const {
    Tests tests;
    set_.GetSeriesTests(range.top(), range.left(), tests);
    return tests;
}

// Edit, Paste and Delete all end here, and each cell in the range loses the tests it had. Columns
// 0 to 1 and rows 2 to 4 make six cells with the same list.
void TAcceptanceTestParmsFrame::SetTestCriteriaInRange(const QRect &range, Tests tests) {
    if (range.isEmpty()) {
        return;
    }
    for (Domain::QCProcessStatTest &test : tests) {
        test.id = 0; // or a run of the unsaved set would store a copy's results as those of its source
    }
    for (int plot = range.top(); plot <= range.bottom(); ++plot) {
        for (int series = range.left(); series <= range.right(); ++series) {
            set_.SetSeriesTests(plot, series, tests);
        }
    }
    saved_ = false;
    UpdateGrid();
}

void TAcceptanceTestParmsFrame::EditTestCriteria() {
    // The range is fixed before the dialog opens. What is accepted there goes to all of its cells,
    // though the dialog started from the first one's tests.
    if (const QRect range = GetSelectedRange(); !range.isEmpty()) {
        RunDialog(
            new TAcceptanceTestCriteriaDialog(window(), gridUnits_, FirstTestsOf(range)),
            [&](const TAcceptanceTestCriteriaDialog &dialog) { SetTestCriteriaInRange(range, dialog.GetTests()); });
    }
}

void TAcceptanceTestParmsFrame::CopyTestCriteria() {
    if (const QRect range = GetSelectedRange(); !range.isEmpty()) {
        // Held in the frame and not on the system clipboard. It outlasts loading another set, so
        // tests can be carried from one set to the next.
        clipboard_ = FirstTestsOf(range);
    }
}

// True lets the caller go on and replace or reread the set.
bool TAcceptanceTestParmsFrame::CheckSaved() {
    return saved_ || OfferToSave(Domain::AcceptanceTestTypeName(GetQCType()) + " parameter set",
                                 [this] { return SaveParameterSet(set_.name); });
}

std::string TAcceptanceTestParmsFrame::DialogCaption() const {
    return std::string(ProcessTypeName(GetQCType())) + " acceptance test parameters";
}

// Starts a set with one row for each plot of the current configuration. It counts as unsaved
// unless the caller decides otherwise.
void TAcceptanceTestParmsFrame::NewParameterSet(const std::string &name) {
    set_.Clear();
    set_.name = name;
    for (const std::string &plot : Domain::ReadPlotNames(GetQCType(), qcParmsDbPath_, configName_)) {
        set_.AddItem(plot);
    }
    saved_ = false;
}

bool TAcceptanceTestParmsFrame::LoadParameterSet(const std::string &name) {
    const bool isRead = parms_.ReadStatTestSet(GetQCType(), name, set_);
    return ShowParameterSet(name, isRead, parms_.LastError());
}

// Brings the frame into line with a read that has just been tried. If it failed, a new set under
// the same name takes the place of whatever the read left in set_.
bool TAcceptanceTestParmsFrame::ShowParameterSet(const std::string &name, bool isRead, const std::string &error) {
    saved_ = isRead;
    // Stays empty for a set that was not read, so that saving it over a stored set of that name
    // asks first.
    readName_ = isRead ? name : std::string();
    if (!isRead) {
        const bool isUnmade = name == Domain::DefaultTasteSet && error.empty(); // the window has said why
        if (!isUnmade) {
            WarnOfFailure("Unable to find " + Domain::AcceptanceTestTypeName(GetQCType()) + " parameter set: " + name,
                          error);
        }
        NewParameterSet(name);
        // A default set that was never stored holds nothing worth saving, so leaving it raises no
        // question. After a real failure the new set stays unsaved.
        saved_ = isUnmade;
    }
    UpdateGrid();
    return isRead;
}

// Reads into a set of its own, which leaves set_ and its edits alone. It has to run before a save
// or delete, after which the old ids can no longer be looked up.
std::vector<int> TAcceptanceTestParmsFrame::StoredTestIds(const std::string &name) {
    Domain::QCProcessPlotStatTestSet stored(GetQCType());
    parms_.ReadStatTestSet(GetQCType(), name, stored);
    return stored.TestIds();
}

bool TAcceptanceTestParmsFrame::MakeCurrent() {
    return parms_.SetCurrentSetName(GetQCType(), set_.name) ||
           WarnOfFailure("Unable to make this the parameter set that QC runs: " + set_.name, parms_.LastError());
}

void TAcceptanceTestParmsFrame::SelectParameterSet() {
    if (!CheckSaved()) {
        return;
    }
    const std::string name =
        ChooseName(window(), DialogCaption(), "Select parameter set", parms_.ReadStatTestSetNames(GetQCType()));
    // Only a set that could be read becomes the one that QC runs.
    if (!name.empty() && LoadParameterSet(name)) {
        MakeCurrent();
    }
}

// The name is taken by value because callers pass set_.name, and set_ is overwritten when the set
// is read back.
bool TAcceptanceTestParmsFrame::SaveParameterSet(std::string name) {
    // A set read as A is saved to A without a question, but saving it to an existing B asks.
    if (name != readName_ && parms_.StatTestSetExists(GetQCType(), name) && !MayReplaceSet("parameter set", name)) {
        return false;
    }
    const std::vector<int> replaced = StoredTestIds(name);
    // The new name goes on a copy, so a failed save leaves set_ under its old name.
    Domain::QCProcessPlotStatTestSet named = set_;
    named.name = name;
    if (!parms_.SaveStatTestSet(named)) {
        return WarnOfFailure("Unable to save parameter set.", parms_.LastError());
    }
    // Told only after the save has succeeded, when the replaced ids are really out of use.
    if (observer_) {
        observer_->OnStatTestsRemoved(GetQCType(), replaced);
    }
    return LoadParameterSet(name) && MakeCurrent(); // for the new ids
}

void TAcceptanceTestParmsFrame::SaveParameterSetAs() {
    const std::string name = EnterName(window(), DialogCaption(), "Select parameter set name", "new");
    if (!name.empty()) {
        SaveParameterSet(name);
    }
}

void TAcceptanceTestParmsFrame::DeleteParameterSet() {
    if (!CheckSaved()) {
        return;
    }
    const std::string name =
        ChooseName(window(), DialogCaption(), "Delete parameter set", parms_.ReadStatTestSetNames(GetQCType()));
    if (name.empty()) {
        return;
    }
    // The set on show can't be deleted. For another one, the ids are read in the initialiser of
    // the second `if`, before the delete runs, and are still in scope for the observer.
    if (name == set_.name) {
        ShowWarningBox("Cannot delete current parameter set.");
    } else if (const std::vector<int> ids = StoredTestIds(name); !parms_.DeleteStatTestSet(GetQCType(), name)) {
        WarnOfFailure("Unable to delete parameter set: " + name, parms_.LastError());
    } else if (observer_) {
        observer_->OnStatTestsRemoved(GetQCType(), ids);
    }
}

// Empties only the set in memory; the stored one keeps its rows until the user saves.
void TAcceptanceTestParmsFrame::ClearParameterSet() {
    set_.ClearItems();
    saved_ = false;
    UpdateGrid();
}

void TAcceptanceTestParmsFrame::Synchronise() {
    if (!CheckSaved()) {
        return;
    }
    if (Domain::HasPlotConfigs(GetQCType())) {
        const std::string name =
            ChooseName(window(), "Synchronise " + Domain::AcceptanceTestTypeName(GetQCType()) + " Parameter Set",
                       "Configuration name", Domain::ReadPlotConfigNames(GetQCType(), qcParmsDbPath_));
        if (name.empty()) {
            return;
        }
        // Kept beyond this call, as NewParameterSet takes its plots from the same configuration.
        configName_ = name;
    }
    const std::vector<std::string> plots = Domain::ReadPlotNames(GetQCType(), qcParmsDbPath_, configName_);
    // Leaves the names that the configuration no longer has. With A, B, C in the set and B, C, D
    // read, A is gone and D gets added below.
    std::vector<std::string> gone = set_.ItemNames();
    std::erase_if(gone,
                  [known = std::set(plots.begin(), plots.end())](const auto &name) { return known.contains(name); });
    // The difference in count is the number of new rows, which relies on AddItem passing over
    // names that are already there.
    const int before = set_.ItemCount();
    for (const std::string &plot : plots) {
        set_.AddItem(plot);
    }
    if (const int added = set_.ItemCount() - before; added > 0) {
        saved_ = false;
        // Redrawn before the box opens, so that the new rows can be seen behind it.
        UpdateGrid();
        ShowInformationBox(Utils::FormatCount(added, "new record") + " added.");
    } else if (gone.empty()) {
        ShowInformationBox("No records added or deleted.");
    }
    // Removing rows also discards their tests, so it is a separate question; any answer but Yes
    // keeps them.
    if (!gone.empty() && ShowInformationBox(Utils::FormatCount(static_cast<int>(gone.size()), "existing record") +
                                                " not found in imported file.\nDo you want to delete these records?",
                                            App::MessageButtons::YesNo) == App::MessageResult::Yes) {
        set_.RemoveItems(gone);
        saved_ = false;
    }
    UpdateGrid();
}

} // namespace Gui
