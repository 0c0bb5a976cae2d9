/*
 * Takes grid coordinates of the projected CRS to WGS 84, after working out once which projection
 * and datum operation that needs. `Of` builds the object in stages: names, projection, way to WGS
 * 84, and last the swap of borrowed CRS entities for own copies. What goes wrong on the way is
 * kept as text in `wgs84Errors`, so a caller looks there before `ToWGS84`, which uses the
 * projection without testing it.
 */
#include "tools/postplot/map_geodesy.h"

#include "epsg/definition_check.h"
#include "epsg/epsg_module_data.h"
#include "epsg/projections/projection.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "epsg/transformations/operation_path.h"
#include "foundation/app_constants.h"

#include <cmath>

namespace Domain {

std::shared_ptr<const MapGeodesy> MapGeodesy::Of(EPSG::EPSG_ModuleData *module) {
    EPSG::CoordRefSys *const crs = module ? module->GetProjectedCRS() : nullptr;
    if (!crs) {
        return nullptr;
    }
    const auto geodesy = std::make_shared<MapGeodesy>();
    geodesy->summary = crs->GetProjectionSummary();
    geodesy->unitName = crs->GetLinearUnitName();
    geodesy->databasesFolder_ = module->GetDataFolder();

    std::string error;
    geodesy->projection = EPSG::CreateProjection(crs, error);
    if (!geodesy->projection) {
        geodesy->wgs84Errors = {error, "Unable to create projection to generate map info."};
    }
    geodesy->entities_.InputCRS = crs;
    geodesy->PlanWayToWGS84(*module);
    // Last, since `PlanWayToWGS84` still puts the transformation among the borrowed entities that
    // are copied here.
    geodesy->entities_ = geodesy->entities_.WithOwnEntities();
    return geodesy;
}

void MapGeodesy::PlanWayToWGS84(EPSG::EPSG_ModuleData &module) {
    // Set before the early return below, so that it is also there when the base CRS is WGS 84
    // itself.
    datumShift = module.GetTransformationParameters();
    const EPSG::CoordRefSys *const base = module.GetBaseGeographicCRS();
    if (!base || base->IsWGS84()) {
        return;
    }
    // The operation that gave the seven parameters, else a way over other datums.
    EPSG::CoordOp *const direct = entities_.InputWGS84Op = module.FindTransformationToWGS84();
    const std::vector<EPSG::CoordOp *> operations = direct ? std::vector{direct} : module.GetTransformations();
    const EPSG::CoordRefSys *const wgs84 = module.GetWGS84Geographic2D();
    const auto way = std::make_shared<EPSG::CustomConcatenatedOperation>(operations, base, wgs84, databasesFolder_);
    if (way->HasError()) {
        // Searched again only to choose the message: if a path exists, the operation failed for a
        // reason of its own and its text tells more.
        const bool isKnown = wgs84 && EPSG::FindOperationPath(operations, *base, *wgs84);
        wgs84Errors.push_back("Error: Unable to create transformation to WGS84, KML file will not be written.\n\n" +
                              (isKnown ? way->GetErrorText()
                                       : "The Working DB has no transformation from " + base->name +
                                             " to WGS 84. Press CRS Manager on the page CRS to copy one (Copy Data, "
                                             "Transformations for geographic CRS) or to create one."));
        return;
    }
    transformations = way->GetTransformationSummaries();
    toWGS84_ = way;
}

std::optional<double> MapGeodesy::GetParameterEpoch() const {
    return toWGS84_ ? toWGS84_->GetParameterEpoch() : std::nullopt;
}

void MapGeodesy::ToWGS84(std::span<double> eastings, std::span<double> northings, std::optional<double> epoch) const {
    // From here on the two arrays hold angles in radians under their old names, hence the aliases.
    projection->GridToGeographic(eastings, northings);
    const std::span<double> latitudes = eastings;
    const std::span<double> longitudes = northings;
    if (toWGS84_ && epoch) {
        // The epoch goes into a copy, because the shared operation serves other threads at the
        // same time.
        EPSG::CustomConcatenatedOperation dated(*toWGS84_);
        dated.SetCoordinateEpoch(*epoch);
        dated.TransformAll(latitudes, longitudes);
    } else if (toWGS84_) {
        toWGS84_->TransformAll(latitudes, longitudes);
    }
    for (double &latitude : latitudes) {
        latitude *= App::RadToDeg;
    }
    for (double &longitude : longitudes) {
        longitude *= App::RadToDeg;
        // 190 becomes -170, while 180 itself stays. NaN fails the comparison and passes through.
        if (std::abs(longitude) > 180) {
            longitude = std::remainder(longitude, 360);
        }
    }
}

std::vector<std::string> MapGeodesy::CompareWith(EPSG::EPSG_DB *file, int positionsCRSCode) const {
    return EPSG::CheckEPSGDefinitions(file, databasesFolder_, positionsCRSCode, *entities_.InputCRS,
                                      entities_.InputWGS84Op);
}

} // namespace Domain
