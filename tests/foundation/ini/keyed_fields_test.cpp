/*
 * Checks that the one Fields list of a record serves to write an ini section, read it back and
 * copy one record into another. Parms has members in the storage forms under test, Unusual fills
 * them with values away from their defaults, and the tests compare whole records with the
 * defaulted operator==. A member skipped in either direction would therefore keep its default and
 * fail the comparison. Writers live in an inner scope that ends before the file is read.
 */
#include "foundation/ini/keyed_fields.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

namespace {

// The number goes into the file, so Starboard appears as side=1 and renumbering would change the
// expected text.
enum class Side { Port = 0, Starboard = 1 };

struct Mapping {
    std::string name = "none";
    char type = 'V';

    void Fields(auto &f) {
        f("name", name);
        // The fallback differs from the initial 'V', so a missing type key can be told from a
        // member that was never visited. The name has no such option and falls back to its own
        // "none".
        f("type", type, App::Keyed::IfMissing(' '));
    }
    bool operator==(const Mapping &) const = default;
};

struct Inner {
    int start = 3;
    void Fields(auto &f) { f("inner_start", start); }
    bool operator==(const Inner &) const = default;
};

struct Parms {
    bool flag = true;
    int number = 1;
    int degrees = 2;
    double real = 0.5;
    Side side = Side::Port;
    App::Colour colour = App::Colours::Blue;
    std::string text = "text";
    std::string padded;
    std::string delimiter = ",";
    App::DateTime sent;
    App::WinParms window{.height = 400};
    std::vector<std::string> names;
    std::vector<bool> flags;
    Inner inner;
    std::vector<Mapping> mappings;
    // Starts with one element, so that a missing count is seen to empty the list instead of
    // leaving it as it was.
    std::vector<int> records{1};
    // Has no key in Fields but still takes part in operator==, so a comparison after a copy must
    // first make it equal on both sides.
    int notStored = 0;

    // The caller's f decides what happens to each member. The order of the calls is the order of
    // the lines in the expected file.
    void Fields(auto &f) {
        f("flag", flag);
        f("number", number);
        // An int stored with decimals: -3 is written as -3.000, and -3.7 in a file is cut to -3,
        // not rounded to -4.
        f("degrees", degrees, App::Keyed::Decimals(3));
        f("real", real, App::Keyed::Decimals(2));
        f("side", side);
        f("colour", colour, App::Keyed::AsColour);
        f("text", text);
        // Written between << and >>, which keeps the blanks at both ends of "  two  ".
        f("padded", padded, App::Keyed::Quoted);
        f("delimiter", delimiter, App::Keyed::Delimiter);
        f("sent", sent);
        f("window", window, App::Keyed::IfMissing(App::WinParms()));
        // The elements become names0 and names1, while flags without this option gives flags_0 and
        // flags_1. Both lists store their length first under a key ending in _Count.
        f("names", names, App::Keyed::NoUnderscore);
        f("flags", flags);
        // Called directly, so the nested member joins the same section under the key it names
        // itself, with no prefix added.
        inner.Fields(f);
        // The count goes under num_mappings, then each element's own keys get "_" and a number
        // from 1, as in name_1, type_1, name_2.
        f.Records("num_mappings", mappings, "_", 1);
        // Takes a reader and a writer, in that order. Only the number of elements is stored, so
        // the reader can restore the length but no values.
        f.ByHand(
            records,
            [](const App::IniSettings &settings, std::string_view section, std::vector<int> &member) {
                member.assign(settings.ReadListCount(section, "dots"), 0);
            },
            [](App::IniSettings &settings, std::string_view section, const std::vector<int> &member) {
                settings.WriteInteger(section, "dots", static_cast<int>(member.size()));
            });
    }
    bool operator==(const Parms &) const = default;
};

struct DelimiterRecord {
    std::string delimiter = ",";
    void Fields(auto &f) { f("d", delimiter, App::Keyed::Delimiter); }
};

Parms Unusual() {
    Parms parms;
    parms.flag = false;
    parms.number = -7;
    parms.degrees = -3;
    parms.real = 12.25;
    parms.side = Side::Starboard;
    parms.colour = 0x123456;
    parms.text = "other";
    parms.padded = "  two  ";
    parms.delimiter = "\t";
    parms.sent = App::DateTime::Encode(2024, 3, 5);
    parms.window = {.top = 9, .left = 8, .height = 7, .width = 6, .state = 2, .visible = false};
    parms.names = {"a", "b"};
    parms.flags = {true, false};
    parms.inner.start = 11;
    parms.mappings = {{"gun", 'S'}, {"buoy", 'T'}};
    // Zeros, because the reader fills the list with them; other values would not survive the round
    // trip.
    parms.records = {0, 0, 0};
    return parms;
}

} // namespace

