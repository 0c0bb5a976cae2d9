/*
 * Declares the group box for receiver numbering, which is filled by Load and read by Save, with
 * its controls open to other code.
 */
#pragma once

#include "project/extract_parms.h"

#include <QGroupBox>

class QCheckBox;
class QLineEdit;
class QRadioButton;

namespace Gui {

/// How the receivers of P1 output are numbered.
class ReceiverOptionsFrame : public QGroupBox {
  public:
    ReceiverOptionsFrame();
    void Load(Domain::ExtractRxModifyParms parms);
    void Save(Domain::ExtractRxModifyParms &parms) const;

    QCheckBox *RxNumReverse;
    QCheckBox *RxNumRenumber; ///< excludes the other
    QRadioButton *RxNumRenumberStartPosFront;
    QRadioButton *RxNumRenumberStartPosBack;
    QLineEdit *RxNumRenumberStartNum;
    QLineEdit *RxNumRenumberIncrement;
    QCheckBox *RxNumRenumberRestart;

  private:
    // Holds the controls for renumbering, so that one call enables or disables them together.
    QWidget *renumberOptions_;
};

} // namespace Gui
