#pragma once

#include <algorithm>
#include <iterator>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace Domain {

/// What the checks of one record have found. Each text stands there once: a line with 600 receivers has the same fault
/// 600 times.
class FindingList {
  public:
    void Add(std::string text) {
        if (known_.insert(text).second) {
            texts_.push_back(std::move(text));
        }
    }
    /// Moves the texts to the end of a list.
    void MoveTo(std::vector<std::string> &list) {
        std::move(texts_.begin(), texts_.end(), std::back_inserter(list));
        texts_.clear();
        known_.clear();
    }

  private:
    std::vector<std::string> texts_; ///< in the order in which they were found
    std::set<std::string> known_;
};

} // namespace Domain
