/*
 * Builds the Options dialog from a settings object and hands the edited values back on request.
 * The constructor copies the settings into the widgets, except for the mail account, which is
 * loaded separately. Accepting runs the validation of the application settings frame first and
 * closes the dialog only if that passes. The settings passed to the constructor are never written
 * to, so a caller that drops the dialog without calling GetSettings keeps its old values.
 */
#include "app/tarvomi_settings_form.h"

#include "app/mail_account_frame.h"
#include "gui/base/named.h"
#include "gui/base/ok_cancel.h"
#include "gui/frames/application_settings_frame.h"
#include "project/tarvomi_settings.h"
#include "reports/net/mail_account.h"

#include <QCheckBox>
#include <QGroupBox>
#include <QVBoxLayout>

namespace Gui {

namespace {

// The layout is installed on the group by its constructor, and adding the content makes the group
// its Qt parent. The group itself has no parent until the caller puts it into a layout of its own.
QGroupBox *GroupAround(const char *caption, QWidget *content) {
    auto *group = new QGroupBox(caption);
    (new QVBoxLayout(group))->addWidget(content);
    return group;
}

} // namespace

TTarvomiSettingsForm::TTarvomiSettingsForm(QWidget *owner, const App::TarvomiSettings &settings)
    : QDialog(owner), ApplicationSettings(new TApplicationSettingsFrame(
                          {.showStartupPanel = true,
                           .showDiskUsagePanel = true,
                           .databasesFolder = settings.DatabasesFolder,
                           .updateCheckFrequency = settings.UpdateCheckFrequency,
                           .runAtStartup = settings.RunAtWindowsStartup,
                           .diskSpaceWarningActive = settings.DiskSpaceWarningActive,
                           .diskSpaceWarningThreshold = settings.DiskSpaceWarningThreshold})),
      LaunchQCModuleAtStartup(Named<QCheckBox>("LaunchQCModuleAtStartup", "Launch QC module at application startup")),
      DefaultToP190(Named<QCheckBox>("DefaultToP190", "Assume P190 if file format not recognised")),
      EmailAccount(new MailAccountFrame(App::MailAccount::Load())) {
    setObjectName("TTarvomiSettingsForm");
    setWindowTitle("Options");
    LaunchQCModuleAtStartup->setChecked(settings.QCSettings.LaunchModuleAtStartup);
    DefaultToP190->setChecked(settings.DefaultToP190);
    DefaultToP190->setToolTip("If not checked, you will be asked to choose the format for any unrecognised files");

    auto *column = new QVBoxLayout(this);
    column->addWidget(ApplicationSettings);
    column->addWidget(GroupAround("Module Options", LaunchQCModuleAtStartup));
    column->addWidget(GroupAround("Process Options", DefaultToP190));
    column->addWidget(EmailAccount);
    column->addStretch();
    column->addWidget(MakeOkCancel(this));
    // Comes last because the height is taken from the size hint, which depends on the widgets
    // added above.
    resize(620, sizeHint().height());
}

// If validation fails the base method isn't called, so the dialog stays open with the user's input
// intact.
void TTarvomiSettingsForm::accept() {
    if (ApplicationSettings->Validate()) {
        QDialog::accept();
    }
}

// Overwrites fields in place, so pass the full current settings: whatever isn't assigned here
// keeps its value. The mail account is not among the values copied.
void TTarvomiSettingsForm::GetSettings(App::TarvomiSettings &settings) const {
    const App::ApplicationSettings edited = ApplicationSettings->GetSettings();
    settings.UpdateCheckFrequency = edited.updateCheckFrequency;
    settings.DatabasesFolder = edited.databasesFolder;
    settings.RunAtWindowsStartup = edited.runAtStartup;
    settings.DiskSpaceWarningActive = edited.diskSpaceWarningActive;
    settings.DiskSpaceWarningThreshold = edited.diskSpaceWarningThreshold;
    settings.QCSettings.LaunchModuleAtStartup = LaunchQCModuleAtStartup->isChecked();
    settings.DefaultToP190 = DefaultToP190->isChecked();
}

} // namespace Gui
