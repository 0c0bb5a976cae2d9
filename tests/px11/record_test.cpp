/*
 * Checks how one line of text becomes a record with typed entities. The factory picks the record
 * type from the start of the line, and EntitiesOf then gives the entities under that type, one for
 * most lines and one per receiver for an R1 line. Tests look at the error report first, then at
 * the fields.
 */
#include "px11/entities_hc.h"
#include "px11/entities_p1.h"
#include "px11/record_factory.h"

#include <gtest/gtest.h>

using namespace Domain;
using namespace Domain::Px11;

namespace {

const std::string CRSLine =
    "HC,1,3,0,CRS Number/EPSG Code/Name/Source,1,32631,WGS 84 / UTM zone 31N,9.8,2020:01:01,EPSG,";
const std::string FirstReceiver = "R1,0,L1001P1001,L1001,1001,1001,1,2024:05:01:01:02:03.123456,11,S01,1,1,505281.4,"
                                  "6706623.9,8.1,60.49571610,3.09612838,,,,,,,,,,";

} // namespace

TEST(PxRecord, FillsTheEntityOfItsType) {
    const auto record = PxRecordFactory().CreateRecord(CRSLine, 7);
    EXPECT_EQ(record->ErrorReport(), std::vector<std::string>());
    const auto *entities = record->EntitiesOf<HC_CoordinateReferenceSystemImplicitIdentification>();
    // The assertion ends the test before front() could be called on a null or empty list.
    ASSERT_TRUE(entities && entities->size() == 1);
    const auto &crs = entities->front();
    EXPECT_EQ(crs.CRSNumber, 1);
    EXPECT_EQ(crs.GetRefNumber(), 32631);
    EXPECT_EQ(crs.CRSName, "WGS 84 / UTM zone 31N");
    EXPECT_EQ(crs.EPSGDatabaseDate, App::DateTime::Encode(2020, 1, 1));
    EXPECT_EQ(crs.RecordLine.Text(), CRSLine);
    EXPECT_EQ(&crs.RecordLine.Text(), &record->Line().Text()); // shared, not copied
    EXPECT_EQ(crs.LineNumber, 7);
}

TEST(PxRecord, HasAnEntityPerReceiver) {
    // The line has 27 fields plus one group of 10. The group carries no second set of coordinates:
    // after 8.2 come the four error values, so B1 stays unset and 4 is the vertical axis.
    const auto record = PxRecordFactory().CreateRecord(FirstReceiver + ",2,505281.5,6706611.4,8.2,1,2,3,4,5;6,7", 1);
    EXPECT_EQ(record->ErrorReport(), std::vector<std::string>());
    const auto *receivers = record->EntitiesOf<P1_ReceiverPositionRecord>();
    ASSERT_TRUE(receivers && receivers->size() == 2);
    const auto &second = (*receivers)[1];
    EXPECT_EQ(second.ObjectShortName, "S01");
    EXPECT_EQ(second.ReceiverGroupNumber.GetText(), "2");
    EXPECT_EQ(second.CoordinateA3.GetText(), "8.2");
    EXPECT_FALSE(second.CoordinateB1.IsSet());
    EXPECT_EQ(second.ErrorEllipseVerticalAxis.GetText(), "4");
    EXPECT_EQ(second.AdditionalQualityMeasures.values.size(), 2u);
    EXPECT_EQ(second.AdditionalDataFields.ToText(), "7");
}
