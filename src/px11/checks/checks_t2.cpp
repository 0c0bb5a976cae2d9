/*
 * Checks the records of the data section one at a time and gives their raw fields the data types
 * that the header defined. Each overload of Check hands the reference numbers of its record to the
 * context, then uses those same numbers to look up the type or time reference system of the
 * remaining fields. The header definitions therefore have to be in c.types and c.refs before a
 * record arrives here. The helpers in the unnamed namespace hold what several records share: point
 * numbers, fired sources and steering updates.
 */
#include "px11/checks/checks_t2.h"

#include "px11/checks/checks_observations.h"

namespace Domain::Px11 {

using enum RefType;

namespace {

/// A blank point number is a finding and becomes 0.
void TypePointNumber(Variant &number, VariantDataType type, std::string_view label, CheckContext &c) {
    // The type is set before HasValue is asked, since the answer is about the number as read in
    // that type. A text number has no numeric value, so being set is enough for it.
    number.SetDataType(type);
    if (number.HasValue() || (type == VariantDataType::Text && number.IsSet())) {
        return;
    }
    c.refs.CheckMandatoryReal(number.GetValue(), {c.PlaceOf(number).number, label});
    // Only an unset number is replaced. One that is set but has no value goes through the check
    // above as well, yet keeps its content.
    if (!number.IsSet()) {
        number = Variant(0.0, type);
    }
}

// Both numbers share the preplot type. The event attribute record does not come through here
// because its acquisition number has a type for each record type.
void TypePointNumbers(auto &e, CheckContext &c) {
    const VariantDataType type = c.types.PreplotPointNumberType.Get();
    TypePointNumber(e.AcqPointNumber, type, "Acquisition Point Number", c);
    TypePointNumber(e.PreplotPointNumber, type, "Preplot Point Number", c);
}

/// A source keeps the time of the vessel that tows it.
void CheckFiredSource(auto &e, CheckContext &c) {
    c.Use(OBJREF, e.SourceRefNumber);
    c.refs.CheckSourceObject(e.SourceRefNumber);
    c.Use(ACQREF, e.AcqLineReferenceNumber);
    c.Use(PREPLOTREF, e.PreplotLineReferenceNumber);
    TypePointNumbers(e, c);
    // The vessel is found by following the towing objects upwards from the source. If that leads
    // to no vessel, the lookup of the time reference system is made with object 0.
    c.TypeTimeByTRS(e.Time, c.types.GetVesselTRS(c.refs.FindVesselObject(e.SourceRefNumber)));
}

// All objects of one update share its time, so the first one decides which vessel's clock applies.
// The test for an empty list has to come before front(), which needs an element; without objects
// the default vessel is used.
void CheckSteeringUpdate(auto &e, const std::vector<std::int32_t> &objects, VariantDataType angularOffsetType,
                         CheckContext &c) {
    c.Use(OBJREF, objects);
    c.TypeTimeByTRS(e.TimeOfUpdate, objects.empty()
                                        ? c.types.GetDefaultVesselTRS()
                                        : c.types.GetVesselTRS(c.types.StreamerVessel.Get(objects.front())));
    e.AngularOffset.SetDataType(angularOffsetType);
}

} // namespace

void Check(P2_GeneralEventData &e, CheckContext &c) {
    c.Use(ACQREF, e.AcqLineReferenceNumber);
    c.Use(PREPLOTREF, e.PreplotLineReferenceNumber);
    TypePointNumbers(e, c);
    c.TypeTime(e.Time, c.types.GeneralEventDataTimeType.Get());
    // This record has no number that selects a set of extension fields, so they are looked up
    // under the fixed number 1.
    c.Extensions(GeneralEventExtension, 1, e.AdditionalDataFields);
}

void Check(P2_EventAttributeData &e, CheckContext &c) {
    // The record type selects three things: the reference itself, the type of the acquisition
    // point number and the definitions of the additional fields.
    const std::int32_t recordType = e.AttributeRecordTypeNumber;
    c.Use(ACQREF, e.AcquisitionLineReferenceNumber);
    c.Use(PREPLOTREF, e.PreplotLineReferenceNumber);
    c.Use(PRODSYSREF, e.SystemReferenceNumber);
    c.Use(PSATTTYPEREF, recordType);
    TypePointNumber(e.AcquisitionPointNumber, c.types.AttributeRecordPointNumberType.Get(recordType),
                    "Acquisition Point Number", c);
    TypePointNumber(e.PreplotPointNumber, c.types.PreplotPointNumberType.Get(), "Preplot Point Number", c);
    c.TypeTime(e.Time, c.types.GeneralEventDataTimeType.Get());
    c.Extensions(PSATTTYPEREF, recordType, e.AdditionalDataFields);
}

void Check(P2_TidalCorrectionRealtimeCorrectionData &e, CheckContext &c) {
    c.Use(TIDALREF, e.PortNumber);
    c.TypeTimeByTRS(e.Time, c.types.TidalPortTRS.Get(e.PortNumber));
    c.Extensions(TIDALREF, e.PortNumber, e.AdditionalDataFields);
}

void Check(P2_AuxiliarySeismicChannelData &e, CheckContext &c) {
    c.Use(PRODSYSREF, e.RecordingSystemRefNumber);
    c.UseIfGiven(AUXGROUPREF, e.AuxiliaryGroupNumber);
    c.Use(AUXREF, e.ChannelNumber);
    c.TypeTimeByTRS(e.TimeObserved, c.types.AuxChannelTRS.Get(e.ChannelNumber));
    // The channel has one data type, which holds for both values.
    const VariantDataType type = c.types.AuxChannelDataType.Get(e.ChannelNumber);
    e.DataValue.SetDataType(type);
    e.DataValue2.SetDataType(type);
}

void Check(P2_SteeredStreamerReferenceUpdate &e, CheckContext &c) {
    CheckSteeringUpdate(e, e.StreamerReferenceNumbers, c.types.StreamerSteeringAngularOffsetType.GetIfSet(), c);
}

void Check(P2_SteeredStreamerReferenceUpdatev2 &e, CheckContext &c) {
    CheckSteeringUpdate(e, e.StreamerReferenceNumbers, c.types.StreamerSteeringAngularOffsetType.GetIfSet(), c);
}

void Check(P2_SteeredSourceArrayReferenceUpdate &e, CheckContext &c) {
    CheckSteeringUpdate(e, e.SourceReferenceNumbers, c.types.SourceSteeringAngularOffsetType.GetIfSet(), c);
}

void Check(P2_SourceFiredEvent_SeismicRecordIdandLocalOffset &e, CheckContext &c) { CheckFiredSource(e, c); }

void Check(P2_SourceFiredEventandGunFiringData &e, CheckContext &c) {
    CheckFiredSource(e, c);
    c.Use(GUNREF, e.GunNumber);
    // The additional fields are those defined for the source object, not for the gun.
    c.Extensions(OBJREF, e.SourceRefNumber, e.AdditionalDataFields);
}

void Check(std::vector<P2_ObservationData> &observations, CheckContext &c) {
    for (P2_ObservationData &e : observations) {
        const std::int32_t number = e.ObservationIdentifier;
        c.Use(OBSID, number);
        // The number is checked against two kinds: that it is an observation and that it is not
        // one of a position. Position records use POSITION_OBSID in its place.
        c.Use(NON_POSITION_OBSID, number);
        e.Observation.SetDataType(c.types.ObservationDataType.Get(number));
        if (e.TimeOfObservation.IsSet()) {
            c.TypeTimeByTRS(e.TimeOfObservation, c.types.ObservationTRS.Get(number));
        } else {
            // The first observation was typed in the first round, so the copy carries its data
            // type too and needs no typing by its own time reference system. If the first has no
            // time either, it is assigned to itself and the later ones without a time stay unset.
            e.TimeOfObservation = observations.front().TimeOfObservation;
        }
        c.Extensions(OBSID, number, e.AdditionalDataFields);
    }
}

void Check(P2_ObservationParametersUpdate &e, CheckContext &c) {
    c.Use(OBSID, e.ObservationIdentifier);
    c.TypeTimeByTRS(e.TimeOfObservation, c.types.ObservationTRS.Get(e.ObservationIdentifier));
}

void Check(P2_OnlineObservationDefinition &e, CheckContext &c) {
    CheckObservedObjects(e, c);
    CheckObservationDefinition(e, c);
    // This record brings its own time reference system, so nothing is looked up by observation
    // number.
    c.TypeTimeByTRS(e.TimeOfDefinition, e.TimeReferenceSystemCode);
}

void Check(P2_PositionData &e, CheckContext &c) {
    const std::int32_t number = e.ObservationIdentifier;
    c.Use(OBSID, number);
    c.Use(POSITION_OBSID, number);
    c.Use(REFSTN, e.ReferenceStationsUsed);
    c.TypeTimeByTRS(e.TimeOfObservation, c.types.PositionObservationTRS.Get(number));
    c.TypeCoordinates(c.types.PositionObservationCRS.Get(number), e.Coordinate1, e.Coordinate2, e.Coordinate3);
    c.Extensions(OBSID, number, e.AdditionalDataFields);
}

void Check(P2_GNSSReceiverRawData &e, CheckContext &c) { CheckReceiverRawData(e, c); }

void Check(P2_CorrectionSourceRawData &e, CheckContext &c) { CheckCorrectionRawData(e, c); }

} // namespace Domain::Px11
