#include "app/main_form.h"
#include "foundation/files/paths.h"
#include "gui/base/application.h"
#include "gui/base/icons.h"
#include "gui/base/qt_ui_services.h"

#include <cstdio>
#include <string_view>

int main(int argc, char **argv) {
    Gui::Application application(argc, argv);
    Gui::Application::setWindowIcon(Gui::Icon("tarvomi"));
    const Gui::QtUiServices services;

    if (argc > 1 && argv[1][0] == '-') { // Qt has taken its own options
        const std::string_view option = argv[1];
        const bool isHelp = option == "--help" || option == "-h";
        std::fputs("Usage: tarvomi [PROJECT_FILE]\n", isHelp ? stdout : stderr);
        return isHelp ? 0 : 2;
    }

    // A relative path means the folder that the user has started the program in, so it is resolved first.
    const std::string projectFile = argc > 1 ? Utils::ExpandFullPath(argv[1]) : std::string();
    Utils::SetCurrentDirToProgramFolder();

    TMainForm mainForm(projectFile);
    mainForm.show();
    return Gui::Application::exec();
}
