/*
 * Copies an entity from one database to another, together with what it refers to. Import opens a
 * transaction on the target and starts a run; the run finds or adds the target's entity, lets a
 * CopyRow overload fill it, which copies the references first, and then saves it. A map of
 * finished and begun copies, shared by the whole recursion, gives each reference its code in the
 * target. A row that the target refuses throws through all levels, past Commit, and the import
 * returns 0. Sources with areas and sources with extents and usages take different paths to the
 * same extents and usages.
 */
#include "epsg/manager/importer.h"

#include "epsg/database/epsg_db.h"

#include <map>
#include <utility>

namespace Domain::EPSG {

namespace {

/// Ends an import when the target refuses a row.
struct NotStored {};

// Takes the result of a save, or the pointer from Add, where null counts as refused.
void RequireStored(bool stored) {
    if (!stored) {
        throw NotStored();
    }
}

/// The lists from which the program fills a new database lack the long texts of the dataset, and a copy of them must
/// not wipe out what the target has.
void TakeUnlessEmpty(std::string &text, const std::string &newText) {
    if (!newText.empty()) {
        text = newText;
    }
}

/// One import. It knows what it has copied, so what is referred to twice is copied once, and references may lead in a
/// circle.
class ImportRun {
  public:
    // The history is held by reference and must outlive the run. New entries go to the run's own
    // log, so the history doesn't change while it is searched.
    ImportRun(EPSG_DB &source, EPSG_DB &target, const CRSManagerLog &history)
        : source_(source), target_(target), history_(history), sourceHasAreas_(!source.IsDataModelV10OrLater()),
          dataSource_("EPSG " + source.GetDBVersion().version) {}

    int Copy(int code, EntityType type);
    const CRSManagerLog &GetLog() const { return log_; }

  private:
    template <class T> int Copy(int code);
    template <class T> T &FindOrAdd(int code);
    template <class T> void Store(const Entity &from, T &to);
    int FindEarlierCopy(EntityType type, int code) const;
    int CodeInTarget(EntityType type, int code) const;

    int CopyArea(int code);
    template <class T> void CopyAreaOfUse(const T &from, T &to);
    template <class T> void CopyUsage(const T &from, const T &to);
    void CopyEnsembleMembers(const Datum &from, Datum &to);

    // Each takes over the row and copies what the row refers to. The code of the copy is settled before.
    void CopyRow(const CoordAxis &from, CoordAxis &to);
    void CopyRow(const CoordAxisName &from, CoordAxisName &to);
    void CopyRow(const CoordOp &from, CoordOp &to);
    void CopyRow(const CoordOpMethod &from, CoordOpMethod &to);
    void CopyRow(const CoordRefSys &from, CoordRefSys &to);
    void CopyRow(const CoordSys &from, CoordSys &to);
    void CopyRow(const Datum &from, Datum &to);
    void CopyRow(const Ellipsoid &from, Ellipsoid &to);
    void CopyRow(const Extent &from, Extent &to);
    void CopyRow(const PrimeMeridian &from, PrimeMeridian &to);
    void CopyRow(const Scope &from, Scope &to);
    void CopyRow(const UOM &from, UOM &to);
    void CopyRow(const Usage &from, Usage &to);

