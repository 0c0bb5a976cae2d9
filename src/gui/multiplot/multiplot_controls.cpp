/*
 * Builds the controls, menus and popup of the plot window and ties each to the method that does
 * its work. The constructor calls the `Make` methods once, before there is any data, so what
 * depends on the series, such as their check boxes, colours and scale entries, is added by
 * `SetParms`. Handlers capture the window and read its members when they run, which lets the tool
 * box refer to labels that are made after it. Much of the state of the view lives in the checked
 * buttons and menu items themselves, and a click often just asks for a redraw.
 */
#include "gui/base/icons.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"
#include "gui/multiplot/multiplot.h"
#include "gui/multiplot/plot_panel.h"
#include "gui/reports/printer_setup.h"

#include <QActionGroup>
#include <QApplication>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QPushButton>
#include <QScrollBar>
#include <QSpinBox>
#include <QSplitter>
#include <QToolButton>

using namespace Gui;

namespace {

// Passing the widget to the constructor installs the layout on it, so the widget owns the layout
// and becomes the parent of what is added.
template <class Layout> Layout *TightLayout(QWidget *widget, int spacing) {
    auto *layout = new Layout(widget);
    layout->setContentsMargins({});
    layout->setSpacing(spacing);
    return layout;
}

/// Fills a row of tool buttons from the left.
struct ButtonRow {
    // Belongs to the tool box, not to this helper, which can therefore be a local that is gone
    // after the row is filled.
    QHBoxLayout *row;

    QToolButton *Add(const char *name, const char *hint, const QString &text,
                     const std::function<void()> &click) const {
        auto *button = Named<QToolButton>(name);
        button->setText(text);
        button->setToolTip(hint);
        // An icon button has no text of its own, so the hint also serves as its name for screen
        // readers.
        button->setAccessibleName(hint);
        button->setAutoRaise(true);
        button->setIconSize({18, 18});
        button->setFixedHeight(28);
        // The connection lasts as long as the button. What `click` captures must live that long
        // too: the window does, locals of the caller don't.
        QObject::connect(button, &QToolButton::clicked, click);
        row->addWidget(button);
        return button;
    }
    QToolButton *AddIcon(const char *name, const char *hint, const char *icon,
                         const std::function<void()> &click) const {
        QToolButton *button = Add(name, hint, {}, click);
        button->setIcon(Icon(icon));
        return button;
    }
    void AddSeparator() const {
        auto *line = new QFrame;
        line->setFrameStyle(QFrame::VLine | QFrame::Sunken);
        line->setFixedSize(7, 22);
        row->addWidget(line);
    }
};

// Qt flips the checked state before it emits `clicked`, so a handler that asks `isChecked` gets
// the new state.
QToolButton *Toggle(QToolButton *button) {
    button->setCheckable(true);
    return button;
}

/// Its text never moves its neighbours, nor widens the window.
QLabel *Readout(const char *name) {
    auto *label = Named<QLabel>(name);
    // With its width ignored, the layout gives the label what room there is and never asks for
    // more when the text grows.
    label->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    return label;
}

QAction *AddItem(QMenu *menu, const char *name, const QString &caption, const std::function<void()> &click = {}) {
    QAction *item = menu->addAction(caption);
    item->setObjectName(name);
    // Without a handler nothing is connected, since calling an empty `std::function` throws. Such
    // items just hold a checked state.
    if (click) {
        QObject::connect(item, &QAction::triggered, click);
    }
    return item;
}

QAction *Checkable(QAction *item, bool checked, QActionGroup *group = nullptr) {
    item->setCheckable(true);
    // This doesn't emit `triggered`, so no handler runs while the menus are being built, when
    // there is nothing to redraw.
    item->setChecked(checked);
    item->setActionGroup(group);
    return item;
}

} // namespace

