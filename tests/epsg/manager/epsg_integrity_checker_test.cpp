/*
 * Compares a working database with a reference database that both hold ED50 and checks what
 * EPSG_IntegrityChecker reports. The fixture builds both sides with the same helper; a test then
 * alters one side, runs CheckCRS, CheckTransformation or CheckAll, and reads the outcome from the
 * entities (GetErrors, GetIntegrityStatus) or from the findings of the checker. The checker gets
 * plain pointers to databases that the tests own. Later tests cover changes saved after a check,
 * the end of a checker or database, and a reference with an older data model.
 */
#include "epsg/manager/epsg_integrity_checker.h"
#include "foundation/sqlite/sqlite.h"
#include "tests/epsg/sample_database.h"
#include "tests/support/temp_folder.h"

#include <optional>
#include <vector>

#include <gtest/gtest.h>

using namespace Domain::EPSG;
using Samples::Add;
using Samples::AddLocalCRS;
using Samples::WorkingDB;

namespace {

// ED50 in two databases that agree.
class IntegrityCheckerTest : public testing::Test {
  protected:
    // The CRS is added first and linked last: setting datumCode alone is not enough, so it is
    // saved again through the DAO. The tests rely on crs->datum leading to datum 6230 and from
    // there to ellipsoid 7022.
    static CoordRefSys *AddED50(EPSG_DB &database) {
        CoordRefSys *crs = AddLocalCRS(database, 4230);
        crs->name = "ED50";
        Add<Ellipsoid>(database, {7022, "International 1924", 6378388, 9001, 297, 0, true});
        Add<Datum>(database, {.code = 6230,
                              .name = "European Datum 1950",
                              .originDescription = "Potsdam",
                              .ellipsoidCode = 7022,
                              .primeMeridianCode = 8901,
                              .publicationDate = "1950"});
        crs->datumCode = 6230;
        EXPECT_TRUE(database.DAO<CoordRefSys>().Save(*crs));
        return crs;
    }

    // Members are built in the order of declaration, so both databases must stay above the CRS
    // pointers and the checker that use them. Destruction runs the other way, which ends the
    // checker before its databases.
    std::unique_ptr<EPSG_DB> reference = WorkingDB();
    std::unique_ptr<EPSG_DB> database = WorkingDB();
    CoordRefSys *expected = AddED50(*reference);
    CoordRefSys *crs = AddED50(*database);
    // An optional lets a test end the checker early with reset() while the databases live on.
    std::optional<EPSG_IntegrityChecker> checker{std::in_place, reference.get(), database.get()};
};

} // namespace

TEST_F(IntegrityCheckerTest, GivesEveryEntityItsStatus) {
    // A user's CRS gets MatchesReference as soon as it has no findings, whereas its datum is told
    // apart as ValidUserEntity. The two expectations below differ for that reason.
    const CoordRefSys *own = AddLocalCRS(*database);
    // It has neither a coordinate system nor a datum, which gives exactly the two errors expected
    // below. No code is set here, so the expected text has to be built from the code found in
    // broken->code.
    CoordRefSys *broken = Add<CoordRefSys>(*database, {.name = "Broken", .kind = CRSKind::Geographic2D});
    checker->CheckAll();
    EXPECT_EQ(crs->GetIntegrityStatus(), IntegrityStatus::MatchesReference);
    EXPECT_EQ(crs->datum->ellipsoid->GetIntegrityStatus(), IntegrityStatus::MatchesReference);
    EXPECT_EQ(own->GetIntegrityStatus(), IntegrityStatus::MatchesReference) << "a CRS without findings";
    EXPECT_EQ(own->datum->GetIntegrityStatus(), IntegrityStatus::ValidUserEntity);
    EXPECT_EQ(broken->GetIntegrityStatus(), IntegrityStatus::HasErrors);
    const std::string name = std::to_string(broken->code) + " Broken";
    // The whole list is compared: one heading for the faulty CRS, then its errors, and nothing for
    // the sound entities.
    EXPECT_EQ(checker->GetFindings(),
              std::vector<std::string>({"CRS " + name + " has the following integrity errors:",
                                        "Coordinate Reference System " + name + ": coordinate system is missing",
                                        "Coordinate Reference System " + name + ": datum is missing"}));
}

