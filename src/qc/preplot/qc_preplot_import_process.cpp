/*
 * Reads a preplot file into lines of points, works out their figures and saves them to the
 * project's preplot database. `Begin` opens the reader and takes the points of a P1/11 file at
 * once from its waypoints; of other formats `Step` reads one shot per call. Both ways lead through
 * `AddPoint` into `lines_`. Only when the reader has nothing more to read or verify, and hasn't
 * failed, does `Step` call `SaveLines`, the one place that touches the database.
 */
#include "qc/preplot/qc_preplot_import_process.h"

#include "foundation/files/paths.h"
#include "foundation/math/angles.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "qc/preplot/qc_preplot_manager.h"

#include <cmath>

namespace Domain {

namespace {

// Needs a line with points and an increment other than 0: `AddPoint` creates a line only together
// with its first point, and `Begin` refuses the 0. Call it once per line, since the length is
// added up in place.
void SetAttributes(QCPreplotLine &line, const QCPreplotImportParms &parms) {
    const QCPreplotPoint &first = line.points.front(), &last = line.points.back();
    line.line_number = parms.lineNumberParms.Extract(line.line_name);
    line.fsp = first.sp;
    line.lsp = last.sp;
    // Both ends count: from 1001 to 1101 by 2 makes 100 / 2 + 1 = 51 shots, and the same when the
    // numbers run down.
    line.num_shots = Utils::SaturatedToInt(std::abs((last.sp - first.sp) / parms.shotIncrement) + 1);
    for (std::size_t i = 1; i < line.points.size(); ++i) {
        const QCPreplotPoint &from = line.points[i - 1], &to = line.points[i];
        // Each leg is rounded before it is added: three legs of 12.5004 make 37.5, not 37.501.
        line.length += Utils::RoundToDecimals(std::hypot(to.E - from.E, to.N - from.N), 3);
    }
    // Straight from the first point to the last, whatever bends lie between.
    line.az_deg = Utils::RoundToDecimals(Utils::GridBearingDegrees(first.E, first.N, last.E, last.N), 3);
}

// Indexes the imported lines and asks for the stored ones, the same test by which
// `QCPreplotManager::SaveLines` takes lines away, so the user is asked about just those that would
// go.
std::vector<std::string> NamesOfReplaced(const std::vector<QCPreplotLine> &stored,
                                         const std::vector<QCPreplotLine> &imported) {
    const PreplotLineIndex index(imported);
    std::vector<std::string> names;
    for (const QCPreplotLine &line : stored) {
        if (index.Has(line)) {
            names.push_back(line.line_name);
        }
    }
    return names;
}

} // namespace

QCPreplotImportProcess::QCPreplotImportProcess(QCPreplotImportParms parms, std::string databaseFolder,
                                               KnownPreplotLines known)
    : parms_(std::move(parms)), databaseFolder_(std::move(databaseFolder)), known_(known) {}

// Defined here because the header only declares `IP1Reader`, and `unique_ptr` needs the full type
// to delete it.
QCPreplotImportProcess::~QCPreplotImportProcess() = default;

// The checks don't stop at the first error, so that one run tells all of them.
void QCPreplotImportProcess::Begin() {
    const std::string &path = parms_.preplotFilePath;
    if (!Utils::FileExists(path)) {
        AddError("Unable to find file:\n" + path);
    }
    parms_.readerParms.AllowWaypointsAfterHeader = true;
    reader_ = OpenP1Reader(parms_.readerParms, path);
    if (!reader_) {
        AddError("Unable to open file:\n" + path);
    }
    if (parms_.shotIncrement == 0) {
        AddError("The SP increment must not be 0.");
    }
    if (HasErrors()) {
        // Finishing here keeps `Step` from running without a reader.
        SetFinished();
        return;
    }
    readsShots_ = reader_->GetGeneralInfo(false).dataFormat != DataFormat::P111;
    if (!readsShots_) {
        for (const P1Waypoint &point : reader_->GetJoinedWaypoints()) {
            // A coordinate that still has the default of a new `P1Waypoint` was never set. One
            // `NoValue` is enough for `AddPoint` to count the point as blank.
            const bool isSet = point.easting != P1Waypoint().easting && point.northing != P1Waypoint().northing;
            AddPoint(point.name, point.number, isSet ? point.easting : NoValue, point.northing);
        }
    }
}

void QCPreplotImportProcess::Step() {
    // Once false it stays false, so no shot is asked for after the end; from then on each step
    // goes to `VerifyMore`.
    readsShots_ = readsShots_ && ReadShot();
    if (readsShots_ || reader_->VerifyMore()) {
        return;
    }
    // Asked only after verifying, so an error found late in the file still keeps its lines from
    // being saved.
    if (reader_->Failed()) {
        AddError(reader_->ErrorText());
    } else {
        SaveLines();
    }
    SetFinished();
}

bool QCPreplotImportProcess::ReadShot() {
    const P1ShotPtr shot = shotCount_++ == 0 ? reader_->GetFirstShot() : reader_->GetNextShot();
    if (!shot) {
        return false;
    }
    for (const P1Record &record : shot->GetRecords()) {
        AddPoint(record.GetLineName(), record.sp, record.HasGrid() ? record.easting : NoValue, record.northing);
    }
    return true;
}

void QCPreplotImportProcess::AddPoint(std::string_view lineName, double sp, double easting, double northing) {
    // Comes before a line is begun, so a line of nothing but blank points never gets into
    // `lines_`.
    if (easting == NoValue || northing == NoValue) {
        ++blankPoints_;
        return;
    }
    // Compares with the last line only: points named A, A, B, A give three lines, two of them
    // called A.
    if (lines_.empty() || lines_.back().line_name != lineName) {
        lines_.emplace_back().line_name = lineName;
    }
    lines_.back().points.push_back({.sp = sp, .E = easting, .N = northing});
}

void QCPreplotImportProcess::SaveLines() {
    for (QCPreplotLine &line : lines_) {
        SetAttributes(line, parms_);
    }
    if (lines_.empty()) {
        AddWarning("The file holds no preplot lines.");
    }
    QCPreplotManager preplot(databaseFolder_);
    // With `Replace` there is nothing to find out first, as the manager removes the old lines
    // itself while saving.
    if (known_ != KnownPreplotLines::Replace) {
        std::vector<QCPreplotLine> stored;
        // False without an error text means that there is no preplot yet; `stored` is then empty
        // and every line counts as new.
        if (!preplot.ReadLinesWithoutPoints(stored) && !preplot.LastError().empty()) {
            AddError("Unable to read the preplot lines that are there already.");
            AddError(preplot.LastError());
            return;
        }
        if (known_ == KnownPreplotLines::Keep) {
            // The index is built once, in the capture. It holds stored lines only, so lines of the
            // file that share a name or number don't push each other out.
            std::erase_if(lines_, [index = PreplotLineIndex(stored)](const auto &line) { return index.Has(line); });
        } else if (knownLines_ = NamesOfReplaced(stored, lines_); !knownLines_.empty()) {
            // Ends without an error and with a saved count of 0. The warnings below are left to
            // the run that saves.
            return;
        }
    }
    if (const std::string skipped = reader_->GetSkippedLinesText(); !skipped.empty()) {
        AddWarning(skipped);
    }
    if (blankPoints_ > 0) {
        AddWarning("Left out for lack of grid coordinates: " + Utils::FormatCount(blankPoints_, "point") + ".");
    }
    if (!preplot.SaveLines(lines_, known_ == KnownPreplotLines::Replace)) {
        AddError("Unable to save preplot lines to database.");
        AddError(preplot.LastError());
        return;
    }
    savedCount_ = static_cast<int>(lines_.size());
}

} // namespace Domain
