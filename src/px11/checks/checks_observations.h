#pragma once

#include "px11/checks/check_context.h"

/// What P2/11 files say in the header or in the data section, and what is checked alike in both.
namespace Domain::Px11 {

/// H2,5,4,0 and T2,5,4,2: later records find the observation's data type and time system.
void CheckObservationDefinition(auto &e, CheckContext &c) {
    using enum RefType;
    const std::int32_t number = e.ObservationIdentifier;
    c.Use(OBSTYPEREF, e.ObservationType);
    c.Use(OBSDATATYPE, e.ObservationSourceTypeFlag);
    c.Define(OBSID, number);
    c.Define(NON_POSITION_OBSID, number);
    c.refs.CheckOptionalReferenceInEither(GROUPREF, GUNREF, e.AtObjectSubItem);
    c.refs.CheckOptionalReferenceInEither(GROUPREF, GUNREF, e.ToObject1SubItem);
    c.refs.CheckOptionalReferenceInEither(GROUPREF, GUNREF, e.ToObject2SubItem);
    c.Use(UNITREF, e.MeasurementUnitCode);
    c.Use(TRSREF, e.TimeReferenceSystemCode);
    c.Use(SYSREF, e.PositioningSystemIdentifier);
    c.types.ObservationDataType.Set(number, c.types.UnitDataType.Get(e.MeasurementUnitCode));
    c.types.ObservationTRS.Set(number, e.TimeReferenceSystemCode);
    c.DefineExtensions(OBSID, number, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions,
                       ObservationDataExtension);
}

/// In a header these may be defined further down.
void CheckObservedObjects(auto &e, CheckContext &c) {
    using enum RefType;
    c.Use(OBJREF, e.AtObjectRefNumber);
    c.UseIfGiven(OBJREF, e.ToObject1RefNumber);
    c.UseIfGiven(OBJREF, e.ToObject2RefNumber);
    c.Use(OBSID, e.RelatedObservationIds);
}

/// H2,6,5,1 and T2,6,5,1.
void CheckReceiverRawData(auto &e, CheckContext &c) {
    using enum RefType;
    c.Use(SATSYSREF, e.SatSystemReferenceNumber);
    c.Use(RXREF, e.ReceiverNumber);
    c.Use(GNSSOBSID, e.RawDataReference);
    c.TypeTimeByTRS(e.TimeOfReceipt, c.types.GNSSTRS.Get(e.SatSystemReferenceNumber));
}

/// H2,6,6,2 and T2,6,6,2.
void CheckCorrectionRawData(auto &e, CheckContext &c) {
    using enum RefType;
    c.Use(CSREF, e.CorrectionSourceIdentifier);
    c.Use(CSRAWDATAREF, e.CorrectionSourceRawDataReference);
    c.TypeTimeByTRS(e.TimeOfReceipt, c.types.CorrectionSourceTRS.Get(e.CorrectionSourceIdentifier));
}

} // namespace Domain::Px11
