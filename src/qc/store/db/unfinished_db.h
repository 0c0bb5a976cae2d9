#pragma once

#include "foundation/sqlite/sqlite.h"

#include <string>

namespace DB {

/// A new database that nobody sees until it is whole, and that can therefore be filled without journal. It is removed
/// unless it gets to its place. Failures raise.
///
///     UnfinishedDB file(path, UnfinishedDB::SmallPages);
///     { open `file.Name()` as `OpenMode::Unfinished`, fill it in one transaction, close it }
///     file.Sync();
///     file.PutInPlace();
class UnfinishedDB {
  public:
    enum PageSize { SmallPages = 4096, LargePages = 65536 };

    /// Creates the folder, too.
    UnfinishedDB(std::string finalPath, PageSize pageSize);
    ~UnfinishedDB();
    UnfinishedDB(const UnfinishedDB &) = delete;
    UnfinishedDB &operator=(const UnfinishedDB &) = delete;

    const std::string &Name() const { return name_; }
    /// Sends what has been written on its way to the disk, and waits only for the previous lot. Called now and then, it
    /// keeps `Sync` short however large the file grows.
    void StartSync();
    void Sync();
    /// Only once.
    void PutInPlace();

  private:
    std::string finalPath_;
    std::string name_;
    int handle_ = -1;
};

} // namespace DB
