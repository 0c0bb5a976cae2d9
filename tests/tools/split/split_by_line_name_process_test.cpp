/*
 * Splits short P1/90, P1/11 and SPS texts by line name and compares the parts with the expected
 * texts, keyed by file name. Split writes a text as in.x, clears the old output and hands over to
 * SplitFile, which runs the process and reads "in_lines" back. On the way it turns CR LF into LF
 * and blanks the stamp lines, so that expected texts can be written plainly. The member errors
 * holds the error text of the latest run only.
 */
#include "foundation/text/string_utils.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/sps_text.h"
#include "tests/survey/survey_files.h"
#include "tests/tools/tool_run.h"
#include "tools/split/split_by_line_name_process.h"

#include <algorithm>
#include <map>
#include <sstream>

#include <gtest/gtest.h>

namespace {

using Parts = std::map<std::string, std::string>;

std::string P190(const std::string &name, int sp) {
    // The name fills 12 columns and the shot number ends in column 25. The line is 88 characters
    // long, so the tests also show that text beyond column 80 is kept.
    return Utils::StrFormat("V%-12s   1  %6d603000.74N0030542.85E     89.1     43.2  45.6137123456 and more\n",
                            name.c_str(), sp);
}

class SplitByLineName : public testing::Test {
  protected:
    // The texts in "in_lines" by their names, with line feeds and without stamps.
    Parts SplitFile(const std::string &path, int steps = 1000000) {
        Domain::SplitByLineNameProcess process({path});
        RunTool(process, steps);
        errors = process.GetErrorText();
        Parts parts;
        std::error_code none;
        // With an error_code a missing folder gives an empty range instead of an exception, so a
        // run without output returns an empty map.
        for (const auto &entry : std::filesystem::directory_iterator(folder.Path("in_lines"), none)) {
            std::string &text = parts[entry.path().filename()];
            std::istringstream lines(folder.Read(entry.path().string()));
            for (std::string line; std::getline(lines, line);) {
                // Output must have CR LF ends. getline takes off the LF, and the CR left at the
                // end is then overwritten with one.
                EXPECT_TRUE(line.ends_with('\r'));
                line.back() = '\n';
                // Stamps are replaced by nothing, as they aren't part of the input. The second
                // pattern holds the input's name, so it fits only inputs called "in" with an
                // extension.
                const bool isStamp = line.find("File written by Velkor") != line.npos ||
                                     line.starts_with("H1,0,2,0,Original File,2,in.");
                text += isStamp ? "" : line;
            }
        }
        return parts;
    }
    Parts Split(const std::string &text) {
        // Old parts would shift the numbers: with an A.0.x in place, the next A would become
        // A.1.x.
        std::filesystem::remove_all(folder.Path("in_lines"));
        return SplitFile(folder.Write("in.x", text));
    }

    TempFolder folder;
    std::string errors;
};

} // namespace

TEST_F(SplitByLineName, TheDataOfThePartsInARowAreTheInputs) {
    const Survey::Line line = Survey::MakeLine({.shots = 11, .names = {"1001", "1002", "1003"}, .mixedOrder = true});
    const std::tuple<std::string, std::string> cases[] = {
        {Survey::P190Text(line, {.comments = true, .microseconds = true}), "SplitByLineName module"},
        {Survey::P111Text(line, {.comments = true, .careless = true}), "Split By Line Nam module"},
        {Survey::SpsText(line, Survey::SpsVersion::Sps10), ""},
        {Survey::SpsText(line, Survey::SpsVersion::Sps21), ""}};
    for (const auto &[text, stamp] : cases) {
        const Parts parts = Split(text);
        ASSERT_EQ(parts.size(), 3u) << errors << text.substr(0, 80);
        // Behind the first line, which P1/11 stamps, each part is the header and the next piece of the input.
        const auto secondLine = [](const std::string &lines) { return lines.substr(lines.find('\n') + 1); };
        const std::string input = secondLine(Utils::RemoveText(text, "\r"));
        const std::string last = secondLine(parts.rbegin()->second);
        // The header is what the input and the last part have in common, back to the start of the
        // line where they differ. For "H1\nH2\nV1001\n" and "H1\nH2\nV1003\n" they differ at index
        // 10, the line feed before it is at 5, and the size is 6. The first part wouldn't do,
        // since it agrees with the input far beyond the header.
        const std::size_t headerSize = input.rfind('\n', std::ranges::mismatch(input, last).in1 - input.begin()) + 1;
        std::string joined = input.substr(0, headerSize);
        EXPECT_GT(headerSize, 80u);
        // The map goes by file name. That is the input's order only because the line names ascend,
        // and the joined text depends on it.
        for (const auto &[name, part] : parts) {
            EXPECT_TRUE(secondLine(part).starts_with(input.substr(0, headerSize))) << name;
            joined += secondLine(part).substr(headerSize);
            // Read from disk again, because SplitFile has taken the stamps out of part. For SPS
            // the stamp is empty and this check always holds.
            EXPECT_NE(folder.Read("in_lines/" + name).find(stamp), std::string::npos);
        }
        EXPECT_EQ(joined, input);
    }
}

