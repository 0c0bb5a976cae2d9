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
    /// 0 for what is no number.
    int GetSeconds() const;

    QCheckBox *const AutoProcess;
    QLineEdit *const AutoProcessTime;
};

} // namespace Gui
