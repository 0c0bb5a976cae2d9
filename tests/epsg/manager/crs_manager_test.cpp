#include "epsg/database/epsg_db_populator.h"
#include "epsg/manager/crs_manager.h"
#include "epsg/manager/epsg_integrity_checker.h"
#include "foundation/sqlite/sqlite.h"
#include "tests/epsg/dataset.h"
#include "tests/epsg/sample_database.h"
#include "tests/support/temp_folder.h"

#include <vector>

using namespace Domain::EPSG;
using Samples::Add;
using Samples::AddLocalCRS;
using Samples::WorkingDB;

namespace {

class Listener final : public CRSManagerObserver {
  public:
    void OnCRSCreated(EPSG_DBKind, int code) override { crsCode = code; }
    void OnTransformationCreated(EPSG_DBKind, int code) override { transformationCode = code; }

    int crsCode = 0;
    int transformationCode = 0;
};

template <class T> int Count(EPSG_DB &database) {
    std::vector<EntitySummary> rows;
    database.DAO<T>().GetAllSummaries(rows);
    return static_cast<int>(rows.size());
}

void Choose(EntitySource &source, EPSG_DB &database, int code) {
    source.code = code;
    source.database = &database;
}

// Two databases, as when a wizard picks from one what it saves in the other.
class CRSManagerTest : public testing::Test {
  protected:
    void SetUp() override {
        for (EPSG_DB *database : {source.get(), target.get()}) {
            EPSG_DB_Populator(*database).PopulateBaseTables();
        }
        local = AddLocalCRS(*source);
    }

    // A transverse Mercator on the local CRS, new and in the source's numbering.
    CRSOptions LocalTM() {
        CRSOptions options;
        options.name = "Local / TM 3 E";
        options.scope = "Site survey.";
        Choose(options.extent, *source, local->extent->code);
        Choose(options.coordinateSystem, *source, 4400);
        Choose(options.baseCRS, *source, local->code);
        options.newProjection = true;
        options.projectionOptions.name = "TM 3 E";
        Choose(options.projectionOptions.method, *source, MethodCode::TransverseMercator);
        options.projectionOptions.parameters = {{8801, {"0", UnitCode::Degree}},
                                                {8802, {"3 30 00 E", UnitCode::DegreeMinuteSecondHemisphere}},
                                                {8805, {"0.9996", UnitCode::Unity}},
                                                {8806, {"500000", UnitCode::Metre}},
                                                {8807, {"0", UnitCode::Metre}}};
        return options;
    }

    TransformationOptions Translation(const CoordRefSys &from, const CoordRefSys &to) {
        TransformationOptions options;
        options.name = from.name + " to " + to.name;
        Choose(options.sourceCRS, *target, from.code);
        Choose(options.targetCRS, *target, to.code);
        Choose(options.method, *target, MethodCode::GeocentricTranslationsGeog2D);
        options.parameters = {{8605, {"-87.5", 9001}}, {8606, {"-98", 9001}}, {8607, {"-121", 9001}}};
        return options;
    }

    CoordOp *Save(TransformationOptions options) {
        EXPECT_TRUE(manager.SaveNewTransformation(*target, options)) << manager.GetErrorText();
        return options.newTransformation;
    }

    std::unique_ptr<EPSG_DB> source = WorkingDB();
    std::unique_ptr<EPSG_DB> target = WorkingDB();
    CoordRefSys *local = nullptr;
    Listener listener;
    CRSManager manager{&listener};
};

} // namespace

TEST_F(CRSManagerTest, SavesAProjectedCRSWithAllThatItNeeds) {
    CRSOptions options = LocalTM();
    ASSERT_TRUE(manager.SaveNewCRS(*target, options)) << manager.GetErrorText();
    ASSERT_TRUE(options.newCRS);
    EXPECT_EQ(listener.crsCode, options.newCRS->code);

    target->ClearCaches(); // what was stored counts
    const CoordRefSys *crs = target->DAO<CoordRefSys>().GetByCode(listener.crsCode);
    ASSERT_TRUE(crs && crs->baseCRS && crs->projection && crs->extent && crs->scope);
    EXPECT_EQ(crs->name, "Local / TM 3 E");
    EXPECT_EQ(crs->extent->name, "Block 9");
    EXPECT_EQ(crs->scope->name, "Site survey.");
    EXPECT_EQ(crs->baseCRS->name, "Local") << "the copy of the base takes a user code, too";
    EXPECT_EQ(crs->projection->code, 35000);
    EXPECT_EQ(crs->projection->scope->code, 48001);
    EXPECT_EQ(crs->projection->FindParmValue(8802)->value, 3.5);
    EXPECT_EQ(crs->projection->FindParmValue(8805)->value, 0.9996);
    EXPECT_EQ(manager.GetLog(), CRSManagerLog({{EPSG_DBKind::Working, EPSG_DBKind::Working, local->code,
                                                crs->baseCRSCode, EntityType::CoordRefSys, CRSManagerAction::Copied,
                                                source->DAO<CoordRefSys>().GetIdentity(local->code),
                                                target->DAO<CoordRefSys>().GetIdentity(crs->baseCRSCode)}}));
}

