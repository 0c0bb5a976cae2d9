#pragma once

#include "qc/store/db/db_access.h"
#include "qc/store/qc_parms_records.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>

namespace DB {
class QCParmsDB;
}

namespace Domain {

/// Opens the QC parameters database and runs the work in a transaction, which counts when it answers true. An exception
/// becomes the error, which is empty otherwise. Reading makes no file: without one the answer is false.
bool WorkOnQCParms(const std::string &path, DB::OpenMode mode, std::string &error,
                   const std::function<bool(DB::QCParmsDB &)> &work);

/// While one lives, all that its thread reads of that database comes from one state. Write nothing meanwhile.
class QCParmsReading {
  public:
    explicit QCParmsReading(const std::string &path);
    ~QCParmsReading();
    QCParmsReading(const QCParmsReading &) = delete;
    QCParmsReading &operator=(const QCParmsReading &) = delete;

  private:
    const DB::KeepOpen keptOpen_;
    std::shared_ptr<DB::QCParmsDB> database_; ///< null when it can't be read
    std::optional<DB::Transaction> transaction_;
};

/// Base of the classes that keep settings in that database. They hold no connection, and each call is one transaction.
class QCParmsAccess {
  public:
    /// Why the last call gave false or nothing; empty when there merely was nothing to find.
    const std::string &LastError() const { return lastError_; }

  protected:
    explicit QCParmsAccess(std::string qcParmsDbPath) : path_(std::move(qcParmsDbPath)) {}

    bool Read(const std::function<bool(DB::QCParmsDB &)> &work);
    bool Write(const std::function<void(DB::QCParmsDB &)> &work);
    bool WriteCurrentName(QCParmsSetMode mode, QCType type, const std::string &name);
    std::string ReadCurrentName(QCParmsSetMode mode, QCType type);

  private:
    std::string path_;
    std::string lastError_;
};

} // namespace Domain
