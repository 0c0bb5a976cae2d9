/*
 * Puts the tools of one table through the same set of tests. A row of `Tools` says how to make the
 * process, which format its inputs have and how its outputs are named. For each test the fixture
 * writes two survey lines into a new folder, and `OutputSetting` and `OutputOf` give the setting
 * for the tool and the file name to expect. The test then lets `RunTool` step the process to its
 * end or to a chosen step, and judges it by the log, the error state and the files in the folder.
 * The working directory must hold `examples`, as its files are opened by relative paths.
 */
#include "foundation/text/string_utils.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"
#include "tests/support/zip_file.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"
#include "tests/tools/convert/conversion.h"
#include "tests/tools/postplot/postplot_run.h"
#include "tests/tools/tide/tide_run.h"
#include "tests/tools/tool_run.h"
#include "tests/tools/winfrog/winfrog_text.h"
#include "tools/concat/concat_process.h"
#include "tools/extract/extract_process.h"
#include "tools/header_update/update_header_process.h"
#include "tools/intersect/intersect_process.h"
#include "tools/merge/merge_process.h"
#include "tools/split/split_files_process.h"
#include "tools/tide/tide_process.h"
#include "tools/winfrog/convert_winfrog_process.h"

#include <filesystem>
#include <fstream>
#include <functional>
#include <optional>
#include <set>
#include <sstream>

#include <gtest/gtest.h>

