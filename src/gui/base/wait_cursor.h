#pragma once

/// The hourglass while one lives on the stack, for a slow step on the UI thread. They nest.
class TWaitCursor {
  public:
    TWaitCursor();
    ~TWaitCursor();
    TWaitCursor(const TWaitCursor &) = delete;
    TWaitCursor &operator=(const TWaitCursor &) = delete;
};

namespace Gui {

/// The arrow while one lives, for a dialog that opens under a wait cursor.
class DialogCursor {
  public:
    DialogCursor();
    ~DialogCursor();
    DialogCursor(const DialogCursor &) = delete;
    DialogCursor &operator=(const DialogCursor &) = delete;

  private:
    bool overridden_;
};

} // namespace Gui
