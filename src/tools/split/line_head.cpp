#include "tools/split/line_head.h"

#include "foundation/text/string_utils.h"
#include "p1/edit/file_header.h"
#include "p1/edit/p111_line.h"
#include "p1/edit/p111_notes.h"
#include "p1/p111/p111_line_decoder.h"
#include "p1/p190/p190_lines.h"

namespace Domain {

namespace {

LineHead HeadOfP190Line(std::string_view line) {
    const P190LineKind kind = KindOfLine(line);
    if (kind == P190LineKind::Receivers) {
        return {LineKind::Receivers};
    }
    if (IsP190ObjectLine(line)) { // the reader makes nothing of a letter of the user's own
        return {kind == P190LineKind::Data ? LineKind::Position : LineKind::Note, ShotPointOfLine(line),
                LineNameOfLine(line)};
    }
    if (kind == P190LineKind::EndOfFile) {
        return {LineKind::Shared};
    }
    return {kind == P190LineKind::Unknown ? LineKind::Other : LineKind::Header};
}

LineHead HeadOfP111Line(std::string_view line) {
    if (IsP111DataLine(line)) {
        return {line[0] == 'R' ? LineKind::Receivers : LineKind::Position, ShotPointOfP111Line(line),
                TrimmedField(line, 3), TrimmedField(line, 8)};
    }
    if (const std::optional<NamedShots> shots = ShotsOfNote(line)) {
        return {shots->lowestSP == shots->highestSP ? LineKind::Note : LineKind::Shared, shots->lowestSP,
                shots->lineName};
    }
    if (IsP111Note(line) && !line.starts_with('A')) { // an edit or a relation of no particular shot
        return {LineKind::Shared};
    }
    constexpr std::string_view HeaderKinds[] = {"OGP", "IOGP", "HC", "H1", "H2", "CC", "C1", "M1", "N1"};
    const bool isHeader = std::ranges::count(HeaderKinds, Utils::UpperCase(TrimmedField(line, 1))) > 0;
    return {isHeader || IsBlankLine(line) ? LineKind::Header : LineKind::Other};
}

} // namespace

LineHead HeadOfLine(DataFormat format, std::string_view line) {
    return format == DataFormat::P111 ? HeadOfP111Line(line) : HeadOfP190Line(line);
}

bool ShotAtHand::IsEndedBy(const LineHead &head) const {
    const bool isOtherLine = !head.lineName.empty() && !lineName_.empty() && head.lineName != lineName_;
    const bool isSameTime = !head.time.empty() && (head.time == firstTime_ || head.time == lastTime_);
    return (head.sp && sp_ && head.sp != sp_) || (isOtherLine && !isSameTime);
}

void ShotAtHand::Add(const LineHead &head) {
    sp_ = sp_ ? sp_ : head.sp;
    if (lineName_.empty()) {
        lineName_ = head.lineName;
        firstTime_ = head.time;
    }
    if (!head.time.empty()) {
        lastTime_ = head.time;
    }
}

} // namespace Domain