// What no tool may do, whatever it is for: change an input, replace a file by an incomplete one or one that the user
// wasn't asked about, call a run complete that has failed, or give up all files because of one. Each tool has its rows
// in `Tools`.
namespace {

using Files = std::vector<Domain::P1FileDetails>;
using Process = std::unique_ptr<App::ThreadableProcess>;

// `make` only builds the process and the test runs it, so that a test can set an output choice or
// fill the disk between the two.
struct Tool {
    // Not just a label: some tests skip or decide by how it begins, such as "postplot" or "extract
    // text", so a new name can change what is tested. Without its spaces it must also be unique,
    // as it ends up in the test's name.
    std::string name;
    // A run with one output for all inputs takes its path, others take what follows the names of the inputs.
    bool sharesOutput;
    std::function<Process(Files files, const std::string &output)> make;
    bool readsP111 = false; // else P1/90
    // Has to be low enough that the tool is still at work after so many steps, or
    // `KeepTheOldOutputWhenStopped` finds a finished run.
    int stepsBeforeStop = 20;
    // What "_out" makes of an input such as "north.p1", where it doesn't simply follow that name: "north._out.p1".
    std::function<std::string(const std::string &stem)> outputOfStem = {};
    // Goes before `readsP111` where it is set, see `Text`.
    std::function<std::string(const Survey::Line &)> text = {}; // of inputs that are no P1 files
    // Takes the next free name, and writes nothing unless it can read all inputs.
    bool isMerge = false;
};

// GoogleTest finds this by its name and uses it for the parameter in its messages; without it, it
// would print the bytes of the struct.
void PrintTo(const Tool &tool, std::ostream *out) { *out << tool.name; }

Process MakeExtract(Files files, const std::string &output, bool toP1) {
    Domain::ExtractProcessParms parms;
    parms.files = std::move(files);
    // Rows with one output per input put a '$' before the setting, so "$_out" is expected to give
    // "north.p1_out" for "north.p1". Rows with one output for all pass the plain path.
    parms.extract.output_file = output;
    parms.extract.output_p1 = toP1;
    parms.extract.OutputRecords = {Domain::OutputRecord::LineName, Domain::OutputRecord::EastingNorthing};
    parms.nodes = {Domain::P1Node(Domain::NodeType::Vessel, Domain::DataFormat::None, {{1, 0, 0, 1, 0}, "V1", "V1"})};
    return std::make_unique<Domain::ExtractProcess>(std::move(parms));
}

Process MakeIntersect(Files files, const std::string &output) {
    Domain::IntersectProcessParms parms;
    parms.files = std::move(files);
    parms.intersect.intersect_rec_type = static_cast<int>(Domain::NodeType::Vessel);
    parms.intersect.intersect_output_file_path = output;
    return std::make_unique<Domain::IntersectProcess>(std::move(parms));
}

Process MakeTide(Files files, const std::string &output, Domain::DataFormat format) {
    // `crs` points into a database that `vertical` has a share in. That share ends when this
    // function returns, so the process can't count on `vertical` to keep the CRS alive.
    const VerticalCRSOf vertical("examples/L1001.p111"); // gone before the run
    Domain::TideParms parms = ReductionOfAll(format);
    parms.output_filename_modifier = output;
    parms.ExistingVerticalCrs = vertical.crs;
    return std::make_unique<Domain::TideProcess>(parms, Domain::P1ReaderParms(), std::move(files));
}

Process MakeConcat(Files files, const std::string &output) {
    return std::make_unique<Domain::ConcatProcess>(std::move(files), Domain::P1ReaderParms(), output);
}

// Only files with one preplot are joined.
std::string P111WithoutPreplot(const Survey::Line &line) {
    std::string text = Survey::P111Text(line);
    const std::size_t preplot = text.find("N1,0");
    // Cuts from the first "N1,0" up to the next "CC,". Both have to be in the text: without the
    // first, `erase` throws, and without the second, everything to the end of the file goes.
    return text.erase(preplot, text.find("CC,", preplot) - preplot);
}

Process MakeConvert(Files files, const std::string &output) {
    // Built at the first call and then shared by all later conversions of this test program.
    static const Conversions conversions;
    Domain::ConvertCoordsProcessParms parms = conversions.Parms(32631, 23031, 1133);
    parms.Files = std::move(files);
    parms.OutputFilenameModifier = output;
    return std::make_unique<Domain::ConvertCoordsProcess>(std::move(parms));
}

Process MakeMerge(Files files, const std::string &) {
    Domain::MergeParms parms;
    parms.merge = false;
    // Merge gets no output setting, so its files go to the folder of the first input. The list of
    // files must not be empty here.
    parms.outputFolder = std::filesystem::path(files[0].GetFilePath()).parent_path();
    parms.mergeRecord.node_type = Domain::NodeType::Vessel;
    parms.mergeRecord.attributes = {{1, 0, 0, 1, 0}, "V1", "V1"};
    return std::make_unique<Domain::MergeProcess>(parms, std::move(files), Domain::MergeGoal::Write);
}

// Turns "north" into "NORTH.00.p1". The fixture keeps file and line names alike, north.p1 holding
// the line NORTH, so the stem in capitals is also the name of the line.
std::string NumberedLineName(const std::string &stem) { return Utils::UpperCase(stem) + ".00.p1"; }

std::vector<std::string> PathsOf(const Files &files) {
    std::vector<std::string> paths;
    for (const Domain::P1FileDetails &file : files) {
        paths.push_back(file.GetFullPathName());
    }
    return paths;
}

// The header file has to be of the same format as the inputs, which is why the P1/90 and P1/11
// rows pass different examples.
Process MakeHeaderUpdate(const Files &files, const std::string &output, const std::string &header) {
    return std::make_unique<Domain::UpdateHeaderProcess>(Domain::UpdateHeaderOptions{header, PathsOf(files), output});
}

Process MakeWinFrog(const Files &files, const std::string &) {
    const Domain::WinFrogParms parms{.header_file_path = "examples/L1001.p190", .RecordSetups = {{"Vessel", 'V'}}};
    return std::make_unique<Domain::ConvertWinFrogProcess>(parms, PathsOf(files));
}

// The polygon holds everything; the files for the other side go elsewhere.
Process MakeSplit(Files files, const std::string &output) {
    // Static because the process runs after this function has returned and still needs the folder.
    // The next call replaces it, so only the process made last may be run.
    static std::optional<TempFolder> elsewhere;
    elsewhere.emplace(); // without what earlier runs have left
    Domain::SplitFilesProcessParms parms;
    parms.Files = std::move(files);
    parms.P1RecType = Domain::NodeType::Receiver;
    parms.InsideName = output;
    parms.InsideFolder = "";
    parms.OutsideFolder = elsewhere->Path();
    parms.Polygon = {std::vector<Domain::ExdatData>(3)};
    // Moves two of the three corners out to 1e8, one along each axis. A point such as easting
    // 500000, northing 6707500 lies well inside the triangle, as its coordinates add up to only
    // 7207500.
    parms.Polygon[0][1].X = parms.Polygon[0][2].Y = 1e8;
    return std::make_unique<Domain::SplitFilesProcess>(std::move(parms));
}

// Plain KML of the vessel.
Process MakePostplot(Files files, const std::string &output, bool perInput) {
    // The example only supplies the nodes and the other settings; its place in the file list is
    // taken by the test's own files on the next line.
    Domain::PostplotProcessParms parms = PostplotParmsOf({"examples/L1001.p190"});
    parms.files = std::move(files);
    std::erase_if(parms.nodes, [](const Domain::P1Node &node) { return !node.Is(Domain::NodeType::Vessel); });
    Domain::PostPlotParms &options = parms.postplot;
    options.OutputFileRootName = output;
    options.KMLLinesInSeparateFiles = perInput;
    // With all other kinds of output off, a run leaves one KML per input or one for all, which is
    // what `outputOfStem` of these rows expects.
    options.OutputDXF = options.OutputShapeFilePointZ = options.KMLRecordsInSeparateFiles = options.KMLZipped = false;
    return std::make_unique<Domain::PostplotFileWriterProcess>(std::move(parms));
}

std::string WithModifier(const std::string &stem) { return stem + "._out.p1"; }

// The values follow the order of the members of `Tool`, and those left out keep their defaults. An
// empty `{}` for `outputOfStem` therefore means the plain rule of `OutputOf`. The postplot to one
// file does set it, although it shares its output, and so skips the tests that choose their own
// output names.
const Tool Tools[] = {
    {"concat", true, MakeConcat, false, 4},
    {"concat P111", true, MakeConcat, true, 4, {}, P111WithoutPreplot},
    {"convert", false, MakeConvert, false, 2, WithModifier},
    {"convert P111", false, MakeConvert, true, 2, WithModifier},
    {"merge", false, MakeMerge, false, 100, NumberedLineName, {}, true},
    {"merge P111", false, MakeMerge, true, 100, NumberedLineName, {}, true},
    {"extract text", false,
     [](Files files, auto &output) { return MakeExtract(std::move(files), '$' + output, false); }},
    {"extract text to one file", true,
     [](Files files, auto &output) { return MakeExtract(std::move(files), output, false); }},
    {"extract P1", false, [](Files files, auto &output) { return MakeExtract(std::move(files), '$' + output, true); }},
    {"extract P1 to one file", true,
     [](Files files, auto &output) { return MakeExtract(std::move(files), output, true); }},
    {"extract P111", false, [](Files files, auto &output) { return MakeExtract(std::move(files), '$' + output, true); },
     true},
    {"extract P111 to one file", true,
     [](Files files, auto &output) { return MakeExtract(std::move(files), output, true); }, true},
    {"extract text of P111", false,
     [](Files files, auto &output) { return MakeExtract(std::move(files), '$' + output, false); }, true},
    {"headers", false, [](Files files, auto &output) { return MakeHeaderUpdate(files, output, "examples/L1001.p190"); },
     false, 1, WithModifier},
    {"headers P111", false,
     [](Files files, auto &output) { return MakeHeaderUpdate(files, output, "examples/L1001.p111"); }, true, 1,
     WithModifier},
    {"postplot KML", false, [](Files files, auto &output) { return MakePostplot(std::move(files), output, true); },
     false, 20, [](auto &stem) { return stem + ".p1.kml"; }},
    {"postplot KML of P111 to one file", true,
     [](Files files, auto &output) { return MakePostplot(std::move(files), output, false); }, true, 20,
     [](auto &) { return "out.kml"; }},
    {"split", false, MakeSplit, false, 20, WithModifier},
    {"split P111", false, MakeSplit, true, 20, WithModifier},
    {"winfrog", false, MakeWinFrog, false, 20, [](auto &stem) { return stem + ".p190"; }, WinFrogText},
    {"intersect", true, [](Files files, auto &output) { return MakeIntersect(std::move(files), output); }},
    {"intersect P111", true, [](Files files, auto &output) { return MakeIntersect(std::move(files), output); }, true},
    {"tide", false, [](Files files, auto &output) { return MakeTide(files, output, Domain::DataFormat::P190); }, false,
     2, WithModifier},
    {"tide P111", false, [](Files files, auto &output) { return MakeTide(files, output, Domain::DataFormat::P111); },
     true, 2, WithModifier},
};

class ToolRuns : public testing::TestWithParam<Tool> {
  protected:
    // Two lines that cross in their middles.
    ToolRuns() {
        // The eastings and northings of the two lines belong together: the intersect rows need the
        // crossing, so don't move one line alone.
        const Survey::LineParms north = {.streamers = 1, .names = {"NORTH"}, .azimuth = 0, .grid = {.easting = 500375}};
        const Survey::LineParms east = {
            .streamers = 1, .names = {"EAST"}, .azimuth = 90, .grid = {.easting = 500000, .northing = 6707500}};
        // Tests rely on this order: `inputs[0]` is north.p1 with the line NORTH, and `inputs[1]`
        // is east.p1 with the line EAST.
        inputs = {folder.Write("north.p1", Text(north)), folder.Write("east.p1", Text(east))};
    }

