/*
 * Answers questions about one shot from its list of records, and keeps an index of shots by whole
 * SP. SP and line name come from the first record, GetDay and GetTime use the first that is no
 * receiver, and the searches return pointers into the list, which adding or removing records can
 * make invalid. ShotsInfo has one ShotSummary for each SP in a sorted map: a shot must be added
 * before its time can be set, and CheckTimeOrder walks them by rising SP.
 */
#include "p1/p1_shot.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace Domain {

namespace {

/// The first record that meets the condition, null without any.
const P1Record *FirstRecord(auto &&records, auto condition) {
    const auto record = std::ranges::find_if(records, condition);
    return record == std::ranges::end(records) ? nullptr : &*record;
}

const P1Record *FirstNonReceiver(const std::vector<P1Record> &records) {
    return FirstRecord(records, [](const P1Record &record) { return !record.IsReceiver(); });
}

std::string ClockText(const App::DateTimeFields &time) {
    return Utils::StrFormat("%02d:%02d:%02d", time.hour, time.minute, time.second);
}

} // namespace

double P1Shot::GetSP() const { return records_.empty() ? NoValue : records_.front().sp; }

int P1Shot::GetSPNumber() const { return Utils::SaturatedToInt(GetSP()); }

std::string P1Shot::GetLineName() const {
    return records_.empty() ? std::string() : std::string(Utils::Trim(records_.front().GetLineName()));
}

int P1Shot::GetDay() const {
    const P1Record *record = FirstNonReceiver(records_);
    return record ? record->day : -1;
}

App::DateTime P1Shot::GetTime() const {
    const P1Record *record = FirstNonReceiver(records_);
    return record ? record->time : App::DateTime();
}

std::string P1Shot::GetTimeText() const {
    const App::DateTimeFields time = GetTime().Decode();
    // Without a full date the day of the year stands in, so day 45 gives 045.
    const std::string date = time.year > 1900 ? Utils::StrFormat("%04d:%02d:%02d", time.year, time.month, time.day)
                                              : NumberWithZeros(GetDay(), 3);
    return date + " " + ClockText(time);
}

ShotTime P1Shot::GetShotTime(const ShotTime *previous) const {
    if (records_.empty()) {
        return {-1, 0, 0};
    }
    constexpr double SecondsPerDay = 86400;
    const P1Record &record = records_.front();
    const App::DateTimeFields time = record.time.Decode();
    ShotTime shotTime{GetSPNumber(), record.day,
                      time.hour * 3600.0 + time.minute * 60 + time.second + time.millisecond / 1000.0};
    // A clock that starts again at midnight is carried on by whole days: after 86390 a shot at 5
    // becomes 86405. The previous seconds may already span several days: after 172795 the quotient
    // is just under 2, is rounded up, and gives 172805.
    if (previous && shotTime.seconds < previous->seconds) {
        shotTime.seconds += SecondsPerDay * std::ceil((previous->seconds - shotTime.seconds) / SecondsPerDay);
    }
    return shotTime;
}

bool P1Shot::HasReceivers() const {
    // They stand at the end.
    return FirstRecord(std::views::reverse(records_), &P1Record::IsReceiver) != nullptr;
}

const P1Record *P1Shot::FindVesselRecord() const { return FirstRecord(records_, &P1Record::IsVessel); }

const P1Record *P1Shot::FindFirstNonFiringRecord() const {
    return FirstRecord(records_, [](const P1Record &record) { return !record.IsFiringSource(); });
}

const P1Record *P1Shot::FindFiringSourceRecord() const {
    return FirstRecord(std::views::reverse(records_), &P1Record::IsFiringSource);
}

const P1Record *P1Shot::GetReferenceRecord() const {
    if (const P1Record *vessel = FindVesselRecord()) {
        return vessel;
    }
    // This may be a receiver. Past it there are only firing sources, or no records at all, which
    // gives null.
    if (const P1Record *record = FindFirstNonFiringRecord()) {
        return record;
    }
    return records_.empty() ? nullptr : &records_.front();
}

void P1Shot::CompleteCMPRecords() {
    const P1Record *source = FindFiringSourceRecord();
    if (!source) {
        return;
    }
    for (P1Record &record : records_) {
        // Source number 0 counts as missing. The number is part of a CMP name, so a name stored
        // earlier is dropped and made anew.
        if (record.Is(NodeType::CMP) && record.numbers.sourceNumber == 0) {
            record.SetSourceNumber(source->numbers.sourceNumber);
            record.BuildNodeText();
        }
    }
}

