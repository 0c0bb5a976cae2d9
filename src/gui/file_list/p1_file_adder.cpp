/*
 * Feeds paths to a background queue and handles the results in batches. `Take` passes read files
 * to `Put`, collects those without a known format, and notes rejected and unreadable ones for the
 * closing message. `AskForFormats` runs later from the event loop, asks about the collected files
 * and queues them again with the chosen format; it also ends the run once the queue is idle.
 * `adding_` marks a run and tells a dialog that has just closed whether its question still counts.
 * `Put` and `Compared` have to be set before results arrive.
 */
#include "gui/file_list/p1_file_adder.h"

#include "foundation/app_constants.h"
#include "foundation/text/string_utils.h"
#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/file_list/format_selection_dialog.h"

#include <utility>

#include <QHBoxLayout>
#include <QProgressBar>
#include <QPushButton>
#include <QTimer>

using Domain::DataFormat;

namespace Gui {

namespace {

constexpr int ShowAfter = 300; ///< milliseconds: a few files don't make the list jump

/// Of a folder, the files that the file dialog shows at first.
std::vector<std::string> FolderMasks(const P1ListFrameParms &parms) {
    std::vector<std::string> masks;
    for (const char *filter : {parms.AcceptP190 || parms.AcceptP111 ? App::Filter::P1 : "",
                               parms.AcceptSPS ? App::Filter::Sps : "", parms.AcceptP294 ? App::Filter::P2 : ""}) {
        // A filter has the form `text|*.a;*.b`, of which the second part gives the masks `*.a` and
        // `*.b`. The empty filter of a kind that isn't accepted adds none.
        const std::vector<std::string> parts = Utils::SplitString(filter, '|');
        if (parts.size() > 1) {
            for (std::string &mask : Utils::SplitString(parts[1], ';')) {
                masks.push_back(std::move(mask));
            }
        }
    }
    return masks;
}

P1ScanOptions ScanOptions(const P1ListFrameParms &parms) {
    return {parms.ShowLSP, parms.AllowMissingFiles, parms.SeqParms, FolderMasks(parms), parms.AcceptP294};
}

} // namespace

// The options are copied into the worker's function, so that a scan doesn't read members of this
// widget.
P1FileAdder::P1FileAdder(const P1ListFrameParms &parms, QWidget *parent)
    : QWidget(parent), parms_(parms),
      scans_([options = ScanOptions(parms)](const P1ScanRequest &request,
                                            P1ScanQueue::Worker &worker) { ScanP1File(request, options, worker); },
             [this](const std::vector<P1ScanResult> &results) { Take(results); }),
      bar_(Named<QProgressBar>("AddingBar")), stopButton_(Named<QPushButton>("StopAddingButton", "Stop")) {
    bar_->setFormat("Adding files: %v of %m");
    stopButton_->setIcon(Icon("stop"));
    stopButton_->setToolTip("Stop adding files. Those in the list stay.");
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 4, 0, 0);
    layout->addWidget(bar_, 1);
    layout->addWidget(stopButton_);
    connect(stopButton_, &QPushButton::clicked, this, &P1FileAdder::Stop);
    hide();
}

void P1FileAdder::Add(const std::vector<std::string> &paths) {
    if (paths.empty()) {
        return;
    }
    // A format that the user chose for all goes before the assumed one. `None` leaves an
    // unrecognised file to the question.
    const DataFormat defaultFormat = formatForAll_.value_or(parms_.AssumeP190 ? DataFormat::P190 : DataFormat::None);
    std::vector<P1ScanRequest> requests;
    for (const std::string &path : paths) {
        requests.push_back({path, {}, defaultFormat});
    }
    scans_.Add(std::move(requests));
    // Files added during a run join it and don't restart the clock.
    if (!std::exchange(adding_, true)) {
        time_.start();
    }
}

void P1FileAdder::Compare(const Domain::P1FileDetails &row, const Domain::P1FileDetails &present) {
    // The time goes along so that the scan can judge whether the file has stood still since.
    scans_.Add({{.path = row.filePath,
                 .member = row.memberName,
                 .addedAgain = P1FileAddedAgain{row, present, std::chrono::steady_clock::now()}}});
}

