/*
 * Runs scripted processes on a real worker thread and checks what reaches a client: states,
 * progress snapshots, error messages and log lines. The begin, step and end of TestProcess are
 * replaceable functions that the worker calls, while RecordingClient notes what arrives when the
 * test lets TestUi run the posted calls. Scripts have to be in place before Start, because the
 * worker reads them without a lock. After that a test waits for the Finished state before it looks
 * at the plain fields of the process.
 */
#include "foundation/process/threaded_process_thread.h"
#include "tests/support/test_ui.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <functional>
#include <set>
#include <stdexcept>
#include <thread>

#include <gtest/gtest.h>

using App::ThreadedProcessThread;
using App::ThreadState;

namespace {

class TestProcess : public App::ThreadableProcess {
  public:
    using Work = std::function<void(TestProcess &)>;

    void Begin() override { begin(*this); }
    void Step() override {
        ++steps;
        // The shot number equals the step count unless a script sets another, so a snapshot tells
        // how far the worker had come.
        SetCurrentShot(steps);
        step(*this);
    }
    void End() override {
        end(*this);
        // Stays false when the end script throws. It is atomic because one test watches it from
        // its own thread while the worker runs.
        ended = true;
    }
    bool CanCancel() override { return canCancel; }

    using ThreadableProcess::NotifyView;
    using ThreadableProcess::SetCurrentShot;
    using ThreadableProcess::SetFinished;
    using ThreadableProcess::SetStatusText;

    Work begin = [](TestProcess &) {};
    // Doesn't finish by itself: a run with this step has to be cancelled or deleted.
    Work step = [](TestProcess &) { std::this_thread::sleep_for(std::chrono::milliseconds(1)); };
    Work end = [](TestProcess &) {};
    bool canCancel = true;
    int steps = 0;
    std::atomic<bool> ended = false;
};

class RecordingClient : public App::ThreadedProcessClient {
  public:
    void OnThreadStateChanged(ThreadState state) override {
        states.push_back(state);
        if (state == ThreadState::Finished) {
            onFinished();
        }
    }
    void OnThreadProgress(const App::ProcessProgress &progress) override {
        EXPECT_FALSE(Finished()) << "progress after the finished state";
        shots.push_back(progress.currentShot);
        if (!progress.status.empty()) {
            // Kept as a set, since the same text may come with several snapshots.
            statuses.insert(progress.status);
        }
    }
    bool Finished() const { return !states.empty() && states.back() == ThreadState::Finished; }

    std::vector<ThreadState> states;
    std::vector<int> shots;
    std::set<std::string> statuses;
    std::function<void()> onFinished = [] {};
};

using States = std::vector<ThreadState>;

} // namespace

class ThreadedProcessThreadTest : public testing::Test {
  protected:
    void Start(App::ThreadedProcessOptions options = {}) {
        // Hands the process over to the thread. The client is set before Start, or it would miss
        // the Running state.
        thread = std::make_unique<ThreadedProcessThread>(std::move(newProcess), options);
        thread->SetClient(&client);
        thread->Start();
    }
    bool RunToTheEnd() {
        return ui.RunUntil([this] { return client.Finished(); });
    }

    TestUi ui;
    RecordingClient client;
    std::unique_ptr<TestProcess> newProcess = std::make_unique<TestProcess>();
    // Still refers to the same object after Start has moved the pointer. A test that puts another
    // process into newProcess must not use it any more. It has to be declared after newProcess,
    // which it is bound to.
    TestProcess &process = *newProcess;
    // Declared last and so destroyed first, while the client and the UI are still there.
    std::unique_ptr<ThreadedProcessThread> thread;
};

TEST_F(ThreadedProcessThreadTest, FinishedInBegin) {
    process.begin = [](TestProcess &p) { p.SetFinished(); };
    Start();
    // The worker may be through already, but the run counts as active until the test takes the
    // posted calls.
    EXPECT_TRUE(thread->IsActive());
    ASSERT_TRUE(RunToTheEnd());
    EXPECT_EQ(client.states, (States{ThreadState::Running, ThreadState::Finished}));
    EXPECT_EQ(client.shots.size(), 2u);
    EXPECT_EQ(process.steps, 0);
    // No step was taken, yet the end still has its turn.
    EXPECT_TRUE(process.ended);
    EXPECT_FALSE(thread->IsActive());
    EXPECT_TRUE(ui.messages.empty());
}

TEST_F(ThreadedProcessThreadTest, Cancelled) {
    Start();
    // More than two snapshots show that the worker is well into its steps and that the cancel
    // meets a running process.
    ASSERT_TRUE(ui.RunUntil([this] { return client.shots.size() > 2; }));
    thread->Cancel();
    // Neither this call nor the one after the end may add another state.
    thread->Cancel();
    ASSERT_TRUE(RunToTheEnd());
    thread->Cancel();
    EXPECT_EQ(client.states, (States{ThreadState::Running, ThreadState::Cancelled, ThreadState::Finished}));
    EXPECT_TRUE(process.ended);
    // The last snapshot shows the process as it stood after its last step.
    EXPECT_EQ(client.shots.back(), process.steps);
}