QWidget *TMultiplot::MakeToolBox() {
    auto *box = Named<QWidget>("ToolBox");
    const ButtonRow row{TightLayout<QHBoxLayout>(box, 0)};
    UpBtn = row.AddIcon("UpBtn", "Plot Up", "up", [this] { SelectPlot(currentPlot_ - 1); });
    DownBtn = row.AddIcon("DownBtn", "Plot Down", "down", [this] { SelectPlot(currentPlot_ + 1); });
    PageUpBtn = row.AddIcon("PageUpBtn", "Page Up", "page_up", [this] { PageUp(); });
    PageDownBtn = row.AddIcon("PageDownBtn", "Page Down", "page_down", [this] { PageDown(); });
    ViewListBtn =
        Toggle(row.AddIcon("ViewListBtn", "Plot List", "list", [this] { ShowPlotList(ViewListBtn->isChecked()); }));
    row.AddSeparator();
    ZoomInBtn = row.AddIcon("ZoomInBtn", "Zoom In", "zoom_in", [this] { ZoomWidth(true); });
    ZoomOutBtn = row.AddIcon("ZoomOutBtn", "Zoom Out", "zoom_out", [this] { ZoomWidth(false); });
    // A width of 0 means that the plots fit the window.
    ZoomOriginalBtn = row.AddIcon("ZoomOriginalBtn", "Original Size", "zoom_extents", [this] { SetPlotWidth(0, 0); });
    // The click changes no more than the hint; whether the mode is on is the checked state of the
    // button.
    ZoomWindowBtn = Toggle(row.AddIcon("ZoomWindowBtn", "Enable Zoom Window", "zoom_window", [this] {
        ZoomWindowBtn->setToolTip(ZoomWindowBtn->isChecked() ? "Disable Zoom Window" : "Enable Zoom Window");
    }));
    row.AddSeparator();

    const struct {
        const char *name;
        const char *hint;
        AxisAction action;
        const char *text;
        // Left out for the four zoom buttons, which show their text; the pan buttons have an arrow
        // in its place.
        Qt::ArrowType arrow = Qt::NoArrow;
    } axisButtons[] = {{"ZoomInYBtn", "Zoom In Y", AxisAction::ZoomInY, "Y+"},
                       {"ZoomOutYBtn", "Zoom Out Y", AxisAction::ZoomOutY, "Y−"},
                       {"ZoomInXBtn", "Zoom In X", AxisAction::ZoomInX, "X+"},
                       {"ZoomOutXBtn", "Zoom Out X", AxisAction::ZoomOutX, "X−"},
                       {"PanUpBtn", "Pan Up", AxisAction::PanUp, "", Qt::UpArrow},
                       {"PanDownBtn", "Pan Down", AxisAction::PanDown, "", Qt::DownArrow},
                       {"LeftBtn", "Pan Left", AxisAction::PanLeft, "", Qt::LeftArrow},
                       {"RightBtn", "Pan Right", AxisAction::PanRight, "", Qt::RightArrow}};
    for (const auto &axis : axisButtons) {
        // `axis` is captured by value, because the table is local to this method and the click
        // comes long after.
        QToolButton *button = row.Add(axis.name, axis.hint, axis.text, [this, axis] { ZoomOrPanPlot(axis.action); });
        button->setArrowType(axis.arrow);
        // Holding a button down repeats its click, after 300 ms and then every 10 ms, so zooming
        // and panning run on smoothly.
        button->setAutoRepeat(true);
        button->setAutoRepeatDelay(300);
        button->setAutoRepeatInterval(10);
    }
    row.AddSeparator();

    const auto addView = [&](QToolButton *&button, const char *name, const char *hint, const char *text) {
        // `button` refers to a member of the window, not to a local, so capturing it by reference
        // holds for later clicks.
        button = Toggle(row.Add(name, hint, text, [this, &button] {
            for (QToolButton *other : {ROCBtn, AccBtn, DeltaBtn, PolyDeltaBtn}) {
                // At most one view is on, and none is allowed too, which an exclusive group would
                // prevent. With ROC on, a click on Acc leaves Acc alone checked; a second click on
                // Acc turns it off and shows the plain plot. `setChecked` emits no `clicked`, so
                // the loop doesn't call itself.
                other->setChecked(other == button && other->isChecked());
            }
            ApplyDerivedView();
        }));
    };
    addView(ROCBtn, "ROCBtn", "Rate of Change", "ROC");
    addView(AccBtn, "AccBtn", "Acceleration", "Acc");
    addView(DeltaBtn, "DeltaBtn", "Delta", "Delta");
    // The text has to match the initial `polyOrder_`: the spin box gets that value before its
    // signal is connected, so the label isn't set by it.
    addView(PolyDeltaBtn, "PolyDeltaBtn", "Polynomial Delta", "5");
    PolyDeltaBtn->setIcon(Icon("polynomial"));
    PolyDeltaBtn->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    PolyDeltaBtn->setFixedWidth(PolyDeltaBtn->sizeHint().width() + 8); // two digits don't move the arrows
    DPolyOrderUpDown = Named<QSpinBox>("DPolyOrderUpDown");
    DPolyOrderUpDown->setRange(1, MaxPolyOrder);
    DPolyOrderUpDown->setValue(polyOrder_);
    DPolyOrderUpDown->setToolTip("Polynomial Order");
    DPolyOrderUpDown->setFocusPolicy(Qt::NoFocus);
    DPolyOrderUpDown->setFixedWidth(18); // the arrows alone
    DPolyOrderUpDown->findChild<QLineEdit *>()->hide();
    DPolyOrderUpDown->installEventFilter(this);
    connect(DPolyOrderUpDown, &QSpinBox::valueChanged, this, [this](int order) {
        PolyDeltaBtn->setText(QString::number(order));
        // While a mouse button is down, as when an arrow of the spin box repeats, only the label
        // follows, and the view isn't worked out for each order passed on the way. Setting the
        // order from `SetParms` computes nothing either, as the view is still off then.
        if (PolyDeltaBtn->isChecked() && QApplication::mouseButtons() == Qt::NoButton) {
            ApplyDerivedView();
        }
    });
    row.row->addWidget(DPolyOrderUpDown);
    row.AddSeparator();

    row.Add("DeltaABBtn", "Comparison", "Compare", [this] { ChooseComparison(); });
    row.Add("OverlayBtn", "Overlay", "Overlay", [this] { ChooseOverlays(); });
    row.AddSeparator();
    NominalBtn = Toggle(row.Add("NominalBtn", "Plot Nominal", "Nominal", [this] { RedrawVisiblePlots(); }));
    PlotPointsBtn = Toggle(row.Add("PlotPointsBtn", "Plot Points", "Points", [this] { RedrawVisiblePlots(); }));
    Shot_TimeBtn = Toggle(row.Add("Shot_TimeBtn", "X=Time", "X=Time", [this] {
        XLabel->setText(Shot_TimeBtn->isChecked() ? "Secs:" : q(data_.parms.x_label));
        // The old readout was in the other unit of x and would be wrong under the new label.
        Xcoord->clear();
        RedrawVisiblePlots();
    }));
    row.row->addStretch();
    row.AddIcon("PrintBtn", "Print Highlighted Plot", "print", [this] { PrintCurrent(); });
    row.AddIcon("CloseBtn", "Exit", "close", [this] { close(); });
    return box;
}

