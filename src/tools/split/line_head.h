#pragma once

#include "p1/p1_types.h"

#include <optional>
#include <string>
#include <string_view>

/// How both kinds of split tell from the text of a line where it belongs.
namespace Domain {

enum class LineKind : unsigned char {
    Position,
    Receivers,
    Note,   ///< on the shot that it names, wherever it stands
    Other,  ///< goes with the shot that it stands in
    Header, ///< and comments: concern all shots, as the next
    Shared  ///< but ends the header
};

constexpr bool HasPositions(LineKind kind) { return kind == LineKind::Position || kind == LineKind::Receivers; }

/// What a line says of its shot, as far as it does.
struct LineHead {
    LineKind kind;
    std::optional<int> sp = {};
    std::string_view lineName = {};
    std::string_view time = {}; ///< only in P1/11
};

/// Of P1/90 or P1/11.
LineHead HeadOfLine(DataFormat format, std::string_view line);

/// Follows the lines of one shot. Two survey lines may meet at one shot point, but not at one time; a line name alone
/// begins no shot in P1/11, where a second vessel may have its own. What is blank says nothing.
class ShotAtHand {
  public:
    bool IsEndedBy(const LineHead &head) const;
    void Add(const LineHead &head);

    /// The first that its lines give.
    std::optional<int> SP() const { return sp_; }
    const std::string &LineName() const { return lineName_; }

  private:
    std::optional<int> sp_;
    std::string lineName_;
    std::string firstTime_;
    std::string lastTime_;
};

} // namespace Domain
