/*
 * Splits a line at its commas, decodes the fields by the revision's layout and gathers what is
 * wrong as texts. The constructor only splits; `Parse` sets the status and fills `fieldFindings_`,
 * while overrides of `DecodeFields` and `CheckFields` do the work for each type. Checks come after
 * `Parse`, since they need the decoded entities, and `ErrorReport` joins the separate lists of
 * findings.
 */
#include "px11/records/record.h"

#include "foundation/text/number_text.h"
#include "px11/checks/check_context.h"

#include <algorithm>

namespace Domain {

namespace {

using Px11::RecordStatus;

/// Beyond these a line is no record but a damaged file. Real lines have some thousand fields.
constexpr std::size_t LongestLine = 64 << 20;
// Compared with the number of commas: 999,999 of them still pass and make 1,000,000 fields.
constexpr std::ptrdiff_t MostFields = 1'000'000;

std::string_view TrimField(std::string_view text, std::string_view trailing) {
    // A blank field comes out empty: the first search gives `npos`, which `min` caps at the size,
    // and in the second `npos + 1` wraps to 0.
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    return text.substr(0, text.find_last_not_of(trailing) + 1);
}

} // namespace

PxRecord::PxRecord(Px11::RecordType type, Px11::SharedText line, int lineNumber)
    : type_(type), line_(std::move(line)), lineNumber_(lineNumber) {
    // Works on `line_`, as the parameter has been moved from. The views in `fields_` point into
    // that text, so `line_` must not change afterwards.
    SplitFields();
}

void PxRecord::SplitFields() {
    std::string_view rest = line_.Text();
    // An oversized line gets no fields at all, and `Parse` goes on with a count of 0.
    if (rest.size() > LongestLine || std::count(rest.begin(), rest.end(), ',') >= MostFields) {
        return;
    }
    for (std::size_t comma = rest.find(','); comma != std::string_view::npos; comma = rest.find(',')) {
        fields_.push_back(TrimField(rest.substr(0, comma), " "));
        rest.remove_prefix(comma + 1);
    }
    // What follows the last comma is a field too, even when empty: "A, b ," gives "A", "b" and "".
    // Only this field can have the line end attached.
    fields_.push_back(TrimField(rest, " \r\n"));
}

void PxRecord::Parse(Px11Revision revision, bool full) {
    if (type_ == Px11::RecordType::Unknown) {
        status_ = RecordStatus::UnknownRecord;
        return;
    }
    revision_ = revision;
    layout_ = LayoutIn(revision);
    const auto fieldCount = static_cast<int>(fields_.size());
    // Needs `layout_`. This count decides what is decoded, the full count decides the status. With
    // 8 fields expected, no repeated group and 10 found, the last two blank, all 8 are decoded and
    // `hasAllFields_` is true, yet the line is reported.
    const int usedFieldCount = FieldCountWithoutSurplus();
    Px11::FieldReader reader(revision, line_.Text(), fields_, full, fieldFindings_);
    DecodeFields(reader, static_cast<std::size_t>(layout_.ItemCount(usedFieldCount)));
    hasAllFields_ = layout_.CheckCount(usedFieldCount) == RecordStatus::Ok;
    status_ = layout_.CheckCount(fieldCount);
    // A wrong count takes precedence; `ErrorReport` lists the bad fields in either case.
    if (status_ == RecordStatus::Ok && !fieldFindings_.badFields.empty()) {
        status_ = RecordStatus::InvalidFields;
    }
}

int PxRecord::FieldCountWithoutSurplus() const {
    auto count = static_cast<int>(fields_.size());
    // Stops at the first count that fits, so blank items of a repeated group stay. With 8 fields
    // plus groups of 3, 12 fields with a blank last one become 11, even if the 11th is blank too.
    while (count > layout_.fieldCount && layout_.CheckCount(count) != RecordStatus::Ok &&
           fields_[static_cast<std::size_t>(count - 1)].empty()) {
        --count;
    }
    return count;
}

bool PxRecord::IsReadable() const {
    return hasAllFields_ && std::ranges::all_of(fieldFindings_.badFields, [](const auto &field) {
               // A reserved character makes only a text field tolerable; in other kinds the value
               // counts as unknown.
               return field.status == RecordStatus::IllegalCharacter ||
                      (field.status == RecordStatus::ReservedCharacter && field.kind == Px11::FieldKind::Text);
           });
}

void PxRecord::RunChecks(PxRecordsRefData &refData, PxRecordsVariantData &variantData, bool reportBlankFields) {
    refData.CheckRecordFileType(type_);
    Px11::CheckContext context(*this, refData, variantData);
    CheckFields(context);
    reportBlankFields_ = reportBlankFields;
    TakeFindings(refData, variantData);
}

void PxRecord::RegisterDefinitions(PxRecordsRefData &refData, PxRecordsVariantData &variantData) {
    Px11::CheckContext context(*this, refData, variantData);
    RegisterReferenceDefinitions(context);
    TakeFindings(refData, variantData);
}

void PxRecord::TakeFindings(PxRecordsRefData &refData, PxRecordsVariantData &variantData) {
    refData.TakeFindings(referenceFindings_);
    variantData.TakeFindings(dataTypeFindings_);
}

std::vector<std::string> PxRecord::ErrorReport() const {
    std::vector<std::string> report;
    // With `InvalidFields` the texts for the single fields below say enough, so no general text
    // comes first.
    if (!IsDecoded() && status_ != RecordStatus::InvalidFields) {
        std::string text(RecordStatusText(status_));
        if (status_ == RecordStatus::TooFewFields || status_ == RecordStatus::TooManyFields) {
            text += " - found " + std::to_string(fields_.size()) + ", should be " + std::to_string(layout_.fieldCount);
            if (layout_.firstRepeated) {
                text += " (plus n*" + std::to_string(layout_.GroupSize()) + " repeated fields)";
            }
        }
        report.push_back(std::move(text));
    }
    for (const auto &field : fieldFindings_.badFields) {
        std::string text = "Field " + std::to_string(field.place.number) + ": \"" + std::string(field.place.name) +
                           "\", type " + std::string(FieldKindName(field.kind)) + " -- " +
                           std::string(RecordStatusText(field.status));
        if (field.status == RecordStatus::InvalidData) {
            text += " \"" + field.text + '"';
        }
        report.push_back(std::move(text));
    }
    report.insert(report.end(), referenceFindings_.begin(), referenceFindings_.end());
    report.insert(report.end(), dataTypeFindings_.begin(), dataTypeFindings_.end());
    if (reportBlankFields_) {
        for (const Px11::FieldPlace &field : fieldFindings_.blankFields) {
            report.push_back("Mandatory field " + std::to_string(field.number) + " \"" + std::string(field.name) +
                             "\" is blank");
        }
    }
    report.insert(report.end(), fieldFindings_.warnings.begin(), fieldFindings_.warnings.end());
    return report;
}

} // namespace Domain
