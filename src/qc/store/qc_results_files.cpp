#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/text/time_zone.h"
#include "p1/files/p1_file.h"
#include "project/qc_type_table.h"
#include "project/tarvomi_project.h"
#include "qc/preplot/qc_preplot_manager.h"
#include "qc/store/db/owners.h"
#include "qc/store/db/qc_db.h"
#include "qc/store/db/qc_filters.h"
#include "qc/store/qc_results.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>
#include <set>

namespace Domain {

namespace {

/// Returns the record as its row has it now.
P1FileDetails SaveRow(DB::QCDB &database, P1FileDetails file) {
    file.lastProcessed = App::DateTime::Now();
    DB::Update(database.p1FileDao, file);
    if (database.Connection()->ChangedRows() == 0) {
        DB::Insert(database.p1FileDao, file);
    }
    return DB::ReadFirst(database.p1FileDao, DB::P1FilePathFilter(file), file).value();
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

/// Shots without a time come under the day "none".
std::vector<DB::LineShotCount> CountShots(const std::string &lineDatabase, int fileId, const Utils::FileAttr &state) {
    std::vector<DB::LineShotCount> days;
    if (const auto database = DB::OpenOwnToRead<DB::QCLineDB>(lineDatabase, fileId)) {
        DB::ReadRows(*database->Connection(), "select substr(timestamp, 1, 10), count(*) from shot group by 1", {},
                     [&](const DB::SQLiteResult &row) {
                         days.push_back({fileId, state.size, state.modified, row.GetDate(0), row.GetInt(1)});
                         return true;
                     });
    }
    return days.empty() ? std::vector<DB::LineShotCount>{{fileId, state.size, state.modified, {}, 0}} : days;
}

void ReplaceShotCounts(DB::QCDB &database, const std::vector<DB::LineShotCount> &lines,
                       const std::map<App::DateTime, int> &counts) {
    std::vector<QCShotCountByDay> byDay;
    std::vector<QCShotCountCumulative> cumulative;
    int total = 0;
    for (const auto &[day, count] : counts) {
        byDay.push_back({0, day, count});
        cumulative.push_back({0, day, total += count});
    }
    DB::Transaction transaction(*database.Connection());
    DB::ReplaceAll(database.lineShotCountDao, lines);
    DB::ReplaceAll(database.shotCountByDayDao, byDay);
    DB::ReplaceAll(database.shotCountCumulativeDao, cumulative);
    transaction.Commit();
}

/// By whole quarters of an hour; no two zones are further apart than 26 hours.
bool DiffersByZoneAlone(App::DateTime a, App::DateTime b) {
    constexpr double MillisecondsPerDay = 86'400'000;
    constexpr long long Quarter = 900'000;
    const long long difference = std::llabs(std::llround((a.Days() - b.Days()) * MillisecondsPerDay));
    return difference > 0 && difference % Quarter == 0 && difference <= 26 * 4 * Quarter;
}

} // namespace

bool QCResults::FollowTimeZone() {
    return Try("write", QCDBPath(), [&] {
        const std::string zone = App::LocalTimeZone();
        const auto database = DB::Open<DB::QCDB>(QCDBPath());
        if (const auto stored = DB::ReadFirst(database->timeZoneDao); stored && stored->name == zone) {
            return;
        }
        std::vector<P1FileDetails> moved;
        for (P1FileDetails &file : DB::ReadAll(database->p1FileDao)) {
            if (file.IsFileInZipFile()) {
                continue; // archives keep the times of their members
            }
            const Utils::FileAttr present = Utils::GetFileAttr(file.GetFilePath());
            if (present.size == file.size && DiffersByZoneAlone(present.modified, file.modified)) {
                file.modified = present.modified;
                moved.push_back(std::move(file));
            }
        }
        DB::Transaction transaction(*database->Connection());
        for (const P1FileDetails &file : moved) {
            DB::Update(database->p1FileDao, file);
        }
        DB::ReplaceAll(database->timeZoneDao, {{zone}});
        transaction.Commit();
    });
}

int QCResults::StoredId(const P1FileDetails &file) const {
    const auto database = file.id == 0 ? DB::OpenToRead<DB::QCDB>(QCDBPath()) : nullptr;
    return database ? DB::ReadFirst(database->p1FileDao, DB::P1FilePathFilter(file)).value_or(file).id : file.id;
}

bool QCResults::SaveP1File(P1FileDetails &file) {
    std::vector<P1FileDetails> files{file};
    const bool saved = SaveP1Files(files);
    file = std::move(files.front());
    return saved;
}

bool QCResults::SaveP1Files(std::vector<P1FileDetails> &files) {
    return Try("write", QCDBPath(), [&] {
        const auto database = DB::Open<DB::QCDB>(QCDBPath());
        DB::Transaction transaction(*database->Connection());
        std::vector<P1FileDetails> saved;
        for (const P1FileDetails &file : files) {
            saved.push_back(SaveRow(*database, file));
        }
        transaction.Commit();
        std::ranges::move(saved, files.begin());
    });
}

bool QCResults::SaveListedFiles(std::vector<P1FileDetails> &files, std::vector<P1FileDetails> &changed) {
    std::map<std::string, P1FileDetails> rows;
    for (P1FileDetails &row : ReadRowsOf(files)) {
        rows[row.GetFullPathName()] = std::move(row);
    }
    if (!SaveP1Files(files)) {
        return false;
    }
    return Together([&] {
        for (const P1FileDetails &file : files) {
            const auto row = rows.find(file.GetFullPathName());
            if (row != rows.end() && !file.modified.IsNone() && !file.IsSameVersion(row->second)) {
                changed.push_back(file);
                (void)DeleteLineResults(file);
            }
        }
    });
}

std::vector<P1FileDetails> QCResults::ReadRowsOf(const std::vector<P1FileDetails> &files) {
    std::vector<P1FileDetails> rows;
    Try("read", QCDBPath(), [&] {
        const auto database = DB::OpenToRead<DB::QCDB>(QCDBPath());
        for (const P1FileDetails &file : database ? files : std::vector<P1FileDetails>()) {
            if (auto row = DB::ReadFirst(database->p1FileDao, DB::P1FilePathFilter(file), file)) {
                rows.push_back(std::move(*row));
            }
        }
    });
    return rows;
}

bool QCResults::ReadP1File(P1FileDetails &file) {
    const std::vector<P1FileDetails> rows = ReadRowsOf({file});
    if (!rows.empty()) {
        file = rows.front();
    }
    return !rows.empty();
}

bool QCResults::ReadP1Files(std::vector<P1FileDetails> &files) {
    files.clear();
    return Try("read", QCDBPath(), [&] {
        if (const auto database = DB::OpenToRead<DB::QCDB>(QCDBPath())) {
            files = DB::ReadAll(database->p1FileDao);
        }
    });
}

bool QCResults::RemoveP1File(const P1FileDetails &file, bool updateShotCounts) {
    return Together([&] {
        if (observer_) {
            observer_->FileRemoving(file);
        }
        bool hadRow = false;
        const auto deleteRow = [&] {
            const auto database = DB::Open<DB::QCDB>(QCDBPath());
            DB::Delete(database->p1FileDao, DB::P1FilePathFilter(file));
            hadRow = database->Connection()->ChangedRows() > 0;
        };
        if (DeleteLineResults(file) && Try("write", QCDBPath(), deleteRow) && hadRow && updateShotCounts) {
            (void)UpdateShotCounts();
        }
        if (observer_) {
            observer_->FileRemoved(file);
        }
    });
}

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
    std::set<QCProcessP1File> processed;
    std::vector<P1FileDetails> rows;
    Together([&] {
        for (const QCType type : types) {
            for (const std::string &path : ListProcessDatabases(type)) {
                Try("read", path, [&] {
                    const auto database = DB::OpenToRead<DB::QCProcessDB>(path);
                    if (const auto line = database ? DB::ReadFirst(database->p1FileDao) : std::nullopt) {
                        processed.insert(*line);
                    }
                });
            }
        }
        (void)ReadP1Files(rows);
    });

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
            file.SetFullPathName(line.extended_file_path);
            file.sequenceNumber = line.seq;
            file.lineName = line.line_name;
        }
    }
    return files;
}

