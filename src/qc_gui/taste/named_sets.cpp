/*
 * Puts the questions about named sets in dialogs and reduces each answer to a string or a bool. An
 * empty string or false tells the caller to stop, so it needs no separate sign for a cancelled
 * dialog.
 */
#include "qc_gui/taste/named_sets.h"

#include "gui/base/message_boxes.h"
#include "gui/base/prompt_dialog.h"

using App::MessageButtons;
using App::MessageResult;

namespace Gui {

std::string ChooseName(QWidget *owner, const std::string &caption, const std::string &prompt,
                       const std::vector<std::string> &names) {
    const DialogResult result = ShowComboSelectionDialog(owner, caption, prompt, names);
    // An accepted dialog may still have a negative index; the check keeps that away from at(),
    // which would throw.
    return result.Ok && result.ComboItemIndex >= 0 ? names.at(result.ComboItemIndex) : std::string();
}

std::string EnterName(QWidget *owner, const std::string &caption, const std::string &prompt, const std::string &name) {
    const DialogResult result = ShowTextInputDialog(owner, caption, prompt, name);
    return result.Ok ? result.Text1 : std::string();
}

bool OfferToSave(const std::string &what, const std::function<bool()> &save) {
    const MessageResult answer = ShowInformationBox(what + " not saved\n\nSave now?", MessageButtons::YesNoCancel);
    // Cancel and a failed save both give false, so the caller keeps the unsaved work.
    return answer == MessageResult::Yes ? save() : answer == MessageResult::No;
}

bool MayReplaceSet(const std::string &what, const std::string &name) {
    return ShowWarningBox("The " + what + " \"" + name + "\" exists already.\n\nReplace it?", MessageButtons::YesNo) ==
           MessageResult::Yes;
}

bool WarnOfFailure(const std::string &text, const std::string &reason) {
    ShowWarningBox(reason.empty() ? text : text + "\n\n" + reason);
    // Lets a caller warn and fail in one return statement.
    return false;
}

} // namespace Gui
