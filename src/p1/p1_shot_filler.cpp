/*
 * Writes a reader's lines into one growing string per shot and hands out records that refer to it
 * by offset and length, so the string may move while it grows. Old records are overwritten in
 * place, and the destructor cuts off those left over. P1ShotPool gives a shot out again once its
 * own pointer is the only one left.
 */
#include "p1/p1_shot_filler.h"

#include <algorithm>

namespace Domain {

P1ShotFiller::P1ShotFiller(P1Shot &shot) : shot_(shot) {
    shot.SetFilePosition(-1);
    shot.SetEndFilePosition(-1);
    // Records that were copied out of the shot still need its text.
    const auto holders = std::ranges::count(shot.records_, shot.text_, &P1Record::text_) + 1;
    // The shot and its records account for all holders only if no copy elsewhere reads the text;
    // otherwise that text stays untouched and the shot gets a new string.
    if (shot.text_ && shot.text_.use_count() == holders) {
        shot.text_->clear();
    } else {
        shot.text_ = std::make_shared<std::string>();
    }
}

P1ShotFiller::~P1ShotFiller() { shot_.records_.resize(count_); }

void P1ShotFiller::SetLineName(std::string_view name) {
    // A name that stays the same from line to line is stored once.
    if (name == std::string_view(*shot_.text_).substr(lineNameOffset_, lineNameLength_)) {
        return;
    }
    lineNameOffset_ = static_cast<std::uint32_t>(shot_.text_->size());
    lineNameLength_ = static_cast<std::uint32_t>(name.size());
    shot_.text_->append(name);
}

void P1ShotFiller::SetLine(std::string_view line) {
    lineOffset_ = static_cast<std::uint32_t>(shot_.text_->size());
    lineLength_ = static_cast<std::uint32_t>(line.size());
    shot_.text_->append(line);
}

P1Record &P1ShotFiller::AddRecord() {
    if (count_ == shot_.records_.size()) {
        shot_.records_.emplace_back();
    } else {
        shot_.records_[count_].Reset();
    }
    P1Record &record = shot_.records_[count_++];
    // Counting the holders of the text costs more than all the rest.
    if (record.text_ != shot_.text_) {
        record.text_ = shot_.text_;
    }
    record.lineOffset_ = lineOffset_;
    record.lineLength_ = lineLength_;
    record.lineNameOffset_ = lineNameOffset_;
    record.lineNameLength_ = lineNameLength_;
    return record;
}

void P1ShotFiller::RemoveLastRecord() {
    if (count_ > 0) {
        // The record stays in the list, to be reset by the next AddRecord or dropped by the
        // destructor.
        --count_;
    }
}

P1ShotPtr P1ShotPool::Take() {
    constexpr std::size_t MaxSpareShots = 4;
    const auto spare = std::ranges::find(shots_, 1, &P1ShotPtr::use_count);
    if (spare != shots_.end()) {
        return *spare;
    }
    if (shots_.size() == MaxSpareShots) {
        // The shot that was added first leaves the pool but lives on with whoever holds it.
        shots_.erase(shots_.begin());
    }
    return shots_.emplace_back(std::make_shared<P1Shot>());
}

} // namespace Domain
