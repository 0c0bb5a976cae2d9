/*
 * Compares the order in which the sources fire with a repeating sequence. While shots fit, only
 * the expected place moves on, wrapping at the end; from the first one that doesn't, shots are
 * held until the newest of them form a whole round. What was held before that round can then be
 * judged by counting back from it. A new tracker starts out of step, so the first shots are held
 * too, and what is still held at the end is compared from the place of the break.
 */
#include "qc/run/qc_source_tracker.h"

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <span>

namespace Domain {

void QCSourceTracker::SetSequence(std::string_view setting, const std::vector<std::string> &fileSourceIds) {
    sequence_.clear();
    setting = Utils::Trim(setting);
    const auto entries = setting.empty() ? std::vector<std::string>() : Utils::SplitString(setting, ',', true);
    if (entries.size() < fileSourceIds.size()) {
        AddError("Found " + Utils::FormatCount(static_cast<int>(fileSourceIds.size()), "source") + " in file but " +
                 (entries.empty() ? "none" : "only " + std::to_string(entries.size())) + " given in sequence");
    }
    for (const std::string &entry : entries) {
        if (std::ranges::find(fileSourceIds, entry) != fileSourceIds.end()) {
            sequence_.push_back(entry);
        } else {
            AddError("Unable to find source with id " + entry);
        }
    }
    if (sequence_.size() < entries.size()) {
        AddError("(valid source ids are: " + Utils::JoinStrings(fileSourceIds, ", ") + ")");
    }
}

void QCSourceTracker::CheckShot(int sp, const std::string &sourceId) {
    // With no usable sequence no shot is held, so `FinishLine` has nothing to compare and never
    // divides by the sequence's size.
    if (sequence_.empty()) {
        return;
    }
    if (inSync_ && sourceId == sequence_[position_]) {
        position_ = (position_ + 1) % sequence_.size();
        return;
    }
    heldShots_.push_back({sp, sourceId});
    if (inSync_) {
        inSync_ = false;
        breakPlace_ = position_;
    } else if (EndsWithWholeRound()) {
        ReportBreak();
        heldShots_.clear();
        breakPlace_.reset();
        position_ = 0;
        inSync_ = true;
    }
}

void QCSourceTracker::FinishLine() { ReportDifferences(heldShots_.size(), breakPlace_.value_or(0)); }

bool QCSourceTracker::EndsWithWholeRound() const {
    // The size is tested first because `last` must not ask for more shots than are held.
    return heldShots_.size() >= sequence_.size() &&
           std::ranges::equal(std::span(heldShots_).last(sequence_.size()), sequence_, {}, &FiringSource::id);
}

void QCSourceTracker::ReportBreak() {
    const std::size_t round = sequence_.size();
    const std::size_t before = heldShots_.size() - round;
    if (before >= round) {
        // With a round of 3 and 4 shots before it, the first place is 3 - 4 % 3 = 2: the shots are
        // compared with places 2, 0, 1, 2, and the whole round follows at 0. If nothing remains,
        // the place equals the round and wraps to 0.
        ReportDifferences(before, round - before % round); // counted back from the whole round
    } else if (before == 0 && breakPlace_) {
        // The sequence merely started over: with 1,2,3 and shots 1 | 1,2,3, one report says that 2
        // was expected where the second 1 came.
        ReportOutOfSequence(heldShots_.front(), *breakPlace_);
    } else {
        for (std::size_t i = 0; i < before; ++i) { // a round that wasn't completed
            // Where the shot suits that round, what was expected of it follows from the round before.
            const bool suits = heldShots_[i].id == sequence_[i];
            ReportOutOfSequence(heldShots_[i], suits ? (breakPlace_.value_or(0) + i) % round : i);
        }
    }
}

void QCSourceTracker::ReportDifferences(std::size_t count, std::size_t firstPlace) {
    for (std::size_t i = 0; i < count; ++i) {
        const std::size_t place = (firstPlace + i) % sequence_.size();
        if (heldShots_[i].id != sequence_[place]) {
            ReportOutOfSequence(heldShots_[i], place);
        }
    }
}

void QCSourceTracker::ReportOutOfSequence(const FiringSource &shot, std::size_t place) {
    AddError(parms_.messagePrefix + " " + std::to_string(shot.sp) + ", expected source " + sequence_[place] +
             " but found source " + shot.id);
}

} // namespace Domain
