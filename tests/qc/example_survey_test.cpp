/*
 * Runs the preplot import, the QC and the trend on survey files and compares what ends up in
 * databases and reports with expected values. The import tests write small files with a bend, a
 * gap or a repeated line and read the preplot tables with SQL. The last test takes the example
 * survey through the whole chain: reference data, preplot, processing of four lines, then a trend
 * over their results.
 */
#include "epsg/import/reference_import.h"
#include "foundation/text/string_utils.h"
#include "qc/acceptance/taste_names.h"
#include "qc/acceptance/trend_process.h"
#include "qc/preplot/qc_preplot_import_process.h"
#include "qc/store/qc_results.h"
#include "tests/qc/run/qc_project.h"
#include "tests/survey/example_survey.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/preplot_text.h"
#include "tests/tools/tool_run.h"

#include <gtest/gtest.h>

using namespace Domain;
using Texts = std::vector<std::string>;

namespace {

// Returns the errors and warnings.
Texts Import(const QCProject &project, const std::string &path, int increment = 1, int steps = 1000,
             const std::function<void(int)> &beforeStep = {}) {
    QCPreplotImportProcess import({path, increment, 25, {1, 4, false}}, project.parms.databaseFolder);
    RunTool(import, steps, beforeStep);
    return import.GetAllMessages();
}

Texts Preplot(const QCProject &project) {
    return project.Rows("qc_preplot.db", "select line_number, fsp, lsp, num_shots, az_deg, length from preplot_line");
}

} // namespace

// Counts follow from the increment of 2: shots 1000 to 1021 hold 1000, 1002 and so on to 1020,
// which is 11, and 2000 down to 1000 gives 501. Length runs through the bend, 300 + 400 = 700,
// while the azimuth goes straight from the first to the last point, atan(400 / 300) = 53.13.
TEST(PreplotImport, CountsEachShotOnceAndAppends) {
    const QCProject project;
    const std::string path = project.folder.Write("preplot.p190", Survey::PreplotText({{"2001A", 1000, 500000, 6700000},
                                                                                       {"2001A", 1010, 500000, 6700300},
                                                                                       {"2001A", 1021, 500400, 6700300},
                                                                                       {"2002", 2000, 500400, 6700000},
                                                                                       {"2002", 1500, 0, 0},
                                                                                       {"2002", 1000, 500000, 6700000},
                                                                                       {"2001A", 7, 500000, 6700000}}));
    // Shot 1500 has no coordinates and is left out, yet its line goes on across it. Shot 7 of
    // 2001A, which comes after 2002, becomes a line of its own with no length.
    EXPECT_EQ(Import(project, path, 2), Texts{"Left out for lack of grid coordinates: 1 point."});
    EXPECT_EQ(Preplot(project), (Texts{"2001|1000.0|1021.0|11|53.13|700.0", "2002|2000.0|1000.0|501|270.0|400.0",
                                       "2001|7.0|7.0|1|0.0|0.0"}));
    EXPECT_EQ(Import(project, project.folder.Write("line.p111", Survey::P111Text(Survey::MakeLine()))), Texts());
    ASSERT_EQ(Preplot(project).size(), 4u);
    EXPECT_TRUE(Preplot(project)[3].starts_with("L100|1001.0|1040.0|40|32.")) << Preplot(project)[3];
}

// The name 1002A stands for the same line as 1002. Its points lie 50 apart instead of 25, so the
// length tells which version is stored.
TEST(PreplotImport, AsksBeforeItReplacesLinesThatThePreplotHas) {
    const QCProject project;
    const std::string path = project.folder.Write("first.p190", Survey::PreplotText({{"1001", 1, 500000, 6700000},
                                                                                     {"1001", 2, 500000, 6700025},
                                                                                     {"1002", 1, 500100, 6700000},
                                                                                     {"1002", 2, 500100, 6700025}}));
    const std::string corrected =
        project.folder.Write("corrected.p190", Survey::PreplotText({{"1002A", 1, 500100, 6700000},
                                                                    {"1002A", 2, 500100, 6700050},
                                                                    {"1003", 1, 500200, 6700000},
                                                                    {"1003", 2, 500200, 6700025}}));
    const auto import = [&](const std::string &file, KnownPreplotLines known) {
        QCPreplotImportProcess process({file, 1, 25, {1, 4, false}}, project.parms.databaseFolder, known);
        RunTool(process);
        EXPECT_EQ(process.GetErrors(), Texts());
        return process.GetKnownLines();
    };
    const auto lines = [&] { return project.Rows("qc_preplot.db", "select line_name, length from preplot_line"); };
    EXPECT_EQ(import(path, KnownPreplotLines::Ask), Texts());
    // Asking lists the known lines and stores nothing, not even 1003, which is new.
    EXPECT_EQ(import(corrected, KnownPreplotLines::Ask), Texts{"1002"}) << "the line that would go";
    EXPECT_EQ(lines(), (Texts{"1001|25.0", "1002|25.0"}));
    import(corrected, KnownPreplotLines::Keep);
    EXPECT_EQ(lines(), (Texts{"1001|25.0", "1002|25.0", "1003|25.0"}));
    import(corrected, KnownPreplotLines::Replace);
    EXPECT_EQ(lines(), (Texts{"1001|25.0", "1002A|50.0", "1003|25.0"}));
    // Three lines of two points each, so the points of a replaced line have gone with it.
    EXPECT_EQ(project.Rows("qc_preplot.db", "select count(*) from preplot_point"), Texts{"6"});
}

