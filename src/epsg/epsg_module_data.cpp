/*
 * Holds the databases and the coordinate objects at work, and finds or builds the operations
 * between the base geographic CRS and WGS 84. Loading fills plain pointers to the projected CRS,
 * its base and the two WGS 84 CRSs, and the later lookups compare the codes of these. The
 * projection is made from the loaded projected CRS, so it has to follow that load. Most failures
 * add an error and leave a null behind, which the lookups test before they go on.
 */
#include "epsg/epsg_module_data.h"

#include "epsg/database/epsg_db_populator.h"
#include "epsg/epsg_paths.h"
#include "epsg/projections/projection.h"
#include "epsg/transformations/coordinate_transformation.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "epsg/transformations/operation_path.h"
#include "foundation/files/paths.h"

#include <algorithm>
#include <utility>

namespace Domain::EPSG {

namespace {

/// Of one step.
std::optional<Rot7Parms> FindPositionVector(const OperationStep &step) {
    const CoordOpMethod *const method = step.operation ? step.operation->method : nullptr;
    if (!method || step.operation->parmValues.size() < method->parameters.size()) { // a missing value isn't 0
        return {};
    }
    if (method->code == MethodCode::LongitudeRotation) { // the same place, counted from another meridian
        return Rot7Parms();
    }
    if (method->IsRot7Method() || method->IsMolodenskyBadekasMethod()) {
        return step.operation->GetPositionVector(step.inverse);
    }
    return {};
}

/// Of a concatenated operation too, if only one of its steps shifts anything.
std::optional<Rot7Parms> FindPositionVector(const CoordOp &operation, bool reverse) {
    // Without steps the loop below would not run, and the zeros returned would claim that no shift
    // is needed.
    if (operation.IsConcatenated() && operation.steps.empty()) {
        return {};
    }
    Rot7Parms shift;
    for (const auto &[step, inverse] : operation.IsConcatenated() ? GetSteps(operation) : OperationPath{{&operation}}) {
        // Two reversals cancel out: a step stored as inverse runs forward when the whole operation
        // is reversed.
        const std::optional<Rot7Parms> found = FindPositionVector({step, inverse != reverse});
        // One step without a known shift spoils the whole answer. Two real shifts do as well,
        // since they are not merged into one set of parameters; steps with zeros may stand beside
        // a single real one.
        if (!found || (*found != Rot7Parms() && shift != Rot7Parms())) {
            return {};
        }
        if (*found != Rot7Parms()) {
            shift = *found;
        }
    }
    return shift;
}

} // namespace

EPSG_ModuleData::EPSG_ModuleData(int projectedCRSCode, std::string dataFolder)
    : dataFolder_(std::move(dataFolder)), projectedCRSCode_(projectedCRSCode) {}

// Defined here, where `Projection` is a complete type, as the `unique_ptr` in the header needs for
// deleting it.
EPSG_ModuleData::~EPSG_ModuleData() = default;

bool EPSG_ModuleData::OpenReferenceDb() {
    const std::string path = ReferenceDbPath(dataFolder_);
    if (!Utils::FileExists(path)) {
        AddError("Unable to find reference EPSG DB: " + path);
        return false;
    }
    referenceDb_ = EPSG_DB::NewReferenceDB(path, dataFolder_);
    if (referenceDb_->HasFailed()) {
        AddError("Unable to open ref EPSG_DB: " + referenceDb_->GetErrorText());
        // A database that failed is dropped, so that `GetReferenceDb` gives null and not a broken
        // one.
        referenceDb_.reset();
    }
    return referenceDb_ != nullptr;
}

bool EPSG_ModuleData::OpenUserDb(bool readOnly) {
    const auto fail = [this](const std::string &reason) {
        AddError("Unable to open user EPSG_DB: " + reason);
        userDb_.reset();
        return false;
    };
    try {
        // Inside the `try` because this may copy the older user database and raises when that
        // fails.
        const std::string path = UserDbPath(dataFolder_);
        if (readOnly && !Utils::FileExists(path)) {
            return false;
        }
        userDb_ = EPSG_DB::NewUserDB(path, dataFolder_, readOnly);
        if (userDb_->HasFailed()) {
            return fail(userDb_->GetErrorText());
        }
        // Base tables can only be written to a database that allows it; one opened read-only is
        // used as it is.
        if (populate_ && userDb_->IsWritable()) {
            EPSG_DB_Populator(*userDb_).PopulateBaseTables();
        }
        return true;
    } catch (const std::exception &error) { // a damaged file may open and fail when its tables are read
        return fail(error.what());
    }
}

void EPSG_ModuleData::ShareDatabasesOf(const EPSG_ModuleData &other) {
    // Ownership is shared, so the databases stay open until the last module lets go of them. What
    // this module had open before is released, and its working database isn't touched.
    referenceDb_ = other.referenceDb_;
    userDb_ = other.userDb_;
}

bool EPSG_ModuleData::OpenWorkingDb(EPSG_DB *database) {
    // Kept even when the check below fails; the loads and lookups ask `HasWorkingDb` before they
    // use it.
    workingDb_ = database;
    if (!workingDb_ || workingDb_->HasFailed()) {
        AddError("Unable to open working EPSG_DB: " + (workingDb_ ? workingDb_->GetErrorText() : "no database"));
        return false;
    }
    if (populate_) {
        EPSG_DB_Populator(*workingDb_).PopulateBaseTables();
    }
    return true;
}

bool EPSG_ModuleData::LoadCoordinateObjects() {
    // Both results are stored first and combined afterwards, so that one failure doesn't skip the
    // other steps and all their errors are collected. `CreateModuleProjection` needs the CRS that
    // `LoadProjectedCRS` has set.
    const bool hasProjectedCRS = LoadProjectedCRS();
    const bool hasWGS84 = LoadWGS84();
    return CreateModuleProjection() && hasProjectedCRS && hasWGS84;
}

bool EPSG_ModuleData::ReloadCoordinateObjects(int projectedCRSCode) {
    ClearErrors();
    projectedCRSCode_ = projectedCRSCode;
    return LoadCoordinateObjects();
}

bool EPSG_ModuleData::LoadProjectedCRS() {
    // Everything derived from the previous CRS goes first, so that a failed load can't leave a
    // projection or a base that belongs to another CRS.
    projection_.reset();
    projectedCRS_ = nullptr;
    baseGeographicCRS_ = nullptr;
    if (HasWorkingDb()) {
        auto &dao = workingDb_->DAO<CoordRefSys>();
        projectedCRS_ = dao.GetByCode(projectedCRSCode_);
        if (!projectedCRS_) {
            std::vector<EntitySummary> projected;
            dao.GetSummaryList(projected, SimpleFilter(CannedFilter::ProjectedCRS));
            projectedCRS_ = projected.empty() ? nullptr : dao.GetByCode(projected.front().code);
        }
    }
    // The code now names what was really loaded, 0 for nothing. `SetProjectedCRS` compares it with
    // the code asked for to notice a substitute.
    projectedCRSCode_ = projectedCRS_ ? projectedCRS_->code : 0;
    if (!projectedCRS_) {
        AddError("Unable to read projected CRS from EPSG database");
    } else {
        baseGeographicCRS_ = projectedCRS_->GetBaseGeographicCRS();
    }
    if (!baseGeographicCRS_) {
        AddError("Unable to read base geographic CRS from EPSG database");
        return false;
    }
    // A base without an ellipsoid is no error at this point, unlike in `LoadWGS84`, which reports
    // it.
    if (baseGeographicCRS_->datum && baseGeographicCRS_->datum->ellipsoid) {
        baseGeographicCRS_->datum->ellipsoid->ComputeConstants();
    }
    return true;
}

bool EPSG_ModuleData::LoadWGS84() {
    wgs84Geographic2D_ = nullptr;
    wgs84Geographic3D_ = nullptr;
    if (HasWorkingDb()) {
        auto &dao = workingDb_->DAO<CoordRefSys>();
        // These two are meant when nobody says more; others are single realizations, or copies of users.
        std::vector<int> codes = {4326, 4979};
        std::vector<EntitySummary> geographic;
        dao.GetSummaryList(geographic, SimpleFilter(CannedFilter::GeographicCRS));
        for (const EntitySummary &summary : geographic) {
            // 4326 and 4979 may come in a second time here, which changes nothing because the
            // first CRS found keeps its place.
            if (summary.IsWGS84()) {
                codes.push_back(summary.code);
            }
        }
        for (const int code : codes) {
            // Once both places are filled, the remaining codes are no longer read.
            CoordRefSys *crs = wgs84Geographic2D_ && wgs84Geographic3D_ ? nullptr : dao.GetByCode(code);
            if (crs && crs->IsGeographic()) {
                // A reference to the member itself, so that the next line fills the 2D or the 3D
                // place, and only while it is still empty.
                CoordRefSys *&held = crs->IsGeographic3D() ? wgs84Geographic3D_ : wgs84Geographic2D_;
                held = held ? held : crs;
            }
        }
    }
    const auto computeEllipsoid = [this](CoordRefSys *crs, const char *kind) {
        if (!crs) {
            return;
        }
        if (crs->datum && crs->datum->ellipsoid) {
            crs->datum->ellipsoid->ComputeConstants();
        } else {
            AddError("Unable to find ellipsoid for WGS84 " + std::string(kind) + " CRS");
        }
    };
    computeEllipsoid(wgs84Geographic2D_, "2D");
    computeEllipsoid(wgs84Geographic3D_, "3D");
    // One of the two is enough for success. A missing ellipsoid adds an error but doesn't make the
    // load fail.
    if (!wgs84Geographic2D_ && !wgs84Geographic3D_) {
        AddError("Unable to find WGS84 CRS");
        return false;
    }
    return true;
}

bool EPSG_ModuleData::CreateModuleProjection() {
    std::string reason;
    // On failure this also drops the projection held so far.
    projection_ = projectedCRS_ ? CreateProjection(projectedCRS_, reason) : nullptr;
    if (!projection_) {
        AddError("Unable to create projection from EPSG database: " + reason);
    }
    return projection_ != nullptr;
}

bool EPSG_ModuleData::SetProjectedCRS(int code, std::string &errorText) {
    // The code alone isn't enough: without a projection the last attempt failed, and the same CRS
    // is tried again.
    if (code == projectedCRSCode_ && projection_) {
        return true;
    }
    // `LoadProjectedCRS` takes its code from the member and overwrites it, so the previous one has
    // to be saved for the way back.
    const int previousCode = std::exchange(projectedCRSCode_, code);
    if (LoadProjectedCRS() && CreateModuleProjection()) {
        // The result is ignored: the new projected CRS stands even without WGS 84, and the error
        // is collected.
        LoadWGS84();
        // False here means that a substitute was loaded. It stays in place, and `errorText` isn't
        // touched.
        return projectedCRSCode_ == code;
    }
    // Taken before the previous CRS is read again, which may add errors of its own.
    errorText = GetErrorText();
    projectedCRSCode_ = previousCode;
    // Puts the previous CRS and its projection back as far as they can still be loaded; the call
    // has failed either way.
    if (LoadProjectedCRS()) {
        CreateModuleProjection();
    }
    return false;
}

std::vector<CoordOp *> EPSG_ModuleData::GetTransformations() {
    std::vector<CoordOp *> operations;
    if (HasWorkingDb()) {
        workingDb_->DAO<CoordOp>().Select(operations, SimpleFilter(CannedFilter::AllTransformations));
    }
    return operations;
}

CoordOp *EPSG_ModuleData::FindTransformationToWGS84() {
    if (!baseGeographicCRS_ || !wgs84Geographic2D_) {
        return nullptr;
    }
    const int base = baseGeographicCRS_->code;
    const int wgs84 = wgs84Geographic2D_->code;
    const std::vector<CoordOp *> operations = GetTransformations();
    // The first match in the list wins, whichever way it leads. Callers compare its target with
    // WGS 84 to learn the direction.
    const auto found = std::find_if(operations.begin(), operations.end(), [=](const CoordOp *operation) {
        return (operation->sourceCRSCode == base && operation->targetCRSCode == wgs84) ||
               (operation->sourceCRSCode == wgs84 && operation->targetCRSCode == base);
    });
    return found == operations.end() ? nullptr : *found;
}

std::unique_ptr<CoordinateTransformation> EPSG_ModuleData::CreateTransformation(bool toWGS84) {
    const CoordOp *const operation = FindTransformationToWGS84();
    if (!operation) {
        return nullptr;
    }
    const bool leadsToWGS84 = operation->targetCRSCode == wgs84Geographic2D_->code;
    std::string reason;
    // The operation runs inverse when its stored direction isn't the wanted one. Stored from WGS
    // 84 to the base and asked for the way to WGS 84, `false != true` gives inverse.
    return CreateCoordinateTransformation(operation, leadsToWGS84 != toWGS84, reason, dataFolder_);
}

std::unique_ptr<CoordinateTransformation> EPSG_ModuleData::CreateTransformationToWGS84() {
    return CreateTransformation(true);
}

std::unique_ptr<CoordinateTransformation> EPSG_ModuleData::CreateTransformationFromWGS84() {
    return CreateTransformation(false);
}

std::optional<Rot7Parms> EPSG_ModuleData::GetTransformationParameters() {
    // A base that is WGS 84 itself needs no stored operation, so zeros are returned instead of
    // nothing.
    if (baseGeographicCRS_ && baseGeographicCRS_->IsWGS84()) {
        return Rot7Parms();
    }
    const CoordOp *const operation = FindTransformationToWGS84();
    // Reversed when the stored operation starts at WGS 84, so that the parameters describe the way
    // to it.
    return operation ? FindPositionVector(*operation, operation->targetCRSCode != wgs84Geographic2D_->code)
                     : std::nullopt;
}

std::unique_ptr<CustomConcatenatedOperation> EPSG_ModuleData::CreateOperationToWGS84(bool use3D) {
    // Without a 3D CRS the 2D one is used, even if 3D was asked for.
    const CoordRefSys *const wgs84 = use3D && wgs84Geographic3D_ ? wgs84Geographic3D_ : wgs84Geographic2D_;
    auto operation =
        std::make_unique<CustomConcatenatedOperation>(GetTransformations(), wgs84, baseGeographicCRS_, dataFolder_);
    if (operation->HasError()) {
        AddError(operation->GetErrorText());
        return nullptr;
    }
    return operation;
}

CoordOp *EPSG_ModuleData::FindGeographic3DTo2DOperation() {
    std::vector<CoordOp *> operations;
    if (HasWorkingDb()) {
        workingDb_->DAO<CoordOp>().Select(
            operations, CombinedFilter(SimpleFilter(CannedFilter::Conversions),
                                       FilterFieldByCode("coord_op_method_code", MethodCode::Geographic3DTo2D)));
    }
    // With several candidates the last one selected is taken.
    return operations.empty() ? nullptr : operations.back();
}

} // namespace Domain::EPSG
