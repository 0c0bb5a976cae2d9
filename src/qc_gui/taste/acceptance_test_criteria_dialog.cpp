/*
 * Lets the user edit a list of statistical tests, one at a time. The Test combo picks a test, the
 * other controls show it, and each change goes straight back into tests_ and the combo's text.
 * Combo tags are indexes into tests_, so adding or deleting rebuilds the whole list. While
 * loading_ is set, the dialog is filling controls itself and nothing is stored. HasAllLimits
 * stands in the way of choosing another test, adding one or pressing OK while a field is
 * incomplete.
 */
#include "qc_gui/taste/acceptance_test_criteria_dialog.h"

#include "foundation/text/string_utils.h"
#include "gui/base/control_values.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/ok_cancel.h"
#include "gui/base/text.h"
#include "gui/controls/tag_combo.h"
#include "qc/acceptance/stat_test_texts.h"

#include <QButtonGroup>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>
#include <QScopedValueRollback>
#include <QToolButton>

using Domain::StatTestType;

namespace Gui {

namespace {

QToolButton *MakeSignButton(const char *name, const char *sign, const char *hint) {
    auto *button = Named<QToolButton>(name);
    button->setText(sign);
    button->setToolTip(hint);
    button->setMinimumWidth(30);
    // A tool button takes focus only by Tab unless told otherwise; this lets a click move it too.
    button->setFocusPolicy(Qt::StrongFocus);
    return button;
}

} // namespace

TAcceptanceTestCriteriaDialog::TAcceptanceTestCriteriaDialog(QWidget *owner, std::string gridUnits, Tests tests)
    : QDialog(owner), Test(Named<TagCombo>("Test")), AddTestButton(MakeSignButton("AddTestButton", "+", "Add a test")),
      DeleteTestButton(MakeSignButton("DeleteTestButton", "-", "Delete this test")),
      DataValueType(Named<QButtonGroup>("DataValueType", this)), Precision(Named<QLineEdit>("Precision")),
      Minimum(Named<QLineEdit>("Minimum")), Maximum(Named<QLineEdit>("Maximum")), TestType(Named<TagCombo>("TestType")),
      Parm1(Named<QLineEdit>("Parm1")), Parm2(Named<QLineEdit>("Parm2")), gridUnits_(std::move(gridUnits)),
      tests_(std::move(tests)), form_(new QFormLayout) {
    setWindowTitle("Edit Test Criteria");
    Test->setPlaceholderText("Press + to add a test");
    // The tag is the enum value itself, which ShowTest selects by and StoreCurrentTest casts back.
    for (int type = 0; type < Domain::StatTestTypeCount; ++type) {
        TestType->AddItem(Domain::GetStatTestTypeDetails(static_cast<StatTestType>(type), gridUnits_).name, type);
    }
    AcceptIntegers(Precision);
    for (QLineEdit *edit : {Minimum, Maximum, Parm1, Parm2}) {
        AcceptNumbers(edit);
    }
    // The rows must exist before the list is filled, because UpdateControls finds the captions
    // through form_. The signals are connected after both, so this first fill runs no slot.
    Arrange();
    UpdateTestList(0);
    (tests_.empty() ? static_cast<QWidget *>(AddTestButton) : Minimum)->setFocus();

    connect(Test, &QComboBox::currentIndexChanged, this, [this] {
        if (!loading_) {
            ShowChosenTest();
        }
    });
    // Storing is skipped while loading_ is set, but the parameter rows follow the type in either
    // case.
    connect(TestType, &QComboBox::currentIndexChanged, this, [this] {
        StoreCurrentTest();
        ShowParameters();
    });
    for (const QLineEdit *edit : {Precision, Minimum, Maximum, Parm1, Parm2}) {
        connect(edit, &QLineEdit::textChanged, this, [this] { StoreCurrentTest(); });
    }
    connect(DataValueType, &QButtonGroup::idClicked, this, [this] { StoreCurrentTest(); });
    connect(AddTestButton, &QToolButton::clicked, this, [this] { AddTest(); });
    connect(DeleteTestButton, &QToolButton::clicked, this, [this] { DeleteTest(); });
}

void TAcceptanceTestCriteriaDialog::Arrange() {
    auto *layout = new QVBoxLayout(this);
    auto *choice = new QHBoxLayout;
    layout->addLayout(choice);
    choice->addWidget(new QLabel("Test:"));
    choice->addWidget(Test, 1);
    choice->addWidget(AddTestButton);
    choice->addWidget(DeleteTestButton);

    auto *valueTypes = new QGroupBox("Data value type");
    layout->addWidget(valueTypes);
    auto *row = new QHBoxLayout(valueTypes);
    for (const char *caption : {"Normal", "Delta", "Rate of change"}) {
        auto *button = new QRadioButton(caption);
        // The count before the button is added serves as its id: 0, 1, 2. These ids are cast to
        // and from StatTestDataValueType, so the captions must keep the order of that enum.
        DataValueType->addButton(button, row->count());
        row->addWidget(button);
    }
    // One button has to be checked from the start, as checkedId gives -1 otherwise and that would
    // be stored.
    DataValueType->button(0)->setChecked(true);

    layout->addLayout(form_);
    form_->addRow("Precision (ndp):", Precision);
    form_->addRow("Spec Minimum", Minimum);
    form_->addRow("Spec Maximum", Maximum);
    form_->addRow("Test Type:", TestType);
    form_->addRow("Parm1", Parm1);
    form_->addRow("Parm2", Parm2);
    for (QLineEdit *edit : {Precision, Minimum, Maximum, Parm1, Parm2}) {
        edit->setFixedWidth(110);
        form_->labelForField(edit)->setMinimumWidth(130); // nothing moves when another type has longer captions
    }
    layout->addStretch();
    layout->addWidget(MakeOkCancel(this));
    setMinimumSize(sizeHint().expandedTo({560, 0}));
}

void TAcceptanceTestCriteriaDialog::UpdateTestList(int selected) {
    // Clearing and refilling the combo moves its current index, which must not pass for a choice
    // by the user.
    const QScopedValueRollback loading(loading_, true);
    Test->Clear();
    for (const Domain::QCProcessStatTest &test : tests_) {
        // The count is taken before the item is added, so the tags run 0, 1, 2 in step with
        // tests_.
        Test->AddItem(Domain::StatTestShortCriteriaText(test.test, gridUnits_, false), Test->GetCount());
    }
    Test->SetItemIndex(tests_.empty() ? -1 : selected);
    UpdateControls();
}

// The combo has already moved, but the fields still hold the test being left. So the combo is put
// back to that test while its fields are checked, and moves on only if they pass. Going from test
// 0 to test 2 with an empty minimum ends at test 0, with the error box naming the gap.
void TAcceptanceTestCriteriaDialog::ShowChosenTest() {
    const QScopedValueRollback loading(loading_, true);
    const int chosen = Test->currentIndex();
    Test->SetItemIndex(shown_);
    if (HasAllLimits()) {
        Test->SetItemIndex(chosen);
        UpdateControls();
    }
}

void TAcceptanceTestCriteriaDialog::UpdateControls() {
    const QScopedValueRollback loading(loading_, true);
    // Remembered for ShowChosenTest, which has to find its way back to the test whose values are
    // in the fields.
    shown_ = Test->currentIndex();
    for (QWidget *control : std::initializer_list<QWidget *>{Minimum, Maximum, TestType, Parm1, Parm2}) {
        SetControlsEnabled({control, form_->labelForField(control)}, !tests_.empty());
    }
    DeleteTestButton->setEnabled(!tests_.empty());
    // A negative tag means that no test is chosen. The fields then get neutral values, so nothing
    // of a deleted test stays on view.
    if (const int selected = Test->GetSelectedTag(); selected >= 0) {
        ShowTest(tests_[selected].test);
    } else {
        TestType->SetItemIndex(0);
        Precision->setText("3");
        for (QLineEdit *edit : {Minimum, Maximum, Parm1, Parm2}) {
            edit->clear();
        }
    }
    ShowParameters();
}

// Call it only while loading_ is set. Otherwise the first control written would store the test at
// once, with the remaining fields still those of the previous test.
void TAcceptanceTestCriteriaDialog::ShowTest(const Domain::StatTest &test) {
    TestType->SelectByTag(static_cast<int>(test.type), 0);
    // An id without a button gives null, and the checked button then stays as it is.
    if (QAbstractButton *button = DataValueType->button(static_cast<int>(test.data_value_type))) {
        button->setChecked(true);
    }
    SetControlTextInt(Precision, test.precision);
    SetControlTextFloat(Minimum, test.min);
    SetControlTextFloat(Maximum, test.max);
    SetControlTextFloat(Parm1, test.parm1);
    SetControlTextFloat(Parm2, test.parm2);
}

// Takes captions and visibility of the two parameters from the chosen type. A row hidden here is
// also left out of the check in HasAllLimits.
void TAcceptanceTestCriteriaDialog::ShowParameters() {
    const auto details =
        Domain::GetStatTestTypeDetails(static_cast<StatTestType>(TestType->GetSelectedTag()), gridUnits_);
    SetControlText(form_->labelForField(Parm1), details.parm1Caption);
    SetControlText(form_->labelForField(Parm2), details.parm2Caption);
    form_->setRowVisible(Parm1, details.hasParm1);
    form_->setRowVisible(Parm2, details.hasParm2);
}

void TAcceptanceTestCriteriaDialog::StoreCurrentTest() {
    const int selected = Test->GetSelectedTag();
    if (loading_ || selected < 0) {
        return;
    }
    const Domain::StatTest &old = tests_[selected].test; // whose values stay while a number is half typed
    // If the minimum was 1.5 and its field is emptied, the test keeps 1.5 for now; HasAllLimits
    // later refuses to leave the empty field.
    const Domain::StatTest test{.type = static_cast<StatTestType>(TestType->GetSelectedTag()),
                                .min = ControlTextToFloatDef(Minimum, old.min),
                                .max = ControlTextToFloatDef(Maximum, old.max),
                                .parm1 = ControlTextToFloatDef(Parm1, old.parm1),
                                .parm2 = ControlTextToFloatDef(Parm2, old.parm2),
                                .precision = ControlTextToIntDef(Precision, old.precision),
                                .data_value_type =
                                    static_cast<Domain::StatTestDataValueType>(DataValueType->checkedId())};
    // Replaces the whole record, so all but the criteria, the id included, falls back to its
    // default.
    tests_[selected] = {.test = test};
    Test->setItemText(selected, q(Domain::StatTestShortCriteriaText(test, gridUnits_, false)));
}

// The test on show must be complete, since the list moves on to the new one. With two tests
// before, the new one gets index 2.
void TAcceptanceTestCriteriaDialog::AddTest() {
    if (!HasAllLimits()) {
        return;
    }
    tests_.emplace_back();
    UpdateTestList(static_cast<int>(tests_.size()) - 1);
    Minimum->setFocus();
    Minimum->selectAll();
}

// Asks for no complete fields, so a half-filled test can still be removed.
void TAcceptanceTestCriteriaDialog::DeleteTest() {
    if (const int selected = Test->GetSelectedTag(); selected >= 0) {
        tests_.erase(tests_.begin() + selected);
        UpdateTestList(selected);
    }
}

bool TAcceptanceTestCriteriaDialog::HasAllLimits() {
    // Without tests the fields are empty and disabled, and must not keep the dialog from closing.
    if (tests_.empty()) {
        return true;
    }
    const std::pair<QLineEdit *, std::string> needed[] = {{Precision, "Precision"},
                                                          {Minimum, "minimum"},
                                                          {Maximum, "maximum"},
                                                          {Parm1, ControlTextTrimmed(form_->labelForField(Parm1))},
                                                          {Parm2, ControlTextTrimmed(form_->labelForField(Parm2))}};
    for (const auto &[edit, name] : needed) {
        double number = 0;
        // isHidden is true for a row that ShowParameters has hidden, but not merely because the
        // dialog itself is not on screen yet.
        if (!edit->isHidden() && !Utils::TryTextToFloat(ControlTextTrimmed(edit), number)) {
            ShowErrorBox("Enter value for " + name);
            edit->setFocus();
            return false;
        }
    }
    return HasAllNumbers(this);
}

// Nothing is left to store here, as tests_ has followed each edit; only incomplete fields can hold
// the dialog open.
void TAcceptanceTestCriteriaDialog::accept() {
    if (HasAllLimits()) {
        QDialog::accept();
    }
}

} // namespace Gui
