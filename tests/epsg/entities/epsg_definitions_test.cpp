/*
 * Checks the fixed tables and small readers around the dataset: classification names, dates, code
 * ranges, the recognition of WGS 84, parameter and method codes, and release versions. Unknown
 * input is mostly answered with an empty text or an empty date, while a calendar date that does
 * not exist throws. The expected values are written out, so a changed table entry fails here.
 */
#include "epsg/entities/epsg_codes.h"
#include "epsg/entities/epsg_definitions.h"
#include "epsg/epsg_version.h"

#include <set>
#include <stdexcept>

#include <gtest/gtest.h>

using namespace Domain::EPSG;

TEST(EpsgDefinitions, ClassificationsAreFoundByNumberAndText) {
    EXPECT_EQ(CRSKindFromName("GEOGRAPHIC 2d"), CRSKind::Geographic2D);
    // Letter case is ignored, but the whole name must match; a beginning shared by several kinds
    // is not enough.
    EXPECT_EQ(CRSKindFromName("geographic"), CRSKind::Unknown);
    EXPECT_EQ(CRSKindName(CRSKind::Derived), "derived");
    EXPECT_EQ(CRSKindName(CRSKind::Unknown), "");
    // With nine names the valid numbers are 0 to 8, so 9 is the first one past the end and must
    // not be used as an index.
    EXPECT_EQ(CRSKindName(CRSKind(9)), "");
    EXPECT_EQ(CRSKindNames().size(), 9u);
    EXPECT_EQ(CoordSysTypeName(CoordSysType::Affine), "affine");
    // The enum value serves as the index, so the names must stay in the order of the enum.
    EXPECT_EQ(CoordSysTypeNames()[int(CoordSysType::Ellipsoidal)], "ellipsoidal");
    EXPECT_EQ(UOMTypeFromName("Time"), UOMType::Time);
    EXPECT_EQ(DatumTypeName(DatumType::DynamicGeodetic), "dynamic geodetic");
    EXPECT_EQ(CoordOpTypeFromName("concatenated operation"), CoordOpType::ConcatenatedOperation);
    EXPECT_EQ(CoordOpTypeFromName("point motion operation"), CoordOpType::PointMotionOperation);
    EXPECT_EQ(EntityTypeName(EntityType::Usage), "Usage");
    EXPECT_EQ(EntityTypeName(EntityType(17)), "");
    EXPECT_EQ(EntityTypeName(EntityType(-1)), "");
    EXPECT_EQ(EntityTypeShortName(EntityType::CoordRefSys), "CRS");
    EXPECT_EQ(EntityTypeShortName(EntityType::PrimeMeridian), "PM");
}

TEST(EpsgDefinitions, DatesAreReadAndWritten) {
    const auto date = [](int year, int month, int day) { return App::DateTime::Encode(year, month, day); };
    EXPECT_EQ(ParseEpsgDate("1999-12-31"), date(1999, 12, 31));
    EXPECT_EQ(ParseEpsgDate("1999/12/31"), date(1999, 12, 31));
    EXPECT_EQ(ParseEpsgDate("2021"), date(2021, 1, 1));
    // An empty text is not an error but reads as 1 January of the year 1.
    EXPECT_EQ(ParseEpsgDate(""), date(1, 1, 1));
    EXPECT_THROW(ParseEpsgDate("2021-02-30"), std::invalid_argument);
    // The time of day is cut off and not rounded: one second before midnight still belongs to 5
    // March.
    EXPECT_EQ(FormatEpsgDate(App::DateTime::Encode(2024, 3, 5, 23, 59, 59)), "2024-03-05");
    EXPECT_EQ(FormatEpsgDate({}), "");
}

TEST(EpsgDefinitions, CodesTellTheDatasetFromTheUser) {
    // The sign does not count, so -5 passes like 5. The dataset's codes end at 32999 and go on
    // from 60000001 to 69999999; the second list tries the neighbours just outside these bounds.
    for (const int code : {1, -5, 32999, 60000001, 69999999}) {
        EXPECT_TRUE(IsEpsgCode(code)) << code;
    }
    for (const int code : {0, 33000, 59999999, 60000000, 70000000}) {
        EXPECT_FALSE(IsEpsgCode(code)) << code;
    }
}

TEST(EpsgDefinitions, WGS84IsKnownByCodeAndName) {
    EXPECT_TRUE(IsWGS84(4326, ""));
    // A known code settles the matter, whatever the name says.
    EXPECT_TRUE(IsWGS84(4979, "anything"));
    // One separator may stand between letters and digits, or none, and a single digit in brackets
    // may follow.
    for (const char *name : {"WGS84", "wgs 84", "WGS-84", "WGS_84 (0)", "WGS/84", "WGS\\84 (9)"}) {
        EXPECT_TRUE(IsWGS84(0, name)) << name;
    }
    // Code 4258 is not a WGS 84 code, so the name has to decide. Two spaces, a space after the
    // bracket, or a realization such as G730 are enough to refuse it.
    for (const char *name : {"", "WGS", "WGS 84 (G730)", "WGS 84 (3) ", "WGS 84 / UTM zone 31N", "WGS  84", "WGS 72"}) {
        EXPECT_FALSE(IsWGS84(4258, name)) << name;
    }
}

