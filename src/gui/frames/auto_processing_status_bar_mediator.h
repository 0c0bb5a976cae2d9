#pragma once

#include <string_view>

#include <QObject>
#include <QTimer>

namespace Gui {

class StatusPanels;

/// A status bar that is there while files are processed on their own as they arrive, with room for messages.
class AutoProcessingStatusBarMediator : public QObject {
  public:
    explicit AutoProcessingStatusBarMediator(StatusPanels *statusBar);

    void SetActive(bool active);
    /// Cleared after three seconds, or else by the next message.
    void ShowMessage(std::string_view message, bool autoClear);

  private:
    StatusPanels *statusBar_;
    QTimer clearTimer_;
};

} // namespace Gui
