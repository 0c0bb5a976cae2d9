/*
 * Writes settings, reads them back and compares the resulting INI files byte for byte, since users
 * edit these files too. Changes gather in an IniSettings object and reach the disk through Save,
 * SaveAs or its destructor, which is why many tests put the object in a block of its own and read
 * the file after it. The rest covers lenient reading, encodings, untouched lines, and files that
 * can't be read or written and must keep their contents.
 */
#include "foundation/files/paths.h"
#include "foundation/ini/ini_settings.h"
#include "tests/support/as_nobody.h"
#include "tests/support/full_disk.h"
#include "tests/support/german_locale.h"
#include "tests/support/temp_folder.h"

#include <filesystem>

#include <gtest/gtest.h>
#include <sys/stat.h>

using App::IniSettings;

namespace {

// A file put in the place of another has a different inode number even if the bytes are equal, so
// comparing the numbers reveals a needless rewrite.
ino_t Inode(const std::string &path) {
    struct stat status {};
    EXPECT_EQ(stat(path.c_str(), &status), 0) << path;
    return status.st_ino;
}

// Each test gets a fresh folder. As a member of the fixture it outlives the locals of the test
// body, including settings that save when they are destroyed.
class IniSettingsTest : public testing::Test {
  protected:
    TempFolder folder;
};

} // namespace

TEST_F(IniSettingsTest, WritesEachKindInItsForm) {
    // Numbers must keep their decimal point in the file even where the locale uses a comma: 1.235,
    // not 1,235.
    const GermanLocale decimalComma;
    const std::string path = folder.Path("new/folder/a.ini");
    {
        IniSettings settings(path);
        ASSERT_TRUE(settings.IsOk()) << settings.ErrorText();
        EXPECT_TRUE(std::filesystem::exists(path)) << "a missing file is created at once";
        // Each line break turns into one space, with "\r\n" counting as one break; otherwise the
        // rest of the text would become lines of their own in the file.
        settings.WriteString("A", "text", "two\r\nlines\nor\rthree");
        // With true the value is put between "<<" and ">>", because plain values lose their outer
        // spaces when read.
        settings.WriteString("A", "quoted", "  x  ", true);
        settings.WriteInteger("A", "integer", -42);
        settings.WriteBool("A", "flag", true);
        settings.WriteChar("A", "char", 'V');
        // Rounded to the given number of decimals; the whole number below still gets its one, as
        // 7.0.
        settings.WriteDouble("A", "double", 1.23456, 3);
        settings.WriteDouble("A", "whole", 7, 1);
        settings.WriteColour("A", "colour", 255);
        settings.WriteDateTime("B", "time", App::DateTime::Encode(2024, 3, 5, 14, 7, 9, 123));
        // An empty time is stored as the date 1899-12-30 and is recognised as empty again when
        // read.
        settings.WriteDateTime("B", "none", {});
        settings.WriteWinParms("B", "Main",
                               {.top = 1, .left = 2, .height = 3, .width = 4, .state = 2, .visible = false});
        settings.WriteStringList("C", "names", {"x", "y"});
        // The false leaves out the underscore before the index, giving "recent0" but still
        // "recent_Count". Reading needs the same false to find the items.
        settings.WriteStringList("C", "recent", {"p"}, false);
        settings.WriteBoolList("C", "flags", {true, false});
        settings.WriteIntList("C", "empty", {});
        // Here the colour is written as decimal 255, unlike the hexadecimal form of WriteColour.
        settings.WriteGraphicsFiles("C", "map", {App::GraphicsFileAttributes("coast.dxf", true, App::Colours::Red)});
    }
    EXPECT_EQ(folder.Read("new/folder/a.ini"), "[A]\n"
                                               "text=two lines or three\n"
                                               "quoted=<<  x  >>\n"
                                               "integer=-42\n"
                                               "flag=1\n"
                                               "char=V\n"
                                               "double=1.235\n"
                                               "whole=7.0\n"
                                               "colour=0x000000FF\n"
                                               "\n"
                                               "[B]\n"
                                               "time=2024-03-05T14:07:09.123Z\n"
                                               "none=1899-12-30T00:00:00.000Z\n"
                                               "Main_Top=1\n"
                                               "Main_Left=2\n"
                                               "Main_Height=3\n"
                                               "Main_Width=4\n"
                                               "Main_State=2\n"
                                               "Main_Visible=0\n"
                                               "\n"
                                               "[C]\n"
                                               "names_Count=2\n"
                                               "names_0=x\n"
                                               "names_1=y\n"
                                               "recent_Count=1\n"
                                               "recent0=p\n"
                                               "flags_Count=2\n"
                                               "flags_0=1\n"
                                               "flags_1=0\n"
                                               "empty_Count=0\n"
                                               "map_Count=1\n"
                                               "map_0_Filename=coast.dxf\n"
                                               "map_0_Plot=1\n"
                                               "map_0_Colour=255\n"
                                               "\n");

    // The true opens the file for reading only.
    const IniSettings settings(path, true);
    EXPECT_EQ(settings.ReadDateTime("B", "time", {}), App::DateTime::Encode(2024, 3, 5, 14, 7, 9, 123));
    // The default differs from an empty time on purpose: the stored empty value has to win over
    // it.
    EXPECT_TRUE(settings.ReadDateTime("B", "none", App::DateTime(1)).IsNone());
    const App::WinParms main = settings.ReadWinParms("B", "Main", {});
    EXPECT_EQ(main, (App::WinParms{.top = 1, .left = 2, .height = 3, .width = 4, .state = 2, .visible = false}));
    EXPECT_TRUE(settings.WinParmsExist("B", "Main"));
    EXPECT_FALSE(settings.WinParmsExist("B", "Other"));
    EXPECT_EQ(settings.ReadStringList("C", "recent", false), std::vector<std::string>{"p"});
    EXPECT_EQ(settings.ReadBoolList("C", "flags"), (std::vector<bool>{true, false}));
    const auto maps = settings.ReadGraphicsFiles("C", "map");
    ASSERT_EQ(maps.size(), 1u);
    EXPECT_EQ(maps[0], App::GraphicsFileAttributes("coast.dxf", true, App::Colours::Red));
}

