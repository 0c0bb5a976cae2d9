#include "epsg/history/epsg_value_checker.h"

#include "epsg/entities/epsg_definitions.h"
#include "epsg/history/renames.h"
#include "foundation/text/string_utils.h"

#include <algorithm>

namespace Domain::EPSG {

namespace {

using Column = HistoryColumn;

constexpr Column PartlyKnownColumns[] = {Column::CRSName,        Column::OperationName, Column::DatumName,
                                         Column::MethodName,     Column::ParameterName, Column::PublicationDate,
                                         Column::ParameterValue, Column::ParameterFile};

std::string Comparable(std::string_view value) {
    double number = 0;
    // Adding 0 takes the sign off a negative zero.
    return Utils::ParseDouble(value, number) ? Utils::FormatGeneral(number + 0.0) : std::string(Utils::Trim(value));
}

/// A value of the history as callers write theirs.
std::string InCallersForm(Column column, std::string_view value) {
    switch (column) {
    case Column::PublicationDate:
        return Utils::ReplaceText(value, "-", ":");
    case Column::CRSKind:
        return std::to_string(static_cast<int>(CRSKindFromName(value)));
    case Column::OperationType:
        return std::to_string(static_cast<int>(CoordOpTypeFromName(value)));
    default:
        return Comparable(value);
    }
}

/// Before the history begins, its first value.
std::string_view ValueInForce(const std::vector<VersionValue> &history, const FullVersion &version) {
    std::string_view value = history.empty() ? "" : history.front().value;
    for (const VersionValue &entry : history) {
        if (FullVersion(entry.version) <= version) {
            value = entry.value;
        }
    }
    return value;
}

/// The second value that may be right: in which version between two snapshots a change was made isn't known.
std::string_view ValueAfterChange(const std::vector<VersionValue> &history, const FullVersion &version) {
    for (std::size_t i = 0; i + 1 < history.size(); i += 2) {
        if (FullVersion(history[i].version) < version && version < FullVersion(history[i + 1].version)) {
            return history[i + 1].value;
        }
    }
    return {};
}

} // namespace

bool EPSG_ValueChecker::IsValueOfVersion(std::string_view statedVersion, const ValueKey &key, std::string_view value,
                                         std::string_view referenceValue, std::string &expected) const {
    const FullVersion stated(statedVersion);
    const std::string given = Comparable(value);
    const std::vector<VersionValue> history = CollectValueHistory(key);
    expected = Utils::Trim(referenceValue);
    const auto isGiven = [&](std::string_view historic) {
        return !historic.empty() && Utils::SameText(given, InCallersForm(key.column, historic));
    };
    if (!statedVersion.empty()) {
        const std::string_view inForce = ValueInForce(history, stated);
        // Elsewhere either may be right: the history has gaps, and the reference database may be the older one.
        if (!inForce.empty() && stated < referenceVersion_ && stated <= FullVersion(history.back().version)) {
            expected = InCallersForm(key.column, inForce);
        }
        if (isGiven(inForce) || isGiven(ValueAfterChange(history, stated))) {
            return true;
        }
    }
    return Utils::SameText(given, Comparable(expected)) ||
           (AreKnown(statedVersion) &&
            IsRenamed(key.column, Comparable(referenceValue), referenceVersion_, given, stated));
}

bool EPSG_ValueChecker::MayHaveChanged(std::string_view statedVersion, const ValueKey &key) const {
    return AreKnown(statedVersion) && FullVersion(statedVersion) != referenceVersion_ && IsEpsgCode(key.code) &&
           std::ranges::count(PartlyKnownColumns, key.column) > 0;
}

bool EPSG_ValueChecker::IsLaterVersion(std::string_view statedVersion) const {
    return AreKnown(statedVersion) && FullVersion(statedVersion) > referenceVersion_;
}

} // namespace Domain::EPSG
