/*
 * Builds the parts that the compare window is put together from: a panel for a file list, the
 * options, and the two result pages. The panels are widgets that wire their own controls, while
 * CompareResultsPages is no widget and puts its pages into a tab widget that it is handed. Options
 * travel both ways, from the parameters into the controls with Load and back with Store. Results
 * travel one way: Show empties the pages through Clear and fills them, and ShowChanges may then
 * add a line to the heading.
 */
#include "qc_gui/compare/compare_panels.h"

#include "foundation/app_constants.h"
#include "gui/base/control_values.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"
#include "gui/controls/popup_commands.h"
#include "gui/file_list/p1_list_frame.h"
#include "gui/frames/tool_button.h"
#include "gui/log/log_view_frame.h"
#include "qc/view/window_reads.h"
#include "qc_gui/nodes/node_config_management_frame.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCheckBox>
#include <QClipboard>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTabWidget>
#include <QTableView>
#include <QToolButton>

namespace Gui {

namespace {

// Upper limit in Load for the start column as well as for the length, and the length that stands
// in for one out of range.
constexpr int LongestLineName = 12;

// A blank field is refused unless the caller says what it means, as the constructor does for FSP
// and LSP.
QLineEdit *MakeNumberEdit(const char *name, int width, Blank blank = Blank::IsRefused) {
    auto *edit = Named<QLineEdit>(name);
    edit->setFixedWidth(width);
    AcceptIntegers(edit, blank);
    return edit;
}

QToolButton *MakeBrowseButton(const std::string &name) {
    auto *button = Named<QToolButton>(name.c_str());
    button->setText("...");
    return button;
}

// With a parent the row becomes that widget's own layout. Without one the caller has to add it to
// another layout, which then gives the controls their parent.
QHBoxLayout *MakeRow(std::initializer_list<QWidget *> controls, QWidget *parent = nullptr) {
    auto *row = new QHBoxLayout(parent);
    row->setContentsMargins(0, 0, 0, 0);
    for (QWidget *control : controls) {
        row->addWidget(control);
    }
    return row;
}

} // namespace

CompareFilesPanel::CompareFilesPanel(int number, TP1ListFrame *list) {
    const std::string digit = std::to_string(number);
    auto *caption = Named<QLabel>(("P1Files" + digit + "CaptionPanel").c_str(), q("<b>P1 Files " + digit + "</b>"));
    caption->setTextFormat(Qt::RichText);
    AddButton = MakeToolButton(("P1Files" + digit + "Button").c_str(), "Add Files", "folder");
    Folder = Named<QLineEdit>(("P1Folder" + digit).c_str());
    Folder->setToolTip("Where \"Add Files\" begins, and where auto-processing looks for new files");
    QToolButton *browse = MakeBrowseButton("BrowseP1Folder" + digit + "Button");
    list->setObjectName(q("P1ListFrame" + digit));

    QHBoxLayout *row = MakeRow({caption, AddButton, new QLabel("Default folder:"), Folder, browse});
    // The higher index goes first, so that the lower one still counts the original controls: 24
    // pixels land before the label "Default folder:" (index 2), then 12 before the button (index
    // 1).
    row->insertSpacing(2, 24);
    row->insertSpacing(1, 12);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(4);
    layout->addLayout(row);
    layout->addWidget(list, 1);

    connect(AddButton, &QToolButton::clicked, list, [list] { list->BrowseForFiles(); });
    // textChanged also fires for text that code sets, which textEdited would not, so the list
    // follows more than typing.
    connect(Folder, &QLineEdit::textChanged, list, [list](const QString &text) { list->SetInputFolder(s(text)); });
    connect(browse, &QToolButton::clicked, this, [this, digit] {
        // Goes in as the folder to begin with and comes out as the chosen one. The field is
        // written only when the dialog succeeds, so a cancelled dialog leaves it alone.
        std::string folder = s(Folder->text());
        if (ShowSelectFolderDialog({.Title = "Select P1 Folder " + digit, .DefaultFolder = folder, .Filter = {}},
                                   folder)) {
            SetControlText(Folder, folder);
        }
    });
}

CompareOptionsPanel::CompareOptionsPanel(NodeConfigManagementFrameObserver *observer)
    : Configs(new TNodeConfigManagementFrame(Domain::QCType::Compare, observer)),
      FSP(MakeNumberEdit("FSP", 70, Blank::MeansDefault)), LSP(MakeNumberEdit("LSP", 70, Blank::MeansDefault)),
      RunAccTests(Named<QCheckBox>("RunAccTests", "Run acceptance tests")),
      AccTestsSetupButton(Named<QPushButton>("AccTestsSetupButton", "Setup ...")), CSVFile(Named<QLineEdit>("CSVFile")),
      CSVFileButton(MakeBrowseButton("CSVFileButton")), AutoCSVFile(Named<QCheckBox>("AutoCSVFile", "Auto-Name")),
      ParseLineName(Named<QCheckBox>("ParseLineName", "Parse line name")),
      ParseLineNameStartCol(MakeNumberEdit("ParseLineNameStartCol", 40)),
      ParseLineNameLen(MakeNumberEdit("ParseLineNameLen", 40)), lineNameColumns_(new QWidget) {
    // FSP and LSP are neither loaded nor stored here: the window reads them itself when a run
    // starts, and a blank becomes 0 there.
    for (QLineEdit *edit : {FSP, LSP}) {
        edit->setToolTip("Empty for the whole line. Counts only with a single file in the first list.");
    }
    MakeRow({new QLabel("Column 1:"), ParseLineNameStartCol, new QLabel("Length:"), ParseLineNameLen},
            lineNameColumns_);
    // Hidden columns keep their space, so the grid does not jump when "Parse line name" is
    // switched.
    QSizePolicy keepsItsRoom = lineNameColumns_->sizePolicy();
    keepsItsRoom.setRetainSizeWhenHidden(true);
    lineNameColumns_->setSizePolicy(keepsItsRoom);

    auto *grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setColumnStretch(1, 1);
    grid->setColumnMinimumWidth(2, 16);
    grid->addWidget(new QLabel("Config:"), 0, 0);
    grid->addWidget(Configs, 0, 1);
    QHBoxLayout *rangeAndTests =
        MakeRow({new QLabel("FSP:"), FSP, new QLabel("LSP:"), LSP, RunAccTests, AccTestsSetupButton});
    // Index 4 is RunAccTests, after two labels and two fields, so the gap parts the range from the
    // tests.
    rangeAndTests->insertSpacing(4, 16);
    grid->addLayout(rangeAndTests, 0, 3);
    grid->addWidget(new QLabel("CSV File:"), 1, 0);
    grid->addLayout(MakeRow({CSVFile, CSVFileButton, AutoCSVFile}), 1, 1);
    grid->addLayout(MakeRow({ParseLineName, lineNameColumns_}), 1, 3, Qt::AlignLeft);

    connect(CSVFileButton, &QToolButton::clicked, this, &CompareOptionsPanel::CSVFileClick);
    connect(AutoCSVFile, &QCheckBox::toggled, this, &CompareOptionsPanel::UpdateControls);
    connect(ParseLineName, &QCheckBox::toggled, this, &CompareOptionsPanel::UpdateControls);
}

void CompareOptionsPanel::Load(const Domain::QCCompareParms &parms) {
    // Takes 1 to 12 as it is and replaces the rest: a stored start of 0 becomes 1, a stored length
    // of 13 becomes 12, and 5 stays 5.
    const auto inRangeOr = [](int value, int other) { return value >= 1 && value <= LongestLineName ? value : other; };
    SetControlText(CSVFile, parms.csvFile);
    AutoCSVFile->setChecked(parms.autoCsvFile);
    RunAccTests->setChecked(parms.acceptanceTests);
    ParseLineName->setChecked(parms.parseLineName);
    SetControlTextInt(ParseLineNameStartCol, inRangeOr(parms.lineNameStart, 1));
    SetControlTextInt(ParseLineNameLen, inRangeOr(parms.lineNameLength, LongestLineName));
    // Needed although both check boxes are connected to it: toggled fires only on a change, so a
    // loaded value equal to the present state would leave the dependent controls as they were.
    UpdateControls();
}

// Overwrites only what has a control here, so the caller passes parameters that are already
// filled. The numbers in them also serve as the fallback for the two line name fields.
void CompareOptionsPanel::Store(Domain::QCCompareParms &parms) const {
    if (const std::string name = Configs->GetSelectedConfigName(); !name.empty()) { // else they could not be listed
        parms.configName = name;
    }
    parms.csvFile = s(CSVFile->text());
    parms.autoCsvFile = AutoCSVFile->isChecked();
    parms.acceptanceTests = RunAccTests->isChecked();
    parms.parseLineName = ParseLineName->isChecked();
    parms.lineNameStart = ControlTextToIntDef(ParseLineNameStartCol, parms.lineNameStart);
    parms.lineNameLength = ControlTextToIntDef(ParseLineNameLen, parms.lineNameLength);
}

// A file name can be typed or browsed for only while it is not made automatically.
void CompareOptionsPanel::UpdateControls() {
    SetControlsEnabled({CSVFile, CSVFileButton}, !AutoCSVFile->isChecked());
    lineNameColumns_->setVisible(ParseLineName->isChecked());
}

void CompareOptionsPanel::CSVFileClick() {
    std::string fileName = s(CSVFile->text());
    if (ShowSaveFileDialog({.Title = "CSV file",
                            .DefaultFolder = {},
                            .Filter = std::string(App::Filter::Csv) + App::Filter::All,
                            .ProposeFileName = true},
                           fileName)) {
        SetControlText(CSVFile, fileName);
    }
}

// The grid mediator is built from Results, so summary_ has to stay declared after it in the class.
CompareResultsPages::CompareResultsPages(QTabWidget *pages)
    : pages_(pages), ResultsHeading(Named<QLabel>("ResultsHeading")), Results(Named<QTableView>("Results")),
      StatTestsReport(Named<TLogViewFrame>("StatTestsReport")), summary_(Results) {
    ResultsHeading->setWordWrap(true);
    auto *page = new QWidget;
    auto *layout = new QVBoxLayout(page);
    layout->addWidget(ResultsHeading);
    layout->addWidget(Results, 1);
    layout->addStretch(); // for while the grid is hidden
    pages->addTab(page, "Results");

    PopupCommands(Results, "ResultsPopupMenu")
        .Add(
            "Copy", "Copy", [this] { CopySelection(); }, QKeySequence::Copy);
    // Keeps the selection to one rectangle, which is the shape that CopySelection writes out.
    Results->setSelectionMode(QAbstractItemView::ContiguousSelection);

    StatTestsReport->SetAutoScroll(false);
    StatTestsReport->SetFixedPitchFont();
    pages->addTab(StatTestsReport, "Acceptance Tests");
}

void CompareResultsPages::Clear(const std::string &heading) {
    SetControlText(ResultsHeading, heading);
    summary_.Clear();
    StatTestsReport->Clear();
}

// An error takes the heading before anything else, then the lack of a stored comparison, then the
// normal text. Clear has to come first, because the report may repeat the heading that it sets.
void CompareResultsPages::Show(const Domain::P1FileDetails &line, Domain::QCPageResults results) {
    const std::string name = line.lineName + " (" + line.GetFileDisplayName() + ")";
    Clear(!results.summary.error.empty() ? results.summary.error
          : results.summary.IsEmpty()    ? "No comparison of line " + name + " is stored."
                                         : "Line " + name + ": file 1 positions minus file 2 positions");
    // A report outlives the comparison that it judged.
    StatTestsReport->AddLines(results.summary.IsEmpty() ? std::vector{s(ResultsHeading->text())}
                                                        : results.acceptanceReport);
    // Moves the summary away, so the tests of it above have to stay before this line.
    summary_.Update(std::move(results.summary));
    StatTestsReport->ScrollToTop();
}

// Appends to the heading that Show has set, so it fits one call after each Show; a second would
// add a second line. With {true, false} the line begins "File 1 has", and with two false values
// the heading stays.
void CompareResultsPages::ShowChanges(const std::array<bool, 2> &haveChanged) {
    const auto &[first, second] = haveChanged;
    if (first || second) {
        const char *which = first && second ? "Both files have" : first ? "File 1 has" : "File 2 has";
        ResultsHeading->setText(ResultsHeading->text() + "\n" + which + " changed since the comparison.");
    }
}

void CompareResultsPages::SetReportVisible(bool visible) {
    pages_->setTabVisible(pages_->indexOf(StatTestsReport), visible);
}

// The layout made Results a child of its page, so the parent is the tab to show.
void CompareResultsPages::ShowSummaryPage() { pages_->setCurrentWidget(Results->parentWidget()); }

// Writes the selected cells as text, with tabs between columns and a line end after each row: two
// rows of two cells give "a", tab, "b", line end, "c", tab, "d", line end.
void CompareResultsPages::CopySelection() {
    // A default rectangle has its bottom at -1 and its top at 0, so with nothing selected the
    // loops do not run and the clipboard keeps its content.
    QRect cells;
    for (const QItemSelectionRange &range : Results->selectionModel()->selection()) {
        cells |= QRect(range.left(), range.top(), range.width(), range.height());
    }
    QString text;
    for (int row = cells.top(); row <= cells.bottom(); ++row) {
        for (int column = cells.left(); column <= cells.right(); ++column) {
            text += Results->model()->index(row, column).data().toString() + (column < cells.right() ? '\t' : '\n');
        }
    }
    if (!text.isEmpty()) {
        QApplication::clipboard()->setText(text);
    }
}

} // namespace Gui
