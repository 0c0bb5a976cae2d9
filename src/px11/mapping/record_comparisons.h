#pragma once

#include "px11/mapping/field_tests.h"
#include "px11/mapping/mapped_entities.h"

namespace Domain::Px11 {

/// For each kind of geodetic record, which of its fields have to agree with what of an EPSG entity.
class RecordComparisons {
  public:
    RecordComparisons(const Px11Header &header, const MappedEntities &mapped, FieldTests &tests)
        : header_(header), mapped_(mapped), tests_(tests) {}

    void Compare(const EPSG::UOM &unit, const HC_UnitsofMeasureDefinition &record);
    void Compare(const EPSG::PrimeMeridian &meridian, const HC_PrimeMeridianDetails &record);
    /// Derives the inverse flattening of an ellipsoid that is defined by two axes.
    void Compare(EPSG::Ellipsoid &ellipsoid, const HC_EllipsoidDetails &record);
    void Compare(const EPSG::Datum &datum, const HC_GeodeticDatumDetails &record);
    void Compare(const EPSG::Datum &datum, const HC_VerticalDatumDetails &record);
    void Compare(const EPSG::Datum &datum, const HC_EngineeringDatumDetails &record);
    void Compare(const EPSG::CoordSys &system, const HC_CoordinateSystemDetails &record);
    void Compare(const EPSG::CoordAxis &axis, const HC_CoordinateAxisDetails &record);
    /// With its HC,1,4,0.
    void Compare(const EPSG::CoordRefSys &crs, const HC_CoordinateReferenceSystemImplicitIdentification &record);

    /// Methods with the records of their parameters.
    void Compare(const EPSG::CoordOpMethod &method, const HC_ProjectionConversionMethodDetails &record);
    void Compare(const EPSG::CoordOpMethod &method, const HC_CoordinateTransformationMethodDetails &record);
    void CompareParameterName(const EPSG::CoordOpParm &parameter, const Px11Entity &record, std::string_view name);
    void Compare(const EPSG::CoordOp &projection, const HC_ProjectionConversionDetails &record);
    /// With its HC,1,8,0 and HC,1,8,1.
    void Compare(const EPSG::CoordOp &operation, const HC_CoordinateTransformationImplicitIdentification &record);
    void Compare(const EPSG::CoordOpParmVal &value, const HC_ProjectionConversionParameterDetails &record);
    void Compare(const EPSG::CoordOpParmVal &value, const HC_TransformationParameterFileDetails &record);
    void Compare(const EPSG::CoordOpParmVal &value, const HC_TransformationParameterDetails &record);

  private:
    bool IsSameValue(const Variant &given, int unitNumber, double inDataset, const EPSG::UOM *unitOfDataset) const;
    /// Reports the dataset's number under a unit that makes another value of it.
    void CompareUnit(const EPSG::CoordOpParmVal &value, const Px11Entity &record, const Variant &given, int unitNumber);
    void CompareDatumName(const EPSG::Datum &datum, const Px11Entity &record, std::string_view name);
    template <class... Parameter, class Record>
    void CompareMethod(const EPSG::CoordOpMethod &method, const Record &record, int countField);

    const Px11Header &header_;
    const MappedEntities &mapped_;
    FieldTests &tests_;
};

} // namespace Domain::Px11
