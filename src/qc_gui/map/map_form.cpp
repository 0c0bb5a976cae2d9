/*
 * Shows survey lines on a map, with the controls on the left and the plot on the right.
 * `StartReading` has lines or attribute values read in the background; the matching `Take` puts
 * them into `data_` and calls `ReadControls`. The check boxes and lists lead there too: it copies
 * their state into `data_`, settles the message, starts a further read if one is needed and
 * redraws. `data_` works on its own copy of the settings, which `closeEvent` hands back to the
 * application. On a mouse move, `OnMouseMoveBefore` looks for an object and `OnMouseMove` shows
 * its hint.
 */
#include "qc_gui/map/map_form.h"

#include "foundation/math/angles.h"
#include "foundation/text/number_text.h"
#include "gui/base/application_data.h"
#include "gui/base/named.h"
#include "gui/base/run_dialog.h"
#include "gui/base/text.h"
#include "gui/controls/hint_window.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/tag_list.h"
#include "gui/plot/plot_image_frame.h"
#include "qc_gui/map/colour_gradient_frame.h"
#include "qc_gui/map/map_plot_options_form.h"
#include "qc_gui/map/show_map.h"

#include <cmath>

#include <QBoxLayout>
#include <QCheckBox>
#include <QGridLayout>
#include <QPushButton>
#include <QSplitter>

