#pragma once

#include <cstdint>
#include <string>

namespace Domain {

/// How often something happened in a file, and where first.
struct LineCount {
    std::int64_t count = 0;
    int firstLine = 0;

    void Add(int line, std::int64_t times = 1) {
        if (times > 0 && (count == 0 || line < firstLine)) {
            firstLine = line;
        }
        count += times;
    }
    void Add(const LineCount &other) { Add(other.firstLine, other.count); }
    /// For the log: "Lines of unknown kind: 3, the first in line 52."
    std::string Text(const std::string &what) const {
        return what + ": " + std::to_string(count) + ", the first in line " + std::to_string(firstLine) + ".";
    }
};

/// "Line 52 could not be read.", or "3 lines could not be read, the first is line 52."
inline std::string UnreadableLinesText(std::int64_t count, int firstLine) {
    const std::string first = std::to_string(firstLine);
    return count == 1 ? "Line " + first + " could not be read."
                      : std::to_string(count) + " lines could not be read, the first is line " + first + ".";
}

} // namespace Domain
