/*
 * Measures the disk of a folder on a background queue and shows a red and yellow bar once its use
 * reaches the threshold. The timer and the setters all lead to CheckDiskSpace, which hides the bar
 * when inactive and otherwise queues a measurement. Its result comes back on the UI thread, where
 * Show decides from the last values.
 */
#include "gui/frames/disk_warning_mediator.h"

#include "foundation/files/real_path.h"
#include "gui/base/text.h"

#include <filesystem>
#include <utility>

#include <QProgressBar>
#include <sys/stat.h>

namespace Gui {

namespace {

/// The topmost folder on the same device.
std::filesystem::path MountPointOf(std::filesystem::path folder) {
    struct stat here {};
    struct stat above {};
    if (stat(folder.c_str(), &here) != 0) {
        return {};
    }
    // Climbs while the parent is on the same device; the root has no relative path and ends the
    // loop. With a disk mounted at /data, /data/a/b goes up to /data and stops, as / is on another
    // device.
    while (folder.has_relative_path() && stat(folder.parent_path().c_str(), &above) == 0 &&
           above.st_dev == here.st_dev) {
        folder = folder.parent_path();
    }
    return folder;
}

} // namespace

DiskSpace MeasureDiskSpace(const std::string &folder) {
    std::error_code error;
    const std::filesystem::path path = Utils::RealPath(folder);
    const std::filesystem::space_info space = std::filesystem::space(path, error);
    if (error) {
        // The default sizes of -1 make Show hide the bar.
        return {};
    }
    return {static_cast<std::int64_t>(space.available), static_cast<std::int64_t>(space.capacity),
            MountPointOf(path).string()};
}

// The first function runs on the queue's thread and touches just its own copy of the measure; the
// second runs on the UI thread and may use the members.
DiskWarningMediator::DiskWarningMediator(QProgressBar *bar, Measure measure)
    : bar_(bar), measurements_([measure = std::move(measure)](const std::string &folder,
                                                              auto &worker) { worker.Send(measure(folder)); },
                               [this](const std::vector<DiskSpace> &spaces) {
                                   // A batch may be empty, and then the last values stay.
                                   space_ = spaces.empty() ? space_ : spaces.back();
                                   // The queue stops being busy just before its final delivery, so
                                   // the bar is updated once, when the measurement is through.
                                   if (!measurements_.IsBusy()) {
                                       Show();
                                   }
                               }) {
    bar_->setRange(0, 100);
    QPalette palette = bar_->palette();
    palette.setColor(QPalette::Highlight, Qt::red);
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::Base, Qt::yellow);
    palette.setColor(QPalette::Text, Qt::black);
    bar_->setPalette(palette);
    QFont font = bar_->font();
    font.setBold(true);
    bar_->setFont(font);
    bar_->hide();
    connect(&checkTimer_, &QTimer::timeout, this, &DiskWarningMediator::CheckDiskSpace);
    SetCheckInterval(60);
}

void DiskWarningMediator::SetCheckInterval(int seconds) {
    checkTimer_.setInterval(seconds * 1000);
    // Applies the new interval by way of the current state; during construction that is inactive,
    // so nothing is measured yet.
    SetActive(active_);
}

void DiskWarningMediator::SetFolder(const std::string &folder) {
    folder_ = folder;
    measurements_.Clear(); // those of another disk
    CheckDiskSpace();
}

void DiskWarningMediator::SetThreshold(int percent) {
    threshold_ = percent;
    CheckDiskSpace();
}

void DiskWarningMediator::SetActive(bool active) {
    active_ = active;
    if (active) {
        checkTimer_.start();
    } else {
        checkTimer_.stop();
    }
    CheckDiskSpace();
}

void DiskWarningMediator::CheckDiskSpace() {
    if (!active_) {
        return bar_->hide();
    }
    if (!measurements_.IsBusy()) { // a disk that doesn't answer gets no second question
        measurements_.Add({folder_.empty() ? "/" : folder_});
    }
}

void DiskWarningMediator::Show() {
    // The division rounds down, so the use is rounded up: 45 free of 1000 gives 100 - 4 = 96. A
    // size of 0 or -1 is kept out of the division.
    const int used = space_.size > 0 ? static_cast<int>(100 - space_.free * 100 / space_.size) : 0;
    const bool nearlyFull = active_ && space_.size > 0 && used >= threshold_;
    if (nearlyFull) {
        const QString place = folder_.empty() ? QString(":") : " \"" + q(space_.mountPoint) + "\"";
        bar_->setFormat("WARNING HARD DISK NEARLY FULL" + place + " %p% USED");
        bar_->setValue(used);
        // Comes after format and value, since the text measured here already has the percentage
        // filled in.
        bar_->setMinimumWidth(bar_->fontMetrics().horizontalAdvance(bar_->text()) + 16);
    }
    bar_->setVisible(nearlyFull);
}

} // namespace Gui
