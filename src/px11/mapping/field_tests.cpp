/*
 * Tests header values against the dataset and adds a finding to the caller's list when a value
 * isn't accepted for the EPSG version that the record states. Values are turned into text and
 * given to the checker, which on a refusal hands back the expected value for ReportFieldMismatch
 * to word. References to other entities go through cases of their own before their codes are
 * compared as numbers. Findings end in AddError, whatever test they come from.
 */
#include "px11/mapping/field_tests.h"

#include "epsg/entities/epsg_entities.h"
#include "epsg/history/snapshots.h"
#include "foundation/text/string_utils.h"
#include "px11/entities/entities_hc.h"

namespace Domain::Px11 {

namespace {

using EPSG::ValueKey;

// Three record types have the version in a field of their own, the others in the common one. The
// casts rely on `EntityType` telling the actual type. The result refers into the record and lives
// no longer than that.
const std::string &StatedVersion(const Px11Entity &record) {
    switch (record.EntityType) {
    case RecordType::HC_1_1_0:
        return static_cast<const HC_UnitsofMeasureDefinition &>(record).SourceVersionDetails;
    case RecordType::HC_1_3_0:
        return static_cast<const HC_CoordinateReferenceSystemImplicitIdentification &>(record).EPSGDatabaseVersion;
    case RecordType::HC_1_7_0:
        return static_cast<const HC_CoordinateTransformationImplicitIdentification &>(record).EPSGDatabaseVersion;
    default:
        return record.EPSGVersion;
    }
}

} // namespace

std::string QuotedLabel(int number, std::string_view text) {
    return std::to_string(number) + " \"" + std::string(text) + '"';
}

void FieldTests::CheckNameField(const Px11Entity &record, std::string_view label, const ValueKey &key,
                                std::string_view inDataset, std::string_view inHeader) {
    if (compareNames_) {
        CheckTextField(record, label, key, inDataset, inHeader);
    }
}

void FieldTests::CheckTextField(const Px11Entity &record, std::string_view label, const ValueKey &key,
                                std::string_view inDataset, std::string_view inHeader) {
    if (std::string expected; !IsAccepted(record, key, inDataset, inHeader, expected)) {
        expected = Utils::EncodeUnicodeEscapes(expected);
        const std::string found = Utils::EncodeUnicodeEscapes(inHeader);
        if (!Utils::SameText(expected, found)) { // else they differ in characters that no header can hold
            ReportFieldMismatch(record, label, key, expected, found);
        }
    }
}

void FieldTests::CheckDateField(const Px11Entity &record, std::string_view label, const EPSG::Datum &inDataset,
                                App::DateTime inHeader) {
    // The header's form of a date has colons, so 2005-03-01 is compared and shown as 2005:03:01.
    const std::string found = Utils::ReplaceText(EPSG::FormatEpsgDate(inHeader), "-", ":");
    std::string expected;
    // Many datums have no date in the dataset, and a header may still give one.
    if (!checker_.IsDateOfVersion(StatedVersion(record), inDataset, found, expected) && !expected.empty()) {
        ReportFieldMismatch(record, label, {EPSG::HistoryColumn::PublicationDate, inDataset.code}, expected, found);
    }
}

void FieldTests::CheckIntegerField(const Px11Entity &record, std::string_view label, const ValueKey &key, int inDataset,
                                   int inHeader) {
    CheckRealField(record, label, key, inDataset, inHeader);
}

void FieldTests::CheckRealField(const Px11Entity &record, std::string_view label, const ValueKey &key, double inDataset,
                                double inHeader) {
    // Numbers are compared as texts, both in the same format, because the checker takes texts.
    const std::string found = Utils::FormatGeneral(inHeader);
    if (std::string expected; !IsAccepted(record, key, Utils::FormatGeneral(inDataset), found, expected)) {
        // A blank is shown as such, not as the number that stands for it.
        const bool isBlank = inHeader == NullReal || inHeader == App::NullValue;
        ReportFieldMismatch(record, label, key, expected, isBlank ? "blank" : found);
    }
}

void FieldTests::CheckCodeField(const Px11Entity &record, std::string_view label, int inDataset,
                                const EPSG::Entity *mapped, const ValueKey &key) {
    const std::string codeLabel = std::string(label) + " code";
    // Four cases: neither side has an entity, only the dataset has one, the dataset's has an EPSG
    // code and the mapped one doesn't, or the two codes are compared. Dataset code 9001 against a
    // user's own unit reads "<non epsg>", as the user code itself would tell the reader nothing.
    if (!mapped && inDataset == 0) {
        AddError(record, "code not given for " + std::string(label));
    } else if (!mapped) {
        ReportFieldMismatch(record, codeLabel, {}, std::to_string(inDataset), "<not given>");
    } else if (EPSG::IsEpsgCode(inDataset) && !EPSG::IsEpsgCode(mapped->GetCode())) {
        ReportFieldMismatch(record, codeLabel, {}, std::to_string(inDataset), "<non epsg>");
    } else {
        CheckIntegerField(record, codeLabel, key, inDataset, mapped->GetCode());
    }
}

bool FieldTests::IsOfReferenceVersion(const Px11Entity &record) const {
    return checker_.IsReferenceVersion(StatedVersion(record));
}

void FieldTests::ReportNotFound(const Px11Entity &record, std::string_view kind, int code) {
    // A code may be missing only because the header follows a later version than the reference
    // database, so the note then names both versions.
    const bool mayBeNewer = checker_.IsLaterVersion(StatedVersion(record));
    AddError(record, std::string(kind) + " with EPSG code " + std::to_string(code) +
                         " not found in reference database" + (mayBeNewer ? VersionNote(record) : ""));
}

void FieldTests::AddError(const Px11Entity &record, std::string message) {
    // The list belongs to the caller. Two errors of one record make two entries.
    findings_.emplace_back(record).errors.push_back({std::move(message)});
}

bool FieldTests::IsAccepted(const Px11Entity &record, const ValueKey &key, std::string_view inDataset,
                            std::string_view inHeader, std::string &expected) const {
    // The checker takes the header's value before the dataset's, the other way round from the
    // tests here.
    return checker_.IsValueOfVersion(StatedVersion(record), key, inHeader, inDataset, expected);
}

void FieldTests::ReportFieldMismatch(const Px11Entity &record, std::string_view label, const ValueKey &key,
                                     std::string_view expected, std::string_view found) {
    std::string message = "EPSG: Field ";
    message.append(label).append(":\n    expected: \"").append(expected);
    message.append("\"\n    found:    \"").append(found).append("\"");
    // A value that may have changed after the last snapshot can't be settled by its history, so
    // the finding says so and names both versions.
    if (checker_.MayHaveChanged(StatedVersion(record), key)) {
        message.append(VersionNote(record)).append("; changes after version ");
        message.append(EPSG::SnapshotStep::LastSnapshot).append(" aren't known");
    }
    AddError(record, message);
}

std::string FieldTests::VersionNote(const Px11Entity &record) const {
    return "\n    note:     the header follows EPSG version " + StatedVersion(record) + ", the reference database is " +
           checker_.GetReferenceVersion();
}

} // namespace Domain::Px11
