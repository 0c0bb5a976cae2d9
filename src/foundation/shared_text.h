#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

namespace App {

/// A text that many `SharedText` slices hold together, such as all lines of one shot. Append while only one thread has
/// it; slices stay valid, since they count from the block's start. After moving out of a block, `Clear` it before use.
class TextBlock {
  public:
    TextBlock() : body_(new Body) {}
    TextBlock(const TextBlock &other) : body_(other.body_) { Hold(); }
    TextBlock(TextBlock &&other) noexcept : body_(std::exchange(other.body_, nullptr)) {}
    TextBlock &operator=(TextBlock other) noexcept {
        std::swap(body_, other.body_);
        return *this;
    }
    ~TextBlock() { Release(); }

    /// Offset of the appended text.
    std::uint32_t Append(std::string_view text) {
        const auto offset = static_cast<std::uint32_t>(body_->text.size());
        body_->text.append(text);
        return offset;
    }
    std::string_view View(std::uint32_t offset, std::uint32_t length) const {
        return std::string_view(body_->text).substr(offset, length);
    }
    std::size_t Size() const { return body_->text.size(); }
    /// Empties the block and keeps its memory; when others still hold it, they keep the old text and this one starts
    /// anew.
    void Clear() {
        if (body_ && body_->holders.load(std::memory_order_acquire) == 1) {
            body_->text.clear();
        } else {
            *this = TextBlock();
        }
    }

  private:
    friend class SharedText;
    struct Body {
        std::atomic<int> holders{1};
        std::string text;
    };
    explicit TextBlock(Body *body) : body_(body) {}
    void Hold() const {
        if (body_) {
            body_->holders.fetch_add(1, std::memory_order_relaxed);
        }
    }
    void Release() {
        if (body_ && body_->holders.fetch_sub(1, std::memory_order_acq_rel) == 1) {
            delete body_;
        }
    }
    Body *body_;
};

/// A slice of a `TextBlock`: 16 bytes, cheap to copy, keeps the block alive.
class SharedText {
  public:
    SharedText() : block_(nullptr) {}
    SharedText(const TextBlock &block, std::uint32_t offset, std::uint32_t length)
        : block_(block), offset_(offset), length_(length) {}
    explicit SharedText(std::string_view text) : length_(static_cast<std::uint32_t>(text.size())) {
        block_.Append(text);
    }

    std::string_view View() const { return block_.body_ ? block_.View(offset_, length_) : std::string_view(); }
    std::string ToString() const { return std::string(View()); }
    bool IsEmpty() const { return length_ == 0; }

  private:
    TextBlock block_;
    std::uint32_t offset_ = 0;
    std::uint32_t length_ = 0;
};

} // namespace App
