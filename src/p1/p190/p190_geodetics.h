#pragma once

#include "epsg/ukooa/ukooa_datum.h"
#include "p1/p1_header_record.h"

#include <initializer_list>
#include <string>
#include <vector>

namespace Domain {

/// How the header gives its values: 1 is metres, or degrees, minutes and seconds; 2 another unit, or grads.
struct P190Units {
    int gridUnitCode = 1;
    int heightUnitCode = 1;
    int angularUnitCode = 1;
};

/// Reads datum, projection and units from the header records "H1400" to "H2600".
class P190ReaderGeodetics {
  public:
    P190ReaderGeodetics(datum_struct &datum, projection_struct &projection, P190Units &units)
        : datum_(datum), projection_(projection), units_(units) {}

    /// False when the header doesn't define a projected CRS: the datum or a value that the projection uses is missing,
    /// or such an angle doesn't stand in its columns. What there is has been stored then, that angle as NaN.
    /// Without records of units, values are in metres and degrees.
    bool Read(const std::vector<P1HeaderRecord> &header);
    /// After a false: names the header record that can't be read or is missing.
    const std::string &GetFault() const { return fault_; }

  private:
    using Value = double projection_struct::*;

    bool ReadRecord(std::string_view code, std::string_view line);
    bool ReadDatum(std::string_view line);
    void ReadDatumShift(std::string_view line);
    bool ReadProjectionType(std::string_view line);
    double ReadUnitFactor(std::string_view line, int &unitCode);
    void CompleteProjection();
    void SetNewZealandMapGrid();
    /// Of the projection. False with a fault when one is missing or can't be read.
    bool HasAllValues();

    bool Has(Value value) const;
    void Set(Value value, double number);
    void SetDefault(Value value, double number);
    /// These leave a value as it is when its columns hold no number.
    void ReadNumber(Value value, std::string_view line, int column, int width);
    /// From column 33 on, each from 12 columns that end in a hemisphere letter.
    void ReadAngles(std::initializer_list<Value> values, std::string_view line);
    void ReadBearing(Value value, std::string_view line);
    void ReadQuadrantBearing(std::string_view line);

    /// In radians, from 12 columns.
    double Angle(std::string_view field) const;
    /// In radians, with the given columns for the degrees.
    double Bearing(std::string_view line, int column, int degreeColumns, int width) const;

    datum_struct &datum_;
    projection_struct &projection_;
    P190Units &units_;
    bool datumRead_ = false;
    bool shiftRead_ = false;
    bool projectionRead_ = false;
    std::string fault_;
    std::vector<Value> given_; ///< by the header, or by the kind of projection
};

} // namespace Domain
