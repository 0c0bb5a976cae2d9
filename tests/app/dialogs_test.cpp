/*
 * Tests the project, line type and settings dialogs by setting their controls, accepting them and
 * checking the values, folders and messages that follow. The fixture points the data folder into a
 * temporary one for each test. Messages gather in desktop.messages, which must be cleared before
 * counting those of a later step. Several tests start from UnusualProject, send it through a
 * dialog and compare what comes back.
 */
#include "app/line_type_mapping_form.h"
#include "app/project_dialog.h"
#include "app/tarvomi_settings_form.h"
#include "foundation/files/paths.h"
#include "gui/controls/string_grid.h"
#include "gui/frames/application_settings_frame.h"
#include "gui/frames/process_dialog.h"
#include "gui/frames/seq_parms_frame.h"
#include "project/tarvomi_settings.h"
#include "reports/net/mail_account.h"
#include "tests/support/local_servers.h"
#include "tests/support/temp_folder.h"
#include "tests/support/temp_home.h"
#include "tests/support/test_desktop.h"

#include <cstdlib>

#include <QCheckBox>
#include <QDir>
#include <QLineEdit>
#include <QScreen>
#include <gtest/gtest.h>

using App::MessageResult;

namespace {

class Dialogs : public testing::Test {
  protected:
    Dialogs() { Utils::SetDataFolder(folder.Path("data")); }
    // Runs before the members are destroyed, so the data folder is reset while the temporary one
    // still exists.
    ~Dialogs() override { Utils::SetDataFolder({}); }

    // Fills many fields by hand, so that a dialog that drops one gives back something different.
    // That works only for values unlike the defaults, which matters when adding a field.
    App::TarvomiProject UnusualProject() const {
        App::TarvomiProject project;
        project.main.ProjectName = "North";
        project.main.Paths = {folder.Path("p1"), folder.Path("db"), folder.Path("out"), folder.Path("reports")};
        project.main.SequenceParms = {4, 2, true};
        // Set after the line above, which replaces SequenceParms as a whole.
        project.main.SequenceParms.startDate = "05/11/2026";
        project.main.LineNumberParms = {2, 5, false};
        project.main.LineTypeParms = {1, 1, true};
        // Without this the sixteen types A to P would be added to any default ones.
        project.main.LineTypeMappings.mappings.clear();
        for (char type = 'A'; type <= 'P'; ++type) {
            project.main.LineTypeMappings.Add({type}, std::string("Type ") + type);
        }
        project.main.NumShotsForNodeSearch = 25;
        project.main.AllowShortLines = true;
        project.main.AllowWaypointsAfterHeader = true;
        project.cloudQC.apply = true;
        project.cloudQC.localComputer = true;
        project.cloudQC.cloudRootFolder = folder.Path("cloud");
        project.cloudQC.projectTitle = "Title";
        project.cloudQC.projectName = "Name";
        project.cloudQC.qcTypes = {.integrity = false, .comparison = true, .nodesAcceptanceTests = false};
        project.cloudQC.sendStatusReport = true;
        project.cloudQC.recipients = "a@b.example;c@d.example";
        return project;
    }

    const TempHome home;
    const TempFolder folder;
    TestDesktop desktop;
};

QString Text(const QLineEdit *edit) { return edit->text(); }

} // namespace

TEST_F(Dialogs, ProjectDialogGivesBackWhatItWasGiven) {
    const App::TarvomiProject project = UnusualProject();
    Gui::TProjectDialog dialog(nullptr, project, folder.Path("North.prj"));
    dialog.show();
    TestDesktop::SavePicture(dialog, "project_dialog_halvo");
    // Starts from defaults, so a field that GetParms fails to write shows up in the comparisons.
    App::TarvomiProject result;
    dialog.GetParms(result.main, result.cloudQC);
    EXPECT_EQ(result.main, project.main);
    EXPECT_EQ(result.cloudQC, project.cloudQC);

    App::TarvomiProject fresh;
    fresh.main.ProjectName = "Fresh";
    Gui::TProjectDialog second(nullptr, fresh, folder.Path("Fresh.prj"));
    // result still holds the start date of the first project, so the empty date has to overwrite
    // it.
    second.GetParms(result.main, result.cloudQC);
    EXPECT_TRUE(result.main.HasSameLineNameRules(fresh.main)) << "an empty date stays empty";
}

