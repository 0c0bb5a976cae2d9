/*
 * Builds the window of the extract tool, moves the options between the project and the widgets,
 * and starts the run. LoadOptions fills the widgets once at the end of construction; GetOptions
 * reads them back for saving, for the hint below the output file and for the run. StartProcessing
 * adds the reader settings, files, shot range and nodes to these options, checks them, and hands
 * them to an ExtractProcess.
 */
#include "tools/extract/extract_form.h"

#include "foundation/app_constants.h"
#include "foundation/files/paths.h"
#include "gui/base/application_data.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/hint_label.h"
#include "gui/file_list/wait_for_outline.h"
#include "gui/log/log_view_frame.h"
#include "qc/config/missing_nodes.h"
#include "qc_gui/nodes/missing_nodes_report.h"
#include "tools/extract/extract_process.h"
#include "tools/extract/output_records_frame.h"
#include "tools/extract/receiver_options_frame.h"
#include "tools/extract/shot_range_frame.h"

#include <utility>

#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>
#include <QSplitter>
#include <QStackedWidget>
#include <QToolButton>

using Domain::QCType;

namespace Gui {

namespace {

std::string InputFolder(const App::TarvomiProject &project) {
    const std::string &last = project.extract.default_dir;
    return Utils::FolderExists(last) ? last : project.GetProjectFolder();
}

} // namespace

// The order in the body matters: NodeConfigs must be set before Arrange places it, and LoadOptions
// needs all widgets and connections in place.
TExtractForm::TExtractForm(QWidget *owner, App::ApplicationData *appData)
    : ToolFrame(owner, appData,
                {.Caption = "Extract",
                 .LogTitle = "Tarvomi extract utility",
                 .Files = P1ListFrameParms(),
                 .InputFolder = InputFolder(appData->Project)}),
      OutputFile(Named<QLineEdit>("OutputFile")), OutputFileHint(Named<HintLabel>("OutputFileHint")),
      OutputFileBtn(Named<QToolButton>("OutputFileBtn")),
      OutputFormatDelimited(Named<QRadioButton>("OutputFormatDelimited", "Delimited")),
      OutputFormatP1(Named<QRadioButton>("OutputFormatP1", "P1/xx")), DelimitedOutputOptions(new OutputRecordsFrame),
      P1OutputOptions(new ReceiverOptionsFrame), ShotRangeOptions(new ShotRangeFrame),
      nodeConfigs_(this, Project,
                   {.type = QCType::Extract, .editorCaption = "P1 Extract Configuration", .firstFile = [this] {
                        return FirstFile();
                    }}) {
    NodeConfigs = nodeConfigs_.Frame;
    setObjectName("TExtractForm");
    Arrange();
    connect(OutputFile, &QLineEdit::textChanged, this, [this] { UpdateOutputFileHint(); });
    connect(OutputFileBtn, &QToolButton::clicked, this, [this] { OutputFileBtnClick(); });
    LoadOptions(appData->Project.extract);
}

void TExtractForm::Arrange() {
    // The button names one file for all inputs; a rule that gives a file for each input has to be
    // typed into the edit.
    OutputFileBtn->setText("...");
    OutputFileBtn->setToolTip("Choose one output file for all input files");
    auto *configLabel = Named<QLabel>("ConfigNameLabel", "Config:");
    configLabel->setBuddy(NodeConfigs);
    auto *outputLabel = Named<QLabel>("OutputFileLabel", "Output File:");
    outputLabel->setBuddy(OutputFile);
    auto *top = new QGridLayout;
    top->addWidget(configLabel, 0, 0);
    top->addWidget(NodeConfigs, 0, 1, 1, 2);
    top->addWidget(outputLabel, 1, 0);
    top->addWidget(OutputFile, 1, 1);
    top->addWidget(OutputFileBtn, 1, 2);
    top->addWidget(OutputFileHint, 2, 1, 1, 2);

    auto *format = Named<QGroupBox>("OutputFormat", "Output Format");
    auto *formatRow = new QHBoxLayout(format);
    formatRow->addWidget(OutputFormatDelimited);
    formatRow->addWidget(OutputFormatP1);
    auto *formatOptions = new QStackedWidget;
    formatOptions->addWidget(DelimitedOutputOptions);
    formatOptions->addWidget(P1OutputOptions);
    // The signal's bool serves as the page index: false shows page 0, the delimited options, and
    // true page 1, the P1 options. The pages must therefore be added in this order. Listening to
    // one button is enough, since the two exclude each other and page 0 is shown at the start.
    connect(OutputFormatP1, &QRadioButton::toggled, formatOptions, &QStackedWidget::setCurrentIndex);

    LogFrame->SetWordWrap(true);
    // Leaves room for a time stamp and the start of a message, so that word wrap doesn't break
    // lines within them.
    LogFrame->setMinimumWidth(fontMetrics().horizontalAdvance("2026-12-31 23:59:59 : Output file:") + 20);
    auto *options = new QWidget;
    auto *grid = new QGridLayout(options);
    grid->setContentsMargins(0, 4, 0, 0);
    grid->addLayout(top, 0, 0, 1, 3);
    grid->addWidget(format, 1, 0);
    grid->addWidget(ShotRangeOptions, 2, 0);
    // Spans two rows, beside both the format box and the shot range.
    grid->addWidget(formatOptions, 1, 1, 2, 1);
    grid->addWidget(LogFrame, 1, 2, 2, 1);
    // Extra width goes to the log and extra height to the lower row, so the option boxes stay
    // compact.
    grid->setColumnStretch(2, 1);
    grid->setRowStretch(2, 1);

    auto *splitter = new QSplitter(Qt::Vertical);
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(P1ListFrame);
    splitter->addWidget(options);
    // When the window grows, the file list takes the added height.
    splitter->setStretchFactor(0, 1);
    Content->addWidget(splitter);
    resize(1080, 700);
}

// Counterpart of GetOptions: an option added to one must be added to the other, or it gets lost
// between sessions. The input folder isn't set here, since the constructor has already passed it
// to the base class.
void TExtractForm::LoadOptions(const Domain::ExtractParms &parms) {
    OutputFile->setText(q(parms.output_file));
    (parms.output_p1 ? OutputFormatP1 : OutputFormatDelimited)->setChecked(true);
    DelimitedOutputOptions->Load(parms);
    P1OutputOptions->Load(parms.RxModify);
    ShotRangeOptions->Load(parms);
    nodeConfigs_.Show(parms.config_name);
    // Needed although setText is connected to the hint: textChanged isn't emitted when the text
    // stays the same, as with an empty name, and when it is, the later options aren't loaded yet.
    UpdateOutputFileHint();
}

Domain::ExtractParms TExtractForm::GetOptions() const {
    Domain::ExtractParms parms;
    // The folder of the first file is where the next window starts; with an empty list default_dir
    // keeps its default.
    if (P1ListFrame->HasFiles()) {
        parms.default_dir = Utils::ExtractFileDir(P1ListFrame->GetFileDetails(0).GetFilePath());
    }
    parms.output_file = s(OutputFile->text());
    parms.config_name = NodeConfigs->GetSelectedConfigName();
    parms.output_p1 = OutputFormatP1->isChecked();
    DelimitedOutputOptions->Save(parms);
    P1OutputOptions->Save(parms.RxModify);
    ShotRangeOptions->Save(parms);
    return parms;
}

// Leaves the nodes unset; StartProcessing passes them to DemandNodes.
Domain::ExtractProcessParms TExtractForm::GetProcessParms() const {
    Domain::ExtractProcessParms parms;
    parms.extract = GetOptions();
    parms.reader = Project.GetP1ReaderParms();
    parms.files = P1ListFrame->GetFiles();
    ShotRangeOptions->SaveRange(parms);
    return parms;
}

// Runs the output file rule on the first input file, or on a sample name while the list is empty,
// so that the user sees the result before a run. It must be called whenever the text or the file
// list changes.
void TExtractForm::UpdateOutputFileHint() {
    const Domain::ExtractParms parms = GetOptions();
    const Domain::P1FileDetails file = P1ListFrame->GetFileDetails(0);
    const std::string example = P1ListFrame->HasFiles() ? file.GetFilePath() : "L1001.p190";
    const std::string output = parms.GetOutputFilePath(example, file.GetFileInZipFileName());
    // An empty result means that the rule names no file yet. A single output is shown with its
    // resolved path, while outputs beside the inputs show just the file name, since their folders
    // vary with the input.
    OutputFileHint->SetHint(output.empty() ? "Name one file, or write $ and an ending for the names"
                            : parms.IsSingleOutputFile()
                                ? "One file for all input files: " + App::ResolveOutputPath(output, file.GetFilePath())
                                : "One file beside each input file: " + Utils::ExtractFileName(output));
}

void TExtractForm::OutputFileBtnClick() {
    // The present text goes in as the suggestion and stays in the edit if the dialog is cancelled.
    std::string fileName = s(OutputFile->text());
    if (ShowSaveFileDialog({.Title = "Output file",
                            .DefaultFolder = Project->GetProjectFolder(),
                            .Filter = std::string(App::Filter::P1) + App::Filter::Text + App::Filter::All},
                           fileName)) {
        OutputFile->setText(q(fileName));
    }
}

// Each step can end the start: no files, no nodes, a failed output check, or no outline of the
// first file. The quick checks come before the outline, which has to be waited for.
void TExtractForm::StartProcessing() {
    if (!P1ListFrame->HasFiles()) {
        ShowWarningBox("Please select one or more P1 files to process.");
        return;
    }
    Domain::ExtractProcessParms parms = GetProcessParms();
    // The order counts: the lambda copies parms only after DemandNodes has succeeded, so
    // CheckExtract sees the nodes too.
    if (!nodeConfigs_.DemandNodes(parms.nodes) ||
        !CheckOutputs([parms](auto &folder) { return Domain::CheckExtract(parms, folder); })) {
        return;
    }
    // Saved once the checks have passed, so the options are kept even if the wait for the outline
    // ends without one.
    SaveOptions();
    const std::string firstFile = parms.files.front().GetFullPathName();
    const auto outline = WaitForOutline(this, parms.reader, firstFile);
    if (!outline) {
        return;
    }
    // Configured nodes that the first file lacks are reported and logged, but this call doesn't
    // stop the run.
    ReportMissingConfigNodes(this, firstFile, Domain::FindMissingConfigNodes(outline->nodes, parms.nodes), &Log());
    // Gives parms away, so whatever needs the files or nodes must come before it.
    StartRun(std::make_unique<Domain::ExtractProcess>(std::move(parms)));
}

} // namespace Gui
