#pragma once

#include <QWidget>

class QCheckBox;
class QLineEdit;

namespace Gui {

/// The box "Auto-process new files" of a tool bar, and while that is ticked the seconds between two looks.
class AutoProcessControls : public QWidget {
  public:
    AutoProcessControls();

    void Load(bool on, int seconds);
    bool IsOn() const;
    /// Those before, while the field holds no whole number above 0.
    int GetSeconds() const;

    QCheckBox *const AutoProcess;
    QLineEdit *const AutoProcessTime;

  private:
    int seconds_ = 0;
};

} // namespace Gui
