/*
 * Makes one modal dialog out of a fixed set of controls and hides those that the chosen layout
 * doesn't use, so the result can be read from the same controls in every case. The `Show...`
 * functions at the end pack their arguments into `DialogParms`, run the dialog on the stack and
 * return what `Result` reads once `exec` has ended. The constructor sets the texts and fills the
 * combo box before it lays out and measures the window, and connects the signals last.
 * `text2Edited_`, set by typing or browsing, ends the coupling of the second text to the first.
 */
#include "gui/base/prompt_dialog.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "gui/base/control_values.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/icons.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"

#include <algorithm>

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QToolButton>
#include <QVBoxLayout>

using Gui::DialogParms;
using Gui::DialogResult;
using Gui::Named;
using Gui::PromptLayout;

namespace {

// The least width of the dialog, and its opening width; with a browse button it opens at twice
// this, 760.
constexpr int NormalWidth = 380;

// The combo box and the labels have no flag here: `Arrange` derives them from the layout itself
// and from `edit2`.
struct Shown {
    bool edit1;
    bool browse1;
    bool edit2;
    bool browse2;
    bool checkBox;
};

// Members that an initialiser leaves out are false, so each case names only what is visible.
// `OneEdit` breaks out to the last line, which gives a value outside the enumeration the same
// single edit.
Shown ShownBy(PromptLayout layout) {
    switch (layout) {
    case PromptLayout::OneEditBrowse:
        return {.edit1 = true, .browse1 = true};
    case PromptLayout::CheckBoxOnly:
        return {.checkBox = true};
    case PromptLayout::OneEditCheckBox:
        return {.edit1 = true, .checkBox = true};
    case PromptLayout::TwoEditsBrowse:
        return {.edit1 = true, .edit2 = true, .browse2 = true};
    case PromptLayout::TwoEdits:
        return {.edit1 = true, .edit2 = true};
    case PromptLayout::TwoEditsCheckBox:
        return {.edit1 = true, .edit2 = true, .checkBox = true};
    case PromptLayout::ComboOnly:
        return {};
    case PromptLayout::OneEdit:
        break;
    }
    return {.edit1 = true};
}

// The prompt is also set as the accessible name of its control, so a screen reader announces the
// field by the text beside it.
QLabel *MakePrompt(const char *name, const std::string &text, QWidget *control) {
    auto *label = Named<QLabel>(name, q(text));
    control->setAccessibleName(q(text));
    return label;
}

QToolButton *MakeBrowseButton(const char *name, const DialogParms &parms) {
    auto *button = Named<QToolButton>(name);
    button->setIcon(Gui::Icon("folder"));
    button->setToolTip(parms.BrowseForFolder ? "Select a folder" : "Select a file");
    // A tool button takes the focus only by Tab unless told otherwise; this adds the mouse click.
    button->setFocusPolicy(Qt::StrongFocus);
    return button;
}

QString Caption(const std::string &own, const char *usual) { return own.empty() ? QString(usual) : q(own); }

} // namespace

// The labels are made in the body because each is declared before the control that `MakePrompt`
// needs. `parms_` is a copy, which the signal handlers read for as long as the dialog lives.
TDialog::TDialog(QWidget *owner, PromptLayout layout, const DialogParms &parms)
    : QDialog(owner), Edit1(Named<QLineEdit>("Edit1", q(parms.Text1))),
      OpenFileButton1(MakeBrowseButton("OpenFileButton1", parms)), Edit2(Named<QLineEdit>("Edit2", q(parms.Text2))),
      OpenFileButton2(MakeBrowseButton("OpenFileButton2", parms)), ComboBox(Named<QComboBox>("ComboBox")),
      CheckBox(Named<QCheckBox>("CheckBox", q(parms.CheckBoxCaption))), parms_(parms) {
    setObjectName("Dialog");
    setWindowTitle(q(parms.Caption));
    Label1 = MakePrompt("Label1", parms.Prompt1, Edit1);
    Label2 = MakePrompt("Label2", parms.Prompt2, Edit2);
    ComboLabel = MakePrompt("ComboLabel", parms.ComboPrompt, ComboBox);
    CheckBox->setChecked(parms.CheckBoxChecked);
    if (parms.Kind1 == Gui::PromptText::Integer) {
        Gui::AcceptIntegers(Edit1);
    } else if (parms.Kind1 == Gui::PromptText::Number) {
        Gui::AcceptNumbers(Edit1);
    }
    FillCombo();
    Arrange(layout);
    Connect();
}

