/*
 * Stores the planned lines of a project with their points, reads them back, and derives from them
 * the azimuth that fits a P1 file. Database work runs inside `Try`, which turns an exception into
 * the text of `lastError_`. A write is one transaction that counts only once it is committed, and
 * a read of lines and points shares one transaction, so that both belong to the same state.
 * `PreplotLineIndex` decides what counts as the same line, here as well as in the import.
 */
#include "qc/preplot/qc_preplot_manager.h"

#include "foundation/files/paths.h"
#include "foundation/math/math_utils.h"
#include "qc/store/db/db_access.h"
#include "qc/store/db/qc_filters.h"
#include "qc/store/db/qc_preplot_db.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace Domain {

namespace {

// 30 gives 210; 300 gives 480, the same direction as 120, and the unwrapping settles which turn is
// returned.
double Reversed(double azimuth) {
    azimuth += 180;
    Utils::UnwrapAngleNear(azimuth, App::NullValue, 360);
    return azimuth;
}

// Reads all points in one go and hands them out by line id, instead of one query per line. Ids
// follow the order of insertion, so ordering by them restores the order of saving.
std::vector<QCPreplotLine> ReadStored(DB::QCPreplotDB &database, bool withPoints) {
    std::unordered_map<int, std::vector<QCPreplotPoint>> pointsOfLine;
    if (withPoints) {
        for (const QCPreplotPoint &point : DB::ReadAll(database.pointDao, DB::OrderFilter("id"))) {
            pointsOfLine[point.line_id].push_back(point);
        }
    }
    std::vector<QCPreplotLine> lines = DB::ReadAll(database.lineDao, DB::OrderFilter("id"));
    for (QCPreplotLine &line : lines) {
        // A line without an entry gets an empty list, which covers both a line without points and
        // a read without them.
        line.points = std::move(pointsOfLine[line.id]);
    }
    return lines;
}

void Insert(DB::QCPreplotDB &database, std::vector<QCPreplotLine> &lines) {
    for (QCPreplotLine &line : lines) {
        // The line goes first because its points need the new id. Ids that lines and points had
        // before are overwritten.
        line.id = DB::Insert(database.lineDao, line);
        for (QCPreplotPoint &point : line.points) {
            point.line_id = line.id;
            point.id = DB::Insert(database.pointDao, point);
        }
    }
}

void DeleteAll(DB::QCPreplotDB &database) {
    DB::Delete(database.pointDao); // else every line would have all points searched for its own
    DB::Delete(database.lineDao);
}

} // namespace

PreplotLineIndex::PreplotLineIndex(std::span<const QCPreplotLine> lines) {
    for (const QCPreplotLine &line : lines) {
        names_.insert(line.line_name);
        numbers_.insert(line.line_number);
    }
    // Otherwise a single line without a number would make every other line without one count as
    // known.
    numbers_.erase("");
}

// Either match is enough: with A1 of number 101 in the index, both A1 of number 205 and B7 of
// number 101 are known.
bool PreplotLineIndex::Has(const QCPreplotLine &line) const {
    return names_.contains(line.line_name) || numbers_.contains(line.line_number);
}

QCPreplotManager::QCPreplotManager(const std::string &databaseFolder)
    : path_(databaseFolder.empty() ? "" : Utils::ExpandFullPath(Utils::CombinePath(databaseFolder, "qc_preplot.db"))) {}

// The error text alone decides between success and failure, so it is cleared first and tells only
// of the latest call.
bool QCPreplotManager::Try(const char *action, const std::function<void()> &work) {
    lastError_.clear();
    try {
        work();
    } catch (...) {
        lastError_ = DB::CurrentFailureText(action, path_);
    }
    return lastError_.empty();
}

bool QCPreplotManager::SaveLines(std::vector<QCPreplotLine> &lines, bool replacing) {
    return Try("write", [&] {
        const auto database = DB::Open<DB::QCPreplotDB>(path_);
        DB::Transaction transaction(*database->Connection());
        if (replacing) {
            // Read with their points, since everything is deleted and written anew. The new lines
            // come after the kept ones: replacing B in A, B, C leaves A, C, B.
            std::vector<QCPreplotLine> kept = ReadStored(*database, true);
            std::erase_if(kept, [index = PreplotLineIndex(lines)](const auto &line) { return index.Has(line); });
            DeleteAll(*database);
            Insert(*database, kept);
        }
        // Works on a copy, so that the caller's lines get their ids only after the commit and stay
        // untouched if anything throws.
        std::vector<QCPreplotLine> saved = lines;
        Insert(*database, saved);
        transaction.Commit();
        lines = std::move(saved);
    });
}

