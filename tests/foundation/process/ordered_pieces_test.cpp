/*
 * Checks that pieces worked on by several threads are still finished in the order they were added,
 * up to the first whose work throws.
 */
#include "foundation/process/ordered_pieces.h"

#include <stdexcept>

#include <gtest/gtest.h>

TEST(OrderedPiecesOnThreads, FinishInTheirOrderUpToOneThatThrows) {
    std::promise<void> secondIsDone;
    std::vector<int> finished;
    App::OrderedPieces pieces(2);
    // Waits for the work of the second piece, so the test would hang if the pieces ran one at a
    // time.
    pieces.Add([&] { secondIsDone.get_future().wait(); }, [&] { finished.push_back(1); });
    pieces.Add([&] { secondIsDone.set_value(); }, [&] { finished.push_back(2); });
    pieces.Add([] { throw std::runtime_error("broken"); }, [&] { finished.push_back(3); });
    pieces.Add([] {}, [&] { finished.push_back(4); });
    EXPECT_THROW(pieces.FinishAll(), std::runtime_error);
    // The fourth piece did its work without trouble, but stands behind the broken one and isn't
    // finished.
    EXPECT_EQ(finished, (std::vector{1, 2}));
}
