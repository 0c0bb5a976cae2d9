/*
 * Compares headers of files that differ by known lines, and checks that unreadable files are
 * reported. The pairs are made by inserting lines into generated P1/90 and P1/11 texts.
 */
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tools/compare_headers/compare_headers.h"

#include <gtest/gtest.h>

TEST(CompareHeaders, ReadsUpToTheFirstDataLine) {
    const TempFolder folder;
    const Survey::Line line = Survey::MakeLine({.shots = 2});
    const std::string p190 = Survey::P190Text(line);
    const std::string p111 = Survey::P111Text(line);
    // An odd line in both files, such as a remark or an M1 record, must not end the header, or the
    // difference behind it would be lost. The CC pair shows that a comment counts as a difference
    // just when comments aren't ignored.
    const struct {
        std::string text, inBoth, inSecond;
        bool ignoreComments, differs;
    } cases[] = {{p190, "", "H2600 more", true, true},
                 {"\xEF\xBB\xBF" + p190, "", "H2600 more", true, true},
                 {p190, "O a remark\n", "H2600 more", true, true},
                 {p111, "M1,0,1,1\n", "HC,9,9,9", true, true},
                 {p111, "", "CC,1,0,0,more", true, false},
                 {p111, "", "CC,1,0,0,more", false, true}};
    for (const auto &row : cases) {
        const std::size_t at = row.text.find('\n', 400) + 1;
        const std::string a = folder.Write("a", std::string(row.text).insert(at, row.inBoth));
        // The H9 line follows the data in the second file alone. It would appear in the result if
        // reading went on past the first data line.
        const std::string b =
            folder.Write("b", std::string(row.text).insert(at, row.inBoth + row.inSecond + '\n') + "H9 late\n");
        EXPECT_EQ(Domain::CompareP1Headers(a, b, row.ignoreComments),
                  "File 1 (<) is: " + a + "\nFile 2 (>) is: " + b + '\n' +
                      (row.differs ? "\n> " + row.inSecond : "No differences.") + "\n\n\n");
    }
}

TEST(CompareHeaders, SaysWhyAHeaderCannotBeRead) {
    const TempFolder folder;
    const std::string good = folder.Write("a", Survey::P190Text(Survey::MakeLine({.shots = 2})));
    // One file doesn't exist and the other has no content; both must give an error instead of an
    // empty header.
    for (const std::string &bad : {folder.Path("missing"), folder.Write("empty", "")}) {
        EXPECT_NE(Domain::CompareP1Headers(good, bad, true).find("were not compared"), std::string::npos);
        EXPECT_FALSE(Domain::ReadHeaderRecords({}, bad).error.empty());
    }
    EXPECT_FALSE(Domain::ReadHeaderRecords({}, good).lines.empty());
}
