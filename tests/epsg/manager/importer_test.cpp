/*
 * Checks how Importer copies an entity and the parts it depends on from one database to another. A
 * user's entities get free codes in the target, while those of the reference dataset keep theirs.
 * A log of earlier imports lets ImportWithHistory find and renew a copy instead of adding a second
 * one. Other tests cover circular references, refused rows and input that cannot be copied; the
 * dataset tests compare copies with the reference and run the integrity checker over them.
 */
#include "epsg/database/epsg_db_populator.h"
#include "epsg/manager/epsg_integrity_checker.h"
#include "epsg/manager/importer.h"
#include "foundation/sqlite/sqlite.h"
#include "tests/epsg/dataset.h"
#include "tests/epsg/sample_database.h"

#include <vector>

using namespace Domain::EPSG;
using Samples::Add;
using Samples::AddLocalCRS;
using Samples::WorkingDB;

TEST(Importer, CopiesAUsersCRSWithItsPartsUnderNewCodes) {
    const auto source = WorkingDB();
    const CoordRefSys *original = AddLocalCRS(*source);
    const auto target = WorkingDB();
    AddLocalCRS(*target)->name = "Takes the same codes";

    Importer importer(*source, *target);
    const int code = importer.Import(original->code, EntityType::CoordRefSys);
    // The CRS added to the target already holds the original's code, so the copy must move on to
    // the next one.
    EXPECT_EQ(code, original->code + 1);
    target->ClearCaches(); // what was stored counts
    const CoordRefSys *copy = target->DAO<CoordRefSys>().GetByCode(code);
    ASSERT_TRUE(copy && copy->datum && copy->datum->ellipsoid && copy->extent && copy->coordSys);
    EXPECT_EQ(copy->name, "Local");
    EXPECT_EQ(copy->metaData.dataSource, "EPSG WORKING");
    EXPECT_EQ(copy->datum->anchorEpoch, 1998.5);
    EXPECT_EQ(copy->datum->ellipsoid->semiMajorAxis, 6378300);
    EXPECT_EQ(copy->extent->name, "Block 9");
    ASSERT_TRUE(copy->coordSys->axis1 && copy->coordSys->axis2);
    EXPECT_EQ(copy->coordSys->axis2->GetName(), "Geodetic longitude");
    EXPECT_EQ(copy->coordSys->axis2->uom->code, 9102);
    // One entry is expected for the CRS that was asked for and none for its parts. It pairs the
    // old code with the new one and keeps the identity of each side, taken from its own database.
    EXPECT_EQ(importer.GetLog(),
              CRSManagerLog({{EPSG_DBKind::Working, EPSG_DBKind::Working, original->code, code, EntityType::CoordRefSys,
                              CRSManagerAction::Copied, source->DAO<CoordRefSys>().GetIdentity(original->code),
                              target->DAO<CoordRefSys>().GetIdentity(code)}}));
}

TEST(Importer, FindsTheEarlierCopyOfAUsersCRS) {
    const auto source = WorkingDB();
    CoordRefSys *original = AddLocalCRS(*source);
    const auto target = WorkingDB();
    CRSManagerLog history;
    // Every call uses a new importer, so the history is all that is remembered between imports.
    // The log must be appended to it, or the next call could not find the copy.
    const auto import = [&] {
        Importer importer(*source, *target);
        const int code = importer.ImportWithHistory(original->code, EntityType::CoordRefSys, history);
        history.insert(history.end(), importer.GetLog().begin(), importer.GetLog().end());
        return code;
    };
    const int first = import();
    EXPECT_NE(first, 0);
    // Both the CRS and a part of it change, and each is saved by its own DAO. The next import must
    // bring both changes into the copy under the old code.
    original->name = "Renamed";
    original->extent->name = "Block 10";
    source->DAO<CoordRefSys>().Save(*original);
    source->DAO<Extent>().Save(*original->extent);
    EXPECT_EQ(import(), first);
    target->ClearCaches();
    EXPECT_EQ(target->DAO<CoordRefSys>().GetByCode(first)->name, "Renamed");
    EXPECT_EQ(target->DAO<CoordRefSys>().GetByCode(first)->extent->name, "Block 10") << "not the extent of old";

    target->DAO<CoordRefSys>().Delete(first);
    // The new CRS takes over the code that the deletion set free. The history still names that
    // code, so the code alone cannot prove that the copy is still there.
    ASSERT_EQ(Add<CoordRefSys>(*target, {.name = "Another", .kind = CRSKind::Geographic2D})->code, first);
    EXPECT_EQ(import(), first + 1) << "the code of the deleted copy means another CRS now";

    const auto secondFile = WorkingDB();
    // Two files can give the same code to different CRSs. The history knows this code from the
    // first file, yet a separate copy is due: first and first + 1 are taken, which leaves first +
    // 2.
    ASSERT_EQ(AddLocalCRS(*secondFile)->code, original->code);
    EXPECT_EQ(Importer(*secondFile, *target).ImportWithHistory(original->code, EntityType::CoordRefSys, history),
              first + 2);
}

