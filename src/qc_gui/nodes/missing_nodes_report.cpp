#include "qc_gui/nodes/missing_nodes_report.h"

#include "foundation/log/logger.h"
#include "gui/base/forms.h"
#include "gui/log/log_view.h"
#include "qc/config/missing_nodes.h"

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
    auto *window = new TLogView(owner);
    window->setWindowTitle("NODE CONFIG Warning");
    window->AddLines(lines);
    window->ScrollToTop();
    PlaceFormRightOf(window, owner, 0, 0);
    window->show();
}

} // namespace Gui
