#pragma once

class QWidget;

namespace App {
class ApplicationData;
}

namespace Gui {

/// The menu entry: asks for the files, and returns while they are split in the background. A message tells the outcome.
/// There is no window, so the result is always null. One owner has one such run at a time.
QWidget *SplitByLineName(QWidget *owner, App::ApplicationData *data);
bool IsSplitByLineNameRunning(const QWidget *owner);

} // namespace Gui
