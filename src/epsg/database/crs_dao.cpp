/*
 * Turns the codes in the rows of CRSs, coordinate systems, datums and their parts into pointers.
 * Each `ResolveReferences` asks the access objects of the other kinds, so reading one CRS pulls in
 * its axes, datum, ellipsoid and units. Axes and ensemble members are found by query, since the
 * owner's row doesn't name them, and so need extra care when their rows change. `NewDAO` picks the
 * access class for each kind.
 */
#include "epsg/database/epsg_db.h"

/// Table access for CRSs and what they are made of.
namespace Domain::EPSG {

namespace {

// Used when a coordinate system is read and again when one of its axes is saved. An order above
// the dimension gives null without a query: with dimension 2, `axis3` is null even if the table
// holds a third axis.
void ResolveAxes(CoordSys &coordSys, CoordAxis_EPSG_DAO &axes) {
    const auto axis = [&](int order) {
        return order > coordSys.dimension ? nullptr : axes.GetAxisByOrder(coordSys.code, order);
    };
    coordSys.axis1 = axis(1);
    coordSys.axis2 = axis(2);
    coordSys.axis3 = axis(3);
}

class CoordRefSys_EPSG_DAO : public EPSG_Entity_DAO<CoordRefSys> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;

  protected:
    void ResolveReferences(CoordRefSys &crs) override {
        // A CRS that names itself as its base would point at itself, and whoever follows the chain
        // of base CRSs would never reach the end.
        const auto otherCRS = [&](int code) { return code == crs.code ? nullptr : GetByCode(code); };
        crs.coordSys = database_.DAO<CoordSys>().GetByCode(crs.coordSysCode);
        crs.datum = database_.DAO<Datum>().GetByCode(crs.datumCode);
        crs.projection = database_.DAO<CoordOp>().GetByCode(crs.projectionCode);
        ResolveUsage(crs);
        crs.baseCRS = otherCRS(crs.baseCRSCode);
        crs.horizontalCRS = otherCRS(crs.horizontalCRSCode);
        crs.verticalCRS = otherCRS(crs.verticalCRSCode);
    }
    bool DeleteDependentRows(int code) override {
        DeleteUsages(code);
        return true;
    }
};

class CoordSys_EPSG_DAO : public EPSG_Entity_DAO<CoordSys> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;

  protected:
    void ResolveReferences(CoordSys &coordSys) override { ResolveAxes(coordSys, database_.DAO<CoordAxis>()); }
};

class Datum_EPSG_DAO : public EPSG_Entity_DAO<Datum> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;

  protected:
    void ResolveReferences(Datum &datum) override {
        // Has to come first: it replaces the ellipsoid and prime meridian codes that the two
        // lookups below use.
        if (datum.IsEnsemble()) {
            TakeFirstMember(datum);
        }
        datum.ellipsoid = database_.DAO<Ellipsoid>().GetByCode(datum.ellipsoidCode);
        datum.primeMeridian = database_.DAO<PrimeMeridian>().GetByCode(datum.primeMeridianCode);
        ResolveUsage(datum);
    }
    bool DeleteDependentRows(int code) override {
        DeleteUsages(code);
        // A user's next datum may get the same code, and would find them.
        Execute("delete from epsg_datumensemblemember where datum_ensemble_code = ?", {code});
        // The rows were deleted without their own access object, whose cache would otherwise still
        // hold the memberships.
        database_.DAO<DatumEnsembleMember>().ClearCache();
        return true;
    }

  private:
    // The front member is the first in sequence, and its code is that of a datum. Without members,
    // or when that datum has no row, the ensemble keeps what its own row says. The values are
    // copied in memory; nothing is written here.
    void TakeFirstMember(Datum &ensemble) {
        const auto members = database_.DAO<DatumEnsembleMember>().GetMembers(ensemble.code);
        const Datum *first = members.empty() ? nullptr : GetByCode(members.front()->code);
        if (first) {
            ensemble.ellipsoidCode = first->ellipsoidCode;
            ensemble.primeMeridianCode = first->primeMeridianCode;
            ensemble.originDescription = first->originDescription;
            ensemble.SetEpochText(first->GetEpochText(false));
            ensemble.frameReferenceEpoch = first->frameReferenceEpoch;
        }
    }
};

class Ellipsoid_EPSG_DAO : public EPSG_Entity_DAO<Ellipsoid> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;

  protected:
    void ResolveReferences(Ellipsoid &ellipsoid) override {
        ellipsoid.uom = database_.DAO<UOM>().GetByCode(ellipsoid.uomCode);
    }
};

class PrimeMeridian_EPSG_DAO : public EPSG_Entity_DAO<PrimeMeridian> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;

  protected:
    void ResolveReferences(PrimeMeridian &meridian) override {
        meridian.uom = database_.DAO<UOM>().GetByCode(meridian.uomCode);
    }
};

class UOM_EPSG_DAO : public EPSG_Entity_DAO<UOM> {
  public:
    using EPSG_Entity_DAO::EPSG_Entity_DAO;

  protected:
    void ResolveReferences(UOM &uom) override {
        // A standard unit is its own target and needs no lookup. Other units get theirs by code,
        // null when it has no row.
        uom.targetUOM = uom.IsStandardUnit() ? &uom : GetByCode(uom.targetUOMCode);
    }
};

} // namespace

