/*
 * Checks the windows that show stored QC results: the summary grid, the dialogs that choose
 * receivers, series and lines, the plot window and the progress bar. The fixture writes a small
 * database with one known fault, and the tests follow it from the store through the dialogs to the
 * plotted values. A plot is read in the background once its dialogs are answered, so their answers
 * are queued before Plot is called and the window is looked for after the reading.
 */
#include "foundation/sqlite/sqlite.h"
#include "gui/controls/string_grid.h"
#include "gui/controls/virtual_list.h"
#include "gui/multiplot/multiplot.h"
#include "qc_gui/results/database_progress_bar.h"
#include "qc_gui/results/line_list_dialog.h"
#include "qc_gui/results/multiplot_content.h"
#include "qc_gui/results/plot_selection_forms.h"
#include "qc_gui/results/results_grid_mediator.h"
#include "qc_gui/results/results_plot.h"
#include "tests/qc/view/stored_results.h"
#include "tests/support/test_desktop.h"

#include <QPushButton>
#include <QTableView>

using Domain::QCType;
using Gui::TQCDBLineListDialog;
using Texts = std::vector<std::string>;

namespace {

// A line whose receiver 2 of streamer 2 is too deep at its second shot.
class QCResultsWindows : public testing::Test {
  protected:
    QCResultsWindows() {
        // Plots are numbered from 0 through both streamers of 3 receivers: 0 to 2 are on streamer
        // 1, 3 to 5 on streamer 2, so plot 4 is its receiver 2.
        stored.AddDepths(line, 2, 3, 4, [](int plot, int shot) { return plot == 4 && shot == 1 ? 9.5 : 8; });
        // Qt calls a child visible only when its parent is shown, and several tests ask whether a
        // child is visible.
        owner.show();
    }
    Gui::QCPlotRequest Request(QCType type) const { return {stored.folder.Path(), "", line, type}; }

    TestDesktop desktop;
    StoredResults stored;
    const Domain::P1FileDetails line = stored.AddLine("L1", 5);
    QWidget owner;
};

Texts Names(const TQCDBLineListDialog::Lines &lines) {
    Texts names;
    for (const Domain::P1FileDetails &line : lines) {
        names.push_back(line.lineName);
    }
    return names;
}

} // namespace

TEST_F(QCResultsWindows, TheGridShowsASummaryAndHidesWithoutOne) {
    auto *grid = new QTableView(&owner);
    Gui::QCResultsGridMediator mediator(grid);
    grid->resize(900, 300);
    owner.resize(900, 300);
    ASSERT_TRUE(mediator.Update(Domain::ReadSummaryTable(stored.folder.Path(), line, QCType::ReceiverDepth)));
    EXPECT_TRUE(grid->isVisible());
    const QAbstractItemModel &cells = *grid->model();
    EXPECT_EQ(s(cells.headerData(4, Qt::Vertical).toString()), "S02 R00002");
    EXPECT_EQ(s(cells.headerData(5, Qt::Horizontal).toString()), "Max Depth");
    EXPECT_EQ(s(cells.index(4, 5).data().toString()), "9.50");
    QTest::qWait(1);
    TestDesktop::SavePicture(owner, "qc_summary_grid");

    // No results of this type are stored, so Update returns false and hides the grid that was on
    // show.
    EXPECT_FALSE(mediator.Update(Domain::ReadSummaryTable(stored.folder.Path(), line, QCType::Nodes)));
    EXPECT_FALSE(grid->isVisible());
}

