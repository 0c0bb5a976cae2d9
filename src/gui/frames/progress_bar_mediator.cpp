#include "gui/frames/progress_bar_mediator.h"

#include <algorithm>

#include <QProgressBar>

namespace Gui {

ProgressBarMediator::ProgressBarMediator(QProgressBar *bar) : bar_(bar) {
    bar_->setRange(0, 100);
    bar_->setValue(0);
    clearTimer_.setSingleShot(true);
    clearTimer_.setInterval(2500);
    connect(&clearTimer_, &QTimer::timeout, bar_, [bar] { bar->setValue(0); });
}

bool ProgressBarMediator::SetProgress(int percent) {
    clearTimer_.stop(); // the next file may start before the bar of the last one is cleared
    percent = std::clamp(percent, 0, 100);
    if (percent == bar_->value()) {
        return false;
    }
    bar_->setValue(percent);
    return true;
}

void ProgressBarMediator::Complete() {
    bar_->setValue(100);
    bar_->repaint();
    clearTimer_.start();
}

void ProgressBarMediator::SetVisible(bool visible) { bar_->setVisible(visible); }

} // namespace Gui
