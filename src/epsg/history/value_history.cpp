/*
 * Answers how a single value changed, from a text list built into the program. The first lookup
 * parses its tab-separated lines into one sorted vector that later lookups share, and a binary
 * search there finds the changes of a key. The earlier and later values are not copied: they are
 * views into the embedded text, which must stay in place as long as anybody uses them.
 */
#include "epsg/history/value_history.h"

#include "epsg/history/snapshots.h"
#include "foundation/text/number_text.h"

#include <algorithm>
#include <array>
#include <stdexcept>
#include <utility>

namespace App {
std::string_view EmbeddedValueChanges();
}

namespace Domain::EPSG {

namespace {

using enum HistoryColumn;

/// As the list names them.
constexpr std::pair<std::string_view, HistoryColumn> ColumnNames[] = {
    {"coord_axis_orientation", AxisOrientation},
    {"coord_axis_abbreviation", AxisAbbreviation},
    {"coord_ref_sys_name", CRSName},
    {"coord_ref_sys_kind", CRSKind},
    {"datum_code", DatumCode},
    {"coord_sys_name", CoordSysName},
    {"coord_sys_type", CoordSysType},
    {"coord_op_name", OperationName},
    {"coord_op_type", OperationType},
    {"coord_op_method_code", OperationMethod},
    {"coord_op_method_name", MethodName},
    {"parameter_name", ParameterName},
    {"parameter_value", ParameterValue},
    {"param_value_file_ref", ParameterFile},
    {"datum_name", DatumName},
    {"publication_date", PublicationDate},
    {"greenwich_longitude", GreenwichLongitude},
    {"unit_of_meas_name", UnitName},
    {"unit_of_meas_type", UnitType},
};

struct ValueChange {
    ValueKey key;
    SnapshotStep step;
    std::string_view earlier;
    std::string_view later;
};

/// Takes what stands before the delimiter, or all.
std::string_view TakeUntil(char delimiter, std::string_view &text) {
    const std::string_view part = text.substr(0, text.find(delimiter));
    // The last part has no delimiter behind it, so its size plus one would reach past the end. Of
    // "a;b", split at the semicolon, the first call leaves "b" and the second leaves nothing.
    text.remove_prefix(std::min(part.size() + 1, text.size()));
    return part;
}

/// "column since code method parameter earlier later", with tabs. The code is that of the record, of a parameter value
/// that of its operation.
ValueChange ReadChange(std::string_view line) {
    std::array<std::string_view, 7> fields;
    // A line with fewer fields leaves the rest empty, as an empty text yields empty parts.
    for (std::string_view &field : fields) {
        field = TakeUntil('\t', line);
    }
    const auto *column = std::ranges::find(ColumnNames, fields[0], &std::pair<std::string_view, HistoryColumn>::first);
    if (column == std::end(ColumnNames)) {
        throw std::invalid_argument("no column with a history");
    }
    int code = 0;
    int parameter = 0;
    Utils::ParseInt(fields[2], code);
    // A number in the parameter field makes this a parameter value: code 1234 with parameter 8602
    // gives the key {column, 8602, 1234}, without a parameter {column, 1234}. The method,
    // fields[3], stays out of the key.
    const bool isParameterValue = Utils::ParseInt(fields[4], parameter);
    return {isParameterValue ? ValueKey{column->second, parameter, code} : ValueKey{column->second, code},
            SnapshotStep(fields[1]), fields[5], fields[6]};
}

/// By key, then by step.
const std::vector<ValueChange> &ValueChanges() {
    static const std::vector<ValueChange> changes = [] {
        std::vector<ValueChange> read;
        std::string_view list = App::EmbeddedValueChanges();
        TakeUntil('\n', list); // the names of the fields
        while (!list.empty()) {
            read.push_back(ReadChange(TakeUntil('\n', list)));
        }
        // The lookup by equal_range needs the order by key; the step then puts the changes of one
        // key in sequence.
        std::ranges::sort(read, {}, [](const ValueChange &change) { return std::pair(change.key, change.step.index); });
        return read;
    }();
    return changes;
}

} // namespace

std::vector<VersionValue> CollectValueHistory(const ValueKey &key) {
    std::vector<VersionValue> history;
    // A key without changes gives an empty range, and so an empty history.
    for (const ValueChange &change : std::ranges::equal_range(ValueChanges(), key, {}, &ValueChange::key)) {
        history.push_back({change.step.Earlier(), change.earlier});
        history.push_back({change.step.Later(), change.later});
    }
    return history;
}

} // namespace Domain::EPSG
