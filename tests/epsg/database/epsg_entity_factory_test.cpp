/*
 * Stores a unit, a coordinate system and its axes through EPSG_EntityFactory and checks the codes,
 * links and refusals that come back.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/database/epsg_entity_factory.h"

#include <gtest/gtest.h>

using namespace Domain::EPSG;

TEST(EntityFactory, StoresUnitsSystemsAndAxes) {
    const auto db = EPSG_DB::NewWorkingDB("");
    ASSERT_FALSE(db->HasFailed()) << db->GetErrorText();
    EPSG_EntityFactory factory(*db);
    EntityMetaData metaData;
    metaData.remarks = "from a file header";

    // Code 0 asks for the next free user code. The factor 0.201168 / 1 leads to unit 9001.
    const UOM *link = factory.CreateUOM(0, "link", UOMType::Length, 9001, 0.201168, 1, metaData);
    ASSERT_TRUE(link);
    EXPECT_EQ(link->code, 45000);
    EXPECT_EQ(link->metaData.remarks, "from a file header");
    const CoordSys *plane = factory.CreateCoordSys(0, "Plane in links", CoordSysType::Cartesian, 2, metaData);
    ASSERT_TRUE(plane);

    const CoordAxis *east = factory.CreateCoordAxis(0, plane->code, 9906, "east", "E", link->code, 1);
    const CoordAxis *north = factory.CreateCoordAxis(0, plane->code, 9907, "north", "N", 9122, 2);
    ASSERT_TRUE(east && north);
    EXPECT_EQ(east->uom, link);
    // Unit 9122 was asked for, but the factory stores 9102 in its place.
    EXPECT_EQ(north->uomCode, 9102);
    EXPECT_GT(north->code, east->code);
    // A coordinate system has each axis name once.
    EXPECT_EQ(factory.CreateCoordAxis(0, plane->code, 9906, "east", "E", link->code, 3), nullptr);
}
