#include "gui/frames/disk_warning_mediator.h"

#include "foundation/files/paths.h"
#include "gui/base/text.h"

#include <chrono>
#include <filesystem>
#include <thread>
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
    while (folder.has_relative_path() && stat(folder.parent_path().c_str(), &above) == 0 &&
           above.st_dev == here.st_dev) {
        folder = folder.parent_path();
    }
    return folder;
}

} // namespace

DiskSpace MeasureDiskSpace(const std::string &folder) {
    std::error_code error;
    const std::filesystem::path path = std::filesystem::canonical(Utils::ExistingPath(folder), error);
    if (error) {
        return {};
    }
    const std::filesystem::space_info space = std::filesystem::space(path, error);
    if (error) {
        return {};
    }
    return {static_cast<std::int64_t>(space.available), static_cast<std::int64_t>(space.capacity),
            MountPointOf(path).string()};
}

DiskWarningMediator::DiskWarningMediator(QProgressBar *bar, Measure measure) : bar_(bar), measure_(std::move(measure)) {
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
    resultTimer_.setInterval(50);
    connect(&resultTimer_, &QTimer::timeout, this, &DiskWarningMediator::TakeResult);
    SetCheckInterval(60);
}

void DiskWarningMediator::SetCheckInterval(int seconds) {
    checkTimer_.setInterval(seconds * 1000);
    SetActive(active_);
}

void DiskWarningMediator::SetFolder(const std::string &folder) {
    folder_ = folder;
    measurement_ = {}; // of another disk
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
    if (measurement_.valid()) {
        return; // a disk that doesn't answer gets no second question
    }
    // The thread may outlive this object, and even the program's end: it touches nothing but its own.
    std::packaged_task<DiskSpace()> task(
        [measure = measure_, folder = folder_.empty() ? "/" : folder_] { return measure(folder); });
    measurement_ = task.get_future();
    std::thread(std::move(task)).detach();
    resultTimer_.start();
}

void DiskWarningMediator::TakeResult() {
    if (measurement_.valid() && measurement_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
        return;
    }
    resultTimer_.stop();
    if (!measurement_.valid()) {
        return;
    }
    DiskSpace space;
    try {
        space = measurement_.get();
    } catch (const std::exception &) {
        // A folder that can't be read gives no warning; whatever uses it reports the reason.
    }
    Show(space);
}

void DiskWarningMediator::Show(const DiskSpace &space) {
    const int used = space.size > 0 ? static_cast<int>(100 - space.free * 100 / space.size) : 0;
    const bool nearlyFull = active_ && space.size > 0 && used >= threshold_;
    if (nearlyFull) {
        const QString place = folder_.empty() ? QString(":") : " \"" + q(space.mountPoint) + "\"";
        bar_->setFormat("WARNING HARD DISK NEARLY FULL" + place + " %p% USED");
        bar_->setValue(used);
        bar_->setMinimumWidth(bar_->fontMetrics().horizontalAdvance(bar_->text()) + 16);
    }
    bar_->setVisible(nearlyFull);
}

} // namespace Gui
