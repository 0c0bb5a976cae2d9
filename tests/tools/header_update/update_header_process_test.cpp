/*
 * Runs the header update on small files and compares whole outputs, for P1/90 and P1/11. The
 * fixture writes the input and the header to a temporary folder, runs the process to its end and
 * returns either the normalised output or the error text, so a test can compare both cases with a
 * plain string. The cases cover where the old header ends, which lines of the header file are
 * taken over, what is refused and what is only warned of. Tests that need several inputs, a fixed
 * time or the warnings build the process themselves.
 */
#include "foundation/text/string_utils.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"
#include "tests/tools/tool_run.h"
#include "tools/header_update/update_header_process.h"

#include <regex>

#include <gtest/gtest.h>

using Domain::UpdateHeaderProcess;

namespace {

// A P1/90 position record, the first line that counts as data in these tests.
const std::string Shot = "VL1001          1    1234603000.74N0030542.85E     89.1     43.2  45.6137123456 \n";

class HeaderUpdate : public testing::Test {
  protected:
    // The output with line feeds, and without what depends on the time of the run; or the errors.
    std::string UpdateFile(const std::string &path, const std::string &header) {
        UpdateHeaderProcess process({folder.Write("header", header), {path}, "new"});
        RunTool(process);
        const std::string output = UpdateHeaderProcess::MakeOutputFileName(path, "new");
        // A run with errors mustn't leave an output, and one without errors must have written it.
        EXPECT_EQ(std::filesystem::exists(output), !process.HasErrors());
        if (process.HasErrors()) {
            return process.GetErrorText();
        }
        const std::string text = folder.Read(output);
        // Once the CR LF pairs are gone no line feed may be left, so each line of the output ends
        // in CR LF.
        EXPECT_EQ(Utils::RemoveText(text, "\r\n").find('\n'), text.npos);
        // The full stop makes a piece after the last line end. It is emptied again below, so the
        // joined text ends with a line feed as before. This needs an output that ends with a line
        // end, since text after the last one would be emptied too.
        std::vector<std::string> lines = Utils::SplitString(Utils::ReplaceText(text, "\r\n", "\n") + '.', '\n');
        lines.back().clear();
        for (std::string &line : lines) {
            if (line.find(" Update Header module ") != line.npos) {
                // Only the part from "File written" on is replaced, so the record code before it
                // is still compared: "H2600 STAMP" in P1/90.
                line = line.substr(0, line.find("File written")) + "STAMP";
            }
        }
        return Utils::JoinStrings(lines, "\n");
    }
    std::string Update(const std::string &text, const std::string &header) {
        return UpdateFile(folder.Write("in.p1", text), header);
    }

    TempFolder folder;
};

} // namespace

TEST_F(HeaderUpdate, NamesItsOutputs) {
    // The output goes beside the input, or beside the archive for a zip member. Slashes in the
    // member name and in the modifier become underscores, so neither can lead to another folder. A
    // dot in a folder name, as in "/x.y/L1", doesn't start an extension.
    const std::array<std::string, 3> cases[] = {{"/x/L1.p190", "updated", "/x/L1.updated.p190"},
                                                {"/x/a.zip > L1.p111", "updated", "/x/a.L1.updated.p111"},
                                                {"/x/a.zip > ../d.1/L1.p111", "u", "/x/a..._d.1_L1.u.p111"},
                                                {"/x.y/L1", "u", "/x.y/L1.u."},
                                                {"/x/L1.p190", "", "/x/L1..p190"},
                                                {"/x/L1.p190", "/../a", "/x/L1._.._a.p190"}};
    for (const auto &[input, modifier, output] : cases) {
        EXPECT_EQ(UpdateHeaderProcess::MakeOutputFileName(input, modifier), output);
    }
}

TEST_F(HeaderUpdate, TheOldHeaderOfP190EndsAtTheFirstDataLine) {
    // Begins with O like a comment of the header, but has the columns of a position, so the data
    // starts here.
    const std::string other = "OL1001          1    1234                          89.1     43.2  45.6137123456 \n";
    const std::pair<std::string, std::string> cases[] = {
        {"\xEF\xBB\xBFH0100 a\n\nO comment\nRemark\nH0200 b\n" + Shot + "H2600 c\nEOF",
         "\nRemark\n" + Shot + "H2600 c\nEOF\n"},
        {"H0100 a\n" + other + Shot, other + Shot},
        {Shot, Shot},
        {"H0100 a\n", ""}};
    // In the first case the byte order mark, the H records and the O comment go. The empty line
    // and the remark stay although they stood within the old header, and so does the H2600 that
    // follows the shot.
    for (const auto &[input, rest] : cases) {
        EXPECT_EQ(Update(input, "H0100 x\r\nnote\r\n"), "H0100 x\nnote\nH2600 STAMP\n" + rest);
    }
    // This header file goes on with data, so "note" is left out, while the header without data
    // above kept it. The H2600 behind the data isn't taken either.
    EXPECT_EQ(Update(Shot, "H0100 x\nnote\nO y\n" + other + "H2600 z\nEOF\n"), "H0100 x\nO y\nH2600 STAMP\n" + Shot);
}

