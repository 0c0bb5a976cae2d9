/*
 * Two dialogs for choosing what to plot: series and receivers. The series form keeps its state in
 * flags_ and sets the check boxes from it after each change, which is how ticking one box can
 * clear others. The receivers form has no such copy: the list's selection is the state, and
 * GetSelection turns it into one flag per entry.
 */
#include "qc_gui/results/plot_selection_forms.h"

#include "gui/base/forms.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/ok_cancel.h"
#include "gui/controls/string_grid.h"
#include "gui/controls/virtual_list.h"

#include <algorithm>

#include <QBoxLayout>
#include <QPushButton>

namespace Gui {

namespace {

constexpr int PlotColumn = 1;
enum { StreamerColumn, ReceiverColumn, StatusColumn };

void LayOut(QDialog *dialog, QWidget *list, std::initializer_list<QPushButton *> choices) {
    auto *row = new QHBoxLayout;
    for (QPushButton *button : choices) {
        // In a dialog push buttons are auto-default, so Enter could press one of these instead of
        // OK.
        button->setAutoDefault(false);
        row->addWidget(button);
    }
    auto *column = new QVBoxLayout(dialog);
    column->addWidget(list, 1);
    column->addLayout(row);
    column->addWidget(MakeOkCancel(dialog));
}

// Any state but Fail gets a blank status and is passed over by "Failures Only".
bool HasFailed(const Domain::QCProcessPlotResultDetails &details) {
    return details.result_type == Domain::StatTestState::Fail;
}

} // namespace

TQCSelectPlotSeriesForm::TQCSelectPlotSeriesForm(QWidget *owner, const std::string &exclusiveSeries,
                                                 std::vector<bool> plotFlags,
                                                 const std::vector<std::string> &seriesNames)
    : QDialog(owner), SeriesGrid(Named<StringGrid>("SeriesGrid", 2)), AllButton(Named<QPushButton>("AllButton", "All")),
      NoneButton(Named<QPushButton>("NoneButton", "None")), flags_(std::move(plotFlags)) {
    setWindowTitle("Select Plot Series");
    const int count = static_cast<int>(seriesNames.size());
    // Series without a flag start ticked and surplus flags are dropped: a single false for three
    // series becomes false, true, true.
    flags_.resize(count, true);
    SeriesGrid->AddColumn("Series Name", 0);
    SeriesGrid->AddColumn("Plot", 100);
    SeriesGrid->SetColumnReadOnly(0);
    SeriesGrid->SetShowSelection(false);
    SeriesGrid->HideFocusRect();
    // Row 0 holds the headings, so series 0 is in row 1. The click handler subtracts that 1 again.
    SeriesGrid->SetRowCount(1 + count);
    for (int series = 0; series < count; ++series) {
        SeriesGrid->SetCell(0, 1 + series, seriesNames[series]);
        SeriesGrid->AddCheckBox(PlotColumn, 1 + series, false);
        if (seriesNames[series] == exclusiveSeries) {
            exclusive_ = series;
        }
    }
    // The exclusive series can't be plotted along with others, so it gives way when more than one
    // flag is set. Ticked alone, it stays.
    if (exclusive_ >= 0 && std::count(flags_.begin(), flags_.end(), true) > 1) {
        flags_[exclusive_] = false;
    }
    ShowFlags();

    LayOut(this, SeriesGrid, {AllButton, NoneButton});
    resize(340, 150 + count * SeriesGrid->rowHeight(0));
    connect(SeriesGrid, &StringGrid::CheckBoxClicked, this,
            [this](int, int row, bool ticked) { Tick(row - 1, ticked); });
    connect(AllButton, &QPushButton::clicked, this, [this] { TickAll(true); });
    connect(NoneButton, &QPushButton::clicked, this, [this] { TickAll(false); });
}

void TQCSelectPlotSeriesForm::accept() {
    // Returning without QDialog::accept keeps the dialog open, so OK can't end it with no series
    // ticked.
    if (std::find(flags_.begin(), flags_.end(), true) == flags_.end()) {
        ShowInformationBox("Please select at least one series.");
    } else {
        QDialog::accept();
    }
}

// Ticking the exclusive series clears all the others, ticking another clears the exclusive one,
// and unticking changes nothing else. With series 0 exclusive and 1 and 2 ticked, a tick on 0
// leaves only 0; a tick on 2 then leaves only 2.
void TQCSelectPlotSeriesForm::Tick(int series, bool ticked) {
    if (ticked && series == exclusive_) {
        flags_.assign(flags_.size(), false);
    } else if (ticked && exclusive_ >= 0) {
        flags_[exclusive_] = false;
    }
    // Comes last, since the clearing above also covers the series just ticked.
    flags_[series] = ticked;
    ShowFlags();
}

void TQCSelectPlotSeriesForm::TickAll(bool ticked) {
    flags_.assign(flags_.size(), ticked);
    // "All" means all that go together, so the exclusive series is left out.
    if (exclusive_ >= 0) {
        flags_[exclusive_] = false;
    }
    ShowFlags();
}

void TQCSelectPlotSeriesForm::ShowFlags() {
    for (int series = 0; series < std::ssize(flags_); ++series) {
        SeriesGrid->SetCheckBoxState(PlotColumn, 1 + series, flags_[series]);
    }
}

TQCSelectReceiversForm::TQCSelectReceiversForm(QWidget *owner, std::vector<Domain::QCProcessPlotResultDetails> details,
                                               const std::string &receiverCaption)
    : QDialog(owner), RxList(Named<VirtualList>("RxList")),
      SelectAllButton(Named<QPushButton>("SelectAllButton", "All")),
      SelectFailuresButton(Named<QPushButton>("SelectFailuresButton", "Failures Only")),
      SelectNoneButton(Named<QPushButton>("SelectNoneButton", "None")), details_(std::move(details)) {
    setWindowTitle("Select Receivers");
    RxList->SetMultiSelect(true);
    RxList->AddColumn("Streamer", 90, StreamerColumn);
    RxList->AddColumn(receiverCaption, 0, ReceiverColumn);
    RxList->AddColumn("Status", 80, StatusColumn);
    RxList->CellText = [this](int row, int column) { return CellText(row, column); };
    RxList->SetItemCount(static_cast<int>(details_.size()));
    // All receivers start selected, so the user only has to take some away.
    RxList->SelectAll();

    LayOut(this, RxList, {SelectAllButton, SelectFailuresButton, SelectNoneButton});
    resize(384, 611);
    CentreFormOver(this, owner, 0, 0);
    connect(SelectAllButton, &QPushButton::clicked, RxList, &VirtualList::SelectAll);
    connect(SelectNoneButton, &QPushButton::clicked, RxList, &VirtualList::ClearSelection);
    connect(SelectFailuresButton, &QPushButton::clicked, this, &TQCSelectReceiversForm::SelectFailures);
    // The click has moved the focus to the button; this returns it to the list. Connected last, it
    // runs after the selection has changed.
    for (QPushButton *button : {SelectAllButton, SelectFailuresButton, SelectNoneButton}) {
        connect(button, &QPushButton::clicked, RxList, qOverload<>(&QWidget::setFocus));
    }
}

std::vector<bool> TQCSelectReceiversForm::GetSelection() const {
    // Starts as all false with one flag per entry, so the size fits details_ even when no row is
    // selected.
    std::vector<bool> selection(details_.size());
    for (const int row : RxList->GetSelectedIndexes()) {
        selection[row] = true;
    }
    return selection;
}

/// Plots are named like "S03 R00120".
std::string TQCSelectReceiversForm::CellText(int row, int column) const {
    if (column == StatusColumn) {
        return HasFailed(details_[row]) ? "Fail" : "";
    }
    const std::string &name = details_[row].name;
    const std::size_t streamer = name.find('S');
    const std::size_t receiver = name.find('R');
    // The pattern is 10 characters long: 3 for the streamer, a space and 6 for the receiver. "S03
    // R00120" splits into "S03" and "R00120". A shorter name, or one without both letters, appears
    // whole in the streamer column and leaves the receiver column blank.
    if (name.size() < 10 || streamer == std::string::npos || receiver == std::string::npos) {
        return column == StreamerColumn ? name : "";
    }
    return column == StreamerColumn ? name.substr(streamer, 3) : name.substr(receiver, 6);
}

// Rows are in the order of details_, so an index there is also the row to select. Without failures
// the list passed on is empty.
void TQCSelectReceiversForm::SelectFailures() {
    std::vector<int> rows;
    for (int row = 0; row < std::ssize(details_); ++row) {
        if (HasFailed(details_[row])) {
            rows.push_back(row);
        }
    }
    RxList->SelectIndexes(rows, true);
}

} // namespace Gui