TEST_F(IniSettingsTest, ReadsWhatUsersAndOlderVersionsWrote) {
    const IniSettings settings(folder.Write("a.ini", "above = ignored\r\n"
                                                     " [ General ] \r\n"
                                                     "  Key  =  some text  \r\n"
                                                     ";comment=1\r\n"
                                                     "empty=\r\n"
                                                     "alone\r\n"
                                                     "word=abc\r\n"
                                                     "hex=0xFF8000\r\n"
                                                     "plus= +5\r\n"
                                                     "decimal=2.5\r\n"
                                                     "open=<<a\r\n"
                                                     "close=a>>\r\n"
                                                     "marks=<<>>\r\n"
                                                     "equals=a=b\r\n"
                                                     "key=second\r\n"
                                                     "local=05/03/2024 14:07\r\n"
                                                     "[general]\r\n"
                                                     "later=1\r\n"),
                               true);
    // Section and key names match regardless of case and surrounding spaces are dropped. Of two
    // equal keys the first counts, so "key=second" has no effect.
    EXPECT_EQ(settings.ReadString("GENERAL", "KEY"), "some text");
    EXPECT_EQ(settings.ReadString("general", "equals"), "a=b");
    // A key with nothing after "=" exists and gives an empty text; the default is only for a key
    // that is missing.
    EXPECT_EQ(settings.ReadString("general", "empty", "default"), "");
    EXPECT_EQ(settings.ReadString("general", "missing", "default"), "default");
    EXPECT_TRUE(settings.ValueExists("general", "alone"));
    // Lines before the first section, comments, and the contents of a repeated section are not
    // visible as values.
    for (const char *key : {"above", ";comment", "comment", "later"}) {
        EXPECT_FALSE(settings.ValueExists("general", key)) << key;
    }

    // With true, a mark at either end is removed even if its partner is missing.
    EXPECT_EQ(settings.ReadString("general", "open", {}, true), "a");
    EXPECT_EQ(settings.ReadString("general", "close", {}, true), "a");
    // This one removes the marks only as a pair, so a lone "<<" or ">>" stays part of the text.
    EXPECT_EQ(settings.ReadStringUnquoted("general", "open"), "<<a");
    EXPECT_EQ(settings.ReadStringUnquoted("general", "close"), "a>>");
    EXPECT_EQ(settings.ReadStringUnquoted("general", "marks"), "");

    EXPECT_EQ(settings.ReadInteger("general", "plus", 1), 5);
    // Unreadable text gives the default for integers and flags, but 0 for doubles and colours, as
    // the checks below show. Callers can't rely on one rule for all kinds.
    EXPECT_EQ(settings.ReadInteger("general", "word", 1), 1);
    // Any such number other than zero counts as true, here 5.
    EXPECT_TRUE(settings.ReadBool("general", "plus", false));
    EXPECT_TRUE(settings.ReadBool("general", "word", true));
    EXPECT_EQ(settings.ReadDouble("general", "decimal", 1), 2.5);
    // For a double, an empty value does count as missing, unlike for a string.
    EXPECT_EQ(settings.ReadDouble("general", "empty", 1), 1);
    EXPECT_EQ(settings.ReadDouble("general", "word", 1), 0);
    EXPECT_EQ(settings.ReadColour("general", "hex", 1), 0xFF8000u);
    EXPECT_EQ(settings.ReadColour("general", "word", 1), 0u);
    EXPECT_EQ(settings.ReadColour("general", "missing", 1), 1u);
    EXPECT_EQ(settings.ReadChar("general", "word", 'x'), 'a');
    EXPECT_EQ(settings.ReadChar("general", "empty", 'x'), 'x');
    // A day/month/year text isn't taken for a date, so the default comes back.
    EXPECT_EQ(settings.ReadDateTime("general", "local", App::DateTime(7)), App::DateTime(7));
}