TEST_F(ThreadedProcessThreadTest, CancelledTooLateStillFinishes) {
    process.step = [](TestProcess &p) { p.SetFinished(); };
    Start();
    // The worker comes to its end although nobody takes its calls.
    while (!process.ended) {
        std::this_thread::yield();
    }
    // The work is done, but the test has taken no posted call yet, so the thread still counts as
    // running. The cancel is reported, and Finished has to follow it all the same.
    thread->Cancel();
    ASSERT_TRUE(RunToTheEnd());
    // Calls left in the queue must not change the final state.
    ui.RunPosted();
    EXPECT_EQ(client.states, (States{ThreadState::Running, ThreadState::Cancelled, ThreadState::Finished}));
    EXPECT_EQ(thread->State(), ThreadState::Finished);
}

TEST_F(ThreadedProcessThreadTest, RefusesToBeCancelled) {
    process.canCancel = false;
    process.step = [](TestProcess &p) {
        if (p.steps == 3) {
            p.SetFinished();
        }
    };
    Start();
    thread->Cancel();
    // The refused cancel leaves the state alone, and the process goes on to its own end at step 3.
    EXPECT_EQ(thread->State(), ThreadState::Running);
    ASSERT_TRUE(RunToTheEnd());
    EXPECT_EQ(process.steps, 3);
}

TEST_F(ThreadedProcessThreadTest, ExceptionsEndTheRunWithOneMessage) {
    const auto throwText = [](TestProcess &) { throw std::runtime_error("disk gone"); };
    const auto throwNumber = [](TestProcess &) { throw 42; };
    // Wraps a script so that two steps succeed before the failure.
    const auto inThirdStep = [](TestProcess::Work work) {
        return [work](TestProcess &p) {
            if (p.steps == 3) {
                work(p);
            }
        };
    };
    const struct {
        const char *where;
        // A pointer to a member, with which one loop can replace the begin, the step or the end.
        TestProcess::Work TestProcess::*call;
        TestProcess::Work work;
        const char *message;
    } cases[] = {
        {"begin", &TestProcess::begin, throwText, "disk gone"},
        {"step", &TestProcess::step, inThirdStep(throwText), "disk gone"},
        {"step, of another type", &TestProcess::step, inThirdStep(throwNumber), "Unexpected error"},
        {"end", &TestProcess::end, throwNumber, "Unexpected error"},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.where);
        newProcess = std::make_unique<TestProcess>();
        TestProcess &failing = *newProcess;
        // Must come before the next line, which replaces this step in the step cases. In the
        // others it brings the run to its end after one step.
        failing.step = [](TestProcess &p) { p.SetFinished(); };
        failing.*c.call = c.work;
        ui.messages.clear();
        // Without this the Finished state of the run before would end the wait at once.
        client.states.clear();
        // The message comes while the run still counts as active.
        client.onFinished = [this] { EXPECT_EQ(ui.messages.size(), 1u); };
        Start();
        ASSERT_TRUE(RunToTheEnd());
        EXPECT_EQ(client.states, (States{ThreadState::Running, ThreadState::Finished}));
        ASSERT_EQ(ui.messages.size(), 1u);
        EXPECT_EQ(ui.messages[0].text, c.message);
        EXPECT_EQ(ui.messages[0].kind, App::MessageKind::Error);
        // Holds for the begin and step cases too, so End isn't called after an exception.
        EXPECT_FALSE(failing.ended);
    }
}

TEST_F(ThreadedProcessThreadTest, DeletedInTheFinishedCall) {
    // Repeated because the worker and the test meet at a different moment each time.
    for (int run = 0; run < 20; ++run) {
        newProcess = std::make_unique<TestProcess>();
        newProcess->step = [](TestProcess &p) { p.SetFinished(); };
        // Dies with the process.
        const auto token = std::make_shared<int>();
        newProcess->begin = [token](TestProcess &) {};
        client.states.clear();
        client.onFinished = [&] {
            // Deletes the thread object from inside its own call, so nothing in it may be touched
            // once the client returns.
            thread.reset();
            EXPECT_EQ(token.use_count(), 1);
        };
        Start();
        ASSERT_TRUE(RunToTheEnd());
        // Calls that are still queued now belong to a deleted thread and must do nothing.
        ui.RunPosted();
    }
}

