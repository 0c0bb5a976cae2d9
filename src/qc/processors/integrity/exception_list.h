#pragma once

#include <cstddef>
#include <string>
#include <utility>
#include <vector>

namespace Domain {

/// What a file can give rise to at each of millions of shots: the first texts are kept and the others counted.
class ExceptionList {
  public:
    static constexpr std::size_t MostTexts = 10'000;

    void Add(std::string text) {
        if (++count_ > MostTexts) {
            text = "Further exceptions, not listed here: " + std::to_string(count_ - MostTexts);
            texts_.resize(MostTexts);
        }
        texts_.push_back(std::move(text));
    }
    bool IsEmpty() const { return texts_.empty(); }
    /// The last one says how many were left out, if any.
    const std::vector<std::string> &Texts() const { return texts_; }

  private:
    std::vector<std::string> texts_;
    std::size_t count_ = 0;
};

} // namespace Domain
