#pragma once

#include "foundation/log/module_error_handler.h"
#include "project/qc_type_table.h"
#include "qc/run/qc_user_files.h"

#include <atomic>
#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace App {
class ReportWriter;
}

namespace Domain {

class QCFileWriter;

/// Writes the CSV files and reports of one line, and lists them for the log. What can't be written is one of its
/// errors and is not listed. Where a check is given, the user gets his copies.
class QCOutputs : public App::ModuleErrorHandler {
  public:
    /// For the line at hand.
    void SetUserFiles(QCUserFiles files) { userFiles_ = std::move(files); }

    void WriteCsv(const QCFileWriter &csv, const std::string &path, QCType check = QCType::None);
    /// `write` is called once for each format and does all before `EndDocument`; the paths differ in their extensions.
    void WriteReports(const std::string &textPath, QCReportFormats formats,
                      const std::function<void(App::ReportWriter &)> &write, QCType check = QCType::None);
    /// For a file that was written in another way.
    void AddOutputFile(std::string path) { files_.push_back(std::move(path)); }

    const std::vector<std::string> &GetOutputFiles() const { return files_; }
    /// From any thread and for good: the report at hand is given up, without an error, and no other is begun. A `write`
    /// that may take long asks `IsStopped` as it goes.
    void Stop() { stopped_ = true; }
    bool IsStopped() const { return stopped_; }
    /// Whether all could be written since the last call, but for the user's copies.
    bool TakeWhetherWritten() { return std::exchange(areWritten_, true) && !IsStopped(); }
    /// For the next line.
    void Reset();

  private:
    void Fail(const std::string &error);
    void CopyOutputFile(const std::string &writtenFile, QCType check);

    QCUserFiles userFiles_;
    std::vector<std::string> files_;
    bool areWritten_ = true;
    std::atomic<bool> stopped_ = false;
};

} // namespace Domain
