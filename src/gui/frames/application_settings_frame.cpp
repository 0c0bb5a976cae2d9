/*
 * Shows an `ApplicationSettings` record as a page of controls and gives an edited copy back. The
 * constructor lays out the page, fills it from the record and then connects the signals;
 * `Validate` and `GetSettings` read the controls later. `settings_` keeps the record as it was
 * given: its show flags decide which rows are visible, checked and read back, and its values stand
 * in for what can't be edited.
 */
#include "gui/frames/application_settings_frame.h"

#include "foundation/files/paths.h"
#include "gui/base/control_values.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"
#include "gui/controls/tag_combo.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QToolButton>

namespace Gui {

TApplicationSettingsFrame::TApplicationSettingsFrame(const App::ApplicationSettings &settings, QWidget *parent)
    : QWidget(parent), UpdateCheckFrequencySelection(Named<TagCombo>("UpdateCheckFrequencySelection")),
      DatabasesPath(Named<QLineEdit>("DatabasesPath")),
      BrowseDatabasesFolder(Named<QToolButton>("BrowseDatabasesFolder")),
      UseAppDataPath(Named<QCheckBox>("UseAppDataPath", "Use AppData path for settings files")),
      RunApplicationAtWindowsStartup(Named<QCheckBox>("RunApplicationAtWindowsStartup", "Run at Windows startup")),
      DiskSpaceWarningActive(Named<QCheckBox>("DiskSpaceWarningActive", "Monitor hard disk usage")),
      DiskSpaceWarningThreshold(Named<QLineEdit>("DiskSpaceWarningThreshold")), settings_(settings) {
    setObjectName("ApplicationSettingsFrame");
    // Has to come before the rest: it creates `threshold_`, which `showThreshold` uses below.
    Arrange();

    // The tag is the position in this list, Always 0 to Never 4, and it is what
    // `updateCheckFrequency` holds. A new entry in the middle would change the meaning of stored
    // settings.
    int tag = 0;
    for (const char *frequency : {"Always", "Daily", "Weekly", "Monthly", "Never"}) {
        UpdateCheckFrequencySelection->AddItem(frequency, tag++);
    }
    UpdateCheckFrequencySelection->SelectByTag(settings.updateCheckFrequency, 0);
    SetControlText(DatabasesPath, settings.databasesFolder);
    UseAppDataPath->setChecked(settings.useAppDataPath);
    RunApplicationAtWindowsStartup->setChecked(settings.runAtStartup);
    DiskSpaceWarningActive->setChecked(settings.diskSpaceWarningActive);
    SetControlTextInt(DiskSpaceWarningThreshold, settings.diskSpaceWarningThreshold);

    connect(BrowseDatabasesFolder, &QToolButton::clicked, this, [this] { BrowseDatabasesFolderClick(); });
    // The threshold depends on two things: the disk usage row must be shown at all, and its box
    // must be ticked.
    const auto showThreshold = [this] {
        threshold_->setVisible(settings_.showDiskUsagePanel && DiskSpaceWarningActive->isChecked());
    };
    // Called once by hand, because the box got its state before the signal was connected.
    showThreshold();
    connect(DiskSpaceWarningActive, &QCheckBox::toggled, this, showThreshold);
}

void TApplicationSettingsFrame::Arrange() {
    auto *updatesLabel = new QLabel("Check for Updates:");
    updatesLabel->setBuddy(UpdateCheckFrequencySelection);
    auto *databasesLabel = new QLabel("Databases Folder:");
    databasesLabel->setBuddy(DatabasesPath);
    BrowseDatabasesFolder->setText("...");
    BrowseDatabasesFolder->setToolTip("Select Databases Folder");
    AcceptIntegers(DiskSpaceWarningThreshold);
    // Room for about six digits; the field would otherwise stretch along the row.
    DiskSpaceWarningThreshold->setMaximumWidth(DiskSpaceWarningThreshold->fontMetrics().horizontalAdvance("000000"));
    // One widget around label and field, so that a single `setVisible` hides or shows both.
    threshold_ = new QWidget;
    auto *thresholdLabel = new QLabel("Warning threshold (%)");
    thresholdLabel->setBuddy(DiskSpaceWarningThreshold);
    auto *thresholdRow = new QHBoxLayout(threshold_);
    thresholdRow->setContentsMargins(0, 0, 0, 0);
    thresholdRow->addWidget(thresholdLabel);
    thresholdRow->addWidget(DiskSpaceWarningThreshold);

    auto *diskRow = new QHBoxLayout;
    diskRow->addWidget(DiskSpaceWarningActive);
    diskRow->addSpacing(16);
    diskRow->addWidget(threshold_);
    diskRow->addStretch();

    auto *group = new QGroupBox("Application Options");
    auto *rows = new QGridLayout(group);
    rows->addWidget(updatesLabel, 0, 0);
    rows->addWidget(UpdateCheckFrequencySelection, 0, 1, Qt::AlignLeft);
    rows->addWidget(databasesLabel, 1, 0);
    rows->addWidget(DatabasesPath, 1, 1);
    rows->addWidget(BrowseDatabasesFolder, 1, 2);
    rows->addWidget(UseAppDataPath, 2, 0, 1, 3);
    rows->addWidget(RunApplicationAtWindowsStartup, 3, 0, 1, 3);
    rows->addLayout(diskRow, 4, 0, 1, 3);
    rows->setColumnStretch(1, 1);
    // Row 5 is empty and takes the spare height, which keeps rows 0 to 4 together at the top.
    rows->setRowStretch(5, 1);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(group);

    // Label, field and button go together, or a caption would stay behind. `threshold_` isn't set
    // here, as its visibility also depends on the tick and is left to the constructor.
    SetControlsVisible({databasesLabel, DatabasesPath, BrowseDatabasesFolder}, settings_.showDatabasesPanel);
    UseAppDataPath->setVisible(settings_.showAppDataPanel);
    RunApplicationAtWindowsStartup->setVisible(settings_.showStartupPanel);
    DiskSpaceWarningActive->setVisible(settings_.showDiskUsagePanel);
}

// Goes on after a failed check, so the user may get more than one message in a single call. Hidden
// rows are passed over: the user would be told of a value that can't be reached on this page.
bool TApplicationSettingsFrame::Validate() const {
    bool valid = HasAllNumbers(this);
    const std::string folder = s(DatabasesPath->text());
    if (settings_.showDatabasesPanel && !Utils::FolderExists(folder)) {
        ShowErrorBox("Unable to find database directory:\n\n" + folder);
        valid = false;
    }
    // 99 passes and 100 doesn't. Text that isn't a number counts as 0 here and so passes this
    // test. With the box unticked the threshold isn't compared.
    if (settings_.showDiskUsagePanel && DiskSpaceWarningActive->isChecked() &&
        ControlTextToIntDef(DiskSpaceWarningThreshold, 0) >= 100) {
        ShowErrorBox("Please enter a disk warning threshold less than 100%");
        valid = false;
    }
    return valid;
}

App::ApplicationSettings TApplicationSettingsFrame::GetSettings() const {
    // Starts from the record as given, so fields without a control on this page come back
    // unchanged.
    App::ApplicationSettings settings = settings_;
    // Read without asking the flag: a hidden field still holds the folder that the constructor put
    // there.
    settings.databasesFolder = ControlTextTrimmed(DatabasesPath);
    settings.updateCheckFrequency = UpdateCheckFrequencySelection->GetSelectedTag();
    if (settings.showAppDataPanel) {
        settings.useAppDataPath = UseAppDataPath->isChecked();
    }
    if (settings.showStartupPanel) {
        settings.runAtStartup = RunApplicationAtWindowsStartup->isChecked();
    }
    if (settings.showDiskUsagePanel) {
        settings.diskSpaceWarningActive = DiskSpaceWarningActive->isChecked();
        // An unreadable number leaves the old threshold: with 90 before and an empty field, 90 is
        // returned.
        settings.diskSpaceWarningThreshold =
            ControlTextToIntDef(DiskSpaceWarningThreshold, settings.diskSpaceWarningThreshold);
    }
    return settings;
}

void TApplicationSettingsFrame::BrowseDatabasesFolderClick() {
    std::string folder;
    // The dialog starts from the folder now in the field, even one just typed. When it is
    // cancelled the field stays as it was; a chosen folder reaches the caller only through
    // `GetSettings`.
    if (ShowSelectFolderDialog({.Title = "Select Databases Folder", .DefaultFolder = ControlTextTrimmed(DatabasesPath)},
                               folder)) {
        SetControlText(DatabasesPath, folder);
    }
}

} // namespace Gui
