#pragma once

#include "qc/acceptance/plot_stat_test_set.h"
#include "qc/store/qc_parms_access.h"

#include <string>
#include <vector>

namespace Domain {

/// The stored sets of acceptance tests, of which each QC type has a current one. Reading makes no file.
class AcceptanceTestParms : public QCParmsAccess {
  public:
    AcceptanceTestParms(std::string qcParmsDbPath, std::string gridUnits);

    /// Replaces the set of that QC type and name, whole or not at all. Its tests get new ids: read it again for them.
    [[nodiscard]] bool SaveStatTestSet(const QCProcessPlotStatTestSet &set);
    /// Clears the set when there is none of that name.
    bool ReadStatTestSet(QCType type, const std::string &name, QCProcessPlotStatTestSet &set);
    bool StatTestSetExists(QCType type, const std::string &name);
    /// True also when there is none of that name.
    [[nodiscard]] bool DeleteStatTestSet(QCType type, const std::string &name);
    std::vector<std::string> ReadStatTestSetNames(QCType type);

    /// These two are true also for none; false when they can't be read.
    [[nodiscard]] bool ReadAllStatTestIds(std::vector<int> &ids);
    [[nodiscard]] bool ReadStatTestIds(QCType type, std::vector<int> &ids);
    /// The names and units of all series, for other programs. Every save does it, too.
    [[nodiscard]] bool UpdateStatTestSeries();

    [[nodiscard]] bool SetCurrentSetName(QCType type, const std::string &name);
    /// Empty when none is recorded.
    std::string ReadCurrentSetName(QCType type);
    bool ReadCurrentSet(QCType type, QCProcessPlotStatTestSet &set);

  private:
    std::string gridUnits_;
};

} // namespace Domain
