#pragma once

#include "gui/frames/background_queue.h"
#include "reports/net/update_check.h"

#include <functional>
#include <string>

#include <QTimer>

class QWidget;

namespace App {

/// Checks for a newer version in the background, and tells the user once no other dialog is open. Nothing waits for a
/// check, nor does the destructor.
class WebUpdateManager {
  public:
    /// `checked` gets the time of each check that has read a usable control file, to keep as that of the last check.
    WebUpdateManager(QWidget *owner, std::string productName, std::function<void(DateTime)> checked);

    /// When it is due (`IsUpdateCheckDue`). Says nothing unless there is a newer version.
    void RunScheduledCheck(int frequency, DateTime lastCheck, DateTime now);
    /// Always tells its outcome.
    void RunInteractiveCheck();
    /// Until the outcome has been told.
    bool IsBusy() const { return isBusy_; }

  private:
    using Checks = Gui::BackgroundQueue<std::string, UpdateCheck>;

    static void CheckOnWorker(const std::string &productName, Checks::Worker &worker);
    void Start(DateTime now);
    void Receive(std::vector<UpdateCheck> &results);
    void TellWhenFree();

    QWidget *owner_;
    std::string productName_;
    std::function<void(DateTime)> checked_;
    bool isBusy_ = false;
    bool isInteractive_ = false;
    DateTime startTime_;
    UpdateCheck outcome_;
    QTimer tellTimer_;
    Checks checks_;
};

} // namespace App
