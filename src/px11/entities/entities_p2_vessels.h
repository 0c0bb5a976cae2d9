#pragma once

#include "px11/entities/px11_entity.h"

#include <cstdint>
#include <string>
#include <vector>

/// The P2/11 header records of vessels and of what they tow: reference points, steering, streamers and guns.
namespace Domain::Px11 {

struct P2_VesselReferencePointDefinition : EntityOf<RecordType::H2_1_0_0> {
    std::int32_t VesselNumber = NullInteger;
    std::string DescriptionOfNavigationReferencePoint;
    std::int32_t VerticalReferenceLevel = NullInteger;
    std::string DescriptionOfVerticalReferenceLevel;
    double HeightOfVRLAboveSeaLevel = NullReal;
    App::DateTime DateOfDeltaDraftMeasurement;
    std::string DescriptionOfDeltaDraftMeasurement;

    void Fields(auto &f) {
        f("Vessel Number", VesselNumber);
        f("Description of Navigation Reference Point", DescriptionOfNavigationReferencePoint);
        f("Vertical Reference Level (VRL)", VerticalReferenceLevel);
        f("Description of Vertical Reference Level", DescriptionOfVerticalReferenceLevel);
        f("Height of VRL above sea level (Delta Draft)", HeightOfVRLAboveSeaLevel, MayBeBlank);
        f("Date of Delta Draft Measurement", DateOfDeltaDraftMeasurement, MayBeBlank);
        f("Description of Delta Draft Measurement", DescriptionOfDeltaDraftMeasurement, MayBeBlank);
    }
};

struct P2_SteeredPointDefinition : EntityOf<RecordType::H2_1_1_0> {
    std::int32_t VesselNumber = NullInteger;
    std::string DescriptionOfSteeredPoint;

    void Fields(auto &f) {
        f("Vessel Number", VesselNumber);
        f("Description of steered point", DescriptionOfSteeredPoint);
    }
};

struct P2_PivotPointDefinition : EntityOf<RecordType::H2_1_1_1> {
    std::int32_t VesselNumber = NullInteger;
    double AcrossOffset = NullReal;
    double AlongOffset = NullReal;
    double AboveOffset = NullReal;
    std::string DescriptionOfPivotPoint;

    void Fields(auto &f) {
        f("Vessel Number", VesselNumber);
        f("Across Offset", AcrossOffset);
        f("Along Offset", AlongOffset);
        f("Above Offset", AboveOffset);
        f("Description of pivot point", DescriptionOfPivotPoint);
    }
};

struct P2_ShotReferencePointDefinition : EntityOf<RecordType::H2_1_1_2> {
    std::int32_t VesselNumber = NullInteger;
    std::vector<std::int32_t> ShotReferencePointNumbers;
    std::string DescriptionOfShotReferencePoint;

    void Fields(auto &f) {
        f("Vessel Number", VesselNumber);
        f("Shot Reference Point Number", ShotReferencePointNumbers, MayBeBlank);
        f("Description of shot reference point", DescriptionOfShotReferencePoint);
    }
};

struct P2_StreamerSteeringDefinition : EntityOf<RecordType::H2_1_1_3> {
    std::int32_t VesselNumber = NullInteger;
    std::vector<std::int32_t> StreamerReferenceNumbers;
    std::int32_t AngularOffsetUnits = NullInteger;
    std::string StreamerSteeringStrategyDescription;

    void Fields(auto &f) {
        f("Vessel Number", VesselNumber);
        f("Streamer Reference Number", StreamerReferenceNumbers, MayBeBlank);
        f("Angular Offset Units", AngularOffsetUnits, MayBeBlank);
        f("Streamer Steering Strategy Description", StreamerSteeringStrategyDescription);
    }
};

struct P2_SourceArraySteeringDefinition : EntityOf<RecordType::H2_1_1_4> {
    std::int32_t VesselNumber = NullInteger;
    std::vector<std::int32_t> SourceReferenceNumbers;
    std::int32_t AngularOffsetUnits = NullInteger;
    std::string SourceSteeringStrategyDescription;

