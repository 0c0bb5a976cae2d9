/*
 * Compares the embedded list of value changes with the dataset in both directions. ListedChanges
 * parses the list, and ListedColumns tells for each of its columns which checker column and which
 * database table it belongs to. ExpectTheWholeHistory then groups the changes by record, replays
 * them version by version and asks the checker about each value that held. It runs on a freshly
 * imported reference database and on that of the DatasetTest fixture. Two further tests look at
 * the history of single keys and at the number of changes in each version.
 */
#include "epsg/entities/epsg_entities.h"
#include "epsg/history/epsg_value_checker.h"
#include "epsg/history/snapshots.h"
#include "epsg/import/reference_import.h"
#include "foundation/sqlite/sqlite.h"
#include "foundation/text/string_utils.h"
#include "tests/epsg/dataset.h"
#include "tests/support/temp_folder.h"

#include <map>
#include <tuple>

using namespace Domain::EPSG;
using Column = HistoryColumn;

namespace App {
// Declared by hand, so the namespace and signature must be kept equal to those of the definition.
std::string_view EmbeddedValueChanges();
}

namespace {

// One change of one value: `later` holds from version `since` on, `earlier` in the versions before
// it.
struct ListedChange {
    std::string column;
    std::string since;
    std::string code;
    std::string parameter; // of parameter values, whose code is that of the operation
    std::string earlier;
    std::string later;
};

std::vector<ListedChange> ListedChanges() {
    std::vector<ListedChange> changes;
    for (const std::string &line : Utils::SplitString(App::EmbeddedValueChanges(), '\n')) {
        const std::vector<std::string> fields = Utils::SplitString(line, '\t');
        // Skips the header and lines without seven fields, such as an empty last one. Empty fields
        // must survive the splitting, because the parameter and either value can be empty. The
        // fourth field isn't kept.
        if (fields.size() == 7 && fields[0] != "column") {
            changes.push_back({fields[0], fields[1], fields[2], fields[4], fields[5], fields[6]});
        }
    }
    return changes;
}

// `source` is the middle of a query, a table and its key column; the code is appended to it after
// an equals sign.
struct ListedColumn {
    Column column;
    std::string source;
};
// The keys are both the names used in the list and the SQL columns that are selected, so they must
// match both. A listed column that is absent here makes at() throw.
const std::map<std::string, ListedColumn> ListedColumns = {
    {"coord_ref_sys_name", {Column::CRSName, "epsg_coordinatereferencesystem where coord_ref_sys_code"}},
    {"coord_ref_sys_kind", {Column::CRSKind, "epsg_coordinatereferencesystem where coord_ref_sys_code"}},
    {"datum_code", {Column::DatumCode, "epsg_coordinatereferencesystem where coord_ref_sys_code"}},
    {"coord_op_name", {Column::OperationName, "epsg_coordoperation where coord_op_code"}},
    {"coord_op_type", {Column::OperationType, "epsg_coordoperation where coord_op_code"}},
    {"coord_op_method_code", {Column::OperationMethod, "epsg_coordoperation where coord_op_code"}},
    {"coord_op_method_name", {Column::MethodName, "epsg_coordoperationmethod where coord_op_method_code"}},
    {"parameter_name", {Column::ParameterName, "epsg_coordoperationparam where parameter_code"}},
    {"parameter_value", {Column::ParameterValue, "epsg_coordoperationparamvalue where coord_op_code"}},
    {"param_value_file_ref", {Column::ParameterFile, "epsg_coordoperationparamvalue where coord_op_code"}},
    {"datum_name", {Column::DatumName, "epsg_datum where datum_code"}},
    {"publication_date", {Column::PublicationDate, "epsg_datum where datum_code"}},
    {"greenwich_longitude", {Column::GreenwichLongitude, "epsg_primemeridian where prime_meridian_code"}},
    {"coord_axis_orientation", {Column::AxisOrientation, "epsg_coordinateaxis where coord_axis_code"}},
    {"coord_axis_abbreviation", {Column::AxisAbbreviation, "epsg_coordinateaxis where coord_axis_code"}},
    {"coord_sys_name", {Column::CoordSysName, "epsg_coordinatesystem where coord_sys_code"}},
    {"coord_sys_type", {Column::CoordSysType, "epsg_coordinatesystem where coord_sys_code"}},
    {"unit_of_meas_name", {Column::UnitName, "epsg_unitofmeasure where uom_code"}},
    {"unit_of_meas_type", {Column::UnitType, "epsg_unitofmeasure where uom_code"}},
};

// As the checker takes a value of the dataset.
std::string InHeader(Column column, const std::string &value) {
    // The dataset names kinds and types in words, while the checker takes the number of the
    // enumerator. Dates change from 1984-01-01 to 1984:01:01.
    switch (column) {
    case Column::CRSKind:
        return std::to_string(static_cast<int>(CRSKindFromName(value)));
    case Column::OperationType:
        return std::to_string(static_cast<int>(CoordOpTypeFromName(value)));
    case Column::PublicationDate:
        return Utils::ReplaceText(value, "-", ":");
    default:
        return value;
    }
}

// With another last letter or digit.
std::string Misspelt(std::string text) {
    // Turns "6148" into "6145" and "Spain" into "Spaix". The text must contain a letter or digit,
    // otherwise there is nothing to replace. A 5 becomes 6 and an x becomes y, so the result is
    // always different. An X is treated like x, since the checker ignores case and would accept
    // the mere change to lower case.
    const auto last = std::find_if(text.rbegin(), text.rend(), [](unsigned char c) { return std::isalnum(c); });
    *last = Utils::IsDigit(*last) ? (*last == '5' ? '6' : '5') : (std::tolower(*last) == 'x' ? 'y' : 'x');
    return text;
}

// Asks for every value of the list in each version in which it held.
void ExpectTheWholeHistory(EPSG_DB &reference) {
    std::map<std::tuple<std::string, std::string, std::string>, std::vector<ListedChange>> histories;
    for (const ListedChange &change : ListedChanges()) {
        // Keeps the order of the list within each group. The replay below moves through a group
        // once, so the list must give the changes of a record from the oldest to the newest.
        histories[{change.column, change.code, change.parameter}].push_back(change);
    }
    const EPSG_ValueChecker checker(reference.GetDBVersion().version);
    int known = 0;
    for (const auto &[names, changes] : histories) {
        const auto &[name, code, parameter] = names;
        const auto &[column, source] = ListedColumns.at(name);
        const auto row = reference.GetSQLite()->Query("select " + name + " from " + source + " = " + code +
                                                      (parameter.empty() ? "" : " and parameter_code = " + parameter));
        // Records that the reference database doesn't have can't be compared. `known` counts the
        // others, so that the test can't succeed by skipping nearly everything.
        if (!row) {
            continue;
        }
        ++known;
        // A null in the reference database is passed on as an empty value.
        const std::string referenceValue = row->IsNull(0) ? "" : InHeader(column, row->GetString(0));
        // Dates need the whole datum, because the checker also takes its reference epoch into
        // account.
        const Datum *datum =
            column == Column::PublicationDate ? reference.DAO<Datum>().GetByCode(std::stoi(code)) : nullptr;
        // For parameter values the key starts with the parameter's code and the operation comes
        // second, whereas in the list and in the query `code` is the operation.
        const ValueKey key = parameter.empty() ? ValueKey{column, std::stoi(code)}
                                               : ValueKey{column, std::stoi(parameter), std::stoi(code)};
        const auto passes = [&](std::string_view version, const std::string &value) {
            std::string expected;
            return datum ? checker.IsDateOfVersion(version, *datum, value, expected)
                         : checker.IsValueOfVersion(version, key, value, referenceValue, expected);
        };
        std::string value = changes.front().earlier;
        auto change = changes.begin();
        // Starts with the value before the first change and replaces it on reaching the version of
        // the next one. For prime meridian 8905 that is -3.411658 up to 9.8.12 and -3.411455 from
        // 9.8.13 on. At most one change is taken per version, and its `since` must be one of these
        // snapshots; otherwise the replay stops there and goes on with an outdated value.
        for (const std::string_view version : SnapshotStep::Snapshots) {
            if (change != changes.end() && change->since == version) {
                value = (change++)->later;
            }
            // The true value must pass and a misspelt one must not; without the second condition a
            // checker that accepts everything would succeed. Empty values are left out, as there
            // is nothing to state. The failure doesn't end the loop, so one run reports all the
            // mismatches.
            if (const std::string stated = InHeader(column, value);
                !value.empty() && (!passes(version, stated) || passes(version, Misspelt(stated)))) {
                ADD_FAILURE() << name << " of " << code << " in " << version << ": " << value;
            }
        }
    }
    EXPECT_GT(known, 1500);
}

// Writes each entry as version=value and a space, so a null shows as "10.047= ".
std::string HistoryText(const ValueKey &key) {
    std::string text;
    for (const VersionValue &entry : CollectValueHistory(key)) {
        text.append(entry.version).append("=").append(entry.value).append(" ");
    }
    return text;
}

} // namespace