TEST_F(SplitByLineName, LosesNoLineOfP190) {
    // The input may end in a bare "EOF", but the last part gets the record padded to 80 characters
    // and with a line end.
    const std::string eof = Utils::PadText("EOF", 80) + '\n';
    const std::string receivers = "R   1 505009.06706673.2 8.3\n";
    const std::string a = "H0100 a\nH0200 b\n";
    const std::string c = "H0100 c\n";
    // A name that comes back after another line begins a new part, A.1, and only the last part
    // gets the EOF record. An empty name becomes "_" and the slash in "../B" an underscore, which
    // keeps the part in its folder. Records ahead of the first shot go with that shot's part
    // alone. Header c replaces a for the parts behind it, while "H2600 d" between shots stays with
    // B and isn't repeated in C. A header within one line doesn't split it, and a text without
    // shots gives neither parts nor an error.
    const std::pair<std::string, Parts> cases[] = {
        {a + P190("A", 1) + P190("A", 2) + P190("B", 2) + P190("A", 3) + "EOF",
         {{"A.0.x", a + P190("A", 1) + P190("A", 2)}, {"B.0.x", a + P190("B", 2)}, {"A.1.x", a + P190("A", 3) + eof}}},
        {a + receivers + P190("", 1) + "junk\n\n" + P190("../B", 2),
         {{"_.0.x", a + receivers + P190("", 1) + "junk\n\n"}, {".._B.0.x", a + P190("../B", 2)}}},
        {a + P190("A", 1) + eof + c + P190("B", 1) + "H2600 d\n" + P190("C", 1),
         {{"A.0.x", a + P190("A", 1)}, {"B.0.x", c + P190("B", 1) + "H2600 d\n"}, {"C.0.x", c + P190("C", 1) + eof}}},
        {a + P190("A", 1) + c + P190("A", 2), {{"A.0.x", a + P190("A", 1) + c + P190("A", 2)}}},
        {a + eof, {}}};
    for (const auto &[text, parts] : cases) {
        EXPECT_EQ(Split(text), parts);
        EXPECT_EQ(errors, "");
    }
}

TEST_F(SplitByLineName, LinesOfP111MayMeetAtOneShotPoint) {
    const std::string header = "OGP,OGP P1,1,1.1\nN1,0\n";
    // Another name at the same point and time, as in the second record, doesn't begin a part, and
    // neither do records with an empty name.
    const std::string a = "P1,0,A,,7,,1,10:00\nP1,0,other name,,7,,1,10:00\nP1,0,A,,7,,1,10:01\nR1,0,,,,,1,\n"
                          "R1,0,,,7,,1,10:02\n";
    // Line B starts at the same point 7 where A ended, so the point alone can't tell the parts
    // apart.
    const std::string b = "S1,0,B,,7,,1,12:00\n";
    EXPECT_EQ(Split(header + a + b), (Parts{{"A.0.x", header + a}, {"B.0.x", header + b}}));
}

