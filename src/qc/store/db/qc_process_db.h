#pragma once

#include "qc/store/db/file_version.h"
#include "qc/store/db/versioned_db.h"
#include "qc/store/qc_records.h"

namespace DB {

/// The folder of the database when it was written: the paths in it held there.
struct WrittenIn {
    std::string folder;
};

/// The results of one line and QC type, shot by shot: "L1001.p190.feather.db". `LineValuesWriter` makes these files.
class QCProcessDB : public VersionedDB {
  public:
    QCProcessDB(const std::string &path, OpenMode mode);

    static constexpr int SeriesPerPlot = 100;
    /// What "series_data" has in place of two columns.
    static constexpr int SeriesKey(int plot, int series) { return plot * SeriesPerPlot + series; }

    /// That of `WrittenIn`; empty in a file of an older program. Raises.
    std::string ReadFolder();
    /// Both raise.
    void BuildIndexes();
    void DropIndexes();

    EntityDao<Domain::QCProcessP1File> *p1FileDao = nullptr;
    EntityDao<Domain::QCProcessShot> *shotDao = nullptr;
    EntityDao<Domain::QCProcessPlot> *plotDao = nullptr;
    EntityDao<Domain::QCProcessSeries> *seriesDao = nullptr;
    EntityDao<Domain::QCProcessPlotData> *plotDataDao = nullptr;
    EntityDao<Domain::QCProcessPlotShot> *plotShotDao = nullptr;
    EntityDao<Domain::QCProcessSeriesData> *seriesDataDao = nullptr;
    EntityDao<Domain::QCProcessStatTestResult> *statTestResultDao = nullptr;
    EntityDao<Domain::QCProcessPlotResult> *plotResultDao = nullptr;
    EntityDao<FileVersion> *fileVersionDao = nullptr; ///< of the two files of a comparison
    EntityDao<WrittenIn> *writtenInDao = nullptr;     ///< files of older programs lack it
    EntityJoinDao<Domain::QCProcessPlotResultDetails> *plotResultDetailsDao = nullptr;

  private:
    std::string CreateSql(const TableInfo &table) const override;
};

} // namespace DB
