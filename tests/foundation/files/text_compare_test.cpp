/*
 * Compares short texts and small files and checks the exact listing, in which "<" marks a line of
 * the first text and ">" one of the second.
 */
#include "foundation/files/text_compare.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

using namespace Utils;

namespace {

TEST(TextCompare, ListsDifferences) {
    // A blank line opens a run of differences while both texts still have lines; what is left once
    // one text has ended follows without it. So "C" against "D" at the end gives one blank line,
    // not two.
    const struct {
        const char *first, *second, *listing;
    } cases[] = {
        {"", "", "No differences.\n"},
        {"A\r\nB\r\n", "A\nB", "No differences.\n"},
        {"A\rB\n\rC", "A\nB\n\nC\n", "No differences.\n"},
        {"A\nB\nC\n", "A\nX\nB\nC\n", "\n> X\n"},
        {"A\nB\nC\n", "A\nC\n", "\n< B\n"},
        {"A\nB\nC\n", "A\nB\nD\n", "\n< C\n> D\n"},
        {"A\nB\nC\nD\nE\n", "A\nX\nY\nC\nD\nE\n", "\n< B\n\n> X\n> Y\n"},
        {"A\nB\n", "A\nB\nC\n", "> C\n"},
        {"A\nB\nC\n", "A\nB\n", "< C\n"},
        {"", "A\n", "> A\n"},
        {"a\n", "A\n", "\n< a\n> A\n"},
        // The second "B" counts, since the line after it fits too; so "X" is nearer.
        {"B\nC\nD\nX\nE\n", "X\nE\nB\nN\nB\nC\n", "\n> X\n> E\n> B\n> N\n< D\n< X\n< E\n"},
        // Both lines are found further on: the one that is nearer goes first.
        {"1\n2\n3\n4\n5\n", "3\n4\n1\n2\n5\n", "\n< 1\n< 2\n\n> 1\n> 2\n"},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(CompareTexts(c.first, c.second), c.listing) << c.first << "against\n" << c.second;
    }
}

TEST(TextCompare, LooksAheadNoFurtherThan2001Lines) {
    std::string inserted;
    for (int i = 0; i < 2001; ++i) {
        inserted += "new " + std::to_string(i) + "\n";
    }
    // "B" now lies exactly 2001 lines ahead and is still found, so nothing counts as removed. The
    // extra line below makes it 2002, and "B" is listed as missing at once.
    const std::string found = CompareTexts("A\nB\nC\n", "A\n" + inserted + "B\nC\n");
    EXPECT_EQ(found.find('<'), std::string::npos);
    const std::string notFound = CompareTexts("A\nB\nC\n", "A\none more\n" + inserted + "B\nC\n");
    EXPECT_EQ(notFound.substr(0, 5), "\n< B\n");
}

TEST(TextCompare, ReadsFiles) {
    const TempFolder folder;
    const std::string first = folder.Write("first", "A\n");
    std::string listing = "old";
    EXPECT_FALSE(CompareTextFiles(first, folder.Path("missing"), listing));
    // A failed comparison must leave the caller's listing as it was; a successful one replaces it.
    EXPECT_FALSE(CompareTextFiles("", "", listing));
    EXPECT_EQ(listing, "old");
    EXPECT_TRUE(CompareTextFiles(first, folder.Write("second", "A\r\nB\r\n"), listing));
    EXPECT_EQ(listing, "> B\n");
}

} // namespace
