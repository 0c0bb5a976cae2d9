/*
 * Sets up a small QC project in a temporary folder, runs the real checking process on it and reads
 * the outcome back as text that tests can compare. A test adds a line, which also stores its
 * preplot, and calls Run, Complete or RunFiles; these end in one QCMultiFileProcess, whose errors
 * are kept until the next run. The first run picks the nodes and node pairs to check from the
 * first file. The reading methods query the SQLite databases directly instead of going through the
 * code under test, and treat a missing database as one without rows.
 */
#include "tests/qc/run/qc_project.h"

#include "foundation/files/paths.h"
#include "foundation/sqlite/sqlite.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "project/qc_type_table.h"
#include "qc/acceptance/acceptance_test_parms.h"
#include "qc/preplot/qc_preplot_manager.h"
#include "qc/run/qc_multi_file_process.h"
#include "qc/store/qc_results.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/tools/tool_run.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

using namespace Domain;

namespace {

// The table name in front keeps equal rows of different tables apart once all are in one list.
void Append(std::vector<std::string> &all, const std::string &table, const std::vector<std::string> &rows) {
    for (const std::string &row : rows) {
        all.push_back(table + ": " + row);
    }
}

// Carries nothing but the path, which SetFullPathName splits into the file and, for a zip, its
// member.
P1FileDetails Named(const std::string &path) {
    P1FileDetails file;
    file.SetFullPathName(path);
    return file;
}

} // namespace

QCProject::QCProject() {
    parms.readerParms.DatabasesFolder = folder.Path("epsg");
    parms.databaseFolder = folder.Path("database");
    parms.reportFolder = folder.Path("reports");
    parms.outputFolder = folder.Path("output");
    parms.qcParmsDbPath = folder.Path("database/qc_parms.db");
    parms.gridUnits = "metres";
    // In a name such as 1001P001 the first four characters are the line number and the fifth is
    // the type, P, which is mapped to Prime.
    parms.lineNumberParms = {1, 4, false};
    parms.lineTypeParms = {5, 1, false};
    parms.lineTypeMappings.Add("P", "Prime");
    parms.preplotShotDistance = 25;
    parms.integrity.streamers = 2;
    parms.integrity.receiversPerStreamer = 12;
    parms.streamerDepths.nominalDepth = 8;
    // Switches on all checks that have options; a test that wants fewer turns them off afterwards.
    for (const QCTypeInfo &info : QCTypes) {
        if (info.options) {
            *info.options(parms).run = true;
        }
    }
}

std::string QCProject::Write(const std::string &name, const Survey::Line &line) const {
    // The ending of the name decides the format, and anything but p111 is written as P1/90.
    return folder.Write(name, name.ends_with("p111") ? Survey::P111Text(line, {.errorEllipses = true})
                                                     : Survey::P190Text(line));
}

std::string QCProject::AddLine(const Ruler &ruler, const std::string &extension) const {
    // The preplot comes from the same ruler and has the name of the line, so that the two can be
    // matched.
    AddPreplot(ruler.parms.names[0], ruler.Waypoints());
    return Write(ruler.parms.names[0] + "." + extension, ruler.Make());
}

// Needs at least one point, as the first and last are used unasked.
void QCProject::AddPreplot(const std::string &lineName, const std::vector<App::Coord2D> &points) const {
    std::vector<QCPreplotLine> lines(1);
    lines[0].line_name = lineName;
    lines[0].line_number = parms.lineNumberParms.Extract(lineName);
    // With east as the first argument atan2 gives the azimuth clockwise from north, between -180
    // and 180. The next line brings it to 0 to 360: a line heading west gives -90 and becomes 270.
    lines[0].az_deg = std::atan2(points.back().x - points[0].x, points.back().y - points[0].y) * App::RadToDeg;
    lines[0].az_deg += lines[0].az_deg < 0 ? 360 : 0;
    for (const App::Coord2D &point : points) {
        // The size is taken before the point is added, so SPs start at 1000 and rise by one.
        lines[0].points.push_back({.sp = 1000.0 + lines[0].points.size(), .E = point.x, .N = point.y});
    }
    if (QCPreplotManager preplot(parms.databaseFolder); !preplot.SaveLines(lines)) {
        throw std::runtime_error(preplot.LastError());
    }
}

void QCProject::TestLayback(int series, const StatTest &test) {
    QCProcessPlotStatTestSet set(QCType::Offsets);
    set.name = "layback";
    set.AddItem("Layback");
    set.AddTest("Layback", series, {.test = test});
    AcceptanceTestParms sets(parms.qcParmsDbPath, "metres");
    // The set must be saved and also made the current one for Offsets. Storing problems throw,
    // since a test would otherwise run without its limits and might pass for the wrong reason.
    if (!sets.SaveStatTestSet(set) || !sets.SetCurrentSetName(QCType::Offsets, set.name)) {
        throw std::runtime_error("cannot store the acceptance tests");
    }
    parms.offsets.acceptanceTests = true;
}

