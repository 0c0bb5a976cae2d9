/*
 * Maps the geodetic records of a P1/11 or P1/90 header to EPSG entities and compares the CRS of
 * two headers. `MapHeaderGeodetics` picks the way by the format of the first record; both ways
 * yield a `P1Geodetics` with a working database and the code of the projected CRS. `PositionsCRS`
 * looks that code up, and the comparisons build on it, treating a CRS that can't be found as
 * unknown and not as different.
 */
#include "p1/reader/header_geodetics.h"

#include "epsg/database/epsg_db.h"
#include "epsg/definition_check.h"
#include "epsg/ukooa/ukooa_to_epsg_mapper.h"
#include "p1/p111/p111_ref_cache.h"
#include "p1/p190/p190_geodetics.h"
#include "px11/entities/entities_hc.h"
#include "px11/header_decoder.h"
#include "px11/mapping/px11_to_epsg_mapper.h"

namespace Domain {

P1Geodetics MapP111Geodetics(const Px11Header &header, const P111RefCache &references,
                             const std::string &databasesFolder) {
    P1Geodetics geodetics;
    // Without such a record no database is created, and `PositionsCRS` then returns null.
    if (header.All<Px11::HC_CoordinateReferenceSystemImplicitIdentification>().empty()) {
        return geodetics;
    }
    geodetics.database = EPSG::EPSG_DB::NewWorkingDB(databasesFolder);
    Px11ToEPSGMapper mapper(geodetics.database.get(), header, nullptr);
    mapper.Map(true);
    geodetics.refCodes = mapper.GetRefCodeMap();
    const CRSSummary *grid = references.GridCRS();
    // The grid that the references name takes precedence; the first projected CRS of the header is
    // only the fallback.
    geodetics.projectedCRSCode = grid ? mapper.GetRefCode(grid->horizontalNumber) : mapper.GetFirstProjectedCRSCode();
    return geodetics;
}

P1Geodetics MapHeaderGeodetics(const std::vector<P1HeaderRecord> &header, const std::string &databasesFolder) {
    if (!header.empty() && header.front().formatCode == DataFormat::P111) {
        Px11HeaderDecoder decoded;
        for (const P1HeaderRecord &record : header) {
            decoded.Add(record.text, record.lineNumber);
        }
        // The header has to be complete before the reference cache is built from it and the mapper
        // reads it.
        decoded.Finish();
        return MapP111Geodetics(decoded.header, {decoded.header, decoded.dataTypes, decoded.Revision()},
                                databasesFolder);
    }
    P1Geodetics geodetics;
    datum_struct datum;
    projection_struct projection;
    P190Units units;
    if (P190ReaderGeodetics(datum, projection, units).Read(header)) {
        geodetics.database = EPSG::EPSG_DB::NewWorkingDB("");
        geodetics.projectedCRSCode = UkooaToEPSGMapper(*geodetics.database).MapGeodetics(datum, projection);
    }
    return geodetics;
}

const EPSG::CoordRefSys *P1Geodetics::PositionsCRS() const {
    return database ? database->DAO<EPSG::CoordRefSys>().GetByCode(projectedCRSCode) : nullptr;
}

bool ChangesCRS(const std::vector<P1HeaderRecord> &header, const EPSG::CoordRefSys *before,
                const std::string &databasesFolder) {
    // Without a CRS before, the header isn't mapped at all; `crs` is then null, which also keeps
    // `before` from being dereferenced below.
    const P1Geodetics geodetics = before ? MapHeaderGeodetics(header, databasesFolder) : P1Geodetics();
    const EPSG::CoordRefSys *const crs = geodetics.PositionsCRS();
    // `HaveSameGrid` gives an optional: an empty one isn't equal to false, so an undecided
    // comparison counts as no change. A plain `!` would report a change there.
    return crs && EPSG::HaveSameGrid(*before, *crs) == false;
}

std::optional<bool> DefineSameGrid(const std::vector<P1HeaderRecord> &header, const std::vector<P1HeaderRecord> &other,
                                   const std::string &databasesFolder) {
    // Both results stay in locals while their CRSs are compared, since each CRS comes from the
    // database held by its own result.
    const P1Geodetics geodetics = MapHeaderGeodetics(header, databasesFolder);
    const P1Geodetics others = MapHeaderGeodetics(other, databasesFolder);
    const EPSG::CoordRefSys *const crs = geodetics.PositionsCRS();
    const EPSG::CoordRefSys *const otherCRS = others.PositionsCRS();
    return crs && otherCRS ? EPSG::HaveSameGrid(*crs, *otherCRS) : std::nullopt;
}

std::string OtherCRSText(int headerLine) {
    return "From line " + std::to_string(headerLine) +
           " on, the positions are in another CRS: part the file with Split by Line Name first.";
}

} // namespace Domain
