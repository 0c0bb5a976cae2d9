/*
 * Exercises the EPSG database through its public calls: transactions and notices, the entities
 * cached behind the DAOs, saving and deleting with all that depends on a row, filters, and the
 * opening of files. Rules about the data are tested on a fresh WorkingDB(), rules about files in a
 * TempFolder. Named builds minimal entities, and Listener turns notices into a string that can be
 * compared. Many tests call ClearCaches before reading again, so that they see what was stored and
 * not what the cache remembers.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/database/epsg_entity_factory.h"
#include "epsg/database/epsg_recent_codes.h"
#include "epsg/epsg_version.h"
#include "foundation/files/paths.h"
#include "foundation/sqlite/sqlite.h"
#include "tests/epsg/sample_database.h"
#include "tests/support/as_nobody.h"
#include "tests/support/temp_folder.h"

#include <chrono>
#include <filesystem>
#include <future>
#include <sstream>
#include <stdexcept>
#include <string>
#include <thread>
#include <tuple>
#include <vector>

#include <gtest/gtest.h>

using namespace Domain::EPSG;
using Samples::WorkingDB;

namespace {

// Add takes the entity over, hence the unique_ptr. Code 0 leaves the choice of a code to Add,
// which takes the next free user code.
template <class T> std::unique_ptr<T> Named(int code, std::string_view name) {
    auto entity = std::make_unique<T>();
    entity->SetCode(code);
    entity->SetName(name);
    return entity;
}

// Writes down what it hears: "7 9 all closing".
class Listener final : public EPSG_DB_Observer {
  public:
    void OnEntityTypeChanged(EntityType type) override { Add(std::to_string(static_cast<int>(type))); }
    void OnAllChanged() override { Add("all"); }
    void OnClosing() override { Add("closing"); }

    // Stays empty until the first notice, so a comparison with "" proves silence.
    std::string heard;

  private:
    void Add(std::string_view word) { heard.append(heard.empty() ? "" : " ").append(word); }
};

} // namespace

TEST(EPSG_DB, HoldsNoticesBackUntilTheTransactionEnds) {
    struct Case {
        const char *steps; // "(" begins, ")" ends, "!" ends by force, "C" clears the caches, numbers are changes
        const char *heard; // "|" is the end of the steps
    };
    for (const Case &test : {
             // Notices held back come out once for each type, in ascending order: 9 7 9 11 becomes
             // "7 9 11". Four changes are still listed singly; a fifth, even of a type already
             // noted, turns them into "all". Clearing the caches also swallows the single types
             // around it. A forced end closes all open levels, so the ")" after "!" finds nothing
             // to end and the 9 goes out at once.
             Case{"7", "7"},
             Case{"( 9 7 9 11 )", "7 9 11"},
             Case{"( 1 2 3 4 )", "1 2 3 4"},
             Case{"( 1 2 3 4 2 )", "all"},
             Case{"( ( 7 )", ""},
             Case{"( ( 7 ) )", "7"},
             Case{"( ( ( 7 ! ) 9", "7 9"},
             Case{"( 7 C )", "all"},
             Case{"C", "all"},
             Case{"( C 7 ) ( 9 )", "all 9"},
         }) {
        SCOPED_TRACE(test.steps);
        const auto database = WorkingDB();
        Listener listener;
        database->AddObserver(listener);
        std::istringstream steps(test.steps);
        for (std::string step; steps >> step;) {
            if (step == "(") {
                database->BeginTransaction();
            } else if (step == ")" || step == "!") {
                database->EndTransaction(step == "!");
            } else if (step == "C") {
                database->ClearCaches();
            } else {
                database->NotifyChanged(static_cast<EntityType>(std::stoi(step)));
            }
        }
        // Compared while the database is still open, or "closing" would be in the string as well.
        EXPECT_EQ(listener.heard, test.heard);
        database->RemoveObserver(listener);
    }
}

TEST(EPSG_DB, TellsObserversThatItCloses) {
    // Declared before the database, because it has to outlive it to hear the last notice.
    Listener listener;
    auto database = WorkingDB();
    database->AddObserver(listener);
    // An open transaction must not hold back the notice of closing.
    database->BeginTransaction();
    database.reset();
    EXPECT_EQ(listener.heard, "closing");
}

TEST(EPSG_DB, TakesBackWhatAnErrorInterrupts) {
    const auto database = WorkingDB();
    auto &units = database->DAO<UOM>();
    Listener listener;
    database->AddObserver(listener);
    {
        // Work is taken back when an EPSG_Transaction goes out of scope without Commit.
        EPSG_Transaction outer(*database);
        units.Add(Named<UOM>(45000, "cable"));
        try {
            // Its destructor must end the level opened by hand as well as its own, yet leave the
            // outer transaction open with unit 45000 in it.
            EPSG_Transaction inner(*database);
            database->BeginTransaction(); // left open by the error
            units.Add(Named<UOM>(45001, "knot"));
            throw std::runtime_error("interrupted");
        } catch (const std::runtime_error &) {
        }
        EXPECT_FALSE(units.GetByCode(45001));
        // Even the undoing of the inner part is not announced before the outer transaction ends.
        EXPECT_EQ(listener.heard, "");
        outer.Commit();
    }
    // Just one type was changed, but because part of the work was taken back, observers are told
    // to reload everything.
    EXPECT_EQ(listener.heard, "all");
    EXPECT_EQ(units.GetByCode(45000)->name, "cable");

    UOM *cable = units.GetByCode(45000);
    {
        // Never committed, so the saved name is undone at the end of the block.
        const EPSG_Transaction transaction(*database);
        cable->name = "fathom";
        EXPECT_TRUE(units.Save(*cable));
    }
    // The lookup gives a new entity read from the restored row; the old pointer keeps the
    // abandoned name.
    EXPECT_EQ(units.GetByCode(45000)->name, "cable");
    EXPECT_EQ(cable->name, "fathom") << "alive, though no longer followed";
    EXPECT_EQ(listener.heard, "all all");
    database->RemoveObserver(listener);
}

TEST(EPSG_DB, KeepsOneEntityForEachRow) {
    const auto database = WorkingDB();
    auto &units = database->DAO<UOM>();
    auto &ellipsoids = database->DAO<Ellipsoid>();
    // Add returns the cached entity itself, the same object that later lookups give.
    UOM *metre = units.Add(Named<UOM>(9001, "metre"));
    ASSERT_TRUE(metre);
    EXPECT_EQ(units.GetByCode(9001), metre);
    Ellipsoid *ellipsoid = ellipsoids.Add(Named<Ellipsoid>(0, "Own"));
    EXPECT_EQ(ellipsoid->code, 43000);
    // Named sets no unit: a new ellipsoid refers to 9001 by itself, and Add links it to the entity
    // of that code.
    EXPECT_EQ(ellipsoid->uom, metre);
    EXPECT_EQ(ellipsoids.Add()->code, 43001);

    // The caller's own copy brings the cached entity up to date.
    Ellipsoid copy = *ellipsoid;
    copy.name = "Changed";
    // Code 0 means no unit, so saving must also clear the link of the cached entity.
    copy.uomCode = 0;
    EXPECT_TRUE(ellipsoids.Save(copy));
    EXPECT_EQ(ellipsoids.GetByCode(43000), ellipsoid);
    EXPECT_EQ(ellipsoid->name, "Changed");
    EXPECT_FALSE(ellipsoid->uom);

    // What others may point at stays alive.
    EXPECT_TRUE(units.Delete(9001));
    // The second call finds no row to delete and says so.
    EXPECT_FALSE(units.Delete(9001));
    EXPECT_FALSE(units.GetByCode(9001));
    EXPECT_EQ(metre->name, "metre");
    database->ClearCaches();
    // The old entity is still alive, so its address cannot have been used again and the comparison
    // is sound.
    EXPECT_NE(ellipsoids.GetByCode(43000), ellipsoid);
    EXPECT_EQ(ellipsoid->name, "Changed");

    database->DisableCaching();
    database->ClearCaches();
    // Without caching, each lookup builds an entity of its own.
    EXPECT_NE(ellipsoids.GetByCode(43000), ellipsoids.GetByCode(43000));
}

TEST(EPSG_DB, EndsLoopsInAUsersData) {
    const auto database = WorkingDB();
    auto &dao = database->DAO<CoordRefSys>();
    for (const int code : {40000, 40001}) {
        auto crs = Named<CoordRefSys>(code, "turning");
        // Each of the two is the other's base. When 40000 is added, its base 40001 does not exist
        // yet.
        crs->baseCRSCode = code == 40000 ? 40001 : 40000;
        dao.Add(std::move(crs));
    }
    // Following the base codes would never end if loading did not recognise an entity it is
    // already working on. That has to hold without the cache too, so both ways are tried.
    for (const bool caching : {true, false}) {
        caching ? database->EnableCaching() : database->DisableCaching();
        database->ClearCaches();
        CoordRefSys *crs = dao.GetByCode(40000);
        ASSERT_TRUE(crs && crs->baseCRS);
        // The way back ends at the very same object, not at a second copy of 40000.
        EXPECT_EQ(crs->baseCRS->baseCRS, crs);
    }
}

TEST(EPSG_DB, SavesAnOperationWithItsValuesAndStepsOrNotAtAll) {
    const auto database = WorkingDB();
    auto &dao = database->DAO<CoordOp>();
    auto method = Named<CoordOpMethod>(9603, "Geocentric translations");
    method->reversible = true;
    database->DAO<CoordOpMethod>().Add(std::move(method));
    std::vector<CoordOpParm> parameters(3);
    // The codes are deliberately not in ascending order, so that the method's order can be told
    // from an order by code.
    parameters[0].code = 8607;
    parameters[1].code = 8605;
    parameters[1].signReversal = true;
    parameters[2].code = 8606;
    ASSERT_TRUE(database->DAO<CoordOpParm>().SaveMethodParameters(9603, parameters));

    // Builds a transformation whose values come in the order 8605, 8607, the reverse of the
    // method's, and leaves out 8606.
    const auto shift = [&](int code, int source, int target, double dx) {
        auto operation = Named<CoordOp>(code, "shift");
        operation->type = CoordOpType::Transformation;
        operation->methodCode = 9603;
        operation->sourceCRSCode = source;
        operation->targetCRSCode = target;
        operation->parmValues.resize(2);
        operation->parmValues[0].code = 8605;
        operation->parmValues[0].value = dx;
        operation->parmValues[1].code = 8607;
        return operation;
    };
    CoordOp *first = dao.Add(shift(35000, 4230, 4326, -87));
    ASSERT_TRUE(first);
    EXPECT_EQ(first->parmValues[0].code, 8607) << "in the method's order";
    // Place 1 now holds 8605, whose sign reversal was set on the method's parameter and not on the
    // value.
    EXPECT_TRUE(first->parmValues[1].signReversal);
    EXPECT_EQ(first->FindParmValue(8605)->value, -87);
    CoordOp *second = dao.Add(shift(35001, 4326, 4230, 5));

    auto chain = Named<CoordOp>(35002, "there and back");
    chain->type = CoordOpType::ConcatenatedOperation;
    // The empty step is dropped when the chain is stored; the order of the others is kept.
    chain->steps = {second, nullptr, first};
    CoordOp *stored = dao.Add(std::move(chain));
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->steps, (std::vector<CoordOp *>{second, first}));

    // The same value twice breaks the key, after the row and the first value were written.
    CoordOp broken = *first;
    broken.name = "broken";
    broken.parmValues = {broken.parmValues[0], broken.parmValues[0]};
    EXPECT_FALSE(dao.Save(broken));
    // The next lookup reads the tables, where a half-finished save would show. It gives a new
    // entity, so the pointer has to be fetched again.
    database->ClearCaches();
    first = dao.GetByCode(35000);
    EXPECT_EQ(first->name, "shift");
    EXPECT_EQ(first->parmValues.size(), 2U);

    std::vector<CoordOp *> between;
    dao.GetOperationsBetween(4230, 4326, between);
    // The second operation leads from 4326 to 4230, but counts as well because its method is
    // reversible. The chain has neither source nor target and is not found.
    EXPECT_EQ(between.size(), 2U);
    // Changed on the cached method without a Save, and the search goes by it at once: only the
    // operation in the direction asked for remains.
    database->DAO<CoordOpMethod>().GetByCode(9603)->reversible = false;
    dao.GetOperationsBetween(4230, 4326, between);
    // The list is replaced by each search, not added to.
    EXPECT_EQ(between, (std::vector<CoordOp *>{first}));

    EXPECT_TRUE(dao.Delete(35000));
    EXPECT_FALSE(database->DAO<CoordOpParmVal>().HasValues(35000));
    database->ClearCaches();
    // The chain survives the deletion of one of its steps and keeps the other.
    EXPECT_EQ(dao.GetByCode(35002)->steps.size(), 1U);
}

TEST(EPSG_DB, EachMethodHasItsOwnSignReversals) {
    const auto database = WorkingDB();
    auto &parameters = database->DAO<CoordOpParm>();
    std::vector<CoordOpParm> list(1);
    list[0].code = 8605;
    for (const int method : {9603, 9604}) {
        database->DAO<CoordOpMethod>().Add(Named<CoordOpMethod>(method, "method"));
        // Both methods use parameter 8605, but only 9604 reverses its sign. The flag must
        // therefore be stored for the pair of method and parameter; kept with the parameter alone,
        // the second save would change 9603 too.
        list[0].signReversal = method == 9604;
        EXPECT_TRUE(parameters.SaveMethodParameters(method, list));
    }
    database->ClearCaches();
    EXPECT_FALSE(database->DAO<CoordOpMethod>().GetByCode(9603)->parameters[0].signReversal);
    EXPECT_TRUE(database->DAO<CoordOpMethod>().GetByCode(9604)->parameters[0].signReversal);
}

TEST(EPSG_DB, ADatumCanBeInSeveralEnsembles) {
    const auto database = WorkingDB();
    auto &members = database->DAO<DatumEnsembleMember>();
    const auto add = [&](int ensemble, int datum, int sequence) {
        auto member = std::make_unique<DatumEnsembleMember>();
        member->GetRow() = {ensemble, datum, sequence};
        return members.Add(std::move(member));
    };
    // Added against their sequence, so that GetMembers has to sort: 1166 with sequence 1 must come
    // before 1152 with sequence 2.
    add(6326, 1152, 2);
    add(6326, 1166, 1);
    DatumEnsembleMember *other = add(6258, 1152, 1);
    // Datum 1152 is in both ensembles. Saving its place in 6258 must leave its row in 6326 at 2,
    // so a row is found by ensemble and datum together.
    other->sequence = 7;
    EXPECT_TRUE(members.Save(*other));
    database->ClearCaches();
    const auto ofWGS84 = members.GetMembers(6326);
    ASSERT_EQ(ofWGS84.size(), 2U);
    EXPECT_EQ(ofWGS84[0]->code, 1166);
    EXPECT_EQ(ofWGS84[1]->sequence, 2);
    EXPECT_EQ(members.GetMembers(6258)[0]->sequence, 7);

    // The members were added without a datum row for the ensemble; it needs one before it can be
    // deleted.
    database->DAO<Datum>().Add(Named<Datum>(6258, "Ensemble"));
    EXPECT_TRUE(database->DAO<Datum>().Delete(6258));
    EXPECT_FALSE(members.HasMembers(6258)) << "the next datum of that code is another one";
    EXPECT_TRUE(members.HasMembers(6326));
}

TEST(EPSG_DB, GivesAnObjectItsExtentAndScope) {
    const auto database = WorkingDB();
    auto &usages = database->DAO<Usage>();
    database->DAO<Extent>().Add(Named<Extent>(47000, "Block 7"));
    database->DAO<Scope>().Add(Named<Scope>(48000, "Seismic."));
    database->DAO<CoordRefSys>().Add(Named<CoordRefSys>(40000, "Platform"));
    // The CRS has no usage so far; the call then gives one that is ready to be filled in, under
    // the first user code.
    Usage usage = usages.GetCRSUsage(40000);
    EXPECT_EQ(usage.code, 49000);
    usage.extentCode = 47000;
    usage.scopeCode = 48000;
    EXPECT_TRUE(usages.Save(usage));
    EXPECT_EQ(usages.GetCRSUsage(40000).extentCode, 47000);
    // A usage belongs to a kind of object as well as to a code: a datum numbered 40000 has nothing
    // to do with this CRS.
    EXPECT_EQ(usages.GetDatumUsage(40000).extentCode, 0);
    EXPECT_TRUE(database->DAO<CoordRefSys>().FindCached(40000)->extent) << "known at once";
    database->ClearCaches();
    EXPECT_EQ(database->DAO<CoordRefSys>().GetByCode(40000)->extent->name, "Block 7");
    EXPECT_EQ(database->DAO<CoordRefSys>().GetByCode(40000)->scope->name, "Seismic.");

    // The next CRS gets the same code, and must not inherit them.
    EXPECT_TRUE(database->DAO<CoordRefSys>().Delete(40000));
    EXPECT_FALSE(database->DAO<CoordRefSys>().Add(Named<CoordRefSys>(0, "Another"))->extent);
}

TEST(EPSG_DB, ACoordinateSystemFindsAxesThatComeLater) {
    const auto database = WorkingDB();
    EPSG_EntityFactory factory(*database);
    const CoordSys *system = factory.CreateCoordSys(0, "bins", CoordSysType::Cartesian, 2, EntityMetaData());
    ASSERT_TRUE(system);
    EXPECT_FALSE(system->axis1);
    // The axis of order 2 is created first, so its place must come from the order and not from its
    // arrival. The system was loaded before either axis existed and still has to receive both.
    const CoordAxis *second = factory.CreateCoordAxis(0, system->code, 9921, "J-axis plus 90", "I", 1024, 2);
    const CoordAxis *first = factory.CreateCoordAxis(0, system->code, 9920, "north", "J", 1024, 1);
    ASSERT_TRUE(first && second);
    EXPECT_EQ(system->axis1, first);
    EXPECT_EQ(system->axis2, second);
}

TEST(EPSG_DB, CountsUserCodes) {
    const auto database = WorkingDB();
    auto &dao = database->DAO<CoordRefSys>();
    // With no rows at all, 0 counts as the first code.
    EXPECT_TRUE(dao.IsFirstCode(0));
    EXPECT_EQ(dao.NextUserCode(), 40000);
    // 61206405 lies far above the user codes and must not push the numbering up: the next code
    // follows 40005.
    for (const int code : {4326, 32631, 40000, 40005, 61206405}) {
        dao.Add(Named<CoordRefSys>(code, "crs"));
    }
    EXPECT_EQ(dao.NextUserCode(), 40006);
    EXPECT_TRUE(dao.IsFirstCode(4326));
    EXPECT_TRUE(dao.IsLastCode(40005));
    // The step leads from 32631 across the gap to the next code that exists.
    EXPECT_EQ(dao.GetNextCode(32631), 40000);
    // 0 says that there is no earlier code.
    EXPECT_EQ(dao.GetPreviousCode(4326), 0);
    // Save needs a code; only Add picks one.
    EXPECT_FALSE(dao.Save(*Named<CoordRefSys>(0, "no code")));
}

TEST(EPSG_DB, AddsWhatIsMissingOfWGS84) {
    const auto database = WorkingDB();
    const CoordRefSys *crs = database->EnsureWGS84Definitions(false);
    ASSERT_TRUE(crs && crs->datum && crs->datum->ellipsoid && crs->datum->primeMeridian);
    EXPECT_EQ(crs->code, 4326);
    EXPECT_EQ(crs->datum->frameReferenceEpoch, 1994);
    EXPECT_TRUE(crs->datum->ellipsoid->isEllipsoid);
    Listener listener;
    database->AddObserver(listener);
    // Nothing is missing any more, so the same entity comes back and nobody is notified.
    EXPECT_EQ(database->EnsureWGS84Definitions(false), crs);
    EXPECT_EQ(listener.heard, "");
    // With true the CRS is written again although it is complete. One type is announced, and the
    // datum stays the same object.
    EXPECT_EQ(database->EnsureWGS84Definitions(true)->datum, crs->datum);
    EXPECT_EQ(listener.heard, "7");
    database->RemoveObserver(listener);
}

TEST(EPSG_DB, FiltersFindNamesWithQuotes) {
    const auto database = WorkingDB();
    auto &dao = database->DAO<CoordRefSys>();
    for (const auto &[code, name, kind] : {std::tuple{40000, "O'Hara's grid", CRSKind::Projected},
                                           {40001, "O'Hara 3D", CRSKind::Geographic3D},
                                           {40002, "100% local", CRSKind::Projected}}) {
        auto crs = Named<CoordRefSys>(code, name);
        crs->kind = kind;
        crs->metaData.deprecated = code == 40002;
        dao.Add(std::move(crs));
    }
    Usage usage = database->DAO<Usage>().GetCRSUsage(40000);
    usage.extentCode = 1262;
    database->DAO<Usage>().Save(usage);

    // Returns the codes found as single digits, counted from 40000: "02" stands for 40000 and
    // 40002. Codes from 40010 on would need two digits and make the string ambiguous.
    const auto found = [&](const Filter &filter) {
        std::vector<EntitySummary> summaries;
        dao.GetSummaryList(summaries, filter);
        std::string codes;
        for (const EntitySummary &summary : summaries) {
            codes += std::to_string(summary.code - 40000);
        }
        return codes;
    };
    EXPECT_EQ(found(NoFilter()), "012");
    EXPECT_EQ(found(FilterByExactCRSName("O'Hara's grid")), "0");
    // Capitals make no difference, and the quote is searched for like any other character.
    EXPECT_EQ(found(FilterByPartialCRSNameOrCode("o'hara")), "01");
    // The underscore works as in an SQL like pattern, standing for any one character, so all three
    // codes match.
    EXPECT_EQ(found(FilterByPartialCRSNameOrCode("4000_")), "012");
    // The whole text is compared with the name. Were its quote to end the string in the SQL, the
    // condition 1 = 1 would let all three rows through.
    EXPECT_EQ(found(FilterFieldByString("coord_ref_sys_name", "' or 1 = 1 --")), "");
    // Two of the CRSs are projected, but 40002 is deprecated, which leaves 40000.
    EXPECT_EQ(found(CombinedFilter(FilterCRS(CRSSearchKind::Projected), SimpleFilter(CannedFilter::NotDeprecated))),
              "0");
    // The name finds 40000 and 40001, the extent just 40000; NoFilter adds no condition and must
    // not break the joined SQL.
    EXPECT_EQ(found(CombinedFilter(NoFilter(), FilterByPartialCRSNameOrCode("hara"), FilterCRSByExtent(1262))), "0");
    // The extent leaves 40000 and the name 40001, so no row meets all conditions.
    EXPECT_EQ(found(CombinedFilter(FilterCRSByExtent(1262), FilterCRS(CRSSearchKind::Any), NoFilter(),
                                   FilterByPartialCRSNameOrCode("3D"))),
              "");
    std::vector<EntitySummary> summaries;
    dao.GetSummaryList(summaries, SimpleFilter(CannedFilter::Geographic3DCRS));
    EXPECT_EQ(summaries.at(0).description, "geographic 3D");
}

// Every condition names columns that its table has.
TEST(EPSG_DB, CannedFiltersAreValid) {
    const auto database = WorkingDB();
    // The number picks the table that the filter is written for. The ranges have two exceptions:
    // 30 belongs to the operations and 31 to the coordinate systems, while 28, 29 and 32 are for
    // units. A filter added to the enumeration needs a place here and a higher upper bound.
    for (int number = 0; number <= 32; ++number) {
        const EntityType type = number < 10                   ? EntityType::CoordRefSys
                                : number < 16 || number == 30 ? EntityType::CoordOp
                                : number < 21                 ? EntityType::CoordOpMethod
                                : number < 25 || number == 31 ? EntityType::CoordSys
                                : number < 28                 ? EntityType::Datum
                                                              : EntityType::UOM;
        std::vector<EntitySummary> summaries;
        // A wrong column shows when SQLite prepares the statement, so empty tables are enough for
        // this test.
        EXPECT_NO_THROW(
            database->GetDAO(type)->GetSummaryList(summaries, SimpleFilter(static_cast<CannedFilter>(number))))
            << number;
    }
}

TEST(EPSG_DB, SaysWhyItCannotOpen) {
    const TempFolder folder;
    const std::string junk = folder.Write("junk.db", std::string(5000, 'x'));
    // A failed opening does not throw: the caller gets an object whose error text gives the
    // reason.
    EXPECT_EQ(EPSG_DB::NewReferenceDB(folder.Path("no.db"), "")->GetErrorText(),
              "Unable to find EPSG DB at: " + folder.Path("no.db"));
    EXPECT_EQ(EPSG_DB::NewReferenceDB(junk, "")->GetErrorText(), "error opening Reference EPSG DB at: " + junk);
    EXPECT_EQ(EPSG_DB::NewUserDB(folder.Path("no/user.db"), "", false)->GetErrorText(),
              "cannot create DB at: \n    " + folder.Path("no/user.db") + "\nfolder does not exist");
    for (const bool readOnly : {true, false}) {
        const auto database = EPSG_DB::NewUserDB(junk, "", readOnly);
        EXPECT_TRUE(database->HasFailed());
        EXPECT_TRUE(database->GetErrorText().starts_with("error creating DB at " + junk + " :\n\n"));
        // On a failed database GetDAO returns null, whereas DAO<T>, which returns a reference, has
        // to throw.
        EXPECT_FALSE(database->GetDAO(EntityType::Datum));
        EXPECT_THROW(database->DAO<Datum>(), DB::SQLiteException);
    }
    // A file that is not a database must be left as it was, even when opened for writing.
    EXPECT_EQ(folder.Read("junk.db"), std::string(5000, 'x'));
    // Opening read-only must not create the missing file.
    EXPECT_TRUE(EPSG_DB::NewUserDB(folder.Path("no.db"), "", true)->HasFailed());
    EXPECT_FALSE(Utils::FileExists(folder.Path("no.db")));
}

TEST(EPSG_DB, WaitsWhileAnotherProgramWrites) {
    const TempFolder folder;
    const std::string path = folder.Path("user.db");
    // Creates the file beforehand; the object is gone at the end of the statement, and its
    // connection with it.
    EPSG_DB::NewUserDB(path, "", false);
    // Makes the main thread wait until the lock is held. Without it the database might be opened
    // too early and the test would prove nothing.
    std::promise<void> locked;
    std::thread other([&] {
        DB::SQLite connection(path);
        // An exclusive transaction keeps other connections from reading and writing, so the
        // opening below must wait about 100 ms instead of failing.
        connection.Execute("begin exclusive");
        locked.set_value();
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        connection.Execute("commit");
    });
    locked.get_future().wait();
    EXPECT_EQ(EPSG_DB::NewUserDB(path, "", false)->GetErrorText(), "");
    // The thread uses locals of this test and must end before they do. The check above is an
    // EXPECT, which does not return early and so cannot skip this join.
    other.join();
}

TEST(EPSG_DB, IsReadOnlyInAWriteProtectedFolder) {
    const TempFolder folder;
    const std::string path = folder.Path("user.db");
    // Leaves a row in the file that can be looked up when writing is impossible.
    EPSG_DB::NewUserDB(path, "", false)->EnsureGreenwich();
    std::filesystem::permissions(path, std::filesystem::perms(0666)); // but its journal has no place
    std::filesystem::permissions(folder.Path(), std::filesystem::perms(0555));
    {
        // Root is not bound by permission bits, so the protection set above would have no effect
        // in a test run by root. The block ends this state before the permissions are set back.
        const AsNobody user;
        const auto database = EPSG_DB::NewUserDB(path, "", false);
        EXPECT_EQ(database->GetErrorText(), "");
        EXPECT_FALSE(database->IsWritable());
        EXPECT_TRUE(database->DAO<PrimeMeridian>().Exists(8901));
    }
    // Nothing can be removed from a folder without write permission, so the temporary folder needs
    // it back.
    std::filesystem::permissions(folder.Path(), std::filesystem::perms(0755));
}

TEST(EPSG_DB, KnowsItsVersionAndItsFile) {
    const TempFolder folder;
    const std::string path = folder.Path("dataset.db");
    EXPECT_EQ(EPSG_DB::NewUserDB(path, "", false)->GetDBVersion().version, "USER");
    // A user's file has no table of versions, which leaves the version unset but is no reason to
    // fail.
    EXPECT_FALSE(EPSG_DB::NewReferenceDB(path, "")->GetDBVersion().IsSet());
    // The newer version is inserted first, so simply taking the last row would give 11.029.
    DB::SQLite(path).ExecuteScript(
        "create table epsg_versionhistory (version_history_code integer, version_date date, version_number text);"
        "insert into epsg_versionhistory values (2, '2025-02-04', '11.031'), (1, '2025-01-21', '11.029')");
    const auto reference = EPSG_DB::NewReferenceDB(path, "");
    EXPECT_EQ(reference->GetDBVersion().version, "11.031");
    EXPECT_EQ(reference->GetDBVersion().date, App::DateTime::Encode(2025, 2, 4));
    EXPECT_EQ(reference->GetVersionDate("11.029"), App::DateTime::Encode(2025, 1, 21));
    // A version that the file doesn't list is looked up with EPSGVersionDate instead.
    EXPECT_EQ(reference->GetVersionDate("1.0"), EPSGVersionDate("1.0"));
    EXPECT_FALSE(reference->DAO<UOM>().Add()) << "read-only";

    // Another spelling of the same path must be recognised as the same file.
    const auto same = EPSG_DB::NewReferenceDB(folder.Path("./dataset.db"), "");
    EXPECT_TRUE(reference->IsSameDatabase(*same));
    const auto working = WorkingDB();
    EXPECT_TRUE(working->IsSameDatabase(*working));
    // Two working databases are not the same, even though they were made alike.
    EXPECT_FALSE(working->IsSameDatabase(*WorkingDB()) || working->IsSameDatabase(*reference));
}

TEST(EPSG_DB, RemembersRecentCodes) {
    const TempFolder folder;
    // A working database keeps its list in the data folder, while a user's file has it next to
    // itself, as long as that folder can be written to.
    Utils::SetDataFolder(folder.Path("settings"));
    EXPECT_EQ(WorkingDB()->GetRecentCodesPath(), folder.Path("settings/recent_codes.ini"));
    EXPECT_EQ(EPSG_DB::NewUserDB(folder.Path("user.db"), "", false)->GetRecentCodesPath(),
              folder.Path("recent_codes.ini"));
    std::filesystem::permissions(folder.Path(), std::filesystem::perms{0555});
    EXPECT_EQ(EPSG_DB::NewUserDB(folder.Path("user.db"), "", false)->GetRecentCodesPath(),
              folder.Path("settings/recent_codes.ini"))
        << "in a protected folder, also for root";
    std::filesystem::permissions(folder.Path(), std::filesystem::perms{0755});

    const std::string path = folder.Path("settings/recent_codes.ini");
    const auto codes = [&](EntityType type) { return RecentCodes(path, type).GetCodes(); };
    // Each round makes a new RecentCodes, so the list has to pass through the file every time. It
    // holds 100 codes, newest first: adding 101 drops code 1.
    for (int code = 1; code <= 101; ++code) {
        RecentCodes(path, EntityType::CoordRefSys).AddCode(code);
    }
    // Code 50 is in the list already and moves to the front without pushing another out: 50, 101,
    // 100 and so on, down to 2.
    RecentCodes(path, EntityType::CoordRefSys).AddCode(50);
    EXPECT_EQ(codes(EntityType::CoordRefSys).size(), 100U);
    EXPECT_EQ(codes(EntityType::CoordRefSys)[0], 50);
    EXPECT_EQ(codes(EntityType::CoordRefSys)[1], 101);
    EXPECT_EQ(codes(EntityType::CoordRefSys)[99], 2);
    RecentCodes(path, EntityType::CoordRefSys).RemoveCode(50);
    EXPECT_EQ(codes(EntityType::CoordRefSys).size(), 99U);
    // Each type has a list of its own in the file.
    EXPECT_TRUE(codes(EntityType::Datum).empty());
    EXPECT_NE(folder.Read("settings/recent_codes.ini").find("[RECENT_CRS]"), std::string::npos);
    // The data folder is shared by the whole process; later tests must not be left with a folder
    // that is about to vanish.
    Utils::SetDataFolder("");
}
