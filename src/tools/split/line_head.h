#pragma once

#include "p1/lines/p1_line.h"

/// How both kinds of split tell from the text of a line where it belongs.
namespace Domain {

enum class LineOwner : unsigned char {
    Position,
    Receivers,
    Note,   ///< on the shot that it names, wherever it stands
    Other,  ///< goes with the shot that it stands in
    Header, ///< and comments: concern all shots
    Shared  ///< concern all shots
};

constexpr bool HasPositions(LineOwner owner) { return owner == LineOwner::Position || owner == LineOwner::Receivers; }

struct LineHead : P1LineHead {
    LineOwner owner = LineOwner::Other;
};

/// Of P1/90 or P1/11.
LineHead HeadOfLine(DataFormat format, std::string_view line);

} // namespace Domain
