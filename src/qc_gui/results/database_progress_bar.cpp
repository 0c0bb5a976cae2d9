/*
 * Shows a progress bar once work on the QC databases has lasted longer than a delay. Workers write
 * to the atomics of a DatabaseProgress and a timer polls them, so no worker touches the widget.
 * The bar holds weak pointers, so dropping the last shared copy ends the watch.
 */
#include "qc_gui/results/database_progress_bar.h"

namespace Gui {

namespace {

constexpr int LookInterval = 50; // milliseconds

} // namespace

void DatabaseProgress::ProgressStarted() {
    // Set before busy_, so that a look that finds the work newly busy doesn't get an old
    // percentage.
    percent_ = 0;
    busy_ = true;
}

DatabaseProgressBar::DatabaseProgressBar(QWidget *parent) : QProgressBar(parent) {
    setObjectName("DBProgressBar");
    setToolTip("Working on the QC databases");
    timer_.setInterval(LookInterval);
    connect(&timer_, &QTimer::timeout, this, &DatabaseProgressBar::ShowProgress);
    hide();
}

std::shared_ptr<DatabaseProgress> DatabaseProgressBar::Watch() {
    auto progress = std::make_shared<DatabaseProgress>();
    watched_.push_back(progress);
    if (!timer_.isActive()) {
        timer_.start();
    }
    return progress;
}

void DatabaseProgressBar::ShowProgress() {
    std::erase_if(watched_, [](const auto &progress) { return progress.expired(); });
    for (const auto &watched : watched_) {
        if (const auto progress = watched.lock(); progress && progress->IsBusy()) {
            // Counts looks rather than clock time. With the default delay of 1000 the bar appears
            // at the 21st busy look, as 20 * 50 is not yet greater.
            busyFor_ += LookInterval;
            setValue(progress->Percent());
            setVisible(busyFor_ > delay_);
            return;
        }
    }
    busyFor_ = 0;
    hide();
    if (watched_.empty()) {
        timer_.stop();
    }
}

} // namespace Gui
