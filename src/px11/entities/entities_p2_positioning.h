#pragma once

#include "px11/entities/px11_entity.h"

#include <cstdint>
#include <string>
#include <vector>

/// The P2/11 header records of nodes, observations and GNSS systems.
namespace Domain::Px11 {

struct P2_ObservationTypeDefinition : EntityOf<RecordType::H2_5_0_0> {
    std::int32_t ObservationType = NullInteger;
    std::string ObservationTypeName;
    std::string ObservationTypeDescription;

    void Fields(auto &f) {
        f("Observation Type", ObservationType);
        f("Observation Type Name", ObservationTypeName);
        f("Description", ObservationTypeDescription);
    }
};

struct P2_PositioningSystemDefinition : EntityOf<RecordType::H2_5_1_0> {
    std::int32_t PositioningSystemIdentifier = NullInteger;
    std::string PositioningSystemDescription;

    void Fields(auto &f) {
        f("Positioning system identifier", PositioningSystemIdentifier);
        f("Positioning system description", PositioningSystemDescription);
    }
};

struct P2_NodeDefinition_fixedlocations : EntityOf<RecordType::H2_5_2_0> {
    std::int32_t NodeNumber = NullInteger;
    std::string Name;
    std::string ShortName;
    std::int32_t CRSNumber = NullInteger;
    Variant Coordinate1, Coordinate2, Coordinate3;
    double CoordinateEpoch = NullReal;

    void Fields(auto &f) {
        f("Node Number", NodeNumber);
        f("Name", Name);
        f("Short Name", ShortName);
        f("CRS Number", CRSNumber);
        f("Coordinate 1", Coordinate1);
        f("Coordinate 2", Coordinate2);
        f("Coordinate 3", Coordinate3);
        if (f.revision >= Px11Revision::Version20) {
            f("Coordinate Epoch", CoordinateEpoch, MayBeBlank);
        }
    }
};

struct P2_NodeDefinition_nonfixedlocations : EntityOf<RecordType::H2_5_3_0> {
    std::int32_t NodeNumber = NullInteger;
    std::string Name;
    std::string ShortName;
    std::string SerialNumber;
    std::int32_t LocatedOnRefNumber = NullInteger;
    double AcrossOffset = NullReal;
    double AlongOffset = NullReal;
    double AboveOffset = NullReal;
    std::int32_t NodeType = NullInteger;
    std::vector<std::int32_t> PositioningSystemIdentifiers;
    std::int32_t NodeReceiverTypeReferenceNumber = NullInteger;

