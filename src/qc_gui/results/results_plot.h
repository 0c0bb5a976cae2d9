#pragma once

#include "p1/files/p1_file_details.h"
#include "project/qc_type.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

class QWidget;

namespace Gui {

class DatabaseProgressBar;

struct QCPlotRequest {
    std::string databaseFolder;
    std::string outputFolder; ///< for what the user saves from the plot
    Domain::P1FileDetails line;
    Domain::QCType type = Domain::QCType::Offsets;
    std::vector<bool> plotFlags = {}; ///< the series that were chosen last time; empty for all
    /// Gets the user's new choice, before `Plot` returns.
    std::function<void(const std::vector<bool> &)> keepPlotFlags = {};
    std::string exclusiveSeries = {}; ///< one that can only be plotted alone
    std::string errorHeading = {};    ///< stands before the text of a failure
};

/// Turns the stored results of a line into plot windows. A member of the window that owns them:
///     QCResultsPlot plot_{this, DBProgressBar};
///     plot_.Plot({.databaseFolder = ..., .outputFolder = ..., .line = line, .type = QCType::Offsets});
class QCResultsPlot {
  public:
    /// The bar may be null.
    QCResultsPlot(QWidget *owner, DatabaseProgressBar *bar);
    ~QCResultsPlot();

    /// Asks for receivers and series, and returns while a worker reads them; then the plot opens, or an error box.
    void Plot(QCPlotRequest request);
    bool IsReading() const;
    /// No plot opens for what is still being read. The destructor does the same.
    void Stop();

  private:
    class Reads;

    QWidget *owner_;
    DatabaseProgressBar *bar_;
    std::unique_ptr<Reads> reads_;
};

} // namespace Gui
