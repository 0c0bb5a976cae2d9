/*
 * Checks the configuration that HalvoManager keeps in the project's parameter database, and its
 * daily mail. The default views are first built in memory from nodes and pairs, then saved from
 * stored sets and read back with SQL. Each kind of save is repeated and then refused midway, and
 * the rows are compared with those from before. The mail test walks through several days against
 * local servers, each step building on the date that the one before has left in the parameters.
 */
#include "foundation/sqlite/sqlite.h"
#include "qc/acceptance/taste_config.h"
#include "qc/cloud/halvo_config_builder.h"
#include "qc/cloud/halvo_manager.h"
#include "qc/config/config_node_store.h"
#include "qc/store/qc_results.h"
#include "tests/qc/run/qc_project.h"
#include "tests/support/local_servers.h"
#include "tests/support/refused_change.h"
#include "tests/support/temp_home.h"

#include <gtest/gtest.h>

using namespace Domain;
using Texts = std::vector<std::string>;

namespace {

ConfigNode Node(NodeType type, const std::string &name, int source = 0) {
    ConfigNode node;
    node.node_type = type;
    node.attributes.name = name + " name";
    node.attributes.shortName = name;
    node.attributes.sourceNumber = source;
    return node;
}

ConfigNodeMapping Pair(int source, const std::string &name, MappingCategory category) {
    ConfigNodeMapping pair(Node(NodeType::FiringSource, "G" + std::to_string(source), source),
                           Node(NodeType::Receiver, "R"));
    pair.SetGuiName(name);
    pair.mapping_category = category;
    return pair;
}

class HalvoManagerTest : public testing::Test {
  protected:
    HalvoManagerTest() { std::filesystem::create_directories(project.parms.databaseFolder); }
    Texts Rows(const std::string &sql) const { return project.Rows("qc_parms.db", sql); }
    void Execute(const std::string &database, const std::string &sql) const {
        DB::SQLite(project.parms.databaseFolder + "/" + database).ExecuteScript(sql);
    }

    // Declared before `path` and `manager`, which are initialized from it.
    QCProject project;
    const std::string path = project.parms.qcParmsDbPath;
    HalvoManager manager{project.folder.Path(), project.parms.databaseFolder, path};
};

} // namespace

TEST(HalvoDefaultConfigs, SplitsViewsByEchoSounderAndByRunsOfOneSource) {
    const ConfigNodeSet nodes{.nodes = {Node(NodeType::Echo, "E1"), Node(NodeType::Vessel, "V1"),
                                        Node(NodeType::Vessel, "V2"), Node(NodeType::Echo, "E2")}};
    using enum MappingCategory;
    // The separations b and f share one view although other pairs lie between them. The views of
    // sources to streamers begin anew where the source changes within their own category: a and c
    // stay together across b, then d and e each start another. So G1 has two views, and g is in
    // none of the first ten.
    const ConfigNodeMappingSet pairs{.mappings = {Pair(1, "a", SourcesToStreamers), Pair(2, "b", SourceSeparation),
                                                  Pair(1, "c", SourcesToStreamers), Pair(2, "d", SourcesToStreamers),
                                                  Pair(1, "e", SourcesToStreamers), Pair(1, "f", SourceSeparation),
                                                  Pair(1, "g", VesselsToStreamers)}};
    const HalvoDefaultConfigs defaults = BuildHalvoDefaultConfigs(nodes, pairs, {});
    Texts views;
    for (const HalvoDefaultConfig &config : defaults.configs) {
        std::string &text = views.emplace_back(config.config_name + ":");
        for (const HalvoDefaultConfigItem &item : config.items) {
            text += " " + item.item_name;
        }
    }
    ASSERT_EQ(views.size(), 20u);
    // The trend views follow the plain ones, and the last of them again holds the second run of
    // G1.
    EXPECT_EQ(views[19], "Trend Source inline G1 to Streamers: e");
    views.resize(10);
    EXPECT_EQ(views, (Texts{"Vessel SP Interval: V1 name", "Vessel Distance Offline: V1 name", "Vessel Speed: V1 name",
                            "Vessel CMG: V1 name", "Water Depth E1: E1 name", "Water Depth E2: E2 name",
                            "Source Crossline Separations: b f", "Source inline G1 to Streamers: a c",
                            "Source inline G2 to Streamers: d", "Source inline G1 to Streamers: e"}));
    // An echo sounder alone isn't enough to make a group.
    EXPECT_TRUE(BuildHalvoDefaultConfigs({.nodes = {Node(NodeType::Echo, "E1")}}, {}, {}).groups.empty());
}

