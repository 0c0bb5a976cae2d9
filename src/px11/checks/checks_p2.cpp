#include "px11/checks/checks_p2.h"

#include "foundation/number_text.h"

namespace Domain::Px11 {

using enum RefType;

namespace {

/// From here on a file defines its own attributes.
constexpr std::int32_t FirstUserPreplotAttribute = 1000;

std::int32_t PreplotTypeOf(const auto &e, CheckContext &c) {
    return c.types.PreplotLineType.Get(e.PreplotLineReferenceNumber);
}

void DefineSegment(auto &e, CheckContext &c) {
    c.Use(PREPLOTREF, e.PreplotLineReferenceNumber);
    c.refs.AddReference(PPSEGREF, e.SegmentNumber);
}

void TypeSegment(auto &e, CheckContext &c) {
    const std::int32_t preplotType = PreplotTypeOf(e, c);
    const std::int32_t crsA = c.types.PreplotRecordCRS.Get(preplotType, 1);
    const std::int32_t crsB = c.types.PreplotRecordCRS.Get(preplotType, 2);
    const VariantDataType pointNumberType = c.types.PreplotRecordPointNumberType.Get(preplotType);
    e.PointNumberIncrement.SetDataType(pointNumberType);
    e.PointDistanceInterval.SetDataType(c.types.PreplotRecordPointDistanceType.Get(preplotType));
    e.StartPointNumber.SetDataType(pointNumberType);
    c.TypeCoordinates(crsA, e.StartPointCoordinateA1, e.StartPointCoordinateA2, e.StartPointCoordinateA3);
    c.TypeCoordinates(crsB, e.StartPointCoordinateB1, e.StartPointCoordinateB2, e.StartPointCoordinateB3);
    e.EndPointNumber.SetDataType(pointNumberType);
    c.TypeCoordinates(crsA, e.EndPointCoordinateA1, e.EndPointCoordinateA2, e.EndPointCoordinateA3);
    c.TypeCoordinates(crsB, e.EndPointCoordinateB1, e.EndPointCoordinateB2, e.EndPointCoordinateB3);
    if constexpr (requires { e.AngularDistance; }) {
        c.TypeCoordinates(crsA, e.CentrePointCoordinateA1, e.CentrePointCoordinateA2, e.CentrePointCoordinateA3);
        e.AngularDistance.SetDataType(c.types.PreplotRecordAngularType.Get(preplotType));
    }
    c.Extensions(PREPLOTTYPEREF, preplotType, e.RecordExtensionFields);
}

} // namespace

void Check(P2_AcquisitionLineDetails &e, CheckContext &c) {
    c.Define(ACQREF, e.AcqLineReferenceNumber);
    if (c.Revision() >= Px11Revision::Version20) {
        c.Use(DATATYPEREF, e.PointNumberFormatCode);
    }
}

void Check(P2_PreplotRecordTypeDefinition &e, CheckContext &c) {
    const std::int32_t number = e.PreplotTypeReferenceNumber;
    c.Define(PREPLOTTYPEREF, number);
    c.Use(CRSREF, e.CRSNumberA);
    c.Use(CRSREF, e.CRSNumberB);
    c.types.PreplotRecordCRS.Set(number, 1, e.CRSNumberA);
    c.types.PreplotRecordCRS.Set(number, 2, e.CRSNumberB);

    c.Use(DATATYPEREF, e.PointNumberFormatCode);
    c.types.SetPreplotPointNumberType(VariantDataType(e.PointNumberFormatCode));
    c.types.PreplotRecordPointNumberType.Set(number, c.types.PreplotPointNumberType.GetIfSet());

    if (e.PointDistanceIntervalUnitCode > 0 && c.Use(UNITREF, e.PointDistanceIntervalUnitCode)) {
        const VariantDataType type = c.types.UnitDataType.Get(e.PointDistanceIntervalUnitCode);
        c.types.ExpectNumericType(type, "preplot distance interval");
        c.types.PreplotRecordPointDistanceType.Set(number, type);
    }
    if (e.AngularUnitCode > 0 && c.Use(UNITREF, e.AngularUnitCode)) {
        c.types.PreplotRecordAngularType.Set(number, c.types.UnitDataType.Get(e.AngularUnitCode));
    }
    c.DefineExtensions(PREPLOTTYPEREF, number, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions,
                       PreplotPositionExtension);
}

void Register(P2_PreplotRecordTypeDefinition &e, CheckContext &c) { c.Use(OBJREF, e.PhysicalPositionReferenceNumbers); }

void Check(P2_PreplotRecordTypeAttributes &e, CheckContext &c) {
    c.Use(PREPLOTTYPEREF, e.PreplotTypeReferenceNumber);
    c.UseUnit(e.AttributeUnits, e.AttributeUnitName);
    if (c.Revision() >= Px11Revision::Version20 && e.AttributeReferenceNumber < FirstUserPreplotAttribute) {
        c.UseCode(PPTYPEATTREF, e.AttributeReferenceNumber, e.AttributeName);
    } else {
        c.refs.AddReference(PPTYPEATTREF, e.AttributeReferenceNumber);
    }
    c.TypeByUnit(e.AttributeValue, e.AttributeUnits);
}

void Check(P2_PreplotAdditionalDataFieldsDefinition &e, CheckContext &c) {
    c.Use(PREPLOTTYPEREF, e.PreplotTypeReferenceNumber);
    c.refs.CheckPreplotDataType(e.PreplotDataType);
    c.DefineExtensions(PreplotTypeExtension, e.PreplotTypeReferenceNumber, e.NumberOfRecordExtensionFields,
                       e.RecordExtensionFieldDefinitions);
}

void Check(P2_PreplotLineDetails &e, CheckContext &c) {
    c.Use(PREPLOTTYPEREF, e.PreplotTypeReferenceNumber);
    c.Define(PREPLOTREF, e.PreplotLineReferenceNumber);
    c.types.PreplotLineType.Set(e.PreplotLineReferenceNumber, e.PreplotTypeReferenceNumber);
    const VariantDataType pointNumberType = c.types.PreplotRecordPointNumberType.Get(e.PreplotTypeReferenceNumber);
    e.FirstPointNumber.SetDataType(pointNumberType);
    e.LastPointNumber.SetDataType(pointNumberType);
    c.Extensions(PREPLOTTYPEREF, e.PreplotTypeReferenceNumber, e.RecordExtensionFields);
}

void Check(P2_PreplotLine_SinglePositionRecord &e, CheckContext &c) { DefineSegment(e, c); }

void Register(P2_PreplotLine_SinglePositionRecord &e, CheckContext &c) {
    const std::int32_t preplotType = PreplotTypeOf(e, c);
    e.PreplotPointNumber.SetDataType(c.types.PreplotRecordPointNumberType.Get(preplotType));
    c.TypeCoordinates(c.types.PreplotRecordCRS.Get(preplotType, 1), e.CoordinateA1, e.CoordinateA2, e.CoordinateA3);
    c.TypeCoordinates(c.types.PreplotRecordCRS.Get(preplotType, 2), e.CoordinateB1, e.CoordinateB2, e.CoordinateB3);
    c.Extensions(PREPLOTTYPEREF, preplotType, e.RecordExtensionFields);
}

void Check(P2_PreplotLine_LineSegmentRecord &e, CheckContext &c) { DefineSegment(e, c); }

void Register(P2_PreplotLine_LineSegmentRecord &e, CheckContext &c) { TypeSegment(e, c); }

void Check(P2_PreplotLine_ArcSegmentRecord &e, CheckContext &c) { DefineSegment(e, c); }

void Register(P2_PreplotLine_ArcSegmentRecord &e, CheckContext &c) { TypeSegment(e, c); }

void Check(P2_PreplotLine_SpiralSegmentRecord &e, CheckContext &c) { DefineSegment(e, c); }

void Register(P2_PreplotLine_SpiralSegmentRecord &e, CheckContext &c) {
    TypeSegment(e, c);
    e.RadiusAdjustment.SetDataType(VariantDataType::FloatingPoint);
}

void Check(P2_Receiver_StreamermountedPreplotLine_PointPositionRecord &e, CheckContext &c) {
    c.Use(PREPLOTREF, e.PreplotLineReferenceNumber);
    c.Use(PPSEGREF, e.SegmentNumber);
    c.Use(OBJREF, e.StreamerReferenceNumber);
}

void Register(std::vector<P2_Receiver_StreamermountedPreplotLine_PointPositionRecord> &receivers, CheckContext &c) {
    const std::int32_t preplotType = PreplotTypeOf(receivers.front(), c);
    const VariantDataType pointNumberType = c.types.PreplotRecordPointNumberType.Get(preplotType);
    const VariantDataType groupNumberType = c.types.ReceiverGroupNumberType.Get();
    const std::int32_t crsA = c.types.PreplotRecordCRS.Get(preplotType, 1);
    for (auto &e : receivers) {
        e.PreplotPointNumber.SetDataType(pointNumberType);
        e.ReceiverGroupNumber.SetDataType(groupNumberType);
        c.Use(GROUPREF, Utils::SaturatedToInt(e.ReceiverGroupNumber.GetValue()));
        c.TypeCoordinates(crsA, e.CoordinateA1, e.CoordinateA2, e.CoordinateA3);
        c.Extensions(PREPLOTTYPEREF, preplotType, e.RecordExtensionFields);
    }
    auto &first = receivers.front(); // the others have no coordinates B
    c.TypeCoordinates(c.types.PreplotRecordCRS.Get(preplotType, 2), first.CoordinateB1, first.CoordinateB2,
                      first.CoordinateB3);
}

} // namespace Domain::Px11
