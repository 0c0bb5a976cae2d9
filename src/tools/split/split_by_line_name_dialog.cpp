/*
 * Lets the user pick survey files and splits them by line name in the background. The files are
 * first opened to sort them into P1 and SPS, and a single unsupported one stops the whole run.
 * After a possible question about the outputs, a SplitRun starts the process and hangs below the
 * owner widget under a fixed name, by which a second run is detected. When it ends it gives up
 * that name, deletes itself, and leaves the outcome to a later turn of the event loop.
 */
#include "tools/split/split_by_line_name_dialog.h"

#include "foundation/app_constants.h"
#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/log/usage_log.h"
#include "foundation/text/string_utils.h"
#include "gui/base/application_data.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/frames/confirm_outputs.h"
#include "gui/frames/wait_for_worker.h"
#include "gui/frames/window_run.h"
#include "p1/files/format_filter.h"
#include "p1/files/p1_file.h"
#include "tools/split/split_by_line_name_process.h"

#include <numeric>
#include <set>

#include <QTimer>
#include <QWidget>

namespace Gui {

namespace {

using Domain::DataFormat;

// Marks a live SplitRun among the owner's direct children; IsSplitByLineNameRunning goes by this
// name alone.
constexpr char RunName[] = "SplitByLineNameRun";

/// An archive stands for its first member.
struct ChosenFiles {
    std::vector<std::string> sps;
    std::vector<std::string> p1;
    std::vector<std::string> rejected;
    std::string partsFolder = {}; ///< where the user wants all parts; empty for folders beside the files
};

ChosenFiles SortByFormat(std::vector<std::string> paths) {
    ChosenFiles files;
    Domain::FilterFilesByFormat(paths, {DataFormat::P190, DataFormat::P111, DataFormat::SPS10, DataFormat::SPS21},
                                files.rejected);
    for (const std::string &path : paths) {
        // The path kept is the one that the opened file reports, not the one chosen. A file that
        // passes the filter but can't be opened counts as rejected.
        if (const auto file = Domain::OpenP1File(path, false, DataFormat::None)) {
            (Domain::IsP1DataFormat(file->GetDataFormat()) ? files.p1 : files.sps).push_back(file->GetFullPathName());
        } else {
            files.rejected.push_back(path);
        }
    }
    return files;
}

void OpenFolder(const ChosenFiles &files, const std::string &path) {
    // Without a chosen folder, this opens the one that holds the input or its archive; the folder
    // of the parts is inside it.
    App::Ui().OpenExternally(files.partsFolder.empty() ? Utils::ExtractFileDir(App::GetZipArchivePath(path))
                                                       : files.partsFolder);
}

/// False when the user would rather not split files whose parts automatic processing would take.
bool ChoosePartsFolder(QWidget *owner, const App::ApplicationData &data, ChosenFiles &files) {
    if (!data.Project.qc.autoProcessNew || files.p1.empty()) {
        return true; // without a look into the files
    }
    // Captures copies, so that the look into the files shares nothing with the live project data.
    const auto look = [project = data.Project, projectFile = data.ProjectFileName, paths = files.p1] {
        return Domain::ForeseeSupersessions(project, projectFile,
                                            Domain::ListPartsIn(project.GetProjectFolder(), paths));
    };
    const auto supersessions = WaitForValue(owner, "Looking for the lines in the files", look);
    // No value from the wait counts as a refusal. The confirmation gets partsFolder to fill in;
    // nothing else here sets it.
    return supersessions && ConfirmOutputs({}, *supersessions, files.partsFolder);
}

void ShowOutcome(const ChosenFiles &files, const std::vector<std::string> &errors, int p1Parts) {
    if (!errors.empty()) {
        ShowInformationBox("Split files by line name failed.\n" + Utils::JoinStrings(errors, "\n"));
        return;
    }
    // SPS output is opened without a question, as the message below counts P1 files and their
    // parts only.
    if (!files.sps.empty()) {
        OpenFolder(files, files.sps.front());
    }
    const std::string question = Utils::FormatCount(static_cast<int>(files.p1.size()), "file") + " processed, " +
                                 Utils::FormatCount(p1Parts, "file") + " output.\n\n Open output folder?";
    if (!files.p1.empty() && ShowInformationBox(question, App::MessageButtons::YesNo) == App::MessageResult::Yes) {
        OpenFolder(files, files.p1.front());
    }
}

/// A child of the main form for as long as the files are being split.
class SplitRun : public QObject {
  public:
    SplitRun(QWidget *owner, App::ApplicationData *data, ChosenFiles files)
        : QObject(owner), files_(std::move(files)),
          run_(owner, data,
               {.progress = [](const App::ProcessProgress &) {},
                .stopping = [] {},
                .finished =
                    [this](App::ThreadableProcess *process) {
                        Finish(static_cast<Domain::SplitByLineNameProcess &>(*process));
                    }}) {
        setObjectName(RunName);
        std::vector<std::string> paths = files_.sps;
        paths.insert(paths.end(), files_.p1.begin(), files_.p1.end());
        auto process = std::make_unique<Domain::SplitByLineNameProcess>(std::move(paths));
        process->SetOutputChoice({.folder = files_.partsFolder, .replaceable = std::set<std::string>()});
        run_.Start(std::move(process), logger_);
    }

