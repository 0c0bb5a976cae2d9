/*
 * Ties the records of the QC parameters database to its tables: an array of columns for each
 * table, and ForEachQCParmsTable, which joins the array with the table's name and its DAO member
 * in QCParmsDB. SetUp goes through these to create tables, add missing columns and set the DAOs. A
 * new column also needs a higher version in the constructor of QCParmsDB, because BringToVersion
 * adds no columns to a file that already has the current number. A change beyond added columns
 * needs an entry in `Drops`, which costs older files the rows of that table.
 */
#pragma once

#include "qc/store/qc_parms_db.h"

/// The tables of the QC parameters database. Older versions of the program read and write them by position: new columns
/// come last.
namespace DB {

// Items and tests refer to `id`, so a set has to be stored before them. Nothing in this list keeps
// two sets of one QC type from having the same name.
constexpr Column<Domain::QCProcessStatTestSet> StatTestSetColumns[] = {
    Col<&Domain::QCProcessStatTestSet::id>("id").RowId(),
    Col<&Domain::QCProcessStatTestSet::qc_type>("qc_type"),
    Col<&Domain::QCProcessStatTestSet::name>("name"),
};

// A row has no id of its own. Set and name together are its key: (1, "A") and (2, "A") can both be
// there, a second (1, "A") cannot.
constexpr Column<Domain::QCProcessStatTestItem> StatTestItemColumns[] = {
    Col<&Domain::QCProcessStatTestItem::set_id>("set_id").References("stat_test_set(id)").Key(),
    Col<&Domain::QCProcessStatTestItem::name>("name").Key(),
    Col<&Domain::QCProcessStatTestItem::sort_order>("sort_order"),
};

/// The four parameters are numbers in columns declared as text.
constexpr Column<Domain::QCProcessStatTest> StatTestColumns[] = {
    Col<&Domain::QCProcessStatTest::id>("id").RowId(),
    Col<&Domain::QCProcessStatTest::set_id>("set_id").References("stat_test_set(id)"),
    Col<&Domain::QCProcessStatTest::item_name>("item_name"),
    Col<&Domain::QCProcessStatTest::series_idx>("series_idx"),
    Col<&Domain::QCProcessStatTest::test, &Domain::StatTest::type>("type"),
    Col<&Domain::QCProcessStatTest::test, &Domain::StatTest::min>("min"),
    Col<&Domain::QCProcessStatTest::test, &Domain::StatTest::max>("max"),
    Col<&Domain::QCProcessStatTest::test, &Domain::StatTest::parm1>("parm1").Type("text"),
    Col<&Domain::QCProcessStatTest::test, &Domain::StatTest::parm2>("parm2").Type("text"),
    Col<&Domain::QCProcessStatTest::test, &Domain::StatTest::parm3>("parm3").Type("text"),
    Col<&Domain::QCProcessStatTest::test, &Domain::StatTest::parm4>("parm4").Type("text"),
    Col<&Domain::QCProcessStatTest::test, &Domain::StatTest::val_is_num_missed>("val_is_num_missed"),
    Col<&Domain::QCProcessStatTest::test, &Domain::StatTest::precision>("precision"),
    Col<&Domain::QCProcessStatTest::description>("description"),
    Col<&Domain::QCProcessStatTest::sort_order>("sort_order").Since(2, "0"),
    Col<&Domain::QCProcessStatTest::test, &Domain::StatTest::data_value_type>("data_value_type").Since(7, "0"),
};

// The key is the QC type together with `idx`, so index 3 can occur once for each QC type. A row of
// `stat_test` has a `series_idx` but no QC type; that stands in the set to which the test belongs.
constexpr Column<Domain::QCProcessStatTestSeries> StatTestSeriesColumns[] = {
    Col<&Domain::QCProcessStatTestSeries::qc_type>("qc_type").Key(),
    Col<&Domain::QCProcessStatTestSeries::idx>("idx").Key(),
    Col<&Domain::QCProcessStatTestSeries::name>("name"),
    Col<&Domain::QCProcessStatTestSeries::uom>("uom"),
};

// Laid out like `stat_test_set` but numbered on its own: an id from here means nothing to the
// tables of the tests.
constexpr Column<Domain::QCProcessTrendConfigSet> TrendConfigSetColumns[] = {
    Col<&Domain::QCProcessTrendConfigSet::id>("id").RowId(),
    Col<&Domain::QCProcessTrendConfigSet::qc_type>("qc_type"),
    Col<&Domain::QCProcessTrendConfigSet::name>("name"),
};

// Unlike the items of test sets these have an id of their own, and set and content are no key, so
// one set may hold the same `config` twice.
constexpr Column<Domain::QCProcessTrendConfigItem> TrendConfigItemColumns[] = {
    Col<&Domain::QCProcessTrendConfigItem::id>("id").RowId(),
    Col<&Domain::QCProcessTrendConfigItem::set_id>("set_id").References("trend_config_set(id)"),
    Col<&Domain::QCProcessTrendConfigItem::config>("config"),
    Col<&Domain::QCProcessTrendConfigItem::sort_order>("sort_order"),
};

// The current set is kept by its name and without a reference, since `mode` decides which kind of
// set is meant. When a set is renamed, its row here does not follow by itself.
// QCParmsCurrentSetFilter finds a row by the two columns marked as key, not by `id`.
constexpr Column<Domain::QCParmsCurrentSet> CurrentSetColumns[] = {
    Col<&Domain::QCParmsCurrentSet::id>("id").RowId(),
    Col<&Domain::QCParmsCurrentSet::mode>("mode").Key(),
    Col<&Domain::QCParmsCurrentSet::qc_type>("qc_type").Key(),
    Col<&Domain::QCParmsCurrentSet::set_name>("set_name"),
};

// No column has a `Since`, as `Drops` removes this table from files below version 9 and it is then
// created from this whole list. The streamers stored in such files are lost with it.
constexpr Column<Domain::P1Streamer> StreamerConfigColumns[] = {
    Col<&Domain::P1Streamer::id>("id").RowId(),
    Col<&Domain::P1Streamer::idx>("idx"),
    Col<&Domain::P1Streamer::name>("name"),
    Col<&Domain::P1Streamer::short_name>("short_name"),
    Col<&Domain::P1Streamer::num>("num"),
    Col<&Domain::P1Streamer::across_offset>("across_offset"),
    Col<&Domain::P1Streamer::along_offset>("along_offset"),
    Col<&Domain::P1Streamer::above_offset>("above_offset"),
    Col<&Domain::P1Streamer::num_rcvrs>("num_rcvrs"),
    Col<&Domain::P1Streamer::first_rcvr_num>("first_rcvr_num"),
    Col<&Domain::P1Streamer::mid_rcvr_num>("mid_rcvr_num"),
    Col<&Domain::P1Streamer::last_rcvr_num>("last_rcvr_num"),
};

// Files below version 3 lose this table but keep their rows of `config_node`. The script after the
// migration therefore starts the numbering behind the highest `set_id` found there: with old nodes
// up to set 12 the next set gets 13, and doesn't take over nodes that aren't its own.
constexpr Column<Domain::ConfigNodeSet> ConfigNodeSetColumns[] = {
    Col<&Domain::ConfigNodeSet::id>("id").RowId(),
    Col<&Domain::ConfigNodeSet::qc_type>("qc_type"),
    Col<&Domain::ConfigNodeSet::name>("name"),
};

// The one member `attributes` fills seven columns here: two names and five numbers. In a file that
// came from a version below 3, `set_id` may point to a set that is gone, so a join with the sets
// can leave nodes out.
constexpr Column<Domain::ConfigNode> ConfigNodeColumns[] = {
    Col<&Domain::ConfigNode::id>("id").RowId(),
    Col<&Domain::ConfigNode::set_id>("set_id").References("config_node_set(id)"),
    Col<&Domain::ConfigNode::sort_order>("sort_order"),
    Col<&Domain::ConfigNode::node_type>("node_type"),
    Col<&Domain::ConfigNode::attributes, &Domain::P1NodeAttributes::name>("name"),
    Col<&Domain::ConfigNode::attributes, &Domain::P1NodeAttributes::shortName>("short_name"),
    Col<&Domain::ConfigNode::attributes, &Domain::P1NodeNumbers::vesselNumber>("vessel_num"),
    Col<&Domain::ConfigNode::attributes, &Domain::P1NodeNumbers::sourceNumber>("source_num"),
    Col<&Domain::ConfigNode::attributes, &Domain::P1NodeNumbers::streamerNumber>("streamer_num"),
    Col<&Domain::ConfigNode::attributes, &Domain::P1NodeNumbers::nodeNumber>("node_num"),
    Col<&Domain::ConfigNode::attributes, &Domain::P1NodeNumbers::receiverNumber>("rx_num"),
    Col<&Domain::ConfigNode::depth_source>("depth_source"),
    Col<&Domain::ConfigNode::is_first_rx>("is_first_rx"),
    Col<&Domain::ConfigNode::is_last_rx>("is_last_rx"),
};

// A file of version 3 or 4 keeps these sets but loses its `config_node_mapping`, so after the
// migration they are there without pairs. Below version 3 both tables are dropped.
constexpr Column<Domain::ConfigNodeMappingSet> ConfigNodeMappingSetColumns[] = {
    Col<&Domain::ConfigNodeMappingSet::id>("id").RowId(),
    Col<&Domain::ConfigNodeMappingSet::qc_type>("qc_type"),
    Col<&Domain::ConfigNodeMappingSet::name>("name"),
};

/// A pair is stored with the name that it shows, and the flag says so: read back, it keeps that name.
constexpr Column<Domain::ConfigNodeMapping> ConfigNodeMappingColumns[] = {
    Col<&Domain::ConfigNodeMapping::id>("id").RowId(),
    Col<&Domain::ConfigNodeMapping::set_id>("set_id").References("config_node_mapping_set(id)"),
    Col<&Domain::ConfigNodeMapping::sort_order>("sort_order"),
    Col<&Domain::ConfigNodeMapping::node_1_type>("node_1_type"),
    Col<&Domain::ConfigNodeMapping::node_1_attributes, &Domain::P1NodeAttributes::name>("node_1_name"),
    Col<&Domain::ConfigNodeMapping::node_1_attributes, &Domain::P1NodeAttributes::shortName>("node_1_short_name"),
    Col<&Domain::ConfigNodeMapping::node_1_attributes, &Domain::P1NodeNumbers::vesselNumber>("node_1_vessel_num"),
    Col<&Domain::ConfigNodeMapping::node_1_attributes, &Domain::P1NodeNumbers::sourceNumber>("node_1_source_num"),
    Col<&Domain::ConfigNodeMapping::node_1_attributes, &Domain::P1NodeNumbers::streamerNumber>("node_1_streamer_num"),
    Col<&Domain::ConfigNodeMapping::node_1_attributes, &Domain::P1NodeNumbers::nodeNumber>("node_1_node_num"),
    Col<&Domain::ConfigNodeMapping::node_1_attributes, &Domain::P1NodeNumbers::receiverNumber>("node_1_rx_num"),
    Col<&Domain::ConfigNodeMapping::node_1_depth_source>("node_1_depth_source"),
    Col<&Domain::ConfigNodeMapping::node_2_type>("node_2_type"),
    Col<&Domain::ConfigNodeMapping::node_2_attributes, &Domain::P1NodeAttributes::name>("node_2_name"),
    Col<&Domain::ConfigNodeMapping::node_2_attributes, &Domain::P1NodeAttributes::shortName>("node_2_short_name"),
    Col<&Domain::ConfigNodeMapping::node_2_attributes, &Domain::P1NodeNumbers::vesselNumber>("node_2_vessel_num"),
    Col<&Domain::ConfigNodeMapping::node_2_attributes, &Domain::P1NodeNumbers::sourceNumber>("node_2_source_num"),
    Col<&Domain::ConfigNodeMapping::node_2_attributes, &Domain::P1NodeNumbers::streamerNumber>("node_2_streamer_num"),
    Col<&Domain::ConfigNodeMapping::node_2_attributes, &Domain::P1NodeNumbers::nodeNumber>("node_2_node_num"),
    Col<&Domain::ConfigNodeMapping::node_2_attributes, &Domain::P1NodeNumbers::receiverNumber>("node_2_rx_num"),
    Col<&Domain::ConfigNodeMapping::node_2_depth_source>("node_2_depth_source"),
    Col<&Domain::ConfigNodeMapping::mapping_category>("mapping_category").Since(8, "0"),
    Computed(
        "use_mapping_gui_name", [](const Domain::ConfigNodeMapping &) { return true; },
        [](Domain::ConfigNodeMapping &, bool) {})
        .Since(8, "0"),
    Computed(
        "mapping_gui_name", [](const Domain::ConfigNodeMapping &pair) { return pair.DisplayName(); },
        [](Domain::ConfigNodeMapping &pair, std::string name) { pair.SetGuiName(std::move(name)); })
        .Since(8, "null"),
};

// `key` isn't marked as `Key()`, and the table gets no clause for it either: having one row for
// each key is up to the code that writes them.
constexpr Column<Domain::CloudQCConfigVal> CloudQCConfigValColumns[] = {
    Col<&Domain::CloudQCConfigVal::id>("id").RowId(),
    Col<&Domain::CloudQCConfigVal::key>("key"),
    Col<&Domain::CloudQCConfigVal::val>("val"),
};

// `in_use` came with version 6 and so stands last. Its "1" lets the types in older files count as
// used once they gain the column.
constexpr Column<Domain::CloudQCTypeConfig> CloudQCTypeConfigColumns[] = {
    Col<&Domain::CloudQCTypeConfig::id>("id").RowId(),
    Col<&Domain::CloudQCTypeConfig::qc_type>("qc_type"),
    Col<&Domain::CloudQCTypeConfig::name>("name"),
    Col<&Domain::CloudQCTypeConfig::filename_modifier>("filename_modifier"),
    Col<&Domain::CloudQCTypeConfig::label_x>("label_x"),
    Col<&Domain::CloudQCTypeConfig::label_y>("label_y"),
    Col<&Domain::CloudQCTypeConfig::main_db_status_field>("main_db_status_field"),
    Col<&Domain::CloudQCTypeConfig::has_process_db>("has_process_db"),
    Col<&Domain::CloudQCTypeConfig::has_category_qc>("has_category_qc"),
    Col<&Domain::CloudQCTypeConfig::has_category_qc_trend>("has_category_qc_trend"),
    Col<&Domain::CloudQCTypeConfig::has_category_acc_test>("has_category_acc_test"),
    Col<&Domain::CloudQCTypeConfig::has_category_acc_test_trend>("has_category_acc_test_trend"),
    Col<&Domain::CloudQCTypeConfig::in_use>("in_use").Since(6, "1"),
};

// No column refers to the id of a group. Configurations carry a `config_group_name` instead, as
// plain text, so the database doesn't notice when a group is renamed.
constexpr Column<Domain::HalvoDefaultConfigGroup> DefaultConfigGroupColumns[] = {
    Col<&Domain::HalvoDefaultConfigGroup::id>("id").RowId(),
    Col<&Domain::HalvoDefaultConfigGroup::idx>("idx"),
    Col<&Domain::HalvoDefaultConfigGroup::group_name>("group_name"),
};

// Items, series and measurements point to `id` through DefaultConfigOwner, so a configuration has
// to be stored before its parts.
constexpr Column<Domain::HalvoDefaultConfig> DefaultConfigColumns[] = {
    Col<&Domain::HalvoDefaultConfig::id>("id").RowId(),
    Col<&Domain::HalvoDefaultConfig::idx>("idx"),
    Col<&Domain::HalvoDefaultConfig::config_group_name>("config_group_name"),
    Col<&Domain::HalvoDefaultConfig::config_name>("config_name"),
    Col<&Domain::HalvoDefaultConfig::qc_category_name>("qc_category_name"),
    Col<&Domain::HalvoDefaultConfig::qc_type>("qc_type"),
};

/// The three tables of a default configuration's parts differ in the name alone.
template <class Part>
constexpr auto DefaultConfigOwner = Col<&Part::cloudqc_user_config_default_id>("cloudqc_user_config_default_id")
                                        .References("cloudqc_user_config_default(id)");

// The owner is the second column here and in the next two lists. A change to DefaultConfigOwner
// changes three tables at once.
constexpr Column<Domain::HalvoDefaultConfigItem> DefaultConfigItemColumns[] = {
    Col<&Domain::HalvoDefaultConfigItem::id>("id").RowId(),
    DefaultConfigOwner<Domain::HalvoDefaultConfigItem>,
    Col<&Domain::HalvoDefaultConfigItem::item_name>("item_name"),
};
constexpr Column<Domain::HalvoDefaultConfigSeries> DefaultConfigSeriesColumns[] = {
    Col<&Domain::HalvoDefaultConfigSeries::id>("id").RowId(),
    DefaultConfigOwner<Domain::HalvoDefaultConfigSeries>,
    Col<&Domain::HalvoDefaultConfigSeries::series_name>("series_name"),
};
constexpr Column<Domain::HalvoDefaultConfigMeasurement> DefaultConfigMeasurementColumns[] = {
    Col<&Domain::HalvoDefaultConfigMeasurement::id>("id").RowId(),
    DefaultConfigOwner<Domain::HalvoDefaultConfigMeasurement>,
    Col<&Domain::HalvoDefaultConfigMeasurement::measurement_name>("measurement_name"),
};

/// Calls `take(table, member)` for every table and the member of `QCParmsDB` that gives access to it.
template <class Take> void ForEachQCParmsTable(Take take) {
    using namespace Domain;
    // A table left out of this walk is neither created nor given a DAO: its member stays null even
    // when there are no errors. SetUp takes the walk once for a file opened read-only. For a
    // writable one it takes it to create the tables, again if columns may be missing, and at last
    // for the DAOs.
    take(Table<QCProcessStatTestSet>{"stat_test_set", StatTestSetColumns}, &QCParmsDB::statTestSetDao);
    // The clause repeats the columns marked `Key()` and has to change together with them. The
    // table needs it because no column is a `RowId()`.
    take(Table<QCProcessStatTestItem>{"stat_test_item", StatTestItemColumns, "primary key (set_id, name)"},
         &QCParmsDB::statTestItemDao);
    take(Table<QCProcessStatTest>{"stat_test", StatTestColumns}, &QCParmsDB::statTestDao);
    // The other table without a `RowId()`; here, too, clause and `Key()` columns have to agree.
    take(Table<QCProcessStatTestSeries>{"stat_test_series", StatTestSeriesColumns, "primary key (qc_type, idx)"},
         &QCParmsDB::statTestSeriesDao);
    take(Table<QCProcessTrendConfigSet>{"trend_config_set", TrendConfigSetColumns}, &QCParmsDB::trendConfigSetDao);
    take(Table<QCProcessTrendConfigItem>{"trend_config_item", TrendConfigItemColumns}, &QCParmsDB::trendConfigItemDao);
    // Mode and QC type are marked as `Key()`, yet the table has a row id and gets no clause.
    take(Table<QCParmsCurrentSet>{"qc_parms_current_set", CurrentSetColumns}, &QCParmsDB::currentSetDao);
    // `Drops` knows this table and three of the next ones by these names. Were a name changed here
    // alone, older files would keep the former table beside a new, empty one.
    take(Table<P1Streamer>{"streamer_config", StreamerConfigColumns}, &QCParmsDB::streamerConfigDao);
    // KeepSetIdsApart looks for this very name in `sqlite_sequence`, and `config_node` refers to
    // it.
    take(Table<ConfigNodeSet>{"config_node_set", ConfigNodeSetColumns}, &QCParmsDB::configNodeSetDao);
    take(Table<ConfigNode>{"config_node", ConfigNodeColumns}, &QCParmsDB::configNodeDao);
    take(Table<ConfigNodeMappingSet>{"config_node_mapping_set", ConfigNodeMappingSetColumns},
         &QCParmsDB::configNodeMappingSetDao);
    // The flag `use_mapping_gui_name` is written as true for every pair and ignored when read,
    // while the name goes back through SetGuiName. Files of versions 5 to 7 keep their pairs and
    // gain the last three columns; those below 5 lose the pairs.
    take(Table<ConfigNodeMapping>{"config_node_mapping", ConfigNodeMappingColumns}, &QCParmsDB::configNodeMappingDao);
    take(Table<CloudQCConfigVal>{"cloudqc_config", CloudQCConfigValColumns}, &QCParmsDB::cloudQCConfigValDao);
    take(Table<CloudQCTypeConfig>{"cloudqc_type_config", CloudQCTypeConfigColumns}, &QCParmsDB::cloudQCTypeConfigDao);
    take(Table<HalvoDefaultConfigGroup>{"cloudqc_user_config_default_group", DefaultConfigGroupColumns},
         &QCParmsDB::defaultConfigGroupDao);
    // DefaultConfigOwner spells this name out in its reference, so the two have to stay the same.
    take(Table<HalvoDefaultConfig>{"cloudqc_user_config_default", DefaultConfigColumns}, &QCParmsDB::defaultConfigDao);
    take(Table<HalvoDefaultConfigItem>{"cloudqc_user_config_default_item", DefaultConfigItemColumns},
         &QCParmsDB::defaultConfigItemDao);
    take(Table<HalvoDefaultConfigSeries>{"cloudqc_user_config_default_series", DefaultConfigSeriesColumns},
         &QCParmsDB::defaultConfigSeriesDao);
    take(Table<HalvoDefaultConfigMeasurement>{"cloudqc_user_config_default_measurement",
                                              DefaultConfigMeasurementColumns},
         &QCParmsDB::defaultConfigMeasurementDao);
}

} // namespace DB
