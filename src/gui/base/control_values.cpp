#include "gui/base/control_values.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "gui/base/text.h"

#include <stdexcept>

#include <QMetaProperty>
#include <QVariant>
#include <QWidget>

namespace Gui {

namespace {

/// Qt's controls name their texts differently.
QMetaProperty TextProperty(const QWidget *control) {
    for (const char *name : {"text", "currentText", "plainText"}) {
        if (const int index = control->metaObject()->indexOfProperty(name); index >= 0) {
            return control->metaObject()->property(index);
        }
    }
    throw std::logic_error("the control " + s(control->objectName()) + " holds no text");
}

std::string ControlText(const QWidget *control) { return s(TextProperty(control).read(control).toString()); }

} // namespace

std::string ControlTextTrimmed(const QWidget *control) { return std::string(Utils::Trim(ControlText(control))); }

double ControlTextToFloatDef(const QWidget *control, double defaultValue) {
    return Utils::TextToFloatDef(ControlTextTrimmed(control), defaultValue);
}

int ControlTextToIntDef(const QWidget *control, int defaultValue) {
    return Utils::TextToIntDef(ControlTextTrimmed(control), defaultValue);
}

double ControlTextToFloatClamped(const QWidget *control, double minimum, double maximum) {
    const double value = ControlTextToFloatDef(control, 0);
    return value < minimum ? minimum : value > maximum ? maximum : value;
}

void SetControlText(QWidget *control, std::string_view text) { TextProperty(control).write(control, q(text)); }

void SetControlTextInt(QWidget *control, int value) { SetControlText(control, Utils::Int64ToText(value)); }

void SetControlTextFloat(QWidget *control, double value, int precision) {
    SetControlText(control, precision < 0 ? Utils::FormatGeneral(value) : Utils::FormatFixed(value, precision));
}

void SetControlsVisible(std::initializer_list<QWidget *> controls, bool visible) {
    for (QWidget *control : controls) {
        if (control) {
            control->setVisible(visible);
        }
    }
}

void SetControlsEnabled(std::initializer_list<QWidget *> controls, bool enabled) {
    for (QWidget *control : controls) {
        if (control) {
            control->setEnabled(enabled);
        }
    }
}

} // namespace Gui
