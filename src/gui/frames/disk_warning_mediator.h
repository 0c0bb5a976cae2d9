#pragma once

#include "gui/frames/background_queue.h"

#include <cstdint>
#include <functional>
#include <string>

#include <QObject>
#include <QTimer>

class QProgressBar;

namespace Gui {

struct DiskSpace {
    std::int64_t free = -1; ///< bytes that this user may still write
    std::int64_t size = -1;
    std::string mountPoint;
};

/// Of the disk that holds the folder; -1 when it can't be read. May block for long on a network drive that is gone.
DiskSpace MeasureDiskSpace(const std::string &folder);

/// Shows a warning bar while the disk that holds the project is nearly full. Measures once a minute, never on the UI
/// thread.
class DiskWarningMediator : public QObject {
  public:
    using Measure = std::function<DiskSpace(const std::string &folder)>;

    explicit DiskWarningMediator(QProgressBar *bar, Measure measure = MeasureDiskSpace);

    void SetCheckInterval(int seconds);
    /// Without a folder the system's own disk counts.
    void SetFolder(const std::string &folder);
    /// Percent of the disk in use from which on the bar is shown.
    void SetThreshold(int percent);
    /// Not active at first.
    void SetActive(bool active);
    void CheckDiskSpace();

  private:
    void Show();

    QProgressBar *bar_;
    QTimer checkTimer_;
    bool active_ = false;
    int threshold_ = 95;
    std::string folder_;
    DiskSpace space_; ///< as last measured
    BackgroundQueue<std::string, DiskSpace> measurements_;
};

} // namespace Gui
