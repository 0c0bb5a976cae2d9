/*
 * Gathers a list of P1 files and an output name, then starts the run that joins them. A change of
 * the list may suggest a name, the button or the box may replace it, and StartProcessing passes
 * both on to a ConcatProcess once they are checked. The run reports back through ShowProgress, and
 * its status text is cleared when it has finished.
 */
#include "tools/concat/concat_form.h"

#include "foundation/app_constants.h"
#include "foundation/files/paths.h"
#include "gui/base/application_data.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/status_panels.h"
#include "gui/log/log_view_frame.h"
#include "tools/concat/concat_process.h"

#include <QLabel>
#include <QLineEdit>
#include <QSplitter>
#include <QToolButton>

namespace Gui {

TConcatForm::TConcatForm(QWidget *owner, App::ApplicationData *appData)
    : ToolFrame(owner, appData,
                {.Caption = "Concatenate P1 Files",
                 .LogTitle = "Tarvomi Concatenate utility",
                 .Files = P1ListFrameParms{.ShowTimes = true, .AllowSPRange = true, .SeqParms = {}},
                 .InputFolder = appData->Project.GetProjectFolder(),
                 .Progress = {.firstPanel = 1, .showLine = false}}),
      OutputFile(Named<QLineEdit>("OutputFile")), OutputFileBtn(Named<QToolButton>("OutputFileBtn")) {
    setObjectName("ConcatForm");
    // Panel 0 takes the status text and the progress begins at panel 1, so neither overwrites the
    // other.
    StatusBar->SetPanelWidth(0, 100);
    OutputFileBtn->setText("...");
    OutputFileBtn->setToolTip("Choose the output file");
    connect(OutputFileBtn, &QToolButton::clicked, this, [this] { OutputFileBtnClick(); });

    auto *splitter = Named<QSplitter>("Splitter", Qt::Vertical);
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(P1ListFrame);
    splitter->addWidget(LogFrame);
    auto *label = Named<QLabel>("OutputFileLabel", "Output File:");
    label->setBuddy(OutputFile);
    auto *output = new QHBoxLayout;
    output->addWidget(label);
    output->addWidget(OutputFile);
    output->addWidget(OutputFileBtn);
    Content->addWidget(splitter, 1);
    Content->addLayout(output);
    resize(1120, 560);
}

// Fills the box only while it is empty, so a name that was typed, chosen or suggested before
// stays, even when another file has become the first by then.
void TConcatForm::OnFileListChanged() {
    if (OutputFile->text().isEmpty() && P1ListFrame->HasFiles()) {
        OutputFile->setText(
            q(Utils::InsertFileNameSuffix(P1ListFrame->GetFileDetails(0).GetFlatFilePath(), "_concat")));
    }
}

void TConcatForm::OutputFileBtnClick() {
    using namespace App::Filter;
    std::string fileName = s(OutputFile->text());
    if (ShowSaveFileDialog({"Output file", {}, std::string(P1) + Text + Zip + All}, fileName)) {
        OutputFile->setText(q(fileName));
    }
}

void TConcatForm::StartProcessing() {
    // Name and list are read once, so the check and the run work on the same values.
    const std::string output = s(OutputFile->text());
    const std::vector<Domain::P1FileDetails> files = P1ListFrame->GetFiles();
    if (files.empty()) {
        ShowWarningBox("Please select one or more P1 files to process.");
    } else if (output.empty()) {
        ShowInformationBox("Please enter an output file name");
    } else if (CheckOutputs([=](auto &folder) { return Domain::CheckConcat(files, output, folder); })) {
        // Reached only when CheckOutputs agrees. The process repeats the check in Begin, with the
        // folder that its output choice holds by then.
        StartRun(std::make_unique<Domain::ConcatProcess>(files, Project.GetP1ReaderParms(), output));
    }
}

void TConcatForm::ShowProgress(const App::ProcessProgress &progress) {
    StatusBar->SetPanelText(0, progress.status);
    Progress.SetProgress(static_cast<int>(progress.percent), progress.detail);
}

void TConcatForm::OnProcessFinished(App::ThreadableProcess &) { StatusBar->ClearFirstPanel(); }

} // namespace Gui
