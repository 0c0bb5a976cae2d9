/*
 * Runs a complete P6/11 header through the record checks and expects silence, then spoils one
 * value at a time and expects exactly one finding. The header consists of the common records, less
 * some HC records and switched to the P6 format, followed by the P6 records below. A bin node
 * record has a meaning only after that header, since the H6 definitions fix its coordinate systems
 * and extension fields, so the header is built first.
 */
#include "px11/entities/entities_p6.h"
#include "tests/px11/checked_header.h"

#include <algorithm>

#include <gtest/gtest.h>

using namespace Domain;
using namespace Domain::Px11;

namespace {

using Texts = std::vector<std::string>;

// The numbers refer to each other: H6,1,0,0 gives record type 1 the CRS 6 and 1 and declares one
// extension field, which BinNode fills with 60. The perimeter also declares one, filled by the
// 85.5 that ends M6.
constexpr std::string_view P6Records = R"(
2:C6,1,0,0,Origin as agreed, not as planned
H6,0,0,0,File Contents Description,Bin grid of the survey,
H6,0,1,0,Processing Details,From the corners
H6,0,2,0,Receiver Groups Per Shot,1,600,,
H6,1,0,0,Bin Node Position Record Definition,1,6,1,1,4;;Fold;4
H6,2,0,0,Survey Perimeter Definition,1,Full fold,4,2,1,Data Extent,1,1;;Water Depth;1
H6,3,0,0,I Axis Name,1,6,Inline,,
H6,3,0,0,Bin Width,100,6,12.5,1,metre
M6,0,1,1,1,1,500000,6700000,0,60.4,3,,85.5
)";
constexpr std::string_view BinNode = "B6,0,1,1001,2002,,505231.4,6707123.9,,60";

// The records of all formats, without those of the survey's equipment and companies.
std::string CompleteHeader() {
    std::string header;
    for (const std::string_view line : Utils::SplitString(CommonHeader, '\n', true)) {
        // Looks anywhere in the line, so a version prefix such as 2: doesn't hide the record.
        const bool isLeftOut = std::ranges::any_of(
            std::initializer_list<std::string_view>{"HC,2,", "HC,0,2", "HC,0,5", "HC,0,6", "HC,0,7"},
            [line](std::string_view start) { return line.find(start) != std::string_view::npos; });
        header.append(isLeftOut ? "" : line) += '\n';
    }
    // GP P1,1, is the shared end of OGP P1,1, and IOGP P1,1, so one text serves both spellings.
    return Utils::ReplaceText(header, "GP P1,1,", "GP P6,6,").append(P6Records);
}

} // namespace

TEST(P6Checks, PassACompleteFile) {
    for (const auto revision : {Px11Revision::Version10, Px11Revision::Version11, Px11Revision::Version20}) {
        SCOPED_TRACE(static_cast<int>(revision));
        CheckedHeader header(CompleteHeader(), revision, true, 6);
        EXPECT_EQ(header.Findings(), Texts());
        PxRecord &record = header.Check(BinNode);
        EXPECT_EQ(record.ErrorReport(), Texts());

        const P6_BinNodePositionRecord &node = record.EntitiesOf<P6_BinNodePositionRecord>()->front();
        EXPECT_EQ(node.CoordinateA2.GetValue(), 2002);
        EXPECT_EQ(node.CoordinateB1.GetValue(), 505231.4);
        EXPECT_EQ(node.RecordExtensionFields.values[0].GetValue(), 60);
        ASSERT_EQ(header.All<P6_SurveyPerimeterPositions>().size(), 1u);
        EXPECT_EQ(header.All<P6_SurveyPerimeterPositions>()[0].CoordinateA3.GetValue(), 0);
        // I Axis Name has no unit and stays text; Bin Width refers to unit 1 and becomes the
        // number 12.5.
        EXPECT_EQ(header.All<P6_BinGridAttributes>()[0].AttributeValue.GetDataType(), VariantDataType::Text);
        EXPECT_EQ(header.All<P6_BinGridAttributes>()[1].AttributeValue.GetValue(), 12.5);
        // The C6 comment has the prefix 2:, and the bool converts to a size of 1 or 0.
        EXPECT_EQ(header.All<P6_P6SpecificHeaderComment>().size(), revision == Px11Revision::Version20);
    }
}

TEST(P6Checks, FindOneFault) {
    // In the third row the new text is a whole extra perimeter definition, number 2 with the
    // undefined CRS 9. It goes before the valid one, which stays intact for its M6 record.
    const struct {
        std::string_view text, by, finding;
    } changes[] = {
        {"Receiver Groups Per Shot,1,600", "Level of significance,3,5",
         "Reference ATTREF 3 Level of significance is not allowed in P6/11 files"},
        {"Definition,1,6,1,1,4;;Fold", "Definition,1,6,1,1,4;;Folds",
         "Reference Bin Node Position Record Extension Field Identifier 4 name:\n    expected: \"Fold\"\n    found:    "
         "\"Folds\""},
        {"H6,2,0,0,", "H6,2,0,0,Survey Perimeter Definition,2,Gap,9,2,1,Data Extent,0\nH6,2,0,0,",
         "Reference CRSREF value 9 is not defined"},
        {"4,2,1,Data Extent", "4,2,2,Data Extent",
         "Reference PERIMETER TYPE 2 name:\n    expected: \"Total Coverage\"\n    found:    \"Data Extent\""},
        {"I Axis Name,1", "I Axis Name,4",
         "Reference BINGRIDATTREF 4 name:\n    expected: \"J Axis Name\"\n    found:    \"I Axis Name\""},
        {"6700000,0,60.4", "6700000,,60.4",
         "Field 9 \"CRS A Coordinate 3\"  is not given but the referenced CRS requires it"},
        {"3,,85.5", "3,,85.5;1", "1 additional fields expected but 2 given"},
    };
    for (const auto &[text, by, finding] : changes) {
        SCOPED_TRACE(by);
        const CheckedHeader header(Replace(CompleteHeader(), text, by), Px11Revision::Version11, true, 6);
        EXPECT_EQ(header.Findings(), Texts{std::string(finding)});
    }
    // Here the header is intact and the data record is wrong: the 5 lands in field 6, counted from
    // 1 with B6 as the first.
    CheckedHeader header(CompleteHeader(), Px11Revision::Version11, true, 6);
    EXPECT_EQ(header.Check(Replace(std::string(BinNode), "2002,,", "2002,5,")).ErrorReport(),
              Texts{"Field 6 \"CRS A Coordinate 3\"  is given but the referenced CRS only has 2 dimensions"});
}
