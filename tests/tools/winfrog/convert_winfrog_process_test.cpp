/*
 * Runs the conversion without a window on small logs built in memory, and compares the whole
 * output or the log text. Convert writes the input, runs the process and returns the resulting
 * file, while the run's messages stay in the fixture for HasLogged. Tests vary the input text or
 * change the parameters before they call it.
 */
#include "foundation/text/string_utils.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/tools/tool_run.h"
#include "tests/tools/winfrog/winfrog_text.h"
#include "tools/winfrog/convert_winfrog_process.h"

#include <gtest/gtest.h>

namespace {

const std::string Start = "1234,version=2,05-17-2021 12:34:56.78";
const std::string Ship = WinFrogObject("Ship", "43.2,89.1,45.6");
// The log gives northing 43.2 before easting 89.1, and the record turns them round. May 17 is day
// 31+28+31+30+17 = 137, and 12:34:56.78 becomes 123456 with the fraction cut off.
const std::string ShipLine = "VL1001          1    1234000000.00N0000000.00E     89.1     43.2  45.6137123456 \r\n";
const std::string Header = "H0100 SURVEY AREA\r\n";

class WinFrog : public testing::Test {
  protected:
    // Empty when nothing is written.
    std::string Convert(const std::string &text, const std::string &stem = "a") {
        // Several calls in one test share a file name, so an old result must go first or it would
        // pass for a new one.
        std::filesystem::remove(folder.Path(stem + ".p190"));
        Domain::ConvertWinFrogProcess process(parms, {folder.Write(stem + ".txt", text + "\r\n")});
        log = RunTool(process);
        const bool exists = std::filesystem::exists(folder.Path(stem + ".p190"));
        // A run must either write its file or report an error, not both and not neither.
        EXPECT_EQ(process.HasErrors(), !exists) << log;
        return exists ? folder.Read(stem + ".p190") : "";
    }
    bool HasLogged(const std::string &text) const { return log.find(text) != log.npos; }

    TempFolder folder;
    // The initialiser writes into the folder, so the folder must be declared above. This header
    // ends in a bare line feed, yet the output is expected with a carriage return too.
    Domain::WinFrogParms parms{.header_file_path = folder.Write("header.hdr", "H0100 SURVEY AREA\n"),
                               .LineName = "L1001",
                               .RecordSetups = {{"Ship", 'V'}}};
    std::string log;
};

} // namespace

TEST_F(WinFrog, FindsTheObjectInLinesOfAnyLength) {
    std::string others;
    // An object here takes 161 characters, so 19 of them make 3059. Their lower-case name must not
    // match "Ship".
    while (others.size() < 3000) {
        others += WinFrogObject("ship", "1,2,3");
    }
    // In turn: a plain line; a long one where the first of two Ships wins; blanks, capitals and
    // the time ahead of the date; and lines to skip. Among the last, version=20 is not version 2,
    // and ",1,2" is too short to hold an object, which must pass without a warning.
    for (const std::string &text : {Start + Ship, Start + others + Ship + WinFrogObject("Ship", "7,8,9") + ",more",
                                    " 1234 , VERSION=2 ,12:34:56.78 05-17-2021" + Ship + ' ',
                                    "Heading\n\n1,version=20,0" + Ship + '\n' + Start + ",1,2\n" + Start + Ship}) {
        EXPECT_EQ(Convert(text), Header + ShipLine) << text;
        EXPECT_FALSE(HasLogged("unreadable")) << log;
    }
}

TEST_F(WinFrog, WritesTheObjectsInTheOrderOfTheMappingAndNamesThoseThatAreMissing) {
    // The mapping has the accented name in Unicode and the log has it as one Latin-1 byte, so a
    // match needs conversion. Ship is mapped twice and gives two records.
    parms.RecordSetups = {{"Bou\u00e9e", 'T'}, {"Ship", 'V'}, {"Gun", 'S'}, {"Ship", 'E'}};
    EXPECT_EQ(Convert(Start + Ship + WinFrogObject("Bou\351e", "43.2,89.1,45.6")),
              Header + 'T' + ShipLine.substr(1) + ShipLine + 'E' + ShipLine.substr(1));
    EXPECT_TRUE(HasLogged("The file has no object \"Gun\".")) << log;
}

