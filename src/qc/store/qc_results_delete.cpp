/*
 * Deletes what QC has stored about a line: rows in the shared QC database, process databases,
 * output files and the line database. DeleteResults does the work for one type, and the methods
 * for several types, files or a whole line lead to it. It first learns whose results the process
 * database holds, then changes the rows, and touches the files only when that has succeeded. Files
 * of the same name in other folders can own those results, so they are cleared only when the
 * caller passes a list that takes their names.
 */
#include "foundation/files/paths.h"
#include "qc/store/db/owners.h"
#include "qc/store/db/qc_db.h"
#include "qc/store/db/qc_filters.h"
#include "qc/store/db/qc_process_db.h"
#include "qc/store/qc_results.h"
#include "qc/store/qc_series.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <type_traits>

#include <unistd.h>

namespace Domain {

namespace {

using ReadHeader = std::function<std::optional<QCProcessP1File>(DB::QCProcessDB &)>;

/// What a process database tells of itself; nothing when it is missing or damaged.
struct StoredResults {
    // Full path name of the file that the results belong to; empty when it couldn't be read.
    std::string owner;
    // Test summaries of namesakes are deleted by test id, so the ids must be read before the
    // process database goes.
    std::vector<int> testIds;
};

// Owner and tests are read in one read-only transaction, so both come from the same state even if
// a run writes meanwhile. When reading fails halfway, what was read until then is returned: an
// owner without test ids is possible.
StoredResults LookInto(const std::string &path, const ReadHeader &readHeader) {
    StoredResults stored;
    try {
        if (const auto database = DB::OpenToRead<DB::QCProcessDB>(path)) {
            const DB::Transaction oneState(*database->Connection(), DB::OpenMode::ReadOnly);
            stored.owner = readHeader(*database).value_or(QCProcessP1File()).extended_file_path;
            // Grouping gives one row per test, so three results of test 7 add a single 7.
            for (const QCProcessStatTestResult &result :
                 DB::ReadAll(database->statTestResultDao, DB::SQLiteDBFilter("group by test_id"))) {
                stored.testIds.push_back(result.test_id);
            }
        }
    } catch (const DB::SQLiteException &) {
        // A damaged file must not stand in the way of new results.
    }
    return stored;
}

/// The check whose status tells of the type's results.
QCType CheckOf(QCType type) {
    const QCType owner = QCInfo(type).owner;
    return owner == QCType::None ? type : owner;
}

// Only 1 and 2 count. The 0 that ForgetResults sets, or another value, is no verdict.
bool HasVerdict(const P1FileDetails &file, QCType type) {
    constexpr int failed = 1;
    constexpr int passed = 2;
    const int status = file.GetQCStatus(CheckOf(type));
    return status == failed || status == passed;
}

/// The other files of that name that have results of the type, or whose status says so.
std::vector<P1FileDetails> NamesakesWithResults(DB::QCDB &database, const P1FileDetails &file, QCType type,
                                                const std::string &owner) {
    std::vector<P1FileDetails> files = database.ReadNamesakes(file);
    // A file stays in the list if it owns the process database or has a verdict. With an empty
    // owner the verdict decides.
    std::erase_if(files, [&](const P1FileDetails &other) {
        return other.GetFullPathName() != owner && !HasVerdict(other, type);
    });
    return files;
}

// Works on a copy of the record, so the caller's list still has the old status afterwards.
void ForgetResults(DB::QCDB &database, P1FileDetails file, QCType type, const std::vector<int> &testIds) {
    file.SetQCStatus(CheckOf(type), 0);
    // As long as another check still has a status, the file stays marked as found by QC.
    if (file.processingStatus == P1ProcessingStatus::QCFound && !file.HasAnyQCStatus()) {
        file.processingStatus = P1ProcessingStatus::None;
    }
    DB::Update(database.p1FileDao, file);
    DB::Delete(database.plotDao, DB::LineProcessFilter(file.id, type));
    DB::Delete(database.statTestSummaryDao, DB::StatTestSummaryFilter(testIds, file.id));
}

/// The type itself, and those whose results come and go with its own.
std::vector<QCType> WithOwnedTypes(QCType type) {
    std::vector<QCType> types{type};
    for (const QCTypeInfo &info : QCTypes) {
        // Types without an owner have None there, so asking for None would otherwise collect them.
        // Ownership is followed one level deep.
        if (info.owner == type && type != QCType::None) {
            types.push_back(info.type);
        }
    }
    return types;
}

/// Another computer may keep a file on a network drive from being deleted.
template <class Database> void RemoveOrEmpty(const std::string &path) {
    // Emptying is the fallback: a database without a header is passed over by readers such as
    // MatchProcessP1Files, like a missing one.
    try {
        DB::RemoveDatabase(path);
    } catch (const std::filesystem::filesystem_error &) {
        if (!DB::DatabaseExists(path)) {
            throw;
        }
        const auto database = DB::Open<Database>(path);
        database->DisableForeignKeys();
        DB::Transaction transaction(*database->Connection());
        if constexpr (std::is_same_v<Database, DB::QCProcessDB>) {
            database->DropIndexes();
        }
        // Passes on the file system error from above and leaves the transaction without a commit.
        if (!database->ClearAllTables()) {
            throw;
        }
        transaction.Commit();
    }
}

} // namespace

void QCResults::SetOutputFolders(std::string reportFolder, std::string outputFolder) {
    reportFolder_ = std::move(reportFolder);
    outputFolder_ = std::move(outputFolder);
}

/// These have the names that a run has given them, so nobody needs to look for them first. What can't be removed can't
/// be replaced either, and a run tells of that.
void QCResults::RemoveOutputs(const P1FileDetails &file, QCType type, const std::string &folder,
                              std::initializer_list<const char *> extensions) {
    const std::string &place = RealFolder(folder);
    for (const char *extension : extensions) {
        if (!place.empty()) {
            ::unlink(QCOutputFileName(file, type, place, extension).c_str());
        }
    }
}

void QCResults::DeleteOutputs(const P1FileDetails &file, QCType type) {
    RemoveOutputs(file, type, folder_, {type == QCType::Integrity ? "txt" : "dat"}); // of older versions
    RemoveOutputs(file, type, reportFolder_, {"txt", "pdf", "html"});
    RemoveOutputs(file, type, outputFolder_, {"csv"});
    DeleteTestReports(file, type);
}

void QCResults::DeleteTestReports(const P1FileDetails &file, QCType type) {
    RemoveOutputs(file, type, reportFolder_, {"acc_test.txt", "acc_test.html"});
}

/// Namesakes lose their results only when there is a list for them. Their statuses go before their files.
bool QCResults::DeleteResults(const P1FileDetails &file, QCType type, std::vector<std::string> *replacedNamesakes) {
    const std::string path = ProcessDBPath(file, type);
    return Together([&] {
        // The lambdas below share these two: askForNamesakes or lookInto finds the owner, then
        // deleteRows uses it to fill the namesakes.
        StoredResults stored;
        std::vector<P1FileDetails> namesakes;
        const auto deleteRows = [&](DB::QCDB &database) {
            const auto row = DB::ReadFirst(database.p1FileDao, DB::P1FilePathFilter(file));
            DB::Delete(database.plotDao, DB::LineProcessFilter(row ? row->id : file.id, type));
            // Looked up even without a list, since isOwn needs it when the owner is unknown. The
            // statuses in the file's own row are left to the caller; ForgetVersion, for one,
            // resets them itself.
            namesakes = NamesakesWithResults(database, file, type, stored.owner);
            if (replacedNamesakes) {
                for (const P1FileDetails &namesake : namesakes) {
                    ForgetResults(database, namesake, type, stored.testIds);
                }
            }
        };
        const auto deleteFiles = [&] {
            RemoveOrEmpty<DB::QCProcessDB>(path);
            DeleteOutputs(file, type);
        };
        const auto lookInto = [&] {
            stored = LookInto(path, [this](DB::QCProcessDB &database) { return ReadHeader(database); });
        };
        // Who takes results over removes them from the list: a line that has some there, and no namesakes, owns them.
        const auto askForNamesakes = [&](DB::QCDB &database) {
            if (database.plotDao->ExistsWhere(DB::LineProcessFilter(file.id, type)) &&
                database.ReadNamesakes(file).empty()) {
                // With the owner known, lookInto is skipped below. The test ids then stay empty,
                // but they serve namesakes only.
                stored.owner = file.GetFullPathName();
            }
        };
        // The order matters: each step uses what the one before has found, and a failure ends the
        // deletion while the files are still in place.
        if ((replacedNamesakes && !ReadQCDB(askForNamesakes)) ||
            (stored.owner.empty() && !Try("read", path, lookInto)) || !WriteQCDB(deleteRows)) {
            return;
        }
        // With an unknown owner, a namesake with a verdict is enough to doubt that the files are
        // this line's. If a/x.p1 is deleted without a list while b/x.p1 has status 2, the files
        // stay.
        const bool isOwn = stored.owner.empty() ? namesakes.empty() : stored.owner == file.GetFullPathName();
        if (!path.empty() && (isOwn || replacedNamesakes)) {
            Try("delete", path, deleteFiles);
        }
        if (!replacedNamesakes) {
            return;
        }
        const auto report = [&](const std::string &namesake) {
            // DeleteResultsForRun passes the same list for several types, so a name may be in it
            // already.
            if (std::ranges::count(*replacedNamesakes, namesake) == 0) {
                replacedNamesakes->push_back(namesake);
            }
        };
        for (const P1FileDetails &namesake : namesakes) {
            report(namesake.GetFullPathName());
        }
        if (!isOwn && !stored.owner.empty()) {
            report(stored.owner); // it may have no row
        }
    });
}

bool QCResults::DeleteProcessResults(const P1FileDetails &file, QCType type) {
    return Together([&] {
        // Goes on with the next type when one fails. Namesakes keep their results, as no list is
        // passed.
        for (const QCType each : WithOwnedTypes(type)) {
            DeleteResults(file, each, nullptr);
        }
    });
}

bool QCResults::DeleteResultsForRun(const P1FileDetails &file, QCType type,
                                    std::vector<std::string> &replacedNamesakes) {
    // Stops at the first type that fails, so the types after it keep their results.
    return std::ranges::all_of(WithOwnedTypes(type),
                               [&](QCType each) { return DeleteResults(file, each, &replacedNamesakes); });
}

bool QCResults::DeleteProcessResultsOfLines(const std::vector<P1FileDetails> &files, QCType type) {
    return Together([&] {
        for (const P1FileDetails &file : files) {
            if (observer_) {
                observer_->FileRemoving(file);
            }
            (void)DeleteProcessResults(file, type);
            if (observer_) {
                observer_->FileRemoved(file);
            }
        }
    });
}

bool QCResults::DeleteLineResults(const P1FileDetails &file) {
    return Together([&] {
        // Needs a name: an unnamed object would be destroyed at once and not at the end of the
        // block.
        const DB::KeepOpen databases;
        for (const QCTypeInfo &info : QCTypes) {
            if (info.statusColumn) {
                (void)DeleteProcessResults(file, info.type);
            }
        }
        (void)DeleteLineDB(file);
        (void)DeleteLineAttributes(file);
    });
}

bool QCResults::DeleteLineDB(const P1FileDetails &file) {
    const std::string path = LineDBPath(file);
    return Try("delete", path, [&] {
        // Ownership of a line database goes by row id, so a record without an id gets the one of
        // its row first.
        const int lineId = StoredId(file);
        try {
            if (const auto database = DB::OpenToRead<DB::QCLineDB>(path);
                database && !DB::IsOwnedBy(*database, lineId)) {
                return;
            }
        } catch (const DB::SQLiteException &) {
            // A damaged file is of no use to anybody.
        }
        // The next count finds out by this that it has to look at all lines.
        const auto forgetCount = [lineId](DB::QCDB &database) {
            DB::Delete(database.lineShotCountDao, DB::ValFilter("p1_file_id", lineId));
        };
        // The count goes first; if that fails, the database stays.
        if (!path.empty() && WriteQCDB(forgetCount)) {
            RemoveOrEmpty<DB::QCLineDB>(path);
        }
    });
}

bool QCResults::DeleteCompareDatabases(std::vector<std::string> &deletedPaths) {
    deletedPaths.clear();
    return Together([&] {
        for (const auto &[path, stamp] : ListProcessDatabases(QCType::Compare)) {
            // Stops at the first database that can't be removed; deletedPaths then names those
            // removed before it.
            if (!Try("delete", path, [&] { DB::RemoveDatabase(path); })) {
                return;
            }
            deletedPaths.push_back(path);
        }
        // The databases are gone by now; this clears the plots and output files that belong to
        // them.
        if (std::vector<P1FileDetails> files; ReadP1Files(files)) {
            (void)DeleteProcessResultsOfLines(files, QCType::Compare);
        }
    });
}

} // namespace Domain
