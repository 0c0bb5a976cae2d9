/*
 * Keeps the name of the chosen printer for the whole program and lets the user change it. The
 * dialogs first fetch the printers' names, a wait that may end without an answer, then store the
 * choice here and in the settings that a living `RememberedPrinter` has registered.
 * `FindChosenPrinter` turns the name into the printer's data when it is time to print.
 */
#include "gui/reports/printer_setup.h"

#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/text.h"
#include "gui/controls/warning_label.h"
#include "gui/frames/wait_for_worker.h"
#include "project/tarvomi_settings.h"

#include <algorithm>
#include <exception>
#include <vector>

#include <QComboBox>
#include <QDialog>
#include <QFormLayout>
#include <QSpinBox>

namespace Gui {

namespace {

std::string chosenPrinter;
App::TarvomiSettings *rememberingSettings = nullptr;

struct Choice {
    std::vector<std::string> names;
    int current = 0;
    std::string problem; ///< why the names aren't all
};

// Errors come back as text in `problem`, so that the dialog still opens and can show them.
Choice AskForChoice(const std::string &chosen) {
    App::PrinterNames known;
    Choice choice;
    try {
        known = App::AskForPrinters();
    } catch (const std::exception &error) {
        choice.problem = error.what();
        // Without the list, the chosen printer stays on offer. The PDF entry is left out here,
        // since it is added below in either case.
        if (!chosen.empty() && chosen != PdfFilePrinter) {
            known.all.push_back(chosen);
        }
    }
    choice.names = std::move(known.all);
    choice.names.emplace_back(PdfFilePrinter);
    // The chosen printer wins, then the system's default, then index 0. With "A", "B" and the PDF
    // entry, a chosen "C" that is gone and a default "B" give 1.
    for (const std::string &wanted : {chosen, known.systemDefault}) {
        if (const auto found = std::ranges::find(choice.names, wanted); found != choice.names.end()) {
            choice.current = static_cast<int>(found - choice.names.begin());
            break;
        }
    }
    return choice;
}

/// Without `copies` it doesn't ask for them.
bool ShowPrinterDialog(QWidget *owner, const char *title, int *copies) {
    const std::optional<Choice> choice =
        WaitForValue(owner, "Asking for the printers", [chosen = chosenPrinter] { return AskForChoice(chosen); });
    if (!choice) {
        return false;
    }
    QDialog dialog(owner);
    dialog.setWindowTitle(title);
    dialog.setMinimumWidth(320);
    auto *form = new QFormLayout(&dialog);
    auto *printers = Named<QComboBox>("PrinterCombo");
    for (const std::string &name : choice->names) {
        printers->addItem(q(name));
    }
    printers->setCurrentIndex(choice->current);
    form->addRow("&Printer:", printers);
    QSpinBox *count = nullptr;
    if (copies) {
        count = Named<QSpinBox>("CopiesEdit");
        count->setRange(1, 99);
        count->setValue(*copies);
        const auto enableCopies = [=] { count->setEnabled(s(printers->currentText()) != PdfFilePrinter); };
        QObject::connect(printers, &QComboBox::currentIndexChanged, count, enableCopies);
        // The signal tells only of later changes, so the first state is set by hand.
        enableCopies();
        form->addRow("&Copies:", count);
    }
    if (!choice->problem.empty()) {
        auto *warning = new WarningLabel;
        warning->Add(choice->problem);
        form->addRow(warning);
    }
    form->addRow(MakeOkCancel(&dialog));
    if (dialog.exec() != QDialog::Accepted) {
        return false;
    }
    // Only an accepted dialog gets this far; after Cancel the printer, the settings and `copies`
    // keep their values.
    ChoosePrinter(s(printers->currentText()));
    if (rememberingSettings) {
        rememberingSettings->DefaultPrinter = printers->currentIndex();
        rememberingSettings->DefaultPrinterName = chosenPrinter;
    }
    if (copies) {
        *copies = count->value();
    }
    return true;
}

} // namespace

const std::string &ChosenPrinter() { return chosenPrinter; }

void ChoosePrinter(const std::string &name) { chosenPrinter = name; }

void ShowPrinterSetup(QWidget *owner) { ShowPrinterDialog(owner, "Printer Setup", nullptr); }

bool ShowPrintDialog(QWidget *owner, int &copies) { return ShowPrinterDialog(owner, "Print", &copies); }

// An empty result tells the caller not to print: the wait ended without an answer, or an error was
// shown. A lookup that returns no printer falls back to the PDF file.
std::optional<App::Printer> FindChosenPrinter(QWidget *owner) {
    const App::Printer pdfFile{.name = PdfFilePrinter};
    if (chosenPrinter == PdfFilePrinter) {
        return pdfFile;
    }
    try {
        const auto printer =
            WaitForValue(owner, "Asking for the printer", [name = chosenPrinter] { return App::AskForPrinter(name); });
        return printer ? printer->value_or(pdfFile) : std::optional<App::Printer>();
    } catch (const std::exception &error) {
        ShowErrorBox(std::string(error.what()) + "\n\nPrinter Setup offers others.");
        return {};
    }
}

RememberedPrinter::RememberedPrinter(App::TarvomiSettings &settings) : settings_(settings) {
    rememberingSettings = &settings;
}

RememberedPrinter::~RememberedPrinter() {
    // A newer `RememberedPrinter` may have taken over, and its settings must stay registered.
    if (rememberingSettings == &settings_) {
        rememberingSettings = nullptr;
    }
}

void RememberedPrinter::Select() { ChoosePrinter(settings_.DefaultPrinterName); }

} // namespace Gui
