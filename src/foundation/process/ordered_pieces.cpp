/*
 * Passes work to threads through one queue and keeps a future for each piece in another, which
 * belongs to the caller's thread. Waiting for the front of the second gives the order, whichever
 * thread is done first.
 */
#include "foundation/process/ordered_pieces.h"

#include <algorithm>
#include <utility>

namespace App {

// `hardware_concurrency` may return 0, which becomes one thread.
OrderedPieces::OrderedPieces(unsigned threads)
    : threadCount_(threads > 0 ? threads : std::clamp(std::thread::hardware_concurrency(), 1U, 16U)) {}

OrderedPieces::~OrderedPieces() {
    const std::lock_guard lock(mutex_);
    ending_ = true;
    changed_.notify_all();
}

void OrderedPieces::Add(std::function<void()> work, std::function<void()> finish) {
    // With 4 threads the ninth piece waits for the first.
    if (unfinished_.size() >= 2 * threadCount_) {
        FinishOldest();
    }
    if (threads_.size() < threadCount_) {
        threads_.emplace_back([this] { Work(); });
    }
    std::packaged_task<void()> task(std::move(work));
    unfinished_.push_back({task.get_future(), std::move(finish)});
    const std::lock_guard lock(mutex_);
    waiting_.push_back(std::move(task));
    changed_.notify_one();
}

void OrderedPieces::FinishAll() {
    while (!unfinished_.empty()) {
        FinishOldest();
    }
}

void OrderedPieces::FinishOldest() {
    Unfinished oldest = std::move(unfinished_.front());
    unfinished_.pop_front();
    // Rethrows what the work threw. The piece has left the queue by then, and its `finish` is
    // skipped.
    oldest.work.get();
    oldest.finish();
}

void OrderedPieces::Work() {
    for (;;) {
        std::unique_lock lock(mutex_);
        changed_.wait(lock, [this] { return ending_ || !waiting_.empty(); });
        // Checked before the queue, so waiting pieces are dropped.
        if (ending_) {
            return;
        }
        std::packaged_task<void()> task = std::move(waiting_.front());
        waiting_.pop_front();
        lock.unlock();
        task();
    }
}

} // namespace App
