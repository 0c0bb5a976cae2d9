/*
 * Opens read-only text windows, titled and sized from a ReportView, either on lines already in
 * memory or on a file that is loaded first. Both entry points build the window through MakeWindow
 * and show it only once it holds its text.
 */
#include "qc_gui/results/report_view.h"

#include "gui/base/message_boxes.h"
#include "gui/base/text.h"
#include "gui/log/log_view.h"

namespace Gui {

namespace {

TLogView *MakeWindow(QWidget *owner, const ReportView &view) {
    auto *window = new TLogView(owner, view.path);
    window->setWindowTitle(q(view.caption));
    window->SetReadOnly(true);
    window->resize(view.width, 600);
    return window;
}

} // namespace

TLogView *ShowReport(QWidget *owner, const ReportView &view, const std::vector<std::string> &lines) {
    TLogView *window = MakeWindow(owner, view);
    window->AddLines(lines);
    window->ScrollToTop();
    window->show();
    return window;
}

void ShowReportFile(QWidget *owner, const ReportView &view) {
    TLogView *const window = MakeWindow(owner, view);
    const TextFile::Outcome outcome = window->LoadFile(view.path);
    if (outcome != TextFile::Outcome::Loaded) {
        // The window has not been shown yet and would otherwise live on unseen as a child of its
        // owner.
        delete window;
        if (outcome == TextFile::Outcome::Missing) {
            ShowErrorBox("Unable to read report file: " + view.path);
        }
        return;
    }
    window->show();
    if (view.showsEnd) {
        window->ScrollToEnd();
    }
}

} // namespace Gui