TEST_F(IniSettingsTest, ChangesOnlyWhatIsWritten) {
    const std::string path = folder.Write("a.prj", "; my survey\r\n"
                                                   "[A]\r\n"
                                                   "one = 1\r\n"
                                                   "; about two\r\n"
                                                   "Two = 2\r\n"
                                                   "\r\n"
                                                   "; the next one\r\n"
                                                   "[B]\r\n"
                                                   "old=1\r\n"
                                                   "old=2\r\n"
                                                   "[A]\r\n"
                                                   "ignored=1\r\n"
                                                   "[C]\r\n"
                                                   "x=1");
    {
        IniSettings settings(path);
        // The value is already 1, so the line keeps its spaces around "=".
        settings.WriteInteger("a", "one", 1);
        // The changed line is written anew without spaces, but with the key spelled "Two" as in
        // the file.
        settings.WriteInteger("a", "two", 3);
        // A new key goes after the last key of its section, ahead of the blank line and the
        // comment that lead to the next section.
        settings.WriteInteger("a", "new", 4);
        // Both lines named "old" must go. If only the first went, the second would become the
        // value.
        settings.EraseKey("b", "old");
        // A new section is added at the end after a blank line. The last line, "x=1", first gets
        // the line end it lacked, and the file's "\r\n" is used for all that is added.
        settings.WriteInteger("D", "y", 5);
        EXPECT_FALSE(settings.ValueExists("b", "old"));
    }
    EXPECT_EQ(folder.Read("a.prj"), "; my survey\r\n"
                                    "[A]\r\n"
                                    "one = 1\r\n"
                                    "; about two\r\n"
                                    "Two=3\r\n"
                                    "new=4\r\n"
                                    "\r\n"
                                    "; the next one\r\n"
                                    "[B]\r\n"
                                    "[A]\r\n"
                                    "ignored=1\r\n"
                                    "[C]\r\n"
                                    "x=1\r\n"
                                    "\r\n"
                                    "[D]\r\n"
                                    "y=5\r\n"
                                    "\r\n");
    {
        IniSettings settings(path);
        // Takes out both [A] blocks along with the comment inside the first. The comment just
        // above [B] stays, as it belongs to what follows.
        settings.EraseSection("A");
        EXPECT_FALSE(settings.SectionExists("A"));
    }
    EXPECT_EQ(folder.Read("a.prj"), "; my survey\r\n"
                                    "; the next one\r\n"
                                    "[B]\r\n"
                                    "[C]\r\n"
                                    "x=1\r\n"
                                    "\r\n"
                                    "[D]\r\n"
                                    "y=5\r\n"
                                    "\r\n")
        << "the repeated section must not come to life";
}

TEST_F(IniSettingsTest, LeavesTheFileAloneWhenNothingChanged) {
    // The spaces around the last value and the missing final line end would not survive a rewrite,
    // so they show whether one took place.
    const std::string text = "[A]\nn=1\nlist_Count=2\nlist_0=x\nlist_1=y\nlast = z  ";
    const std::string path = folder.Write("a.ini", text);
    const ino_t before = Inode(path);
    {
        IniSettings settings(path);
        settings.WriteInteger("A", "n", 1);
        // Writing an equal list must not count as a change either, although writing a different
        // one replaces its item lines.
        settings.WriteStringList("A", "list", {"x", "y"});
        settings.WriteString("A", "last", "z");
        // Having nothing to save is a success.
        EXPECT_TRUE(settings.Save());
    }
    EXPECT_EQ(Inode(path), before);
    EXPECT_EQ(folder.Read("a.ini"), text);
}

