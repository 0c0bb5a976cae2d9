/*
 * Proposes node pairs, either by rules within one list of nodes or by matching the nodes of two
 * lists. BuildOffsetsConfig makes an OffsetsBuilder, which first looks up the receivers of each
 * streamer and then runs the rules that are switched on; BuildCompareConfig searches the second
 * list for the counterpart of each wanted node. Both collect in a PairList, which keeps the first
 * of two identical pairs, so the order of the rules settles category and name. The builder holds
 * pointers into the caller's node list, which must stay alive and unchanged until the pairs are
 * released.
 */
#include "qc/config/default_pairs.h"

#include "qc/config/node_finder.h"

#include <algorithm>
#include <array>
#include <functional>
#include <iterator>
#include <set>
#include <tuple>
#include <utility>

namespace Domain {

namespace {

using Nodes = std::vector<const P1Node *>;

// Keeps the order of the list. The rules that pair neighbours or the first with the last rely on
// it.
Nodes NodesOfType(const std::vector<P1Node> &nodes, NodeType type) {
    Nodes found;
    for (const P1Node &node : nodes) {
        if (node.Is(type)) {
            found.push_back(&node);
        }
    }
    return found;
}

/// Takes each pair of nodes once.
class PairList {
  public:
    /// Without a name the pair shows those of its nodes.
    void Add(const P1Node &node1, const P1Node &node2, MappingCategory category, std::string name = {}) {
        ConfigNodeMapping pair{ConfigNode(node1), ConfigNode(node2)};
        // The insert reports whether the identity was new. A pair already present is dropped along
        // with its category and name.
        if (present_.insert(PairIdentityOf(pair)).second) {
            pair.mapping_category = category;
            // The pair has no name of its own yet, so DisplayName joins the two node names here.
            // The result is stored as a fixed text and doesn't follow later changes to the nodes.
            pair.SetGuiName(name.empty() ? pair.DisplayName() : std::move(name));
            pairs_.push_back(std::move(pair));
        }
    }
    // Meant as the last call: present_ still knows the pairs given away, so adding one of them
    // again would have no effect.
    std::vector<ConfigNodeMapping> Release() { return std::move(pairs_); }

  private:
    std::vector<ConfigNodeMapping> pairs_;
    std::set<PairIdentity> present_;
};

/// A streamer with its receivers at the three positions, null where the file has none.
struct StreamerReceivers {
    int number = 0;
    std::string name;
    std::array<const P1Node *, 3> receivers{};

    // The position serves as index, with Near 0, Mid 1 and Far 2, so FindReceivers has to fill the
    // array in that order.
    const P1Node *At(NodePosition position) const { return receivers[static_cast<std::size_t>(position)]; }
};

StreamerReceivers FindReceivers(const P1Streamer &streamer, const Nodes &allReceivers) {
    Nodes own;
    std::copy_if(allReceivers.begin(), allReceivers.end(), std::back_inserter(own),
                 [&](const P1Node *node) { return node->GetStreamerNumber() == streamer.num; });
    // Gives the first of the streamer's receivers with that number, or null.
    const auto numbered = [&own](int number) {
        const auto found =
            std::find_if(own.begin(), own.end(), [&](const P1Node *n) { return n->GetReceiverNumber() == number; });
        return found != own.end() ? *found : nullptr;
    };
    // Near and far are looked up by receiver number, but the middle one by its place among the
    // streamer's receivers in the node list. With 480 receivers it is the one at index 240.
    const int middle = streamer.num_rcvrs / 2;
    // The streamer's count may exceed the receivers in the list: with 480 stated and 200 present,
    // index 240 doesn't exist and the middle stays null. A negative index is ruled out too.
    const bool hasMiddle = middle >= 0 && middle < static_cast<int>(own.size());
    return {streamer.num,
            streamer.short_name,
            {numbered(streamer.first_rcvr_num), hasMiddle ? own[static_cast<std::size_t>(middle)] : nullptr,
             numbered(streamer.last_rcvr_num)}};
}

class OffsetsBuilder {
  public:
    // The streamers keep the order they are given in, and that order decides which ones count as
    // neighbours and as outermost.
    OffsetsBuilder(const std::vector<P1Node> &nodes, const std::vector<P1Streamer> &streamers) : nodes_(nodes) {
        const Nodes receivers = NodesOfType(nodes, NodeType::Receiver);
        for (const P1Streamer &streamer : streamers) {
            streamers_.push_back(FindReceivers(streamer, receivers));
        }
    }

