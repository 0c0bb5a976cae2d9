#include "gui/reports/web_update_manager.h"

#include "gui/base/message_boxes.h"
#include "gui/reports/web_update_form.h"
#include "reports/net/network_settings.h"

#include <utility>

#include <QApplication>

namespace App {

WebUpdateManager::WebUpdateManager(QWidget *owner, std::string productName, std::function<void(DateTime)> checked)
    : owner_(owner), productName_(std::move(productName)), checked_(std::move(checked)),
      checks_(CheckOnWorker, [this](std::vector<UpdateCheck> &results) { Receive(results); }) {
    tellTimer_.setInterval(50);
    QObject::connect(&tellTimer_, &QTimer::timeout, [this] { TellWhenFree(); });
}

void WebUpdateManager::RunScheduledCheck(int frequency, DateTime lastCheck, DateTime now) {
    if (IsUpdateCheckDue(frequency, lastCheck, now)) {
        Start(now);
    }
}

void WebUpdateManager::RunInteractiveCheck() {
    isInteractive_ = true; // also for a check that is under way
    owner_->setCursor(Qt::BusyCursor);
    Start(DateTime::Now());
}

void WebUpdateManager::Start(DateTime now) {
    if (!std::exchange(isBusy_, true)) {
        startTime_ = now;
        checks_.Add({productName_});
    }
}

void WebUpdateManager::CheckOnWorker(const std::string &productName, Checks::Worker &worker) {
    const NetworkSettings settings = NetworkSettings::Load();
    worker.Send(CheckForNewVersion(settings.updateSite, productName,
                                   {settings.certificateFile, [&worker] { return worker.IsStopped(); }}));
}

void WebUpdateManager::Receive(std::vector<UpdateCheck> &results) {
    if (results.empty()) {
        return;
    }
    outcome_ = std::move(results.back());
    if (outcome_.error.empty()) {
        checked_(startTime_);
    }
    tellTimer_.start();
}

void WebUpdateManager::TellWhenFree() {
    if (QApplication::activeModalWidget() || QApplication::activePopupWidget() || !owner_->isVisible()) {
        return;
    }
    tellTimer_.stop();
    owner_->unsetCursor();
    if (outcome_.isNewer) {
        if (Gui::ShowInformationBox("There is a new version available, would you like to see what's new?",
                                    MessageButtons::YesNo) == MessageResult::Yes) {
            TWebUpdateForm(owner_, productName_, outcome_).exec();
        }
    } else if (isInteractive_ && outcome_.error.empty()) {
        Gui::ShowInformationBox("There are no updates available at the moment.");
    } else if (isInteractive_) {
        Gui::ShowWarningBox("Unable to check for updates:\n\n" + outcome_.error);
    }
    isBusy_ = isInteractive_ = false;
}

} // namespace App