bool QCPreplotManager::DeleteAllLines() {
    return Try("write", [&] {
        const auto database = DB::Open<DB::QCPreplotDB>(path_);
        DB::Transaction transaction(*database->Connection());
        DeleteAll(*database);
        transaction.Commit();
    });
}

// Gives an empty list whenever it returns false.
bool QCPreplotManager::ReadLines(std::vector<QCPreplotLine> &lines, bool withPoints) {
    bool found = false;
    lines.clear();
    Try("read", [&] {
        const auto database = DB::OpenToRead<DB::QCPreplotDB>(path_);
        // No database yet is no error: leaving the lambda here keeps `found` false and the error
        // text empty.
        if (!database) {
            return;
        }
        // Held only to keep other writers from changing the data between the reads of points and
        // lines; there is nothing to commit.
        const DB::Transaction oneState(*database->Connection(), DB::OpenMode::ReadOnly);
        lines = ReadStored(*database, withPoints);
        found = true;
    });
    return found;
}

bool QCPreplotManager::ReadAllLines(std::vector<QCPreplotLine> &lines) { return ReadLines(lines, true); }

bool QCPreplotManager::ReadLinesWithoutPoints(std::vector<QCPreplotLine> &lines) { return ReadLines(lines, false); }

// `line` is assigned only after its points have been read, so it keeps its old content when
// nothing is found or the read fails.
bool QCPreplotManager::ReadLineByNumber(const std::string &lineNumber, QCPreplotLine &line) {
    bool found = false;
    Try("read", [&] {
        const auto database = DB::OpenToRead<DB::QCPreplotDB>(path_);
        if (!database) {
            return;
        }
        const DB::Transaction oneState(*database->Connection(), DB::OpenMode::ReadOnly);
        if (auto stored = DB::ReadFirst(database->lineDao, DB::ValFilter("line_number", lineNumber))) {
            stored->points = DB::ReadAll(database->pointDao, DB::ValFilter("line_id", stored->id));
            line = std::move(*stored);
            found = true;
        }
    });
    return found;
}

bool QCPreplotManager::FindLine(const std::string &lineNumber, std::vector<App::Coord2D> &points) {
    QCPreplotLine line;
    const bool found = ReadLineByNumber(lineNumber, line);
    points.clear();
    for (const QCPreplotPoint &point : line.points) {
        points.push_back({point.E, point.N});
    }
    return found;
}

double QCPreplotManager::GetPreplotAzimuth(const P1FileDetails &file) {
    std::vector<QCPreplotLine> lines;
    // The result isn't needed: after a failure there are no lines, the azimuth becomes 0, and
    // `LastError` has the reason.
    ReadLinesWithoutPoints(lines);
    return PreplotAzimuth(lines, file);
}

double PreplotAzimuth(std::span<const QCPreplotLine> lines, const P1FileDetails &file) {
    // The shorter way round the circle: 350 against 10 gives a remainder of -20, thus 20 and not
    // 340.
    const auto distance = [&](double azimuth) { return std::abs(std::remainder(azimuth - file.azimuth, 360)); };
    if (const auto line = std::ranges::find(lines, file.lineNumber, &QCPreplotLine::line_number); line != lines.end()) {
        const double reverse = Reversed(line->az_deg);
        // For a file at 200 and a line at 30.4 the distances are 169.6 and, for the reverse of
        // 210.4, 10.4, so 210 is returned. The reverse also wins a tie. Rounding comes last, so it
        // can't sway the choice.
        return Utils::RoundToDecimals(distance(line->az_deg) < distance(reverse) ? line->az_deg : reverse, 0);
    }
    // Lines in parallel collapse into few candidates: 44.9 and 45.2 both give 45 and 225. Being
    // sorted, the set lets the smaller azimuth win a tie.
    std::set<double> candidates;
    for (const QCPreplotLine &line : lines) {
        const double azimuth = Utils::RoundToDecimals(line.az_deg, 0);
        candidates.insert({azimuth, Reversed(azimuth)});
    }
    return candidates.empty() ? 0 : *std::ranges::min_element(candidates, {}, distance);
}

} // namespace Domain
