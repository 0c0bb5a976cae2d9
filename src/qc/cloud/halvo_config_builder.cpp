/*
 * Turns a project's nodes, offset pairs and streamers into the default views of the cloud QC
 * service. A constant table describes the views; for each of its rows, the matching items are
 * collected from the arguments and then spread over one or more configurations. A second pass
 * appends a trend copy of each configuration, and a last pass numbers them all and collects their
 * groups. Everything is built in memory and returned, and nothing is stored here.
 */
#include "qc/cloud/halvo_config_builder.h"

#include "foundation/text/string_utils.h"
#include "p1/p1_streamers.h"
#include "qc/config/config_nodes.h"

#include <algorithm>
#include <optional>

namespace Domain {

namespace {

enum class Items { Vessel, EchoSounders, Sources, Pairs, Streamers, NearReceivers };

// A row of the table. `items` decides where the item names come from, and `category` counts just
// for `Items::Pairs`. A null `secondSeries` means that the view has one series.
struct View {
    const char *group;
    const char *name; ///< with a "#" there is one for each echo sounder or source, whose short name stands there
    Items items;
    QCType type;
    const char *series;
    MappingCategory category = MappingCategory::None;
    const char *secondSeries = nullptr;
};

constexpr View OfPairs(const char *group, const char *name, MappingCategory category, const char *series) {
    return {group, name, Items::Pairs, QCType::Offsets, series, category};
}

using enum MappingCategory;

// The order of the rows sets the order of the configurations, and with it their `idx` and the
// order of the groups. A new row needs no other code as long as its `Items` value has a case in
// `ItemsOf`.
constexpr View Views[] = {
    {"Vessel", "Vessel SP Interval", Items::Vessel, QCType::Nodes, "dRadial"},
    {"Vessel", "Vessel Distance Offline", Items::Vessel, QCType::Nodes, "Xline"},
    {"Vessel", "Vessel Speed", Items::Vessel, QCType::Nodes, "Speed"},
    {"Vessel", "Vessel CMG", Items::Vessel, QCType::Nodes, "Bearing"},
    {"Vessel", "Water Depth #", Items::EchoSounders, QCType::Nodes, "Depth"},
    {"Sources", "Fired Source SP Interval", Items::Sources, QCType::Nodes, "dRadial"},
    {"Sources", "Source Depths", Items::Sources, QCType::Nodes, "Depth"},
    {"Sources", "Shot Time Interval", Items::Sources, QCType::Nodes, "dTime"},
    OfPairs("Source Offsets", "Vessel to Sources", VesselsToSources, "Radial"),
    OfPairs("Source Offsets", "Source Crossline Separations", SourceSeparation, "Xline"),
    OfPairs("Source Offsets", "Source Outer Crossline Separation", OuterSourceSeparation, "Xline"),
    OfPairs("Source Offsets", "Source inline # to Streamers", SourcesToStreamers, "Inline"),
    OfPairs("Streamers", "Streamer Near Crossline Separations", StreamerNearSeparations, "Xline"),
    OfPairs("Streamers", "Streamer Mid Crossline Separations", StreamerMidSeparations, "Xline"),
    OfPairs("Streamers", "Streamer Far Crossline Separations", StreamerFarSeparations, "Xline"),
    OfPairs("Streamers", "Streamer Outer Near Crossline Separation", OuterStreamerNearSeparations, "Xline"),
    OfPairs("Streamers", "Streamer Outer Mid Crossline Separation", OuterStreamerMidSeparations, "Xline"),
    OfPairs("Streamers", "Streamer Outer Far Crossline Separation", OuterStreamerFarSeparations, "Xline"),
    {"Streamers", "Streamer Depths", Items::Streamers, QCType::StreamerDepth, "Min Depth", None, "Max Depth"},
    {"Streamers", "Near Receiver Depths", Items::NearReceivers, QCType::ReceiverDepth, "Depth"},
    {"Streamers", "Streamer Feather", Items::Streamers, QCType::Feather, "Feather Angle"},
};

// `shortName` is used where the view's name has a "#", so streamers, whose views have none, leave
// it empty.
struct Item {
    std::string name;
    std::string shortName = {};
    int run = 0; ///< neighbours with the same number share a view whose name has a "#"
};

// `run` is the position among the nodes of this type, so it differs for each of them. Two echo
// sounders get the runs 0 and 1, and hence two "Water Depth" views.
std::vector<Item> NodesOfType(const ConfigNodeSet &set, NodeType type) {
    std::vector<Item> items;
    for (const P1Node &node : ConfigNodesToP1Nodes(set)) {
        if (node.type == type) {
            items.push_back({node.GetName(), node.GetShortName(), static_cast<int>(items.size())});
        }
    }
    return items;
}

std::vector<Item> ItemsOf(const View &view, const ConfigNodeSet &nodes, const ConfigNodeMappingSet &pairs,
                          const P1Streamers &streamers) {
    std::vector<Item> items;
    switch (view.items) {
    case Items::Vessel:
        items = NodesOfType(nodes, NodeType::Vessel);
        // Keeps the first vessel at most; with none, the list stays empty and the view is left
        // out.
        items.resize(std::min<std::size_t>(items.size(), 1));
        break;
    case Items::EchoSounders:
        // Echo sounders count only if there is a vessel, too.
        if (!NodesOfType(nodes, NodeType::Vessel).empty()) {
            items = NodesOfType(nodes, NodeType::Echo);
        }
        break;
    case Items::Sources:
        items = NodesOfType(nodes, NodeType::FiringSource);
        break;
    case Items::Pairs:
        for (const ConfigNodeMapping &pair : pairs.mappings) {
            if (pair.mapping_category == view.category) {
                // The run is the source number of the pair's first node. Pairs of one source that
                // follow each other thus share a view such as "Source inline # to Streamers",
                // which is named after that node.
                items.push_back(
                    {pair.DisplayName(), pair.node_1_attributes.shortName, pair.node_1_attributes.sourceNumber});
            }
        }
        break;
    case Items::Streamers:
    case Items::NearReceivers:
        for (const P1Streamer &streamer : streamers.GetStreamers()) {
            items.push_back({view.items == Items::Streamers ? "Streamer " + std::to_string(streamer.num)
                                                            : streamer.GetFirstReceiverLabel()});
        }
        break;
    }
    return items;
}

// Appends the configurations of one view. Without a "#" all items go into one; with it, a new one
// starts wherever `run` changes. Items with the runs 1, 1, 2, 2 give two configurations of two
// items each, but a run that comes back later, as in 1, 2, 1, starts a third.
void AddView(const View &view, const std::vector<Item> &items, std::vector<HalvoDefaultConfig> &configs) {
    const bool splits = std::string_view(view.name).find('#') != std::string_view::npos;
    std::optional<int> run;
    for (const Item &item : items) {
        // The empty `run` makes the first item open a configuration, so `configs.back()` below
        // belongs to this view. Without items nothing is added.
        if (!run || (splits && item.run != run)) {
            run = item.run;
            HalvoDefaultConfig &config = configs.emplace_back();
            config.config_group_name = view.group;
            config.config_name = Utils::ReplaceText(view.name, "#", item.shortName);
            config.qc_category_name = "QC";
            config.qc_type = view.type;
            config.series.push_back({.series_name = view.series});
            if (view.secondSeries) {
                config.series.push_back({.series_name = view.secondSeries});
            }
        }
        configs.back().items.push_back({.item_name = item.name});
    }
}

// Works on its own copy, so the configuration of single lines stays as it is. Items, series and
// `qc_type` carry over; the group gets the prefix as well, which keeps trends in groups of their
// own.
HalvoDefaultConfig AsTrend(HalvoDefaultConfig config) {
    config.config_group_name.insert(0, "Trend ");
    config.config_name.insert(0, "Trend ");
    config.qc_category_name = "Data Trend";
    config.measurements = {{.measurement_name = "Min"}, {.measurement_name = "Max"}};
    return config;
}

} // namespace

HalvoDefaultConfigs BuildHalvoDefaultConfigs(const ConfigNodeSet &nodes, const ConfigNodeMappingSet &pairs,
                                             const P1Streamers &streamers) {
    HalvoDefaultConfigs defaults;
    auto &[configs, groups] = defaults;
    for (const View &view : Views) {
        AddView(view, ItemsOf(view, nodes, pairs, streamers), configs);
    }
    // `count` is taken before the loop because the list grows within it; otherwise trends of
    // trends would be added without end. With 20 configurations, the trend of number 3 becomes
    // number 23.
    for (std::size_t i = 0, count = configs.size(); i < count; ++i) {
        configs.push_back(AsTrend(configs[i]));
    }
    // Numbering has to wait until the trends are in, so that `idx` equals the position in the
    // whole list. A group is added at the first configuration that names it, and its own `idx` is
    // its position among the groups.
    for (int idx = 0; idx < std::ssize(configs); ++idx) {
        configs[idx].idx = idx;
        const std::string &group = configs[idx].config_group_name;
        if (std::ranges::find(groups, group, &HalvoDefaultConfigGroup::group_name) == groups.end()) {
            groups.push_back({.idx = static_cast<int>(groups.size()), .group_name = group});
        }
    }
    return defaults;
}

} // namespace Domain
