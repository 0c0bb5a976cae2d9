#pragma once

#include <algorithm>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

namespace Domain {

/// What the checks of one record have found. Each text stands there once: a line with 600 receivers has the same fault
/// 600 times.
class FindingList {
  public:
    void Add(std::string text) {
        if (std::find(texts_.begin(), texts_.end(), text) == texts_.end()) {
            texts_.push_back(std::move(text));
        }
    }
    /// Moves the texts to the end of a list.
    void MoveTo(std::vector<std::string> &list) {
        std::move(texts_.begin(), texts_.end(), std::back_inserter(list));
        texts_.clear();
    }

  private:
    std::vector<std::string> texts_;
};

} // namespace Domain
