/*
 * Fills a header's record lists by hand and checks the lookups over them. All gives a reference to
 * the list of one record type, so what is changed through it is seen by the Find methods. Numbers
 * occur twice in several lists to show which record answers, and after Clear nothing may be found.
 */
#include "px11/entities/entities_hc.h"
#include "px11/header.h"

#include <gtest/gtest.h>

using namespace Domain;
using namespace Domain::Px11;

TEST(Px11Header, AnswersFromTheFirstRecordWithANumber) {
    Px11Header header;
    auto &names = header.All<HC_CoordinateReferenceSystemImplicitIdentification>();
    names.resize(2);
    names[0].CRSNumber = names[1].CRSNumber = 4;
    names[0].CRSName = "first";
    auto &details = header.All<HC_CoordinateReferenceSystemDetails_ExplicitDefinition>();
    details.resize(2);
    details[0].CRSNumber = 3;
    details[0].CRSTypeCode = 1;
    details[1].CRSNumber = 4;
    // Type code 7 makes CRS 4 a compound one; CRS 3 with code 1 isn't.
    details[1].CRSTypeCode = 7;
    auto &horizontal = header.All<HC_CompoundCRSHorizontalCRSIdentification>();
    horizontal.resize(2);
    horizontal[0].CompoundCRSNumber = horizontal[1].CompoundCRSNumber = 4;
    horizontal[0].HorizontalCRSNumber = 1;
    horizontal[1].HorizontalCRSNumber = 2;

    EXPECT_EQ(header.FindCRSName(4), "first");
    // Comparing addresses proves that the record in the list is returned and not a copy. Resizing
    // the list could make such a pointer invalid.
    EXPECT_EQ(header.FindImplicitCRS(4), &names[0]);
    EXPECT_TRUE(header.IsCompoundCRS(4));
    EXPECT_FALSE(header.IsCompoundCRS(3));
    EXPECT_EQ(header.FindCompoundHorizontalCRSNumber(4), 1);
    // No vertical record was added, and 0 means not found.
    EXPECT_EQ(header.FindCompoundVerticalCRSNumber(4), 0);

    auto &objects = header.All<HC_ObjectSummaryInformation>();
    objects.resize(2);
    objects[0].ObjectReferenceNumber = objects[1].ObjectReferenceNumber = 5;
    EXPECT_EQ(header.GetObjectSummary(5), &objects[1]); // here the last one counts

    header.Clear();
    EXPECT_EQ(header.FindCRSName(4), "");
    EXPECT_EQ(header.GetObjectSummary(5), nullptr);
    EXPECT_EQ(header.FindCoordinateSystemDimension(4), 0);
    // Without an identification record the revision is 1.1. The mere presence of a v2 record, even
    // an empty one, makes it 2.0.
    EXPECT_EQ(header.FormatRevision(), Px11Revision::Version11);
    header.All<HC_FileIdentificationRecordv2>().emplace_back();
    EXPECT_EQ(header.FormatRevision(), Px11Revision::Version20);
}
