/*
 * Runs the whole mapping of a header into the working database within one transaction, then keeps
 * the resulting CRS codes for lookup. Map fills the base tables, lets MappingSteps do the work
 * and, on request, adds missing 3D to 2D conversions for WGS 84. GetRefCode has answers only after
 * Map has run.
 */
#include "px11/mapping/px11_to_epsg_mapper.h"

#include "epsg/database/epsg_db_populator.h"
#include "px11/mapping/mapping_steps.h"

#include <algorithm>

namespace Domain {

namespace {

using namespace EPSG;

/// Of WGS 84 and its realisations.
struct CRSPair {
    int code3D;
    int code2D;
};
constexpr CRSPair WGS84Pairs[] = {{4979, 4326}, {7816, 8888}, {7657, 9053}, {7659, 9054},  {7661, 9055},
                                  {7663, 9056}, {7665, 9057}, {9754, 9755}, {10605, 10606}};

// Does nothing unless both CRSs are in the database, so the conversion never refers to an absent
// one.
void EnsureGeographic3DTo2D(EPSG_DB &database, CRSPair pair) {
    if (!database.DAO<CoordRefSys>().Exists(pair.code3D) || !database.DAO<CoordRefSys>().Exists(pair.code2D)) {
        return;
    }
    std::vector<CoordOp *> between;
    database.DAO<CoordOp>().GetOperationsBetween(pair.code3D, pair.code2D, between);
    // Only an operation with this method counts; the pair may be linked by others and still get
    // the conversion.
    if (std::ranges::find(between, MethodCode::Geographic3DTo2D, &CoordOp::methodCode) == between.end()) {
        auto conversion = std::make_unique<CoordOp>();
        conversion->name = "WGS 84 (3D) to WGS 84 (2D)";
        conversion->type = CoordOpType::Conversion;
        conversion->methodCode = MethodCode::Geographic3DTo2D;
        conversion->sourceCRSCode = pair.code3D;
        conversion->targetCRSCode = pair.code2D;
        database.DAO<CoordOp>().Add(std::move(conversion));
    }
}

} // namespace

Px11ToEPSGMapper::Px11ToEPSGMapper(EPSG_DB *workingDB, const Px11Header &header, EPSG_DB *referenceDB)
    : workingDB_(workingDB), header_(header), referenceDB_(referenceDB) {
    // Map returns at once in this case, so the error noted here is the only sign of it.
    if (!workingDB_) {
        generalErrors_.emplace_back("Invalid EPSG DB");
    }
}

void Px11ToEPSGMapper::Map(bool completeWGS84) {
    if (!workingDB_) {
        return;
    }
    EPSG_DB_Populator(*workingDB_).PopulateBaseTables();
    EPSG_Transaction transaction(*workingDB_);
    // Without a reference database the version is empty.
    Px11::FieldTests tests(referenceDB_ ? referenceDB_->GetDBVersion().version : "", compareNames_, findings_);
    Px11::MappingSteps steps(*workingDB_, header_, referenceDB_, tests);
    steps.Run();
    if (completeWGS84) {
        for (const CRSPair pair : WGS84Pairs) {
            EnsureGeographic3DTo2D(*workingDB_, pair);
        }
    }
    workingDB_->ClearCaches();
    transaction.Commit();

    for (const auto &[number, crs] : steps.Mapped().referenceSystems) {
        // Numbers whose CRS couldn't be mapped are left out, and GetRefCode answers 0 for them.
        if (crs) {
            refCodeMap_[number] = crs->code;
        }
    }
    // Goes through the records and not the map, so that "first" means the order of the file and
    // not the lowest CRS number.
    for (const auto &record : header_.All<Px11::HC_CoordinateReferenceSystemImplicitIdentification>()) {
        if (const CoordRefSys *crs = steps.Mapped().referenceSystems.Find(record.CRSNumber);
            crs && crs->IsProjected()) {
            firstProjectedCRSCode_ = crs->code;
            break;
        }
    }
}

int Px11ToEPSGMapper::GetRefCode(int crsNumber) const {
    const auto found = refCodeMap_.find(crsNumber);
    return found == refCodeMap_.end() ? 0 : found->second;
}

} // namespace Domain
