#pragma once

#include <functional>
#include <string>

#include <QKeySequence>

class QAction;
class QWidget;

namespace Gui {

/// Fills the menu that a right click on a control opens. An entry's key works while the control has the focus.
///     PopupCommands menu(List, "PopupMenu");
///     menu.Add("Delete", "Delete", [this] { Delete(); }, QKeySequence::Delete);     // named "PopupMenuDelete"
class PopupCommands {
  public:
    PopupCommands(QWidget *control, std::string namePrefix);

    QAction *Add(const std::string &name, const std::string &caption, std::function<void()> run,
                 const QKeySequence &key = {});
    void AddSeparator();

  private:
    QWidget *control_;
    std::string namePrefix_;
};

} // namespace Gui