TEST_F(HalvoManagerTest, ReplacesTheTypesWholeOrNotAtAll) {
    ASSERT_TRUE(manager.SaveCloudQCConfig("feet", {}));
    // The second call has to replace the nine rows of the first, not add to them. Its two switches
    // show in the flags below: Nodes ends in 0, as not in use, and Offsets has 00 where Streamer
    // Depths has 11 for its acceptance tests.
    ASSERT_TRUE(manager.SaveCloudQCConfig("metres", {.nodes = false, .offsetsAcceptanceTests = false}));
    // In SQL || joins texts, so the six flags come out as one word, such as 111001, in the order
    // of the columns.
    const std::string types = "select qc_type, name, filename_modifier, label_x, label_y, main_db_status_field, "
                              "has_process_db || has_category_qc || has_category_qc_trend || has_category_acc_test || "
                              "has_category_acc_test_trend || in_use from cloudqc_type_config order by id";
    const Texts expected{"10|CRS|crs|||status_integrity|010001",
                         "8|Integrity|integrity|||status_integrity|010001",
                         "0|Offsets|offsets|SP|metres|status_offsets|111001",
                         "1|Nodes|nodes|SP|metres|status_nodes|111110",
                         "4|Receiver Depths|rcvr_depth|SP|metres|status_streamer_depth|110001",
                         "3|Streamer Depths|strmr_depth|Receiver|metres|status_streamer_depth|111111",
                         "5|Receiver Interval|rcvr_int|SP|metres|status_rx_interval|110001",
                         "9|Feather|feather|SP|Degrees|status_feather|111001",
                         "2|Comparison|compare|SP|metres||111110"};
    EXPECT_EQ(Rows(types), expected);
    // Comparing the first eight characters leaves the version itself open.
    EXPECT_EQ(Rows("select key, substr(val, 1, 8) from cloudqc_config"), Texts{"tarvomi_version|Tarvomi "});

    // Type 9 is the eighth of nine rows. A save that writes them in this order is refused when
    // most are in place, and the rows in metres have to come back.
    const RefusedChange refused("insert on cloudqc_type_config when new.qc_type = 9");
    EXPECT_FALSE(manager.SaveCloudQCConfig("feet", {}));
    EXPECT_NE(manager.LastError(), "");
    EXPECT_EQ(Rows(types), expected);
}

TEST_F(HalvoManagerTest, ReplacesTheDefaultViewsWholeOrNotAtAll) {
    ConfigNodeSet nodes{.name = "mine", .nodes = {Node(NodeType::FiringSource, "G1", 1)}};
    ASSERT_TRUE(ConfigNodeDBManager(QCType::Nodes, path).SaveConfigNodeSet(nodes));
    P1Streamers streamers;
    streamers.GetStreamers() = {{.first_rcvr_num = 5, .num = 7}};
    ASSERT_TRUE(TasteConfig(path).SaveStreamerConfig(streamers));
    // No set of pairs is stored under the second name, which is no failure. The second save has to
    // replace the twelve views, so that there aren't 24.
    ASSERT_TRUE(manager.SaveDefaultUserConfigs("mine", "missing")) << manager.LastError();
    ASSERT_TRUE(manager.SaveDefaultUserConfigs("mine", "missing")) << manager.LastError();

    // Makes a column that joins the names of a view's child rows with commas. Without such rows it
    // stays empty, which is why stored[1] ends with a bare separator.
    const auto parts = [](const std::string &part) {
        return ", (select group_concat(" + part + "_name) from cloudqc_user_config_default_" + part +
               " where cloudqc_user_config_default_id = c.id)";
    };
    const std::string views = "select idx, config_group_name, config_name, qc_category_name, qc_type" + parts("item") +
                              parts("series") + parts("measurement") +
                              " from cloudqc_user_config_default c order by id";
    const Texts stored = Rows(views);
    ASSERT_EQ(stored.size(), 12u);
    EXPECT_EQ(stored[1], "1|Sources|Source Depths|QC|1|G1 name|Depth|");
    EXPECT_EQ(stored[3], "3|Streamers|Streamer Depths|QC|3|Streamer 7|Min Depth,Max Depth|");
    // Streamer 7 and its first receiver, 5, were saved above; the view of the near receivers
    // writes them padded as S07 R00005.
    EXPECT_EQ(stored[10], "10|Trend Streamers|Trend Near Receiver Depths|Data Trend|4|S07 R00005|Depth|Min,Max");
    EXPECT_EQ(Rows("select idx, group_name from cloudqc_user_config_default_group order by idx"),
              (Texts{"0|Sources", "1|Streamers", "2|Trend Sources", "3|Trend Streamers"}));

    const RefusedChange refused("insert on cloudqc_user_config_default_measurement");
    // An unknown node set can't supply G1, so rows that still name it show that the former views
    // are back as a whole.
    EXPECT_FALSE(manager.SaveDefaultUserConfigs("missing", "missing"));
    EXPECT_EQ(Rows(views), stored);
}

