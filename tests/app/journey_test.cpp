#include "foundation/app_constants.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "gui/log/log_edit.h"
#include "gui/log/log_view_frame.h"
#include "gui/multiplot/multiplot.h"
#include "qc/run/qc_processor.h"
#include "qc_gui/compare/qc_compare_form.h"
#include "qc_gui/map/map_form.h"
#include "qc_gui/replay/replay_form.h"
#include "qc_gui/replay/replay_image_form.h"
#include "qc_gui/replay/streamer_shape_form.h"
#include "qc_gui/replay/streamer_shape_image_form.h"
#include "qc_gui/taste/taste_form.h"
#include "qc_gui/window/qc_form.h"
#include "tests/app/journey_survey.h"
#include "tests/app/surveyor.h"
#include "tests/support/temp_home.h"
#include "tests/survey/line_faults.h"
#include "tests/survey/ruler_line.h"
#include "tests/tools/postplot/gis_features.h"
#include "tools/concat/concat_form.h"
#include "tools/convert/convert_coords_form.h"
#include "tools/extract/extract_form.h"
#include "tools/header_update/update_header_form.h"
#include "tools/intersect/intersect_form.h"
#include "tools/merge/merge_form.h"
#include "tools/postplot/postplot_form.h"
#include "tools/split/split_files_form.h"
#include "tools/tide/tide_form.h"

#include <algorithm>
#include <filesystem>
#include <sstream>

#include <QTableView>

using namespace Journey;
using Domain::QCType;
using Texts = std::vector<std::string>;
using Utils::StrFormat;

namespace {

constexpr double Rounding = 0.055; // metres: of a file's one decimal, and a little for the conversion

// Which leaves one for each planned line.
template <class Item> std::vector<Item> WithoutReshoot(std::vector<Item> ofLines) {
    ofLines.erase(ofLines.begin() + Reshoot);
    return ofLines;
}

bool HasColourNear(const QImage &image, QPoint place, QColor colour) {
    place *= image.devicePixelRatio();
    for (int y = -2; y <= 2; ++y) {
        for (int x = -2; x <= 2; ++x) {
            if (image.pixelColor(place + QPoint(x, y)).hue() == colour.hue()) {
                return true;
            }
        }
    }
    return false;
}

// The figures of a summary, without the three rows that sum it up.
struct Summary {
    explicit Summary(const QTableView &grid) : model(*grid.model()) {}

    // A streamer of P1/11 is a node too, but has no positions of its own.
    std::vector<int> Rows() const {
        std::vector<int> rows;
        for (int row = 0; row < model.rowCount() - 3; ++row) {
            if (Name(row) != "S01 - S01" && Name(row) != "S02 - S02") {
                rows.push_back(row);
            }
        }
        return rows;
    }
    std::string Name(int row) const { return s(model.headerData(row, Qt::Vertical).toString()); }
    double Value(int row, const QString &column) const {
        QStringList columns;
        for (int index = 0; index < model.columnCount(); ++index) {
            columns << model.headerData(index, Qt::Horizontal).toString().simplified();
        }
        EXPECT_TRUE(columns.contains(column)) << s(column) << " is not among " << s(columns.join(", "));
        return model.index(row, static_cast<int>(columns.indexOf(column))).data().toDouble();
    }

    const QAbstractItemModel &model;
};

// One survey from the vessel's files to the client's, in the format that the parameter names. Each step takes the files
// that the step before wrote, and does to the truth what the tool should do to them.
class OneSurvey : public testing::TestWithParam<std::string> {
  protected:
    OneSurvey() {
        for (const Survey::Line &line : truth) {
            files.push_back(Write(line.parms.names[0], line));
        }
    }

    void CheckTheLines();
    void FollowTheFeather();
    void CompareWithAReprocessing();
    void SubtractTheTide();
    void ConvertToED50();
    void RenameTheClient();
    void SplitAndMergeALine();
    void JoinAndPartTwoLines();
    void CheckTheResult();
    void CompareWithTheInput();
    void ExtractTheVessel();
    void CrossTheTieLine();
    void MapTheVessel();
    void ReplayALine();
    void PlotTheStreamers();

