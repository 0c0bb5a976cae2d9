/*
 * Sweeps the whole reference database instead of picking samples. The first tests load every CRS,
 * axis and operation and check that their links are filled in, then compare the SQL filter with
 * the predicate in memory. The copy test sends each entity through its DAO into a working
 * database, attaches the reference file to the same connection and lets SQL compare the tables in
 * both directions. The helpers in the unnamed namespace serve that test alone. The fixture owns
 * the reference, and the tests only read from it.
 */
#include "epsg/epsg_module_data.h"
#include "foundation/sqlite/sqlite.h"
#include "tests/epsg/dataset.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <vector>

using namespace Domain::EPSG;

TEST_F(DatasetTest, EveryCRSAndOperationIsComplete) {
    std::vector<CoordRefSys *> crss;
    reference->DAO<CoordRefSys>().Select(crss);
    ASSERT_GT(crss.size(), 5000U);
    for (const CoordRefSys *crs : crss) {
        SCOPED_TRACE(crs->GetCodeAndName(": "));
        EXPECT_NE(crs->kind, CRSKind::Unknown);
        EXPECT_TRUE(crs->extent);
        // A compound CRS may lack a coordinate system, since its horizontal and vertical parts are
        // checked for instead.
        EXPECT_TRUE(crs->IsCompound() || crs->coordSys);
        if (crs->IsGeographic()) {
            EXPECT_TRUE(crs->GetDatum() && crs->GetDatum()->ellipsoid &&
                        crs->GetDatum()->ellipsoid->ComputeConstants());
        }
        if (crs->IsProjected()) {
            // This has to be an ASSERT, because the next lines dereference the projection and its
            // method.
            ASSERT_TRUE(crs->projection && crs->projection->method && crs->baseCRS);
            EXPECT_FALSE(crs->projection->parmValues.empty());
            EXPECT_EQ(crs->projection->parmValues.size(), crs->projection->method->parameters.size());
        }
        if (crs->IsCompound()) {
            EXPECT_TRUE(crs->horizontalCRS && crs->verticalCRS);
        }
    }

    std::vector<CoordAxis *> axes;
    reference->DAO<CoordAxis>().Select(axes);
    std::set<int> axesWithoutUnit;
    for (const CoordAxis *axis : axes) {
        EXPECT_TRUE(axis->axisName);
        if (!axis->uom) {
            axesWithoutUnit.insert(axis->code);
        }
    }
    // An upper bound, so a dataset in which fewer axes lack a unit passes too.
    EXPECT_LE(axesWithoutUnit.size(), 4U) << "only bin grids count without a unit";

    std::vector<CoordOp *> operations;
    reference->DAO<CoordOp>().Select(operations);
    ASSERT_GT(operations.size(), 4000U);
    for (const CoordOp *operation : operations) {
        SCOPED_TRACE(operation->GetCodeAndName(": "));
        EXPECT_NE(operation->type, CoordOpType::Unknown);
        EXPECT_TRUE(operation->extent);
        if (operation->IsConcatenated()) {
            // Only a deprecated chain may have fewer than two steps.
            EXPECT_TRUE(operation->steps.size() >= 2 || operation->metaData.deprecated);
        } else {
            EXPECT_TRUE(operation->method);
        }
        for (const CoordOpParmVal &value : operation->parmValues) {
            // Code 0 means that the value has no unit. Any other code must have been resolved to a
            // unit object.
            EXPECT_TRUE(value.uom || value.uomCode == 0) << value.code;
        }
    }
}

// A window searches the database, and its list of recent CRSs in memory.
TEST_F(DatasetTest, ASearchForCRSsAdmitsTheSameInSQLAndInMemory) {
    std::vector<CoordRefSys *> all;
    reference->DAO<CoordRefSys>().Select(all);
    for (int number = 0; number <= 7; ++number) {
        const auto kind = static_cast<CRSSearchKind>(number);
        std::vector<CoordRefSys *> found;
        reference->DAO<CoordRefSys>().Select(found, FilterCRS(kind));
        std::vector<CoordRefSys *> matching;
        std::copy_if(all.begin(), all.end(), std::back_inserter(matching),
                     [kind](const CoordRefSys *crs) { return crs->MatchesKindFilter(kind); });
        // The vectors hold pointers, so this passes only if both searches return the very same
        // objects in the same order, not merely equal ones.
        EXPECT_EQ(found, matching) << number;
    }
}

