#include "epsg/manager/crs_manager.h"
#include "epsg/ukooa/geo_file_reader.h"
#include "epsg/ukooa/ukooa_operations.h"
#include "foundation/sqlite/sqlite.h"

namespace Domain::EPSG {

bool CRSManager::ReadGeoFileSummary(const std::string &path, GeodeticNames &names) {
    names = {};
    datum_struct datum;
    projection_struct projection;
    if (!GeoFileReader().Read(path, datum, projection)) {
        return Fail(path + ": this file can't be read");
    }
    names.geographicCRS = datum.GetName();
    names.projectedCRS = projection.GetName();
    names.ellipsoid = datum.spheroid;
    if (!names.geographicCRS.empty() && !IsWGS84Datum(datum)) {
        names.transformation = datum.shift_reference != 0 ? "From WGS 84 to " + names.geographicCRS
                                                          : "From " + names.geographicCRS + " to WGS 84";
    }
    return true;
}

bool CRSManager::ImportGeoFile(EPSG_DB &target, const std::string &path, const GeodeticNames &names) {
    datum_struct datum;
    projection_struct projection;
    GeoFileReader reader;
    if (!reader.Read(path, datum, projection)) {
        return Fail(path + ": this file can't be read");
    }
    // Any other text file can be read as well.
    if (!(datum.semi_major_axis > 0)) {
        return Fail(path + ": this is no geodetic parameter file, there is no semi-major axis in line 9");
    }
    if (!reader.GetUnreadableText().empty()) {
        return Fail(path + ": " + reader.GetUnreadableText());
    }
    if (ConversionOfProjection(projection, UnitCode::Metre).methodCode == 0) {
        return Fail(path + ": projections of this kind can't be imported from such files");
    }
    try {
        return UkooaToEPSGMapper(target, names).MapGeodetics(datum, projection) != 0 ||
               Fail(path + ": neither the datum nor the projection has a name");
    } catch (const DB::SQLiteException &error) {
        return Fail(path + ": " + error.what());
    }
}

} // namespace Domain::EPSG
