#pragma once

#include "foundation/process/threaded_process_thread.h"

#include <memory>
#include <string>

#include <QDialog>

class QLabel;
class QProgressBar;

namespace Gui {

/// Runs a process that the user has to wait for, with its progress and a Cancel button:
///     ProcessDialog dialog(this, "Title", std::make_unique<Process>());
///     if (!dialog.Run()) Show(dialog.GetErrorText());
class ProcessDialog : public QDialog, App::ThreadedProcessClient {
  public:
    ProcessDialog(QWidget *owner, const std::string &caption, std::unique_ptr<App::ThreadableProcess> process);

    /// For a process that can't tell how far it is.
    void HidePercentage();
    /// Returns when the process has ended; false when it has reported errors.
    bool Run();
    std::string GetErrorText() const { return thread_.GetErrorText(); }
    /// Cancels the process; the dialog closes once that has ended.
    void reject() override { thread_.Cancel(); }

  private:
    void OnThreadStateChanged(App::ThreadState state) override;
    void OnThreadProgress(const App::ProcessProgress &progress) override;

    QLabel *status_;
    QProgressBar *progressBar_;
    App::ThreadedProcessThread thread_;
};

} // namespace Gui