namespace Gui {

namespace {

using Settings = App::TarvomiQCSettings;

constexpr int DefaultLeftPanelWidth = 500;
// Multiplied by the world units per pixel before the search, so the reach on the screen is the
// same at each zoom.
constexpr double HitRadius = 10; // pixels

// Each row ties a check box to its setting. `MakeLeftPanel` creates the boxes from the table and
// `ReadControls` reads them back, so both follow when a row is added.
constexpr struct {
    const char *name;
    const char *caption;
    QCheckBox *TQCMapForm::*box;
    bool Settings::*flag;
} Switches[] = {
    {"PlotPreplotLines", "Plot preplot lines", &TQCMapForm::PlotPreplotLines, &Settings::MapPlotPreplotLines},
    {"PlotPostplotLines", "Plot postplot lines", &TQCMapForm::PlotPostplotLines, &Settings::MapPlotPostplotLines},
    {"PlotLineAttributes", "Plot line attributes", &TQCMapForm::PlotLineAttributes, &Settings::MapPlotLineAttributes},
    {"ShowSP", "Show SP", &TQCMapForm::ShowSP, &Settings::MapShowSP},
};

StatusPanels *MakeStatusBar(const char *name, int panels) {
    auto *bar = Named<StatusPanels>(name, panels);
    bar->setSizeGripEnabled(false);
    for (int panel = 0; panel < panels; ++panel) {
        bar->SetPanelWidth(panel, 120);
    }
    return bar;
}

/// Why the map has less to show than the user may expect; else empty.
std::string WhatIsMissing(const QCMapContent &content) {
    if (!content.error.empty()) {
        return content.error;
    }
    if (content.lines.empty() && content.preplotLines.empty()) {
        return "Nothing to show yet: import a preplot, or run QC with Attributes switched on.";
    }
    // Counts the lines whose track has no positions. With 3 such tracks and 8 lines the text says
    // "No track for 3 of 8 lines".
    const auto bare = std::ranges::count_if(content.nodePositions, [](auto &track) { return track.positions.empty(); });
    return bare == 0 ? ""
                     : Utils::StrFormat("No track for %d of %d lines: run QC on them with Attributes switched on.",
                                        static_cast<int>(bare), static_cast<int>(content.lines.size()));
}

/// Why the map is blank although there are lines; else empty.
std::string WhatToTick(const QCMapData &data) {
    const Settings &settings = data.settings;
    const bool hasPreplot = !data.Content().preplotLines.empty();
    // No advice is needed if a switch that draws something is on, or if there are no lines at all.
    // The preplot switch counts only with a preplot: if it alone is ticked and none was imported,
    // the advice begins by saying so.
    if (settings.MapPlotPostplotLines || settings.MapPlotLineAttributes || data.Content().lines.empty() ||
        (settings.MapPlotPreplotLines && hasPreplot)) {
        return {};
    }
    return std::string(hasPreplot ? "" : "No preplot has been imported. ") +
           "Tick \"Plot postplot lines\" or \"Plot line attributes\" to see the tracks.";
}

} // namespace

// The form deletes itself when it is closed, so the returned pointer is good only until then.
QWidget *ShowQCMap(QWidget *owner, App::ApplicationData *appData, const std::string &databaseFolder) {
    auto *form = new TQCMapForm(owner, appData, databaseFolder);
    form->setAttribute(Qt::WA_DeleteOnClose);
    form->show();
    return form;
}

TQCMapForm::TQCMapForm(QWidget *owner, App::ApplicationData *appData, std::string databaseFolder)
    : QWidget(owner, Qt::Window), MessageLabel(Named<QLabel>("MessageLabel")),
      PlotOptionsButton(Named<QPushButton>("PlotOptionsButton", "Plot Options")),
      CloseButton(Named<QPushButton>("CloseButton", "Close")), appData_(appData),
      databaseFolder_(std::move(databaseFolder)), splitter_(Named<QSplitter>("Splitter")),
      reads_([](const Read &read, Queue::Worker &worker) { worker.Send(read([&] { return worker.IsStopped(); })); },
             [this](std::vector<Reading> &readings) {
                 for (Reading &reading : readings) {
                     // Reset before `Take`, because the `ReadControls` in there shows messages and
                     // starts a new read only while this is false. A read started there sets it
                     // again.
                     reading_ = false;
                     std::visit([this](auto &value) { Take(value); }, reading);
                 }
             }) {
    setObjectName("QCMapForm");
    setWindowTitle("QC Map");
    // A copy, so that changes made here don't reach the application's settings before the form is
    // closed.
    data_.settings = appData_->Settings.QCSettings;

    splitter_->addWidget(MakeLeftPanel());
    splitter_->addWidget(MakeImagePanel());
    splitter_->setChildrenCollapsible(false);
    splitter_->setStretchFactor(1, 1);
    const int leftWidth = data_.settings.MapLeftPanelWidth;
    splitter_->setSizes({leftWidth > 0 ? leftWidth : DefaultLeftPanelWidth, 1});
    MessageLabel->setWordWrap(true);
    QFont bold = MessageLabel->font();
    bold.setBold(true);
    MessageLabel->setFont(bold);
    auto *bottom = new QHBoxLayout;
    bottom->addWidget(MessageLabel, 1);
    bottom->addWidget(PlotOptionsButton);
    bottom->addWidget(CloseButton);
    auto *column = new QVBoxLayout(this);
    column->addWidget(splitter_, 1);
    column->addLayout(bottom);
    resize(1280, 680);
    placement_.CentreIfNotSaved(owner);

    connect(PlotOptionsButton, &QPushButton::clicked, this, &TQCMapForm::PlotOptionsButtonClick);
    connect(CloseButton, &QPushButton::clicked, this, &QWidget::close);
    StartReading("Reading the lines...",
                 [folder = databaseFolder_](const auto &isStopped) { return LoadPlotData(folder, isStopped); });
    // Runs after `StartReading` has set `reading_`, so it brings the controls and the empty map
    // into line without replacing the message or asking for attribute values.
    ReadControls();
}

/// The frame and the lists would outlive what they call.
TQCMapForm::~TQCMapForm() {
    // The members are destroyed before the base class deletes the child widgets. A list that still
    // emitted a signal then would call `ReadControls` on a form that is half gone, and `PlotFrame`
    // holds a pointer to `layer_` and has a handler factory made with `data_`.
    LineList->disconnect(this);
    AttributesList->disconnect(this);
    delete PlotFrame;
}

QWidget *TQCMapForm::MakeLeftPanel() {
    auto *panel = Named<QWidget>("LeftControlsPanel");
    auto *grid = new QGridLayout(panel);
    grid->setContentsMargins(0, 0, 4, 0);
    int place = 0;
    for (const auto &entry : Switches) {
        QCheckBox *box = this->*entry.box = Named<QCheckBox>(entry.name, entry.caption);
        // Set before the signal is connected: `ReadControls` uses all the boxes and both lists,
        // and those don't exist yet at this point.
        box->setChecked(data_.settings.*entry.flag);
        connect(box, &QCheckBox::toggled, this, &TQCMapForm::ReadControls);
        // Fills the grid column by column: places 0 to 3 go to row 0 and row 1 of column 0, then
        // to row 0 and row 1 of column 1.
        grid->addWidget(box, place % 2, place / 2);
        ++place;
    }
    LineList = Named<TagList>("LineList");
    LineList->SetMultiSelect(true);
    AttributesList = Named<TagList>("AttributesList");
    AttributesList->SetMultiSelect(false);
    SelectAllLinesButton = Named<QPushButton>("SelectAllLinesButton", "All");
    SelectNoLinesButton = Named<QPushButton>("SelectNoLinesButton", "None");
    auto *buttons = new QHBoxLayout;
    buttons->addWidget(SelectAllLinesButton);
    buttons->addWidget(SelectNoLinesButton);
    grid->addWidget(Named<QLabel>("LinesLabel", "Lines"), 2, 0);
    grid->addWidget(Named<QLabel>("AttributesLabel", "Attributes"), 2, 1);
    grid->addWidget(LineList, 3, 0);
    grid->addLayout(buttons, 4, 0);
    grid->addWidget(AttributesList, 3, 1, 2, 1);
    grid->setRowStretch(3, 1);
    grid->setColumnStretch(0, 2);
    grid->setColumnStretch(1, 3); // attributes have long names

    connect(LineList, &TagList::itemSelectionChanged, this, &TQCMapForm::ReadControls);
    connect(AttributesList, &TagList::currentRowChanged, this, &TQCMapForm::ReadControls);
    connect(SelectAllLinesButton, &QPushButton::clicked, LineList, &TagList::SelectAll);
    connect(SelectNoLinesButton, &QPushButton::clicked, LineList, &TagList::ClearSelection);
    return panel;
}

QWidget *TQCMapForm::MakeImagePanel() {
    auto *panel = Named<QWidget>("ImagePanel");
    auto *buttonsPanel = Named<QWidget>("PlotButtonsPanel");
    auto *plotPanel = Named<QWidget>("PlotPanel");
    PlotImageFrameOptions options;
    options.showOrientationButtons = options.showPDFButton = options.showPrintButton = false;
    options.hintsOn = data_.settings.MapHintsButtonDown;
    PlotFrame =
        new TPlotImageFrame(plotPanel, buttonsPanel, options, std::make_unique<QCMapMouseHandlerFactory>(data_), this);
    PlotFrame->AddPlotter(&layer_);
    PlotFrame->CreateHoverHandler();
    Hint = new HintWindow(plotPanel);
    ColourScale = Named<TColourGradientFrame>("ColourScale");
    StatusBar = MakeStatusBar("StatusBar", 2);
    // The four panels match the four figures that `OnRectangle` writes.
    StatusBarMeasure = MakeStatusBar("StatusBarMeasure", 4);
    // Their coming and going must not resize the map: a redraw would end the measurement.
    for (QWidget *optional : std::initializer_list<QWidget *>{ColourScale, StatusBarMeasure}) {
        QSizePolicy policy = optional->sizePolicy();
        policy.setRetainSizeWhenHidden(true);
        optional->setSizePolicy(policy);
    }

    auto *top = new QHBoxLayout;
    top->setSpacing(12);
    top->addWidget(buttonsPanel);
    top->addWidget(ColourScale, 1);
    auto *column = new QVBoxLayout(panel);
    column->setContentsMargins(4, 0, 0, 0);
    column->setSpacing(2);
    column->addLayout(top);
    column->addWidget(plotPanel, 1);
    column->addWidget(StatusBar);
    column->addWidget(StatusBarMeasure);
    return panel;
}

void TQCMapForm::StartReading(const std::string &message, Read read) {
    reading_ = true;
    ShowMessage(message);
    reads_.Add({std::move(read)});
}

void TQCMapForm::Take(QCMapContent &content) {
    data_.SetContent(std::move(content));
    lastingMessage_ = WhatIsMissing(data_.Content());
    {
        // Filling the lists would otherwise call `ReadControls` while they are half filled. The
        // signals stay blocked to the end of this scope, and one call below makes up for them.
        const QSignalBlocker quietLines(LineList);
        const QSignalBlocker quietAttributes(AttributesList);
        for (const Domain::P1FileDetails &line : data_.Content().lines) {
            LineList->AddItem(line.lineName, 0);
        }
        LineList->SelectAll();
        for (const Domain::QCProcessLineAttribute &attribute : data_.Content().attributes) {
            AttributesList->AddItem(attribute.name, attribute.id);
        }
        AttributesList->SetItemIndex(0);
    }
    layer_.FitExtentsPass();
    ReadControls();
}

void TQCMapForm::Take(QCMapAttributeValues &values) {
    // Copied first, because `values` is moved from on the next line.
    valuesError_ = values.error;
    data_.SetAttributeValues(std::move(values));
    ReadControls();
}

void TQCMapForm::ShowMessage(const std::string &text) { MessageLabel->setText(q(text)); }

// Can be called at any time once the controls exist, and takes everything from them afresh. While
// a read is under way its message stays; after that, an error with the attribute values comes
// before a lasting message about the content, and advice on the switches comes last.
void TQCMapForm::ReadControls() {
    for (const auto &entry : Switches) {
        data_.settings.*entry.flag = (this->*entry.box)->isChecked();
    }
    data_.SetSelectedLines(LineList->GetSelectedIndexes());
    const bool coloured = data_.settings.MapPlotLineAttributes;
    AttributesList->setEnabled(coloured);
    ColourScale->setVisible(coloured);

    if (!reading_) {
        ShowMessage(!valuesError_.empty()      ? valuesError_
                    : !lastingMessage_.empty() ? lastingMessage_
                                               : WhatToTick(data_));
    }

    const int id = AttributesList->GetSelectedTag();
    // A negative tag is no attribute, and the current one needs no second read. A choice made
    // during a read is not lost: if the user picks 5 while 3 is being read, nothing starts now,
    // but `Take` calls this method again and the ids are compared anew.
    if (coloured && !reading_ && id >= 0 && id != data_.CurrentAttribute().id) {
        StartReading("Reading the attribute's values...",
                     [folder = databaseFolder_, lines = data_.Content().lines, id](const auto &isStopped) {
                         return LoadAttributeValues(folder, lines, id, isStopped);
                     });
    }
    RedrawMap();
}

void TQCMapForm::RedrawMap() {
    const Settings &settings = data_.settings;
    PlotFrame->SetBackgroundColour(settings.MapBackgroundColour);
    PlotFrame->Redraw();
    ColourScale->SetOptions({data_.CurrentAttribute().name, settings.MapAttributeColourStart,
                             settings.MapAttributeColourEnd, data_.AttributeMin(), data_.AttributeMax()});
}

void TQCMapForm::PlotOptionsButtonClick() {
    // The callback needs only a redraw, as the form's options change the settings and not the data
    // that was read.
    RunDialog(new TQCMapPlotOptionsForm(this, data_.settings), [this](const TQCMapPlotOptionsForm &form) {
        form.ApplyTo(data_.settings);
        RedrawMap();
    });
}

void TQCMapForm::closeEvent(QCloseEvent *event) {
    reads_.Clear();
    Hint->Hide();
    Settings &stored = appData_->Settings.QCSettings;
    Settings mine = data_.settings;
    // The copy dates from when the map was opened, so writing it back whole would undo what the QC
    // window has changed in these two since then.
    mine.LaunchModuleAtStartup = stored.LaunchModuleAtStartup; // these two are the QC window's
    mine.P1PanelHeight = stored.P1PanelHeight;
    mine.MapHintsButtonDown = PlotFrame->ShowHintsOn();
    mine.MapLeftPanelWidth = splitter_->sizes().front();
    stored = mine;
    QWidget::closeEvent(event);
}

// Leaves its find in `data_.summary` for `OnMouseMove`. At 2.5 world units per pixel the search
// reaches 10 * 2.5 = 25 units. With hints off the summary is emptied, so that no earlier find
// lingers.
void TQCMapForm::OnMouseMoveBefore(PixelPoint, App::Coord2D world) {
    if (PlotFrame->ShowHintsOn()) {
        data_.FindObject(world.x, world.y, HitRadius * PlotFrame->WorldUnitsPerPixel());
    } else {
        data_.summary = {};
    }
}

void TQCMapForm::OnMouseMove(PixelPoint pixel, App::Coord2D world, bool, bool) {
    StatusBar->SetPanelText(0, Utils::StrFormat("E: %.1f", world.x));
    StatusBar->SetPanelText(1, Utils::StrFormat("N: %.1f", world.y));
    if (PlotFrame->ShowHintsOn() && data_.summary.found) {
        Hint->ShowText(PlotFrame->ImageToScreen(pixel.x, pixel.y), data_.summary.HintText());
    } else {
        Hint->Hide();
    }
}

void TQCMapForm::OnRectangle(double startX, double currentX, double startY, double currentY) {
    // Measured from the start of the drag, so a drag to the west or south gives negative figures.
    // With 300 east and 400 north the distance is 500.0.
    const double east = currentX - startX;
    const double north = currentY - startY;
    const std::pair<const char *, double> figures[] = {
        {"dE: ", east},
        {"dN: ", north},
        {"Dist: ", std::hypot(east, north)},
        {"Az: ", Utils::GridBearingDegrees(startX, startY, currentX, currentY)},
    };
    for (int panel = 0; panel < std::ssize(figures); ++panel) {
        StatusBarMeasure->SetPanelText(panel, figures[panel].first + Utils::FormatFixed(figures[panel].second, 1));
    }
    // A rectangle without any extent hides the bar, so a mere click shows no row of zeros.
    StatusBarMeasure->setVisible(east != 0 || north != 0);
}

void TQCMapForm::OnMouseLeave() {
    ClearStatus();
    Hint->Hide();
}

// The measured figures are hidden and not emptied; `OnRectangle` rewrites all four before it shows
// the bar again.
void TQCMapForm::ClearStatus() {
    StatusBar->SetPanelText(0, {});
    StatusBar->SetPanelText(1, {});
    StatusBarMeasure->hide();
}

} // namespace Gui
