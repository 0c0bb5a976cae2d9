/*
 * Lets the user reverse the receiver numbers or renumber them, and carries these choices between
 * the controls and the extract parameters. The constructor lays out the controls and ties the two
 * main check boxes together, so that ticking one clears the other. Load fills the controls from a
 * normalised copy of the parameters, and Save writes them back into the caller's. The settings
 * that matter only for renumbering sit in one panel, which Load and the renumber check box enable
 * or disable as a whole.
 */
#include "tools/extract/receiver_options_frame.h"

#include "gui/base/control_values.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>

namespace Gui {

ReceiverOptionsFrame::ReceiverOptionsFrame()
    : QGroupBox("Receiver Options"), RxNumReverse(Named<QCheckBox>("RxNumReverse", "Reverse Receiver Numbers")),
      RxNumRenumber(Named<QCheckBox>("RxNumRenumber", "Renumber Receivers")),
      RxNumRenumberStartPosFront(Named<QRadioButton>("RxNumRenumberStartPosFront", "Front of streamer")),
      RxNumRenumberStartPosBack(Named<QRadioButton>("RxNumRenumberStartPosBack", "Tail of streamer")),
      RxNumRenumberStartNum(Named<QLineEdit>("RxNumRenumberStartNum")),
      RxNumRenumberIncrement(Named<QLineEdit>("RxNumRenumberIncrement")),
      RxNumRenumberRestart(Named<QCheckBox>("RxNumRenumberRestart", "Use same numbers for all streamers")),
      renumberOptions_(new QWidget) {
    setObjectName("P1OutputOptions");
    auto *grid = new QGridLayout(renumberOptions_);
    grid->setContentsMargins(20, 0, 0, 0); // below the text of the check box that enables it
    grid->addWidget(Named<QLabel>("RxNumRenumberStartPosLabel", "Start from:"), 0, 0);
    grid->addWidget(RxNumRenumberStartPosFront, 0, 1);
    grid->addWidget(RxNumRenumberStartPosBack, 1, 1);
    // Captures the locals by reference, which holds because it is called only within this
    // constructor.
    const auto addNumber = [&](int row, const char *labelName, const char *caption, QLineEdit *edit) {
        auto *label = Named<QLabel>(labelName, caption);
        label->setBuddy(edit);
        AcceptIntegers(edit);
        edit->setFixedWidth(fontMetrics().horizontalAdvance("00000000"));
        grid->addWidget(label, row, 0);
        grid->addWidget(edit, row, 1);
    };
    addNumber(2, "RxNumRenumberStartNumLabel", "Start Number:", RxNumRenumberStartNum);
    addNumber(3, "RxNumRenumberIncrementLabel", "Increment:", RxNumRenumberIncrement);
    grid->addWidget(RxNumRenumberRestart, 4, 0, 1, 2);
    grid->setColumnStretch(1, 1);

    auto *column = new QVBoxLayout(this);
    column->addWidget(RxNumReverse);
    column->addWidget(RxNumRenumber);
    column->addWidget(renumberOptions_);
    column->addStretch();

    // The signal clicked comes from the user and not from setChecked, so clearing the other box
    // here doesn't run that box's own clicked handler. Both boxes may be off, but a click can't
    // leave both on.
    connect(RxNumReverse, &QCheckBox::clicked, this, [this](bool on) {
        if (on) {
            RxNumRenumber->setChecked(false);
        }
    });
    connect(RxNumRenumber, &QCheckBox::clicked, this, [this](bool on) {
        if (on) {
            RxNumReverse->setChecked(false);
        }
    });
    // Unlike clicked, toggled is also sent when the handler of the reverse box clears this one, so
    // the panel is greyed in that case too.
    connect(RxNumRenumber, &QCheckBox::toggled, renumberOptions_, &QWidget::setEnabled);
}

void ReceiverOptionsFrame::Load(Domain::ExtractRxModifyParms parms) {
    // The parameter is a copy, so normalising it leaves the caller's values as they were.
    parms.Normalise();
    RxNumReverse->setChecked(parms.rx_modify_reverse);
    RxNumRenumber->setChecked(parms.rx_modify_renumber);
    // No toggled signal comes when the box already has the loaded state, as in a new frame that
    // loads false, so the panel is set here as well.
    renumberOptions_->setEnabled(parms.rx_modify_renumber);
    (parms.rx_modify_renumber_reverse ? RxNumRenumberStartPosBack : RxNumRenumberStartPosFront)->setChecked(true);
    SetControlTextInt(RxNumRenumberStartNum, parms.rx_modify_renumber_start_number);
    SetControlTextInt(RxNumRenumberIncrement, parms.rx_modify_renumber_increment);
    RxNumRenumberRestart->setChecked(parms.rx_modify_renumber_restart);
}

void ReceiverOptionsFrame::Save(Domain::ExtractRxModifyParms &parms) const {
    parms.rx_modify_reverse = RxNumReverse->isChecked();
    parms.rx_modify_renumber = RxNumRenumber->isChecked();
    parms.rx_modify_renumber_reverse = RxNumRenumberStartPosBack->isChecked();
    // The value already in the parameters is the fallback: if it is 101 and the text gives no
    // number, 101 stays.
    parms.rx_modify_renumber_start_number =
        ControlTextToIntDef(RxNumRenumberStartNum, parms.rx_modify_renumber_start_number);
    parms.rx_modify_renumber_increment =
        ControlTextToIntDef(RxNumRenumberIncrement, parms.rx_modify_renumber_increment);
    parms.rx_modify_renumber_restart = RxNumRenumberRestart->isChecked();
}

} // namespace Gui