TEST(Importer, FollowsCirclesOnce) {
    const auto source = WorkingDB();
    // A is based on B and B on A, so an importer that simply followed each base CRS would never
    // finish.
    Add<CoordRefSys>(*source, {.code = 40000, .name = "A", .kind = CRSKind::Projected, .baseCRSCode = 40001});
    Add<CoordRefSys>(*source, {.code = 40001, .name = "B", .kind = CRSKind::Projected, .baseCRSCode = 40000});
    const auto target = WorkingDB();
    // Occupies a code in the target beforehand, so the copies have to live beside an existing CRS.
    Add<CoordRefSys>(*target, {.name = "Here before"});

    const int code = Importer(*source, *target).Import(40000, EntityType::CoordRefSys);
    const CoordRefSys *copy = target->DAO<CoordRefSys>().GetByCode(code);
    ASSERT_TRUE(copy && copy->baseCRS);
    EXPECT_EQ(copy->name, "A");
    EXPECT_EQ(copy->baseCRS->name, "B");
    // The copy of B must point back to the copy of A by its new code, which closes the circle in
    // the target as well.
    EXPECT_EQ(copy->baseCRS->baseCRSCode, code);
    std::vector<EntitySummary> all;
    target->DAO<CoordRefSys>().GetAllSummaries(all);
    // "Here before", A and B make three; a fourth would mean that the circle was copied more than
    // once.
    EXPECT_EQ(all.size(), 3U);
}

TEST(Importer, LeavesNothingBehindWhenARowIsRefused) {
    const auto source = WorkingDB();
    const CoordRefSys *original = AddLocalCRS(*source);
    // The triggers stop the import at two points: at the insert of a scope, and at an update of a
    // CRS row. In both cases whatever was written before has to be undone.
    for (const char *refused : {"before insert on epsg_scope", "before update on epsg_coordinatereferencesystem"}) {
        SCOPED_TRACE(refused);
        const auto target = WorkingDB();
        // A temporary trigger belongs to this connection and is not stored in the database. It
        // must exist before the import starts.
        target->GetSQLite()->Execute("create temp trigger refuse " + std::string(refused) +
                                     " begin select raise(abort, 'no'); end");
        Importer importer(*source, *target);
        EXPECT_EQ(importer.Import(original->code, EntityType::CoordRefSys), 0);
        EXPECT_TRUE(importer.GetLog().empty());
        // Looks at parts as well as at the CRS, since units or a datum written before the refusal
        // would otherwise stay behind unnoticed.
        for (const EntityType type : {EntityType::UOM, EntityType::Datum, EntityType::CoordRefSys}) {
            std::vector<EntitySummary> left;
            target->GetDAO(type)->GetAllSummaries(left);
            EXPECT_TRUE(left.empty()) << EntityTypeName(type);
        }
    }
}

TEST(Importer, AnswersZeroForWhatIsNotCopiedByItself) {
    const auto source = WorkingDB();
    AddLocalCRS(*source);
    const auto target = WorkingDB();
    Importer importer(*source, *target);
    // Covers code 0, a CRS that the source does not hold, two types that are not copied on their
    // own, and a type made from a bare number. Each must give 0 and not fail in another way.
    for (const auto &[type, code] :
         {std::pair(EntityType::CoordRefSys, 0), std::pair(EntityType::CoordRefSys, 4230),
          std::pair(EntityType::CoordOpParm, 8805), std::pair(EntityType::Area, 1262), std::pair(EntityType(17), 1)}) {
        EXPECT_EQ(importer.Import(code, type), 0) << EntityTypeName(type);
    }
}

