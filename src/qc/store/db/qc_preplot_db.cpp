/*
 * Stores the planned lines in one table and their points in another, with each point tied to its
 * line by line_id.
 */
#include "qc/store/db/qc_preplot_db.h"

namespace DB {

namespace {

using namespace Domain;

// The SP range, number of shots, azimuth and length are stored values, not worked out from the
// points, so whoever changes the points must update them too.
constexpr Column<QCPreplotLine> LineColumns[] = {
    Col<&QCPreplotLine::id>("id").RowId(),
    Col<&QCPreplotLine::line_name>("line_name"),
    Col<&QCPreplotLine::line_number>("line_number"),
    Col<&QCPreplotLine::fsp>("fsp"),
    Col<&QCPreplotLine::lsp>("lsp"),
    Col<&QCPreplotLine::num_shots>("num_shots"),
    Col<&QCPreplotLine::az_deg>("az_deg"),
    Col<&QCPreplotLine::length>("length"),
};

constexpr Column<QCPreplotPoint> PointColumns[] = {
    Col<&QCPreplotPoint::id>("id").RowId(), Col<&QCPreplotPoint::line_id>("line_id").References("preplot_line(id)"),
    Col<&QCPreplotPoint::sp>("sp"),         Col<&QCPreplotPoint::E>("E"),
    Col<&QCPreplotPoint::N>("N"),
};

} // namespace

QCPreplotDB::QCPreplotDB(const std::string &path, OpenMode mode) : VersionedDB(path, mode) {
    SetUp({.version = 1}, [this](auto take) {
        // Lines come before points, whose line_id refers to them.
        take(Table<QCPreplotLine>{"preplot_line", LineColumns}, lineDao);
        take(Table<QCPreplotPoint>{"preplot_point", PointColumns}, pointDao);
    });
}

} // namespace DB
