#pragma once

#include <compare>
#include <string_view>
#include <vector>

/// What is known of how single values of the EPSG dataset changed between its versions 8.1 and 12.047. That is not all:
/// see renames.h, and `EPSG_ValueChecker::MayHaveChanged`.
namespace Domain::EPSG {

/// Columns of the dataset, table by table.
enum class HistoryColumn {
    None,
    // clang-format off
    AxisOrientation, AxisAbbreviation, AxisOrder,
    CRSName, CRSKind, CRSCoordSysCode, DatumCode, ProjectionCode, HorizontalCRSCode,
    CoordSysName, CoordSysType, Dimension,
    OperationName, OperationType, SourceCRSCode, TargetCRSCode, OperationMethodCode, Accuracy,
    MethodName, ReverseOp,
    ParameterName,
    UsageSortOrder, UsageSignReversal,
    ParameterValue, ParameterFile, ParameterUnitCode,
    DatumName, DatumType, OriginDescription, PublicationDate, EllipsoidCode, PrimeMeridianCode,
    EllipsoidName, SemiMajorAxis, InverseFlattening,
    PrimeMeridianName, GreenwichLongitude,
    UnitName, UnitType, TargetUnitCode, FactorB, FactorC
    // clang-format on
};

/// One column of one record.
struct ValueKey {
    HistoryColumn column = HistoryColumn::None;
    int code = 0;          ///< of a parameter value its parameter's, of a usage its method's
    int operationCode = 0; ///< these two for parameter values alone
    int methodCode = 0;
    auto operator<=>(const ValueKey &) const = default;
};

/// Both as the dataset writes them; an empty value is a null.
struct VersionValue {
    std::string_view version;
    std::string_view value;
    bool operator==(const VersionValue &) const = default;
};

/// Two entries for each known change, oldest first: the value at the snapshot before it, and at the one after it.
std::vector<VersionValue> CollectValueHistory(const ValueKey &key);

} // namespace Domain::EPSG