// Each case changes one thing in a fresh copy of ED50. An empty error list means that the checker
// must tolerate the difference, as with case and punctuation in " EUROPEAN datum, 1950";
// "European-Datum 1950" in contrast must be reported.
TEST_F(IntegrityCheckerTest, TellsDifferencesThatMatter) {
    const struct {
        const char *what;
        // A plain function pointer is enough because the lambdas capture nothing.
        void (*change)(CoordRefSys &crs);
        std::vector<std::string> errors; // of the CRS, its datum and its ellipsoid
    } cases[] = {
        {"spelling", [](CoordRefSys &c) { c.datum->name = " EUROPEAN datum, 1950"; }, {}},
        {"no name", [](CoordRefSys &c) { c.datum->name = ""; }, {}},
        {"spelling of headers", [](CoordRefSys &c) { c.name = "ED-50"; }, {}},
        {"name of another CRS",
         [](CoordRefSys &c) { c.name = "ED87"; },
         {"name:\n    expected: \"ED50\"\n    found:    \"ED87\""}},
        {"no date", [](CoordRefSys &c) { c.datum->publicationDate = ""; }, {}},
        {"other date",
         [](CoordRefSys &c) { c.datum->publicationDate = "1950-06-30"; },
         {"realization epoch:\n    expected: \"1950-01-01\"\n    found:    \"1950-06-30\""}},
        {"date of a later version",
         [](CoordRefSys &c) {
             // The same date is an error in the case above. Here it passes because the data source
             // names an EPSG version, so the two lines belong together.
             c.datum->publicationDate = "1950-06-30";
             c.datum->metaData.dataSource = "EPSG 10.076";
         },
         {}},
        {"rounding", [](CoordRefSys &c) { c.datum->ellipsoid->semiMajorAxis += 5e-9; }, {}},
        {"name",
         [](CoordRefSys &c) { c.datum->name = "European-Datum 1950"; },
         {"datum name:\n    expected: \"European Datum 1950\"\n    found:    \"European-Datum 1950\"",
          "name:\n    expected: \"European Datum 1950\"\n    found:    \"European-Datum 1950\""}},
        {"axis",
         [](CoordRefSys &c) { c.datum->ellipsoid->semiMajorAxis = 6378388.5; },
         {"SMA:\n    expected: \"6378388\"\n    found:    \"6378388.5\""}},
        {"user's datum",
         [](CoordRefSys &c) { c.datum->code = 42000; },
         {"datum code:\n    expected: \"6230\"\n    found:    \"non EPSG\""}},
        {"no datum", [](CoordRefSys &c) { c.datum = nullptr; }, {"invalid datum"}},
        {"kind",
         [](CoordRefSys &c) { c.kind = CRSKind::Geographic3D; },
         {"type:\n    expected: \"3\"\n    found:    \"4\""}},
        {"code", [](CoordRefSys &c) { c.code = 4231; }, {"Unable to find EPSG record"}},
    };
    for (const auto &test : cases) {
        SCOPED_TRACE(test.what);
        const auto changed = WorkingDB();
        CoordRefSys *found = AddED50(*changed);
        // Kept before the change, since the case "no datum" clears found->datum and the loop below
        // still needs the datum and its ellipsoid.
        Datum *datum = found->datum;
        test.change(*found);
        EPSG_IntegrityChecker check(reference.get(), changed.get());
        check.CheckCRS(found);
        std::vector<std::string> errors;
        // The order CRS, datum, ellipsoid fixes the order of the expected texts. A renamed datum
        // therefore appears twice, first as "datum name" and then as "name".
        for (const Entity *entity : std::initializer_list<const Entity *>{found, datum, datum->ellipsoid}) {
            errors.insert(errors.end(), entity->GetErrors().begin(), entity->GetErrors().end());
        }
        EXPECT_EQ(errors, test.errors);
        // The checker's own findings must agree with the errors kept by the entities, also when
        // there are none.
        EXPECT_EQ(check.HasFindings(), !test.errors.empty());
    }
}

