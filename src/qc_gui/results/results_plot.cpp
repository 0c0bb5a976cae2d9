/*
 * Takes a plot request through the receiver and series dialogs, then has a worker read the data,
 * and opens a plot window or an error box. The dialogs fill a QCPlotSelection, which goes into the
 * queue of Reads together with a progress object. Reads keeps these progress objects in the order
 * of the requests, so that it can tell whether work is under way and stop it.
 */
#include "qc_gui/results/results_plot.h"

#include "gui/base/message_boxes.h"
#include "gui/base/run_dialog.h"
#include "gui/frames/background_queue.h"
#include "gui/frames/wait_for_worker.h"
#include "gui/multiplot/multiplot.h"
#include "qc/store/qc_series.h"
#include "qc/view/plot_data.h"
#include "qc_gui/results/database_progress_bar.h"
#include "qc_gui/results/multiplot_content.h"
#include "qc_gui/results/plot_selection_forms.h"

namespace Gui {

namespace {

struct PlotRead {
    Domain::QCPlotSelection selection;
    std::string outputFolder;
    std::string errorHeading;
    std::shared_ptr<DatabaseProgress> progress;
};

// An empty error means that the content can be shown.
struct PlotOutcome {
    MultiplotContent content;
    std::string error;
};

// Runs on the worker, and builds the window's content there too. Running out of memory becomes an
// error text like a failed read.
PlotOutcome Read(const PlotRead &read) {
    try {
        Domain::QCLinePlots plots = Domain::ReadLinePlots(read.selection, read.progress.get());
        if (!plots.error.empty()) {
            return {{}, read.errorHeading + plots.error};
        }
        return {MakeMultiplotContent(std::move(plots.data), read.outputFolder), {}};
    } catch (const std::bad_alloc &) {
        return {{}, "There is not enough memory for this plot. Please select fewer receivers or series."};
    }
}

void Show(QWidget *owner, PlotOutcome &outcome) {
    if (!outcome.error.empty()) {
        // Opened from the event loop, since a modal box runs a loop of its own and would hold up
        // the outcomes still to be handled. With the owner as context, no box appears once the
        // owner is gone.
        QTimer::singleShot(0, owner, [error = outcome.error] { ShowErrorBox(error); });
        return;
    }
    MakeMultiplot(owner, std::move(outcome.content))->show();
}

/// These two answer false when there is to be no plot.
bool AskForReceivers(QWidget *owner, const std::string &errorHeading, Domain::QCPlotSelection &selection) {
    // The lambda holds its own copy of the selection, so the read shares nothing with the caller.
    auto list = WaitForValue(owner, "Reading the receivers of " + selection.line.GetFileDisplayName(), [selection] {
        return Domain::ReadReceiverList(selection.databaseFolder, selection.line, selection.type);
    });
    if (!list) {
        return false;
    }
    if (!list->error.empty()) {
        ShowErrorBox(errorHeading + list->error);
        return false;
    }
    const char *caption = selection.type == Domain::QCType::ReceiverDepth ? "Receiver" : "Receiver intervals";
    return RunDialog(new TQCSelectReceiversForm(owner, std::move(list->receivers), caption),
                     [&](const TQCSelectReceiversForm &form) { selection.plots = form.GetSelection(); });
}

bool AskForSeries(QWidget *owner, const QCPlotRequest &request, Domain::QCMask &series) {
    const std::vector<std::string> names = Domain::SeriesNamesForQCType(request.type);
    // With fewer than two series there is nothing to choose: no dialog opens and `series` stays as
    // it was passed.
    return names.size() < 2 ||
           RunDialog(new TQCSelectPlotSeriesForm(owner, request.exclusiveSeries, request.plotFlags, names),
                     [&](const TQCSelectPlotSeriesForm &form) {
                         series = form.GetPlotFlags();
                         if (request.keepPlotFlags) {
                             request.keepPlotFlags(series);
                         }
                     });
}

} // namespace

class QCResultsPlot::Reads {
  public:
    explicit Reads(QWidget *owner)
        : queue_([](const PlotRead &read, Queue::Worker &worker) { worker.Send(Read(read)); },
                 [this, owner](std::vector<PlotOutcome> &outcomes) {
                     for (PlotOutcome &outcome : outcomes) {
                         // Outcomes carry no key. The front entry is the right one because the
                         // worker sends exactly one outcome for each read, in order.
                         underWay_.pop_front();
                         Show(owner, outcome);
                     }
                 }) {}
    // Stops the reads while both members still exist. The queue is declared last and so is
    // destroyed before the deque that its callback uses.
    ~Reads() { Stop(); }

    void Add(PlotRead read) {
        // Copied first, because the next line moves the read away.
        underWay_.push_back(read.progress);
        queue_.Add({std::move(read)});
    }
    bool IsBusy() const { return !underWay_.empty(); }
    void Stop() {
        // The queue is cleared along with the deque, as a late outcome would find no entry to pop.
        queue_.Clear();
        for (const auto &progress : std::exchange(underWay_, {})) {
            progress->Stop();
        }
    }

  private:
    using Queue = BackgroundQueue<PlotRead, PlotOutcome>;

    std::deque<std::shared_ptr<DatabaseProgress>> underWay_;
    Queue queue_;
};

QCResultsPlot::QCResultsPlot(QWidget *owner, DatabaseProgressBar *bar)
    : owner_(owner), bar_(bar), reads_(std::make_unique<Reads>(owner)) {}

// Stands here because unique_ptr needs the complete Reads to delete it.
QCResultsPlot::~QCResultsPlot() = default;

void QCResultsPlot::Plot(QCPlotRequest request) {
    if (request.line.GetFullPathName().empty()) {
        ShowErrorBox(request.errorHeading + "No file given");
        return;
    }
    Domain::QCPlotSelection selection{request.databaseFolder, request.line, request.type};
    if (Domain::HasReceiverPlots(request.type) && !AskForReceivers(owner_, request.errorHeading, selection)) {
        return;
    }
    if (AskForSeries(owner_, request, selection.series)) {
        // Without a bar the read still gets a progress object, which Stop needs to reach it.
        reads_->Add({selection, request.outputFolder, request.errorHeading,
                     bar_ ? bar_->Watch() : std::make_shared<DatabaseProgress>()});
    }
}

bool QCResultsPlot::IsReading() const { return reads_->IsBusy(); }

void QCResultsPlot::Stop() { reads_->Stop(); }

} // namespace Gui
