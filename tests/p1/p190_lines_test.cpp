#include "foundation/text/number_text.h"
#include "p1/p190/p190_lines.h"
#include "p1/reader/p1_reader.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

using namespace Domain;

namespace {

// A data line from its first 25 columns, with or without the blank that ends it.
std::string Line(const std::string &start, const std::string &end = " ") {
    return start + "603000.74N0030542.83E 505231.46707123.9 125.3122010203" + end;
}

const std::string Receivers = "R   1 505281.46706623.9 8.1   2 505281.56706611.4 8.1   3 505281.66706598.9 8.0A";

class P190Lines : public testing::Test {
  protected:
    IP1Reader &Open(const std::vector<std::string> &lines, bool allowShortLines = false) {
        std::string text = "H0100TEST\n";
        for (const std::string &line : lines) {
            text += line + "\n";
        }
        P1ReaderParms parms;
        parms.AllowShortLines = allowShortLines;
        reader_ = OpenP1Reader(parms, folder_.Write("line.p190", text));
        return *reader_;
    }

    // "1001:VRRR" for each shot: its SP and the letters of its records.
    std::string Shots() {
        std::string text;
        for (P1ShotPtr shot = reader_->GetFirstShot(); shot; shot = reader_->GetNextShot()) {
            text += (text.empty() ? "" : " ") + std::to_string(shot->GetSPNumber()) + ":";
            for (const P1Record &record : shot->GetRecords()) {
                text += record.GetTypeLetter();
            }
        }
        return text;
    }

    TempFolder folder_;
    std::unique_ptr<IP1Reader> reader_;
};

} // namespace

TEST_F(P190Lines, EndAShotWhenSPOrLineNameChanges) {
    Open({Line("VL1001P1001     1    1001"), Receivers, Line("SL1001P1001     11   1001"), "", "H2600 A comment",
          Line("VL1001P1001     1    1002"), Line("VL1002P1001     1    1002"), Receivers, "EOF"});
    EXPECT_EQ(Shots(), "1001:VRRRS 1002:V 1002:VRRR");
    EXPECT_TRUE(reader_->HasEOFRecord());
    EXPECT_EQ(reader_->GetSkippedLineCount(), 0);
}

TEST_F(P190Lines, FindTheirYearInTheOrderOfTheFile) {
    const auto shot = [](int sp, const char *day) {
        return Line("VL1001P1001     1  " + Utils::StrFormat("%6d", sp)).replace(70, 3, day);
    };
    Open({"H0200SURVEY DATE                2023-10-17", shot(1, "290"), shot(2, "291"), shot(3, "290"), shot(4, "010"),
          shot(5, "110"), shot(6, "366"), shot(7, "001"), shot(8, "366")});
    const std::vector<int> years = {2023, 2023, 2023, 2024, 2024, 2024, 2025, 2024};
    EXPECT_EQ(reader_->GetShotAtSP(5)->GetTime().Decode().year, 2024) << "after a jump";
    P1ShotPtr shotAtHand = reader_->GetFirstShot();
    for (const int year : years) {
        EXPECT_EQ(shotAtHand->GetTime().Decode().year, year) << shotAtHand->GetSPNumber();
        shotAtHand = reader_->GetNextShot();
    }
    Open({"H0200SURVEY DATE                2023-12-20", shot(1, "010")});
    EXPECT_EQ(reader_->GetFirstShot()->GetTime().Decode().year, 2024);
}

TEST_F(P190Lines, WithAWrongDayChangeNoYearBehindThem) {
    const auto line = [](const char *letter, int sp, const char *day) {
        return Line(letter + Utils::StrFormat("L1001P1001     1  %6d", sp)).replace(70, 3, day);
    };
    Open({"H0200SURVEY DATE                2023-10-17", line("V", 1, "290"), line("S", 1, "000"), line("V", 2, "290"),
          line("S", 2, "000"), line("V", 3, "001"), line("V", 4, "291"), line("V", 5, "366"), line("V", 6, "291")});
    EXPECT_EQ(reader_->GetShotAtSP(2)->GetTime().Decode().year, 2023);
    EXPECT_EQ(reader_->GetShotAtSP(4)->GetTime().Decode().year, 2023);
    EXPECT_EQ(reader_->GetShotAtSP(6)->GetTime().Decode().year, 2023);
}

TEST_F(P190Lines, OfAnOtherObjectNeedNoLatitude) {
    Open({Line("OL1001P1001     1    1001").replace(25, 21, 21, ' ')});
    EXPECT_EQ(reader_->GetHeaderRecords().size(), 1u);
    EXPECT_EQ(Shots(), "1001:O");
}

