#pragma once

#include "foundation/process/progress_tracker.h"
#include "foundation/process/threadable_process.h"
#include "project/reader_parms.h"
#include "qc/run/qc_compare_process_parms.h"
#include "qc/run/qc_file_writer.h"

#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

class FilePairComparison;

/// True when one name holds the other, or the part of the other that the parameters cut out.
bool LineNamesMatch(std::string_view name1, std::string_view name2, const QCCompareParms &parms);

/// Tries every file of the first list against every file of the second, and compares those whose line names match. A
/// pair that fails is one of the errors, and the run goes on.
class QCCompareProcess : public App::ThreadableProcess {
  public:
    QCCompareProcess(QCCompareProcessParms parms, P1ReaderParms readerParms);
    ~QCCompareProcess() override;

    void Begin() override;
    void Step() override;
    void End() override;

    /// The pairs of files that have left results.
    int StoredPairCount() const { return storedPairs_; }

  private:
    void TryPair();
    void ClosePair();
    /// The file that the user has named: the tables of all pairs, as each has them in a file of its own.
    void WriteUserCsv();
    void LogFilesLeftOut();
    App::Logger &Log() { return GetLogger() ? *GetLogger() : silentLogger_; }

    const QCCompareProcessParms parms_;
    const P1ReaderParms readerParms_;
    App::Logger silentLogger_{false};
    App::FileProgressTracker tracker_;
    std::size_t index1_ = 0;
    std::size_t index2_ = 0;
    std::set<std::size_t> matchedFiles_; ///< of the first list
    int storedPairs_ = 0;
    QCFileWriter summaries_;
    std::unique_ptr<FilePairComparison> pair_;
};

} // namespace Domain