TEST(PreplotImport, StoresNothingOfAFileThatWasNotReadWhole) {
    const QCProject project;
    const std::string path = project.folder.Write("preplot.p190", Survey::ExampleSurvey().preplot.text);
    EXPECT_EQ(Import(project, path + "x").at(0), "Unable to find file:\n" + path + "x");
    EXPECT_EQ(Import(project, path, 1, 3), Texts());
    // Lengthens the file while it is being read. The stream is a temporary and closes at the end
    // of the expression, so the line break is in the file before the step runs.
    EXPECT_EQ(Import(project, path, 1, 1000, [&](int step) { step == 1 && std::ofstream(path, std::ios::app) << "\n"; })
                  .size(),
              1u);
    EXPECT_EQ(Preplot(project), Texts());
}

TEST(ExampleSurvey, GivesWhatItsReadmeSays) {
    const Survey::ExampleSurvey survey;
    QCProject project;
    EPSG::ReferenceImport(project.parms.readerParms.DatabasesFolder).RunToEnd(); // as at the program's first start
    EXPECT_EQ(Import(project, survey.preplot.path), Texts());
    // Shots 997 to 1044 are 48, with 47 gaps of 25 between them, hence 1175.
    EXPECT_EQ(Preplot(project), (Texts{"1001|997.0|1044.0|48|0.0|1175.0", "1002|997.0|1044.0|48|0.0|1175.0",
                                       "1003|997.0|1044.0|48|0.0|1175.0", "1004|997.0|1044.0|48|180.0|1175.0"}));

    Texts paths;
    for (const Survey::ExampleFile &file : survey.lines) {
        paths.push_back(std::filesystem::absolute(file.path));
    }
    project.TestLayback(2, {StatTestType::TotalOutOfSpec, 249.5, 250.5});
    project.parms.referenceFile = paths[0];
    const std::string log = project.Run(paths);
    EXPECT_EQ(project.errors, Texts());
    EXPECT_EQ(project.Rows("qc.db", "select line_number, line_type_name, num_shots, status_integrity, status_offsets, "
                                    "status_nodes, status_streamer_depth, status_rx_interval, status_feather "
                                    "from p1_file"),
              (Texts{"1001|Prime|40|2|2|2|2|2|2", "1002|Prime|40|2|2|2|1|2|2", "1003|Prime|39|1|2|2|2|2|2",
                     "1004|Prime|40|2|2|2|2|2|2"}))
        << log;
    EXPECT_EQ(project.Rows("qc.db", "select result_type from stat_test_summary"), Texts(4, "1"));
    // The two columns can't be read by one scale: the file whose depth status is 1 has its single
    // odd receiver under result_type 2.
    EXPECT_EQ(project.Rows(QCProject::DatabaseOf(paths[1], QCType::ReceiverDepth),
                           "select name from plot_result join plot on plot.idx = plot_idx "
                           "where result_type = 2"),
              Texts{"S02 R00007"});
    EXPECT_TRUE(Utils::ContainsText(project.folder.Read("reports/1002P002.p190.strmr_depth.txt"), "R00007     20.0"));
    const std::string report = project.folder.Read("reports/1003P003.p190.integrity.txt");
    // With shot 1015 missing, the turn of the sources is off by one at 1016, which is therefore a
    // second finding beside the gap itself.
    for (const char *finding : {"Missing between shots 1014 and 1016", "1016, expected source 1 but found source 2",
                                "1030, expected source 2 but found source 1"}) {
        EXPECT_TRUE(Utils::ContainsText(report, finding)) << finding << "\n" << report;
    }

    QCResults results(project.parms.databaseFolder);
    const std::vector<P1FileDetails> lines = results.ReadProcessedP1Files(QCType::Feather);
    Texts items;
    // The size is tested first, so lines[0] isn't touched when the list is empty, and ASSERT ends
    // the test before the loops that count on four lines.
    ASSERT_TRUE(lines.size() == 4 && results.ReadLinePlots(lines[0], QCType::Feather, items));
    for (std::string &item : items) {
        item = TrendItemName(item, "Feather Angle");
    }
    TrendProcess trend(QCType::Feather, project.parms.databaseFolder, project.parms.outputFolder, lines, items, false);
    RunTool(trend);
    EXPECT_EQ(trend.GetAllMessages(), Texts());
    for (const TrendSeries &series : trend.TakePlotData().series) {
        for (int line = 0; line < 4; ++line) {
            EXPECT_NEAR(series.values[0][line], line + 1, 0.01) << series.name;
        }
    }
}