    bool IsP190() const { return GetParam() == "p190"; }
    std::string Write(const std::string &stem, const Survey::Line &line) const {
        return folder.Write(stem + "." + GetParam(), LineText(line, GetParam()));
    }
    std::string Read(const std::string &path) const { return folder.Read(path); }
    // Where a tool that puts a word before the extension writes.
    Texts Modified(const std::string &word) const {
        Texts outputs;
        for (std::filesystem::path path : files) {
            outputs.push_back(path.replace_extension(word + "." + GetParam()));
        }
        return outputs;
    }
    void ExpectTheTruth() const {
        for (std::size_t index = 0; index < files.size(); ++index) {
            ExpectShots(files[index], truth[index].shots, Rounding);
        }
    }
    static void ExpectNoComplaints(const Gui::ToolFrame &tool) {
        const QString log = tool.LogFrame->Log->toPlainText();
        EXPECT_FALSE(log.contains(QRegularExpression("warn|error|fail", QRegularExpression::CaseInsensitiveOption)))
            << s(log);
    }
    void Finish(Gui::ToolFrame &tool) {
        ExpectNoComplaints(tool);
        surveyor.Exit(tool);
    }
    // The names of the lines that have not passed.
    static Texts Failures(const Gui::TQCForm &qc, QCType type) {
        Texts names;
        for (const Domain::P1FileDetails &file : qc.P1ListFrame->GetFiles()) {
            if (file.GetQCStatus(type) != static_cast<int>(Domain::QCStatus::Passed)) {
                names.push_back(file.lineName);
            }
        }
        return names;
    }
    Summary SummaryOf(Gui::TQCForm &qc, int line, const char *grid) {
        surveyor.ShowResults(qc, line, grid);
        return Summary(Surveyor::Find<QTableView>(qc, grid));
    }
    void ImportPreplot(Gui::TQCForm &qc);
    void ExpectTheGeometry(Gui::TQCForm &qc);
    std::vector<Texts> IntegrityFindings(Gui::TQCForm &qc);

