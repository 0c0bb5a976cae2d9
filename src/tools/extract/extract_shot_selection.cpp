/*
 * Decides which shots a run takes, from the SP range, the direction of the line and the interval.
 * BeginFile starts from the bounds as given and fits them to the line; the questions asked for
 * each shot then rest on that state. SetDirection may be called again within a file, when another
 * line begins.
 */
#include "tools/extract/extract_shot_selection.h"

#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace Domain {

namespace {

std::optional<int> Bound(int sp) { return sp == 0 ? std::nullopt : std::optional(sp); }

} // namespace

// The lowest int has no positive counterpart, so it is raised by one before its absolute value is
// taken.
ExtractShotSelection::ExtractShotSelection(const ExtractProcessParms &parms)
    : include_(parms.include), interval_(std::abs(std::max(parms.extract.sp_interval, -INT_MAX))),
      useModulus_(parms.extract.use_modulus_interval), givenFrom_(Bound(parms.fromSP)), givenTo_(Bound(parms.toSP)) {}

std::vector<std::string> ExtractShotSelection::BeginFile(const P1GeneralInfo &line) {
    // The file before may have swapped or removed its bounds.
    from_ = givenFrom_;
    to_ = givenTo_;
    SetDirection(line.spDirection);
    testsEachShot_ = HasRange() && line.hasSeveralLines;
    if (IsNoValue(line.firstSP) || testsEachShot_) { // the first: a file without shots
        return {};
    }
    std::vector<std::string> warnings;
    const auto warn = [&](const char *name, int sp) {
        warnings.push_back(name + std::to_string(sp) + " is not in range: " + Utils::FormatGeneral(line.firstSP) + ":" +
                           Utils::FormatGeneral(line.lastSP));
    };
    // On a line from 100 to 200, a From SP of 250 lies behind the end and is reported.
    const bool fromMissesLine = from_ && IsBefore(line.lastSP, *from_);
    const bool toMissesLine = to_ && IsBefore(*to_, line.firstSP);
    if (fromMissesLine) {
        warn("From SP: ", *from_);
    }
    if (toMissesLine) {
        warn("To SP: ", *to_);
    }
    // Bounds that can't be met are dropped so that reading doesn't look for them; an excluded
    // range keeps its own.
    if (include_) {
        const bool startsBeforeLine = from_ && !IsBefore(line.firstSP, *from_);
        from_ = fromMissesLine || startsBeforeLine ? std::nullopt : from_;
        to_ = toMissesLine ? std::nullopt : to_;
    }
    return warnings;
}

void ExtractShotSelection::SetDirection(int direction) {
    direction_ = direction;
    // Given 100 to 200 on a falling line, the range becomes 200 to 100.
    if (from_ && to_ && IsBefore(*to_, *from_)) {
        std::swap(from_, to_);
    }
}

std::optional<int> ExtractShotSelection::GetStartSP() const {
    return include_ && !testsEachShot_ ? from_ : std::nullopt;
}

bool ExtractShotSelection::IsBeforeStart(int sp) const { return GetStartSP() && IsBefore(sp, *from_); }

// Any shot at or behind the To SP counts, so reading also ends where that SP itself is missing.
bool ExtractShotSelection::IsEnd(int sp) const { return include_ && !testsEachShot_ && to_ && !IsBefore(sp, *to_); }

bool ExtractShotSelection::Takes(int sp, int count) const {
    return IsEnd(sp) || Utils::IsOnShotInterval(interval_, useModulus_, count, sp);
}

} // namespace Domain
