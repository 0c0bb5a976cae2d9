#include "gui/reports/printer_setup.h"

#include "foundation/ui_services.h"
#include "gui/base/named.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/prompt_dialog.h"
#include "gui/base/qt_ui_services.h"
#include "gui/base/text.h"
#include "project/tarvomi_settings.h"

#include <algorithm>
#include <vector>

#include <QComboBox>
#include <QFormLayout>
#include <QSpinBox>

namespace Gui {

namespace {

App::TarvomiSettings *rememberingSettings = nullptr;

void UsePrinter(int index, const std::string &name) {
    index = App::Ui().SelectPrinter(index);
    if (rememberingSettings) {
        rememberingSettings->DefaultPrinter = index;
        rememberingSettings->DefaultPrinterName = name;
    }
}

} // namespace

std::string CurrentPrinterName() {
    const std::vector<std::string> names = App::Ui().PrinterNames();
    const auto index = static_cast<std::size_t>(App::Ui().CurrentPrinterIndex());
    return index < names.size() ? names[index] : PdfFilePrinter;
}

void ShowPrinterSetup(QWidget *owner) {
    const DialogResult choice = ShowComboSelectionDialog(owner, "Printer Setup", "Printer:", App::Ui().PrinterNames(),
                                                         App::Ui().CurrentPrinterIndex());
    if (choice.Ok && choice.ComboItemIndex >= 0) {
        UsePrinter(choice.ComboItemIndex, choice.ComboText);
    }
}

bool ShowPrintDialog(QWidget *owner, int &copies) {
    QDialog dialog(owner);
    dialog.setWindowTitle("Print");
    dialog.setMinimumWidth(320);
    auto *printers = Named<QComboBox>("PrinterCombo");
    for (const std::string &name : App::Ui().PrinterNames()) {
        printers->addItem(q(name));
    }
    printers->setCurrentIndex(App::Ui().CurrentPrinterIndex());
    auto *count = Named<QSpinBox>("CopiesEdit");
    count->setRange(1, 99);
    count->setValue(copies);
    const auto enableCopies = [=] { count->setEnabled(s(printers->currentText()) != PdfFilePrinter); };
    QObject::connect(printers, &QComboBox::currentIndexChanged, count, enableCopies);
    enableCopies();

    auto *form = new QFormLayout(&dialog);
    form->addRow("&Printer:", printers);
    form->addRow("&Copies:", count);
    form->addRow(MakeOkCancel(&dialog));
    if (dialog.exec() != QDialog::Accepted) {
        return false;
    }
    UsePrinter(printers->currentIndex(), s(printers->currentText()));
    copies = count->value();
    return true;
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
