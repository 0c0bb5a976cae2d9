#include "tests/support/temp_folder.h"
#include "tests/support/zip_file.h"
#include "tests/survey/p190_text.h"
#include "tests/tools/tool_run.h"
#include "tools/extract/extract_process.h"

#include <gtest/gtest.h>

using namespace Domain;

namespace {

// The first shots out of a stored member of some megabytes, most of which the extraction doesn't need.
class ExtractRangeOfZipMember : public testing::Test {
  protected:
    ExtractRangeOfZipMember() {
        text = Survey::P190Text(Survey::MakeLine({.streamers = 8, .groups = 120, .shots = 300}));
        WriteZipFile(folder.Path("a.zip"), {{"a.p190", text, false}});
        folder.Write("out", "old");
    }

    // `stepsToChecksum` becomes the number of steps after which the run said that it tests the checksum.
    std::string Run(int steps = 1000) {
        ExtractProcessParms parms;
        parms.files = ListFiles({folder.Path("a.zip > a.p190")});
        parms.extract.output_file = folder.Path("out");
        parms.nodes = {P1Node(NodeType::Vessel, DataFormat::None, {{1, 0, 0, 1, 0}, "V1", "V1"})};
        parms.extract.output_p1 = true;
        parms.toSP = 1003;
        ExtractProcess process(std::move(parms));
        return RunTool(process, steps, [&](int step) {
            if (stepsToChecksum == 0 && process.GetProgress().status.starts_with("Testing the checksum")) {
                stepsToChecksum = step;
            }
        });
    }

    TempFolder folder;
    std::string text;
    int stepsToChecksum = 0;
};

} // namespace

TEST_F(ExtractRangeOfZipMember, FailsForAWrongDigit) {
    std::string archive = folder.Read("a.zip");
    archive[archive.find("\nVL1001") + 50] ^= 1;
    folder.Write("a.zip", archive);
    const std::string log = Run();
    EXPECT_NE(log.find("wrong checksum"), log.npos) << log;
    EXPECT_EQ(folder.Read("out"), "old");
}

TEST_F(ExtractRangeOfZipMember, CanBeStoppedWhileTheChecksumIsTested) {
    std::string large; // so that most of it is read for the checksum alone
    for (int i = 0; i < 10; ++i) {
        large += text;
    }
    WriteZipFile(folder.Path("a.zip"), {{"a.p190", large, false}});
    EXPECT_NE(Run().find("All processing complete."), std::string::npos);
    ASSERT_GT(stepsToChecksum, 0);
    folder.Write("out", "old");
    const std::string log = Run(stepsToChecksum + 1);
    EXPECT_NE(log.find("\nStopped.\n"), log.npos) << log;
    EXPECT_EQ(folder.Read("out"), "old");
}
