/*
 * Turns a geodetic parameter file into CRSs and a datum shift in a database. ReadGeoFileSummary
 * offers names made from the file; ImportGeoFile takes names back, reads the file again and checks
 * its content before the first write. The mapper then creates the entities inside a transaction,
 * and HasTwin decides whether they are kept.
 */
#include "epsg/epsg_module_data.h"
#include "epsg/manager/crs_manager.h"
#include "epsg/ukooa/geo_file_reader.h"
#include "epsg/ukooa/ukooa_operations.h"
#include "foundation/sqlite/sqlite.h"

#include <algorithm>
#include <tuple>
#include <vector>

namespace Domain::EPSG {

namespace {

/// Whether the database has another CRS with the names, the grid and the shift of this projected one.
bool HasTwin(EPSG_DB &database, int code) {
    const auto describe = [&](int crsCode) {
        EPSG_ModuleData module(crsCode, {});
        module.OpenWorkingDb(&database);
        module.LoadCoordinateObjects();
        const ProjectionSummary crs = module.GetProjectedCRS()->GetProjectionSummary();
        // The tuples are compared member by member with ==, without a tolerance, so a slightly
        // different axis makes another CRS.
        return std::tuple(crs.crs.name, crs.baseCrs.name, crs.ellipsoid.semiMajorAxis, crs.ellipsoid.inverseFlattening,
                          crs.method.code, crs.parameters, crs.linearUnitFactor, module.GetTransformationParameters());
    };
    std::vector<CoordRefSys *> namesakes;
    auto &dao = database.DAO<CoordRefSys>();
    dao.Select(namesakes, CombinedFilter(FilterByExactCRSName(dao.GetByCode(code)->name),
                                         SimpleFilter(CannedFilter::ProjectedCRS)));
    return std::ranges::any_of(namesakes, [&](const CoordRefSys *other) {
        // The new CRS is among its own namesakes; without the test of the codes it would be its
        // own twin.
        return other->code != code && describe(other->code) == describe(code);
    });
}

} // namespace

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
        // With "ED50" as the name, a shift_reference of 0 gives "From ED50 to WGS 84", and any
        // other value "From WGS 84 to ED50".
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
        EPSG_Transaction transaction(target);
        const int code = UkooaToEPSGMapper(target, names).MapGeodetics(datum, projection);
        if (code == 0) {
            return Fail(path + ": neither the datum nor the projection has a name");
        }
        // The comparison loads the new CRS from the database, so it has to be written first. When
        // there is a twin, the transaction ends without Commit, which takes the new rows back, and
        // the import still counts as successful.
        if (!HasTwin(target, code)) { // else the first one stays alone
            transaction.Commit();
        }
        return true;
    } catch (const DB::SQLiteException &error) {
        return Fail(path + ": " + error.what());
    }
}

} // namespace Domain::EPSG