TEST_F(CRSManagerTest, AFailedSaveLeavesNothingBehind) {
    const int crss = Count<CoordRefSys>(*target);
    const struct {
        const char *refused;
        const char *message;
    } cases[] = {
        {"before insert on epsg_coordoperation", "unable to save new Projection to database"},
        {"before insert on epsg_coordinatereferencesystem when new.coord_ref_sys_name like '%TM%'",
         "unable to save new CRS to database"},
        {"before insert on epsg_ellipsoid", "unable to import Coordinate Reference System 40000"},
        {"before insert on epsg_usage when new.object_table_name like '%system'", "unable to import"},
    };
    for (const auto &test : cases) {
        SCOPED_TRACE(test.refused);
        target->GetSQLite()->Execute("create temp trigger refuse " + std::string(test.refused) +
                                     " begin select raise(abort, 'no'); end");
        CRSOptions options = LocalTM();
        EXPECT_FALSE(manager.SaveNewCRS(*target, options));
        EXPECT_EQ(manager.GetErrorText().find(test.message), 0U) << manager.GetErrorText();
        EXPECT_TRUE(manager.GetErrorText().ends_with("\n\nno")) << manager.GetErrorText() << ": the database's reason";
        EXPECT_FALSE(options.newCRS);
        EXPECT_TRUE(manager.GetLog().empty());
        EXPECT_EQ(Count<CoordRefSys>(*target), crss);
        EXPECT_EQ(Count<CoordOp>(*target), 0);
        EXPECT_EQ(Count<Scope>(*target), 0);
        EXPECT_FALSE(target->DAO<CoordRefSys>().GetByCode(40000)) << "not from the cache either";
        target->GetSQLite()->Execute("drop trigger refuse");
    }
    EXPECT_EQ(listener.crsCode, 0);
}

TEST_F(CRSManagerTest, KeepsTheCodesOfReferencesIntoTheSameDatabase) {
    CRSOptions options;
    options.kind = CRSKind::Geographic2D;
    options.name = "Local 2";
    Choose(options.coordinateSystem, *source, local->coordSysCode);
    Choose(options.geodeticDatum, *source, local->datumCode);
    ASSERT_TRUE(manager.SaveNewCRS(*source, options)) << manager.GetErrorText();
    EXPECT_EQ(options.newCRS->code, local->code + 1);
    EXPECT_EQ(options.newCRS->datum, local->datum);
    EXPECT_FALSE(options.newCRS->extent) << "none was given";
    EXPECT_TRUE(manager.GetLog().empty());
}

TEST_F(CRSManagerTest, ChecksADefinitionBeforeItWritesAnything) {
    const struct {
        void (*spoil)(CRSOptions &options);
        std::string message;
    } cases[] = {
        {[](CRSOptions &o) { o.kind = CRSKind::Geocentric; }, ""},
        {[](CRSOptions &o) { o.baseCRS.database = nullptr; }, "invalid database for CRS base crs"},
        {[](CRSOptions &o) { o.baseCRS.code = 0; }, "code not given for base geographic CRS"},
        {[](CRSOptions &o) { o.baseCRS.code = 4230; }, "unable to find base geographic CRS with code 4230 in database"},
        {[](CRSOptions &o) { o.coordinateSystem.code = 6422; },
         "coordinate system 6422 is type ellipsoidal but expected cartesian"},
        {[](CRSOptions &o) { o.coordinateSystem.code = 6500; },
         "coordinate system 6500 has 3 dimensions but expected 2"},
        {[](CRSOptions &o) { o.projectionOptions.parameters[8805].value.clear(); },
         "no value for method parm 8805: Scale factor at natural origin"},
        {[](CRSOptions &o) { o.projectionOptions.parameters.erase(8802); },
         "no value for method parm 8802: Longitude of natural origin"},
        {[](CRSOptions &o) { o.newProjection = false; }, "invalid database for CRS projection"},
        {[](CRSOptions &o) { o.kind = CRSKind::Vertical; }, "invalid database for CRS vertical datum"},
        {[](CRSOptions &o) { o.kind = CRSKind::Compound; }, "invalid database for CRS horizontal CRS"},
    };
    for (const auto &test : cases) {
        CRSOptions options = LocalTM();
        test.spoil(options);
        EXPECT_FALSE(manager.SaveNewCRS(*target, options)) << test.message;
        EXPECT_EQ(manager.GetErrorText(), test.message);
        EXPECT_EQ(Count<Scope>(*target), 0);
    }
}

