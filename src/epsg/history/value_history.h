#pragma once

#include <compare>
#include <string_view>
#include <vector>

/// How single values of the EPSG dataset changed between its versions 8.1 and 12.047: all changes of the columns that
/// anybody compares with a header, in value_changes.tsv.
namespace Domain::EPSG {

/// Columns of the dataset, table by table.
enum class HistoryColumn {
    None,
    // clang-format off
    AxisOrientation, AxisAbbreviation, AxisOrder,
    CRSName, CRSKind, DatumCode,
    CoordSysName, CoordSysType, Dimension,
    OperationName, OperationType, OperationMethod,
    MethodName,
    ParameterName,
    ParameterValue, ParameterFile,
    DatumName, PublicationDate,
    EllipsoidName, SemiMajorAxis, InverseFlattening,
    PrimeMeridianName, GreenwichLongitude,
    UnitName, UnitType, FactorB, FactorC
    // clang-format on
};

/// One column of one record.
struct ValueKey {
    HistoryColumn column = HistoryColumn::None;
    int code = 0;          ///< of a parameter value its parameter's
    int operationCode = 0; ///< for parameter values alone; not with its method, which may change, too
    auto operator<=>(const ValueKey &) const = default;
};

/// Both as the dataset writes them; an empty value is a null.
struct VersionValue {
    std::string_view version;
    std::string_view value;
    bool operator==(const VersionValue &) const = default;
};

/// Two entries for each change, oldest first: the value at the snapshot before it, and at the one after it.
std::vector<VersionValue> CollectValueHistory(const ValueKey &key);

} // namespace Domain::EPSG
