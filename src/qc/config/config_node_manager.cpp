/*
 * Holds two lists of nodes and the sets of node pairs while they are edited. Nodes pass between
 * the lists through IncludeNodes and RemoveNodes, to which the calls for a type, for all nodes and
 * for receivers come down. Refresh then sorts where asked and brings the shown nodes to the front,
 * so that a position is also an index into the list. The current set of pairs is known by name and
 * looked up when needed, because Refresh may move the sets.
 */
#include "qc/config/config_node_manager.h"

#include "qc/config/node_finder.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <set>
#include <tuple>
#include <utility>

namespace Domain {

namespace {

template <class Item> void InsertAt(std::vector<Item> &items, const std::vector<Item> &added, int position) {
    // In a list of 3, the positions -1 and 7 both mean the end, and 1 means before the second
    // item. `added` mustn't be `items` itself, as a vector can't insert a range of its own.
    const int count = static_cast<int>(items.size());
    const int place = position < 0 ? count : std::min(position, count);
    items.insert(items.begin() + place, added.begin(), added.end());
}

/// Moves items one place towards `first`. Those that have no free place before them stay.
template <class Iterator> void MoveAhead(Iterator first, std::vector<int> &positions) {
    // In ascending order, a block at the front holds its place and the rest closes up: {0, 1, 3}
    // becomes {0, 1, 2}, as 0 and 1 push firstFree to 2. The positions must differ, since {2, 2}
    // would swap the same two items twice and change nothing.
    std::sort(positions.begin(), positions.end());
    int firstFree = 0;
    for (int &position : positions) {
        if (position > firstFree) {
            std::iter_swap(first + position, first + position - 1);
            --position;
        } else {
            firstFree = position + 1;
        }
    }
}

bool AreWithin(const std::vector<int> &positions, int count) {
    // A single wrong position refuses the whole move; the callers then return the positions as
    // they came.
    return std::all_of(positions.begin(), positions.end(), [count](int p) { return p >= 0 && p < count; });
}

template <class Item> std::vector<int> MoveUp(std::vector<Item> &items, int count, std::vector<int> positions) {
    if (AreWithin(positions, count)) {
        MoveAhead(items.begin(), positions);
    }
    return positions;
}

template <class Item> std::vector<int> MoveDown(std::vector<Item> &items, int count, std::vector<int> positions) {
    // Moving down is moving ahead in the reversed list. With a count of 5, position 1 mirrors to
    // 3, moves to 2 and mirrors back to 2. The reversal starts at `count`, not at the end of the
    // vector, so hidden receivers behind it aren't touched.
    const auto mirror = [&positions, count] {
        for (int &position : positions) {
            position = count - 1 - position;
        }
    };
    if (AreWithin(positions, count)) {
        mirror();
        MoveAhead(std::make_reverse_iterator(items.begin() + count), positions);
        mirror();
    }
    return positions;
}

bool IsChosenReceiver(const ConfigNode &node, int interval) {
    // An interval of 0 leaves the ends of the streamers only, and is tested first because a
    // remainder by 0 is undefined. With 10, the receivers 10, 20 and so on come in too.
    return node.IsReceiver() &&
           (node.is_first_rx || node.is_last_rx || (interval != 0 && node.attributes.receiverNumber % interval == 0));
}

template <class Condition>
std::vector<ConfigNode> NodesWhere(const std::vector<ConfigNode> &nodes, Condition condition) {
    // Copies, so the callers can change the list that the nodes came from.
    std::vector<ConfigNode> found;
    std::copy_if(nodes.begin(), nodes.end(), std::back_inserter(found), condition);
    return found;
}

/// Null when there is none of that name.
template <class Sets> auto FindSet(Sets &sets, const std::string &name) {
    const auto found = std::find_if(sets.begin(), sets.end(), [&name](const auto &set) { return set.name == name; });
    return found != sets.end() ? &*found : nullptr;
}

} // namespace

void ConfigNodeManager::Refresh() {
    for (std::size_t i = 0; i < nodeLists_.size(); ++i) {
        // Sorting comes first: the partition keeps the order within the shown and the hidden
        // nodes, while a sort after it could mix them again.
        if (keepSorted_[i]) {
            nodeLists_[i].SortNodes();
        }
        std::vector<ConfigNode> &nodes = nodeLists_[i].nodes;
        std::stable_partition(nodes.begin(), nodes.end(), [this](const ConfigNode &node) { return IsShown(node); });
    }
    // This can move the sets in memory, so a pointer to one mustn't be used after Refresh.
    std::stable_sort(mappingSets_.begin(), mappingSets_.end(),
                     [](const auto &a, const auto &b) { return a.name < b.name; });
    if (ConfigNodeMappingSet *set = CurrentSet(); set && keepPairsSorted_) {
        set->SortMappings();
    }
}

void ConfigNodeManager::SetShowReceivers(bool show) {
    // In a list that isn't kept sorted, receivers that were hidden stay at the end when they are
    // shown again.
    showReceivers_ = show;
    Refresh();
}

void ConfigNodeManager::SetNodeSet(NodeList list, ConfigNodeSet set) {
    Set(list) = std::move(set);
    Refresh();
}

int ConfigNodeManager::GetNodeCount(NodeList list) const {
    const std::vector<ConfigNode> &nodes = GetNodeSet(list).nodes;
    // Shown nodes stand first, so this is also the first position at which GetNode answers null.
    return static_cast<int>(
        std::count_if(nodes.begin(), nodes.end(), [this](const ConfigNode &node) { return IsShown(node); }));
}

const ConfigNode *ConfigNodeManager::GetNode(NodeList list, int position) const {
    const std::vector<ConfigNode> &nodes = GetNodeSet(list).nodes;
    if (position < 0 || position >= static_cast<int>(nodes.size())) {
        return nullptr;
    }
    const ConfigNode &node = nodes[static_cast<std::size_t>(position)];
    return IsShown(node) ? &node : nullptr;
}

void ConfigNodeManager::SetDepthSource(NodeList list, int position, DepthSource source) {
    if (GetNode(list, position)) {
        Set(list).nodes[static_cast<std::size_t>(position)].depth_source = source;
    }
}

std::vector<ConfigNode> ConfigNodeManager::ShownNodes(NodeList list) const {
    return NodesWhere(GetNodeSet(list).nodes, [this](const ConfigNode &node) { return IsShown(node); });
}

void ConfigNodeManager::IncludeNodes(const std::vector<ConfigNode> &nodes, int position) {
    // Without this, `OneNode` would give up the configured node and put an empty one in its place,
    // since resize(1) makes a node out of nothing.
    if (nodes.empty()) {
        return;
    }
    std::vector<ConfigNode> moved = nodes;
    ConfigNodeSet &available = Set(NodeList::Available);
    ConfigNodeSet &configured = Set(NodeList::Configured);
    if (selectionMode_ == NodeSelectionMode::OneNode) {
        moved.resize(1);
        position = -1;
        if (!configured.nodes.empty()) {
            available.nodes.push_back(configured.nodes.front());
            configured.nodes.erase(configured.nodes.begin());
        }
    }
    // Comes after the exchange above: if the chosen node is the one configured already, it has
    // just been put among the available ones, and has to leave them again.
    available.RemoveNodes(moved);
    InsertAt(configured.nodes, moved, position);
    Refresh();
}

void ConfigNodeManager::IncludeNodesOfType(NodeType type, int position) {
    // Looks through the whole list, so hidden receivers are included as well, while
    // IncludeAllNodes takes the shown nodes only.
    IncludeNodes(NodesWhere(GetNodeSet(NodeList::Available).nodes,
                            [type](const ConfigNode &node) { return node.node_type == type; }),
                 position);
}

void ConfigNodeManager::IncludeAllNodes() { IncludeNodes(ShownNodes(NodeList::Available)); }

void ConfigNodeManager::RemoveNodes(const std::vector<ConfigNode> &nodes) {
    // A copy, so that the caller may even pass the configured list itself, which changes below.
    std::vector<ConfigNode> moved = nodes;
    if (selectionMode_ == NodeSelectionMode::OneNode && moved.size() > 1) {
        moved.resize(1);
    }
    InsertAt(Set(NodeList::Available).nodes, moved, -1);
    Set(NodeList::Configured).RemoveNodes(moved);
    Refresh();
}

void ConfigNodeManager::RemoveAllNodes() { RemoveNodes(ShownNodes(NodeList::Configured)); }

void ConfigNodeManager::RemoveAllReceivers() {
    RemoveNodes(NodesWhere(GetNodeSet(NodeList::Configured).nodes, [](const ConfigNode &n) { return n.IsReceiver(); }));
}

void ConfigNodeManager::ApplyReceiverSelection(int interval) {
    // Returns the receivers to the available list first, so that the choice is made afresh from
    // all of them. For a streamer with receivers 1 to 24 and an interval of 10, it takes 1, 10, 20
    // and 24.
    RemoveAllReceivers();
    IncludeNodes(NodesWhere(GetNodeSet(NodeList::Available).nodes,
                            [interval](const ConfigNode &node) { return IsChosenReceiver(node, interval); }));
}

std::vector<int> ConfigNodeManager::MoveNodesUp(NodeList list, const std::vector<int> &positions) {
    // Only shown nodes take part. There is no Refresh, and the new order lasts only in a list that
    // isn't kept sorted, as the next Refresh sorts the others.
    return MoveUp(Set(list).nodes, GetNodeCount(list), positions);
}

std::vector<int> ConfigNodeManager::MoveNodesDown(NodeList list, const std::vector<int> &positions) {
    return MoveDown(Set(list).nodes, GetNodeCount(list), positions);
}

void ConfigNodeManager::AddMappingSet(const std::string &name) {
    ConfigNodeMappingSet &set = mappingSets_.emplace_back();
    set.qc_type = qcType_;
    set.name = name;
}

void ConfigNodeManager::SetMappingSets(std::vector<ConfigNodeMappingSet> sets) {
    mappingSets_ = std::move(sets);
    if (mappingSets_.empty()) {
        AddMappingSet("default");
    }
    // Read before Refresh sorts the sets: given "port" and "all", "port" is current, though it
    // stands second afterwards.
    currentMappingSetName_ = mappingSets_.front().name;
    Refresh();
}

void ConfigNodeManager::SelectMappingSet(const std::string &name) {
    // Set before the search, as CurrentSet looks for this name; a set added under it is then the
    // current one.
    currentMappingSetName_ = name;
    if (!CurrentSet()) {
        AddMappingSet(name);
    }
    Refresh();
}

const ConfigNodeMappingSet *ConfigNodeManager::GetCurrentMappingSet() const {
    return FindSet(mappingSets_, currentMappingSetName_);
}

ConfigNodeMappingSet *ConfigNodeManager::CurrentSet() { return FindSet(mappingSets_, currentMappingSetName_); }

int ConfigNodeManager::GetMappingCount() const {
    const ConfigNodeMappingSet *set = GetCurrentMappingSet();
    if (!set) {
        return 0;
    }
    return static_cast<int>(std::count_if(set->mappings.begin(), set->mappings.end(),
                                          [this](const auto &pair) { return showReceivers_ || !pair.HasReceiver(); }));
}

const ConfigNodeMapping *ConfigNodeManager::GetMapping(int index) const {
    const ConfigNodeMappingSet *set = GetCurrentMappingSet();
    const bool isThere = set && index >= 0 && index < static_cast<int>(set->mappings.size());
    return isThere ? &set->mappings[static_cast<std::size_t>(index)] : nullptr;
}

bool ConfigNodeManager::SetMapping(int index, const ConfigNodeMapping &pair) {
    if (!GetMapping(index)) {
        return false;
    }
    CurrentSet()->mappings[static_cast<std::size_t>(index)] = pair;
    return true;
}

int ConfigNodeManager::AddMappings(const std::vector<ConfigNodeMapping> &pairs, int position) {
    ConfigNodeMappingSet *set = CurrentSet();
    if (!set) {
        return 0;
    }
    std::set<PairIdentity> present;
    for (const ConfigNodeMapping &pair : set->mappings) {
        present.insert(PairIdentityOf(pair));
    }
    std::vector<ConfigNodeMapping> added;
    // Each pair taken joins `present` at once, so one that occurs twice in `pairs` is added once.
    // If the set has A-B, then A-B, A-C and A-C add one pair, and the result is 1.
    std::copy_if(pairs.begin(), pairs.end(), std::back_inserter(added),
                 [&](const ConfigNodeMapping &pair) { return present.insert(PairIdentityOf(pair)).second; });
    InsertAt(set->mappings, added, position);
    Refresh();
    return static_cast<int>(added.size());
}

void ConfigNodeManager::RemoveMappings(int first, int last) {
    if (GetMapping(first) && GetMapping(last)) {
        // The end of an erased range is exclusive, hence the 1: the indexes 4 and 2 remove 2, 3
        // and 4. If either is wrong, nothing goes.
        const auto pairs = CurrentSet()->mappings.begin();
        CurrentSet()->mappings.erase(pairs + std::min(first, last), pairs + std::max(first, last) + 1);
    }
}

void ConfigNodeManager::RemoveReceiverMappings() {
    if (ConfigNodeMappingSet *set = CurrentSet()) {
        std::erase_if(set->mappings, [](const ConfigNodeMapping &pair) { return pair.HasReceiver(); });
    }
}

std::vector<int> ConfigNodeManager::MoveMappingsUp(const std::vector<int> &indexes) {
    ConfigNodeMappingSet *set = CurrentSet();
    if (!set) {
        return indexes;
    }
    // The range is the whole set, including pairs with receivers, whether receivers are shown or
    // not.
    const std::vector<int> moved = MoveUp(set->mappings, static_cast<int>(set->mappings.size()), indexes);
    Refresh();
    return moved;
}

std::vector<int> ConfigNodeManager::MoveMappingsDown(const std::vector<int> &indexes) {
    ConfigNodeMappingSet *set = CurrentSet();
    if (!set) {
        return indexes;
    }
    const std::vector<int> moved = MoveDown(set->mappings, static_cast<int>(set->mappings.size()), indexes);
    Refresh();
    return moved;
}

void ConfigNodeManager::ReplaceMappings(std::vector<ConfigNodeMapping> pairs) {
    if (ConfigNodeMappingSet *set = CurrentSet()) {
        set->mappings = std::move(pairs);
        Refresh();
    }
}

void ConfigNodeManager::ApplyReceiverMappingSelection(int interval) {
    ConfigNodeMappingSet *set = CurrentSet();
    if (!set) {
        return;
    }
    RemoveReceiverMappings();
    const auto place = [](const ConfigNode &node) {
        const P1NodeNumbers &numbers = node.attributes;
        return std::tuple(numbers.vesselNumber, numbers.streamerNumber, numbers.receiverNumber);
    };
    // The pointers hold until Refresh at the end, which may reorder the lists. Of several
    // receivers with the same numbers, emplace keeps the first.
    std::map<std::tuple<int, int, int>, const ConfigNode *> partners;
    for (const ConfigNode &node : GetNodeSet(NodeList::To).nodes) {
        if (node.IsReceiver()) {
            partners.emplace(place(node), &node);
        }
    }
    for (const ConfigNode &node : GetNodeSet(NodeList::From).nodes) {
        const auto partner = partners.find(place(node));
        // The marks and the interval are tested on the first node alone; its partner only has to
        // exist. With an interval of 10, receivers 1 to 24 offer 1, 10, 20 and 24, but 24 is left
        // out if the other list ends at 20. A negative interval counts as 0.
        if (IsChosenReceiver(node, std::max(interval, 0)) && partner != partners.end()) {
            ConfigNodeMapping &pair = set->mappings.emplace_back(node, *partner->second);
            pair.node_1_depth_source = pair.node_2_depth_source = DepthSource::Default;
        }
    }
    Refresh();
}

} // namespace Domain
