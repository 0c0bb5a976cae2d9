#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace Domain {

class P1ShotFiller;

/// Behind those that the record has.
void AddRecordMessages(std::vector<std::string> messages, int index, P1ShotFiller &shot);

/// The messages of lines that give no record go to the record before them. There may be thousands of such lines in a
/// row, so the record gets the first messages, and a last one that counts the rest.
class P111StrayMessages {
  public:
    /// For the shot's last record so far; nothing is kept while it has none.
    void Add(std::vector<std::string> messages, P1ShotFiller &shot);
    /// Hands over what is waiting. Due when the shot is complete.
    void Flush(P1ShotFiller &shot);

  private:
    int index_ = -1; ///< of the record
    std::vector<std::string> first_;
    std::size_t restCount_ = 0;
};

} // namespace Domain
