/*
 * Checks how ConfigNodeDBManager keeps named sets of nodes and of node pairs in a database file.
 * Two stores of different types share one file, so tests can show that a change made for one type
 * leaves the other alone. Results are read back through the stores or, for row counts and raw SQL,
 * through a QCParmsDB opened beside them. A failed write returns false and leaves its reason in
 * LastError.
 */
#include "qc/config/config_node_store.h"
#include "qc/store/qc_parms_db.h"
#include "tests/support/as_nobody.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"

#include <barrier>
#include <filesystem>
#include <thread>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

using Names = std::vector<std::string>;

ConfigNode Receiver(int streamer, int number) {
    P1Node node(NodeType::Receiver, DataFormat::P190, {}, {}, {.streamerNumber = streamer, .receiverNumber = number});
    return ConfigNode(node);
}

ConfigNodeSet MakeSet(const std::string &name, int receivers) {
    ConfigNodeSet set;
    set.name = name;
    for (int i = receivers; i > 0; --i) {
        set.nodes.push_back(Receiver(1, i));
    }
    return set;
}

class ConfigNodeStoreTest : public testing::Test {
  protected:
    int CountNodes() { return DB::QCParmsDB(path, DB::OpenMode::ReadOnly).configNodeDao->Count(); }

    // Members are built in this order: path needs folder, and both stores need path. The Databases
    // folder is not created here, which lets a test see whether reading makes it.
    TempFolder folder;
    const std::string path = folder.Path("Databases/qc_parms.db");
    ConfigNodeDBManager extract{QCType::Extract, path};
    ConfigNodeDBManager merge{QCType::Merge, path};
};

// A set that isn't there is no error: the call returns false, leaves the caller's set as it was
// and creates neither folder nor file.
TEST_F(ConfigNodeStoreTest, ReadingMakesNoFile) {
    ConfigNodeSet set = MakeSet("mine", 1);
    EXPECT_FALSE(extract.ReadConfigNodeSet("any", set));
    EXPECT_EQ(set.name, "mine");
    EXPECT_EQ(extract.ReadConfigNodeSetNames(), Names());
    EXPECT_EQ(extract.ReadCurrentMappingSetName(), "");
    EXPECT_EQ(extract.LastError(), "");
    EXPECT_FALSE(std::filesystem::exists(folder.Path("Databases")));
}

// An empty file counts as a database without sets. Both cases return an empty list of names, so
// LastError alone tells a damaged file from an empty one.
TEST_F(ConfigNodeStoreTest, AFileThatIsJustBeingCreatedHoldsNothingButADamagedOneFails) {
    std::filesystem::create_directory(folder.Path("Databases"));
    folder.Write("Databases/qc_parms.db", "");
    EXPECT_EQ(extract.ReadConfigNodeSetNames(), Names());
    EXPECT_EQ(extract.LastError(), "");

    folder.Write("Databases/qc_parms.db", std::string(4096, 'x'));
    EXPECT_EQ(extract.ReadConfigNodeSetNames(), Names());
    EXPECT_NE(extract.LastError().find("qc_parms.db"), std::string::npos) << extract.LastError();
}

// Names that differ in case or outer spaces are separate sets, and quotes or SQL in a name are
// plain text. Each set has another number of receivers, from 1 to 7, so a mix-up of two names
// shows in the nodes.
TEST_F(ConfigNodeStoreTest, NamesCountToTheLetter) {
    const Names names = {"near", "Near", "near ", " near", "it's \"near\"", "'; drop table config_node; --", "Å 100 %"};
    int receivers = 0;
    for (const std::string &name : names) {
        ConfigNodeSet set = MakeSet(name, ++receivers);
        ASSERT_TRUE(extract.SaveConfigNodeSet(set)) << extract.LastError();
    }
    EXPECT_EQ(extract.ReadConfigNodeSetNames(), names);
    receivers = 0;
    for (const std::string &name : names) {
        ConfigNodeSet set;
        ASSERT_TRUE(extract.ReadConfigNodeSet(name, set)) << name;
        EXPECT_EQ(set.nodes, MakeSet(name, ++receivers).nodes);
        EXPECT_FALSE(merge.ConfigNodeSetExists(name));
        ASSERT_TRUE(extract.DeleteConfigNodeSet(name));
        EXPECT_FALSE(extract.ConfigNodeSetExists(name));
    }
    EXPECT_EQ(CountNodes(), 0);
}

