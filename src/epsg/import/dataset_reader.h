#pragma once

#include <memory>
#include <string>

namespace DB {
class SQLite;
}

namespace Domain::EPSG {

/// A form in which the EPSG dataset can be had. Copies it part by part into the empty tables of a database, which must
/// outlive the reader.
class DatasetReader {
  public:
    virtual ~DatasetReader() = default;
    /// Copies the next part; false when there was none. Raises for a source that can't be read.
    virtual bool CopyPart() = 0;
    virtual double PercentDone() const = 0;
};

/// The database of Debian's package proj-data. It lacks engineering CRSs, bin grids, remarks, dates, and all
/// polynomials but that of the North Sea, which is added.
std::unique_ptr<DatasetReader> ReadProjDatabase(const std::string &path, DB::SQLite &target);
/// The publisher's scripts for PostgreSQL, in a zip archive or a folder. They hold the whole dataset.
std::unique_ptr<DatasetReader> ReadPostgresScripts(const std::string &path, DB::SQLite &target);

} // namespace Domain::EPSG