TEST_F(IntegrityCheckerTest, APoleMayDifferByLessThanAMillimetre) {
    // The dataset defines Clarke 1866 and others by their axes, headers by a flattening.
    Ellipsoid &known = *expected->datum->ellipsoid;
    const Ellipsoid &found = *crs->datum->ellipsoid;
    // The semi-minor axis of ED50 follows from its flattening: 6378388 - 6378388 / 297 =
    // 6356911.94613. The first value is about 0.13 mm away and counts as the same, the second
    // about 1.37 mm and does not.
    for (const auto &[semiMinorAxis, isSame] : {std::pair(6356911.946, true), {6356911.9475, false}}) {
        // With the flattening at zero, the reference ellipsoid is defined by its semi-minor axis.
        // ResetConstants has to come after both edits, or values derived from the old definition
        // could remain in use.
        known.inverseFlattening = 0;
        known.semiMinorAxis = semiMinorAxis;
        known.ResetConstants();
        checker->CheckCRS(crs);
        EXPECT_EQ(found.GetErrors().empty(), isSame) << semiMinorAxis;
    }
}

// The reference says "OSGB36" and each copy says "OSGB 1936". Whether that is an error depends on
// the data source of the copy and on the kind of database that holds it.
TEST(IntegrityChecker, TakesWhatWasRightInTheVersionThatAFileNames) {
    const auto addOSGB = [](EPSG_DB &db, const char *name, const std::string &dataSource) {
        CoordRefSys *osgb = AddLocalCRS(db, 4277);
        osgb->name = name;
        osgb->metaData.dataSource = dataSource;
        EXPECT_TRUE(db.DAO<CoordRefSys>().Save(*osgb));
        return osgb;
    };
    const auto dataset = WorkingDB();
    addOSGB(*dataset, "OSGB36", "EPSG");
    const std::string renamed = "name:\n    expected: \"OSGB36\"\n    found:    \"OSGB 1936\"";
    // The last number has to be taken as the version. Reading 2012 in the second source would make
    // it too new for the old name, and reading 8 in the third would make it old enough, although
    // an error is expected there.
    const std::pair<std::string, std::vector<std::string>> cases[] = {
        {"EPSG 9.8", {}}, {"EPSG Dataset 2012 10.011", {}}, {"EPSG Dataset 8 10.076", {renamed}}, {"USER", {renamed}}};
    for (const auto &[dataSource, errors] : cases) {
        const auto changed = WorkingDB();
        CoordRefSys *found = addOSGB(*changed, "OSGB 1936", dataSource);
        // The checker is a temporary and is gone after this statement; the errors stay with the
        // entity and can be read below.
        EPSG_IntegrityChecker(dataset.get(), changed.get()).CheckCRS(found);
        EXPECT_EQ(found->GetErrors(), errors) << dataSource;
    }

    // Declared before the database so that it is destroyed after it, when the file is no longer
    // open.
    const TempFolder folder;
    // The data source "EPSG 9.8" excused the old name in a working database. In a user database
    // the same copy must have errors.
    const auto user = EPSG_DB::NewUserDB(folder.Path("user.db"), "", false);
    CoordRefSys *copy = addOSGB(*user, "OSGB 1936", "EPSG 9.8");
    EPSG_IntegrityChecker(dataset.get(), user.get()).CheckCRS(copy);
    EXPECT_TRUE(copy->HasErrors()) << "the user has an outdated copy";
}

TEST_F(IntegrityCheckerTest, AFileTellsNoKindsOfGeodeticDatums) {
    // Only the reference datum changes its type; the checked one keeps its own, and neither type
    // may lead to an error on it.
    for (const DatumType type : {DatumType::DynamicGeodetic, DatumType::Ensemble}) {
        expected->datum->type = type;
        checker->CheckCRS(crs);
        EXPECT_EQ(crs->datum->GetErrors(), std::vector<std::string>()) << DatumTypeName(type);
    }
}

