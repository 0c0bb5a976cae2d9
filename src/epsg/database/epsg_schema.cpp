/*
 * Assembles one SQL script that creates the tables and the usage index. Table descriptions supply
 * the statements for sixteen entity kinds, and two link tables are written out by hand. Areas are
 * not in the list, so no area table is created.
 */
#include "epsg/database/epsg_schema.h"

#include "epsg/database/epsg_tables.h"
#include "foundation/sqlite/sqlite_row_mapper.h"

namespace Domain::EPSG {

namespace {

// The two tables that are no entities: which parameters a method takes, and the steps of concatenated operations.
constexpr const char *ParameterUsageTable = R"(
create table if not exists epsg_coordoperationparamusage (
    coord_op_method_code integer not null,
    parameter_code integer not null,
    sort_order integer not null,
    param_sign_reversal text,
    constraint pk_coordinate_operationparame2 primary key (parameter_code, coord_op_method_code));
)";

// The key pairs the whole with a part, so an operation can be a step of one concatenated operation
// only once, whatever its op_path_step.
constexpr const char *PathTable = R"(
create table if not exists epsg_coordoperationpath (
    concat_operation_code integer not null,
    single_operation_code integer not null,
    op_path_step integer not null,
    constraint pk_coordinate_operationpath primary key (concat_operation_code, single_operation_code));
)";

constexpr const char *UsageIndex = "create index if not exists epsg_usage_index on epsg_usage(object_code);";

// The fold joins the statements in the order of the arguments. An empty list would not compile.
template <class... Entities> std::string CreateTables() {
    return (DB::CreateTableSql(DB::Describe(TableOf<Entities>())) + ...);
}

} // namespace

const std::string &EPSGSchemaScript() {
    // Built on the first call and kept, so the returned reference stays valid. The index comes
    // last because epsg_usage must exist by then.
    static const std::string script =
        CreateTables<CoordAxis, CoordAxisName, CoordOp, CoordOpMethod, CoordOpParm, CoordOpParmVal, CoordRefSys,
                     CoordSys, Datum, DatumEnsembleMember, Ellipsoid, PrimeMeridian, UOM, Extent, Scope, Usage>() +
        ParameterUsageTable + PathTable + UsageIndex;
    return script;
}

} // namespace Domain::EPSG
