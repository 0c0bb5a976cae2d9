#include "px11/checks/checks_p1.h"

namespace Domain::Px11 {

using enum RefType;

namespace {

/// The error ellipse by the units of its record type, of which only those are looked up that are needed.
void TypeErrorEllipse(auto &e, CheckContext &c, const ReferenceTable &linearUnits, const ReferenceTable &angleUnits) {
    if (e.ErrorEllipseSemiMajorAxis.IsSet() || e.ErrorEllipseSemiMinorAxis.IsSet() ||
        e.ErrorEllipseVerticalAxis.IsSet()) {
        const VariantDataType type = c.types.UnitDataType.Get(linearUnits.Get(e.RecordTypeNumber));
        e.ErrorEllipseSemiMajorAxis.SetDataType(type);
        e.ErrorEllipseSemiMinorAxis.SetDataType(type);
        e.ErrorEllipseVerticalAxis.SetDataType(type);
    }
    if (e.ErrorEllipseSemiMajorAxis.IsSet()) {
        c.TypeByUnit(e.ErrorEllipseAzimuth, angleUnits.Get(e.RecordTypeNumber));
    }
}

void TypeCoordinates(auto &e, CheckContext &c, const ReferenceTable &crs) {
    c.TypeCoordinates(crs.Get(e.RecordTypeNumber, 1), e.CoordinateA1, e.CoordinateA2, e.CoordinateA3);
    c.TypeCoordinates(crs.Get(e.RecordTypeNumber, 2), e.CoordinateB1, e.CoordinateB2, e.CoordinateB3);
    c.TypeCoordinates(crs.Get(e.RecordTypeNumber, 3), e.CoordinateC1, e.CoordinateC2, e.CoordinateC3);
}

void CheckNodePosition(auto &e, CheckContext &c) {
    c.Use(OBJREF, e.ObjectReferenceNumbers);
    c.refs.CheckTextReferenceList(OBJNAME, e.ObjectShortNames);
    for (std::size_t i = 0; i < e.ObjectReferenceNumbers.size(); ++i) {
        c.refs.CheckObjectName(e.ObjectReferenceNumbers[i], i < e.ObjectShortNames.size() ? e.ObjectShortNames[i] : "");
    }
    c.Use(P1TYPEREF, e.RecordTypeNumber);
    const VariantDataType pointNumberType = c.types.PositionRecordPointNumberType.Get(e.RecordTypeNumber);
    e.AcquisitionPointNumber.SetDataType(pointNumberType);
    e.PreplotPointNumber.SetDataType(pointNumberType);
    c.TypeTimeByTRS(e.Time, c.types.PositionRecordTRS.Get(e.RecordTypeNumber));
    TypeCoordinates(e, c, c.types.PositionRecordCRS);
    TypeErrorEllipse(e, c, c.types.PositionQualityLinearUnit, c.types.PositionQualityAngleUnit);
    c.Extensions(P1TYPEREF_QUALITY, e.RecordTypeNumber, e.AdditionalQualityMeasures);
    c.Extensions(P1TYPEREF, e.RecordTypeNumber, e.AdditionalDataFields);
}

} // namespace

void Check(P1_PositionRecord &e, CheckContext &c) { CheckNodePosition(e, c); }

void Check(P1_FiredEnergySourcePositionRecord &e, CheckContext &c) { CheckNodePosition(e, c); }

void Check(std::vector<P1_ReceiverPositionRecord> &receivers, CheckContext &c) {
    P1_ReceiverPositionRecord &first = receivers.front();
    const std::int32_t recordType = first.RecordTypeNumber;
    c.UseObject(first.ObjectReferenceNumber, first.ObjectShortName);
    c.Use(P1RXTYPEREF, recordType);
    TypeCoordinates(first, c, c.types.ReceiverRecordCRS);
    c.refs.CheckReceiversPerRecord(recordType, static_cast<std::int32_t>(receivers.size()));

    const VariantDataType pointNumberType = c.types.ReceiverRecordPointNumberType.Get(recordType);
    const VariantDataType timeType = c.types.TRSDataType.Get(c.types.ReceiverRecordTRS.Get(recordType));
    const VariantDataType groupNumberType = c.types.ReceiverRecordGroupNumberType.Get(recordType);
    for (P1_ReceiverPositionRecord &e : receivers) {
        e.AcquisitionPointNumber.SetDataType(pointNumberType);
        e.PreplotPointNumber.SetDataType(pointNumberType);
        e.ReceiverGroupNumber.SetDataType(groupNumberType);
        if (&e == &first) {
            c.TypeTime(e.Time, timeType);
        } else {
            e.Time = first.Time;
        }
        // The further receivers have coordinates A only, of the same types.
        e.CoordinateA1.SetDataType(first.CoordinateA1.GetDataType());
        e.CoordinateA2.SetDataType(first.CoordinateA2.GetDataType());
        e.CoordinateA3.SetDataType(first.CoordinateA3.GetDataType());
        TypeErrorEllipse(e, c, c.types.ReceiverQualityLinearUnit, c.types.ReceiverQualityAngleUnit);
        c.Extensions(P1RXTYPEREF_QUALITY, recordType, e.AdditionalQualityMeasures);
        c.Extensions(P1RXTYPEREF, recordType, e.AdditionalDataFields);
    }
}

} // namespace Domain::Px11
