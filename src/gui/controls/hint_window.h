#pragma once

#include <string>
#include <string_view>
#include <vector>

#include <QLabel>

namespace Gui {

/// A small floating text above and to the left of the mouse, for plots and maps that show values under it.
class HintWindow : public QLabel {
    Q_OBJECT

  public:
    explicit HintWindow(QWidget *owner);

    /// The point is that of the mouse on the screen.
    void ShowText(const QPoint &point, std::string_view text) { ShowLines(point, {std::string(text)}); }
    void ShowLines(const QPoint &point, const std::vector<std::string> &lines);
    void Hide() { hide(); }
};

} // namespace Gui
