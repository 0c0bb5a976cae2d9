/*
 * Shows a modal dialog while a process runs in a thread that reports back through the client
 * callbacks. Run starts the thread and then stays in exec until the Finished state calls accept.
 * Progress reports fill the label and the bar on the way.
 */
#include "gui/frames/process_dialog.h"

#include "gui/base/text.h"

#include <utility>

#include <QDialogButtonBox>
#include <QLabel>
#include <QProgressBar>
#include <QVBoxLayout>

namespace Gui {

ProcessDialog::ProcessDialog(QWidget *owner, const std::string &caption,
                             std::unique_ptr<App::ThreadableProcess> process)
    : QDialog(owner), status_(new QLabel), progressBar_(new QProgressBar), thread_(std::move(process)) {
    setWindowTitle(q(caption));
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    auto *column = new QVBoxLayout(this);
    column->addWidget(status_);
    column->addWidget(progressBar_);
    column->addWidget(buttons);
    resize(420, sizeHint().height());
    thread_.SetClient(this);
}

// A range from 0 to 0 makes Qt show a busy bar without a percentage.
void ProcessDialog::HidePercentage() { progressBar_->setRange(0, 0); }

bool ProcessDialog::Run() {
    thread_.Start();
    exec();
    // The result of exec can't tell success, since Finished leads to accept whatever the outcome
    // was.
    return !thread_.HasErrors();
}

void ProcessDialog::OnThreadStateChanged(App::ThreadState state) {
    if (state == App::ThreadState::Finished) {
        accept();
    }
}

void ProcessDialog::OnThreadProgress(const App::ProcessProgress &progress) {
    status_->setText(q(progress.status));
    progressBar_->setValue(static_cast<int>(progress.percent));
}

} // namespace Gui
