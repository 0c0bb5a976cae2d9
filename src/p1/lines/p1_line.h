#pragma once

#include "p1/p1_types.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// What the text of one line tells of its place in a P1/90 or P1/11 file. Readers and tools ask here, so that they
/// agree. Of SPS files only headers and their ends are told.
namespace Domain {

enum class P1LineKind : unsigned char {
    Blank,
    Header,   ///< describes the survey, or is a comment; may stand between shots, too
    Preplot,  ///< P1/11: planned lines, perimeters, and comments on them
    Position, ///< of one object at one shot
    Receivers,
    Note,        ///< P1/11: an attribute, edit or relation of some shots; see p111_notes.h
    EndOfFile,   ///< "EOF" of P1/90; files may have been joined behind it
    OtherLetter, ///< a P1/90 position of a kind that readers don't know
    Other
};

constexpr bool HasPositions(P1LineKind kind) { return kind == P1LineKind::Position || kind == P1LineKind::Receivers; }

P1LineKind KindOfLine(DataFormat format, std::string_view text);
/// The first line of a header, as it also stands in mid-file where files have been joined.
bool BeginsHeader(DataFormat format, std::string_view text);
bool IsBlankLine(std::string_view text);

/// A line of a file; see `P1Lines`.
struct P1Line {
    std::string_view text;     ///< without its end; good until the next line is read
    std::int64_t position = 0; ///< of its first byte
    int number = -1;           ///< from 1; -1 when it isn't known
    P1LineKind kind = P1LineKind::Other;
    bool isOpen = false; ///< the file ends here without a line end, and may have been cut off
};

/// What a line says of its shot, as far as it does.
struct P1LineHead {
    std::optional<int> sp = {};
    std::string_view lineName = {};
    std::string_view time = {}; ///< only in P1/11
    bool isReadable = true;     ///< false when there is a shot point that is no number, or has lost its end
};

P1LineHead HeadOfP111Line(std::string_view text);
/// Of a position. A blank shot point is -1.
P1LineHead HeadOfP190Line(std::string_view text);

/// Follows the lines of one shot. Two survey lines may meet at one shot point, but not in one second; in P1/11 a line
/// name alone begins no shot, since a second vessel may have its own. A line without a shot point belongs to those
/// before it.
class ShotAtHand {
  public:
    bool IsEndedBy(const P1LineHead &head) const;
    void Add(const P1LineHead &head);

    /// The first that its lines give.
    std::optional<int> SP() const { return sp_; }
    const std::string &LineName() const { return lineName_; }

  private:
    std::optional<int> sp_;
    std::string lineName_;
    std::string firstTime_;
    std::string lastTime_;
};

/// Tells whether it is known whose the receivers are that name no shot, as all of P1/90 and some of P1/11. They belong
/// to the positions ahead of them. But a position that can't be read may have begun another shot, and no output would
/// name that: what follows it has no shot, unless the line shows the shot point and line name, or the time, of the one
/// at hand.
///
///     shot.Follow(head, line.text);   // lines behind the header, but blank ones and those receivers
///     shot.AddReceivers();            // these
///     if (shot.IsKnown()) ...         // whether they have a shot
class ShotOfReceivers {
  public:
    explicit ShotOfReceivers(DataFormat format) : format_(format) {}

    /// The head is readable when the line's position is.
    void Follow(const P1LineHead &head, std::string_view text);
    /// For a line of unknown kind, which may be a position that has lost its beginning or its end.
    void FollowOther(std::string_view text);
    void AddReceivers() { hasReceivers_ = true; }
    bool IsKnown() const { return isKnown_; }

  private:
    DataFormat format_;
    std::optional<int> sp_;
    std::string lineName_;
    std::string start_; ///< of the first line, with its letter
    std::string time_;  ///< of the first line, with the day, to the second
    bool hasReceivers_ = false;
    bool isKnown_ = true;
};

} // namespace Domain
