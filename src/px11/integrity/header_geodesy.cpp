/*
 * Turns a header into EPSG entities held in a working database and answers lookups on them. Map()
 * opens the working and the reference database, runs the mapper, passes its findings on and then
 * collects the operations and CRSs. The entities handed out come from the working database that
 * the object owns, so the object has to be kept while they are in use. Chains between two CRSs are
 * planned later, on first request.
 */
#include "px11/integrity/header_geodesy.h"

#include "epsg/entities/crs_resolution.h"
#include "epsg/epsg_paths.h"
#include "px11/header_check_records.h"
#include "px11/integrity/px11_integrity_error_handler.h"
#include "px11/mapping/px11_to_epsg_mapper.h"

#include <algorithm>

namespace Domain {

using namespace EPSG;

std::unique_ptr<HeaderGeodesy> HeaderGeodesy::Map(const Px11Header &header, const std::string &databasesFolder,
                                                  const Px11IntegrityOptions &options,
                                                  Px11IntegrityErrorHandler &findings) {
    // The constructor is private, so std::make_unique can't reach it.
    std::unique_ptr<HeaderGeodesy> mapped(new HeaderGeodesy);
    mapped->working_ = EPSG_DB::NewWorkingDB(databasesFolder);
    mapped->reference_ = EPSG_DB::NewReferenceDB(ReferenceDbPath(databasesFolder), databasesFolder);
    EPSG_DB &working = *mapped->working_;
    // Both databases are asked before giving up, so that two failures give two findings.
    for (const EPSG_DB *database : {&working, &mapped->Reference()}) {
        if (database->HasFailed()) {
            findings.AddGeneralError("EPSG: " + database->GetErrorText());
        }
    }
    if (working.HasFailed() || mapped->Reference().HasFailed()) {
        return nullptr;
    }

    Px11ToEPSGMapper mapper(&working, header, &mapped->Reference());
    if (!options.compareEPSGNames) {
        mapper.DisableNameComparison();
    }
    mapper.Map(false);
    for (const std::string &text : mapper.GetGeneralErrors()) {
        findings.AddGeneralError("EPSG: " + text);
    }
    for (const PxRecordErrors &finding : mapper.GetFindings()) {
        findings.AddRecordErrors(finding);
    }

    // Has to come before the loop, as the resolution of a CRS is computed with these operations.
    working.DAO<CoordOp>().Select(mapped->operations_);
    for (const auto &[number, code] : mapper.GetRefCodeMap()) {
        if (CoordRefSys *crs = working.DAO<CoordRefSys>().GetByCode(code)) {
            ComputeCRSResolution(crs, options.tolerance, mapped->operations_);
            mapped->systems_[number] = crs;
        }
    }
    mapped->firstProjected_ = working.DAO<CoordRefSys>().GetByCode(mapper.GetFirstProjectedCRSCode());
    return mapped;
}

const CoordRefSys *HeaderGeodesy::CRS(int number) const {
    const auto found = systems_.find(number);
    return found == systems_.end() ? nullptr : found->second;
}

int HeaderGeodesy::NumberOf(const CoordRefSys *crs) const {
    // Searches from the end of the ordered map: when numbers 1 and 3 share a CRS, the result is 3.
    const auto found =
        std::find_if(systems_.rbegin(), systems_.rend(), [crs](const auto &entry) { return entry.second == crs; });
    return found == systems_.rend() ? 0 : found->first;
}

CustomConcatenatedOperation &HeaderGeodesy::GetConcatenatedOperation(const CoordRefSys &source,
                                                                     const CoordRefSys &target) {
    // The key has a direction, so A to B and B to A are two chains. A map doesn't move its
    // elements, so references returned earlier stay valid.
    return chains_.try_emplace({source.code, target.code}, operations_, &source, &target, working_->GetDataFolder())
        .first->second;
}

} // namespace Domain
