#pragma once

#include "p1/p1_streamers.h"
#include "qc/config/config_nodes.h"

#include <vector>

/// Proposes the pairs of a configuration from the nodes of a file, so that nobody has to pick each by hand. A pair
/// whose nodes aren't there is left out, and of two rules that propose the same pair the first one names it.
namespace Domain {

/// The rules for offsets, in the order in which they run.
struct AutoConfigOffsetsParms {
    bool vesselsToSources = false; ///< to firing sources of the same vessel
    bool sourceSeparation = false; ///< each source with the next
    bool outerSourceSeparation = false;
    bool vesselsToStreamers = false; ///< to their near receivers
    bool sourcesToStreamers = false;
    bool streamerNearSeparations = false; ///< each streamer with the next
    bool streamerMidSeparations = false;
    bool streamerFarSeparations = false;
    bool outerStreamerNearSeparations = false;
    bool outerStreamerMidSeparations = false;
    bool outerStreamerFarSeparations = false;
    bool streamerNearToFar = false;
    bool streamersToTailbuoys = false; ///< by streamer number
};

/// Which nodes are compared with themselves in another file. Receivers never are.
struct AutoConfigCompareParms {
    bool vessels = false;
    bool echosounders = false;
    bool sources = false;
    bool firingSources = false;
    bool cmps = false;
    bool streamers = false;
    bool tailbuoys = false;
    bool otherNodes = false; ///< echo sounders too
};

std::vector<ConfigNodeMapping> BuildOffsetsConfig(const AutoConfigOffsetsParms &parms, const std::vector<P1Node> &nodes,
                                                  const std::vector<P1Streamer> &streamers);
std::vector<ConfigNodeMapping> BuildCompareConfig(const AutoConfigCompareParms &parms,
                                                  const std::vector<P1Node> &fromNodes,
                                                  const std::vector<P1Node> &toNodes);

} // namespace Domain