TEST_F(QCResultsWindows, FailuresOnlyPlotsTheReceiverAtFault) {
    desktop.Use<Gui::TQCSelectReceiversForm>("the receivers", [](auto &form) {
        EXPECT_EQ(form.GetSelection(), std::vector<bool>(6, true));
        form.SelectFailuresButton->click();
        const auto &text = form.RxList->CellText;
        // Row 4 is the faulty receiver and reads Fail; the sound one above it has an empty cell.
        EXPECT_EQ((Texts{text(4, 0), text(4, 1), text(4, 2), text(3, 2)}), (Texts{"S02", "R00002", "Fail", ""}));
        TestDesktop::SavePicture(form, "qc_select_receivers");
        form.accept();
    });
    desktop.Use<Gui::TQCSelectPlotSeriesForm>("the series", [](auto &form) {
        TestDesktop::SavePicture(form, "qc_select_series");
        form.accept();
    });
    Gui::QCResultsPlot plot(&owner, nullptr);
    Gui::QCPlotRequest request = Request(QCType::ReceiverDepth);
    // Fewer flags than there are series: the one given turns the first series off and the rest
    // default to on, hence the three flags kept below.
    request.plotFlags = {false};
    std::vector<bool> kept;
    request.keepPlotFlags = [&](const std::vector<bool> &flags) { kept = flags; };
    plot.Plot(request);
    EXPECT_EQ(kept, (std::vector{false, true, true}));
    ASSERT_TRUE(QTest::qWaitFor([&] { return !plot.IsReading(); }, 60'000));

    auto *window = owner.findChild<TMultiplot *>();
    ASSERT_TRUE(window);
    const Gui::MultiplotData &data = window->Data();
    EXPECT_EQ(data.plot_names, Texts{"S02 R00002"});
    EXPECT_EQ(data.series_names, (Texts{"Depth", "Nominal"}));
    // The stored depth of 9.5 is plotted as -9.5. Index 1 is the second shot, SP 1002.
    EXPECT_EQ(data.Points(0).series[0][1], -9.5);
    EXPECT_EQ(data.Shots(0).at(data.ShotAt(0, data.Points(0).x[1])).pointNumber, 1002);
    EXPECT_EQ(data.point_text_second.at(1), "10:00:10.500000");
    TestDesktop::SavePicture(*window, "qc_receiver_plot");
}

TEST_F(QCResultsWindows, APlotTellsWhatIsMissingAndEndsWithItsWindow) {
    auto plot = std::make_unique<Gui::QCResultsPlot>(&owner, nullptr);
    plot->Plot(Request(QCType::Feather));
    ASSERT_TRUE(QTest::qWaitFor([&] { return !desktop.messages.empty(); }, 60'000));
    EXPECT_EQ(desktop.messages[0].text, "Unable to read database for: L1.p190");

    stored.AddFeather(line);
    // The open exclusive transaction holds the database, so that the reading is still going on
    // when its plot is destroyed.
    DB::SQLite lock(stored.store.ProcessDBPath(line, QCType::Feather));
    lock.Execute("begin exclusive");
    plot->Plot(Request(QCType::Feather));
    EXPECT_TRUE(plot->IsReading());
    plot.reset();
    lock.Execute("rollback");
    // Leaves time for a late result to arrive; it must not open a window for a plot that is gone.
    QTest::qWait(100);
    EXPECT_FALSE(owner.findChild<TMultiplot *>());
}

TEST_F(QCResultsWindows, TheExclusiveSeriesIsPlottedAlone) {
    // Five flags for four names, with the exclusive Depth ticked beside R. The extra flag is
    // ignored and Depth gives way, which leaves R alone.
    Gui::TQCSelectPlotSeriesForm form(&owner, "Depth", {true, false, false, true, true}, {"R", "X", "I", "Depth"});
    const auto tick = [&](int series) {
        QAbstractItemModel &cells = *form.SeriesGrid->model();
        cells.setData(cells.index(series, 1), Qt::Checked, Qt::CheckStateRole);
        return form.GetPlotFlags();
    };
    EXPECT_EQ(form.GetPlotFlags(), (std::vector{true, false, false, false}));
    // Ticking Depth clears the others, and ticking another clears Depth. The All button therefore
    // ticks all but Depth.
    EXPECT_EQ(tick(3), (std::vector{false, false, false, true}));
    EXPECT_FALSE(form.SeriesGrid->GetCheckBoxState(1, 1));
    EXPECT_EQ(tick(1), (std::vector{false, true, false, false}));
    form.AllButton->click();
    EXPECT_EQ(form.GetPlotFlags(), (std::vector{true, true, true, false}));
    form.NoneButton->click();
    form.accept();
    EXPECT_EQ(desktop.messages.at(0).text, "Please select at least one series.");
    EXPECT_NE(form.result(), QDialog::Accepted);
}

TEST(MultiplotContent, EachStreamerBeginsAtItsOwnFirstReceiver) {
    Domain::QCResultsPlotData data{.header = {.qc_type = QCType::StreamerDepth}};
    data.shots = {{1, 0, 0}, {2, 0, 1}, {13, 0, 2}, {14, 0, 3}, {15, 0, 4}};
    data.plotNames = {"Streamer 1", "Streamer 2"};
    // The second plot starts at index 2 of the common list. Its x values 2, 3 and 4 must become 0,
    // 1 and 2, so that x 1 finds number 14 there and number 2 in the first plot.
    data.points = {{.x = {0, 1}, .shotIndexes = {0, 1}}, {.x = {2, 3, 4}, .shotIndexes = {2, 3, 4}}};
    const Gui::MultiplotContent content = Gui::MakeMultiplotContent(data, "");
    EXPECT_TRUE(content.days.empty());
    const Gui::MultiplotData plots(content.parms);
    EXPECT_EQ(plots.Points(1).x[0], 0);
    EXPECT_EQ(plots.Shots(1).at(plots.ShotAt(1, 1)).pointNumber, 14);
    EXPECT_EQ(plots.Shots(0).at(plots.ShotAt(0, 1)).pointNumber, 2);
}

TEST_F(QCResultsWindows, TheDatabaseBarShowsOnlyWhileWorkLasts) {
    auto *bar = new Gui::DatabaseProgressBar(&owner);
    bar->SetDelay(100);
    auto progress = bar->Watch();
    progress->ProgressStarted();
    progress->ProgressChanged(40);
    // The bar waits for its delay, so short work never makes it flash up. The 40 reported in the
    // meantime is kept for when it appears.
    EXPECT_FALSE(bar->isVisible());
    ASSERT_TRUE(QTest::qWaitFor([&] { return bar->isVisible(); }, 60'000));
    EXPECT_EQ(bar->value(), 40);
    // Destroying the watcher is enough to hide the bar; no call has told it that the work is
    // finished.
    progress.reset(); // as when the work raises
    EXPECT_TRUE(QTest::qWaitFor([&] { return !bar->isVisible(); }, 60'000));
}

TEST_F(QCResultsWindows, TheLineListSortsPicksAndDeletes) {
    const std::string folder = stored.folder.Path();
    stored.AddFeather(stored.AddLine("B", 10));
    stored.AddFeather(stored.AddLine("a", 9));
    TQCDBLineListDialog::Lines lines;
    desktop.Use<TQCDBLineListDialog>("all lines", [](auto &dialog) {
        EXPECT_FALSE(dialog.PopupMenuDelete->isVisible());
        TestDesktop::SavePicture(dialog, "qc_line_list");
        dialog.accept();
    });
    EXPECT_TRUE(TQCDBLineListDialog::SelectProcessedLines(&owner, folder, lines, true));
    // In order of the numbers given to AddLine: 5, 9, 10. Sorted as text 10 would come first, and
    // sorted by name L1 would not.
    EXPECT_EQ(Names(lines), (Texts{"L1", "a", "B"}));

    desktop.Use<TQCDBLineListDialog>("feather lines", [](auto &dialog) {
        emit dialog.LineList->ColumnClicked(1);
        EXPECT_EQ(dialog.LineList->CellText(0, 1), "B");
        // The selection stays with its line when the rows are sorted anew: B is now in the first
        // row, but a is still selected.
        EXPECT_EQ(Names(dialog.GetSelectedLines()), Texts{"a"});
        dialog.PopupMenuDelete->trigger();
        EXPECT_EQ(dialog.LineList->GetItemCount(), 1);
        dialog.accept();
    });
    Domain::P1FileDetails picked;
    EXPECT_TRUE(TQCDBLineListDialog::SelectLine(&owner, folder, QCType::Feather, picked, true));
    // With a deleted, the selection has passed to B, the one line left, and accepting picks it.
    // The store has lost the feather results of a as well.
    EXPECT_EQ(picked.lineName, "B");
    EXPECT_EQ(Names(stored.store.ReadProcessedP1Files(QCType::Feather)), Texts{"B"});

    desktop.Use<TQCDBLineListDialog>("a list to cancel", [](auto &dialog) { dialog.reject(); });
    EXPECT_FALSE(TQCDBLineListDialog::SelectLines(&owner, folder, QCType::Feather, lines, false, true));
    // Cancelling leaves the caller's list as it was, with the three lines from the first dialog.
    EXPECT_EQ(lines.size(), 3u);
}