    static std::string Text(const Survey::LineParms &parms) {
        const Survey::Line line = Survey::MakeLine(parms);
        if (GetParam().text) {
            return GetParam().text(line);
        }
        return GetParam().readsP111 ? Survey::P111Text(line) : Survey::P190Text(line);
    }
    std::string OutputSetting() const { return GetParam().sharesOutput ? folder.Path("out") : "_out"; }
    // Gives a name within the folder, not a path. For north.p1 that is "out" with a shared output
    // and "north.p1_out" without, unless the row has a rule of its own, which goes first.
    std::string OutputOf(const std::string &input) const {
        if (GetParam().outputOfStem) {
            return GetParam().outputOfStem(std::filesystem::path(input).stem());
        }
        return GetParam().sharesOutput ? "out" : std::filesystem::path(input).filename().string() + "_out";
    }
    // Without the lines that hold the time of the run.
    std::string ReadOutputOf(const std::string &input) const {
        std::istringstream output(folder.Read(OutputOf(input)));
        std::string text;
        for (std::string line; std::getline(output, line);) {
            // `GoOnAfterABrokenFile` compares the outputs of two runs, so any line that differs
            // from run to run has to be dropped here.
            if (!line.starts_with("OGP,") && line.find("File written by") == line.npos) {
                text += line + '\n';
            }
        }
        return text;
    }
    // The limit on the steps ends a run that would never finish. The process is gone when this
    // returns, so its error state is kept in `hasErrors`, which always belongs to the latest call.
    std::string Run(const std::vector<std::string> &paths, const std::string &output, int steps = 1000000) {
        const Process process = GetParam().make(ListFiles(paths), output);
        const std::string log = RunTool(*process, steps);
        hasErrors = process->HasErrors();
        return log;
    }
    std::set<std::string> Names() const {
        std::set<std::string> names;
        // Lists only the top level, with folders and links under their own names. Comparing the
        // whole set also reveals temporary files that a run has left behind.
        for (const auto &entry : std::filesystem::directory_iterator(folder.Path())) {
            names.insert(entry.path().filename());
        }
        return names;
    }

