/*
 * Checks that typed parameter values follow their unit and axis: latitudes take N and S,
 * longitudes E and W, and a letter of the other axis gives no value.
 */
#include "epsg/entities/parameter_text.h"
#include "tests/epsg/sample_entities.h"

#include <gtest/gtest.h>

using namespace Domain::EPSG;

TEST(ParameterText, TakesTheLettersOfItsOwnAxis) {
    constexpr int Latitude = 8801;
    constexpr int Longitude = 8802;
    // 3 + 30/60 is 3.5, negative for south.
    EXPECT_EQ(ReadParameterText(Latitude, &Samples::DMSH, "3 30 0 s"), -3.5);
    EXPECT_EQ(ReadParameterText(Longitude, &Samples::DMSH, "W 3 30 0"), -3.5);
    EXPECT_FALSE(ReadParameterText(Latitude, &Samples::DMSH, "3 E"));
    EXPECT_FALSE(ReadParameterText(Longitude, &Samples::DMSH, "n 3"));
    EXPECT_EQ(ReadParameterText(8806, &Samples::Metre, "500000"), 500000);
    EXPECT_EQ(ReadParameterText(8805, nullptr, "0,9996"), 0.9996);
}
