#pragma once

#include "epsg/ukooa/ukooa_datum.h"
#include "p1/p1_header_record.h"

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

    /// False when the header doesn't define a projected CRS; what there is has been stored then.
    bool Read(const std::vector<P1HeaderRecord> &header);

  private:
    bool ReadRecord(std::string_view code, std::string_view line);
    bool ReadDatum(std::string_view line);
    void ReadDatumShift(std::string_view line);
    bool ReadProjectionType(std::string_view line);
    double ReadUnitFactor(std::string_view line, int &unitCode);
    void CompleteProjection();
    void SetNewZealandMapGrid();

    /// In radians, from 12 columns with a hemisphere letter.
    double Angle(std::string_view line, int column) const;
    /// In radians, with the given columns for the degrees.
    double Bearing(std::string_view line, int column, int degreeColumns, int width) const;

    datum_struct &datum_;
    projection_struct &projection_;
    P190Units &units_;
    bool datumRead_ = false;
    bool shiftRead_ = false;
    bool projectionRead_ = false;
    bool originRead_ = false;
    bool falseOriginRead_ = false;
    int parameterCount_ = 0;
};

} // namespace Domain
