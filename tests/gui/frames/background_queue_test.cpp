/*
 * Exercises a queue that works off requests away from the caller and hands results back in batches
 * while the event loop runs. Request and result are both int, so a test can follow a request by
 * its number. The tests cover the order of work, delivery under a steady stream of requests, and a
 * worker function that doesn't return. They have to keep events running, by qWaitFor or
 * processEvents, for results to arrive.
 */
#include "gui/frames/background_queue.h"

#include <chrono>

#include <QTest>
#include <gtest/gtest.h>

using Queue = Gui::BackgroundQueue<int, int>;

TEST(BackgroundQueue, WorksInOrder) {
    std::vector<int> received;
    int calls = 0;
    // 1 brings 10 and 11, which go before 2.
    Queue queue(
        [](int request, Queue::Worker &worker) {
            worker.Send(request);
            if (request == 1) {
                worker.ReplaceBy({10, 11});
            }
        },
        [&](const std::vector<int> &results) {
            received.insert(received.end(), results.begin(), results.end());
            ++calls;
        });
    EXPECT_FALSE(queue.IsBusy());
    queue.Add({1, 2});
    queue.Add({3});
    EXPECT_TRUE(queue.IsBusy());
    EXPECT_TRUE(QTest::qWaitFor([&] { return !queue.IsBusy(); }));
    EXPECT_EQ(received, (std::vector{1, 10, 11, 2, 3}));
    // Several results may come in one batch, so the number of calls is not fixed.
    EXPECT_GT(calls, 0);
}

TEST(BackgroundQueue, HandsOverWhileRequestsKeepComing) {
    int calls = 0;
    Queue queue([](int request, Queue::Worker &worker) { worker.Send(request); },
                [&](const std::vector<int> & /*results*/) { ++calls; });
    const auto begin = std::chrono::steady_clock::now();
    while (std::chrono::steady_clock::now() - begin < std::chrono::seconds(1)) {
        // Requests arrive about every millisecond, so the queue may never become idle. Results
        // must be handed over regardless, at least five times in this second.
        queue.Add({1});
        QCoreApplication::processEvents();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_GE(calls, 5);
}

// Such as a file on a drive that has gone.
TEST(BackgroundQueue, NeverWaitsForWorkThatHangs) {
    // Shared pointers, copied into the worker function, because a hanging call goes on after the
    // queue and its scope are gone.
    const auto hangs = std::make_shared<std::atomic<bool>>(true);
    const auto begun = std::make_shared<std::atomic<int>>(0);
    const auto ended = std::make_shared<std::atomic<int>>(0);
    std::vector<int> received;
    {
        Queue queue(
            [hangs, begun, ended](int request, Queue::Worker &worker) {
                ++*begun;
                // Negative requests hang until the test releases them; others return at once.
                while (request < 0 && *hangs) {
                    std::this_thread::sleep_for(std::chrono::milliseconds(1));
                }
                worker.Send(request);
                ++*ended;
            },
            [&](const std::vector<int> &results) { received.insert(received.end(), results.begin(), results.end()); });
        queue.Add({-1, 5});
        EXPECT_TRUE(QTest::qWaitFor([&] { return *begun == 1; }));
        // Drops the waiting 5 and gives up on the hanging -1. The queue is free at once, and 7
        // gets done although -1 still hasn't returned.
        queue.Clear();
        EXPECT_FALSE(queue.IsBusy());
        queue.Add({7});
        EXPECT_TRUE(QTest::qWaitFor([&] { return !queue.IsBusy(); }));
        queue.Add({-2, 6});
        // The third start is -2, after -1 and 7. The queue is then destroyed while -2 hangs and 6
        // waits.
        EXPECT_TRUE(QTest::qWaitFor([&] { return *begun == 3; }));
    }
    *hangs = false;
    EXPECT_TRUE(QTest::qWaitFor([&] { return *ended == 3; }));
    // Time for 6 to start by mistake. The three that ended are 7, -1 and -2, and only 7 was still
    // wanted when its result came.
    QTest::qWait(50);
    EXPECT_EQ(*ended, 3) << "nobody asks for what was still waiting";
    EXPECT_EQ(received, std::vector{7});
}