namespace {

// Compares every copied row of one type with the row of the same code in the reference.
// ASSERT_TRUE needs a function that returns void, and a failure there leaves this helper but not
// the test that called it.
template <class T> void ExpectRowsOfReference(EPSG_DB &copies, EPSG_DB &reference) {
    std::vector<T *> entities;
    copies.DAO<T>().Select(entities);
    // Guards against a loop over few or no rows, which would pass without showing much.
    EXPECT_GT(entities.size(), 10U);
    for (const T *copy : entities) {
        const T *original = reference.DAO<T>().GetByCode(copy->code);
        ASSERT_TRUE(original) << copy->GetCodeAndName(": ");
        // A copy of the row, because the expectation is adjusted below and the reference must stay
        // as it is.
        typename T::Row row = original->GetRow();
        // Has to be decided at compile time, as the other types need not have IsProjected or these
        // fields.
        if constexpr (std::is_same_v<T, CoordRefSys>) {
            if (!original->IsProjected()) {
                row.baseCRSCode = row.projectionCode = 0; // a geographic CRS stands for itself
            }
        }
        EXPECT_TRUE(copy->GetRow() == row) << copy->GetCodeAndName(": ");
    }
}

} // namespace

TEST_F(DatasetTest, CopiesHoldWhatTheReferenceHoldsAndPassTheCheck) {
    const auto working = WorkingDB();
    Importer importer(*reference, *working);
    std::vector<EntitySummary> rows;
    for (const EntityType type : {EntityType::CoordRefSys, EntityType::CoordOp}) {
        reference->GetDAO(type)->GetAllSummaries(rows);
        // Takes rows 0, 7, 14 and so on as a sample.
        for (std::size_t i = 0; i < rows.size(); i += 7) {
            // Entities of the reference must keep their codes; the comparison by code further down
            // depends on it.
            ASSERT_EQ(importer.Import(rows[i].code, type), rows[i].code);
        }
    }
    // Makes the comparison read what was stored and not entities still in memory from the import.
    working->ClearCaches();
    ExpectRowsOfReference<CoordRefSys>(*working, *reference);
    ExpectRowsOfReference<CoordOp>(*working, *reference);
    ExpectRowsOfReference<Datum>(*working, *reference);
    ExpectRowsOfReference<Ellipsoid>(*working, *reference);
    ExpectRowsOfReference<CoordSys>(*working, *reference);
    ExpectRowsOfReference<CoordAxis>(*working, *reference);
    ExpectRowsOfReference<UOM>(*working, *reference);

    EPSG_IntegrityChecker checker(reference.get(), working.get());
    checker.CheckAll();
    EXPECT_EQ(checker.GetFindings(), std::vector<std::string>());
}

TEST_F(DatasetTest, WhatTheProgramMakesByItselfPassesTheCheck) {
    const auto working = WorkingDB();
    EPSG_DB_Populator(*working).PopulateBaseTables();
    // Both values of the flag are used on the same database, so the second call meets the
    // definitions made by the first.
    working->EnsureWGS84Definitions(false);
    working->EnsureWGS84Definitions(true);
    // The import comes after the program's own entities, so copied parts have to fit in with units
    // and other rows that already exist.
    ASSERT_NE(Importer(*reference, *working).Import(2154, EntityType::CoordRefSys), 0);
    EPSG_IntegrityChecker checker(reference.get(), working.get());
    checker.CheckAll();
    EXPECT_EQ(checker.GetFindings(), std::vector<std::string>());
    const CoordRefSys *wgs84 = working->DAO<CoordRefSys>().GetByCode(4326);
    // An empty list of findings would not show that WGS 84 was compared at all, so its status and
    // that of its ellipsoid are asked for too.
    EXPECT_EQ(wgs84->GetIntegrityStatus(), IntegrityStatus::MatchesReference);
    EXPECT_EQ(wgs84->datum->ellipsoid->GetIntegrityStatus(), IntegrityStatus::MatchesReference);
}
