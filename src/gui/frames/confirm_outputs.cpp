#include "gui/frames/confirm_outputs.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"

#include <set>
#include <utility>

namespace Gui {

namespace {

std::string ListOf(std::vector<std::string> files) {
    constexpr std::size_t MostNames = 10; // a message has no scroll bar
    if (const std::size_t count = files.size(); count > MostNames) {
        files.resize(MostNames);
        files.push_back("... and " + std::to_string(count - MostNames) + " more");
    }
    return Utils::JoinStrings(files, "\n");
}

/// The first of each folder and kind goes ahead, so that no file hides behind many of another kind.
std::vector<std::string> UnlikeFirst(const std::vector<std::string> &files) {
    std::set<std::pair<std::string, std::string>> kinds;
    std::vector<std::string> first;
    std::vector<std::string> others;
    for (const std::string &file : files) {
        const bool isNew = kinds.emplace(Utils::ExtractFileDir(file), Utils::ExtractFileExtNoDot(file)).second;
        (isNew ? first : others).push_back(file);
    }
    first.insert(first.end(), others.begin(), others.end());
    return first;
}

std::string OverwriteQuestion(const std::vector<std::string> &files) {
    return files.size() == 1
               ? "Overwrite " + files.front() + "?"
               : "Overwrite these " + std::to_string(files.size()) + " files?\n\n" + ListOf(UnlikeFirst(files));
}

std::string ListSuperseded(const std::vector<Domain::Supersession> &files) {
    std::vector<std::string> lines;
    for (const Domain::Supersession &file : files) {
        lines.push_back("Line " + file.oldFile.lineName + ": " + Utils::ExtractFileName(file.newFile) +
                        " in place of " + file.oldFile.GetFileDisplayName());
    }
    return "QC's automatic processing watches the folder " + Utils::ExtractFileDir(files.front().newFile) +
           ". It will take these files for new versions of their lines, and delete the results and reports of the old "
           "ones:\n\n" +
           ListOf(lines);
}

} // namespace

bool ConfirmOutputs(const App::OutputCheck &check, const std::vector<Domain::Supersession> &supersessions,
                    std::string &folder) {
    folder.clear();
    if (!check.problems.empty()) {
        ShowWarningBox(Utils::JoinStrings(check.problems, "\n\n"));
        return false;
    }
    const std::string replaced = check.existing.empty() ? "" : OverwriteQuestion(check.existing);
    if (supersessions.empty()) {
        return replaced.empty() || ShowWarningBox(replaced, App::MessageButtons::YesNo) == App::MessageResult::Yes;
    }
    const App::MessageResult answer = ShowWarningBox(
        ListSuperseded(supersessions) + "\n\n" + (replaced.empty() ? "Write them there all the same?" : replaced) +
            "\n\nNo lets you choose another folder.",
        App::MessageButtons::YesNoCancel);
    return answer == App::MessageResult::Yes ||
           (answer == App::MessageResult::No &&
            ShowSelectFolderDialog(
                {.Title = "Output Folder", .DefaultFolder = Utils::ExtractFileDir(supersessions.front().newFile)},
                folder));
}

bool ConfirmOutputs(const App::OutputCheck &check) {
    std::string folder;
    return ConfirmOutputs(check, {}, folder);
}

} // namespace Gui
