/*
 * Checks the project record and its folders: where they are laid out, how output folders follow a
 * project that moves, what a new project starts with, and when two projects read line names alike.
 * Path rules are tested on plain strings with tables of cases. Real temporary folders are used
 * where the code looks for folders on disk or makes them.
 */
#include "foundation/files/paths.h"
#include "project/tarvomi_project.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

using App::ProjectPaths;
using App::TarvomiProject;

TEST(ProjectPaths, LaysOutTheFolders) {
    // With cloudQC false the folders lie in "/p". With it true they lie under the last argument
    // instead, and the name "N" is part of the paths only when localComputer is false.
    const struct {
        bool cloudQC;
        bool localComputer;
        ProjectPaths paths;
    } cases[] = {
        {false, true, {"/p", "/p/Tarvomi Database", "/p/Tarvomi Output", "/p/Tarvomi Reports"}},
        {true,
         true,
         {"D:\\Velkor\\P1", "D:\\Velkor\\Tarvomi Database", "D:\\Velkor\\Tarvomi Output",
          "D:\\Velkor\\Tarvomi Reports"}},
        {true,
         false,
         {"D:\\Velkor\\Ostrel_Uploads\\N\\P1", "D:\\Velkor\\Halvo_Projects\\N\\Tarvomi Database",
          "D:\\Velkor\\Halvo_Projects\\N\\Tarvomi Output", "D:\\Velkor\\Halvo_Projects\\N\\Tarvomi Reports"}},
    };
    for (const auto &[cloudQC, localComputer, expected] : cases) {
        ProjectPaths paths;
        paths.SetForProject("N", "/p", cloudQC, localComputer, "D:\\Velkor");
        EXPECT_TRUE(paths == expected) << paths.ProjectFolder << ", " << paths.DatabaseFolder;
    }
    ProjectPaths paths = {"/p", "/d", "/o", "/r"};
    paths.SetLocal("");
    EXPECT_TRUE(paths == ProjectPaths()) << "no folders in the root or where the program runs";
}

TEST(ProjectPaths, OutputsFollowTheirFolders) {
    const ProjectPaths north = {"/s/North", "/s/North/Tarvomi Database", "/s/North/Tarvomi Output", "/s/North/Reports"};
    // The trailing slash here, and the backslash in the Windows paths below, must not lead to
    // doubled separators in a result.
    const ProjectPaths south = {"/s/South/", "/s/South/Tarvomi Database", "/s/South/Tarvomi Output",
                                "/s/South/Reports"};
    // Empty folders are left in on purpose of the cases: an empty one must not count as the start
    // of every path.
    const ProjectPaths windows = {"C:\\North", "", "C:\\North\\Out\\", ""};
    // Only the project folder changes here. The output folder stays in North, and so must
    // "/s/North/Merged".
    ProjectPaths nextPhase = north;
    nextPhase.ProjectFolder = "/s/Phase 2";
    ProjectPaths otherOutput = north;
    otherOutput.OutputFolder = "/out";
    const struct {
        ProjectPaths then, now;
        const char *folder, *expected;
    } cases[] = {
        {north, south, "/s/North/Tarvomi Output", "/s/South/Tarvomi Output"},
        {north, south, "/s/North/Tarvomi Output/Merged/", "/s/South/Tarvomi Output/Merged"},
        {north, south, "/s/north/Merged", "/s/South/Merged"},
        {north, south, "/s/North", "/s/South"},
        {north, south, "/s/North Sea/Merged", "/s/North Sea/Merged"},
        {north, south, "/elsewhere/", "/elsewhere/"},
        {north, south, "", ""},
        {windows, south, "c:\\North\\Out\\Merged\\Final", "/s/South/Tarvomi Output/Merged/Final"},
        {windows, south, "C:\\Northern", "C:\\Northern"},
        {north, nextPhase, "/s/North/Merged", "/s/North/Merged"},
        {north, otherOutput, "/s/North/Merged/", "/s/North/Merged/"},
        {north, otherOutput, "/s/North/Tarvomi Output/Maps", "/out/Maps"},
        {{}, south, "/s/North", "/s/North"},
    };
    // Paths are compared by whole folder names and without regard to case: "/s/north/Merged"
    // becomes "/s/South/Merged", but "/s/North Sea/Merged" merely begins with the same letters and
    // stays. A path that follows loses its trailing slash; one that stays is returned as it was
    // given.
    for (const auto &each : cases) {
        EXPECT_EQ(each.now.Follow(each.folder, each.then), each.expected) << each.folder;
    }
}

TEST(TarvomiProject, ASetWhoseOutputFolderMovesLosesItsName) {
    const TempFolder folder;
    ProjectPaths north;
    north.SetLocal(folder.Path("north"));
    TarvomiProject project;
    project.main.Paths.SetLocal(folder.Path("south"));
    project.merge.set = {"client", {"[GENERAL]", "Merge=1", "Output_folder=" + north.OutputFolder + "/Merged"}};
    const App::ParameterSet maps = {"client", {"[P12DXF_Parms]", "OutputFolder=/maps"}};
    project.postplot.set = maps;
    // The project must have its new paths by now; the old ones are passed in, to tell which
    // folders lay in them.
    TakeOutputsAlong(project, north);
    const std::string merged = folder.Path("south/Tarvomi Output/Merged");
    // The set's name is emptied along with the change of a line. The postplot set keeps its name,
    // since "/maps" lay outside the old folders.
    EXPECT_EQ(project.merge.set, (App::ParameterSet{"", {"[GENERAL]", "Merge=1", "Output_folder=" + merged}}));
    EXPECT_TRUE(Utils::FolderExists(merged)) << "Merge takes no other";
    EXPECT_EQ(project.postplot.set, maps);
    project.postplot.set.lines[1] = "OutputFolder=<<" + north.OutputFolder + ">>"; // as older versions wrote it
    TakeOutputsAlong(project, north);
    // The marks around the folder don't hide it, and they are dropped when the line is rewritten.
    EXPECT_EQ(project.postplot.set.lines[1], "OutputFolder=" + project.GetOutputFolder());
}

