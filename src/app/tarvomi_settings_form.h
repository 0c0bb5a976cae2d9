#pragma once

#include <QDialog>

class QCheckBox;

namespace App {
struct TarvomiSettings;
}

namespace Gui {

class MailAccountFrame;
class TApplicationSettingsFrame;

/// The Options dialog. Changes nothing itself: take the values with `GetSettings` after OK.
class TTarvomiSettingsForm : public QDialog {
  public:
    TTarvomiSettingsForm(QWidget *owner, const App::TarvomiSettings &settings);

    /// Changes only what the dialog shows.
    void GetSettings(App::TarvomiSettings &settings) const;
    void accept() override;

    TApplicationSettingsFrame *ApplicationSettings;
    QCheckBox *LaunchQCModuleAtStartup;
    QCheckBox *DefaultToP190;
    MailAccountFrame *EmailAccount; ///< shows the stored one, which has a file of its own
};

} // namespace Gui