TEST_F(HalvoManagerTest, MailsYesterdaysLinesOnceADayAndAgainAfterAFailure) {
    const TempHome home;
    const LocalServers servers;
    servers.WriteSettings();
    const auto at = [](int day, int hour, int minute = 0, int second = 0) {
        return App::DateTime::Encode(2024, 3, day, hour, minute, second);
    };
    // The two outer lines miss 4 March by a second and by nothing: 23:59:59 of the day before is
    // too early, and midnight of the next day no longer belongs to it. The names that begin with D
    // are the ones to be mailed on the 5th.
    const std::pair<std::string, App::DateTime> lines[] = {
        {"Earlier", at(3, 23, 59, 59)}, {"Dawn", at(4, 0)}, {"Dusk", at(4, 23, 59, 59)}, {"Later", at(5, 0)}};
    for (const auto &[name, time] : lines) {
        P1FileDetails line{.lineName = name};
        line.SetFullPathName("/survey/" + name);
        ASSERT_TRUE(QCResults(project.parms.databaseFolder).SaveP1File(line));
        // Written straight into the table, so that each line has a processing time chosen to the
        // second.
        Execute("qc.db", "update p1_file set last_processed_dt = '" + time.ToTextWithMilliseconds() +
                             "' where id = " + std::to_string(line.id));
    }
    HalvoParms parms{.apply = true, .sendStatusReport = true, .recipients = "client@shore.example"};
    std::string error;
    EXPECT_FALSE(manager.SendDailyStatusReport(parms, at(5, 9), error)) << "there is no account yet";
    EXPECT_NE(error, "");
    // The date must stay empty after a failure, since it decides whether the same day is tried
    // again, as happens below at 10 o'clock.
    EXPECT_TRUE(parms.lastSentDate.IsNone());

    ASSERT_TRUE(servers.Account().Save(error));
    ASSERT_TRUE(manager.SendDailyStatusReport(parms, at(5, 10), error)) << error;
    EXPECT_EQ(parms.lastSentDate, at(5, 0));
    const std::string mail = servers.Mail();
    for (const auto &[name, time] : lines) {
        EXPECT_EQ(Utils::ContainsText(mail, name), name[0] == 'D') << name;
    }
    // Kept to show later that neither the second call of this day nor the failing one of the next
    // has reached the servers.
    const std::string log = servers.Log();
    EXPECT_TRUE(manager.SendDailyStatusReport(parms, at(5, 23), error));

    // A file that is no database has to stop the report before anything is sent, rather than pass
    // for a day without lines.
    project.folder.Write("database/qc.db", std::string(5000, 'x'));
    EXPECT_FALSE(manager.SendDailyStatusReport(parms, at(6, 1), error));
    EXPECT_TRUE(Utils::ContainsText(error, "qc.db")) << error;
    EXPECT_EQ(servers.Log(), log);
    EXPECT_EQ(servers.Mail(), mail);

    std::filesystem::remove(project.folder.Path("database/qc.db"));
    // The failure at 1 o'clock didn't count as sent, so the same day is tried again. With no
    // database at all there are simply no lines to report.
    EXPECT_TRUE(manager.SendDailyStatusReport(parms, at(6, 2), error));
    EXPECT_TRUE(Utils::ContainsText(servers.Mail(), "No lines were processed"));
}