TEST_F(IniSettingsTest, ListsShrinkAndSurviveWrongCounts) {
    IniSettings settings(folder.Write("a.ini",
                                      "[A]\nlist_Count=5\nlist_0=a\nlist_1=b\nlist_2=c\nlist_3=d\nlist_4=e\nz=1\n"
                                      "gaps_0=1\ngaps_1=2\ngaps_5=3\ngaps_100=4\n"
                                      "huge_Count=2000000000\nhuge_0=7\nnegative_Count=-1\nnegative_0=7\n"));
    // Missing indexes are skipped, so item 5 follows item 1 directly. Item 100 lies outside the
    // range.
    EXPECT_EQ(settings.ReadIntList("A", "gaps"), (std::vector<int>{1, 2, 3})) << "items 0 to 99 without a count";
    // The count is only an upper bound: two billion promised, one item present, one returned.
    EXPECT_EQ(settings.ReadIntList("A", "huge"), std::vector<int>{7});
    // A negative count means an empty list, even though an item 0 is there.
    EXPECT_TRUE(settings.ReadIntList("A", "negative").empty());

    settings.WriteStringList("A", "list", {"a", "b", "c"});
    // A list is found by its bare name, though the file has no key "list", only "list_Count" and
    // the items.
    EXPECT_TRUE(settings.ValueExists("A", "list"));
    // Items beyond the new count are erased, so five items shrunk to three leave no 3 and 4
    // behind.
    EXPECT_FALSE(settings.ValueExists("A", "list_3"));
    EXPECT_FALSE(settings.ValueExists("A", "list_4"));
    ASSERT_TRUE(settings.Save());
    // The count keeps its line, while the old items vanish from below it and the new ones go to
    // the end of the section. The 23 characters reach just into the first "gaps" line.
    EXPECT_EQ(folder.Read("a.ini").substr(0, 23), "[A]\nlist_Count=3\nz=1\nga");
    EXPECT_TRUE(folder.Read("a.ini").ends_with("negative_0=7\nlist_0=a\nlist_1=b\nlist_2=c\n"));
}

TEST_F(IniSettingsTest, KnowsTheEncodingOfTheFile) {
    // Plain ASCII is saved without a mark; any other text is saved as UTF-8 with the mark EF BB
    // BF, whatever it was before. The bytes E6 80 are not complete UTF-8, so they are read as
    // Windows-1252, an "æ" and a euro sign. The UTF-16 text needs its length of 18, since its zero
    // bytes would otherwise end it early.
    const struct {
        const char *description;
        std::string bytes;
        const char *value, *rewritten;
    } cases[] = {
        {"ASCII", "[A]\nk=a\n", "a", "[A]\nk=a\nn=1\n"},
        {"UTF-8 with mark", "\xEF\xBB\xBF[A]\nk=\xC3\xA6\n", "\xC3\xA6", "\xEF\xBB\xBF[A]\nk=\xC3\xA6\nn=1\n"},
        {"UTF-8 without", "[A]\nk=\xC3\xA6\n", "\xC3\xA6", "\xEF\xBB\xBF[A]\nk=\xC3\xA6\nn=1\n"},
        {"Windows-1252", "[A]\nk=\xE6\x80\n", "\xC3\xA6\xE2\x82\xAC", "\xEF\xBB\xBF[A]\nk=\xC3\xA6\xE2\x82\xAC\nn=1\n"},
        {"UTF-16", {"\xFF\xFE[\0A\0]\0\n\0k\0=\0\xE6\0\n\0", 18}, "\xC3\xA6", "\xEF\xBB\xBF[A]\nk=\xC3\xA6\nn=1\n"},
    };
    for (const auto &each : cases) {
        SCOPED_TRACE(each.description);
        IniSettings settings(folder.Write("a.ini", each.bytes));
        EXPECT_EQ(settings.ReadString("A", "k"), each.value);
        settings.WriteInteger("A", "n", 1);
        EXPECT_TRUE(settings.Save());
        EXPECT_EQ(folder.Read("a.ini"), each.rewritten);
    }
}