TEST_F(Dialogs, ProjectDialogProposesFolders) {
    // This file takes the name "Project 1", so the dialog has to propose "Project 2".
    folder.Write("data/Project/Project 1.prj", "");
    Gui::TProjectDialog dialog(nullptr);
    dialog.show();
    TestDesktop::SavePicture(dialog, "project_dialog");
    const auto expectFolders = [&dialog](const std::string &p1, const std::string &database) {
        EXPECT_EQ(s(Text(dialog.P1Folder)), p1);
        EXPECT_EQ(s(Text(dialog.DatabaseFolder)), database + "/Tarvomi Database");
        EXPECT_EQ(s(Text(dialog.OutputFolder)), database + "/Tarvomi Output");
        EXPECT_EQ(s(Text(dialog.ReportFolder)), database + "/Tarvomi Reports");
    };
    const std::string documents = s(QDir::homePath()) + "/Documents/Tarvomi/";
    expectFolders(documents + "Project 2", documents + "Project 2");
    dialog.ProjectName->setText("North");
    expectFolders(documents + "North", documents + "North");
    // setText stands in for typing. It emits textChanged but not textEdited, so a dialog that
    // listened only for the latter would fail here. The three other folders move below the P1
    // folder.
    dialog.P1Folder->setText("/data/lines");
    dialog.ProjectName->setText("South"); // no longer changes the folder
    expectFolders("/data/lines", "/data/lines");
    EXPECT_FALSE(dialog.DatabaseFolder->isEnabled());
    EXPECT_TRUE(dialog.P1Folder->isEnabled());

    dialog.HalvoProcessingActive->setChecked(true);
    // The root and the name "South" now decide all four folders, and the P1 folder typed before
    // gives way. P1 lies in a different branch from the other three, hence the two arguments of
    // expectFolders.
    dialog.HalvoRootFolder->setText("/cloud");
    expectFolders("/cloud/Ostrel_Uploads/South/P1", "/cloud/Halvo_Projects/South");
    EXPECT_FALSE(dialog.P1Folder->isEnabled());
    // The proposals stay as a starting point and the folder fields open up, while the root can no
    // longer be edited.
    dialog.UseDefaultFolderNames->setChecked(false);
    expectFolders("/cloud/Ostrel_Uploads/South/P1", "/cloud/Halvo_Projects/South");
    EXPECT_TRUE(dialog.P1Folder->isEnabled());
    EXPECT_TRUE(dialog.DatabaseFolder->isEnabled());
    EXPECT_FALSE(dialog.HalvoRootFolder->isEnabled());
}

TEST_F(Dialogs, ProjectDialogProposesNoNameWhoseFoldersExist) {
    for (const bool cloud : {false, true}) {
        Gui::TProjectDialog first(nullptr);
        first.HalvoProcessingActive->setChecked(cloud);
        first.accept(); // leaves folders without a project file, as renaming does
        // Must hold before the comparison: a refused dialog might leave no folders to avoid.
        ASSERT_EQ(first.result(), QDialog::Accepted);
        EXPECT_NE(Text(Gui::TProjectDialog(nullptr).ProjectName), Text(first.ProjectName)) << cloud;
    }
}

TEST_F(Dialogs, ProjectDialogBringsTheFoldersBackWithoutHalvo) {
    const std::string documents = s(QDir::homePath()) + "/Documents/";
    Gui::TProjectDialog fresh(nullptr);
    fresh.HalvoProcessingActive->setChecked(true);
    fresh.ProjectName->setText("North");
    EXPECT_EQ(s(Text(fresh.P1Folder)), documents + "Velkor/Ostrel_Uploads/North/P1");
    fresh.HalvoProcessingActive->setChecked(false);
    // The name was typed while cloud processing was on, so going back must rebuild the folders
    // with it and not just restore the earlier texts.
    EXPECT_EQ(s(Text(fresh.P1Folder)), documents + "Tarvomi/North");
    EXPECT_EQ(s(Text(fresh.DatabaseFolder)), documents + "Tarvomi/North/Tarvomi Database");

    App::TarvomiProject project = UnusualProject();
    // Only the switch is off; the root folder "cloud" stays in the project, and the dialog picks
    // it up when processing is turned on.
    project.cloudQC.apply = false;
    Gui::TProjectDialog edit(nullptr, project, folder.Path("North.prj"));
    edit.HalvoProcessingActive->setChecked(true);
    edit.UseDefaultFolderNames->setChecked(true);
    EXPECT_EQ(s(Text(edit.P1Folder)), folder.Path("cloud/P1")) << "the user's own root stays";
    edit.UseDefaultFolderNames->setChecked(false);
    edit.HalvoProcessingActive->setChecked(false);
    App::TarvomiProject result;
    edit.GetParms(result.main, result.cloudQC);
    EXPECT_EQ(result.main.Paths, project.main.Paths);
}