TEST(ValueHistory, GivesTheChangesOfOneKeyOldestFirst) {
    // Each change gives two entries, the last version with the earlier value and the first with
    // the later one. Datum code 2052 thus has 10.066=6148 twice: it ends the change from null and
    // begins the change back to null in 10.081.
    const std::pair<ValueKey, std::string> cases[] = {
        {{Column::DatumCode, 2052}, "10.047= 10.066=6148 10.066=6148 10.081= "},
        {{Column::DatumCode, 5715}, "10.011=5100 10.026= 11.029= 12.014=5100 "},
        {{Column::OperationName, 19921},
         "9.8.12=Spain 9.8.13=Spain Lambert Conic Conformal Projection "
         "9.9.1=Spain Lambert Conic Conformal Projection 10.003=Spain "},
        {{Column::PublicationDate, 6326}, "8.5=1984-01-01 8.6= 9.9.1= 10.003=1993-01-01 10.003=1993-01-01 10.011= "},
        {{Column::GreenwichLongitude, 8905}, "9.8.12=-3.411658 9.8.13=-3.411455 "},
        {{Column::AxisOrientation, 115}, "9.8.3=Geocentre > equator/0°E 9.8.6=geocentricX "},
        {{Column::ParameterValue, 8611, 1035}, "9.5=0.0 9.6=1.0 "},
        {{Column::ParameterValue, 8610, 1035}, ""},
        {{Column::DatumCode, 27700}, ""},
        {{Column::UnitName, 1029}, ""}, // the year never was a bin
        {{}, ""}};
    for (const auto &[key, history] : cases) {
        EXPECT_EQ(HistoryText(key), history) << key.code;
    }
}

