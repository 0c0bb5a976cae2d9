#include "app/main_form.h"
#include "foundation/files/paths.h"
#include "gui/base/application.h"
#include "gui/base/icons.h"
#include "gui/base/qt_ui_services.h"

int main(int argc, char **argv) {
    Gui::Application application(argc, argv);
    Gui::Application::setWindowIcon(Gui::Icon("tarvomi"));
    const Gui::QtUiServices services;

    // A relative path means the folder that the user has started the program in, so it is resolved first.
    const std::string projectFile = argc > 1 ? Utils::ExpandFullPath(argv[1]) : std::string();
    Utils::SetCurrentDirToProgramFolder();

    TMainForm mainForm(projectFile);
    mainForm.show();
    return Gui::Application::exec();
}
