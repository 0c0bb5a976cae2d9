/*
 * Exercises the two stores that record checks share, one for reference numbers, names and rules,
 * the other for data types. Many calls both return whether a value passed and note a finding as
 * text, so the tests look at both. Findings pile up until they are taken, which is why the
 * expected texts stand in the order of the calls. Definitions, by contrast, stay for the whole
 * test, and later steps build on earlier ones.
 */
#include "px11/checks/ref_data.h"
#include "px11/checks/variant_data.h"

#include <gtest/gtest.h>

using namespace Domain;
using namespace Domain::Px11;
using enum Domain::Px11::RefType;

namespace {

using Texts = std::vector<std::string>;

class RefData : public testing::Test {
  protected:
    // What was found since the last call.
    Texts Findings() {
        // Starts with an empty list on each call. Findings of refs come before those of types,
        // whatever the order in which they arose.
        Texts findings;
        refs.TakeFindings(findings);
        types.TakeFindings(findings);
        return findings;
    }

    // The 1 is the format number of a P1 file; a test that needs P6 rules makes its own object
    // with 6.
    PxRecordsRefData refs{1};
    PxRecordsVariantData types;
};

// Builds the text of an extension field definition: identifier 1, no parameter, a name and the
// unit. Definition(0) gives "1;;Water Depth;0".
REFDefinition Definition(int unit) { return REFDefinition("1;;Water Depth;" + std::to_string(unit)); }

} // namespace

TEST_F(RefData, KnowsTheCodesOfTheFileVersion) {
    EXPECT_TRUE(refs.CheckReference(DATATYPEREF, 4));
    EXPECT_FALSE(refs.CheckReference(DATATYPEREF, 5));
    EXPECT_TRUE(refs.CheckReference(OBSTYPEREF, 100)); // the user's own
    // The last argument false asks without leaving a finding, so only DATATYPEREF 5 appears in the
    // list below.
    EXPECT_FALSE(refs.CheckReference(CRSTYPEREF, 8, false));
    EXPECT_EQ(Findings(), Texts({"Reference DATATYPEREF value 5 is not defined"}));
    refs.SetFormatVersion(2.0);
    refs.SetFormatVersion(2.0); // an identification record that is there twice
    // The same code 8 was refused above; the codes that count as known depend on the version set
    // at the time of the call.
    EXPECT_TRUE(refs.CheckReference(CRSTYPEREF, 8));
    EXPECT_EQ(refs.Revision(), Px11Revision::Version20);
    EXPECT_EQ(Findings(), Texts());
}

TEST_F(RefData, JoinsRangesOfNumbers) {
    // The third range lies inside the first and adds nothing. The fifth, 35 to 55, overlaps 30 to
    // 40 and 50 to 60 and closes the gap between them, so 10 to 20 and 30 to 60 remain.
    refs.AddReferences({GROUPREF, 10, 20});
    refs.AddReferences({GROUPREF, 30, 40});
    refs.AddReferences({GROUPREF, 12, 13});
    refs.AddReferences({GROUPREF, 50, 60});
    refs.AddReferences({GROUPREF, 35, 55});
    // Another kind of reference with a number from the gap between 20 and 30: it must not turn up
    // among the GROUPREF numbers.
    refs.AddReferences({GUNREF, 22, 22});
    std::vector<int> defined;
    for (int number = 0; number < 70; ++number) {
        if (refs.CheckReference(GROUPREF, number, false)) {
            defined.push_back(number);
        }
    }
    // 10 to 20 are 11 numbers and 30 to 60 are 31, as both ends count. Index 10 therefore holds
    // the last of the first range and index 11 the first of the second.
    EXPECT_EQ(defined.size(), 11u + 31u);
    EXPECT_EQ(defined.front(), 10);
    EXPECT_EQ(defined[10], 20);
    EXPECT_EQ(defined[11], 30);
    EXPECT_EQ(defined.back(), 60);
    EXPECT_TRUE(refs.CheckReference(GUNREF, 22));
}

