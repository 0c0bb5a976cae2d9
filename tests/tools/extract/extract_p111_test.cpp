/*
 * Runs the extract tool on P1/11 surveys and compares its P1/11 or table output with lines of the
 * input or with literals. A test sets parms, calls Extract or RunTool, and then looks at the
 * output file and the log of that run. Parms and the temporary folder last for a whole test, so a
 * later run starts with the settings and files that earlier ones left. Receiver lines get the
 * closest look, because the tool cuts and renumbers receivers within a line.
 */
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "qc/config/config_editing.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"
#include "tests/tools/extract/same_shots.h"
#include "tests/tools/tool_run.h"
#include "tools/extract/extract_process.h"

#include <sstream>

#include <gtest/gtest.h>

using namespace Domain;
using Utils::StrFormat;

namespace {

// getline splits at \n, so the \r of a CRLF ending would stay; trimming it lets the results be
// compared with plain literals.
std::vector<std::string> Lines(const std::string &text, std::string_view start) {
    std::vector<std::string> lines;
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);) {
        if (line.starts_with(start)) {
            lines.emplace_back(Utils::TrimRight(line));
        }
    }
    return lines;
}

class ExtractP111 : public testing::Test {
  protected:
    // Each call writes its input under the same name. The output isn't deleted beforehand, so when
    // the tool writes nothing, the caller gets the text of an earlier run.
    std::string Extract(const std::string &text) {
        parms.files = ListFiles({folder.Write("L1.p111", text)});
        log = RunTool(*std::make_unique<ExtractProcess>(parms));
        return folder.Read("L1.p111_extracted");
    }
    void ConfigureReceivers(const std::vector<P1NodeNumbers> &receivers) {
        parms.nodes.clear();
        for (const P1NodeNumbers &numbers : receivers) {
            parms.nodes.emplace_back(NodeType::Receiver, DataFormat::None, P1NodeAttributes{numbers, "", ""});
        }
    }

    TempFolder folder;
    ExtractProcessParms parms;
    std::string log;
};

// Numbers of the receivers that a line holds, and of all its fields.
std::string Receivers(const std::string &line) {
    // Field 9 names the streamer and field 11 is the first receiver number. The first receiver
    // takes 16 fields and each later one 10, so the numbers stand at 11, 27, 37 and so on. Three
    // receivers make 11 + 16 + 10 + 10 = 47 fields, two make 37 and one makes 27.
    const std::vector<std::string> fields = Utils::SplitString(line, ',');
    std::string text = fields[9] + ":";
    for (std::size_t i = 11; i < fields.size(); i += i == 11 ? 16 : 10) {
        text += " " + fields[i];
    }
    return text + StrFormat(" (%d)", static_cast<int>(fields.size()));
}

} // namespace

TEST_F(ExtractP111, CopiesTheInput) {
    for (const Survey::File &file : Survey::P111Files()) {
        SCOPED_TRACE(file.name);
        parms.files = ListFiles({file.Write(folder.Path())});
        const auto before = OpenP1Reader({}, parms.files.front().GetFullPathName());
        parms.nodes = ConfigNodesToP1Nodes(BuildNodeSetFromFile(before->GetNodes()));
        log = RunTool(*std::make_unique<ExtractProcess>(parms));
        ASSERT_EQ(log.find("All processing complete.") != log.npos, file.skippedLines == 0) << log;

        const auto after = OpenP1Reader({}, folder.Path((file.zipped ? "L1001" : file.name) + ".p111_extracted"));
        ASSERT_TRUE(after);
        ExpectSameShots(*before, *after);

        const auto &header = before->GetHeaderRecords();
        const auto &copied = after->GetHeaderRecords();
        ASSERT_EQ(copied.size(), header.size() + 2);
        // Record 0 is left out because it holds the file's own name, which the copy changes; it is
        // checked by itself below.
        for (std::size_t i = 1; i < header.size(); ++i) {
            EXPECT_EQ(copied[i].text, header[i].text);
        }
        EXPECT_NE(copied[0].text.find(".p111_extracted,"), std::string::npos) << copied[0].text;
        EXPECT_TRUE(copied[header.size()].text.starts_with("H1,0,1,0,Processing Details,File written by"));
        EXPECT_EQ(copied.back().text, "H1,0,2,0,Original File,2," + (file.zipped ? "L1001" : file.name) + ".p111,,");
        for (std::size_t i = header.size(); i < copied.size(); ++i) {
            // front() is evaluated only when the expectation fails, so it doesn't run on an empty
            // list.
            EXPECT_TRUE(copied[i].messages.empty()) << copied[i].messages.front();
        }
    }
}

