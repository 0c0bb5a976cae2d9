/*
 * Adds actions to a control, which serve both as its context menu and as its keyboard shortcuts.
 * The actions belong to the control and nothing refers back to this object, so it can be a local
 * variable.
 */
#include "gui/controls/popup_commands.h"

#include "gui/base/text.h"

#include <QAction>
#include <QWidget>

namespace Gui {

PopupCommands::PopupCommands(QWidget *control, std::string namePrefix)
    : control_(control), namePrefix_(std::move(namePrefix)) {
    control->setContextMenuPolicy(Qt::ActionsContextMenu);
}

QAction *PopupCommands::Add(const std::string &name, const std::string &caption, std::function<void()> run,
                            const QKeySequence &key) {
    QAction *command = control_->addAction(q(caption));
    command->setObjectName(q(namePrefix_ + name));
    command->setShortcut(key);
    command->setShortcutContext(Qt::WidgetShortcut);
    // With the control as the receiver, `run` is no longer called once that is destroyed.
    QObject::connect(command, &QAction::triggered, control_, std::move(run));
    return command;
}

void PopupCommands::AddSeparator() { control_->addAction("")->setSeparator(true); }

} // namespace Gui
