#pragma once

#include "foundation/log/logger.h"
#include "p1/files/p1_file_details.h"
#include "p1/p1_streamers.h"
#include "project/qc_parms.h"

#include <memory>
#include <string>
#include <vector>

namespace Domain {

class AcceptanceTestParms;
class AcceptanceTestProcessor;
class QCResults;

/// Makes room for a line's new results of one type: the old ones go, with their verdicts and those of namesakes. After
/// false the store has the reason.
bool DeleteOldResults(QCResults &store, AcceptanceTestParms sets, const P1FileDetails &file, QCType type,
                      App::Logger &log);

/// Warns when a file's streamers aren't those of the project. The first file that has some sets them.
void CheckReferenceStreamers(const std::string &qcParmsDbPath, P1Streamers streamers, App::Logger &log);

/// The current acceptance tests of one QC type, as a QC run takes a line through them once its results are stored.
class QCLineTests {
  public:
    enum class Outcome {
        NothingFailed, ///< also when there is no set of tests
        TestFailed,
        NothingTested, ///< the set has no test for this line, or none came to a verdict
        Unfinished     ///< something could not be read or stored
    };

    /// The log must outlive the object.
    QCLineTests(const QCParms &parms, QCType type, const P1FileDetails &file, App::Logger &log);
    ~QCLineTests();

    /// "Running acceptance tests for Offsets"
    std::string StatusText() const;
    /// One plot; false when they are through.
    bool Step();
    int GetPercent() const;
    Outcome GetOutcome() const { return outcome_; }
    /// They are in the log already.
    const std::vector<std::string> &GetErrors() const { return errors_; }
    const std::vector<std::string> &GetOutputFiles() const { return outputFiles_; }

  private:
    const std::string typeName_;
    App::Logger &log_;
    std::unique_ptr<AcceptanceTestProcessor> processor_; ///< while there are plots to test
    Outcome outcome_ = Outcome::NothingFailed;
    std::vector<std::string> errors_;
    std::vector<std::string> outputFiles_;
};

} // namespace Domain