QWidget *TMultiplot::MakePlotArea() {
    OrdinatePanel = Named<QWidget>("OrdinatePanel");
    OrdinatePanel->setFixedWidth(68);
    PlotBox = Named<QWidget>("PlotBox");
    PlotBox->setMinimumSize(200, 100);
    // Takes the focus by click or tab, so that the arrow keys arrive here.
    PlotBox->setFocusPolicy(Qt::StrongFocus);
    // A child of `PlotBox` but in no layout, so it takes no room from the plots. It stays hidden
    // until it is needed.
    PlotScrollBar = Named<QScrollBar>("PlotScrollBar", Qt::Horizontal, PlotBox);
    PlotScrollBar->setSingleStep(20);
    PlotScrollBar->hide();
    PlotBox->installEventFilter(this);
    connect(PlotScrollBar, &QScrollBar::valueChanged, this, [this](int left) {
        // All panels of the page get the same offset, which keeps equal x positions one above the
        // other.
        for (const auto &panel : panels_) {
            panel->ScrollTo(left);
        }
    });
    auto *plots = new QWidget;
    auto *row = TightLayout<QHBoxLayout>(plots, 0);
    row->addWidget(OrdinatePanel);
    row->addWidget(PlotBox, 1);

    AuxPanel = Named<QWidget>("AuxPanel");
    Splitter = Named<QSplitter>("Splitter");
    Splitter->setHandleWidth(3);
    Splitter->addWidget(plots);
    // The place behind the plots is provisional: `ApplyAuxPanelLayout` moves the panel to the side
    // that the settings ask for.
    Splitter->addWidget(AuxPanel);
    AuxPanel->hide(); // it holds nothing yet
    connect(Splitter, &QSplitter::splitterMoved, this, [this] {
        // Only the size across the handle is stored, so a drag in one layout leaves the size for
        // the other untouched.
        if (Splitter->orientation() == Qt::Vertical) {
            data_.parms.aux_panel_height = AuxPanel->height();
        } else {
            data_.parms.aux_panel_width = AuxPanel->width();
        }
    });
    return Splitter;
}

