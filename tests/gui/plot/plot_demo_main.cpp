// Opens the plot windows with made-up data, to try them by hand: plot_demo [map] [nodes] [receivers] [trend] [bars]

#include "gui/base/application.h"
#include "gui/base/qt_ui_services.h"
#include "gui/multiplot/multiplot.h"
#include "tests/gui/multiplot/demo_plots.h"
#include "tests/gui/plot/demo_map.h"

#include <iostream>
#include <memory>
#include <vector>

#include <QLabel>
#include <QToolButton>

int main(int argc, char **argv) {
    Gui::Application application(argc, argv);
    Gui::SetLook();
    Gui::QtUiServices services;
    // Without arguments the list holds just the program's own name, so its size is 1 and each
    // window is wanted; otherwise a window needs its name among the arguments.
    const auto isWanted = [](const char *name) {
        return QApplication::arguments().size() < 2 || QApplication::arguments().contains(name);
    };

    // Declared after application, so that these widgets are destroyed before it, as Qt requires.
    std::vector<std::unique_ptr<QWidget>> windows;
    if (isWanted("map")) {
        windows.push_back(std::make_unique<DemoMap>());
    }
    for (const auto &window : windows) {
        window->show();
    }

    // Lambdas without captures convert to plain function pointers, which lets all four rows share
    // one type.
    const std::pair<const char *, Gui::multiplot_parms_struct (*)()> multiplots[] = {
        {"nodes", [] { return DemoPlots::Nodes(); }},
        {"receivers", [] { return DemoPlots::Receivers(); }},
        {"trend", DemoPlots::Trend},
        {"bars", DemoPlots::Bars}};
    for (const auto &[name, content] : multiplots) {
        if (!isWanted(name)) {
            continue;
        }
        auto *window = new TMultiplot(nullptr);
        window->SetParms(content());
        // Comparing the pointers picks out the trend row, the one window that gets its own point
        // texts and label.
        if (content == DemoPlots::Trend) {
            window->SetPointTexts({"L1001", "L1009", "L1017", "L1025"}, std::vector<std::string>(4));
            window->Shot_TimeBtn->setEnabled(false);
            window->TimeLabel->setText("Line:");
        }
        window->show();
    }
    // Arguments that match no name, as in "plot_demo maps", open nothing, and exec would then wait
    // without a window to close.
    if (QApplication::topLevelWidgets().isEmpty()) {
        std::cerr << "Usage: plot_demo [map] [nodes] [receivers] [trend] [bars]\n";
        return 2;
    }
    return QApplication::exec();
}
