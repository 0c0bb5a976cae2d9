#pragma once

#include "epsg/entities/epsg_entities.h"
#include "epsg/manager/crs_summaries.h"
#include "epsg/ukooa/ukooa_datum.h"

#include <memory>
#include <string>

namespace Domain {

namespace EPSG {
class EPSG_DB;
}

/// What the user calls the definitions of a header or a `.geo` file. Empty ones are made up.
struct GeodeticNames {
    std::string geographicCRS;
    std::string projectedCRS;
    std::string transformation;
    std::string ellipsoid;
};

/// Turns the geodetics of a P1/90 header or a `.geo` file into a projected CRS of an EPSG database, with all that it
/// stands on and the datum's shift to WGS 84. Datums of the dataset are recognised by name and ellipsoid, and get their
/// EPSG codes. Where the geographic CRS is stored already, but leads to WGS 84 by another shift, the file gets one of
/// its own, without EPSG code.
class UkooaToEPSGMapper {
  public:
    explicit UkooaToEPSGMapper(EPSG::EPSG_DB &database, GeodeticNames names = {})
        : database_(database), names_(std::move(names)) {}

    /// The code of the projected CRS; 0 when neither datum nor projection has a name. All or nothing: raises
    /// `DB::SQLiteException` when the database refuses.
    int MapGeodetics(const datum_struct &datum, const projection_struct &projection);

  private:
    template <class T> const T &Add(std::unique_ptr<T> entity);
    template <class T> const T &Require(const T *entity);

    const EPSG::CoordRefSys &MapGeographicCRS(const datum_struct &datum);
    const EPSG::Ellipsoid &MapEllipsoid(const datum_struct &datum, const EPSG::CRS_Summary &known);
    /// Whether the database has a way from this CRS to WGS 84, and it isn't the file's.
    bool HasOtherShift(const datum_struct &datum, const EPSG::CoordRefSys &crs);
    void AddShift(const datum_struct &datum, const EPSG::CoordRefSys &crs);
    /// The unit's code.
    int AddLengthUnit(const std::string &name, double metres);
    /// The code of a coordinate system with axes of the unit.
    int AddGridSystem(int unitCode);
    /// The code of the conversion; 0 when the dataset has no method for the projection.
    int AddConversion(const projection_struct &projection, int unitCode);

    EPSG::EPSG_DB &database_;
    GeodeticNames names_;
};

} // namespace Domain
