/*
 * Checks that coordinates are found by CRS number, both for the example point itself and among its
 * conversions.
 */
#include "px11/header_check_records.h"

#include <gtest/gtest.h>

using namespace Domain;

TEST(PointConversionExample, GivesTheFirstCoordinatesInACRS) {
    PointConversionExample example;
    example.crsNumber = 1;
    example.point.values = {500000, 6700000};
    // Both conversions have number 2; the first, with 60.5 and 3, must win.
    example.conversions = {{.crsNumber = 2, .point = {.values = {60.5, 3}}},
                           {.crsNumber = 2, .point = {.values = {7, 8}}}};
    EXPECT_TRUE(example.HasCRS(1));
    EXPECT_TRUE(example.HasCRS(2));
    EXPECT_FALSE(example.HasCRS(3));
    EXPECT_EQ(example.GetCoordinates(1), (App::Coord2D{500000, 6700000}));
    EXPECT_EQ(example.GetCoordinates(2), (App::Coord2D{60.5, 3}));
    // An unknown number gives default coordinates, so HasCRS is needed to tell it from a real
    // point.
    EXPECT_EQ(example.GetCoordinates(3), App::Coord2D());
}