TEST_F(ConfigNodeStoreTest, ASaveReplacesTheSetOfThatNameAlone) {
    ConfigNodeSet first = MakeSet("first", 2), second = MakeSet("second", 3), ofMerge = MakeSet("first", 4);
    ASSERT_TRUE(extract.SaveConfigNodeSet(first) && extract.SaveConfigNodeSet(second));
    ASSERT_TRUE(merge.SaveConfigNodeSet(ofMerge));
    first.nodes.pop_back();
    first.nodes[0].depth_source = DepthSource::PointDepth;
    first.nodes[0].is_last_rx = true;
    ASSERT_TRUE(extract.SaveConfigNodeSet(first));
    // A set saved again goes to the end of the names, and the save writes the id into the caller's
    // set, which is compared below.
    EXPECT_EQ(extract.ReadConfigNodeSetNames(), (Names{"second", "first"}));
    EXPECT_EQ(CountNodes(), 1 + 3 + 4);

    ConfigNodeSet read;
    ASSERT_TRUE(extract.ReadConfigNodeSet("first", read));
    EXPECT_EQ(read.id, first.id);
    EXPECT_EQ(read.qc_type, QCType::Extract);
    ASSERT_EQ(read.nodes.size(), 1u);
    EXPECT_EQ(read.nodes[0].attributes.name, "S01 R00002");
    EXPECT_EQ(read.nodes[0].depth_source, DepthSource::PointDepth);
    EXPECT_TRUE(read.nodes[0].is_last_rx);
    EXPECT_FALSE(read.nodes[0].is_first_rx);
}

TEST_F(ConfigNodeStoreTest, AFailedSaveKeepsTheOldSet) {
    ConfigNodeSet set = MakeSet("near", 3);
    ASSERT_TRUE(extract.SaveConfigNodeSet(set));
    const int id = set.id;
    // With 5000 nodes the set needs more than the 8192 bytes by which the file may grow, so the
    // save can't finish.
    ConfigNodeSet larger = MakeSet("near", 5000);
    {
        const FullDisk disk(std::filesystem::file_size(path) + 8192);
        EXPECT_FALSE(extract.SaveConfigNodeSet(larger));
        EXPECT_NE(extract.LastError(), "");
    }
    EXPECT_EQ(larger.id, 0);
    ConfigNodeSet read;
    ASSERT_TRUE(extract.ReadConfigNodeSet("near", read)) << extract.LastError();
    EXPECT_EQ(read.id, id);
    EXPECT_EQ(read.nodes.size(), 3u);
}

// Creating is not saving: a name in use is refused, where a save would replace the set. Reading
// "far" into read, which still has three nodes, must leave it empty.
TEST_F(ConfigNodeStoreTest, ANewConfigurationNeverEmptiesAnother) {
    ConfigNodeSet set = MakeSet("near", 3), read;
    ASSERT_TRUE(extract.SaveConfigNodeSet(set));
    EXPECT_FALSE(extract.CreateConfigNodeSet("near"));
    EXPECT_EQ(extract.LastError(), "There is a configuration \"near\" already.");
    ASSERT_TRUE(extract.ReadConfigNodeSet("near", read));
    EXPECT_EQ(read.nodes.size(), 3u);

    ASSERT_TRUE(extract.CreateConfigNodeSet("far"));
    ASSERT_TRUE(extract.ReadConfigNodeSet("far", read));
    EXPECT_TRUE(read.nodes.empty());
}

// With false any set of the type is enough; with true the set of the default name itself must be
// there. As case counts, "Merge config" satisfies the first call for merge but not the second,
// which adds "merge config".
TEST_F(ConfigNodeStoreTest, DefaultSetsAreMadeOnce) {
    ASSERT_TRUE(extract.EnsureDefaultConfigNodeSet(false));
    ASSERT_TRUE(extract.EnsureDefaultConfigNodeSet(true));
    EXPECT_EQ(extract.ReadConfigNodeSetNames(), Names{"extract config"});

    ASSERT_TRUE(merge.CreateConfigNodeMappingSet("Merge config"));
    ASSERT_TRUE(merge.EnsureDefaultConfigNodeMappingSet(false));
    EXPECT_EQ(merge.ReadConfigNodeMappingSetNames(), Names{"Merge config"});
    ASSERT_TRUE(merge.EnsureDefaultConfigNodeMappingSet(true));
    EXPECT_EQ(merge.ReadConfigNodeMappingSetNames(), (Names{"Merge config", "merge config"}));
}

TEST_F(ConfigNodeStoreTest, AFolderThatCantBeWrittenIsTheReason) {
    std::filesystem::create_directory(folder.Path("Databases"));
    std::filesystem::permissions(folder.Path("Databases"), std::filesystem::perms(0555));
    // Permission bits don't hold back root, so the user is given up after the folder has been
    // prepared.
    const AsNobody nobody;
    EXPECT_FALSE(extract.EnsureDefaultConfigNodeSet(false));
    EXPECT_NE(extract.LastError().find("qc_parms.db"), std::string::npos) << extract.LastError();
}

TEST_F(ConfigNodeStoreTest, LeftoverNodesJoinNoNewSet) {
    ASSERT_TRUE(extract.CreateConfigNodeSet("first"));
    // Set 2 doesn't exist yet, so the foreign key check has to be off to let this node in. The
    // next set gets that id and would inherit the node if creating it didn't clear leftovers.
    DB::QCParmsDB(path).ExecuteScript("pragma foreign_keys = off; insert into config_node (set_id) values (2)");
    ASSERT_TRUE(extract.CreateConfigNodeSet("second"));
    ConfigNodeSet second;
    ASSERT_TRUE(extract.ReadConfigNodeSet("second", second));
    EXPECT_EQ(second.id, 2);
    EXPECT_TRUE(second.nodes.empty());
}

