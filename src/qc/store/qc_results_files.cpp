/*
 * Keeps the table of P1 files in the QC database, tells from the process databases which lines
 * were processed or compared, and maintains the shot counts by day. Records are matched to rows by
 * full path name, and saving gives them back with the row's id, which file versions and shot
 * counts refer to. When a file has changed, its statuses and results go before the new version is
 * noted. Shot counts are held line by line, together with size and time of the line database they
 * came from, and the totals by day are rebuilt from them in the same write.
 */
#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "p1/files/p1_file.h"
#include "project/qc_type_table.h"
#include "project/tarvomi_project.h"
#include "qc/preplot/qc_preplot_manager.h"
#include "qc/store/db/owners.h"
#include "qc/store/db/qc_db.h"
#include "qc/store/db/qc_filters.h"
#include "qc/store/db/qc_process_db.h"
#include "qc/store/file_change.h"
#include "qc/store/qc_results.h"

#include <algorithm>
#include <map>
#include <set>

namespace Domain {

namespace {

/// The record must have its id.
void SaveCheckedVersion(DB::QCDB &database, const P1FileDetails &file) {
    // Deleting first leaves at most one version per file, and none for a record without a checked
    // version: saving such a record forgets the old one.
    DB::Delete(database.fileVersionDao, DB::ValFilter("p1_file_id", file.id));
    if (file.checkedVersion) {
        DB::Insert(database.fileVersionDao, DB::FileVersion(file.id, file));
    }
}

/// Returns the record as its row has it now.
P1FileDetails SaveRow(DB::QCDB &database, P1FileDetails file) {
    // Saving through here marks the line as processed now. SaveNewTime and UpdateLineDetails
    // update the row directly to avoid that.
    file.lastProcessed = App::DateTime::Now();
    DB::Update(database.p1FileDao, file);
    // No row was changed, so the file is new and gets one.
    if (database.Connection()->ChangedRows() == 0) {
        DB::Insert(database.p1FileDao, file);
    }
    // Reading by path brings the id of a row just inserted, which SaveCheckedVersion needs.
    file = DB::ReadFirst(database.p1FileDao, DB::P1FilePathFilter(file), file).value();
    SaveCheckedVersion(database, file);
    return file;
}

/// By row id; without the files that are gone or can't be read.
std::map<int, int> ReadSequenceNumbers(const std::vector<P1FileDetails> &files, const App::SeqParms &parms) {
    std::map<int, int> numbers;
    for (const P1FileDetails &file : files) {
        const auto opened = CreateP1File(file.filePath, file.memberName, false);
        // An archive's own row would stand for its first member.
        if (opened && opened->GetFullPathName() == file.GetFullPathName()) {
            numbers[file.id] = ReadP1FileDetails(*opened, parms).sequenceNumber;
        }
    }
    return numbers;
}

/// Older versions haven't noted what they compared, and QC may have seen another version of the first file since: what
/// is later than the results is new. Members of archives have only the local times of who packed them.
void DateBack(QCComparedFiles &files, App::DateTime compared) {
    for (P1FileDetails &file : files) {
        // If the comparison was made at 10:00 and the record says 12:00, the record tells of a
        // later version and is set back to 10:00, so that the file as it is now counts as newer. A
        // record of 9:00 stays as it is.
        if (!file.IsFileInZipFile() && (file.modified.IsNone() || file.modified > compared)) {
            file.size = StampOf(file.GetFullPathName()).size;
            file.modified = compared;
            // It vouches for content that was perhaps not what was compared.
            file.checkedVersion.reset();
        }
    }
}

using ShotsByDay = std::map<App::DateTime, int>;

/// Shots without a time come under the day "none".
ShotsByDay CountShots(const std::string &lineDatabase, int fileId) {
    // The result is empty both for a database without shots and for one that can't be opened as
    // this file's own.
    ShotsByDay days;
    if (const auto database = DB::OpenOwnToRead(lineDatabase, fileId)) {
        // The first ten characters of the timestamp are the day, so shots are grouped by day
        // whatever their time.
        DB::ReadRows(*database->Connection(), "select substr(timestamp, 1, 10), count(*) from shot group by 1", {},
                     [&](const DB::SQLiteResult &row) {
                         days[row.GetDate(0)] = row.GetInt(1);
                         return true;
                     });
    }
    return days;
}

/// One without shots has a row, too, so that it isn't counted again.
std::vector<DB::LineShotCount> CountsOf(int fileId, const Utils::FileAttr &lineDatabase, ShotsByDay days) {
    // Two days with 300 and 200 shots give two rows, both with the size and time of the line
    // database. UpdateShotCounts compares these to see whether the line must be counted again.
    std::vector<DB::LineShotCount> rows;
    if (days.empty()) {
        days[{}] = 0;
    }
    for (const auto &[day, count] : days) {
        rows.push_back({fileId, lineDatabase.size, lineDatabase.modified, day, count});
    }
    return rows;
}

// The map is sorted by day, which the running total relies on: days with 5, 3 and 2 shots give 5,
// 8 and 10.
void ReplaceShotCounts(DB::QCDB &database, const ShotsByDay &counts) {
    std::vector<QCShotCountByDay> byDay;
    std::vector<QCShotCountCumulative> cumulative;
    int total = 0;
    for (const auto &[day, count] : counts) {
        byDay.push_back({0, day, count});
        cumulative.push_back({0, day, total += count});
    }
    DB::ReplaceAll(database.shotCountByDayDao, byDay);
    DB::ReplaceAll(database.shotCountCumulativeDao, cumulative);
}

using CountsByLine = std::map<int, std::vector<DB::LineShotCount>>; ///< by the id of the line's file

// UpdateShotCounts compares lists from two such reads with one another, so the days of a line must
// come in the same order both times.
CountsByLine ReadCountsByLine(DB::QCDB &database) {
    CountsByLine lines;
    for (const DB::LineShotCount &day : database.ReadLineShotCounts()) {
        lines[day.p1_file_id].push_back(day);
    }
    return lines;
}

// Rows with 0 shots only note that a line has been counted; without the condition they would bring
// a day of their own into the totals.
ShotsByDay SumOfLines(DB::QCDB &database) {
    ShotsByDay counts;
    DB::ReadRows(*database.Connection(),
                 "select dt, sum(num_shots) from line_shot_count where num_shots > 0 group by dt", {},
                 [&](const DB::SQLiteResult &row) {
                     counts[row.GetDate(0)] = row.GetInt(1);
                     return true;
                 });
    return counts;
}

} // namespace

// Asks the database only when the record has no id. The result is 0 when there is no row either.
int QCResults::StoredId(const P1FileDetails &file) {
    P1FileDetails row = file;
    return file.id == 0 && ReadP1File(row) ? row.id : file.id;
}

bool QCResults::SaveP1File(P1FileDetails &file) {
    std::vector<P1FileDetails> files{file};
    const bool saved = SaveP1Files(files);
    file = std::move(files.front());
    return saved;
}

// The rows are gathered in a list of their own, so after a failed write the caller's records are
// as they were.
bool QCResults::SaveP1Files(std::vector<P1FileDetails> &files) {
    std::vector<P1FileDetails> saved;
    const bool isStored = WriteQCDB([&](DB::QCDB &database) {
        for (const P1FileDetails &file : files) {
            saved.push_back(SaveRow(database, file));
        }
    });
    if (isStored) {
        files = std::move(saved);
    }
    return isStored;
}

// Files that have a row get its contents, whatever the caller's record says; only the others are
// inserted. Afterwards the records hold what is stored, ids included.
bool QCResults::AddP1Files(std::vector<P1FileDetails> &files) {
    std::map<std::string, P1FileDetails> rows;
    for (P1FileDetails &row : ReadRowsOf(files)) {
        rows[row.GetFullPathName()] = std::move(row);
    }
    // ReadRowsOf returns nothing for a failed read as well as for unknown files. Without this
    // check a failure would make known files look new.
    if (!lastError_.empty()) {
        return false;
    }
    std::vector<P1FileDetails> added;
    for (const P1FileDetails &file : files) {
        if (!rows.contains(file.GetFullPathName())) {
            added.push_back(file);
        }
    }
    if (!added.empty() && !SaveP1Files(added)) {
        return false;
    }
    for (P1FileDetails &row : added) {
        rows[row.GetFullPathName()] = std::move(row);
    }
    for (P1FileDetails &file : files) {
        file = rows[file.GetFullPathName()];
    }
    return true;
}

bool QCResults::SaveChoices(P1FileDetails &file) {
    // Kept aside because the record is replaced by its row below. Only the good shot points and
    // the year are then taken from it, so an outdated record can't bring back old statuses.
    const P1FileDetails chosen = file;
    std::vector<P1FileDetails> rows{file};
    if (!AddP1Files(rows)) {
        return false;
    }
    file = std::move(rows.front());
    file.ChooseGoodSPs(chosen.firstGoodSP, chosen.lastGoodSP);
    file.firstTime.SetYear(chosen.firstTime.GetYear());
    return SaveP1File(file);
}

// Called for a file whose content is no longer what QC has seen. On success the record is what the
// row now holds: without statuses, shots and checked version, or with what somebody else has
// stored.
bool QCResults::ForgetVersion(P1FileDetails &file) {
    P1FileDetails row = file;
    // The row already tells of another version than the caller's record, so somebody else has
    // dealt with the change, and results made since must not be deleted.
    if (ReadP1File(row) && !IsSameVersion(row, file)) { // looking at a file takes long
        file = row;
        return true;
    }
    // A file without a row is no failure and goes on; one whose row couldn't be read is.
    if (!lastError_.empty()) {
        return false;
    }
    row.qcStatuses = {};
    row.processingStatus = P1ProcessingStatus::None;
    // Until its results are gone the row tells of the old version, so that whoever looks next finds the change, too.
    if (!SaveP1File(row) || !DeleteLineResults(row)) {
        return false;
    }
    // These may go only now that the results are deleted: with the checked version gone, the row
    // no longer shows that there is a change to deal with.
    row.numShots = 0;
    row.checkedVersion.reset();
    if (!SaveP1File(row)) {
        return false;
    }
    file = std::move(row);
    return true;
}

// For a file with a new time but the same content: its results stay valid, so only time and
// checked version are stored. A row that has meanwhile got another version is left alone.
bool QCResults::SaveNewTime(const P1FileDetails &file) {
    return Together([&] {
        P1FileDetails row = file;
        if (!ReadP1File(row) || !IsSameVersion(row, file)) {
            return;
        }
        row.modified = file.modified;
        row.checkedVersion = file.checkedVersion;
        WriteQCDB([&](DB::QCDB &database) {
            DB::Update(database.p1FileDao, row); // not stamped: the daily mail would list the line as processed
            SaveCheckedVersion(database, row);
        });
    });
}

// Files without a row are left out, so the result can be shorter than the list and positions don't
// correspond. A failed read shows in the last error only.
std::vector<P1FileDetails> QCResults::ReadRowsOf(const std::vector<P1FileDetails> &files) {
    std::vector<P1FileDetails> rows;
    ReadQCDB([&](DB::QCDB &database) {
        for (const P1FileDetails &file : files) {
            if (auto row = DB::ReadFirst(database.p1FileDao, DB::P1FilePathFilter(file), file)) {
                rows.push_back(std::move(*row));
            }
        }
        database.AddCheckedVersions(rows);
    });
    return rows;
}

// When there is no row, or reading fails, the record stays unchanged; the last error tells the two
// apart.
bool QCResults::ReadP1File(P1FileDetails &file) {
    const std::vector<P1FileDetails> rows = ReadRowsOf({file});
    if (!rows.empty()) {
        file = rows.front();
    }
    return !rows.empty();
}

// Finds rows by file name without folder, so it returns namesakes from other folders, too. Just
// the paths are read for the whole table, and complete rows for the matches.
std::vector<P1FileDetails> QCResults::ReadRowsOfNames(const std::vector<P1FileDetails> &files) {
    std::set<std::string> names;
    for (const P1FileDetails &file : files) {
        names.insert(file.GetFileName());
    }
    std::vector<P1FileDetails> rows;
    ReadQCDB([&](DB::QCDB &database) {
        for (const P1FileDetails &file : database.ReadPaths()) {
            if (names.contains(file.GetFileName())) {
                rows.push_back(DB::ReadFirst(database.p1FileDao, DB::ValFilter("id", file.id)).value());
            }
        }
        database.AddCheckedVersions(rows);
    });
    return rows;
}

bool QCResults::ReadP1Files(std::vector<P1FileDetails> &files) {
    files.clear();
    return ReadQCDB([&](DB::QCDB &database) {
        files = DB::ReadAll(database.p1FileDao);
        database.AddCheckedVersions(files);
    });
}

// The results go before the row, so a file whose results can't be deleted stays listed and can be
// removed again later. The observer hears of the end in either case.
bool QCResults::RemoveP1File(const P1FileDetails &file, bool updateShotCounts) {
    return Together([&] {
        if (observer_) {
            observer_->FileRemoving(file);
        }
        bool hadRow = false;
        const auto deleteRow = [&](DB::QCDB &database) {
            DB::Delete(database.p1FileDao, DB::P1FilePathFilter(file));
            // Must follow the deletion directly, since it tells of the latest statement. Without a
            // row there was nothing in the counts to correct.
            hadRow = database.Connection()->ChangedRows() > 0;
        };
        if (DeleteLineResults(file) && WriteQCDB(deleteRow) && hadRow && updateShotCounts) {
            (void)UpdateShotCounts();
        }
        if (observer_) {
            observer_->FileRemoved(file);
        }
    });
}

// Counts once at the end and not for each file, also when some of them couldn't be removed.
bool QCResults::RemoveP1Files(const std::vector<P1FileDetails> &files) {
    return Together([&] {
        for (const P1FileDetails &file : files) {
            (void)RemoveP1File(file, false);
        }
        (void)UpdateShotCounts();
    });
}

std::vector<P1FileDetails> QCResults::ReadProcessedP1Files(QCType type) { return MatchProcessP1Files({type}); }

std::vector<P1FileDetails> QCResults::ReadAllProcessedP1Files(bool includeCompare) {
    std::vector<QCType> types;
    for (const QCTypeInfo &info : QCTypes) {
        if (!info.series.empty() && (includeCompare || info.type != QCType::Compare)) {
            types.push_back(info.type);
        }
    }
    return MatchProcessP1Files(types);
}

/// A database that can't be read is left out, and named by `LastError`.
std::vector<P1FileDetails> QCResults::MatchProcessP1Files(const std::vector<QCType> &types) {
    // A line has a database for each type it was processed with; the set keeps equal headers once.
    std::set<QCProcessP1File> processed;
    std::vector<P1FileDetails> rows;
    Together([&] {
        for (const QCType type : types) {
            for (const auto &[path, stamp] : ListProcessDatabases(type)) {
                Try("read", path, [&] {
                    const auto database = DB::OpenToRead<DB::QCProcessDB>(path);
                    if (const auto line = database ? ReadHeader(*database) : std::nullopt) {
                        processed.insert(*line);
                    }
                });
            }
        }
        (void)ReadP1Files(rows);
    });

    // Points into the rows, which therefore must not change from here on.
    std::map<std::string, const P1FileDetails *> rowOfPath;
    for (const P1FileDetails &row : rows) {
        rowOfPath[row.GetFullPathName()] = &row;
    }
    std::vector<P1FileDetails> files;
    for (const QCProcessP1File &line : processed) {
        P1FileDetails &file = files.emplace_back();
        if (const auto row = rowOfPath.find(line.extended_file_path); row != rowOfPath.end()) {
            file = *row->second;
        } else {
            // Without a row the header is the only source, so the record has no id and no
            // statuses.
            file.SetFullPathName(line.extended_file_path);
            file.sequenceNumber = line.seq;
            file.lineName = line.line_name;
        }
    }
    return files;
}

// Returns nothing for a missing database and for one without a header, such as RemoveOrEmpty
// leaves behind.
std::optional<QCResults::Comparison> QCResults::ReadComparison(const std::string &path, const FileStamp &stamp) {
    const auto database = DB::OpenToRead<DB::QCProcessDB>(path);
    const auto header = database ? DB::ReadFirst(database->p1FileDao) : std::nullopt;
    if (!header) {
        return {};
    }
    Comparison comparison{stamp, *header, database->ReadFolder(), {}};
    if (DB::HasTable(*database, "file_version")) {
        for (const DB::FileVersion &version : DB::ReadAll(database->fileVersionDao)) {
            // Created with the first version found, so an empty table counts like a missing one
            // and FilesOf dates the files back.
            if (!comparison.versions) {
                comparison.versions.emplace();
            }
            // Files are numbered from 1 in the table: 1 is the first file at index 0, 2 the second
            // at index 1.
            P1FileDetails &file = comparison.versions->at(static_cast<std::size_t>(version.file - 1));
            file.size = version.size;
            file.modified = version.modified;
            file.checkedVersion = version.Of(file);
        }
    }
    return comparison;
}

QCComparedFiles QCResults::FilesOf(const Comparison &comparison) {
    QCComparedFiles files = comparison.versions.value_or(QCComparedFiles());
    // The header has the paths as they were when it was written; PlaceNow gets the folder noted at
    // that time along with them.
    files[0].SetFullPathName(PlaceNow(comparison.header.extended_file_path, comparison.writtenIn));
    files[1].SetFullPathName(PlaceNow(comparison.header.extended_file_path_2, comparison.writtenIn));
    if (!comparison.versions) {
        // Only the first file is looked up. If it has no row, its time stays unset and DateBack
        // fills it in.
        static_cast<void>(ReadP1File(files[0]));
        DateBack(files, comparison.stamp.modified);
    }
    return files;
}

std::vector<QCComparedFiles> QCResults::ReadComparedFiles() {
    std::vector<QCComparedFiles> compared;
    Together([&] {
        // Takes over only the databases that were listed and read this time. Replacing the old map
        // with it drops those that have been deleted, and one that couldn't be read is tried again
        // next time.
        std::map<std::string, Comparison> present;
        for (const auto &[path, stamp] : ListProcessDatabases(QCType::Compare)) {
            Try("read", path, [&] {
                const auto known = comparisons_.find(path);
                // An unchanged stamp saves opening the database. FilesOf still runs each time,
                // because rows and folders may have changed without it.
                const auto comparison = known != comparisons_.end() && known->second.stamp == stamp
                                            ? std::optional(known->second)
                                            : ReadComparison(path, stamp);
                if (comparison) {
                    compared.push_back(FilesOf(*comparison));
                    present[path] = *comparison;
                }
            });
        }
        comparisons_ = std::move(present);
    });
    return compared;
}

std::optional<QCComparedFiles> QCResults::ReadComparedFiles(const P1FileDetails &file) {
    std::optional<QCComparedFiles> compared;
    const std::string path = ProcessDBPath(file, QCType::Compare);
    Try("read", path, [&] {
        if (const auto comparison = ReadComparison(path, StampOf(path))) {
            compared = FilesOf(*comparison);
        }
    });
    // The database is found by a path made from this file, but a namesake may have written it, so
    // the first file in it must be this one.
    return compared && (*compared)[0].GetFullPathName() == file.GetFullPathName() ? compared : std::nullopt;
}

// Only other content counts as a change. For a file with just another time findChange must have
// put that time into the record, as the records are what SaveNewTimes stores.
std::array<bool, 2> QCResults::FindChanges(QCComparedFiles &files,
                                           const std::function<FileChange(std::size_t)> &findChange) {
    std::array<bool, 2> haveChanged{};
    bool isOtherTime = false;
    for (std::size_t i = 0; i < files.size(); ++i) {
        const FileChange change = findChange(i);
        haveChanged[i] = change == FileChange::Content;
        isOtherTime |= change == FileChange::TimeAlone;
    }
    if (isOtherTime) {
        SaveNewTimes(files); // else it is found out once more
    }
    return haveChanged;
}

bool QCResults::SaveNewTimes(const QCComparedFiles &files) {
    const std::string path = ProcessDBPath(files[0], QCType::Compare);
    return Try("write", path, [&] {
        if (!DB::DatabaseExists(path)) {
            return; // deleted while the files were read
        }
        const auto database = DB::Open<DB::QCProcessDB>(path);
        DB::Transaction transaction(*database->Connection());
        for (const DB::FileVersion &version : DB::VersionsOf(files)) {
            // Only a row with the same checksum gets the new time; nothing is inserted.
            const auto stored = DB::ReadFirst(database->fileVersionDao, DB::ValFilter("file", version.file));
            if (stored && stored->checksum == version.checksum) { // it may have been compared again meanwhile
                DB::Update(database->fileVersionDao, version);
            }
        }
        transaction.Commit();
    });
}

bool QCResults::UpdateLineDetails(const App::TarvomiProject &project) {
    return Together([&] {
        std::vector<P1FileDetails> files;
        if (!ReadP1Files(files) || files.empty()) {
            return;
        }
        QCPreplotManager preplot(project.GetDatabaseFolder());
        std::vector<QCPreplotLine> preplotLines;
        // No preplot lines is a valid state; only an error text ends the update, before any row is
        // changed.
        if (!preplot.ReadLinesWithoutPoints(preplotLines) && !preplot.LastError().empty()) {
            lastError_ = preplot.LastError();
            return;
        }
        // Opening the files takes long, so it happens before the write begins.
        const std::map<int, int> sequenceNumbers = ReadSequenceNumbers(files, project.main.SequenceParms);

        // The rows are read again: a run may have changed their statuses while the files were being opened.
        WriteQCDB([&](DB::QCDB &database) {
            for (P1FileDetails &file : DB::ReadAll(database.p1FileDao)) {
                // A file that couldn't be opened keeps the sequence number it has.
                if (const auto number = sequenceNumbers.find(file.id); number != sequenceNumbers.end()) {
                    file.sequenceNumber = number->second;
                }
                file.lineNumber = project.main.LineNumberParms.Extract(file.lineName);
                file.lineType = project.main.LineTypeParms.Extract(file.lineName);
                file.lineTypeName = project.main.LineTypeMappings.GetLineTypeName(file.lineType);
                // 400 shots at an interval of 12.5 give a length of 5000.
                file.lineLength = file.numShots * project.preplotImport.shotIntervalDistance;
                file.preplotAzimuth = PreplotAzimuth(preplotLines, file);
                DB::Update(database.p1FileDao, file); // not stamped: the daily mail would list every line as processed
            }
        });
    });
}

/// The other lines are counted also when one can't be read. Only those are read whose databases have changed.
bool QCResults::UpdateShotCounts() {
    return Together([&] {
        std::vector<P1FileDetails> files;
        CountsByLine known;
        const bool isRead = ReadQCDB([&](DB::QCDB &database) {
            files = DB::ReadAll(database.p1FileDao);
            known = ReadCountsByLine(database);
        });
        if (!isRead) {
            return;
        }
        std::map<std::string, Utils::FileAttr> states;
        for (Utils::FileAttr &state : Utils::ListFolder(folder_, "*.line.db")) {
            // The name is taken as the key before the assignment moves the entry.
            states[state.name] = std::move(state);
        }
        CountsByLine lines;
        std::set<std::string> counted;
        for (const P1FileDetails &file : files) {
            const std::string path = LineDBPath(file);
            const auto state = states.find(Utils::ExtractFileName(path));
            // Without a line database the line gets no entry, so its old counts disappear when the
            // table is replaced.
            if (state == states.end()) {
                continue;
            }
            // A reference into the map, so the changes below reach the entry itself. It starts
            // with the noted counts, which stay if the database has kept its size and time.
            std::vector<DB::LineShotCount> &days = lines[file.id] = known[file.id];
            if (days.empty() || days.front().size != state->second.size ||
                days.front().modified.Decode() != state->second.modified.Decode()) {
                // Cleared before reading: if that fails, the line has no rows, not even one with 0
                // shots, and is counted again next time.
                days.clear();
                Try("read", path, [&] { days = CountsOf(file.id, state->second, CountShots(path, file.id)); });
            }
            const bool hasShots = !days.empty() && days.front().num_shots > 0;
            // Two files of the same name can share one line database. The first one with shots
            // keeps them and the next gets a row with 0, so 500 shots count as 500 and not 1000.
            if (hasShots && !counted.insert(path).second) {
                days = CountsOf(file.id, state->second, {});
            }
        }
        WriteQCDB([&](DB::QCDB &database) {
            // What others have checked or removed meanwhile is newer.
            const CountsByLine stored = ReadCountsByLine(database);
            // A line that had counts at the first read and has none now was removed meanwhile, so
            // it must not come back. One that had none before is new from this count and stays.
            std::erase_if(lines,
                          [&](const auto &line) { return !known[line.first].empty() && !stored.contains(line.first); });
            for (const auto &[fileId, days] : stored) {
                // The stored counts were changed after the first read, so they replace what was
                // worked out here.
                if (days != known[fileId]) {
                    lines[fileId] = days;
                }
            }
            std::vector<DB::LineShotCount> rows;
            for (const auto &[fileId, days] : lines) {
                rows.insert(rows.end(), days.begin(), days.end());
            }
            DB::ReplaceAll(database.lineShotCountDao, rows);
            // Must follow the replacement, because the sum is read from the table of lines.
            ReplaceShotCounts(database, SumOfLines(database));
        });
    });
}

// Takes the shots from the caller and needs no look into the line database. The record must have
// its row id.
bool QCResults::UpdateShotCounts(const P1FileDetails &file, const std::vector<QCProcessLineShot> &shots) {
    return Together([&] {
        ShotsByDay days;
        for (const QCProcessLineShot &shot : shots) {
            const App::DateTimeFields time = shot.timestamp.Decode();
            // Encoding only year, month and day drops the time, so shots at 9:00 and 17:00 fall
            // under one key.
            ++days[App::DateTime::Encode(time.year, time.month, time.day)];
        }
        // The line database must be complete by now: if it changes later, the next full count
        // finds another size or time and reads it again.
        const Utils::FileAttr state = Utils::GetFileAttr(LineDBPath(file));
        bool areNoted = false; // older programs count without noting it line by line
        const auto replace = [&](DB::QCDB &database) {
            ShotsByDay stored;
            for (const QCShotCountByDay &day : DB::ReadAll(database.shotCountByDayDao)) {
                stored[day.dt] = day.num_shots;
            }
            // Compared before rows are changed. If the totals say 700 and the lines add up to 500,
            // some counts are not noted line by line, and a full count follows.
            areNoted = stored == SumOfLines(database);
            // Namesakes lose their counts along with this file's old ones, so that shots of the
            // same line aren't added up twice.
            std::vector<P1FileDetails> replaced = database.ReadNamesakes(file);
            replaced.push_back(file);
            for (const P1FileDetails &line : replaced) {
                DB::Delete(database.lineShotCountDao, DB::ValFilter("p1_file_id", line.id));
            }
            for (const DB::LineShotCount &day : CountsOf(file.id, state, days)) {
                DB::Insert(database.lineShotCountDao, day);
            }
            ReplaceShotCounts(database, SumOfLines(database));
        };
        // The full count reads and writes the QC database itself, so it runs after this write has
        // ended, and only if that succeeded.
        if (WriteQCDB(replace) && !areNoted) {
            (void)UpdateShotCounts();
        }
    });
}

} // namespace Domain