TEST_F(WinFrog, LeavesBlankWhatItCannotReadAndSaysSo) {
    // The columns start after the first 19 characters, with the shot number. An unreadable number
    // leaves blanks, while an unreadable date or time leaves zeros, each without harm to the
    // other. In the second case "34:56.78" still counts as a time, 003456, and the zero latitude
    // and longitude go blank as well.
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {Start + WinFrogObject("Ship", "43.2,89.1,NaN"), "  1234000000.00N0000000.00E     89.1     43.2      137123456",
         "1 unreadable number left blank, first in line 2."},
        {"x,version=2,05-17-2021 34:56.78" + WinFrogObject("Ship", ",89.1,0"),
         "                                89.1            0.0137003456", "2 unreadable numbers"},
        {"1234,version=2,2021-05-17 12:34:56" + Ship, "  1234000000.00N0000000.00E     89.1     43.2  45.6000123456",
         "1 unreadable date or time"},
        {"1234,version=2,05-17-2021 12:xx:56" + Ship, "  1234000000.00N0000000.00E     89.1     43.2  45.6137000000",
         "1 unreadable date or time"}};
    for (const auto &[line, columns, warning] : cases) {
        EXPECT_EQ(Convert("Heading\n" + line), Header + ShipLine.substr(0, 19) + columns + " \r\n");
        EXPECT_TRUE(HasLogged(warning)) << log;
    }
}

// It has no latitudes by which a reader could restore a subtracted 10,000,000.
TEST_F(WinFrog, KeepsAllDigitsOfLargeNorthings) {
    // With its decimal, 10000123.4 needs ten characters and the column has nine, so the decimal is
    // given up rather than a leading digit.
    const std::string output = Convert(Start + WinFrogObject("Ship", "10000123.4,500000.1,45.6"));
    EXPECT_NE(output.find(" 500000.1 10000123  45.6"), output.npos) << output;
    EXPECT_TRUE(HasLogged("1 northing of 10,000,000 and more written without decimals, first in line 1.")) << log;
}

TEST_F(WinFrog, TakesTheLineNameFromTheFileName) {
    parms.line_name_from_file_name = true;
    // The place is a start, a length and whether to count from the end, extension included. In
    // "AB1234X.txt" character 8 from the end is the 2, so four characters give "234X"; a start of
    // 20 lies outside and gives a blank name.
    const std::pair<App::SeqParms, std::string> cases[] = {
        {{3, 4, false}, "1234"}, {{8, 4, true}, "234X"}, {{20, 4, false}, ""}};
    for (const auto &[place, name] : cases) {
        parms.LineNameParms = place;
        EXPECT_EQ(Convert(Start + Ship, "AB1234X").substr(Header.size() + 1, 12), Utils::PadText(name, 12));
    }
}

TEST_F(WinFrog, TakesOnlyTheHeaderOfAWholeFile) {
    // The header is everything ahead of the first "VL1001" record, so none of the old shots may
    // reach the output.
    const std::string whole = Survey::P190Text(Survey::MakeLine({.shots = 2}), {.lineEnd = "\r\n"});
    parms.header_file_path = folder.Write("whole.p1", whole);
    EXPECT_EQ(Convert(Start + Ship), whole.substr(0, whole.find("VL1001")) + ShipLine);
}

TEST_F(WinFrog, WritesNothingWithoutDataOrHeader) {
    EXPECT_EQ(Convert(Start + WinFrogObject("Other", "1,2,3")), "");
    EXPECT_TRUE(HasLogged("No data line")) << log;
    // The shot number has eight digits for six columns, and the file is refused rather than the
    // number cut.
    EXPECT_EQ(Convert("12345678,version=2,0" + Ship), "");
    EXPECT_TRUE(HasLogged("has no room")) << log;
    // A header that does not exist, is empty, or is a log or a P1/11 file must stop the run before
    // any input is processed.
    for (const std::string &header : {folder.Path("gone"), folder.Write("empty", ""), folder.Write("log", Start + Ship),
                                      folder.Write("b.p111", Survey::P111Text(Survey::MakeLine({.shots = 1})))}) {
        parms.header_file_path = header;
        EXPECT_EQ(Convert(Start + Ship), "");
        EXPECT_TRUE(HasLogged(header) && !HasLogged("Starting file processing.")) << log;
    }
}

TEST_F(WinFrog, NeverReplacesTheHeaderFile) {
    // L1.dat would be converted to L1.p190, which is the header itself. Convert is not used here
    // because it would first delete that file.
    parms.header_file_path = folder.Write("L1.p190", Header);
    Domain::ConvertWinFrogProcess process(parms, {folder.Write("L1.dat", Start + Ship)});
    RunTool(process);
    EXPECT_TRUE(process.HasErrors());
    EXPECT_EQ(folder.Read("L1.p190"), Header);
}
