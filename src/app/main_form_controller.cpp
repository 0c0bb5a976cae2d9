/*
 * Does the main window's work apart from the project: checks at the start, update checks, tool
 * windows, options and the about box. The methods work on the ApplicationData passed to the
 * constructor, so a databases folder changed in the options is the one that the next check reads.
 * Startup and ShowOptions both lead to MakeReferenceDatabase, which imports only when the database
 * is absent or the user agrees to replace one that fails.
 */
#include "app/main_form_controller.h"

#include "app/mail_account_frame.h"
#include "app/tarvomi_settings_form.h"
#include "app/tool_table.h"
#include "epsg/database/epsg_db.h"
#include "epsg/epsg_paths.h"
#include "epsg/import/reference_import.h"
#include "foundation/files/paths.h"
#include "foundation/ini/ini_settings.h"
#include "foundation/log/usage_log.h"
#include "foundation/version_info.h"
#include "gui/base/application_data.h"
#include "gui/base/forms.h"
#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/frames/about_box.h"
#include "gui/frames/process_dialog.h"
#include "gui/reports/web_update_manager.h"
#include "reports/net/mail_account.h"

#include <memory>
#include <string>

namespace Gui {

MainFormController::MainFormController(QWidget *mainForm, App::ApplicationData *appData)
    : mainForm_(mainForm), AppData(appData), printer_(appData->Settings) {
    // The time of a check is written to disk at once, so that the next start counts from it even
    // if this run ends badly.
    updates_ = std::make_unique<App::WebUpdateManager>(mainForm, Utils::GetProgramName(), [this](App::DateTime time) {
        AppData->Settings.LastUpdateCheck = time;
        AppData->SaveSettings();
    });
}

MainFormController::~MainFormController() = default;

// The databases come first: the user may be led to the options there, and the update check then
// goes by the frequency that he has just saved.
void MainFormController::Startup() {
    PrepareDatabasesFolder();
    RunScheduledUpdateCheck();
    printer_.Select();
}

void MainFormController::RunScheduledUpdateCheck() {
    const App::TarvomiSettings &settings = AppData->Settings;
    updates_->RunScheduledCheck(settings.UpdateCheckFrequency, settings.LastUpdateCheck, App::DateTime::Now());
}

void MainFormController::CheckForUpdatesNow() { updates_->RunInteractiveCheck(); }

void MainFormController::PrepareDatabasesFolder() {
    const std::string &folder = AppData->Settings.DatabasesFolder;
    // One that the user has chosen may lie on a disk that is missing today: an empty folder in its place helps nobody.
    if (folder == Utils::GetDefaultDatabasesFolder()) {
        Utils::ForceFolderExists(folder);
    }
    if (Utils::FolderExists(folder)) {
        MakeReferenceDatabase();
    } else if (ShowWarningBox("The databases folder seems to be an invalid path, please use Tools / Options to specify "
                              "the correct path.\n\nWould you like to do this now?",
                              App::MessageButtons::YesNo) == App::MessageResult::Yes) {
        // After OK the options build the reference database themselves; after Cancel there is none
        // in this run, unless the options are opened again.
        ShowOptions();
    }
}

void MainFormController::MakeReferenceDatabase() {
    const std::string &folder = AppData->Settings.DatabasesFolder;
    const std::string path = Domain::EPSG::ReferenceDbPath(folder);
    if (Utils::FileExists(path)) {
        const auto database = Domain::EPSG::EPSG_DB::NewReferenceDB(path, folder);
        // Goes on to the import only when the database has failed and the answer is Yes. With a
        // good one the question is never asked, since || stops at its first part.
        if (!database->HasFailed() ||
            ShowWarningBox("Coordinate reference systems are not available.\n\n" + database->GetErrorText() +
                               "\n\nWould you like to build this database anew?",
                           App::MessageButtons::YesNo) != App::MessageResult::Yes) {
            return;
        }
    }
    ProcessDialog dialog(mainForm_, "Tarvomi", std::make_unique<Domain::EPSG::ReferenceImport>(folder));
    if (!dialog.Run()) {
        ShowWarningBox("Coordinate reference systems are not available.\n\n" + dialog.GetErrorText());
    }
}

void MainFormController::LaunchTool(const Tool &tool) {
    // Null means that the tool has no window to show; then no use is recorded either.
    QWidget *form = tool.open(mainForm_, AppData);
    if (!form) {
        return;
    }
    form->setWindowIcon(Icon(tool.icon));
    ShowToolForm(form, tool.usageTag);
}

void MainFormController::ShowToolForm(QWidget *form, const char *usageTag) {
    // Nobody keeps a pointer to the window, so it has to delete itself when it is closed.
    form->setAttribute(Qt::WA_DeleteOnClose);
    PlaceFormRelativeTo(form, mainForm_);
    form->show();
    // An empty tag opens the window without a usage record. The tag is read here, so it must not
    // be null.
    if (*usageTag) {
        App::AppendUsageRecord("TARVOMI", usageTag);
    }
}

void MainFormController::ShowOptions() {
    TTarvomiSettingsForm form(mainForm_, AppData->Settings);
    if (form.exec() != QDialog::Accepted) {
        return;
    }
    // The new values count for this run even when they can't be written below.
    form.GetSettings(AppData->Settings);
    if (!AppData->SaveSettings()) {
        ShowErrorBox("Unable to save all options:\n\n" + App::GetDefaultIniPath());
    }
    const App::MailAccount account = form.EmailAccount->GetAccount();
    // Compared with the stored account first, so that OK without a change there writes nothing.
    if (std::string reason; account != App::MailAccount::Load() && !account.Save(reason)) {
        ShowErrorBox("Unable to save the email account:\n\n" + reason);
    }
    MakeReferenceDatabase(); // the databases folder may be a new one
}

void MainFormController::ShowAbout() {
    const std::string title = Utils::GetApplicationTitle();
    ShowAboutBox(mainForm_, title, {.title = title});
}

} // namespace Gui