    EPSG_DB &source_;
    EPSG_DB &target_;
    const CRSManagerLog &history_;
    const bool sourceHasAreas_; ///< instead of extents, scopes and usages
    const std::string dataSource_;
    std::map<std::pair<EntityType, int>, int> copied_; ///< codes in the target; 0 for what the source hasn't
    CRSManagerLog log_;
};

// Turns the type at run time into the template for it. Areas exist on one side of the data model
// change, extents, scopes and usages on the other; asking for the kind that the source lacks gives
// 0.
int ImportRun::Copy(int code, EntityType type) {
    switch (type) {
    case EntityType::Area:
        return sourceHasAreas_ ? CopyArea(code) : 0;
    case EntityType::CoordAxis:
        return Copy<CoordAxis>(code);
    case EntityType::CoordAxisName:
        return Copy<CoordAxisName>(code);
    case EntityType::CoordOp:
        return Copy<CoordOp>(code);
    case EntityType::CoordOpMethod:
        return Copy<CoordOpMethod>(code);
    case EntityType::CoordRefSys:
        return Copy<CoordRefSys>(code);
    case EntityType::CoordSys:
        return Copy<CoordSys>(code);
    case EntityType::Datum:
        return Copy<Datum>(code);
    case EntityType::Ellipsoid:
        return Copy<Ellipsoid>(code);
    case EntityType::Extent:
        return sourceHasAreas_ ? 0 : Copy<Extent>(code);
    case EntityType::PrimeMeridian:
        return Copy<PrimeMeridian>(code);
    case EntityType::Scope:
        return sourceHasAreas_ ? 0 : Copy<Scope>(code);
    case EntityType::UOM:
        return Copy<UOM>(code);
    case EntityType::Usage:
        return sourceHasAreas_ ? 0 : Copy<Usage>(code);
    case EntityType::CoordOpParm: // these three come with their method, operation or datum
    case EntityType::CoordOpParmVal:
    case EntityType::DatumEnsembleMember:
        break;
    }
    return 0;
}

template <class T> int ImportRun::Copy(int code) {
    // The entry is made before the source is asked, so a code that the source lacks stays at 0 and
    // isn't looked up again.
    const auto [entry, isNew] = copied_.try_emplace({T::Type, code}, 0);
    if (!isNew) {
        return entry->second;
    }
    const T *from = source_.DAO<T>().GetByCode(code);
    if (!from) {
        return 0;
    }
    // An EPSG code means the same entity in both databases and is kept; what the target has under
    // it is overwritten. A user's code may belong to something else in the target, so it is
    // replaced by that of an earlier copy, or by 0 for a new entity.
    T &to = FindOrAdd<T>(IsEpsgCode(code) ? code : FindEarlierCopy(T::Type, code));
    // Must come before CopyRow: a reference that leads back here finds this code instead of 0. The
    // entry stays valid while nested copies insert others, as a map doesn't move its elements.
    const int targetCode = entry->second = to.code;
    CopyRow(*from, to);
    Store(*from, to);
    // Added after the row was copied, so the log has a base CRS and a projection before the
    // projected CRS that needs them. FindEarlierCopy compares the identities when this log later
    // serves as the history.
    if (T::Type == EntityType::CoordRefSys || T::Type == EntityType::CoordOp) {
        log_.push_back({source_.GetKind(), target_.GetKind(), code, targetCode, T::Type, CRSManagerAction::Copied,
                        source_.DAO<T>().GetIdentity(code), target_.DAO<T>().GetIdentity(targetCode)});
    }
    return targetCode;
}

/// Code 0 makes a new entity with the next user code.
template <class T> T &ImportRun::FindOrAdd(int code) {
    // The caller keeps the returned reference while nested copies add more entities, so an added
    // entity must stay at its address.
    auto &dao = target_.DAO<T>();
    T *entity = dao.GetByCode(code);
    if (!entity) {
        auto added = std::make_unique<T>();
        added->code = code;
        entity = dao.Add(std::move(added));
        RequireStored(entity);
    }
    return *entity;
}

// The origin comes as a plain Entity because an area is stored as an extent, so both types may
// differ.
template <class T> void ImportRun::Store(const Entity &from, T &to) {
    to.metaData = from.metaData;
    std::string &dataSource = to.metaData.dataSource;
    // An empty source or a bare "EPSG" becomes "EPSG " and the version of the source database, and
    // so does the source of an area, whatever it says. Another text, such as a user's own, stays
    // as it is.
    if (dataSource.empty() || dataSource == "EPSG" || from.GetEntityType() == EntityType::Area) {
        dataSource = dataSource_;
    }
    RequireStored(target_.DAO<T>().Save(to));
}

/// The code under which the history shows a user's CRS in the target; 0 when it isn't there, or was deleted since.
int ImportRun::FindEarlierCopy(EntityType type, int code) const {
    // A user's entity of another type gets 0 here and so becomes a new entity with each import.
    if (type != EntityType::CoordRefSys) {
        return 0;
    }
    const std::uint64_t original = source_.DAO<CoordRefSys>().GetIdentity(code);
    // Backwards, so that the latest of several copies is found first.
    for (auto entry = history_.rbegin(); entry != history_.rend(); ++entry) {
        // The code alone doesn't prove that the copy is still there, as another CRS may have it by
        // now. The identity recorded at the time must equal that of the CRS which has the code
        // today.
        if (entry->sourceIdentity == original &&
            entry->targetIdentity == target_.DAO<CoordRefSys>().GetIdentity(entry->targetCode)) {
            return entry->targetCode;
        }
    }
    return 0;
}

/// For codes of owners: as it is when the owner isn't part of this import.
int ImportRun::CodeInTarget(EntityType type, int code) const {
    // Looks up but doesn't copy. If a coordinate system 12 has become 40 in this run, its axes get
    // 40; an axis imported by itself keeps 12.
    const auto found = copied_.find({type, code});
    return found == copied_.end() ? code : found->second;
}

/// Areas become extents and keep their code.
int ImportRun::CopyArea(int code) {
    const auto [entry, isNew] = copied_.try_emplace({EntityType::Area, code}, 0);
    if (!isNew) {
        return entry->second;
    }
    const Area *from = source_.DAO<Area>().GetByCode(code);
    if (!from) {
        return 0;
    }
    Extent &to = FindOrAdd<Extent>(code);
    to.TakeArea(*from);
    Store(*from, to);
    // May be entered this late, since an area refers to nothing and no copy can lead back to it.
    return entry->second = code;
}

template <class T> void ImportRun::CopyAreaOfUse(const T &from, T &to) {
    // Must run before CopyUsage, which reads the code that is set here. A source with extents
    // leaves the field alone.
    if (sourceHasAreas_) {
        to.areaOfUseCode = CopyArea(from.areaOfUseCode);
    }
}

/// With its extent and scope. A user's usage replaces the one that the copy of the object has already.
template <class T> void ImportRun::CopyUsage(const T &from, const T &to) {
    const std::string_view table = target_.DAO<T>().GetTableInfo().table;
    if (sourceHasAreas_) {
        // The area takes the place of the extent, as CopyArea kept its code. A usage that the
        // object already has in the target is left untouched, and the new one has no scope.
        if (to.areaOfUseCode != 0 && !target_.DAO<Usage>().FindObjectUsage(table, to.code)) {
            Usage area;
            area.code = target_.DAO<Usage>().NextUserCode();
            area.objectTableName = table;
            area.objectCode = to.code;
            area.extentCode = to.areaOfUseCode;
            RequireStored(target_.DAO<Usage>().Save(area));
        }
        return;
    }
    const Usage *usage = source_.DAO<Usage>().FindObjectUsage(table, from.code);
    // Without a usage in the source, the target keeps the one it may have.
    if (!usage) {
        return;
    }
    Usage copy;
    copy.objectTableName = table;
    copy.objectCode = to.code;
    // Copied first, since a user's extent or scope can get another code in the target.
    copy.extentCode = Copy<Extent>(usage->extentCode);
    copy.scopeCode = Copy<Scope>(usage->scopeCode);
    const Usage *present = target_.DAO<Usage>().FindObjectUsage(table, to.code);
    const bool isFree = IsEpsgCode(usage->code) && !target_.DAO<Usage>().Exists(usage->code);
    // For an EPSG usage 100: if the object has usage 7 in the target, 7 is written over; if it has
    // none and 100 is free, 100 is kept; if 100 belongs to another object, the next user code is
    // taken.
    copy.code = present ? present->code : isFree ? usage->code : target_.DAO<Usage>().NextUserCode();
    RequireStored(target_.DAO<Usage>().Save(copy));
}

void ImportRun::CopyRow(const CoordAxis &from, CoordAxis &to) {
    // The assignment of the whole row would bring the code of the source, so the settled one is
    // put back after it.
    const int code = to.code;
    to.GetRow() = from.GetRow();
    to.code = code;
    to.coordSysCode = CodeInTarget(EntityType::CoordSys, from.coordSysCode);
    to.axisNameCode = Copy<CoordAxisName>(from.axisNameCode);
    to.uomCode = Copy<UOM>(from.uomCode);
}

void ImportRun::CopyRow(const CoordAxisName &from, CoordAxisName &to) {
    to.name = from.name;
    TakeUnlessEmpty(to.description, from.description);
}

void ImportRun::CopyRow(const CoordOp &from, CoordOp &to) {
    to.name = from.name;
    to.type = from.type;
    // An operation brings both its CRSs along. If one of them refers to this operation in turn, it
    // finds the code already entered.
    to.sourceCRSCode = Copy<CoordRefSys>(from.sourceCRSCode);
    to.targetCRSCode = Copy<CoordRefSys>(from.targetCRSCode);
    to.transformationVersion = from.transformationVersion;
    to.variant = from.variant;
    CopyAreaOfUse(from, to);
    to.scopeText = from.scopeText;
    to.accuracy = from.accuracy;
    to.methodCode = Copy<CoordOpMethod>(from.methodCode);
    to.sourceDiffUOMCode = Copy<UOM>(from.sourceDiffUOMCode);
    to.targetDiffUOMCode = Copy<UOM>(from.targetDiffUOMCode);
    to.showOperation = from.showOperation;

    // Built aside and then put in place of the target's list, so a value that the source doesn't
    // have is gone afterwards.
    std::vector<CoordOpParmVal> values;
    for (const CoordOpParmVal &value : from.parmValues) {
        CoordOpParmVal &copy = values.emplace_back();
        copy.GetRow() = value.GetRow();
        copy.uomCode = Copy<UOM>(value.uomCode);
    }
    to.parmValues = std::move(values);

    std::vector<CoordOp *> steps;
    for (const CoordOp *step : from.steps) {
        // The list holds entities of the target, hence the lookup by the new code. An operation
        // that names itself as a step is left out, as is a step that couldn't be found; the others
        // keep their order.
        CoordOp *copy = step == &from ? nullptr : target_.DAO<CoordOp>().GetByCode(Copy<CoordOp>(step->code));
        if (copy) {
            steps.push_back(copy);
        }
    }
    to.steps = std::move(steps);
    CopyUsage(from, to);
}

void ImportRun::CopyRow(const CoordOpMethod &from, CoordOpMethod &to) {
    to.name = from.name;
    to.reversible = from.reversible;
    TakeUnlessEmpty(to.formula, from.formula);
    TakeUnlessEmpty(to.example, from.example);
    std::vector<CoordOpParm> parameters;
    for (const CoordOpParm &parameter : from.parameters) {
        parameters.emplace_back().GetRow() = parameter.GetRow();
        Copy<UOM>(parameter.GetDefaultUOMCode()); // for the values that users will give
    }
    // Parameters have no copy of their own: the list is saved here for the method, before Store
    // saves the method itself.
    RequireStored(target_.DAO<CoordOpParm>().SaveMethodParameters(to.code, parameters));
}

void ImportRun::CopyRow(const CoordRefSys &from, CoordRefSys &to) {
    to.name = from.name;
    CopyAreaOfUse(from, to);
    to.kind = from.kind;
    to.coordSysCode = Copy<CoordSys>(from.coordSysCode);
    to.datumCode = Copy<Datum>(from.datumCode);
    // For other kinds the base CRS and projection in the target stay as they are; the same holds
    // for the two parts of a compound CRS below.
    if (from.IsProjected()) {
        to.baseCRSCode = Copy<CoordRefSys>(from.baseCRSCode);
        to.projectionCode = Copy<CoordOp>(from.projectionCode);
    }
    if (from.IsCompound()) {
        to.horizontalCRSCode = Copy<CoordRefSys>(from.horizontalCRSCode);
        to.verticalCRSCode = Copy<CoordRefSys>(from.verticalCRSCode);
    }
    to.scopeText = from.scopeText;
    to.showCRS = from.showCRS;
    CopyUsage(from, to);
}

void ImportRun::CopyRow(const CoordSys &from, CoordSys &to) {
    to.name = from.name;
    to.type = from.type;
    to.dimension = from.dimension;
    // The result isn't needed, because the axis refers to the system and not the reverse. The code
    // of this system is already entered, so CodeInTarget finds it for each axis.
    for (const CoordAxis *axis : {from.axis1, from.axis2, from.axis3}) {
        if (axis) {
            Copy<CoordAxis>(axis->code);
        }
    }
}

void ImportRun::CopyRow(const Datum &from, Datum &to) {
    if (from.IsEnsemble()) {
        CopyEnsembleMembers(from, to);
    } else {
        to.ellipsoidCode = Copy<Ellipsoid>(from.ellipsoidCode);
        to.primeMeridianCode = Copy<PrimeMeridian>(from.primeMeridianCode);
    }
    to.name = from.name;
    to.type = from.type;
    to.originDescription = from.originDescription;
    to.realizationEpoch = from.realizationEpoch;
    CopyAreaOfUse(from, to);
    to.scopeText = from.scopeText;
    // This and the code of the realization method are taken as numbers; nothing is copied for
    // them.
    to.conventionalRSCode = from.conventionalRSCode;
    to.publicationDate = from.publicationDate;
    to.frameReferenceEpoch = from.frameReferenceEpoch;
    to.realizationMethodCode = from.realizationMethodCode;
    to.anchorEpoch = from.anchorEpoch;
    CopyUsage(from, to);
}

/// The ensemble has the ellipsoid and prime meridian of its first member.
void ImportRun::CopyEnsembleMembers(const Datum &from, Datum &to) {
    auto &dao = target_.DAO<DatumEnsembleMember>();
    // Members that the target already has are kept as a whole, and with them the ellipsoid and
    // prime meridian of the ensemble.
    if (dao.HasMembers(to.code)) {
        return;
    }
    bool isFirst = true;
    for (const DatumEnsembleMember *member : source_.DAO<DatumEnsembleMember>().GetMembers(from.code)) {
        DatumEnsembleMember copy;
        copy.ensembleCode = to.code;
        // A member is a datum of its own and is copied with its ellipsoid and prime meridian, so
        // these are ready to be read below.
        copy.code = Copy<Datum>(member->code);
        copy.sequence = member->sequence;
        const Datum *datum = target_.DAO<Datum>().GetByCode(copy.code);
        if (datum && isFirst) {
            to.ellipsoidCode = datum->ellipsoidCode;
            to.primeMeridianCode = datum->primeMeridianCode;
        }
        // Set even when the first member wasn't found; a later one doesn't take its place.
        isFirst = false;
        // A member whose datum isn't in the target is passed over, while a refused row ends the
        // import.
        RequireStored(!datum || dao.Save(copy));
    }
}

void ImportRun::CopyRow(const Ellipsoid &from, Ellipsoid &to) {
    to.name = from.name;
    to.uomCode = Copy<UOM>(from.uomCode);
    // As it was stored, without what was computed since.
    to.semiMajorAxis = from.IsSemiMajorAxisDerived() ? 0 : from.semiMajorAxis;
    // With a semi-major axis of 6378137 and an inverse flattening of 298.257223563 given, the
    // semi-minor axis is derived and goes over as 0. Copying the computed 6356752.3 would make it
    // look like a defining value.
    to.inverseFlattening = from.IsInverseFlatteningDerived() ? 0 : from.inverseFlattening;
    to.semiMinorAxis = from.IsSemiMinorAxisDerived() ? 0 : from.semiMinorAxis;
    to.isEllipsoid = from.isEllipsoid;
    // After the new values are set, as an entity that was already in the target may hold constants
    // of its former ones.
    to.ResetConstants();
}

void ImportRun::CopyRow(const Extent &from, Extent &to) {
    // Changed in a copy, so that the code and file reference of the target are still there to be
    // read before its row is replaced.
    ExtentRow row = from.GetRow();
    row.code = to.code;
    row.polygonFileRef = to.polygonFileRef; // names a file of the source's own
    to.GetRow() = std::move(row);
}

void ImportRun::CopyRow(const PrimeMeridian &from, PrimeMeridian &to) {
    to.name = from.name;
    to.greenwichLongitude = from.greenwichLongitude;
    to.uomCode = Copy<UOM>(from.uomCode);
}

void ImportRun::CopyRow(const Scope &from, Scope &to) { to.name = from.name; }

void ImportRun::CopyRow(const UOM &from, UOM &to) {
    to.name = from.name;
    to.type = from.type;
    to.factorB = from.factorB;
    to.factorC = from.factorC;
    // Works for a standard unit because its code was entered before: for the metre, 9001, the call
    // returns 9001 at once instead of copying without end.
    to.targetUOMCode = Copy<UOM>(from.targetUOMCode); // its own for a standard unit
}

/// By itself, without its object.
void ImportRun::CopyRow(const Usage &from, Usage &to) {
    // The row is taken over whole, so the settled code is set aside, as for an axis.
    const int code = to.code;
    to.GetRow() = from.GetRow();
    to.code = code;
}

} // namespace

// Returns the code in the target, which for a user's entity can differ from the one given. 0
// stands for a failed database, an entity that the source lacks and a refused row alike.
int Importer::Import(int code, EntityType type) {
    if (source_.HasFailed() || target_.HasFailed()) {
        return 0;
    }
    try {
        EPSG_Transaction transaction(target_);
        // New for each import: what an earlier one copied is copied again, with the present values
        // of the source.
        ImportRun run(source_, target_, history_);
        const int targetCode = run.Copy(code, type);
        transaction.Commit();
        // Joined to the log after Commit, so copies from an import that was broken off don't show
        // up in it.
        log_.insert(log_.end(), run.GetLog().begin(), run.GetLog().end());
        return targetCode;
    } catch (const NotStored &) {
        return 0;
    }
}

int Importer::ImportWithHistory(int code, EntityType type, const CRSManagerLog &history) {
    // The history stays set, so a later plain Import finds earlier copies by it too.
    history_ = history;
    return Import(code, type);
}

} // namespace Domain::EPSG
