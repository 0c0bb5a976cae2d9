/*
 * Finds where survey lines cross, with the files, the record type and the report options chosen in
 * this window. The constructor arranges the controls, connects them and fills them from the
 * project; GetOptions reads them back. StartProcessing needs input files and an output path, asks
 * through ConfirmRecord whether the chosen record suits the files, and starts the run once the
 * output is accepted. Progress goes to three status panels, and the finished report is loaded into
 * the tab beside the log.
 */
#include "tools/intersect/intersect_form.h"

#include "foundation/app_constants.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "gui/base/application_data.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/hint_label.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/tag_combo.h"
#include "gui/file_list/wait_for_outline.h"
#include "gui/log/log_view_frame.h"
#include "tools/intersect/intersect_process.h"

#include <algorithm>
#include <utility>

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>
#include <QSplitter>
#include <QTabWidget>
#include <QToolButton>

using Domain::NodeType;

namespace Gui {

namespace {

// Pairs a caption with the node type that serves as its tag in the combo box.
struct RecordItem {
    const char *text;
    NodeType type;
};

// The order here is the order in the combo box, and also that of the list in ConfirmRecord's
// question.
constexpr RecordItem RecordItems[] = {{"Vessel", NodeType::Vessel},   {"Firing Source", NodeType::FiringSource},
                                      {"Source", NodeType::Source},   {"CMP", NodeType::CMP},
                                      {"Antenna", NodeType::Antenna}, {"Echosounder", NodeType::Echo},
                                      {"Float", NodeType::Float}};

// The last value isn't a panel but their number, so a new panel goes before it.
enum StatusPanel { Status, Name1, Name2, StatusPanelCount };

std::string FileFilter(const char *kind) { return std::string(kind) + App::Filter::Zip + App::Filter::All; }

} // namespace

TIntersect::TIntersect(QWidget *owner, App::ApplicationData *appData)
    : ToolFrame(owner, appData,
                {.Caption = "Compute Line Intersections",
                 .LogTitle = "Tarvomi intersect utility",
                 .Files = P1ListFrameParms{.AcceptP111 = false, .AcceptSPS = true, .SameFormatOnly = true},
                 .InputFolder = appData->Project.GetProjectFolder(),
                 .Progress = {.showLine = false, .showShotPoint = false}}),
      BrowseSPSButton(AddToolButton("BrowseSPSButton", "&SPS Files", "folder")), P1Rec(Named<TagCombo>("P1Rec")),
      IncludeSPSType(Named<QCheckBox>("IncludeSPSType", "Include SPS Type in Line Name")),
      Reverse(Named<QCheckBox>("Reverse", "Include Reverse Intersections")),
      OutputFormatText(Named<QRadioButton>("OutputFormatText", "Text")),
      OutputFormatOmega(Named<QRadioButton>("OutputFormatOmega", "Omega")), OutputFile(Named<QLineEdit>("OutputFile")),
      OutputFileHint(Named<HintLabel>("OutputFileHint")), OutputFileBtn(Named<QToolButton>("OutputFileBtn")),
      OutputPageControl(Named<QTabWidget>("OutputPageControl")), ReportFrame(new TLogViewFrame) {
    setObjectName("Intersect");
    // Puts the controls into layouts before their signals are connected and the project's values
    // are set.
    Arrange();
    connect(BrowseSPSButton, &QToolButton::clicked, this,
            [this] { P1ListFrame->BrowseForFiles(FileFilter(App::Filter::SpsPoints)); });
    connect(OutputFile, &QLineEdit::textChanged, this, [this] { UpdateOutputFileHint(); });
    connect(OutputFileBtn, &QToolButton::clicked, this, [this] { OutputFileBtnClick(); });

    const Domain::IntersectParms &parms = appData->Project.intersect;
    // The items must be there before SelectByTag can find the saved one among them.
    for (const RecordItem &item : RecordItems) {
        P1Rec->AddItem(item.text, static_cast<int>(item.type));
    }
    P1Rec->SelectByTag(parms.intersect_rec_type, -1);
    (parms.intersect_output_format == 1 ? OutputFormatOmega : OutputFormatText)->setChecked(true);
    IncludeSPSType->setChecked(parms.intersect_include_sps_type);
    Reverse->setChecked(parms.intersect_include_reverse);
    OutputFile->setText(q(parms.intersect_output_file_path));
}

void TIntersect::Arrange() {
    // The panels have to exist before the loop below sets their widths.
    StatusBar->EnsurePanels(StatusPanelCount);
    for (int panel = Status; panel < StatusPanelCount; ++panel) {
        StatusBar->SetPanelWidth(panel, 150);
    }
    OutputFileBtn->setText("...");
    OutputFileBtn->setToolTip("Choose the output file");

    auto *recordLabel = Named<QLabel>("RecordLabel", "P1 Record:");
    recordLabel->setBuddy(P1Rec);
    recordLabel->setToolTip("The lines cross where this record's positions do");
    P1Rec->setToolTip(recordLabel->toolTip());
    auto *outputLabel = Named<QLabel>("OutputFileLabel", "Output File:");
    outputLabel->setBuddy(OutputFile);
    auto *format = new QHBoxLayout;
    format->addWidget(OutputFormatText);
    format->addWidget(OutputFormatOmega);
    auto *outputFile = new QHBoxLayout;
    outputFile->addWidget(OutputFile);
    outputFile->addWidget(OutputFileBtn);

    auto *options = new QWidget;
    auto *grid = new QGridLayout(options);
    grid->setContentsMargins(0, 4, 0, 4);
    grid->addWidget(recordLabel, 0, 0);
    grid->addWidget(P1Rec, 0, 1);
    grid->addWidget(Named<QLabel>("OutputFormatSelection", "Output Format:"), 1, 0);
    grid->addLayout(format, 1, 1);
    // An empty column that keeps the check boxes apart from the choices on the left.
    grid->setColumnMinimumWidth(2, 16);
    grid->addWidget(IncludeSPSType, 0, 3);
    grid->addWidget(Reverse, 1, 3);
    grid->setColumnStretch(3, 1);
    grid->addWidget(outputLabel, 2, 0);
    grid->addLayout(outputFile, 2, 1, 1, 3);
    grid->addWidget(OutputFileHint, 3, 1, 1, 3);

    auto *top = new QWidget;
    auto *topColumn = new QVBoxLayout(top);
    topColumn->setContentsMargins(0, 0, 0, 0);
    topColumn->addWidget(P1ListFrame, 1);
    topColumn->addWidget(options);
    // A fixed pitch keeps the columns of a text report aligned.
    ReportFrame->SetFixedPitchFont();
    OutputPageControl->setDocumentMode(true);
    OutputPageControl->addTab(LogFrame, "Log");
    OutputPageControl->addTab(ReportFrame, "Report");
    auto *splitter = new QSplitter(Qt::Vertical);
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(top);
    splitter->addWidget(OutputPageControl);
    // When the window grows, the files and options get about three parts of the added height and
    // the tabs two, so 100 more pixels are split into some 60 and 40.
    splitter->setStretchFactor(0, 3);
    splitter->setStretchFactor(1, 2);
    Content->addWidget(splitter);
    resize(860, 640);
}

// The button for SPS files works the same way with its own filter.
void TIntersect::BrowseP1ButtonClick() { P1ListFrame->BrowseForFiles(FileFilter(App::Filter::P1)); }

// Suggests a report beside the first file, but only while the field is empty, so a path from the
// project or the user is never replaced.
void TIntersect::OnFileListChanged() {
    if (OutputFile->text().isEmpty() && P1ListFrame->HasFiles()) {
        OutputFile->setText(q(Utils::CombinePath(Utils::ExtractFileDir(P1ListFrame->GetFileDetails(0).GetFilePath()),
                                                 "intersect_report.txt")));
    }
    // Needed even when the text stays the same, because the path is resolved against the first
    // file, which may have changed.
    UpdateOutputFileHint();
}

void TIntersect::UpdateOutputFileHint() {
    const std::string name = s(OutputFile->text());
    const std::string path = App::ResolveOutputPath(name, P1ListFrame->GetFileDetails(0).GetFilePath());
    // The hint is cleared when the resolved path equals what was typed, as it would tell the user
    // nothing new.
    OutputFileHint->SetHint(path == name ? "" : "Written to " + path);
}

void TIntersect::OutputFileBtnClick() {
    std::string fileName = s(OutputFile->text());
    if (ShowSaveFileDialog(
            {.Title = "Output file", .DefaultFolder = Project->GetProjectFolder(), .Filter = App::Filter::All},
            fileName)) {
        // A name without an extension gets one: "report" becomes "report.txt", while "report.csv"
        // stays as it is.
        OutputFile->setText(q(Utils::ExtractFileExtNoDot(fileName).empty() ? fileName + ".txt" : fileName));
    }
}

Domain::IntersectParms TIntersect::GetOptions() const {
    // A negative tag, as used for no selection, is stored as 0.
    return {.intersect_rec_type = std::max(P1Rec->GetSelectedTag(), 0),
            .intersect_output_format = OutputFormatOmega->isChecked() ? 1 : 0,
            .intersect_include_sps_type = IncludeSPSType->isChecked(),
            .intersect_include_reverse = Reverse->isChecked(),
            .intersect_output_file_path = s(OutputFile->text())};
}

// Returns whether the run may go on. It looks only at the first file, and asks the user only when
// that file was read, lacks the chosen record and has others from the list. In the remaining cases
// it answers by itself, leaving it to the run to report problems.
bool TIntersect::ConfirmRecord() {
    const Domain::P1FileDetails file = P1ListFrame->GetFileDetails(0);
    // An SPS file passes at once, without the wait for an outline.
    if (Domain::IsSPSFormat(file.dataFormat)) {
        return true;
    }
    const auto outline = WaitForOutline(this, Project.GetP1ReaderParms(), file.GetFullPathName());
    // Without an outline there is no answer to go by, so the run isn't started. This differs from
    // an outline that came back but couldn't be read, which lets the run go on.
    if (!outline) {
        return false;
    }
    if (!outline->isRead) {
        return true; // the run says why
    }
    const std::vector<Domain::P1Node> &nodes = outline->nodes;
    std::vector<std::string> present;
    // Collects the records that the file has, and leaves as soon as the chosen one is among them.
    // With Source chosen and a file that has Vessel and CMP nodes, the loop ends with these two in
    // the list and the question follows. The list is complete only when the loop runs to its end,
    // which is the one case that uses it.
    for (const RecordItem &item : RecordItems) {
        if (std::ranges::find(nodes, item.type, &Domain::P1Node::type) == nodes.end()) {
            continue;
        }
        if (static_cast<int>(item.type) == P1Rec->GetSelectedTag()) {
            return true;
        }
        present.emplace_back(item.text);
    }
    if (present.empty()) {
        return true; // no other record would do, and the run says so
    }
    const std::string question = "The P1 record \"" + P1Rec->GetSelectedText() + "\" isn't in " +
                                 file.GetFileDisplayName() + ", which has these:\n\n" +
                                 Utils::JoinStrings(present, "\n") + "\n\nRun all the same?";
    return ShowWarningBox(question, App::MessageButtons::YesNo) == App::MessageResult::Yes;
}

void TIntersect::StartProcessing() {
    if (!P1ListFrame->HasFiles()) {
        ShowInformationBox("Please choose some files to process");
        return;
    }
    if (OutputFile->text().isEmpty()) {
        ShowInformationBox("Please specify an output file");
        return;
    }
    // Takes the options, reader settings and files together, so that the check and the run work
    // from the same values.
    Domain::IntersectProcessParms parms = {GetOptions(), Project.GetP1ReaderParms(), P1ListFrame->GetFiles()};
    // The record is confirmed first, so a user who answers no isn't asked about the output as
    // well. The check captures a copy, which leaves the original free to be moved into the
    // process.
    if (ConfirmRecord() && CheckOutputs([parms](auto &) { return CheckIntersect(parms); })) {
        StartRun(std::make_unique<Domain::IntersectProcess>(std::move(parms)));
    }
}

void TIntersect::ShowProgress(const App::ProcessProgress &progress) {
    // An input file name marks the reading stage. The first name panel then shows that file and
    // the second is blank; otherwise the two show the detail and the extra text.
    const bool isReading = !progress.inputFile.empty();
    Progress.SetProgress(static_cast<int>(progress.percent), {});
    StatusBar->SetPanelText(Status, progress.status);
    StatusBar->SetPanelText(Name1, isReading ? progress.inputFile : progress.detail);
    StatusBar->SetPanelText(Name2, isReading ? std::string() : progress.extra);
}

// Empties the status panels and replaces the report of the previous run, so that an old report
// can't be taken for the result of a run that wrote none.
void TIntersect::OnProcessFinished(App::ThreadableProcess &process) {
    for (int panel = 0; panel < StatusPanelCount; ++panel) {
        StatusBar->SetPanelText(panel, {});
    }
    ReportFrame->Clear();
    // A cast to a reference throws if the type is wrong. It holds because StartProcessing starts
    // no other kind of process.
    const std::string &report = dynamic_cast<Domain::IntersectProcess &>(process).GetReportFile();
    if (report.empty()) {
        ReportFrame->AddLine("No report was written. The log tells why.");
    } else {
        ReportFrame->LoadFile(report);
    }
}

} // namespace Gui
