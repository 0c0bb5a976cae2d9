#pragma once

#include "foundation/log/logger.h"
#include "foundation/log/module_error_handler.h"
#include "project/reader_parms.h"
#include "qc/compare/common_shots.h"
#include "qc/compare/node_differences.h"
#include "qc/run/qc_file_writer.h"
#include "qc/store/file_change.h"
#include "qc/store/qc_results.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Domain {

class AcceptanceTestProcessor;

/// Compares two files of one line in small steps, stores the differences as results of file 1, writes their CSV file
/// and runs the acceptance tests. The results are whole or not there, whenever this object goes. Its errors are in the
/// log already.
class FilePairComparison : public App::ModuleErrorHandler {
  public:
    /// All that is passed by reference must outlive the object.
    FilePairComparison(const QCCompareProcessParms &parms, const P1ReaderParms &readerParms, P1FileDetails file1,
                       P1FileDetails file2, App::Logger &log);
    ~FilePairComparison();

    /// False when all is done, or has failed.
    bool Step();

    bool IsStored() const { return isStored_; }
    /// As written to the CSV file; empty without results.
    const QCFileWriter &Summary() const { return summary_; }
    int CurrentSP() const { return currentSP_; }
    /// How far file 1 is read, and its size.
    std::int64_t Position() const { return position_; }
    std::int64_t Size() const { return size_; }

  private:
    enum class Stage { Opening, Comparing, Verifying, Storing, Testing, Done };

    void OpenPair();
    std::unique_ptr<IP1Reader> OpenFile(const P1FileDetails &file);
    std::optional<SPOverlap> FindOverlap();
    void StepShot();
    bool PreparePair();
    bool OpenResults();
    void FinishReading();
    void LogCoverage();
    void FinishPair();
    void WriteCompareCsv();
    void BeginAcceptanceTests();
    void StepAcceptanceTests();
    void EndAcceptanceTests(const std::vector<std::string> &errors);
    /// Ends the pair with the text of a reader that has failed, which comes before what follows from that.
    bool HasReadFailure();
    void Fail(const std::string &reason);
    void Report(const std::string &error);

    const QCCompareProcessParms &parms_;
    const P1ReaderParms &readerParms_;
    P1FileDetails file1_;
    const P1FileDetails file2_;
    App::Logger &log_;
    Stage stage_ = Stage::Opening;
    std::array<FileStamp, 2> stamps_; ///< from before the files were opened
    std::unique_ptr<IP1Reader> reader1_;
    std::unique_ptr<IP1Reader> reader2_;
    std::optional<NodeDifferences> differences_;
    std::optional<CommonShots> shots_;
    QCResults store_;
    std::unique_ptr<AcceptanceTestProcessor> tests_;
    bool isStored_ = false;
    QCFileWriter summary_;
    int currentSP_ = 0;
    std::int64_t position_ = 0;
    std::int64_t size_ = 0;
};

} // namespace Domain