TEST_F(CRSManagerTest, SavesTransformationsAndChainsOfThem) {
    const CoordRefSys *a = Add<CoordRefSys>(*target, {.name = "A", .kind = CRSKind::Geographic2D});
    const CoordRefSys *b = Add<CoordRefSys>(*target, {.name = "B", .kind = CRSKind::Geographic2D});
    const CoordRefSys *c = Add<CoordRefSys>(*target, {.name = "C", .kind = CRSKind::Geographic2D});
    TransformationOptions grid = Translation(*b, *c);
    grid.method.code = MethodCode::NTv2;
    grid.parameters = {{ParmCode::LatitudeLongitudeDifferenceFile, {"local.gsb", 0}}};
    const CoordOp *second = Save(grid);
    EXPECT_EQ(second->parmValues.at(0).fileRef, "local.gsb");
    const CoordOp *first = Save(Translation(*a, *b));
    EXPECT_EQ(first->FindParmValue(ParmCode::XTranslation)->value, -87.5);
    EXPECT_EQ(listener.transformationCode, first->code);

    TransformationOptions chain = Translation(*a, *c);
    chain.type = CoordOpType::ConcatenatedOperation;
    chain.method = EntitySource("transformation method");
    const auto refusalOf = [&](std::vector<const CoordOp *> steps) {
        chain.steps.clear();
        for (const CoordOp *step : steps) {
            chain.steps.emplace_back(step->code, target.get());
        }
        return manager.SaveNewTransformation(*target, chain) ? "" : manager.GetErrorText();
    };
    const std::string atA = std::to_string(a->code) + " A";
    const std::string atC = std::to_string(c->code) + " C.";
    EXPECT_EQ(refusalOf({first}), "Its steps end at " + std::to_string(b->code) + " B, not at " + atC);
    EXPECT_EQ(refusalOf({}), "Its steps end at " + atA + ", not at " + atC);
    EXPECT_EQ(refusalOf({second, first}), "Its step " + second->GetCodeAndName(" ") + " doesn't begin at " + atA + ".");
    chain.steps = {{first->code, target.get()}, {second->code, target.get()}};
    const int code = Save(chain)->code;
    target->ClearCaches();
    std::vector<int> steps;
    for (const CoordOp *step : target->DAO<CoordOp>().GetByCode(code)->steps) {
        steps.push_back(step->code);
    }
    EXPECT_EQ(steps, std::vector<int>({first->code, second->code}));
}

TEST_F(CRSManagerTest, DoesNotStoreANumberWithoutItsUnit) {
    const CoordRefSys *a = Add<CoordRefSys>(*target, {.name = "A", .kind = CRSKind::Geographic2D});
    const UOM *cable = Add<UOM>(*source, {0, "cable", UOMType::Length, 9001, 185.2, 1});
    TransformationOptions options = Translation(*a, *a);
    options.parameters[8605] = {"2", cable->code};
    EXPECT_FALSE(manager.SaveNewTransformation(*target, options));
    EXPECT_EQ(manager.GetErrorText(), "unable to find unit of measure " + std::to_string(cable->code));

    Choose(options.method, *source, MethodCode::GeocentricTranslationsGeog2D);
    ASSERT_TRUE(manager.SaveNewTransformation(*target, options)) << manager.GetErrorText();
    EXPECT_EQ(options.newTransformation->FindParmValue(8605)->GetStandardValue(), 370.4);
}

