#pragma once

#include <string_view>

class QLineEdit;
class QPlainTextEdit;
class QWidget;

/// Fields for numbers, alike in every window: a typed or pasted comma becomes a point, and only digits and signs get
/// in, as they were typed. Whether they are a number shows when it is needed. A program's text is taken as it is.
namespace Gui {

enum class Blank { IsRefused, MeansDefault };

void AcceptNumbers(QLineEdit *edit, Blank blank = Blank::IsRefused);
void AcceptIntegers(QLineEdit *edit, Blank blank = Blank::IsRefused);
/// For a list of positions, one "E, N" a line. It takes any text, but `HasAllNumbers` looks at all but words.
void AcceptPositions(QPlainTextEdit *list);
/// False for any other line than "E, N".
bool ReadPosition(std::string_view line, double &easting, double &northing);

/// For the start of a run, and for OK. False when a field that can be used now holds no number: the user is told which,
/// by its label, and finds himself there.
bool HasAllNumbers(const QWidget *window);

} // namespace Gui
