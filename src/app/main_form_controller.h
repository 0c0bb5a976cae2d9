#pragma once

#include "gui/reports/printer_setup.h"

#include <memory>

class QWidget;

namespace App {
class ApplicationData;
class WebUpdateManager;
} // namespace App

namespace Gui {

struct Tool;

/// What the main form does besides showing its window and the project: checks at the start, tools, options, the
/// printer. Keeps no list of the windows that it opens; they belong to the main form.
class MainFormController {
  public:
    MainFormController(QWidget *mainForm, App::ApplicationData *appData);
    ~MainFormController();

    void Startup();
    /// Opens one more window of the tool, beside the main form.
    void LaunchTool(const Tool &tool);
    void ShowOptions();
    void CheckForUpdatesNow();
    void ShowAbout();

  private:
    void PrepareDatabasesFolder();
    /// Unless the databases folder holds one.
    void MakeReferenceDatabase();
    void RunScheduledUpdateCheck();
    void ShowToolForm(QWidget *form, const char *usageTag);

    QWidget *mainForm_;
    App::ApplicationData *AppData;
    RememberedPrinter printer_;
    std::unique_ptr<App::WebUpdateManager> updates_;
};

} // namespace Gui
