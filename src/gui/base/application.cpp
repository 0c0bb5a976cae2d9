#include "gui/base/application.h"

#include "gui/base/message_boxes.h"

#include <clocale>
#include <exception>

namespace Gui {

Application::Application(int &argc, char **argv) : QApplication(argc, argv) {
    std::setlocale(LC_NUMERIC, "C"); // QApplication takes over the user's
    setStyle("Fusion");
}

bool Application::notify(QObject *receiver, QEvent *event) {
    try {
        return QApplication::notify(receiver, event);
    } catch (const std::exception &error) {
        ShowErrorBox(error.what());
    }
    return true;
}

} // namespace Gui
