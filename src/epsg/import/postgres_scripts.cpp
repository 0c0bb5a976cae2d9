/*
 * Copies the rows of SQL scripts into the tables of the same names in the target database. The
 * scripts are sorted so that those defining tables come first, because an insert without a column
 * list depends on the column order of an earlier "create table". CopyPart then parses statement by
 * statement, keeping the open script between calls, and passes rows to Insert. That one reuses a
 * prepared statement as long as table and columns stay the same.
 */
#include "epsg/import/dataset_reader.h"
#include "epsg/import/sql_script.h"
#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/sqlite/sqlite.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cstddef>
#include <filesystem>
#include <map>
#include <optional>
#include <stdexcept>
#include <string_view>
#include <utility>
#include <vector>

namespace Domain::EPSG {

namespace {

// Measured against the position in the script and checked between statements, so a part may run
// over by the length of one statement.
constexpr std::int64_t PartSize = 1024 * 1024;

std::vector<std::string> FindScripts(const std::string &path) {
    std::vector<std::string> files;
    if (Utils::FolderExists(path)) {
        for (const auto &entry : std::filesystem::recursive_directory_iterator(Utils::ExistingPath(path))) {
            files.push_back(entry.path().string());
        }
    } else {
        files = App::ListZipMembers(path);
    }
    std::erase_if(files, [](const std::string &file) { return !Utils::EndsWithText(Utils::LowerCase(file), ".sql"); });
    // Directory iteration has no fixed order; sorting makes the import repeatable, and the stable
    // partition below keeps that order within both groups.
    std::sort(files.begin(), files.end());
    // The definitions of the tables tell which column a value belongs to.
    std::stable_partition(files.begin(), files.end(), [](const std::string &file) {
        // Just the file name counts, so a folder with "table" in its name doesn't move its whole
        // content to the front.
        return Utils::ContainsText(Utils::ExtractFileName(App::GetZipMemberName(file)), "table", true);
    });
    return files;
}

/// A table of the target and how the script's rows go there.
struct TargetTable {
    struct Column {
        std::string name;
        std::string nullValue; ///< what stands for a missing value
    };
    std::vector<Column> columns;
    std::vector<std::string> sourceColumns; ///< in the order of the script's "create table"
};

std::map<std::string, TargetTable> ReadTargetTables(DB::SQLite &target) {
    std::map<std::string, TargetTable> tables;
    auto row =
        target.Query("select m.name, c.name, c.type, c.\"notnull\" from sqlite_master m, pragma_table_info(m.name) "
                     "c where m.type = 'table' order by m.name, c.cid");
    if (row) {
        do {
            const bool isText =
                !Utils::SameText(row->GetString(2), "integer") && !Utils::SameText(row->GetString(2), "real");
            // Depends on the column's "not null" flag: a nullable column keeps null, while a
            // column that must have a value gets an empty text or, for integer and real, 0.
            tables[row->GetString(0)].columns.push_back({row->GetString(1), !row->GetBool(3) ? "null"
                                                                            : isText         ? "''"
                                                                                             : "0"});
        } while (row->Next());
        // An error in the middle must not pass for a complete list of tables.
        row->RaiseIfFailed();
    }
    return tables;
}

class PostgresScripts : public DatasetReader {
  public:
    PostgresScripts(const std::string &path, DB::SQLite &target)
        : target_(target), tables_(ReadTargetTables(target)), files_(FindScripts(path)) {
        if (files_.empty()) {
            throw std::runtime_error("no SQL scripts in " + path);
        }
        for (const std::string &file : files_) {
            // A negative size counts as 0, so that it can't lower the total that PercentDone
            // divides by.
            totalSize_ += std::max<std::int64_t>(App::CreateStreamFilter(file)->Size(), 0);
        }
    }

