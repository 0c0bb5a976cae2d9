/*
 * Takes a QC run from the user's menu choice, or from a file that the watch has found, to the
 * controller. A manual run claims the database folder with `BeginRun`, puts its questions in
 * `PrepareRun`, and then either hands the run over or abandons the claim. An automatic run skips
 * those questions. Both meet in `HandOverRun`, and the controller answers through `ShowProgress`
 * and `ProcessingFinished`. Slow lookups go through `WaitForValue`, and when that yields no value
 * the preparation ends without a run.
 */
#include "foundation/files/folder_lookup.h"
#include "foundation/files/paths.h"
#include "gui/base/control_values.h"
#include "gui/base/message_boxes.h"
#include "gui/base/number_fields.h"
#include "gui/frames/confirm_outputs.h"
#include "gui/frames/wait_for_worker.h"
#include "qc/config/config_node_store.h"
#include "qc/run/qc_user_files.h"
#include "qc_gui/window/qc_form.h"
#include "qc_gui/window/qc_module_page.h"

#include <optional>
#include <set>

#include <QMenu>
#include <QToolButton>

using Domain::P1FileDetails;
using Domain::QCParms;
using Domain::QCType;

namespace Gui {

namespace {

// The fixed false lets a check in `PrepareRun` warn and leave in one statement.
bool Refuse(const std::string &reason) {
    ShowWarningBox(reason);
    return false;
}

bool Confirm(const std::string &question) {
    return ShowWarningBox(question, App::MessageButtons::YesNo) == App::MessageResult::Yes;
}

// Modules without an auto-name option are passed over. The option pointers lead into the `parms`
// given here, so callers pass the run's own copy and the window's settings stay as they are.
void AutoNameAll(QCParms &parms) {
    for (const QCModule &module : QCModules()) {
        if (bool *autoName = module.Options(parms).autoName) {
            *autoName = true;
        }
    }
}

} // namespace

void TQCForm::AddRunMenu() {
    auto *menu = new QMenu(RunButton);
    const auto add = [this, menu](const QString &name, const char *caption, RunChoice choice) {
        QAction *entry = menu->addAction(caption);
        entry->setObjectName("RunButtonMenu" + name);
        connect(entry, &QAction::triggered, this, [this, choice] { StartQCRun(choice); });
        return entry;
    };
    // The flags stand for all lines, rerun, and active module only. "Complete QC on Selected
    // Lines" is thus {false, false, false}: selected lines, no rerun, each module that is switched
    // on.
    add("RunAllLines", "Run QC on All Lines", {true, true, false});
    add("RunSelectedLines", "Run QC on Selected Lines", {false, true, false});
    add("CompleteAllLines", "Complete QC on All Lines", {true, false, false});
    add("CompleteSelectedLines", "Complete QC on Selected Lines", {false, false, false});
    menu->addSeparator();
    runActiveOnAll_ = add("RunActiveOnAllLines", "", {true, true, true});
    runActiveOnSelected_ = add("RunActiveOnSelectedLines", "", {false, true, true});
    RunButton->setMenu(menu);
    // A click on the button only opens the menu, so a run can't start without one of the choices
    // above.
    RunButton->setPopupMode(QToolButton::InstantPopup);
}

// The checks before `BeginRun` may simply return. Once it has answered true, each path must end in
// `HandOverRun` or `AbandonRun`, or the database folder stays claimed and other windows can't
// start.
void TQCForm::StartQCRun(RunChoice choice) {
    if (IsRunning()) {
        return;
    }
    if (!isStarted_ || P1ListFrame->IsAdding()) {
        ShowInformationBox("The files are still being read. Please wait until all of them are listed.");
        return;
    }
    if (!HasAllNumbers(this)) {
        return;
    }
    if (!controller_.BeginRun()) {
        Refuse("Another QC window is at work on this project. Please try again when it has finished.");
        return;
    }
    ShowRunningControls(true);
    SaveParms();
    QCParms parms = controller_.WithProjectValues(GetQCParms());
    Files files;
    if (PrepareRun(choice, parms, files)) {
        HandOverRun(std::move(parms), std::move(files), false);
    } else {
        controller_.AbandonRun();
    }
}

// `parms` and `files` are ready for a run only when this returns true. After a false the caller
// drops both, so a half-changed `parms` does no harm.
bool TQCForm::PrepareRun(RunChoice choice, QCParms &parms, Files &files) {
    // A run of the active module needs no module switched on, because its run flag is set further
    // down.
    if (!choice.activeOnly && !IsAnyModuleOn(parms)) {
        return Refuse("Please select at least one QC module to run.");
    }
    if (!P1ListFrame->HasFiles()) {
        return Refuse("No P1 files to process.");
    }
    CheckReferenceFile(); // another window may have superseded it
    if (!P1ListFrame->GetHeaderReference().HasFilePath()) {
        return Refuse("Header reference file not found, please set it using the popup menu in the list.");
    }
    // No value means that the lookup brought no answer, and the method leaves without a message.
    // An empty list is a different case and gets the warning below.
    auto found = ProcessableFiles(choice.allLines ? P1ListFrame->GetFiles() : P1ListFrame->GetSelectedFiles());
    if (!found) {
        return false;
    }
    files = std::move(*found);
    if (files.empty()) {
        return Refuse("Please select one or more P1 files to process.");
    }
    parms.runAllTypes = choice.rerun;
    // With three modules switched on and the second one's page active, all three flags are cleared
    // and only the second is set again. This touches the run's copy alone.
    if (choice.activeOnly && ActivePage()) {
        parms.ClearRunFlags();
        *ActivePage()->Module.Options(parms).run = true;
    }
    // One fixed output name can't serve several files. With a single file the names the user has
    // entered stand.
    if (files.size() > 1) {
        AutoNameAll(parms);
    }
    // `front()` relies on the refusal of an empty list above. The loop adds all listed files, not
    // just the chosen ones, so the first file can appear twice.
    std::vector<std::string> inputs = {files.front().GetFullPathName(), parms.streamerDepths.sdpFile};
    for (const P1FileDetails &file : P1ListFrame->GetFiles()) {
        inputs.push_back(file.GetFullPathName());
    }
    const auto copies = WaitForValue(this, "Looking for the files of this run",
                                     [parms, inputs] { return Domain::QCUserFiles(parms, inputs).GetCheck(); });
    if (!copies || !ConfirmOutputs(*copies)) {
        return false;
    }
    return OfferEmptyConfigs(parms);
}

// Sieves the chosen files twice: first by their exclusion text, which is only logged, then by
// whether they exist on disk, which is logged and also shown. Files that are left keep their
// order.
std::optional<TQCForm::Files> TQCForm::ProcessableFiles(const Files &chosen) {
    Files files;
    for (const P1FileDetails &file : chosen) {
        if (const std::string text = QCFormController::ExclusionText(file); !text.empty()) {
            logger_.Info(text);
        } else {
            files.push_back(file);
        }
    }
    // The work gets its own copy of the list and returns only paths, so nothing of the window is
    // touched while it runs. The set makes two rows with one path give one log line.
    const auto missing = WaitForValue(this, "Looking for the files of this run", [files] {
        Utils::FolderLookup lookup;
        std::set<std::string> paths;
        for (const P1FileDetails &file : files) {
            if (!lookup.FileExists(file.GetFilePath())) {
                paths.insert(file.GetFilePath());
            }
        }
        return paths;
    });
    if (!missing) {
        return std::nullopt;
    }
    for (const std::string &path : *missing) {
        logger_.Warn("File not found: " + path);
    }
    if (!missing->empty()) {
        ShowWarningBox("Some files have been removed and will not be processed.\n\nSee log for details.");
    }
    std::erase_if(files, [&](const P1FileDetails &file) { return missing->contains(file.GetFilePath()); });
    return files;
}

// Returns false only when the configurations couldn't be looked up. Declining a question doesn't
// stop the run.
bool TQCForm::OfferEmptyConfigs(const QCParms &parms) {
    struct EmptyConfigs {
        std::optional<std::string> pairs;
        std::optional<std::string> nodes;
    };
    const auto empty = WaitForValue(this, "Reading the configurations of this run", [parms] {
        EmptyConfigs found;
        Domain::ConfigNodeMappingSet pairs;
        Domain::ConfigNodeDBManager pairsStore(QCType::Offsets, parms.qcParmsDbPath);
        // The order of the conditions matters: a module that is off isn't read, and after a failed
        // read `pairs` isn't judged. In both cases no question follows.
        if (parms.offsets.run && pairsStore.ReadConfigNodeMappingSet(parms.offsets.configName, pairs) &&
            pairs.mappings.empty()) {
            found.pairs = pairs.name;
        }
        Domain::ConfigNodeSet nodes;
        Domain::ConfigNodeDBManager nodesStore(QCType::Nodes, parms.qcParmsDbPath);
        if (parms.nodes.run && nodesStore.ReadConfigNodeSet(parms.nodes.configName, nodes) && nodes.nodes.empty()) {
            found.nodes = nodes.name;
        }
        return found;
    });
    if (!empty) {
        return false;
    }
    if (empty->pairs && Confirm("The offsets configuration \"" + *empty->pairs +
                                "\" has no pairs yet.\n\nChoose pairs of nodes now?")) {
        EditConfig(QCType::Offsets);
    }
    if (empty->nodes && Confirm("The nodes configuration \"" + *empty->nodes +
                                "\" has no nodes yet.\n\nChoose vessels, sources and receivers now?")) {
        EditConfig(QCType::Nodes);
    }
    return true;
}

// The reference file is taken from the list here, at the last moment, so manual and automatic runs
// both get it.
void TQCForm::HandOverRun(QCParms parms, Files files, bool automatic) {
    parms.referenceFile = P1ListFrame->GetHeaderReference().GetFullPathName();
    processProgress_.Reset();
    processProgress_.SetVisible(true);
    controller_.RunQC(std::move(parms), std::move(files), automatic);
}

// An empty list is passed on as well, since that is how the end of a run arrives.
void TQCForm::LockFiles(const Files &files) {
    std::vector<std::string> names;
    for (const P1FileDetails &file : files) {
        names.push_back(file.GetFullPathName());
    }
    P1ListFrame->SetLockedFiles(std::move(names));
}

void TQCForm::ShowRunningControls(bool running) {
    // The one goes before the other comes, lest the window grows; and the focus must not fall on a module's button.
    QToolButton *going = running ? RunButton : StopButton;
    QToolButton *coming = running ? StopButton : RunButton;
    // Has to be read before the controls are disabled or hidden, because Qt moves the focus away
    // from such a widget and the test would then fail.
    const bool hadFocus = focusWidget() == going || focusWidget() == SelectP1Button || focusWidget() == ExitButton;
    SetControlsEnabled({SelectP1Button, ExitButton}, !running);
    going->hide();
    coming->show();
    if (hadFocus) {
        coming->setFocus();
    }
    // The timer's condition includes `IsRunning()`, so it is set anew whenever the controls change
    // over.
    ArmAutoProcessTimer();
}

void TQCForm::StopButtonClick() {
    // This only requests the end. The controls change back in `ProcessingFinished`.
    if (IsRunning() && Confirm("ABORT PROCESS?")) {
        controller_.Run.Cancel();
    }
}

void TQCForm::ShowProgress(int percent, const std::string &lineName, int shot) {
    processProgress_.SetProgressLineSP(percent, lineName, shot);
}

void TQCForm::ProcessingFinished() {
    ShowRunningControls(false);
    processProgress_.Finish();
    processProgress_.SetVisible(false);
    ScheduleResultsUpdate();
}

void TQCForm::ArmAutoProcessTimer() {
    autoProcessingStatus_.SetActive(autoProcess_->IsOn());
    autoProcessTimer_.Arm(autoProcess_->IsOn() && !IsRunning() && !isClosing_, autoProcess_->GetSeconds());
}

// A tick during a scan passes in silence. Otherwise the message appears when the list is still
// adding files, in which case no check is started, or when the controller can't check now.
void TQCForm::RunAutoProcessing() {
    if (!IsAnyModuleOn(GetQCParms())) {
        ShowAutoProcessMessage("No QC module is switched on, auto processing will not be run");
    } else if (!controller_.IsScanning() && (P1ListFrame->IsAdding() || !controller_.CheckForNewFile())) {
        ShowAutoProcessMessage("There are some active processes, auto processing will not be run");
    }
}

std::string TQCForm::ProcessNewFile(const P1FileDetails &newFile) {
    if (isClosing_ || !IsAnyModuleOn(GetQCParms())) {
        return {}; // nothing is wrong with the file
    }
    P1FileDetails file = newFile;
    // Must come before `AddFileDetails`, since this copy, with the choices in it, is what goes
    // into the list and the run.
    for (const P1FileDetails &listed : P1ListFrame->GetFiles()) { // where the user may have chosen its good SPs
        if (listed.GetFullPathName() == file.GetFullPathName()) {
            file.KeepChoicesOf(listed);
        }
    }
    // `front()` relies on a refusal giving at least one reason.
    if (std::vector<std::string> reasons; !P1ListFrame->AddFileDetails({file}, reasons)) {
        return reasons.front();
    }
    P1ListFrame->SelectFileByPath(file.GetFullPathName());
    // When the folder is taken, the file stays listed and selected but isn't run. The answer is
    // empty because the file itself wasn't refused.
    if (!controller_.BeginRun()) {
        return {};
    }
    const std::string text = "Starting auto processing for file: " + file.GetFullPathName();
    logger_.Info(text);
    ShowAutoProcessMessage(text);
    ShowRunningControls(true);
    SaveParms(true);
    QCParms parms = controller_.WithProjectValues(GetQCParms());
    parms.runAllTypes = true;
    AutoNameAll(parms); // nobody was asked about the user's files, and the project may come from anybody
    HandOverRun(std::move(parms), {file}, true);
    return {};
}

void TQCForm::ShowAutoProcessStatus(int percent) {
    autoProcessProgress_.SetVisible(true);
    autoProcessProgress_.SetProgress(percent, {});
}

void TQCForm::ClearAutoProcessStatus() {
    autoProcessProgress_.Finish();
    autoProcessProgress_.SetVisible(false);
}

} // namespace Gui
