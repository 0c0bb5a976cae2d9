/*
 * Gives CheckOutputs lists of input and output paths and looks at what it returns: the outputs to
 * write, those that exist already, the problems that rule an output out, and notes. The files are
 * real ones in a temporary folder, because the answers depend on what the disk holds.
 */
#include "foundation/files/output_check.h"
#include "tests/support/temp_folder.h"

#include <filesystem>

#include <gtest/gtest.h>

using Texts = std::vector<std::string>;

TEST(OutputCheck, TakesSoundOutputs) {
    const TempFolder folder;
    const std::string input = folder.Write("line.p190", "");
    const std::string old = folder.Write("old.txt", "");
    const std::string fresh = folder.Path("new.txt");
    // An input on a drive that can't be found is no problem here, and an existing output is
    // accepted but reported.
    const App::OutputCheck check = App::CheckOutputs({input, "D:\\elsewhere.p190"}, {fresh, old});
    EXPECT_EQ(check.outputs, (Texts{fresh, old}));
    EXPECT_EQ(check.existing, Texts{old});
    EXPECT_EQ(check.problems, Texts());
    EXPECT_EQ(check.notes, Texts());
}

TEST(OutputCheck, FindsInputsUnderAnyName) {
    const TempFolder folder;
    const std::string input = folder.Write("Lines/line.p190", "");
    const std::string archive = folder.Write("lines.zip", "");
    std::filesystem::create_symlink(folder.Path("Lines"), folder.Path("link"));
    for (const std::string &output : {input, archive, folder.Path("Lines/../Lines/line.p190"),
                                      folder.Path("link/line.p190"), folder.Path("lines\\line.p190")}) {
        // An input inside an archive is given as the archive, " > " and the name within, and it
        // protects the archive itself.
        const App::OutputCheck check = App::CheckOutputs({input, archive + " > line.p190"}, {output});
        ASSERT_EQ(check.problems.size(), 1u) << output;
        EXPECT_NE(check.problems[0].find("one of the input files"), std::string::npos);
        EXPECT_NE(check.problems[0].find(output), std::string::npos);
        EXPECT_EQ(check.outputs, Texts());
    }
    // Files of other folders may have the same name, and files of one folder names that differ in case.
    EXPECT_EQ(App::CheckOutputs({input}, {folder.Path("line.p190"), folder.Path("Lines/LINE.P190")}).problems, Texts());
}

TEST(OutputCheck, RefusesWhatIsNoFile) {
    const TempFolder folder;
    // A slash at the end means a folder even if none exists. 300 characters exceed the 255 bytes
    // that common Linux file systems allow for a name.
    const struct {
        std::string output;
        const char *problem;
    } cases[] = {
        {"", "specify an output file"},
        {folder.Path(), "specifies a directory"},
        {folder.Path("new") + "/", "specifies a directory"},
        {folder.Path("missing/out.txt"), "folder of the output file doesn't exist"},
        {"D:\\out.txt", "cannot find drive D:\\"},
        {folder.Path(std::string(300, 'x')), "File name too long"},
    };
    for (const auto &[output, problem] : cases) {
        // Said once, however many inputs have the same output.
        const Texts problems = App::CheckOutputs({}, {output, output}).problems;
        ASSERT_EQ(problems.size(), 1u) << output;
        EXPECT_NE(problems[0].find(problem), std::string::npos) << problems[0];
    }
}

TEST(OutputCheck, NumbersEqualOutputs) {
    const TempFolder folder;
    const std::string input = folder.Write("a_2.txt", "");
    const std::string a = folder.Path("a.txt");
    // The second a.txt would become a_2.txt, but that is taken, so it gets a_3.txt. ./a.txt is the
    // same file in another spelling and becomes ./a_4.txt. The a_3.txt asked for last is taken by
    // then and becomes a_3_2.txt.
    const App::OutputCheck check = App::CheckOutputs({input}, {a, a, folder.Path("./a.txt"), folder.Path("a_3.txt")});
    // a_2.txt is an input.
    EXPECT_EQ(check.outputs, (Texts{a, folder.Path("a_3.txt"), folder.Path("./a_4.txt"), folder.Path("a_3_2.txt")}));
    // One note for each renamed output.
    EXPECT_EQ(check.notes.size(), 3u);
    EXPECT_EQ(check.existing, Texts());
}