    void Fields(auto &f) {
        f("Vessel Number", VesselNumber);
        f("Source Reference Number", SourceReferenceNumbers, MayBeBlank);
        f("Angular Offset Units", AngularOffsetUnits);
        f("Source Steering Strategy Description", SourceSteeringStrategyDescription);
    }
};

struct P2_USBLSystemDefinition : EntityOf<RecordType::H2_1_1_5> {
    std::int32_t VesselNumber = NullInteger;
    std::string USBLSystemDescription;
    std::int32_t USBLSystemIdentifier = NullInteger;
    std::int32_t CorrectedForTurnAroundDelays = NullInteger;
    std::int32_t CorrectedForRaypathRefraction = NullInteger;
    std::int32_t CorrectedForVelocityOfPropagation = NullInteger;
    std::int32_t CorrectedForHorizontalAlignmentError = NullInteger;
    std::int32_t CorrectedForPitchAndRollAlignmentError = NullInteger;
    std::int32_t CorrectedForPlatformHeaveMotion = NullInteger;
    std::int32_t ReducedToVesselReferencePoint = NullInteger;
    std::string AdditionalInformation;

    void Fields(auto &f) {
        f("Vessel Number", VesselNumber);
        f("USBL System Description", USBLSystemDescription);
        f("USBL System Identifier", USBLSystemIdentifier);
        f("Recorded data are corrected for turn-around delays", CorrectedForTurnAroundDelays);
        f("Recorded data are corrected for raypath refraction", CorrectedForRaypathRefraction);
        f("Recorded data are corrected for velocity of propagation", CorrectedForVelocityOfPropagation);
        f("Recorded data are corrected for horizontal alignment error", CorrectedForHorizontalAlignmentError);
        f("Recorded data are corrected for pitch and roll alignment error", CorrectedForPitchAndRollAlignmentError);
        f("Recorded data are corrected for USBL platform dynamic heave motion", CorrectedForPlatformHeaveMotion);
        f("Recorded data are reduced to vessel's reference point", ReducedToVesselReferencePoint);
        f("Additional Information", AdditionalInformation);
    }
};

struct P2_VesselTimeSystemDefinition : EntityOf<RecordType::H2_1_2_0> {
    std::int32_t VesselNumber = NullInteger;
    std::int32_t TRSNumber = NullInteger;

