/*
 * Keeps the state that the checks of one file share, and turns two grid positions into a distance
 * and an azimuth. Until InitialiseProjection has succeeded the course is plain grid geometry;
 * afterwards it follows the geodesic. The geographic CRS is set only after the projection exists
 * and Reset drops both, so a CRS that isn't null also vouches for the projection.
 */
#include "qc/run/qc_process_data.h"

#include "epsg/database/epsg_db.h"
#include "epsg/projections/projection.h"
#include "p1/reader/p1_reader.h"
#include "qc/run/line_offsets.h"

#include <cmath>
#include <utility>

namespace Domain {

QCProcessData::QCProcessData(QCParms runParms) : parms(std::move(runParms)) {}

QCProcessData::~QCProcessData() = default;

void QCProcessData::Reset() {
    generalInfo = {};
    receivers = {};
    lateReceivers = {};
    attributes = {};
    outputs.Reset();
    geographicCRS_ = nullptr;
    projection_.reset();
}

bool QCProcessData::InitialiseProjection(IP1Reader &reader, std::string &errorText) {
    // The first success decides for the file; a failure leaves the projection null, and the next
    // call tries again.
    if (projection_) {
        return true;
    }
    EPSG::EPSG_DB *database = reader.GetEPSGDB();
    const EPSG::CoordRefSys *crs =
        database ? database->DAO<EPSG::CoordRefSys>().GetByCode(reader.GetProjectedCRSCode()) : nullptr;
    std::string reason;
    projection_ = crs ? EPSG::CreateProjection(crs, reason) : nullptr;
    if (!projection_) {
        errorText = crs ? "Unable to create projection from EPSG database:\n\n" + reason
                        : "The header of the file does not define a projected CRS";
        if (const std::string fault = reader.GetGeodeticsFault(); !fault.empty()) {
            errorText += (crs ? "\n\n" : ". ") + fault;
        }
        return false;
    }
    geographicCRS_ = crs->GetBaseGeographicCRS();
    return true;
}

double QCProcessData::GetSemiMajorAxis() const {
    const EPSG::Datum *datum = geographicCRS_ ? geographicCRS_->GetDatum() : nullptr;
    // The axis is read only after ComputeConstants has succeeded; a gap anywhere in the chain
    // gives 0.
    return datum && datum->ellipsoid && datum->ellipsoid->ComputeConstants() ? datum->ellipsoid->constants.a : 0;
}

QCProcessData::Course QCProcessData::GetDistanceAndAzimuth(App::Coord2D from, App::Coord2D to) const {
    if (!geographicCRS_) {
        return {std::hypot(to.x - from.x, to.y - from.y), GridAzimuth(from, to)};
    }
    EPSG::GeographicPoint first;
    EPSG::GeographicPoint second;
    double metres = 0;
    double azimuth = 0;
    double backAzimuth = 0;
    if (!projection_->GridToGeographic(from.x, from.y, first.latitude, first.longitude) ||
        !projection_->GridToGeographic(to.x, to.y, second.latitude, second.longitude) ||
        !geographicCRS_->GeodesicInverse(first.latitude, first.longitude, second.latitude, second.longitude, metres,
                                         azimuth, backAzimuth)) {
        return {NoValue, NoValue};
    }
    // The geodesic comes in metres: with a grid unit factor of 0.3048, 304.8 m become 1000 grid
    // units.
    return {metres / generalInfo.gridUnitFactor, azimuth};
}

} // namespace Domain
