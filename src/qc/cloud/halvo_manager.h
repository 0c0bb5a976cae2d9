#pragma once

#include "project/halvo_parms.h"
#include "qc/store/qc_parms_access.h"

#include <functional>
#include <string>

namespace Domain {

/// A project's link to the cloud QC service: the tables that the service reads, and the daily status mail. Cheap to
/// make, for a worker. After a save that failed, `LastError` has the reason for the log.
class HalvoManager : public QCParmsAccess {
  public:
    HalvoManager(std::string projectFolder, std::string databaseFolder, std::string qcParmsDbPath);

    /// These two each replace their tables whole, or leave them as they were.
    [[nodiscard]] bool SaveCloudQCConfig(const std::string &gridUnit, const CloudQCTypeSelection &inUse);
    [[nodiscard]] bool SaveDefaultUserConfigs(const std::string &nodesConfigName, const std::string &offsetsConfigName);

    /// Opens nothing. The time of day in `today` doesn't count.
    static bool IsStatusReportDue(const HalvoParms &parms, App::DateTime today);
    /// Mails the lines of the day before, if that is due, and then sets `parms.lastSentDate`: the caller saves it. True
    /// also when nothing was due. `isStopped` is asked while the server is waited for.
    [[nodiscard]] bool SendDailyStatusReport(HalvoParms &parms, App::DateTime today, std::string &error,
                                             const std::function<bool()> &isStopped = {});

  private:
    std::string projectFolder_;
    std::string databaseFolder_;
    std::string qcParmsDbPath_;
};

} // namespace Domain
