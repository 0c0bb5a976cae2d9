/*
 * Checks the preplot records of P1/11 and P2/11 files, which share the templates here because
 * their entities have the same field names. The context ties the records together: a type record
 * stores CRS numbers, data types and extension fields under the type number, a line record stores
 * the type of its line, and points, segments and receivers go from line number to type and on to
 * those data. So types have to be checked before lines, and lines before positions. Check sets the
 * types of point numbers, distances and additional fields, and Register those of the coordinates.
 */
#include "px11/checks/checks_p1.h"
#include "px11/checks/checks_p2.h"

namespace Domain::Px11 {

using enum RefType;

namespace {

/// From here on a file defines its own attributes of preplot types.
constexpr std::int32_t FirstUserAttribute = 1000;

/// 1 for N1,1 and H2,0,2,1, to 6 for N1,6 and H2,0,2,6
template <class Entity> std::int32_t PreplotRecordNumber(const Entity &) {
    // Subtracting '0' turns the last character into its value, so '3' gives 3. This holds while
    // the last part of the identifier has one digit. The argument serves only to deduce the
    // entity.
    return RecordTypeIdentifier(Entity::type).back() - '0';
}

// Positions carry a line number but no type number, so the type comes from the entry made by
// CheckLine, which must have run for that line.
std::int32_t PreplotTypeOf(const auto &e, const CheckContext &c) {
    return c.types.PreplotLineType.Get(e.PreplotLineReferenceNumber);
}

/// CRS A, for position 1, or B of a line.
std::int32_t CRSOf(const auto &e, const CheckContext &c, int position) {
    return c.types.PreplotRecordCRS.Get(PreplotTypeOf(e, c), position);
}

void CheckType(auto &e, CheckContext &c) {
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
    // A missing unit, with a code of 0 or less, gives None without a lookup; any other code gives
    // the type stored for that unit.
    const auto typeOfUnit = [&c](std::int32_t unit) {
        return unit > 0 ? c.types.UnitDataType.Get(unit) : VariantDataType::None;
    };
    c.types.PreplotRecordPointDistanceType.Set(type, typeOfUnit(e.PointDistanceIntervalUnitCode));
    c.types.PreplotRecordAngularType.Set(type, typeOfUnit(e.AngularUnitCode));
    c.DefineExtensions(PREPLOTTYPEREF, type, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions,
                       PreplotPositionExtension);
}

void CheckTypeAttribute(auto &e, CheckContext &c) {
    c.Use(PREPLOTTYPEREF, e.PreplotTypeReferenceNumber);
    // From version 2.0 on, a number below 1000 must fit the known attributes and their names: 999
    // is looked up and 1000 is not. In earlier revisions no number is.
    if (c.Revision() >= Px11Revision::Version20 && e.AttributeReferenceNumber < FirstUserAttribute) {
        c.UseCode(PPTYPEATTREF, e.AttributeReferenceNumber, e.AttributeName);
    }
    c.UseUnit(e.AttributeUnits, e.AttributeUnitName);
    c.TypeByUnit(e.AttributeValue, e.AttributeUnits);
}

void CheckExtensionDefinition(auto &e, CheckContext &c) {
    c.Use(PREPLOTTYPEREF, e.PreplotTypeReferenceNumber);
    c.refs.CheckPreplotDataType(e.PreplotDataType);
    // Extension fields are stored by preplot type and record number, so data type 3 applies to the
    // records for which PreplotRecordNumber gives 3, such as N1,3.
    c.DefinePreplotExtensions(e.PreplotTypeReferenceNumber, e.PreplotDataType, e.NumberOfRecordExtensionFields,
                              e.RecordExtensionFieldDefinitions);
}

void CheckLine(auto &e, CheckContext &c) {
    const std::int32_t type = e.PreplotTypeReferenceNumber;
    c.Use(PREPLOTTYPEREF, type);
    c.Define(PREPLOTREF, e.PreplotLineReferenceNumber);
    c.types.PreplotLineType.Set(e.PreplotLineReferenceNumber, type);
    const VariantDataType pointNumberType = c.types.PreplotRecordPointNumberType.Get(type);
    e.FirstPointNumber.SetDataType(pointNumberType);
    e.LastPointNumber.SetDataType(pointNumberType);
    c.Extensions(PREPLOTTYPEREF, type, e.RecordExtensionFields);
}

/// The number and the additional data of a point.
void CheckPointData(auto &e, CheckContext &c) {
    const std::int32_t type = PreplotTypeOf(e, c);
    e.PreplotPointNumber.SetDataType(c.types.PreplotRecordPointNumberType.Get(type));
    // The record number chooses the extension fields, so that a point and an arc of the same
    // preplot type can have different ones.
    c.PreplotExtensions(type, PreplotRecordNumber(e), e.RecordExtensionFields);
}

void CheckPoint(auto &e, CheckContext &c) {
    c.Use(PREPLOTREF, e.PreplotLineReferenceNumber);
    // Points and segments both make their segment number known, which the receivers and the
    // records with additional data alone later look up.
    c.refs.AddReference(PPSEGREF, e.SegmentNumber);
    CheckPointData(e, c);
}

void TypePointCoordinates(auto &e, CheckContext &c) {
    c.TypeCoordinatesAB(e, c.types.PreplotRecordCRS, PreplotTypeOf(e, c));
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
    // Tested at compile time, because the template also serves entities without this field, for
    // which the access would not compile.
    if constexpr (requires { e.AngularDistance; }) {
        e.AngularDistance.SetDataType(c.types.PreplotRecordAngularType.Get(type));
    }
}

void TypeSegmentCoordinates(auto &e, CheckContext &c) {
    const std::int32_t a = CRSOf(e, c, 1);
    const std::int32_t b = CRSOf(e, c, 2);
    c.TypeCoordinates(a, e.StartPointCoordinateA1, e.StartPointCoordinateA2, e.StartPointCoordinateA3);
    c.TypeCoordinates(b, e.StartPointCoordinateB1, e.StartPointCoordinateB2, e.StartPointCoordinateB3);
    c.TypeCoordinates(a, e.EndPointCoordinateA1, e.EndPointCoordinateA2, e.EndPointCoordinateA3);
    c.TypeCoordinates(b, e.EndPointCoordinateB1, e.EndPointCoordinateB2, e.EndPointCoordinateB3);
    // The presence of AngularDistance also tells that the entity has a centre point; this point is
    // typed with CRS A alone.
    if constexpr (requires { e.AngularDistance; }) {
        c.TypeCoordinates(a, e.CentrePointCoordinateA1, e.CentrePointCoordinateA2, e.CentrePointCoordinateA3);
    }
}

void CheckReceivers(auto &receivers, CheckContext &c) {
    // Line and segment are taken from the first receiver for the whole group, so the vector must
    // not be empty.
    c.Use(PREPLOTREF, receivers.front().PreplotLineReferenceNumber);
    c.Use(PPSEGREF, receivers.front().SegmentNumber);
    for (auto &e : receivers) {
        c.Use(OBJREF, e.StreamerReferenceNumber);
        CheckPointData(e, c);
    }
}

void TypeReceiverCoordinates(auto &receivers, CheckContext &c) {
    auto &first = receivers.front();
    // The B coordinates are typed in the first receiver alone and the A coordinates in all, so
    // three receivers give one B set and three A sets.
    c.TypeCoordinates(CRSOf(first, c, 2), first.CoordinateB1, first.CoordinateB2, first.CoordinateB3);
    const std::int32_t a = CRSOf(first, c, 1);
    for (auto &e : receivers) {
        c.TypeCoordinates(a, e.CoordinateA1, e.CoordinateA2, e.CoordinateA3);
    }
}

} // namespace

void Check(P1_N1PreplotRecordTypeDefinition &e, CheckContext &c) { CheckType(e, c); }

void Check(P2_PreplotRecordTypeDefinition &e, CheckContext &c) {
    CheckType(e, c);
    // The events in the data section have point numbers too, but no preplot type.
    c.types.SetPreplotPointNumberType(VariantDataType(e.PointNumberFormatCode));
    const std::int32_t type = e.PreplotTypeReferenceNumber;
    // This replaces the type that CheckType took from the record with the one kept for the file as
    // a whole, so it has to follow CheckType.
    c.types.PreplotRecordPointNumberType.Set(type, c.types.PreplotPointNumberType.GetIfSet());
    // Without a unit the stored type is None, which is not numeric, so the test is left out.
    if (e.PointDistanceIntervalUnitCode > 0) {
        c.types.ExpectNumericType(c.types.PreplotRecordPointDistanceType.Get(type), "preplot distance interval");
    }
}

void Register(P1_N1PreplotRecordTypeDefinition &e, CheckContext &c) {
    c.Use(OBJREF, e.PhysicalPositionReferenceNumbers);
}

void Register(P2_PreplotRecordTypeDefinition &e, CheckContext &c) { c.Use(OBJREF, e.PhysicalPositionReferenceNumbers); }

void Check(P1_N1PreplotRecordTypeAttributes &e, CheckContext &c) { CheckTypeAttribute(e, c); }
void Check(P2_PreplotRecordTypeAttributes &e, CheckContext &c) { CheckTypeAttribute(e, c); }

void Check(P1_N1PreplotAdditionalDataFieldsDefinition &e, CheckContext &c) { CheckExtensionDefinition(e, c); }
void Check(P2_PreplotAdditionalDataFieldsDefinition &e, CheckContext &c) { CheckExtensionDefinition(e, c); }

void Check(P1_PreplotLineDetails &e, CheckContext &c) { CheckLine(e, c); }
void Check(P2_PreplotLineDetails &e, CheckContext &c) { CheckLine(e, c); }

void Check(P1_PreplotLine_SinglePositionRecord &e, CheckContext &c) { CheckPoint(e, c); }
void Check(P2_PreplotLine_SinglePositionRecord &e, CheckContext &c) { CheckPoint(e, c); }
void Register(P1_PreplotLine_SinglePositionRecord &e, CheckContext &c) { TypePointCoordinates(e, c); }
void Register(P2_PreplotLine_SinglePositionRecord &e, CheckContext &c) { TypePointCoordinates(e, c); }

void Check(P1_PreplotLine_StraightLineSegmentRecord &e, CheckContext &c) { CheckSegment(e, c); }
void Check(P2_PreplotLine_LineSegmentRecord &e, CheckContext &c) { CheckSegment(e, c); }
void Register(P1_PreplotLine_StraightLineSegmentRecord &e, CheckContext &c) { TypeSegmentCoordinates(e, c); }
void Register(P2_PreplotLine_LineSegmentRecord &e, CheckContext &c) { TypeSegmentCoordinates(e, c); }

void Check(P1_PreplotLine_ArcSegmentRecord &e, CheckContext &c) { CheckSegment(e, c); }
void Check(P2_PreplotLine_ArcSegmentRecord &e, CheckContext &c) { CheckSegment(e, c); }
void Register(P1_PreplotLine_ArcSegmentRecord &e, CheckContext &c) { TypeSegmentCoordinates(e, c); }
void Register(P2_PreplotLine_ArcSegmentRecord &e, CheckContext &c) { TypeSegmentCoordinates(e, c); }

void Check(P1_PreplotLine_SpiralSegmentRecord &e, CheckContext &c) {
    CheckSegment(e, c);
    // Copies the type that CheckSegment has just given to the distance, so the order of the two
    // lines matters.
    e.RadiusAdjustment.SetDataType(e.PointDistanceInterval.GetDataType());
}

void Check(P2_PreplotLine_SpiralSegmentRecord &e, CheckContext &c) {
    CheckSegment(e, c);
    // In P2/11 the adjustment is a floating point number whatever the unit of the distance.
    e.RadiusAdjustment.SetDataType(VariantDataType::FloatingPoint);
}

void Register(P1_PreplotLine_SpiralSegmentRecord &e, CheckContext &c) { TypeSegmentCoordinates(e, c); }
void Register(P2_PreplotLine_SpiralSegmentRecord &e, CheckContext &c) { TypeSegmentCoordinates(e, c); }

void Check(P1_PreplotLine_additionaldatafields_onlyrecorddefinition &e, CheckContext &c) {
    c.Use(PREPLOTREF, e.PreplotLineReferenceNumber);
    c.Use(PPSEGREF, e.SegmentNumber);
    CheckPointData(e, c);
}

void Check(std::vector<P1_Receiver_streamermountedpreplotline_pointpositionrecorddefinition> &receivers,
           CheckContext &c) {
    CheckReceivers(receivers, c);
    for (auto &e : receivers) {
        // P1/11 files look up the receiver groups at once, while P2/11 files leave this to
        // Register.
        c.UseReceiverGroup(e.ReceiverGroupNumber);
    }
}

void Check(std::vector<P2_Receiver_StreamermountedPreplotLine_PointPositionRecord> &receivers, CheckContext &c) {
    CheckReceivers(receivers, c);
}

void Register(std::vector<P1_Receiver_streamermountedpreplotline_pointpositionrecorddefinition> &receivers,
              CheckContext &c) {
    TypeReceiverCoordinates(receivers, c);
}

/// In a P2/11 header the receiver groups are defined further down.
void Register(std::vector<P2_Receiver_StreamermountedPreplotLine_PointPositionRecord> &receivers, CheckContext &c) {
    TypeReceiverCoordinates(receivers, c);
    for (auto &e : receivers) {
        c.UseReceiverGroup(e.ReceiverGroupNumber);
    }
}

} // namespace Domain::Px11