TEST(EpsgCodes, ParametersHaveNamesAndUnits) {
    EXPECT_EQ(ParameterNameFromCode(1040), "Rate of change of X-axis translation");
    // The two spaces belong to the stored name, and the comparison is exact.
    EXPECT_EQ(ParameterNameFromCode(8658), "longitude difference  file");
    EXPECT_EQ(ParameterNameFromCode(8833), "Longitude of origin");
    // 8603 and 8625 lie between codes that have names, so the numbering has gaps.
    for (const int unknown : {8603, 8625, 0, -1, 9999}) {
        EXPECT_EQ(ParameterNameFromCode(unknown), "") << unknown;
    }
    const struct {
        int parameter;
        int unit;
    } cases[] = {{8805, 9201}, {8801, 9108}, {8813, 9107}, {8611, 9202}, {8609, 9104},
                 {8740, 9102}, {8741, 1024}, {8639, 9203}, {8832, 9108}, {8656, 0}};
    for (const auto &[parameter, unit] : cases) {
        EXPECT_EQ(ParameterDefaultUOMCode(parameter), unit) << parameter;
    }
    EXPECT_TRUE(IsLatitudeParameterCode(8832));
    EXPECT_TRUE(IsLongitudeParameterCode(8833));
    EXPECT_FALSE(IsLatitudeParameterCode(8833));
}

TEST(EpsgCodes, MethodLists) {
    // A set drops duplicates, so the sizes checked below count distinct codes.
    const auto toSet = [](std::span<const int> codes) { return std::set<int>(codes.begin(), codes.end()); };
    const std::set<int> conversions = toSet(ConversionMethodCodes());
    const std::set<int> transformations = toSet(TransformationMethodCodes());
    EXPECT_EQ(conversions.size(), 57u);
    EXPECT_EQ(transformations.size(), 114u);
    EXPECT_EQ(toSet(SupportedMethodCodes()).size(), 45u);
    // Pins the order of the list as well as its content: 17 codes stand before 1031, which equals
    // the 45 supported methods less the 28 transformations.
    EXPECT_EQ(SupportedMethodCodes()[17], 1031);
    EXPECT_EQ(SupportedTransformationMethodCodes().size(), 28u);
    for (const int code : SupportedProjectionMethodCodes()) {
        EXPECT_TRUE(conversions.contains(code)) << code;
    }
    for (const int code : SupportedTransformationMethodCodes()) {
        // Compares two booleans: 1035 and 1038 are supported without being in the list of
        // transformation methods, and each other code must be in it.
        EXPECT_EQ(transformations.contains(code), code != 1035 && code != 1038) << code;
        EXPECT_FALSE(conversions.contains(code)) << code;
    }
    EXPECT_TRUE(IsBinGridMethod(1049));
    EXPECT_FALSE(IsBinGridMethod(9624));
    EXPECT_TRUE(UsesCoordDiffUnits(9651));
    EXPECT_FALSE(UsesCoordDiffUnits(9606));
}

TEST(EpsgVersion, ReleasesAndTheirOrder) {
    EXPECT_EQ(EPSGVersionDate("10.001"), App::DateTime::Encode(2020, 9, 17));
    EXPECT_EQ(EPSGVersionDate("12.047"), App::DateTime::Encode(2026, 1, 6));
    // The release is looked up by its exact text, so even a leading space finds nothing.
    for (const char *unknown : {" 10.001", "8.2A", "9.8.10", ""}) {
        EXPECT_TRUE(EPSGVersionDate(unknown).IsNone()) << unknown;
    }
    // Each entry must rank below the next. A year is not taken for a major version, so "of 2012"
    // comes before 8.2a and "Dataset 2012 9" counts as version 9. Parts compare as numbers, since
    // as text "9.99.99" would come after "10.082".
    const char *rising[] = {"of 2012", "8.2a", "Dataset 2012 9", "9.8.15", "9.99.99", "v10.001", "10.082", "11.0"};
    for (std::size_t i = 1; i < std::size(rising); ++i) {
        EXPECT_LT(FullVersion(rising[i - 1]), FullVersion(rising[i])) << rising[i];
    }
    // Text around the version is ignored, 082 equals 82, and a third part that is not given counts
    // as 0.
    EXPECT_EQ(FullVersion("EPSG 10.082 (beta)"), FullVersion("10.82.0"));
    // A part too large for an int becomes 0 instead of overflowing.
    EXPECT_EQ(FullVersion("10.99999999999.3").minor, 0);
}
