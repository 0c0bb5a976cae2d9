#include "p1/edit/shot_lines.h"

#include <algorithm>

namespace Domain {

namespace {

constexpr std::int64_t BlockSize = 1 << 20;

} // namespace

ShotLines::ShotLines(const std::string &path)
    : path_(path), source_(App::CreateStreamSource(path)), isCut_(!source_ || !source_->IsOpen()) {}

void ShotLines::Select(ShotPlace place) {
    isCut_ = isCut_ || (source_->Position() != place.begin && !source_->Seek(place.begin));
    position_ = place.begin;
    end_ = place.end;
}

bool ShotLines::Next(std::string_view &line) {
    if (isCut_ || position_ >= end_) {
        return false;
    }
    isCut_ = !source_->ReadLineView(line);
    position_ = source_->Position();
    return !isCut_;
}

bool ShotLines::NextBlock(std::string_view &bytes) {
    if (isCut_ || position_ >= end_) {
        return false;
    }
    if (source_->HasLineBreaks()) {
        const int size = static_cast<int>(std::min(BlockSize, end_ - position_));
        block_.resize(static_cast<std::size_t>(size));
        isCut_ = source_->ReadBytes(block_.data(), size) != size;
        position_ += size;
        if (position_ == end_ && !block_.ends_with('\n')) {
            block_ += block_.ends_with('\r') ? "\n" : "\r\n";
        }
    } else {
        block_.clear();
        for (std::string_view line; std::ssize(block_) < BlockSize && Next(line);) {
            block_.append(line).append("\r\n");
        }
    }
    bytes = block_;
    return !isCut_;
}

std::string ShotLines::ErrorText() const {
    const std::string reason = source_ ? source_->ErrorText() : std::string();
    return reason.empty() && isCut_ ? path_ + ": the file has lost shots since it was first read" : reason;
}

} // namespace Domain