    // Reaching the end of a script also counts as a part. After the last script one more call is
    // needed to get false.
    bool CopyPart() override {
        if (!script_) {
            if (nextFile_ == files_.size()) {
                return false;
            }
            script_.emplace(files_[nextFile_++]);
        }
        const std::int64_t end = script_->Position() + PartSize;
        SqlScript::Statement statement;
        while (script_->Position() < end) {
            if (!script_->Next(statement)) {
                // The position is lost with the script, so it moves to doneSize_ first.
                doneSize_ += script_->Position();
                script_.reset();
                break;
            }
            // Tables that the target lacks are skipped, their definitions as well as their rows.
            const auto table = tables_.find(statement.table);
            if (table == tables_.end()) {
                continue;
            }
            // A statement without rows is taken for the table's definition, and its columns are
            // kept for later inserts that name none.
            if (statement.rows.empty()) {
                table->second.sourceColumns = statement.columns;
            } else {
                Insert(table->first, table->second, statement);
            }
        }
        return true;
    }

    // Adds the position in the open script to the finished ones; the divisor is at least 1, in
    // case the total is 0.
    double PercentDone() const override {
        const std::int64_t done = doneSize_ + (script_ ? script_->Position() : 0);
        return 100.0 * static_cast<double>(done) / static_cast<double>(std::max<std::int64_t>(totalSize_, 1));
    }

  private:
    void Insert(const std::string &name, const TargetTable &table, const SqlScript::Statement &statement) {
        // The insert's own column list goes first, then that of the definition. If both are empty,
        // values are matched by position with the target's columns.
        const std::vector<std::string> &named = statement.columns.empty() ? table.sourceColumns : statement.columns;
        if (name != insertTable_ || named != insertColumns_) {
            PrepareInsert(name, table, named);
        }
        for (const SqlScript::Row &row : statement.rows) {
            if (row.size() > sourceCount_) {
                throw std::runtime_error("too many values for a row of " + name);
            }
            insert_->Reset();
            for (const std::size_t place : places_) {
                // Releases before 11 have fewer columns.
                if (place < row.size() && row[place]) {
                    insert_->Bind(*row[place]);
                } else {
                    // The "ifnull" in the prepared statement turns this into the column's
                    // nullValue.
                    insert_->BindNull();
                }
            }
            target_.ExecuteQuery(*insert_);
        }
    }

    /// Statement texts are made of the target's own names only.
    void PrepareInsert(const std::string &name, const TargetTable &table, const std::vector<std::string> &named) {
        std::vector<std::string> columns;
        std::vector<std::string> values;
        places_.clear();
        for (std::size_t i = 0; i < table.columns.size(); ++i) {
            // With target columns a, b, c and a script that names c, a, the insert gets a and c,
            // and places_ becomes 1, 0. Column b is left out and takes its default.
            const auto found = std::find(named.begin(), named.end(), table.columns[i].name);
            if (!named.empty() && found == named.end()) {
                continue;
            }
            columns.push_back(table.columns[i].name);
            values.push_back("ifnull(?, " + table.columns[i].nullValue + ")");
            places_.push_back(named.empty() ? i : static_cast<std::size_t>(found - named.begin()));
        }
        insert_ = target_.Prepare("insert into " + name + " (" + Utils::JoinStrings(columns, ", ") + ") values (" +
                                  Utils::JoinStrings(values, ", ") + ")");
        // Counts the script's columns, even those that the target lacks, so that a row with such
        // extra values isn't refused.
        sourceCount_ = named.empty() ? table.columns.size() : named.size();
        insertTable_ = name;
        insertColumns_ = named;
    }

    DB::SQLite &target_;
    std::map<std::string, TargetTable> tables_;
    std::vector<std::string> files_;
    std::size_t nextFile_ = 0;
    std::optional<SqlScript> script_;
    std::int64_t totalSize_ = 0;
    std::int64_t doneSize_ = 0;

    /// The insert that is prepared: scripts fill one table after the other.
    std::optional<DB::SQLiteQuery> insert_;
    std::string insertTable_;
    std::vector<std::string> insertColumns_;
    std::size_t sourceCount_ = 0;
    std::vector<std::size_t> places_; ///< of each parameter in the script's row
};

} // namespace

std::unique_ptr<DatasetReader> ReadPostgresScripts(const std::string &path, DB::SQLite &target) {
    return std::make_unique<PostgresScripts>(path, target);
}

} // namespace Domain::EPSG
