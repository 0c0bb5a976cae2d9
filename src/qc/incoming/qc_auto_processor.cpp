/*
 * Runs looks at the watched folder on a worker, and undecimations on a thread of their own, and
 * brings the results of both back to the UI thread. Both kinds of look go through StartScan, which
 * allows one at a time, because they share folder_. When a look for decimated files finds one, its
 * report starts the undecimation, and the end of that comes in through OnThreadStateChanged. Paths
 * to pass over are collected on the UI thread and handed to the worker with the next look.
 */
#include "qc/incoming/qc_auto_processor.h"

#include "foundation/text/string_utils.h"
#include "qc/incoming/new_files.h"

#include <thread>

namespace Domain {

namespace {

/// An undecimation whose exceptions become errors: nobody is there to answer a message.
class Undecimation final : public App::ThreadableProcess {
  public:
    explicit Undecimation(const std::string &path) : process_(DecimatedFiles::MakeProcess(path)) {}

    void Begin() override { Run(&ThreadableProcess::Begin); }
    void Step() override { Run(&ThreadableProcess::Step); }
    void End() override {
        Run(&ThreadableProcess::End);
        // Brings the inner process's errors and warnings into this one, which is where
        // OnThreadStateChanged reads them.
        Merge(*process_, false);
    }
    bool IsComplete() const { return process_->IsComplete(); }

  private:
    // The call through the member pointer is virtual, so it reaches the override in
    // P1DecimatorProcess. An exception leaves an error here, and that finishes the run even though
    // the inner process doesn't know that it has failed.
    void Run(void (ThreadableProcess::*call)()) {
        try {
            ((*process_).*call)();
        } catch (...) {
            AddError(App::CurrentExceptionText());
        }
        SetPercent(process_->GetProgress().percent);
        SetStatusText(process_->GetProgress().status);
        if (HasErrors() || process_->IsFinished()) {
            SetFinished();
        }
    }

    std::unique_ptr<P1DecimatorProcess> process_;
};

} // namespace

/// One piece of work on a worker; its report reaches the UI thread unless this object is gone by then.
class QCAutoProcessor::Scan {
  public:
    using Work = std::function<void(const std::stop_token &stop, WatchReport &)>;

    Scan(Work work, std::function<void(const WatchReport &)> done)
        : thread_(
              [work = std::move(work), done = std::move(done), alive = lifetime_.Alive()](const std::stop_token &stop) {
                  WatchReport report;
                  try {
                      work(stop, report);
                  } catch (...) {
                      report.log.push_back("Unable to look for new files. " + App::CurrentExceptionText());
                  }
                  // The posted function has its own copies of the report and of done, because by
                  // then the worker may have ended. The check and the call both happen on the UI
                  // thread, where this object is also destroyed, so it can't vanish between them.
                  App::Ui().Post([report, done, alive] {
                      if (!alive.expired()) {
                          done(report);
                      }
                  });
              }) {}

    void Stop() { thread_.request_stop(); }