TEST_F(IniSettingsTest, SaysWhenAFileCannotBeOpened) {
    IniSettings drive("Q:\\Velkor\\a.ini");
    EXPECT_FALSE(drive.IsOk());
    // Searching backwards from position 0 can only match at the very start, so this tests how the
    // message begins.
    EXPECT_EQ(drive.ErrorText().rfind("cannot find drive Q:", 0), 0u) << drive.ErrorText();
    drive.WriteInteger("A", "n", 1);
    // Values can still be set after a failed opening, but they can't be saved.
    EXPECT_FALSE(drive.Save());

    folder.Write("file", "");
    // "file" is a plain file, so no folder of that name can be made to hold the settings.
    const IniSettings inFile(folder.Path("file/a.ini"));
    EXPECT_FALSE(inFile.IsOk());

    const IniSettings readOnly(folder.Path("none.ini"), true);
    // For reading only, a missing file is no error and isn't created; every value then has its
    // default.
    EXPECT_TRUE(readOnly.IsOk());
    EXPECT_FALSE(std::filesystem::exists(folder.Path("none.ini")));
}

TEST_F(IniSettingsTest, NeverReplacesAFileThatItCantRead) {
    const std::string path = folder.Write("a.ini", "[A]\nn=1\n");
    // With the folder open to everyone, file permissions alone would not stop the other user from
    // putting a new file in place of this one. Only the refusal to save protects it.
    std::filesystem::permissions(folder.Path(), std::filesystem::perms::all);
    // Writable but not readable, so that a program which merely tries to write would succeed.
    ASSERT_EQ(::chmod(path.c_str(), 0222), 0);
    {
        // Root could read the file despite its mode. Declared before settings, so it is destroyed
        // after them, and whatever their destructor does still happens as that user.
        const AsNobody user;
        IniSettings settings(path);
        EXPECT_FALSE(settings.IsOk());
        settings.WriteInteger("A", "m", 2);
        EXPECT_FALSE(settings.Save());
    }
    // Back as the owner, the test makes the file readable again to look at its contents.
    ASSERT_EQ(::chmod(path.c_str(), 0600), 0);
    EXPECT_EQ(folder.Read("a.ini"), "[A]\nn=1\n");
}

TEST_F(IniSettingsTest, FailedWritingKeepsTheOldFile) {
    const std::string path = folder.Write("a.ini", "[A]\nn=1\n");
    IniSettings settings(path);
    // The 5000 characters can't fit into the 1000 bytes of room set below.
    settings.WriteString("A", "long", std::string(5000, 'x'));
    {
        const FullDisk room(1000);
        // The failed Save reports through its result and through IsOk, but the changes stay in
        // memory.
        EXPECT_FALSE(settings.Save());
        EXPECT_FALSE(settings.IsOk());
    }
    EXPECT_EQ(folder.Read("a.ini"), "[A]\nn=1\n");
    // The same object can try again without writing the value anew, and success clears the earlier
    // error.
    EXPECT_TRUE(settings.Save()) << "there is room again";
    EXPECT_TRUE(settings.IsOk());
    EXPECT_EQ(folder.Read("a.ini"), "[A]\nn=1\nlong=" + std::string(5000, 'x') + "\n");
}

TEST_F(IniSettingsTest, SavesToAnotherFile) {
    const std::string path = folder.Write("a.ini", "[A]\nold=1\n");
    // Opening for reading only still allows changes in memory; they just go to another file
    // through SaveAs.
    IniSettings settings(path, true);
    settings.WriteString("A", "new", "2");
    // The new file gets the old contents and the changes together, and its missing folder is made.
    // From then on the object goes by the new name.
    ASSERT_TRUE(settings.SaveAs(folder.Path("other/b.ini"))) << settings.ErrorText();
    EXPECT_EQ(folder.Read("other/b.ini"), "[A]\nold=1\nnew=2\n");
    EXPECT_EQ(folder.Read("a.ini"), "[A]\nold=1\n");
    EXPECT_EQ(settings.FileName(), folder.Path("other/b.ini"));

    EXPECT_FALSE(settings.SaveAs("D:\\b.ini"));
    EXPECT_FALSE(settings.IsOk());
    // Saving would otherwise create a file that lacks all the settings of the original.
    EXPECT_FALSE(IniSettings("D:\\a.ini", true).SaveAs(folder.Path("c.ini"))) << "the file could not be read";
}

TEST_F(IniSettingsTest, AnEmptyNameIsTheSettingsFile) {
    // The data folder applies to the whole process. It must be set before the settings are opened
    // and set back afterwards, or later tests would work in a temporary folder that no longer
    // exists.
    Utils::SetDataFolder(folder.Path("data"));
    {
        const IniSettings settings("");
        EXPECT_EQ(settings.FileName(), App::GetDefaultIniPath());
    }
    Utils::SetDataFolder("");
    // Nothing was written to the settings; opening them was enough to create the folder and the
    // file.
    EXPECT_TRUE(std::filesystem::exists(folder.Path("data/foundation_test.ini")));
}