TEST_F(SplitByLineName, NotesOfP111AheadOfALineGoWithIt) {
    const std::string header = "OGP,OGP P1,1,1.1\nN1,0\n";
    // The notes for B and C stay in A's part: one has a record of A behind it, the other a note on
    // A.
    const std::string a = "A1,0,A,,1\nP1,0,A,,1,,1,10:00\nK1,0,C,1,2\nP1,0,A,,2,,1,10:01\n"
                          "K1,0,B,5,6\nR1,0,A,,2,,1,10:01\nK1,0,C,3,4\nK1,0,A,2,2\n";
    // The notes ahead of B's first P1 record go with B, while the last K1 names A but stays in B,
    // behind whose shot it stands.
    const std::string b = "X1,0,1,T,1,1,1,B,5\nCC,1,0,0,remark\nA1,0,B,,5\nP1,0,B,,5,,1,12:00\nK1,0,A,1,1\n";
    EXPECT_EQ(Split(header + a + b), (Parts{{"A.0.x", header + a}, {"B.0.x", header + b}}));

    // With a header of its own ahead of B, the remark is expected right behind that header and so
    // moves ahead of the X1 record.
    const std::string second = "OGP,OGP P1,1,1.1\nN1,0,second\n";
    EXPECT_EQ(Split(header + a + second + b),
              (Parts{{"A.0.x", header + a},
                     {"B.0.x", second + "CC,1,0,0,remark\n" + Utils::RemoveText(b, "CC,1,0,0,remark\n")}}));
}

TEST_F(SplitByLineName, EachHeaderOfSPSServesThePartsBehindIt) {
    const std::string old = "H00 SPS format version SPS001\nH01 north\n";
    const std::string newer = "H00 SPS format version 2.1\nH01 south\n";
    // The H26 line behind a record belongs to that line's part. It doesn't count as a new header,
    // so the part of B begins with the old one alone.
    const std::string a = "SLINE_WITH_NAME_A    1001\nH26 remark\n";
    const std::string b = "SLINE_WITH_NAME_B    1001\n";
    // The first number names the part. The second differs between the two records without
    // splitting them.
    const std::string c = "S   2001.00   1001.00\nS   2001.00   2001.00\n";
    EXPECT_EQ(
        Split(old + a + b + newer + c),
        (Parts{{"LINE_WITH_NAME_A.0.x", old + a}, {"LINE_WITH_NAME_B.0.x", old + b}, {"2001.00.0.x", newer + c}}));
}

TEST_F(SplitByLineName, NumbersItsPartsAndGivesThemTheExtensionOfAZipMember) {
    const std::string text = "H0100 a\n" + P190("A", 1);
    Survey::WriteZip(folder.Path("in.zip"), {{"day.1/a.p190", text}});
    // A.0.p190 exists already and must survive, so the new part becomes A.1.p190. The test calls
    // SplitFile directly because Split would delete this file, and the text needs its CR for the
    // check in there.
    folder.Write("in_lines/A.0.p190", "old\r\n");
    EXPECT_EQ(SplitFile(folder.Path("in.zip") + " > day.1/a.p190"), (Parts{{"A.0.p190", "old\n"}, {"A.1.p190", text}}));
}

TEST_F(SplitByLineName, AnInputThatFailsOrIsStoppedLeavesNothing) {
    EXPECT_EQ(Split("H00 SPS format version 2.1\nX  1001\n"), Parts());
    EXPECT_EQ(errors, "in.x: A relation file (X records) can't be split by line name.\n");

    std::string text = "H0100 a\n" + P190("A", 1);
    // 3000 records of 89 bytes make some 267,000 bytes, so the run is still busy with B when it is
    // stopped or fails. By then the short part A has been passed and must vanish too.
    for (int sp = 0; sp < 3000; ++sp) {
        text += P190("B", sp);
    }
    const std::string path = folder.Write("in.x", text);
    EXPECT_EQ(SplitFile(path, 2), Parts());
    {
        // The block ends the disk's life before the next file is written.
        const FullDisk disk(1000);
        EXPECT_EQ(SplitFile(path), Parts());
    }
    EXPECT_NE(errors.find("File too large"), errors.npos) << errors;
    EXPECT_FALSE(std::filesystem::exists(folder.Path("in_lines")));

    // A plain file with the folder's name makes creating the folder fail, and it must come out of
    // that unchanged.
    folder.Write("in_lines", "a file in the way");
    SplitFile(path);
    EXPECT_NE(errors.find("Unable to create the folder"), errors.npos) << errors;
    EXPECT_EQ(folder.Read("in_lines"), "a file in the way");
}