    TempFolder folder;
    std::vector<std::string> inputs;
    bool hasErrors = false;
};

INSTANTIATE_TEST_SUITE_P(All, ToolRuns, testing::ValuesIn(Tools), [](const auto &tool) {
    std::string name = tool.param.name;
    // GoogleTest allows only letters, digits and underscores in these names, so "concat P111"
    // becomes "concatP111".
    std::erase(name, ' ');
    return name;
});

// The first letter is left out so that both "Processing complete" and "processing complete" match.
bool IsCalledComplete(const std::string &log) { return log.find("rocessing complete") != log.npos; }

} // namespace

TEST_P(ToolRuns, RefuseAnOutputThatIsListedAsInput) {
    const std::string before = folder.Read("east.p1");
    // The second input bears the very name that the output of the first would get, for example
    // north.p1 and north._out.p1. A merge moves on to another name and completes; the others have
    // to fail and leave that file as it was.
    const std::string log = Run({inputs[0], folder.Write(OutputOf(inputs[0]), before)}, OutputSetting());
    EXPECT_EQ(hasErrors, !GetParam().isMerge);
    EXPECT_EQ(IsCalledComplete(log), GetParam().isMerge) << log;
    EXPECT_EQ(folder.Read(OutputOf(inputs[0])), before);
}

