#include "px11/mapping/mapped_entities.h"

namespace Domain::Px11 {

double MappedEntities::ValueInUnit(Variant value, int unitNumber) const {
    const HC_UnitsofMeasureDefinition *record = uomRecords.Find(unitNumber);
    const VariantDataType type = record ? VariantDataType(record->DataTypeReference) : VariantDataType::FloatingPoint;
    const double number = value.GetValueAs(type);
    const EPSG::UOM *unit = uoms.Find(unitNumber);
    if (!unit || !value.HasValue()) {
        return number;
    }
    // The data type tells how an angle is written, even where the unit's code is that of another notation.
    EPSG::UOM written;
    written.code = SexagesimalUnitOfDataType(type);
    if (written.code != 0 && written.code != unit->code) {
        const double radians = written.ToStandardUnit(number);
        return unit->IsSexagesimalUnit() ? unit->FromStandardUnit(radians) : radians / App::DegToRad;
    }
    const bool isDegrees =
        type >= VariantDataType::DegreeHemisphere && type <= VariantDataType::HemisphereDegreeMinuteSecond;
    return isDegrees && unit->IsSexagesimalUnit() ? unit->FromStandardUnit(number * App::DegToRad) : number;
}

} // namespace Domain::Px11
