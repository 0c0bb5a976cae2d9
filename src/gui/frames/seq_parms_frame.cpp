/*
 * Lays out a label, a start field, a check box and a length field in one row and moves their
 * values to and from a SeqParms. SetParms fills the controls, GetParms reads them back, and
 * nothing is stored in between: the controls are the only state.
 */
#include "gui/frames/seq_parms_frame.h"

#include "foundation/text/string_utils.h"
#include "gui/base/control_values.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"
#include "gui/base/text.h"

#include <algorithm>

#include <QCheckBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>

namespace Gui {

namespace {

// The digit limit also sets the width, so a field looks as long as what it takes.
QLineEdit *NewDigitsEdit(const char *name, int digits) {
    auto *edit = Named<QLineEdit>(name);
    edit->setMaxLength(digits);
    AcceptIntegers(edit);
    // Room for two characters more than the limit, and 8 pixels for the frame: a field of 2 digits
    // is as wide as "0000" plus 8.
    edit->setFixedWidth(edit->fontMetrics().horizontalAdvance(QString(digits + 2, '0')) + 8);
    return edit;
}

// The buddy is the control that gets the focus if the text has a shortcut key.
QLabel *NewLabelFor(QWidget *control, const char *text) {
    auto *label = new QLabel(text);
    label->setBuddy(control);
    return label;
}

} // namespace

TSeqParmsFrame::TSeqParmsFrame(std::string_view label, QWidget *parent)
    : QWidget(parent), SeqLabel(Named<QLabel>("SeqLabel", q(label))), SeqStart(NewDigitsEdit("SeqStart", 2)),
      SeqFromRight(Named<QCheckBox>("SeqFromRight", "From right")), SeqLen(NewDigitsEdit("SeqLen", 1)) {
    // The label goes into the object name, so that several frames on one form can be told apart.
    setObjectName("TSeqParmsFrame" + q(Utils::ReplaceCharacters(label, " :", "")));
    // Focus given to the frame as a whole lands in its first field.
    setFocusProxy(SeqStart);
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(SeqLabel);
    layout->addWidget(NewLabelFor(SeqStart, "Start:"));
    layout->addWidget(SeqStart);
    layout->addSpacing(8);
    layout->addWidget(SeqFromRight);
    layout->addSpacing(8);
    layout->addWidget(NewLabelFor(SeqLen, "Length:"));
    layout->addWidget(SeqLen);
    layout->addStretch();
}

void TSeqParmsFrame::SetLabelPosition(int left, int width) {
    // Only the left margin changes; the others stay 0 as the constructor set them.
    layout()->setContentsMargins(left, 0, 0, 0);
    // A width of 80 for a text that needs 95 gives 95, so the text isn't cut, but this row then no
    // longer lines up with the others.
    SeqLabel->setMinimumWidth(std::max(width, SeqLabel->sizeHint().width()));
}

void TSeqParmsFrame::SetParms(const App::SeqParms &parms) {
    SetControlTextInt(SeqStart, parms.start);
    SeqFromRight->setChecked(parms.fromRight);
    SetControlTextInt(SeqLen, parms.length);
}

void TSeqParmsFrame::GetParms(App::SeqParms &parms) const {
    parms.start = ControlTextToIntDef(SeqStart, 0);
    parms.fromRight = SeqFromRight->isChecked();
    parms.length = ControlTextToIntDef(SeqLen, 0);
}

} // namespace Gui
