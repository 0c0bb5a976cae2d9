#include "p1/p111/p111_stray_messages.h"

#include "p1/p1_shot_filler.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <utility>

namespace Domain {

void AddRecordMessages(std::vector<std::string> messages, int index, P1ShotFiller &shot) {
    if (!messages.empty()) {
        P1Record &record = shot.Record(index);
        auto extras = std::make_shared<P1RecordExtras>(record.Extras());
        std::ranges::move(messages, std::back_inserter(extras->messages));
        record.SetExtras(std::move(extras));
    }
}

void P111StrayMessages::Add(std::vector<std::string> messages, P1ShotFiller &shot) {
    constexpr std::size_t MostKept = 20;
    if (shot.Count() == 0) {
        return;
    }
    if (index_ != shot.Count() - 1) {
        Flush(shot);
        index_ = shot.Count() - 1;
    }
    for (std::string &message : messages) {
        if (first_.size() < MostKept) {
            first_.push_back(std::move(message));
        } else {
            ++restCount_;
        }
    }
}

void P111StrayMessages::Flush(P1ShotFiller &shot) {
    if (restCount_ > 0) {
        first_.push_back("Further messages about the lines behind this record: " + std::to_string(restCount_));
    }
    AddRecordMessages(std::move(first_), index_, shot);
    *this = {};
}

} // namespace Domain