TEST_P(ToolRuns, LeaveTheirInputsAlone) {
    if (GetParam().outputOfStem) {
        GTEST_SKIP() << "never gives an output its input's name";
    }
    // The target is relative to the folder of the link, so this leads to the north.p1 beside it.
    std::filesystem::create_symlink("north.p1", folder.Path("link"));
    std::filesystem::create_directory(folder.Path("sub"));
    const std::string before = folder.Read("north.p1");
    const std::string path = folder.Path("north.p1");
    // Without a name of its own, or with that of another input.
    std::vector<std::string> outputs = {"", ".p1"};
    if (GetParam().sharesOutput) {
        // Names the same input in several ways, through `sub/..` and through the link, so a tool
        // that only compares the texts of the paths fails here. A folder and a Windows path have
        // to be refused too.
        outputs = {
            "", path, folder.Path("sub/../north.p1"), folder.Path("link"), folder.Path("sub"), "C:\\lines\\out.txt"};
    }
    // Makes both settings of the other tools dangerous: with "" the output of north.p1 is north.p1
    // itself, and with ".p1" the output of "north" is north.p1, the other input.
    folder.Write("north", before);
    for (const std::string &output : outputs) {
        const std::string log = Run({folder.Path("north"), path}, output);
        EXPECT_TRUE(hasErrors) << output;
        EXPECT_FALSE(IsCalledComplete(log)) << log;
        EXPECT_EQ(folder.Read("north.p1"), before);
        EXPECT_EQ(folder.Read("north"), before);
        EXPECT_EQ(Names(), (std::set<std::string>{"east.p1", "link", "north", "north.p1", "sub"}));
    }
}

TEST_P(ToolRuns, PutARelativeOutputBesideTheFirstInput) {
    if (!GetParam().sharesOutput || GetParam().outputOfStem) {
        GTEST_SKIP() << "names its outputs itself";
    }
    std::filesystem::create_directory(folder.Path("first"));
    Survey::WriteZip(folder.Path("first/lines.zip"), {{"day 1/north.p1", folder.Read("north.p1")}});
    // The first input is inside an archive and in a folder there. The output belongs beside the
    // archive, in `first`, and not in a folder "day 1".
    const std::string log = Run({folder.Path("first/lines.zip") + " > day 1/north.p1", inputs[1]}, "table.csv");
    EXPECT_NE(log.find("Output file: " + folder.Path("first/table.csv") + '\n'), log.npos) << log;
    EXPECT_NE(folder.Read("first/table.csv").find("EAST"), std::string::npos);

    const std::string before = folder.Read("east.p1");
    // Resolved beside the first input, the relative name is that of the second input, so the check
    // against the inputs has to come after resolving.
    Run(inputs, "east.p1");
    EXPECT_TRUE(hasErrors);
    EXPECT_EQ(folder.Read("east.p1"), before);
}

