/*
 * Builds the replay's settings panel and translates between its controls and the parameter
 * structures. The constructor makes the groups from top to bottom, `LoadSettings` fills them,
 * `StoreSettings` reads them back, and the getters give the values as they stand now. Changes go
 * out as four signals, for options, pace, graphics and coastline. `UpdateControls` listens to all
 * four and brings the controls that depend on others into line. Most values set by the program
 * send the same signals as the user's own changes, but a few connections listen to the user alone.
 */
#include "qc_gui/replay/replay_settings_frame.h"

#include "foundation/text/number_text.h"
#include "gui/base/control_values.h"
#include "gui/base/file_selection_mediator.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"
#include "gui/controls/colour_button.h"
#include "qc/replay/replay_start.h"
#include "qc_gui/replay/browse_for_p1_file.h"

#include <algorithm>
#include <cmath>

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QSlider>

namespace Gui {

using Domain::ReplayOptions;
using Domain::WaypointSource;
using Flags = Domain::ReplayDisplayFlags;

namespace {

// Ties a check box to its flag through a pointer to member. Creating, loading and reading the
// boxes are then loops over the table, and a new entry needs no code of its own.
struct DisplayBox {
    const char *name;
    const char *caption;
    bool Flags::*flag;
};

constexpr DisplayBox DisplayBoxes[] = {
    {"DisplayVessels", "Vessels", &Flags::vessels},
    {"DisplayFiringSources", "Firing Sources", &Flags::firingSources},
    {"DisplaySources", "Sources", &Flags::sources},
    {"DisplayCrecords", "CMP Records", &Flags::cmps},
    {"DisplayStreamers", "Streamers", &Flags::streamers},
    {"DisplayReceivers", "Receivers", &Flags::receivers},
    {"DisplayTailbuoys", "Buoys", &Flags::buoys},
    {"DisplayOtherNodes", "Other", &Flags::otherNodes},
    {"DisplayEchosounders", "Echosounders", &Flags::echoSounders},
    {"DisplayAntennas", "Antennas", &Flags::antennas},
    {"DisplayLabels", "Labels", &Flags::labels},
    {"DisplayErrorEllipses", "Error Ellipses", &Flags::errorEllipses},
    {"DisplayGrid", "Grid Lines", &Flags::grid},
    {"DisplaySurveyLine", "Survey Line", &Flags::surveyLine},
};

QLineEdit *MakeNumberEdit(const char *name, int width = 50) {
    auto *edit = Named<QLineEdit>(name);
    AcceptNumbers(edit);
    // With `Ignored` the layout disregards the width the field would like, so the panel can get
    // narrow; the minimum width is what remains.
    edit->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    edit->setMinimumWidth(width);
    return edit;
}

void AddLabelled(QBoxLayout *row, const char *caption, QWidget *control) {
    row->addWidget(new QLabel(caption));
    row->addWidget(control, 1);
}

template <class Layout> Layout *MakeTightLayout(QWidget *parent, int margin) {
    auto *layout = new Layout(parent);
    layout->setContentsMargins(margin, margin, margin, margin);
    layout->setSpacing(4);
    return layout;
}

} // namespace

TReplaySettingsFrame::TReplaySettingsFrame(const std::string &projectFolder, bool assumeP190)
    : assumeP190_(assumeP190) {
    auto *layout = MakeTightLayout<QVBoxLayout>(this, 0);
    layout->addWidget(MakeFilesAndPace(projectFolder));
    layout->addWidget(MakeWaypoints());
    layout->addWidget(MakeDisplay());
    // The stretch gives all spare height to the list of graphics files.
    layout->addWidget(MakeGraphics(projectFolder), 1);
    layout->addWidget(MakeCoastline());
    // Connected only when all controls exist: ticking the file boxes in `MakeDisplay` already
    // emits `OptionsChanged`, and `UpdateControls` would then reach for controls that haven't been
    // made.
    for (const auto signal : {&TReplaySettingsFrame::OptionsChanged, &TReplaySettingsFrame::PaceChanged,
                              &TReplaySettingsFrame::GraphicsChanged, &TReplaySettingsFrame::CoastlineChanged}) {
        connect(this, signal, this, &TReplaySettingsFrame::UpdateControls);
    }
}

TReplaySettingsFrame::~TReplaySettingsFrame() {
    // The child widgets are deleted by the QWidget base, when this class's own part is gone. A
    // signal sent then must not lead back here.
    for (QLineEdit *edit : limitEdits_) {
        edit->disconnect(this); // the one with the focus says "finished" as it goes
    }
}

QWidget *TReplaySettingsFrame::MakeFilesAndPace(const std::string &projectFolder) {
    auto *panel = new QWidget;
    auto *grid = MakeTightLayout<QGridLayout>(panel, 0);
    FromSP = MakeNumberEdit("FromSP");
    AcceptNumbers(FromSP, Blank::MeansDefault); // an SP of P1/11 may have decimals
    for (int file = 0; file < 2; ++file) {
        const std::string number = std::to_string(file + 1);
        auto *edit = Named<QLineEdit>(("P1File" + number).c_str());
        auto *member = Named<QComboBox>(("P1FileInZip" + number).c_str());
        auto *browse = Named<QToolButton>(("P1File" + number + "Btn").c_str());
        browse->setText("...");
        auto *row = new QHBoxLayout;
        grid->addWidget(new QLabel(q("P1 File " + number + ":")), file, 0);
        grid->addLayout(row, file, 1);
        for (QWidget *control : std::initializer_list<QWidget *>{edit, member, browse}) {
            row->addWidget(control);
        }
        using namespace App::Filter;
        fileMediators_[file] = std::make_unique<FileSelectionMediator>(
            edit, member, FileDialogParms{"P1 file " + number, projectFolder, std::string(P1) + Zip + All});
        connect(browse, &QToolButton::clicked, this, [this, file] { BrowseForFile(*fileMediators_[file]); });
        // A start SP belongs to the file for which it was entered, so another file clears it.
        // `textEdited` and `activated` come only from the user, so filling these controls by
        // program doesn't clear it this way.
        connect(edit, &QLineEdit::textEdited, FromSP, &QLineEdit::clear);
        connect(member, &QComboBox::activated, FromSP, &QLineEdit::clear);
    }

    auto *numbers = new QHBoxLayout;
    grid->addWidget(new QLabel("SP Interval:"), 2, 0);
    grid->addLayout(numbers, 2, 1);
    numbers->addWidget(spInterval_ = MakeNumberEdit("SPInterval", 30), 1);
    AddLabelled(numbers, " Start SP:", FromSP);
    AddLabelled(numbers, " Grid E:", gridE_ = MakeOptionEdit("GridE"));
    AddLabelled(numbers, " Grid N:", gridN_ = MakeOptionEdit("GridN"));
    for (QLineEdit *edit : {spInterval_, gridE_, gridN_}) {
        AcceptIntegers(edit);
    }
    // Set before the connection is made, so it emits nothing.
    spInterval_->setText("1");
    connect(spInterval_, &QLineEdit::textChanged, this, &TReplaySettingsFrame::SPIntervalChange);

    auto *pace = new QHBoxLayout;
    grid->addWidget(new QLabel("Speed:"), 3, 0);
    grid->addLayout(pace, 3, 1);
    AddLabelled(pace, "Slow", replaySpeed_ = Named<QSlider>("ReplaySpeed", Qt::Horizontal));
    pace->addWidget(new QLabel("Fast"));
    pace->addWidget(speed_ = Named<QLabel>("Speed"));
    // Room for four digits keeps the slider's length the same while the number changes.
    speed_->setFixedWidth(speed_->fontMetrics().horizontalAdvance("0000"));
    speed_->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    // `GetTimerInterval` subtracts the position from 1000, so the upper end must stay below that
    // for the interval to be at least 1.
    replaySpeed_->setRange(0, 999);
    replaySpeed_->setPageStep(100);
    connect(replaySpeed_, &QSlider::valueChanged, this, &TReplaySettingsFrame::PaceChanged);
    return panel;
}

QWidget *TReplaySettingsFrame::MakeWaypoints() {
    auto *group = Named<QGroupBox>("Waypoints", "Waypoints");
    auto *grid = MakeTightLayout<QGridLayout>(group, 6);
    waypoints_ = new QButtonGroup(group);
    int row = 0;
    // The row serves as the button's id, and `GetWaypoints` casts that id to `WaypointSource`. The
    // captions must therefore stay in the order of that enum.
    for (const char *caption : {"From first and last records", "From preplot", "User defined (E, N)"}) {
        auto *choice = new QRadioButton(caption);
        waypoints_->addButton(choice, row);
        grid->addWidget(choice, row++, 0);
    }
    // One button is down from the start, so `checkedId` doesn't give -1.
    waypoints_->button(0)->setChecked(true);
    waypointList_ = Named<QPlainTextEdit>("WaypointList");
    // Tab moves on to the next control instead of going into the text.
    waypointList_->setTabChangesFocus(true);
    AcceptPositions(waypointList_);
    waypointList_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    // `row` is 3 here, so the list stands beside all three choices.
    grid->addWidget(waypointList_, 0, 1, row, 1);
    grid->setColumnStretch(1, 1);
    // `idClicked` comes from the user's clicks only. `ShowWaypoints`, which checks a button by
    // program, calls `UpdateControls` itself.
    connect(waypoints_, &QButtonGroup::idClicked, this, &TReplaySettingsFrame::UpdateControls);
    return group;
}

QWidget *TReplaySettingsFrame::MakeDisplay() {
    constexpr int Rows = 4;
    auto *group = Named<QGroupBox>("DisplayGroupBox", "Display");
    auto *grid = MakeTightLayout<QGridLayout>(group, 6);
    grid->setVerticalSpacing(2);
    int place = 0;
    // Fills columns of four from top to bottom: the seventh box has place 6 and goes to row 2 of
    // column 1.
    const auto add = [&](QCheckBox *box) {
        grid->addWidget(box, place % Rows, place / Rows);
        ++place;
        return box;
    };
    for (const auto &[name, caption, flag] : DisplayBoxes) {
        displayBoxes_.emplace_back(add(MakeOption(name, caption)), flag);
    }
    // With the 14 boxes of the table these two make 16, which just fills four columns.
    displayFiles_ = {add(MakeOption("DisplayFile1", "File 1")), add(MakeOption("DisplayFile2", "File 2"))};
    for (QCheckBox *box : displayFiles_) {
        box->setChecked(true);
    }

    QCheckBox *lineRelative = MakeOption("LineRelative", "Line Relative");
    lineRelative->setToolTip("The view keeps its size and follows the vessel along the line");
    // Stands apart in the layout, but is in the same list as the others and so is loaded and
    // stored with them.
    displayBoxes_.emplace_back(lineRelative, &Flags::lineRelative);
    // Not in that list: `LoadSettings` leaves it as it is, and `GetDisplayOptions` reads it
    // separately.
    freezeGrid_ = MakeOption("FreezeGrid", "Freeze Grid");
    freezeGrid_->setToolTip("The view stays where it is");
    // Row 4 holds nothing and serves as a gap above the options below.
    grid->setRowMinimumHeight(Rows, 4);
    grid->addWidget(lineRelative, Rows + 1, 0);
    grid->addWidget(freezeGrid_, Rows + 1, 1);
    grid->addWidget(plotStreamerDepths_ = MakeOption("PlotStreamerDepths", "Plot streamer depths"), Rows + 1, 2, 1, 2);
    grid->addLayout(MakeDepths(), Rows + 2, 0, 1, 4);
    return group;
}

QLayout *TReplaySettingsFrame::MakeDepths() {
    auto *row = new QHBoxLayout;
    row->setSpacing(4);
    AddLabelled(row, "min depth:", depthMin_ = MakeOptionEdit("StreamerDepthMin"));
    for (std::size_t band = 0; band < depthColours_.size(); ++band) {
        auto *box = depthColours_[band] = Named<ColourButton>(("DepthColour" + std::to_string(band + 1)).c_str());
        box->setFixedWidth(34);
        row->addWidget(box);
        // Only the two end colours are chosen by the user. The bands between them show what
        // `UpdateControls` works out, so they take neither mouse nor focus.
        if (band == 0 || band + 1 == depthColours_.size()) {
            box->setToolTip("Click to change");
            connect(box, &ColourButton::ColourSelected, this, &TReplaySettingsFrame::OptionsChanged);
        } else {
            box->setAutoRaise(true);
            box->setFocusPolicy(Qt::NoFocus);
            box->setAttribute(Qt::WA_TransparentForMouseEvents);
        }
    }
    AddLabelled(row, "max depth:", depthMax_ = MakeOptionEdit("StreamerDepthMax"));
    return row;
}

QWidget *TReplaySettingsFrame::MakeGraphics(const std::string &projectFolder) {
    auto *panel = Named<QWidget>("GraphicsFilesListPanel");
    auto *grid = MakeTightLayout<QGridLayout>(panel, 0);
    auto *import = Named<QPushButton>("ImportGraphics", "Import Graphics");
    grid->addWidget(plotGraphics_ = Named<QCheckBox>("PlotExtGraphics", "Plot Graphics"), 0, 0);
    grid->addWidget(import, 0, 1);
    grid->addWidget(purgeGraphics_ = Named<QPushButton>("PurgeGraphics", "Purge Graphics"), 0, 2);
    graphicsFrame_ = new TGraphicsFilesListFrame(this, {projectFolder, true, "Plot"});
    graphicsFrame_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    graphicsFrame_->setMinimumHeight(100);
    grid->addWidget(graphicsFrame_, 1, 0, 1, 3);
    grid->setColumnStretch(0, 1);
    grid->setRowStretch(1, 1);
    connect(plotGraphics_, &QCheckBox::toggled, this, &TReplaySettingsFrame::GraphicsChanged);
    connect(import, &QPushButton::clicked, graphicsFrame_, &TGraphicsFilesListFrame::AddFilesFromDialog);
    connect(purgeGraphics_, &QPushButton::clicked, graphicsFrame_, &TGraphicsFilesListFrame::ClearFiles);
    return panel;
}

QWidget *TReplaySettingsFrame::MakeCoastline() {
    auto *panel = new QWidget;
    auto *grid = MakeTightLayout<QVBoxLayout>(panel, 0);
    grid->addWidget(plotCoastline_ = Named<QCheckBox>("PlotCoastline", "Plot Coastline"));
    grid->addWidget(coastlinePanel_ = Named<QWidget>("CoastlinePanel"));
    auto *fields = MakeTightLayout<QGridLayout>(coastlinePanel_, 0);
    int place = 0;
    // Fills two rows downwards, with a column for the caption and one for the control. The fourth
    // control has place 3 and goes to row 1, with its caption in column 2 and itself in column 3.
    const auto add = [&](const char *caption, QWidget *control) {
        const int column = place / 2 * 2;
        fields->addWidget(new QLabel(caption), place % 2, column, column == 0 ? Qt::AlignLeft : Qt::AlignRight);
        // `place` moves on only here, after the caption has used the same row.
        fields->addWidget(control, place++ % 2, column + 1);
        fields->setColumnStretch(column + 1, 1);
    };
    add("Resolution:", coastlineResolution_ = Named<QComboBox>("CoastlineResolution"));
    add("Limits:", coastlineLimits_ = Named<QComboBox>("CoastlineLimits"));
    coastlineResolution_->addItems({"Low", "Medium", "High"});
    coastlineLimits_->addItems({"Automatic", "Manual"});
    // The order counts: `LoadSettings` and `GetCoastlineLimits` pick these fields by index.
    const std::pair<const char *, const char *> limits[] = {{"CoastlineMinLon", " Min lon:"},
                                                            {"CoastlineMaxLon", " Max lon:"},
                                                            {"CoastlineMinLat", " Min lat:"},
                                                            {"CoastlineMaxLat", " Max lat:"}};
    for (std::size_t i = 0; i < limitEdits_.size(); ++i) {
        add(limits[i].second, limitEdits_[i] = MakeNumberEdit(limits[i].first));
        limitEdits_[i]->setToolTip("Decimal degrees");
        // Waits until the entry is finished, since a new limit may mean loading the coastline
        // again, which is too much for each key.
        connect(limitEdits_[i], &QLineEdit::editingFinished, this, &TReplaySettingsFrame::CoastlineChanged);
    }
    connect(plotCoastline_, &QCheckBox::toggled, this, &TReplaySettingsFrame::CoastlineChanged);
    // Connected after the items are in, because filling an empty combo box already moves its index
    // from -1 to 0.
    for (QComboBox *combo : {coastlineResolution_, coastlineLimits_}) {
        connect(combo, &QComboBox::currentIndexChanged, this, &TReplaySettingsFrame::CoastlineChanged);
    }
    return panel;
}

// Listens to `toggled`, not `clicked`, so a box that `LoadSettings` changes reports it too.
QCheckBox *TReplaySettingsFrame::MakeOption(const char *name, const char *caption) {
    auto *box = Named<QCheckBox>(name, caption);
    connect(box, &QCheckBox::toggled, this, &TReplaySettingsFrame::OptionsChanged);
    return box;
}

QLineEdit *TReplaySettingsFrame::MakeOptionEdit(const char *name) {
    QLineEdit *edit = MakeNumberEdit(name);
    connect(edit, &QLineEdit::textChanged, this, &TReplaySettingsFrame::OptionsChanged);
    return edit;
}

// Signals go out while the controls are being filled, so a listener may see new values beside old
// ones until the end. The start SP, the SP interval and the ticks for the two files have no place
// in `parms` and aren't set here.
void TReplaySettingsFrame::LoadSettings(const Domain::ReplayParms &parms) {
    fileMediators_[0]->SetFile(parms.file1, parms.member1);
    fileMediators_[1]->SetFile(parms.file2, parms.member2);
    SetControlTextInt(gridE_, parms.gridEast);
    SetControlTextInt(gridN_, parms.gridNorth);
    for (const auto &[box, flag] : displayBoxes_) {
        box->setChecked(parms.display.*flag);
    }
    replaySpeed_->setValue(parms.speedPosition);
    plotStreamerDepths_->setChecked(parms.plotStreamerDepths);
    SetControlTextFloat(depthMin_, parms.minDepth, 1);
    SetControlTextFloat(depthMax_, parms.maxDepth, 1);
    depthColours_.front()->SetColour(parms.minDepthColour);
    depthColours_.back()->SetColour(parms.maxDepthColour);
    plotGraphics_->setChecked(parms.plotGraphics);
    graphicsFrame_->SetFiles(parms.graphicsFiles);
    plotCoastline_->setChecked(parms.plotCoastline);
    // A stored value beyond the three items is taken to the nearest one, so 5 becomes 2.
    // Unclamped, it would leave the box without a selection.
    coastlineResolution_->setCurrentIndex(std::clamp(static_cast<int>(parms.coastlineResolution), 0, 2));
    coastlineLimits_->setCurrentIndex(parms.manualCoastlineLimits ? 1 : 0);
    SetControlTextInt(limitEdits_[0], parms.coastlineMinLongitude);
    SetControlTextInt(limitEdits_[1], parms.coastlineMaxLongitude);
    SetControlTextInt(limitEdits_[2], parms.coastlineMinLatitude);
    SetControlTextInt(limitEdits_[3], parms.coastlineMaxLatitude);
    // Only the choice is stored, not the positions. For a user-defined source `ShowWaypoints`
    // leaves the text as it is. Its call of `UpdateControls` also settles the panel after all the
    // changes above.
    ShowWaypoints({parms.waypointSource, {}});
}

void TReplaySettingsFrame::StoreSettings(Domain::ReplayParms &parms) const {
    fileMediators_[0]->GetSelection(parms.file1, parms.member1);
    fileMediators_[1]->GetSelection(parms.file2, parms.member2);
    const ReplayOptions options = GetDisplayOptions();
    parms.gridEast = options.gridE;
    parms.gridNorth = options.gridN;
    // One assignment stores the flags of all boxes in the table, since `ReplayOptions` carries
    // them itself.
    parms.display = options;
    parms.speedPosition = replaySpeed_->value();
    parms.waypointSource = GetWaypoints().source;
    parms.plotStreamerDepths = options.plotStreamerDepths;
    // A field without a usable number keeps the depth that `parms` already had, whereas
    // `GetDisplayOptions` falls back to 0. That is why these two don't come from `options`.
    parms.minDepth = ControlTextToFloatDef(depthMin_, parms.minDepth);
    parms.maxDepth = ControlTextToFloatDef(depthMax_, parms.maxDepth);
    parms.minDepthColour = options.depthColourMin;
    parms.maxDepthColour = options.depthColourMax;
    parms.plotGraphics = plotGraphics_->isChecked();
    parms.graphicsFiles = graphicsFrame_->GetFiles();
    parms.plotCoastline = plotCoastline_->isChecked();
    parms.coastlineResolution = static_cast<Domain::CoastlineResolution>(coastlineResolution_->currentIndex());
    parms.manualCoastlineLimits = coastlineLimits_->currentIndex() == 1;
    // Settings hold the limits in whole degrees; decimals that were typed serve only the coastline
    // of the moment.
    const App::BoundingBox limits = GetCoastlineLimits();
    parms.coastlineMinLongitude = Utils::SaturatedToInt(limits.xMin);
    parms.coastlineMaxLongitude = Utils::SaturatedToInt(limits.xMax);
    parms.coastlineMinLatitude = Utils::SaturatedToInt(limits.yMin);
    parms.coastlineMaxLatitude = Utils::SaturatedToInt(limits.yMax);
}

std::array<std::string, 2> TReplaySettingsFrame::GetFilePaths() const {
    return {fileMediators_[0]->GetFullPath(), fileMediators_[1]->GetFullPath()};
}

ReplayOptions TReplaySettingsFrame::GetDisplayOptions() const {
    ReplayOptions options;
    for (const auto &[box, flag] : displayBoxes_) {
        options.*flag = box->isChecked();
    }
    // Taken on their own, as these controls aren't in the table.
    options.freezeGrid = freezeGrid_->isChecked();
    options.gridE = ControlTextToIntDef(gridE_, 0);
    options.gridN = ControlTextToIntDef(gridN_, 0);
    options.files = {displayFiles_[0]->isChecked(), displayFiles_[1]->isChecked()};
    options.plotStreamerDepths = plotStreamerDepths_->isChecked();
    options.depthMin = ControlTextToFloatDef(depthMin_, 0);
    options.depthMax = ControlTextToFloatDef(depthMax_, 0);
    options.depthColourMin = depthColours_.front()->GetColour();
    options.depthColourMax = depthColours_.back()->GetColour();
    return options;
}

// Read as a decimal number first, because the field accepts one, and then brought into the range
// of an int. A blank field gives 0.
int TReplaySettingsFrame::GetFromSP() const { return Utils::SaturatedToInt(ControlTextToFloatDef(FromSP, 0)); }

int TReplaySettingsFrame::GetSPInterval() const {
    // The sign is dropped, so -5 means 5. Multiplying by 1.0 makes this a calculation in double,
    // as the smallest int has no positive counterpart; its 2147483648 is then cut to 2147483647.
    return Utils::SaturatedToInt(std::abs(1.0 * ControlTextToIntDef(spInterval_, 1)));
}

// Position 0 gives 1000 milliseconds and 900 gives 100. The fastest, 999, gives 1, which
// `ReplayPlayer` raises to its own minimum of 17.
int TReplaySettingsFrame::GetTimerInterval() const { return 1000 - replaySpeed_->value(); }

Domain::WaypointParms TReplaySettingsFrame::GetWaypoints() const {
    // The text is parsed whatever the source, so with another source the result holds the
    // positions shown for that one.
    return {static_cast<WaypointSource>(waypoints_->checkedId()),
            Domain::ParseWaypointLines(s(waypointList_->toPlainText()))};
}

void TReplaySettingsFrame::ShowWaypoints(const Domain::WaypointParms &waypoints) {
    // An id that no button has gives null, and the choice then stays as it was.
    if (QAbstractButton *choice = waypoints_->button(static_cast<int>(waypoints.source))) {
        choice->setChecked(true);
    }
    // What the user typed must not be overwritten; for the other sources the list only displays
    // what was found.
    if (waypoints.source != WaypointSource::UserDefined) {
        waypointList_->setPlainText(q(Domain::FormatWaypointLines(waypoints.waypoints)));
    }
    UpdateControls();
}

std::vector<App::GraphicsFileAttributes> TReplaySettingsFrame::GetGraphicsFilesToPlot() const {
    std::vector<App::GraphicsFileAttributes> files = graphicsFrame_->GetFiles();
    for (App::GraphicsFileAttributes &file : files) {
        // The common tick box turns files off but leaves them in the list. `ReplayOverlayLoader`
        // keeps a loaded file as long as it is listed, so switching back on needs no reading.
        file.plot = file.plot && plotGraphics_->isChecked();
    }
    return files;
}

void TReplaySettingsFrame::UntickGraphicsFile(const std::string &fileName) {
    const auto &files = graphicsFrame_->GetFiles();
    // The list frame goes by position, so the name is turned into an index first.
    const auto file = std::ranges::find(files, fileName, &App::GraphicsFileAttributes::fileName);
    graphicsFrame_->SetFileChecked(static_cast<std::size_t>(file - files.begin()), false);
}

App::BoundingBox TReplaySettingsFrame::GetCoastlineLimits() const {
    // Longitudes may reach 360 either way, so a range across the 180th meridian can be entered as
    // 170 to 190. A latitude of 95 counts as 90.
    const auto limit = [this](int i, double most) { return ControlTextToFloatClamped(limitEdits_[i], -most, most); };
    return {limit(0, 360), limit(1, 360), limit(2, 90), limit(3, 90)};
}

void TReplaySettingsFrame::BrowseForFile(FileSelectionMediator &mediator) {
    // The start SP is cleared only when the dialog reports success, so it survives a cancelled
    // one.
    if (BrowseForP1File(window(), mediator, assumeP190_)) {
        FromSP->clear();
    }
}

void TReplaySettingsFrame::SPIntervalChange() {
    if (spInterval_->text().isEmpty() || ControlTextToIntDef(spInterval_, 1) == 0) {
        // This comes straight back into the method through `textChanged`. The inner call finds a
        // 1, changes nothing and emits, so `PaceChanged` goes out twice in this case.
        spInterval_->setText("1");
        spInterval_->selectAll(); // the next key replaces it
    }
    emit PaceChanged();
}

void TReplaySettingsFrame::UpdateControls() {
    // Shows the position on a scale up to 100: 999 gives 100, 500 gives 50, and the slow end gives
    // 0.
    speed_->setNum((replaySpeed_->value() + 1) / 10);

    const bool isUserDefined = waypoints_->checkedId() == static_cast<int>(WaypointSource::UserDefined);
    QPalette colours = palette();
    // The list is greyed by its palette and made read-only instead of being disabled, so its text
    // can still be scrolled and copied. Starting from the frame's own palette each time, it gets
    // the normal colour back when the user's choice returns.
    colours.setColor(QPalette::Text,
                     colours.color(isUserDefined ? QPalette::Active : QPalette::Disabled, QPalette::Text));
    waypointList_->setPalette(colours);
    waypointList_->setReadOnly(!isUserDefined);

    SetControlsEnabled({depthMin_, depthMax_}, plotStreamerDepths_->isChecked());
    const ReplayOptions options = GetDisplayOptions();
    // Leaves out the first and last band, which hold the user's colours. The bands set here aren't
    // connected to `OptionsChanged`, so this can't start another round.
    for (int band = 1; band < ReplayOptions::DepthBands - 1; ++band) {
        depthColours_[band]->SetColour(options.GetDepthColour(band));
    }

    purgeGraphics_->setEnabled(!graphicsFrame_->GetFiles().empty());
    coastlinePanel_->setEnabled(plotCoastline_->isChecked());
    // While the panel is disabled these fields are too, whatever is set here; the setting takes
    // effect once the coastline is ticked.
    for (QLineEdit *edit : limitEdits_) {
        edit->setEnabled(coastlineLimits_->currentIndex() == 1);
    }
}

// The signal carries no details, and neither does the one below: whoever receives it fetches the
// whole list through `GetGraphicsFilesToPlot`, and the loader finds out what is new.
void TReplaySettingsFrame::OnGraphicsFilesChanged() { emit GraphicsChanged(); }

void TReplaySettingsFrame::OnGraphicsFileAttributesChanged() { emit GraphicsChanged(); }

} // namespace Gui
