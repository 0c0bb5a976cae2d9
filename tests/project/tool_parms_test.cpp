#include "project/exdat_parms.h"
#include "project/extract_parms.h"
#include "project/qc_parms.h"
#include "project/tide_parms.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

using Domain::FormatCheckLevel;

TEST(ProcessTypeName, HasANameForEachType) {
    EXPECT_EQ(Domain::ProcessTypeName(Domain::QCType::StreamerDepth), "Strmr_Depth");
    EXPECT_EQ(Domain::ProcessTypeName(static_cast<Domain::QCType>(20)), "Extract");
    for (const int unknown : {-1, 6, 12, 19, 23}) {
        EXPECT_EQ(Domain::ProcessTypeName(static_cast<Domain::QCType>(unknown)), "") << unknown;
    }
}

TEST(P1LineTypeMappings, TheFirstMatchWins) {
    Domain::P1LineTypeMappings mappings{{{"P", "Prime"}, {"P", "Primary"}, {"", "None"}}};
    EXPECT_EQ(mappings.GetLineTypeName("P"), "Prime");
    EXPECT_EQ(mappings.GetLineTypeName("p"), "p");
    EXPECT_EQ(mappings.GetLineTypeName(""), "None");
}

TEST(QCParms, TheLevelDecidesHowFarTheFormatCheckGoes) {
    const struct {
        FormatCheckLevel level;
        bool on, firstShot, full;
    } cases[] = {{FormatCheckLevel::None, false, false, false},
                 {FormatCheckLevel::Header, true, false, false},
                 {FormatCheckLevel::HeaderAndFirstShot, true, true, false},
                 {FormatCheckLevel::Full, true, true, true}};
    for (const auto &[level, on, firstShot, full] : cases) {
        Domain::QCParms parms;
        parms.attributes.run = true;
        parms.integrity.run = true;
        parms.integrity.formatCheck.level = level;
        EXPECT_EQ(parms.IsFormatCheckOn(), on);
        EXPECT_EQ(parms.IsFirstShotFormatCheck(), firstShot);
        EXPECT_EQ(parms.IsFullFormatCheck(), full);

        parms.ClearRunFlags();
        EXPECT_FALSE(parms.IsFormatCheckOn() || parms.IsFirstShotFormatCheck() || parms.IsFullFormatCheck());
        EXPECT_TRUE(parms.attributes.run);
    }
}

TEST(ExtractParms, NamesTheOutputAfterTheInput) {
    const struct {
        const char *rule, *file, *member, *output;
    } cases[] = {{"$_extracted", "/in/a.p190", "", "/in/a.p190_extracted"},
                 {"$.txt", "D:\\in\\a.zip", "sub/b.p190", "D:\\in\\b.p190.txt"},
                 {"/out/all.txt", "/in/a.p190", "", "/out/all.txt"},
                 {"$", "/in/a.p190", "", ""},
                 {"", "/in/a.p190", "", ""}};
    for (const auto &[rule, file, member, output] : cases) {
        Domain::ExtractParms parms;
        parms.output_file = rule;
        EXPECT_EQ(parms.GetOutputFilePath(file, member), output) << rule;
        EXPECT_EQ(parms.IsSingleOutputFile(), rule[0] == '/') << rule;
    }
}

TEST(ExtractParms, NumbersReceiversFromEitherEnd) {
    Domain::ExtractRxModifyParms parms;
    parms.rx_modify_renumber_reverse = true;
    EXPECT_FALSE(parms.IsModified() || parms.CountsFromTail()) << "counts only when receivers get new numbers";
    parms.rx_modify_renumber = true;
    EXPECT_TRUE(parms.IsModified() && parms.CountsFromTail());
    parms = {.rx_modify_reverse = true, .rx_modify_renumber_start_number = 0, .rx_modify_renumber_increment = -2};
    EXPECT_TRUE(parms.IsModified() && parms.CountsFromTail());
    parms.Normalise();
    EXPECT_EQ(parms.rx_modify_renumber_start_number, 1);
    EXPECT_EQ(parms.rx_modify_renumber_increment, -2);
}

TEST(TideParms, NamesReferencesAndOperations) {
    using Domain::VerticalReference;
    EXPECT_EQ(VerticalReferenceName(VerticalReference::SeaLevel, false), "SL");
    EXPECT_EQ(VerticalReferenceName(VerticalReference::LowestAstronomicalTide, true, true),
              "Lowest astronomical tide  (LAT)");
    EXPECT_EQ(VerticalReferenceName(static_cast<VerticalReference>(5), true), "");
    EXPECT_EQ(TideOperationText(Domain::TideOperation::ReplaceDepth), "Replace recorded depth");

    for (int operation = -1; operation <= 5; ++operation) {
        Domain::TideParms parms;
        parms.tide_operation = static_cast<Domain::TideOperation>(operation);
        EXPECT_EQ(parms.OperationChangesDepth(), operation >= 0 && operation <= 2) << operation;
        EXPECT_EQ(parms.OperationReplacesTide(), operation == 3 || operation == 4) << operation;
    }
}

TEST(ExdatParms, AFileOfTheirOwnKeepsThem) {
    const TempFolder folder;
    Domain::ExdatParms parms;
    parms.Delimiter = " \t^";
    parms.Format = " x ";
    ASSERT_TRUE(WriteExdatParmsFile(folder.Path("a.ini"), "DATA", parms));
    EXPECT_FALSE(WriteExdatParmsFile("D:\\a.ini", "DATA", parms));

    Domain::ExdatParms read;
    read.SHPDBSPField = "other";
    read.LineNamesAllowed = true;
    ReadExdatParms(App::IniSettings(folder.Path("a.ini"), true), "DATA", read);
    parms.LineNamesAllowed = true;
    EXPECT_TRUE(read == parms);
    ReadExdatParms(App::IniSettings("D:\\a.ini", true), "DATA", read);
    EXPECT_TRUE(read == parms) << "nothing to read";
}
