/*
 * Exercises saving, loading, renaming, copying and preparing projects on real files in a temporary
 * folder, which the fixture also sets as the data folder. The grid units serve as a mark that
 * tells whose project a file holds. SaveUnderItsName and SaveAs take fileName both ways: going in,
 * it is the file the project came from, whose foreign text is carried along; after a success it is
 * the file written. After a failure the tests expect fileName and the files on disk to be as
 * before.
 */
#include "foundation/files/paths.h"
#include "project/tarvomi_project_manager.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"

#include <filesystem>
#include <iterator>

#include <gtest/gtest.h>

using App::TarvomiProject;
using App::TarvomiProjectManager;

namespace {

// The projects folder is "Project" in a temporary folder.
class ProjectManagerTest : public testing::Test {
  protected:
    // Members are made before this body runs, so the folder has a path by now. The setting lives
    // outside the fixture, which is why the destructor takes it back; its body runs before the
    // folder member goes.
    ProjectManagerTest() { Utils::SetDataFolder(folder.Path()); }
    ~ProjectManagerTest() override { Utils::SetDataFolder({}); }

    // The units are derived from the name, as "units of A" for "A", so a file's content can be
    // told from its file name after a renaming or a replacement.
    static TarvomiProject Named(const std::string &name) {
        TarvomiProject project;
        project.main.ProjectName = name;
        project.GridUnits = "units of " + name;
        return project;
    }
    std::string Saved(const std::string &name) {
        const std::string path = folder.Path("Project/" + name + ".prj");
        EXPECT_TRUE(TarvomiProjectManager::Save(path, Named(name)));
        return path;
    }
    // A failed load gives "no file", so one comparison checks both that the file loads and whose
    // units are in it.
    static std::string UnitsIn(const std::string &path) {
        TarvomiProject project;
        return TarvomiProjectManager::Load(path, project) ? project.GridUnits : "no file";
    }
    // Takes the name with its extension, unlike Saved, so that backups such as "A.prj.bak" can be
    // read too.
    std::string Units(const std::string &name) { return UnitsIn(folder.Path("Project/" + name)); }

    TempFolder folder;
    std::string error;
    // Handed to each PrepareForUse call of a test, so one call can know what an earlier one has
    // reported. It starts empty, as gtest builds a new fixture for every test.
    std::vector<std::string> knownDbs;
};

} // namespace

TEST_F(ProjectManagerTest, SavingKeepsForeignKeysAndTheFormerText) {
    // A comment, a foreign key in a section the project uses and a whole foreign section: the
    // project has no member for these, so saving must take them from the file.
    const std::string path = folder.Write("a.prj", "; by hand\n[GENERAL]\ngrid_units=feet\nother=1\n[MINE]\nx=2\n");
    const std::string before = folder.Read("a.prj");
    TarvomiProject project;
    ASSERT_TRUE(TarvomiProjectManager::Load(path, project));
    EXPECT_EQ(folder.Read("a.prj"), before) << "loading writes nothing";

    project.GridUnits = "yards";
    ASSERT_TRUE(TarvomiProjectManager::Save(path, project));
    EXPECT_EQ(folder.Read("a.prj.bak"), before);
    const std::string after = folder.Read("a.prj");
    // The line breaks are part of the searched text, so a key must stand on a line of its own and
    // x=2 must still follow [MINE] directly.
    for (const char *kept : {"; by hand\n", "\nother=1\n", "\n[MINE]\nx=2\n", "\ngrid_units=yards\n"}) {
        EXPECT_NE(after.find(kept), std::string::npos) << kept;
    }

    // The backup goes back one save only: now it holds the text of the first save, no longer the
    // one written by hand.
    ASSERT_TRUE(TarvomiProjectManager::Save(path, project));
    EXPECT_EQ(folder.Read("a.prj.bak"), after);
}

