/*
 * Turns CRS entities of the EPSG dataset into the header's definition records. Each public method
 * first rules out input it can't describe, then writes the identification, and after it the datum,
 * projection and coordinate system under the same CRS number, which is what ties the records
 * together. Units are looked up on the way and may be added to the header as a side effect. The
 * identification step also enters the CRS in the number map, through which transformations later
 * find it. Compound CRSs work differently: they only refer to two CRSs already in the header.
 */
#include "epsg/entities/epsg_entities.h"
#include "px11/entities/entities_crs.h"
#include "px11/export/px11_file_builder.h"
#include "px11/values/code_tables.h"

#include <stdexcept>

namespace Domain {

using namespace Px11;

namespace {

/// CRSTYPEREF
enum CRSTypeCode { Projected = 1, Geographic2D = 2, Geographic3D = 3, Geocentric = 4, Vertical = 5, Compound = 7 };

/// CSTYPEREF; 0 for the types that the format lacks.
int GetCSTypeReference(EPSG::CoordSysType type) {
    switch (type) {
    case EPSG::CoordSysType::Affine:
        return 1;
    case EPSG::CoordSysType::Cartesian:
        return 2;
    case EPSG::CoordSysType::Ellipsoidal:
        return 3;
    case EPSG::CoordSysType::Polar:
        return 4;
    case EPSG::CoordSysType::Vertical:
        return 5;
    default:
        return 0;
    }
}

App::DateTime EpochOf(const EPSG::Datum &datum) {
    try {
        return datum.GetEpochDate();
    } catch (const std::invalid_argument &) { // a user's text that is no date; the field may be blank
        return {};
    }
}

} // namespace

int Px11FileBuilder::AddCRSIdentification(int number, int code, const std::string &name, int typeCode,
                                          std::string_view dataSource) {
    auto &identification = Append<HC_CoordinateReferenceSystemImplicitIdentification>();
    identification.CRSNumber = number;
    identification.EPSGCRSCode = EpsgCodeOrNull(code);
    identification.CRSName = name;
    // A database is cited just for a code that the record shows; a user's CRS leaves these fields
    // as they are.
    if (identification.EPSGCRSCode > 0) {
        FillEPSGSourceFields(dataSource, identification.EPSGDatabaseVersion, identification.EPSGDatabaseDate,
                             identification.EPSGDatabaseSource);
    }
    auto &details = Append<HC_CoordinateReferenceSystemDetails_ExplicitDefinition>();
    details.CRSNumber = number;
    details.EPSGCRSCode = identification.EPSGCRSCode;
    details.CRSTypeCode = typeCode;
    details.CRSType = CRSTypeName(typeCode, revision_);
    details.CRSName = name;
    // The key is the code as passed in, not the blanked one. A user CRS with code 40000 is written
    // without a code, but FindCRSNumber(40000) still finds it. Adding the same code again
    // redirects it to the newer number.
    crsNumbers_[code] = number;
    return number;
}

int Px11FileBuilder::AddGeographicCRS(int number, const EPSG::CoordRefSys *crs) {
    // The check comes before the first record, so a result of 0 means that the header is
    // unchanged. AddTransformation relies on the two kinds accepted here when it decides which
    // intermediate CRSs it can add.
    if (!crs || !(crs->IsGeographic() || crs->IsGeocentric())) {
        return 0;
    }
    // Geocentric is tested first, then three dimensions; what remains is written as Geographic2D.
    const int type = crs->IsGeocentric() ? Geocentric : crs->IsGeographic3D() ? Geographic3D : Geographic2D;
    AddCRSIdentification(number, crs->code, crs->name, type, crs->metaData.dataSource);
    AddDatumDetails(number, crs->GetDatum());
    AddCoordinateSystem(number, crs->coordSys);
    return number;
}

int Px11FileBuilder::AddProjectedCRS(int number, int baseCRSNumber, const EPSG::CoordRefSys *crs) {
    // AddProjection uses the method without a check of its own, so a CRS whose projection lacks
    // one has to be turned away here.
    if (!crs || !crs->GetBaseGeographicCRS() || !crs->projection || !crs->projection->method) {
        return 0;
    }
    AddCRSIdentification(number, crs->code, crs->name, Projected, crs->metaData.dataSource);
    auto &base = Append<HC_BaseCRSDetails>();
    base.CRSNumber = number;
    base.BaseCRSNumber = baseCRSNumber;
    base.EPSGBaseCRSCode = EpsgCodeOrNull(crs->baseCRS->code);
    base.BaseCRSName = crs->baseCRS->name;
    // Version 1 repeats the datum under the number of the projected CRS. Otherwise the datum is
    // found through the base CRS named above.
    if (IsPx11Version1(revision_)) {
        AddDatumDetails(number, crs->GetDatum());
    }
    AddProjection(number, *crs->projection);
    AddCoordinateSystem(number, crs->coordSys);
    return number;
}

int Px11FileBuilder::AddVerticalCRS(const EPSG::CoordRefSys *crs) {
    // All of this is checked before a number is drawn, so a CRS without a usable axis leaves no
    // half-written definition.
    if (!crs || !crs->coordSys || !crs->coordSys->axis1 || !crs->coordSys->axis1->uom) {
        return 0;
    }
    const int number = AddCRSIdentification(numbers_.NextCRSNumber(), crs->GetEpsgCodeOrZero(), crs->name, Vertical,
                                            crs->metaData.dataSource);
    if (const EPSG::Datum *datum = crs->GetDatum()) {
        auto &record = Append<HC_VerticalDatumDetails>();
        record.CRSNumber = number;
        record.EPSGDatumCode = datum->GetEpsgCodeOrZero();
        record.DatumName = datum->name;
    }
    auto &system = Append<HC_CoordinateSystemDetails>();
    system.CRSNumber = number;
    system.EPSGCoordinateSystemCode = EpsgCodeOrNull(crs->coordSys->code);
    system.CoordinateSystemName = crs->coordSys->name;
    // Type, type name and dimension are fixed for a vertical system, 5, "vertical" and 1, and not
    // read from the entity.
    system.CoordinateSystemTypeReference = GetCSTypeReference(EPSG::CoordSysType::Vertical);
    system.CoordinateSystemTypeName = "vertical";
    system.Dimension = 1;
    AddCoordinateAxis(number, 1, *crs->coordSys->axis1);
    // The axis was appended last, so back() is the record just made. Its code is replaced by the
    // one from GetEpsgCodeOrZero, in line with the datum code above.
    header_.All<HC_CoordinateAxisDetails>().back().EPSGCoordinateAxisCode = crs->coordSys->axis1->GetEpsgCodeOrZero();
    return number;
}

int Px11FileBuilder::AddCompoundCRS(int number, int horizontalCRSNumber, int verticalCRSNumber) {
    auto &horizontal = Append<HC_CompoundCRSHorizontalCRSIdentification>();
    horizontal.CompoundCRSNumber = number;
    horizontal.HorizontalCRSNumber = horizontalCRSNumber;
    // The name is looked up in the header by number, so both parts must have been added before the
    // compound CRS.
    horizontal.HorizontalCRSName = header_.FindCRSName(horizontalCRSNumber);
    auto &vertical = Append<HC_CompoundCRSVerticalCRSIdentification>();
    vertical.CompoundCRSNumber = number;
    vertical.VerticalCRSNumber = verticalCRSNumber;
    vertical.VerticalCRSName = header_.FindCRSName(verticalCRSNumber);
    // The name is joined from the parts: "WGS 84 / UTM zone 31N" and "MSL depth" give "WGS 84 /
    // UTM zone 31N + MSL depth". Code 0 makes the code field blank. The two references stay valid,
    // since this call appends records of other kinds.
    return AddCRSIdentification(number, 0, horizontal.HorizontalCRSName + " + " + vertical.VerticalCRSName, Compound,
                                {});
}

void Px11FileBuilder::AddDatumDetails(int crsNumber, const EPSG::Datum *datum) {
    if (!datum) {
        return;
    }
    auto &details = Append<HC_GeodeticDatumDetails>();
    details.CRSNumber = crsNumber;
    details.EPSGDatumCode = EpsgCodeOrNull(datum->code);
    details.DatumName = datum->name;
    details.RealizationEpoch = EpochOf(*datum);
    if (const EPSG::PrimeMeridian *meridian = datum->primeMeridian) {
        const UnitUse unit = UseUnit(meridian->uom);
        auto &record = Append<HC_PrimeMeridianDetails>();
        record.CRSNumber = crsNumber;
        record.EPSGPrimeMeridianCode = EpsgCodeOrNull(meridian->code);
        record.PrimeMeridianName = meridian->name;
        record.GreenwichLongitude = MakeValue(meridian->greenwichLongitude, unit.type, Hemisphere::Longitude);
        record.UnitCode = unit.number;
        record.UnitsOfMeasureName = unit.name;
    }
    if (EPSG::Ellipsoid *ellipsoid = datum->ellipsoid) {
        // This changes the entity itself, hence the pointer to non-const, and must precede the
        // reading of the inverse flattening. With axes of 6378249.2 and 6356515.0 the value is
        // 6378249.2 / 21734.2, about 293.466.
        ellipsoid->ComputeConstants(); // some are given by their two axes
        const UnitUse unit = UseUnit(ellipsoid->uom);
        auto &record = Append<HC_EllipsoidDetails>();
        record.CRSNumber = crsNumber;
        record.EPSGEllipsoidCode = EpsgCodeOrNull(ellipsoid->code);
        record.EllipsoidName = ellipsoid->name;
        record.SemiMajorAxis = ellipsoid->semiMajorAxis;
        record.UnitCode = unit.number;
        record.UnitsOfMeasureName = unit.name;
        record.InverseFlattening = ellipsoid->inverseFlattening;
    }
}

void Px11FileBuilder::AddCoordinateSystem(int crsNumber, const EPSG::CoordSys *system) {
    if (!system) {
        return;
    }
    auto &record = Append<HC_CoordinateSystemDetails>();
    record.CRSNumber = crsNumber;
    record.EPSGCoordinateSystemCode = EpsgCodeOrNull(system->code);
    record.CoordinateSystemName = system->name;
    record.CoordinateSystemTypeReference = GetCSTypeReference(system->type);
    record.CoordinateSystemTypeName = CSTypeName(record.CoordinateSystemTypeReference);
    record.Dimension = system->dimension;
    int order = 0;
    for (const EPSG::CoordAxis *axis : {system->axis1, system->axis2, system->axis3}) {
        // The count goes up for a missing axis too, so an order is the axis's place in the system:
        // with just the first and third present, they get 1 and 3. AddExamplePoint finds the axes
        // by this order.
        ++order;
        if (axis) {
            AddCoordinateAxis(crsNumber, order, *axis);
        }
    }
}

void Px11FileBuilder::AddCoordinateAxis(int crsNumber, int order, const EPSG::CoordAxis &axis) {
    // The dataset leaves the notation of most degrees to the supplier of the data, and that is this header.
    const bool isAnyDegree = axis.uom && axis.uom->code == EPSG::UnitCode::DegreeAnyNotation;
    // Either branch can add a unit to the header, so defining an axis may also change the number
    // of units.
    const UnitUse unit = isAnyDegree ? UseUnit(GetStandardUnitNumber(StandardUOM::Degree)) : UseUnit(axis.uom);
    auto &record = Append<HC_CoordinateAxisDetails>();
    record.Description = "Coordinate System Axis " + std::to_string(order);
    record.CRSNumber = crsNumber;
    record.CoordinateOrder = order;
    record.EPSGCoordinateAxisCode = EpsgCodeOrNull(axis.code);
    record.AxisName = axis.GetName();
    record.AxisOrientation = axis.orientation;
    record.AxisAbbreviation = axis.abbreviation;
    record.UnitCode = unit.number;
    record.UnitsOfMeasureName = unit.name;
}

} // namespace Domain
