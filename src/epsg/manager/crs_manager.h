#pragma once

#include "epsg/entities/epsg_entity.h"
#include "epsg/manager/crs_manager_log.h"
#include "epsg/manager/epsg_options.h"
#include "epsg/ukooa/ukooa_to_epsg_mapper.h"

#include <functional>
#include <string>
#include <vector>

namespace Domain::EPSG {

class CRSManagerObserver {
  public:
    virtual void OnCRSCreated(EPSGDatabaseKind database, int code) = 0;
    virtual void OnTransformationCreated(EPSGDatabaseKind database, int code) = 0;

  protected:
    ~CRSManagerObserver() = default;
};

/// An entity in a list of those that use another one, or that only another one uses.
struct UsageSummary : EntitySummary {
    EntityType entityType = EntityType::CoordRefSys;
};

/// Creates, copies and deletes the user's CRSs and coordinate operations. It holds no database: each operation is given
/// the one to change. Every operation that changes a database does all of its work or none; when it fails,
/// `GetErrorText` says why. Reads raise `DB::SQLiteException`.
///
///     CRSOptions options;
///     options.name = "Block 9 / UTM zone 31N";
///     options.baseCRS.code = 4230;
///     options.baseCRS.database = &referenceDb; // from there it is copied to the user's database
///     ...
///     if (!manager.SaveNewCRS(userDb, options)) {
///         ShowError(manager.GetErrorText());
///     }
class CRSManager {
  public:
    /// The observer isn't owned and may be null.
    explicit CRSManager(CRSManagerObserver *observer = nullptr) : observer_(observer) {}
    void SetObserver(CRSManagerObserver *observer) { observer_ = observer; }

    /// Of the last operation that failed; each save of something new empties it first.
    const std::string &GetErrorText() const { return errorText_; }
    /// All that this manager has copied and deleted. From it a user's CRS that is copied again finds its earlier copy.
    const CRSManagerLog &GetLog() const { return log_; }

    /// The result is in `options.newCRS`.
    bool SaveNewCRS(EPSG_DB &database, CRSOptions &options);
    /// Null when it fails.
    CoordOp *SaveNewProjection(EPSG_DB &database, const ProjectionOptions &options);
    /// The result is in `options.newTransformation`.
    bool SaveNewTransformation(EPSG_DB &database, TransformationOptions &options);

    /// What the saves check first: that all references exist and suit, and that no parameter lacks its value.
    bool CheckCRSOptions(const CRSOptions &options);
    bool CheckTransformationOptions(const TransformationOptions &options);

    /// Refuses when other entities use this one. With a CRS go the operations from and to it.
    bool DeleteEntity(EPSG_DB &database, EntityType type, int code);
    /// The operations that `DeleteEntity` deletes with a CRS, for the question before.
    static std::vector<UsageSummary> GetOperationsOfCRS(EPSG_DB &database, int crsCode);
    /// Users before what they use. Goes on after a failure; false when any is left, and the error text names each.
    bool DeleteEntities(EPSG_DB &database, const std::vector<UsageSummary> &entities);
    /// False when nothing uses the entity.
    static bool FindDependents(EPSG_DB &database, EntityType type, int code, std::vector<UsageSummary> &dependents);
    /// Appends the parts of a CRS or datum that nothing else uses, to be offered for deletion with it.
    static void CollectExclusiveParts(EPSG_DB &database, EntityType type, int code, std::vector<UsageSummary> &parts);
    /// "Datum: 41000 - Local datum"
    static std::string UsageSummaryText(const UsageSummary &row);

    /// Copies an entity with all that it refers to and gives its code in the target; 0 when it couldn't be copied.
    int ImportEntity(EPSG_DB &source, EPSG_DB &target, EntityType type, int code);
    /// The code under which the target, a working database, holds what was picked in a database of this kind; copies it
    /// there when necessary. 0 when that fails.
    int ImportFromSource(EPSGDatabaseKind sourceKind, EntityType type, int code, EPSG_DB &reference, EPSG_DB &user,
                         EPSG_DB &target);

    /// The names in a `.geo` file, for the user to change before the import. False when the file can't be read; the
    /// names are empty then.
    bool ReadGeoFileSummary(const std::string &path, GeodeticNames &names);
    /// Creates the CRSs, the datum shift and their parts under these names; an empty one is made up from the file.
    bool ImportGeoFile(EPSG_DB &target, const std::string &path, const GeodeticNames &names);

  private:
    bool Fail(std::string message);
    /// Runs the changes as one savepoint. When they fail, the database, its caches and the log are as before.
    bool Change(EPSG_DB &database, const std::function<bool()> &changes);

    bool CheckSourceDatabase(const EntitySource &source);
    bool CheckExists(const std::string &label, const EntitySource &source, EntityType type);
    bool CheckCoordinateSystem(const EntitySource &source, CoordSysType expectedType, int expectedDimension);
    bool CheckMethodParameters(const EntitySource &method, const ParmOptionsMap &parameters);
    bool CheckProjectedCRSOptions(const CRSOptions &options);

    /// Copies the entity when it comes from another database, and gives its code in this one.
    bool ResolveReference(EPSG_DB &database, const EntitySource &source, EntityType type, int &code);
    /// Resolves what a CRS of this kind refers to; creates the projection when it is a new one.
    bool ResolveParts(EPSG_DB &database, const CRSOptions &options, CoordRefSys &crs);
    /// Gives the operation its method with the values of all parameters.
    bool ResolveMethod(EPSG_DB &database, const EntitySource &method, const ParmOptionsMap &parameters,
                       CoordOp &operation);
    /// Records where a new CRS or operation applies, and for what.
    bool AddUsage(EPSG_DB &database, const Entity &object, const EntitySource &extent, const std::string &scopeText);

    /// Operations from and to a CRS, concatenated ones first; false when something else uses one of them.
    bool FindOperationsToDelete(EPSG_DB &database, int crsCode, std::vector<UsageSummary> &operations);

    CRSManagerObserver *observer_;
    std::string errorText_;
    CRSManagerLog log_;
};

} // namespace Domain::EPSG