TEST_F(IntegrityCheckerTest, ComparesTheParametersOfOperations) {
    const auto addOperation = [](EPSG_DB &db, const std::vector<CoordOpParmValRow> &values) {
        // Each case adds method 9603 and operation 1133 to the same database again, so a case must
        // check the pointer returned by its own call.
        auto method = std::make_unique<CoordOpMethod>();
        method->code = 9603;
        method->name = "Geocentric translations (geog2D domain)";
        db.DAO<CoordOpMethod>().Add(std::move(method));
        // One parameter is made per value, so the method lists as many parameters as the operation
        // has values. The third case below needs this to get 2 against 5.
        std::vector<CoordOpParm> parameters;
        auto operation = std::make_unique<CoordOp>();
        operation->code = 1133;
        operation->type = CoordOpType::Transformation;
        operation->methodCode = 9603;
        for (const CoordOpParmValRow &value : values) {
            CoordOpParm &parameter = parameters.emplace_back();
            parameter.code = value.code;
            parameter.name = ParameterNameFromCode(value.code);
            operation->parmValues.emplace_back().GetRow() = value;
        }
        db.DAO<CoordOpParm>().SaveMethodParameters(9603, parameters);
        return db.DAO<CoordOp>().Add(std::move(operation));
    };
    const CoordOpParmValRow x{.code = 8605, .value = -87, .uomCode = 9001};
    const CoordOpParmValRow y{.code = 8606, .value = -98, .uomCode = 9001};
    const CoordOpParmValRow otherY{.code = 8606, .value = 98, .uomCode = 9001};
    const CoordOpParmValRow file{.code = 8666, .fileRef = "geoid.gtx"};
    const CoordOpParmValRow crsCode{.code = 1048, .value = 4326};
    const CoordOpParmValRow crsCodeInHeader{.code = 1048, .value = 4326, .uomCode = 9201};
    const CoordOpParmValRow angle{.code = 8614, .value = 8.3, .uomCode = 9110}; // 8 degrees and 30 minutes
    const CoordOpParmValRow angleInHeader{.code = 8614, .value = 8.5, .uomCode = 9102};
    // The row ties unit 9110 to unit 9102, in which 8.3 means 8 + 30 / 60 = 8.5, the value of
    // angleInHeader.
    Add<UOM>(*reference, {9110, "sexagesimal DMS", UOMType::Angle, 9102});
    addOperation(*reference, {file, x, y, crsCode, angle});
    // The first case has another order of parameters, another unit for the angle and a unit on the
    // CRS code, yet no errors: values are paired by parameter, not by position. In the last case
    // the differing count is the single error, and the missing parameters are not listed one by
    // one.
    const std::pair<std::vector<CoordOpParmValRow>, std::vector<std::string>> cases[] = {
        {{x, y, crsCodeInHeader, file, angleInHeader}, {}},
        {{x, otherY, crsCode, file, angle},
         {"parameter \"Y-axis translation\" has value \"98\" but reference parameter has value \"-98\""}},
        {{x, y}, {"method has 2 parameters, but reference method has 5"}}};
    for (const auto &[values, errors] : cases) {
        CoordOp *found = addOperation(*database, values);
        checker->CheckTransformation(found);
        EXPECT_EQ(found->GetErrors(), errors);
        EXPECT_EQ(found->GetIntegrityStatus() == IntegrityStatus::HasErrors, !errors.empty());
    }
}

TEST_F(IntegrityCheckerTest, ReloadsAnEntityFromTheReference) {
    // The wrong axis is stored as well as set in memory, so the database itself departs from the
    // reference.
    crs->datum->ellipsoid->semiMajorAxis = 1;
    ASSERT_TRUE(database->DAO<Ellipsoid>().Save(*crs->datum->ellipsoid));
    checker->CheckAll();
    ASSERT_TRUE(checker->HasFindings());
    // The entity finds the reference through the checker that CheckAll gave it. The findings must
    // vanish with the reload, without another check.
    crs->datum->ellipsoid->ReloadFromReference();
    EXPECT_EQ(crs->datum->ellipsoid->semiMajorAxis, 6378388);
    EXPECT_FALSE(checker->HasFindings());
}

