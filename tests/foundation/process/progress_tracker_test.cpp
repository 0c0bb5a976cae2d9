/*
 * Checks the percentages of both trackers, which divide the whole evenly among files or steps and
 * then add the share of the current one. The cases include positions past the end and counts of
 * zero, where a plain division would go wrong.
 */
#include "foundation/process/progress_tracker.h"

#include <gtest/gtest.h>

TEST(FileProgressTracker, CountsFilesBytesAndSubSteps) {
    const struct {
        const char *what;
        int files, file;
        std::int64_t start, end, position;
        int subSteps, subStep, subStepPercent;
        // Fractions are cut off: (1 + 0.5) / 4 is 37.5 and gives 37. Sub-steps weigh as much as
        // reading the bytes, so half the bytes and one of two sub-steps give (0.5 + 1) / 3, which
        // is 50. A position past the end counts as the end, and a file without records adds
        // nothing to the 2 / 4 before it.
        int percent;
    } cases[] = {
        {"second of four files half done", 4, 1, 0, 200, 100, 0, 0, 0, 37},
        {"at the end of the header", 1, 0, 500, 1500, 500, 0, 0, 0, 0},
        {"at the end of the file", 1, 0, 500, 1500, 1500, 0, 0, 0, 100},
        {"file of several gigabytes", 1, 0, 0, 6'000'000'000, 4'500'000'000, 0, 0, 0, 75},
        {"file without records", 4, 2, 500, 500, 500, 0, 0, 0, 50},
        {"file that grew while it was read", 2, 1, 0, 100, 300, 0, 0, 0, 100},
        {"bytes and sub-steps count alike", 1, 0, 0, 100, 50, 2, 1, 0, 50},
        {"all passes done", 1, 0, 0, 100, 100, 2, 2, 0, 100},
        {"no files", 0, 0, 0, 100, 50, 0, 0, 0, 0},
    };
    for (const auto &c : cases) {
        App::FileProgressTracker tracker;
        tracker.Start(c.files);
        tracker.SetSubStepCount(c.subSteps);
        tracker.StartFile(c.file, c.start, c.end);
        tracker.SetPosition(c.position);
        tracker.SetSubStep(c.subStep, c.subStepPercent);
        EXPECT_EQ(tracker.GetPercent(), c.percent) << c.what;
    }
}

TEST(ProgressTracker, CountsStepsAndSubSteps) {
    App::ProgressTracker tracker;
    // Before Start there are no steps to divide by, and the answer must be 0.
    tracker.SetSubStep(1);
    EXPECT_EQ(tracker.GetPercent(), 0);

    tracker.Start(4);
    tracker.StartStep(2, 10);
    EXPECT_EQ(tracker.GetPercent(), 50);
    // (2 + 4 / 10) / 4 gives 60.
    tracker.SetSubStep(4);
    EXPECT_EQ(tracker.GetPercent(), 60);
    // 50 of 10 sub-steps count as 10, so the step is full and gives 3 / 4.
    tracker.SetSubStep(50);
    EXPECT_EQ(tracker.GetPercent(), 75);
    tracker.StartStep(3, 0);
    EXPECT_EQ(tracker.GetPercent(), 75);
}
