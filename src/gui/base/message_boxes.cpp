/*
 * Passes each message on to the application's user interface services with its kind, and returns
 * their answer unchanged; the three functions differ in that kind alone.
 */
#include "gui/base/message_boxes.h"

namespace Gui {

using App::MessageButtons;
using App::MessageKind;
using App::MessageResult;

MessageResult ShowInformationBox(const std::string &text, MessageButtons buttons) {
    return App::Ui().ShowMessage(MessageKind::Information, text, buttons);
}

MessageResult ShowWarningBox(const std::string &text, MessageButtons buttons) {
    return App::Ui().ShowMessage(MessageKind::Warning, text, buttons);
}

MessageResult ShowErrorBox(const std::string &text, MessageButtons buttons) {
    return App::Ui().ShowMessage(MessageKind::Error, text, buttons);
}

} // namespace Gui