TEST_P(ToolRuns, KeepEqualOutputsApart) {
    if (GetParam().sharesOutput) {
        GTEST_SKIP() << "has one output";
    }
    // Matters to merge, which names its files after the lines: the archive below holds the same
    // two lines, so the second run finds its first choice of names taken.
    Run(inputs, OutputSetting());
    const std::string zip = folder.Path("lines.zip");
    Survey::WriteZip(zip, {{"1/line.p1", folder.Read("north.p1")}, {"2/line.p1", folder.Read("east.p1")}});
    const std::string log = Run({zip + " > 1/line.p1", zip + " > 2/line.p1"}, OutputSetting());
    EXPECT_TRUE(IsCalledComplete(log)) << log;
    if (GetParam().outputOfStem) {
        EXPECT_EQ(Names().size(), 7u); // the archive, two inputs, and four outputs
        return;
    }
    // The number goes before the extension of the input and the modifier after it: the second
    // line.p1 gives line_2.p1_out.
    EXPECT_NE(log.find("line_2.p1_out"), log.npos) << log;
    EXPECT_NE(folder.Read("line.p1_out").find("NORTH"), std::string::npos);
    EXPECT_EQ(folder.Read("line.p1_out").find("EAST"), std::string::npos);
    EXPECT_NE(folder.Read("line_2.p1_out").find("EAST"), std::string::npos);
}

TEST_P(ToolRuns, ReplaceOnlyWhatTheUserWasAskedAbout) {
    if (GetParam().name.starts_with("postplot")) {
        GTEST_SKIP() << "remembers what it was asked about";
    }
    for (const bool isAsked : {true, false}) {
        // Written anew in each round, as the first round is meant to replace it.
        const std::string mine = folder.Write(OutputOf(inputs[0]), "mine");
        const Process process = GetParam().make(ListFiles(inputs), OutputSetting());
        // An empty set means that the user agreed to replace nothing.
        process->SetOutputChoice({.replaceable = isAsked ? std::set{mine} : std::set<std::string>()});
        const std::string log = RunTool(*process);
        EXPECT_EQ(folder.Read(OutputOf(inputs[0])) == "mine", !isAsked || GetParam().isMerge) << log;
        EXPECT_EQ(IsCalledComplete(log), isAsked || GetParam().isMerge) << log;
        // The log names the file as a problem exactly when the run isn't complete.
        EXPECT_EQ(log.find(mine + ": ") == log.npos, IsCalledComplete(log)) << log;
    }
}

TEST_P(ToolRuns, WriteP1FilesWhereTheUserWantsThem) {
    // Goes by the beginnings of the names, so "extract text" also covers "extract text of P111". A
    // new tool that writes no P1 files has to be added here.
    const bool writesP1 = !GetParam().name.starts_with("postplot") && !GetParam().name.starts_with("extract text") &&
                          !GetParam().name.starts_with("intersect");
    if (!writesP1) {
        GTEST_SKIP() << "writes no P1 files";
    }
    const TempFolder elsewhere;
    const std::set<std::string> names = Names();
    const Process process = GetParam().make(ListFiles(inputs), OutputSetting());
    process->SetOutputChoice({.folder = elsewhere.Path()});
    const std::string log = RunTool(*process);
    EXPECT_TRUE(IsCalledComplete(log)) << log;
    // Nothing may appear beside the inputs, not even for a while longer than the run.
    EXPECT_EQ(Names(), names);
    EXPECT_TRUE(std::filesystem::exists(elsewhere.Path(OutputOf(inputs[0])))) << log;
}

