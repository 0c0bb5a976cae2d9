#pragma once

#include <QObject>
#include <QTimer>

class QProgressBar;

namespace Gui {

/// A run's percentage on a progress bar, which goes back to 0 a moment after completion.
class ProgressBarMediator : public QObject {
  public:
    explicit ProgressBarMediator(QProgressBar *bar);

    /// False when the bar shows that percentage already.
    bool SetProgress(int percent);
    void Reset() { SetProgress(0); }
    void Complete();
    void SetVisible(bool visible);

  private:
    QProgressBar *bar_;
    QTimer clearTimer_;
};

} // namespace Gui
