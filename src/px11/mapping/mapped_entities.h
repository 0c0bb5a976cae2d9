#pragma once

#include "epsg/entities/epsg_entities.h"
#include "px11/entities/entities_hc.h"
#include "px11/header.h"
#include "px11/mapping/header_codes.h"

#include <map>

namespace Domain::Px11 {

/// Entities of the working database by the header's numbers; null where a record gave none.
template <class T> struct ByNumber : std::map<int, T *> {
    T *Find(int number) const {
        const auto found = this->find(number);
        return found == this->end() ? nullptr : found->second;
    }
    /// 0 for none.
    int CodeOf(int number) const { return Find(number) ? Find(number)->code : 0; }
};

/// What the records of a header have been mapped to so far. The numbers are those of CRSs, but for units and
/// transformations, which have their own.
struct MappedEntities {
    ByNumber<const HC_UnitsofMeasureDefinition> uomRecords;
    ByNumber<EPSG::UOM> uoms;
    ByNumber<EPSG::PrimeMeridian> primeMeridians;
    ByNumber<EPSG::Ellipsoid> ellipsoids;
    ByNumber<EPSG::Datum> datums;
    ByNumber<EPSG::CoordSys> coordinateSystems;
    ByNumber<EPSG::CoordOpMethod> conversionMethods;
    ByNumber<EPSG::CoordOp> conversions;
    ByNumber<EPSG::CoordRefSys> referenceSystems;
    ByNumber<EPSG::CoordOpMethod> transformationMethods;
    ByNumber<EPSG::CoordOp> transformations;

    /// A typed value as the number that the mapped unit takes; `App::NullValue` for a blank or unreadable one.
    double ValueInUnit(Variant value, int unitNumber) const;
};

/// Of the CRS or transformation that the record helps to define.
template <class Record> int NumberOf(const Record &record) {
    if constexpr (requires { record.CoordinateTransformationNumber; }) {
        return record.CoordinateTransformationNumber;
    } else if constexpr (requires { record.CompoundCRSNumber; }) {
        return record.CompoundCRSNumber;
    } else {
        return record.CRSNumber;
    }
}

/// The records of one CRS or transformation, in the order of the file.
template <class Record> std::vector<const Record *> RecordsOf(const Px11Header &header, int number) {
    std::vector<const Record *> records;
    for (const Record &record : header.All<Record>()) {
        if (NumberOf(record) == number) {
            records.push_back(&record);
        }
    }
    return records;
}

/// Null for none.
template <class Record> const Record *FirstRecordOf(const Px11Header &header, int number) {
    const auto records = RecordsOf<Record>(header, number);
    return records.empty() ? nullptr : records.front();
}

/// Of HC,1,5,2, HC,1,8,3 and HC,1,8,4; 0 for none.
template <class Record> int ParameterCodeOf(const Record &record) {
    if constexpr (requires { record.CoordinateOperationParameterCode; }) {
        return CodeOfHeaderValue(record.CoordinateOperationParameterCode);
    } else {
        return CodeOfHeaderValue(record.EPSGCoordinateOperationParameterCode);
    }
}

} // namespace Domain::Px11