TEST_F(Dialogs, ProjectDialogRefusesWhatWontDo) {
    folder.Write("data/Project/Taken.prj", "");
    // A plain file where a folder is needed, so that "file/out" can't be created.
    folder.Write("file", "");
    const std::string open = folder.Write("data/Project/North.prj", "");
    App::TarvomiProject project = UnusualProject();
    project.cloudQC = {};
    using Dialog = Gui::TProjectDialog;
    const struct {
        const char *message;
        std::function<void(Dialog &)> change;
    } cases[] = {
        {"Please enter a project name", [](Dialog &d) { d.ProjectName->setText("  "); }},
        {"This can't be the name of a project: ../a", [](Dialog &d) { d.ProjectName->setText("../a"); }},
        {"A project by this name already exists\n\nOverwrite?", [](Dialog &d) { d.ProjectName->setText("Taken"); }},
        {"Please give the whole path of this folder", [](Dialog &d) { d.ReportFolder->setText("reports"); }},
        {"Unable to create directory: ", [&](Dialog &d) { d.OutputFolder->setText(q(folder.Path("file/out"))); }},
        {"Sequence no. field start position must be a number greater than 0",
         [](Dialog &d) { d.SeqPanel->SeqStart->setText("0"); }},
        {"Sequence no. field length must be a number greater than 0",
         [](Dialog &d) { d.SeqPanel->SeqLen->setText(""); }},
        {"Sequence no. field length exceeds line name length", [](Dialog &d) { d.SeqPanel->SeqLen->setText("5"); }},
        {"Shot count for initialisation must be at least 10",
         [](Dialog &d) { d.ShotCountForNodeSearchEdit->setText("9"); }},
        {"Shot count for initialisation must be at least 10",
         [](Dialog &d) { d.ShotCountForNodeSearchEdit->setText(""); }},
    };
    for (const auto &[message, change] : cases) {
        // Each case starts from the same project in a new dialog and changes one thing, so the
        // single message must come from that change.
        Dialog dialog(nullptr, project, open);
        dialog.show();
        change(dialog);
        if (std::string_view(message).ends_with("?")) {
            desktop.Answer(MessageResult::No);
        }
        desktop.messages.clear();
        dialog.accept();
        // Has to stop the test on failure, because the next line reads the first message.
        ASSERT_EQ(desktop.messages.size(), 1U) << message;
        EXPECT_TRUE(desktop.messages[0].text.starts_with(message)) << desktop.messages[0].text;
        EXPECT_TRUE(dialog.isVisible());
    }

    desktop.messages.clear();
    project.main.Paths.OutputFolder = "."; // relative, but not new
    Dialog dialog(nullptr, project, open);
    dialog.SeqPanel->SeqStart->setText("0");
    dialog.SeqTime->setChecked(true); // then the field doesn't matter
    dialog.accept();
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    EXPECT_TRUE(desktop.messages.empty());
    // UnusualProject merely names this folder, so it is there only if accepting a dialog has
    // created it.
    EXPECT_TRUE(Utils::FolderExists(folder.Path("reports")));
}

TEST_F(Dialogs, LineTypesHaveARowEach) {
    Domain::P1LineTypeMappings mappings = UnusualProject().main.LineTypeMappings;
    const Domain::P1LineTypeMappings before = mappings;
    Gui::TLineTypeMappingForm form(nullptr);
    form.SetMappings(mappings);
    form.show();
    TestDesktop::SavePicture(form, "line_type_mapping_form");
    form.GetMappings(mappings);
    EXPECT_EQ(mappings, before);

    form.SetMappings({});
    // Row 4 stays empty and X has no description: GetMappings must skip both and close the gaps.
    // It must also drop the sixteen mappings still held by its argument.
    form.LineTypeMappingGrid->SetRowTexts(2, "P", "Prime");
    form.LineTypeMappingGrid->SetRowTexts(3, "X", "");
    form.LineTypeMappingGrid->SetRowTexts(5, "I", "Infill");
    form.GetMappings(mappings);
    EXPECT_EQ(mappings, (Domain::P1LineTypeMappings{{{"P", "Prime"}, {"I", "Infill"}}}));
}

