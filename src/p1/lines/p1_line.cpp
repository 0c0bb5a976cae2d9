/*
 * Sorts the text of a line into a `P1LineKind`, reads the shot point, line name and time that it
 * gives, and follows which shot it belongs to. The two head readers return views into the line,
 * and the two classes compare them with strings of their own, since the text lasts just until the
 * next line is read. `IsEndedBy` has to be asked before `Add`, which keeps the first shot point
 * and would hide a change.
 */
#include "p1/lines/p1_line.h"

#include "foundation/text/string_utils.h"
#include "p1/edit/p111_line.h"
#include "p1/edit/p111_notes.h"
#include "p1/p111/p111_line_decoder.h"
#include "p1/p190/p190_lines.h"

#include <algorithm>
#include <cmath>

namespace Domain {

namespace {

P1LineKind KindOfP111Line(std::string_view text) {
    if (IsP111DataLine(text)) {
        return text[0] == 'R' ? P1LineKind::Receivers : P1LineKind::Position;
    }
    if (IsP111Note(text)) {
        return P1LineKind::Note;
    }
    if (IsBlankLine(text)) {
        return P1LineKind::Blank;
    }
    const auto begins = [&](std::string_view start) { return text.starts_with(start); };
    if (begins("N1") || begins("M1") || begins("C1")) {
        return P1LineKind::Preplot;
    }
    const bool isHeader = begins("H") || begins("CC") || BeginsHeader(DataFormat::P111, text);
    return isHeader ? P1LineKind::Header : P1LineKind::Other;
}

P1LineKind KindOfSPSLine(std::string_view text) {
    if (text.find_first_of("SRX") == 0) {
        return P1LineKind::Position;
    }
    const P1LineKind kind = KindOfP190Line(text);
    return kind == P1LineKind::Blank || kind == P1LineKind::EndOfFile ? kind : P1LineKind::Header;
}

/// Times end in hours, minutes and seconds, or are seconds alone. Leaves what stands ahead: the day.
double TakeSeconds(std::string_view &time) {
    // Works from the right: "123:12:34:56.5" gives 56.5 + 34 * 60 + 12 * 3600 = 45296.5 and leaves
    // "123". A text without colons is used up in the first round.
    double seconds = 0;
    double unit = 1;
    for (int i = 0; i < 3 && !time.empty(); ++i, unit *= 60) {
        const std::size_t start = time.rfind(':') + 1; // 0 without a colon
        seconds += unit * Utils::TextToFloatDef(time.substr(start), 0);
        time = time.substr(0, start == 0 ? 0 : start - 1);
    }
    return seconds;
}

/// Two vessels record one shot each at its own time, a fraction of a second apart.
bool AreOfOneShot(std::string_view time, std::string_view other) {
    constexpr double Day = 86400;
    if (time == other || other.empty()) {
        return time == other;
    }
    // Both calls shorten their views, so the line below compares the days alone. On one day
    // 10:00:00.2 and 10:00:00.7 are 0.5 apart; on different days 23:59:59.8 and 00:00:00.3 are
    // 86399.5 apart. Both pairs are one shot.
    const double apart = std::abs(TakeSeconds(time) - TakeSeconds(other));
    return time == other ? apart < 1 : apart > Day - 1; // over midnight
}

} // namespace

P1LineKind KindOfLine(DataFormat format, std::string_view text) {
    return format == DataFormat::P190   ? KindOfP190Line(text)
           : format == DataFormat::P111 ? KindOfP111Line(text)
                                        : KindOfSPSLine(text);
}

bool BeginsHeader(DataFormat format, std::string_view text) {
    if (format == DataFormat::P111) {
        return text.starts_with("OGP,") || text.starts_with("IOGP,");
    }
    return text.starts_with(IsSPSFormat(format) ? "H00" : "H0100");
}

bool IsBlankLine(std::string_view text) { return text.find_first_not_of(" \t\r") == std::string_view::npos; }

P1LineHead HeadOfP111Line(std::string_view text) {
    P1LineHead head;
    TakeFields(text, 2);
    head.lineName = Utils::Trim(TakeFields(text, 1));
    TakeFields(text, 1);
    const char *const end = text.data() + text.size();
    const std::string_view sp = TakeFields(text, 1);
    TakeFields(text, 2);
    head.time = Utils::Trim(TakeFields(text, 1));
    double value = 0;
    switch (ReadField(sp, value)) {
    case FieldKind::Number:
        // A field that touches the end of the text has no comma behind it: "12" may be what is
        // left of 1234.
        head.isReadable = sp.data() + sp.size() != end; // else the line was cut there
        head.sp = head.isReadable ? std::optional(Utils::SaturatedToInt(value)) : std::nullopt;
        break;
    case FieldKind::Blank:
        break;
    case FieldKind::Filler:
    case FieldKind::Unreadable:
        head.isReadable = false;
    }
    return head;
}

P1LineHead HeadOfP190Line(std::string_view text) {
    P1LineHead head{.lineName = LineNameOfLine(text)};
    int sp = -1;
    const FieldKind kind = ReadShotPoint(text, sp);
    head.isReadable = kind == FieldKind::Number || kind == FieldKind::Blank;
    if (head.isReadable) {
        head.sp = sp;
    }
    return head;
}

bool ShotAtHand::IsEndedBy(const P1LineHead &head) const {
    // Without a shot point the line goes on with the shot; with another one it ends it. Behind
    // this, the shot point is the same or none is held yet, so line name and time decide.
    if (!head.sp || (sp_ && head.sp != sp_)) {
        return head.sp.has_value();
    }
    const bool isOtherLine = !head.lineName.empty() && !lineName_.empty() && head.lineName != lineName_;
    return isOtherLine &&
           (head.time.empty() || !(AreOfOneShot(head.time, firstTime_) || AreOfOneShot(head.time, lastTime_)));
}

void ShotAtHand::Add(const P1LineHead &head) {
    sp_ = sp_ ? sp_ : head.sp;
    if (lineName_.empty()) {
        lineName_ = head.lineName;
        firstTime_ = head.time;
    }
    if (!head.time.empty() && head.time != lastTime_) {
        lastTime_ = head.time;
    }
}

void ShotOfReceivers::Follow(const P1LineHead &head, std::string_view text) {
    const bool isSameShot = head.sp && head.sp == sp_ && head.lineName == lineName_;
    // Only a readable position can begin another shot. One that is readable but has no shot point
    // meets none of these branches and leaves `isKnown_` as it is.
    if (head.isReadable && head.sp && !isSameShot) {
        constexpr std::size_t EndOfName = 13;
        sp_ = head.sp;
        lineName_ = head.lineName;
        start_ = text.substr(0, EndOfName);
        time_ = format_ == DataFormat::P190 ? Utils::Trim(ColumnText(text, 71, 9))
                                            : head.time.substr(0, head.time.find('.'));
        hasReceivers_ = false;
        isKnown_ = true;
    } else if (isSameShot) {
        isKnown_ = true;
    } else if (!head.isReadable) {
        // Without a time to look for, the line passes as part of the shot only while no receivers
        // have come, as positions stand ahead of them. This can keep or lose the shot but not
        // regain it: that takes a line with its shot point and name, or a new shot.
        const bool isOfShot = time_.empty() ? sp_ && !hasReceivers_ : text.find(time_) != text.npos;
        isKnown_ = isKnown_ && isOfShot;
    }
    hasReceivers_ = hasReceivers_ || text.starts_with('R');
}

void ShotOfReceivers::FollowOther(std::string_view text) {
    constexpr int FewestDigits = 30; // a position has more, and no other text
    const bool isCut = !start_.empty() && start_.starts_with(text.substr(0, start_.size()));
    if (isCut || std::ranges::count_if(text, Utils::IsDigit) >= FewestDigits) {
        // P1/90 has fixed columns, so the shot point and name may still be found and match. P1/11
        // fields can't be counted once the beginning is lost, so the head stays empty and the time
        // decides.
        P1LineHead head = format_ == DataFormat::P190 ? HeadOfP190Line(text) : P1LineHead();
        head.isReadable = false;
        Follow(head, text);
    }
}

} // namespace Domain
