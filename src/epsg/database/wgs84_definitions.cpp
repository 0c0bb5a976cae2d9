/*
 * Adds the missing rows for WGS 84, from what is referred to up to what refers to it: prime
 * meridian, ellipsoid, datum, ensemble member, ensemble and finally the CRS. Each step first
 * checks for existing rows and leaves them as they are, so repeated calls add nothing twice.
 */
#include "epsg/database/epsg_db.h"

/// What a database needs for WGS 84, where nobody has copied it from the dataset.
namespace Domain::EPSG {

void EPSG_DB::EnsureGreenwich() {
    auto &dao = DAO<PrimeMeridian>();
    if (!dao.Exists(8901)) {
        auto greenwich = std::make_unique<PrimeMeridian>();
        greenwich->GetRow() = {8901, "Greenwich", 0, UnitCode::Degree};
        dao.Add(std::move(greenwich));
    }
}

CoordRefSys *EPSG_DB::EnsureWGS84Definitions(bool threeD) {
    constexpr int ellipsoidCode = 7030;
    constexpr int firstGPSFrame = 1152;
    constexpr int ensembleCode = 6326;
    // Marks the rows made here in their remarks. The ensemble member bypasses this, as its table
    // has no metadata columns.
    const auto add = [this](auto entity) {
        entity->metaData.remarks = "Generated";
        return DAO<typename decltype(entity)::element_type>().Add(std::move(entity));
    };

    EnsureGreenwich();
    if (!DAO<Ellipsoid>().Exists(ellipsoidCode)) {
        auto ellipsoid = std::make_unique<Ellipsoid>();
        // The 0 is the semi-minor axis, left to be derived from the other two values.
        ellipsoid->GetRow() = {ellipsoidCode, "WGS 84", 6378137, UnitCode::Metre, 298.257223563, 0, true};
        add(std::move(ellipsoid));
    }
    if (!DAO<Datum>().Exists(firstGPSFrame)) {
        auto datum = std::make_unique<Datum>();
        datum->code = firstGPSFrame;
        datum->name = "World Geodetic System 1984 (G730)";
        datum->type = DatumType::DynamicGeodetic;
        datum->ellipsoidCode = ellipsoidCode;
        datum->primeMeridianCode = 8901;
        datum->frameReferenceEpoch = 1994;
        datum->conventionalRSCode = 1024;
        add(std::move(datum));
    }
    // The member goes in before its ensemble, which has no ellipsoid or prime meridian of its own
    // and takes them from its first member.
    if (!DAO<DatumEnsembleMember>().HasMembers(ensembleCode)) {
        auto member = std::make_unique<DatumEnsembleMember>();
        member->ensembleCode = ensembleCode;
        member->code = firstGPSFrame;
        DAO<DatumEnsembleMember>().Add(std::move(member));
    }
    if (!DAO<Datum>().Exists(ensembleCode)) {
        auto ensemble = std::make_unique<Datum>();
        ensemble->code = ensembleCode;
        ensemble->name = "World Geodetic System 1984 ensemble";
        ensemble->type = DatumType::Ensemble;
        add(std::move(ensemble));
    }
    // With threeD the result is 4979 on coordinate system 6423, otherwise 4326 on 6422. Both share
    // the ensemble 6326.
    const int crsCode = threeD ? 4979 : 4326;
    if (DAO<CoordRefSys>().Exists(crsCode)) {
        return DAO<CoordRefSys>().GetByCode(crsCode);
    }
    auto crs = std::make_unique<CoordRefSys>();
    crs->code = crsCode;
    crs->name = "WGS 84";
    crs->kind = threeD ? CRSKind::Geographic3D : CRSKind::Geographic2D;
    crs->coordSysCode = threeD ? 6423 : 6422;
    crs->datumCode = ensembleCode;
    return add(std::move(crs));
}

} // namespace Domain::EPSG
