/*
 * Searches a text through a function it is given, and replaces directly in a log. Open switches
 * the same controls between finding and replacing, while FindNext runs the search with the flags
 * from Options and puts the result into a label. The search text and the check boxes keep their
 * state between uses, so a search can be repeated while the dialog is closed. The prompt for a
 * filter phrase stands apart from the dialog.
 */
#include "gui/log/find_dialog.h"

#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/prompt_dialog.h"
#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"
#include "gui/log/log_edit.h"

#include <string>
#include <utility>

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

namespace Gui {

// The search goes through a function here too, but the replace buttons need the log itself, so
// log_ is set besides. With the other constructor it stays null, and the dialog may be opened for
// finding only.
FindDialog::FindDialog(LogEdit *log)
    : FindDialog(log,
                 [log](const QString &text, QTextDocument::FindFlags options) { return log->Find(text, options); }) {
    log_ = log;
}

FindDialog::FindDialog(QWidget *text, Find find)
    : QDialog(text), FindText(Named<QLineEdit>("FindText")),
      ReplaceLabel(Named<QLabel>("ReplaceLabel", "Re&place with:")), ReplaceText(Named<QLineEdit>("ReplaceText")),
      WholeWord(Named<QCheckBox>("WholeWord", "Match &whole word only")),
      MatchCase(Named<QCheckBox>("MatchCase", "Match &case")), Direction(Named<QWidget>("Direction")),
      Up(Named<QRadioButton>("Up", "&Up")), Down(Named<QRadioButton>("Down", "&Down")),
      NothingFound(Named<QLabel>("NothingFound")), FindNextButton(Named<QPushButton>("FindNextButton", "&Find Next")),
      ReplaceButton(Named<QPushButton>("ReplaceButton", "&Replace")),
      ReplaceAllButton(Named<QPushButton>("ReplaceAllButton", "Replace &All")),
      CloseButton(Named<QPushButton>("CloseButton", "Close")), find_(std::move(find)) {
    setObjectName("FindDialog");
    auto *findLabel = new QLabel("Fi&nd what:");
    findLabel->setBuddy(FindText);
    ReplaceLabel->setBuddy(ReplaceText);
    FindText->setMinimumWidth(220);
    FindNextButton->setDefault(true);
    Down->setChecked(true);
    // Keeps room for a line of text while the label is empty, so that a message doesn't move the
    // other controls.
    NothingFound->setMinimumHeight(fontMetrics().height());

    auto *direction = new QHBoxLayout(Direction);
    direction->setContentsMargins(0, 0, 0, 0);
    direction->addWidget(new QLabel("Direction:"));
    direction->addWidget(Up);
    direction->addWidget(Down);
    direction->addStretch();

    auto *fields = new QGridLayout;
    fields->addWidget(findLabel, 0, 0);
    fields->addWidget(FindText, 0, 1);
    fields->addWidget(ReplaceLabel, 1, 0);
    fields->addWidget(ReplaceText, 1, 1);
    fields->addWidget(WholeWord, 2, 1);
    fields->addWidget(MatchCase, 3, 1);
    fields->addWidget(Direction, 4, 1);
    fields->addWidget(NothingFound, 5, 0, 1, 2);
    fields->setRowStretch(6, 1);
    auto *buttons = new QVBoxLayout;
    for (QPushButton *button : {FindNextButton, ReplaceButton, ReplaceAllButton, CloseButton}) {
        buttons->addWidget(button);
    }
    buttons->addStretch();
    auto *layout = new QHBoxLayout(this);
    layout->addLayout(fields, 1);
    layout->addLayout(buttons);
    // Ties the dialog to the size its layout asks for, so it shrinks and grows when Open hides or
    // shows the replace fields.
    layout->setSizeConstraint(QLayout::SetFixedSize);

    const auto enable = [this] {
        for (QPushButton *button : {FindNextButton, ReplaceButton, ReplaceAllButton}) {
            button->setEnabled(!FindText->text().isEmpty());
        }
    };
    // Called once by hand, because textChanged comes only with a change.
    enable();
    connect(FindText, &QLineEdit::textChanged, this, enable);
    // The message speaks of the last text and direction, so it goes when either changes. Up is
    // toggled by a click on Down as well.
    connect(FindText, &QLineEdit::textChanged, NothingFound, &QLabel::clear);
    connect(Up, &QRadioButton::toggled, NothingFound, &QLabel::clear);
    connect(FindNextButton, &QPushButton::clicked, this, &FindDialog::FindNext);
    connect(ReplaceButton, &QPushButton::clicked, this,
            [this] { log_->Replace(FindText->text(), ReplaceText->text()); });
    connect(ReplaceAllButton, &QPushButton::clicked, this, &FindDialog::ReplaceAll);
    connect(CloseButton, &QPushButton::clicked, this, &FindDialog::close);
}

void FindDialog::Open(Purpose purpose) {
    const bool replace = purpose == Purpose::Replace;
    NothingFound->clear();
    setWindowTitle(replace ? "Replace" : "Find");
    for (QWidget *control :
         std::initializer_list<QWidget *>{ReplaceLabel, ReplaceText, ReplaceButton, ReplaceAllButton}) {
        control->setVisible(replace);
    }
    Direction->setVisible(!replace);
    if (replace) {
        // The direction is hidden now, and an Up left from an earlier search would still make
        // Options search backward.
        Down->setChecked(true);
    }
    show();
    raise();
    activateWindow();
    FindText->setFocus();
    FindText->selectAll();
}

void FindDialog::FindNext() {
    // LargeTextView calls this from a key as well, when the dialog may never have been opened.
    if (FindText->text().isEmpty()) {
        return Open(Purpose::Find);
    }
    const TWaitCursor wait;
    const std::optional<bool> found = find_(FindText->text(), Options());
    // Cancelled, so it isn't known whether there is a hit, and the old message stays.
    if (!found) {
        return;
    }
    // Has to come before the message is set, since Open clears it.
    if (!*found && !isVisible()) {
        Open(Purpose::Find);
    }
    NothingFound->setText(*found ? "" : Up->isChecked() ? "Nothing found further up." : "Nothing found further down.");
}

QTextDocument::FindFlags FindDialog::Options() const {
    QTextDocument::FindFlags options;
    options.setFlag(QTextDocument::FindWholeWords, WholeWord->isChecked());
    options.setFlag(QTextDocument::FindCaseSensitively, MatchCase->isChecked());
    options.setFlag(QTextDocument::FindBackward, Up->isChecked());
    return options;
}

void FindDialog::ReplaceAll() {
    // Read before replacing, which can change the selection.
    const bool inSelection = log_->textCursor().hasSelection();
    const int count = log_->ReplaceAll(FindText->text(), ReplaceText->text(), Options());
    ShowInformationBox(std::to_string(count) + (count == 1 ? " replacement" : " replacements") + " made " +
                       (inSelection ? "throughout selection" : "throughout document"));
}

std::optional<FilterChoice> AskForFilter(QWidget *window) {
    const DialogResult result = ShowTextAndCheckBoxDialog(
        window, "Filter", "Type filter phrase (cancel to remove filter):", "", "Case sensitive", false);
    // OK with nothing typed is still a choice, with an empty phrase.
    return result.Ok ? std::optional(FilterChoice{q(result.Text1), result.IsChecked}) : std::nullopt;
}

} // namespace Gui