TEST_F(P190Lines, BeginningWithWordsAreTakenForWhatTheyAre) {
    Open({"OBSERVER LOG", Line("OL1001P1001     122  1001"), Line("EOF001P1001     1 1  1001"), "OLD COMMENT",
          "SEE ABOVE", "REMARKS", "eof  ", Line("VL1001P1001     1    1002"), "\x1A"});
    EXPECT_EQ(reader_->GetHeaderRecords().size(), 2u);
    EXPECT_EQ(Shots(), "1001:O 1001:E 1002:V") << "the echo sounder's line is called OF001P1001";
    EXPECT_EQ(reader_->GetSkippedLineCount(), 2);
    EXPECT_EQ(reader_->GetFirstSkippedLine(), 6);
}

TEST_F(P190Lines, WithoutTheirTrailingBlankNeedTheOption) {
    const std::vector<std::string> lines = {Line("VL1001P1001     1    1001", ""), Receivers,
                                            Line("VL1001P1001     1    1002", ""),
                                            Line("VL1001P1001     1    1003", ""), Receivers};
    Open(lines);
    EXPECT_EQ(Shots(), "1001:RRR 1003:RRR") << "receivers of different shots stay apart";
    EXPECT_EQ(reader_->GetSkippedLinesText(),
              "3 lines could not be read, the first is line 2. Lines shorter than 80 characters are read with the "
              "option \"Allow short lines (UKOOA files)\" in Project / Edit Project.");
    EXPECT_FALSE(reader_->GetShotAtSP(1002));
    EXPECT_EQ(reader_->GetLastShot(true)->GetSPNumber(), 1003);

    reader_->StartFormatChecking({}); // keeps such lines for its findings
    const P1ShotPtr shot = reader_->GetFirstShot();
    EXPECT_EQ(shot->GetSPNumber(), 1001);
    EXPECT_EQ(shot->GetTimeText(), "122 01:02:03");
    EXPECT_FALSE(shot->FindVesselRecord());

    Open(lines, true);
    EXPECT_EQ(Shots(), "1001:VRRR 1002:V 1003:VRRR");
    EXPECT_EQ(reader_->GetSkippedLinesText(), "");
}

TEST_F(P190Lines, CutOffAtTheEndOfTheFileGiveNoFalsePosition) {
    const std::string vessel = Line("VL1001P1001     1    1002");
    const std::string first = Line("VL1001P1001     1    1001");
    for (const bool allowShortLines : {false, true}) {
        for (std::size_t length = 1; length < 64; ++length) {
            if (length != 46) { // a whole latitude and longitude
                Open({first, vessel.substr(0, length)}, allowShortLines);
                EXPECT_EQ(Shots(), "1001:V") << length;
                EXPECT_EQ(reader_->GetGeneralInfo(true).lastSP, 1001) << length;
            }
            Open({first, Receivers, Receivers.substr(0, length)}, allowShortLines);
            EXPECT_EQ(Shots(), "1001:VRRR") << length;
            EXPECT_EQ(reader_->GetSkippedLineCount(), 1) << length;
        }
    }
}

TEST_F(P190Lines, AreFoundWithoutVesselAndLineName) {
    std::vector<std::string> lines;
    for (int sp = 1001; sp < 1010; ++sp) {
        lines.push_back(Line("S                1   " + std::to_string(sp)));
        lines.push_back(Receivers);
    }
    Open(lines);
    EXPECT_EQ(reader_->GetShotAtSP(1007)->GetSPNumber(), 1007);
    EXPECT_EQ(reader_->GetLastShot(false)->GetSPNumber(), 1009);
}

TEST_F(P190Lines, ThatLoseTheirShotGiveNoReceiversToAnotherOne) {
    const auto vessel = [](const std::string &sp, const std::string &time) {
        return Line("VL1001P1001     1    " + sp).replace(73, 6, time);
    };
    Open({vessel("1x01", "010150"), Receivers, vessel("1002", "010200"), Receivers, vessel("1x03", "010210"), Receivers,
          vessel("1004", "010220"), vessel("1x04", "010220"), Receivers});
    EXPECT_EQ(Shots(), "1002:VRRR 1004:VRRR");
    EXPECT_EQ(reader_->GetSkippedLinesText(), "5 lines could not be read, the first is line 2.");
}