// The dataset gives the angles of this one in degrees, minutes and seconds: 46.3 is 46 degrees 30 minutes.
TEST_F(DatasetTest, ProjectionSummaryOfLambert93HasDecimalDegrees) {
    const CoordRefSys *lambert93 = reference->DAO<CoordRefSys>().GetByCode(2154);
    ASSERT_TRUE(lambert93);
    const auto summary = lambert93->GetProjectionSummary();
    const auto latitude = std::find_if(summary.parameters.begin(), summary.parameters.end(),
                                       [](const auto &parameter) { return parameter.parameter.code == 8821; });
    // Without this check a missing parameter would make the next line dereference the end
    // iterator.
    ASSERT_NE(latitude, summary.parameters.end());
    EXPECT_EQ(latitude->value, "46.50000000");
}

namespace {

// Copies all entities of one type by value, so the originals stay with the source database while
// the target receives its own. An empty source table counts as a failure, because its comparison
// would prove nothing. A failing ASSERT leaves only this function, and the caller goes on with the
// next type.
template <class T> void CopyAll(EPSG_DB &from, EPSG_DB &to) {
    std::vector<T *> originals;
    from.DAO<T>().Select(originals);
    EXPECT_FALSE(originals.empty()) << from.DAO<T>().GetTableInfo().table;
    for (const T *original : originals) {
        ASSERT_TRUE(to.DAO<T>().Add(std::make_unique<T>(*original))) << original->GetCodeAndName(": ");
    }
}

// Parameters are saved per method under the method's code, then read back at once to compare them
// row by row.
void CopyMethodParameters(EPSG_DB &from, EPSG_DB &to) {
    std::vector<CoordOpMethod *> methods;
    from.DAO<CoordOpMethod>().Select(methods);
    for (const CoordOpMethod *method : methods) {
        ASSERT_TRUE(to.DAO<CoordOpParm>().SaveMethodParameters(method->code, method->parameters));
        const std::vector<CoordOpParm> copied = to.DAO<CoordOpParm>().LoadMethodParameters(method->code);
        // The form of std::equal with four iterators also fails when the counts differ. Order
        // matters too, as rows are compared in pairs.
        EXPECT_TRUE(std::equal(copied.begin(), copied.end(), method->parameters.begin(), method->parameters.end(),
                               [](const auto &a, const auto &b) { return a.GetRow() == b.GetRow(); }))
            << method->name;
    }
}

// What a query finds in one database and not in the other, as texts.
std::vector<std::string> Differences(DB::SQLite &connection, std::string_view table) {
    std::vector<std::string> columns;
    // The column names are read from the schema, so a new column joins the comparison by itself.
    // The row stands on its first result when the query returns it, hence the do loop inside the
    // if.
    if (auto row = connection.Query("select name from pragma_table_info('" + std::string(table) + "')")) {
        do {
            columns.push_back(row->GetString(0));
        } while (row->Next());
    }
    // To the program NULL, 0, "No" and an empty text are the same, and so are upper and lower case in names of types.
    std::string list;
    for (const std::string &column : columns) {
        // For a column x this gives lower(ifnull(x, '')). NULL becomes an empty text at once,
        // while 0 becomes '0' and "No" becomes 'no', which the case expression below then turns
        // into an empty text.
        const std::string value = "lower(ifnull(" + column + ", ''))";
        list += (list.empty() ? "" : ", ") + ("case when " + value + " in ('0', '0.0', 'no') then '' else " + value) +
                " end as " + column;
    }
    const std::string original = "select " + list + " from reference." + std::string(table);
    const std::string copy = "select " + list + " from main." + std::string(table);
    std::vector<std::string> found;
    // One direction finds rows that the copy lacks, the other rows that only the copy has. A row
    // changed on the way therefore shows up twice, once from each side.
    for (const std::string &sql : {original + " except " + copy, copy + " except " + original}) {
        if (auto row = connection.Query(sql)) {
            do {
                std::string text;
                for (int column = 0; column < row->ColumnCount(); ++column) {
                    // Every column ends in a bar, even an empty one. The callers search for these
                    // bars, so the separator can't change alone. The cut at 40 characters only
                    // shortens the report, since SQL has compared the full values.
                    text += row->GetString(column).substr(0, 40) + "|";
                }
                found.push_back(text);
            } while (row->Next());
        }
    }
    return found;
}

} // namespace

