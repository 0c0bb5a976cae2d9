#include "px11/checks/checks_p1.h"

namespace Domain::Px11 {

using enum RefType;

namespace {

/// From here on a file defines its own attributes of preplot types.
constexpr std::int32_t FirstUserAttribute = 1000;

/// 1 for N1,1 to 6 for N1,6
template <class Entity> constexpr std::int32_t PreplotRecordNumber(const Entity &) {
    return static_cast<std::int32_t>(Entity::type) - static_cast<std::int32_t>(RecordType::N1_0);
}

std::int32_t PreplotTypeOf(const auto &e, const CheckContext &c) {
    return c.types.PreplotLineType.Get(e.PreplotLineReferenceNumber);
}

/// CRS A, for position 1, or B of a line.
std::int32_t CRSOf(const auto &e, const CheckContext &c, int position) {
    return c.types.PreplotRecordCRS.Get(PreplotTypeOf(e, c), position);
}

/// What N1,1, N1,5 and N1,6 have in common.
void CheckPoint(auto &e, CheckContext &c) {
    const std::int32_t type = PreplotTypeOf(e, c);
    e.PreplotPointNumber.SetDataType(c.types.PreplotRecordPointNumberType.Get(type));
    c.PreplotExtensions(type, PreplotRecordNumber(e), e.RecordExtensionFields);
}

void CheckSegment(auto &e, CheckContext &c) {
    c.Use(PREPLOTREF, e.PreplotLineReferenceNumber);
    c.refs.AddReference(PPSEGREF, e.SegmentNumber);
    const std::int32_t type = PreplotTypeOf(e, c);
    const VariantDataType pointNumberType = c.types.PreplotRecordPointNumberType.Get(type);
    e.PointNumberIncrement.SetDataType(pointNumberType);
    e.StartPointNumber.SetDataType(pointNumberType);
    e.EndPointNumber.SetDataType(pointNumberType);
    e.PointDistanceInterval.SetDataType(c.types.PreplotRecordPointDistanceType.Get(type));
    c.PreplotExtensions(type, PreplotRecordNumber(e), e.RecordExtensionFields);
}

void CheckCurve(auto &e, CheckContext &c) {
    CheckSegment(e, c);
    e.AngularDistance.SetDataType(c.types.PreplotRecordAngularType.Get(PreplotTypeOf(e, c)));
}

void TypeSegmentCoordinates(auto &e, CheckContext &c) {
    const std::int32_t a = CRSOf(e, c, 1);
    const std::int32_t b = CRSOf(e, c, 2);
    c.TypeCoordinates(a, e.StartPointCoordinateA1, e.StartPointCoordinateA2, e.StartPointCoordinateA3);
    c.TypeCoordinates(b, e.StartPointCoordinateB1, e.StartPointCoordinateB2, e.StartPointCoordinateB3);
    c.TypeCoordinates(a, e.EndPointCoordinateA1, e.EndPointCoordinateA2, e.EndPointCoordinateA3);
    c.TypeCoordinates(b, e.EndPointCoordinateB1, e.EndPointCoordinateB2, e.EndPointCoordinateB3);
}

void TypeCurveCoordinates(auto &e, CheckContext &c) {
    TypeSegmentCoordinates(e, c);
    c.TypeCoordinates(CRSOf(e, c, 1), e.CentrePointCoordinateA1, e.CentrePointCoordinateA2, e.CentrePointCoordinateA3);
}

} // namespace

void Check(P1_N1PreplotRecordTypeDefinition &e, CheckContext &c) {
    const std::int32_t type = e.PreplotTypeReferenceNumber;
    c.Define(PREPLOTTYPEREF, type);
    c.Use(CRSREF, e.CRSNumberA);
    c.Use(CRSREF, e.CRSNumberB);
    c.Use(DATATYPEREF, e.PointNumberFormatCode);
    c.UseIfGiven(UNITREF, e.PointDistanceIntervalUnitCode);
    c.UseIfGiven(UNITREF, e.AngularUnitCode);
    c.types.PreplotRecordCRS.Set(type, 1, e.CRSNumberA);
    c.types.PreplotRecordCRS.Set(type, 2, e.CRSNumberB);
    c.types.PreplotRecordPointNumberType.Set(type, VariantDataType(e.PointNumberFormatCode));
    const auto typeOfUnit = [&c](std::int32_t unit) {
        return unit > 0 ? c.types.UnitDataType.Get(unit) : VariantDataType::None;
    };
    c.types.PreplotRecordPointDistanceType.Set(type, typeOfUnit(e.PointDistanceIntervalUnitCode));
    c.types.PreplotRecordAngularType.Set(type, typeOfUnit(e.AngularUnitCode));
    c.DefineExtensions(PREPLOTTYPEREF, type, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions,
                       PreplotPositionExtension);
}

void Register(P1_N1PreplotRecordTypeDefinition &e, CheckContext &c) {
    c.Use(OBJREF, e.PhysicalPositionReferenceNumbers);
}

void Check(P1_N1PreplotRecordTypeAttributes &e, CheckContext &c) {
    c.Use(PREPLOTTYPEREF, e.PreplotTypeReferenceNumber);
    if (c.Revision() >= Px11Revision::Version20 && e.AttributeReferenceNumber < FirstUserAttribute) {
        c.UseCode(PPTYPEATTREF, e.AttributeReferenceNumber, e.AttributeName);
    }
    c.UseUnit(e.AttributeUnits, e.AttributeUnitName);
    c.TypeByUnit(e.AttributeValue, e.AttributeUnits);
}

void Check(P1_N1PreplotAdditionalDataFieldsDefinition &e, CheckContext &c) {
    c.Use(PREPLOTTYPEREF, e.PreplotTypeReferenceNumber);
    c.refs.CheckPreplotDataType(e.PreplotDataType);
    c.DefinePreplotExtensions(e.PreplotTypeReferenceNumber, e.PreplotDataType, e.NumberOfRecordExtensionFields,
                              e.RecordExtensionFieldDefinitions);
}

void Check(P1_PreplotLineDetails &e, CheckContext &c) {
    const std::int32_t type = e.PreplotTypeReferenceNumber;
    c.Use(PREPLOTTYPEREF, type);
    c.Define(PREPLOTREF, e.PreplotLineReferenceNumber);
    c.types.PreplotLineType.Set(e.PreplotLineReferenceNumber, type);
    const VariantDataType pointNumberType = c.types.PreplotRecordPointNumberType.Get(type);
    e.FirstPointNumber.SetDataType(pointNumberType);
    e.LastPointNumber.SetDataType(pointNumberType);
    c.Extensions(PREPLOTTYPEREF, type, e.RecordExtensionFields);
}

void Check(P1_PreplotLine_SinglePositionRecord &e, CheckContext &c) {
    c.Use(PREPLOTREF, e.PreplotLineReferenceNumber);
    c.refs.AddReference(PPSEGREF, e.SegmentNumber);
    CheckPoint(e, c);
}

void Register(P1_PreplotLine_SinglePositionRecord &e, CheckContext &c) {
    c.TypeCoordinates(CRSOf(e, c, 1), e.CoordinateA1, e.CoordinateA2, e.CoordinateA3);
    c.TypeCoordinates(CRSOf(e, c, 2), e.CoordinateB1, e.CoordinateB2, e.CoordinateB3);
}

void Check(P1_PreplotLine_StraightLineSegmentRecord &e, CheckContext &c) { CheckSegment(e, c); }

void Register(P1_PreplotLine_StraightLineSegmentRecord &e, CheckContext &c) { TypeSegmentCoordinates(e, c); }

void Check(P1_PreplotLine_ArcSegmentRecord &e, CheckContext &c) { CheckCurve(e, c); }

void Register(P1_PreplotLine_ArcSegmentRecord &e, CheckContext &c) { TypeCurveCoordinates(e, c); }

void Check(P1_PreplotLine_SpiralSegmentRecord &e, CheckContext &c) {
    CheckCurve(e, c);
    e.RadiusAdjustment.SetDataType(e.PointDistanceInterval.GetDataType());
}

void Register(P1_PreplotLine_SpiralSegmentRecord &e, CheckContext &c) { TypeCurveCoordinates(e, c); }

void Check(P1_PreplotLine_additionaldatafields_onlyrecorddefinition &e, CheckContext &c) {
    c.Use(PREPLOTREF, e.PreplotLineReferenceNumber);
    c.Use(PPSEGREF, e.SegmentNumber);
    CheckPoint(e, c);
}

void Check(std::vector<P1_Receiver_streamermountedpreplotline_pointpositionrecorddefinition> &receivers,
           CheckContext &c) {
    auto &first = receivers.front();
    c.Use(PREPLOTREF, first.PreplotLineReferenceNumber);
    c.Use(PPSEGREF, first.SegmentNumber);
    for (auto &e : receivers) {
        c.Use(OBJREF, e.StreamerReferenceNumber);
        c.UseReceiverGroup(e.ReceiverGroupNumber);
        CheckPoint(e, c);
    }
}

void Register(std::vector<P1_Receiver_streamermountedpreplotline_pointpositionrecorddefinition> &receivers,
              CheckContext &c) {
    auto &first = receivers.front();
    c.TypeCoordinates(CRSOf(first, c, 2), first.CoordinateB1, first.CoordinateB2, first.CoordinateB3);
    const std::int32_t a = CRSOf(first, c, 1);
    for (auto &e : receivers) {
        c.TypeCoordinates(a, e.CoordinateA1, e.CoordinateA2, e.CoordinateA3);
    }
}

} // namespace Domain::Px11