  private:
    // Must stay before thread_: it is needed to build the thread's function, and it is destroyed
    // only after the thread has been joined.
    App::UiLifetime lifetime_;
    std::jthread thread_;
};

QCAutoProcessor::QCAutoProcessor(std::string watchedFolder, std::string databaseFolder,
                                 QCAutoProcessorObserver *observer)
    : observer_(observer), folder_(std::move(watchedFolder), std::move(databaseFolder)) {}

// Defined here because Scan is an incomplete type in the header. Members go in reverse order, so
// scan_ joins its worker before folder_ and decimatedFiles_, which the worker uses, are destroyed.
QCAutoProcessor::~QCAutoProcessor() = default;

bool QCAutoProcessor::ScanForNewFiles(const App::SeqParms &seqParms) {
    // seqParms is captured by value, as the worker goes on after this call has returned.
    return StartScan([this, seqParms](auto now) { return Domain::ScanForNewFiles(folder_, seqParms, now); },
                     [this](const std::string &file) {
                         if (observer_) {
                             observer_->ScanFinished(file);
                         }
                     });
}

bool QCAutoProcessor::ProcessDecimatedFiles() {
    return !IsUndecimating() && StartScan([this](auto now) { return decimatedFiles_.Step(now); },
                                          [this](const std::string &file) { StartUndecimation(file); });
}

bool QCAutoProcessor::StartScan(Look look, std::function<void(const std::string &)> done) {
    if (IsScanning()) {
        return false;
    }
    // Taking the list leaves an empty one, so what PassOver adds during this scan waits for the
    // next.
    const auto work = [this, look, toPassOver = std::exchange(toPassOver_, {})](const std::stop_token &stop,
                                                                                WatchReport &report) {
        folder_.stop = stop;
        for (const auto &[path, reason] : toPassOver) {
            folder_.PassOver(path, reason, report);
        }
        // Kept apart from report until the look has succeeded. If it throws, the lines logged by
        // PassOver are still in report and reach the log.
        WatchReport found = look(WatchedFolder::Clock::now());
        found.log.insert(found.log.begin(), report.log.begin(), report.log.end());
        report = std::move(found);
    };
    scan_ = std::make_unique<Scan>(work, [this, done](const WatchReport &report) {
        // Comes first, so that the callbacks below find IsScanning false and can start the next
        // look, as ScanFinished does with ProcessDecimatedFiles.
        scan_.reset();
        for (const std::string &line : report.log) {
            Log(line);
        }
        for (const P1FileDetails &row : report.updatedRows) {
            if (observer_) {
                observer_->FileUpdated(row);
            }
        }
        done(report.file);
    });
    return true;
}

void QCAutoProcessor::PassOver(std::string path, std::string reason) {
    toPassOver_.emplace_back(std::move(path), std::move(reason));
}

void QCAutoProcessor::StartUndecimation(const std::string &path) {
    if (path.empty()) {
        return;
    }
    // Remembered so that a failure can be put down to this file once the thread has finished.
    undecimating_ = path;
    undecimation_ = std::make_unique<App::ThreadedProcessThread>(std::make_unique<Undecimation>(path));
    undecimation_->SetClient(this);
    undecimation_->Start();
}

void QCAutoProcessor::StopScan() {
    if (scan_) {
        // Only a request: IsScanning stays true until the worker's report has arrived on the UI
        // thread.
        scan_->Stop();
    }
}

void QCAutoProcessor::CancelUndecimation() {
    if (undecimation_) {
        undecimation_->Cancel();
    }
}

void QCAutoProcessor::OnThreadStateChanged(App::ThreadState state) {
    if (state != App::ThreadState::Finished) {
        return;
    }
    // Makes IsUndecimating false before the observer is called, while the local variable keeps the
    // process alive for the reads below.
    const auto thread = std::move(undecimation_);
    const auto &process = static_cast<const Undecimation &>(*thread->Process());
    for (const std::string &warning : process.GetWarnings()) {
        Log("    " + warning);
    }
    if (process.HasErrors()) {
        Log("Undecimation failed.");
        // Without this, the next look could pick the same file and fail again. A cancelled run has
        // no error and isn't passed over, so its file can be found again.
        PassOver(undecimating_, Utils::JoinStrings(process.GetErrors(), " "));
    } else {
        Log(process.IsComplete() ? "Undecimation complete." : "Undecimation stopped.");
    }
    if (observer_) {
        observer_->StatusCleared();
    }
}

void QCAutoProcessor::OnThreadProgress(const App::ProcessProgress &progress) {
    if (observer_) {
        observer_->StatusChanged(Utils::SaturatedToInt(progress.percent), progress.status);
    }
}

void QCAutoProcessor::Log(const std::string &text) {
    if (logger_) {
        logger_->Info("## AutoProcessor ## " + text);
    }
}

} // namespace Domain
