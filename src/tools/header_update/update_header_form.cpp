/*
 * Collects a header file, a list of P1 files and a word for the output names, and starts the run
 * that gives those files the new header. StartProcessing gathers the input, stops at the first
 * thing that is missing, has the output paths checked and then hands its options to the process.
 * While that runs, ShowProgress shows the current file and the percentage. As the log is hidden,
 * OnProcessFinished puts the messages of the run into a message box.
 */
#include "tools/header_update/update_header_form.h"

#include "foundation/app_constants.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "gui/base/application_data.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/virtual_list.h"
#include "gui/log/log_view_frame.h"
#include "tools/header_update/update_header_process.h"

#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QToolButton>

namespace Gui {

TUpdateHeaderForm::TUpdateHeaderForm(QWidget *owner, App::ApplicationData *appData)
    : ToolFrame(owner, appData,
                {.Caption = "Update Headers",
                 .Files = P1ListFrameParms(),
                 .InputFolder = appData->Project.GetProjectFolder(),
                 .Progress = {.showLine = false, .showShotPoint = false},
                 .StopQuestion = ""}),
      HeaderFile(Named<QLineEdit>("HeaderFile")), HeaderFileBtn(Named<QToolButton>("HeaderFileBtn")),
      OutputFileNameModifier(Named<QLineEdit>("OutputFileNameModifier", "updated")),
      ProcessingFile(Named<QLabel>("ProcessingFile")) {
    setObjectName("UpdateHeaderForm");
    LogFrame->hide();
    StatusBar->hide();
    HeaderFileBtn->setText("...");
    HeaderFileBtn->setToolTip("Choose a header, or a P1 file that has the right one");
    connect(HeaderFileBtn, &QToolButton::clicked, this, [this] { HeaderFileBtnClick(); });
    OutputFileNameModifier->setMaximumWidth(200);
    OutputFileNameModifier->setToolTip("\"updated\" turns L1001.p190 into L1001.updated.p190, in the same folder");
    // With its width ignored by the layout, a long path can't force the window to grow wider.
    ProcessingFile->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    // The list's type is spelled out because the three pointers have different types, from which
    // none could be deduced.
    for (QWidget *control : std::initializer_list<QWidget *>{HeaderFile, HeaderFileBtn, OutputFileNameModifier}) {
        DisableWhileRunning(control);
    }

    auto *header = new QHBoxLayout;
    header->addWidget(HeaderFile);
    header->addWidget(HeaderFileBtn);
    auto *options = new QFormLayout;
    options->addRow("Header File:", header);
    options->addRow("Output Filename Modifier:", OutputFileNameModifier);
    auto *status = new QHBoxLayout;
    status->addWidget(Named<QLabel>("ProcessingFileLabel", "Processing File:"));
    status->addWidget(ProcessingFile, 1);
    Content->setSpacing(6);
    Content->addLayout(options);
    Content->addWidget(P1ListFrame, 1);
    Content->addLayout(status);
    setTabOrder(OutputFileNameModifier, P1ListFrame->P1List);
    resize(984, 411);
}

void TUpdateHeaderForm::HeaderFileBtnClick() {
    using namespace App::Filter;
    // Goes to the dialog with the current text and comes back with the choice. The field changes
    // only when the dialog reports success.
    std::string fileName = s(HeaderFile->text());
    if (ShowOpenFileDialog({"Output file", Project->GetProjectFolder(), std::string(P1) + Text + Zip + All},
                           fileName)) {
        HeaderFile->setText(q(fileName));
    }
}

void TUpdateHeaderForm::StartProcessing() {
    Domain::UpdateHeaderOptions options{.HeaderFile = s(HeaderFile->text()),
                                        .OutputFileNameModifier = s(OutputFileNameModifier->text())};
    // The two lists are filled in step, so that the line name at an index belongs to the input
    // file at the same index.
    for (const Domain::P1FileDetails &file : P1ListFrame->GetFiles()) {
        options.InputFiles.push_back(file.GetFullPathName());
        options.LineNames.push_back(file.lineName);
    }
    // The order decides which message appears: with neither a header nor P1 files chosen, the user
    // is asked for the header first. Only one box is shown for each attempt.
    if (options.HeaderFile.empty()) {
        ShowWarningBox("Please select the header file.");
    } else if (!Utils::FileExists(options.HeaderFile)) {
        ShowErrorBox("Cannot find file:\n\n" + options.HeaderFile);
    } else if (options.InputFiles.empty()) {
        ShowWarningBox("Please select one or more P1 files to process.");
    } else if (CheckOutputs([options](auto &folder) { return CheckUpdatedFiles(options, folder); })) {
        // The check above captured its own copy of the options, so they can be moved into the
        // process here.
        StartRun(std::make_unique<Domain::UpdateHeaderProcess>(std::move(options)));
    }
}

void TUpdateHeaderForm::ShowProgress(const App::ProcessProgress &progress) {
    ProcessingFile->setText(q(progress.detail));
    Progress.SetProgress(static_cast<int>(progress.percent), {});
}

// One box holds the messages, joined by blank lines. Errors outrank warnings, so a run with one of
// each shows both texts in an error box. A run with neither ends without a box.
void TUpdateHeaderForm::OnProcessFinished(App::ThreadableProcess &process) {
    ProcessingFile->clear();
    const std::string messages = Utils::JoinStrings(process.GetAllMessages(), "\n\n");
    if (process.HasErrors()) {
        ShowErrorBox(messages);
    } else if (process.HasWarnings()) {
        ShowWarningBox(messages);
    }
}

} // namespace Gui
