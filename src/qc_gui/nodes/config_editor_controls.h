#pragma once

#include <functional>
#include <string>
#include <vector>

#include <QGroupBox>
#include <QVBoxLayout>

class QCheckBox;
class QLineEdit;
class QPushButton;
class QToolButton;

/// What the editors of node configurations have in common.
namespace Gui {

/// The buttons between two lists: from top to bottom, in the middle.
class ArrowButtons : public QVBoxLayout {
  public:
    ArrowButtons();
    QToolButton *Add(const char *name, const char *hint, const char *icon, std::function<void()> click);
    /// A button that has the focus hands it to the list, not to its neighbour, which the next key press would trigger.
    static void SetEnabled(QToolButton *button, bool enabled, QWidget *list);
};

/// Offers rules to tick, with the buttons Build, All and None. The names of its controls begin with the prefix.
class AutoConfigGroup : public QGroupBox {
  public:
    AutoConfigGroup(const std::string &prefix, const char *title, const std::vector<std::string> &rules, int columns);

    bool IsChecked(std::size_t rule) const;
    void CheckAll(bool checked);

    QPushButton *BuildButton;

  private:
    std::vector<QCheckBox *> rules_;
};

/// Chooses receivers by an interval.
class ReceiverSelectionGroup : public QGroupBox {
  public:
    /// `showInLists` adds the check box.
    explicit ReceiverSelectionGroup(bool showInLists);

    /// 0 for a text that is no whole number.
    int GetInterval() const;
    /// Leaves `ShowRxInLists`.
    void HideSelection();

    QCheckBox *ShowRxInLists = nullptr;
    QLineEdit *RxInterval;
    QPushButton *ApplyRxSelectionButton;
    QPushButton *RemoveAllRxButton;

  private:
    QWidget *selection_;
};

} // namespace Gui
