#include "qc/store/db/db_access.h"
#include "qc/store/db/qc_db.h"
#include "qc/store/db/qc_filters.h"
#include "qc/store/db/qc_process_db.h"
#include "qc/store/qc_results.h"
#include "qc/store/qc_series.h"

#include <algorithm>

namespace Domain {

bool QCResults::SaveStatTestResults(const P1FileDetails &file, QCType type,
                                    const std::vector<QCProcessStatTestResult> &results,
                                    const std::vector<QCProcessStatTestSummary> &summaries) {
    const auto replaceResults = [&](DB::QCProcessDB &database) { DB::ReplaceAll(database.statTestResultDao, results); };
    return ChangeResults(file, type, replaceResults) && WriteQCDB([&summaries](DB::QCDB &database) {
               for (const QCProcessStatTestSummary &summary : summaries) {
                   DB::Update(database.statTestSummaryDao, summary);
                   if (database.Connection()->ChangedRows() == 0) {
                       DB::Insert(database.statTestSummaryDao, summary);
                   }
               }
           });
}

bool QCResults::SavePlotResults(const P1FileDetails &file, QCType type,
                                const std::vector<QCProcessPlotResult> &results) {
    return ChangeResults(file, type,
                         [&](DB::QCProcessDB &database) { DB::ReplaceAll(database.plotResultDao, results); });
}

bool QCResults::ReadPlotResultDetails(const P1FileDetails &file, QCType type,
                                      std::vector<QCProcessPlotResultDetails> &details) {
    const std::string path = ProcessDBPath(file, type);
    details.clear();
    Try("read", path, [&] {
        if (const auto database = OpenResults(file, type)) {
            details = DB::ReadAll(database->plotResultDetailsDao);
            // They nearly always come in order; SQLite would sort them all the same.
            if (!std::ranges::is_sorted(details, {}, &QCProcessPlotResultDetails::plot_idx)) {
                std::ranges::stable_sort(details, {}, &QCProcessPlotResultDetails::plot_idx);
            }
        }
    });
    return !details.empty();
}

/// Opens the databases of those lines alone that have summaries of the tests: these go last.
bool QCResults::DeleteStatTests(const std::vector<QCType> &types, const DB::SQLiteDBFilter &tests) {
    return Together([&] {
        std::vector<P1FileDetails> files;
        bool isDone = ReadQCDB(
            [&](DB::QCDB &database) { files = DB::ReadAll(database.p1FileDao, DB::TestedFilesFilter(tests)); });
        for (const P1FileDetails &file : files) {
            for (const QCType type : types) {
                const std::string path = ProcessDBPath(file, type);
                isDone &= Try("write", path, [&] {
                    // A run may have deleted it meanwhile, and it must not come back empty.
                    const auto database = DB::OpenToRead<DB::QCProcessDB>(path);
                    if (database && DB::ReadFirst(database->statTestResultDao, tests)) {
                        DB::Delete(DB::Open<DB::QCProcessDB>(path)->statTestResultDao, tests);
                    }
                });
            }
        }
        if (isDone) {
            WriteQCDB([&tests](DB::QCDB &database) { DB::Delete(database.statTestSummaryDao, tests); });
        }
    });
}

bool QCResults::DeleteStatTestSummaries(QCType type, const std::vector<int> &testIds) {
    return DeleteStatTests({type}, DB::StatTestIdsFilter(DB::StatTestIdsFilter::These, testIds));
}

bool QCResults::PurgeStatTestResults(const std::vector<int> &testIdsToKeep) {
    std::vector<QCType> types;
    for (const QCTypeInfo &info : QCTypes) {
        if (!info.series.empty()) {
            types.push_back(info.type);
        }
    }
    return DeleteStatTests(types, DB::StatTestIdsFilter(DB::StatTestIdsFilter::Others, testIdsToKeep));
}

bool QCResults::DeleteLineStatTestSummaries(const P1FileDetails &file, const std::vector<int> &testIds) {
    return Together([&] {
        const DB::StatTestSummaryFilter ofLine(testIds, StoredId(file));
        WriteQCDB([&ofLine](DB::QCDB &database) { DB::Delete(database.statTestSummaryDao, ofLine); });
    });
}

} // namespace Domain
