#pragma once

#include <optional>
#include <string_view>

/// Notes are the lines of a P1/11 file that speak of shots and have no position: attributes (A1), edits (K1) and
/// relations (X1). Readers pass over them. They may stand ahead of their shots, behind them, or far away.
namespace Domain {

bool IsP111Note(std::string_view line);

/// The field of a note that names the line that was shot, counted from 1; 0 for any other line. Of a relation it is the
/// source's: receivers have lines of their own.
int LineNameFieldOfNote(std::string_view line);

struct NamedShots {
    std::string_view lineName; ///< trimmed
    int lowestSP = 0;
    int highestSP = 0;
};

/// Nothing for other lines, and for a note without a shot point.
std::optional<NamedShots> ShotsOfNote(std::string_view line);

} // namespace Domain