TEST_F(ThreadedProcessThreadTest, DeletedWhileItRuns) {
    Start();
    ASSERT_TRUE(ui.RunUntil([this] { return !client.shots.empty(); }));
    // The destructor has to stop a worker that would go on for ever with the default step.
    thread.reset();
    const std::size_t count = client.shots.size();
    ui.RunPosted();
    EXPECT_EQ(client.shots.size(), count);
    // Deleting isn't cancelling: the client hears of neither Cancelled nor Finished.
    EXPECT_EQ(client.states, States{ThreadState::Running});
}

TEST_F(ThreadedProcessThreadTest, DetachedClientHearsNothing) {
    process.step = [](TestProcess &p) { p.SetFinished(); };
    Start();
    // The Running state came during Start itself, whereas snapshots wait for the queue, so the
    // client has one state and no shots.
    thread->SetClient(nullptr);
    EXPECT_TRUE(ui.RunUntil([this] { return !thread->IsActive(); }));
    EXPECT_EQ(client.states, States{ThreadState::Running});
    EXPECT_TRUE(client.shots.empty());
}

TEST_F(ThreadedProcessThreadTest, SendsFewSnapshotsButThoseThatCount) {
    // Marks the first snapshot, which must show the process after its begin and before a step sets
    // shot 1.
    process.begin = [](TestProcess &p) { p.SetCurrentShot(-1); };
    process.step = [](TestProcess &p) {
        std::this_thread::sleep_for(std::chrono::microseconds(100));
        if (p.steps == 500) {
            // Numbers above 1000 can't be mistaken for step counts. The ten come faster than
            // regular snapshots would, and each has to arrive, in order and with nothing between
            // them.
            for (int shot = 1001; shot <= 1010; ++shot) {
                p.SetCurrentShot(shot);
                p.NotifyView();
            }
        }
        if (p.steps == 1000) {
            p.SetFinished();
        }
    };
    const auto start = std::chrono::steady_clock::now();
    Start();
    ASSERT_TRUE(RunToTheEnd());
    const auto elapsed = std::chrono::steady_clock::now() - start;

    EXPECT_EQ(client.shots.front(), -1);
    EXPECT_EQ(client.shots.back(), 1000);
    const auto notified = std::find(client.shots.begin(), client.shots.end(), 1001);
    // Also keeps the loop below within the list if 1001 was not found.
    ASSERT_GE(client.shots.end() - notified, 10);
    for (int i = 0; i < 10; ++i) {
        EXPECT_EQ(notified[i], 1001 + i);
    }
    // Far fewer than the 1000 steps; a busy machine may add some to the first, the last and the ten on demand.
    EXPECT_LE(client.shots.size(), 100 + static_cast<std::size_t>(elapsed / std::chrono::milliseconds(40)));
}

TEST_F(ThreadedProcessThreadTest, ShowsAStatusTextBeforeItIsCleared) {
    // Steps don't sleep here, so 2 and 20 are close together. The text has to reach the client
    // even so, and be gone at the end.
    process.step = [](TestProcess &p) {
        if (p.steps == 2) {
            p.SetStatusText("Copying ...");
        }
        if (p.steps == 20) {
            p.SetFinished();
        }
    };
    Start({.clearStatusTexts = true});
    ASSERT_TRUE(RunToTheEnd());
    EXPECT_EQ(client.statuses, std::set<std::string>{"Copying ..."});
    EXPECT_EQ(process.GetProgress().status, "");
}

TEST_F(ThreadedProcessThreadTest, SendsOnlyStatesWhenAsked) {
    process.step = [](TestProcess &p) {
        // Even a snapshot asked for by the process is held back when progress is switched off.
        p.NotifyView();
        p.SetFinished();
    };
    Start({.sendProgress = false});
    ASSERT_TRUE(RunToTheEnd());
    EXPECT_TRUE(client.shots.empty());
}

TEST_F(ThreadedProcessThreadTest, BringsLogLinesBeforeTheFinishedState) {
    class Screen : public App::LogScreen {
      public:
        void AddLines(const std::vector<std::string> &lines) override { count += lines.size(); }
        void UpdateLastLine(const std::string &, int, int) override {}
        void Clear() override {}
        std::size_t count = 0;
    } screen;
    const auto logger = App::CreateLogViewLogger(screen, false);
    // The process gets a bare pointer. Logger and screen are locals and would go before the
    // fixture's thread, which is why the test deletes the thread itself.
    process.SetLogger(logger.get());
    process.step = [](TestProcess &p) {
        p.LogInfo("step");
        if (p.steps == 100) {
            p.SetFinished();
        }
    };
    process.end = [](TestProcess &p) { p.LogInfo("end"); };
    std::size_t countWhenFinished = 0;
    client.onFinished = [&] { countWhenFinished = screen.count; };
    Start();
    ASSERT_TRUE(RunToTheEnd());
    // 100 lines from the steps and one from the end, counted inside the Finished call, so none may
    // still be waiting by then.
    EXPECT_EQ(countWhenFinished, 101u);
    thread.reset(); // before the logger that it uses
}
