#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <mutex>
#include <thread>
#include <vector>

namespace App {

/// Works on the pieces of a file on several threads, and finishes them on the caller's in the order they came:
///
///     while (auto piece = ReadPiece())
///         pieces.Add([piece] { piece->Convert(); }, [piece, &output] { piece->Write(output); });
///     pieces.FinishAll();
///
/// Only two pieces a thread are in flight: `Add` finishes the oldest to make room. What a piece's work throws comes out
/// of the call that would have finished it. The destructor waits for work that has begun and drops all else.
class OrderedPieces {
  public:
    /// 0 for a thread on each core.
    explicit OrderedPieces(unsigned threads = 0);
    ~OrderedPieces();

    void Add(std::function<void()> work, std::function<void()> finish);
    void FinishAll();

  private:
    struct Unfinished {
        std::future<void> work;
        std::function<void()> finish;
    };
    void FinishOldest();
    void Work();

    const unsigned threadCount_;
    std::deque<Unfinished> unfinished_;
    std::mutex mutex_; ///< of the next two
    std::deque<std::packaged_task<void()>> waiting_;
    bool ending_ = false;
    std::condition_variable changed_;
    std::vector<std::jthread> threads_; ///< end first
};

} // namespace App