void TDialog::FillCombo() {
    if (parms_.ComboEditable) {
        // Has to come first: until the box is editable, `lineEdit` returns null and there is
        // nothing to take a completer.
        ComboBox->setEditable(true);
        // Otherwise Enter would add the typed text to the list, and `Result` would report an index
        // for it instead of -1.
        ComboBox->setInsertPolicy(QComboBox::NoInsert);
        ComboBox->setCompleter(nullptr); // it would replace what the user typed by a similar item
        ComboBox->lineEdit()->setPlaceholderText("Enter text to edit");
    }
    for (const std::string &item : parms_.ComboItems) {
        ComboBox->addItem(q(item));
    }
    // Needed for -1 too, since adding the first item to an empty box selects it. With three items,
    // 5 becomes 0, while -1 passes the comparison and clears the selection.
    ComboBox->setCurrentIndex(parms_.ComboItemIndex < ComboBox->count() ? parms_.ComboItemIndex : 0);
}

// Every control enters the column in the same order whatever the layout, since hidden widgets take
// no room in it. Visibility has to be settled before the size is measured at the end.
void TDialog::Arrange(PromptLayout layout) {
    const Shown shown = ShownBy(layout);
    const bool combo = layout == PromptLayout::ComboOnly;
    auto *buttons = new QDialogButtonBox;
    // With the pictures that these buttons have everywhere.
    OkButton = buttons->addButton(parms_.YesNoButtons ? QDialogButtonBox::Yes : QDialogButtonBox::Ok);
    OkButton->setObjectName("OkButton");
    OkButton->setText(parms_.YesNoButtons ? "Yes" : Caption(parms_.OkCaption, "OK"));
    CancelButton = buttons->addButton(parms_.YesNoButtons ? QDialogButtonBox::No : QDialogButtonBox::Cancel);
    CancelButton->setObjectName("CancelButton");
    CancelButton->setText(parms_.YesNoButtons ? "No" : Caption(parms_.CancelCaption, "Cancel"));
    OkButton->setDefault(true);
    // Yes has the accepting role like OK, and No the rejecting one like Cancel, so two connections
    // serve both pairs. When the number check fails, the dialog stays open with its contents.
    connect(buttons, &QDialogButtonBox::accepted, this, [this] {
        if (Gui::HasAllNumbers(this)) {
            accept();
        }
    });
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);

    auto *column = new QVBoxLayout(this);
    const auto addWithButton = [column](QWidget *edit, QWidget *button) {
        auto *row = new QHBoxLayout;
        row->addWidget(edit);
        row->addWidget(button);
        column->addLayout(row);
    };
    column->addWidget(Label1);
    addWithButton(Edit1, OpenFileButton1);
    column->addWidget(Label2);
    addWithButton(Edit2, OpenFileButton2);
    column->addWidget(ComboLabel);
    column->addWidget(ComboBox);
    column->addWidget(CheckBox);
    column->addSpacing(4);
    column->addWidget(buttons);

    // Only after the layout has made the controls children of the dialog: showing a widget that
    // has no parent would open it as a window of its own.
    Label1->setVisible(!combo);
    Edit1->setVisible(shown.edit1);
    OpenFileButton1->setVisible(shown.browse1);
    Gui::SetControlsVisible({Label2, Edit2}, shown.edit2);
    OpenFileButton2->setVisible(shown.browse2);
    Gui::SetControlsVisible({ComboLabel, ComboBox}, combo);
    CheckBox->setVisible(shown.checkBox);
    CancelButton->setVisible(!parms_.HideCancel);

    const bool wide = shown.browse1 || shown.browse2;
    // A hint of 500 makes the least width 500, and the `resize` to 380 below is then raised to it.
    // The height is fixed, so the user can only widen the dialog.
    setMinimumWidth(std::max(NormalWidth, sizeHint().width()));
    resize(wide ? 2 * NormalWidth : NormalWidth, sizeHint().height());
    setFixedHeight(sizeHint().height());
    if (shown.edit1) {
        Edit1->setFocus();
    }
}

