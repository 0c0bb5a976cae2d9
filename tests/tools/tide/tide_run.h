#pragma once

#include "epsg/database/epsg_db.h"
#include "p1/reader/p1_reader.h"
#include "project/tide_parms.h"

#include <memory>
#include <string>

// The vertical CRS of a P1/11 file, as the window's picker hands it over.
class VerticalCRSOf {
  public:
    explicit VerticalCRSOf(const std::string &path, int number = 3) {
        const auto reader = Domain::OpenP1Reader({}, path);
        const int code = reader->GetRefCodeMap().at(number);
        database_ = reader->ReleaseEPSGDB();
        crs = database_->DAO<Domain::EPSG::CoordRefSys>().GetByCode(code);
    }

    const Domain::EPSG::CoordRefSys *crs;

  private:
    std::shared_ptr<Domain::EPSG::EPSG_DB> database_;
};

inline Domain::ExdatData TideAt(App::DateTime time, double tide) {
    return {.LineName = {}, .Value = tide, .Time = time};
}
inline Domain::ExdatData TideAt(int sp, double tide) {
    return {.LineName = {}, .SP = static_cast<double>(sp), .Value = tide, .Time = {}};
}

// Subtracts a tide that rises through 2024 from the depths of all records, receivers too.
inline Domain::TideParms ReductionOfAll(Domain::DataFormat format) {
    Domain::TideParms parms;
    parms.InputFormat = static_cast<int>(format);
    parms.apply_tidal_reduction = true;
    parms.DataByTime = true;
    parms.TideData = {TideAt(App::DateTime::Encode(2024, 1, 1), 0.5), TideAt(App::DateTime::Encode(2025, 1, 1), 2.5)};
    parms.operation_records = "VSZCAETGOQR";
    return parms;
}
