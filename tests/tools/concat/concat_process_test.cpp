/*
 * Runs the concatenation on generated P1/90 and P1/11 files and checks the output's bytes and the
 * log. The expected data are mostly cut out of the input texts themselves, since shots are to be
 * copied unchanged, while header lines are checked apart from them. Each run replaces the stored
 * log, so a test looks at it before the next run.
 */
#include "foundation/text/string_utils.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"
#include "tests/tools/tool_run.h"
#include "tools/concat/concat_process.h"

#include <algorithm>
#include <regex>

#include <gtest/gtest.h>

namespace {

// Six shots: SPs 1001 to 1006 with step 1, 1001 to 1011 with step 2, 1001 down to 996 with step
// -1.
std::string P190(int firstSP, int step = 1, const Survey::P190Layout &layout = {}) {
    return Survey::P190Text(Survey::MakeLine({.shots = 6, .firstSP = firstSP, .spStep = step}), layout);
}

// From the first line of one SP up to that of another, or up to the "EOF" record.
std::string Shots(const std::string &text, int from, int before = 0) {
    const auto start = [&](int sp) {
        // Searching from the first V record skips the header, and the two blanks keep the number
        // from matching digits inside a longer one. The line feed before the match then gives the
        // start of the record.
        return text.rfind('\n', text.find("  " + std::to_string(sp), text.find("\nV"))) + 1;
    };
    return text.substr(start(from), (before ? start(before) : text.rfind("EOF")) - start(from));
}

class Concat : public testing::Test {
  protected:
    // Gives "none" when there is no output file. A file that was there before is returned as it is
    // if the run doesn't replace it, which the test of SP ranges uses.
    std::string Join(const std::vector<Domain::P1FileDetails> &files, const std::string &name = "out") {
        Domain::ConcatProcess process(files, {}, folder.Path(name));
        log = RunTool(process);
        return std::filesystem::exists(folder.Path(name)) ? folder.Read(name) : "none";
    }
    static std::string Data(const std::string &output) {
        // The last mention counts, because an output that was itself joined from outputs can carry
        // the line more than once.
        return output.substr(output.find('\n', output.rfind("Concatenate module")) + 1);
    }

    TempFolder folder;
    std::string log;
};

} // namespace

TEST_F(Concat, CopiesTheBytesOfFilesMembersAndItsOwnOutput) {
    const std::string a = P190(1001, 1, {.comments = true});
    const std::string b = P190(1003, 1, {.lineEnd = "\r\n"});
    Survey::WriteZip(folder.Path("b.zip"), {{"b.p190", b}});
    const std::string joined = Join(ListFiles({folder.Write("a", a), folder.Path("b.zip") + " > b.p190"}));
    // The SPs 1003 to 1006 are in both files and come twice: shots are joined, not merged. The
    // second part keeps its own line ends.
    EXPECT_EQ(Data(joined), Shots(a, 1001) + Shots(b, 1003)) << log;

    const std::string again = Join(ListFiles({folder.Path("out"), folder.Path("a")}), "again");
    EXPECT_EQ(Data(again), Data(joined) + Shots(a, 1001));
    EXPECT_EQ(Data(Join(ListFiles({folder.Path("again")}), "third")), Data(again));
}

TEST_F(Concat, CopiesAllLinesOfAFileWithSeveral) {
    const std::string text = Survey::P190Text(Survey::MakeLine({.shots = 3, .names = {"ONE", "TWO"}}));
    EXPECT_EQ(Data(Join(ListFiles({folder.Write("a", text)}))), Shots(text, 1001)) << log;
}

TEST_F(Concat, KeepsTheHeaderBehindAnOddLineAndWarnsOfAnotherDatum) {
    std::string text = P190(1001);
    // Adds an empty line and one that is no header record; the header has to go on after both.
    text.insert(text.find("H1400"), "\n* checked\n");
    // Both texts are 18 characters long, so the columns behind them stay in place.
    const std::string other = Utils::ReplaceText(text, "WGS 84      WGS 84", "ED50        INTL  ");
    const std::string output = Join(ListFiles({folder.Write("a", text), folder.Write("b", other)}));
    EXPECT_NE(output.find("* checked\r\nH1400"), output.npos);
    // Another datum only brings a warning: the shots of both files are still copied.
    EXPECT_EQ(Data(output), Shots(text, 1001) + Shots(text, 1001));
    EXPECT_NE(log.find("The datum or projection in the header of this file differs"), log.npos) << log;
}

