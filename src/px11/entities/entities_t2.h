/*
 * Lays out events, source firings, observations, positions, steering updates and raw data as
 * structs whose Fields templates pass each member to a visitor f in record order. Where a record
 * holds several items, f.Group() marks the place from which the fields repeat; each item becomes
 * an entity that also carries the fields before that mark. Reference numbers tie the data to
 * lines, sources, streamers and systems, and nothing here checks them. The observation definition
 * and the steering updates take their common fields from base templates. The aliases at the end
 * wrap the structs in PxRecordOf.
 */
#pragma once

#include "px11/entities/entities_p2_positioning.h"
#include "px11/entities/px11_entity.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// The records in the data section of a P2/11 file: events and everything that is measured.
namespace Domain::Px11 {

// One entity stands for one event. It has both an acquisition and a preplot pair of line and point
// number, and none of the four may be blank.
struct P2_GeneralEventData : EntityOf<RecordType::E2_1_0_0> {
    std::int32_t AcqLineReferenceNumber = NullInteger;
    std::int32_t PreplotLineReferenceNumber = NullInteger;
    Variant AcqPointNumber;
    Variant PreplotPointNumber;
    Variant Time;
    REF AdditionalDataFields;

    void Fields(auto &f) {
        f("Acq. Line Reference Number", AcqLineReferenceNumber);
        f("Preplot Line Reference Number", PreplotLineReferenceNumber);
        f("Acq. Point Number", AcqPointNumber);
        f("Preplot Point Number", PreplotPointNumber);
        f("Time", Time);
        f("Additional Data Fields", AdditionalDataFields, MayBeBlank);
    }
};

// Starts with the same four line and point numbers as P2_GeneralEventData, but spells the labels
// with "Acquisition" instead of "Acq.". The labels are passed to the visitor as they stand, so
// they should not be unified for looks.
struct P2_EventAttributeData : EntityOf<RecordType::E2_1_0_1> {
    std::int32_t AcquisitionLineReferenceNumber = NullInteger;
    std::int32_t PreplotLineReferenceNumber = NullInteger;
    Variant AcquisitionPointNumber;
    Variant PreplotPointNumber;
    std::int32_t IndexNumber = NullInteger;
    Variant Time;
    std::int32_t SystemReferenceNumber = NullInteger;
    // Says which kind of attribute record this is, so it has to be known before the values in
    // AdditionalDataFields can be understood.
    std::int32_t AttributeRecordTypeNumber = NullInteger;
    REF AdditionalDataFields;

    void Fields(auto &f) {
        f("Acquisition Line Reference Number", AcquisitionLineReferenceNumber);
        f("Preplot Line Reference Number", PreplotLineReferenceNumber);
        f("Acquisition Point Number", AcquisitionPointNumber);
        f("Preplot Point Number", PreplotPointNumber);
        f("Index Number", IndexNumber);
        f("Time", Time);
        f("System Reference Number", SystemReferenceNumber);
        f("Attribute Record Type Number", AttributeRecordTypeNumber);
        f("Additional Data Fields", AdditionalDataFields, MayBeBlank);
    }
};

/// One correction of a port.
struct P2_TidalCorrectionRealtimeCorrectionData : EntityOf<RecordType::T2_0_5_2> {
    std::int32_t PortNumber = NullInteger;
    Variant Time;
    double Correction = NullReal;
    REF AdditionalDataFields;

    void Fields(auto &f) {
        f("Port Number", PortNumber);
        // The port number is shared and the rest repeats. A record for port 3 with two corrections
        // gives two entities, both with port 3, each with its own time, correction and additional
        // fields.
        f.Group();
        f("Time", Time);
        f("Correction", Correction);
        f("Additional Data Fields", AdditionalDataFields, MayBeBlank);
    }
};

/// A line has a first value, which all its entities carry, and further ones at times relative to it: one per entity.
struct P2_AuxiliarySeismicChannelData : EntityOf<RecordType::T2_1_1_0> {
    std::int32_t RecordingSystemRefNumber = NullInteger;
    std::int32_t AuxiliaryGroupNumber = NullInteger;
    std::int32_t ChannelNumber = NullInteger;
    Variant TimeObserved;
    Variant DataValue;
    double RelativeTime = NullReal;
    Variant DataValue2;

