#pragma once

#include "foundation/app_types.h"

#include <QWidget>

class QCheckBox;
class QLineEdit;
class QToolButton;

namespace Gui {

class TagCombo;

/// The "Application Options" page of the options dialog. The dialog calls `Validate` when the user presses OK, stays
/// open when that is false, and takes the edited record afterwards.
class TApplicationSettingsFrame : public QWidget {
  public:
    explicit TApplicationSettingsFrame(const App::ApplicationSettings &settings, QWidget *parent = nullptr);

    /// False after it has told the user what is wrong.
    bool Validate() const;
    /// Rows that are hidden keep the values they were given.
    App::ApplicationSettings GetSettings() const;

    TagCombo *UpdateCheckFrequencySelection;
    QLineEdit *DatabasesPath;
    QToolButton *BrowseDatabasesFolder;
    QCheckBox *UseAppDataPath;
    QCheckBox *RunApplicationAtWindowsStartup;
    QCheckBox *DiskSpaceWarningActive;
    QLineEdit *DiskSpaceWarningThreshold;

  private:
    void Arrange();
    void BrowseDatabasesFolderClick();

    QWidget *threshold_; ///< with its label
    App::ApplicationSettings settings_;
};

} // namespace Gui