TEST_F(P190Lines, OfAnUnknownKindKeepTheirShotTogether) {
    for (const std::string time : {"010203", "010204", "      "}) {
        Open({Line("VL1001P1001     1    1001"), Line("XL1001P1001     1    1001").replace(73, 6, time), Receivers,
              Line("VL1001P1001     1    1002"), Line("XL1001P1001     1    1003").replace(73, 6, time), Receivers});
        EXPECT_EQ(Shots(), time == "010203" ? "1001:VRRR 1002:VRRR" : "1001:VRRR 1002:V") << time;
    }
}

TEST_F(P190Lines, GetTheFirstDigitOfANorthingBackOnlyWhereItFits) {
    const struct {
        std::string angles;
        std::string northing;
        double expected;
    } cases[] = {
        {"013000.00N0030000.00E", " 165900.0", 10165900},
        {"000100.00S0030000.00E", "    500.0", 10000500}, // of another datum
        {std::string(21, ' '), " 165900.0", 10165900},
        {"513000.00S0030000.00E", "4293700.0", 4293700},
        {"513000.00N0030000.00E", "4293700.0", 4293700},
        {"000000.00S0030000.00E", "4293700.0", 4293700},
        {" 13000.00S0030000.00E", "4293700.0", 4293700},
    };
    for (const auto &[angles, northing, expected] : cases) {
        P190LineParser parser;
        parser.SetFalseNorthing(10000000, 0);
        P1Record record;
        EXPECT_TRUE(parser.ParseDataLine(
            Line("VL1001P1001     1    1001").replace(25, 21, angles).replace(55, 9, northing), {}, record));
        EXPECT_EQ(record.northing, expected) << angles;
    }
}

TEST_F(P190Lines, WithAnEndlessShotPointHaveNone) {
    for (const char *sp : {" 1e300", " -1e30", "1001.5"}) {
        EXPECT_EQ(ShotPointOfLine(Line("VL1001P1001     1  " + std::string(sp))), -1) << sp;
    }
}

TEST_F(P190Lines, MayEndInABlankNorthingColumn) {
    const std::string line = Line("VL1001P1001     1    1001").substr(0, 46) + " 505231.4707123.9 ";
    const std::string end(16, ' ');
    Open({line + end, Line("VL1001P1001     1    1002"), line.substr(0, 62) + "  " + end});
    EXPECT_EQ(Shots(), "1001:V 1002:V") << "the last northing has lost a digit";
    EXPECT_EQ(reader_->GetSkippedLineCount(), 1);
}

TEST_F(P190Lines, WithTheLetterQCanBeReadAlone) {
    Open({Line("VL1001P1001     1    1001"), Receivers, Line("QL1001P1001     1    1002"), Receivers});
    P1Record record;
    ASSERT_TRUE(reader_->ReadNextQRecord(record));
    EXPECT_EQ(record.nodeType, NodeType::TypeQ);
    EXPECT_EQ(record.sp, 1002);
    EXPECT_EQ(record.lineNumber, 4);
    EXPECT_EQ(record.GetLineName(), "L1001P1001");
    EXPECT_FALSE(reader_->ReadNextQRecord(record));
    EXPECT_TRUE(reader_->IsEndOfData());
}

TEST_F(P190Lines, HoldNumbersInManyForms) {
    const std::string blanks(22, ' ');
    Open({"H0200SURVEY DATE                2023-12-31",
          "VL1001P1001     1    1001603000.74S003 542.00W-505231.4      1E3   125365240000 ",
          "R0001+505281.4  6706624       2" + blanks + "   39999999.99999999.9 8.0A"});
    const P1ShotPtr shot = reader_->GetFirstShot();
    ASSERT_TRUE(shot);
    ASSERT_EQ(shot->GetRecords().size(), 2u) << "two receivers have no position";
    const P1Record &vessel = shot->GetRecords()[0];
    EXPECT_EQ(vessel.GetLatitudeText(), "60 30 00.74S");
    EXPECT_EQ(vessel.GetLongitudeText(), "003 05 42.00W");
    EXPECT_EQ(vessel.easting, -505231.4);
    EXPECT_EQ(vessel.northing, 1000);
    EXPECT_EQ(vessel.depth, 125);
    EXPECT_EQ(vessel.time.ToText(), "2024-01-01 00:00:00") << "midnight belongs to the next day";
    const P1Record &receiver = shot->GetRecords()[1];
    EXPECT_EQ(receiver.GetReceiverNumber(), 1);
    EXPECT_EQ(receiver.GetStreamerNumber(), 10);
    EXPECT_EQ(receiver.easting, 505281.4);
    EXPECT_EQ(receiver.northing, 6706624);
    EXPECT_EQ(receiver.depth, 0);
}
