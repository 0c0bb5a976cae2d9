#pragma once

#include <string>
#include <string_view>
#include <vector>

#include <QStatusBar>

class QHBoxLayout;

namespace Gui {

/// A status bar with a row of text panels, counted from 0. The last one takes the rest of the width. Texts that are too
/// long are cut and stand in the tool tip. Indexes without a panel are ignored.
class StatusPanels : public QStatusBar {
    Q_OBJECT

  public:
    explicit StatusPanels(int panelCount = 0, QWidget *parent = nullptr);

    /// Starts anew with so many empty panels.
    void SetPanelCount(int count);
    /// Adds panels until there are at least so many; the others keep their texts.
    void EnsurePanels(int count);
    int GetPanelCount() const { return static_cast<int>(panels_.size()); }

    void SetPanelWidth(int index, int width);
    void SetPanelText(int index, std::string_view text);
    std::string GetPanelText(int index) const;
    void SetStatusBarFirstPanelText(std::string_view text) { SetPanelText(0, text); }
    void ClearFirstPanel() { SetPanelText(0, {}); }

  private:
    class Panel;
    QHBoxLayout *layout_;
    std::vector<Panel *> panels_;
};

} // namespace Gui
