#pragma once

#include "qc/acceptance/acceptance_test_parms.h"
#include "qc/acceptance/taste_content.h"

#include <QWidget>

namespace Gui {

class StatusPanels;
class StringGrid;

class AcceptanceTestParmsFrameObserver {
  public:
    virtual ~AcceptanceTestParmsFrameObserver() = default;
    /// These stored tests are gone, so their results mean nothing any more.
    virtual void OnStatTestsRemoved(Domain::QCType type, const std::vector<int> &testIds) = 0;
};

/// The acceptance tests of one QC type as a grid: a row for each plot, a column for each series. It opens with the
/// current set, which is the one that QC runs; loading or saving a set makes that the current one.
class TAcceptanceTestParmsFrame : public QWidget {
  public:
    /// The plots of a new set are those of the node configuration `configName`. The observer may be null.
    TAcceptanceTestParmsFrame(AcceptanceTestParmsFrameObserver *observer, std::string qcParmsDbPath,
                              std::string configName, Domain::QCType type, std::string gridUnits,
                              Domain::TestsContent content);

    /// Offers to save changes. False when the caller shouldn't go on.
    bool CheckSaved();
    Domain::QCType GetQCType() const { return set_.qcType; }
    /// As it is shown, saved or not.
    const Domain::QCProcessPlotStatTestSet &GetParameterSet() const { return set_; }

    StringGrid *ParmsGrid;
    StatusPanels *StatusBar;

  private:
    using Tests = std::vector<Domain::QCProcessStatTest>;

    void AddCommands();
    void UpdateGrid();
    /// Plots downwards, series across. Empty when there are no plots.
    QRect GetSelectedRange() const;
    Tests FirstTestsOf(const QRect &range) const;
    void SetTestCriteriaInRange(const QRect &range, Tests tests);
    void EditTestCriteria();
    void CopyTestCriteria();

    std::string DialogCaption() const;
    void NewParameterSet(const std::string &name);
    bool LoadParameterSet(const std::string &name);
    bool ShowParameterSet(const std::string &name, bool isRead, const std::string &error);
    std::vector<int> StoredTestIds(const std::string &name);
    bool MakeCurrent();
    void SelectParameterSet();
    bool SaveParameterSet(std::string name);
    void SaveParameterSetAs();
    void DeleteParameterSet();
    void ClearParameterSet();
    void Synchronise();

    AcceptanceTestParmsFrameObserver *const observer_;
    const std::string qcParmsDbPath_;
    const std::string gridUnits_;
    std::string configName_;
    Domain::AcceptanceTestParms parms_;
    Domain::QCProcessPlotStatTestSet set_;
    std::string readName_; ///< of the stored set that was read, and so may be replaced unasked; else empty
    Tests clipboard_;
    bool saved_ = true;
};

} // namespace Gui
