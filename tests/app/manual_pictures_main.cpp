// Takes a picture of each window at work on the example files, for `docs/make_pictures`, which gives it an empty home.
//     manual_pictures FOLDER

#include "epsg_gui/lists/entity_lists.h"
#include "epsg_gui/manager/copy_page.h"
#include "epsg_gui/manager/crs_manager_form.h"
#include "epsg_gui/manager/entity_chooser.h"
#include "epsg_gui/pickers/entity_selection_frame.h"
#include "epsg_gui/pickers/multi_crs_selection_frame.h"
#include "foundation/files/file_utils.h"
#include "gui/base/application.h"
#include "gui/log/log_view_frame.h"
#include "gui/multiplot/multiplot.h"
#include "qc_gui/compare/qc_compare_form.h"
#include "qc_gui/map/map_form.h"
#include "qc_gui/replay/replay_form.h"
#include "qc_gui/replay/replay_image_form.h"
#include "qc_gui/replay/streamer_shape_form.h"
#include "qc_gui/replay/streamer_shape_image_form.h"
#include "qc_gui/taste/taste_form.h"
#include "qc_gui/window/qc_form.h"
#include "tests/app/surveyor.h"
#include "tools/concat/concat_form.h"
#include "tools/convert/convert_coords_form.h"
#include "tools/extract/extract_form.h"
#include "tools/header_update/update_header_form.h"
#include "tools/intersect/intersect_form.h"
#include "tools/merge/merge_form.h"
#include "tools/merge/merge_image_form.h"
#include "tools/postplot/postplot_form.h"
#include "tools/split/split_files_form.h"
#include "tools/tide/tide_form.h"

#include <cstdio>
#include <filesystem>
#include <fstream>

#include <QCheckBox>
#include <QDir>
#include <QPushButton>
#include <QTabWidget>
#include <QTableView>
#include <QToolButton>

namespace {

// Upper limit that Take sets on each picture, in pixels, so a window that has outgrown it fails
// the test.
constexpr QSize Screen(1366, 768);
constexpr QSize PlotSize(1100, 600);

// Set by main before the tests run, as GoogleTest builds the fixture itself and passes it no
// arguments.
std::string pictureFolder;

// Holds the one surveyor that drives the windows and the copied examples they work on. Each Take
// method below opens its tools through surveyor, brings them to a state worth showing, takes the
// pictures and exits. The surveyor is declared before examples_, so it is built first; the copying
// in the constructor body comes after both.
class Pictures : public testing::Test {
  protected:
    // The source path is relative, so the program must start in the folder that holds examples. No
    // option for existing files is given, so copying throws if the home has them already. The
    // tools then read and write beside the copies, not the originals.
    Pictures() { std::filesystem::copy("examples", examples_, std::filesystem::copy_options::recursive); }

    std::string Example(const std::string &name) const { return examples_ + "/" + name; }
    Surveyor::Paths SurveyLines() const {
        return {Example("survey/1001P001.p190"), Example("survey/1002P002.p190"), Example("survey/1003P003.p190"),
                Example("survey/1004P004.p190")};
    }

    // A default QSize is -1 x -1 and not valid, so a call without a size keeps the size the window
    // has.
    static void Take(QWidget &window, const std::string &name, QSize size = {}) {
        if (size.isValid()) {
            window.resize(size);
        }
        window.activateWindow();
        // Runs the event loop while it waits; a plain sleep would leave the layouts and paint
        // events undone.
        QTest::qWait(300); // for layouts, and the drawings that follow them
        // Renders the widget itself and not the screen, so other windows lying over it do not get
        // into the picture.
        const QPixmap picture = window.grab();
        // boundedTo takes the smaller width and the smaller height: 1400 x 700 becomes 1366 x 700,
        // differs and fails, while 1100 x 600 stays equal. The size counts device pixels, so a
        // display scale of 2 makes 2200 x 1200 of the latter, which fails. The picture is saved
        // even then.
        EXPECT_EQ(picture.size().boundedTo(Screen), picture.size()) << name;
        // The suffix selects the format. Saving creates no folder, so a missing one fails here.
        EXPECT_TRUE(picture.save(q(pictureFolder + "/" + name + ".png")));
    }
    void TakeAndExit(QWidget &window, const std::string &name, QSize size = {}) {
        Take(window, name, size);
        surveyor.Exit(window);
    }

