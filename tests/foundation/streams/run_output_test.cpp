/*
 * Tests the output of a run over several inputs, either in one shared file or in a file for each
 * input. `Begin` opens an input's output, the test writes to it, and `Keep` or `TakeBack` settles
 * it before the next `Begin`. `Close` ends the run and puts the shared file in place. Files in a
 * TempFolder show what is left on the disk.
 */
#include "foundation/streams/run_output.h"
#include "tests/support/temp_folder.h"

#include <filesystem>

#include <gtest/gtest.h>

static const App::OutputChoice choice; // of a run that nobody was asked about

TEST(RunOutput, KeepsWhatCompleteInputsWrote) {
    for (const bool shared : {false, true}) {
        const TempFolder folder;
        App::RunOutput output(shared, choice);
        for (const char *input : {"bad", "good", "bad again", "better"}) {
            App::StreamWriter *file = output.Begin(folder.Path(shared ? "all" : input));
            ASSERT_TRUE(file) << output.ErrorText();
            file->WriteLine(input);
            if (std::string(input).starts_with("bad")) {
                file->AddError("a number has no room");
                // The error must not outlive `TakeBack`, or the good input that comes next could
                // not be kept.
                EXPECT_FALSE(output.Keep());
                EXPECT_EQ(output.ErrorText(), "a number has no room");
                output.TakeBack();
            } else {
                EXPECT_TRUE(output.Keep()) << output.ErrorText();
                output.TakeBack(); // does nothing after `Keep`
            }
        }
        EXPECT_FALSE(std::filesystem::exists(folder.Path("all")));
        EXPECT_TRUE(output.Close());
        EXPECT_FALSE(std::filesystem::exists(folder.Path("bad")));
        if (shared) {
            EXPECT_EQ(folder.Read("all"), "good\r\nbetter\r\n");
        } else {
            EXPECT_EQ(folder.Read("good") + folder.Read("better"), "good\r\nbetter\r\n");
        }
    }
}

TEST(RunOutput, LeavesTheOldFileWhenAllInputsFail) {
    const TempFolder folder;
    folder.Write("all", "old");
    App::RunOutput output(true, choice);
    output.Begin(folder.Path("all"))->WriteLine("new");
    output.TakeBack();
    EXPECT_TRUE(output.Close());
    EXPECT_EQ(folder.Read("all"), "old");
    // `Begin` returns null when the folder is missing, so callers have to test the pointer before
    // writing.
    EXPECT_FALSE(App::RunOutput(true, choice).Begin(folder.Path("missing/all")));
}
