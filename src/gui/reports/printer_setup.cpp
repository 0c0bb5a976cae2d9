#include "gui/reports/printer_setup.h"

#include "foundation/ui_services.h"
#include "gui/base/prompt_dialog.h"
#include "gui/base/qt_ui_services.h"
#include "project/tarvomi_settings.h"

#include <algorithm>
#include <vector>

namespace Gui {

namespace {

App::TarvomiSettings *rememberingSettings = nullptr;

} // namespace

std::string CurrentPrinterName() {
    const std::vector<std::string> names = App::Ui().PrinterNames();
    const auto index = static_cast<std::size_t>(App::Ui().CurrentPrinterIndex());
    return index < names.size() ? names[index] : PdfFilePrinter;
}

void ShowPrinterSetup(QWidget *owner) {
    const DialogResult choice = ShowComboSelectionDialog(owner, "Printer Setup", "Printer:", App::Ui().PrinterNames(),
                                                         App::Ui().CurrentPrinterIndex());
    if (!choice.Ok || choice.ComboItemIndex < 0) {
        return;
    }
    const int index = App::Ui().SelectPrinter(choice.ComboItemIndex);
    if (rememberingSettings) {
        rememberingSettings->DefaultPrinter = index;
        rememberingSettings->DefaultPrinterName = choice.ComboText;
    }
}

RememberedPrinter::RememberedPrinter(App::TarvomiSettings &settings) : settings_(settings) {
    rememberingSettings = &settings;
}

RememberedPrinter::~RememberedPrinter() {
    if (rememberingSettings == &settings_) {
        rememberingSettings = nullptr;
    }
}

void RememberedPrinter::Select() {
    // The number alone would mean another printer as soon as one has come or gone.
    if (!settings_.DefaultPrinterName.empty()) {
        const std::vector<std::string> names = App::Ui().PrinterNames();
        const auto known = std::find(names.begin(), names.end(), settings_.DefaultPrinterName);
        if (known == names.end()) {
            return; // it may be back next time
        }
        settings_.DefaultPrinter = static_cast<int>(known - names.begin());
    }
    settings_.DefaultPrinter = App::Ui().SelectPrinter(settings_.DefaultPrinter);
}

} // namespace Gui