    void Fields(auto &f) {
        f("Recording System Ref. Number", RecordingSystemRefNumber);
        f("Auxiliary Group Number", AuxiliaryGroupNumber, MayBeBlank);
        f("Channel Number", ChannelNumber);
        f("Time Observed", TimeObserved);
        f("Data Value", DataValue);
        // The five fields before this call occur once, the two after it once per further value. A
        // record with the pairs 0.002 and 7, 0.004 and 9 gives two entities that have the same
        // DataValue, while DataValue2 is 7 in one and 9 in the other. Code that collects the
        // samples of a channel must therefore take DataValue once per record and not once per
        // entity.
        f.Group();
        f("Relative Time", RelativeTime);
        f("Data Value 2", DataValue2);
    }
};

/// What the updates of steered objects have in common.
template <RecordType Type> struct SteeringUpdateEntityOf : EntityOf<Type> {
    Variant TimeOfUpdate;
    Variant AngularOffset;
    std::string DescriptionOfUpdate;

  protected:
    // The list is passed in by the derived struct, because its label and member differ between
    // streamers and sources. It is taken by a non-const reference so that the visitor can fill the
    // member itself; a copy would lose what was read.
    void UpdateFields(auto &f, std::string_view objectsName, std::vector<std::int32_t> &objects) {
        // One call covers the whole list, and the time, offset and description after it apply to
        // every object in it. An update of streamers 1, 2 and 3 is thus one entity, not three.
        f(objectsName, objects);
        f("Time of Update", TimeOfUpdate);
        f("Angular Offset", AngularOffset);
        f("Description of Update", DescriptionOfUpdate);
    }
};

struct P2_SteeredStreamerReferenceUpdate : SteeringUpdateEntityOf<RecordType::T2_1_1_2> {
    std::vector<std::int32_t> StreamerReferenceNumbers;

    void Fields(auto &f) { UpdateFields(f, "Streamer Reference Number", StreamerReferenceNumbers); }
};

// Has the same fields as P2_SteeredStreamerReferenceUpdate and differs in the record type alone.
// It needs to be a type of its own because the record type is part of the base.
struct P2_SteeredStreamerReferenceUpdatev2 : SteeringUpdateEntityOf<RecordType::T2_1_1_3> {
    std::vector<std::int32_t> StreamerReferenceNumbers;

    void Fields(auto &f) { UpdateFields(f, "Streamer Reference Number", StreamerReferenceNumbers); }
};

// Lists sources where the other two updates list streamers; the fields after the list are the
// same.
struct P2_SteeredSourceArrayReferenceUpdate : SteeringUpdateEntityOf<RecordType::T2_1_1_4> {
    std::vector<std::int32_t> SourceReferenceNumbers;

    void Fields(auto &f) { UpdateFields(f, "Source Reference Number", SourceReferenceNumbers); }
};

struct P2_SourceFiredEvent_SeismicRecordIdandLocalOffset : EntityOf<RecordType::T2_3_3_0> {
    std::int32_t SourceRefNumber = NullInteger;
    // Kept as text, so leading zeros and letters in the identifier are preserved.
    std::string SeismicRecordIdentifier;
    std::int32_t AcqLineReferenceNumber = NullInteger;
    std::int32_t PreplotLineReferenceNumber = NullInteger;
    Variant AcqPointNumber;
    Variant PreplotPointNumber;
    std::int32_t EventIndexNumber = NullInteger;
    Variant Time;
    // The three offsets are required, and the record has no additional data fields to follow them.
    double AcrossOffset = NullReal;
    double AlongOffset = NullReal;
    double AboveOffset = NullReal;

    void Fields(auto &f) {
        f("Source Ref. Number", SourceRefNumber);
        f("Seismic record identifier", SeismicRecordIdentifier);
        f("Acq. Line Reference Number", AcqLineReferenceNumber);
        f("Preplot Line Reference Number", PreplotLineReferenceNumber);
        f("Acq. Point Number", AcqPointNumber);
        f("Preplot Point Number", PreplotPointNumber);
        f("Event Index Number", EventIndexNumber);
        f("Time", Time);
        f("Across Offset", AcrossOffset);
        f("Along Offset", AlongOffset);
        f("Above Offset", AboveOffset);
    }
};

/// One gun of a source that fired.
struct P2_SourceFiredEventandGunFiringData : EntityOf<RecordType::T2_3_3_1> {
    std::int32_t SourceRefNumber = NullInteger;
    std::int32_t AcqLineReferenceNumber = NullInteger;
    std::int32_t PreplotLineReferenceNumber = NullInteger;
    Variant AcqPointNumber;
    Variant PreplotPointNumber;
    std::int32_t EventIndexNumber = NullInteger;
    Variant Time;
    std::int32_t GunNumber = NullInteger;
    // The three flags start as a space and not as a null character, so an entity that was not
    // filled still gives printable text.
    char GunMode = ' ';
    char DetectMode = ' ';
    char AutoFire = ' ';
    double StaticOffset = NullReal;
    double GunDelay = NullReal;
    double FireTime = NullReal;
    double Delta = NullReal;
    REF AdditionalDataFields;

