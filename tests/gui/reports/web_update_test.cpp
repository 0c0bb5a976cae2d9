#include "foundation/files/file_utils.h"
#include "gui/log/log_edit.h"
#include "gui/log/log_view_frame.h"
#include "gui/reports/web_update_form.h"
#include "gui/reports/web_update_manager.h"
#include "tests/support/local_servers.h"
#include "tests/support/temp_home.h"
#include "tests/support/test_desktop.h"
#include "tests/support/test_ui.h"

#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <gtest/gtest.h>

using App::DateTime;

namespace {

class WebUpdate : public testing::Test {
  protected:
    WebUpdate() {
        servers.WriteSettings();
        control = servers.PublishNewVersion();
        owner.show();
    }

    static bool WaitFor(const std::function<bool()> &condition) { return QTest::qWaitFor(condition, 30000); }
    void WaitForTheCheck() {
        ASSERT_TRUE(WaitFor([this] { return !manager.IsBusy(); }));
    }
    void PublishTheSameVersion() { servers.Publish("Tarvomi.inf", Utils::ReplaceText(control, "=99.1", "=15.70")); }

    const TempHome home;
    const LocalServers servers;
    std::string control;
    TestDesktop desktop;
    QWidget owner;
    std::vector<DateTime> checks{DateTime(45000)};
    App::WebUpdateManager manager{&owner, "Tarvomi", [this](DateTime time) { checks.push_back(time); }};
};

} // namespace

TEST_F(WebUpdate, FortyDailyStartsMakeOneMonthlyCheck) {
    PublishTheSameVersion();
    for (int day = 1; day <= 40; ++day) {
        manager.RunScheduledCheck(3, checks.back(), DateTime(45000 + day));
        WaitForTheCheck();
    }
    EXPECT_EQ(checks, (std::vector{DateTime(45000), DateTime(45031)}));
    EXPECT_EQ(servers.Log(), "HEAD /\nGET /media/software/tarvomi/Tarvomi.inf\n");
    EXPECT_TRUE(desktop.messages.empty());

    manager.RunInteractiveCheck();
    WaitForTheCheck();
    EXPECT_EQ(desktop.messages.at(0).text, "There are no updates available at the moment.");
}

TEST_F(WebUpdate, AFailedCheckDoesNotCountAndIsToldOnlyWhenAskedFor) {
    servers.Publish("Tarvomi.inf.odd", "404");
    manager.RunScheduledCheck(0, {}, DateTime(45001));
    WaitForTheCheck();
    EXPECT_TRUE(desktop.messages.empty());
    manager.RunInteractiveCheck();
    WaitForTheCheck();
    EXPECT_TRUE(desktop.messages.at(0).text.starts_with("Unable to check for updates:"));
    EXPECT_EQ(checks.size(), 1u);
}

TEST_F(WebUpdate, TheQuestionWaitsForOtherDialogs) {
    desktop.Use<QDialog>("another dialog", [this](QDialog &other) {
        EXPECT_TRUE(WaitFor([this] { return checks.size() == 2; }));
        QTest::qWait(150);
        EXPECT_TRUE(desktop.messages.empty());
        other.accept();
    });
    desktop.Answer(App::MessageResult::Yes);
    desktop.Use<TWebUpdateForm>("the update window", [](TWebUpdateForm &form) {
        EXPECT_EQ(form.CurrentVersion->text(), "15.70");
        EXPECT_EQ(form.NewVersion->text(), "99.01");
        EXPECT_EQ(form.WhatsNew->Log->Document()->toPlainText(), "Version: 99.01\n<b>Faster</b>");
        TestDesktop::SavePicture(form, "web_update");
        form.CloseButton->click();
    });
    manager.RunScheduledCheck(0, {}, DateTime(45001));
    QDialog(&owner).exec();
    WaitForTheCheck();
}

TEST_F(WebUpdate, AnUpdateAfterACancelStartsAfresh) {
    TestUi ui;
    const std::string stall = servers.Publish(std::string(LocalServers::Setup) + ".odd", "stall");
    TWebUpdateForm form(&owner, "Tarvomi", App::CheckForNewVersion(servers.site, "Tarvomi", {servers.Certificate()}));
    for (const bool byClosing : {false, true}) {
        form.show();
        form.PerformUpdateButton->click();
        ASSERT_TRUE(WaitFor([&] { return form.ProgressBar->value() == 50; }));
        EXPECT_FALSE(form.PerformUpdateButton->isEnabled() || form.CloseButton->isEnabled());
        byClosing ? void(form.close()) : form.CancelButton->click();
        EXPECT_TRUE(form.PerformUpdateButton->isEnabled());
        EXPECT_TRUE(Utils::ListFolderNames(App::GetUpdatesFolder(), "*setup*").empty());
    }
    std::filesystem::remove(stall);
    form.PerformUpdateButton->click();
    ASSERT_TRUE(WaitFor([&] { return !ui.messages.empty(); }));
    const std::string setup = App::GetUpdatesFolder() + "/" + LocalServers::Setup;
    EXPECT_TRUE(Utils::ContainsText(ui.messages[0].text, setup)) << ui.messages[0].text;
    EXPECT_EQ(Utils::FileSizeOfPath(setup), 100'000);
    EXPECT_EQ(ui.opened, std::vector{App::GetUpdatesFolder()});
}