TEST_P(ToolRuns, ReplaceNoFileThatAppearsMeanwhile) {
    if (GetParam().name.starts_with("postplot")) {
        GTEST_SKIP() << "remembers what it was asked about";
    }
    const Process process = GetParam().make(ListFiles(inputs), OutputSetting());
    process->SetOutputChoice({.replaceable = std::set<std::string>()});
    const std::string log = RunTool(*process, 1000000, [&](int step) {
        // The callback comes before each step and counts from 0, so one step has been done. The
        // name was free when the run began, and a check made only then would miss the new file.
        if (step == 1) { // the first file is open
            folder.Write(OutputOf(inputs[0]), "another's");
        }
    });
    EXPECT_EQ(folder.Read(OutputOf(inputs[0])), "another's");
    EXPECT_EQ(IsCalledComplete(log), GetParam().isMerge) << log;
}

TEST_P(ToolRuns, KeepTheOldOutputOnAFullDisk) {
    for (const std::string &input : inputs) {
        folder.Write(OutputOf(input), "old");
    }
    const auto names = Names();
    const Process process = GetParam().make(ListFiles(inputs), OutputSetting()); // which may need room itself
    std::string log;
    {
        // Lasts only for this block, so that the checks below can work with files as usual again.
        const FullDisk disk(10);
        log = RunTool(*process);
    }
    EXPECT_TRUE(process->HasErrors());
    EXPECT_FALSE(IsCalledComplete(log)) << log;
    // This is the system's text for EFBIG, the error of a write beyond a limit on file size. A
    // disk that is really full would give ENOSPC and another text.
    EXPECT_NE(log.find("File too large"), log.npos) << log;
    for (const std::string &input : inputs) {
        EXPECT_EQ(folder.Read(OutputOf(input)), "old");
    }
    EXPECT_EQ(Names(), names);
}

TEST_P(ToolRuns, KeepTheOldOutputWhenStopped) {
    folder.Write(OutputOf(inputs[0]), "old");
    const auto names = Names();
    // After these steps `RunTool` calls `End` on a tool that isn't finished, which is how the tool
    // learns that it was stopped.
    const std::string log = Run(inputs, OutputSetting(), GetParam().stepsBeforeStop);
    EXPECT_NE(log.find("\nStopped.\n"), log.npos) << log;
    EXPECT_FALSE(IsCalledComplete(log)) << log;
    EXPECT_EQ(folder.Read(OutputOf(inputs[0])), "old");
    EXPECT_EQ(Names(), names);
}

TEST_P(ToolRuns, KeepNothingOfAFileThatChangesMeanwhile) {
    const Process process = GetParam().make(ListFiles(inputs), OutputSetting());
    const std::string log = RunTool(*process, 1000000, [&](int step) {
        if (step == 1) { // the first file is open
            std::ofstream(inputs[0], std::ios::app) << '\n';
        }
    });
    EXPECT_FALSE(IsCalledComplete(log)) << log;
    EXPECT_NE(log.find("north.p1: the file was changed while it was read"), log.npos) << log;
    EXPECT_EQ(log.find("east.p1: "), log.npos) << log;
    // A shared output may exist, as it can still hold the line EAST. Whether anything of NORTH got
    // into it is left to the loop below, which also looks into files with unexpected names.
    EXPECT_TRUE(GetParam().sharesOutput || !Names().contains(OutputOf(inputs[0])));
    for (const std::string &name : Names()) {
        EXPECT_TRUE(name == "north.p1" || folder.Read(name).find("NORTH") == std::string::npos) << name;
    }
}

