#pragma once

#include "qc/store/qc_parms_records.h"

#include <string>
#include <vector>

#include <QDialog>

class QButtonGroup;
class QFormLayout;
class QLineEdit;
class QToolButton;

namespace Gui {

class TagCombo;

/// Edits a copy of the acceptance tests of one plot and series. A test that is touched keeps only its criteria.
class TAcceptanceTestCriteriaDialog : public QDialog {
  public:
    using Tests = std::vector<Domain::QCProcessStatTest>;

    TAcceptanceTestCriteriaDialog(QWidget *owner, std::string gridUnits, Tests tests);

    const Tests &GetTests() const { return tests_; }
    void accept() override;

    TagCombo *Test;
    QToolButton *AddTestButton;
    QToolButton *DeleteTestButton;
    QButtonGroup *DataValueType;
    QLineEdit *Precision;
    QLineEdit *Minimum;
    QLineEdit *Maximum;
    TagCombo *TestType;
    QLineEdit *Parm1;
    QLineEdit *Parm2;

  private:
    void Arrange();
    void UpdateTestList(int selected);
    void ShowChosenTest();
    void UpdateControls();
    void ShowTest(const Domain::StatTest &test);
    void ShowParameters();
    void StoreCurrentTest();
    void AddTest();
    void DeleteTest();
    /// Of the test on show, which can't be left before. Else the user is told what is missing.
    bool HasAllLimits();

    const std::string gridUnits_;
    Tests tests_;
    QFormLayout *form_;
    int shown_ = -1;
    bool loading_ = false; ///< the dialog itself writes the controls
};

} // namespace Gui
