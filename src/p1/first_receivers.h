#pragma once

#include "p1/p1_shot.h"

#include <vector>

namespace Domain {

/// Adds the receivers of a shot that aren't in the list yet. One shot may lack some, or a whole streamer, so that it
/// takes several to know them all. Those of a streamer stay together, in their order along it. Receivers go by streamer
/// and receiver number, and by their order where numbers repeat.
void AddReceiversOfShot(const P1Shot &shot, std::vector<P1Record> &receivers);

} // namespace Domain