TEST_F(HeaderUpdate, ThePreplotOfP111Stays) {
    const std::string input = "OGP,OGP P1,1,1.1\nHC,old\nC1,a\nN1,0,b\nCC,old\nN1,2,c\nH1,old\nP1,0\nCC,late\n";
    const std::string stamps = "H1,0,1,0,Processing Details,STAMP\nH1,0,2,0,Original File,2,in.p1,,\n";
    // "N1,0,b" is in both files and comes out once, from the new header. "CC,late" stays because
    // it follows the first position.
    EXPECT_EQ(Update(input, "HC,new\nN1,0,b\n"), "HC,new\nN1,0,b\n" + stamps + "C1,a\nN1,2,c\nP1,0\nCC,late\n");
    // Here the header file has data of its own, S1, so its N1 records aren't taken and those of
    // the input stay.
    EXPECT_EQ(Update(input, "HC,new\nN1,0,b\nN1,0,other\nCC,new\nS1,9\n"),
              "HC,new\nCC,new\n" + stamps + "C1,a\nN1,0,b\nN1,2,c\nP1,0\nCC,late\n");

    Survey::WriteZip(folder.Path("a.zip"), {{"L1.p111", input}});
    // The OGP record gets the name of the new output in place of "old", while the record of the
    // original file names the archive and the member.
    const std::string output = UpdateFile(folder.Path("a.zip") + " > L1.p111", "OGP,OGP P1,1,1.1,1,d,t,old,who\n");
    EXPECT_NE(output.find(",a.L1.new.p111,"), output.npos) << output;
    EXPECT_NE(output.find("Original File,2,a.zip > L1.p111,,\n"), output.npos) << output;
}

TEST_F(HeaderUpdate, KeepsTheDataOfEveryOddFile) {
    // The header must define the types of the positions, or the run would refuse the P1/11 files.
    const std::string types = "H1,2,0,0,Receivers,1\nH1,1,0,0,Positions,1\nH1,1,0,0,Positions,2\n";
    for (const bool isP111 : {false, true}) {
        const std::regex firstData(isP111 ? "\n[PSR]1," : "[A-Z]L1001P1001 ");
        for (const Survey::File &file : isP111 ? Survey::P111Files() : Survey::P190Files()) {
            std::smatch found;
            // A file without any match has no data to compare.
            if (!std::regex_search(file.text, found, firstData)) {
                continue;
            }
            const std::string output =
                UpdateFile(file.Write(folder.Path()), isP111 ? "HC,new\n" + types : "H0100 new\n");
            // Some files have no line ends at all.
            const auto withoutEnds = [](std::string_view text) { return Utils::ReplaceCharacters(text, "\r\n", ""); };
            const std::string data = withoutEnds(file.text.substr(found.position()));
            EXPECT_TRUE(Utils::TrimRight(withoutEnds(output)).ends_with(Utils::TrimRight(data))) << file.name;
            // These records belong to the old headers and must be gone.
            EXPECT_EQ(output.find(isP111 ? "HC,0,1,0" : "H1400"), output.npos) << file.name;
        }
    }
}

TEST_F(HeaderUpdate, RefusesAHeaderThatWouldSpoilTheFile) {
    const Survey::Line line = Survey::MakeLine({.shots = 1});
    // The third P1/11 case defines position type 2 only, while the file has type 1. The last
    // header is UTF-16 text; its length is given because the string holds zero bytes, at the first
    // of which it would otherwise end.
    const std::array<std::string, 3> cases[] = {
        {Survey::P190Text(line), Survey::P111Text(line), "in.p1: This is a P1/90 file, but"},
        {Survey::P111Text(line), "H0100 a\n", "in.p1: This is a P1/11 file, but"},
        {Survey::P111Text(line), "HC,1\nH1,1,0,0,Positions,2\nH1,2,0,0,Receivers,1\n",
         "in.p1: The header of the output file doesn't define the record types of these positions: P1/S1 type 1."},
        {Shot, "H00 SPS format version 2.1\n", "in.p1: This is a P1/90 file, but"},
        {Shot, "", "The header file has no header records"},
        {Shot, "How to make a header\nOpen the editor\n", "The header file has no header records"},
        {Shot, Shot, "The header file has no header records"},
        {Shot, std::string("\xFF\xFEH\0000\0001\0\n\0", 10), "The header file is no plain text"}};
    for (const auto &[input, header, error] : cases) {
        const std::string result = Update(input, header);
        EXPECT_TRUE(result.starts_with(error)) << result;
    }
}

