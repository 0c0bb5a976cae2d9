/*
 * Turns the missing nodes into report lines and hands them to the logger or, without one, to a new
 * log window that belongs to the owner. That window is filled at once but stays hidden until the
 * owner's window is on screen.
 */
#include "qc_gui/nodes/missing_nodes_report.h"

#include "foundation/log/logger.h"
#include "gui/base/forms.h"
#include "gui/log/log_view.h"
#include "qc/config/missing_nodes.h"

#include <QTimer>
#include <QWindow>

namespace Gui {

void ReportMissingConfigNodes(QWidget *owner, const std::string &heading,
                              const std::vector<Domain::P1Node> &missingNodes, App::Logger *logger) {
    const std::vector<std::string> lines = Domain::MissingConfigNodesReport(heading, missingNodes);
    if (lines.empty()) {
        return;
    }
    if (logger) {
        return logger->InfoLines(lines);
    }
    constexpr int CascadeStep = 40;
    // Counted before the new window joins the owner's children, so reports step down: the first at
    // 0, the second at 40.
    const auto earlier = static_cast<int>(owner->findChildren<QWidget *>("LogView", Qt::FindDirectChildrenOnly).size());
    auto *window = new TLogView(owner);
    window->setWindowFlag(Qt::Dialog); // which the desktop keeps in front of its owner
    window->setWindowTitle("NODE CONFIG Warning");
    window->AddLines(lines);
    window->ScrollToTop();
    // An editor reports while it is about to be shown, and would come up over this window.
    auto *waiting = new QTimer(window);
    // Asks again every 20 ms. The timer is a child of the new window, so destroying that window
    // ends the polling too.
    QObject::connect(waiting, &QTimer::timeout, window, [waiting, window, owner, earlier] {
        const QWindow *shown = owner->window()->windowHandle();
        if (!shown || !shown->isExposed()) {
            return;
        }
        waiting->stop();
        PlaceFormRightOf(window, owner, 0, earlier * CascadeStep);
        window->show();
        window->raise();
        window->activateWindow();
    });
    waiting->start(20);
}

} // namespace Gui
