/*
 * Answers what data type, CRS or unit belongs to a number, from what was stored under it before. A
 * question without an answer still returns, with `None` or 0, and leaves the reason in the finding
 * list that the tables of one `PxRecordsVariantData` share, so the caller can go on and take the
 * findings later. The setters have to run before the questions that depend on them.
 */
#include "px11/checks/variant_data.h"

#include "foundation/text/number_text.h"
#include "px11/values/code_tables.h"

namespace Domain {

using Px11::VariantDataType;

VariantDataType DataTypeTable::Get(std::int32_t number) const {
    if (number == Px11::NullInteger) {
        findings_.Add(std::string(what_) + " is blank");
        return VariantDataType::None;
    }
    const auto found = types_.find(number);
    if (found == types_.end()) {
        findings_.Add("Cannot find data type for " + std::string(what_) + ' ' + Utils::Int64ToText(number));
        return VariantDataType::None;
    }
    return found->second;
}

VariantDataType DataTypeSaver::Get() const {
    if (type_ == VariantDataType::None) {
        findings_.Add("Cannot find data type for " + std::string(name_));
    }
    return type_;
}

// Looks at position 0 alone. A blank is stored if the key is new, and `Get` then returns it
// without a finding. So 5 followed by blank stays 5, and blank followed by 5 becomes 5.
void ReferenceTable::SetKeepingGiven(std::int32_t key, std::int32_t number) {
    if (number != Px11::NullInteger || !numbers_.contains({key, 0})) {
        Set(key, number);
    }
}

std::int32_t ReferenceTable::Get(std::int32_t key, int position) const {
    const auto found = numbers_.find({key, position});
    if (found == numbers_.end()) {
        findings_.Add("Cannot find " + std::string(what_) + " for " + std::string(keyName_) + ' ' +
                      (key == Px11::NullInteger ? "<blank>" : Utils::Int64ToText(key)));
        return 0;
    }
    return found->second;
}

void PxRecordsVariantData::ExpectNumericType(VariantDataType type, std::string_view what) {
    if (!IsNumericDataType(type)) {
        findings_.Add("Expected numeric data type for " + std::string(what) + ", but was " +
                      std::string(DataTypeName(type)));
    }
}

void PxRecordsVariantData::SetPreplotPointNumberType(VariantDataType type) {
    PreplotPointNumberType.Set(type == VariantDataType::Text ? VariantDataType::FloatingPoint : type);
    // Judges the stored type, so a text has already become `FloatingPoint` here.
    ExpectNumericType(PreplotPointNumberType.GetIfSet(), "preplot number");
}

void PxRecordsVariantData::SetCRSCoordinateDataType(std::int32_t crs, std::int32_t order, VariantDataType type) {
    if (order >= 1 && order <= 3) {
        coordinateTypes_[{crs, order}] = type;
    }
}

VariantDataType PxRecordsVariantData::GetCRSCoordinateDataType(std::int32_t crs, std::int32_t order) {
    const auto found = coordinateTypes_.find({crs, order});
    if (found != coordinateTypes_.end()) {
        return found->second;
    }
    // An unknown CRS gets its finding here, and the 0 it returns keeps the test below from adding
    // a second one. With 2 dimensions, order 3 gives `None` silently, while order 2 without a type
    // is a finding.
    const std::int32_t dimensions = CRSDimension.Get(crs);
    if (order == 3 && dimensions == 1) { // a height has one axis, but stands in the third coordinate
        return GetCRSCoordinateDataType(crs, 1);
    }
    if (dimensions >= order) {
        findings_.Add("Cannot find data type for CRSREF " + Utils::Int64ToText(crs) + " coord order " +
                      Utils::Int64ToText(order));
    }
    return VariantDataType::None;
}

std::int32_t PxRecordsVariantData::GetMagneticVariationCRS() {
    if (!magneticVariationCRS_) {
        findings_.Add("Cannot find CRSREF for magnetic variation");
    }
    return magneticVariationCRS_.value_or(0);
}

void PxRecordsVariantData::SetVesselTRS(std::int32_t vessel, std::int32_t trs) {
    vesselTRS_.Set(vessel, trs);
    // Set once: if vessel 1 gets TRS 3 and vessel 2 then gets TRS 4, the default stays 3.
    defaultVesselTRS_ = defaultVesselTRS_.value_or(trs);
}

} // namespace Domain