TEST_F(CRSManagerTest, DeletesACRSWithItsOperationsOrNotAtAll) {
    const CoordRefSys *a = Add<CoordRefSys>(*target, {.name = "A", .kind = CRSKind::Geographic2D});
    const CoordRefSys *b = Add<CoordRefSys>(*target, {.name = "B", .kind = CRSKind::Geographic2D});
    const CoordRefSys *c = Add<CoordRefSys>(*target, {.name = "C", .kind = CRSKind::Geographic2D});
    const CoordOp *ab = Save(Translation(*a, *b));
    const CoordOp *bc = Save(Translation(*b, *c));
    TransformationOptions options = Translation(*a, *c);
    options.type = CoordOpType::ConcatenatedOperation;
    options.steps = {{ab->code, target.get()}, {bc->code, target.get()}};
    const CoordOp *abc = Save(options);
    const std::string chain = "Coordinate Operation: " + std::to_string(abc->code) + " - A to C\n\n";

    EXPECT_FALSE(manager.DeleteEntity(*target, EntityType::CoordRefSys, b->code)) << "A to C goes by way of B";
    EXPECT_EQ(manager.GetErrorText(), "Coordinate Operation code " + std::to_string(ab->code) +
                                          " cannot be deleted because it is still used by the following:\n\n" + chain);
    EXPECT_EQ(Count<CoordOp>(*target), 3);

    EXPECT_TRUE(manager.DeleteEntity(*target, EntityType::CoordRefSys, a->code)) << manager.GetErrorText();
    std::vector<int> deleted;
    for (const CRSManagerLogEntry &entry : manager.GetLog()) {
        EXPECT_EQ(entry.action, CRSManagerAction::Deleted);
        deleted.push_back(entry.targetCode);
    }
    EXPECT_EQ(deleted, std::vector<int>({abc->code, ab->code, a->code}));
    EXPECT_EQ(Count<CoordOp>(*target), 1);
    EXPECT_EQ(Count<Usage>(*target), 1) << "that of B to C";
}

TEST_F(CRSManagerTest, RefusesToDeleteWhatIsUsed) {
    const int crs = local->code;
    const int projected =
        Add<CoordRefSys>(*source,
                         {.name = "P", .kind = CRSKind::Projected, .baseCRSCode = crs, .projectionCode = 16031})
            ->code;
    const int compound = Add<CoordRefSys>(*source, {.name = "C", .horizontalCRSCode = crs})->code;
    Add<CoordOp>(*source, {.code = 16031, .name = "UTM zone 31N"});
    Add<Datum>(*source, {.code = 6326, .name = "Ensemble", .type = DatumType::Ensemble});
    Add<DatumEnsembleMember>(*source, {6326, local->datumCode, 1});
    const struct {
        EntityType type;
        int code;
        std::vector<std::string> users;
    } cases[] = {
        {EntityType::CoordRefSys,
         crs,
         {"Coordinate Reference System: " + std::to_string(projected) + " - P",
          "Coordinate Reference System: " + std::to_string(compound) + " - C"}},
        {EntityType::CoordOp, 16031, {"Coordinate Reference System: " + std::to_string(projected) + " - P"}},
        {EntityType::Datum,
         local->datumCode,
         {"Coordinate Reference System: " + std::to_string(crs) + " - Local", "Datum: 6326 - Ensemble"}},
        {EntityType::Ellipsoid,
         local->datum->ellipsoidCode,
         {"Datum: " + std::to_string(local->datumCode) + " - Local datum"}},
        {EntityType::Extent, local->extent->code, {"Coordinate Reference System: " + std::to_string(crs) + " - Local"}},
    };
    for (const auto &test : cases) {
        std::vector<UsageSummary> dependents;
        EXPECT_TRUE(CRSManager::FindDependents(*source, test.type, test.code, dependents));
        std::vector<std::string> users;
        for (const UsageSummary &row : dependents) {
            users.push_back(CRSManager::UsageSummaryText(row));
        }
        EXPECT_EQ(users, test.users);
        EXPECT_FALSE(manager.DeleteEntity(*source, test.type, test.code));
        EXPECT_TRUE(source->GetDAO(test.type)->Exists(test.code));
    }
    EXPECT_FALSE(manager.DeleteEntity(*source, EntityType::CoordSys, 4400));
    EXPECT_EQ(manager.GetErrorText(), "Unable to delete Coordinate System code 4400 from database");
    EXPECT_FALSE(manager.DeleteEntity(*source, EntityType::CoordRefSys, 4230)) << "there is none";
    EXPECT_TRUE(manager.GetLog().empty());
}

