#pragma once

#include "foundation/ui_services.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include <gtest/gtest.h>

// The user interface while one lives: the thread that made it is the UI thread, whose posted calls wait until the test
// runs them. Messages are recorded and get the prepared answers.
class TestUi : public App::UiServices {
  public:
    struct Message {
        App::MessageKind kind;
        std::string text;
        App::MessageButtons buttons;
    };

    std::vector<Message> messages;
    std::deque<App::MessageResult> answers; // to the next questions; one without an answer fails the test
    std::vector<std::string> opened;        // by OpenExternally
    int screenWidth = 1920;
    int screenHeight = 1080;

    TestUi() { App::SetUiServices(this); }
    ~TestUi() override { App::SetUiServices(nullptr); }
    TestUi(const TestUi &) = delete;
    TestUi &operator=(const TestUi &) = delete;

    // Runs the calls that are due, also those that they post, and returns their number.
    int RunPosted() {
        int count = 0;
        while (std::function<void()> call = TakeDue()) {
            call();
            ++count;
        }
        return count;
    }

    // Runs posted calls as they come until the condition holds; false when it doesn't within the time.
    bool RunUntil(const std::function<bool()> &condition,
                  std::chrono::milliseconds timeout = std::chrono::seconds(60)) {
        const auto end = Clock::now() + timeout;
        while (!condition()) {
            if (std::function<void()> call = TakeDue()) {
                call();
                continue;
            }
            if (Clock::now() >= end) {
                return false;
            }
            // Wakes up often, since a condition may depend on more than posted calls.
            std::unique_lock lock(mutex_);
            posted_.wait_for(lock, std::chrono::milliseconds(1));
        }
        return true;
    }

    App::MessageResult ShowMessage(App::MessageKind kind, const std::string &text,
                                   App::MessageButtons buttons) override {
        EXPECT_TRUE(IsUiThread()) << "shown by a worker thread: " << text;
        messages.push_back({kind, text, buttons});
        if (buttons == App::MessageButtons::Ok) {
            return App::MessageResult::Ok;
        }
        if (answers.empty()) {
            ADD_FAILURE() << "no answer prepared for: " << text;
            return buttons == App::MessageButtons::YesNo ? App::MessageResult::No : App::MessageResult::Cancel;
        }
        const App::MessageResult answer = answers.front();
        answers.pop_front();
        return answer;
    }

    bool IsUiThread() const override { return std::this_thread::get_id() == uiThread_; }
    void Post(std::function<void()> call) override { PostDelayed(0, std::move(call)); }
    void PostDelayed(int milliseconds, std::function<void()> call) override {
        const std::lock_guard lock(mutex_);
        calls_.emplace(Clock::now() + std::chrono::milliseconds(milliseconds), std::move(call));
        posted_.notify_one();
    }

    bool OpenExternally(const std::string &pathOrAddress) override {
        opened.push_back(pathOrAddress);
        return true;
    }
    void ScreenSize(int &width, int &height) override {
        width = screenWidth;
        height = screenHeight;
    }

  private:
    using Clock = std::chrono::steady_clock;

    std::function<void()> TakeDue() {
        const std::lock_guard lock(mutex_);
        if (calls_.empty() || calls_.begin()->first > Clock::now()) {
            return {};
        }
        return std::move(calls_.extract(calls_.begin()).mapped());
    }

    const std::thread::id uiThread_ = std::this_thread::get_id();
    std::mutex mutex_;
    std::condition_variable posted_;
    std::multimap<Clock::time_point, std::function<void()>> calls_; // by the time when they are due, else as posted
};
