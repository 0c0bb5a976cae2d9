/*
 * Recalculates the unit conversion examples of the header. Values are grouped by example number;
 * the one whose unit refers to no base unit becomes the base value, and the others are converted
 * to its unit and compared within a tolerance. If an example has no base value, decimal degrees
 * can take that place beside a sexagesimal value. Sexagesimal values go by way of radians, other
 * values through the four factors of their unit, and on request back again.
 */
#include "epsg/entities/epsg_entities.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "px11/entities/entities_hc.h"
#include "px11/integrity/px11_integrity_checker.h"
#include "px11/mapping/header_codes.h"
#include "px11/values/code_tables.h"

#include <algorithm>
#include <cmath>

namespace Domain {

namespace {

using namespace Px11;
using Unit = HC_UnitsofMeasureDefinition;

/// The formats reserve this number.
constexpr int DegreeUnitNumber = 3;

// Callers use the result as a condition, with 0 for a unit that isn't sexagesimal.
int SexagesimalCodeOf(const Unit &unit) { return SexagesimalUnitOfDataType(VariantDataType(unit.DataTypeReference)); }

/// Sexagesimal values may be given beside decimal degrees alone, though these are no base unit.
void TakeDegreesAsBase(UOMExample &example, const std::vector<Unit> &units) {
    auto &values = example.conversions;
    const auto degrees = std::ranges::find(values, DegreeUnitNumber,
                                           [&](const auto &value) { return units[value.unitIndex].UnitNumber; });
    if (degrees != values.end() &&
        std::ranges::any_of(values, [&](const auto &value) { return SexagesimalCodeOf(units[value.unitIndex]); })) {
        example.baseUnitIndex = degrees->unitIndex;
        example.baseValue = degrees->value;
        example.hasBaseValue = true;
        // The value is still in the list of conversions, where it would otherwise be held against
        // itself.
        degrees->toCheck = false;
    }
}

struct Calculated {
    double value;
    double tolerance;
};

/// In the base's unit, which is the radian unless it is the degree.
Calculated ConvertSexagesimal(int unitCode, double value, const Unit &base) {
    EPSG::UOM source;
    source.code = unitCode;
    const double radians = source.ToStandardUnit(value);
    constexpr double Finest = 1e-8;
    // In degrees. One of the notations gets a coarser limit than the rest.
    const double degreeTolerance = unitCode == EPSG::UnitCode::SexagesimalDMSs ? 1e-4 : Finest;
    if (base.UnitNumber == DegreeUnitNumber || Utils::ContainsText(base.UnitName, "degree", true)) {
        return {radians * 180 / 3.14159265358979, degreeTolerance}; // the dataset's pi
    }
    // A limit of 1e-4 degrees becomes about 1.7e-6 radians; 1e-8 degrees would become 1.7e-10, so
    // there the lower bound of 1e-8 applies.
    return {radians, std::max(Finest, degreeTolerance * App::DegToRad)};
}

std::string MismatchText(const Unit &from, const Unit &to, double value, double inFile, double calculated) {
    const auto name = [](const Unit &unit) { return unit.UnitName + " (UOM " + std::to_string(unit.UnitNumber) + ")"; };
    return "Conversion from " + Utils::FormatGeneral(value) + " " + name(from) + " to " + name(to) +
           ", value in file was " + Utils::FormatGeneral(inFile) + " but calculated value was " +
           Utils::FormatGeneral(calculated);
}

} // namespace

void Px11IntegrityChecker::CheckExampleUnitConversions() {
    // The examples are bound by a reference that isn't const because `TakeDegreesAsBase` may
    // change them. It has to run before the base value is tested.
    for (auto &[number, example] : BuildUOMExamples()) {
        if (!example.hasBaseValue) {
            TakeDegreesAsBase(example, header_.All<Unit>());
        }
        const auto &record = header_.All<HC_ExampleUnitConversion>()[example.recordIndex];
        if (example.baseValue == App::NullValue) {
            findings_.AddError("Unable to determine base value for conversion", record);
            continue;
        }
        for (const UOMExample::Conversion &conversion : example.conversions) {
            // An unreadable value costs only its own comparison, whereas without a base value the
            // whole example is given up.
            if (conversion.value == App::NullValue) {
                findings_.AddError("Unable to determine source value for conversion", record);
            } else if (conversion.toCheck) {
                CheckUnitConversion(example, conversion);
            }
        }
    }
}

std::map<int, UOMExample> Px11IntegrityChecker::BuildUOMExamples() {
    const auto &units = header_.All<Unit>();
    std::map<int, int> unitIndexes;
    for (int i = 0; i < std::ssize(units); ++i) {
        unitIndexes[units[i].UnitNumber] = i;
    }
    std::map<int, UOMExample> examples;
    int recordIndex = 0;
    for (const auto &record : header_.All<HC_ExampleUnitConversion>()) {
        UOMExample &example = examples[record.ExampleNumber];
        example.exampleNumber = record.ExampleNumber;
        // Counts records with an undefined unit too, which keeps it in step with the header's
        // list. The last record of an example is the one that later findings refer to.
        example.recordIndex = recordIndex++;
        const auto unit = unitIndexes.find(record.UnitNumber);
        if (unit == unitIndexes.end()) {
            continue;
        }
        // A unit without a base unit is itself the base. If an example has two such values, the
        // later one replaces the earlier.
        if (units[unit->second].BaseUnitNumber == NullInteger) {
            example.baseUnitIndex = unit->second;
            example.baseValue = record.Value.GetValue();
            example.hasBaseValue = true;
        } else {
            example.conversions.push_back({unit->second, record.Value.GetValue()});
        }
        // Reported on the record itself, not on the last one of its example.
        if (!record.Value.HasValue()) {
            findings_.AddError("Unable to decode value " + record.Value.GetText() + " (expected format is " +
                                   std::string(DataTypeName(record.Value.GetDataType())) + ")",
                               record);
        }
    }
    return examples;
}

void Px11IntegrityChecker::CheckUnitConversion(const UOMExample &example, const UOMExample::Conversion &conversion) {
    const auto &record = header_.All<HC_ExampleUnitConversion>()[example.recordIndex];
    const Unit &unit = header_.All<Unit>()[conversion.unitIndex];
    const Unit &base = header_.All<Unit>()[example.baseUnitIndex];
    const double x = conversion.value;
    const double y = example.baseValue;
    if (const int code = SexagesimalCodeOf(unit)) {
        // Written as a negation so that a NaN, which fails every comparison, is reported as a
        // mismatch.
        if (const auto [value, tolerance] = ConvertSexagesimal(code, x, base); !(std::abs(value - y) <= tolerance)) {
            findings_.AddError(MismatchText(unit, base, x, y, value), record);
        }
        return;
    }

    // The more precise of the two values sets the limit, within bounds: 2 and 3 decimals give
    // 1e-5, 12 decimals give 1e-9. The text of the finding uses the number of decimals without
    // these bounds.
    const int decimals = std::max(Utils::CountDecimalPlaces(x), Utils::CountDecimalPlaces(y));
    const auto compare = [&](const Unit &from, const Unit &to, double value, double inFile, double calculated) {
        if (!(std::abs(calculated - inFile) <= std::pow(10.0, -std::clamp(decimals, 5, 9)))) {
            findings_.AddError(MismatchText(from, to, value, inFile, Utils::RoundToDecimals(calculated, decimals)),
                               record);
        }
    };
    // The neutral values make a unit without factors convert to itself. With B = 0.3048 alone, 10
    // becomes (0 + 3.048) / (1 + 0) = 3.048.
    const auto factor = [](double given, double neutral) { return given == NullReal ? neutral : given; };
    const double a = factor(unit.ConversionFactorA, 0);
    const double b = factor(unit.ConversionFactorB, 1);
    const double c = factor(unit.ConversionFactorC, 1);
    const double d = factor(unit.ConversionFactorD, 0);
    if (c + d * x == 0) {
        findings_.AddError("Division by zero during conversion", record);
    } else {
        compare(unit, base, x, y, (a + b * x) / (c + d * x));
    }
    // With D at 0 the formula turns round to x = (y * C - A) / B, which B must not make a division
    // by zero. For B = 0.3048, 3.048 gives 10 again.
    if (options_.checkReverseUnitConversions && d == 0 && b != 0) {
        compare(base, unit, y, x, (y * c - a) / b);
    }
}

} // namespace Domain
