/*
 * Decides whether a stated value fits the dataset version stated with it. The history of a record
 * yields the values it had in that version, the caller supplies the one of the reference database,
 * and both are brought into one form before the comparison. IsDateOfVersion builds on
 * IsValueOfVersion, while MayHaveChanged is for values already rejected. An empty version parses
 * as 0.0.0, so the code checks for it before relying on an order.
 */
#include "epsg/history/epsg_value_checker.h"

#include "epsg/entities/epsg_entities.h"
#include "epsg/history/snapshots.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <stdexcept>

namespace Domain::EPSG {

namespace {

using Column = HistoryColumn;

// Brings equal numbers to equal texts, so that "4258.0" of the history matches a stated "4258".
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

/// Two between snapshots, where it isn't known in which version a change was made. None without a history, and where
/// that has a null, which says nothing. Before the history begins, its first value.
std::vector<std::string> ValuesOfVersion(const ValueKey &key, const FullVersion &version) {
    const std::vector<VersionValue> history = CollectValueHistory(key);
    std::vector<std::string> values;
    const auto addUnlessNull = [&](std::string_view value) {
        if (!value.empty()) {
            values.push_back(InCallersForm(key.column, value));
        }
    };
    // Even places hold the state before a step, odd ones the state after it. The publication date
    // of datum 1033 changed between 8.9 and 9.0, and back between 9.9.1 and 10.003. Version 9.5
    // gets "2005:05:26" alone; 10.002 lies inside the second step and gets that and, from the
    // check after the loop, "2005:01:01".
    for (std::size_t i = 0; i < history.size(); i += 2) {
        const bool hasBegun = i == 0 || FullVersion(history[i - 2].version) < version;
        if (hasBegun && version < FullVersion(history[i + 1].version)) {
            addUnlessNull(history[i].value);
        }
    }
    if (!history.empty() && FullVersion(history[history.size() - 2].version) < version) {
        addUnlessNull(history.back().value);
    }
    return values;
}

bool IsAfterLastSnapshot(const FullVersion &version) { return version > FullVersion(SnapshotStep::LastSnapshot); }

std::string DateText(App::DateTime (Datum::*getDate)() const, const Datum &datum) {
    try {
        return InCallersForm(Column::PublicationDate, FormatEpsgDate((datum.*getDate)()));
    } catch (const std::invalid_argument &) {
        return {};
    }
}

} // namespace

bool EPSG_ValueChecker::IsValueOfVersion(std::string_view statedVersion, const ValueKey &key, std::string_view value,
                                         std::string_view referenceValue, std::string &expected) const {
    const FullVersion stated = statedVersion.empty() ? referenceVersion_ : FullVersion(statedVersion);
    std::vector<std::string> right;
    // With neither version known there is no place in the history to look up, and the reference
    // value alone decides.
    if (!statedVersion.empty() || FullVersion() < referenceVersion_) {
        right = ValuesOfVersion(key, stated);
    }
    expected = Utils::Trim(referenceValue);
    // In a later version than its own, and where the history doesn't reach, the reference database's value passes, too.
    const bool isSuperseded = FullVersion() < stated && stated < referenceVersion_ && !IsAfterLastSnapshot(stated);
    // Stated 9.5 against a reference of 12.047 makes the old value the expected one, and a
    // different reference value no longer passes. `right` is oldest first, so within a step the
    // value before the change is shown.
    if (!right.empty() && (isSuperseded || expected.empty())) {
        expected = right.front();
    }
    const auto isGiven = [given = Comparable(value)](std::string_view other) { return Utils::SameText(given, other); };
    return std::ranges::any_of(right, isGiven) || isGiven(Comparable(expected));
}

bool EPSG_ValueChecker::IsDateOfVersion(std::string_view statedVersion, const Datum &datum, std::string_view date,
                                        std::string &expected) const {
    const bool isDate = IsValueOfVersion(statedVersion, {Column::PublicationDate, datum.code}, date,
                                         DateText(&Datum::GetPublicationDate, datum), expected);
    // For a dynamic datum two dates pass, and a finding shows the epoch instead of the publication
    // date.
    if (datum.type != DatumType::DynamicGeodetic || expected.empty()) {
        return isDate;
    }
    // The frame's reference epoch is right in every version.
    expected = DateText(&Datum::GetEpochDate, datum);
    return isDate || date == expected;
}

bool EPSG_ValueChecker::MayHaveChanged(std::string_view statedVersion, const ValueKey &key) const {
    const FullVersion stated(statedVersion);
    // The later of both versions counts, because the unknown changes can lie on either side.
    return AreKnown(statedVersion) && stated != referenceVersion_ &&
           IsAfterLastSnapshot(std::max(stated, referenceVersion_)) && key.column != Column::None &&
           IsEpsgCode(key.code);
}

bool EPSG_ValueChecker::IsLaterVersion(std::string_view statedVersion) const {
    return AreKnown(statedVersion) && FullVersion(statedVersion) > referenceVersion_;
}

bool EPSG_ValueChecker::IsReferenceVersion(std::string_view statedVersion) const {
    // Without the check, two unknown versions would both be 0.0.0 and count as equal.
    return AreKnown(statedVersion) && FullVersion(statedVersion) == referenceVersion_;
}

} // namespace Domain::EPSG
