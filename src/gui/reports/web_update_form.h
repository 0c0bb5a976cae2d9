#pragma once

#include "gui/frames/background_queue.h"
#include "gui/frames/progress_bar_mediator.h"
#include "reports/net/update_check.h"

#include <optional>
#include <string>

#include <QDialog>

class QLabel;
class QProgressBar;
class QPushButton;
class TLogViewFrame;

/// Shows what a check for updates has found, and downloads the setup of a newer version. Closing cancels that.
class TWebUpdateForm : public QDialog {
  public:
    TWebUpdateForm(QWidget *owner, const std::string &productName, const App::UpdateCheck &check);

    void reject() override;

    QLabel *CurrentVersion;
    QLabel *NewVersionStatus;
    QLabel *NewVersion;
    QPushButton *PerformUpdateButton;
    QPushButton *CancelButton;
    QPushButton *CloseButton;
    TLogViewFrame *WhatsNew;
    QProgressBar *ProgressBar;
    QLabel *StatusBar;

  private:
    struct News {
        int percent = 0;
        std::optional<App::TransferResult> end;
    };
    using Downloads = Gui::BackgroundQueue<App::PublishedVersion, News>;

    static void DownloadOnWorker(const App::PublishedVersion &published, Downloads::Worker &worker);
    void Arrange(const std::string &productName);
    void SetUpdating(bool updating);
    void PerformUpdateButtonClick();
    void CancelButtonClick();
    void Receive(const std::vector<News> &news);
    void ShowOutcome(const App::TransferResult &result);

    App::PublishedVersion published_;
    bool isNewer_;
    Gui::ProgressBarMediator progress_;
    Downloads downloads_;
};