TEST_F(ProjectManagerTest, ReportsWhatCannotBeSaved) {
    const TarvomiProject project = Named("A");
    EXPECT_FALSE(TarvomiProjectManager::Save("", project, &error));
    EXPECT_FALSE(error.empty());
    // Where there are no drive letters this is a legal relative name, and a careless save would
    // leave a file with backslashes in the working directory.
    EXPECT_FALSE(TarvomiProjectManager::Save("D:\\Projects\\a.prj", project, &error));
    // The parent of a.prj is a plain file here, so no folder can be made for it.
    EXPECT_FALSE(TarvomiProjectManager::Save(folder.Write("file", "") + "/a.prj", project, &error));
    // The one entry is "file" from the call above.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path()), {}), 1)
        << "no settings file, and nothing else, was written";

    const std::string path = Saved("A");
    const std::string before = folder.Read("Project/A.prj");
    // Emptied so that the name found below must come from the save on the full disk, not from the
    // failures above.
    error.clear();
    {
        // There is room for ten bytes more than the present file. The units grow from the 10
        // characters of "units of A" to 100, so the new text is 90 longer and doesn't fit, while a
        // copy of the old one would.
        const FullDisk disk(before.size() + 10);
        TarvomiProject larger = project;
        larger.GridUnits = std::string(100, 'x');
        EXPECT_FALSE(TarvomiProjectManager::Save(path, larger, &error));
    }
    EXPECT_NE(error.find("A.prj"), std::string::npos) << error;
    EXPECT_EQ(folder.Read("Project/A.prj"), before);

    // Without its backup a project isn't overwritten.
    std::filesystem::remove(path + ".bak");
    // A folder of the backup's name can't be overwritten by a file, so the backup fails. A backup
    // file that is already there has to be removed first, or the folder couldn't be made.
    std::filesystem::create_directory(path + ".bak");
    EXPECT_FALSE(TarvomiProjectManager::Save(path, Named("B"), &error));
    EXPECT_EQ(folder.Read("Project/A.prj"), before);
}

TEST_F(ProjectManagerTest, LoadsNothingFromWhatIsNoFile) {
    TarvomiProject project = Named("A");
    Saved("A");
    // "Project" does exist, as Saved put a file in it, so a check for existence alone wouldn't do.
    for (const std::string &name :
         {std::string(), folder.Path("none.prj"), folder.Path("Project"), std::string("D:\\a")}) {
        EXPECT_FALSE(TarvomiProjectManager::Load(name, project)) << name;
    }
    // A failed load leaves the caller's project untouched, not reset to defaults.
    EXPECT_TRUE(project == Named("A"));
}

TEST_F(ProjectManagerTest, ANewProjectGetsAFileOfItsName) {
    std::string fileName;
    EXPECT_FALSE(TarvomiProjectManager::IsNameTaken("A", fileName));
    // An empty fileName stands for a project without a file; the path is made from the projects
    // folder and the name, and is handed back.
    ASSERT_TRUE(TarvomiProjectManager::SaveUnderItsName(Named("A"), fileName, &error)) << error;
    EXPECT_EQ(fileName, folder.Path("Project/A.prj"));
    EXPECT_EQ(Units("A.prj"), "units of A");
}

TEST_F(ProjectManagerTest, AnEditedProjectStaysInItsFile) {
    std::string fileName = Saved("A");
    TarvomiProject project = Named("A");
    project.GridUnits = "edited";
    // A.prj exists, but it is the project's own file, so the name is free for it.
    EXPECT_FALSE(TarvomiProjectManager::IsNameTaken("A", fileName));
    ASSERT_TRUE(TarvomiProjectManager::SaveUnderItsName(project, fileName, &error)) << error;
    EXPECT_EQ(fileName, folder.Path("Project/A.prj"));
    EXPECT_EQ(Units("A.prj"), "edited");
    EXPECT_EQ(Units("A.prj.bak"), "units of A");
}

TEST_F(ProjectManagerTest, ARenamedProjectTakesItsFileAlong) {
    std::string fileName = folder.Write("Project/A.prj", "[MINE]\nx=2\n");
    EXPECT_FALSE(TarvomiProjectManager::IsNameTaken("B", fileName));
    ASSERT_TRUE(TarvomiProjectManager::SaveUnderItsName(Named("B"), fileName, &error)) << error;
    EXPECT_EQ(fileName, folder.Path("Project/B.prj"));
    EXPECT_EQ(Units("B.prj"), "units of B");
    // Position 0 means that the foreign section still opens the file and the project's own keys
    // came behind it.
    EXPECT_EQ(folder.Read("Project/B.prj").find("[MINE]\nx=2\n"), 0u);
    // There was no B.prj to back up; the backup holds the text of the file that was renamed.
    EXPECT_EQ(folder.Read("Project/B.prj.bak"), "[MINE]\nx=2\n");
    EXPECT_FALSE(std::filesystem::exists(folder.Path("Project/A.prj")));

    // Letter case alone makes another name here, and the same project.
    EXPECT_FALSE(TarvomiProjectManager::IsNameTaken("b", fileName));
    ASSERT_TRUE(TarvomiProjectManager::SaveUnderItsName(Named("b"), fileName, &error)) << error;
    EXPECT_EQ(folder.Read("Project/b.prj").find("[MINE]\nx=2\n"), 0u);
    // B.prj can be gone while b.prj is there only on a file system that tells letter case apart.
    EXPECT_FALSE(std::filesystem::exists(folder.Path("Project/B.prj")));
}

