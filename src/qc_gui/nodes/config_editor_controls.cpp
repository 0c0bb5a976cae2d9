/*
 * Builds three independent controls for node editors: a column of arrow buttons, a group of rules
 * to tick, and a group that chooses receivers. They hold widgets and their state but apply nothing
 * themselves. A click on an arrow runs the function that was passed to `Add`, while Build, Apply
 * and Remove all are public buttons that are left unconnected here, for the owner to connect.
 */
#include "qc_gui/nodes/config_editor_controls.h"

#include "gui/base/control_values.h"
#include "gui/base/icons.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QToolButton>

namespace Gui {

// One stretch goes above the buttons and one below. `Add` inserts between them, which keeps the
// buttons in the middle.
ArrowButtons::ArrowButtons() {
    setSpacing(4);
    addStretch();
    addStretch();
}

QToolButton *ArrowButtons::Add(const char *name, const char *hint, const char *icon, std::function<void()> click) {
    auto *button = Named<QToolButton>(name);
    button->setIcon(Icon(icon));
    button->setIconSize({20, 20});
    button->setToolTip(hint);
    button->setAccessibleName(hint);
    button->setFocusPolicy(Qt::StrongFocus);
    QObject::connect(button, &QToolButton::clicked, button, std::move(click));
    // Just before the lower stretch: the first button lands at index 1 and the next at 2, so they
    // stand in the order of the calls.
    insertWidget(count() - 1, button);
    return button;
}

void ArrowButtons::SetEnabled(QToolButton *button, bool enabled, QWidget *list) {
    // The focus has to move before the button is disabled, as Qt would then pass it on by itself.
    if (!enabled && button->hasFocus()) {
        list->setFocus();
    }
    button->setEnabled(enabled);
}

AutoConfigGroup::AutoConfigGroup(const std::string &prefix, const char *title, const std::vector<std::string> &rules,
                                 int columns)
    : QGroupBox(title) {
    const auto addButton = [&prefix](const char *name, const char *caption) {
        return Named<QPushButton>((prefix + name).c_str(), caption);
    };
    setObjectName(q(prefix + "GroupBox"));
    BuildButton = addButton("BuildButton", "Build");
    auto *allButton = addButton("SelectAllButton", "All");
    auto *noneButton = addButton("SelectNoneButton", "None");

    // Column by column, as a list reads.
    auto *grid = new QGridLayout;
    grid->setVerticalSpacing(2);
    grid->setHorizontalSpacing(16);
    // Rounds up: 7 rules in 3 columns give (7 + 2) / 3 = 3 rows, and the rule at index 4 goes to
    // row 1, column 1. `columns` must be above 0. Without rules `rows` is 0, but then the loop
    // that divides by it doesn't run.
    const int rows = (static_cast<int>(rules.size()) + columns - 1) / columns;
    for (int i = 0; i < static_cast<int>(rules.size()); ++i) {
        rules_.push_back(new QCheckBox(q(rules[static_cast<std::size_t>(i)])));
        grid->addWidget(rules_.back(), i % rows, i / rows);
    }
    auto *buttons = new QVBoxLayout;
    buttons->addWidget(BuildButton);
    buttons->addWidget(allButton);
    buttons->addWidget(noneButton);
    buttons->addStretch();
    auto *layout = new QHBoxLayout(this);
    layout->addLayout(grid);
    layout->addStretch();
    layout->addLayout(buttons);

    connect(allButton, &QPushButton::clicked, this, [this] { CheckAll(true); });
    connect(noneButton, &QPushButton::clicked, this, [this] { CheckAll(false); });
}

// `rule` is the position in the list given to the constructor and must lie within it.
bool AutoConfigGroup::IsChecked(std::size_t rule) const { return rules_[rule]->isChecked(); }

void AutoConfigGroup::CheckAll(bool checked) {
    for (QCheckBox *rule : rules_) {
        rule->setChecked(checked);
    }
}

// The interval and its buttons sit in a widget of their own, so that `HideSelection` can hide them
// together while the check box stays. `ShowRxInLists` remains null unless `showInLists` is set.
ReceiverSelectionGroup::ReceiverSelectionGroup(bool showInLists)
    : QGroupBox("Receivers"), RxInterval(Named<QLineEdit>("RxInterval", "1")),
      ApplyRxSelectionButton(Named<QPushButton>("ApplyRxSelectionButton", "Apply")),
      RemoveAllRxButton(Named<QPushButton>("RemoveAllRxButton", "Remove all")), selection_(new QWidget) {
    auto *label = Named<QLabel>("RxIntervalLabel", "For each streamer, first, last and every:");
    label->setBuddy(RxInterval);
    AcceptIntegers(RxInterval, Blank::MeansDefault);
    RxInterval->setFixedWidth(fontMetrics().horizontalAdvance("000000") + 8);

    auto *interval = new QHBoxLayout;
    interval->addWidget(label);
    interval->addWidget(RxInterval);
    interval->addStretch();
    auto *buttons = new QHBoxLayout;
    buttons->addWidget(ApplyRxSelectionButton);
    buttons->addWidget(RemoveAllRxButton);
    buttons->addStretch();
    auto *rows = new QVBoxLayout(selection_);
    // The group box's layout has margins already; a second set would indent these rows against the
    // check box.
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addLayout(interval);
    rows->addLayout(buttons);

    auto *layout = new QVBoxLayout(this);
    if (showInLists) {
        ShowRxInLists = Named<QCheckBox>("ShowRxInLists", "Show in lists");
        layout->addWidget(ShowRxInLists);
    }
    layout->addWidget(selection_);
    layout->addStretch();
}

int ReceiverSelectionGroup::GetInterval() const { return ControlTextToIntDef(RxInterval, 0); }

void ReceiverSelectionGroup::HideSelection() { selection_->hide(); }

} // namespace Gui
