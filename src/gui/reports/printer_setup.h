#pragma once

#include <string>

class QWidget;

namespace App {
struct TarvomiSettings;
}

namespace Gui {

/// The printer that print jobs go to; `PdfFilePrinter` where there is no other.
std::string CurrentPrinterName();

/// Lets the user choose it, for all windows.
void ShowPrinterSetup(QWidget *owner);
/// The same with a number of copies, before a print; false after Cancel.
bool ShowPrintDialog(QWidget *owner, int &copies);

/// While one lives, the printer that the user chooses in any window is noted in these settings.
class RememberedPrinter {
  public:
    explicit RememberedPrinter(App::TarvomiSettings &settings);
    ~RememberedPrinter();
    RememberedPrinter(const RememberedPrinter &) = delete;
    RememberedPrinter &operator=(const RememberedPrinter &) = delete;

    /// Makes the one of the settings the printer in use, if it is still there.
    void Select();

  private:
    App::TarvomiSettings &settings_;
};

} // namespace Gui
