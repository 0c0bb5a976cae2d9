#pragma once

#include <QApplication>

namespace Gui {

/// QApplication for this program: numbers keep their decimal point whatever the user's locale, and an exception that
/// leaves the handler of an event is shown as an error message, after which the program goes on.
class Application : public QApplication {
  public:
    Application(int &argc, char **argv);
    bool notify(QObject *receiver, QEvent *event) override;
};

/// The program's style and colours. Tests set them too, so that their pictures show what users see.
void SetLook();

} // namespace Gui
