#pragma once

#include <map>

namespace Domain {

class Px11Header;

/// The units that a header can be given without an EPSG database; `StandardUOMName` has their names.
enum class StandardUOM {
    Metre = 0,
    Radian = 1,
    Degree = 2,
    Unity = 3,
    Second = 4,
    SecondAsRelativeTime = 5,
    SecondAsJulianDayAndTime = 6,
    Millisecond = 7,
    USSurveyFoot = 8,
    ArcSecond = 9,
    MetrePerSecond = 10,
    FeetPerSecond = 11,
    Pascal = 12,
    PoundPerSquareInch = 13,
    KilogramPerSquareCentimetre = 14,
    Kelvin = 15,
    Celsius = 16,
    Fahrenheit = 17,
    Promille = 18,
    SiemensPerMetre = 19,
    MillimhosPerCentimetre = 20
};

/// The numbers for new units, CRSs and transformations of a header: one more than the largest that it has at the
/// moment, so append a record before asking again. Gaps are never filled.
class Px11FileRefManager {
  public:
    explicit Px11FileRefManager(const Px11Header &header) : header_(header) {}

    /// 1 to 4 for metre, radian, degree and unity; 0 for the others.
    static int GetReservedUOMNumber(StandardUOM unit);
    /// As set before; else 0.
    int GetStandardUOMNumber(StandardUOM unit) const;
    void SetStandardUOMNumber(StandardUOM unit, int number) { standardUnits_[unit] = number; }

    /// Never a reserved one.
    int NextUOMNumber() const;
    int NextCRSNumber() const;
    int NextTransformationNumber() const;

  private:
    const Px11Header &header_;
    std::map<StandardUOM, int> standardUnits_;
};

} // namespace Domain
