/*
 * Sets up the plot window, fills it from the caller's data and carries its settings from one
 * window to the next. The constructor assembles controls that hold no data yet; `SetParms` then
 * takes the data, reads the stored settings over it and brings series controls, palette, layout
 * and plots into line. `setUp_` says that there are settings worth saving, and is cleared by the
 * save on closing so that the destructor doesn't repeat it. The plot list is a separate window
 * that `plotList_` follows from its opening to its closing.
 */
#include "gui/multiplot/multiplot.h"

#include "foundation/files/paths.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"
#include "gui/base/forms.h"
#include "gui/base/named.h"
#include "gui/base/prompt_dialog.h"
#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"
#include "gui/base/window_placement.h"
#include "gui/controls/hint_window.h"
#include "gui/multiplot/parms_file.h"
#include "gui/multiplot/plot_attributes.h"
#include "gui/multiplot/plot_panel.h"
#include "gui/multiplot/series_check_box.h"

#include <algorithm>

#include <QCloseEvent>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QGuiApplication>
#include <QMenu>
#include <QScreen>
#include <QSpinBox>
#include <QSplitter>
#include <QTimer>
#include <QToolButton>

using namespace Gui;

namespace {

// The value of `WinParms::state` for a maximised window; 0 is a window at its normal size.
constexpr int Maximised = 2;

} // namespace

TMultiplot::TMultiplot(QWidget *owner) : QMainWindow(owner), hint_(new HintWindow(this)) {
    setObjectName("Multiplot");
    setWindowTitle("Multiplot");
    setAttribute(Qt::WA_DeleteOnClose);

    auto *main = Named<QWidget>("MainPanel");
    auto *column = new QVBoxLayout(main);
    column->setContentsMargins(4, 2, 4, 4);
    column->setSpacing(3);
    column->addWidget(MakeToolBox());
    column->addWidget(MakePlotArea(), 1);
    column->addWidget(MakeInfo());
    auto *boxes = new QHBoxLayout;
    boxes->addWidget(MakeSeriesBox(), 1);
    boxes->addStretch();
    boxes->addWidget(MakeScaleBox());
    column->addLayout(boxes);
    setCentralWidget(main);
    MakeFileMenu();
    MakeViewMenu();
    MakeOptionsMenu();
    MakePopupMenu();

    // The arrow keys belong to the plots, unless the user is typing a scale.
    for (QAbstractButton *button : main->findChildren<QAbstractButton *>()) {
        // A button without focus leaves it where it was, perhaps in a scale field, so a press also
        // hands it to `PlotBox`. The loop has to follow the making of the controls, as it finds
        // only buttons that exist by now.
        button->setFocusPolicy(Qt::NoFocus);
        connect(button, &QAbstractButton::pressed, PlotBox, qOverload<>(&QWidget::setFocus));
    }
    PlotBox->setFocus();
    resize(1065, 490);
}

TMultiplot::~TMultiplot() {
    // True when the window goes without having been closed, as when its owner is deleted. It is
    // false if `SetParms` never finished, so half-read settings aren't stored.
    if (setUp_) {
        SaveSettings();
    }
    if (data_.parms.open_counter) {
        --*data_.parms.open_counter;
    }
    // Events and signals that arrive during the teardown would otherwise run handlers on members
    // that are already gone.
    PlotBox->removeEventFilter(this);
    for (const auto &panel : panels_) {
        panel->disconnect(this);
    }
    panels_.clear();
    // Tables and lists look at the data and at this window, so they go first.
    qDeleteAll(findChildren<QWidget *>("DataTable", Qt::FindDirectChildrenOnly));
    delete plotList_;
}