QWidget *TMultiplot::MakeInfo() {
    auto *info = Named<QWidget>("Info");
    auto *grid = TightLayout<QGridLayout>(info, 6);
    grid->setContentsMargins(4, 0, 4, 0);
    grid->setVerticalSpacing(1);
    // Each place takes two grid columns, the caption in the even one and the value in the odd one:
    // place 3 uses columns 6 and 7. With `digits` above 0 the value gets a fixed width of that
    // many zeros, so changing numbers don't shift the row. The caption label is returned for
    // callers that change or hide it later.
    const auto addField = [&](int row, int place, const char *caption, QWidget *value, int digits) {
        auto *label = new QLabel(caption);
        grid->addWidget(label, row, 2 * place, Qt::AlignRight);
        grid->addWidget(value, row, 2 * place + 1);
        if (digits > 0) {
            value->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
            value->setFixedSize(digits * fontMetrics().horizontalAdvance('0'), fontMetrics().height());
        }
        return label;
    };
    PlotLabel = Readout("PlotLabel");
    QFont bold = PlotLabel->font();
    bold.setBold(true);
    PlotLabel->setFont(bold);
    grid->addWidget(PlotLabel, 0, 0, 1, 2);
    // Column 1 holds the texts without a fixed width and takes up all the spare room, so the other
    // fields stay together on the right.
    grid->setColumnStretch(1, 1);
    Label0 = addField(1, 0, "", Info0 = Readout("Info0"), 0);
    Label0->setObjectName("Label0");

    addField(0, 1, "Mean:", Mean = Readout("Mean"), 15);
    addField(0, 2, "SD:", Stdev = Readout("Stdev"), 15);
    addField(0, 3, "No. Obs:", InfoNumObs = Readout("InfoNumObs"), 8);
    ActiveColour = Named<QLabel>("ActiveColour");
    ActiveColour->setFixedSize(14, 14);
    auto *series = new QWidget;
    auto *colourAndName = TightLayout<QHBoxLayout>(series, 4);
    colourAndName->addWidget(ActiveColour);
    colourAndName->addWidget(SeriesType = Readout("SeriesType"), 1);
    addField(0, 4, "Series:", series, 27);
    XLabel = addField(1, 1, "SP:", Xcoord = Readout("Xcoord"), 15);
    XLabel->setObjectName("XLabel");
    addField(1, 2, "Value:", Ycoord = Readout("Ycoord"), 15);
    addField(1, 3, "Point:", Info5 = Readout("Info5"), 8);
    TimeLabel = addField(1, 4, "Time:", TimeValue = Readout("TimeValue"), 27);
    return info;
}

QWidget *TMultiplot::MakeSeriesBox() {
    SeriesBox = Named<QGroupBox>("SeriesBox", "Series");
    auto *all = Named<QPushButton>("ApplySeriesAllBtn", "All");
    all->setToolTip("Draw these series in all plots");
    connect(all, &QPushButton::clicked, this, [this] { ApplySeries(true); });
    auto *row = TightLayout<QHBoxLayout>(SeriesBox, 6);
    row->setContentsMargins(8, 2, 4, 2);
    // Left empty here. `AddSeriesControls` finds it as the grid layout inside `SeriesBox`, so
    // another grid in this box could be mistaken for it.
    auto *boxes = new QGridLayout;
    boxes->setVerticalSpacing(0);
    row->addLayout(boxes, 1);
    row->addWidget(all);
    return SeriesBox;
}

