#pragma once

#include "p1/p1_streamers.h"
#include "qc/config/config_nodes.h"
#include "qc/store/cloud_qc_records.h"
#include "qc/store/db/versioned_db.h"
#include "qc/store/qc_parms_records.h"

#include <string>

namespace DB {

/// "qc_parms.db" of a project: the QC settings that outlive a run. Open one for a single operation, ask `HasErrors`,
/// work through its tables and let it go. The tables are null while there are errors.
class QCParmsDB : public VersionedDB {
  public:
    explicit QCParmsDB(const std::string &path, OpenMode mode = OpenMode::ReadWrite);

    EntityDao<Domain::QCProcessStatTestSet> *statTestSetDao = nullptr;
    EntityDao<Domain::QCProcessStatTestItem> *statTestItemDao = nullptr;
    EntityDao<Domain::QCProcessStatTest> *statTestDao = nullptr;
    EntityDao<Domain::QCProcessStatTestSeries> *statTestSeriesDao = nullptr;
    EntityDao<Domain::QCProcessTrendConfigSet> *trendConfigSetDao = nullptr;
    EntityDao<Domain::QCProcessTrendConfigItem> *trendConfigItemDao = nullptr;
    EntityDao<Domain::QCParmsCurrentSet> *currentSetDao = nullptr;
    EntityDao<Domain::P1Streamer> *streamerConfigDao = nullptr;
    EntityDao<Domain::ConfigNodeSet> *configNodeSetDao = nullptr;
    EntityDao<Domain::ConfigNode> *configNodeDao = nullptr;
    EntityDao<Domain::ConfigNodeMappingSet> *configNodeMappingSetDao = nullptr;
    EntityDao<Domain::ConfigNodeMapping> *configNodeMappingDao = nullptr;
    EntityDao<Domain::CloudQCConfigVal> *cloudQCConfigValDao = nullptr;
    EntityDao<Domain::CloudQCTypeConfig> *cloudQCTypeConfigDao = nullptr;
    EntityDao<Domain::HalvoDefaultConfigGroup> *defaultConfigGroupDao = nullptr;
    EntityDao<Domain::HalvoDefaultConfig> *defaultConfigDao = nullptr;
    EntityDao<Domain::HalvoDefaultConfigItem> *defaultConfigItemDao = nullptr;
    EntityDao<Domain::HalvoDefaultConfigSeries> *defaultConfigSeriesDao = nullptr;
    EntityDao<Domain::HalvoDefaultConfigMeasurement> *defaultConfigMeasurementDao = nullptr;
};

/// Rows of one QC type.
struct QCTypeFilter : SQLiteDBFilter {
    explicit QCTypeFilter(Domain::QCType qcType);
};

/// The set of that name.
struct ConfigSetFilter : SQLiteDBFilter {
    ConfigSetFilter(Domain::QCType qcType, const std::string &name);
};

/// The members of a set.
struct ConfigSetIdFilter : SQLiteDBFilter {
    explicit ConfigSetIdFilter(int setId);
};

struct QCParmsCurrentSetFilter : SQLiteDBFilter {
    QCParmsCurrentSetFilter(Domain::QCParmsSetMode mode, Domain::QCType qcType);
};

} // namespace DB