    const TempHome home;
    const TempFolder folder;
    Surveyor surveyor{"North Sea"};
    std::vector<Survey::Line> truth = Lines();
    Texts files; // the latest of each line
    std::string preplot = folder.Write("preplot.p190", PreplotText(WithoutReshoot(truth)));
    Texts inputs;
    std::vector<Texts> findingsOfInputs;
};

void OneSurvey::ImportPreplot(Gui::TQCForm &qc) {
    EXPECT_EQ(surveyor.ImportPreplot(qc, IsP190() ? Texts{preplot} : WithoutReshoot(files)),
              (Texts{"1001 997 1044 48 0.0 1175.0", "1002 1044 997 48 180.0 1175.0", "1003 997 1044 48 0.0 1175.0",
                     "1004 997 1044 48 180.0 1175.0", "2001 1997 2016 20 90.0 475.0"}));
}

// What no step may change: the shape of the spread.
void OneSurvey::ExpectTheGeometry(Gui::TQCForm &qc) {
    for (const QCType type : {QCType::Offsets, QCType::Nodes, QCType::ReceiverInterval, QCType::Feather}) {
        EXPECT_EQ(Failures(qc, type), Texts()) << static_cast<int>(type);
    }
    for (int line = 0; line < std::ssize(truth); ++line) {
        SCOPED_TRACE(files[line]);
        const Summary feather = SummaryOf(qc, line, "FeatherResults");
        EXPECT_EQ(feather.Rows().size(), 2U);
        EXPECT_NEAR(feather.Value(0, "Mean Feather Angle"), truth[line].shots[0].feather, 0.05);
        const Summary nodes = SummaryOf(qc, line, "NodesResults");
        EXPECT_NEAR(nodes.Value(0, "Mean Xline"), Survey::Ruler::Offline, 0.1) << nodes.Name(0);
    }
}

// Each line's report behind its summary, without the lines that name a file or the time.
std::vector<Texts> OneSurvey::IntegrityFindings(Gui::TQCForm &qc) {
    std::vector<Texts> findings;
    for (int line = 0; line < std::ssize(truth); ++line) {
        surveyor.ShowResults(qc, line, "IntegrityReport");
        const QString report = Surveyor::Find<TLogViewFrame>(qc, "IntegrityReport").Log->toPlainText();
        Texts lines = Utils::SplitString(s(report.mid(report.lastIndexOf("Format and Integrity Exceptions"))), '\n');
        std::erase_if(lines, [](const std::string &text) {
            return text.starts_with("Compared against") || text.starts_with(App::MakerFullName);
        });
        findings.push_back(lines);
    }
    return findings;
}

void OneSurvey::CheckTheLines() {
    inputs = files;
    Gui::TQCForm &qc = surveyor.OpenQC(files);
    ImportPreplot(qc);
    surveyor.RunQC(qc);
    EXPECT_EQ(Failures(qc, QCType::Integrity), Texts{"1003P003"});
    EXPECT_EQ(Failures(qc, QCType::StreamerDepth), Texts{"1002P002"});
    ExpectTheGeometry(qc);
    findingsOfInputs = IntegrityFindings(qc);
    EXPECT_EQ(std::ranges::count(findingsOfInputs[MissedShot], "Missing between shots 1014 and 1016"), 1);

    const Gui::QCMapContent &map = surveyor.ShowMap(qc, "Feather").Data().Content();
    EXPECT_EQ(map.preplotLines.size(), truth.size() - 1);
    ASSERT_EQ(map.nodePositions.size(), truth.size());
    surveyor.Exit(qc);
}

void OneSurvey::FollowTheFeather() {
    Gui::TTasteForm &trends = surveyor.PlotFeatherTrend();
    const auto &streamers = Surveyor::Find<TMultiplot>(trends).Data().parms.y_values;
    ASSERT_EQ(streamers.size(), 2U);
    for (const auto &series : streamers) {
        ASSERT_EQ(series[0].size(), truth.size());
        for (std::size_t line = 0; line < truth.size(); ++line) {
            EXPECT_NEAR(series[0][line], truth[line].shots[0].feather, 0.05);
        }
    }
    surveyor.Exit(trends);
}

void OneSurvey::CompareWithAReprocessing() {
    Survey::Line moved = truth[Plain];
    Survey::MoveLine(moved, 2, 3, 0.5);
    Gui::TQCCompareForm &compare = surveyor.Compare({files[Plain]}, {Write("reprocessed/1001P001_v2", moved)});
    const Summary pairs(Surveyor::Find<QTableView>(compare, "Results"));
    int receivers = 0;
    for (const int row : pairs.Rows()) {
        SCOPED_TRACE(pairs.Name(row));
        EXPECT_EQ(pairs.Value(row, "Mean Radial"), 3.61);
        EXPECT_EQ(pairs.Value(row, "Mean Xline"), -3);
        EXPECT_EQ(pairs.Value(row, "Mean Inline"), -2);
        receivers += pairs.Value(row, "Mean Depth") == -0.5;
    }
    EXPECT_EQ(receivers, 24);
    EXPECT_GE(std::ssize(pairs.Rows()), receivers + 6);
    surveyor.Exit(compare);
}

void OneSurvey::SubtractTheTide() {
    Finish(surveyor.SubtractTide(files, {folder.Write("tide.txt", TideTable()), TidePicture}));
    files = Modified("reduced");
    std::ranges::for_each(truth, SubtractTide);
    ExpectTheTruth();
}

void OneSurvey::ConvertToED50() {
    Finish(surveyor.Convert(files, ED50, ED50ToWGS84));
    files = Modified("convert_ED50 _ UTM zone 31N");
    std::ranges::for_each(truth, MoveToED50);
    ExpectTheTruth();
    if (IsP190()) {
        Finish(surveyor.Convert({preplot}, ED50, ED50ToWGS84));
        preplot = folder.Path("preplot.convert_ED50 _ UTM zone 31N.p190");
    }
}

// As the manual has it: in a copy of one of the files. A P1/90 header holds its line's waypoints, so there each line
// needs its own.
void OneSurvey::RenameTheClient() {
    const std::string client = IsP190() ? "EXAMPLE OIL" : "Example Oil";
    const auto update = [&](const Texts &lines) {
        std::string header = Read(lines.front());
        header.replace(header.find(client), client.size(), "Another Oil");
        Finish(surveyor.UpdateHeaders(lines, folder.Write("header.txt", header)));
    };
    if (IsP190()) {
        std::ranges::for_each(files, [&](const std::string &file) { update({file}); });
    } else {
        update(files);
    }
    files = Modified("updated");
    ExpectTheTruth();
}

// Two polygons give two parts that share ten shots.
void OneSurvey::SplitAndMergeALine() {
    const std::vector<Survey::Shot> &shots = truth[MissedShot].shots;
    const auto split = [&](int firstOutside, const std::string &side) {
        const auto border = std::ranges::find(shots, firstOutside, &Survey::Shot::sp);
        const double north = border->Vessel().northing - 10;
        const std::string polygon = folder.Write(
            "polygon.txt", StrFormat("504000 6706000\n506000 6706000\n506000 %.0f\n504000 %.0f\n", north, north));
        Gui::TSplitFilesForm &tool = surveyor.Split({files[MissedShot]}, {polygon, "xxxxxx yyyyyyy"});
        ExpectNoComplaints(tool);
        surveyor.ExitWithoutSaving(tool);

        const std::string stem = std::filesystem::path(files[MissedShot]).stem();
        const std::string inside = folder.Path("IN/" + stem + ".Inside." + GetParam());
        const std::string outside = folder.Path("EX/" + stem + ".Outside." + GetParam());
        ExpectShots(inside, {shots.begin(), border}, Rounding);
        ExpectShots(outside, {border, shots.end()}, Rounding);
        const std::string kept = folder.Path(side + "." + GetParam());
        std::filesystem::rename(side == "south" ? inside : outside, kept);
        std::filesystem::remove(side == "south" ? outside : inside); // or the next one would ask about it
        return kept;
    };
    const Texts parts = {split(1028, "south"), split(1018, "north")};

    std::filesystem::create_directory(folder.Path("merged"));
    surveyor.Exit(surveyor.Merge(parts, folder.Path("merged")));
    files[MissedShot] = folder.Path("merged/1003P003_merged.00." + GetParam());
    ExpectShots(files[MissedShot], shots, Rounding);
}

// A line and its reshoot have the same preplot, so their P1/11 headers agree.
void OneSurvey::JoinAndPartTwoLines() {
    const std::string joined = folder.Path("day." + GetParam());
    Finish(surveyor.Concatenate({files[MissedShot], files[Reshoot]}, joined));
    std::vector<Survey::Shot> both = truth[MissedShot].shots;
    both.insert(both.end(), truth[Reshoot].shots.begin(), truth[Reshoot].shots.end());
    ExpectShots(joined, both, Rounding);

    EXPECT_EQ(surveyor.SplitByLineName(joined), "1 file processed, 2 files output.\n\n Open output folder?");
    for (const LineIndex line : {MissedShot, Reshoot}) {
        files[line] = folder.Path("day_lines/" + truth[line].parms.names[0] + ".0." + GetParam());
    }
    ExpectTheTruth();
}

void OneSurvey::CheckTheResult() {
    for (const std::string &file : files) {
        EXPECT_NE(Read(file).find("Another Oil"), std::string::npos) << file;
    }
    Gui::TQCForm &qc = surveyor.OpenQC(files);
    ImportPreplot(qc);
    surveyor.RunQC(qc);
    EXPECT_EQ(Failures(qc, QCType::Integrity), Texts{"1003P003"});
    ExpectTheGeometry(qc);
    EXPECT_EQ(IntegrityFindings(qc), findingsOfInputs);
    surveyor.Exit(qc);
}

void OneSurvey::CompareWithTheInput() {
    Gui::TConvertCoordsForm &convert = surveyor.Convert(files, WGS84, ED50ToWGS84);
    if (!IsP190()) { // whose header gives every shift seven parameters and no name, of which Convert warns
        ExpectNoComplaints(convert);
    }
    surveyor.Exit(convert);
    Gui::TQCCompareForm &compare = surveyor.Compare(inputs, Modified("convert_WGS 84 _ UTM zone 31N"));
    for (std::size_t line = 0; line < truth.size(); ++line) {
        surveyor.ShowResults(compare, inputs[line]);
        const Summary pairs(Surveyor::Find<QTableView>(compare, "Results"));
        EXPECT_GE(pairs.Rows().size(), 24U + 6);
        for (const int row : pairs.Rows()) {
            SCOPED_TRACE(files[line] + " " + pairs.Name(row));
            EXPECT_LE(pairs.Value(row, "Max Radial"), 0.15);
            // Each source fires at every second shot.
            EXPECT_NEAR(pairs.Value(row, "Min Depth"), TideAt(truth[line].shots.front()), 0.09);
            EXPECT_NEAR(pairs.Value(row, "Max Depth"), TideAt(truth[line].shots.back()), 0.09);
        }
    }
    surveyor.Exit(compare);
}

void OneSurvey::ExtractTheVessel() {
    Finish(surveyor.Extract(files));
    for (std::size_t line = 0; line < files.size(); ++line) {
        std::istringstream table(Read(files[line] + "_extracted"));
        for (const Survey::Shot &shot : truth[line].shots) {
            SCOPED_TRACE(files[line] + " " + std::to_string(shot.sp));
            const Survey::Position &vessel = shot.Vessel();
            for (const double expected : {1.0 * shot.sp, vessel.easting, vessel.northing, vessel.depth}) {
                double value = 0;
                (table >> value).ignore();
                ASSERT_NEAR(value, expected, Rounding);
            }
        }
        EXPECT_TRUE((table >> std::ws).eof());
    }
}

void OneSurvey::CrossTheTieLine() {
    if (!IsP190()) {
        return; // Intersect takes P1/90 and SPS
    }
    Gui::TIntersect &tool = surveyor.Intersect({files[Plain], files[Tie]});
    const std::string report = s(tool.ReportFrame->Log->toPlainText());
    std::istringstream crossing(report.substr(report.find('\n')));
    std::string first, second;
    double firstSP = 0, secondSP = 0, easting = 0, northing = 0;
    crossing >> first >> firstSP >> second >> secondSP >> easting >> northing;
    EXPECT_EQ(first + " " + second, "1001P001 2001P006") << report;
    // Both vessels passed the same place at a shot.
    EXPECT_NEAR(firstSP, 1021, 0.01);
    EXPECT_NEAR(secondSP, 2006, 0.01);
    EXPECT_NEAR(easting, truth[Tie].shots[5].Vessel().easting, 2 * Rounding);
    EXPECT_NEAR(northing, truth[Tie].shots[5].Vessel().northing, 2 * Rounding);
    EXPECT_TRUE((crossing >> std::ws).eof()) << report;
    Finish(tool);
}

void OneSurvey::MapTheVessel() {
    Finish(surveyor.Postplot(files, folder.Path("maps"), "north"));
    // GDAL takes the points back to where they were shot, by the CRS that the shapefile names.
    const std::string root = folder.Path("maps/north_ED50 _ UTM zone 31N");
    const std::string shotAt = folder.Path("wgs84.shp");
    OutputOf(StrFormat("ogr2ogr -t_srs EPSG:%d '%s' '%s_V1_P.shp'", WGS84, shotAt.c_str(), root.c_str()));
    const Features points = FeaturesOf(shotAt);
    std::size_t shots = 0;
    for (const Survey::Line &line : Lines()) {
        for (const Survey::Shot &shot : line.shots) {
            const auto isTheVessel = [&vessel = shot.Vessel()](const Feature &point) {
                const std::vector<double> &place = point.vertices.at(0);
                return std::hypot(place[0] - vessel.easting, place[1] - vessel.northing) < 2 * Rounding;
            };
            ASSERT_TRUE(std::ranges::any_of(points, isTheVessel)) << shot.lineName << " " << shot.sp;
            ++shots;
        }
    }
    EXPECT_EQ(points.size(), shots);
    EXPECT_TRUE(std::filesystem::exists(root + ".dxf"));

    const Survey::Position start = Lines()[Tie].shots.front().Vessel();
    const Survey::LatLon expected = Survey::ToLatLon({}, start.easting, start.northing);
    const Features marks = FeaturesOf(root + "_V1.kmz");
    const auto mark = std::ranges::find(marks, "V1 2001", [](const Feature &feature) { return feature["Name"]; });
    ASSERT_NE(mark, marks.end());
    EXPECT_NEAR(mark->vertices[0][0], expected.longitude / App::DegToRad, 2e-6); // some 10 cm
    EXPECT_NEAR(mark->vertices[0][1], expected.latitude / App::DegToRad, 1e-6);
}

void OneSurvey::ReplayALine() {
    Gui::TReplay &replay = surveyor.Replay({files[MissedShot]}, 1);
    surveyor.PlayToEnd(replay);
    const Domain::ReplayFrame &frame = replay.ImageForm->GetData().GetFrame();
    const Survey::Shot &last = truth[MissedShot].shots.back();
    EXPECT_EQ(frame.sp, last.sp);
    ASSERT_EQ(frame.points[0].size(), last.positions.size());
    for (std::size_t node = 0; node < last.positions.size(); ++node) {
        EXPECT_NEAR(frame.points[0][node].grid.x, last.positions[node].easting, Rounding);
        EXPECT_NEAR(frame.points[0][node].grid.y, last.positions[node].northing, Rounding);
    }
    surveyor.Exit(replay);
}

void OneSurvey::PlotTheStreamers() {
    Gui::TStreamerShape &shapes = surveyor.PlotStreamers(files[Reshoot]);
    EXPECT_EQ(s(shapes.FGSP->text() + " " + shapes.LGSP->text()), "1001 1040");
    // The picture is turned so that the line points up, and counts from the vessel's first position.
    const Gui::TStreamerShapeImageForm &picture = shapes.ImageForm();
    const Survey::Position &origin = truth[Reshoot].shots.front().Vessel();
    for (const auto &[streamer, colour] : {std::pair(1, Qt::red), {2, Qt::green}}) {
        const Survey::Position &middle = *truth[Reshoot].shots.front().Find({'R', 1, 0, streamer, 0, 6});
        const Gui::PixelPoint pixel =
            picture.GetGeometry().ToPixel(middle.easting - origin.easting, middle.northing - origin.northing);
        EXPECT_TRUE(HasColourNear(picture.GetImage(), QPointF(pixel.x, pixel.y).toPoint(), colour))
            << "streamer " << streamer;
    }
    surveyor.Exit(shapes);
}

} // namespace

TEST_P(OneSurvey, GoesThroughAllTools) {
    CheckTheLines();
    FollowTheFeather();
    CompareWithAReprocessing();

    SubtractTheTide();
    ConvertToED50();
    RenameTheClient();

    SplitAndMergeALine();
    JoinAndPartTwoLines();

    CheckTheResult();
    CompareWithTheInput();

    ExtractTheVessel();
    CrossTheTieLine();
    MapTheVessel();
    ReplayALine();
    PlotTheStreamers();
}

INSTANTIATE_TEST_SUITE_P(, OneSurvey, testing::Values("p190", "p111"), [](const auto &format) { return format.param; });
