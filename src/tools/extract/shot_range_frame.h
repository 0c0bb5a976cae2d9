/*
 * Declares the group box for choosing shots, in which the interval and the range are saved by
 * separate methods to separate parameters.
 */
#pragma once

#include "tools/extract/extract_process_parms.h"

#include <QGroupBox>

class QCheckBox;
class QLineEdit;
class QRadioButton;

namespace Gui {

/// Chooses the shots. The project keeps the interval, not the range.
class ShotRangeFrame : public QGroupBox {
  public:
    ShotRangeFrame();
    void Load(const Domain::ExtractParms &parms);
    void Save(Domain::ExtractParms &parms) const;
    void SaveRange(Domain::ExtractProcessParms &parms) const;

    QLineEdit *ShotRangeFromSP;
    QLineEdit *ShotRangeToSP;
    QRadioButton *ShotRangeInclude;
    QRadioButton *ShotRangeExclude;
    QLineEdit *ShotRangeSPInterval;
    QCheckBox *ShotRangeUseModulusInterval;

  private:
    // Depends on the texts of the three number fields, so it must run after they change.
    void UpdateControls();
};

} // namespace Gui