// What the editions of the dataset show: for each version the number of values that it changed, less those that aren't
// listed. These are names of examples, parameter values that were kept as file names for one edition, a date that is a
// span of years, the datum codes of projected CRSs, and records that were deleted.
TEST(ValueHistory, HasAsManyChangesAsTheDataset) {
    const std::pair<std::string, std::string_view> counts[] = {
        {"coord_ref_sys_name", "8.2:28 8.3:33 8.4:2 8.5:8 8.6:5 8.8:5 9.0:8 9.2:7 9.3:2 9.4:2 9.5:3 9.7:2 9.8.2:11 "
                               "9.8.6:6 9.8.9:14 9.8.11:1 9.8.13:3 10.011:7-3 10.026:14-4 10.047:32 10.066:7 10.081:5 "
                               "10.091:5 11.002:17 11.009:1 11.029:32 12.047:387"},
        {"coord_ref_sys_kind", "10.003:1"},
        {"datum_code", "10.011:1 10.026:21 10.047:295 10.066:2235-2233 10.081:2273-2271 11.002:1 12.014:5 12.047:3"},
        {"coord_op_name", "8.2:7 8.3:1 8.5:1 8.6:3 8.8:6 8.9:2 9.0:2 9.1:2 9.2:3 9.3:20 9.5:24 9.6:1 9.7:1 9.8.2:12 "
                          "9.8.3:1 9.8.6:6-2 9.8.9:6 9.8.11:9 9.8.13:2 9.8.15:7 10.003:5-2 10.011:10 10.026:24-2 "
                          "10.047:30 10.066:8 10.081:4 10.091:2 11.002:384 11.009:7 11.029:2 12.014:1 12.047:209-2"},
        {"coord_op_type", "10.003:3"},
        {"coord_op_method_code", "10.066:1"},
        {"coord_op_method_name", "8.5:3 8.8:2 9.0:2 9.2:2 9.3:7 9.8.6:4 9.9.1:2 10.011:1 10.026:1 10.047:2 10.066:2 "
                                 "11.002:1-1 11.009:2 12.047:8-2"},
        {"parameter_name", "8.6:4 9.2:1 9.6:5 10.003:7-1 10.091:1 11.029:3"},
        {"parameter_value",
         "8.3:2 8.9:1 9.0:6 9.3:4 9.6:1 10.003:1 10.011:2 10.026:39-35 10.047:6 10.066:3 10.091:12 11.002:12 "
         "11.029:1 12.047:33"},
        {"param_value_file_ref", "8.8:3 8.9:2 9.7:3 9.8.2:12 9.8.9:2 9.9.1:2 10.003:2 10.011:2 10.026:39-35 10.047:4 "
                                 "10.066:5 10.081:4 11.002:2 11.029:7 12.014:4"},
        {"datum_name", "8.2:4 8.3:1 8.4:1 8.6:2 8.9:1 9.0:3 9.3:5 9.5:1 9.8.2:2 9.8.6:1 9.8.9:2 9.8.15:4 9.9.1:2 "
                       "10.003:3 10.011:1 10.026:2 10.047:4 10.066:1 10.081:1 10.091:1 11.002:6 12.047:4"},
        {"publication_date", "8.2:2 8.4:1 8.6:4 8.7:9 8.8:1 9.0:60 9.2:1 9.3:1 9.4:6 9.8.2:1 9.8.6:1 9.8.12:1 "
                             "10.003:177 10.011:4 10.026:1-1 10.047:2 10.066:1-1 10.081:1 11.002:1"},
        {"greenwich_longitude", "9.8.13:1"},
        {"coord_axis_orientation", "8.6:6 9.8.6:5 10.026:5-5 10.047:30-30"},
        {"coord_axis_abbreviation", "8.8:12 10.026:5-5 10.047:31-31"},
        {"coord_sys_name", "9.8.6:3 10.026:3"},
        {"coord_sys_type", "10.066:2"},
        {"unit_of_meas_name", "8.8:3-3 9.4:2 10.003:1"},
        {"unit_of_meas_type", "8.4:1 8.8:2-2"}};
    std::map<std::string, std::map<std::string, int>> listed;
    for (const ListedChange &change : ListedChanges()) {
        ++listed[change.column][change.since];
    }
    // Must come before the loop, where listed[column] would add an empty entry for a missing
    // column and so hide the difference in size.
    EXPECT_EQ(listed.size(), std::size(counts));
    for (const auto &[column, versions] : counts) {
        std::map<std::string, int> expected;
        for (const std::string &version : Utils::SplitString(versions, ' ')) {
            // With one kind of separator, "10.066:2235-2233" splits into 10.066, 2235 and 2233,
            // which leaves 2 listed changes. An entry without a subtraction has two parts.
            const std::vector<std::string> parts = Utils::SplitString(Utils::ReplaceText(version, "-", ":"), ':');
            const int count = std::stoi(parts.at(1)) - (parts.size() > 2 ? std::stoi(parts[2]) : 0);
            // Versions whose changes are all unlisted, such as "10.026:5-5", must not be entered
            // with 0: `listed` has no entry for them, and the maps would differ.
            if (count > 0) {
                expected[parts[0]] = count;
            }
        }
        EXPECT_EQ(listed[column], expected) << column;
    }
}

TEST(ValueHistory, AcceptsEveryValueInItsVersions) {
    const TempFolder folder;
    ReferenceImport import(folder.Path());
    import.RunToEnd();
    // Opens the file that the import has just written, so the import must have run to its end. The
    // folder is declared first and is therefore destroyed last, after the database in it.
    const auto reference = EPSG_DB::NewReferenceDB(import.GetTargetPath(), "");
    ASSERT_FALSE(reference->HasFailed()) << import.GetErrorText();
    ExpectTheWholeHistory(*reference);
}

// The same check on the fixture's reference database, which needs no import here.
TEST_F(DatasetTest, AcceptsEveryValueInItsVersions) { ExpectTheWholeHistory(*reference); }
