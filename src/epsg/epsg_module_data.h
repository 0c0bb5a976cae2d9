#pragma once

#include "epsg/database/epsg_db.h"
#include "epsg/domain_summaries.h"
#include "foundation/log/module_error_handler.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Domain::EPSG {

class CoordinateTransformation;
class CustomConcatenatedOperation;
class Projection;

/// The door to geodesy for a tool, a reader or a CRS picker: the three databases, the projected CRS at work with its
/// base and its projection, WGS 84, and the way between them. CRSs and operations are looked up in the working database
/// alone. Failures are collected as errors.
///
/// Construct, `DisablePopulate` if wanted, `OpenWorkingDb`, for pickers `OpenUserDb` and `OpenReferenceDb`, then
/// `LoadCoordinateObjects` or `SetProjectedCRS`. The CRSs belong to the working database: after its caches were
/// cleared, load again.
class EPSG_ModuleData : public App::ModuleErrorHandler {
  public:
    EPSG_ModuleData(int projectedCRSCode, std::string dataFolder);
    ~EPSG_ModuleData();
    EPSG_ModuleData(const EPSG_ModuleData &) = delete;
    EPSG_ModuleData &operator=(const EPSG_ModuleData &) = delete;

    /// From now on databases are opened as they are, without the base tables.
    void DisablePopulate() { populate_ = false; }
    bool OpenReferenceDb();
    /// False without an error when a missing file shall be opened read-only.
    bool OpenUserDb(bool readOnly);
    /// Instead of opening them: the reference and the user database that a module of the same thread has open.
    void ShareDatabasesOf(const EPSG_ModuleData &other);
    /// The caller keeps the database and lets it outlive the module; several modules may share one.
    bool OpenWorkingDb(EPSG_DB *database);

    /// The next three together.
    bool LoadCoordinateObjects();
    /// The same for this projected CRS, all read anew and without the errors so far.
    bool ReloadCoordinateObjects(int projectedCRSCode);
    /// The CRS asked for, or else the projected CRS with the lowest code.
    bool LoadProjectedCRS();
    bool LoadWGS84();
    bool CreateModuleProjection();
    /// False with an empty text when the working database lacks the CRS and another one was loaded.
    bool SetProjectedCRS(int code, std::string &errorText);

    const std::string &GetDataFolder() const { return dataFolder_; }
    EPSG_DB *GetReferenceDb() const { return referenceDb_.get(); } ///< null when not open
    EPSG_DB *GetUserDb() const { return userDb_.get(); }           ///< null when not open
    EPSG_DB *GetWorkingDb() const { return workingDb_; }           ///< null when not open
    int GetProjectedCRSCode() const { return projectedCRSCode_; }
    CoordRefSys *GetProjectedCRS() const { return projectedCRS_; }
    CoordRefSys *GetBaseGeographicCRS() const { return baseGeographicCRS_; }
    CoordRefSys *GetWGS84Geographic2D() const { return wgs84Geographic2D_; }
    CoordRefSys *GetWGS84Geographic3D() const { return wgs84Geographic3D_; }
    /// Of the projected CRS; null before `CreateModuleProjection`.
    const EPSG::Projection *GetProjection() const { return projection_.get(); }

    /// Transformations and concatenated operations of the working database, by code.
    std::vector<CoordOp *> GetTransformations();
    /// The stored operation between the base geographic CRS and WGS 84, in either direction; null for none.
    CoordOp *FindTransformationToWGS84();
    CoordOp *FindGeographic3DTo2DOperation();

    /// Null when there is no such operation or it can't be computed.
    std::unique_ptr<CoordinateTransformation> CreateTransformationToWGS84();
    std::unique_ptr<CoordinateTransformation> CreateTransformationFromWGS84();
    /// The shift to WGS 84 as position vector: metres, radians and ppm. Zeros when the datum needs none; nothing when
    /// no way is known, or one that seven parameters can't describe, such as a grid.
    std::optional<Rot7Parms> GetTransformationParameters();
    /// A planned chain from WGS 84 to the base geographic CRS; null with an error when there is no way.
    std::unique_ptr<CustomConcatenatedOperation> CreateOperationToWGS84(bool use3D);

  private:
    std::unique_ptr<CoordinateTransformation> CreateTransformation(bool toWGS84);
    bool HasWorkingDb() const { return workingDb_ && !workingDb_->HasFailed(); }

    std::string dataFolder_;
    bool populate_ = true;
    std::shared_ptr<EPSG_DB> referenceDb_;
    std::shared_ptr<EPSG_DB> userDb_;
    EPSG_DB *workingDb_ = nullptr;
    int projectedCRSCode_;
    CoordRefSys *projectedCRS_ = nullptr;
    CoordRefSys *baseGeographicCRS_ = nullptr;
    std::unique_ptr<EPSG::Projection> projection_;
    CoordRefSys *wgs84Geographic2D_ = nullptr;
    CoordRefSys *wgs84Geographic3D_ = nullptr;
};

} // namespace Domain::EPSG
