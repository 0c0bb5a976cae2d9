#include "app/main_form.h"

#include <clocale>

#include <QApplication>

int main(int argc, char **argv) {
    QApplication application(argc, argv);
    // QApplication takes over the user's locale; numbers in survey files have a decimal point everywhere.
    std::setlocale(LC_NUMERIC, "C");
    QApplication::setStyle("Fusion");

    TMainForm mainForm;
    mainForm.show();
    return QApplication::exec();
}