TEST_P(ToolRuns, KeepNothingOfAZipMemberWithAWrongDigit) {
    // Stored, so that only the checksum can tell, and too large to be read whole on opening.
    WriteZipFile(folder.Path("a.zip"), {{"a.p1", Text({.streamers = 8, .groups = 120, .shots = 100}), false}});
    std::string archive = folder.Read("a.zip");
    // Flipping the lowest bit turns a digit into its neighbour, '4' into '5' or '9' into '8', so
    // the record keeps its form and still reads as a number. The search starts in the middle of
    // the archive to land in the member's data, not in the zip headers.
    archive[archive.find('.', archive.size() / 2) + 1] ^= 1;
    const std::string log = Run({folder.Write("a.zip", archive) + " > a.p1"}, OutputSetting());
    EXPECT_FALSE(IsCalledComplete(log)) << log;
    EXPECT_NE(log.find("wrong checksum"), log.npos) << log;
    EXPECT_EQ(Names(), (std::set<std::string>{"a.zip", "east.p1", "north.p1"}));
}

TEST_P(ToolRuns, NameAFileThatIsMissingEmptyOrOfAnotherKind) {
    folder.Write("empty.p1", "");
    folder.Write("letter.p1", "Dear all,\nthe lines follow tomorrow.\n");
    for (const char *name : {"missing.p1", "empty.p1", "letter.p1"}) {
        SCOPED_TRACE(name);
        // The odd file stands between two good ones. `ListFiles` passes on a file that it can't
        // open as a bare path, which leaves it to the tool to report it.
        const Process process = GetParam().make(ListFiles({inputs[0], folder.Path(name), inputs[1]}), OutputSetting());
        std::string log = RunTool(*process);
        log += process->GetWarningText();
        // Some tools only warn of a file that they can read but find nothing in.
        const bool warns = log.find("no position") != log.npos || log.find("no points") != log.npos;
        // Either the tool has an error and must not call the run complete, or it has none and must
        // at least have warned. In both cases the next check wants the file's name.
        EXPECT_TRUE(process->HasErrors() ? !IsCalledComplete(log) : warns) << log;
        EXPECT_NE(log.find(name), log.npos) << log;
    }
}

TEST_P(ToolRuns, GoOnAfterABrokenFile) {
    EXPECT_TRUE(IsCalledComplete(Run(inputs, OutputSetting())));
    EXPECT_FALSE(hasErrors);
    std::vector<std::string> expected;
    for (const std::string &input : inputs) {
        expected.push_back(ReadOutputOf(input));
    }
    for (const std::string &input : inputs) {
        // Makes sure that the second run has to write the outputs itself. With a shared output
        // both inputs give the same name, and the second removal simply finds nothing.
        std::filesystem::remove(folder.Path(OutputOf(input)));
    }
    // The archive breaks off in the middle of the line.
    Survey::WriteZip(folder.Path("cut.zip"), {{"cut.p1", Text({.shots = 400})}});
    std::string archive = folder.Read("cut.zip");
    // Overwrites 1000 bytes in the middle and keeps the size, so the directory at the end of the
    // archive stays intact and only the member's data is damaged.
    for (std::size_t i = archive.size() / 2; i < archive.size() / 2 + 1000; ++i) {
        archive[i] = 'x';
    }
    folder.Write("cut.zip", archive);
    // The broken and the missing file stand between the good ones, so EAST gets into an output
    // only if the tool goes on after both.
    const std::string log =
        Run({inputs[0], folder.Path("cut.zip") + " > cut.p1", folder.Path("missing.p1"), inputs[1]}, OutputSetting());
    EXPECT_TRUE(hasErrors);
    EXPECT_FALSE(IsCalledComplete(log)) << log;
    for (std::size_t i = 0; i < inputs.size(); ++i) {
        if (GetParam().isMerge) {
            EXPECT_FALSE(Names().contains(OutputOf(inputs[i]))) << log;
        } else {
            // The good files must give the same output as in the clean run, as if the bad ones had
            // not been listed.
            EXPECT_EQ(ReadOutputOf(inputs[i]), expected[i]) << log;
        }
    }
    EXPECT_FALSE(std::filesystem::exists(folder.Path(GetParam().sharesOutput ? "cut.p1_out" : OutputOf("cut.p1"))));
}
