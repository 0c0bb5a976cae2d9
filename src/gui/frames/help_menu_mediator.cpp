/*
 * Builds the menu once, in the constructor: documents first, then online services if wanted, then
 * updates and About. A document entry opens its file itself through `App::Ui()`. The other entries
 * call the observer, which has to live as long as this object unless it is null.
 */
#include "gui/frames/help_menu_mediator.h"

#include "foundation/files/paths.h"
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"

#include <QAction>
#include <QMenu>

namespace Gui {

HelpMenuMediator::HelpMenuMediator(std::string_view prefix, QMenu *menu, Observer *observer, const Options &options)
    : menu_(menu) {
    const std::string name(prefix);
    // Takes the observer's method as a member pointer, so one lambda serves all three entries.
    // With a null observer the entry is there but does nothing.
    const auto addObserved = [this, observer](const char *caption, void (Observer::*chosen)()) {
        QAction *item = menu_->addAction(caption);
        connect(item, &QAction::triggered, this, [observer, chosen] {
            if (observer) {
                (observer->*chosen)();
            }
        });
        return item;
    };
    menu_->clear();
    menu_->setToolTipsVisible(true);
    if (options.showManual) {
        AddDocument("&Manual", "Manual/" + name + "_Manual.pdf");
    }
    if (options.showCrsManual) {
        AddDocument("&CRS Manual", "Manual/CRS_Manual.pdf");
    }
    if (options.showMultiplotManual) {
        AddDocument("M&ultiplot Manual", "Manual/MultiPlot_Manual.pdf");
    }
    AddDocument("&Release Notes", name + "_Release.pdf");
    if (options.showOnlineServices) {
        menu_->addSeparator();
        OnlineServicesItem = addObserved("&Online Services", &Observer::OnOnlineServices);
    }
    menu_->addSeparator();
    CheckForUpdatesItem = addObserved("Check &For Updates", &Observer::OnCheckForUpdates);
    AboutItem = addObserved("&About", &Observer::OnAbout);
}

void HelpMenuMediator::AddDocument(const char *caption, const std::string &path) {
    const std::string file = Utils::CombinePath(Utils::GetProgramFolder(), path);
    const std::string missing = "Unable to find file:\n\n" + file;
    QAction *item = menu_->addAction(caption);
    // This check runs only once, so a file that arrives later stays disabled until the menu is
    // built again. The one at the click catches a file that has gone since.
    if (!Utils::FileExists(file)) {
        item->setEnabled(false);
        item->setToolTip(q(missing));
    }
    connect(item, &QAction::triggered, this, [file, missing] {
        if (!Utils::FileExists(file)) {
            ShowErrorBox(missing);
        } else if (!App::Ui().OpenExternally(file)) {
            ShowErrorBox("Unable to open file:\n\n" + file);
        }
    });
}

} // namespace Gui