TEST_F(DatasetTest, EveryRowSurvivesACopyThroughItsEntity) {
    const auto copy = EPSG_DB::NewWorkingDB("");
    ASSERT_FALSE(copy->HasFailed()) << copy->GetErrorText();
    EPSG_Transaction transaction(*copy);
    copy->DisableCaching();
    // The fold expression runs CopyAll once for each type, in the order of the list.
    const auto copyKinds = [&]<class... Kinds>() { (CopyAll<Kinds>(*reference, *copy), ...); };
    // The call operator is spelled out because the lambda takes no arguments from which the types
    // could be deduced.
    copyKinds.operator()<UOM, CoordAxisName, CoordAxis, CoordSys, Ellipsoid, PrimeMeridian, Extent, Scope, Usage, Datum,
                         DatumEnsembleMember, CoordOpMethod, CoordOp, CoordRefSys>();
    CopyMethodParameters(*reference, *copy);
    transaction.Commit();

    DB::SQLite &connection = *copy->GetSQLite();
    // The name "reference" is the schema that Differences puts into its SQL; the copy is "main" on
    // this connection.
    connection.Execute("attach '" + reference->GetFilePath() + "' as reference");
    // The tables of parameter values and datums are missing from this list, as they may differ in
    // the ways checked below.
    for (const char *table : {"epsg_unitofmeasure", "epsg_coordinateaxisname", "epsg_coordinateaxis",
                              "epsg_coordinatesystem", "epsg_ellipsoid", "epsg_primemeridian", "epsg_extent",
                              "epsg_scope", "epsg_usage", "epsg_datumensemblemember", "epsg_coordoperationmethod",
                              "epsg_coordoperation", "epsg_coordoperationpath", "epsg_coordinatereferencesystem"}) {
        const std::vector<std::string> differences = Differences(connection, table);
        EXPECT_EQ(differences.size(), 0U) << table << ": " << (differences.empty() ? "" : differences.front());
    }
    for (const std::string &value : Differences(connection, "epsg_coordoperationparamvalue")) {
        // Four bars at the end mean that the last three columns are empty. Only such rows may get
        // lost or change.
        EXPECT_TRUE(value.ends_with("||||")) << value << " has a number, a file or a unit";
    }
    // Ensembles have taken ellipsoid, prime meridian and epoch from their first member.
    const std::vector<std::string> datums = Differences(connection, "epsg_datum");
    // The bars on both sides make this match a whole column, not a part of a name. Lower case is
    // right here because Differences lowers all texts.
    EXPECT_TRUE(std::all_of(datums.begin(), datums.end(),
                            [](const std::string &row) { return row.find("|ensemble|") != std::string::npos; }));
}

TEST_F(DatasetTest, NTFCountedFromParisHasTheShiftOfNTF) {
    EPSG_ModuleData module(27572, "");
    module.DisablePopulate();
    ASSERT_TRUE(module.OpenWorkingDb(reference.get()));
    ASSERT_TRUE(module.LoadCoordinateObjects()) << module.GetErrorText();
    // Three translations, then zeros for the rotations and the scale. Whole numbers allow an exact
    // comparison.
    EXPECT_EQ(module.GetTransformationParameters(), (Domain::Rot7Parms{-168, -60, 320, 0, 0, 0, 0}));
}
