/*
 * Builds the page of one QC module and moves values between its controls and the run parameters.
 * The module's `addControls` and the output row create the controls; most register a load and
 * store pair through `Bind`, and some add a rule that enables or shows others. `Load` fills the
 * controls and applies the rules, `Store` writes back, and a toggle or a changed number applies
 * the rules again. The pairs refer to the parameters given to the constructor, which must outlive
 * their use. Results arrive through `ShowResults`, which also hides what is empty.
 */
#include "qc_gui/window/qc_module_page.h"

#include "foundation/app_constants.h"
#include "gui/base/control_values.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/icons.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"
#include "gui/log/log_view_frame.h"
#include "qc/view/window_reads.h"
#include "qc_gui/nodes/node_config_management_frame.h"
#include "qc_gui/results/results_grid_mediator.h"
#include "qc_gui/window/waypoint_selection_frame.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>
#include <QTabWidget>
#include <QTableView>
#include <QToolButton>

namespace Gui {

namespace {

/// For what is hidden while there is nothing to show.
QWidget *InPanel(QWidget *display) {
    // A tab widget shows its current page by itself, so a display that has to stay hidden there
    // needs a widget around it that can be shown in its place.
    auto *panel = new QWidget;
    auto *layout = new QHBoxLayout(panel);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(display, 1);
    return panel;
}

TLogViewFrame *CreateResultsLogFrame(const QString &name) {
    auto *frame = new TLogViewFrame;
    frame->setObjectName(name);
    frame->SetAutoScroll(false);
    frame->SetStatusBarVisible(true);
    frame->SetFixedPitchFont();
    frame->hide();
    return frame;
}

// Pages without this kind of report pass a null frame. Empty `lines` clear and hide the frame, so
// an older report doesn't stay on view.
void ShowReport(TLogViewFrame *frame, const std::vector<std::string> &lines) {
    if (!frame) {
        return;
    }
    frame->Clear();
    frame->setVisible(!lines.empty());
    frame->AddLines(lines);
    frame->ScrollToTop();
}

} // namespace

// The module's name in front keeps equally named controls of different pages apart. The control
// has no parent yet; it gets one when its layout is put on the page.
template <class Control, class... Arguments> Control *QCModulePage::Make(const QString &name, Arguments... arguments) {
    auto *control = new Control(arguments...);
    control->setObjectName(Module.name + name);
    return control;
}

QCModulePage::QCModulePage(const QCModule &module, Domain::QCParms &parms, NodeConfigManagementFrameObserver *observer)
    : Module(module), observer_(observer), columns_(new QHBoxLayout) {
    setObjectName(module.name + QString("TabSheet"));
    auto *layout = new QVBoxLayout(this);
    layout->addLayout(columns_);
    columns_->setSpacing(24);
    // `AddRow` writes to the current column, so the first one must exist before the module adds
    // its controls.
    NextColumn();
    module.addControls(*this, parms);
    columns_->addStretch(1);
    // The options point into `parms`. A module without an output file gets neither the output row
    // nor a results area, just the stretch below.
    if (const Domain::QCCheckOptions options = module.Options(parms); options.outputFile) {
        // Must come before the results are made, because `MakeResults` looks at `RunStatTests`,
        // which is created in this row.
        layout->addLayout(MakeOutputRow(options));
        layout->addWidget(module.summaryType == Domain::QCType::None ? MakeIntegrityResults() : MakeResults(), 1);
    } else {
        layout->addStretch(1);
    }
    // Comes last, as it needs the results displays and plot buttons to exist. It gives them their
    // starting state: hidden or disabled.
    ClearResults();
}

QCModulePage::~QCModulePage() = default;

// A module that has an output file must have an auto-name option too, since that pointer is
// followed without a test.
QHBoxLayout *QCModulePage::MakeOutputRow(const Domain::QCCheckOptions &options) {
    const bool isText = options.outputIsReport;
    const QString name = isText ? "TxtFile" : "CSVFile";
    const auto file = MakeFile(name, *options.outputFile, isText ? "Open TXT file" : "Open CSV file",
                               std::string(isText ? App::Filter::Text : App::Filter::Csv) + App::Filter::All);
    QCheckBox *autoName = MakeCheck("Auto" + name, "Auto-Name", *options.autoName);
    // While Auto-Name is ticked, the path and its browse button are both disabled. The lambda
    // copies the two pointers, so it outlives this call.
    AddRule([=] { SetControlsEnabled({file[0], file[1]}, !autoName->isChecked()); });

    auto *row = new QHBoxLayout;
    row->addWidget(new QLabel(isText ? "TXT File:" : "CSV File:"));
    row->addWidget(file[0], 1);
    row->addWidget(file[1]);
    row->addWidget(autoName);
    row->addSpacing(24);
    // Without this option `RunStatTests` isn't created here, and `MakeResults` then leaves out the
    // acceptance tab.
    if (options.acceptanceTests) {
        row->addWidget(RunStatTests = MakeCheck("RunStatTests", "Run Acceptance Tests", *options.acceptanceTests));
        row->addWidget(TasteSetupBtn = Make<QPushButton>("TasteSetupBtn", "Setup ..."));
        row->addSpacing(24);
        AddRule([this] { TasteSetupBtn->setEnabled(RunStatTests->isChecked()); });
    }
    for (const QCPlotButton &plot : Module.plots) {
        PlotButtons.push_back(Make<QPushButton>(plot.name, Icon("plot"), plot.caption));
        row->addWidget(PlotButtons.back());
    }
    return row;
}

QWidget *QCModulePage::MakeResults() {
    auto *pages = Make<QTabWidget>("ResultsPageControl");
    auto *grid = Make<QTableView>("Results");
    pages->addTab(InPanel(grid), "Summary");
    summary_ = std::make_unique<QCResultsGridMediator>(grid);
    if (Module.Info().reports != Domain::QCReportFormats::None) {
        report_ = CreateResultsLogFrame(Module.name + QString("Report"));
        pages->addTab(InPanel(report_), "Report");
    }
    if (RunStatTests) {
        acceptanceReport_ = CreateResultsLogFrame(Module.name + QString("AcceptanceReport"));
        const int index = pages->addTab(InPanel(acceptanceReport_), "Acceptance Tests");
        // Hiding a tab doesn't renumber the others, so the index stays right as long as no tab is
        // inserted before it or removed.
        AddRule([this, pages, index] { pages->setTabVisible(index, RunStatTests->isChecked()); });
    }
    return pages;
}

QWidget *QCModulePage::MakeIntegrityResults() {
    auto *links = Make<QListWidget>("ResultsBookmarks");
    links->addItems({"Integrity Summary", "Format Exceptions", "Header Comparison", "Geodesy Integrity",
                     "Vessel Integrity", "Streamer Integrity", "Receiver Integrity", "Source Integrity",
                     "Shot Integrity"});
    for (int row = 0; row < links->count(); ++row) {
        links->item(row)->setForeground(palette().link());
    }
    links->setSelectionMode(QAbstractItemView::NoSelection);
    links->setCursor(Qt::PointingHandCursor);
    // The 32 pixels are added to the widest entry: a hint of 150 gives a list 182 wide. The report
    // takes the rest of the width.
    links->setFixedWidth(links->sizeHintForColumn(0) + 32);
    const auto follow = [this](const QListWidgetItem *link) {
        // The first occurrence is in the report's own list of contents.
        report_->GoToOccurrence(
            link->text() == "Format Exceptions" ? "Format and Integrity Exceptions" : s(link->text()), 2);
    };
    connect(links, &QListWidget::itemClicked, this, follow);
    // `itemActivated` also covers the keyboard, which `itemClicked` doesn't report.
    connect(links, &QListWidget::itemActivated, this, follow);
    report_ = CreateResultsLogFrame("IntegrityReport");
    QWidget *panel = InPanel(links);
    // The cast holds because `InPanel` gives its panel a `QHBoxLayout`.
    auto *layout = static_cast<QHBoxLayout *>(panel->layout());
    layout->addWidget(InPanel(report_), 1);
    return panel;
}

// Setting a control can already trigger the rules while later ones still hold old values. A
// control whose value doesn't change sends no signal at all. The call at the end settles both
// cases.
void QCModulePage::Load() {
    for (const auto &load : loads_) {
        load();
    }
    ApplyRules();
}

// Until this is called, what the user enters in the bound controls stays in them and the
// parameters keep their old values.
void QCModulePage::Store() {
    for (const auto &store : stores_) {
        store();
    }
}

// Each change runs all rules in the order they were added, so a rule must give the same result
// when repeated. One that toggles a connected box would call this method again from within.
void QCModulePage::ApplyRules() {
    for (const auto &rule : rules_) {
        rule();
    }
}

// The plot buttons follow what the summary's `Update` answers. On a page without a summary they
// stay disabled.
void QCModulePage::ShowResults(Domain::QCPageResults results) {
    const bool hasSummary = summary_ && summary_->Update(std::move(results.summary));
    for (QPushButton *button : PlotButtons) {
        button->setEnabled(hasSummary);
    }
    // A missing report is turned into an empty list, which hides the frame just as a report
    // without lines does.
    ShowReport(report_, std::move(results.report).value_or(std::vector<std::string>()));
    ShowReport(acceptanceReport_, results.acceptanceReport);
}

// Empty results take the same path as real ones, so clearing needs no code of its own.
void QCModulePage::ClearResults() { ShowResults({}); }

void QCModulePage::Bind(std::function<void()> load, std::function<void()> store) {
    loads_.push_back(std::move(load));
    stores_.push_back(std::move(store));
}

void QCModulePage::NextColumn() {
    column_ = new QFormLayout;
    column_->setVerticalSpacing(4);
    columns_->addLayout(column_);
}

// `controls` must not be empty. Its first entry becomes the label's buddy, and `LabelOf` and
// `EnableRow` find the row by it.
void QCModulePage::AddRow(const QString &label, const std::vector<QWidget *> &controls) {
    QWidget *row = InPanel(controls.front());
    for (std::size_t index = 1; index < controls.size(); ++index) {
        row->layout()->addWidget(controls[index]);
    }
    // This stretch has factor 0 and the first control has factor 1, so the control takes the spare
    // width unless its size is fixed; then the space goes here.
    static_cast<QHBoxLayout *>(row->layout())->addStretch();
    row->setMinimumHeight(QLineEdit().sizeHint().height()); // so that the rows of all columns line up
    // Without a label the row spans both columns of the form.
    if (label.isEmpty()) {
        column_->addRow(row);
        return;
    }
    auto *text = new QLabel(label);
    text->setBuddy(controls.front());
    text->setMinimumHeight(row->minimumHeight());
    column_->addRow(text, row);
}

// Finds a label only if the row is already on the page and `control` is the first in it. Null for
// a row without a label.
QLabel *QCModulePage::LabelOf(QWidget *control) const {
    for (QLabel *label : findChildren<QLabel *>()) {
        if (label->buddy() == control) {
            return label;
        }
    }
    return nullptr;
}

// The parent is the panel made in `AddRow`, so disabling it greys everything in the row, such as
// an edit together with its unit.
void QCModulePage::EnableRow(QWidget *control, bool enabled) {
    SetControlsEnabled({control->parentWidget(), LabelOf(control)}, enabled);
}

QLineEdit *QCModulePage::MakeNumberEdit(const char *name) {
    auto *edit = Make<QLineEdit>(name);
    edit->setFixedWidth(fontMetrics().horizontalAdvance('0') * 9);
    connect(edit, &QLineEdit::textChanged, this, &QCModulePage::ApplyRules);
    return edit;
}

QLineEdit *QCModulePage::AddEdit(const char *name, const char *label, int &value) {
    QLineEdit *edit = MakeNumberEdit(name);
    AcceptIntegers(edit);
    // The old value is handed over as the fallback: if it is 12 and the text isn't a number, 12 is
    // kept. `value` is held by reference, so it must live as long as the page uses it.
    Bind([edit, &value] { SetControlTextInt(edit, value); },
         [edit, &value] { value = ControlTextToIntDef(edit, value); });
    AddRow(label, {edit});
    return edit;
}

QLineEdit *QCModulePage::AddEdit(const char *name, const char *label, double &value, const char *unit) {
    QLineEdit *edit = MakeNumberEdit(name);
    AcceptNumbers(edit);
    Bind([edit, &value] { SetControlTextFloat(edit, value); },
         [edit, &value] { value = ControlTextToFloatDef(edit, value); });
    AddRow(label, {edit, new QLabel(unit)});
    return edit;
}

QLineEdit *QCModulePage::AddEdit(const char *name, const char *label, std::string &value) {
    auto *edit = Make<QLineEdit>(name);
    // Blanks at the ends are dropped here, whereas `MakeFile` stores a path just as it stands in
    // the edit.
    Bind([edit, &value] { SetControlText(edit, value); }, [edit, &value] { value = ControlTextTrimmed(edit); });
    AddRow(label, {edit});
    return edit;
}

std::array<QWidget *, 2> QCModulePage::MakeFile(const QString &name, std::string &value, const char *title,
                                                std::string filter) {
    auto *edit = Make<QLineEdit>(name);
    edit->setMinimumWidth(200);
    Bind([edit, &value] { SetControlText(edit, value); }, [edit, &value] { value = s(edit->text()); });
    auto *browse = Make<QToolButton>("Browse" + name + "Btn");
    browse->setText("...");
    // `title` is kept as a bare pointer, so it must outlive the button, as a literal does. The
    // filter is moved into the lambda. A chosen file changes only the edit; the parameter follows
    // with `Store`.
    connect(browse, &QToolButton::clicked, edit, [edit, title, filter = std::move(filter)] {
        std::string fileName = s(edit->text());
        if (ShowOpenFileDialog({.Title = title, .DefaultFolder = {}, .Filter = filter}, fileName)) {
            edit->setText(q(fileName));
        }
    });
    return {edit, browse};
}

QLineEdit *QCModulePage::AddFile(const char *name, const char *label, std::string &value, const char *title,
                                 std::string filter) {
    const auto file = MakeFile(name, value, title, std::move(filter));
    AddRow(label, {file[0], file[1]});
    return static_cast<QLineEdit *>(file[0]);
}

QCheckBox *QCModulePage::MakeCheck(const QString &name, const char *caption, bool &value) {
    auto *box = Make<QCheckBox>(name, caption);
    Bind([box, &value] { box->setChecked(value); }, [box, &value] { value = box->isChecked(); });
    connect(box, &QCheckBox::toggled, this, &QCModulePage::ApplyRules);
    return box;
}

// A caption such as "Use limits:" becomes the row's label and the box gets no text. "Use limits"
// stays on the box, in a row without a label.
QCheckBox *QCModulePage::AddCheck(const char *name, const char *caption, bool &value) {
    const bool isLabel = QString(caption).endsWith(':'); // then it stands before the box
    QCheckBox *box = MakeCheck(name, isLabel ? "" : caption, value);
    AddRow(isLabel ? caption : "", {box});
    return box;
}

void QCModulePage::AddCombo(const char *name, const char *label, const QStringList &items, std::function<int()> get,
                            std::function<void(int)> set) {
    auto *combo = Make<QComboBox>(name);
    combo->addItems(items);
    // An index outside the list falls back to the first entry: with three items, both -1 and 3
    // select 0. The next `Store` then writes that 0 back.
    Bind([combo, get] { combo->setCurrentIndex(get() >= 0 && get() < combo->count() ? get() : 0); },
         [combo, set] { set(combo->currentIndex()); });
    AddRow(label, {combo});
}

// The buttons share one panel as parent, so Qt makes them exclude each other without touching
// other choices on the page. They aren't bound here; the caller gets them back to do so.
std::array<QAbstractButton *, 2> QCModulePage::AddChoice(const char *label, Choice first, Choice second) {
    const std::array<QAbstractButton *, 2> buttons = {Make<QRadioButton>(first.name, first.caption),
                                                      Make<QRadioButton>(second.name, second.caption)};
    for (QAbstractButton *button : buttons) {
        connect(button, &QAbstractButton::toggled, this, &QCModulePage::ApplyRules);
    }
    // Fixed, so that the first button doesn't take the row's spare width and push the second one
    // away.
    buttons[0]->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    AddRow(label, {buttons[0], buttons[1]});
    return buttons;
}

// For one call per page: the store function reads the `Configs` member, so after a second call
// both would read the second frame.
void QCModulePage::AddConfigs(const char *label, std::string &name) {
    Configs = new TNodeConfigManagementFrame(Module.type, observer_);
    Configs->setMinimumWidth(340);
    // The window lists them. While it can't, the user's choice stays.
    Bind([] {},
         [this, &name] {
             if (const std::string selected = Configs->GetSelectedConfigName(); !selected.empty()) {
                 name = selected;
             }
         });
    AddRow(label, {Configs});
}

// The parameters are exchanged as a whole. The frame goes beside the form columns instead of into
// a row, so `EnableRow` doesn't apply to it.
void QCModulePage::AddWaypoints(Domain::WaypointParms &parms) {
    Waypoints = new TQCWaypointSelectionFrame(Module.name);
    Bind([this, &parms] { Waypoints->SetWaypointParms(parms); },
         [this, &parms] { parms = Waypoints->GetWaypointParms(); });
    columns_->addWidget(Waypoints);
}

} // namespace Gui
