#pragma once

#include "qc/processors/integrity/exception_list.h"

#include <cstddef>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// What the format check finds in a file. Every one of millions of lines may be wrong in the same way, so only the
/// first lines are kept and the others counted. What is wrong with the times of P1/11 lines, mostly with all of them,
/// is one text with their number.
class FormatExceptions {
  public:
    static constexpr std::size_t MostLines = ExceptionList::MostTexts;

    /// Nothing for a line without messages.
    void AddLine(int lineNumber, std::string_view line, const std::vector<std::string> &messages);
    /// About the header or the file as a whole; always kept.
    void Add(std::string text) { texts_.push_back(std::move(text)); }

    /// Those that name a line come first, in the order of the file. Each may have several lines.
    std::vector<std::string> GetTexts() const;

  private:
    struct Repeated {
        std::string firstLine;
        std::size_t count = 0;
    };

    std::vector<std::string> texts_;
    std::size_t lineCount_ = 0;
    std::map<std::string, Repeated> timeFaults_; ///< by message
};

} // namespace Domain