    void Fields(auto &f) {
        f("Node number", NodeNumber);
        f("Name", Name);
        f("Short Name", ShortName);
        f("Serial Number", SerialNumber, MayBeBlank);
        f("Located on: ref. Number", LocatedOnRefNumber);
        f("Across Offset", AcrossOffset);
        f("Along Offset", AlongOffset);
        f("Above Offset", AboveOffset);
        f("Node Type", NodeType);
        f("Positioning system identifier", PositioningSystemIdentifiers, MayBeBlank);
        if (f.revision >= Px11Revision::Version20) {
            f("Reference Number of Node's Receiver Type", NodeReceiverTypeReferenceNumber, MayBeBlank);
        }
    }
};

/// What an observation is, told in the header or while recording.
template <RecordType Type> struct ObservationDefinitionEntityOf : EntityOf<Type> {
    std::int32_t ObservationType = NullInteger;
    std::int32_t ObservationTypeFlag = NullInteger;
    std::int32_t ObservationSourceTypeFlag = NullInteger;
    std::int32_t ObservationIdentifier = NullInteger;
    std::string ObservationDescription;
    std::int32_t AtObjectRefNumber = NullInteger;
    std::int32_t AtObjectSubItem = NullInteger;
    std::int32_t ToObject1RefNumber = NullInteger;
    std::int32_t ToObject1SubItem = NullInteger;
    std::int32_t ToObject2RefNumber = NullInteger;
    std::int32_t ToObject2SubItem = NullInteger;
    std::int32_t MeasurementUnitCode = NullInteger;
    std::int32_t TimeReferenceSystemCode = NullInteger;
    std::int32_t PositioningSystemIdentifier = NullInteger;
    double PropagationSpeedUsed = NullReal;
    double CalibratedPropagationSpeed = NullReal;
    double ScaleFactor = NullReal;
    double FixedSystemCO = NullReal;
    double VariableCO = NullReal;
    double AprioriStandardDeviation = NullReal;
    std::vector<std::int32_t> RelatedObservationIds;
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

  protected:
    void ObservationFields(auto &f, unsigned typeFlagOptions) {
        f("Observation Type", ObservationType);
        f("Observation Type Flag", ObservationTypeFlag, typeFlagOptions);
        f("Observation Source Type Flag", ObservationSourceTypeFlag);
        f("Observation Identifier", ObservationIdentifier);
        f("Observation Description", ObservationDescription);
        f("At Object Ref. Number", AtObjectRefNumber);
        f("At Object Sub Item", AtObjectSubItem, MayBeBlank);
        f("To Object #1 Ref. Number", ToObject1RefNumber, MayBeBlank);
        f("To Object #1 Sub Item", ToObject1SubItem, MayBeBlank);
        f("To Object #2 Ref. Number", ToObject2RefNumber, MayBeBlank);
        f("To Object #2 Sub Item", ToObject2SubItem, MayBeBlank);
        f("Measurement Unit Code", MeasurementUnitCode);
        f("Time Reference System Code", TimeReferenceSystemCode);
        f("Positioning system identifier", PositioningSystemIdentifier);
        f("Propagation Speed used", PropagationSpeedUsed, MayBeBlank);
        f("Calibrated Propagation Speed", CalibratedPropagationSpeed, MayBeBlank);
        f("Scale factor", ScaleFactor);
        f("Fixed system (C-O)", FixedSystemCO);
        f("Variable (C-O)", VariableCO);
        f("A priori standard deviation", AprioriStandardDeviation);
        f("Related Observation Ids", RelatedObservationIds, MayBeBlank);
    }
    void ExtensionFields(auto &f, unsigned options) {
        f("Number of Record Extension Fields Recorded Per Observation Record", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, options);
    }
};

struct P2_ObservationDefinition : ObservationDefinitionEntityOf<RecordType::H2_5_4_0> {
    void Fields(auto &f) {
        ObservationFields(f, MayBeBlank);
        ExtensionFields(f, MayBeBlank);
    }
};

struct P2_ObservationDefinitionAdditionalDefinition : EntityOf<RecordType::H2_5_4_1> {
    std::int32_t ObservationIdentifier = NullInteger;
    double LanewidthOnBaselineOrFrequency = NullReal;
    std::int32_t UnitOfMeasure = NullInteger;
    std::int32_t LanewidthOrFrequency = NullInteger;

    void Fields(auto &f) {
        f("Observation Identifier", ObservationIdentifier);
        f("Lanewidth on baseline or frequency", LanewidthOnBaselineOrFrequency);
        f("Unit of Measure", UnitOfMeasure);
        f("Lanewidth or frequency?", LanewidthOrFrequency);
    }
};

struct P2_DifferentialObservationfollowuprecord : EntityOf<RecordType::H2_5_4_2> {
    std::int32_t DifferentialObservationIdentifier = NullInteger;
    std::int32_t Observation1Identifier = NullInteger;
    std::int32_t Observation2Identifier = NullInteger;
    std::string DifferentialObservationDescription;

    void Fields(auto &f) {
        f("Differential observation identifier", DifferentialObservationIdentifier);
        f("Observation 1 identifier", Observation1Identifier);
        f("Observation 2 identifier", Observation2Identifier);
        f("Differential observation description", DifferentialObservationDescription);
    }
};

struct P2_CompositeRangefollowuprecord : EntityOf<RecordType::H2_5_4_3> {
    std::int32_t CompositeObservationIdentifier = NullInteger;
    std::int32_t ToNodeIdentifier = NullInteger;
    std::int32_t AdditionOrSubtraction = NullInteger;

