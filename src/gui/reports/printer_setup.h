#pragma once

#include "reports/print_system.h"

#include <optional>
#include <string>

class QWidget;

namespace App {
struct TarvomiSettings;
}

namespace Gui {

/// The last one in the list of printers, which is always there.
inline constexpr char PdfFilePrinter[] = "PDF File";

/// The printer that the user has chosen, for all windows. Empty for the system's default printer, or `PdfFilePrinter`
/// where there is none.
const std::string &ChosenPrinter();
void ChoosePrinter(const std::string &name);

/// These ask the print system, and return nothing or false when the user cancels.
///
/// Lets the user choose the printer.
void ShowPrinterSetup(QWidget *owner);
/// The same with a number of copies, before a print; false after Cancel.
bool ShowPrintDialog(QWidget *owner, int &copies);
/// The printer and its paper, for a `PrintJob`; A4 for "PDF File". Nothing when the user, who is told the reason, can't
/// print there.
std::optional<App::Printer> FindChosenPrinter(QWidget *owner);

/// While one lives, the printer that the user chooses in any window is noted in these settings.
class RememberedPrinter {
  public:
    explicit RememberedPrinter(App::TarvomiSettings &settings);
    ~RememberedPrinter();
    RememberedPrinter(const RememberedPrinter &) = delete;
    RememberedPrinter &operator=(const RememberedPrinter &) = delete;

    /// Makes the one of the settings the chosen one. Whether it is still there shows when something is printed.
    void Select();

  private:
    App::TarvomiSettings &settings_;
};

} // namespace Gui