TEST_F(HeaderUpdate, FindsRecordTypesHoweverTheirCodesAreWritten) {
    const std::string text = Survey::P111Text(Survey::MakeLine({.shots = 1}));
    for (const char *code : {"H1, 1, 0, 0,", "H1,01,00,00,", "H1,1 ,0 ,0 ,"}) {
        const std::string other = Utils::ReplaceText(text, "H1,1,0,0,", code);
        // Without this check a changed text format would make the test compare the same text with
        // itself.
        ASSERT_NE(other, text);
        // All four pairs are tried, since the odd spelling may be in the header, in the file or in
        // both.
        for (const std::string *header : {&text, &other}) {
            for (const std::string *file : {&text, &other}) {
                const std::string result = Update(*file, *header);
                EXPECT_FALSE(result.starts_with("in.p1")) << code << result;
            }
        }
    }
    // With the H1 records turned into comments neither file defines types, and that is accepted.
    const std::string withoutTypes = Utils::ReplaceText(text, "\nH1,", "\nCC,");
    EXPECT_FALSE(Update(withoutTypes, withoutTypes).starts_with("in.p1"));
}

TEST_F(HeaderUpdate, TakesAZippedHeader) {
    // The path names only the archive, so its member must be found without " > L1.p190", and its
    // shot mustn't come along with the header.
    Survey::WriteZip(folder.Path("h.zip"), {{"L1.p190", "H0100 x\n" + Shot}});
    UpdateHeaderProcess process({folder.Path("h.zip"), {folder.Write("a.p190", "H0100 a\n" + Shot)}, "new"});
    RunTool(process);
    EXPECT_TRUE(folder.Read("a.new.p190").starts_with("H0100 x\r\nH2600 ")) << process.GetErrorText();
}

TEST_F(HeaderUpdate, WarnsOfOldHeadersBetweenTheShots) {
    const std::pair<std::string, std::string> cases[] = {{"H0100 a\n" + Shot, "H0100 x\n"},
                                                         {"OGP,OGP P1,1,1.1\nP1,0\n", "HC,new\n"}};
    for (const auto &[file, header] : cases) {
        // The file with one header gives no warning. The one with three gives a single warning,
        // though a header comes back twice, and the run still counts as free of errors.
        UpdateHeaderProcess process(
            {folder.Write("h", header), {folder.Write("one", file), folder.Write("three", file + file + file)}, "new"});
        RunTool(process);
        EXPECT_FALSE(process.HasErrors());
        EXPECT_EQ(process.GetWarningText(), "three: Only the first header was replaced; another begins between "
                                            "the shots. Split the file by line name first.\n");
    }
}

TEST_F(HeaderUpdate, NeverReplacesTheHeaderFile) {
    // With the modifier "new" the output of a.p190 would be a.new.p190, which is the header file
    // itself.
    UpdateHeaderProcess process({folder.Write("a.new.p190", "H0100 x\n"), {folder.Write("a.p190", Shot)}, "new"});
    RunTool(process);
    EXPECT_TRUE(process.HasErrors());
    EXPECT_EQ(folder.Read("a.new.p190"), "H0100 x\n");
}

// Or a run that lasts into the next minute would give headers that Concatenate takes for different.
TEST_F(HeaderUpdate, StampsAllOutputsWithTheTimeOfTheRun) {
    const std::string text = Survey::P111Text(Survey::MakeLine({.shots = 2}));
    const std::vector<std::string> inputs = {folder.Write("a.p111", text), folder.Write("b.p111", text)};
    // The time is passed in, one second before midnight. The stamp shows day, month and year, then
    // hours and minutes.
    UpdateHeaderProcess process({inputs[0], inputs, "new", App::DateTime::Encode(2024, 5, 3, 23, 59, 59)});
    RunTool(process);
    for (const char *output : {"a.new.p111", "b.new.p111"}) {
        EXPECT_NE(folder.Read(output).find("Update Header module 03/05/24 2359"), std::string::npos) << output;
    }
}