    void Fields(auto &f) {
        f("Composite Observation identifier", CompositeObservationIdentifier);
        f("To Node identifier", ToNodeIdentifier);
        f("Positive (addition) or negative (subtraction)?", AdditionOrSubtraction);
    }
};

struct P2_InstrumentCorrection : EntityOf<RecordType::H2_5_4_4> {
    std::int32_t NodeIdentifier = NullInteger;
    std::int32_t PositioningSystemIdentifier = NullInteger;
    double InstrumentCorrection = NullReal;
    std::string InstrumentDescription;

    void Fields(auto &f) {
        f("Node identifier", NodeIdentifier);
        f("Positioning system identifier", PositioningSystemIdentifier);
        f("Instrument correction", InstrumentCorrection);
        f("Instrument description (serial number, etc)", InstrumentDescription);
    }
};

struct P2_PositionObservationDefinition : EntityOf<RecordType::H2_5_5_0> {
    std::int32_t PositionObservationType = NullInteger;
    std::int32_t ObservationIdentifier = NullInteger;
    std::string ObservationDescription;
    std::int32_t AtObjectIdentifier = NullInteger;
    std::int32_t RelativeOrAbsolutePositionFlag = NullInteger;
    std::int32_t RelativeObjectIdentifier = NullInteger;
    std::int32_t PositioningSystemIdentifier = NullInteger;
    std::int32_t CRSNumber = NullInteger;
    std::int32_t TRSNumber = NullInteger;
    double ConfidenceLevel = NullReal;
    std::string AdditionalQualityInformation;
    std::int32_t ErrorEllipseDistanceUnits = NullInteger;
    std::int32_t ErrorEllipseAngleUnits = NullInteger;
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f("Position Observation Type", PositionObservationType);
        f("Observation Identifier", ObservationIdentifier);
        f("Observation Description", ObservationDescription);
        f("At Object identifier", AtObjectIdentifier);
        f("Relative or Absolute Position Flag", RelativeOrAbsolutePositionFlag);
        f("Relative Object identifier", RelativeObjectIdentifier, MayBeBlank);
        f("Positioning system identifier", PositioningSystemIdentifier);
        f("CRS Number", CRSNumber);
        f("TRS Number", TRSNumber);
        f("Confidence Level for Quality Measures", ConfidenceLevel);
        f("Additional Information on Quality Values", AdditionalQualityInformation, MayBeBlank);
        f("Error Ellipse Distance Units", ErrorEllipseDistanceUnits);
        f("Error Ellipse Angle Units", ErrorEllipseAngleUnits);
        f("Number of Record Extension Fields Recorded Per Observation Record", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

struct P2_GNSSSystemDescription : EntityOf<RecordType::H2_6_0_0> {
    std::int32_t SystemReferenceNumber = NullInteger;
    std::vector<std::int32_t> SatelliteSystemTypes;
    std::int32_t ExternalCorrectionFlag = NullInteger;
    std::string NameOfGNSSSystem;
    std::string ExternalCorrectionSystemOperator;
    std::string ExternalCorrectionSystemName;
    std::string SoftwareDescription;
    std::string SoftwareVersionNumber;
    std::string AnyAdditionalInformation;

    void Fields(auto &f) {
        f("System Reference number", SystemReferenceNumber);
        f("Satellite System Type", SatelliteSystemTypes);
        f("External Correction Flag", ExternalCorrectionFlag);
        f("Name of GNSS System", NameOfGNSSSystem);
        f("External Correction System Operator", ExternalCorrectionSystemOperator, MayBeBlank);
        f("External Correction System Name", ExternalCorrectionSystemName, MayBeBlank);
        f("Software description", SoftwareDescription);
        f("Software version number", SoftwareVersionNumber);
        f("Any additional information", AnyAdditionalInformation, MayBeBlank);
    }
};

struct P2_DefinitionofDifferentialReferenceStations : EntityOf<RecordType::H2_6_1_0> {
    std::int32_t SatSystemReferenceNumber = NullInteger;
    std::int32_t ReferenceStationNumber = NullInteger;
    std::string ReferenceStationName;
    std::int32_t CRSNumber = NullInteger;
    Variant Coordinate1, Coordinate2, Coordinate3;
    double CoordinateEpoch = NullReal;
    std::string ReferenceStationDescription;

    void Fields(auto &f) {
        f("Sat System Reference number", SatSystemReferenceNumber);
        f("Reference station number", ReferenceStationNumber);
        f("Reference station name", ReferenceStationName);
        f("CRS Number", CRSNumber);
        f("Coordinate 1", Coordinate1);
        f("Coordinate 2", Coordinate2);
        f("Coordinate 3", Coordinate3);
        if (f.revision >= Px11Revision::Version20) {
            f("Coordinate Epoch", CoordinateEpoch, MayBeBlank);
        }
        f("Description", ReferenceStationDescription, MayBeBlank);
    }
};

struct P2_GNSSReceiverDefinition : EntityOf<RecordType::H2_6_2_0> {
    std::int32_t SatSystemReferenceNumber = NullInteger;
    std::int32_t AtNodeIdentifier = NullInteger;
    std::int32_t ReceiverNumber = NullInteger;
    std::string ReceiverName;
    std::string ReceiverDescription;
    std::string AnyAdditionalInformation;

    void Fields(auto &f) {
        f("Sat System Reference Number", SatSystemReferenceNumber);
        f("At Node identifier", AtNodeIdentifier);
        f("Receiver number", ReceiverNumber);
        f("Receiver name", ReceiverName);
        f("Receiver Description", ReceiverDescription);
        f("Any additional information", AnyAdditionalInformation, MayBeBlank);
    }
};

struct P2_GNSSReceiverRawDataRecordingDefinition : EntityOf<RecordType::H2_6_5_0> {
    std::int32_t SatSystemReferenceNumber = NullInteger;
    std::int32_t ReceiverNumber = NullInteger;
    std::int32_t TimeReferenceSystemCode = NullInteger;
    std::int32_t RawDataReference = NullInteger;
    std::string DataFormatDescription;
    std::string DataFormatVersion;
    std::string DataTypeDescription;
    std::int32_t DataFormatType = NullInteger;

    void Fields(auto &f) {
        f("Sat System Reference Number", SatSystemReferenceNumber);
        f("Receiver number", ReceiverNumber);
        f("Time Reference System Code", TimeReferenceSystemCode);
        f("Raw Data Reference", RawDataReference);
        f("Data Format Description", DataFormatDescription);
        f("Data Format Version", DataFormatVersion);
        f("Data Type Description", DataTypeDescription);
        f("Data Format Type", DataFormatType);
    }
};

struct P2_GNSSReceiverRawDataHeader : EntityOf<RecordType::H2_6_5_1> {
    std::int32_t SatSystemReferenceNumber = NullInteger;
    std::int32_t ReceiverNumber = NullInteger;
    std::int32_t RawDataReference = NullInteger;
    Variant TimeOfReceipt;
    std::string Data;

    void Fields(auto &f) {
        f("Sat System Reference Number", SatSystemReferenceNumber);
        f("Receiver number", ReceiverNumber);
        f("Raw Data Reference", RawDataReference);
        f("Time of Receipt", TimeOfReceipt);
        f.RawText("Data", Data);
    }
};

struct P2_CorrectionSourceDefinition : EntityOf<RecordType::H2_6_6_0> {
    std::int32_t CorrectionSourceIdentifier = NullInteger;
    std::string CorrectionSourceFullName;
    std::int32_t CRSNumber = NullInteger;
    std::int32_t TimeReferenceSystemNumber = NullInteger;
    Variant Coordinate1, Coordinate2, Coordinate3;
    double CoordinateEpoch = NullReal;
    std::string DCSSystemOperator;
    std::string DCSComponentName;
    std::string DCSComponentDescription;

    void Fields(auto &f) {
        f("Correction Source Identifier", CorrectionSourceIdentifier);
        f("Correction Source Full Name", CorrectionSourceFullName);
        f("CRS Number", CRSNumber);
        f("Time Reference System Number", TimeReferenceSystemNumber);
        f("Coordinate 1", Coordinate1);
        f("Coordinate 2", Coordinate2);
        f("Coordinate 3", Coordinate3);
        if (f.revision >= Px11Revision::Version20) {
            f("Coordinate Epoch", CoordinateEpoch, MayBeBlank);
        }
        f("DCS System Operator", DCSSystemOperator);
        f("DCS Component Name", DCSComponentName);
        f("DCS Component Description", DCSComponentDescription);
    }
};

struct P2_CorrectionSourceRawDataRecordingDefinition : EntityOf<RecordType::H2_6_6_1> {
    std::int32_t CorrectionSourceIdentifier = NullInteger;
    std::int32_t CorrectionSourceRawDataReference = NullInteger;
    std::string DataFormatDescription;
    std::string DataFormatVersion;
    std::string DataTypeDescription;
    std::int32_t DataFormatType = NullInteger;

    void Fields(auto &f) {
        f("Correction Source Identifier", CorrectionSourceIdentifier);
        f("Correction Source Raw Data Reference", CorrectionSourceRawDataReference);
        f("Data Format Description", DataFormatDescription);
        f("Data Format Version", DataFormatVersion);
        f("Data Type Description", DataTypeDescription);
        f("Data Format Type", DataFormatType);
    }
};

struct P2_CorrectionSourceRawDataHeader : EntityOf<RecordType::H2_6_6_2> {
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

using PxRecord_H2500 = PxRecordOf<Px11::P2_ObservationTypeDefinition>;
using PxRecord_H2510 = PxRecordOf<Px11::P2_PositioningSystemDefinition>;
using PxRecord_H2520 = PxRecordOf<Px11::P2_NodeDefinition_fixedlocations>;
using PxRecord_H2530 = PxRecordOf<Px11::P2_NodeDefinition_nonfixedlocations>;
using PxRecord_H2540 = PxRecordOf<Px11::P2_ObservationDefinition>;
using PxRecord_H2541 = PxRecordOf<Px11::P2_ObservationDefinitionAdditionalDefinition>;
using PxRecord_H2542 = PxRecordOf<Px11::P2_DifferentialObservationfollowuprecord>;
using PxRecord_H2543 = PxRecordOf<Px11::P2_CompositeRangefollowuprecord>;
using PxRecord_H2544 = PxRecordOf<Px11::P2_InstrumentCorrection>;
using PxRecord_H2550 = PxRecordOf<Px11::P2_PositionObservationDefinition>;
using PxRecord_H2600 = PxRecordOf<Px11::P2_GNSSSystemDescription>;
using PxRecord_H2610 = PxRecordOf<Px11::P2_DefinitionofDifferentialReferenceStations>;
using PxRecord_H2620 = PxRecordOf<Px11::P2_GNSSReceiverDefinition>;
using PxRecord_H2650 = PxRecordOf<Px11::P2_GNSSReceiverRawDataRecordingDefinition>;
using PxRecord_H2651 = PxRecordOf<Px11::P2_GNSSReceiverRawDataHeader>;
using PxRecord_H2660 = PxRecordOf<Px11::P2_CorrectionSourceDefinition>;
using PxRecord_H2661 = PxRecordOf<Px11::P2_CorrectionSourceRawDataRecordingDefinition>;
using PxRecord_H2662 = PxRecordOf<Px11::P2_CorrectionSourceRawDataHeader>;

} // namespace Domain
