/*
 * Describes the columns that a list of P1 files can have, in one table that is built on first use
 * and then handed out by reference. Each entry joins the look of a column to the functions that
 * decide whether it is shown, turn a file into text and compare two files. The fixed columns come
 * first, and a status column follows for each QC type that has one. An entry's position must equal
 * the number of its enum value, because lookups go by that number.
 */
#include "gui/file_list/p1_list_columns.h"

#include "foundation/files/file_utils.h"
#include "gui/base/text.h"
#include "project/qc_type_table.h"

#include <QDateTime>
#include <QLocale>

using Domain::P1FileDetails;

namespace Gui {

namespace {

using Parms = P1ListFrameParms;

constexpr char TimeSample[] = "2024-08-28 22:58:58"; // of P1/11; P1/90 has the shorter day of the year

/// Puts a star behind a shot point that the user has set.
std::string PointText(int point, int pointOfFile) { return std::to_string(point) + (point != pointOfFile ? " *" : ""); }

/// As the user's system writes it. Files without a time of day, or without a date, show the other alone.
std::string LocalTimeText(App::DateTime time) {
    const App::DateTimeFields fields = time.Decode();
    const QDate date(fields.year, fields.month, fields.day);
    const QTime clock(fields.hour, fields.minute, fields.second);
    const QLocale locale;
    if (time.IsNone()) {
        return {};
    }
    // Less than one whole day means a clock time without a date.
    if (time.Days() < 1) {
        return s(locale.toString(clock, QLocale::ShortFormat));
    }
    // Midnight to the millisecond counts as "no time of day", so a file stamped exactly then shows
    // its date alone. Milliseconds need their own test because `clock` is built without them.
    if (clock == QTime(0, 0) && fields.millisecond == 0) {
        return s(locale.toString(date, QLocale::ShortFormat));
    }
    return s(locale.toString(QDateTime(date, clock), QLocale::ShortFormat));
}

bool Always(const Parms &) { return true; }
bool WithStatuses(const Parms &parms) { return parms.ShowQCStatus; }
std::string NoText(const P1FileDetails &) { return {}; }

// The member is a template argument, so each use becomes a plain function that fits `isBefore`.
// FSP and LSP therefore sort by the points in the file, even where the row shows a point that the
// user has set.
template <auto Member> bool Less(const P1FileDetails &a, const P1FileDetails &b, App::DateTime) {
    return a.*Member < b.*Member;
}

// The text stays empty because the cell shows an icon for the status. `info.type` is captured by
// value, so the comparison doesn't depend on `info` later.
P1ListColumnInfo StatusColumn(P1ListColumn column, const Domain::QCTypeInfo &info) {
    const auto isBefore = [type = info.type](const P1FileDetails &a, const P1FileDetails &b, App::DateTime) {
        return a.GetQCStatus(type) < b.GetQCStatus(type);
    };
    return {column, info.listCaption, 54, "", false, WithStatuses, NoText, isBefore, info.type};
}

// `None` in these entries is the QC type: it marks a column that shows text and no status. The
// sample for Modified is formatted here, so its width follows the user's locale.
std::vector<P1ListColumnInfo> MakeColumns() {
    using File = P1FileDetails;
    using enum Domain::QCType;
    std::vector<P1ListColumnInfo> columns = {
        {P1ListColumn::File, "File", 0, "", false, Always, [](const File &file) { return file.GetFileDisplayName(); },
         Less<&File::filePath>, None},
        {P1ListColumn::Format, "Format", 60, "P1/90", false, [](const Parms &parms) { return parms.ShowFormat; },
         [](const File &file) { return Domain::FileFormatName(file.dataFormat, false, true); }, Less<&File::dataFormat>,
         None},
        {P1ListColumn::LineName, "Line Name", 100, "L1001P1001AB", false,
         [](const Parms &parms) { return parms.ShowLineName; }, [](const File &file) { return file.lineName; },
         Less<&File::lineName>, None},
        {P1ListColumn::Seq, "Seq", 50, "1234", true, [](const Parms &parms) { return parms.ShowSeq; },
         [](const File &file) { return std::to_string(file.sequenceNumber); }, Less<&File::sequenceNumber>, None},
        {P1ListColumn::FSP, "FSP", 50, "12345 *", true, Always,
         [](const File &file) { return PointText(file.GetFirstGoodSP(), file.firstSP); }, Less<&File::firstSP>, None},
        {P1ListColumn::FST, "FST", 120, TimeSample, false, [](const Parms &parms) { return parms.ShowTimes; },
         [](const File &file) { return file.firstTime.ToText(); },
         [](const File &a, const File &b, App::DateTime middle) { return a.firstTime.IsBefore(b.firstTime, middle); },
         None},
        {P1ListColumn::LSP, "LSP", 50, "12345 *", true, [](const Parms &parms) { return parms.ShowLSP; },
         [](const File &file) { return PointText(file.GetLastGoodSP(), file.lastSP); }, Less<&File::lastSP>, None},
        {P1ListColumn::LST, "LST", 120, TimeSample, false,
         [](const Parms &parms) { return parms.ShowLSP && parms.ShowTimes; },
         [](const File &file) { return file.lastTime.ToText(); },
         [](const File &a, const File &b, App::DateTime middle) { return a.lastTime.IsBefore(b.lastTime, middle); },
         None},
        {P1ListColumn::Azimuth, "Azimuth", 50, "360", true, [](const Parms &parms) { return parms.ShowAzimuth; },
         [](const File &file) { return std::to_string(file.azimuth); }, Less<&File::azimuth>, None},
        {P1ListColumn::Modified, "Modified", 120, LocalTimeText(App::DateTime::Encode(2024, 12, 28, 22, 58, 58)), false,
         Always, [](const File &file) { return LocalTimeText(file.modified); }, Less<&File::modified>, None},
        {P1ListColumn::Size, "Size", 75, "1023 MB", true, Always,
         [](const File &file) { return Utils::FormatFileSize(file.size); }, Less<&File::size>, None}};
    for (const Domain::QCTypeInfo &info : Domain::QCTypes) {
        if (info.statusColumn) {
            // The size before the push is the number of the new column: after the 11 fixed entries
            // the first status gets 11, which is `FirstStatus`, and the next gets 12. A fixed
            // column missing from the table would shift them all.
            columns.push_back(StatusColumn(static_cast<P1ListColumn>(columns.size()), info));
        }
    }
    return columns;
}

} // namespace

const std::vector<P1ListColumnInfo> &P1ListColumns() {
    static const std::vector<P1ListColumnInfo> columns = MakeColumns();
    return columns;
}

// A number outside the table makes `at` throw instead of reading past the end.
const P1ListColumnInfo &InfoOf(P1ListColumn column) { return P1ListColumns().at(static_cast<std::size_t>(column)); }

} // namespace Gui
