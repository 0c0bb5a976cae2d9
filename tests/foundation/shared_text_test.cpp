/*
 * Checks that slices of a text block keep their characters while the block grows, is cleared,
 * replaced or moved. A slice is made from the offset that Append returns and a length.
 */
#include "foundation/shared_text.h"

#include <string>
#include <vector>

#include <gtest/gtest.h>

TEST(SharedText, KeepsItsTextWhateverBecomesOfTheBlock) {
    App::TextBlock block;
    const auto offset = block.Append("first line");
    App::SharedText first(block, offset, 5);
    block.Append(std::string(100'000, 'x')); // moves the text in memory
    EXPECT_EQ(first.View(), "first");

    const auto copy = first;
    block.Clear(); // others hold it: they keep the old text
    EXPECT_EQ(block.Size(), 0U);
    // An offset of 0 shows that the block starts afresh although first and copy still hold the old
    // characters.
    EXPECT_EQ(block.Append("second"), 0U);
    EXPECT_EQ(copy.ToString(), "first");
    block = App::TextBlock();
    first = App::SharedText("own");
    EXPECT_EQ(copy.View(), "first");
    EXPECT_EQ(first.View(), "own");

    EXPECT_TRUE(App::SharedText().IsEmpty());
    EXPECT_EQ(App::SharedText().View(), "");
    static_assert(sizeof(App::SharedText) == 16);
}

TEST(SharedText, ReusesItsMemoryOnceNobodyHoldsIt) {
    App::TextBlock block;
    block.Append(std::string(1000, 'a'));
    const auto *memory = block.View(0, 1).data();
    { const App::SharedText slice(block, 0, 10); }
    // The slice is gone by now, so the block may keep its memory and the next text must land at
    // the noted address.
    block.Clear();
    block.Append("b");
    EXPECT_EQ(block.View(0, 1).data(), memory);
}

TEST(SharedText, SurvivesMoving) {
    App::TextBlock block;
    block.Append("text");
    App::TextBlock other = std::move(block);
    EXPECT_EQ(other.View(0, 4), "text");
    block.Clear();
    EXPECT_EQ(block.Append("new"), 0U);
    EXPECT_EQ(block.View(0, 3), "new");
}