TEST_F(RefData, RefusesRecordsOfOtherFormats) {
    // The common header records and the file's own P records pass; a record of the P2 format does
    // not.
    EXPECT_TRUE(refs.CheckRecordFileType(RecordType::HC_2_3_0));
    EXPECT_TRUE(refs.CheckRecordFileType(RecordType::P1));
    EXPECT_FALSE(refs.CheckRecordFileType(RecordType::H2_0_0_0));
    EXPECT_EQ(Findings(), Texts({"File format is P111 but this record is from P211"}));
    // Being a common header record isn't enough in a P6 file: HC,1,3,0 passes, but HC,0,2,0 is
    // refused with a text of its own.
    PxRecordsRefData binGrid(6);
    EXPECT_TRUE(binGrid.CheckRecordFileType(RecordType::HC_1_3_0));
    EXPECT_FALSE(binGrid.CheckRecordFileType(RecordType::HC_0_2_0));
    Texts findings;
    binGrid.TakeFindings(findings);
    EXPECT_EQ(findings, Texts({"Header record \"HC,0,2,0: Survey Description\" is not allowed in P6/11 files"}));
}

TEST_F(RefData, FindsUsesWithoutDefinition) {
    refs.DefineReference(CRSREF, 5);
    // The second definition is reported, yet the number stays defined and passes the check further
    // down.
    refs.DefineReference(CRSREF, 5);
    EXPECT_EQ(Findings(), Texts({"Reference CRSREF value 5 already defined"}));
    EXPECT_TRUE(refs.CheckReference(CRSREF, 5));
    // A blank is a fault for a mandatory reference and fine for an optional one.
    EXPECT_FALSE(refs.CheckReference(CRSREF, NullInteger));
    EXPECT_TRUE(refs.CheckOptionalReference(CRSREF, NullInteger));
    // The list is checked to its end: 5 passes, and 6 and 7 each get a finding.
    EXPECT_FALSE(refs.CheckReferenceList(CRSREF, std::vector<std::int32_t>{5, 6, 7}));
    EXPECT_EQ(Findings(), Texts({"Reference CRSREF is blank", "Reference CRSREF value 6 is not defined",
                                 "Reference CRSREF value 7 is not defined"}));

    refs.AddReference(GUNREF, 3);
    // 3 is known only as a GUNREF, which is enough. When neither kind has the number, one finding
    // names both.
    EXPECT_TRUE(refs.CheckReferenceInEither(GROUPREF, GUNREF, 3));
    EXPECT_TRUE(refs.CheckOptionalReferenceInEither(GROUPREF, GUNREF, NullInteger));
    EXPECT_FALSE(refs.CheckReferenceInEither(GROUPREF, GUNREF, 4));
    EXPECT_EQ(Findings(), Texts({"References GROUPREF and GUNREF do not contain value 4"}));

    refs.DefineUniqueTextReference(OBJNAME, "S01");
    refs.DefineUniqueTextReference(OBJNAME, "S01");
    // S01 passes in spite of its double definition. The other two fail, s01 because upper and
    // lower case count here, and the empty text as a blank.
    EXPECT_FALSE(refs.CheckTextReferenceList(OBJNAME, Texts{"S01", "s01", ""}));
    EXPECT_EQ(Findings(), Texts({"OBJNAME \"S01\" is not unique (not mandatory but recommended)",
                                 "Reference OBJNAME value s01 is not defined", "Reference OBJNAME is blank"}));
}

TEST_F(RefData, ComparesTheNamesOfCodes) {
    refs.SetFormatVersion(2.0);
    // An empty finding means that the name must pass. The rows show how far a name may differ:
    // "utc" passes for "UTC", but a space at the end does not. A longer text passes for ATTREF 2,
    // and codes such as ATTREF 100 take whatever name the file gives.
    const struct {
        RefType kind;
        int code;
        const char *name;
        const char *finding = "";
    } cases[] = {
        {TIMEREF, 1, "utc"},
        {TIMEREF, 1, "UTC ", "Reference TIMEREF 1 name:\n    expected: \"UTC\"\n    found:    \"UTC \""},
        {CSTYPEREF, 2, "", "Reference CSTYPEREF 2 name is blank"},
        {ATTREF, 2, "Original File and more"},
        {ATTREF, 100, "whatever"},
        {PERIMETER_TYPE, 7, "whatever"},
        {PPTYPEATTREF, 999, "x",
         "Reference PPTYPEATTREF 999 name:\n    expected: \"<unknown PPTYPEATTREF>\"\n    found:    \"x\""},
        {OBJTYPEREF, 100, "whatever"},
        {OBJTYPEREF, 12, "Mean Point"},
        {CRSTYPEREF, 11, "Dynamic Geocentric"},
        {CRSTYPEREF, 11, "Cynamic Geocentric"},
        {CRSREF, 1, "whatever"},
    };
    for (const auto &[kind, code, name, finding] : cases) {
        // finding is a plain character pointer, so its first character tells whether a text is
        // expected.
        EXPECT_EQ(refs.CheckReferenceName(kind, code, name), *finding == '\0');
        EXPECT_EQ(Findings(), *finding ? Texts{finding} : Texts());
    }
}

