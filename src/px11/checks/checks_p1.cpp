/*
 * Checks the P1/11 records and gives their values the data types that the header prescribes. The
 * checks of definitions announce a type or perimeter number and store its reference systems, units
 * and number formats in the tables of the CheckContext. The checks of data records look these up
 * by the number they carry, so a definition has to be checked before the data that name it. The
 * `Register` overloads do what must wait for the second pass. Work that several record types share
 * is in the templates of the unnamed namespace, which rely on the records using the same field
 * names.
 */
#include "px11/checks/checks_p1.h"

#include "px11/values/code_tables.h"

#include <algorithm>
#include <initializer_list>

namespace Domain::Px11 {

using enum RefType;

namespace {

/// The error ellipse by the units of its record type, of which only those are looked up that are needed.
void TypeErrorEllipse(auto &e, CheckContext &c, const ReferenceTable &linearUnits, const ReferenceTable &angleUnits) {
    // One given axis is enough to look up the linear unit, and all three axes then get its type. A
    // record without any axis looks up nothing, so its type needs no quality definition.
    if (e.ErrorEllipseSemiMajorAxis.IsSet() || e.ErrorEllipseSemiMinorAxis.IsSet() ||
        e.ErrorEllipseVerticalAxis.IsSet()) {
        // Two lookups in a row: the record type gives the unit code, and the unit code gives the
        // data type.
        const VariantDataType type = c.types.UnitDataType.Get(linearUnits.Get(e.RecordTypeNumber));
        e.ErrorEllipseSemiMajorAxis.SetDataType(type);
        e.ErrorEllipseSemiMinorAxis.SetDataType(type);
        e.ErrorEllipseVerticalAxis.SetDataType(type);
    }
    // The azimuth depends on the semi-major axis, not on being given itself. A record with just a
    // vertical axis therefore never asks for an angle unit, which its type may not have.
    if (e.ErrorEllipseSemiMajorAxis.IsSet()) {
        c.TypeByUnit(e.ErrorEllipseAzimuth, angleUnits.Get(e.RecordTypeNumber));
    }
}

// The table holds the CRS numbers of a record type at positions 1, 2 and 3 for the coordinates A,
// B and C. The context deals with A and B, and C is added here. Passing in the table lets position
// and receiver types share this code.
void TypeCoordinates(auto &e, CheckContext &c, const ReferenceTable &crs) {
    c.TypeCoordinatesAB(e, crs, e.RecordTypeNumber);
    c.TypeCoordinates(crs.Get(e.RecordTypeNumber, 3), e.CoordinateC1, e.CoordinateC2, e.CoordinateC3);
}

/// Shots or receivers that were edited.
void CheckEdit(auto &e, CheckContext &c) {
    c.Use(OBJREF, e.ObjectReferenceNumber);
    c.refs.CheckObjectName(e.ObjectReferenceNumber, e.ObjectShortName);
    // Both ends of the edited range get the point number type of the position record type that the
    // edit names, for shots and receivers alike.
    const VariantDataType pointNumberType = c.types.PositionRecordPointNumberType.Get(e.RecordTypeNumber);
    e.FromAcquisitionPointNumber.SetDataType(pointNumberType);
    e.ToAcquisitionPointNumber.SetDataType(pointNumberType);
}

// The two relation records differ in which side is a range: one has a single source and two
// receiver numbers, the other the reverse. The callers therefore pass pointers to their own
// fields, through which the types are set in the record.
void CheckRelation(auto &e, CheckContext &c, std::initializer_list<Variant *> sourcePoints,
                   std::initializer_list<Variant *> receiverPoints) {
    c.Use(PRODSYSREF, e.SystemReferenceNumber);
    // This must return before the lookups below, as the X1 definition stores no links for this
    // revision. The point numbers get no type here.
    if (c.Revision() == Px11Revision::Version10) { // one type, without number or link to other record types
        c.Extensions(P1RELTYPEREF, NullInteger, e.RecordExtensionFields);
        return;
    }
    const std::int32_t type = e.RecordTypeNumber;
    c.Use(P1RELTYPEREF, type);
    // The relation type leads to a source record type, and that to the point number type. If
    // relation type 4 links source type 1 and receiver type 2, the source points take the format
    // of position type 1 and the receiver points that of receiver type 2.
    const VariantDataType sourcePointType =
        c.types.PositionRecordPointNumberType.Get(c.types.RelationSourceRecordType.Get(type));
    for (Variant *number : sourcePoints) {
        number->SetDataType(sourcePointType);
    }
    const VariantDataType receiverPointType =
        c.types.ReceiverRecordPointNumberType.Get(c.types.RelationReceiverRecordType.Get(type));
    for (Variant *number : receiverPoints) {
        number->SetDataType(receiverPointType);
    }
    c.Extensions(P1RELTYPEREF, type, e.RecordExtensionFields);
}

// The number is looked up twice: as an object together with its short name, and under OBJREF_RX.
void UseReceiverType(auto &e, CheckContext &c) {
    c.UseObject(e.ReceiverTypeReferenceNumber, e.ReceiverTypeShortName);
    c.Use(OBJREF_RX, e.ReceiverTypeReferenceNumber);
}

void CheckNodePosition(auto &e, CheckContext &c) {
    c.Use(OBJREF, e.ObjectReferenceNumbers);
    c.refs.CheckTextReferenceList(OBJNAME, e.ObjectShortNames);
    // The numbers lead and the names may be fewer. With three numbers and two names, the third
    // number is checked with an empty name instead of reading past the end of the list. Surplus
    // names are seen by the list check above only.
    for (std::size_t i = 0; i < e.ObjectReferenceNumbers.size(); ++i) {
        c.refs.CheckObjectName(e.ObjectReferenceNumbers[i], i < e.ObjectShortNames.size() ? e.ObjectShortNames[i] : "");
    }
    c.Use(P1TYPEREF, e.RecordTypeNumber);
    const VariantDataType pointNumberType = c.types.PositionRecordPointNumberType.Get(e.RecordTypeNumber);
    e.AcquisitionPointNumber.SetDataType(pointNumberType);
    e.PreplotPointNumber.SetDataType(pointNumberType);
    // The record names no time system itself: its type leads to the one stored by the definition.
    c.TypeTimeByTRS(e.Time, c.types.PositionRecordTRS.Get(e.RecordTypeNumber));
    if (!e.Time.IsSet()) { // the shot's own, which receivers may leave out
        c.refs.CheckMandatoryText({}, c.PlaceOf(e.Time));
    }
    TypeCoordinates(e, c, c.types.PositionRecordCRS);
    TypeErrorEllipse(e, c, c.types.PositionQualityLinearUnit, c.types.PositionQualityAngleUnit);
    // Quality measures and additional data fields are two separate lists under the same type
    // number, which is why they are looked up under different reference kinds.
    c.Extensions(P1TYPEREF_QUALITY, e.RecordTypeNumber, e.AdditionalQualityMeasures);
    c.Extensions(P1TYPEREF, e.RecordTypeNumber, e.AdditionalDataFields);
}

} // namespace

void Check(P1_FileContentsAttribute &e, CheckContext &c) {
    c.UseCode(ATTREF, e.AttributeReferenceNumber, e.AttributeName);
    c.TypeAttribute(e.AttributeValue, e.AttributeUnits, e.AttributeUnitName);
}

// What is stored here is read back by CheckNodePosition, CheckEdit and CheckRelation.
void Check(P1_P1S1PositionRecordTypeDefinitions &e, CheckContext &c) {
    const std::int32_t type = e.RecordTypeNumber;
    c.Define(P1TYPEREF, type);
    // The quality number is defined together with the type, not by the quality record. That record
    // may occur more than once for a type and would then define the same number again.
    c.Define(P1TYPEREF_QUALITY, type);
    c.Use(CRSREF, e.CRSNumberA);
    c.Use(CRSREF, e.CRSNumberB);
    c.UseIfGiven(CRSREF, e.CRSNumberC);
    c.Use(TRSREF, e.TRSNumber);
    c.Use(DATATYPEREF, e.PointNumberFormatCode);
    c.types.PositionRecordCRS.Set(type, 1, e.CRSNumberA);
    c.types.PositionRecordCRS.Set(type, 2, e.CRSNumberB);
    c.types.PositionRecordCRS.Set(type, 3, e.CRSNumberC);
    c.types.PositionRecordTRS.Set(type, e.TRSNumber);
    // The format code is used directly as the enumerator value. The cast tests nothing, so the
    // lookup of DATATYPEREF above is the place where the code is checked.
    c.types.PositionRecordPointNumberType.Set(type, VariantDataType(e.PointNumberFormatCode));
    c.DefineExtensions(P1TYPEREF, type, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions,
                       PositionRecordExtension);
}

void Check(P1_P1S1PositionRecordQualityDefinition &e, CheckContext &c) {
    const std::int32_t type = e.RecordTypeNumber;
    c.Use(P1TYPEREF, type);
    // Either unit may be left out, so a code of zero or below is not looked up.
    if (e.ErrorEllipseLinearUnitCode > 0) {
        c.Use(UNITREF, e.ErrorEllipseLinearUnitCode);
    }
    if (e.ErrorEllipseAngleUnitCode > 0) {
        c.Use(UNITREF, e.ErrorEllipseAngleUnitCode);
    }
    c.refs.CheckRange(e.ConfidenceLevel, 0, 100, "Confidence Level");
    // A type may have one record for its ellipses and another, without an angle unit, for its height error.
    c.types.PositionQualityLinearUnit.SetKeepingGiven(type, e.ErrorEllipseLinearUnitCode);
    // For example, a first record gives angle unit 3 and a second, for the height error, gives
    // none. The 3 has to survive the second record, or the azimuths would lose their type.
    c.types.PositionQualityAngleUnit.SetKeepingGiven(type, e.ErrorEllipseAngleUnitCode);
    c.DefineExtensions(P1TYPEREF_QUALITY, type, e.NumberOfAdditionalQualityMeasures,
                       e.AdditionalQualityMeasureDefinitions);
}

// Receiver types are numbered apart from position types: both may have a type 1, and their
// properties are kept in separate tables.
void Check(P1_R1ReceiverRecordTypeDefinition &e, CheckContext &c) {
    const std::int32_t type = e.RecordTypeNumber;
    c.Define(P1RXTYPEREF, type);
    c.Define(P1RXTYPEREF_QUALITY, type);
    c.Use(CRSREF, e.CRSNumberA);
    c.Use(CRSREF, e.CRSNumberB);
    c.UseIfGiven(CRSREF, e.CRSNumberC);
    c.Use(TRSREF, e.TRSNumber);
    c.Use(DATATYPEREF, e.PointNumberFormatCode);
    c.Use(DATATYPEREF, e.ReceiverGroupNumberFormatCode);
    // The limit is compared with the number of receivers found in each receiver record.
    c.refs.SetMaxReceiversPerRecord(type, e.MaximumReceiversPerLine);
    c.types.ReceiverRecordCRS.Set(type, 1, e.CRSNumberA);
    c.types.ReceiverRecordCRS.Set(type, 2, e.CRSNumberB);
    c.types.ReceiverRecordCRS.Set(type, 3, e.CRSNumberC);
    c.types.ReceiverRecordTRS.Set(type, e.TRSNumber);
    c.types.ReceiverRecordPointNumberType.Set(type, VariantDataType(e.PointNumberFormatCode));
    // The group definitions of the header already need this format, not just the data records.
    c.types.ReceiverRecordGroupNumberType.Set(type, VariantDataType(e.ReceiverGroupNumberFormatCode));
    c.DefineExtensions(P1RXTYPEREF, type, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions,
                       PositionRecordExtension);
}

void Check(P1_R1ReceiverRecordQualityDefinition &e, CheckContext &c) {
    const std::int32_t type = e.RecordTypeNumber;
    c.Use(P1RXTYPEREF, type);
    // Both units are looked up whatever their value, unlike in the position quality definition,
    // where they may be missing.
    c.Use(UNITREF, e.ErrorEllipseLinearUnitCode);
    c.Use(UNITREF, e.ErrorEllipseAngleUnitCode);
    c.types.ReceiverQualityLinearUnit.SetKeepingGiven(type, e.ErrorEllipseLinearUnitCode);
    c.types.ReceiverQualityAngleUnit.SetKeepingGiven(type, e.ErrorEllipseAngleUnitCode);
    c.DefineExtensions(P1RXTYPEREF_QUALITY, type, e.NumberOfAdditionalQualityMeasures,
                       e.AdditionalQualityMeasureDefinitions);
}

// The group number format is read from its table at once, so the R1 definition of this type has to
// come first.
void Check(P1_SeismicReceiverGroupDefinition &e, CheckContext &c) {
    c.Use(P1RXTYPEREF, e.RecordTypeNumber);
    c.DefineReceiverGroups(e.FirstGroupNumber, e.LastGroupNumber,
                           c.types.ReceiverRecordGroupNumberType.Get(e.RecordTypeNumber));
}

// The streamer and the receiver type may be defined further down in the header, so they are looked
// up in the second pass.
void Register(P1_SeismicReceiverGroupDefinition &e, CheckContext &c) {
    c.Use(OBJREF, e.StreamerReferenceNumber);
    c.Use(OBJREF, e.ReceiverTypeReferenceNumber);
    c.Use(OBJREF_RX, e.ReceiverTypeReferenceNumber);
}

void Check(P1_X1RelationRecordDefinition &e, CheckContext &c) {
    const std::int32_t type = e.RecordTypeNumber;
    // From this revision on a relation type has a number and links to a source and a receiver
    // type. CheckRelation follows these links and tests the same revision boundary, so the two
    // must change together.
    if (c.Revision() >= Px11Revision::Version11) {
        c.Define(P1RELTYPEREF, type);
        c.Use(P1TYPEREF, e.SourceRecordTypeNumber);
        c.Use(P1RXTYPEREF, e.ReceiverRecordTypeNumber);
        c.types.RelationSourceRecordType.Set(type, e.SourceRecordTypeNumber);
        c.types.RelationReceiverRecordType.Set(type, e.ReceiverRecordTypeNumber);
    }
    c.DefineExtensions(P1RELTYPEREF, type, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions);
}

// A perimeter has CRSs for A and B only, and the positions of its points are typed by them in the
// second pass.
void Check(P1_M1SurveyPerimeterDefinition &e, CheckContext &c) {
    const std::int32_t perimeter = e.PerimeterNumber;
    c.Define(PERIMREF, perimeter);
    c.Use(CRSREF, e.CRSNumberA);
    c.Use(CRSREF, e.CRSNumberB);
    c.types.SurveyPerimeterCRS.Set(perimeter, 1, e.CRSNumberA);
    c.types.SurveyPerimeterCRS.Set(perimeter, 2, e.CRSNumberB);
    c.DefineExtensions(PERIMREF, perimeter, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions,
                       PositionRecordExtension);
}

void Check(P1_M1SurveyPerimeterAttributes &e, CheckContext &c) {
    c.Use(PERIMREF, e.PerimeterNumbers);
    c.UseCode(PERIMATTREF, e.AttributeReferenceNumber, e.AttributeName);
    c.TypeAttribute(e.AttributeValue, e.AttributeUnits, e.AttributeUnitName);
}

// The data records carry just the type number and get their CRS and time system from the two
// tables filled here. The unit is looked up but not stored.
void Check(P1_D1CurrentPredictionRecordDefinition &e, CheckContext &c) {
    const std::int32_t type = e.CurrentRecordTypeNumber;
    c.Define(P1CURRENTTYPEREF, type);
    c.Use(CRSREF, e.CRSNumber);
    c.Use(TRSREF, e.TimeReference);
    c.Use(UNITREF, e.UnitCode);
    c.types.CurrentPredictionCRS.Set(type, e.CRSNumber);
    c.types.CurrentPredictionTRS.Set(type, e.TimeReference);
    c.DefineExtensions(P1CURRENTTYPEREF, type, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions);
}

void Check(P1_ProductionSystemAttributeRecord &e, CheckContext &c) {
    const std::int32_t type = e.AttributeRecordTypeNumber;
    c.Use(PRODSYSREF, e.SystemReferenceNumber);
    c.Use(PSATTTYPEREF, type);
    const VariantDataType pointNumberType = c.types.AttributeRecordPointNumberType.Get(type);
    e.AcquisitionPointNumber.SetDataType(pointNumberType);
    e.PreplotPointNumber.SetDataType(pointNumberType);
    c.TypeTimeByTRS(e.Time, c.types.AttributeRecordTRS.Get(type));
    c.Extensions(PSATTTYPEREF, type, e.AdditionalDataFields);
}

void Check(P1_CurrentPredictionDataRecord &e, CheckContext &c) {
    const std::int32_t type = e.CurrentRecordTypeNumber;
    c.Use(P1CURRENTTYPEREF, type);
    // The coordinate types come from the first two axes of this CRS. Its dimension is cut to the
    // record's two fields: 3 becomes min(3, 2) = 2, while 2 stays 2. The third place is filled
    // with an empty Variant.
    const std::int32_t crs = c.types.CurrentPredictionCRS.Get(type);
    e.Coordinate1.SetDataType(c.types.GetCRSCoordinateDataType(crs, 1));
    e.Coordinate2.SetDataType(c.types.GetCRSCoordinateDataType(crs, 2));
    // The record has no third coordinate, even where its CRS has one.
    c.refs.CheckCoordinates(std::min(c.types.CRSDimension.Get(crs), 2), {e.Coordinate1, {4, "CRS A Coordinate 1"}},
                            {e.Coordinate2, {5, "CRS A Coordinate 2"}}, {Variant(), {}});
    e.Time.SetDataType(c.types.TRSDataType.Get(c.types.CurrentPredictionTRS.Get(type)));
    c.Extensions(P1CURRENTTYPEREF, type, e.RecordExtensionFields);
}

void Check(P1_ShotEditsRecordDefinition &e, CheckContext &c) {
    CheckEdit(e, c);
    // Only codes that the file has to define itself are looked up. Which codes these are depends
    // on the revision.
    if (IsUserDefinedObjectType(e.ObjectTypeReferenceCode, c.Revision())) {
        c.Use(OBJTYPEREF, e.ObjectTypeReferenceCode);
    }
}

void Check(P1_ReceiverEditsRecord &e, CheckContext &c) {
    CheckEdit(e, c);
    if (IsUserDefinedObjectType(e.ObjectTypeReferenceCode, c.Revision())) {
        // The code of a receiver edit may be defined as an object type or as a receiver type, and
        // either will do.
        c.refs.CheckReferenceInEither(OBJTYPEREF, RXTYPEREF, e.ObjectTypeReferenceCode);
    }
    // Each end is tested by itself, so a record that gives just one group has that one checked.
    for (Variant *group : {&e.FromReceiverGroupNumber, &e.ToReceiverGroupNumber}) {
        if (group->IsSet()) {
            c.UseReceiverGroup(*group);
        }
    }
}

void Check(P1_SurveyPerimeterPositions &e, CheckContext &c) {
    c.Use(PERIMREF, e.PerimeterNumber);
    c.Extensions(PERIMREF, e.PerimeterNumber, e.RecordExtensionFields);
}

// The coordinates wait for the second pass because a perimeter may use a compound CRS, whose axes
// are not known before.
void Register(P1_SurveyPerimeterPositions &e, CheckContext &c) {
    c.TypeCoordinatesAB(e, c.types.SurveyPerimeterCRS, e.PerimeterNumber);
}

void Check(P1_PositionRecord &e, CheckContext &c) { CheckNodePosition(e, c); }

void Check(P1_FiredEnergySourcePositionRecord &e, CheckContext &c) { CheckNodePosition(e, c); }

void Check(std::vector<P1_ReceiverPositionRecord> &receivers, CheckContext &c) {
    // The list holds the receivers of one record and must not be empty, as `front` is undefined
    // then. The object, the record type and the time are taken from the first receiver for all.
    P1_ReceiverPositionRecord &first = receivers.front();
    const std::int32_t recordType = first.RecordTypeNumber;
    c.UseObject(first.ObjectReferenceNumber, first.ObjectShortName);
    c.Use(P1RXTYPEREF, recordType);
    // This has to come before the loop, which copies the types of the first receiver's A
    // coordinates to the others.
    TypeCoordinates(first, c, c.types.ReceiverRecordCRS);
    c.refs.CheckReceiversPerRecord(recordType, static_cast<std::int32_t>(receivers.size()));

    const VariantDataType pointNumberType = c.types.ReceiverRecordPointNumberType.Get(recordType);
    const VariantDataType timeType = c.types.TRSDataType.Get(c.types.ReceiverRecordTRS.Get(recordType));
    const VariantDataType groupNumberType = c.types.ReceiverRecordGroupNumberType.Get(recordType);
    for (P1_ReceiverPositionRecord &e : receivers) {
        e.AcquisitionPointNumber.SetDataType(pointNumberType);
        e.PreplotPointNumber.SetDataType(pointNumberType);
        e.ReceiverGroupNumber.SetDataType(groupNumberType);
        // The first receiver is also the first in the loop, so its time is already typed when the
        // others copy it.
        if (&e == &first) {
            c.TypeTime(e.Time, timeType);
        } else {
            e.Time = first.Time;
        }
        // The further receivers have coordinates A only, of the same types.
        e.CoordinateA1.SetDataType(first.CoordinateA1.GetDataType());
        e.CoordinateA2.SetDataType(first.CoordinateA2.GetDataType());
        e.CoordinateA3.SetDataType(first.CoordinateA3.GetDataType());
        // The record type is read from the receiver itself here, so the further receivers must
        // carry the number too.
        TypeErrorEllipse(e, c, c.types.ReceiverQualityLinearUnit, c.types.ReceiverQualityAngleUnit);
        c.Extensions(P1RXTYPEREF_QUALITY, recordType, e.AdditionalQualityMeasures);
        c.Extensions(P1RXTYPEREF, recordType, e.AdditionalDataFields);
    }
}

void Check(P1_ReceiverRelationRecord &e, CheckContext &c) {
    CheckRelation(e, c, {&e.SourceAcqPointNumber}, {&e.FromReceiverAcqPointNumber, &e.ToReceiverAcqPointNumber});
}

void Register(P1_ReceiverRelationRecord &e, CheckContext &c) {
    // As for positions, a source number without a name of its own is checked with an empty one.
    for (std::size_t i = 0; i < e.SourceRefNumbers.size(); ++i) {
        c.UseObject(e.SourceRefNumbers[i], i < e.SourceShortNames.size() ? e.SourceShortNames[i] : "");
    }
    UseReceiverType(e, c);
}

// The mirror image of the receiver relation: a range of sources and a single receiver point.
void Check(P1_SourceRelationRecord &e, CheckContext &c) {
    CheckRelation(e, c, {&e.FromSourceAcqPointNumber, &e.ToSourceAcqPointNumber}, {&e.ReceiverAcqPointNumber});
}

void Register(P1_SourceRelationRecord &e, CheckContext &c) {
    c.UseObject(e.SourceRefNumber, e.SourceShortName);
    UseReceiverType(e, c);
}

} // namespace Domain::Px11