QWidget *TMultiplot::MakeScaleBox() {
    ScaleBy = Named<QComboBox>("ScaleBy");
    // Room for the most series plus the four other kinds of scale, so the open list doesn't have
    // to scroll.
    ScaleBy->setMaxVisibleItems(MaxPlotSeries + 4);
    ScaleBy->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    // `activated` comes from a choice by the user only. Setting the index in `AddSeriesControls`
    // doesn't trigger it, and the fields stay hidden until then.
    connect(ScaleBy, &QComboBox::activated, this, [this] {
        ShowScaleFields();
        PlotBox->setFocus();
    });
    const auto makeEdit = [this](const char *name) {
        auto *edit = Named<QLineEdit>(name);
        AcceptNumbers(edit);
        // Enter does the same as the "Select" button: the scale goes to the current plot, not to
        // all.
        connect(edit, &QLineEdit::returnPressed, this, [this] { ApplyScale(false); });
        return edit;
    };
    ScaleMaxMinPanel = Named<QWidget>("ScaleMaxMinPanel");
    auto *limits = TightLayout<QHBoxLayout>(ScaleMaxMinPanel, 4);
    limits->addWidget(new QLabel("Min:"));
    limits->addWidget(ScaleMin = makeEdit("ScaleMin"));
    limits->addWidget(new QLabel("Max:"));
    limits->addWidget(ScaleMax = makeEdit("ScaleMax"));
    ScaleValuePanel = Named<QWidget>("ScaleValuePanel");
    auto *values = TightLayout<QHBoxLayout>(ScaleValuePanel, 4);
    values->addWidget(ScaleByValueLabel = Named<QLabel>("ScaleByValueLabel"));
    values->addWidget(ScaleByValue = makeEdit("ScaleByValue"));
    // The limits lie inside the value panel, so hiding the outer panel hides both kinds of fields.
    values->addWidget(ScaleMaxMinPanel);

    auto *selected = Named<QPushButton>("ApplyScaleSelectedBtn", "Select");
    selected->setToolTip("Apply this scale to the current plot");
    connect(selected, &QPushButton::clicked, this, [this] { ApplyScale(false); });
    auto *all = Named<QPushButton>("ApplyScaleAllBtn", "All");
    all->setToolTip("Apply this scale to all plots");
    connect(all, &QPushButton::clicked, this, [this] { ApplyScale(true); });

    auto *box = Named<QGroupBox>("ScaleBox", "Scale");
    auto *grid = TightLayout<QGridLayout>(box, 4);
    grid->setContentsMargins(4, 2, 4, 2);
    grid->setVerticalSpacing(2);
    grid->addWidget(ScaleBy, 0, 0);
    grid->addWidget(selected, 0, 1);
    grid->addWidget(ScaleValuePanel, 1, 0);
    grid->addWidget(all, 1, 1);
    grid->setColumnStretch(0, 1);
    // A box that grew with its fields would resize the plots, and so end their zoom.
    box->setFixedSize(365, box->sizeHint().height());
    // Hidden only after the box has been measured; the other way round, the fixed height would
    // lack the row of fields.
    ScaleValuePanel->hide();
    return box;
}

// Printing the current plot and leaving are also on the tool bar, and both places call the same
// methods.
void TMultiplot::MakeFileMenu() {
    QMenu *menu = menuBar()->addMenu("&File");
    AddItem(menu, "MainMenuFilePrintCurrent", "Print &Current", [this] { PrintCurrent(); });
    AddItem(menu, "MainMenuFilePrint", "&Print", [this] { PrintChosen(); });
    AddItem(menu, "MainMenuFilePrinterSetup", "Printer &Setup", [this] { ShowPrinterSetup(this); });
    menu->addSeparator();
    AddItem(menu, "MainMenuFileSavePlotBitmap", "Save Selected Plot &Bitmap", [this] { SaveBitmap(false); });
    AddItem(menu, "MainMenuFileSaveFormBitmap", "Save &Form Bitmap", [this] { SaveBitmap(true); });
    AddItem(menu, "MainMenuFileSavePlotstoCSV", "Save Plot Data to CSV File", [this] { SavePlotsToCsv(); });
    menu->addSeparator();
    AddItem(menu, "MainMenuFileExit", "E&xit", [this] { close(); });
}

