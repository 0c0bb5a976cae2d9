#pragma once

class QAbstractItemView;
class QLabel;

namespace Gui {

/// A grey sentence for the middle of a page that has nothing to show yet. It says what to do first.
QLabel *MakeEmptyHint(const char *text);
/// Shows such a sentence in a list for as long as that has no rows. The list must have its model.
void HintWhileEmpty(QAbstractItemView *list, const char *text);

} // namespace Gui
