/*
 * Appends byte blocks to a ScratchFile and reads them back by offset across block borders, with
 * the folder staying empty meanwhile and failures arriving as std::system_error.
 */
#include "foundation/files/scratch_file.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"

#include <filesystem>
#include <system_error>
#include <vector>

#include <gtest/gtest.h>

using App::ScratchFile;

TEST(ScratchFile, GivesBackWhatItWasGiven) {
    TempFolder folder;
    ScratchFile file(folder.Path());
    const std::vector<double> first = {1, 2, 3};
    const std::vector<double> second = {4, 5};
    EXPECT_EQ(file.Append(std::as_bytes(std::span(first))), 0);
    // Append returns where the block starts: three doubles of 8 bytes put the second block at 24.
    EXPECT_EQ(file.Append(std::as_bytes(std::span(second))), 24);
    EXPECT_EQ(file.Size(), 40);
    EXPECT_TRUE(std::filesystem::is_empty(folder.Path()));

    std::vector<double> read(2);
    file.Read(16, std::as_writable_bytes(std::span(read)));
    EXPECT_EQ(read, (std::vector<double>{3, 4}));
    // Bytes 32 to 48 are wanted but 40 exist; a partial read throws.
    EXPECT_THROW(file.Read(32, std::as_writable_bytes(std::span(read))), std::system_error);
}

TEST(ScratchFile, RaisesWhenThereIsNoRoom) {
    TempFolder folder;
    EXPECT_THROW(ScratchFile{folder.Path("missing")}, std::system_error);
    ScratchFile file(folder.Path());
    const FullDisk disk(1000);
    EXPECT_THROW(file.Append(std::vector<std::byte>(1001)), std::system_error);
}
