/*
 * Spreads each progress report over a progress bar and a run of status bar panels laid out once by
 * the constructor. The public setters pass through UpdatePanels, which rewrites every panel in
 * use, so whatever a call leaves out is emptied rather than kept.
 */
#include "gui/frames/file_progress_mediator.h"

#include "gui/controls/status_panels.h"

#include <string>

namespace Gui {

FileProgressMediator::FileProgressMediator(QProgressBar *bar, StatusPanels *statusBar, const Options &options)
    : progress_(bar), statusBar_(statusBar), options_(options) {
    int next = options.firstPanel;
    // Takes two panels, caption and value, and returns the index of the value. Starting at 0 with
    // everything shown, the line gets 0 and 1, the shot point 2 and 3, and the message 4.
    const auto addPair = [this, &next](const char *caption, int width) {
        statusBar_->EnsurePanels(next + 2);
        statusBar_->SetPanelText(next, caption);
        statusBar_->SetPanelWidth(next, 50);
        statusBar_->SetPanelText(next + 1, {});
        statusBar_->SetPanelWidth(next + 1, width);
        next += 2;
        return next - 1;
    };
    if (options.showLine) {
        lineValuePanel_ = addPair("Line:", 150);
    }
    if (options.showShotPoint) {
        shotPointValuePanel_ = addPair("SP:", 100);
    }
    if (options.showMessage) {
        // A single panel without a caption, behind whichever pairs were added.
        messagePanel_ = next;
        statusBar_->EnsurePanels(next + 1);
        statusBar_->SetPanelWidth(next, 300);
    }
}

void FileProgressMediator::Reset() { SetProgress(0, {}); }

void FileProgressMediator::SetProgress(int percent, std::string_view lineName) {
    SetProgressLineSPMessage(percent, lineName, 0, {});
}

void FileProgressMediator::SetProgressLineSP(int percent, std::string_view lineName, int shotPoint) {
    SetProgressLineSPMessage(percent, lineName, shotPoint, {});
}

void FileProgressMediator::SetProgressLineSPMessage(int percent, std::string_view lineName, int shotPoint,
                                                    std::string_view message) {
    progress_.SetProgress(percent);
    UpdatePanels(lineName, shotPoint, message);
}

// Leaves the bar as it is, but empties the shot point and the message.
void FileProgressMediator::SetLineName(std::string_view lineName) { UpdatePanels(lineName, 0, {}); }

void FileProgressMediator::Finish() {
    progress_.Complete();
    UpdatePanels({}, 0, {});
}

void FileProgressMediator::SetVisible(bool visible) {
    progress_.SetVisible(visible);
    statusBar_->setVisible(visible);
}

void FileProgressMediator::UpdatePanels(std::string_view lineName, int shotPoint, std::string_view message) {
    // The index of a part that isn't shown stays 0, so without these checks its text would land in
    // panel 0, which may belong to something else.
    if (options_.showLine) {
        statusBar_->SetPanelText(lineValuePanel_, lineName);
    }
    if (options_.showShotPoint) {
        statusBar_->SetPanelText(shotPointValuePanel_, shotPoint > 0 ? std::to_string(shotPoint) : std::string());
    }
    if (options_.showMessage) {
        statusBar_->SetPanelText(messagePanel_, message);
    }
}

} // namespace Gui
