#include "foundation/version_info.h"
#include "px11/file_stamps.h"

#include <gtest/gtest.h>

TEST(FileStamps, NameToolVersionAndTime) {
    const App::DateTime time = App::DateTime::Encode(2024, 12, 6, 14, 5, 59);
    const std::string head = "File written by Velkor Tarvomi " + Utils::GetProgramVersion() + " ";
    EXPECT_EQ(Domain::MakeFileWrittenByComment("Extract", true, time), head + "Extract module 06/12/24 14:05");
    EXPECT_EQ(Domain::MakeFileWrittenByComment("Split By Line Name", false, time),
              head + "Split By Line Nam module 06/12/24 1405");
}