    void Fields(auto &f) {
        f("Source Ref. Number", SourceRefNumber);
        f("Acq. Line Reference Number", AcqLineReferenceNumber);
        f("Preplot Line Reference Number", PreplotLineReferenceNumber);
        f("Acq. Point Number", AcqPointNumber);
        f("Preplot Point Number", PreplotPointNumber);
        f("Event Index Number", EventIndexNumber);
        f("Time", Time);
        // The seven fields before this call describe the shot, the nine after it one gun. Two guns
        // in a record give two entities with the same source, event and time. To count shots,
        // entities have to be brought together by those shared fields first.
        f.Group();
        f("Gun Number", GunNumber);
        f("Gun Mode", GunMode);
        f("Detect Mode", DetectMode);
        f("Auto Fire", AutoFire);
        f("Static Offset", StaticOffset);
        f("Gun Delay", GunDelay);
        f("Fire Time", FireTime);
        f("Delta", Delta);
        f("Additional Data Fields", AdditionalDataFields, MayBeBlank);
    }
};

struct P2_ObservationData : EntityOf<RecordType::T2_5_4_0> {
    std::int32_t ObservationIdentifier = NullInteger;
    Variant Observation;
    Variant TimeOfObservation;
    REF AdditionalDataFields;

    void Fields(auto &f) {
        // Called before any field, so nothing is shared: every observation in the record brings
        // its own identifier, value and time. One record can therefore mix different observations.
        f.Group();
        f("Observation Identifier", ObservationIdentifier);
        f("Observation", Observation);
        f("Time of observation", TimeOfObservation, MayBeBlank);
        f("Additional Data Fields", AdditionalDataFields, MayBeBlank);
    }
};

struct P2_ObservationParametersUpdate : EntityOf<RecordType::T2_5_4_1> {
    std::int32_t ObservationIdentifier = NullInteger;
    // The two member names end alike but mean different things: this one is the variable (C-O),
    // the next one the scale factor (C/O), as the labels in Fields show.
    double VariableCO = NullReal;
    double ScaleFactorCO = NullReal;
    double PropagationSpeed = NullReal;
    Variant TimeOfObservation;

    void Fields(auto &f) {
        f.Group();
        f("Observation Identifier", ObservationIdentifier);
        // These three parameters may be blank one by one, so an update can change a single one.
        // The identifier and the time are required, as they say what is updated and when.
        f("Variable (C-O)", VariableCO, MayBeBlank);
        f("Scale Factor (C/O)", ScaleFactorCO, MayBeBlank);
        f("Propagation Speed", PropagationSpeed, MayBeBlank);
        f("Time of observation", TimeOfObservation);
    }
};

// The field layout comes from ObservationDefinitionEntityOf; this struct adds the time at which
// the definition was made during the survey data.
struct P2_OnlineObservationDefinition : ObservationDefinitionEntityOf<RecordType::T2_5_4_2> {
    Variant TimeOfDefinition;

    void Fields(auto &f) {
        ObservationFields(f, 0);
        // Has to stand between the two calls to the base, since the extension fields close the
        // record. This is why the base offers its fields in two parts.
        f("Time of Definition", TimeOfDefinition);
        ExtensionFields(f, 0);
    }
};

struct P2_PositionData : EntityOf<RecordType::T2_5_5_0> {
    std::int32_t ObservationIdentifier = NullInteger;
    Variant Coordinate1, Coordinate2, Coordinate3;
    double ErrorEllipseSemiMajorAxis = NullReal;
    double ErrorEllipseSemiMinorAxis = NullReal;
    double ErrorEllipseAzimuth = NullReal;
    // Both lists lie in the middle of the record. Each is one named field and may be blank, so the
    // fields after them keep their place however many numbers a list has.
    std::vector<std::int32_t> SatellitesUsed;
    std::vector<std::int32_t> ReferenceStationsUsed;
    std::int32_t PositionCalculationMode = NullInteger;
    Variant TimeOfObservation;
    REF AdditionalDataFields;

