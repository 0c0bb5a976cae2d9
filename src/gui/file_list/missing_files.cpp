/*
 * Answers at once from a map of the last known states, while a background queue checks the paths
 * and brings the results to `Take`.
 */
#include "gui/file_list/missing_files.h"

#include "foundation/files/paths.h"

namespace Gui {

namespace {

constexpr std::chrono::seconds GoodFor{2};

} // namespace

MissingFiles::MissingFiles(std::function<void()> changed)
    : changed_(std::move(changed)), checks_(
                                        [](const std::string &path, auto &worker) {
                                            worker.Send({path, !Utils::FileExists(path)});
                                        },
                                        [this](const std::vector<Check> &checks) { Take(checks); }) {}

bool MissingFiles::IsMissing(const std::string &path) {
    // A path asked for the first time counts as present until its check is back.
    Answer &answer = answers_[path];
    // While one check is awaited no other is queued, however often the path is asked for.
    if (!answer.isAwaited && Clock::now() - answer.time > GoodFor) {
        answer.isAwaited = true;
        checks_.Add({path});
    }
    return answer.isMissing;
}

void MissingFiles::Take(const std::vector<Check> &checks) {
    bool changed = false;
    for (const Check &check : checks) {
        Answer &answer = answers_[check.path];
        changed |= answer.isMissing != check.isMissing;
        answer = {check.isMissing, false, Clock::now()};
    }
    // Called once for a batch, after all its answers are stored.
    if (changed) {
        changed_();
    }
}

} // namespace Gui
