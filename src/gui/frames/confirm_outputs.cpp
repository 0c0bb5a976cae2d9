#include "gui/frames/confirm_outputs.h"

#include "foundation/text/string_utils.h"
#include "gui/base/message_boxes.h"

namespace Gui {

namespace {

std::string OverwriteQuestion(std::vector<std::string> files) {
    if (files.size() == 1) {
        return "Overwrite " + files.front() + "?";
    }
    const std::size_t count = files.size();
    constexpr std::size_t MostNames = 10; // a message has no scroll bar
    if (count > MostNames) {
        files.resize(MostNames);
        files.push_back("... and " + std::to_string(count - MostNames) + " more");
    }
    return "Overwrite these " + std::to_string(count) + " files?\n\n" + Utils::JoinStrings(files, "\n");
}

} // namespace

bool ConfirmOutputs(const App::OutputCheck &check) {
    if (!check.problems.empty()) {
        ShowWarningBox(Utils::JoinStrings(check.problems, "\n\n"));
        return false;
    }
    return check.existing.empty() ||
           ShowWarningBox(OverwriteQuestion(check.existing), App::MessageButtons::YesNo) == App::MessageResult::Yes;
}

} // namespace Gui