void TMultiplot::MakeViewMenu() {
    QMenu *menu = menuBar()->addMenu("&View");
    // Names and markers need their panels made anew, whereas the grid lines get by with a redraw.
    const auto rebuild = [this] { RebuildVisiblePlots(); };
    AddItem(menu, "MainMenuViewZoomFactor", "Zoom &Factor", [this] { EditZoomFactor(); });
    MainMenuViewGridLines =
        Checkable(AddItem(menu, "MainMenuViewGridLines", "&Grid Lines", [this] { RedrawVisiblePlots(); }), true);
    QMenu *cursor = menu->addMenu("C&ursor");
    // Neither direction has a handler, so checking one draws nothing by itself. They are in no
    // group, and both, one or none may be on.
    MainMenuViewCursorHorizontal = Checkable(AddItem(cursor, "MainMenuViewCursorHorizontal", "&Horizontal"), false);
    MainMenuViewCursorVertical = Checkable(AddItem(cursor, "MainMenuViewCursorVertical", "&Vertical"), true);
    MainMenuViewPlotsPerScreen = menu->addMenu("&Plots per Screen");
    // An action group is exclusive by default, so checking one count clears the one before. None
    // is checked here, as the count is known only when `SetParms` calls `SetPlotsPerScreen`.
    auto *counts = new QActionGroup(this);
    for (int count = 1; count <= MostPlotsPerScreen; ++count) {
        Checkable(
            MainMenuViewPlotsPerScreen->addAction(QString::number(count), [this, count] { SetPlotsPerScreen(count); }),
            false, counts);
    }
    // Empty until `AddSeriesControls` adds an entry for each series and then the fixed roles, such
    // as background and grid.
    MainMenuViewColour = menu->addMenu("&Colour");
    MainMenuViewColour->setObjectName("MainMenuViewColour");
    MainMenuViewPlotNames = Checkable(AddItem(menu, "MainMenuViewPlotNames", "Plot Names", rebuild), true);
    MainMenuViewMarkers = Checkable(AddItem(menu, "MainMenuViewMarkers", "Markers", rebuild), true);
    AddItem(menu, "MainMenuViewList", "&List", [this] { ShowPlotList(true); });

    QAction *horizontal = Checkable(AddItem(menu, "MainMenuViewLayoutHorizontal", "Layout Horizontal"), false);
    horizontal->setVisible(false);
    // Connected here and not through `AddItem`, whose handlers take no argument, because the side
    // depends on the new checked state.
    connect(horizontal, &QAction::triggered, this, [this](bool checked) {
        data_.parms.aux_panel_align = checked ? AuxPanelAlign::Left : AuxPanelAlign::Bottom;
        ApplyAuxPanelLayout();
    });
}

void TMultiplot::MakeOptionsMenu() {
    QMenu *menu = menuBar()->addMenu("&Options");
    AddItem(menu, "MainMenuOptionsLoadPalette", "&Load Palette", [this] { ChoosePaletteToLoad(); });
    AddItem(menu, "MainMenuOptionsSavePalette", "&Save Palette", [this] { ChoosePaletteToSave(); });
    QMenu *hotkeys = menu->addMenu("&Hotkeys");
    hotkeys->menuAction()->setVisible(false); // they serve the editing of points, which no window offers
    for (const char *caption : {"Delete &Above", "Delete Be&tween", "Delete &Below", "Toggle Obs &Use"}) {
        // The number of actions so far is the index into `parms.hotkeys`: "Delete Above" gets 0
        // and "Toggle Obs Use" gets 3. Changing the order of the captions would give stored keys
        // to other commands.
        const int index = static_cast<int>(hotkeys->actions().size());
        // The dialog title does without the mnemonic mark, so "Delete Be&tween" becomes "Delete
        // Between".
        hotkeys->addAction(caption, [this, index, caption] { EditHotkey(index, s(QString(caption).remove('&'))); });
    }
    QMenu *wheel = menu->addMenu("Mouse Wheel");
    auto *ways = new QActionGroup(this);
    // Only this one of the two is kept as a member: they exclude each other, so when it is
    // unchecked the wheel turns pages, as it does at first.
    MainMenuOptionsMouseWheelPlotUpDown =
        Checkable(AddItem(wheel, "MainMenuOptionsMouseWheelPlotUpDown", "Plot Up/Down"), false, ways);
    Checkable(AddItem(wheel, "MainMenuOptionsMouseWheelPageUpDown", "Page Up/Down"), true, ways);
}

void TMultiplot::MakePopupMenu() {
    QCPopupMenu = Named<QMenu>("QCPopupMenu", this);
    QCPopupTitle = AddItem(QCPopupMenu, "QCPopupTitle", {});
    // Serves as a heading that can't be chosen. Its text is empty here, as one menu serves all
    // plots.
    QCPopupTitle->setEnabled(false);
    QCPopupMenu->addSeparator();
    AddItem(QCPopupMenu, "Table1", "Table", [this] { ShowDataTable(); });
    AddItem(QCPopupMenu, "OverlayKey1", "Overlay Key", [this] { ShowOverlayKey(); });
    PlotZoomOut1 = AddItem(QCPopupMenu, "PlotZoomOut1", "Zoom Out", [this] { ZoomOutPlot(); });
    AddItem(QCPopupMenu, "Reset1", "Reset", [this] { ResetEdits(); });
}
