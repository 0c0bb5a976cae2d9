/*
 * Reads a header value by the data type that its unit's record declares, then hands it to the unit
 * mapped under the same number.
 */
#include "px11/mapping/mapped_entities.h"

namespace Domain::Px11 {

double MappedEntities::ValueInUnit(Variant value, int unitNumber) const {
    const HC_UnitsofMeasureDefinition *record = uomRecords.Find(unitNumber);
    const VariantDataType type = record ? VariantDataType(record->DataTypeReference) : VariantDataType::FloatingPoint;
    // Changes only this method's own copy.
    value.SetDataType(type);
    const EPSG::UOM *unit = uoms.Find(unitNumber);
    return unit ? Domain::ValueInUnit(value, *unit) : value.GetValue();
}

} // namespace Domain::Px11
