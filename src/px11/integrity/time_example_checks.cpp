/*
 * Brings the values of each time conversion example to instants of UTC and compares them. One
 * scale is built per time reference system, and the values refer to it by index. The first
 * readable value of an example sets the instant; another value that leads elsewhere is reported if
 * its text differs from the one calculated for its own system. An example without a readable value
 * is passed over.
 */
#include "px11/entities/entities_hc.h"
#include "px11/integrity/px11_integrity_checker.h"
#include "px11/values/decimal_text.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace Domain {

namespace {

using namespace Px11;

constexpr double SecondsPerDay = 86400;
constexpr double PerSecond = 1e6;
constexpr char Undecodable[] = "<unable to decode date/time>";

/// Leads from the values of one time reference system to instants and back. An instant is whole microseconds of UTC,
/// counted from day 0 of `App::DateTime`.
class TimeScale {
  public:
    TimeScale(const HC_TimeReferenceSystem &system, const std::vector<HC_UnitsofMeasureDefinition> &units)
        : offset_(system.TimeReferenceOffsetFromUTC == NullReal
                      ? 0
                      : std::round(system.TimeReferenceOffsetFromUTC * PerSecond)),
          referenceDate_(MicrosecondsOfDays(system.ReferenceDate.Days())) {
        // A factor that isn't given counts as 1: with B = 60 and no C, a unit is 6e7 microseconds.
        // If the system's unit isn't defined, the unit stays a second.
        const auto factor = [](double given) { return given == NullReal ? 1 : given; };
        for (const auto &unit : units) {
            if (unit.UnitNumber == system.UnitCode) {
                perUnit_ = PerSecond * factor(unit.ConversionFactorB) / factor(unit.ConversionFactorC);
            }
        }
    }

    /// None for a value that can't be read.
    std::optional<double> InstantOf(const Variant &value) const {
        // A time type holds days and microseconds, any other a number of units: 1.5 at 3.6e9 per
        // unit is 5.4e9. Rounding removes fractions of a microsecond that would make equal times
        // differ.
        const double count = value.IsTimeType() ? MicrosecondsOfDays(value.GetValue()) + value.GetMicroseconds()
                                                : std::round(value.GetValue() * perUnit_);
        const double instant = StartOf(value) + count;
        // The range test is false for a NaN as well, so that gives no instant either.
        return value.HasValue() && IsOnCalendar(instant) ? std::optional(instant) : std::nullopt;
    }

    /// In the notation of the value.
    std::string TextOf(double instant, const Variant &like) const {
        const double count = instant - StartOf(like);
        if (!IsOnCalendar(count)) {
            return Undecodable;
        }
        if (!like.IsTimeType()) {
            return FormatDecimals(count / perUnit_, 1, 6);
        }
        // Rounding down keeps the microseconds from being negative before the reference: a count
        // of -250000 becomes second -1 and 750000 microseconds.
        const double seconds = std::floor(count / PerSecond);
        const auto microseconds = static_cast<std::int32_t>(count - seconds * PerSecond);
        return Variant(seconds / SecondsPerDay, microseconds, like.GetDataType()).GetText();
    }

  private:
    // A fraction of a day is seldom exact in binary, so it is rounded to the second before
    // scaling; 0.5 gives 43200 seconds, which is 4.32e10.
    static double MicrosecondsOfDays(double days) { return std::round(days * SecondsPerDay) * PerSecond; }
    // The limit is about 7900 years to either side of zero, for instants and for counts from a
    // start.
    static bool IsOnCalendar(double microseconds) { return std::abs(microseconds) < MicrosecondsOfDays(2.9e6); }

    /// The instant that the value counts from.
    double StartOf(const Variant &value) const {
        // Dates count from day 0, relative times and plain numbers from the reference date. The
        // offset is subtracted to reach UTC: at 3600 seconds, 12:00 becomes 11:00.
        const bool isDate = value.IsTimeType() && value.GetDataType() != VariantDataType::RelativeTime;
        return (isDate ? 0 : referenceDate_) - offset_;
    }

    double offset_; ///< microseconds, as the others
    double referenceDate_;
    double perUnit_ = PerSecond;
};

// Builds a new `Variant` from the parts, as `TextOf` does for time types, so that the texts to
// compare are formatted alike.
std::string FileText(const Variant &value) {
    return value.HasValue()
               ? Variant(value.GetValue(), value.IsTimeType() ? value.GetMicroseconds() : 0, value.GetDataType())
                     .GetText()
               : Undecodable;
}

} // namespace

void Px11IntegrityChecker::CheckExampleTimeConversions() {
    std::vector<TimeScale> scales;
    std::map<int, int> scaleIndexes;
    for (const auto &system : header_.All<HC_TimeReferenceSystem>()) {
        scaleIndexes[system.TRSNumber] = static_cast<int>(scales.size());
        scales.emplace_back(system, header_.All<HC_UnitsofMeasureDefinition>());
    }
    const auto &records = header_.All<HC_ExampleTimeConversions>();
    std::map<int, TRSExample> examples;
    int recordIndex = 0;
    for (const auto &record : records) {
        TRSExample &example = examples[record.ExampleNumber];
        example.exampleNumber = record.ExampleNumber;
        // Ends at the example's last record, to which its findings are attached. It advances
        // before the system is looked up, so a record with an undefined system doesn't shift the
        // index.
        example.recordIndex = recordIndex++;
        if (const auto index = scaleIndexes.find(record.TRSNumber); index != scaleIndexes.end()) {
            example.conversions.push_back({index->second, record.TimeValue});
        }
    }

    const auto instantOf = [&](const TRSExample::Conversion &c) { return scales[c.trsIndex].InstantOf(c.timeValue); };
    for (const auto &[number, example] : examples) {
        const auto first = std::ranges::find_if(example.conversions, [&](auto &c) { return instantOf(c).has_value(); });
        if (first == example.conversions.end()) {
            continue;
        }
        const double instant = instantOf(*first).value();
        for (const TRSExample::Conversion &conversion : example.conversions) {
            // An unreadable value never equals the instant; it goes on to the texts and is
            // reported there, unless the calculated text is undecodable too.
            if (instantOf(conversion) == instant) {
                continue;
            }
            // Six decimals of an hour can't tell every microsecond: then the texts agree.
            const std::string inFile = FileText(conversion.timeValue);
            const std::string calculated = scales[conversion.trsIndex].TextOf(instant, conversion.timeValue);
            if (inFile != calculated) {
                findings_.AddError("Value in file was " + inFile + " but calculated value was " + calculated,
                                   records[example.recordIndex]);
            }
        }
    }
}

} // namespace Domain
