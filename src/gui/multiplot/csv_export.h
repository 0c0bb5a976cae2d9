#pragma once

#include "foundation/process/threadable_process.h"
#include "gui/multiplot/single_plot.h"

#include <memory>
#include <string>
#include <vector>

namespace App {
class SafeFile;
}

namespace Gui {

/// In quotes where it holds the separator, a quote or a line break.
std::string CsvField(const std::string &text, char separator = ',');
/// "SP" for the label "SP:".
std::string XColumnName(const std::string &label);
/// The number of the point's shot; for a plot without shots its x.
std::string ShotText(const SinglePlot &plot, int point);
/// The point's x plus the plot's offset.
std::string TimeText(const SinglePlot &plot, int point);

/// Writes the values of plots as they are shown, a line for each point. A file that exists is replaced only by a run
/// that reaches its end. The data must stay as it is meanwhile.
class CsvExport : public App::ThreadableProcess {
  public:
    CsvExport(MultiplotView view, std::vector<int> plots, bool withTime, std::string fileName);
    ~CsvExport() override;

    void Begin() override;
    void Step() override;
    void End() override;

  private:
    void WritePlot(const SinglePlot &plot);

    MultiplotView view_;
    std::vector<int> plots_;
    bool withTime_;
    std::string fileName_;
    std::unique_ptr<App::SafeFile> file_;
    std::size_t written_ = 0;
};

} // namespace Gui