void TMultiplot::SetParms(multiplot_parms_struct given) {
    const TWaitCursor wait;
    data_ = MultiplotData(std::move(given));
    multiplot_parms_struct &parms = data_.parms;
    // The stored settings go into `parms` before any control reads it; what follows relies on that
    // order.
    LoadMultiplotParms(parms, QGuiApplication::primaryScreen()->availableGeometry());
    setWindowTitle(q(parms.title));
    XLabel->setText(q(parms.x_label));
    TimeLabel->setVisible(parms.show_time);
    TimeValue->setVisible(parms.show_time);
    DPolyOrderUpDown->setValue(parms.dpoly_order);

    // With specs but no nominals, the button stands for the specs and starts out checked. With
    // neither it is disabled.
    NominalBtn->setEnabled(!parms.nominals.empty() || !parms.plot_specs.empty());
    if (parms.nominals.empty() && !parms.plot_specs.empty()) {
        NominalBtn->setChecked(true);
        NominalBtn->setToolTip("Plot Spec");
    }
    palette_ = MultiplotPalette(parms.bright_palette);
    AddSeriesControls();
    ApplyPalette();
    // The file is read over the default palette, so this comes after `palette_` is set. A file
    // that is named but doesn't exist yet is written from the current colours.
    if (const std::string file = parms.palette_file; Utils::FileExists(file)) {
        LoadPalette(file);
    } else if (!file.empty()) {
        SavePalette(file);
    }

    ApplyAuxPanelLayout();
    ApplyWinParms(this, parms.window);
    if (parms.window.state == Maximised) {
        setWindowState(Qt::WindowMaximized);
    }
    ApplyPlotAttributes();
    SetPlotsPerScreen(parms.num_visible_plots);
    // Set last, so that an exception on the way here leaves nothing to be saved.
    setUp_ = true;
}

void TMultiplot::SetPointTexts(std::vector<std::string> first, std::vector<std::string> second) {
    data_.point_text_first = std::move(first);
    data_.point_text_second = std::move(second);
}

void TMultiplot::AddSeriesControls() {
    const multiplot_parms_struct &parms = data_.parms;
    const int count = data_.SeriesCount();
    // Up to five series share one row, more are split over two: seven give four columns, with
    // series 0 to 3 above and 4 to 6 below.
    const int columns = count > 5 ? (count + 1) / 2 : count;
    auto *grid = SeriesBox->findChild<QGridLayout *>();
    for (int series = 0; series < count; ++series) {
        const std::string &name = data_.series_names[series];
        auto *box = seriesBoxes_.emplace_back(new MultiplotSeriesCheckBox(name, series));
        box->checked_state =
            series < std::ssize(parms.series_shown) ? parms.series_shown[series] : parms.series_checked;
        grid->addWidget(box, series / columns, series % columns);
        connect(box, &QCheckBox::clicked, this, [this, box] { SeriesCheckBoxClick(*box); });
        connect(box, &MultiplotSeriesCheckBox::CaptionPressed, this, [this, box] { ActivateSeries(*box); });
        MainMenuViewColour->addAction(LiteralCaption(name), [this, series] { ChooseColour(palette_.series[series]); });
        ScaleBy->addItem(q(name));
    }
    // At least one series starts out checked; if the settings leave none, it is the first.
    if (count > 0 && std::ranges::none_of(seriesBoxes_, &MultiplotSeriesCheckBox::checked_state)) {
        seriesBoxes_.front()->checked_state = true;
    }
    SeriesBox->setVisible(count > 1);

    // The pointers lead to members of `palette_`, so they hold even when a whole palette is
    // assigned to it later.
    const std::pair<const char *, App::Colour *> roles[] = {{"Background", &palette_.background},
                                                            {"Grid", &palette_.grid},
                                                            {"Cursor", &palette_.cursor},
                                                            {"Nominal", &palette_.nominal},
                                                            {"Interpolation", &palette_.interpolation},
                                                            {"Edit", &palette_.edit}};
    for (const auto &role : roles) {
        MainMenuViewColour->addAction(role.first, [this, role] { ChooseColour(*role.second); });
    }
    ScaleBy->addItems({"Fit", "Min/max value", "Mean ± value"});
    if (!parms.nominals.empty()) {
        ScaleBy->addItem("Nominal ± value");
    }
    // The series names fill the entries 0 to `count - 1`, so this selects "Fit": with three series
    // it is entry 3.
    ScaleBy->setCurrentIndex(count);
}

void TMultiplot::ApplyPlotAttributes() {
    if (!PlotAttributesManager(data_).Load(data_.parms.attributes_file)) {
        ApplySeries(true);
    }
    // Such lists were stored for another set of plots.
    if (std::ranges::any_of(data_.overlay_lists, [&](const auto &list) { return std::ssize(list) >= PlotCount(); })) {
        // A plot can overlay at most all the others, so with four plots a list of four gives the
        // mismatch away. All lists are dropped then, not just the long one.
        std::ranges::fill(data_.overlay_lists, std::vector<int>());
    }
}

void TMultiplot::ApplyAuxPanelLayout() {
    const multiplot_parms_struct &parms = data_.parms;
    const bool atBottom = parms.aux_panel_align == AuxPanelAlign::Bottom;
    Splitter->setOrientation(atBottom ? Qt::Vertical : Qt::Horizontal);
    // Inserting a widget that the splitter already holds moves it. The sizes below follow the
    // order of the widgets, so they change places with the side.
    Splitter->insertWidget(atBottom ? 1 : 0, AuxPanel);
    Splitter->setSizes(atBottom ? QList{height(), parms.aux_panel_height} : QList{parms.aux_panel_width, width()});
}