TEST_F(ExtractP111, CutsReceiverLinesDown) {
    const std::string text = Survey::P111Text(Survey::MakeLine({.groups = 4, .shots = 2}));
    // Receivers 2 and 4 are asked for, yet receiver 1 comes along: as the first of its line it has
    // six fields that the others lack.
    ConfigureReceivers({{.streamerNumber = 1, .receiverNumber = 4}, {.streamerNumber = 1, .receiverNumber = 2}});
    const std::string output = Extract(text);
    const std::vector<std::string> receivers = Lines(output, "R1");
    ASSERT_EQ(receivers.size(), 2u);                       // streamer 2 isn't configured
    EXPECT_EQ(Receivers(receivers[0]), "S01: 1 2 4 (47)"); // the first one stays
    EXPECT_EQ(Lines(output, "P1"), Lines(text, "P1"));
    EXPECT_EQ(Lines(output, "S1"), Lines(text, "S1"));
    // The count per shot includes the unconfigured first receiver, hence 3 for two configured
    // ones.
    EXPECT_EQ(Lines(output, "H1,0,2,0,Receiver"), std::vector<std::string>{"H1,0,2,0,Receiver Groups Per Shot,1,3,,"});

    parms.extract.RxModify = {.rx_modify_renumber = true, .rx_modify_renumber_start_number = 1001};
    EXPECT_EQ(Receivers(Lines(Extract(text), "R1")[1]), "S01: 1001 1002 1003 (47)");
    parms.extract.RxModify = {.rx_modify_renumber = true, .rx_modify_renumber_reverse = true};
    EXPECT_EQ(Receivers(Lines(Extract(text), "R1")[1]), "S01: 3 2 1 (47)");
    ConfigureReceivers({{.streamerNumber = 2, .receiverNumber = 1}, {.streamerNumber = 2, .receiverNumber = 4}});
    parms.extract.RxModify = {.rx_modify_reverse = true};
    // Reversing swaps the numbers that are there, 1 and 4, instead of counting anew. Receiver 1 is
    // configured itself this time, so no third receiver is added.
    EXPECT_EQ(Receivers(Lines(Extract(text), "R1")[1]), "S02: 4 1 (37)");

    const std::string before = folder.Read("L1.p111_extracted");
    ConfigureReceivers({{.streamerNumber = 3, .receiverNumber = 1}});
    // Streamer 3 isn't in the file. The tool then leaves the output as it was, and Extract returns
    // the previous text again.
    EXPECT_EQ(Extract(text), before);
    EXPECT_NE(log.find("None of the configured nodes was found."), log.npos) << log;
}

TEST_F(ExtractP111, KeepsAllLinesOfAStreamer) {
    const Survey::Line line = Survey::MakeLine({.groups = 7, .shots = 1});
    ConfigureReceivers({{.streamerNumber = 2, .receiverNumber = 2},
                        {.streamerNumber = 2, .receiverNumber = 7},
                        {.streamerNumber = 1, .receiverNumber = 6}});
    const auto extract = [&] {
        std::vector<std::string> receivers;
        for (const std::string &text : Lines(Extract(Survey::P111Text(line, {.receiversPerLine = 3})), "R1")) {
            receivers.push_back(Receivers(text));
        }
        return receivers;
    };
    // The lines hold receivers 1 2 3, 4 5 6 and 7 of a streamer. Each is cut by itself: 4 stays as
    // the first of the line with 6, 1 as the first of the line with 2, and 7 heads its own. Lines
    // without a configured receiver vanish.
    EXPECT_EQ(extract(), (std::vector<std::string>{"S01: 4 6 (37)", "S02: 1 2 (37)", "S02: 7 (27)"}));

    ConfigureReceivers({{.streamerNumber = 1, .receiverNumber = 2}, {.streamerNumber = 1, .receiverNumber = 6}});
    parms.extract.RxModify = {.rx_modify_reverse = true};
    // Receivers 1, 2, 4 and 6 are kept, on two lines, and reversed as one row: 1 becomes 6, 2
    // becomes 4, 4 becomes 2 and 6 becomes 1.
    EXPECT_EQ(extract(), (std::vector<std::string>{"S01: 6 4 (37)", "S01: 2 1 (37)"}));
}