TEST_F(Dialogs, OptionsChangeOnlyWhatTheyShow) {
    App::TarvomiSettings settings;
    settings.CurrentProject = "kept";
    settings.DatabasesFolder = folder.Path();
    settings.DefaultToP190 = false;
    const App::TarvomiSettings before = settings;
    Gui::TTarvomiSettingsForm form(nullptr, settings);
    form.show();
    TestDesktop::SavePicture(form, "options");
    // Writes into the same settings the form was filled from, so the current project and whatever
    // else the user didn't touch must come through unchanged.
    form.GetSettings(settings);
    EXPECT_EQ(settings, before);

    // 100 is just refused and 99 just accepted, which pins the limit from both sides.
    form.ApplicationSettings->DiskSpaceWarningThreshold->setText("100");
    form.accept();
    EXPECT_EQ(desktop.messages.size(), 1U);
    EXPECT_TRUE(form.isVisible());
    form.ApplicationSettings->DiskSpaceWarningThreshold->setText("99");
    form.LaunchQCModuleAtStartup->setChecked(true);
    form.accept();
    EXPECT_EQ(form.result(), QDialog::Accepted);
    form.GetSettings(settings);
    EXPECT_EQ(settings.DiskSpaceWarningThreshold, 99);
    EXPECT_TRUE(settings.QCSettings.LaunchModuleAtStartup);
}

TEST_F(Dialogs, ProjectDialogOpensInTheMiddleOfTheScreen) {
    QWidget owner;
    // The small owner sits in the top left corner, so a dialog centred on it would miss the centre
    // of a usual screen by far more than 4 pixels.
    owner.setGeometry(0, 0, 200, 100);
    owner.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&owner));
    Gui::TProjectDialog dialog(&owner);
    dialog.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    EXPECT_LE((dialog.frameGeometry().center() - dialog.screen()->availableGeometry().center()).manhattanLength(), 4);
    // Qt makes no widget smaller than its minimum size, so the size would differ if the contents
    // forced a larger one.
    dialog.resize(600, 300);
    EXPECT_EQ(dialog.size(), QSize(600, 300)) << "what is too large for a small screen is scrolled";
}

TEST_F(Dialogs, ProjectDialogSendsATestReport) {
    const LocalServers servers;
    servers.WriteSettings();
    Gui::TProjectDialog dialog(nullptr, UnusualProject(), "North.prj");
    dialog.show();
    // Saves the account, presses the button and returns the last message, or an empty text if
    // there was none. The result is read right after click(), so click() must not return before
    // the sending has ended.
    const auto send = [&](const App::MailAccount &account, bool cancel = false) {
        std::string error;
        EXPECT_TRUE(account.Save(error)) << error;
        desktop.messages.clear();
        servers.HoldLogins(); // or the dialog might be gone before anybody has seen it
        desktop.Use<Gui::ProcessDialog>("the progress", [&](Gui::ProcessDialog &progress) {
            servers.ReleaseLogins();
            if (cancel) {
                progress.reject();
            }
        });
        dialog.findChild<QAbstractButton *>("HalvoStatusReportTestAndSendButton")->click();
        return desktop.messages.empty() ? "" : desktop.messages.back().text;
    };
    App::MailAccount account = servers.Account();
    EXPECT_EQ(send(account), "Test email successfully sent, please check your inbox.");
    // The two recipients, separated by a semicolon in the project, arrive as two addresses.
    EXPECT_TRUE(Utils::ContainsText(servers.Mail(), "to a@b.example c@d.example\nSubject: TEST Halvora P1"));

    account.server.password = "wrong";
    EXPECT_TRUE(
        send(account).starts_with("Test email was not sent, please check email settings:\n\nUnable to contact"));

    const SilentServer silent;
    account.server.port = silent.Port();
    // Cancelling must end quietly: no message, not even about a failed contact.
    EXPECT_EQ(send(account, true), "");
}
