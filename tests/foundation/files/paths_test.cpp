/*
 * Checks the path functions in two groups. Those that split, join, rename and number paths accept
 * Windows and Linux forms alike and are tested with tables of texts. Those that go to the disk
 * must find files whatever their case, refuse drives, servers and web addresses, and derive the
 * user's folders from the environment. The latter run in a fixture that replaces the home folder
 * and restores the variables afterwards.
 */
#include "foundation/files/paths.h"
#include "tests/support/temp_folder.h"

#include <cstdlib>

#include <gtest/gtest.h>

using namespace Utils;

namespace {

TEST(Paths, TakesPathsApart) {
    const struct {
        const char *path, *dir, *name, *stem, *ext, *withoutExt;
    } cases[] = {
        {"", "", "", "", "", ""},
        {"C:\\data\\line.p190", "C:\\data", "line.p190", "line", "p190", "C:\\data\\line"},
        {"C:\\line.p190", "C:\\", "line.p190", "line", "p190", "C:\\line"},
        {"C:line.p190", "C:", "line.p190", "line", "p190", "C:line"},
        {"/data/archive.tar.gz", "/data", "archive.tar.gz", "archive.tar", "gz", "/data/archive.tar"},
        {"/line", "/", "line", "line", "", "/line"},
        {"\\line", "\\", "line", "line", "", "\\line"},
        {"C:\\a.b\\name", "C:\\a.b", "name", "name", "", "C:\\a.b\\name"},
        {"D:\\survey/2024\\L1.P190", "D:\\survey/2024", "L1.P190", "L1", "P190", "D:\\survey/2024\\L1"},
        {"/survey/", "/survey", "", "", "", "/survey/"},
        {"name.", "", "name.", "name", "", "name"},
        {"run 12:30.log", "", "run 12:30.log", "run 12:30", "log", "run 12:30"},
        {"/home/.hidden", "/home", ".hidden", "", "hidden", "/home/"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.path);
        EXPECT_EQ(ExtractFileDir(c.path), c.dir);
        EXPECT_EQ(ExtractFileName(c.path), c.name);
        EXPECT_EQ(ExtractFileStem(c.path), c.stem);
        EXPECT_EQ(ExtractFileExtNoDot(c.path), c.ext);
        EXPECT_EQ(RemoveFileExt(c.path), c.withoutExt);
    }
}

TEST(Paths, JoinsWithTheFoldersOwnSeparator) {
    // A separator is added only where one is missing, in the style of the folder, and a slash if
    // the folder shows none. C: gets none, since C:\x.txt would be another place than C:x.txt. A
    // name that starts at a root or drive replaces the folder.
    const struct {
        const char *folder, *name, *path;
    } cases[] = {
        {"", "x.txt", "x.txt"},
        {"C:\\data", "", "C:\\data"},
        {"C:\\data", "x.txt", "C:\\data\\x.txt"},
        {"C:\\data\\", "x.txt", "C:\\data\\x.txt"},
        {"/data/lines", "x.txt", "/data/lines/x.txt"},
        {"/", "x.txt", "/x.txt"},
        {"data", "x.txt", "data/x.txt"},
        {"C:", "x.txt", "C:x.txt"},
        {"C:\\data", "\\x.txt", "\\x.txt"},
        {"/data", "D:\\x.txt", "D:\\x.txt"},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(CombinePath(c.folder, c.name), c.path) << c.folder << " + " << c.name;
    }
}

TEST(Paths, DerivesNames) {
    EXPECT_EQ(ChangeFileExt("C:\\data\\line.p190", "csv"), "C:\\data\\line.csv");
    EXPECT_EQ(ChangeFileExt("C:\\data\\line.p190", ""), "C:\\data\\line");
    EXPECT_EQ(ChangeFileExt("", "csv"), "");
    EXPECT_EQ(EnsureFileExt("a.P190", "P190"), "a.P190");
    // Extensions are compared with their case, so p190 is added although P190 is there.
    EXPECT_EQ(EnsureFileExt("a.P190", "p190"), "a.P190.p190");
    EXPECT_EQ(InsertFileNameSuffix("/data/line.p190", "_out"), "/data/line_out.p190");
    // The dot belongs to the folder, so the suffix goes to the very end.
    EXPECT_EQ(InsertFileNameSuffix("C:\\data.1\\line", "_out"), "C:\\data.1\\line_out");
}

TEST(Paths, Expands) {
    const std::string here = std::filesystem::current_path();
    EXPECT_EQ(ExpandFullPath("sub\\..\\line.p190"), here + "/line.p190");
    EXPECT_EQ(ExpandFullPath("/data/./x"), "/data/x");
    // A path on a drive has no place below the current folder and comes back as it is.
    EXPECT_EQ(ExpandFullPath("C:\\data\\x"), "C:\\data\\x");
    EXPECT_EQ(FullPathWithoutExt("line.p190"), here + "/line");
}

TEST(Paths, MakesValidFileNames) {
    // An empty replacement drops the forbidden characters. Device names of Windows and names of
    // dots alone are framed with underscores, whatever the replacement. This comes after
    // replacing: "./." without its slash is "..", which gives "_.._". An empty text still gives a
    // name.
    const struct {
        const char *text, *replacement, *name;
    } cases[] = {
        {"NAD27 / UTM zone 15N", "_", "NAD27 _ UTM zone 15N"},
        {"a\\b/c:d*e?f\"g<h>i|j", "-", "a-b-c-d-e-f-g-h-i-j"},
        {"a/b", "", "ab"},
        {"a\tb\nc\x7f", "_", "a_b_c_"},
        {"con", "-", "_con_"},
        {"LPT9", "-", "_LPT9_"},
        {"CON.txt", "-", "CON.txt"},
        {"..", "_", "_.._"},
        {".", "_", "_._"},
        {"./.", "", "_.._"},
        {"", "_", "_"},
        {"Tromsø", "_", "Tromsø"},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(MakeValidFileName(c.text, c.replacement), c.name) << c.text;
    }
}

TEST(Paths, CutsLongFileNamesBetweenCharacters) {
    std::string text;
    for (int i = 0; i < 200; ++i) {
        text += "ø"; // two bytes
    }
    const std::string name = MakeValidFileName(text + ".p190", "_");
    // The limit is 255 bytes. The extension takes 5 of them and is kept, which leaves 250 for 125
    // whole characters.
    EXPECT_EQ(name, text.substr(0, 250) + ".p190");
    // The 128th character would end at byte 256, so 127 characters with 254 bytes remain.
    EXPECT_EQ(MakeValidFileName(text, "_"), text.substr(0, 254));
}

TEST(Paths, NumbersFiles) {
    const TempFolder folder;
    const std::string log = folder.Path("log");
    EXPECT_EQ(NumberedFileName(log, "txt", NumberedName::NextFree), log + ".00.txt");
    // Nothing exists yet, and the first name is given all the same.
    EXPECT_EQ(NumberedFileName(log, "txt", NumberedName::HighestExisting), log + ".00.txt");
    for (const char *number : {"00", "01", "02", "03", "04", "05", "06", "07", "08", "09", "10"}) {
        folder.Write("log." + std::string(number) + ".txt", "");
    }
    EXPECT_EQ(NumberedFileName(log, "txt", NumberedName::NextFree), log + ".11.txt");
    EXPECT_EQ(NumberedFileName(log, "txt", NumberedName::HighestExisting), log + ".10.txt");
}

TEST(Paths, StepsThroughNumberedFiles) {
    // The number keeps its width, so 09 goes to 10 and 001 to 000, but it grows when needed, as
    // from 9 to 10. It doesn't go below zero. A name without a number gets .000 on a step forward
    // and stays on a step back, and a name without an extension stays as it is.
    const struct {
        const char *path;
        int step;
        const char *result;
    } cases[] = {
        {"", 1, ""},
        {"report", 1, "report"},
        {"C:\\a.b\\report", 1, "C:\\a.b\\report"},
        {"/logs/name.09.log", 1, "/logs/name.10.log"},
        {"name.10.log", -1, "name.09.log"},
        {"name.00.log", -1, "name.00.log"},
        {"log.9.txt", 1, "log.10.txt"},
        {"log.001.txt", -1, "log.000.txt"},
        {"log.1234.txt", 1, "log.1235.txt"},
        {"report.txt", 1, "report.000.txt"},
        {"report.txt", -1, "report.txt"},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(StepNumberedFileName(c.path, c.step), c.result) << c.path;
    }
}

TEST(Paths, RefusesDrivesServersAndAddresses) {
    const TempFolder folder;
    // In these cases one letter before the colon makes a drive and a longer word a web address,
    // even with backslashes after it. Two backslashes at the start name a server, reported like a
    // missing drive.
    const struct {
        const char *path, *message;
    } cases[] = {
        {"D:\\Velkor\\Databases", "cannot find drive D:\\"},
        {"D:/Velkor", "cannot find drive D:/"},
        {"d:line.p190", "cannot find drive d:"},
        {"\\\\nas\\survey\\line.p190", "cannot find drive \\\\nas"},
        {"https://server/page", "a web address is no path: https://server/page"},
        {"mailto:a@b.example", "a web address is no path: mailto:a@b.example"},
        {"https:\\\\server\\page", "a web address is no path: https:\\\\server\\page"},
    };
    for (const auto &c : cases) {
        // Caught by hand because the message is compared too; the failure is reached only when
        // nothing was thrown.
        try {
            NativePath(c.path);
            ADD_FAILURE() << c.path;
        } catch (const PathError &error) {
            EXPECT_STREQ(error.what(), c.message);
        }
        EXPECT_THROW(ExistingPath(c.path), PathError);
        // These answer false where NativePath and ExistingPath throw, and ExpandFullPath returns
        // the path unchanged.
        EXPECT_FALSE(FileExists(c.path));
        EXPECT_FALSE(ForceFolderExists(c.path));
        EXPECT_EQ(ExpandFullPath(c.path), c.path);
    }
    // The length is given because of the zero byte inside, 9 + 1 + 4 = 14. System calls end a path
    // at such a byte and would take line.p190 instead.
    EXPECT_THROW(NativePath(std::string_view("line.p190\0.txt", 14)), PathError);
}

TEST(Paths, FindsFilesWhateverTheirCase) {
    const TempFolder folder;
    const std::string file = folder.Write("Survey/Lines/L001.P190", "H");
    const std::string asked = folder.Path() + "\\survey\\LINES\\l001.p190";
    EXPECT_EQ(ExistingPath(asked), file);
    EXPECT_TRUE(FileExists(asked));
    EXPECT_FALSE(FolderExists(asked));
    EXPECT_TRUE(FolderExists(folder.Path("SURVEY")));
    // The folders get their case from the disk, but the file name stays as asked.
    EXPECT_EQ(NativePath(asked), folder.Path("Survey/Lines/l001.p190")) << "a new file must not replace another";

    // With both files present, the exact name must win over the one that differs in case.
    const std::string exact = folder.Write("Survey/Lines/l001.p190", "H");
    EXPECT_EQ(ExistingPath(exact), exact);
    EXPECT_EQ(ExistingPath(file), file);
}

TEST(Paths, MakesFolders) {
    const TempFolder folder;
    EXPECT_FALSE(ForceFolderExists(""));
    EXPECT_TRUE(ForceFolderExists(folder.Path() + "\\Reports\\2024"));
    EXPECT_TRUE(std::filesystem::is_directory(folder.Path("Reports/2024")));
    EXPECT_TRUE(ForceFolderExists(folder.Path("reports/new")));
    EXPECT_TRUE(std::filesystem::is_directory(folder.Path("Reports/new"))) << "no twin that differs in case only";
    EXPECT_FALSE(ForceFolderExists(folder.Write("file", "") + "/below"));
}

// Gives each test a home folder of its own, without the XDG variables, so that the settings of
// whoever runs the tests have no effect. The environment belongs to the whole process, so TearDown
// must put the old values back.
class UserFolders : public testing::Test {
  protected:
    void SetUp() override {
        setenv("HOME", folder_.Path().c_str(), 1);
        unsetenv("XDG_DATA_HOME");
        unsetenv("XDG_CONFIG_HOME");
    }
    void TearDown() override {
        // Takes back what a test set with SetDataFolder, which would otherwise outlast the
        // fixture.
        SetDataFolder("");
        for (const auto &[name, value] : saved_) {
            value.empty() ? unsetenv(name) : setenv(name, value.c_str(), 1);
        }
    }
    // getenv gives null for a variable that isn't set, and a string can't be made from null. The
    // empty text returned instead tells TearDown to unset the variable.
    static std::string Get(const char *name) {
        const char *value = std::getenv(name);
        return value ? value : "";
    }