    void Fields(auto &f) {
        f("Vessel Number", VesselNumber);
        f("TRS Number", TRSNumber);
    }
};

struct P2_DefinitionofGeneralEventData : EntityOf<RecordType::H2_1_3_0> {
    std::int32_t TRSNumber = NullInteger;
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f("TRS Number", TRSNumber);
        f("Number of Record Extension Fields Recorded Per E2,1,0,0 record", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

/// A type of component with its length at one load.
struct P2_StreamerComponentTypeDefinitions : EntityOf<RecordType::H2_2_0_0> {
    std::int32_t ComponentIdentifier = NullInteger;
    std::string ComponentName;
    std::int32_t NumberOfReceivers = NullInteger;
    double OffsetToCentreOfFirstGroup = NullReal;
    std::int32_t LoadUnitCode = NullInteger;
    std::int32_t LengthUnitCode = NullInteger;
    double StretchFactor = NullReal;
    double NominalLoad = NullReal;
    double LengthAtLoad = NullReal;
    double Load = NullReal;

    void Fields(auto &f) {
        f("Component Identifier", ComponentIdentifier);
        f("Component Name", ComponentName);
        f("Number of Receivers", NumberOfReceivers, MayBeBlank);
        f("Offset from Start of Component to Centre of First Group", OffsetToCentreOfFirstGroup, MayBeBlank);
        f("Load Unit Code", LoadUnitCode, MayBeBlank);
        f("Length Unit Code", LengthUnitCode);
        f("Stretch Factor", StretchFactor, MayBeBlank);
        f("Nominal Load", NominalLoad, MayBeBlank);
        f.Group();
        f("Length at Load", LengthAtLoad);
        f("Load", Load, MayBeBlank);
    }
};

struct P2_ReceiverRecordTypeDefinition : EntityOf<RecordType::H2_2_0_1> {
    std::string ReceiverRecordTypeDefinition;
    std::int32_t ReceiverGroupNumberFormatCode = NullInteger;

    void Fields(auto &f) {
        f("Receiver Record Type Definition", ReceiverRecordTypeDefinition);
        f("Receiver Group Number Format Code", ReceiverGroupNumberFormatCode);
    }
};

struct P2_StreamerLayoutDefinition : EntityOf<RecordType::H2_2_1_0> {
    std::int32_t StreamerReferenceNumber = NullInteger;
    double LocalOffsetOfFirstComponent = NullReal;
    std::vector<std::int32_t> ComponentIdentifiers;

    void Fields(auto &f) {
        f("Streamer reference number", StreamerReferenceNumber);
        f("Local offset of beginning of first component", LocalOffsetOfFirstComponent);
        f("Component Identifier", ComponentIdentifiers);
    }
};

/// One section of a streamer in which the receiver groups are evenly spaced.
struct P2_SeismicReceiverGroupDefinitions : EntityOf<RecordType::H2_2_2_0> {
    std::int32_t StreamerReferenceNumber = NullInteger;
    Variant FirstGroupNumber;
    double FirstGroupAcrossOffset = NullReal;
    double FirstGroupAlongOffset = NullReal;
    double FirstGroupAboveOffset = NullReal;
    Variant LastGroupNumber;
    double LastGroupAcrossOffset = NullReal;
    double LastGroupAlongOffset = NullReal;
    double LastGroupAboveOffset = NullReal;
    std::int32_t NumberOfGroupsInSection = NullInteger;
    std::vector<double> DistancesBetweenGroupCentres;
    std::int32_t ReceiverTypeReferenceNumber = NullInteger;

    void Fields(auto &f) {
        f("Streamer reference number", StreamerReferenceNumber);
        f.Group();
        f("Group number of first seismic receiver group in regular section", FirstGroupNumber);
        f("Across Offset of centre of first receiver group", FirstGroupAcrossOffset);
        f("Along Offset of centre of first receiver group", FirstGroupAlongOffset);
        f("Above Offset of centre of first receiver group", FirstGroupAboveOffset);
        f("Group number of last seismic receiver group in regular section", LastGroupNumber);
        f("Across Offset of centre of last receiver group", LastGroupAcrossOffset);
        f("Along Offset of centre of last receiver group", LastGroupAlongOffset);
        f("Above Offset of centre of last receiver group", LastGroupAboveOffset);
        f("Number of seismic receiver groups in section", NumberOfGroupsInSection);
        f("Distance between centres of receiver groups", DistancesBetweenGroupCentres);
        f("Receiver Type Reference Number", ReceiverTypeReferenceNumber);
    }
};

struct P2_GunArrayDefinition : EntityOf<RecordType::H2_3_0_0> {
    std::int32_t GunArrayReferenceNumber = NullInteger;
    std::int32_t GunVolumeUnits = NullInteger;
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f("Gun array reference number", GunArrayReferenceNumber);
        f("Gun Volume Units", GunVolumeUnits);
        f("Number of Record Extension Fields Recorded", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

/// One gun of a location.
struct P2_IndividualGunDefinition : EntityOf<RecordType::H2_3_1_0> {
    std::int32_t GunLocationReferenceNumber = NullInteger;
    std::int32_t GunReferenceNumber = NullInteger;
    std::string GunSerialNumber;
    double AcrossOffset = NullReal;
    double AlongOffset = NullReal;
    double AboveOffset = NullReal;
    Variant GunVolume;

    void Fields(auto &f) {
        f("Gun Location Reference Number", GunLocationReferenceNumber);
        f.Group();
        f("Gun reference number", GunReferenceNumber);
        f("Gun Serial Number", GunSerialNumber, MayBeBlank);
        f("Across Offset", AcrossOffset);
        f("Along Offset", AlongOffset);
        f("Above Offset", AboveOffset);
        f("Gun volume", GunVolume);
    }
};

} // namespace Domain::Px11

namespace Domain {

using PxRecord_H2100 = PxRecordOf<Px11::P2_VesselReferencePointDefinition>;
using PxRecord_H2110 = PxRecordOf<Px11::P2_SteeredPointDefinition>;
using PxRecord_H2111 = PxRecordOf<Px11::P2_PivotPointDefinition>;
using PxRecord_H2112 = PxRecordOf<Px11::P2_ShotReferencePointDefinition>;
using PxRecord_H2113 = PxRecordOf<Px11::P2_StreamerSteeringDefinition>;
using PxRecord_H2114 = PxRecordOf<Px11::P2_SourceArraySteeringDefinition>;
using PxRecord_H2115 = PxRecordOf<Px11::P2_USBLSystemDefinition>;
using PxRecord_H2120 = PxRecordOf<Px11::P2_VesselTimeSystemDefinition>;
using PxRecord_H2130 = PxRecordOf<Px11::P2_DefinitionofGeneralEventData>;
using PxRecord_H2200 = PxRecordOf<Px11::P2_StreamerComponentTypeDefinitions>;
using PxRecord_H2201 = PxRecordOf<Px11::P2_ReceiverRecordTypeDefinition>;
using PxRecord_H2210 = PxRecordOf<Px11::P2_StreamerLayoutDefinition>;
using PxRecord_H2220 = PxRecordOf<Px11::P2_SeismicReceiverGroupDefinitions>;
using PxRecord_H2300 = PxRecordOf<Px11::P2_GunArrayDefinition>;
using PxRecord_H2310 = PxRecordOf<Px11::P2_IndividualGunDefinition>;

} // namespace Domain
