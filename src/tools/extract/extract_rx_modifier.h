#pragma once

#include "p1/p1_node.h"
#include "p1/p1_shot.h"
#include "project/extract_parms.h"

#include <cstdint>
#include <map>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace Domain {

/// New numbers for the receivers of a node configuration. Each receiver keeps its number through the whole file, also
/// where shots lack others.
class ExtractRxModifier {
  public:
    ExtractRxModifier(const ExtractRxModifyParms &parms, const std::vector<P1Node> &nodes);

    /// For the next file, whose receivers are numbered as they follow one another: a shot shows whether their old
    /// numbers rise or fall. Renumbering leaves out the configured receivers beyond the ends of the streamers in
    /// `fileNodes`, unless these have no receivers at all.
    void BuildReceiverTables(const P1Shot &shot, const std::vector<P1Node> &fileNodes);
    bool IsActive() const { return parms_.IsModified(); }
    /// The number to write. Reversal leaves that of a receiver which isn't configured; renumbering gives one that has
    /// no number yet the next of the sequence.
    int ModifyReceivers(int streamer, int receiver);
    /// For the header: receivers in the configuration.
    int GetReceiverCount() const { return receiverCount_; }
    /// The lowest and the highest number to be written.
    std::pair<std::int64_t, std::int64_t> GetNumberRange() const;

  private:
    /// Streamer and receiver number.
    using Key = std::int64_t;
    static Key MakeKey(int streamer, int receiver) { return Key{streamer} << 32 | receiver; }
    static int StreamerOf(Key key) { return static_cast<int>(key >> 32); }

    void Reverse();
    void Renumber(const std::vector<Key> &receivers);
    /// Takes the next number of the sequence that the streamer is counted in.
    std::int64_t NextNumber(int streamer);
    std::vector<std::vector<Key>> StreamersInFileOrder(const P1Shot &shot, const std::vector<P1Node> &fileNodes) const;

    const ExtractRxModifyParms parms_;
    int receiverCount_ = 0;
    std::map<int, std::vector<int>> receivers_; ///< by streamer, in the order of the configuration
    std::unordered_set<Key> configured_;
    std::unordered_map<Key, std::int64_t> newNumbers_;
    std::map<int, std::int64_t> numbersTaken_; ///< by streamer, or all under 0 where they share one sequence
};

} // namespace Domain
