#pragma once

#include "gui/reports/printer_setup.h"

class QWidget;

namespace App {
class ApplicationData;
}

namespace Gui {

struct Tool;

/// What the main form does besides showing its window and the project: checks at the start, tools, options, the
/// printer. Keeps no list of the windows that it opens; they belong to the main form.
class MainFormController {
  public:
    MainFormController(QWidget *mainForm, App::ApplicationData *appData);

    void Startup();
    /// Opens one more window of the tool, beside the main form.
    void LaunchTool(const Tool &tool);
    void ShowOptions();
    void ShowAbout();

  private:
    void PrepareDatabasesFolder();
    /// Unless the databases folder holds one.
    void MakeReferenceDatabase();
    void ShowToolForm(QWidget *form, const char *usageTag);

    QWidget *mainForm_;
    App::ApplicationData *AppData;
    RememberedPrinter printer_;
};

} // namespace Gui
