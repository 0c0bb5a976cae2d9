/*
 * Reads and writes operations with what hangs on them in other tables: parameter values, the steps
 * of a concatenated operation, and a method's parameter list. References are looked up by code
 * through the access object of each kind, while values and steps come from queries. Lists are
 * replaced whole on saving: old rows are deleted and new ones inserted inside one `Write`, so a
 * refusal leaves the former list. Parameters and values read through a join are copies held by
 * their method or operation, not cached entities.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/database/epsg_tables.h"
#include "foundation/sqlite/sqlite_row_mapper.h"

/// Table access for operations, their methods, parameters and parameter values.
namespace Domain::EPSG {

namespace {

// The sign reversal belongs to the pairing of method and parameter, so it is read from the usage
// table and added to the parameter's own columns.
constexpr auto ParameterColumns =
    DB::ConcatColumns<CoordOpParm>(EntityTable<CoordOpParm>::Columns, {Shared::SignReversal});
constexpr DB::Join<CoordOpParm> MethodParameters{
    "epsg_coordoperationparamusage join epsg_coordoperationparam using (parameter_code)", ParameterColumns};

// A value that its method doesn't list comes last, so that it isn't lost when the operation is saved.
constexpr auto ValueColumns =
    DB::ConcatColumns<CoordOpParmVal>(EntityTable<CoordOpParmVal>::Columns, {Shared::SignReversal});
// The join needs both codes. By the parameter alone, a value would come back once for each method
// that uses the parameter.
constexpr DB::Join<CoordOpParmVal> OperationValues{
    "epsg_coordoperationparamvalue left join epsg_coordoperationparamusage "
    "using (coord_op_method_code, parameter_code)",
    ValueColumns};

template <class T> std::vector<T> ReadJoin(DB::SQLite &connection, DB::SQLiteQuery &query, const DB::Join<T> &join) {
    std::vector<T> records;
    if (auto row = connection.QueryPrepared(query)) {
        do {
            DB::ReadColumns(join.columns, *row, records.emplace_back());
        } while (row->Next());
        // `Next` also ends the loop when reading fails, so without this check a broken read would
        // pass for a shorter list.
        row->RaiseIfFailed();
    }
    return records;
}

} // namespace

void CoordOp_EPSG_DAO::ResolveReferences(CoordOp &operation) {
    operation.sourceCRS = database_.DAO<CoordRefSys>().GetByCode(operation.sourceCRSCode);
    operation.targetCRS = database_.DAO<CoordRefSys>().GetByCode(operation.targetCRSCode);
    operation.method = database_.DAO<CoordOpMethod>().GetByCode(operation.methodCode);
    operation.sourceDiffUOM = database_.DAO<UOM>().GetByCode(operation.sourceDiffUOMCode);
    operation.targetDiffUOM = database_.DAO<UOM>().GetByCode(operation.targetDiffUOMCode);
    ResolveUsage(operation);
    operation.parmValues = database_.DAO<CoordOpParmVal>().LoadValues(operation.code, operation.methodCode);
    operation.steps.clear();
    if (operation.IsConcatenated()) {
        // `ReadCodes` has run its statement to the end before the first `GetByCode`. That matters
        // because a step that is itself concatenated comes back here and uses the same kept
        // statement.
        for (const int code : ReadCodes("select single_operation_code from epsg_coordoperationpath "
                                        "where concat_operation_code = ? order by op_path_step",
                                        {operation.code})) {
            if (CoordOp *step = GetByCode(code)) {
                operation.steps.push_back(step);
            }
        }
    }
}

bool CoordOp_EPSG_DAO::SaveDependentRows(const CoordOp &operation) {
    if (!database_.DAO<CoordOpParmVal>().SaveValues(operation.code, operation.methodCode, operation.parmValues)) {
        return false;
    }
    // Done for every operation, so that one that is no longer concatenated loses its old steps.
    Execute("delete from epsg_coordoperationpath where concat_operation_code = ?", {operation.code});
    if (operation.IsConcatenated()) {
        int position = 0;
        for (const CoordOp *step : operation.steps) {
            // Counted before the null test, so a missing step leaves a gap: with the second of
            // three steps null, the rows get 1 and 3. Reading back needs only the order.
            ++position;
            if (step) {
                Execute("insert into epsg_coordoperationpath (concat_operation_code, single_operation_code, "
                        "op_path_step) values (?, ?, ?)",
                        {operation.code, step->code, position});
            }
        }
    }
    return true;
}

bool CoordOp_EPSG_DAO::DeleteDependentRows(int code) {
    Execute("delete from epsg_coordoperationpath where concat_operation_code = ?", {code});
    DeleteUsages(code);
    return database_.DAO<CoordOpParmVal>().DeleteValues(code);
}

void CoordOp_EPSG_DAO::GetSummariesForCRS(int crsCode, std::vector<EntitySummary> &summaries, bool includeDeprecated) {
    GetSummaryList(summaries,
                   CombinedFilter(FilterCoordOpBySourceOrTargetCRS(crsCode),
                                  SimpleFilter(includeDeprecated ? CannedFilter::None : CannedFilter::NotDeprecated)));
}

void CoordOp_EPSG_DAO::GetStepCandidates(int crsCode, std::vector<EntitySummary> &summaries, bool includeDeprecated) {
    if (crsCode != 0) {
        GetSummariesForCRS(crsCode, summaries, includeDeprecated);
        return;
    }
    GetSummaryList(summaries,
                   CombinedFilter(SimpleFilter(CannedFilter::Transformations),
                                  SimpleFilter(includeDeprecated ? CannedFilter::None : CannedFilter::NotDeprecated)));
}

void CoordOp_EPSG_DAO::GetOperationsBetween(int sourceCRSCode, int targetCRSCode, std::vector<CoordOp *> &operations) {
    Select(operations, FilterCoordOpBySourceAndTargetCRS(sourceCRSCode, targetCRSCode));
    // The filter finds both directions. Asked for 1 to 2, an operation stored as 2 to 1 has
    // another source than 1 and stays only when it is reversible.
    std::erase_if(operations, [=](const CoordOp *operation) {
        return operation->sourceCRSCode != sourceCRSCode && !operation->IsReversible();
    });
}

/// The list of a cached method stays as a user has changed it until `SaveMethodParameters` writes it.
void CoordOpMethod_EPSG_DAO::ResolveReferences(CoordOpMethod &method) {
    if (method.parameters.empty()) {
        method.parameters = database_.DAO<CoordOpParm>().LoadMethodParameters(method.code);
    }
}

std::vector<CoordOpParm> CoordOpParm_EPSG_DAO::LoadMethodParameters(int methodCode) {
    static const std::string sql =
        DB::SelectSql(MethodParameters) + " where coord_op_method_code = ? order by sort_order";
    DB::SQLiteQuery &query = Ready(sql);
    query.Bind(methodCode);
    return ReadJoin(Connection(), query, MethodParameters);
}

bool CoordOpParm_EPSG_DAO::SaveMethodParameters(int methodCode, std::span<const CoordOpParm> parameters) {
    std::vector<CoordOpParm> list(parameters.begin(), parameters.end()); // may be the cached method's own
    const bool saved = Write([&] {
        const DB::RowMapper<CoordOpParm> rows(Connection(), TableOf<CoordOpParm>());
        Execute("delete from epsg_coordoperationparamusage where coord_op_method_code = ?", {methodCode});
        int order = 0;
        for (const CoordOpParm &parameter : list) {
            // A parameter that exists already keeps its row as it is; only its usage, with order
            // and sign reversal, is written anew.
            if (!Exists(parameter.code)) {
                DB::SQLiteQuery &insert = Ready(rows.InsertSql());
                rows.BindInsert(insert, parameter);
                Connection().ExecuteQuery(insert);
            }
            Execute("insert into epsg_coordoperationparamusage (coord_op_method_code, parameter_code, sort_order, "
                    "param_sign_reversal) values (?, ?, ?, ?)",
                    {methodCode, parameter.code, ++order, parameter.signReversal ? "Yes" : "No"});
        }
        return true;
    });
    // The cached method changes only after the write has succeeded. One that isn't cached needs
    // nothing, as it reads the new list when it is first resolved.
    CoordOpMethod *method = saved ? database_.DAO<CoordOpMethod>().FindCached(methodCode) : nullptr;
    if (method) {
        method->parameters = std::move(list);
    }
    return saved;
}

// An empty list leaves only the delete of `SaveMethodParameters`; the parameters' own rows stay.
bool CoordOpParm_EPSG_DAO::DeleteParameterUsages(int methodCode) { return SaveMethodParameters(methodCode, {}); }

// Counts also the rows with neither number nor file, which `LoadValues` leaves out.
bool CoordOpParmVal_EPSG_DAO::HasValues(int operationCode) {
    return ReadCode("select count(*) from epsg_coordoperationparamvalue where coord_op_code = ?", {operationCode}) > 0;
}

std::vector<CoordOpParmVal> CoordOpParmVal_EPSG_DAO::LoadValues(int operationCode, int methodCode) {
    // The dataset has a few deprecated operations with neither numbers nor files: a null isn't 0.
    static const std::string sql = DB::SelectSql(OperationValues) +
                                   " where coord_op_code = ? and coord_op_method_code = ? and (parameter_value is not "
                                   "null or param_value_file_ref <> '') order by sort_order is null, sort_order";
    // SQLite sorts nulls first, so the order asks `sort_order is null` before the number: 2, null,
    // 1 come as 1, 2, null. Binding follows the question marks, operation then method.
    DB::SQLiteQuery &query = Ready(sql);
    query.Bind(operationCode);
    query.Bind(methodCode);
    std::vector<CoordOpParmVal> values = ReadJoin(Connection(), query, OperationValues);
    for (CoordOpParmVal &value : values) {
        ResolveReferences(value);
    }
    return values;
}

bool CoordOpParmVal_EPSG_DAO::SaveValues(int operationCode, int methodCode, std::span<const CoordOpParmVal> values) {
    return Write([&] {
        const DB::RowMapper<CoordOpParmVal> rows(Connection(), TableOf<CoordOpParmVal>());
        // Names no method, so the values of a method that the operation had before go as well.
        Execute("delete from epsg_coordoperationparamvalue where coord_op_code = ?", {operationCode});
        // A copy, because both codes are set here: the caller's values may still carry those of
        // another operation, or none.
        for (CoordOpParmVal value : values) {
            value.operationCode = operationCode;
            value.methodCode = methodCode;
            DB::SQLiteQuery &insert = Ready(rows.InsertSql());
            rows.BindInsert(insert, value);
            Connection().ExecuteQuery(insert);
        }
        return true;
    });
}

// The method code 0 reaches no row, since there is no value to insert.
bool CoordOpParmVal_EPSG_DAO::DeleteValues(int operationCode) { return SaveValues(operationCode, 0, {}); }

void CoordOpParmVal_EPSG_DAO::ResolveReferences(CoordOpParmVal &value) {
    value.uom = database_.DAO<UOM>().GetByCode(value.uomCode);
}

// The operation goes into the upper half, the value's own code into the lower: operation 2 and
// code 5 give 2 * 4294967296 + 5 = 8589934597. It is widened before the shift, as a 32-bit `int`
// can't be shifted by 32.
std::int64_t CoordOpParmVal_EPSG_DAO::GetKey(const CoordOpParmVal &value) const {
    return (std::int64_t{value.operationCode} << 32) + value.code;
}

} // namespace Domain::EPSG
