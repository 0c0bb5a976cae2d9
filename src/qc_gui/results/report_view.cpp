#include "qc_gui/results/report_view.h"

#include "foundation/files/file_utils.h"
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"
#include "gui/frames/wait_for_worker.h"
#include "gui/log/log_view.h"

namespace Gui {

TLogView *ShowReport(QWidget *owner, const ReportView &view, const std::vector<std::string> &lines) {
    auto *window = new TLogView(owner, view.path);
    window->setWindowTitle(q(view.caption));
    window->SetReadOnly(true);
    window->resize(view.width, 600);
    if (view.showsEnd) {
        window->show(); // only a visible one follows its lines
    }
    window->AddLines(lines);
    if (!view.showsEnd) {
        window->ScrollToTop();
        window->show();
    }
    return window;
}

void ShowReportFile(QWidget *owner, const ReportView &view) {
    if (TextFile file; !file.MayShow(view.path)) {
        if (!file.ErrorText().empty()) {
            ShowErrorBox(file.ErrorText());
        }
        return;
    }
    const auto report = WaitForValue(owner, "Reading " + view.path, [path = view.path] {
        std::vector<std::string> lines;
        return Utils::ReadTextFileLines(path, lines) ? std::optional(std::move(lines)) : std::nullopt;
    });
    if (report && *report) {
        ShowReport(owner, view, **report);
    } else if (report) {
        ShowErrorBox("Unable to read report file: " + view.path);
    }
}

} // namespace Gui
