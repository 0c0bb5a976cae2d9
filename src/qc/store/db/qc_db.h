#pragma once

#include "p1/files/p1_file_details.h"
#include "qc/store/db/versioned_db.h"
#include "qc/store/qc_records.h"

namespace DB {

/// "qc.db" of a project: a row for each file with its statuses, and the summaries of its results.
class QCDB : public VersionedDB {
  public:
    QCDB(const std::string &path, OpenMode mode);

    EntityDao<Domain::P1FileDetails> *p1FileDao = nullptr;
    EntityDao<Domain::QCPlot> *plotDao = nullptr;
    EntityDao<Domain::QCSeries> *seriesDao = nullptr;
    EntityDao<Domain::QCSeriesSummary> *seriesSummaryDao = nullptr;
    EntityDao<Domain::QCProcessStatTestSummary> *statTestSummaryDao = nullptr;
    EntityDao<Domain::QCShotCountByDay> *shotCountByDayDao = nullptr;
    EntityDao<Domain::QCShotCountCumulative> *shotCountCumulativeDao = nullptr;
};

} // namespace DB
