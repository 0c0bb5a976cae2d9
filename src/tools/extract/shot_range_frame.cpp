/*
 * Lets the user pick shots by a range of shot points and by an interval. The two are stored apart:
 * Load and Save deal with the interval and its modulus option in the project's parameters, while
 * SaveRange writes the range only to the parameters of a run. Each edit of a number field calls
 * UpdateControls, which greys the choices that would have no effect.
 */
#include "tools/extract/shot_range_frame.h"

#include "gui/base/control_values.h"
#include "gui/base/named.h"
#include "gui/base/number_fields.h"

#include <cstdlib>

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>

namespace Gui {

ShotRangeFrame::ShotRangeFrame()
    : QGroupBox("Shotpoint Range"), ShotRangeFromSP(Named<QLineEdit>("ShotRangeFromSP")),
      ShotRangeToSP(Named<QLineEdit>("ShotRangeToSP")),
      ShotRangeInclude(Named<QRadioButton>("ShotRangeInclude", "Include")),
      ShotRangeExclude(Named<QRadioButton>("ShotRangeExclude", "Exclude")),
      ShotRangeSPInterval(Named<QLineEdit>("ShotRangeSPInterval")),
      ShotRangeUseModulusInterval(Named<QCheckBox>("ShotRangeUseModulusInterval", "Use modulus interval")) {
    setObjectName("ShotRangeOptions");
    // Load doesn't set the range, so this is the choice a new frame starts with.
    ShotRangeInclude->setChecked(true);
    ShotRangeFromSP->setPlaceholderText("first");
    ShotRangeToSP->setPlaceholderText("last");
    ShotRangeUseModulusInterval->setToolTip("Shot points that are multiples of the interval.\n"
                                            "Without it, the shots are counted from the start of the line.");

    auto *grid = new QGridLayout(this);
    // The ends of the range may be left blank, but the interval may not, so the caller says what a
    // blank field means.
    const auto addNumber = [&](int row, const char *labelName, const char *caption, QLineEdit *edit, Blank blank) {
        auto *label = Named<QLabel>(labelName, caption);
        label->setBuddy(edit);
        AcceptIntegers(edit, blank);
        edit->setFixedWidth(fontMetrics().horizontalAdvance("00000000000"));
        grid->addWidget(label, row, 0);
        grid->addWidget(edit, row, 1);
        connect(edit, &QLineEdit::textChanged, this, [this] { UpdateControls(); });
    };
    addNumber(0, "ShotRangeFromSPLabel", "From SP:", ShotRangeFromSP, Blank::MeansDefault);
    addNumber(1, "ShotRangeToSPLabel", "To SP:", ShotRangeToSP, Blank::MeansDefault);
    grid->addWidget(ShotRangeInclude, 0, 2);
    grid->addWidget(ShotRangeExclude, 1, 2);
    addNumber(2, "ShotRangeSPIntervalLabel", "Interval:", ShotRangeSPInterval, Blank::IsRefused);
    grid->addWidget(ShotRangeUseModulusInterval, 3, 0, 1, 3);
    grid->setColumnStretch(2, 1);
    grid->setRowStretch(4, 1);
}

void ShotRangeFrame::Load(const Domain::ExtractParms &parms) {
    SetControlTextInt(ShotRangeSPInterval, parms.sp_interval);
    ShotRangeUseModulusInterval->setChecked(parms.use_modulus_interval);
    // Setting a text that is already there sends no textChanged, so the controls are brought up to
    // date here in any case.
    UpdateControls();
}

void ShotRangeFrame::Save(Domain::ExtractParms &parms) const {
    parms.sp_interval = ControlTextToIntDef(ShotRangeSPInterval, parms.sp_interval);
    parms.use_modulus_interval = ShotRangeUseModulusInterval->isChecked();
}

void ShotRangeFrame::SaveRange(Domain::ExtractProcessParms &parms) const {
    // A blank end is passed on as 0. With "1001" and a blank second field, the run gets fromSP
    // 1001 and toSP 0.
    parms.fromSP = ControlTextToIntDef(ShotRangeFromSP, 0);
    parms.toSP = ControlTextToIntDef(ShotRangeToSP, 0);
    parms.include = ShotRangeInclude->isChecked();
}

void ShotRangeFrame::UpdateControls() {
    // One end is enough to make a range; with both blank there is nothing to include or exclude.
    const bool hasRange = !ShotRangeFromSP->text().isEmpty() || !ShotRangeToSP->text().isEmpty();
    SetControlsEnabled({ShotRangeInclude, ShotRangeExclude}, hasRange);
    // Each whole number is a multiple of 1 and of -1, so the modulus option would make no
    // difference there. An interval of 5 or -5 leaves it enabled, and so does a blank field, which
    // counts as 0.
    ShotRangeUseModulusInterval->setEnabled(std::abs(ControlTextToIntDef(ShotRangeSPInterval, 0)) != 1);
}

} // namespace Gui
