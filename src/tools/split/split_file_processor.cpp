/*
 * Rejects inputs that can't be opened or are empty, and gathers the lines of a shot in one string
 * until its side is known, raising an exception where a file fails.
 */
#include "tools/split/split_file_processor.h"

#include <stdexcept>

namespace Domain {

void SplitFileProcessor::CheckInput(bool isOpen, const std::string &error) const {
    if (!isOpen) {
        throw std::runtime_error("Cannot open " + (error.empty() ? "a file without a name" : error));
    }
    if (GetFileSize() == 0) {
        throw std::runtime_error("The file is empty.");
    }
}

void SplitFileProcessor::Hold(std::string_view line, std::string &held, std::size_t count) {
    constexpr std::size_t MostBytes = 128 * 1024 * 1024;
    constexpr std::size_t MostLines = 2'000'000;
    // Checked before the line is added, so the text may pass the limit by one line.
    if (held.size() > MostBytes || count > MostLines) {
        throw std::runtime_error("A shot has more than 128 MB or two million lines: this is no survey file.");
    }
    held += line;
    // SplitFileProcessorP1::TextOf counts on exactly these two bytes behind each line.
    held += '\r';
    held += '\n';
}

} // namespace Domain