void TDialog::Connect() {
    // `textEdited` comes from the user's typing alone, not from `setText`, so the handler below
    // can fill the second edit without ending the coupling.
    connect(Edit2, &QLineEdit::textEdited, this, [this] { text2Edited_ = true; });
    // `textChanged` also reports a path set by `Browse`. The folder is taken from `parms_` and not
    // from the edit, so it doesn't pile up: typing "ab" after "/data" combines "/data" with "a",
    // then "/data" with "ab".
    connect(Edit1, &QLineEdit::textChanged, this, [this] {
        if (parms_.Text2FollowsText1 && !text2Edited_) {
            Edit2->setText(q(Utils::CombinePath(parms_.Text2, s(Edit1->text()))));
        }
    });
    // `setChecked` doesn't emit `clicked`, so the initial tick leaves the edits as they are.
    connect(CheckBox, &QCheckBox::clicked, this, [this](bool checked) {
        if (parms_.CheckBoxDisablesEdits) {
            Gui::SetControlsEnabled({Edit1, Edit2}, !checked);
        }
    });
    connect(OpenFileButton1, &QToolButton::clicked, this, [this] { Browse(Edit1); });
    connect(OpenFileButton2, &QToolButton::clicked, this, [this] { Browse(Edit2); });
}

// `path` goes in as the present text and comes back as the choice. A cancelled file dialog changes
// neither the edit nor the flag.
void TDialog::Browse(QLineEdit *edit) {
    std::string path = s(edit->text());
    const bool chosen = parms_.BrowseForFolder
                            ? Gui::ShowSelectFolderDialog({.Title = "Select Directory", .DefaultFolder = path}, path)
                            : Gui::ShowOpenFileDialog({.Title = parms_.Caption}, path);
    if (!chosen) {
        return;
    }
    // `setText` emits no `textEdited`, so a browsed second path has to be marked here, or the next
    // change of the first text would overwrite it. `|=` keeps an earlier mark when the first edit
    // is browsed.
    text2Edited_ |= edit == Edit2;
    edit->setText(q(path));
}

// Hidden controls are read as well: without a second edit on view, `Text2` still returns what the
// parameters or the coupling put there.
DialogResult TDialog::Result() const {
    DialogResult result;
    result.Ok = this->result() == QDialog::Accepted;
    result.Text1 = Gui::ControlTextTrimmed(Edit1);
    result.Text2 = Gui::ControlTextTrimmed(Edit2);
    result.IsChecked = CheckBox->isChecked();
    result.ComboText = s(ComboBox->currentText());
    // Typing into the combo box leaves its index where it was.
    const int index = ComboBox->currentIndex();
    // With items "A" and "B" and the index at 0, typing "B" gives 1 and typing "C" gives -1. The
    // index is tried first because of equal items: a search alone would return the first of them
    // though the second was chosen.
    result.ComboItemIndex =
        index >= 0 && ComboBox->itemText(index) == ComboBox->currentText()
            ? index
            : ComboBox->findText(ComboBox->currentText(), Qt::MatchExactly | Qt::MatchCaseSensitive);
    return result;
}

namespace Gui {

// The dialog is a child of `owner` but lives on the stack, so the owner has to outlive the call;
// `RunDialog` serves owners that may not.
DialogResult ShowPromptDialog(QWidget *owner, PromptLayout layout, const DialogParms &parms) {
    TDialog dialog(owner, layout, parms);
    dialog.exec();
    return dialog.Result();
}

DialogResult ShowTextInputDialog(QWidget *owner, const std::string &caption, const std::string &prompt,
                                 const std::string &text, PromptText kind) {
    return ShowPromptDialog(owner, PromptLayout::OneEdit,
                            {.Caption = caption, .Prompt1 = prompt, .Text1 = text, .Kind1 = kind});
}

DialogResult ShowTextAndCheckBoxDialog(QWidget *owner, const std::string &caption, const std::string &prompt,
                                       const std::string &text, const std::string &checkBoxCaption, bool checked) {
    return ShowPromptDialog(owner, PromptLayout::OneEditCheckBox,
                            {.Caption = caption,
                             .Prompt1 = prompt,
                             .Text1 = text,
                             .CheckBoxCaption = checkBoxCaption,
                             .CheckBoxChecked = checked});
}

DialogResult ShowComboSelectionDialog(QWidget *owner, const std::string &caption, const std::string &prompt,
                                      const std::vector<std::string> &items, int itemIndex, bool editable) {
    // The prompt goes into `ComboPrompt`, since `Arrange` hides the first label in this layout.
    return ShowPromptDialog(owner, PromptLayout::ComboOnly,
                            {.Caption = caption,
                             .ComboPrompt = prompt,
                             .ComboItems = items,
                             .ComboItemIndex = itemIndex,
                             .ComboEditable = editable});
}

} // namespace Gui
