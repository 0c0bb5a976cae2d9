/*
 * Checks the flat list of TreeNodes that the tree walkers append for a CRS or an operation. The
 * tree lies in the order and the levels: what belongs to a node follows it one level deeper. Two
 * tests link entities by hand and need no database. The last one hands a database to the walker,
 * which then also finds transformations and bin grids that refer to the CRS.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/manager/epsg_tree_walker.h"
#include "tests/epsg/sample_entities.h"

#include <gtest/gtest.h>

using namespace Domain::EPSG;

namespace {

// "level label: name"
std::vector<std::string> TextsOf(const std::vector<TreeNode> &nodes) {
    std::vector<std::string> texts;
    for (const TreeNode &node : nodes) {
        // Empty parts stay visible in the text: a group without a label gives "1 :
        // Transformations", and a coordinate system without a name gives "1 Coordinate System: ".
        texts.push_back(std::to_string(node.level) + " " + node.label + ": " + node.name);
    }
    return texts;
}

} // namespace

TEST(TreeWalker, ListsWhatACRSDependsOn) {
    Samples::Lambert93 lambert;
    // Set by hand, as no checker runs here; the walker only has to carry the status over to the
    // node.
    lambert.crs.SetIntegrityStatus(IntegrityStatus::MatchesReference);
    std::vector<TreeNode> nodes;
    CoordRefSysTreeWalker(&lambert.crs, "CRS").Walk(nodes, 0);
    // The list is depth first, so each part is followed by its own parts before the next one
    // starts. The base CRS comes after the projection.
    EXPECT_EQ(TextsOf(nodes), (std::vector<std::string>{
                                  "0 CRS: RGF93 / Lambert-93",
                                  "1 Coordinate System: ",
                                  "2 Axis 1: Easting",
                                  "3 Coord Axis Name: Easting",
                                  "3 UOM: metre",
                                  "1 Projection: Lambert-93",
                                  "2 Method: Lambert Conic Conformal (2SP)",
                                  "1 Base Geographic CRS: RGF93",
                                  "2 Datum: Reseau Geodesique Francais 1993",
                                  "3 Ellipsoid: GRS 1980",
                                  "4 UOM: metre",
                                  "3 Prime Meridian: Greenwich",
                                  "4 UOM: degree",
                              }));
    EXPECT_EQ(nodes[0].code, 2154);
    EXPECT_EQ(nodes[0].entityType, EntityType::CoordRefSys);
    EXPECT_EQ(nodes[0].integrityStatus, IntegrityStatus::MatchesReference);
    // Index 5 is the line "1 Projection: Lambert-93"; a new node above it would shift the index.
    EXPECT_EQ(nodes[5].entityType, EntityType::CoordOp);
}

TEST(TreeWalker, NumbersStepsAndStopsAtLoops) {
    CoordOp chain;
    CoordOp step;
    step.name = "step";
    // Closes the loop: chain leads to step and step back to chain. Without a stop the walk would
    // never end.
    step.steps = {&chain};
    chain.name = "chain";
    // The same step twice is no loop, so it must be listed and numbered twice. Only the way back
    // to chain is cut off.
    chain.steps = {&step, &step};
    std::vector<TreeNode> nodes;
    // The second argument is the level of the root, so the steps come out at level 4.
    CoordOpTreeWalker(&chain, "Transformation").Walk(nodes, 3);
    EXPECT_EQ(TextsOf(nodes), (std::vector<std::string>{"3 Transformation: chain", "4 Concatenated Step 1: step",
                                                        "4 Concatenated Step 2: step"}));
    // A null operation adds no node, and the three nodes of the walk before are kept.
    CoordOpTreeWalker(nullptr, "Transformation").Walk(nodes, 0);
    EXPECT_EQ(nodes.size(), 3u);
}

TEST(TreeWalker, ADatabaseAddsOperationsAndBinGrids) {
    const auto db = EPSG_DB::NewWorkingDB("");
    ASSERT_FALSE(db->HasFailed()) << db->GetErrorText();
    // A base code of 0 stands for no base CRS. The database takes ownership, and the returned
    // pointer serves as the root of a walk.
    const auto addCRS = [&db](int code, const char *name, CRSKind kind, int baseCode) {
        auto crs = std::make_unique<CoordRefSys>();
        crs->code = code;
        crs->name = name;
        crs->kind = kind;
        crs->baseCRSCode = baseCode;
        return db->DAO<CoordRefSys>().Add(std::move(crs));
    };
    const auto addMethod = [&db](int code, const char *name) {
        auto method = std::make_unique<CoordOpMethod>();
        method->code = code;
        method->name = name;
        db->DAO<CoordOpMethod>().Add(std::move(method));
    };
    const auto addOperation = [&db](int code, const char *name, int methodCode, int source, int target) {
        auto operation = std::make_unique<CoordOp>();
        operation->code = code;
        operation->name = name;
        operation->type = CoordOpType::Transformation;
        operation->methodCode = methodCode;
        operation->sourceCRSCode = source;
        operation->targetCRSCode = target;
        db->DAO<CoordOp>().Add(std::move(operation));
    };
    addMethod(9603, "Geocentric translations");
    addMethod(9666, "P6 bin grid");
    addCRS(4230, "ED50", CRSKind::Geographic2D, 0);
    const CoordRefSys *utm = addCRS(23031, "ED50 / UTM zone 31N", CRSKind::Projected, 4230);
    const CoordRefSys *wgs84 = addCRS(4326, "WGS 84", CRSKind::Geographic2D, 0);
    addCRS(40000, "Survey grid", CRSKind::Engineering, 0);
    // This operation starts at ED50, the base of the UTM zone, so it is expected below the base
    // CRS and not directly below the UTM zone.
    addOperation(35000, "ED50 to WGS 84", 9603, 4230, 4326);
    // Method 9666 makes the survey grid appear as an engineering CRS below its target 23031. The
    // operation is therefore listed twice, under the survey grid and in the transformations of the
    // UTM zone.
    addOperation(35001, "Survey grid to UTM", 9666, 40000, 23031);

    std::vector<TreeNode> nodes;
    CoordRefSysTreeWalker(utm, "CRS", db.get()).Walk(nodes, 0);
    EXPECT_EQ(TextsOf(nodes), (std::vector<std::string>{
                                  "0 CRS: ED50 / UTM zone 31N",
                                  "1 Base Geographic CRS: ED50",
                                  "2 : Transformations",
                                  "3 Transformation: ED50 to WGS 84",
                                  "4 Method: Geocentric translations",
                                  "1 Engineering CRS: Survey grid",
                                  "2 Transformation: Survey grid to UTM",
                                  "3 Method: P6 bin grid",
                                  "1 : Transformations",
                                  "2 Transformation: Survey grid to UTM",
                                  "3 Method: P6 bin grid",
                              }));
    EXPECT_TRUE(nodes[2].isGroup);

    // Walk appends to the vector, so the earlier nodes have to go first.
    nodes.clear();
    // This was the one operation that touches WGS 84. The group node must remain even with nothing
    // in it.
    db->DAO<CoordOp>().Delete(35000);
    CoordRefSysTreeWalker(wgs84, "CRS", db.get()).Walk(nodes, 0);
    EXPECT_EQ(TextsOf(nodes), (std::vector<std::string>{"0 CRS: WGS 84", "1 : Transformations"}));
}