bool QCResults::UpdateLineDetails(const App::TarvomiProject &project) {
    return Try("write", QCDBPath(), [&] {
        std::vector<P1FileDetails> files;
        if (!ReadP1Files(files) || files.empty()) {
            return;
        }
        QCPreplotManager preplot(project.GetDatabaseFolder());
        std::vector<QCPreplotLine> preplotLines;
        if (!preplot.ReadLinesWithoutPoints(preplotLines) && !preplot.LastError().empty()) {
            lastError_ = preplot.LastError();
            return;
        }
        const std::map<int, int> sequenceNumbers = ReadSequenceNumbers(files, project.main.SequenceParms);

        // The rows are read again: a run may have changed their statuses while the files were being opened.
        const auto database = DB::Open<DB::QCDB>(QCDBPath());
        DB::Transaction transaction(*database->Connection());
        for (P1FileDetails &file : DB::ReadAll(database->p1FileDao)) {
            if (const auto number = sequenceNumbers.find(file.id); number != sequenceNumbers.end()) {
                file.sequenceNumber = number->second;
            }
            file.lineNumber = project.main.LineNumberParms.Extract(file.lineName);
            file.lineType = project.main.LineTypeParms.Extract(file.lineName);
            file.lineTypeName = project.main.LineTypeMappings.GetLineTypeName(file.lineType);
            file.lineLength = file.numShots * project.preplotImport.shotIntervalDistance;
            file.preplotAzimuth = PreplotAzimuth(preplotLines, file);
            DB::Update(database->p1FileDao, file); // not stamped: the daily mail would list every line as processed
        }
        transaction.Commit();
    });
}

