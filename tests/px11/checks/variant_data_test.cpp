/*
 * Exercises the store that holds data types, CRS numbers and time references for later records. A
 * look-up that fails returns None or 0 and may add a finding. Taking the findings empties the
 * list, so each comparison sees only what was added since the one before.
 */
#include "px11/checks/variant_data.h"

#include <gtest/gtest.h>

using namespace Domain;
using Domain::Px11::NullInteger;
using Domain::Px11::VariantDataType;

TEST(PxRecordsVariantData, ReportsWhatTheHeaderDoesntDefine) {
    PxRecordsVariantData types;
    const auto findings = [&] {
        std::vector<std::string> texts;
        types.TakeFindings(texts);
        return texts;
    };
    using Texts = std::vector<std::string>;

    // A blank number and an unknown one both give None but have different findings.
    EXPECT_EQ(types.UnitDataType.Get(NullInteger), VariantDataType::None);
    EXPECT_EQ(types.UnitDataType.Get(7), VariantDataType::None);
    EXPECT_EQ(types.PositionRecordCRS.Get(NullInteger, 1), 0);
    EXPECT_EQ(types.MagneticVariationType.Get(), VariantDataType::None);
    // GetIfSet is the look-up for things a header may leave out: it adds no finding. The default
    // vessel TRS below is silent too.
    EXPECT_EQ(types.StreamerSteeringAngularOffsetType.GetIfSet(), VariantDataType::None);
    EXPECT_EQ(types.GetMagneticVariationCRS(), 0);
    EXPECT_EQ(types.GetDefaultVesselTRS(), 0);
    EXPECT_EQ(findings(),
              Texts({"UNITREF is blank", "Cannot find data type for UNITREF 7",
                     "Cannot find CRSREF for position record type <blank>",
                     "Cannot find data type for magnetic variation", "Cannot find CRSREF for magnetic variation"}));

    types.UnitDataType.Set(7, VariantDataType::Integer);
    // A second Set replaces the first without a finding.
    types.UnitDataType.Set(7, VariantDataType::FloatingPoint);
    EXPECT_EQ(types.UnitDataType.Get(7), VariantDataType::FloatingPoint);
    types.PositionRecordCRS.Set(1, 2, 5);
    EXPECT_EQ(types.PositionRecordCRS.Get(1, 2), 5);
    // The CRS is kept under both numbers, so 5 for the pair 1 and 2 doesn't answer for 1 and 1.
    EXPECT_EQ(types.PositionRecordCRS.Get(1, 1), 0);
    EXPECT_EQ(findings(), Texts({"Cannot find CRSREF for position record type 1"}));

    // The wrong type is reported but kept, so points can still be read as dates.
    types.SetPreplotPointNumberType(VariantDataType::DateAndTime);
    EXPECT_EQ(types.PreplotPointNumberType.Get(), VariantDataType::DateAndTime);
    EXPECT_EQ(findings(), Texts({"Expected numeric data type for preplot number, but was Date and Time"}));

    // Text is silently turned into a number type.
    types.SetPreplotPointNumberType(VariantDataType::Text);
    EXPECT_EQ(types.PreplotPointNumberType.Get(), VariantDataType::FloatingPoint);
    EXPECT_EQ(findings(), Texts());

    types.SetVesselTRS(1, 3);
    types.SetVesselTRS(2, 4);
    // With two vessels set, the default is the 3 of vessel 1.
    EXPECT_EQ(types.GetDefaultVesselTRS(), 3);
    EXPECT_EQ(types.GetVesselTRS(2), 4);
}

TEST(PxRecordsVariantData, KnowsTheTypesOfCoordinates) {
    PxRecordsVariantData types;
    types.CRSDimension.Set(1, 2);
    types.SetCRSCoordinateDataType(1, 1, VariantDataType::FloatingPoint);
    types.SetCRSCoordinateDataType(1, 4, VariantDataType::Integer);
    EXPECT_EQ(types.GetCRSCoordinateDataType(1, 1), VariantDataType::FloatingPoint);
    EXPECT_EQ(types.GetCRSCoordinateDataType(1, 3), VariantDataType::None); // 2D: nothing is missing
    std::vector<std::string> findings;
    types.TakeFindings(findings);
    EXPECT_TRUE(findings.empty());
    // Axis 2 lies within the two dimensions and has no type, so it is reported, unlike axis 3
    // above. CRS 9 already fails on its dimensions.
    types.GetCRSCoordinateDataType(1, 2);
    types.GetCRSCoordinateDataType(9, 1);
    types.TakeFindings(findings);
    EXPECT_EQ(findings, std::vector<std::string>({"Cannot find data type for CRSREF 1 coord order 2",
                                                  "Cannot find dimensions for CRSREF 9"}));
}