TEST_F(IntegrityCheckerTest, NoEntityAsksACheckerThatIsGone) {
    checker->CheckAll();
    EPSG_IntegrityChecker other(reference.get(), database.get());
    // A null operation is accepted, and this call does not make the second checker responsible for
    // the CRS.
    other.CheckTransformation(nullptr);
    // The entity must now answer null instead of pointing to a destroyed checker, and a reload has
    // to cope with that.
    checker.reset();
    EXPECT_FALSE(crs->GetIntegrityChecker());
    crs->ReloadFromReference();

    other.CheckAll();
    EXPECT_EQ(crs->GetIntegrityChecker(), &other);
    // This ends the entities too, so crs must not be used from here on. The remaining checker has
    // to notice the loss, and its CheckAll must still return.
    database.reset();
    EXPECT_FALSE(other.IsValid());
    other.CheckAll();
}

TEST_F(IntegrityCheckerTest, ACRSIsAsGoodAsTheWorstOfItsPartsWhateverChanges) {
    // The grid is built on ED50 through baseCRSCode, so it depends on the ellipsoid of ED50 as
    // well as on its own projection.
    const auto addGrid = [](EPSG_DB &target) {
        Add<CoordOpMethod>(target, {.code = 9807, .name = "Transverse Mercator"});
        const auto *projection = Add<CoordOp>(target, {.code = 16031, .name = "UTM zone 31N", .methodCode = 9807});
        return Add<CoordRefSys>(target, {.code = 23031,
                                         .name = "ED50 / UTM zone 31N",
                                         .kind = CRSKind::Projected,
                                         .baseCRSCode = 4230,
                                         .projectionCode = projection->code});
    };
    addGrid(*reference);
    const CoordRefSys *grid = addGrid(*database);
    checker->CheckAll();
    // Asks both entities anew at every call. CheckAll is not repeated below, so each changed
    // answer must come from the Save before it.
    const auto statuses = [&] { return std::pair(crs->GetIntegrityStatus(), grid->GetIntegrityStatus()); };
    const std::pair sound = {IntegrityStatus::MatchesReference, IntegrityStatus::MatchesReference};
    ASSERT_EQ(statuses(), sound) << checker->GetFindings().size();

    // A copy is edited and saved, leaving the entity itself untouched until the DAO takes the
    // change. The error climbs from the ellipsoid to ED50 and on to the grid.
    Ellipsoid ellipsoid = *crs->datum->ellipsoid;
    ellipsoid.semiMajorAxis = 6378137;
    EXPECT_TRUE(database->DAO<Ellipsoid>().Save(ellipsoid));
    EXPECT_EQ(statuses(), std::pair(IntegrityStatus::HasErrors, IntegrityStatus::HasErrors));
    ellipsoid.semiMajorAxis = 6378388;
    EXPECT_TRUE(database->DAO<Ellipsoid>().Save(ellipsoid));
    EXPECT_EQ(statuses(), sound);

    // The projection belongs to the grid alone, so ED50 has to keep its good status.
    CoordOp projection = *grid->projection;
    projection.name = "UTM zone 32N";
    EXPECT_TRUE(database->DAO<CoordOp>().Save(projection));
    EXPECT_EQ(statuses(), std::pair(IntegrityStatus::MatchesReference, IntegrityStatus::HasErrors));
}

// Old datasets have areas in place of extents.
TEST_F(IntegrityCheckerTest, AnOldReferenceIsNotAskedForExtents) {
    const TempFolder folder;
    const std::string path = folder.Path("epsg.db");
    // The temporary database is destroyed at the end of the statement, which closes the file
    // before SQLite opens it for the script.
    AddED50(*EPSG_DB::NewUserDB(path, "", false));
    DB::SQLite(path).ExecuteScript("drop table epsg_extent; drop table epsg_scope; drop table epsg_usage;"
                                   "pragma user_version = 0");
    const auto old = EPSG_DB::NewReferenceDB(path, "");
    ASSERT_FALSE(old->IsDataModelV10OrLater());
    // Without an extent on the checked CRS there would be nothing to ask the old reference for,
    // and the test would prove nothing.
    ASSERT_TRUE(crs->extent);
    EPSG_IntegrityChecker(old.get(), database.get()).CheckAll();
    EXPECT_EQ(crs->GetIntegrityStatus(), IntegrityStatus::MatchesReference);
}
