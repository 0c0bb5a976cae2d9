#include "qc/processors/integrity/format_exceptions.h"

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <limits>

namespace Domain {

namespace {

int PlaceInFile(const std::string &text) {
    const std::string_view start = Utils::Trim(std::string_view(text).substr(0, text.find(':')));
    const int lineNumber = text.find("Line") == std::string::npos ? 0 : Utils::TrailingNumber(start);
    return lineNumber > 0 ? lineNumber : std::numeric_limits<int>::max();
}

} // namespace

void FormatExceptions::AddLine(int lineNumber, std::string_view line, const std::vector<std::string> &messages) {
    if (messages.empty() || ++lineCount_ > MostLines) {
        return;
    }
    std::string text = "Line " + std::to_string(lineNumber) + ":\n" + std::string(line) +
                       "\ncontains the following format exceptions:\n";
    for (const std::string &message : messages) {
        text += "    " + message + "\n";
    }
    Add(std::move(text));
}

std::vector<std::string> FormatExceptions::GetTexts() const {
    std::vector<std::string> texts = texts_;
    std::ranges::stable_sort(texts, {}, PlaceInFile);
    if (lineCount_ > MostLines) {
        texts.push_back("Further lines with format exceptions, not listed here: " +
                        std::to_string(lineCount_ - MostLines));
    }
    return texts;
}

} // namespace Domain
