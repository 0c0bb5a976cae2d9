#include "app/main_form.h"

TMainForm::TMainForm() {
    setObjectName("TMainForm");
    setWindowTitle("Tarvomi");
    resize(640, 420);
}
