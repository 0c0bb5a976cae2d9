#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <stop_token>
#include <thread>
#include <utility>
#include <vector>

#include <QObject>
#include <QTimer>

namespace Gui {

/// Works off requests one after the other on a thread of its own, and hands the results to the UI thread in batches.
/// Made for drives that may be slow or gone: nobody ever waits, and `Clear` and the destructor leave a request behind
/// that doesn't come to its end.
template <typename Request, typename Result> class BackgroundQueue {
    struct Shared;

  public:
    /// What the work sees of the queue. Results of a queue that was cleared go nowhere.
    class Worker {
      public:
        explicit Worker(Shared &shared) : shared_(shared) {}
        /// Long work should ask now and then.
        bool IsStopped() const { return shared_.stopped.stop_requested(); }
        std::stop_token StopToken() const { return shared_.stopped.get_token(); }
        void Send(Result result) {
            const std::lock_guard lock(shared_.mutex);
            shared_.results.push_back(std::move(result));
        }
        /// For a request that stands for several: they take its turn, and count in its place.
        void ReplaceBy(std::vector<Request> requests) {
            const std::lock_guard lock(shared_.mutex);
            shared_.requestCount += static_cast<int>(requests.size()) - 1;
            --shared_.doneCount; // until this one is through
            shared_.waiting.insert(shared_.waiting.begin(), std::make_move_iterator(requests.begin()),
                                   std::make_move_iterator(requests.end()));
        }

      private:
        Shared &shared_;
    };
    /// Runs on the thread, touches nothing but its own copies and raises nothing.
    using Work = std::function<void(const Request &, Worker &)>;
    /// Called while the queue is busy and once when it no longer is, also without results. No dialogs in there: they
    /// would hold up the next call.
    using Receive = std::function<void(std::vector<Result> &)>;

    BackgroundQueue(Work work, Receive receive)
        : work_(std::move(work)), receive_(std::move(receive)), shared_(std::make_shared<Shared>()) {
        timer_.setInterval(40);
        QObject::connect(&timer_, &QTimer::timeout, [this] { Deliver(); });
    }
    ~BackgroundQueue() { shared_->stopped.request_stop(); }
    BackgroundQueue(const BackgroundQueue &) = delete;
    BackgroundQueue &operator=(const BackgroundQueue &) = delete;

    void Add(std::vector<Request> requests) {
        const std::lock_guard lock(shared_->mutex);
        shared_->requestCount += static_cast<int>(requests.size());
        shared_->waiting.insert(shared_->waiting.end(), std::make_move_iterator(requests.begin()),
                                std::make_move_iterator(requests.end()));
        if (!shared_->running) {
            std::thread([work = work_, shared = shared_] { Run(work, *shared); }).detach();
            shared_->running = true;
        }
        if (!timer_.isActive()) { // else each call would put the next results off
            timer_.start();
        }
    }

    /// Drops what waits and what is being worked at.
    void Clear() {
        shared_->stopped.request_stop();
        shared_ = std::make_shared<Shared>();
        timer_.stop();
    }

    bool IsBusy() const { return timer_.isActive(); }
    /// Since the queue was last idle.
    int RequestCount() const {
        const std::lock_guard lock(shared_->mutex);
        return shared_->requestCount;
    }
    int DoneCount() const {
        const std::lock_guard lock(shared_->mutex);
        return shared_->doneCount;
    }

  private:
    struct Shared {
        std::stop_source stopped;
        std::mutex mutex;
        std::deque<Request> waiting;
        std::vector<Result> results;
        int requestCount = 0;
        int doneCount = 0;
        bool running = false; ///< the thread is there and will look for requests again
    };

    static void Run(const Work &work, Shared &shared) {
        Worker worker(shared);
        while (const std::optional<Request> request = TakeNext(shared)) {
            work(*request, worker);
            const std::lock_guard lock(shared.mutex);
            ++shared.doneCount;
        }
    }

    static std::optional<Request> TakeNext(Shared &shared) {
        const std::lock_guard lock(shared.mutex);
        if (shared.stopped.stop_requested() || shared.waiting.empty()) {
            shared.running = false;
            return {};
        }
        Request request = std::move(shared.waiting.front());
        shared.waiting.pop_front();
        return request;
    }

    void Deliver() {
        std::vector<Result> results;
        {
            const std::lock_guard lock(shared_->mutex);
            results.swap(shared_->results);
            if (!shared_->running) {
                timer_.stop();
                shared_->requestCount = shared_->doneCount = 0;
            }
        }
        receive_(results);
    }

    const Work work_;
    const Receive receive_;
    std::shared_ptr<Shared> shared_;
    QTimer timer_;
};

} // namespace Gui
