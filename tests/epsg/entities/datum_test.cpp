/*
 * Checks how a datum turns its date fields into one epoch, where it stores a new epoch, and which
 * references it must have. The type decides which field counts: a dynamic geodetic datum works
 * with the numeric frame reference epoch, the other types tried here with date texts.
 */
#include "epsg/entities/epsg_entities.h"

#include <stdexcept>

#include <gtest/gtest.h>

using namespace Domain::EPSG;

TEST(Datum, Epochs) {
    const struct {
        DatumType type;
        const char *publicationDate;
        const char *realizationEpoch;
        double frameEpoch;
        const char *completeText;
        int year, month, day;
    } cases[] = {
        {DatumType::Geodetic, "1984", "", 0, "1984-01-01", 1984, 1, 1},
        {DatumType::Geodetic, "", "1992-10", 0, "1992-10-01", 1992, 10, 1},
        {DatumType::Vertical, "2005-12-31", "1990", 0, "2005-12-31", 2005, 12, 31},
        {DatumType::Vertical, "2015.5", "", 0, "2015.5", 2015, 7, 2},
        {DatumType::DynamicGeodetic, "1999", "", 2010, "2010", 2010, 1, 1},
    };
    // The rows fix the precedence: a publication date wins over a realization epoch, which fills
    // in when the first is empty, and a dynamic datum passes over its publication date 1999 in
    // favour of 2010.
    for (const auto &row : cases) {
        Datum datum;
        datum.type = row.type;
        datum.publicationDate = row.publicationDate;
        datum.realizationEpoch = row.realizationEpoch;
        datum.frameReferenceEpoch = row.frameEpoch;
        EXPECT_EQ(datum.GetEpochText(true), row.completeText);
        // A decimal year is counted in days: 2015.5 is 182.5 days after 1 January, which falls on
        // 2 July, and the half day is dropped.
        EXPECT_EQ(datum.GetEpochDate(), App::DateTime::Encode(row.year, row.month, row.day)) << row.completeText;
    }
    Datum datum;
    EXPECT_TRUE(datum.GetEpochDate().IsNone());
    datum.publicationDate = "unknown";
    EXPECT_TRUE(datum.GetEpochDate().IsNone());
    // Text that is no date gives no date, but a text shaped like a date whose day does not exist
    // throws, so a caller has to reckon with both.
    datum.publicationDate = "2021-04-31";
    EXPECT_THROW(datum.GetEpochDate(), std::invalid_argument);
}

TEST(Datum, AnEpochGoesWhereTheTypeKeepsIt) {
    Datum datum;
    datum.type = DatumType::DynamicGeodetic;
    datum.SetEpochText("2015.0");
    EXPECT_EQ(datum.frameReferenceEpoch, 2015);
    EXPECT_EQ(datum.publicationDate, "");
    datum.type = DatumType::Vertical;
    // As text the epoch is kept as typed, with its ".0", whereas the dynamic datum above parsed it
    // into a number.
    datum.SetEpochText("2015.0");
    EXPECT_EQ(datum.publicationDate, "2015.0");
    datum.SetEpoch(1987.5);
    EXPECT_EQ(datum.publicationDate, "1987.5");
}

TEST(Datum, OnlyGeodeticOnesNeedAnEllipsoid) {
    Datum datum;
    datum.Validate();
    EXPECT_EQ(datum.GetErrors(), (std::vector<std::string>{"ellipsoid is missing", "prime meridian is missing"}));
    datum.ClearErrors();
    datum.type = DatumType::Ensemble;
    datum.Validate();
    EXPECT_FALSE(datum.HasErrors());
}
