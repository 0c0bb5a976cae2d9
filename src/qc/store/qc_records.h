#pragma once

#include "foundation/text/date_time.h"
#include "project/qc_type.h"
#include "qc/store/stat_test.h"

#include <string>
#include <vector>

/// Rows of the summary database "qc.db", and of the process databases, of which a line has one for each QC type.
/// Members are named like their columns. The rows of the files themselves are `P1FileDetails`.
namespace Domain {

struct QCPlot {
    int id = 0;
    int line_id = 0; ///< `P1FileDetails::id`
    QCType qc_type = QCType::None;
    int idx = 0;
    std::string name;
};

struct QCSeries {
    QCType qc_type = QCType::None;
    int idx = 0;
    std::string name;
    std::string uom;
    bool operator==(const QCSeries &) const = default;
};

/// All 0 for a series without values.
struct QCSeriesSummary {
    int plot_id = 0;
    int series = 0;
    double mean = 0;
    double min = 0;
    double max = 0;
    double sd = 0;
};

struct QCProcessStatTestSummary {
    int test_id = 0;
    int p1_file_id = 0;
    StatTestState result_type = StatTestState::NotDone;
    double num_failures = 0;
};

struct QCShotCountByDay {
    int id = 0;
    App::DateTime dt;
    int num_shots = 0;
};

struct QCShotCountCumulative {
    int id = 0;
    App::DateTime dt;
    int num_shots_cumulative = 0;
};

/// The one row that tells whose results a process database holds: files of one name share its name.
struct QCProcessP1File {
    int id = 0;
    QCType qc_type = QCType::None;
    int seq = 0;
    std::string line_name;
    std::string extended_file_path;   ///< `P1FileDetails::GetFullPathName`
    std::string extended_file_path_2; ///< of the second file in a comparison

    bool operator<(const QCProcessP1File &other) const { return extended_file_path < other.extended_file_path; }
};

struct QCProcessShot {
    int idx = 0;
    double sp = 0;
    int day = 0;
    double time = 0; ///< as `ShotTime::seconds`
};

struct QCProcessPlot {
    int idx = 0;
    std::string name;
};

struct QCProcessSeries {
    int idx = 0;
    std::string name;
    std::string uom;
};

/// A point of a plot in older files, which don't tell its shot.
struct QCProcessPlotData {
    int plot_idx = 0;
    double x_val = 0;
    int status = 0;
};

struct QCProcessPlotShot {
    int plot_idx = 0;
    int shot_idx = 0;
};

struct QCProcessSeriesData {
    int plot_idx = 0;
    int series_idx = 0;
    int point_idx = 0; ///< the shot index
    double val = 0;
};

struct QCProcessStatTestResult {
    int id = 0;
    int plot_idx = 0;
    int series_idx = 0;
    StatTest test;
    StatTestResult result;
    std::string description;
    int sort_order = 0;
    int test_id = 0; ///< `QCProcessStatTest::id`
};

/// The verdict of a check itself on one item.
struct QCProcessPlotResult {
    int id = 0;
    int plot_idx = 0;
    StatTestState result_type = StatTestState::NotDone; ///< `Pass` or `Fail`
    int num_failures = 0;
};

struct QCProcessPlotResultDetails {
    int plot_idx = 0;
    std::string name;
    StatTestState result_type = StatTestState::NotDone;
    int num_failures = 0;
};

} // namespace Domain
