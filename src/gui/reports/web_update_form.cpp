#include "gui/reports/web_update_form.h"

#include "foundation/files/paths.h"
#include "foundation/version_info.h"
#include "gui/base/forms.h"
#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/log/log_view_frame.h"
#include "reports/net/network_settings.h"

#include <utility>

#include <QFormLayout>
#include <QHBoxLayout>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QVBoxLayout>

using Gui::Named;

TWebUpdateForm::TWebUpdateForm(QWidget *owner, const std::string &productName, const App::UpdateCheck &check)
    : QDialog(owner), CurrentVersion(Named<QLabel>("CurrentVersion", q(Utils::GetProgramVersion()))),
      NewVersionStatus(Named<QLabel>("NewVersionStatus",
                                     check.isNewer ? "A new version is available:" : "No new version is available")),
      NewVersion(
          Named<QLabel>("NewVersion", check.isNewer ? q(Utils::FormatVersionText(check.published.version)) : "")),
      PerformUpdateButton(Named<QPushButton>("PerformUpdateButton", "Update")),
      CancelButton(Named<QPushButton>("CancelButton", "Cancel")),
      CloseButton(Named<QPushButton>("CloseButton", "Close")), WhatsNew(Named<TLogViewFrame>("WhatsNew")),
      ProgressBar(Named<QProgressBar>("ProgressBar")), StatusBar(Named<QLabel>("StatusBar")),
      published_(check.published), isNewer_(check.isNewer), progress_(ProgressBar),
      downloads_(DownloadOnWorker, [this](std::vector<News> &news) { Receive(news); }) {
    setObjectName("TWebUpdateForm");
    setWindowTitle("Velkor Web Update");
    Arrange(productName);
    resize(760, 520);
    Gui::PlaceFormRelativeTo(this, owner);

    WhatsNew->SetWordWrap(true);
    WhatsNew->SetAutoScroll(false);
    WhatsNew->AddLines(check.whatsNew);
    WhatsNew->ScrollToTop();
    PerformUpdateButton->setToolTip("Download the setup of the new version, for you to install");
    PerformUpdateButton->setDefault(true);
    connect(PerformUpdateButton, &QPushButton::clicked, this, &TWebUpdateForm::PerformUpdateButtonClick);
    connect(CancelButton, &QPushButton::clicked, this, &TWebUpdateForm::CancelButtonClick);
    connect(CloseButton, &QPushButton::clicked, this, &TWebUpdateForm::reject);
    progress_.Reset();
    SetUpdating(false);
}

void TWebUpdateForm::Arrange(const std::string &productName) {
    auto *logo = Named<QLabel>("Logo");
    logo->setPixmap(Gui::Icon("tarvomi").pixmap(48));
    auto *name = Named<QLabel>("ProductName", q(productName));
    QFont large = name->font();
    large.setPointSize(16);
    large.setBold(true);
    name->setFont(large);
    auto *title = new QHBoxLayout;
    title->addWidget(logo);
    title->addWidget(name, 1);

    auto *versions = new QFormLayout;
    versions->addRow(Named<QLabel>("CurrentVersionLabel", "Current Version:"), CurrentVersion);
    versions->addRow(NewVersionStatus, NewVersion);
    auto *row = new QHBoxLayout;
    row->addLayout(versions, 1);
    for (QPushButton *button : {PerformUpdateButton, CancelButton, CloseButton}) {
        button->setMinimumSize(100, 32);
        row->addWidget(button);
    }

    auto *column = new QVBoxLayout(this);
    column->addLayout(title);
    column->addSpacing(8);
    column->addLayout(row);
    column->addSpacing(8);
    column->addWidget(Named<QLabel>("WhatsNewLabel", "What's New:"));
    column->addWidget(WhatsNew, 1);
    column->addWidget(ProgressBar);
    column->addWidget(StatusBar);
}

void TWebUpdateForm::SetUpdating(bool updating) {
    PerformUpdateButton->setEnabled(isNewer_ && !updating);
    CancelButton->setEnabled(updating);
    CloseButton->setEnabled(!updating);
    (updating ? CancelButton : isNewer_ ? PerformUpdateButton : CloseButton)->setFocus();
    StatusBar->setText(updating ? q("Downloading file: " + published_.setup) : "");
}

void TWebUpdateForm::PerformUpdateButtonClick() {
    SetUpdating(true);
    progress_.Reset();
    downloads_.Add({published_});
}

void TWebUpdateForm::CancelButtonClick() {
    downloads_.Clear();
    SetUpdating(false);
    progress_.Reset();
}

void TWebUpdateForm::reject() {
    CancelButtonClick();
    QDialog::reject();
}

void TWebUpdateForm::DownloadOnWorker(const App::PublishedVersion &published, Downloads::Worker &worker) {
    int sent = 0;
    const auto progress = [&](int percent) {
        if (std::exchange(sent, percent) != percent) {
            worker.Send({percent});
        }
    };
    worker.Send(
        {.end = App::DownloadSetup(published, progress, {App::NetworkSettings::Load().certificateFile, [&worker] {
                                                             return worker.IsStopped();
                                                         }})});
}

void TWebUpdateForm::Receive(const std::vector<News> &news) {
    if (news.empty()) {
        return;
    }
    if (const auto &end = news.back().end) {
        QTimer::singleShot(0, this, [this, result = *end] { ShowOutcome(result); });
    } else {
        progress_.SetProgress(news.back().percent);
    }
}

void TWebUpdateForm::ShowOutcome(const App::TransferResult &result) {
    SetUpdating(false);
    if (!result.IsOk()) {
        progress_.Reset();
        Gui::ShowErrorBox("Unable to download " + published_.setup + ":\n\n" + result.ErrorWithCode());
        return;
    }
    progress_.Complete();
    CloseButton->setFocus();
    Gui::ShowInformationBox("The new version has been downloaded and checked:\n\n" +
                            Utils::CombinePath(App::GetUpdatesFolder(), published_.setup) +
                            "\n\nClose the program before you install it.");
    App::Ui().OpenExternally(App::GetUpdatesFolder());
}