TEST_F(ConfigNodeStoreTest, PairsKeepTheNamesTheyShow) {
    ConfigNodeMappingSet set;
    set.name = "pairs";
    set.mappings = {{Receiver(1, 1), Receiver(2, 1)}, {Receiver(1, 2), Receiver(2, 2)}};
    set.mappings[1].SetGuiName("far ends");
    set.mappings[1].mapping_category = MappingCategory::StreamerFarSeparations;
    ASSERT_TRUE(extract.SaveConfigNodeMappingSet(set)) << extract.LastError();

    ConfigNodeMappingSet read;
    ASSERT_TRUE(extract.ReadConfigNodeMappingSet("pairs", read));
    EXPECT_EQ(read.DisplayNames(), (Names{"S01 R00001 - S02 R00001", "far ends"}));
    EXPECT_EQ(read.mappings, set.mappings);
    EXPECT_EQ(read.mappings[1].mapping_category, MappingCategory::StreamerFarSeparations);
    // The shown name is kept apart from the node names, so renaming a node doesn't change it.
    // Clearing it makes the name from the current node names again.
    read.mappings[0].node_1_attributes.name = "renamed";
    EXPECT_EQ(read.DisplayNames()[0], "S01 R00001 - S02 R00001");
    read.mappings[0].SetGuiName("");
    EXPECT_EQ(read.DisplayNames()[0], "renamed - S02 R00001");
}

// Two sets share the name "b"; the later one wins, so the pair of sets[2] is what is read back.
// Sets of the type that aren't in the list, here "old", go, and those of other types stay.
TEST_F(ConfigNodeStoreTest, SavingAllPairSetsReplacesThoseOfTheType) {
    ASSERT_TRUE(extract.CreateConfigNodeMappingSet("old") && merge.CreateConfigNodeMappingSet("other"));
    std::vector<ConfigNodeMappingSet> sets(3);
    sets[0].name = sets[2].name = "b";
    sets[1].name = "a";
    sets[2].mappings = {{Receiver(1, 1), Receiver(1, 1)}};
    ASSERT_TRUE(extract.SaveConfigNodeMappingSets(sets)) << extract.LastError();

    std::vector<ConfigNodeMappingSet> read;
    ASSERT_TRUE(extract.LoadMappingSets(read));
    ASSERT_EQ(read.size(), 2u);
    EXPECT_EQ(read[0].name, "a");
    EXPECT_EQ(read[1].name, "b");
    EXPECT_EQ(read[1].mappings, sets[2].mappings);

    ASSERT_TRUE(extract.DeleteConfigNodeMappingSets());
    EXPECT_EQ(extract.ReadConfigNodeMappingSetNames(), Names());
    EXPECT_EQ(merge.ReadConfigNodeMappingSetNames(), Names{"other"});
}

// Saving a second name replaces the first. The two rows left are the trend and the mapping name of
// extract, as each mode has its own.
TEST_F(ConfigNodeStoreTest, EachTypeHasOneCurrentSet) {
    ASSERT_TRUE(extract.SaveCurrentSetName("trend", QCParmsSetMode::TrendConfig));
    for (const char *name : {"first", "it's second"}) {
        ASSERT_TRUE(extract.SaveCurrentMappingSetName(name)) << extract.LastError();
        EXPECT_EQ(extract.ReadCurrentMappingSetName(), name);
    }
    EXPECT_EQ(merge.ReadCurrentMappingSetName(), "");
    EXPECT_EQ(extract.ReadCurrentSetName(QCParmsSetMode::TrendConfig), "trend");
    EXPECT_EQ(DB::QCParmsDB(path).currentSetDao->Count(), 2);
}

TEST_F(ConfigNodeStoreTest, WindowsThatOpenAtOnceAgreeOnTheFirstSet) {
    for (int round = 0; round < 5; ++round) {
        const std::string database = folder.Path("Databases" + std::to_string(round) + "/qc_parms.db");
        // Holds back all four threads until their stores exist, so their calls run into each other
        // on a database that isn't there yet.
        std::barrier start(4);
        std::vector<std::string> errors(4);
        {
            std::vector<std::jthread> windows;
            for (std::string &error : errors) {
                // error is a reference to an element of errors, so each thread writes to its own
                // string, and capturing it stays valid after the loop has moved on.
                windows.emplace_back([&] {
                    ConfigNodeDBManager store(QCType::Nodes, database);
                    start.arrive_and_wait();
                    error = store.EnsureDefaultConfigNodeSet(false) ? "" : "failed: " + store.LastError();
                });
            }
        }
        EXPECT_EQ(errors, std::vector<std::string>(4));
        EXPECT_EQ(ConfigNodeDBManager(QCType::Nodes, database).ReadConfigNodeSetNames(), Names{"nodes config"});
    }
}

} // namespace
