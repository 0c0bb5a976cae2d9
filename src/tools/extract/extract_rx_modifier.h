#pragma once

#include "p1/p1_node.h"
#include "p1/p1_shot.h"
#include "project/extract_parms.h"

#include <cstdint>
#include <map>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Domain {

/// New numbers for the receivers of a node configuration. Each receiver keeps its number through the whole file, also
/// where shots lack others.
class ExtractRxModifier {
  public:
    ExtractRxModifier(const ExtractRxModifyParms &parms, const std::vector<P1Node> &nodes);

    /// For the next file, whose receivers are numbered as they follow one another: a shot shows whether their old
    /// numbers rise or fall.
    void BuildReceiverTables(const P1Shot &shot);
    bool IsActive() const { return parms_.IsModified(); }
    /// The number to write. Reversal leaves that of a receiver which isn't configured; renumbering gives it the next
    /// one behind all others.
    int ModifyReceivers(int streamer, int receiver);
    /// For the header: receivers in the configuration.
    int GetReceiverCount() const { return receiverCount_; }
    /// The lowest and the highest number to be written.
    std::pair<std::int64_t, std::int64_t> GetNumberRange() const;

  private:
    /// Streamer and receiver number.
    using Key = std::int64_t;
    static Key MakeKey(int streamer, int receiver) { return Key{streamer} << 32 | receiver; }

    void Reverse();
    void Renumber(const std::vector<Key> &receivers);
    std::vector<std::vector<Key>> StreamersInFileOrder(const P1Shot &shot) const;

    const ExtractRxModifyParms parms_;
    int receiverCount_ = 0;
    std::map<int, std::vector<int>> receivers_; ///< by streamer, in the order of the configuration
    std::unordered_map<Key, std::int64_t> newNumbers_;
};

} // namespace Domain
