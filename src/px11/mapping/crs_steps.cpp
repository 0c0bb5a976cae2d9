/*
 * Turns the header's records for units, prime meridians, ellipsoids, datums, coordinate systems,
 * axes and CRSs into EPSG entities of the working dataset. The steps hand their records to
 * MapRecord with a callback that builds the entity from the header and, but for axes, file the
 * result in `mapped_` under the header's own number. Later steps look codes up there, so units
 * come first, ellipsoids and prime meridians before geodetic datums, and datums, coordinate
 * systems and conversions before CRSs. The summaries of identified CRSs have to be there before
 * ellipsoids, datums and CRSs are mapped.
 */
#include "epsg/manager/crs_identifier.h"
#include "foundation/text/string_utils.h"
#include "px11/mapping/mapping_steps.h"

#include <optional>

namespace Domain::Px11 {

namespace {

using namespace EPSG;

constexpr int GreenwichCode = 8901;

/// Entities have 0 for a number that isn't known, and nothing can be computed with them then.
double KnownOrZero(double value) { return value == NullReal ? 0 : value; }

/// The code of an identified CRS is that of the geographic 2D one; 0 where that doesn't fit the kind.
int IdentifiedCode(const EPSG::CRS_Summary &identified, CRSKind kind) {
    // WGS 84 is the one CRS whose 3D code is known here: 4326 turns into 4979, while 4258 as a 3D
    // CRS gives 0 and so keeps the header's own name.
    if (kind == CRSKind::Geographic3D) {
        return identified.code == 4326 ? 4979 : 0;
    }
    return kind == CRSKind::Geographic2D ? identified.code : 0;
}

} // namespace

// Tries to recognise CRSs that state no EPSG code by their name and ellipsoid. The rest keep an
// empty summary, so that later steps go by the header alone.
void MappingSteps::BuildCRSSummaries() {
    std::optional<CRSIdentifier> identifier;
    for (const auto &record : header_.All<HC_CoordinateReferenceSystemImplicitIdentification>()) {
        EPSG::CRS_Summary &summary = crsSummaries_[record.CRSNumber] = {};
        const auto *ellipsoid = FirstRecordOf<HC_EllipsoidDetails>(header_, record.CRSNumber);
        if (ellipsoid && (record.EPSGCRSCode == 0 || record.EPSGCRSCode == NullInteger)) {
            summary = (identifier ? *identifier : identifier.emplace())
                          .IdentifyGeographicCRS(record.CRSName, ellipsoid->SemiMajorAxis, ellipsoid->InverseFlattening,
                                                 false);
        }
    }
}

void MappingSteps::MapUOMs() {
    std::set<int> added;
    for (const auto &record : header_.All<HC_UnitsofMeasureDefinition>()) {
        added.erase(record.UnitNumber); // the last record of a number counts
        // Only units built by the callback are noted in `added`. They carry the header's factors,
        // which are relative to the stated base, and RebaseUOMs adjusts those alone.
        mapped_.uoms[record.UnitNumber] = MapRecord<UOM>(record, record.EPSGUnitCode, "UOM", [&](int code) {
            added.insert(record.UnitNumber);
            return AddUOM(record, code);
        });
        mapped_.uomRecords[record.UnitNumber] = &record;
    }
    RebaseUOMs(added);
}

// Brings factor B of added units from their stated base to the standard unit. If unit 3 is 5 of
// unit 2, and unit 2 is 2 of a base of size 1, factor B of unit 3 goes from 5 to 10.
void MappingSteps::RebaseUOMs(const std::set<int> &added) {
    const auto baseOf = [this](int number) -> std::optional<int> {
        // Asked only for numbers in `added`, and each of those has its record in `uomRecords`, so
        // the result of Find needs no test. A unit that is its own base, or whose base isn't
        // mapped, ends the chain.
        const int base = mapped_.uomRecords.Find(number)->BaseUnitNumber;
        return base != number && mapped_.uoms.Find(base) ? std::optional(base) : std::nullopt;
    };
    const auto sizeOfBase = [&](int number) {
        constexpr int MostBases = 8;
        double size = 1;
        int depth = 0;
        // The walk goes on only through added bases; one from elsewhere counts with its
        // ToStandardUnit and ends it. A ninth base gives size 0, which makes factor B 0, the mark
        // of an unknown number.
        for (auto base = baseOf(number); base; base = added.contains(*base) ? baseOf(*base) : std::nullopt) {
            if (++depth > MostBases) {
                return 0.0; // units that stand on each other have no size
            }
            size *= mapped_.uoms.Find(*base)->ToStandardUnit(1);
        }
        return size;
    };
    // With unit 4 worth 3 of unit 3, changing unit 3 from 5 to 10 first would give unit 4 a factor
    // B of 3 * 10 * 2 = 60 in place of 30.
    std::vector<std::pair<UOM *, double>> sizes; // all from the factors as stated
    for (const int number : added) {
        if (UOM *unit = mapped_.uoms.Find(number)) {
            sizes.emplace_back(unit, sizeOfBase(number));
        }
    }
    for (const auto &[unit, size] : sizes) {
        if (size != 1) {
            unit->factorB *= size;
            working_.DAO<UOM>().Save(*unit);
        }
    }
}

UOM *MappingSteps::AddUOM(const HC_UnitsofMeasureDefinition &record, int code) {
    code = code != 0 ? code : NextUserCode(working_.DAO<UOM>());
    UOMRow row{code, record.UnitName, UOMTypeOfQuantity(record.QuantityTypeName), code, 1, 1};
    if (record.BaseUnitNumber != NullInteger && record.BaseUnitNumber != record.UnitNumber) {
        row.targetUOMCode = mapped_.uoms.CodeOf(record.BaseUnitNumber);
        row.factorB = KnownOrZero(record.ConversionFactorB);
        row.factorC = KnownOrZero(record.ConversionFactorC);
    }
    // The row takes B and C alone. A unit with an EPSG code is therefore tested for an A and D of
    // 0, where a blank one counts as 0.
    if (IsEpsgCode(code)) {
        tests_.CheckRealField(record, "factor A", {}, 0, KnownOrZero(record.ConversionFactorA));
        tests_.CheckRealField(record, "factor D", {}, 0, KnownOrZero(record.ConversionFactorD));
    }
    return Add<UOM>(row, record.SourceDescription + " " + record.SourceVersionDetails);
}

void MappingSteps::MapPrimeMeridians() {
    for (const auto &record : header_.All<HC_PrimeMeridianDetails>()) {
        const auto add = [&](int code) -> PrimeMeridian * {
            const double longitude = mapped_.ValueInUnit(record.GreenwichLongitude, record.UnitCode);
            if (longitude == App::NullValue) {
                return nullptr;
            }
            return Add<PrimeMeridian>({code, record.PrimeMeridianName, longitude, mapped_.uoms.CodeOf(record.UnitCode)},
                                      SourceOf(record));
        };
        mapped_.primeMeridians[record.CRSNumber] =
            MapRecord<PrimeMeridian>(record, record.EPSGPrimeMeridianCode, "Prime Meridian", add);
    }
}

void MappingSteps::MapEllipsoids() {
    for (const auto &record : header_.All<HC_EllipsoidDetails>()) {
        const EPSG::CRS_Summary &identified = crsSummaries_[record.CRSNumber];
        const auto add = [&](int code) {
            EllipsoidRow row{code, record.EllipsoidName, KnownOrZero(record.SemiMajorAxis)};
            if (identified.code > 0) {
                row.code = identified.ellipsoidCode;
                row.name = identified.ellipsoidName;
            }
            if (const UOM *unit = mapped_.uoms.Find(record.UnitCode)) {
                row.uomCode = unit->code;
            }
            // An inverse flattening of 0 stands for a sphere: 6371000 with 0 gives a semi-minor
            // axis of 6371000. A blank one isn't 0, so it leaves an ellipsoid with both the
            // flattening and the semi-minor axis at 0, meaning not known.
            row.isEllipsoid = record.InverseFlattening != 0;
            row.inverseFlattening = KnownOrZero(record.InverseFlattening);
            row.semiMinorAxis = row.isEllipsoid ? 0 : row.semiMajorAxis;
            return Add<Ellipsoid>(row, SourceOf(record));
        };
        // An ellipsoid of the identified code that the working dataset already has is taken as it
        // stands. Otherwise the header's code goes to MapRecord, with `add` to build the entity.
        Ellipsoid *known = working_.DAO<Ellipsoid>().GetByCode(identified.ellipsoidCode);
        mapped_.ellipsoids[record.CRSNumber] =
            known ? known : MapRecord<Ellipsoid>(record, record.EPSGEllipsoidCode, "Ellipsoid", add);
    }
}

template <class Record> void MappingSteps::MapNamedDatums(DatumType type, std::string_view kind) {
    for (const Record &record : header_.All<Record>()) {
        mapped_.datums[record.CRSNumber] = MapRecord<Datum>(record, record.EPSGDatumCode, kind, [&](int code) {
            return Add<Datum>({.code = code, .name = record.DatumName, .type = type}, SourceOf(record));
        });
    }
}

void MappingSteps::MapDatums() {
    MapGeodeticDatums();
    MapNamedDatums<HC_VerticalDatumDetails>(DatumType::Vertical, "Vertical datum");
    MapNamedDatums<HC_EngineeringDatumDetails>(DatumType::Engineering, "Engineering datum");
}

void MappingSteps::MapGeodeticDatums() {
    for (const auto &record : header_.All<HC_GeodeticDatumDetails>()) {
        const int number = record.CRSNumber;
        // Has to happen before `add` reads the meridian's code for the datum. Only files of
        // version 1 get an implied meridian; for others a missing one stays missing.
        if (!mapped_.primeMeridians.contains(number) && IsPx11Version1(header_.FormatRevision())) {
            ImplyPrimeMeridian(number);
        }
        const EPSG::CRS_Summary &identified = crsSummaries_[number];
        const auto add = [&](int code) {
            DatumRow row{.code = code,
                         .name = record.DatumName,
                         .ellipsoidCode = mapped_.ellipsoids.CodeOf(number),
                         .primeMeridianCode = mapped_.primeMeridians.CodeOf(number),
                         .publicationDate = FormatEpsgDate(record.RealizationEpoch)};
            // The identified datum replaces the header's code, name and date, but the ellipsoid
            // and the prime meridian are still the mapped ones.
            if (identified.code > 0) {
                row.code = identified.datumCode;
                row.name = identified.datumName;
                row.publicationDate = identified.frameReferenceEpoch != 0
                                          ? Utils::FormatGeneral(identified.frameReferenceEpoch)
                                          : std::string(identified.publicationDate);
            }
            return Add<Datum>(row, SourceOf(record));
        };
        Datum *known = working_.DAO<Datum>().GetByCode(identified.datumCode);
        mapped_.datums[number] = known ? known : MapRecord<Datum>(record, record.EPSGDatumCode, "Geodetic datum", add);
    }
}

void MappingSteps::ImplyPrimeMeridian(int crsNumber) {
    // A projected CRS repeats the datum of its base, and may be the first to define it.
    const auto *base = FirstRecordOf<HC_BaseCRSDetails>(header_, crsNumber);
    if (base && mapped_.primeMeridians.contains(base->BaseCRSNumber)) {
        mapped_.primeMeridians[crsNumber] = mapped_.primeMeridians.Find(base->BaseCRSNumber);
    } else {
        working_.EnsureGreenwich();
        mapped_.primeMeridians[crsNumber] = working_.DAO<PrimeMeridian>().GetByCode(GreenwichCode);
    }
}

void MappingSteps::MapCoordinateSystems() {
    for (const auto &record : header_.All<HC_CoordinateSystemDetails>()) {
        int statedCode = CodeOfHeaderValue(record.EPSGCoordinateSystemCode);
        const auto *firstAxis = FirstRecordOf<HC_CoordinateAxisDetails>(header_, record.CRSNumber);
        // A header may leave out the code of the system and still give that of an axis, which
        // belongs to one system. An axis that the working dataset has with `coordSysCode` 4400
        // makes 4400 the stated code; an unknown one leaves 0.
        if (statedCode == 0 && firstAxis) {
            const CoordAxis *axis = working_.DAO<CoordAxis>().GetByCode(firstAxis->EPSGCoordinateAxisCode);
            statedCode = axis ? axis->coordSysCode : 0;
        }
        mapped_.coordinateSystems[record.CRSNumber] =
            MapRecord<CoordSys>(record, statedCode, "Coordinate system", [&](int code) {
                const CoordSysType type = CoordSysTypeOfHeader(record.CoordinateSystemTypeReference);
                return Add<CoordSys>({code, record.CoordinateSystemName, type, record.Dimension}, SourceOf(record));
            });
    }
}

// The results aren't kept in `mapped_`, since an axis is tied to its coordinate system by code.
// That system has to be mapped by now, as its code goes into the row.
void MappingSteps::MapAxes() {
    for (const auto &record : header_.All<HC_CoordinateAxisDetails>()) {
        MapRecord<CoordAxis>(record, record.EPSGCoordinateAxisCode, "", [&](int code) {
            const CoordAxisName *name = Add<CoordAxisName>({.name = record.AxisName}, SourceOf(record));
            return Add<CoordAxis>({.code = code,
                                   .coordSysCode = mapped_.coordinateSystems.CodeOf(record.CRSNumber),
                                   .axisNameCode = name ? name->code : 0,
                                   .orientation = record.AxisOrientation,
                                   .abbreviation = record.AxisAbbreviation,
                                   .uomCode = mapped_.uoms.CodeOf(record.UnitCode),
                                   .order = record.CoordinateOrder},
                                  SourceOf(record));
        });
    }
}

void MappingSteps::MapCRSs() {
    for (const auto &record : header_.All<HC_CoordinateReferenceSystemImplicitIdentification>()) {
        mapped_.referenceSystems[record.CRSNumber] =
            MapRecord<CoordRefSys>(record, record.EPSGCRSCode, "CRS", [&](int code) { return AddCRS(record, code); });
    }
    LinkCRSs();
    CompareBaseCRSs();
}

/// Versions of the dataset may give a grid another realisation of its datum, but not one on another ellipsoid.
void MappingSteps::CompareBaseCRSs() {
    // Gives the reference dataset's own entity, not the mapped one, whose base LinkCRSs may have
    // set from the header. It is null without a reference dataset or an EPSG code, and then
    // nothing is compared.
    const auto inDataset = [this](int number) -> const CoordRefSys * {
        const int code = mapped_.referenceSystems.CodeOf(number);
        return reference_ && IsEpsgCode(code) ? reference_->DAO<CoordRefSys>().GetByCode(code) : nullptr;
    };
    for (const auto &record : header_.All<HC_BaseCRSDetails>()) {
        const CoordRefSys *crs = inDataset(record.CRSNumber);
        const CoordRefSys *base = inDataset(record.BaseCRSNumber);
        if (crs && crs->IsProjected() && crs->GetDatum() && base && base->GetDatum() &&
            crs->GetDatum()->ellipsoidCode != base->GetDatum()->ellipsoidCode) {
            tests_.CheckCodeField(record, "Base CRS", crs->baseCRSCode, base);
        }
    }
}

CoordRefSys *MappingSteps::AddCRS(const HC_CoordinateReferenceSystemImplicitIdentification &record, int code) {
    const int number = record.CRSNumber;
    CoordRefSysRow row{.code = code, .name = record.CRSName, .coordSysCode = mapped_.coordinateSystems.CodeOf(number)};
    if (const auto *details = FirstRecordOf<HC_CoordinateReferenceSystemDetails_ExplicitDefinition>(header_, number)) {
        row.kind = CRSKindOfHeader(details->CRSTypeCode);
    }
    // Applies only where the header states no code, and needs the kind set above. An entity that
    // the working dataset already has is returned unchanged; else the new row takes the identified
    // code and name.
    if (const int identified = IdentifiedCode(crsSummaries_[number], row.kind); code == 0 && identified != 0) {
        if (CoordRefSys *known = working_.DAO<CoordRefSys>().GetByCode(identified)) {
            return known;
        }
        row.code = identified;
        row.name = crsSummaries_[number].name;
    }
    // A projected CRS gets a conversion and no datum, a derived one gets both, and a compound one
    // gets neither, as it is made of its two parts.
    if (row.kind == CRSKind::Projected || row.kind == CRSKind::Derived) {
        row.projectionCode = mapped_.conversions.CodeOf(number);
    }
    if (row.kind != CRSKind::Projected && row.kind != CRSKind::Compound) {
        row.datumCode = mapped_.datums.CodeOf(number);
    }
    return Add<CoordRefSys>(row, SourceOf(record));
}

/// Base CRSs and the parts of compound ones, which may stand anywhere in the header.
void MappingSteps::LinkCRSs() {
    for (const auto &record : header_.All<HC_CoordinateReferenceSystemImplicitIdentification>()) {
        CoordRefSys *crs = mapped_.referenceSystems.Find(record.CRSNumber);
        // `code` refers to a field of `*crs` itself, so setting it and saving the CRS belong
        // together. The record type is deduced from the member:
        // `&HC_BaseCRSDetails::BaseCRSNumber` makes it look for an HC_BaseCRSDetails. Without a
        // record, or when its number leads to no mapped CRS, the code stays as it was.
        const auto link = [&]<class Record>(int &code, std::int32_t Record::*otherNumber) {
            const Record *found = FirstRecordOf<Record>(header_, record.CRSNumber);
            if (const CoordRefSys *other = found ? mapped_.referenceSystems.Find(found->*otherNumber) : nullptr) {
                code = other->code;
                working_.DAO<CoordRefSys>().Save(*crs);
            }
        };
        if (crs && (crs->IsProjected() || crs->IsDerived())) {
            link(crs->baseCRSCode, &HC_BaseCRSDetails::BaseCRSNumber);
        } else if (crs && crs->IsCompound()) {
            link(crs->horizontalCRSCode, &HC_CompoundCRSHorizontalCRSIdentification::HorizontalCRSNumber);
            link(crs->verticalCRSCode, &HC_CompoundCRSVerticalCRSIdentification::VerticalCRSNumber);
        }
    }
}

} // namespace Domain::Px11
