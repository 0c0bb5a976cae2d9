/*
 * Checks the P2/11 records for vessels, steering, streamers and guns, and keeps what later records
 * need: the vessel of a streamer or source, and the types of steering offsets, gun volumes and
 * receiver group numbers. These types come from units, time reference systems and format codes, so
 * the records that define units and time systems have to be checked first. Object numbers are
 * looked up in Register, except in the source steering and USBL records, where Check does it.
 */
#include "px11/checks/checks_p2.h"

namespace Domain::Px11 {

using enum RefType;

void Register(P2_VesselReferencePointDefinition &e, CheckContext &c) { c.Use(OBJREF, e.VesselNumber); }

void Register(P2_SteeredPointDefinition &e, CheckContext &c) { c.Use(OBJREF, e.VesselNumber); }

void Register(P2_PivotPointDefinition &e, CheckContext &c) { c.Use(OBJREF, e.VesselNumber); }

void Register(P2_ShotReferencePointDefinition &e, CheckContext &c) {
    c.Use(OBJREF, e.VesselNumber);
    c.Use(OBJREF, e.ShotReferencePointNumbers);
}

void Check(P2_StreamerSteeringDefinition &e, CheckContext &c) {
    // Without streamers there is nothing to steer, so the unit code may be missing.
    if (!e.StreamerReferenceNumbers.empty()) {
        c.Use(UNITREF, e.AngularOffsetUnits);
    }
    // With vessel 1 and streamers 11 and 12, both 11 and 12 lead to vessel 1.
    for (const std::int32_t streamer : e.StreamerReferenceNumbers) {
        c.types.StreamerVessel.Set(streamer, e.VesselNumber);
    }
    // A unit code of 0 or less gives the type None without a lookup, since no unit stands behind
    // it.
    c.types.StreamerSteeringAngularOffsetType.Set(
        e.AngularOffsetUnits > 0 ? c.types.UnitDataType.Get(e.AngularOffsetUnits) : VariantDataType::None);
}

void Register(P2_StreamerSteeringDefinition &e, CheckContext &c) {
    c.Use(OBJREF, e.VesselNumber);
    c.Use(OBJREF, e.StreamerReferenceNumbers);
}

void Check(P2_SourceArraySteeringDefinition &e, CheckContext &c) {
    c.Use(OBJREF, e.VesselNumber);
    c.Use(OBJREF, e.SourceReferenceNumbers);
    c.Use(UNITREF, e.AngularOffsetUnits);
    for (const std::int32_t source : e.SourceReferenceNumbers) {
        c.types.StreamerVessel.Set(source, e.VesselNumber);
    }
    c.types.SourceSteeringAngularOffsetType.Set(c.types.UnitDataType.Get(e.AngularOffsetUnits));
}

void Check(P2_USBLSystemDefinition &e, CheckContext &c) {
    c.Use(OBJREF, e.VesselNumber);
    // The two alignment errors take values up to 2, the other flags up to 1; the text names the
    // field by its number in the record.
    c.refs.CheckRange(e.CorrectedForTurnAroundDelays, 0, 1, "Field 8");
    c.refs.CheckRange(e.CorrectedForRaypathRefraction, 0, 1, "Field 9");
    c.refs.CheckRange(e.CorrectedForVelocityOfPropagation, 0, 1, "Field 10");
    c.refs.CheckRange(e.CorrectedForHorizontalAlignmentError, 0, 2, "Field 11");
    c.refs.CheckRange(e.CorrectedForPitchAndRollAlignmentError, 0, 2, "Field 12");
    c.refs.CheckRange(e.CorrectedForPlatformHeaveMotion, 0, 1, "Field 13");
    c.refs.CheckRange(e.ReducedToVesselReferencePoint, 0, 1, "Field 14");
}

/// Positioning systems are defined further down, in H2,5,1,0.
void Register(P2_USBLSystemDefinition &e, CheckContext &c) { c.Use(SYSREF, e.USBLSystemIdentifier); }

void Check(P2_VesselTimeSystemDefinition &e, CheckContext &c) {
    c.Use(TRSREF, e.TRSNumber);
    c.types.SetVesselTRS(e.VesselNumber, e.TRSNumber);
}

void Register(P2_VesselTimeSystemDefinition &e, CheckContext &c) { c.Use(OBJREF, e.VesselNumber); }

void Check(P2_DefinitionofGeneralEventData &e, CheckContext &c) {
    c.Use(TRSREF, e.TRSNumber);
    c.types.GeneralEventDataTimeType.Set(c.types.TRSDataType.Get(e.TRSNumber));
    // The definition has no number of its own, so its extension fields are stored under the fixed
    // key 1.
    c.DefineExtensions(GeneralEventExtension, 1, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions,
                       ShotEventExtension);
}

void Check(std::vector<P2_StreamerComponentTypeDefinitions> &loads, CheckContext &c) {
    const P2_StreamerComponentTypeDefinitions &component = loads.front();
    c.Define(STRMCOMPREF, component.ComponentIdentifier);
    // The load unit is optional, and a code of 0 or less is not looked up, whereas the length unit
    // always is.
    if (component.LoadUnitCode > 0) {
        c.Use(UNITREF, component.LoadUnitCode);
    }
    c.Use(UNITREF, component.LengthUnitCode);
}

void Check(P2_ReceiverRecordTypeDefinition &e, CheckContext &c) {
    c.Use(DATATYPEREF, e.ReceiverGroupNumberFormatCode);
    // Kept for the check of the receiver groups, which reads it in revisions other than 1.0, so
    // this record must be checked before them.
    c.types.ReceiverGroupNumberType.Set(VariantDataType(e.ReceiverGroupNumberFormatCode));
}

void Check(P2_StreamerLayoutDefinition &e, CheckContext &c) { c.Use(STRMCOMPREF, e.ComponentIdentifiers); }

void Register(P2_StreamerLayoutDefinition &e, CheckContext &c) { c.Use(OBJREF, e.StreamerReferenceNumber); }

void Check(P2_SeismicReceiverGroupDefinitions &e, CheckContext &c) {
    // Version 1.0 has no record that tells how the groups are numbered.
    c.DefineReceiverGroups(e.FirstGroupNumber, e.LastGroupNumber,
                           c.Revision() == Px11Revision::Version10 ? VariantDataType::Integer
                                                                   : c.types.ReceiverGroupNumberType.Get());
}

void Register(P2_SeismicReceiverGroupDefinitions &e, CheckContext &c) {
    c.Use(OBJREF, e.StreamerReferenceNumber);
    c.Use(OBJREF, e.ReceiverTypeReferenceNumber);
    c.Use(OBJREF_RX, e.ReceiverTypeReferenceNumber);
}

void Check(P2_GunArrayDefinition &e, CheckContext &c) {
    const std::int32_t number = e.GunArrayReferenceNumber;
    c.Use(UNITREF, e.GunVolumeUnits);
    c.types.GunVolumeDataType.Set(number, c.types.UnitDataType.Get(e.GunVolumeUnits));
    c.DefineExtensions(OBJREF, number, e.NumberOfRecordExtensionFields, e.RecordExtensionFieldDefinitions);
}

void Register(P2_GunArrayDefinition &e, CheckContext &c) { c.Use(OBJREF, e.GunArrayReferenceNumber); }

void Check(P2_IndividualGunDefinition &e, CheckContext &c) {
    c.Define(GUNREF, e.GunReferenceNumber);
    // The path runs from the gun's location to its array and on to the array's volume type: if
    // location 301 belongs to array 30, the volume gets the type stored for 30. Both maps must be
    // filled before this check.
    const std::int32_t gunArray = c.types.GunArray.Get(e.GunLocationReferenceNumber);
    e.GunVolume.SetDataType(c.types.GunVolumeDataType.Get(gunArray));
}

void Register(P2_IndividualGunDefinition &e, CheckContext &c) { c.Use(OBJREF, e.GunLocationReferenceNumber); }

} // namespace Domain::Px11
