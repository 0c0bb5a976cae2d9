#pragma once

#include <string>
#include <string_view>
#include <vector>

#include <QComboBox>

namespace Gui {

/// A drop-down list whose items carry a number of the program's own. Filling it selects nothing: every caller says what
/// is chosen at first. `currentIndexChanged` tells of changes, `activated` only of those that the user makes.
class TagCombo : public QComboBox {
    Q_OBJECT

  public:
    explicit TagCombo(QWidget *parent = nullptr);

    /// Then the wheel scrolls what the list stands in and changes no choice by accident.
    void DisableWheel() { wheelEnabled_ = false; }

    void SetItems(const std::vector<std::string> &texts);
    void AddItem(std::string_view text, int tag = 0);
    void Clear() { clear(); }
    int GetCount() const { return count(); }

    /// -1 selects none, any other index that has no item the first one.
    void SetItemIndex(int index);
    /// The first item with that tag; without one the default index.
    void SelectByTag(int tag, int defaultIndex);
    void SelectByText(std::string_view text, int defaultIndex);
    int GetItemIndex() const { return currentIndex(); }
    /// Empty without a selection.
    std::string GetSelectedText() const;
    /// -1 without a selection.
    int GetSelectedTag() const;

    QSize minimumSizeHint() const override;
    void showPopup() override;

  protected:
    void wheelEvent(QWheelEvent *event) override;

  private:
    bool wheelEnabled_ = true;
};

class YesNoCombo : public TagCombo {
    Q_OBJECT

  public:
    explicit YesNoCombo(QWidget *parent = nullptr);
    void SetValue(bool yes) { SetItemIndex(yes ? 1 : 0); }
    bool GetValue() const { return GetItemIndex() == 1; }
};

} // namespace Gui