TEST_F(ProjectManagerTest, ARenamedProjectMayReplaceAnother) {
    std::string fileName = Saved("A");
    Saved("B");
    EXPECT_TRUE(TarvomiProjectManager::IsNameTaken("B", fileName));
    EXPECT_TRUE(TarvomiProjectManager::IsNameTaken("B", "")) << "for a new project";
    TarvomiProject project = Named("B");
    project.GridUnits = "renamed";
    // Saving doesn't refuse a taken name, so a caller who wants to ask the user must call
    // IsNameTaken first. The project replaced survives as the backup, and the old file of the
    // renamed one goes.
    ASSERT_TRUE(TarvomiProjectManager::SaveUnderItsName(project, fileName, &error)) << error;
    EXPECT_EQ(Units("B.prj"), "renamed");
    EXPECT_EQ(Units("B.prj.bak"), "units of B");
    EXPECT_FALSE(std::filesystem::exists(folder.Path("Project/A.prj")));
}

TEST_F(ProjectManagerTest, AProjectFromElsewhereStaysThere) {
    Saved("A");
    std::string fileName = folder.Write("elsewhere/A.prj", "[MINE]\nx=2\n");
    // The name is looked for in the folder of fileName, so the A.prj in the projects folder
    // doesn't count.
    EXPECT_FALSE(TarvomiProjectManager::IsNameTaken("A", fileName));
    // The first round saves in place, the second renames. fileName carries over, so B takes the
    // foreign section from what the first round wrote.
    for (const char *name : {"A", "B"}) {
        ASSERT_TRUE(TarvomiProjectManager::SaveUnderItsName(Named(name), fileName, &error)) << error;
        EXPECT_EQ(fileName, folder.Path("elsewhere/") + name + ".prj");
        EXPECT_EQ(folder.Read("elsewhere/" + std::string(name) + ".prj").find("[MINE]\nx=2\n"), 0u);
    }
    EXPECT_FALSE(Utils::FileExists(folder.Path("elsewhere/A.prj")));
    EXPECT_EQ(Units("A.prj"), "units of A");
    EXPECT_FALSE(Utils::FileExists(folder.Path("Project/B.prj")));
}

TEST_F(ProjectManagerTest, AFailedRenamingChangesNothing) {
    std::string fileName = Saved("A");
    const std::string before = fileName;
    // Such names are refused, not altered, and both kinds of separator count on any platform.
    for (const char *name : {"", "..", "a/b", "a\\b", "C:x", " a"}) {
        EXPECT_FALSE(TarvomiProjectManager::SaveUnderItsName(Named(name), fileName, &error)) << name;
    }
    {
        // Both ways to a new file run out of room; neither may leave a partial B.prj behind.
        const FullDisk disk(100);
        EXPECT_FALSE(TarvomiProjectManager::SaveUnderItsName(Named("B"), fileName, &error));
        EXPECT_FALSE(TarvomiProjectManager::SaveAs(Named("B"), folder.Path("Project/B.prj"), fileName, &error));
    }
    EXPECT_EQ(fileName, before);
    EXPECT_EQ(Units("A.prj"), "units of A");
    EXPECT_FALSE(std::filesystem::exists(folder.Path("Project/B.prj")));
}

TEST_F(ProjectManagerTest, SaveAsMakesACopy) {
    std::string fileName = folder.Write("Project/A.prj", "[MINE]\nx=2\n");
    const std::string copy = folder.Path("new/copy.prj");
    // The foreign section comes from the file in fileName, which stays where it is, unlike in a
    // renaming. The copy has no backup, since it replaced nothing.
    ASSERT_TRUE(TarvomiProjectManager::SaveAs(Named("A"), copy, fileName, &error)) << error;
    EXPECT_EQ(fileName, copy);
    EXPECT_EQ(folder.Read("new/copy.prj").find("[MINE]\nx=2\n"), 0u);
    EXPECT_EQ(folder.Read("Project/A.prj"), "[MINE]\nx=2\n");
    EXPECT_FALSE(std::filesystem::exists(copy + ".bak"));

    // Now the target exists, so its own former text becomes the backup.
    ASSERT_TRUE(TarvomiProjectManager::SaveAs(Named("B"), folder.Path("Project/A.prj"), fileName, &error)) << error;
    EXPECT_EQ(Units("A.prj"), "units of B");
    EXPECT_EQ(folder.Read("Project/A.prj.bak"), "[MINE]\nx=2\n");
}

TEST_F(ProjectManagerTest, PreparesFoldersAndShotCount) {
    TarvomiProject project;
    // The last two can't be folders here and are passed over without a warning; otherwise a folder
    // "https:" would appear in the working directory.
    project.main.Paths = {folder.Path("a/p1"), folder.Path("b/db"), "https://server/page", "D:\\reports"};
    // A count of 3 is raised to 10 in the project itself, while the 25 below is kept.
    project.main.NumShotsForNodeSearch = 3;
    EXPECT_EQ(TarvomiProjectManager::PrepareForUse(project, knownDbs), "");
    EXPECT_EQ(project.main.NumShotsForNodeSearch, 10);
    EXPECT_TRUE(std::filesystem::is_directory(folder.Path("a/p1")));
    EXPECT_TRUE(std::filesystem::is_directory(folder.Path("b/db")));
    EXPECT_FALSE(std::filesystem::exists("https:"));

    project.main.NumShotsForNodeSearch = 25;
    TarvomiProjectManager::PrepareForUse(project, knownDbs);
    EXPECT_EQ(project.main.NumShotsForNodeSearch, 25);
}