// Both ends count, and direction 0 lets every shot through. With a negative direction firstSP is
// the higher end: 2000 to 1000 takes in 1500. The SP isn't rounded, so 1000.5 lies outside a
// rising range that ends at 1000.
bool P1Shot::IsInSPRange(int direction, int firstSP, int lastSP) const {
    const double sp = GetSP();
    return direction == 0 || (direction > 0 ? firstSP <= sp && sp <= lastSP : firstSP >= sp && sp >= lastSP);
}

void ShotSummary::SetTime(App::DateTime newTime, int newDay) {
    time = newTime;
    day = newDay;
    timeSet = true;
}

std::string ShotSummary::GetTimeText() const {
    if (!timeSet) {
        return "<unknown date/time>";
    }
    const App::DateTimeFields fields = time.Decode();
    const std::string date = HasDate() ? Utils::StrFormat("%04d/%02d/%02d", fields.year, fields.month, fields.day)
                                       : "JD " + std::to_string(day);
    const std::string fraction = fields.millisecond == 0 ? "0" : NumberWithZeros(fields.millisecond, 3);
    return date + " " + ClockText(fields) + "." + fraction;
}

bool ShotSummary::IsAtOrAfter(App::DateTime otherTime, int otherDay) const {
    // With a date, or on the same day of the year, the times decide. Otherwise they belong to
    // different days and only the day numbers count, so day 46 at 00:10 is after day 45 at 23:50.
    if (HasDate() || otherDay == day) {
        return time >= otherTime;
    }
    const bool yearTurnedBetween = day >= 1 && otherDay > 364;
    return otherDay < day || yearTurnedBetween;
}

void ShotsInfo::AddShot(int sp, std::int64_t position, int lineNumber) {
    ShotSummary &shot = shots_[sp];
    // An SP that turns up again starts afresh and loses its old time, so the time has to be set
    // after this.
    shot = {};
    shot.filePosition = position;
    shot.lineNumber = lineNumber;
}

void ShotsInfo::AddShotWithTime(int sp, std::int64_t position, int lineNumber, App::DateTime time, int day) {
    AddShot(sp, position, lineNumber);
    SetShotTime(sp, time, day);
}

void ShotsInfo::SetShotTime(int sp, App::DateTime time, int day) {
    // The index operator would add an unknown SP with file position 0; find leaves the map as it
    // is.
    const auto shot = shots_.find(sp);
    if (shot != shots_.end()) {
        shot->second.SetTime(time, day);
    }
}

std::int64_t ShotsInfo::GetFilePosition(int sp) const {
    const auto shot = shots_.find(sp);
    return shot == shots_.end() ? -1 : shot->second.filePosition;
}

int ShotsInfo::GetLineNumber(int sp) const {
    const auto shot = shots_.find(sp);
    return shot == shots_.end() ? -1 : shot->second.lineNumber;
}

int ShotsInfo::FindSPBefore(int sp) const {
    // The SP asked for needn't be in the map: with shots 1001, 1003 and 1005, 1004 gives 1003, and
    // 1003 gives 1001. Nothing lower gives -1.
    const auto next = shots_.lower_bound(sp);
    return next == shots_.begin() ? -1 : std::prev(next)->first;
}

std::vector<std::string> ShotsInfo::CheckTimeOrder() const {
    enum class Order { Unknown, Rising, Falling };
    std::vector<std::string> messages;
    const ShotSummary *reference = nullptr;
    Order order = Order::Unknown;
    for (const auto &[sp, shot] : shots_) {
        // A shot without a time is neither judged nor made the reference for the next.
        if (shot.time.IsNone()) {
            continue;
        }
        if (reference) {
            const Order newOrder = shot.IsAtOrAfter(reference->time, reference->day) ? Order::Rising : Order::Falling;
            if (order == Order::Unknown) {
                order = newOrder;
                continue; // the first shot stays the reference for one more
            }
            if (newOrder != order) {
                messages.push_back("Time order has reversed at shot: " + std::to_string(sp) +
                                   " date/time = " + shot.GetTimeText());
                // The new order is now the expected one, so a single odd shot gives two messages:
                // times 10, 20, 30, 25, 40 report the fourth and the fifth.
                order = newOrder;
            }
        }
        reference = &shot;
    }
    return messages;
}

} // namespace Domain