    const TempFolder folder_;

  private:
    // Filled while the fixture is constructed, which comes before SetUp changes the variables.
    const std::pair<const char *, std::string> saved_[3] = {
        {"HOME", Get("HOME")}, {"XDG_DATA_HOME", Get("XDG_DATA_HOME")}, {"XDG_CONFIG_HOME", Get("XDG_CONFIG_HOME")}};
};

TEST_F(UserFolders, FollowTheEnvironment) {
    EXPECT_EQ(GetDataFolder(), folder_.Path(".local/share/Velkor/Tarvomi"));
    EXPECT_EQ(GetDefaultDatabasesFolder(), folder_.Path(".local/share/Velkor/Databases"));
    setenv("XDG_DATA_HOME", "/data/share", 1);
    EXPECT_EQ(GetDataFolder(), "/data/share/Velkor/Tarvomi");

    SetDataFolder("/portable");
    EXPECT_EQ(GetDataFolder(), "/portable");
    // The databases lie beside the program's data folder by default, but inside a folder that was
    // set.
    EXPECT_EQ(GetDefaultDatabasesFolder(), "/portable/Databases");
}

TEST_F(UserFolders, KnowTheDesktop) {
    EXPECT_EQ(GetDesktopFolder(), folder_.Path("Desktop"));
    // The file appears between two calls, so the second call must read it anew and put the home
    // folder in place of $HOME.
    folder_.Write(".config/user-dirs.dirs", "# made by the desktop\nXDG_DESKTOP_DIR=\"$HOME/Schreibtisch\"\n");
    EXPECT_EQ(GetDesktopFolder(), folder_.Path("Schreibtisch"));
}

TEST_F(UserFolders, TellWhereTheProgramIs) {
    EXPECT_TRUE(std::filesystem::equivalent(GetProgramFilePath(), "/proc/self/exe"));
    // The name of the test program itself; it must change here when the program is renamed.
    EXPECT_EQ(GetProgramBaseName(), "foundation_test");
    EXPECT_EQ(GetProgramFolder() + "/foundation_test", GetProgramFilePath());
}

} // namespace