void TMultiplot::showEvent(QShowEvent *event) {
    QMainWindow::showEvent(event);
    // Only the first showing opens the list; showing the window again after hiding it doesn't.
    if (!std::exchange(shown_, true) && data_.parms.list_showing) {
        QTimer::singleShot(0, this, [this] { ShowPlotList(true); }); // once this window has its place
    }
}

void TMultiplot::closeEvent(QCloseEvent *event) {
    PlotAttributesManager(data_).Save(data_.parms.attributes_file);
    // This comes before the owned forms are closed, while the plot list still has a placement to
    // read.
    if (std::exchange(setUp_, false)) {
        SaveSettings();
    }
    event->setAccepted(CloseOwnedForms(this));
}

void TMultiplot::SaveSettings() {
    multiplot_parms_struct &parms = data_.parms;
    const App::WinParms placement = GetWinParms(this);
    // Bounds are taken from a normal window only, so a maximised one keeps those stored before, to
    // return to later. The state itself is stored in either case.
    if (placement.state == 0) {
        parms.window = placement;
    }
    parms.window.state = placement.state;
    parms.window.visible = true;
    if (plotList_) {
        parms.plot_list_window = GetWinParms(plotList_);
    }
    parms.num_visible_plots = wantedPlotsPerScreen_;
    parms.dpoly_order = DPolyOrderUpDown->value();
    SaveMultiplotParms(parms);
}

void TMultiplot::ShowPlotList(bool show) {
    ViewListBtn->setChecked(show);
    data_.parms.list_showing = show;
    if (plotList_) {
        return show ? plotList_->raise() : plotList_->reject();
    }
    if (show) {
        plotList_ = new TPlotListWindow(this, this, windowTitle());
        plotList_->setAttribute(Qt::WA_DeleteOnClose);
        plotList_->setAttribute(Qt::WA_ShowWithoutActivating);
        PlacePlotList(*plotList_);
        plotList_->SetPlotNames(data_.plot_names, currentPlot_);
        plotList_->show();
    }
}

void TMultiplot::PlacePlotList(TPlotListWindow &list) {
    const App::WinParms &stored = data_.parms.plot_list_window;
    // A stored place counts only if it has a width and is still on screen. Otherwise the list goes
    // to the upper right of the plots: 200 wide over a box of 900, it starts 688 from the left
    // edge.
    if (stored.width > 0 && stored.IsOnScreen(true)) {
        return ApplyWinParms(&list, stored);
    }
    list.move(PlotBox->mapToGlobal(QPoint(PlotBox->width() - list.width() - 12, 36))); // where it covers no control
    KeepFormInWorkArea(&list);
}

void TMultiplot::OnPlotListClosed() {
    ViewListBtn->setChecked(false);
    if (plotList_) {
        // The pointer is cleared along with the reading of the placement, so the next
        // `ShowPlotList` makes a new window.
        data_.parms.plot_list_window = GetWinParms(std::exchange(plotList_, nullptr));
    }
    // An owner that closes takes the list first and then this window: that list is still wanted the next time.
    QTimer::singleShot(0, this, [this] { data_.parms.list_showing = plotList_ != nullptr; });
}

void TMultiplot::EditZoomFactor() {
    const DialogResult answer =
        ShowTextInputDialog(this, "Zoom Factor", "Zoom Factor:", Utils::FormatGeneral(zoomFactor_), PromptText::Number);
    // Text that is no number becomes 0 and is turned down with the factors below 1, leaving the
    // old factor in place.
    const double factor = Utils::TextToFloatDef(answer.Text1, 0);
    if (answer.Ok && factor >= 1 && std::isfinite(factor)) {
        zoomFactor_ = Utils::FloorToDecimals(factor, 1);
    }
}

void TMultiplot::EditHotkey(int index, const std::string &caption) {
    char &key = data_.parms.hotkeys[index];
    // A key of 0 means none and shows as an empty field. Leaving the field empty keeps the old
    // key, so a key can't be cleared here.
    const DialogResult answer = ShowTextInputDialog(this, caption, "Key:", std::string(key ? 1 : 0, key));
    if (answer.Ok && !answer.Text1.empty()) {
        key = Utils::ToAnsi(answer.Text1).front();
    }
}
