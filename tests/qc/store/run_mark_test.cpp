#include "qc/store/run_mark.h"
#include "tests/support/temp_folder.h"

#include <thread>

#include <gtest/gtest.h>

using Domain::QCRunMark;

// Runs follow one another on two computers.
TEST(QCRunMark, IsSeenAlsoWhenAnotherOneWentWhileItWasSet) {
    const TempFolder folder;
    const std::jthread colleague([&](const std::stop_token &stop) {
        while (!stop.stop_requested()) {
            const QCRunMark mark(folder.Path());
        }
    });
    for (int i = 0; i < 3000; ++i) {
        const QCRunMark mark(folder.Path());
        ASSERT_TRUE(QCRunMark::IsSet(folder.Path())) << i;
    }
}
