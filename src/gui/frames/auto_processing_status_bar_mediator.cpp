/*
 * Drives a two-panel status bar: the first panel holds a fixed caption, the second takes messages,
 * which a single-shot timer can empty again.
 */
#include "gui/frames/auto_processing_status_bar_mediator.h"

#include "gui/controls/status_panels.h"

namespace Gui {

AutoProcessingStatusBarMediator::AutoProcessingStatusBarMediator(StatusPanels *statusBar) : statusBar_(statusBar) {
    statusBar_->SetPanelCount(2);
    statusBar_->SetPanelWidth(0, 200);
    statusBar_->SetPanelText(0, "AUTO PROCESSING ACTIVE");
    clearTimer_.setSingleShot(true);
    clearTimer_.setInterval(3000);
    connect(&clearTimer_, &QTimer::timeout, statusBar_, [statusBar] { statusBar->SetPanelText(1, {}); });
    SetActive(false);
}

void AutoProcessingStatusBarMediator::SetActive(bool active) {
    statusBar_->setVisible(active);
    statusBar_->SetPanelText(1, {});
}

void AutoProcessingStatusBarMediator::ShowMessage(std::string_view message, bool autoClear) {
    if (autoClear) {
        // Starting a running timer begins its interval anew, so the latest message gets the full
        // three seconds.
        clearTimer_.start();
    } else {
        // A clear still pending from an earlier message would wipe this one too soon.
        clearTimer_.stop();
    }
    statusBar_->SetPanelText(1, message);
}

} // namespace Gui