    void TakeQC();
    void TakeViewers();
    void TakeConvert();
    void TakeMerge();
    void TakeUtilities();

    Surveyor surveyor{"North Sea"};

  private:
    const std::string examples_ = s(QDir::homePath()) + "/examples";
};

void Pictures::TakeQC() {
    Gui::TQCForm &qc = surveyor.OpenQC(SurveyLines());
    surveyor.ImportPreplot(qc, {Example("survey/preplot/preplot.p190")});
    surveyor.RunQC(qc);
    surveyor.ShowResults(qc, 1, "StreamerDepthsResults");
    QTableView &depths = Surveyor::Find<QTableView>(qc, "StreamerDepthsResults");
    // Rows count from 0, so this selects row 18, the nineteenth.
    depths.selectRow(12 + 6); // the receiver that is too deep
    // Stays after selectRow, which may scroll the table itself.
    depths.scrollToBottom();
    Take(qc, "qc");
    Take(surveyor.Plot(qc, "StreamerDepthsPlotStreamersButton"), "plot", PlotSize);
    Gui::TQCMapForm &map = surveyor.ShowMap(qc, "Feather");
    Surveyor::Press(map.ShowSP);
    Surveyor::Press(map, "TrueScaleButton");
    Take(map, "qc_map", {1100, 620});
    surveyor.Exit(qc);

    Gui::TTasteForm &trends = surveyor.PlotFeatherTrend();
    // The plot is looked up from the trends form, so its picture must come before the form exits.
    Take(Surveyor::Find<TMultiplot>(trends), "trends_plot", PlotSize);
    TakeAndExit(trends, "trends", {1060, 460});
}

void Pictures::TakeViewers() {
    const std::string line = SurveyLines().front();
    const std::string reprocessed = Example("survey/reprocessed/1001P001_v2.p190");
    TakeAndExit(surveyor.Compare({line}, {reprocessed}), "compare");

    Gui::TReplay &replay = surveyor.Replay({line, reprocessed}, 20);
    Surveyor::Press(replay.ImageForm->OrientRightBtn);
    Surveyor::Press(replay.ImageForm->ZoomOutBtn); // for the bow
    // Taken before PlayToEnd, so it shows the replay under way.
    Take(*replay.ImageForm, "replay", {1100, 340});
    surveyor.PlayToEnd(replay);
    surveyor.Exit(replay);

    Gui::TStreamerShape &shapes = surveyor.PlotStreamers(Example("L1001.p190"));
    Surveyor::Press(shapes.SPNumbers);
    Surveyor::Type(shapes.SPNumInt, "10");
    // Pressed last, once the numbers are switched on and their interval is typed.
    Surveyor::Press(shapes.PlotBtn);
    Take(shapes.ImageForm(), "streamers");
    surveyor.Exit(shapes);
}

void Pictures::TakeConvert() {
    Gui::TConvertCoordsForm &convert = surveyor.Convert({Example("L1001.p190")}, 23031, 1311);
    Surveyor::Press(convert.CRSPicker->CRSManagerButton);
    Take(convert, "convert", {900, 420});
    auto &manager = Surveyor::Find<Gui::TCRSManagerForm>(convert);
    manager.MainPageControl->setCurrentWidget(manager.CopyTab);
    Gui::EntityCombo &list = *manager.CopyTab->Items->EntityRow->Entity;
    // The same code that the conversion above was opened with.
    list.setCurrentIndex(list.IndexOfCode(23031));
    Take(manager, "crs_manager", {820, 420});
    surveyor.Exit(convert);
}

// The examples have no line that was shot in parts: its two processings stand in for them.
void Pictures::TakeMerge() {
    // Writes a file with all that stands before SP 1001, then the records from firstSP up to, but
    // without, nextSP. The calls below take 1001 to before 1026 and 1016 to before 1040, so the
    // parts overlap from 1016 to before 1026. If firstSP is not in the file, substr throws; if
    // nextSP is not, the part runs to the end of the file.
    const auto part = [this](const std::string &name, const std::string &line, int firstSP, int nextSP) {
        std::string text;
        EXPECT_TRUE(Utils::ReadWholeFile(Example(line), text));
        // The position found is that of the line break before the record. Each piece thus starts
        // with its own break and lacks the last one, which the '\n' written at the end supplies.
        const auto startOf = [&text](int sp) { return text.find("\nV1001P001       1    " + std::to_string(sp)); };
        // The stream is a temporary, closed at the end of this statement, so the file is complete
        // before its name is returned.
        std::ofstream(Example(name)) << text.substr(0, startOf(1001))
                                     << text.substr(startOf(firstSP), startOf(nextSP) - startOf(firstSP)) << '\n';
        return Example(name);
    };
    const std::string merged = Example("merged");
    std::filesystem::create_directory(merged);
    Gui::TMergeForm &merge =
        surveyor.Merge({part("1001_first.p190", "survey/1001P001.p190", 1001, 1026),
                        part("1001_second.p190", "survey/reprocessed/1001P001_v2.p190", 1016, 1040)},
                       merged);
    Take(merge, "merge");
    Take(*merge.Plot, "merge_plot", {600, 622});
    surveyor.Exit(merge);
}

void Pictures::TakeUtilities() {
    const std::string line = Example("L1001.p190");
    TakeAndExit(surveyor.Extract(SurveyLines()), "extract");
    TakeAndExit(surveyor.Postplot(SurveyLines(), Example("maps"), "north_sea"), "postplot");
    TakeAndExit(surveyor.Concatenate(SurveyLines(), Example("all_lines.p190")), "concatenate");
    Surveyor::Paths crossing = SurveyLines();
    crossing.push_back(line);
    Gui::TIntersect &intersect = surveyor.Intersect(crossing);
    // Turns to the report page before the picture is taken.
    intersect.OutputPageControl->setCurrentWidget(intersect.ReportFrame);
    TakeAndExit(intersect, "intersect", {860, 520});
    TakeAndExit(surveyor.SubtractTide({line}, {Example("tide.txt"), "yyyy MM dd hh mm xxx"}), "tide");
    Gui::TSplitFilesForm &split = surveyor.Split({line}, {Example("block.txt"), "xxxxxxxx yyyyyyyyy", 2});
    Take(split, "split");
    // The reason for not using TakeAndExit here, which would end with the plain Exit.
    surveyor.ExitWithoutSaving(split);
    TakeAndExit(surveyor.UpdateHeaders(SurveyLines(), line), "headers");
    TakeAndExit(surveyor.ConvertWinFrog(Example("W2001.dat"), line), "winfrog");
}

} // namespace

// One test for all windows, as GoogleTest builds a new fixture for each test: a second one would
// copy the examples into the same home again and throw.
TEST_F(Pictures, OfAllWindows) {
    Take(surveyor.MainWindow(), "main_window");
    TakeQC();
    TakeViewers();
    TakeConvert();
    TakeMerge();
    TakeUtilities();
}

int main(int argc, char **argv) {
    testing::InitGoogleTest(&argc, argv);
    // InitGoogleTest has taken its own flags out of argv, so only the folder may be left. A
    // leading dash means an option it did not know, not a folder.
    if (argc != 2 || argv[1][0] == '-') {
        std::fputs("usage: manual_pictures FOLDER\n", stderr);
        return 2;
    }
    pictureFolder = argv[1];
    // Widgets need an application object, so it is built before the tests and outlives them.
    const Gui::Application application(argc, argv);
    return RUN_ALL_TESTS();
}
