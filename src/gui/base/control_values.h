#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

class QWidget;

/// Texts and numbers in controls that hold a text: edits, combo boxes, labels, text editors. Numbers have a decimal
/// point, whatever the user's locale.
namespace Gui {

std::string ControlTextTrimmed(const QWidget *control);
double ControlTextToFloatDef(const QWidget *control, double defaultValue);
int ControlTextToIntDef(const QWidget *control, int defaultValue);
/// A text that is no number counts as 0.
double ControlTextToFloatClamped(const QWidget *control, double minimum, double maximum);

void SetControlText(QWidget *control, std::string_view text);
void SetControlTextInt(QWidget *control, int value);
/// Without a precision the number as it is, with up to 15 digits.
void SetControlTextFloat(QWidget *control, double value, int precision = -1);

/// Null controls are skipped.
void SetControlsVisible(std::initializer_list<QWidget *> controls, bool visible);
void SetControlsEnabled(std::initializer_list<QWidget *> controls, bool enabled);

} // namespace Gui