TEST(TarvomiProject, KnowsItsFilesAndFolders) {
    const TempFolder folder;
    TarvomiProject project;
    project.main.Paths.ProjectFolder = folder.Path("p1");
    project.main.Paths.DatabaseFolder = folder.Path("db");
    EXPECT_EQ(App::GetProjectFileName("/projects", "A"), "/projects/A.prj");
    EXPECT_EQ(project.GetQCParmsDbPath(), folder.Path("db/qc_parms.db"));
    EXPECT_EQ(project.GetLegacyQCParmsDbPath(), folder.Path("p1/Configs/qc_parms.db"));

    // Writing a file is what makes the folder "there" exist.
    folder.Write("there/file", "");
    const struct {
        std::string folder;
        std::string resolved;
    } cases[] = {{folder.Path("there"), folder.Path("there")},
                 {folder.Path("there/gone"), folder.Path("there")},
                 {folder.Path("gone/gone"), folder.Path("p1")},
                 {"", folder.Path("p1")}};
    for (const auto &[before, after] : cases) {
        std::string text = before;
        // A missing folder gives way to its parent, if that exists, and else to the project
        // folder. The search goes no higher: for "gone/gone" the temporary folder exists two
        // levels up, yet "p1" is the result.
        project.ResolveExistingFolder(text);
        EXPECT_EQ(text, after);
    }
}

TEST(TarvomiProject, ANewOneHasNamesForWhatToolsWrite) {
    TarvomiProject project;
    // These three are leftovers of a former project. They don't appear in what is expected below,
    // so they must be reset.
    project.splitFiles.SplitRecentProjectFiles = {"a.spf"};
    project.extract.output_file = "x";
    project.cloudQC.apply = true;
    // As parms is part of the project being reset, clearing the project before parms is copied
    // would lose the name and the paths.
    App::TarvomiProjectMainParms &parms = project.main; // the project's own may be given
    parms.ProjectName = "A";
    parms.Paths = {"/p", "/d", "/o", "/r"};
    // An empty list is a given value too, and must come through as it is.
    parms.LineTypeMappings.Clear();
    InitialiseNewProject(parms, project);

    // Starts from the defaults, so a member not set below must have its default. The report goes
    // to "/r", CSV files go to "/o", and the other paths set start as the project folder.
    TarvomiProject expected;
    expected.main.ProjectName = "A";
    expected.main.Paths = {"/p", "/d", "/o", "/r"};
    expected.main.LineTypeMappings.Clear();
    expected.qc.integrity.reportFile = "/r/integrity.txt";
    expected.qc.offsets.configName = "offsets config";
    expected.qc.offsets.csvFile = "/o/offsets.csv";
    expected.qc.nodes.configName = "nodes config";
    expected.qc.nodes.csvFile = "/o/nodes.csv";
    expected.qc.streamerDepths.csvFile = "/o/strmr_depth.csv";
    expected.qc.rxInterval.csvFile = "/o/rcvr_int.csv";
    expected.qc.feather.csvFile = "/o/feather.csv";
    expected.compare.defaultFolder1 = expected.compare.defaultFolder2 = "/p";
    expected.compare.configName = "compare config";
    expected.compare.csvFile = "/o/compare.csv";
    expected.replay.file1 = expected.replay.file2 = "/p";
    expected.streamerShape.P190Shapefile = "/p";
    expected.extract.default_dir = "/p";
    expected.extract.config_name = "extract config";
    expected.coordConvert.Convertdir = "/p";
    expected.postplot.node_config_name = "postplot config";
    EXPECT_TRUE(project == expected);
}

TEST(TarvomiProject, TellsWhenLineNamesAreReadInAnotherWay) {
    const App::TarvomiProjectMainParms parms;
    App::TarvomiProjectMainParms other;
    // Name and shot count have no part in reading line names, so differing in them must not
    // matter.
    other.ProjectName = "other";
    other.NumShotsForNodeSearch = 20;
    EXPECT_TRUE(parms.HasSameLineNameRules(other));
    // Each round changes one of the three records in a fresh copy, so each must count by itself.
    for (App::SeqParms App::TarvomiProjectMainParms::*field :
         {&App::TarvomiProjectMainParms::SequenceParms, &App::TarvomiProjectMainParms::LineNumberParms,
          &App::TarvomiProjectMainParms::LineTypeParms}) {
        App::TarvomiProjectMainParms changed = other;
        (changed.*field).start += 1;
        EXPECT_FALSE(parms.HasSameLineNameRules(changed));
    }
    other.LineTypeMappings.Add("X", "Extra");
    EXPECT_FALSE(parms.HasSameLineNameRules(other));
}