void P1FileAdder::Stop() {
    scans_.Clear();
    unrecognised_.clear();
    Finish();
}

// Unlike `Stop`, this emits no `Finished`. The format chosen for all stays.
void P1FileAdder::Discard() {
    scans_.Clear();
    unrecognised_.clear();
    rejected_.clear();
    unreadable_.clear();
    adding_ = false;
    hide();
}

void P1FileAdder::Take(const std::vector<P1ScanResult> &results) {
    for (const P1ScanResult &result : results) {
        if (result.outcome == P1ScanResult::Outcome::NeedsFormat) {
            unrecognised_.push_back(result.request);
            continue;
        }
        if (result.outcome == P1ScanResult::Outcome::Compared) {
            Compared(*result.request.addedAgain);
            continue;
        }
        // A file that was read can still be refused by the list; `Put` then gives the reason.
        const std::string reason = result.outcome == P1ScanResult::Outcome::Read ? Put(result.details) : result.reason;
        if (!reason.empty()) {
            Reject(result.request, reason);
        } else if (result.details.hasBrokenPositionsOnly) {
            unreadable_.push_back(result.request.FullPathName());
        }
    }
    if (!results.empty()) {
        emit FilesPut();
    }
    ShowProgress();
    // Dialogs open outside of this call, which belongs to the queue.
    if (!unrecognised_.empty() || !scans_.IsBusy()) {
        QTimer::singleShot(0, this, &P1FileAdder::AskForFormats);
    }
}

void P1FileAdder::ShowProgress() {
    bar_->setMaximum(scans_.RequestCount());
    bar_->setValue(scans_.DoneCount());
    if (scans_.IsBusy() && time_.elapsed() > ShowAfter) {
        show();
    }
}

void P1FileAdder::AskForFormats() {
    // A dialog runs its own event loop, in which `Take` can schedule this call again. The loop of
    // the first call then picks up the new files.
    if (asking_) {
        return;
    }
    asking_ = true;
    while (!unrecognised_.empty()) {
        // Taken out before the dialog opens, as `Stop` and `Discard` may empty the vector
        // meanwhile.
        P1ScanRequest request = std::move(unrecognised_.front());
        unrecognised_.erase(unrecognised_.begin());
        AskForFormat(std::move(request));
    }
    asking_ = false;
    if (adding_ && !scans_.IsBusy()) {
        Finish();
    }
}

void P1FileAdder::AskForFormat(P1ScanRequest request) {
    if (formatForAll_) {
        request.defaultFormat = *formatForAll_;
    } else {
        TFormatSelectionDialog dialog(window(), request.FullPathName());
        const bool answered = dialog.exec() == QDialog::Accepted;
        if (!adding_) { // the list was cleared meanwhile
            return;
        }
        if (!answered) {
            return Reject(request, "file type not supported");
        }
        request.defaultFormat = dialog.GetSelectedFormat();
        if (dialog.GetUseForAll()) {
            formatForAll_ = request.defaultFormat;
        }
    }
    // With a format set, the scan can't answer `NeedsFormat` again, so the question isn't repeated
    // for this request.
    scans_.Add({std::move(request)});
}

void P1FileAdder::Finish() {
    adding_ = false;
    hide();
    emit Finished();
    std::string text;
    const auto addFiles = [&](const char *what, std::vector<std::string> lines) {
        if (!lines.empty()) {
            text += (text.empty() ? "" : "\n") + std::string(what) + "\n\n" + Utils::JoinStrings(lines, "\n") + "\n";
        }
    };
    // `exchange` empties the lists before the box opens, so that files rejected after that belong
    // to the next message.
    addFiles("The following files will not be processed:", std::exchange(rejected_, {}));
    addFiles("No position can be read in the following files:", std::exchange(unreadable_, {}));
    if (!text.empty()) {
        ShowWarningBox(text);
    }
}

void P1FileAdder::Reject(const P1ScanRequest &request, const std::string &reason) {
    rejected_.push_back(request.FullPathName() + ": " + reason);
}

} // namespace Gui
