/*
 * A tick box for automatic processing with an interval in seconds that shows only while the box is
 * ticked. `Load` sets both, and `seconds_` remembers the last usable interval for `GetSeconds` to
 * fall back on.
 */
#include "gui/frames/auto_process_controls.h"

#include "gui/base/control_values.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>

namespace Gui {

AutoProcessControls::AutoProcessControls()
    : AutoProcess(Named<QCheckBox>("AutoProcess", "Auto-process new files")),
      AutoProcessTime(Named<QLineEdit>("AutoProcessTime")) {
    AutoProcessTime->setFixedWidth(48);
    AcceptIntegers(AutoProcessTime);
    // The seconds before come back for a 0 or no number: nobody would notice at night that nothing runs.
    connect(AutoProcessTime, &QLineEdit::editingFinished, this,
            [this] { SetControlTextInt(AutoProcessTime, seconds_ = GetSeconds()); });
    connect(AutoProcess, &QCheckBox::toggled, this, [this] { isHeldBack_ = false; });
    auto *row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->addWidget(AutoProcess);
    for (QWidget *control : std::initializer_list<QWidget *>{new QLabel("Every:"), AutoProcessTime, new QLabel("s")}) {
        row->addWidget(control);
        // Matches the box, which starts unticked; from then on `toggled` keeps the two in step,
        // also when `Load` ticks it.
        control->hide();
        connect(AutoProcess, &QCheckBox::toggled, control, &QWidget::setVisible);
    }
}

void AutoProcessControls::Load(bool on, int seconds, bool isAllowed) {
    AutoProcess->setChecked(on && isAllowed);
    // Set after `setChecked`, whose `toggled` signal clears it. `Load(true, 30, false)` leaves the
    // box unticked and this flag true, until the box is next toggled.
    isHeldBack_ = on && !isAllowed;
    seconds_ = seconds;
    SetControlTextInt(AutoProcessTime, seconds);
}

bool AutoProcessControls::IsOn() const { return AutoProcess->isChecked(); }

int AutoProcessControls::GetSeconds() const {
    const int seconds = ControlTextToIntDef(AutoProcessTime, 0);
    // With 30 in `seconds_`, an entry of 0 or an empty field gives 30, and 45 gives 45.
    return seconds > 0 ? seconds : seconds_;
}

} // namespace Gui