TEST_F(ProjectManagerTest, BringsTheOldQCParametersToTheirPlace) {
    TarvomiProject project;
    project.main.Paths = {folder.Path("p1"), folder.Path("db"), "", ""};
    folder.Write("p1/Configs/qc_parms.db", "old");
    // The journal must move with its database: SQLite needs it beside the file to roll back an
    // unfinished change.
    folder.Write("p1/Configs/qc_parms.db-journal", "half a change");
    EXPECT_EQ(TarvomiProjectManager::PrepareForUse(project, knownDbs), "");
    EXPECT_EQ(folder.Read("db/qc_parms.db"), "old");
    EXPECT_EQ(folder.Read("db/qc_parms.db-journal"), "half a change");
    EXPECT_TRUE(std::filesystem::is_empty(folder.Path("p1/Configs")));

    // With a database in both places nothing is moved or overwritten. The one in the database
    // folder stays in use, and the warning comes once for the same knownDbs.
    folder.Write("p1/Configs/qc_parms.db", "older");
    const std::string warning = TarvomiProjectManager::PrepareForUse(project, knownDbs);
    EXPECT_NE(warning.find("In use:\n    " + folder.Path("db/qc_parms.db")), std::string::npos) << warning;
    EXPECT_EQ(TarvomiProjectManager::PrepareForUse(project, knownDbs), "") << "the user knows by now";
    EXPECT_EQ(folder.Read("db/qc_parms.db"), "old");
    EXPECT_EQ(folder.Read("p1/Configs/qc_parms.db"), "older");

    project.main.Paths.DatabaseFolder = folder.Path("p1/Configs");
    EXPECT_EQ(TarvomiProjectManager::PrepareForUse(project, knownDbs), "") << "it is the same one";

    // This folder can't be made, as its parent is a plain file; the failure is reported and the
    // old database stays in its place.
    project.main.Paths.DatabaseFolder = folder.Write("file", "") + "/db";
    EXPECT_NE(TarvomiProjectManager::PrepareForUse(project, knownDbs), "");
    EXPECT_EQ(folder.Read("p1/Configs/qc_parms.db"), "older");
}

TEST_F(ProjectManagerTest, NeitherLoadsNorAddsToAnotherKindOfFile) {
    // The text has a section and a key of a project, so finding those isn't enough to take the
    // file for one.
    const std::string text = "H0100 SURVEY AREA\n[GENERAL]\ngrid_units=feet\n";
    std::string path = folder.Write("line.p190", text);
    TarvomiProject project = Named("North");
    EXPECT_FALSE(TarvomiProjectManager::Load(path, project, &error));
    EXPECT_EQ(project, Named("North"));
    EXPECT_NE(error.find("another kind of file"), std::string::npos) << error;
    EXPECT_FALSE(TarvomiProjectManager::Save(path, project));
    EXPECT_FALSE(Utils::FileExists(path + ".bak"));

    ASSERT_TRUE(TarvomiProjectManager::SaveAs(project, folder.Path("rescued.prj"), path));
    // Starting with [GENERAL] shows that nothing from the top of the foreign file was carried
    // along, as it would be from a project.
    EXPECT_TRUE(folder.Read("rescued.prj").starts_with("[GENERAL]"));
    EXPECT_EQ(folder.Read("line.p190"), text);
}

TEST_F(ProjectManagerTest, SavesWhatALinkLeadsToOnlyWhenItIsAProject) {
    const TempFolder desktop;
    const std::string text = "[General]\ngrid_units=feet\n";
    const std::string links[] = {desktop.Path("link.prj"), desktop.Path("other.prj")};
    // Both targets hold the same text and both links end in ".prj", so only the target's own name
    // and place can make the difference.
    std::filesystem::create_symlink(folder.Write("survey/North.prj", text), links[0]);
    std::filesystem::create_symlink(folder.Write("home/desktop.conf", text), links[1]);
    for (const std::string &link : links) {
        EXPECT_TRUE(TarvomiProjectManager::Save(link, Named("North")));
        EXPECT_EQ(UnitsIn(link), "units of North");
    }
    EXPECT_EQ(UnitsIn(folder.Path("survey/North.prj")), "units of North");
    // The link loads as North and yet its target is unchanged, so the save replaced the link by a
    // file instead of writing through it.
    EXPECT_EQ(folder.Read("home/desktop.conf"), text);
}