TEST_F(CRSManagerTest, OffersThePartsThatNothingElseUses) {
    const int ellipsoid = local->datum->ellipsoidCode;
    const int projected =
        Add<CoordRefSys>(*source, {.name = "P", .kind = CRSKind::Projected, .baseCRSCode = local->code})->code;
    std::vector<UsageSummary> parts;
    CRSManager::CollectExclusiveParts(*source, EntityType::CoordRefSys, projected, parts);
    std::vector<std::pair<EntityType, int>> found;
    for (const UsageSummary &part : parts) {
        found.emplace_back(part.entityType, part.code);
    }
    EXPECT_EQ(found, (std::vector<std::pair<EntityType, int>>{{EntityType::CoordRefSys, local->code},
                                                              {EntityType::Datum, local->datumCode},
                                                              {EntityType::Ellipsoid, ellipsoid},
                                                              {EntityType::PrimeMeridian, 8901}}));

    ASSERT_TRUE(manager.DeleteEntity(*source, EntityType::CoordRefSys, projected));
    manager.DeleteEntities(*source, {parts.rbegin(), parts.rend()});
    EXPECT_EQ(Count<CoordRefSys>(*source) + Count<Datum>(*source) + Count<Ellipsoid>(*source), 0);

    // Shared by two.
    Add<Ellipsoid>(*source, {.code = 43000});
    Add<Datum>(*source, {.code = 42000, .ellipsoidCode = 43000});
    Add<Datum>(*source, {.code = 42001, .ellipsoidCode = 43000});
    parts.clear();
    CRSManager::CollectExclusiveParts(*source, EntityType::Datum, 42000, parts);
    EXPECT_TRUE(parts.empty());
}

TEST_F(CRSManagerTest, BringsWhatWasPickedIntoTheWorkingDatabase) {
    const auto import = [&](EPSG_DBKind kind, int code) {
        return manager.ImportFromSource(kind, EntityType::CoordRefSys, code, *source, *source, *target);
    };
    EXPECT_EQ(import(EPSG_DBKind::Working, local->code), 0) << "not there yet";
    const int copy = import(EPSG_DBKind::User, local->code);
    EXPECT_EQ(target->DAO<CoordRefSys>().GetByCode(copy)->name, "Local");
    EXPECT_EQ(import(EPSG_DBKind::Reference, local->code), copy) << "the log knows the copy";
    EXPECT_EQ(import(EPSG_DBKind::Working, copy), copy);
    EXPECT_EQ(import(EPSG_DBKind(3), copy), 0);
}

TEST_F(DatasetTest, AUsersFileTakesWhatWasPickedInTheReference) {
    const TempFolder folder;
    const auto openUserDB = [&] { return EPSG_DB::NewUserDB(folder.Path("user.db"), "", false); };
    CRSOptions options;
    options.name = "ED50 / TM 3 E";
    Choose(options.extent, *reference, reference->DAO<CoordRefSys>().GetByCode(23031)->extent->code);
    Choose(options.coordinateSystem, *reference, 4400);
    Choose(options.baseCRS, *reference, 4230);
    Choose(options.projection, *reference, 16031);
    CRSManager manager;
    ASSERT_TRUE(manager.SaveNewCRS(*openUserDB(), options)) << manager.GetErrorText();
    ASSERT_EQ(manager.GetLog().size(), 2U);

    const auto user = openUserDB();
    const CoordRefSys *crs = user->DAO<CoordRefSys>().GetByCode(40000);
    ASSERT_TRUE(crs);
    const auto original = reference->DAO<CoordRefSys>().GetByCode(23031)->GetProjectionSummary();
    EXPECT_EQ(crs->GetProjectionSummary().parameters, original.parameters);
    EXPECT_EQ(crs->GetProjectionSummary().ellipsoid.semiMajorAxis, 6378388);
    EPSG_IntegrityChecker checker(reference.get(), user.get());
    checker.CheckAll();
    EXPECT_EQ(checker.GetFindings(), std::vector<std::string>());
    EXPECT_FALSE(manager.DeleteEntity(*user, EntityType::CoordRefSys, 4230));
    EXPECT_TRUE(manager.DeleteEntity(*user, EntityType::CoordRefSys, 40000)) << manager.GetErrorText();
}