TEST_F(RefData, KeepsTheFirstNameAndCodeOfANumber) {
    const FieldPlace field{10, "CRS Name"};
    // Nothing is defined for CRS 5 yet, so the look-up fails, and false keeps it out of the
    // findings.
    EXPECT_FALSE(refs.CheckName(CRSREF, 5, "ED50", field, false));
    refs.DefineName(CRSREF, 5, "ED50"); // the look-up before left nothing behind
    // The first name wins: WGS 84 is reported and dropped, so ED50 still matches afterwards. Case
    // counts for names given by the file, unlike for the fixed names of codes.
    refs.DefineName(CRSREF, 5, "WGS 84");
    EXPECT_TRUE(refs.CheckName(CRSREF, 5, "ED50", field));
    EXPECT_FALSE(refs.CheckName(CRSREF, 5, "ed50", field));
    refs.DefineEPSGCode(CRSREF, 5, NullInteger);
    EXPECT_FALSE(refs.CheckEPSGCode(CRSREF, 5, 4230, {7, "EPSG CRS Code"}));
    refs.SetQuantityTypeName(3, "angle");
    EXPECT_FALSE(refs.CheckQuantityTypeName(3, "length"));
    EXPECT_EQ(Findings(),
              Texts({"CRSREF \"5\" already has different name \"ED50\"",
                     "Field 10 \"CRS Name\" , name for CRSREF 5 :\n    expected: \"ED50\"\n    found:    \"ed50\"",
                     "Field 7 \"EPSG CRS Code\" , EPSG code for CRSREF 5 :\n    expected: \"<none>\"\n    found:    "
                     "\"4230\"",
                     "Quantity type name \"length\" does not match name \"angle\" of UNITREF 3"}));
}

TEST_F(RefData, FollowsTheTowToTheVessel) {
    // Object 1 gets the vessel type 1. Object 3 is towed by 2 and 2 by 1, so the search goes 3, 2,
    // 1 and ends there.
    refs.SetObjectType(1, 1);
    refs.SetTowingObject(3, 2);
    refs.SetTowingObject(2, 1);
    // A search that merely followed the tow would run from 7 to 8 and back for ever. It has to end
    // with 0, the same answer as for the unknown object 99.
    refs.SetTowingObject(7, 8);
    refs.SetTowingObject(8, 7);
    EXPECT_EQ(refs.FindVesselObject(1), 1);
    EXPECT_EQ(refs.FindVesselObject(3), 1);
    EXPECT_EQ(refs.FindVesselObject(7), 0); // they tow each other
    EXPECT_EQ(refs.FindVesselObject(99), 0);
}

TEST_F(RefData, KnowsSources) {
    refs.SetObjectType(1, 4);
    refs.SetObjectType(2, 37);
    refs.SetObjectTypeName(37, "Air Gun Source");
    refs.CheckSourceObject(1);
    refs.CheckSourceObject(2);
    EXPECT_EQ(Findings(), Texts());
    // Object 3 was never given a type, so it can't count as a source.
    refs.CheckSourceObject(3);
    EXPECT_EQ(Findings(), Texts({"Source Ref. Number must refer to an object that has a source type"}));
}

