/*
 * Runs the extract, convert, tide and split tools over survey texts with irregular content and
 * compares their outcome with what a P1 reader finds in the same file. The first two tests take
 * the rude and the habit files together, the split test the rude ones alone, and the last test
 * damages good texts itself. A case gets its own TempFolder, so output of one can't pass for that
 * of another. RunTool gives back the log of a run, which is both checked and printed when a check
 * fails.
 */
#include "foundation/text/string_utils.h"
#include "qc/config/config_editing.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"
#include "tests/tools/convert/conversion.h"
#include "tests/tools/extract/same_shots.h"
#include "tests/tools/tide/tide_run.h"
#include "tests/tools/tool_run.h"
#include "tools/extract/extract_process.h"
#include "tools/split/split_by_line_name_process.h"
#include "tools/split/split_files_process.h"
#include "tools/tide/tide_process.h"

#include <filesystem>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

// "1002 V1:505241.3 ..." for each shot: its positions to a metre, in the file's order.
std::vector<std::string> Positions(IP1Reader &reader) {
    std::vector<std::string> shots;
    for (P1ShotPtr shot = reader.GetFirstShot(); shot; shot = reader.GetNextShot()) {
        // emplace_back gives a reference into the vector. It stays valid while the records are
        // added, because shots doesn't grow again before the next turn of the outer loop.
        std::string &text = shots.emplace_back(std::to_string(shot->GetSPNumber()) + " " + shot->GetLineName());
        for (const P1Record &record : shot->GetRecords()) {
            // With %.0f an easting of 505241.3 becomes 505241, so small rounding in a converted
            // file doesn't make the texts differ.
            text += " " + record.GetKeyText() + Utils::StrFormat(":%.0f,%.0f", record.easting, record.northing);
        }
    }
    return shots;
}

} // namespace

TEST(RudeFiles, HaveTheSamePositionsForReaderExtractAndConvert) {
    const Conversions conversions;
    std::vector<Survey::File> files = Survey::RudeFiles();
    // Both calls of HabitFiles() must refer to the same container, or the two iterators would be
    // no range.
    files.insert(files.end(), Survey::HabitFiles().begin(), Survey::HabitFiles().end());
    for (const Survey::File &file : files) {
        SCOPED_TRACE(file.name + "." + file.extension);
        const TempFolder folder;
        const std::string path = file.Write(folder.Path());
        const auto reader = OpenP1Reader({}, path);

        ExtractProcessParms extract;
        extract.files = ListFiles({path});
        // The nodes to extract are those the reader found in the file itself, so ExpectSameShots
        // can compare the output with the whole input.
        extract.nodes = ConfigNodesToP1Nodes(BuildNodeSetFromFile(reader->GetNodes()));
        const std::string log = RunTool(*std::make_unique<ExtractProcess>(extract));
        const auto extracted = OpenP1Reader({}, path + "_extracted");
        ASSERT_TRUE(extracted) << log;
        ExpectSameShots(*reader, *extracted);
        // Only the presence of a CRS code is compared: both sides are 0 or neither is.
        EXPECT_EQ(extracted->GetProjectedCRSCode() == 0, reader->GetProjectedCRSCode() == 0);
        // For a file without skipped lines the text searched for is empty and is found at 0, so
        // this check has force only where the reader skipped something.
        EXPECT_NE(log.find(reader->GetSkippedLinesText()), log.npos) << log;
        const bool isWhole = reader->GetSkippedLinesText().empty();
        // The comparison works both ways. A reader must report skipped lines for a text with an
        // asterisk, for a file with a count of them and for the two named cases, and must stay
        // silent on the others.
        EXPECT_EQ(isWhole, file.text.find('*') == file.text.npos && file.skippedLines == 0 &&
                               !file.name.ends_with("receiver number") && file.name != "letter in a depth");

        // Source and target CRS are the same, so the conversion should leave the positions where
        // they are and the output can be compared with the input.
        const int crs = file.line.parms.grid.south ? 32731 : 32631;
        ConvertCoordsProcessParms convert = conversions.Parms(crs, crs, 0);
        convert.Files = ListFiles({path});
        // The output's path is taken from the check ahead of the run, so the test needn't know how
        // the tool builds the name.
        const std::string converted = CheckConvert(convert).outputs[0];
        const std::string convertLog = RunTool(*std::make_unique<ConvertCoordsProcess>(convert));
        ASSERT_TRUE(std::filesystem::exists(converted)) << convertLog;
        const auto reread = OpenP1Reader({}, converted);
        EXPECT_EQ(Positions(*reread), Positions(*reader)) << convertLog;
        EXPECT_FALSE(isWhole && reread->HasFaultyPositions()) << reread->GetSkippedLinesText();
        const bool isMentioned =
            convertLog.find("left out") != log.npos || convertLog.find("can't be read") != log.npos;
        // A file with skippedLines of 0 must not be reported as having lost lines, even if its
        // text has asterisks that the reader complains about.
        EXPECT_EQ(isMentioned, file.skippedLines > 0) << convertLog;
    }
}

