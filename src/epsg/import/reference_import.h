#pragma once

#include "foundation/process/threadable_process.h"

#include <memory>
#include <string>

namespace DB {
class SQLite;
}

namespace Domain::EPSG {

class DatasetReader;

/// Makes the reference database, "EPSG/epsg_v10.db" in the databases folder. The source is the publisher's PostgreSQL
/// scripts, in a zip archive or a folder, or a proj.db; without one it is the proj.db that the system has installed.
/// What stood there before stays unless a complete database replaces it. Ask `HasErrors` when the run has finished.
class ReferenceImport : public App::ThreadableProcess {
  public:
    explicit ReferenceImport(std::string dataFolder, std::string source = {});
    ~ReferenceImport() override;

    void Begin() override;
    void Step() override;
    void End() override;

    const std::string &GetTargetPath() const { return target_; }

  private:
    void Open();
    void Check();
    void Write();
    /// Collects what the work raises as an error and ends the run.
    template <class Work> void Try(Work work);

    std::string source_;
    std::string target_;
    std::unique_ptr<DB::SQLite> database_; ///< in memory until it is complete
    std::unique_ptr<DatasetReader> reader_;
};

} // namespace Domain::EPSG