TEST_F(RefData, ComparesExtensionFieldsWithTheirDefinitions) {
    // The declared number must equal the number of definitions, and each of these must be filled
    // in. A blank number goes with a blank definition. In the sixth row the count of 2 is right,
    // but one definition is blank.
    const struct {
        int declared;
        std::vector<REFDefinition> definitions;
        const char *finding = "";
    } cases[] = {
        {0, {}},
        {NullInteger, {REFDefinition()}},
        {0, {Definition(1)}, "No extension field definitions expected but one given"},
        {0, {Definition(1), Definition(1)}, "No extension field definitions expected but 2 given"},
        {3, {Definition(1)}, "3 extension field definitions expected but 1 given"},
        {2, {Definition(1), REFDefinition()}, "2 extension field definitions given but 1 are invalid"},
        {2, {Definition(1), Definition(0)}},
    };
    for (const auto &[declared, definitions, finding] : cases) {
        EXPECT_EQ(refs.DefineExtensionFields(P1TYPEREF, 1, declared, definitions), *finding == '\0');
        EXPECT_EQ(Findings(), *finding ? Texts{finding} : Texts());
    }

    // The checks from here on use the definitions left by the last row, with units 1 and 0, so the
    // order of the rows matters.
    types.UnitDataType.Set(1, VariantDataType::FloatingPoint);
    REF values("12.5;abc");
    // The check also converts the fields in place: 12.5 becomes a number through unit 1, while abc
    // belongs to unit 0, which has no data type, and stays text.
    EXPECT_TRUE(refs.CheckAdditionalFields(P1TYPEREF, 1, types, values.values));
    EXPECT_EQ(values.values[0].GetValue(), 12.5);
    EXPECT_EQ(values.values[1].GetDataType(), VariantDataType::Text);
    REF one("12.5");
    EXPECT_FALSE(refs.CheckAdditionalFields(P1TYPEREF, 1, types, one.values));
    // Record type 2 has no definitions, so no additional field is allowed at all.
    EXPECT_FALSE(refs.CheckAdditionalFields(P1TYPEREF, 2, types, one.values));
    EXPECT_EQ(Findings(),
              Texts({"2 additional fields expected but 1 given", "0 additional fields expected but 1 given"}));
}

TEST_F(RefData, ComparesCoordinatesWithTheDimensions) {
    const Variant given("1.5", VariantDataType::FloatingPoint);
    const Variant blank;
    // A CRS with one dimension uses the third coordinate, not the first, as a height does. The
    // fourth row breaks both halves of that rule and gets two findings from one call.
    const struct {
        int dimensions;
        bool given[3];
        Texts findings = {};
    } cases[] = {
        {0, {false, false, false}},
        {0, {true, false, false}, {"Field 1 \"c1\"  is given but this CRS is not being used"}},
        {1, {false, false, true}},
        {1,
         {true, false, false},
         {"Field 1 \"c1\"  is given but the referenced CRS requires only Coordinate 3",
          "Field 3 \"c3\"  is not given but the referenced CRS requires it"}},
        {2, {true, true, false}},
        {2, {true, true, true}, {"Field 3 \"c3\"  is given but the referenced CRS only has 2 dimensions"}},
        {3, {true, false, true}, {"Field 2 \"c2\"  is not given but the referenced CRS requires it"}},
    };
    for (const auto &[dimensions, isGiven, findings] : cases) {
        // The return type is spelled out to hand on a reference to one of the two values above
        // instead of a copy.
        const auto value = [&](int i) -> const Variant & { return isGiven[i] ? given : blank; };
        EXPECT_EQ(
            refs.CheckCoordinates(dimensions, {value(0), {1, "c1"}}, {value(1), {2, "c2"}}, {value(2), {3, "c3"}}),
            findings.empty());
        EXPECT_EQ(Findings(), findings);
    }
}

