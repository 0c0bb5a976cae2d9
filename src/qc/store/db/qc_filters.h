#pragma once

#include "foundation/sqlite/sqlite_dao.h"
#include "p1/files/p1_file_details.h"

#include <string>
#include <vector>

/// The clauses by which the QC results are found.
namespace DB {

struct OrderFilter : SQLiteDBFilter {
    explicit OrderFilter(const std::string &column) : SQLiteDBFilter("order by " + column) {}
};

struct ValFilter : SQLiteDBFilter {
    ValFilter(const std::string &column, Value value)
        : SQLiteDBFilter("where " + column + " = ?", {std::move(value)}) {}
};

/// The member's name counts even when it is empty: an archive may have a row of its own beside those of its members.
struct P1FilePathFilter : SQLiteDBFilter {
    explicit P1FilePathFilter(const Domain::P1FileDetails &file)
        : SQLiteDBFilter("where file_path = ? and fileinzipfile_name = ?", {file.filePath, file.memberName}) {}
};

/// The plots of one line and QC type in "qc.db".
struct LineProcessFilter : SQLiteDBFilter {
    LineProcessFilter(int lineId, Domain::QCType type)
        : SQLiteDBFilter("where line_id = ? and qc_type = ?", {lineId, static_cast<int>(type)}) {}
};

/// The summaries of those plots, by plot and series.
struct SeriesSummaryFilter : LineProcessFilter {
    SeriesSummaryFilter(int lineId, Domain::QCType type) : LineProcessFilter(lineId, type) {
        clause_ = "where plot_id in (select id from plot " + clause_ + ") order by plot_id, series";
    }
};

/// The results or summaries of these acceptance tests, or of all others.
struct StatTestIdsFilter : SQLiteDBFilter {
    enum Which { These, Others };

    StatTestIdsFilter(Which which, const std::vector<int> &testIds)
        : SQLiteDBFilter(which == These ? "where test_id in (" : "where test_id not in (") {
        for (const int id : testIds) {
            clause_ += values_.empty() ? "?" : ",?";
            values_.emplace_back(id);
        }
        clause_ += ')';
    }
};

/// The files that have summaries of these tests.
struct TestedFilesFilter : SQLiteDBFilter {
    explicit TestedFilesFilter(const SQLiteDBFilter &tests) : SQLiteDBFilter(tests) {
        clause_ = "where id in (select p1_file_id from stat_test_summary " + clause_ + ")";
    }
};

/// One line's summaries of these tests.
struct StatTestSummaryFilter : StatTestIdsFilter {
    StatTestSummaryFilter(const std::vector<int> &testIds, int lineId) : StatTestIdsFilter(These, testIds) {
        clause_ += " and p1_file_id = ?";
        values_.emplace_back(lineId);
    }
};

/// The values of one attribute on one line.
struct LineAttributeFilter : SQLiteDBFilter {
    LineAttributeFilter(int lineId, int attributeId)
        : SQLiteDBFilter("where attr_id = ? and node_pos_id in (select node_pos.id from node join node_pos "
                         "on node_pos.node_id = node.id where node.p1_file_id = ?)",
                         {attributeId, lineId}) {}
};

/// The shots of a line's track at which no attribute has a value.
struct ShotsWithoutValuesFilter : SQLiteDBFilter {
    explicit ShotsWithoutValuesFilter(int lineId)
        : SQLiteDBFilter("where p1_file_id = ? and not exists (select 1 from node_pos cross join attribute_val "
                         "on attribute_val.node_pos_id = node_pos.id where node_pos.shot_id = shot.id)",
                         {lineId}) {}
};

/// By time, and by SP where the file has no times: runs from different first good SPs have each counted the shots from
/// 0.
inline std::string InOrderOfShots(const Domain::P1FileDetails &file) {
    return file.lastSP < file.firstSP ? "order by shot.time, shot.sp desc, shot.idx"
                                      : "order by shot.time, shot.sp, shot.idx";
}

struct LineAttributeNodePosReadFilter : SQLiteDBFilter {
    LineAttributeNodePosReadFilter(int lineId, const Domain::P1FileDetails &file, Domain::NodeType type)
        : SQLiteDBFilter("where node.p1_file_id = ?1 and shot.p1_file_id = ?1 and node.node_type = ?2 " +
                             InOrderOfShots(file),
                         {lineId, static_cast<int>(type)}) {}
};

struct LineAttributeValueReadFilter : SQLiteDBFilter {
    LineAttributeValueReadFilter(int lineId, const Domain::P1FileDetails &file, int attributeId)
        : SQLiteDBFilter("where node.p1_file_id = ?1 and shot.p1_file_id = ?1 and node.node_type = ?2 "
                         "and attribute_val.attr_id = ?3 " +
                             InOrderOfShots(file),
                         {lineId, static_cast<int>(Domain::NodeType::Vessel), attributeId}) {}
};

} // namespace DB