    void PairVesselsWithSources() {
        for (const P1Node *vessel : NodesOfType(nodes_, NodeType::Vessel)) {
            for (const P1Node *source : NodesOfType(nodes_, NodeType::FiringSource)) {
                // A source is paired only with the vessel whose number it carries, not with every
                // vessel in the list.
                if (source->GetVesselNumber() == vessel->GetVesselNumber()) {
                    pairs_.Add(*vessel, *source, MappingCategory::VesselsToSources);
                }
            }
        }
    }

    void PairSources() {
        const Nodes sources = NodesOfType(nodes_, NodeType::Source);
        // Three sources give the pairs 1-2 and 2-3. Starting at 1 and looking back means that an
        // empty list or a single source gives none, with no subtraction from an unsigned size of
        // 0.
        for (std::size_t i = 1; i < sources.size(); ++i) {
            pairs_.Add(*sources[i - 1], *sources[i], MappingCategory::SourceSeparation);
        }
    }

    // With exactly two sources this proposes the same pair as PairSources. When both rules are on,
    // PairSources runs first and the pair stays a SourceSeparation.
    void PairOuterSources() {
        const Nodes sources = NodesOfType(nodes_, NodeType::Source);
        if (sources.size() > 1) {
            pairs_.Add(*sources.front(), *sources.back(), MappingCategory::OuterSourceSeparation);
        }
    }

    // The near receiver stands for the streamer, so the pair is named after the streamer instead
    // of the receiver. Vessel numbers are not compared here: two vessels and eight streamers with
    // near receivers give 16 proposals.
    void PairWithStreamers(NodeType type, MappingCategory category) {
        for (const P1Node *node : NodesOfType(nodes_, type)) {
            for (const StreamerReceivers &streamer : streamers_) {
                if (const P1Node *receiver = streamer.At(NodePosition::Near)) {
                    pairs_.Add(*node, *receiver, category, node->GetName() + " - " + streamer.name);
                }
            }
        }
    }

    // A streamer without a receiver at this position is not bridged: if the second of three lacks
    // one, neither 1-2 nor 2-3 is made, and 1-3 isn't made in their place.
    void PairStreamers(NodePosition position, MappingCategory category) {
        for (std::size_t i = 1; i < streamers_.size(); ++i) {
            PairTwoStreamers(streamers_[i - 1], streamers_[i], position, category);
        }
    }

    void PairOuterStreamers(NodePosition position, MappingCategory category) {
        if (streamers_.size() > 1) {
            PairTwoStreamers(streamers_.front(), streamers_.back(), position, category);
        }
    }

    void PairNearWithFar() {
        for (const StreamerReceivers &streamer : streamers_) {
            const P1Node *near = streamer.At(NodePosition::Near);
            const P1Node *far = streamer.At(NodePosition::Far);
            // Either receiver may be missing from the node list, and half a pair is of no use, so
            // such a streamer is left out.
            if (near && far) {
                pairs_.Add(*near, *far, MappingCategory::StreamerNearToFarGroups, streamer.name + " Near To Far");
            }
        }
    }

    /// The largest across offset comes first, without offsets the highest streamer.
    void PairStreamersWithTailbuoys() {
        std::vector<std::pair<const P1Node *, const P1Node *>> found;
        for (const P1Node *tailbuoy : NodesOfType(nodes_, NodeType::Tailbuoy)) {
            const auto streamer = std::find_if(streamers_.begin(), streamers_.end(), [&](const StreamerReceivers &s) {
                return s.number == tailbuoy->GetStreamerNumber();
            });
            // A tailbuoy is skipped when its streamer is unknown or has no far receiver. The test
            // against end() has to come first, as the second one dereferences the iterator.
            if (streamer != streamers_.end() && streamer->At(NodePosition::Far)) {
                found.emplace_back(streamer->At(NodePosition::Far), tailbuoy);
            }
        }
        // The greater-than comparison sorts downwards: offset 100 comes before 50, and -50 after
        // both because the sign counts. With equal offsets streamer 4 comes before streamer 1, and
        // several tailbuoys of one streamer keep their list order.
        std::stable_sort(found.begin(), found.end(), [](const auto &a, const auto &b) {
            return std::tuple(a.first->offset1, a.first->GetStreamerNumber()) >
                   std::tuple(b.first->offset1, b.first->GetStreamerNumber());
        });
        for (const auto &[receiver, tailbuoy] : found) {
            pairs_.Add(*receiver, *tailbuoy, MappingCategory::StreamersToTailbuoys,
                       receiver->GetStreamerName() + " - " + tailbuoy->GetName());
        }
    }

    std::vector<ConfigNodeMapping> Release() { return pairs_.Release(); }