// What the database holds goes first, because it has the id, the status and any good SPs chosen
// for the file. A file not yet stored is opened for its details, and if that fails the caller gets
// the bare path.
P1FileDetails QCProject::Details(const std::string &path) const {
    P1FileDetails file = Named(path);
    if (QCResults(parms.databaseFolder).ReadP1File(file)) {
        return file;
    }
    const auto opened = OpenP1File(path, true);
    return opened ? opened->GetDetails() : file;
}

// Takes for granted a file with a vessel, an echo sounder, sources 1 and 2, and streamers 1 and 2
// with 12 receivers each. If a node is missing, or the file can't be read and there are no nodes
// at all, find throws, so that a test doesn't go on with fewer checks than it expects.
void QCProject::Configure(const std::string &path) {
    const auto reader = OpenP1Reader(parms.readerParms, path);
    const std::vector<P1Node> nodes = reader ? reader->GetNodes() : std::vector<P1Node>();
    const auto find = [&](NodeType type, int number, int receiver = 0) {
        const auto found = std::ranges::find_if(nodes, [&](const P1Node &node) {
            // Receivers are told apart by streamer and receiver number, other nodes by their id,
            // where 0 accepts the first of the type.
            return node.Is(type) &&
                   (node.IsReceiver() ? node.GetStreamerNumber() == number && node.GetReceiverNumber() == receiver
                                      : number == 0 || node.GetIdNumber() == number);
        });
        return found != nodes.end() ? *found : throw std::runtime_error("the first file lacks a node: " + path);
    };
    const NodeType source = NodeType::FiringSource, receiver = NodeType::Receiver;
    const auto addPair = [this](const P1Node &from, const P1Node &to, const std::string &name) {
        configs.pairs.mappings.emplace_back(ConfigNode(from), ConfigNode(to)).SetGuiName(name);
    };
    addPair(find(NodeType::Vessel, 0), find(source, 1), "Layback");
    addPair(find(source, 1), find(source, 2), "Flip to flop");
    addPair(find(receiver, 1, 1), find(receiver, 2, 1), "");
    addPair(find(receiver, 1, 12), find(receiver, 2, 12), "");
    for (const P1Node &node :
         {find(NodeType::Vessel, 0), find(source, 1), find(NodeType::Echo, 0), find(receiver, 1, 12)}) {
        configs.nodes.nodes.emplace_back(node);
    }
}

std::string QCProject::RunFiles(std::vector<P1FileDetails> files, int steps,
                                const std::function<void(int)> &beforeStep) {
    // Done once for each project, so later runs check the same nodes and can be compared with the
    // first.
    if (configs.pairs.mappings.empty() && configs.nodes.nodes.empty() && !files.empty()) {
        Configure(files[0].GetFullPathName());
    }
    for (P1FileDetails &file : files) {
        const P1FileDetails stored = Details(file.GetFullPathName());
        // Good SPs that differ from the stored ones are the test's own choice and are written
        // before the run. A file without an id has no record to change yet.
        if (stored.id != 0 && (file.firstGoodSP != stored.firstGoodSP || file.lastGoodSP != stored.lastGoodSP) &&
            !QCResults(parms.databaseFolder).SaveChoices(file)) {
            throw std::runtime_error("the good SPs can't be stored");
        }
    }
    QCMultiFileProcess run(parms, configs, std::move(files));
    const std::string log = RunTool(run, steps, beforeStep);
    // Replaces the errors of the run before, so tests see those of the latest run.
    errors = run.GetErrors();
    return log;
}

std::string QCProject::Run(const std::vector<std::string> &paths) {
    std::vector<P1FileDetails> files;
    for (const std::string &path : paths) {
        // Details are read afresh for each run, so it starts from the statuses now in the
        // database.
        files.push_back(Details(path));
    }
    return RunFiles(files);
}

std::string QCProject::Complete(const std::vector<std::string> &paths) {
    // Limits the run to the checks that are still due; a check already stored is not done again.
    // Afterwards the flag is true again, as Run needs it.
    parms.runAllTypes = false;
    const std::string log = Run(paths);
    parms.runAllTypes = true;
    return log;
}

// Gives each row as one text with its columns joined by bars, such as 3|1004|12.5. No file means
// no rows, which lets tests ask for the results of a check that stored none.
std::vector<std::string> QCProject::Rows(const std::string &database, const std::string &sql) const {
    const std::string path = parms.databaseFolder + "/" + database;
    std::vector<std::string> rows;
    if (!Utils::FileExists(path)) {
        return rows;
    }
    // Read only, so that looking at a database can't change what a later comparison finds.
    DB::SQLite connection(path, DB::OpenMode::ReadOnly);
    if (auto row = connection.Query(sql)) {
        // Query already stands on the first row, hence the test at the end of the loop.
        do {
            std::string &text = rows.emplace_back();
            for (int column = 0; column < row->ColumnCount(); ++column) {
                text += (column > 0 ? "|" : "") + row->GetString(column);
            }
        } while (row->Next());
        // Next also returns false on an error; without this call a broken database would look like
        // a short one.
        row->RaiseIfFailed();
    }
    return rows;
}

