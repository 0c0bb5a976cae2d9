#include "p1/files/p1_file_details.h"

#include <gtest/gtest.h>

using namespace Domain;

TEST(P1FileDetails, NamesPlainFilesAndMembersOfArchives) {
    const struct {
        const char *path;
        const char *fileName;
        const char *displayName;
        const char *flatName;
        const char *flatPath;
    } cases[] = {
        {"/data/L1.p190", "L1.p190", "L1.p190", "L1.p190", "/data/L1.p190"},
        {"C:\\data\\lines.zip > L1.p190", "L1.p190", "lines.zip > L1.p190", "lines_L1.p190", "C:\\data\\lines_L1.p190"},
        {"/data/a.zip > sub/L1.p190", "L1.p190", "a.zip > sub/L1.p190", "a_sub_L1.p190", "/data/a_sub_L1.p190"},
        {"/data/a.zip > ../../L1.p190", "L1.p190", "a.zip > ../../L1.p190", "a_____L1.p190", "/data/a_____L1.p190"},
    };
    P1FileDetails details;
    for (const auto &[path, fileName, displayName, flatName, flatPath] : cases) {
        details.SetFullPathName(path);
        EXPECT_EQ(details.GetFullPathName(), path);
        EXPECT_EQ(details.GetFileName(), fileName);
        EXPECT_EQ(details.GetFileDisplayName(), displayName);
        EXPECT_EQ(details.GetFlatFileName(), flatName);
        EXPECT_EQ(details.GetFlatFilePath(), flatPath);
    }
    details.SetFullPathName("/data/L2.p190");
    EXPECT_EQ(details.GetFullPathName(), "/data/L2.p190");
}

TEST(P1FileDetails, GoodSPsReplaceThoseOfTheFile) {
    P1FileDetails details;
    details.firstSP = 1500;
    details.lastSP = 900;
    EXPECT_EQ(details.GetFirstGoodSP(), 1500);
    EXPECT_FALSE(details.HasLastGoodSP());
    details.firstGoodSP = 1480;
    details.lastGoodSP = 920;
    EXPECT_EQ(details.GetFirstGoodSP(), 1480);
    EXPECT_EQ(details.GetLastGoodSP(), 920);
    EXPECT_TRUE(details.HasLastGoodSP());
    EXPECT_TRUE(details.IsSPInFile(1000));
    EXPECT_FALSE(details.IsSPInFile(899));
    details.ClearGoodSPs();
    EXPECT_EQ(details.GetLastGoodSP(), 900);
}

TEST(P1FileDetails, KeepsAStatusForSomeKindsOfQC) {
    P1FileDetails details;
    details.SetQCStatus(QCType::Compare, 1);
    EXPECT_FALSE(details.HasAnyQCStatus());
    int status = 0;
    for (const QCType type : {QCType::Integrity, QCType::Offsets, QCType::Nodes, QCType::StreamerDepth,
                              QCType::ReceiverInterval, QCType::Feather}) {
        details.SetQCStatus(type, ++status);
    }
    EXPECT_EQ(details.GetQCStatus(QCType::Integrity), 1);
    EXPECT_EQ(details.GetQCStatus(QCType::Feather), 6);
    EXPECT_EQ(details.GetQCStatus(QCType::Compare), 0);
    details.qcStatuses = {};
    EXPECT_FALSE(details.HasAnyQCStatus());
}

TEST(P1FileTime, HoldsADayOfTheYearOrADate) {
    P1FileTime time;
    EXPECT_EQ(time.ToText(), "");
    time.SetYear(2014); // all that the QC database knows
    EXPECT_EQ(time.GetYear(), 2014);

    time = P1FileTime();
    time.SetDayOfYear(45, 10, 5, 9);
    EXPECT_EQ(time.ToText(), "045 10:05:09");
    time.SetYear(2014);
    EXPECT_EQ(time.ToText(), "2014 045 10:05:09");

    time.SetDateTime(App::DateTime::Encode(2024, 2, 29, 12));
    EXPECT_EQ(time.GetDayOfYear(), 60);
    time.SetYear(0);
    EXPECT_EQ(time.GetYear(), 2024);
    time.SetYear(2023);
    EXPECT_EQ(time.ToText(), "2023-02-28 12:00:00");
}

TEST(P1FileTime, PutsTimesInOrder) {
    const auto day = [](int year, int dayOfYear, int second) {
        P1FileTime time;
        time.SetDayOfYear(dayOfYear, 10, 0, second);
        time.SetYear(year);
        return time;
    };
    const auto date = [](int year, int month) {
        P1FileTime time;
        time.SetDateTime(App::DateTime::Encode(year, month, 1));
        return time;
    };
    // Those without a year lie within half a year of the middle.
    const App::DateTime middle = App::DateTime::Encode(2023, 12, 1);
    const P1FileTime ordered[] = {day(2022, 365, 0), day(0, 200, 0),    day(2023, 304, 0), date(2023, 11),
                                  day(0, 364, 0),    day(2023, 365, 0), date(2024, 1),     day(2024, 1, 1),
                                  day(0, 45, 1),     day(2024, 45, 2)};
    for (std::size_t a = 0; a < std::size(ordered); ++a) {
        for (std::size_t b = 0; b < std::size(ordered); ++b) {
            EXPECT_EQ(ordered[a].IsBefore(ordered[b], middle), a < b) << a << " and " << b;
        }
    }
}