TEST_F(ExtractP111, WarnsOnceOfOtherLines) {
    const Survey::Line line = Survey::MakeLine();
    ConfigureReceivers({{.streamerNumber = 1, .receiverNumber = 1}});
    const std::string text = Survey::P111Text(line, {.comments = true});
    const std::string output = Extract(text);
    EXPECT_EQ(Lines(output, "P1,"), Lines(Survey::P111Text(line), "P1,"));
    EXPECT_EQ(Lines(output, "M1"), Lines(text, "M1"));
    const std::size_t warning = log.find("are no P1, S1 or R1 records");
    EXPECT_NE(warning, log.npos) << log;
    EXPECT_EQ(log.find("are no P1, S1 or R1 records", warning + 1), log.npos) << log;
}

TEST_F(ExtractP111, KeepsThePreplotBehindTheShots) {
    const std::string text = Survey::P111Text(Survey::MakeLine({.streamers = 1, .shots = 4}));
    const std::string preplot = "N1,0,1,9,AREA,1,4\r\nN1,1,9,1,1,505231.6,6707123.7,,,,\r\nM1,0,1,1,1,1,2,,,,,,\r\n";
    ConfigureReceivers({{.streamerNumber = 1, .receiverNumber = 1}});
    // 0 sets no end. With 1002 the run stops taking shots before the last one, and the records
    // behind the shots must still reach the output.
    for (const int to : {0, 1002}) {
        parms.toSP = to;
        const std::string output = Extract(text + "C1,of the area\r\n" + preplot);
        EXPECT_TRUE(output.ends_with("\r\nC1,of the area\r\n" + preplot)) << output << log;
        EXPECT_TRUE(Extract(text) + "C1,of the area\r\n" + preplot == output);
    }
    // Between the shots, too.
    parms.toSP = 0;
    std::string joined = text;
    // The next P1 line after the last mention of SP 1001 opens the second shot, so the preplot
    // lands between two shots. The output has it behind the last one.
    joined.insert(joined.find("P1,", joined.rfind(",1001,")), preplot);
    EXPECT_TRUE(Extract(joined) == Extract(text) + preplot) << log;
}

TEST_F(ExtractP111, WarnsOfOtherDefinitionsInASharedOutput) {
    const std::string text = Survey::P111Text(Survey::MakeLine({.shots = 2}));
    ConfigureReceivers({{.streamerNumber = 1, .receiverNumber = 1}});
    parms.extract.output_file = folder.Path("all.p111");
    const auto run = [&](const std::string &second) {
        parms.files = ListFiles({folder.Write("a.p111", text), folder.Write("b.p111", second)});
        log = RunTool(*std::make_unique<ExtractProcess>(parms));
        EXPECT_EQ(Lines(folder.Read("all.p111"), "OGP").size(), 1u);
        EXPECT_EQ(Lines(folder.Read("all.p111"), "R1").size(), 4u);
        return log.find("defines other reference systems, objects or record types") != log.npos;
    };
    EXPECT_FALSE(run(Survey::P111Text(Survey::MakeLine({.shots = 2, .firstSP = 1}))));
    EXPECT_TRUE(run(Survey::P111Text(Survey::MakeLine({.shots = 2, .grid = {.zone = 32}}))));

    const std::string moreTypes = Utils::ReplaceText(text, "H1,2,0,0,", "H1,1,0,0,Other,2,1,2,,1,2,1,0\nH1,2,0,0,");
    EXPECT_TRUE(run(moreTypes)); // which no line uses
    // Some positions of b now refer to type 2, which the shared header, written for a, lacks. They
    // can't be written there, so just the two R1 lines of a remain.
    folder.Write("b.p111", Utils::ReplaceText(moreTypes, ",V1,1,,", ",V1,2,,"));
    log = RunTool(*std::make_unique<ExtractProcess>(parms));
    EXPECT_NE(log.find("doesn't define the record types of these positions: P1/S1 type 2."), log.npos) << log;
    EXPECT_EQ(Lines(folder.Read("all.p111"), "R1").size(), 2u);

    // Changed since they were listed.
    folder.Write("b.p111", Survey::P190Text(Survey::MakeLine({.shots = 2})));
    // The list still has b as P1/11, since only the file's content was replaced.
    log = RunTool(*std::make_unique<ExtractProcess>(parms));
    EXPECT_NE(log.find("records of another format"), log.npos) << log;
    EXPECT_EQ(Lines(folder.Read("all.p111"), "R1").size(), 2u);
    folder.Write("a.p111", "H0100 nothing else\r\n");
    folder.Write("b.p111", text);
    // This time the first file is the unusable one, and the second must still deliver its two R1
    // lines.
    log = RunTool(*std::make_unique<ExtractProcess>(parms));
    EXPECT_EQ(Lines(folder.Read("all.p111"), "R1").size(), 2u) << log;
}