    void Fields(auto &f) {
        f("Observation Identifier", ObservationIdentifier);
        f("Coordinate 1", Coordinate1);
        f("Coordinate 2", Coordinate2);
        f("Coordinate 3", Coordinate3, MayBeBlank);
        // The ellipse consists of three separate fields that may each be blank. Code that uses it
        // should make sure that both axes and the azimuth are present.
        f("Error Ellipse Semi-Major Axis", ErrorEllipseSemiMajorAxis, MayBeBlank);
        f("Error Ellipse Semi-Minor Axis", ErrorEllipseSemiMinorAxis, MayBeBlank);
        f("Error Ellipse Azimuth", ErrorEllipseAzimuth, MayBeBlank);
        f("Satellites used", SatellitesUsed, MayBeBlank);
        f("Reference stations used", ReferenceStationsUsed, MayBeBlank);
        f("Position calculation mode", PositionCalculationMode, MayBeBlank);
        f("Time of Observation", TimeOfObservation);
        f("Additional Data Fields", AdditionalDataFields, MayBeBlank);
    }
};

struct P2_GNSSReceiverRawData : EntityOf<RecordType::T2_6_5_1> {
    std::int32_t SatSystemReferenceNumber = NullInteger;
    std::int32_t ReceiverNumber = NullInteger;
    std::int32_t RawDataReference = NullInteger;
    Variant TimeOfReceipt;
    // Holds the message as it was received, without taking it apart. RawDataReference is the
    // number that points to the description of its format.
    std::string Data;

    void Fields(auto &f) {
        f("Sat System Reference Number", SatSystemReferenceNumber);
        f("Receiver number", ReceiverNumber);
        f("Raw Data Reference", RawDataReference);
        f("Time of Receipt", TimeOfReceipt);
        f("Data", Data);
    }
};

// Same layout as P2_GNSSReceiverRawData, but with one identifier for the origin where that record
// has a satellite system and a receiver number.
struct P2_CorrectionSourceRawData : EntityOf<RecordType::T2_6_6_2> {
    std::int32_t CorrectionSourceIdentifier = NullInteger;
    std::int32_t CorrectionSourceRawDataReference = NullInteger;
    Variant TimeOfReceipt;
    std::string Data;

    void Fields(auto &f) {
        f("Correction Source Identifier", CorrectionSourceIdentifier);
        f("Correction Source Raw Data Reference", CorrectionSourceRawDataReference);
        f("Time of Receipt", TimeOfReceipt);
        f("Data", Data);
    }
};

} // namespace Domain::Px11

namespace Domain {

using PxRecord_E2100 = PxRecordOf<Px11::P2_GeneralEventData>;
using PxRecord_E2101 = PxRecordOf<Px11::P2_EventAttributeData>;
using PxRecord_T2052 = PxRecordOf<Px11::P2_TidalCorrectionRealtimeCorrectionData>;
using PxRecord_T2110 = PxRecordOf<Px11::P2_AuxiliarySeismicChannelData>;
using PxRecord_T2112 = PxRecordOf<Px11::P2_SteeredStreamerReferenceUpdate>;
using PxRecord_T2113 = PxRecordOf<Px11::P2_SteeredStreamerReferenceUpdatev2>;
using PxRecord_T2114 = PxRecordOf<Px11::P2_SteeredSourceArrayReferenceUpdate>;
using PxRecord_T2330 = PxRecordOf<Px11::P2_SourceFiredEvent_SeismicRecordIdandLocalOffset>;
using PxRecord_T2331 = PxRecordOf<Px11::P2_SourceFiredEventandGunFiringData>;
using PxRecord_T2540 = PxRecordOf<Px11::P2_ObservationData>;
using PxRecord_T2541 = PxRecordOf<Px11::P2_ObservationParametersUpdate>;
using PxRecord_T2542 = PxRecordOf<Px11::P2_OnlineObservationDefinition>;
using PxRecord_T2550 = PxRecordOf<Px11::P2_PositionData>;
using PxRecord_T2651 = PxRecordOf<Px11::P2_GNSSReceiverRawData>;
using PxRecord_T2662 = PxRecordOf<Px11::P2_CorrectionSourceRawData>;

} // namespace Domain
