#pragma once

#include "foundation/sqlite/sqlite.h"
#include "qc/config/config_nodes.h"
#include "qc/store/qc_parms_records.h"

#include <functional>
#include <string>
#include <vector>

namespace DB {
class QCParmsDB;
}

namespace Domain {

/// The stored node configurations of one QC type or tool. Each call opens the QC parameters database and closes it
/// again; a save happens whole or not at all. Reading makes no file. After a false result `LastError` gives the reason,
/// empty when there just is no such configuration. Names count to the letter.
class ConfigNodeDBManager {
  public:
    ConfigNodeDBManager(QCType qcType, std::string databasePath);

    const std::string &LastError() const { return lastError_; }

    /// An empty set. False also for a name in use: that configuration stays as it is.
    [[nodiscard]] bool CreateConfigNodeSet(const std::string &name);
    /// Replaces the set of that name. The set takes its new id, QC type and order.
    [[nodiscard]] bool SaveConfigNodeSet(ConfigNodeSet &set);
    bool ReadConfigNodeSet(const std::string &name, ConfigNodeSet &set);
    /// True also when there is none of that name.
    [[nodiscard]] bool DeleteConfigNodeSet(const std::string &name);
    bool ConfigNodeSetExists(const std::string &name);
    /// The one saved last stands last.
    std::vector<std::string> ReadConfigNodeSetNames();
    /// Makes an empty "extract config", or what the QC type is called. Without `always` only for a QC type that has no
    /// set at all.
    [[nodiscard]] bool EnsureDefaultConfigNodeSet(bool always);

    /// The same for sets of pairs.
    [[nodiscard]] bool CreateConfigNodeMappingSet(const std::string &name);
    [[nodiscard]] bool SaveConfigNodeMappingSet(ConfigNodeMappingSet &set);
    bool ReadConfigNodeMappingSet(const std::string &name, ConfigNodeMappingSet &set);
    [[nodiscard]] bool DeleteConfigNodeMappingSet(const std::string &name);
    bool ConfigNodeMappingSetExists(const std::string &name);
    std::vector<std::string> ReadConfigNodeMappingSetNames();
    [[nodiscard]] bool EnsureDefaultConfigNodeMappingSet(bool always);

    /// Replaces all sets of pairs by these.
    [[nodiscard]] bool SaveConfigNodeMappingSets(std::vector<ConfigNodeMappingSet> &sets);
    /// When the database can't be read the list stays as it is.
    bool LoadMappingSets(std::vector<ConfigNodeMappingSet> &sets);
    [[nodiscard]] bool DeleteConfigNodeMappingSets();

    [[nodiscard]] bool SaveCurrentMappingSetName(const std::string &name);
    /// Empty when none is recorded.
    std::string ReadCurrentMappingSetName();
    [[nodiscard]] bool SaveCurrentSetName(const std::string &name, QCParmsSetMode mode);
    std::string ReadCurrentSetName(QCParmsSetMode mode);

  private:
    /// Runs the work on the open database, in a transaction. Exceptions become `LastError`.
    bool Try(DB::OpenMode mode, const std::function<bool(DB::QCParmsDB &)> &work);
    template <class Set> bool Create(const std::string &name);
    template <class Set> bool Save(Set &set);
    template <class Set> bool Read(const std::string &name, Set &set);
    template <class Set> bool Delete(const std::string &name);
    template <class Set> bool Exists(const std::string &name);
    template <class Set> std::vector<std::string> ReadNames();
    template <class Set> bool EnsureDefault(bool always);

    QCType qcType_;
    std::string databasePath_;
    std::string lastError_;
};

} // namespace Domain
