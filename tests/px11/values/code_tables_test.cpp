/*
 * Checks the lookups that turn numeric codes of the formats into names, and the predicates that
 * sort codes into groups. Some lookups take a code alone, others also need the revision, because
 * one number can carry different names in different revisions. A code without an entry must give a
 * placeholder or an empty text, so the cases probe gaps and the ends of the ranges. Texts are
 * compared whole, spelling and spacing included.
 */
#include "px11/values/code_tables.h"
#include "px11/values/record_types.h"

#include <gtest/gtest.h>

using namespace Domain;
using enum Domain::Px11Revision;

TEST(CodeTables, NameTheCodesOfTheFormats) {
    using Type = Px11::VariantDataType;
    EXPECT_EQ(DataTypeName(Type::None), "<unknown>");
    EXPECT_EQ(DataTypeName(Type::SexagesimalDMSS), "Sexagesimal DMSS");
    // The placeholder for 6 differs from the text for None, so an undeclared code can be told from
    // a type that is not given.
    EXPECT_EQ(DataTypeName(Type(6)), "<unknown data type>");
    // The lookups share one signature, so a function pointer in the row lets a single loop call
    // them. ShotEventExtensionName knows 6 but not 7, while StandardUOMName answers 21 with an
    // empty text instead of a placeholder. The double space after "kilogram" belongs to the
    // expected text.
    const struct {
        std::string_view (*name)(int);
        int code;
        std::string_view text;
    } cases[] = {
        {FormatRefName, 0, "Common Header"},
        {StandardUOMName, 14, "kilogram  per square centimetre"},
        {StandardUOMName, 20, "millimhos/centimetre"},
        {StandardUOMName, 21, ""},
        {FormatRefName, 3, "<unknown format ref>"},
        {TimeReferenceName, 5, "BST"},
        {CSTypeName, 2, "Cartesian"},
        {ObjectAttributeName, 41, "Charge Size (kg)"},
        {PSAttributeName, 20, "Method Of Transfer With Recording System"},
        {ReceiverAttributeName, -1, "<unknown RXATTREF>"},
        {ReceiverTypeName, 12, "Autonomous Multi-component Geophone"},
        {ObservationTypeName, 5, "<unknown obs type>"},
        {ObservationTypeName, 39, "Depth relative to Sea Level"},
        {GeneralAttributeName, 8, "Sequence(s) in P1/11 file"},
        {PreplotTypeAttributeName, 63, "<unknown PPTYPEATTREF>"},
        {PreplotTypeAttributeName, 123, "Line Azimuth Increment"},
        {BinGridAttributeName, 6, "J Axis Direction/Orientation"},
        {PerimeterAttributeName, 1, "Perimeter Area"},
        {PerimeterTypeName, 6, "Merged Survey Outline"},
        {PositionRecordExtensionName, 8, "Field File Id (FFID)"},
        {PositionDataExtensionName, 21, "Number of Observations"},
        {PreplotPositionExtensionName, 2, "Source ID"},
        {EventAttributeExtensionName, 7, "Misclosure"},
        {ShotEventExtensionName, 6, "Streamer Rotation"},
        {ShotEventExtensionName, 7, "<unknown shot event ext ref>"},
        {ObservationDataExtensionName, 2, "General Measurement Quality"},
        {BinNodePositionExtensionName, 4, "Fold"},
    };
    for (const auto &[name, code, text] : cases) {
        EXPECT_EQ(name(code), text);
    }
}

TEST(CodeTables, DependOnTheRevision) {
    // Passing the wrong revision gives a plausible but different name, not a placeholder, so a
    // caller would not notice the mistake.
    EXPECT_EQ(CRSTypeName(1, Version10), "Projected");
    EXPECT_EQ(CRSTypeName(1, Version20), "Projected 2D");
    EXPECT_EQ(CRSTypeName(7, Version11), "Compound");
    EXPECT_EQ(CRSTypeName(8, Version11), "<unknown crs type>");
    EXPECT_EQ(CRSTypeName(11, Version20), "Dynamic Geocentric");
    EXPECT_EQ(ObjectTypeName(12, Version11), "Mid Point");
    EXPECT_EQ(ObjectTypeName(12, Version20), "Mean Point");
    EXPECT_EQ(ObjectTypeName(54, Version20), "<unknown obj type>");
    // Code 13 is a source in 2.0 but not in 1.1, so this predicate needs the revision just as the
    // names do.
    EXPECT_FALSE(IsSourceObjectType(13, Version11));
    EXPECT_TRUE(IsSourceObjectType(13, Version20));
    EXPECT_FALSE(IsSourceObjectType(9, Version20));
    EXPECT_TRUE(IsUserDefinedObjectType(21, Version11));
    EXPECT_FALSE(IsUserDefinedObjectType(99, Version20));
}

TEST(RecordTypes, NameRecordsAndReferences) {
    using Px11::RecordType;
    using Px11::RefType;
    // The rows below cast plain numbers to RecordType, so they hold only while the enumerators
    // keep these values.
    EXPECT_EQ(static_cast<int>(RecordType::HC_1_3_0), 21);
    EXPECT_EQ(static_cast<int>(RecordType::M6), 163);
    EXPECT_EQ(FormatPxRecordTypeLabel(RecordType::HC_0_4_0), "\"HC,0,4,0 - Client\"");
    // Outside the table both the identifier and the description are empty, which leaves the quotes
    // and the separator.
    EXPECT_EQ(FormatPxRecordTypeLabel(RecordType(164)), "\" - \"");
    EXPECT_EQ(RecordTypeIdentifier(RecordType(-1)), "");
    // The rows are the two ends of each block: 54 to 86 give 1, 87 to 154 give 2 and 155 to 163
    // give 6. Both the block up to 53 and the unknown 164 give 0, so 0 alone does not reveal an
    // unknown record.
    const struct {
        int type;
        int fileFormat;
    } formats[] = {{0, 0}, {1, 0}, {53, 0}, {54, 1}, {86, 1}, {87, 2}, {154, 2}, {155, 6}, {163, 6}, {164, 0}};
    for (const auto &[type, fileFormat] : formats) {
        EXPECT_EQ(RecordTypeFileFormat(RecordType(type)), fileFormat);
    }
    EXPECT_FALSE(IsCRSDefinitionRecordType(RecordType::HC_1_3_1));
    EXPECT_TRUE(IsCRSDefinitionRecordType(RecordType::HC_1_6_1));
    EXPECT_FALSE(IsPreplotLineRecordType(RecordType::N1_5));
    EXPECT_FALSE(IsDataRecordType(RecordType::M1));
    EXPECT_TRUE(IsDataRecordType(RecordType::D1));

    EXPECT_EQ(RefTypeName(RefType::VERREF), "VERREF");
    EXPECT_EQ(static_cast<int>(RefType::VERREF), 71);
    // A label need not follow its enumerator: RX appears in brackets, while QUALITY is dropped.
    EXPECT_EQ(RefTypeName(RefType::OBJREF_RX), "OBJREF[RX]");
    EXPECT_EQ(RefTypeName(RefType::P1TYPEREF_QUALITY), "P1TYPEREF");
    EXPECT_EQ(RefTypeName(RefType(72)), "<unknown type ref>");
}
