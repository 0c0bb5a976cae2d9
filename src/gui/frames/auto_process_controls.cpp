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
    // Without a number no file would be processed, and the user may be leaving for the night.
    connect(AutoProcessTime, &QLineEdit::editingFinished, this, [this] { HasAllNumbers(this); });
    auto *row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->addWidget(AutoProcess);
    for (QWidget *control : std::initializer_list<QWidget *>{new QLabel("Every:"), AutoProcessTime, new QLabel("s")}) {
        row->addWidget(control);
        control->hide();
        connect(AutoProcess, &QCheckBox::toggled, control, &QWidget::setVisible);
    }
}

void AutoProcessControls::Load(bool on, int seconds) {
    AutoProcess->setChecked(on);
    SetControlTextInt(AutoProcessTime, seconds);
}

bool AutoProcessControls::IsOn() const { return AutoProcess->isChecked(); }

int AutoProcessControls::GetSeconds() const { return ControlTextToIntDef(AutoProcessTime, 0); }

} // namespace Gui