TEST_F(ExtractP111, LeavesBlankPositionsEmpty) {
    std::string text = Survey::P111Text(Survey::MakeLine({.streamers = 1, .groups = 2, .shots = 1}));
    const std::size_t receiver = text.rfind("\nR1,");
    // The leading line break stays in field 0, so the other indices are the same as in
    // Receivers().
    std::vector<std::string> fields = Utils::SplitString(text.substr(receiver), ',');
    // Easting and northing follow the receiver number, which stands at 11 for the first receiver
    // and at 27 for the second.
    fields[12] = fields[13] = fields[28] = fields[29] = "";
    text.resize(receiver);
    text += Utils::JoinStrings(fields, ",");
    ConfigureReceivers({{.streamerNumber = 1, .receiverNumber = 1}, {.streamerNumber = 1, .receiverNumber = 2}});
    parms.extract.output_p1 = false;
    parms.extract.OutputRecords = {OutputRecord::ShotpointNumber, OutputRecord::EastingNorthing,
                                   OutputRecord::ErrorEllipses};
    // Shot number, easting, northing and four ellipse fields make seven fields with six commas.
    // Blank coordinates stay blank instead of becoming zeros.
    EXPECT_EQ(Extract(text), "1001,,,,,,\r\n1001,,,,,,\r\n");
}

TEST_F(ExtractP111, LeavesBlankDepthsEmpty) {
    std::string text = Survey::P111Text(Survey::MakeLine({.streamers = 1, .groups = 3, .shots = 1}));
    const std::size_t receiver = text.rfind("\nR1,");
    std::vector<std::string> fields = Utils::SplitString(text.substr(receiver), ',');
    // The depth stands three fields behind the receiver number: 11 + 3, 27 + 3 and 37 + 3. The
    // third depth is a real zero, which must stay distinct from a blank one.
    fields[14] = fields[30] = "";
    fields[40] = "0.0";
    text.resize(receiver);
    text += Utils::JoinStrings(fields, ",");
    ConfigureReceivers({{.streamerNumber = 1, .receiverNumber = 1},
                        {.streamerNumber = 1, .receiverNumber = 2},
                        {.streamerNumber = 1, .receiverNumber = 3}});
    parms.extract.output_p1 = false;
    parms.extract.OutputRecords = {OutputRecord::ShotpointNumber, OutputRecord::Depth};
    EXPECT_EQ(Extract(text), "1001,\r\n1001,\r\n1001,0.000\r\n");

    const P1ShotPtr shot = OpenP1Reader({}, folder.Path("L1.p111"))->GetFirstShot();
    for (const P1Record &record : shot->GetRecords()) {
        // The reader must give NoValue to receivers 1 and 2 alone; any other record of the shot,
        // whatever its kind, has a depth.
        EXPECT_EQ(record.depth == NoValue, record.IsReceiver() && record.GetReceiverNumber() < 3);
    }
}
