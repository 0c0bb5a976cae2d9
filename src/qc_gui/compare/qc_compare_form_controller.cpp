/*
 * Carries out what the compare window asks for: saving options and node pairs, comparing files,
 * clearing results and looking for new or changed files. Slow work goes to queues; the state flags
 * are set before a job is queued and reset in its completion callback. A run goes through `Run`,
 * `StartWithPairs` and `FinishRun`, and an automatic run takes the same path without questions or
 * message boxes. The list `controllers` lets windows on the same databases find each other.
 */
#include "qc_gui/compare/qc_compare_form_controller.h"

#include "foundation/files/paths.h"
#include "gui/base/message_boxes.h"
#include "gui/frames/confirm_outputs.h"
#include "gui/frames/wait_for_worker.h"
#include "project/result_folders.h"
#include "qc/compare/qc_compare_process.h"
#include "qc/run/qc_user_files.h"
#include "qc/store/qc_results.h"
#include "qc_gui/nodes/node_config_form_factory.h"
#include "qc_gui/results/report_view.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include <QTimer>
#include <QWidget>

using Domain::QCType;

namespace Gui {

namespace {

constexpr int Indent = 4;
// `StopLookingForChanges` drops the job by this key, so it must be the one that `LookForChanges`
// used.
constexpr char LineChanges[] = "changes";

/// The nodes that the two files had when the pairs were last edited, for other programs.
constexpr std::pair<Domain::NodeList, const char *> FileNodeSets[] = {{Domain::NodeList::From, "file 1 nodes"},
                                                                      {Domain::NodeList::To, "file 2 nodes"}};

/// Those of all open windows. UI thread only.
std::vector<const QCCompareFormController *> controllers;

// Falls back to the first file when none has a line name, so the list must not be empty. Line
// names "", "L2" and "L3" give the path of the second file.
std::string FirstFileWithLine(const QCCompareFormController::Files &files) {
    const auto found = std::ranges::find_if(files, [](const auto &file) { return !file.lineName.empty(); });
    return (found == files.end() ? files.front() : *found).GetFullPathName();
}

bool Confirm(const std::string &question) {
    return ShowWarningBox(question, App::MessageButtons::YesNo) == App::MessageResult::Yes;
}

} // namespace

QCCompareFormController::QCCompareFormController(QWidget *window, QCCompareFormView &view,
                                                 App::ApplicationData *appData, App::WindowProject &project,
                                                 App::Logger &logger)
    : Reads([&logger](const std::string &text) { logger.Error(text); }), window_(window), view_(view),
      project_(project), logger_(logger),
      logFileName_(Utils::ExpandFullPath(project->GetLogPath("QC_compare_log.txt"))),
      includeReceivers_(project->compare.includeReceivers),
      changes_([&logger](const std::string &text) { logger.Error(text); }),
      work_([&logger](const std::string &text) { logger.Error(text); }),
      configs_([&logger](const std::string &text) { logger.Error(text); }),
      run_(window, appData,
           {.progress = [&view](const App::ProcessProgress &progress) { view.OnProgress(progress); },
            .stopping =
                [&logger] {
                    logger.InfoLines({"Process aborted by user.", ""});
                },
            .finished = [this](const App::ThreadableProcess *process) { FinishRun(process); }}) {
    OpenLog();
    controllers.push_back(this);
}

// The members are destroyed after this body, so both stop requests are out before the queues go.
// Without the `erase`, `IsFolderInUse` of another window would follow a dangling pointer.
QCCompareFormController::~QCCompareFormController() {
    stopFolders_.request_stop();
    stopChanges_.request_stop();
    std::erase(controllers, this);
}

bool QCCompareFormController::IsFolderInUse() const {
    return std::ranges::any_of(controllers, [this](const QCCompareFormController *any) {
        return (any->IsRunning() || any->IsClearing()) &&
               any->project_->GetDatabaseFolder() == project_->GetDatabaseFolder();
    });
}

// Without a log file the heading is left out too. The timer is tied to `window_`, so no box
// appears once that is gone, and the callback holds a copy of the path instead of this object.
void QCCompareFormController::OpenLog() {
    if (logger_.AddFileStream(logFileName_) < 0) { // later, so that the start doesn't wait for the answer
        QTimer::singleShot(0, window_,
                           [path = logFileName_] { ShowWarningBox("Unable to open log file:\n\n" + path); });
        return;
    }
    WriteLogHeading(logger_, "Tarvomi QC Compare utility");
    logger_.Info("");
}

Domain::ConfigNodeDBManager QCCompareFormController::NodeStore() const {
    return {QCType::Compare, project_->GetQCParmsDbPath()};
}

void QCCompareFormController::ReportFailure(const std::string &text, bool automatic) {
    logger_.Error(text);
    if (!automatic) {
        ShowWarningBox(text);
    }
}

void QCCompareFormController::SaveProject(const std::function<void(App::TarvomiProject &)> &store, bool automatic) {
    if (std::string error; !project_.SaveOptions(store, &error)) {
        ReportFailure(error, automatic);
    }
}

// Saves in two places: the parameters go into the project at once, the name of the current
// configuration into the node database by way of the queue. Failure of the first does not hold
// back the second, so each may be reported.
void QCCompareFormController::SaveParameters(const Domain::QCCompareParms &parms, bool automatic) {
    SaveProject([&parms](App::TarvomiProject &project) { project.compare = parms; }, automatic);
    SaveConfigs(
        [current = parms.configName](Domain::ConfigNodeDBManager &store) {
            // Once a step fails, the `&&` skips the later ones, which leaves `LastError` with the
            // reason of the step that failed. Node sets that exist already keep their content; a
            // missing one is created.
            bool isSaved = store.EnsureDefaultConfigNodeSet(false) && store.SaveCurrentMappingSetName(current);
            for (const auto &[list, name] : FileNodeSets) {
                isSaved = isSaved && (store.ConfigNodeSetExists(name) || store.CreateConfigNodeSet(name));
            }
            return isSaved;
        },
        automatic);
}

// The worker gets its own store by value and reports success as an empty text. This is a counter
// and not a flag because several saves can be queued at once; it goes down after a failure has
// been reported, so `IsWriting` holds until then.
void QCCompareFormController::SaveConfigs(std::function<bool(Domain::ConfigNodeDBManager &)> save, bool automatic) {
    ++savesUnderWay_;
    configs_.Add([store = NodeStore(),
                  save = std::move(save)]() mutable { return save(store) ? std::string() : store.LastError(); },
                 [this, automatic](const std::string &error) {
                     if (!error.empty()) {
                         ReportFailure("Unable to save the configuration:\n\n" + error, automatic);
                     }
                     --savesUnderWay_;
                 });
}

// True means that the editor has stored the pairs. The two node lists are queued for saving
// afterwards under their fixed names, so they may still be pending on return, and their failure is
// reported separately.
bool QCCompareFormController::EditPairSet(const std::string &name, const Files &files1, const Files &files2) {
    const Domain::ConfigNodeDBManager store = NodeStore();
    Domain::ConfigNodeManager manager(QCType::Compare);
    NodeConfigFormFactory editor(window_, "QC Compare Configuration");
    if (!editor.LoadPairs(manager, store) ||
        !editor.EditNodePairsConfig(QCType::Compare, manager, store, name, FirstFileWithLine(files1),
                                    FirstFileWithLine(files2), project_.GetP1ReaderParms())) {
        return false;
    }
    includeReceivers_ = manager.GetShowReceivers();
    std::vector<Domain::ConfigNodeSet> fileNodes;
    for (const auto &[list, setName] : FileNodeSets) {
        fileNodes.push_back(manager.GetNodeSet(list));
        fileNodes.back().name = setName;
    }
    SaveConfigs(
        [fileNodes = std::move(fileNodes)](Domain::ConfigNodeDBManager &configs) mutable {
            return std::ranges::all_of(fileNodes, [&](auto &nodes) { return configs.SaveConfigNodeSet(nodes); });
        },
        false);
    return true;
}

void QCCompareFormController::Run(Domain::QCCompareProcessParms parms, bool automatic) {
    if (parms.files1.empty() || parms.files2.empty() || IsRunning()) {
        return;
    }
    // Comes first, since saving, asking and reading the pairs below already belong to the run.
    // From here on, an early exit has to go through `Abandon`.
    run_.Prepare(noLog_);
    autoLineName_ = automatic ? std::optional(parms.files1.front().lineName) : std::nullopt;
    // Saved before `autoCsvFile` is forced below, so that the project keeps the user's own
    // setting.
    SaveParameters(parms.compareParms, automatic);
    if (automatic) { // nobody is asked about the user's file, and the project may come from anybody
        parms.compareParms.autoCsvFile = true;
    }
    if (!automatic && !ConfirmCopy(parms)) {
        return run_.Abandon();
    }
    parms.databaseFolder = project_->GetDatabaseFolder();
    parms.reportFolder = App::ReportFolderOf(*project_);
    parms.outputFolder = App::OutputFolderOf(*project_);
    parms.qcParmsDbPath = project_->GetQCParmsDbPath();
    parms.gridUnits = project_->GridUnits;
    StartWithPairs(std::move(parms), !automatic);
}

// The files are checked on a worker with copies of the options and paths, while `WaitForValue`
// waits here. If no value comes back, that counts as a refusal.
bool QCCompareFormController::ConfirmCopy(const Domain::QCCompareProcessParms &parms) {
    std::vector<std::string> inputs;
    for (const Files *files : {&parms.files1, &parms.files2}) {
        std::ranges::transform(*files, std::back_inserter(inputs), &Domain::P1FileDetails::GetFullPathName);
    }
    const auto copy = WaitForValue(window_, "Looking for the CSV file", [options = parms.compareParms, inputs] {
        return Domain::QCUserFiles(options, inputs).GetCheck();
    });
    return copy && ConfirmOutputs(*copy);
}

// The read is queued on `configs_` behind the saves that `Run` and `EditPairSet` have put there,
// so it finds their result. `mayAsk` limits the offer of the editor to one: the pass after an edit
// gets false, and ends with a warning if the set is still empty.
void QCCompareFormController::StartWithPairs(Domain::QCCompareProcessParms parms, bool mayAsk) {
    struct StoredPairs {
        Domain::ConfigNodeMappingSet pairs;
        std::string error;
    };
    const auto read = [store = NodeStore(), name = parms.compareParms.configName]() mutable {
        StoredPairs stored;
        if (!store.ReadConfigNodeMappingSet(name, stored.pairs)) {
            stored.error = store.LastError();
        }
        return stored;
    };
    configs_.Add(read, [this, parms = std::move(parms), mayAsk](StoredPairs &stored) mutable {
        const bool automatic = autoLineName_.has_value();
        const std::string complaint =
            "The compare configuration \"" + parms.compareParms.configName + "\" has no pairs yet.";
        parms.pairs = std::move(stored.pairs);
        if (!stored.error.empty()) {
            ReportFailure("Unable to read the configuration:\n\n" + stored.error, automatic);
        } else if (run_.IsCancelled() || !parms.pairs.mappings.empty()) {
            // A cancelled run comes here too, even without pairs, so that a user who has just
            // stopped it is not asked to choose some.
            return run_.Start(std::make_unique<Domain::QCCompareProcess>(std::move(parms), project_.GetP1ReaderParms()),
                              logger_, automatic);
        } else if (mayAsk && Confirm(complaint + "\n\nChoose pairs of nodes now?") &&
                   EditPairSet(parms.compareParms.configName, parms.files1, parms.files2)) {
            return StartWithPairs(std::move(parms), false);
        } else {
            logger_.Warn(complaint + " Nothing is compared.");
        }
        run_.Abandon();
    });
}

// `process` may be null; such a run has neither errors nor a result and counts as failed. Below,
// `compare` is followed where `hasErrors` or `hasResult` has already shown that it exists.
void QCCompareFormController::FinishRun(const App::ThreadableProcess *process) {
    const auto *compare = static_cast<const Domain::QCCompareProcess *>(process);
    const bool hasErrors = compare && compare->HasErrors();
    const bool hasResult = compare && compare->StoredPairCount() > 0;
    // The exchange clears the mark of an automatic run, so that the next run starts without it.
    // Errors bar the line even if some pairs were stored, and so does a run that stored none, for
    // instance because it was stopped early. `CheckMonitoredFolders` passes the barred lines on.
    if (const auto lineName = std::exchange(autoLineName_, {}); lineName && (hasErrors || !hasResult)) {
        logger_.Error("The following line failed the comparison and will not be auto processed again this session: ");
        logger_.Error(*lineName, Indent);
        failedLines_.insert(*lineName);
    } else if (hasErrors && !run_.IsCancelled()) {
        // Once the run is off the books: the question must not keep the program from closing.
        QTimer::singleShot(0, window_, [this, text = compare->GetErrorText()] { OfferLogFile(text); });
    }
    view_.OnRunFinished(hasErrors || !hasResult || !compare->IsFinished());
}

void QCCompareFormController::OfferLogFile(const std::string &errorText) {
    if (Confirm("Errors occurred during processing:\n\n" + errorText + "\nWould you like to see the log file?")) {
        ShowReportFile(window_, {.caption = "QC Compare Log: " + logFileName_, .path = logFileName_, .showsEnd = true});
    }
}

void QCCompareFormController::ClearCompareDatabases() {
    if (!Confirm("This will delete all existing comparison results, are you sure?")) {
        return;
    }
    if (IsFolderInUse()) { // also by an automatic run that began while the user was asked
        ShowWarningBox("Cannot clear data while process is running.");
        return;
    }
    struct Outcome {
        bool isCleared = false;
        std::vector<std::string> paths;
        std::string error;
    };
    isClearing_ = true;
    work_.Add(
        [paths = project_->main.Paths] {
            Domain::QCResults results(paths.DatabaseFolder);
            results.SetOutputFolders(paths.ReportFolder, paths.OutputFolder);
            Outcome outcome;
            // Paths come back whether or not the deletion succeeds as a whole: if two files go and
            // a third can't be deleted, the log lists the two and the failure is reported after
            // them.
            outcome.isCleared = results.DeleteCompareDatabases(outcome.paths);
            outcome.error = results.LastError();
            return outcome;
        },
        [this](const Outcome &outcome) {
            if (!outcome.paths.empty()) {
                logger_.Info("The following comparison database files were deleted:");
                logger_.InfoLines(outcome.paths, Indent);
            } else if (outcome.isCleared) {
                logger_.Info("No comparison database files found to delete.");
            }
            if (!outcome.isCleared) {
                ReportFailure("Unable to delete all comparison results. " + outcome.error, false);
            }
            logger_.Info("");
            // Reset before the view is told, so that it finds `IsClearing` false if it asks then.
            isClearing_ = false;
            view_.OnDatabasesCleared();
        });
}

// The token is taken during the call, so the job answers to the stop source that was current then.
// If no compared files can be read for the line, the answer is false for both; otherwise each file
// is checked against its present stamp.
void QCCompareFormController::LookForChanges(const Domain::P1FileDetails &line,
                                             std::function<void(const std::array<bool, 2> &)> done) {
    const auto look = [folder = project_->GetDatabaseFolder(), line, stop = stopChanges_.get_token()] {
        Domain::QCResults results(folder);
        auto files = results.ReadComparedFiles(line);
        return files ? results.FindChanges(*files,
                                           [&](std::size_t i) {
                                               Domain::P1FileDetails &file = (*files)[i];
                                               return FindChange(file, Domain::StampOf(file.GetFullPathName()), stop);
                                           })
                     : std::array<bool, 2>();
    };
    changes_.AddNewest(LineChanges, look, std::move(done));
}

void QCCompareFormController::StopLookingForChanges() {
    changes_.Drop(LineChanges);
    // A stopped source stays stopped, so a fresh one takes its place. With the old one, a later
    // search would start with a token that already asks it to end.
    std::exchange(stopChanges_, {}).request_stop();
}

void QCCompareFormController::CheckMonitoredFolders(std::array<std::string, 2> folders) {
    if (std::exchange(isChecking_, true)) {
        return;
    }
    // A snapshot for the worker: a line that fails while the scan is running is not in this
    // request, but reaches the next one.
    const Domain::MonitoredFolders::Request request{std::move(folders), project_->GetDatabaseFolder(),
                                                    project_->main.SequenceParms, failedLines_,
                                                    stopFolders_.get_token()};
    // The job shares ownership of `folders_`, so the scan has a valid object even if the
    // controller goes first.
    work_.Add([folders = folders_, request] { return folders->CheckMonitoredFolders(request); },
              [this](const Domain::MonitoredFolders::Report &report) {
                  isChecking_ = false;
                  logger_.InfoLines(report.log);
                  view_.OnFoldersChecked(report.files);
              });
}

} // namespace Gui
