#pragma once

#include "gui/frames/progress_bar_mediator.h"

#include <string_view>

namespace Gui {

class StatusPanels;

/// How far a file has been processed: on a progress bar, with the line name, the shot point and a message in panels of
/// the status bar. Call `Reset` when a file starts, `SetProgress` and its like for each report, `Finish` at its end.
class FileProgressMediator {
  public:
    struct Options {
        int firstPanel = 0;
        bool showLine = true;
        bool showShotPoint = true;
        bool showMessage = false;
    };

    /// Adds the panels that the status bar lacks.
    FileProgressMediator(QProgressBar *bar, StatusPanels *statusBar, const Options &options);
    FileProgressMediator(QProgressBar *bar, StatusPanels *statusBar)
        : FileProgressMediator(bar, statusBar, Options()) {}

    void Reset();
    void SetProgress(int percent, std::string_view lineName);
    /// A shot point of 0 or less isn't shown.
    void SetProgressLineSP(int percent, std::string_view lineName, int shotPoint);
    void SetProgressLineSPMessage(int percent, std::string_view lineName, int shotPoint, std::string_view message);
    void SetLineName(std::string_view lineName);
    void Finish();
    /// The progress bar and the status bar.
    void SetVisible(bool visible);

  private:
    void UpdatePanels(std::string_view lineName, int shotPoint, std::string_view message);

    ProgressBarMediator progress_;
    StatusPanels *statusBar_;
    Options options_;
    int lineValuePanel_ = 0;
    int shotPointValuePanel_ = 0;
    int messagePanel_ = 0;
};

} // namespace Gui
