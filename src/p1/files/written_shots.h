#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// Which shots of a file went into an output, for the log: a file may have several lines, and a tool may leave shots
/// out.
class WrittenShots {
  public:
    /// In their order; a shot may come more than once.
    void Add(int sp, std::string_view lineName);
    /// "FSP 1001, LSP 1040"; of several lines "line A FSP 1001, LSP 1040; line B FSP ...". Empty without any shot.
    std::string Text() const;

  private:
    struct Range {
        std::string lineName;
        int firstSP;
        int lastSP;
    };
    std::vector<Range> ranges_;
    std::size_t current_ = 0;
    bool hasMoreLines_ = false; ///< than the log has room for
};

} // namespace Domain
