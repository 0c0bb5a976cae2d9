#pragma once

#include "p1/files/p1_file_details.h"
#include "qc/store/db/file_version.h"
#include "qc/store/db/versioned_db.h"
#include "qc/store/qc_records.h"

namespace DB {

/// Marks a row of "series_summary" whose zeros stand for "never had a value". Other programs read those zeros, so the
/// mark has a table of its own, which files of older programs lack.
struct EmptySeries {
    int plot_id = 0;
    int series = 0;
    auto operator<=>(const EmptySeries &) const = default;
};

/// The shots of a day in one line's database, as of that size and time of change: opening hundreds of databases takes
/// long on a slow server. One without any has a row without a day.
struct LineShotCount {
    int p1_file_id = 0;
    std::int64_t size = 0;
    App::DateTime modified;
    App::DateTime dt;
    int num_shots = 0;

    bool operator==(const LineShotCount &) const = default;
};

/// A folder in which the database has been; its paths hold in the last one.
struct SurveyPlace {
    std::string folder;
};

/// "qc.db" of a project: a row for each file with its statuses, and the summaries of its results.
class QCDB : public VersionedDB {
  public:
    QCDB(const std::string &path, OpenMode mode);

    /// These two give none for a file without their table, and raise.
    std::vector<EmptySeries> ReadEmptySeries(const SQLiteDBFilter &filter);
    std::vector<LineShotCount> ReadLineShotCounts();
    /// All files with their ids and paths alone. Raises.
    std::vector<Domain::P1FileDetails> ReadPaths();
    /// The other files of that name. Raises.
    std::vector<Domain::P1FileDetails> ReadNamesakes(const Domain::P1FileDetails &file);
    /// Fills in which versions of the files were checked. Raises.
    void AddCheckedVersions(std::vector<Domain::P1FileDetails> &files);

    EntityDao<Domain::P1FileDetails> *p1FileDao = nullptr;
    EntityDao<Domain::QCPlot> *plotDao = nullptr;
    EntityDao<Domain::QCSeries> *seriesDao = nullptr;
    EntityDao<Domain::QCSeriesSummary> *seriesSummaryDao = nullptr;
    EntityDao<EmptySeries> *emptySeriesDao = nullptr;
    EntityDao<Domain::QCProcessStatTestSummary> *statTestSummaryDao = nullptr;
    EntityDao<Domain::QCShotCountByDay> *shotCountByDayDao = nullptr;
    EntityDao<Domain::QCShotCountCumulative> *shotCountCumulativeDao = nullptr;
    EntityDao<FileVersion> *fileVersionDao = nullptr;
    EntityDao<LineShotCount> *lineShotCountDao = nullptr;
    EntityDao<SurveyPlace> *placeDao = nullptr; ///< files of older programs lack it
};

} // namespace DB
