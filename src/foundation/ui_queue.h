#pragma once

#include "foundation/ui_services.h"

#include <chrono>
#include <functional>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace App {

/// Carries values from any thread to the UI thread in batches, at most every 40 ms. Nobody waits for their arrival.
/// What is on its way when the queue is destroyed arrives nevertheless: `receive` has to know whether its target still
/// exists.
template <typename Value> class UiQueue {
  public:
    using Values = std::vector<Value>;

    explicit UiQueue(std::function<void(Values &)> receive) : shared_(std::make_shared<Shared>()) {
        shared_->receive = std::move(receive);
    }

    void Add(Value value) {
        Change([&value](Values &waiting) { waiting.push_back(std::move(value)); });
    }

    /// `change` adds to the values that still wait, or replaces some of them.
    template <typename F> void Change(F change) {
        Clock::duration delay;
        {
            const std::lock_guard lock(shared_->mutex);
            change(shared_->waiting);
            if (shared_->scheduled) {
                return;
            }
            shared_->scheduled = true;
            delay = shared_->lastDelivery + Interval - Clock::now();
        }
        if (delay <= Clock::duration::zero()) {
            Flush();
        } else {
            Ui().PostDelayed(static_cast<int>(std::chrono::ceil<std::chrono::milliseconds>(delay).count()),
                             [shared = shared_] { shared->Deliver(); });
        }
    }

    /// Sends on what waits: before any call that is posted later, and at once when called on the UI thread.
    void Flush() {
        if (Ui().IsUiThread()) {
            shared_->Deliver();
        } else {
            Ui().Post([shared = shared_] { shared->Deliver(); });
        }
    }

  private:
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::milliseconds Interval{40};

    struct Shared {
        void Deliver() {
            Values values;
            {
                const std::lock_guard lock(mutex);
                values.swap(waiting);
                scheduled = false;
                lastDelivery = Clock::now();
            }
            if (!values.empty()) {
                receive(values);
            }
        }

        std::function<void(Values &)> receive;
        std::mutex mutex;
        Values waiting;
        bool scheduled = false; ///< a call that will deliver is on its way
        Clock::time_point lastDelivery;
    };

    std::shared_ptr<Shared> shared_;
};

} // namespace App
