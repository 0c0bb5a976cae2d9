#pragma once

class QWidget;

namespace App {
class ApplicationData;
class WindowProject;
} // namespace App

namespace Gui {

/// The window that imports and lists the preplot, modal. When it returns, the line details need an update; false when
/// the owner has gone meanwhile.
bool ShowQCPreplot(QWidget *owner, App::ApplicationData *appData, const App::WindowProject &project);

} // namespace Gui