  private:
    void Finish(const Domain::SplitByLineNameProcess &process) {
        // Giving up the name first lets the owner start a new run at once. Deletion has to wait
        // for the event loop, because this call comes from run_, a member of this very object.
        setObjectName("");
        deleteLater();
        if (run_.IsCancelled() || !process.IsFinished()) {
            return; // the program is closing, or an exception has been shown
        }
        const std::vector<int> &counts = process.GetOutputCounts();
        // The counts follow the order of the paths, SPS first: with two SPS files and counts 4, 1,
        // 3, 2, the sum starts at the third and gives 5.
        const int p1Parts = std::accumulate(counts.begin() + std::ssize(files_.sps), counts.end(), 0);
        // Once the run no longer counts as one.
        QTimer::singleShot(0, parent(), [files = files_, errors = process.GetErrors(), p1Parts] {
            // Works on copies, as the SplitRun may be gone by now. The owner is the timer's
            // context, so nothing is shown once that is destroyed.
            ShowOutcome(files, errors, p1Parts);
        });
    }

    const ChosenFiles files_;
    App::Logger logger_{false};
    // Declared last and so destroyed first, while the logger given to Start and the files that
    // Finish reads still exist.
    WindowRun run_;
};

} // namespace

bool IsSplitByLineNameRunning(const QWidget *owner) {
    return owner->findChild<QObject *>(RunName, Qt::FindDirectChildrenOnly) != nullptr;
}

QWidget *SplitByLineName(QWidget *owner, App::ApplicationData *data) {
    if (IsSplitByLineNameRunning(owner)) {
        ShowInformationBox("Process is already running");
        return nullptr;
    }
    using namespace App::Filter;
    std::vector<std::string> paths;
    ShowOpenFilesDialog(
        {"Select P1 or SPS Files", data->Project.GetProjectFolder(), std::string(P1) + SpsPoints + Zip + All}, paths);
    auto files = WaitForValue(owner, "Opening the files", [paths] { return SortByFormat(paths); });
    if (!files) {
        return nullptr;
    }
    if (!files->rejected.empty()) {
        ShowErrorBox("File format not supported for files: \n" + Utils::JoinStrings(files->rejected, "\n"));
        return nullptr;
    }
    if (!ChoosePartsFolder(owner, *data, *files)) {
        return nullptr;
    }
    App::AppendUsageRecord("TARVOMI", "SPLITLINENAME");
    // Events may have been handled during the waits and questions above, so another run could have
    // begun since the first check. An empty choice of files also gets this far, and starts
    // nothing.
    if (!paths.empty() && !IsSplitByLineNameRunning(owner)) {
        new SplitRun(owner, data, *files);
    }
    return nullptr;
}

} // namespace Gui
