#pragma once

#include <QWidget>

class QCheckBox;
class QLineEdit;

namespace Gui {

/// The box "Auto-process new files" of a tool bar, and while that is ticked the seconds between two looks.
class AutoProcessControls : public QWidget {
  public:
    AutoProcessControls();

    /// Where the project's wish isn't allowed yet, the box stays empty.
    void Load(bool on, int seconds, bool isAllowed = true);
    bool IsOn() const;
    /// What the project is to keep: its own wish, until the user changes it here.
    bool IsWanted() const { return isHeldBack_ || IsOn(); }
    /// Those before, while the field holds no whole number above 0.
    int GetSeconds() const;

    QCheckBox *const AutoProcess;
    QLineEdit *const AutoProcessTime;

  private:
    int seconds_ = 0;
    bool isHeldBack_ = false;
};

} // namespace Gui
