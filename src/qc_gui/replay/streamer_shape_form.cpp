/*
 * Lets the user read a P1 file into memory and plot its streamers over a chosen range of shots.
 * Reading goes through `run_`, which reports to ShowProgress and ReadFinished; the latter puts the
 * result into `data_`, and ShowData sets the tick boxes and the shot range from it. Plotting takes
 * the controls as they stand, turns the streamers in `data_` and hands the settings to the image
 * form. `data_` and `rotation_` belong together: the second says how far the first has been
 * turned. Settings are loaded on construction and saved on an accepted close.
 */
#include "qc_gui/replay/streamer_shape_form.h"

#include "foundation/files/paths.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "gui/base/application_data.h"
#include "gui/base/control_values.h"
#include "gui/base/file_selection_mediator.h"
#include "gui/base/forms.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"
#include "gui/frames/tool_button.h"
#include "gui/reports/printer_setup.h"
#include "qc/replay/streamer_shape_reader.h"
#include "qc_gui/replay/browse_for_p1_file.h"
#include "qc_gui/replay/streamer_shape_image_form.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QCloseEvent>
#include <QComboBox>
#include <QFileInfo>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>
#include <QToolButton>

namespace Gui {

namespace {

using Data = Domain::StreamerShapeData;
using Boxes = std::vector<QCheckBox *>;

// One percent is ten steps, so 25 percent sets the bar to 250.
constexpr int ProgressSteps = 1000;

// Appends the boxes in slot order, so the index in `boxes` is the number shown less one.
// OfferFirst and TickedBits rely on that.
QGroupBox *MakeBoxGroup(const char *name, const char *title, int count, Boxes &boxes) {
    constexpr int Columns = 10;
    auto *group = Named<QGroupBox>(name, title);
    auto *grid = new QGridLayout(group);
    grid->setSpacing(2);
    for (int slot = 0; slot < count; ++slot) {
        boxes.push_back(new QCheckBox(QString::number(slot + 1)));
        // The first letter of the title makes the names differ between groups: V1, S1 and T1 for
        // the first box of each.
        boxes.back()->setObjectName(title[0] + boxes.back()->text());
        // Fills row by row: slot 12, shown as 13, goes to row 1, column 2.
        grid->addWidget(boxes.back(), slot / Columns, slot % Columns);
    }
    for (int column = 0; column < Columns; ++column) {
        grid->setColumnStretch(column, 1);
        // Columns are as wide as a box with two digits even where a group has only one-digit
        // numbers or empty columns, so the groups line up.
        grid->setColumnMinimumWidth(column, QCheckBox("20").sizeHint().width());
    }
    return group;
}

QLineEdit *AddNumberEdit(QFormLayout &form, const char *name, const char *label, int maxLength, const char *text = "") {
    auto *edit = Named<QLineEdit>(name, text);
    edit->setMaxLength(maxLength);
    edit->setFixedWidth(edit->fontMetrics().horizontalAdvance("0") * 10);
    AcceptIntegers(edit);
    form.addRow(label, edit);
    return edit;
}

// Ticks and enables together, so a box for something absent can't be left ticked. It overrides
// what the user had ticked.
void Offer(QCheckBox *box, bool isThere) {
    box->setChecked(isThere);
    box->setEnabled(isThere);
}

// Counts down once per box: with a count of 3 the first three boxes are offered and the rest
// cleared. Zero clears them all, and a count above the number of boxes offers them all.
void OfferFirst(const Boxes &boxes, int count) {
    for (QCheckBox *box : boxes) {
        Offer(box, count-- > 0);
    }
}

// Slot n becomes bit n: ticking the boxes 1 and 3 gives 1 + 4 = 5. There must be no more boxes
// than an unsigned long has bits, which is 32 on Windows.
unsigned long TickedBits(const Boxes &boxes) {
    unsigned long bits = 0;
    for (std::size_t slot = 0; slot < boxes.size(); ++slot) {
        bits |= boxes[slot]->isChecked() ? 1ul << slot : 0;
    }
    return bits;
}

} // namespace

TStreamerShape::TStreamerShape(QWidget *owner, App::ApplicationData *appData)
    : QWidget(owner, Qt::Window), appData_(appData), project_(appData),
      run_(this, appData,
           {.progress = [this](const App::ProcessProgress &progress) { ShowProgress(progress); },
            .stopping = [] {},
            .finished = [this](App::ThreadableProcess *process) { ReadFinished(*process); }}) {
    setObjectName("StreamerShape");
    // An accepted close deletes the window, so it must be created with `new` and not be used after
    // closing.
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle("P1: Streamer Shape");

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(8, 6, 8, 8);
    layout->addLayout(CreateButtons());
    layout->addLayout(CreateFileRow());
    layout->addLayout(CreateSelectionBoxes());
    auto *options = new QHBoxLayout;
    layout->addLayout(options);
    options->addWidget(CreateLabelsGroup(), 1);
    options->addWidget(CreateRangeGroup(), 1);
    layout->addStretch();
    layout->addWidget(CreateProgressPanel());

    // Comes after the tick boxes have been made, as the callback reads them. It gives the ticks at
    // the time of the call, not those of the last plot.
    imageForm_ = std::make_unique<TStreamerShapeImageForm>(this, data_, [this] { return GetSelection(); });
    LoadSettings();
    ShowData();
}

TStreamerShape::~TStreamerShape() = default;

QLayout *TStreamerShape::CreateButtons() {
    auto *row = new QHBoxLayout;
    row->setSpacing(4);
    // The click handlers may use `imageForm_` and `mediator_`, which don't exist yet at this
    // point, because they run only on a click.
    const auto add = [&](const char *name, const char *caption, const char *icon, std::function<void()> click) {
        QToolButton *button = MakeToolButton(name, caption, icon);
        connect(button, &QToolButton::clicked, this, std::move(click));
        row->addWidget(button);
        return button;
    };
    RunBtn = add("RunBtn", "&Read P1", "run", [this] { RunBtnClick(); });
    PlotBtn = add("PlotBtn", "P&lot", "streamers", [this] { PlotBtnClick(); });
    PrinterSetupBtn = add("PrinterSetupBtn", "Printer Set&up", "settings", [this] { ShowPrinterSetup(this); });
    PrintBtn = add("PrintBtn", "Pri&nt", "print", [this] { imageForm_->PrintPlot(); });
    ExitBtn = add("ExitBtn", "E&xit", "close", [this] { close(); });
    row->addStretch();
    return row;
}

QLayout *TStreamerShape::CreateFileRow() {
    P1File = Named<QLineEdit>("P1File");
    P1FileInZip = Named<QComboBox>("P1FileInZip");
    P1FileBtn = Named<QToolButton>("P1FileBtn");
    P1FileBtn->setText("...");
    connect(P1FileBtn, &QToolButton::clicked, this, &TStreamerShape::P1FileBtnClick);
    auto *row = new QHBoxLayout;
    row->addWidget(Named<QLabel>("P1FileLabel", "P1 File:"));
    row->addWidget(P1File, 1);
    row->addWidget(P1FileInZip, 1);
    row->addWidget(P1FileBtn);
    return row;
}

QLayout *TStreamerShape::CreateSelectionBoxes() {
    auto *column = new QVBoxLayout;
    column->addWidget(MakeBoxGroup("VesselGroup", "Vessel", Data::MostVessels, VesselBoxes));
    column->addWidget(MakeBoxGroup("StreamerGroup", "Streamer", Data::MostStreamers, StreamerBoxes));
    column->addWidget(MakeBoxGroup("TailbuoyGroup", "Tailbuoy", Data::MostTailbuoys, TailbuoyBoxes));

    GChkBox = Named<QCheckBox>("GChkBox", "Source");
    auto *rotation = new QFormLayout;
    StreamerRotation = AddNumberEdit(*rotation, "StreamerRotation", "Rotate Streamers (°):", 3, "0");
    StreamerRotation->setToolTip("Anticlockwise, about the first receiver of each");
    auto *row = new QHBoxLayout;
    row->setContentsMargins(12, 0, 12, 0);
    row->addWidget(GChkBox, 1);
    row->addLayout(rotation);
    column->addLayout(row);
    return column;
}

QWidget *TStreamerShape::CreateLabelsGroup() {
    auto *group = Named<QGroupBox>("GroupBox1", "Labels");
    auto *form = new QFormLayout(group);
    form->addRow(SPNumbers = Named<QCheckBox>("SPNumbers", "SP Numbers"));
    SPNumInt = AddNumberEdit(*form, "SPNumInt", "Shot Interval:", 3);
    SPNumInt->setToolTip("Both kinds of label stand at every n-th plotted shot; with 0 at the first only");
    form->addRow(RXNumbers = Named<QCheckBox>("RXNumbers", "Rcvr Numbers"));
    RXNumInt = AddNumberEdit(*form, "RXNumInt", "Rcvr Interval:", 3);
    return group;
}

QWidget *TStreamerShape::CreateRangeGroup() {
    constexpr int LongestSP = 11;
    auto *group = Named<QGroupBox>("GroupBox2", "Shot Range");
    auto *form = new QFormLayout(group);
    auto *ends = new QHBoxLayout;
    ends->addWidget(FSP = Named<QLabel>("FSP"), 1);
    ends->addWidget(LSP = Named<QLabel>("LSP"), 1);
    form->addRow(Named<QLabel>("FileLabel", "File:"), ends);
    FGSP = AddNumberEdit(*form, "FGSP", "From:", LongestSP);
    LGSP = AddNumberEdit(*form, "LGSP", "To:", LongestSP);
    Spinc = AddNumberEdit(*form, "Spinc", "Increment:", 5, "1");
    return group;
}

QWidget *TStreamerShape::CreateProgressPanel() {
    ProgressPanel = Named<QWidget>("ProgressPanel");
    auto *row = new QHBoxLayout(ProgressPanel);
    row->setContentsMargins({});
    row->addWidget(Named<QLabel>("ProgressLabel", "Reading P1:  SP  "));
    row->addWidget(SPLabel = Named<QLabel>("SPLabel"));
    row->addWidget(ProgressBar = Named<QProgressBar>("ProgressBar"), 1);
    SPLabel->setMinimumWidth(50);
    ProgressBar->setRange(0, ProgressSteps);
    ProgressBar->setTextVisible(false);
    QSizePolicy policy = ProgressPanel->sizePolicy();
    // The hidden panel keeps its space, so the controls above don't move when reading starts and
    // ends.
    policy.setRetainSizeWhenHidden(true);
    ProgressPanel->setSizePolicy(policy);
    ProgressPanel->hide();
    return ProgressPanel;
}

// Creates the mediator on the file controls, so it must run before reading, browsing or saving,
// which all use it.
void TStreamerShape::LoadSettings() {
    using namespace App::Filter;
    mediator_ = std::make_unique<FileSelectionMediator>(
        P1File, P1FileInZip, FileDialogParms{"P1 file", project_->GetProjectFolder(), std::string(P1) + Zip + All});
    const Domain::StreamerShapeParms &parms = project_->streamerShape;
    mediator_->SetFile(parms.P190Shapefile, parms.P190ShapefileInZip);
    SPNumbers->setChecked(parms.P190Shapespnumbers);
    RXNumbers->setChecked(parms.P190Shaperxnumbers);
    SetControlTextInt(SPNumInt, parms.P190Shapespinterval);
    SetControlTextInt(RXNumInt, parms.P190Shaperxinterval);
}

// Keeps the file, the label ticks and the label intervals; the shot range, increment, rotation and
// selection are not stored. An interval that is not a number leaves the stored one as it was. A
// failure to save is shown but doesn't keep the window open.
void TStreamerShape::SaveSettings() {
    const Domain::StreamerShapeParms parms{
        .P190Shapefile = mediator_->GetFileName(),
        .P190ShapefileInZip = mediator_->GetZipMemberName(),
        .P190Shapespnumbers = SPNumbers->isChecked(),
        .P190Shaperxnumbers = RXNumbers->isChecked(),
        .P190Shapespinterval = ControlTextToIntDef(SPNumInt, project_->streamerShape.P190Shapespinterval),
        .P190Shaperxinterval = ControlTextToIntDef(RXNumInt, project_->streamerShape.P190Shaperxinterval)};
    std::string error;
    if (!project_.SaveOptions([&parms](App::TarvomiProject &project) { project.streamerShape = parms; }, &error)) {
        ShowWarningBox(error);
    }
}

void TStreamerShape::P1FileBtnClick() { BrowseForP1File(this, *mediator_, appData_->Settings.DefaultToP190); }

void TStreamerShape::RunBtnClick() {
    // A new project proposes its P1 folder.
    if (mediator_->GetFileName().empty() || QFileInfo(q(mediator_->GetFileName())).isDir()) {
        ShowInformationBox("Please select a P1 file.");
        return;
    }
    // The old plot goes before the data it was made from is emptied.
    imageForm_->Clear();
    imageForm_->hide();
    data_ = {};
    // The next data arrive unturned. An old angle left here would make the next plot turn them by
    // the difference only.
    rotation_ = 0;
    // Taken now, so that a plot names the file that was read even if another has been chosen
    // since.
    fileName_ = Utils::ExtractFileName(mediator_->GetFileName());
    // With the data empty, this unticks and disables the selection boxes and blanks the shot range
    // while the file is read.
    ShowData();
    // ReadFinished enables reading again, and plotting if there are shots; printing waits for the
    // next plot.
    SetControlsEnabled({RunBtn, PlotBtn, PrintBtn}, false);
    ProgressBar->setValue(0);
    SPLabel->clear();
    ProgressPanel->show();
    run_.Start(
        std::make_unique<Domain::StreamerShapeFileReadProcess>(mediator_->GetFullPath(), project_.GetP1ReaderParms()),
        logger_);
}

void TStreamerShape::ShowProgress(const App::ProcessProgress &progress) {
    // Until there is some progress the label stays blank rather than showing a shot number.
    if (progress.percent > 0) {
        SPLabel->setNum(progress.currentShot);
        ProgressBar->setValue(static_cast<int>(progress.percent * ProgressSteps / 100));
    }
}

void TStreamerShape::ReadFinished(App::ThreadableProcess &process) {
    ProgressPanel->hide();
    RunBtn->setEnabled(true);
    if (run_.IsCancelled()) { // only closing stops it
        return;
    }
    // The cast holds because RunBtnClick starts no other kind of process. The data are taken
    // before errors are looked at, so shots that came with an error can still be plotted.
    data_ = static_cast<Domain::StreamerShapeFileReadProcess &>(process).TakeData();
    ShowData();
    if (!data_.Shots.empty()) {
        PlotBtn->setEnabled(true);
        PlotBtn->setFocus();
    }
    const std::string messages = Utils::JoinStrings(process.GetAllMessages(), "\n\n");
    // One box shows all the messages, and a single error among them makes it an error box.
    if (process.HasErrors()) {
        ShowErrorBox(messages);
    } else if (process.HasWarnings()) {
        ShowWarningBox(messages);
    }
}

// Discards the user's ticks and range: everything the data have is ticked, and the range is the
// whole file.
void TStreamerShape::ShowData() {
    OfferFirst(VesselBoxes, data_.VesselCount);
    OfferFirst(StreamerBoxes, data_.StreamerCount);
    OfferFirst(TailbuoyBoxes, data_.TailbuoyCount);
    Offer(GChkBox, data_.HasSource);
    const bool hasShots = !data_.Shots.empty();
    // These are the first and last shots in stored order, not the lowest and highest numbers.
    FSP->setText(hasShots ? QString::number(data_.Shots.front().sp) : "");
    LSP->setText(hasShots ? QString::number(data_.Shots.back().sp) : "");
    FGSP->setText(FSP->text());
    LGSP->setText(LSP->text());
}

StreamerShapeSelection TStreamerShape::GetSelection() const {
    return {TickedBits(VesselBoxes), TickedBits(StreamerBoxes), TickedBits(TailbuoyBoxes)};
}

// Both early returns come before anything is changed, so a refused plot leaves the data and the
// entered range alone.
void TStreamerShape::PlotBtnClick() {
    if (!HasAllNumbers(this)) {
        return;
    }
    const Domain::ShotRange range =
        Domain::FindShotRange(data_, ControlTextToIntDef(FGSP, 0), ControlTextToIntDef(LGSP, 0));
    if (range.IsEmpty()) {
        return WarnOfNoShots();
    }
    const TWaitCursor wait;
    // Shows the range that was found in place of the one entered.
    SetControlTextInt(FGSP, range.fromSP);
    SetControlTextInt(LGSP, range.toSP);
    // The user enters anticlockwise degrees; `rotation_` and the plot take the opposite sign.
    const int rotation = -ControlTextToIntDef(StreamerRotation, 0);
    // The streamers are turned in place, so only the change since the last plot is applied.
    // Entering 10 turns them by -10; entering 30 next gives -30 - (-10) = -20, in all -30.
    // Plotting again at the same angle turns them by 0.
    data_.RotateStreamers(rotation - std::exchange(rotation_, rotation));
    imageForm_->Plot({.FileName = fileName_,
                      .SPNumbers = SPNumbers->isChecked(),
                      .SPInterval = ControlTextToIntDef(SPNumInt, 0),
                      .ShotIncrement = ControlTextToIntDef(Spinc, 0),
                      .RcvrNumbers = RXNumbers->isChecked(),
                      .RcvrInterval = ControlTextToIntDef(RXNumInt, 0),
                      .Source = GChkBox->isChecked(),
                      .FirstShot = range.firstShot,
                      .LastShot = range.lastShot,
                      .Selection = GetSelection(),
                      .Rotation = rotation_});
    PrintBtn->setEnabled(true);
}

// If the run doesn't allow closing, the event is refused and the window stays with nothing saved.
// Otherwise the settings are saved here, while the controls still exist.
void TStreamerShape::closeEvent(QCloseEvent *event) {
    event->setAccepted(run_.MayClose());
    if (event->isAccepted()) {
        imageForm_->close();
        SaveSettings();
    }
}

} // namespace Gui