TEST_F(Concat, TellsOfFilesThatWereCutOff) {
    const Survey::Line line = Survey::MakeLine({.shots = 40});
    const std::string p111 = Survey::P111Text(line, {.lastLineEnd = false});
    // The last depth is the only one without decimals, but not the only number.
    std::string withoutZeros = std::regex_replace(p111, std::regex("\\.0(?=,)"), "");
    // Ends the text with the last P1 record, whose last field is the depth. Cutting at the point
    // then leaves a whole number there, which must not be mistaken for a number cut in half.
    withoutZeros.resize(withoutZeros.find('\n', withoutZeros.rfind("\nP1,") + 1));
    withoutZeros.resize(withoutZeros.rfind('.'));
    for (const std::string &whole : {P190(1001, 1, {.lastLineEnd = false, .eofRecord = false}), p111, withoutZeros}) {
        Join(ListFiles({folder.Write("whole", whole)}));
        // Whole files without a last line end or an EOF record must raise no alarm.
        EXPECT_EQ(log.find("cut off"), log.npos) << log;
        // Both cuts fall within the last line, one leaving most of it and one, in P1/90, just 3
        // characters.
        for (const std::size_t lost : {20, 77}) {
            const std::string cut = whole.substr(0, whole.size() - lost);
            Join(ListFiles({folder.Write("cut", cut), folder.Path("whole")}));
            const auto lastLine = std::to_string(std::ranges::count(cut, '\n') + 1);
            EXPECT_NE(log.find("cut: The file seems to be cut off within line " + lastLine + "."), log.npos) << log;
        }
    }
}

TEST_F(Concat, TellsOfFilesThatGoOnInAnotherCRS) {
    for (const bool isP111 : {false, true}) {
        const auto line = [&](int zone) {
            // The line is named like a header record, to show that a name isn't taken for the
            // start of a new header.
            const Survey::Line shots = Survey::MakeLine({.shots = 3, .names = {"H0100"}, .grid = {.zone = zone}});
            return isP111 ? Survey::P111Text(shots) : Survey::P190Text(shots);
        };
        // A second header with the same CRS is no reason for a warning; the third, of zone 32, is.
        // The line named is the first of that third header, counted from 1.
        Join(ListFiles({folder.Write("joined", line(31) + line(31))}));
        EXPECT_EQ(log.find("another CRS"), log.npos) << log;
        Join(ListFiles({folder.Write("joined", line(31) + line(31) + line(32))}));
        const auto header = std::to_string(std::ranges::count(line(31) + line(31), '\n') + 1);
        EXPECT_NE(log.find("joined: From line " + header + " on, the positions are in another CRS"), log.npos) << log;
    }
}

TEST_F(Concat, GivesP111ShotsTheLinesAheadOfThem) {
    std::string text = Survey::P111Text(Survey::MakeLine({.shots = 4, .names = {"L"}}));
    const auto attribute = [](int sp) { return "A1,0,L,," + std::to_string(sp) + '\n'; };
    for (int sp = 1001; sp <= 1004; ++sp) {
        text.insert(text.find("P1,0,L,L," + std::to_string(sp)), attribute(sp));
    }
    const auto from = [&](int sp) { return text.substr(text.find(attribute(sp))); };
    // In the second file the attribute line of SP 1001 gets a mark, so it would stand out if it
    // were copied although its shot is left out.
    auto files =
        ListFiles({folder.Write("a", text), folder.Write("b", Utils::ReplaceText(text, ",L,,1001", ",L,,1001,b"))});
    files[1].firstGoodSP = 1002;
    files[1].lastGoodSP = 1003;
    const std::string output = Join(files);
    // The first file comes whole, then SPs 1002 and 1003 of the second. The A1 line of 1004 goes
    // with its own shot, so it must not follow 1003.
    EXPECT_EQ(output.substr(output.find("A1,")), from(1001) + from(1002).substr(0, from(1002).find(attribute(1004))))
        << log;
}

TEST_F(Concat, NamesAFileWithoutShots) {
    EXPECT_EQ(Join(ListFiles({folder.Write("letter", "Dear client,\n")})), "none");
    EXPECT_NE(log.find(folder.Path("letter")), log.npos) << log;
    const std::string text = P190(1001);
    // Everything up to the first V record: a proper header with no data.
    EXPECT_EQ(Join(ListFiles({folder.Write("header", text.substr(0, text.find("\nV") + 1))})), "none");
    EXPECT_NE(log.find("No shots found in file " + folder.Path("header")), log.npos) << log;
    // Without streamers there are no receiver records, which end in a streamer's number instead of
    // a blank and would keep their 80 columns.
    std::string cut = Survey::P190Text(Survey::MakeLine({.streamers = 0, .shots = 2}), {.eofRecord = false});
    cut = Utils::ReplaceText(cut, " \n", "\n"); // all trailing blanks need not go
    EXPECT_EQ(Join(ListFiles({folder.Write("cut", cut)})), "none");
    EXPECT_NE(log.find("\"Allow short lines (UKOOA files)\""), log.npos) << log;
}