/// The other lines are counted also when one can't be read. Only those are read whose databases have changed.
bool QCResults::UpdateShotCounts() {
    return Try("write", QCDBPath(), [&] {
        const auto database = DB::Open<DB::QCDB>(QCDBPath());
        std::map<int, std::vector<DB::LineShotCount>> known; // by the id of the line's file
        for (const DB::LineShotCount &day : DB::ReadAll(database->lineShotCountDao)) {
            known[day.p1_file_id].push_back(day);
        }
        std::map<std::string, Utils::FileAttr> states;
        for (Utils::FileAttr &state : Utils::ListFolder(folder_, "*.line.db")) {
            states[state.name] = std::move(state);
        }
        std::vector<DB::LineShotCount> lines;
        std::set<std::string> counted;
        std::map<App::DateTime, int> counts;
        for (const P1FileDetails &file : DB::ReadAll(database->p1FileDao)) {
            const std::string path = LineDBPath(file);
            const auto state = states.find(Utils::ExtractFileName(path));
            if (state == states.end()) {
                continue;
            }
            std::vector<DB::LineShotCount> &days = known[file.id];
            if (days.empty() || days.front().size != state->second.size ||
                days.front().modified.Decode() != state->second.modified.Decode()) {
                days.clear();
                Try("read", path, [&] { days = CountShots(path, file.id, state->second); });
            }
            lines.insert(lines.end(), days.begin(), days.end());
            const bool hasShots = !days.empty() && days.front().num_shots > 0;
            if (hasShots && counted.insert(path).second) {
                for (const DB::LineShotCount &day : days) {
                    counts[day.dt] += day.num_shots;
                }
            }
        }
        ReplaceShotCounts(*database, lines, counts);
    });
}

} // namespace Domain
