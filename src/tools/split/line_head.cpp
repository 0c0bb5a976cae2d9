/*
 * Turns the kind and text of a P1 line into the shot and line name that it states and the owner by
 * which both kinds of split decide where it goes.
 */
#include "tools/split/line_head.h"

#include "p1/edit/p111_notes.h"

namespace Domain {

namespace {

LineHead HeadOfNote(std::string_view line) {
    if (const std::optional<NamedShots> shots = ShotsOfNote(line)) {
        // A note on shots 100 to 100 belongs to that shot; one on 100 to 120 has no single owner
        // and is shared.
        return {{.sp = shots->lowestSP, .lineName = shots->lineName},
                shots->lowestSP == shots->highestSP ? LineOwner::Note : LineOwner::Shared};
    }
    return {{}, line.starts_with('A') ? LineOwner::Other : LineOwner::Shared}; // of no particular shot
}

} // namespace

LineHead HeadOfLine(DataFormat format, std::string_view line) {
    const bool isP111 = format == DataFormat::P111;
    switch (KindOfLine(format, line)) {
    case P1LineKind::Position:
        return {isP111 ? HeadOfP111Line(line) : HeadOfP190Line(line), LineOwner::Position};
    case P1LineKind::Receivers:
        // A receiver line of P1/90 gets an empty head, so its shot has to come from the position
        // lines around it.
        return {isP111 ? HeadOfP111Line(line) : P1LineHead(), LineOwner::Receivers};
    case P1LineKind::Note:
        return HeadOfNote(line);
    case P1LineKind::OtherLetter: // the reader makes nothing of it
        return {HeadOfP190Line(line), LineOwner::Note};
    case P1LineKind::EndOfFile:
        return {{}, LineOwner::Shared};
    case P1LineKind::Other:
        return {{}, LineOwner::Other};
    default:
        return {{}, LineOwner::Header};
    }
}

} // namespace Domain