TEST(RudeFiles, HaveTheDepthsCorrectedThatReadersFind) {
    std::vector<Survey::File> files = Survey::RudeFiles();
    files.insert(files.end(), Survey::HabitFiles().begin(), Survey::HabitFiles().end());
    for (const Survey::File &file : files) {
        if (file.extension != "p190" || file.name == "letter in a receiver") { // their depths are in place
            continue;
        }
        SCOPED_TRACE(file.name);
        const TempFolder folder;
        TideParms parms = ReductionOfAll(DataFormat::P190);
        parms.output_filename_modifier = "out";
        TideProcess tide(parms, P1ReaderParms(), ListFiles({file.Write(folder.Path())}));
        const std::string log = RunTool(tide);
        // The heading must appear exactly when the file has lines that can't be read. A heading
        // over a good file fails the test as much as a missing one.
        EXPECT_EQ(log.find("Lines that can't be read, copied as they are") != log.npos, file.skippedLines > 0) << log;
    }
}

TEST(RudeFiles, AreSplitOnlyWhereALineEnds) {
    for (const Survey::File &file : Survey::RudeFiles()) {
        SCOPED_TRACE(file.name + "." + file.extension);
        const TempFolder folder;
        const std::string path = file.Write(folder.Path());
        SplitByLineNameProcess byName({path});
        EXPECT_NE(RunTool(byName).find("complete"), std::string::npos);
        // With one input there is one count, at index 0. It equals the number of line names, so an
        // odd line must not begin a part of its own.
        EXPECT_EQ(byName.GetOutputCounts()[0], static_cast<int>(file.line.parms.names.size()));

        SplitFilesProcessParms parms;
        parms.Files = ListFiles({path});
        parms.InsideName = "IN";
        parms.Polygon = {std::vector<ExdatData>(3)};
        // The polygon is one ring of three corners. With the other coordinates at zero they are
        // (0, 0), (1e8, 0) and (0, 1e8), which encloses positive positions whose sum is below 1e8,
        // such as 505009, 6706673. So whole lines fall inside.
        parms.Polygon[0][1].X = parms.Polygon[0][2].Y = 1e8;
        const std::string log = RunTool(*std::make_unique<SplitFilesProcess>(parms));
        std::size_t lines = 0;
        // InsideName puts ".IN." into the names of the inside files, and the log is searched for
        // it. Going on from at + 1 steps past the last find, without which the loop would never
        // end.
        for (std::size_t at = log.find(".IN."); at != log.npos; at = log.find(".IN.", at + 1)) {
            ++lines;
        }
        EXPECT_EQ(lines, file.line.parms.names.size()) << log;
    }
}

TEST(RudeFiles, AreNotCalledCompleteWithoutAllTheirNumbers) {
    const Conversions conversions;
    const std::string p111 = Survey::P111Text(Survey::MakeLine({.shots = 3}));
    // rfind stops at the line feed ahead of the last P1 record, and + 1 steps over it, so that
    // find gives the one that ends this record. A substr up to here keeps the record whole but
    // without its line feed, and one character less cuts into it.
    const std::size_t endOfP111 = p111.find('\n', p111.rfind("\nP1,") + 1);
    std::string ofOtherType = p111;
    // Old and new text are both 7 characters long, so only the type in the last such record
    // changes, from 1 to 7.
    ofOtherType.replace(ofOtherType.rfind(",S01,1,"), 7, ",S01,7,");
    std::string withOddEasting = p111;
    // The x goes in front of the decimal point of the last matching easting: 505241.3 would become
    // 505241x.3.
    withOddEasting.insert(withOddEasting.find('.', withOddEasting.rfind(",1,V1,1,,5")), "x");
    const std::string p190 =
        Survey::P190Text(Survey::MakeLine({.streamers = 0, .shots = 3}), {.lastLineEnd = false, .eofRecord = false});
    const std::size_t endOfP190 = p190.size();
    // Only spaces ahead of a line feed are touched. The last record is asked for without a line
    // end, so it keeps its length and the cut of 3 characters below still hits its data.
    const std::string trimmed = Utils::ReplaceText(p190, " \n", "\n");
    const std::string cutOff = "The file seems to be cut off within line ";
    const struct {
        std::string text;
        std::string warning;
    } cases[] = {{p111.substr(0, endOfP111), ""},
                 {p111.substr(0, endOfP111 - 1), cutOff},
                 {ofOtherType, "record type"},
                 {withOddEasting, "can't be read"},
                 {p190, ""},
                 {p190.substr(0, endOfP190 - 3), cutOff},
                 {trimmed, ""},
                 {trimmed.substr(0, trimmed.size() - 3), cutOff}};
    for (const auto &[text, warning] : cases) {
        SCOPED_TRACE(warning);
        const TempFolder folder;
        const std::string path = folder.Write("line", text);
        ExtractProcessParms extract;
        extract.files = ListFiles({path});
        // Must be set before the nodes are read, because the next line opens the file with the
        // same reader parameters as the tool.
        extract.reader.AllowShortLines = true;
        extract.nodes = ConfigNodesToP1Nodes(BuildNodeSetFromFile(OpenP1Reader(extract.reader, path)->GetNodes()));
        ConvertCoordsProcessParms convert = conversions.Parms(32631, 32631, 0);
        convert.Files = ListFiles({path});
        // Both tools run while the list is built, before the first log is checked.
        for (const std::string &log : {RunTool(*std::make_unique<ExtractProcess>(extract)),
                                       RunTool(*std::make_unique<ConvertCoordsProcess>(convert))}) {
            EXPECT_EQ(log.find("File complete") != log.npos, warning.empty()) << log;
            // An empty warning is found in any log, so for the good texts the check above does the
            // work: they must be called complete, and the damaged ones must not.
            EXPECT_NE(log.find(warning), log.npos) << log;
        }
    }
}
