/*
 * Merges the receivers of one shot into a growing list without disturbing the order of those
 * already there. Known receivers are found by key, the shot is walked backwards to find a place
 * for each new one, and the list is then rebuilt with the new ones put in.
 */
#include "p1/first_receivers.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <ranges>
#include <tuple>
#include <utility>

namespace Domain {

namespace {

bool HasSameNumbers(const P1Record &a, const P1Record &b) {
    return a.GetStreamerNumber() == b.GetStreamerNumber() && a.GetReceiverNumber() == b.GetReceiverNumber();
}

/// Counts those with the same numbers, too.
class ReceiverKeys {
  public:
    std::tuple<int, int, int> Next(const P1Record &record) {
        // The third part tells repeats apart: streamer 1, receiver 5 gives (1, 5, 0) the first
        // time and (1, 5, 1) the second.
        const std::pair numbers(record.GetStreamerNumber(), record.GetReceiverNumber());
        return {numbers.first, numbers.second, counts_[numbers]++};
    }

  private:
    std::map<std::pair<int, int>, int> counts_;
};

struct Block {
    std::size_t begin = 0;
    std::size_t end = 0;
};

} // namespace

void AddReceiversOfShot(const P1Shot &shot, std::vector<P1Record> &receivers) {
    // A shot with the same receivers in the same order needs no work.
    if (std::ranges::equal(shot.GetRecords() | std::views::filter(&P1Record::IsReceiver), receivers, HasSameNumbers)) {
        return;
    }
    std::vector<P1Record> ofShot;
    std::ranges::copy_if(shot.GetRecords(), std::back_inserter(ofShot), &P1Record::IsReceiver);
    std::map<std::tuple<int, int, int>, std::size_t> places;
    std::map<int, Block> streamers;
    ReceiverKeys keys;
    for (std::size_t i = 0; i < receivers.size(); ++i) {
        places[keys.Next(receivers[i])] = i;
        // The first receiver of a streamer fixes begin and each later one moves end, which relies
        // on a streamer standing together in the list.
        streamers.try_emplace(receivers[i].GetStreamerNumber(), Block{i}).first->second.end = i + 1;
    }
    // Stands both for a receiver that isn't known and for the place behind the last one.
    const std::size_t none = receivers.size();
    std::vector<std::size_t> placesOfShot;
    ReceiverKeys keysOfShot;
    for (const P1Record &receiver : ofShot) {
        const auto known = places.find(keysOfShot.Next(receiver));
        placesOfShot.push_back(known == places.end() ? none : known->second);
    }

    // A new one goes before the next receiver of its streamer that is known, or else to the end of the streamer; a new
    // streamer goes before the next one.
    std::map<std::size_t, std::vector<P1Record>> added; // by the place that they come before, the last one first
    std::size_t place = none;
    int streamer = -1;
    // Backwards, so that place already belongs to what follows. With receivers 1 and 3 listed and
    // 1, 2, 3 in the shot, 3 sets place to 1, and 2 is added before index 1.
    for (std::size_t i = ofShot.size(); i-- > 0;) {
        if (const int number = ofShot[i].GetStreamerNumber(); number != streamer) {
            const auto next = streamers.find(streamer);
            place = next == streamers.end() ? place : next->second.begin;
            const auto own = streamers.find(number);
            place = own == streamers.end() ? place : own->second.end;
            streamer = number;
        }
        if (placesOfShot[i] != none) {
            place = placesOfShot[i];
        } else {
            added[place].push_back(std::move(ofShot[i]));
        }
    }
    std::vector<P1Record> all;
    // Runs one past the last index, for those added at the end. With an empty list this is the
    // only round.
    for (std::size_t i = 0; i <= receivers.size(); ++i) {
        if (const auto here = added.find(i); here != added.end()) {
            // They were collected from the back, so reversing restores the order of the shot.
            std::move(here->second.rbegin(), here->second.rend(), std::back_inserter(all));
        }
        if (i < receivers.size()) {
            all.push_back(std::move(receivers[i]));
        }
    }
    receivers = std::move(all);
}

} // namespace Domain
