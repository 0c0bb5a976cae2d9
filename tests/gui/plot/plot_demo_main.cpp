// Opens the plot windows with made-up data, to try them by hand: plot_demo [map]

#include "gui/base/application.h"
#include "gui/base/qt_ui_services.h"
#include "tests/gui/plot/demo_map.h"

#include <memory>
#include <vector>

int main(int argc, char **argv) {
    Gui::Application application(argc, argv);
    Gui::SetLook();
    Gui::QtUiServices services;
    const auto isWanted = [](const char *name) {
        return QApplication::arguments().size() < 2 || QApplication::arguments().contains(name);
    };

    std::vector<std::unique_ptr<QWidget>> windows;
    if (isWanted("map")) {
        windows.push_back(std::make_unique<DemoMap>());
    }
    for (const auto &window : windows) {
        window->show();
    }
    return windows.empty() ? 2 : QApplication::exec();
}