TEST_F(Concat, EndsLinesThatHaveNoEnd) {
    const std::string data = Shots(P190(1001, 1, {.lineEnd = "\r\n"}), 1001);
    // One file lacks the end of its last line, the other has records with no line ends at all.
    // Between two of the first kind, both joints and the end of the output are tested.
    const std::string open =
        folder.Write("open", P190(1001, 1, {.lineEnd = "\r\n", .lastLineEnd = false, .eofRecord = false}));
    const std::string records = folder.Write("records", P190(1001, 1, {.lineEnd = ""}));
    EXPECT_EQ(Data(Join(ListFiles({open, records, open}))), data + data + data) << log;
}

TEST_F(Concat, KeepsToSPRanges) {
    const struct {
        int step, first, last, from, before;
        // A limit of 0 is an open end, and limits beyond the file's SPs take all it has. With
        // falling SPs the first is the higher one: 2000 to 998 gives 1001 down to 998. With step
        // 2, SPs 1002 and 1004 don't exist, and that is an error rather than a move to the
        // nearest.
        const char *error = nullptr;
    } cases[] = {{1, 1003, 0, 1003, 0},
                 {1, 0, 1004, 1001, 1005},
                 {1, 900, 2000, 1001, 0},
                 {-1, 2000, 998, 1001, 997},
                 {2, 1002, 0, 0, 0, "Cannot find FSP in file "},
                 {2, 0, 1004, 0, 0, "Cannot find LSP in file "},
                 {1, 1004, 1002, 0, 0, "Invalid SP range in file "}};
    for (const auto &row : cases) {
        const std::string text = P190(1001, row.step);
        auto files = ListFiles({folder.Write("a", text)});
        files[0].firstGoodSP = row.first;
        files[0].lastGoodSP = row.last;
        folder.Write("out", "old");
        const std::string output = Join(files);
        if (row.error) {
            // A range that is refused must leave an existing output untouched.
            EXPECT_EQ(output, "old");
            EXPECT_NE(log.find(row.error), log.npos) << log;
        } else {
            EXPECT_EQ(Data(output), Shots(text, row.from, row.before)) << row.first << ' ' << row.last;
        }
    }
}

TEST_F(Concat, AcceptsOnlyTheP111HeaderLinesThatVaryFromFileToFile) {
    const std::string text = Survey::P111Text(Survey::MakeLine({.shots = 3}));
    // The two lines named Other differ just in the number after the name, so it is the number that
    // decides and not the text.
    const std::pair<const char *, bool> cases[] = {{"HC,0,3,0,Geographic Extent,1,2,3,4", true},
                                                   {"H1,0,2,0,Original File,2,x,,", true},
                                                   {"H1,0,2,0,Other,8,x,,", true},
                                                   {"H1,0,2,0,Other,3,x,,", false},
                                                   {"CC,1,0,0,A remark", false}};
    for (const auto &[line, accepted] : cases) {
        const std::string other = std::string(text).insert(text.find('\n') + 1, std::string(line) + '\n');
        Join(ListFiles({folder.Write("a", text), folder.Write("b", other)}));
        EXPECT_EQ(log.find("Header is too different") == log.npos, accepted) << line;
        EXPECT_EQ(log.find(std::string("lacks its line 2: ") + line) == log.npos, accepted) << log;
    }
}

TEST_F(Concat, WidensTheExtentAndNamesAllOriginalFiles) {
    const auto write = [&](const std::string &name, const std::string &extent) {
        std::string text = Survey::P111Text(Survey::MakeLine({.shots = 3}));
        const std::size_t at = text.find("HC,0,3,0");
        // The line feed isn't part of what is replaced, so it ends the added H1 line.
        text.replace(at, text.find('\n', at) - at,
                     "HC,0,3,0,Geographic Extent," + extent + "\nH1,0,2,0,Original File,2,raw_" + name + ",,");
        return folder.Write(name, text);
    };
    // The first value becomes the lower of 3.25 and 1.50, the second and third come from the one
    // file that has them, and the fourth stays blank as in both.
    const std::string output = Join(ListFiles({write("a", "3.25,4,,"), write("b", "1.50,,50,")}));
    // The original files named in the inputs are kept in order, and the inputs themselves are
    // listed too.
    for (const char *lines : {"Extent,1.50,4,50,\r\n", "2,raw_a,,\r\nH1,0,2,0,Original File,2,raw_b,,\r\n",
                              "2,a,,\r\nH1,0,2,0,Original File,2,b,,\r\n", ",out,Velkor Limited"}) {
        EXPECT_NE(output.find(lines), output.npos) << lines;
    }
}
