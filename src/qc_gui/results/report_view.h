#pragma once

#include <string>
#include <vector>

class QWidget;
class TLogView;

namespace Gui {

struct ReportView {
    std::string caption;
    std::string path; ///< the file or folder that Save As proposes
    int width = 1000;
    bool showsEnd = false; ///< for a log, whose news is there
};

/// Opens a window of its own on a report or a log.
TLogView *ShowReport(QWidget *owner, const ReportView &view, const std::vector<std::string> &lines);
/// The same for the file `view.path`, which a worker reads.
void ShowReportFile(QWidget *owner, const ReportView &view);

} // namespace Gui
