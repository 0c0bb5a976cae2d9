/*
 * Checks how a version number maps to a revision and back, which predicates hold for each
 * revision, and which descriptions match the source codes 37 to 39.
 */
#include "px11/values/px11_revision.h"

#include <gtest/gtest.h>

using namespace Domain;

TEST(Px11Revision, FollowsFromTheVersionOfTheFile) {
    const struct {
        double version;
        Px11Revision revision;
        bool is11OrLater, is1, is2;
    } cases[] = {
        {1.0, Px11Revision::Version10, false, true, false},
        {1.1, Px11Revision::Version11, true, true, false},
        {2.0, Px11Revision::Version20, true, false, true},
    };
    for (const auto &[version, revision, is11OrLater, is1, is2] : cases) {
        EXPECT_EQ(Px11VersionToRevision(version), revision);
        EXPECT_EQ(Px11RevisionToVersion(revision), version);
        EXPECT_EQ(IsPx11Version11OrLater(revision), is11OrLater);
        EXPECT_EQ(IsPx11Version1(revision), is1);
        EXPECT_EQ(IsPx11Version2(revision), is2);
    }
    // A number that names no known version, be it 0 or 1.2, counts as 2.0, so converting back does
    // not return the original number.
    EXPECT_EQ(Px11VersionToRevision(0), Px11Revision::Version20);
    EXPECT_EQ(Px11VersionToRevision(1.2), Px11Revision::Version20);
}

TEST(Px11Revision, KnowsFurtherSourceTypes) {
    EXPECT_TRUE(MatchesSourceTypeCode(37, "Air Gun SOURCE"));
    EXPECT_TRUE(MatchesSourceTypeCode(38, "sparker source"));
    EXPECT_TRUE(MatchesSourceTypeCode(39, "boomer source"));
    // Case is ignored, but the text must match whole: one trailing blank is enough to fail, as is
    // the right wording under a neighbouring code.
    EXPECT_FALSE(MatchesSourceTypeCode(37, "air gun source "));
    EXPECT_FALSE(MatchesSourceTypeCode(38, "air gun source"));
    EXPECT_FALSE(MatchesSourceTypeCode(40, "boomer source"));
}
