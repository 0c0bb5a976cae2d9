/*
 * Checks the P2/11 records for observation types, nodes, observations and GNSS equipment. A
 * definition puts its number into the context under a reference kind, and follow-up records look
 * it up there, so a definition has to be checked before the records that build on it. CRS and TRS
 * numbers are stored beside some of those numbers for later lookups. The Register functions give
 * coordinates their types and look up the objects and nodes that an observation or receiver is
 * attached to.
 */
#include "px11/checks/checks_observations.h"
#include "px11/checks/checks_p2.h"

namespace Domain::Px11 {

using enum RefType;

namespace {

// A node number is looked up under two kinds, so a number that is known as an object but was never
// defined as a node passes the first lookup and not the second.
void UseNode(std::int32_t node, CheckContext &c) {
    c.Use(OBJREF, node);
    c.Use(OBJREF_NODE, node);
}

} // namespace

void Check(P2_ObservationTypeDefinition &e, CheckContext &c) {
    c.UseCode(OBSTYPEREF, e.ObservationType, e.ObservationTypeName);
}

void Check(P2_PositioningSystemDefinition &e, CheckContext &c) { c.Define(SYSREF, e.PositioningSystemIdentifier); }

void Check(P2_NodeDefinition_fixedlocations &e, CheckContext &c) {
    c.Define(OBJREF, e.NodeNumber);
    c.Define(OBJREF_NODE, e.NodeNumber);
    c.refs.AddTextReference(OBJNAME, e.ShortName);
    c.refs.SetObjectName(e.NodeNumber, e.ShortName);
    c.Use(CRSREF, e.CRSNumber);
}

void Register(P2_NodeDefinition_fixedlocations &e, CheckContext &c) {
    c.TypeCoordinates(e.CRSNumber, e.Coordinate1, e.Coordinate2, e.Coordinate3);
}

void Check(P2_NodeDefinition_nonfixedlocations &e, CheckContext &c) {
    // Asked before anything is defined here, as the Define calls below would make the number
    // known. If 12 is already an object, it gains the node kind and its short name is compared
    // with the known one; otherwise 12 is defined under both kinds and its name is stored.
    const bool isObject = c.refs.CheckReference(OBJREF, e.NodeNumber, false);
    c.Define(OBJREF_NODE, e.NodeNumber);
    if (isObject) {
        c.refs.CheckObjectName(e.NodeNumber, e.ShortName);
    } else {
        c.Define(OBJREF, e.NodeNumber);
        c.refs.AddTextReference(OBJNAME, e.ShortName);
        c.refs.SetObjectName(e.NodeNumber, e.ShortName);
        // Only a new object is tied to the object it is located on; for a known one the field is
        // not looked at.
        c.Use(OBJREF, e.LocatedOnRefNumber);
    }
    c.Use(SYSREF, e.PositioningSystemIdentifiers);
}

void Check(P2_ObservationDefinition &e, CheckContext &c) {
    CheckObservationDefinition(e, c);
    c.refs.CheckPropagationSpeed(e.ObservationType, e.MeasurementUnitCode, e.PropagationSpeedUsed);
}

void Register(P2_ObservationDefinition &e, CheckContext &c) { CheckObservedObjects(e, c); }

void Check(P2_ObservationDefinitionAdditionalDefinition &e, CheckContext &c) {
    c.Use(OBSID, e.ObservationIdentifier);
    c.Use(UNITREF, e.UnitOfMeasure);
}

void Check(P2_DifferentialObservationfollowuprecord &e, CheckContext &c) {
    // The difference is itself an observation, so its own number must be defined like those of the
    // two observations it is formed from.
    c.Use(OBSID, e.DifferentialObservationIdentifier);
    c.Use(OBSID, e.Observation1Identifier);
    c.Use(OBSID, e.Observation2Identifier);
}

void Check(P2_CompositeRangefollowuprecord &e, CheckContext &c) { c.Use(OBSID, e.CompositeObservationIdentifier); }

void Register(P2_CompositeRangefollowuprecord &e, CheckContext &c) { UseNode(e.ToNodeIdentifier, c); }

void Check(P2_InstrumentCorrection &e, CheckContext &c) { c.Use(SYSREF, e.PositioningSystemIdentifier); }

void Register(P2_InstrumentCorrection &e, CheckContext &c) { UseNode(e.NodeIdentifier, c); }

void Check(P2_PositionObservationDefinition &e, CheckContext &c) {
    const std::int32_t number = e.ObservationIdentifier;
    c.Define(OBSID, number);
    // A second kind lets other records ask for a position observation in particular, while OBSID
    // covers observations in general.
    c.Define(POSITION_OBSID, number);
    c.Use(SYSREF, e.PositioningSystemIdentifier);
    c.Use(CRSREF, e.CRSNumber);
    c.Use(TRSREF, e.TRSNumber);
    c.Use(UNITREF, e.ErrorEllipseDistanceUnits);
    c.Use(UNITREF, e.ErrorEllipseAngleUnits);
    c.types.PositionObservationCRS.Set(number, e.CRSNumber);
    c.types.PositionObservationTRS.Set(number, e.TRSNumber);
    c.DefineExtensions(OBSID, number, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions,
                       PositionDataExtension);
}

void Register(P2_PositionObservationDefinition &e, CheckContext &c) {
    c.Use(OBJREF, e.AtObjectIdentifier);
    // With flag 1 the position is relative, so the object it relates to must be known too; with
    // another value that field is not looked at.
    if (e.RelativeOrAbsolutePositionFlag == 1) {
        c.Use(OBJREF, e.RelativeObjectIdentifier);
    }
}

void Check(P2_GNSSSystemDescription &e, CheckContext &c) { c.Define(SATSYSREF, e.SystemReferenceNumber); }

void Check(P2_DefinitionofDifferentialReferenceStations &e, CheckContext &c) {
    c.Use(SATSYSREF, e.SatSystemReferenceNumber);
    c.refs.AddReference(REFSTN, e.ReferenceStationNumber);
    c.Use(CRSREF, e.CRSNumber);
}

void Register(P2_DefinitionofDifferentialReferenceStations &e, CheckContext &c) {
    c.TypeCoordinates(e.CRSNumber, e.Coordinate1, e.Coordinate2, e.Coordinate3);
}

void Check(P2_GNSSReceiverDefinition &e, CheckContext &c) {
    c.Use(SATSYSREF, e.SatSystemReferenceNumber);
    c.Define(RXREF, e.ReceiverNumber);
}

void Register(P2_GNSSReceiverDefinition &e, CheckContext &c) { UseNode(e.AtNodeIdentifier, c); }

void Check(P2_GNSSReceiverRawDataRecordingDefinition &e, CheckContext &c) {
    c.Use(SATSYSREF, e.SatSystemReferenceNumber);
    c.Use(RXREF, e.ReceiverNumber);
    c.Use(TRSREF, e.TimeReferenceSystemCode);
    c.Define(GNSSOBSID, e.RawDataReference);
    // The time reference system is kept by satellite system and not by receiver, so recordings of
    // several receivers on system 1 share one entry.
    c.types.GNSSTRS.Set(e.SatSystemReferenceNumber, e.TimeReferenceSystemCode);
}

void Check(P2_GNSSReceiverRawDataHeader &e, CheckContext &c) { CheckReceiverRawData(e, c); }

void Check(P2_CorrectionSourceDefinition &e, CheckContext &c) {
    c.Define(CSREF, e.CorrectionSourceIdentifier);
    c.Use(CRSREF, e.CRSNumber);
    c.Use(TRSREF, e.TimeReferenceSystemNumber);
    c.types.CorrectionSourceTRS.Set(e.CorrectionSourceIdentifier, e.TimeReferenceSystemNumber);
}

void Register(P2_CorrectionSourceDefinition &e, CheckContext &c) {
    c.TypeCoordinates(e.CRSNumber, e.Coordinate1, e.Coordinate2, e.Coordinate3);
}

void Check(P2_CorrectionSourceRawDataRecordingDefinition &e, CheckContext &c) {
    c.Use(CSREF, e.CorrectionSourceIdentifier);
    c.Define(CSRAWDATAREF, e.CorrectionSourceRawDataReference);
}

void Check(P2_CorrectionSourceRawDataHeader &e, CheckContext &c) { CheckCorrectionRawData(e, c); }

} // namespace Domain::Px11