TEST_F(RefData, ChecksTimes) {
    // Hours, minutes and seconds need two digits, while the day of a relative time may have one or
    // three. The day of the year runs to 366 in the leap year 2016. Second 60 passes at 23:59 on
    // the last day of 2016 but not at 23:34 in April 2010.
    const struct {
        VariantDataType type;
        const char *text;
        bool ok;
    } cases[] = {
        {VariantDataType::RelativeTime, "123:04:05:06", true},
        {VariantDataType::RelativeTime, "1:2:3:4", false},
        {VariantDataType::RelativeTime, "10:23:34:", false},
        {VariantDataType::DateAndTime, "2010:04:20:23:34:12", true},
        {VariantDataType::DateAndTime, "2010:4:20:23:34:12.22", false},
        {VariantDataType::JulianDayAndTime, "2010:1:23:34:12.5", true},
        {VariantDataType::JulianDayAndTime, "2010:134:23:34:12.22", true},
        {VariantDataType::JulianDayAndTime, "2010:1345:23:34:12", false},
        {VariantDataType::RelativeTime, "1:24:00:00", false},
        {VariantDataType::DateAndTime, "2010:13:20:23:34:12", false},
        {VariantDataType::DateAndTime, "2010:02:30:23:34:12", false},
        {VariantDataType::DateAndTime, "2010:04:20:23:xx:12", false},
        {VariantDataType::DateAndTime, "2010:04:20:23:34:60", false},
        {VariantDataType::DateAndTime, "2016:12:31:23:59:60.5", true}, // a leap second
        {VariantDataType::JulianDayAndTime, "2016:366:23:59:60", true},
        {VariantDataType::JulianDayAndTime, "2016:367:23:59:60", false},
    };
    for (const auto &[type, text, ok] : cases) {
        EXPECT_EQ(refs.CheckTimeFormat(Variant(text, type), {8, "Time"}), ok) << text;
        // Also proves that a bad time gives one finding, not one for each wrong part.
        EXPECT_EQ(Findings().size(), ok ? 0u : 1u);
    }
    refs.CheckTimeFormat(Variant("1:2", VariantDataType::RelativeTime), {8, "Time"});
    EXPECT_EQ(Findings(),
              Texts({"Field 8 \"Time\"  badly formatted relative time, should be like \"10:23:34:12.22\""}));
    // The data type selects the rule and the text of the finding: a floating point time only has
    // to be a number.
    refs.CheckTimeFormat(Variant("noon", VariantDataType::FloatingPoint), {8, "Time"});
    EXPECT_EQ(Findings(), Texts({"Field 8 \"Time\"  badly formatted time, should be a number"}));
}

TEST_F(RefData, ChecksSingleValues) {
    const FieldPlace field{12, "Factor"};
    // Zero is a value, not a blank. It satisfies a mandatory field and, two lines down, breaks one
    // that should be blank.
    EXPECT_TRUE(refs.CheckMandatoryReal(0, field));
    EXPECT_FALSE(refs.CheckMandatoryReal(NullReal, field));
    EXPECT_FALSE(refs.CheckShouldBeBlank(0, field));
    EXPECT_TRUE(refs.CheckShouldBeBlank(App::NullValue, field));
    // Both limits belong to the range.
    EXPECT_TRUE(refs.CheckRange(100, 0, 100, "Level"));
    EXPECT_FALSE(refs.CheckRange(100.5, 0, 100, "Level"));
    EXPECT_FALSE(refs.CheckValidDate({}, "Reference Date"));
    // 6 is the last valid type and leaves no finding; 7 is the first beyond it.
    refs.CheckPreplotDataType(6);
    refs.CheckPreplotDataType(7);
    refs.SetQuantityTypeName(4, "Time");
    // Unit 4 measures time and the speed is blank in both calls. Only observation type 13 requires
    // the speed, type 2 doesn't.
    EXPECT_TRUE(refs.CheckPropagationSpeed(2, 4, NullReal));
    EXPECT_FALSE(refs.CheckPropagationSpeed(13, 4, NullReal));
    refs.SetMaxReceiversPerRecord(2, 4);
    EXPECT_TRUE(refs.CheckReceiversPerRecord(2, 4));
    EXPECT_FALSE(refs.CheckReceiversPerRecord(2, 6));
    // Type 3 has no maximum, which is a finding of its own and doesn't mean that any number is
    // allowed.
    EXPECT_FALSE(refs.CheckReceiversPerRecord(3, 1));
    EXPECT_EQ(Findings(),
              Texts({"Mandatory Field 12 \"Factor\"  is blank", "Field 12 \"Factor\"  should be blank but was not",
                     "Level has value 100.5 but should be between 0 and 100 (inclusive)",
                     "Reference Date does not contain a valid date",
                     "Field 7 \"Preplot Data Type\"  must contain a value between 1 and 6",
                     "Field 19 \"Propagation Speed used\"  must be given for time based range obs",
                     "Max number of receivers per record for P1RXTYPEREF 2 is 4 but found 6",
                     "Max number of receivers per record not defined for P1RXTYPEREF 3"}));
}