  private:
    void PairTwoStreamers(const StreamerReceivers &a, const StreamerReceivers &b, NodePosition position,
                          MappingCategory category) {
        if (a.At(position) && b.At(position)) {
            // Streamers named S1 and S2 give "S1 - S2 Near Separation" for the near position.
            const std::string name =
                a.name + " - " + b.name + ' ' + std::string(NodePositionName(position)) + " Separation";
            pairs_.Add(*a.At(position), *b.At(position), category, name);
        }
    }

    const std::vector<P1Node> &nodes_;
    std::vector<StreamerReceivers> streamers_;
    PairList pairs_;
};

// True for each type outside the list, so a type added to NodeType falls under the otherNodes
// switch until it is listed here.
bool IsOtherNode(NodeType type) {
    constexpr std::array Named = {NodeType::Vessel,   NodeType::Source,   NodeType::FiringSource, NodeType::CMP,
                                  NodeType::Streamer, NodeType::Receiver, NodeType::Tailbuoy};
    return std::find(Named.begin(), Named.end(), type) == Named.end();
}

} // namespace

std::vector<ConfigNodeMapping> BuildOffsetsConfig(const AutoConfigOffsetsParms &parms, const std::vector<P1Node> &nodes,
                                                  const std::vector<P1Streamer> &streamers) {
    using enum MappingCategory;
    using enum NodePosition;
    OffsetsBuilder builder(nodes, streamers);
    // The rules run from top to bottom, which sets the order of the result. Moving a rule also
    // changes which category wins when two rules propose the same pair.
    const std::pair<bool, std::function<void()>> rules[] = {
        {parms.vesselsToSources, [&] { builder.PairVesselsWithSources(); }},
        {parms.sourceSeparation, [&] { builder.PairSources(); }},
        {parms.outerSourceSeparation, [&] { builder.PairOuterSources(); }},
        {parms.vesselsToStreamers, [&] { builder.PairWithStreamers(NodeType::Vessel, VesselsToStreamers); }},
        {parms.sourcesToStreamers, [&] { builder.PairWithStreamers(NodeType::FiringSource, SourcesToStreamers); }},
        {parms.streamerNearSeparations, [&] { builder.PairStreamers(Near, StreamerNearSeparations); }},
        {parms.streamerMidSeparations, [&] { builder.PairStreamers(Mid, StreamerMidSeparations); }},
        {parms.streamerFarSeparations, [&] { builder.PairStreamers(Far, StreamerFarSeparations); }},
        {parms.outerStreamerNearSeparations, [&] { builder.PairOuterStreamers(Near, OuterStreamerNearSeparations); }},
        {parms.outerStreamerMidSeparations, [&] { builder.PairOuterStreamers(Mid, OuterStreamerMidSeparations); }},
        {parms.outerStreamerFarSeparations, [&] { builder.PairOuterStreamers(Far, OuterStreamerFarSeparations); }},
        {parms.streamerNearToFar, [&] { builder.PairNearWithFar(); }},
        {parms.streamersToTailbuoys, [&] { builder.PairStreamersWithTailbuoys(); }},
    };
    for (const auto &[isOn, run] : rules) {
        if (isOn) {
            run();
        }
    }
    return builder.Release();
}

std::vector<ConfigNodeMapping> BuildCompareConfig(const AutoConfigCompareParms &parms,
                                                  const std::vector<P1Node> &fromNodes,
                                                  const std::vector<P1Node> &toNodes) {
    // The indexes it returns refer to toNodes, so that is the list to use them on.
    const NodeFinder finder(toNodes);
    PairList pairs;
    const auto pairWhere = [&](auto isWanted) {
        for (const P1Node &node : fromNodes) {
            // An unwanted type gets -1 without a search and is then skipped in the same way as a
            // node that has no counterpart.
            const int index = isWanted(node.type) ? finder.Find(node.type, node.attributes) : -1;
            if (index >= 0) {
                pairs.Add(node, toNodes[static_cast<std::size_t>(index)], MappingCategory::None);
            }
        }
    };
    // The result is grouped by type in this order, and within a type it follows fromNodes: a
    // vessel listed after a tailbuoy still comes out first. The other nodes follow at the end.
    const std::pair<bool, NodeType> types[] = {
        {parms.vessels, NodeType::Vessel},     {parms.echosounders, NodeType::Echo},
        {parms.sources, NodeType::Source},     {parms.firingSources, NodeType::FiringSource},
        {parms.cmps, NodeType::CMP},           {parms.streamers, NodeType::Streamer},
        {parms.tailbuoys, NodeType::Tailbuoy},
    };
    for (const auto &[isOn, type] : types) {
        if (isOn) {
            pairWhere([wanted = type](NodeType t) { return t == wanted; });
        }
    }
    if (parms.otherNodes) {
        pairWhere(IsOtherNode);
    }
    return pairs.Release();
}

} // namespace Domain