// `ReadCode` gives 0 when no axis has this order, and `GetByCode` turns that into null. Going by
// the code lets the axis come from the cache.
CoordAxis *CoordAxis_EPSG_DAO::GetAxisByOrder(int coordSysCode, int order) {
    return GetByCode(ReadCode("select coord_axis_code from epsg_coordinateaxis "
                              "where coord_sys_code = ? and coord_axis_order = ?",
                              {coordSysCode, order}));
}

void CoordAxis_EPSG_DAO::ResolveReferences(CoordAxis &axis) {
    axis.axisName = database_.DAO<CoordAxisName>().GetByCode(axis.axisNameCode);
    axis.uom = database_.DAO<UOM>().GetByCode(axis.uomCode);
}

void CoordAxis_EPSG_DAO::UpdateReferrers(const CoordAxis &axis) {
    // A coordinate system that isn't cached finds the axis by itself when it is read.
    if (CoordSys *coordSys = database_.DAO<CoordSys>().FindCached(axis.coordSysCode)) {
        ResolveAxes(*coordSys, *this);
    }
}

/// "E - Easting(east) - metre"
std::string CoordAxis_EPSG_DAO::BuildListQuery(std::string_view whereClause) const {
    // `GetSummaryList` reads the columns by position: code, name, deprecated, description.
    // Constants hold the places of the last two.
    std::string sql = "select ca.coord_axis_code, ca.coord_axis_abbreviation || ' - ' || can.coord_axis_name || '(' || "
                      "ca.coord_axis_orientation || ')' || ' - ' || uom.unit_of_meas_name, 0, '' "
                      "from epsg_coordinateaxis ca "
                      "left join epsg_coordinateaxisname can on ca.coord_axis_name_code = can.coord_axis_name_code "
                      "left join epsg_unitofmeasure uom on ca.uom_code = uom.uom_code";
    // The clause is added with nothing between, so it has to bring its leading blank.
    return sql.append(whereClause) + " order by ca.coord_axis_code";
}

std::vector<DatumEnsembleMember *> DatumEnsembleMember_EPSG_DAO::GetMembers(int ensembleCode) {
    std::vector<DatumEnsembleMember *> members;
    Select(members, FilterFieldByCode("datum_ensemble_code", ensembleCode));
    return members;
}

bool DatumEnsembleMember_EPSG_DAO::HasMembers(int ensembleCode) {
    return ReadCode("select count(*) from epsg_datumensemblemember where datum_ensemble_code = ?", {ensembleCode}) > 0;
}

bool DatumEnsembleMember_EPSG_DAO::Delete(int code) {
    // Members are cached under ensemble and datum, a key that the datum's code alone can't give,
    // so the whole cache goes. If the delete fails, the members are just read again.
    ClearCache();
    return EPSG_Entity_DAO::Delete(code);
}

// A datum in two ensembles has two keys: datum 7 in ensembles 1 and 2 gets 4294967303 and
// 8589934599.
std::int64_t DatumEnsembleMember_EPSG_DAO::GetKey(const DatumEnsembleMember &member) const {
    return (std::int64_t{member.ensembleCode} << 32) + member.code;
}

// The class made here must be the one that `DAOOf` names for the kind, or derive from it, since
// callers use that class's own methods. `Area` and `CoordAxisName` get the plain template, whose
// `ResolveReferences` does nothing.
std::unique_ptr<EPSG_DAO> NewDAO(EPSG_DB &database, EntityType type) {
    switch (type) {
    case EntityType::Area:
        return std::make_unique<EPSG_Entity_DAO<Area>>(database);
    case EntityType::CoordAxis:
        return std::make_unique<CoordAxis_EPSG_DAO>(database);
    case EntityType::CoordAxisName:
        return std::make_unique<EPSG_Entity_DAO<CoordAxisName>>(database);
    case EntityType::CoordOp:
        return std::make_unique<CoordOp_EPSG_DAO>(database);
    case EntityType::CoordOpMethod:
        return std::make_unique<CoordOpMethod_EPSG_DAO>(database);
    case EntityType::CoordOpParm:
        return std::make_unique<CoordOpParm_EPSG_DAO>(database);
    case EntityType::CoordOpParmVal:
        return std::make_unique<CoordOpParmVal_EPSG_DAO>(database);
    case EntityType::CoordRefSys:
        return std::make_unique<CoordRefSys_EPSG_DAO>(database);
    case EntityType::CoordSys:
        return std::make_unique<CoordSys_EPSG_DAO>(database);
    case EntityType::Datum:
        return std::make_unique<Datum_EPSG_DAO>(database);
    case EntityType::DatumEnsembleMember:
        return std::make_unique<DatumEnsembleMember_EPSG_DAO>(database);
    case EntityType::Ellipsoid:
        return std::make_unique<Ellipsoid_EPSG_DAO>(database);
    case EntityType::Extent:
        return std::make_unique<Extent_EPSG_DAO>(database);
    case EntityType::PrimeMeridian:
        return std::make_unique<PrimeMeridian_EPSG_DAO>(database);
    case EntityType::Scope:
        return std::make_unique<Scope_EPSG_DAO>(database);
    case EntityType::UOM:
        return std::make_unique<UOM_EPSG_DAO>(database);
    case EntityType::Usage:
        return std::make_unique<Usage_EPSG_DAO>(database);
    }
    return nullptr;
}

} // namespace Domain::EPSG
