#pragma once

#include "qc/store/qc_results.h"

#include <atomic>
#include <memory>

#include <QProgressBar>
#include <QTimer>

namespace Gui {

/// Notes how far a worker is with the QC databases, for a `DatabaseProgressBar` to look at. Any thread.
class DatabaseProgress : public Domain::QCResultsObserver {
  public:
    void ProgressStarted() override;
    void ProgressChanged(int percent) override { percent_ = percent; }
    void ProgressFinished() override { busy_ = false; }
    bool StopRequested() override { return stopped_; }

    void Stop() { stopped_ = true; }
    bool IsBusy() const { return busy_; }
    int Percent() const { return percent_; }

  private:
    std::atomic<bool> busy_ = false;
    std::atomic<bool> stopped_ = false;
    std::atomic<int> percent_ = 0;
};

/// Hidden, but for work on the QC databases that takes more than a second:
///     queue.Add([progress = DBProgressBar->Watch()] { results.SetObserver(progress.get()); ... });
class DatabaseProgressBar : public QProgressBar {
  public:
    explicit DatabaseProgressBar(QWidget *parent = nullptr);

    /// For one piece of work, which is over when the last copy of this goes. It may outlive the bar.
    std::shared_ptr<DatabaseProgress> Watch();
    void SetDelay(int milliseconds) { delay_ = milliseconds; }

  private:
    void ShowProgress();

    std::vector<std::weak_ptr<DatabaseProgress>> watched_;
    QTimer timer_;
    int delay_ = 1000;
    int busyFor_ = 0; ///< milliseconds
};

} // namespace Gui