TEST(KeyedFields, OneListWritesAndReads) {
    const TempFolder folder;
    {
        App::IniSettings settings(folder.Path("a.ini"));
        App::WriteFields(settings, "P", Unusual());
    }
    EXPECT_EQ(folder.Read("a.ini"), "[P]\n"
                                    "flag=0\n"
                                    "number=-7\n"
                                    "degrees=-3.000\n"
                                    "real=12.25\n"
                                    "side=1\n"
                                    "colour=0x00123456\n"
                                    "text=other\n"
                                    "padded=<<  two  >>\n"
                                    "delimiter=^t\n"
                                    "sent=2024-03-05T00:00:00.000Z\n"
                                    "window_Top=9\n"
                                    "window_Left=8\n"
                                    "window_Height=7\n"
                                    "window_Width=6\n"
                                    "window_State=2\n"
                                    "window_Visible=0\n"
                                    "names_Count=2\n"
                                    "names0=a\n"
                                    "names1=b\n"
                                    "flags_Count=2\n"
                                    "flags_0=1\n"
                                    "flags_1=0\n"
                                    "inner_start=11\n"
                                    "num_mappings=2\n"
                                    "name_1=gun\n"
                                    "type_1=S\n"
                                    "name_2=buoy\n"
                                    "type_2=T\n"
                                    "dots=3\n"
                                    "\n");
    Parms read;
    App::ReadFields(App::IniSettings(folder.Path("a.ini"), true), "P", read);
    EXPECT_EQ(read, Unusual());
}

TEST(KeyedFields, MissingKeysGiveTheDefaults) {
    const TempFolder folder;
    // The count promises two mappings but only the first has keys, so the second is built from
    // fallbacks alone. Of "Sx" only the first character fits the type.
    const App::IniSettings settings(folder.Write("a.ini", "[P]\nnum_mappings=2\nname_1=gun\ntype_1=Sx\ndegrees=-3.7\n"),
                                    true);
    Parms read;
    App::ReadFields(settings, "P", read);

    // Starts from the defaults and changes just the members for which this file gives something
    // else: window takes its IfMissing value and records has no count, so it becomes empty.
    Parms expected;
    expected.degrees = -3;
    expected.window = {};
    expected.mappings = {{"gun", 'S'}, {"none", ' '}};
    expected.records = {};
    EXPECT_EQ(read, expected);
}

TEST(KeyedFields, TakesOverOnlyMembersWithAKey) {
    Parms from = Unusual();
    from.notStored = 1;
    Parms to;
    to.notStored = 2;
    App::TakeOverFields(to, from);
    EXPECT_EQ(to.notStored, 2);
    // Made equal only now, after the check that the target kept its own 2, so that the rest can be
    // compared as a whole.
    to.notStored = 1;
    EXPECT_EQ(to, from);
}

TEST(KeyedFields, DelimitersKeepTabsAndBlanks) {
    const TempFolder folder;
    for (const char *delimiter : {",", "\t", " ", "", "\t;\t", " - ", "<<", ">>"}) {
        // Emptied in each round, so that no delimiter of an earlier round can be read by mistake.
        const std::string path = folder.Write("a.ini", "");
        {
            App::IniSettings settings(path);
            App::WriteFields(settings, "A", DelimiterRecord{delimiter});
        }
        DelimiterRecord read;
        App::ReadFields(App::IniSettings(path, true), "A", read);
        EXPECT_EQ(read.delimiter, delimiter) << folder.Read("a.ini");
    }

    // Lines as they may stand in files with unquoted values. Raw tabs and blanks count as the
    // value, a missing key gives the default comma, and a bare "d=" means a tab. As the loop above
    // must get an empty delimiter back, the writer can't store that one as a bare "d=".
    const struct {
        const char *text, *delimiter;
    } older[] = {{"", ","}, {"d=\t\r\n", "\t"}, {"d=  \r\n", "  "}, {"d=\r\n", "\t"}, {"d=<<^t>>", "\t"}, {"d=;", ";"}};
    for (const auto &each : older) {
        DelimiterRecord read;
        App::ReadFields(App::IniSettings(folder.Write("a.ini", std::string("[A]\r\n") + each.text), true), "A", read);
        EXPECT_EQ(read.delimiter, each.delimiter) << each.text;
    }
}
