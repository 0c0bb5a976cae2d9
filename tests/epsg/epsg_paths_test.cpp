/*
 * Checks which database and grid paths result, using real files in temporary folders. Asking for
 * the user database's path has a side effect: an older file is copied to the new name unless that
 * one exists.
 */
#include "epsg/epsg_paths.h"
#include "tests/support/temp_folder.h"

#include <filesystem>
#include <stdexcept>

#include <gtest/gtest.h>

using namespace Domain::EPSG;

TEST(EpsgPaths, ReferenceDatabase) {
    const TempFolder folder;
    EXPECT_EQ(ReferenceDbPath(folder.Path()), folder.Path("EPSG/epsg.db"));
    folder.Write("EPSG/epsg_v10.db", "");
    EXPECT_EQ(ReferenceDbPath(folder.Path()), folder.Path("EPSG/epsg_v10.db"));
}

TEST(EpsgPaths, AnOlderUserDatabaseIsCopiedOnce) {
    const TempFolder folder;
    folder.Write("EPSG/epsg_user.db", "older");
    EXPECT_EQ(UserDbPath(folder.Path()), folder.Path("EPSG/epsg_user_v10.db"));
    EXPECT_EQ(folder.Read("EPSG/epsg_user_v10.db"), "older");
    folder.Write("EPSG/epsg_user_v10.db", "newer");
    // Called for its side effect alone: a second copy would overwrite the newer content.
    UserDbPath(folder.Path());
    EXPECT_EQ(folder.Read("EPSG/epsg_user_v10.db"), "newer");
}

TEST(EpsgPaths, AFailedCopyIsReported) {
    const TempFolder folder;
    folder.Write("EPSG/epsg_user.db", "older");
    // A link that leads nowhere: no such file yet, and none can be written.
    std::filesystem::create_symlink(folder.Path("missing/file"), folder.Path("EPSG/epsg_user_v10.db"));
    EXPECT_THROW(UserDbPath(folder.Path()), std::runtime_error);
}

TEST(EpsgPaths, GridFilesStayInTheirFolder) {
    EXPECT_EQ(NTv2Directory("/data"), "/data/NTv2");
    EXPECT_EQ(NadconFilePath("/data", "conus.las"), "/data/Nadcon/conus.las");
    // Directories in the given name are dropped and only its last part is kept, so the result
    // can't lead out of the Nadcon folder.
    EXPECT_EQ(NadconFilePath("/data", "../../etc/conus.las"), "/data/Nadcon/conus.las");
}
