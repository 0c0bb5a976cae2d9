/*
 * Puts the questions that come before a run writes its files or automatic processing is switched
 * on, and turns the answers into go or stop. Problems come first and end the matter; then lines
 * that would be superseded, with any files to be overwritten in the same box; then plain
 * overwriting. The helpers at the top only build the texts.
 */
#include "gui/frames/confirm_outputs.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"

#include <set>
#include <utility>

namespace Gui {

namespace {

/// The first of each folder and kind goes ahead: a message box shows some twenty lines, and the rest on demand.
std::string ListOf(const std::vector<std::string> &files) {
    std::set<std::pair<std::string, std::string>> kinds;
    std::vector<std::string> first;
    std::vector<std::string> others;
    for (const std::string &file : files) {
        // emplace reports whether the pair of folder and extension is new. For a/1.x, a/2.x and
        // b/3.x the first and third are, so the list reads a/1.x, b/3.x, a/2.x.
        const bool isNew = kinds.emplace(Utils::ExtractFileDir(file), Utils::ExtractFileExtNoDot(file)).second;
        (isNew ? first : others).push_back(file);
    }
    first.insert(first.end(), others.begin(), others.end());
    return Utils::JoinStrings(first, "\n");
}

std::string OverwriteQuestion(const std::vector<std::string> &files) {
    return files.size() == 1 ? "Overwrite " + files.front() + "?"
                             : "Overwrite these " + std::to_string(files.size()) + " files?\n\n" + ListOf(files);
}

/// The question goes ahead of the list, which may be long.
std::string SupersedeText(const std::vector<Domain::Supersession> &files, const std::string &question) {
    // Needs at least one entry, and names the folder of the first for them all; the callers deal
    // with an empty list beforehand.
    std::string text =
        "QC's automatic processing watches the folder " + Utils::ExtractFileDir(files.front().newFile) +
        ". It will take these files for new versions of their lines, and delete the results and reports of the old "
        "ones. " +
        question + "\n";
    for (const Domain::Supersession &file : files) {
        text += "\nLine " + file.oldFile.lineName + ": " + Utils::ExtractFileName(file.newFile) + " in place of " +
                file.oldFile.GetFileDisplayName();
    }
    return text;
}

std::string SupersedeQuestion(const std::vector<Domain::Supersession> &files,
                              const std::vector<std::string> &existing) {
    std::string question = "Write them there all the same? No lets you choose another folder.";
    if (existing.empty()) {
        return SupersedeText(files, question);
    }
    // One Yes covers both matters, so the question has to say that files are overwritten as well.
    question += " Yes also overwrites " + Utils::FormatCount(std::ssize(existing), "file") + ", named at the end.";
    return SupersedeText(files, question) + "\n\n" + ListOf(existing);
}

} // namespace

bool ConfirmOutputs(const App::OutputCheck &check, const std::vector<Domain::Supersession> &supersessions,
                    std::string &folder) {
    // Emptied before any return, so a folder left from an earlier round can't be taken for a new
    // choice.
    folder.clear();
    if (!check.problems.empty()) {
        ShowWarningBox(Utils::JoinStrings(check.problems, "\n\n"));
        return false;
    }
    if (supersessions.empty()) {
        // With nothing to overwrite the run goes ahead without a box.
        return check.existing.empty() ||
               ShowWarningBox(OverwriteQuestion(check.existing), App::MessageButtons::YesNo) == App::MessageResult::Yes;
    }
    const App::MessageResult answer =
        ShowWarningBox(SupersedeQuestion(supersessions, check.existing), App::MessageButtons::YesNoCancel);
    // Yes goes ahead with the folder still empty. No hands over to the folder dialog, whose result
    // decides, starting from the folder in question. Any other answer stops the run.
    return answer == App::MessageResult::Yes ||
           (answer == App::MessageResult::No &&
            ShowSelectFolderDialog(
                {.Title = "Output Folder", .DefaultFolder = Utils::ExtractFileDir(supersessions.front().newFile)},
                folder));
}

bool ConfirmOutputs(const App::OutputCheck &check) {
    std::string folder;
    // Without supersessions the folder dialog is out of reach, so this string stays empty and can
    // be dropped.
    return ConfirmOutputs(check, {}, folder);
}

bool ConfirmAutomaticQC(const std::vector<Domain::Supersession> &supersessions) {
    return supersessions.empty() || ShowWarningBox(SupersedeText(supersessions, "Switch it on all the same?"),
                                                   App::MessageButtons::NoYes) == App::MessageResult::Yes;
}

} // namespace Gui