// Each check of a file has a database of its own, so Offsets results go to a name ending in
// .offsets.db.
std::string QCProject::DatabaseOf(const std::string &path, QCType type) {
    return Named(path).GetFileName() + "." + Utils::LowerCase(ProcessTypeName(type)) + ".db";
}

std::string QCProject::FileId(const std::string &path) const {
    // Two members of one zip share the file path, so the member name is needed to tell them apart.
    const P1FileDetails file = Named(path);
    const auto ids = Rows("qc.db", "select id from p1_file where file_path = '" + file.filePath +
                                       "' and fileinzipfile_name = '" + file.memberName + "'");
    // No record has the id -1, so queries built with it stay valid and find nothing.
    return ids.empty() ? "-1" : ids[0];
}

int QCProject::Status(const std::string &path, QCType type) const {
    // The two depth checks share one column, so both report the same status. A type not listed
    // here throws at the lookup.
    const std::map<QCType, std::string> columns = {{QCType::Integrity, "integrity"},
                                                   {QCType::Offsets, "offsets"},
                                                   {QCType::Nodes, "nodes"},
                                                   {QCType::StreamerDepth, "streamer_depth"},
                                                   {QCType::ReceiverDepth, "streamer_depth"},
                                                   {QCType::ReceiverInterval, "rx_interval"},
                                                   {QCType::Feather, "feather"}};
    const auto rows = Rows("qc.db", "select status_" + columns.at(type) + " from p1_file where id = " + FileId(path));
    // -1 means that the file has no record at all, unlike 0 for a check that is due.
    return rows.empty() ? -1 : std::stoi(rows[0]);
}

std::map<int, double> QCProject::Series(const std::string &path, QCType type, int plot, const std::string &name) const {
    std::map<int, double> values;
    // The key of a series is 100 times the plot number plus the index of the series: plot 2 and
    // series 3 give 203. Where an SP occurs twice, the value read last stays.
    for (const std::string &row :
         Rows(DatabaseOf(path, type),
              "select cast(sp as integer), val from series_data join shot on shot.idx = point_idx "
              "where plot_series_hash = 100 * " +
                  std::to_string(plot) + " + (select idx from series where name = '" + name + "')")) {
        const std::vector<double> numbers = Utils::SplitToDoubles(row, '|');
        values[static_cast<int>(numbers.at(0))] = numbers.at(1);
    }
    return values;
}

// Gathers everything stored for one check from two places: its own database and the summaries in
// qc.db. An empty list therefore means that neither holds anything.
std::vector<std::string> QCProject::Results(const std::string &path, QCType type) const {
    std::vector<std::string> all;
    for (const std::string table : {"shot", "plot", "series", "plot_shot", "series_data", "plot_result"}) {
        // The fixed order makes two readings comparable, as SQLite promises none by itself.
        Append(all, table, Rows(DatabaseOf(path, type), "select * from " + table + " order by 1, 2"));
    }
    Append(all, "summary",
           Rows("qc.db", "select idx, name, series, mean, min, max, sd from plot left join series_summary on plot_id = "
                         "plot.id where line_id = " +
                             FileId(path) + " and qc_type = " + std::to_string(static_cast<int>(type)) +
                             " order by 1, 3"));
    return all;
}

std::vector<std::string> QCProject::LineData(const std::string &path) const {
    const std::string database = Named(path).GetFileName() + ".line.db";
    std::vector<std::string> all;
    // Names its columns and leaves out the id and the statuses, which may differ between runs
    // without the line having changed.
    Append(all, "file",
           Rows("qc.db", "select num_shots, line_length, azimuth, preplot_azimuth, line_number, "
                         "line_type_name from p1_file where id = " +
                             FileId(path)));
    Append(all, "shot", Rows(database, "select idx, sp, timestamp from shot order by 1"));
    Append(all, "position",
           Rows(database, "select name, sp, E, N from node_pos join node on node.id = node_id order by 1, 2"));
    return all;
}

std::vector<std::string> QCProject::Attributes(const std::string &path) const {
    // All lines share this database, hence the filter by file id. Values are rounded to one
    // decimal.
    return Rows("qc_line_attributes.db",
                "select attribute.idx, attribute.name, cast(sp as integer), round(val, 1) from attribute_val "
                "join attribute on attribute.id = attr_id join node_pos on node_pos.id = node_pos_id "
                "join shot on shot.id = shot_id where shot.p1_file_id = " +
                    FileId(path) + " order by 1, shot.idx");
}

std::vector<std::string> QCProject::DatabaseFiles() const {
    std::vector<std::string> names;
    // Lists whatever lies in the folder, not just databases, so that leftovers of a broken run are
    // seen as well. The iterator has no fixed order, which is why the names are sorted.
    for (const auto &entry : std::filesystem::directory_iterator(parms.databaseFolder)) {
        names.push_back(entry.path().filename());
    }
    std::ranges::sort(names);
    return names;
}
