#include "tests/support/temp_folder.h"

#include <cstdlib>
#include <ctime>

#include <gtest/gtest.h>

#ifdef QT_WIDGETS_LIB
#include "gui/base/application.h"

#include <clocale>

#include <QApplication>
#endif

#ifdef __SANITIZE_ADDRESS__
// Memory that these libraries keep until the program ends.
extern "C" const char *__lsan_default_suppressions() {
    return "leak:libfontconfig.so\nleak:libpango\nleak:libglib-2.0.so\n";
}
extern "C" const char *__lsan_default_options() { return "print_suppressions=0"; }
#endif
#ifdef __SANITIZE_THREAD__
// GLib has locks that the sanitizer can't see. Under one of them Pango lends the same buffer of
// HarfBuzz to all threads.
extern "C" const char *__tsan_default_suppressions() {
    return "called_from_lib:libglib-2.0.so\ncalled_from_lib:libgobject-2.0.so\ncalled_from_lib:libfontconfig.so\n"
           "race:libpango\nmutex:libpango\nrace:libharfbuzz\n";
}
#endif

// Test programs start from the top folder of the checkout. What is set here can be overridden from outside:
// QT_QPA_PLATFORM=xcb shows the windows.
int main(int argc, char **argv) {
    const TempFolder home; // nothing is read from or written into the real one
    setenv("HOME", home.Path().c_str(), 1);
    unsetenv("XDG_DATA_HOME");
    unsetenv("XDG_CONFIG_HOME");
    setenv("XDG_RUNTIME_DIR", home.Path().c_str(), 0); // otherwise Qt makes a folder beside it
    // Our servers are on the loopback. A check for updates that would go anywhere else ends at a closed port of it.
    setenv("no_proxy", "127.0.0.1,localhost", 1);
    setenv("https_proxy", "http://127.0.0.1:1", 1);
    setenv("CUPS_SERVER", "127.0.0.1:1", 1); // nobody's printer
#ifdef __SANITIZE_THREAD__
    // Without TZ the C library reads the zone anew at each use, under a lock that the sanitizer can't see either.
    setenv("TZ", ":/etc/localtime", 0);
    tzset();
#endif
    testing::InitGoogleTest(&argc, argv);
#ifdef QT_WIDGETS_LIB
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    QApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C");
    Gui::SetLook();
#endif
    return RUN_ALL_TESTS();
}
