#pragma once

#include "foundation/text/string_utils.h"

#include <string>
#include <string_view>

namespace App {

/// For a message that a file can cause once a record, and so millions of times: the first few are given, then their
/// number.
///
///     if (repeats_.Add()) { log.Warn("Shot 1001 is repeated"); }
///     ...
///     if (repeats_.HasMore()) { log.Warn(repeats_.RestText("repeated shot")); }
class MessageCount {
  public:
    static constexpr int MostGiven = 10;

    /// Whether to give this one.
    bool Add() { return ++count_ <= MostGiven; }
    int Count() const { return count_; }
    bool HasMore() const { return count_ > MostGiven; }
    /// "... and 1 more repeated shot."
    std::string RestText(std::string_view what) const {
        const int rest = count_ - MostGiven;
        return "... and " + std::to_string(rest) + " more " + Utils::ChooseNounForm(rest, what) + '.';
    }

  private:
    int count_ = 0;
};

} // namespace App
