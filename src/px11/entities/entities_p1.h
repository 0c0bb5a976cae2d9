#pragma once

#include "px11/entities/entities_p1_definitions.h"
#include "px11/entities/entities_preplot.h"
#include "px11/entities/px11_entity.h"

#include <cstdint>
#include <string>
#include <vector>

/// The records that only P1/11 files have: here those of the data section, with the perimeters. The definitions in the
/// header and the preplot lines have headers of their own.
namespace Domain::Px11 {

struct P1_ProductionSystemAttributeRecord : EntityOf<RecordType::A1> {
    std::int32_t RecordVersion = NullInteger;
    std::string AcquisitionLineName;
    std::string PreplotLineName;
    Variant AcquisitionPointNumber;
    Variant PreplotPointNumber;
    std::int32_t IndexNumber = NullInteger;
    Variant Time;
    std::int32_t SystemReferenceNumber = NullInteger;
    std::int32_t AttributeRecordTypeNumber = NullInteger;
    REF AdditionalDataFields;

    void Fields(auto &f) {
        f("Record Version", RecordVersion);
        f("Acquisition Line name", AcquisitionLineName);
        f("Preplot Line name", PreplotLineName, MayBeBlank);
        f("Acquisition Point Number", AcquisitionPointNumber);
        f("Preplot Point Number", PreplotPointNumber, MayBeBlank);
        f("Index Number", IndexNumber);
        f("Time", Time);
        f("System Reference Number", SystemReferenceNumber);
        f("Attribute Record Type Number", AttributeRecordTypeNumber);
        f("Additional Data Fields", AdditionalDataFields, MayBeBlank);
    }
};

/// The current predicted for one time.
struct P1_CurrentPredictionDataRecord : EntityOf<RecordType::D1> {
    std::int32_t RecordVersion = NullInteger;
    std::int32_t CurrentRecordTypeNumber = NullInteger;
    Variant Coordinate1, Coordinate2;
    Variant Time;
    double Speed = NullReal;
    double Direction = NullReal;
    double Depth = NullReal;
    std::string TidalEvent;
    REF RecordExtensionFields;

    void Fields(auto &f) {
        f("Record Version", RecordVersion);
        f("Current Record Type Number", CurrentRecordTypeNumber);
        f("Coordinate 1", Coordinate1);
        f("Coordinate 2", Coordinate2);
        f.Group();
        f("Time", Time);
        f("Speed", Speed);
        f("Direction", Direction, MayBeBlank);
        f("Depth", Depth);
        f("Tidal Event", TidalEvent, MayBeBlank);
        f("Record Extension Fields", RecordExtensionFields, MayBeBlank);
    }
};

/// What the edits of shots and of receivers have in common.
template <RecordType Type> struct EditEntityOf : EntityOf<Type> {
    std::string AcquisitionLineName;
    Variant FromAcquisitionPointNumber;
    Variant ToAcquisitionPointNumber;
    std::int32_t IndexNumber = NullInteger;
    std::int32_t ObjectReferenceNumber = NullInteger;
    std::string ObjectShortName;
    std::int32_t ObjectTypeReferenceCode = NullInteger;
    std::string ObjectType;
    std::int32_t RecordTypeNumber = NullInteger;
    std::string ActionOrInstruction;
    std::string Reason;

  protected:
    void PointFields(auto &f) {
        f("Acquisition Line Name", AcquisitionLineName);
        f("From Acquisition Point Number", FromAcquisitionPointNumber);
        f("To Acquisition Point Number", ToAcquisitionPointNumber);
        f("Index Number", IndexNumber);
        f("Object Reference Number", ObjectReferenceNumber);
        f("Object Short Name", ObjectShortName);
        f("Object Type Reference Code", ObjectTypeReferenceCode);
        f("Object Type", ObjectType);
        f("Record Type Number", RecordTypeNumber);
    }
    void ActionFields(auto &f) {
        f("Action or Instruction", ActionOrInstruction);
        f("Reason", Reason);
    }
};

struct P1_ShotEditsRecordDefinition : EditEntityOf<RecordType::K1_0> {
    void Fields(auto &f) {
        PointFields(f);
        ActionFields(f);
    }
};

struct P1_ReceiverEditsRecord : EditEntityOf<RecordType::K1_1> {
    Variant FromReceiverGroupNumber;
    Variant ToReceiverGroupNumber;

    void Fields(auto &f) {
        PointFields(f);
        f("From Receiver Group Number", FromReceiverGroupNumber, MayBeBlank);
        f("To Receiver Group Number", ToReceiverGroupNumber, MayBeBlank);
        ActionFields(f);
    }
};

/// One corner of a perimeter.
struct P1_SurveyPerimeterPositions : EntityOf<RecordType::M1> {
    std::int32_t RecordVersion = NullInteger;
    std::int32_t PerimeterNumber = NullInteger;
    std::int32_t PointGroupNumber = NullInteger;
    std::int32_t PointNumber = NullInteger;
    std::int32_t SegmentComputationMethod = NullInteger;
    Variant CoordinateA1, CoordinateA2, CoordinateA3;
    Variant CoordinateB1, CoordinateB2, CoordinateB3;
    REF RecordExtensionFields;

    void Fields(auto &f) {
        f("Record Version", RecordVersion);
        f("Perimeter Number", PerimeterNumber);
        f("Point Group Number", PointGroupNumber);
        f.Group();
        f("Point Number", PointNumber);
        f("Segment Computation Method to next point", SegmentComputationMethod, MayBeBlank);
        f("CRS A Coordinate 1", CoordinateA1);
        f("CRS A Coordinate 2", CoordinateA2);
        f("CRS A Coordinate 3", CoordinateA3, MayBeBlank);
        f("CRS B Coordinate 1", CoordinateB1, MayBeBlank);
        f("CRS B Coordinate 2", CoordinateB2, MayBeBlank);
        f("CRS B Coordinate 3", CoordinateB3, MayBeBlank);
        f("Record Extension Fields", RecordExtensionFields, MayBeBlank);
    }
};

/// What the position records P1, S1 and R1 have in common.
template <RecordType Type> struct PositionEntityOf : EntityOf<Type> {
    std::int32_t RecordVersion = NullInteger;
    std::string AcquisitionLineName;
    std::string PreplotLineName;
    Variant AcquisitionPointNumber;
    Variant PreplotPointNumber;
    std::int32_t IndexNumber = NullInteger;
    Variant Time;
    std::int32_t RecordTypeNumber = NullInteger;
    Variant CoordinateA1, CoordinateA2, CoordinateA3;
    Variant CoordinateB1, CoordinateB2, CoordinateB3;
    Variant CoordinateC1, CoordinateC2, CoordinateC3;
    Variant ErrorEllipseSemiMajorAxis;
    Variant ErrorEllipseSemiMinorAxis;
    Variant ErrorEllipseAzimuth;
    Variant ErrorEllipseVerticalAxis;
    REF AdditionalQualityMeasures;
    REF AdditionalDataFields;

  protected:
    void PointFields(auto &f) {
        f("Record Version", RecordVersion);
        f("Acquisition Line Name", AcquisitionLineName);
        f("Preplot Line Name", PreplotLineName, MayBeBlank);
        f("Acquisition Point Number", AcquisitionPointNumber);
        f("Preplot Point Number", PreplotPointNumber, MayBeBlank);
        f("Index Number", IndexNumber);
        f("Time", Time);
    }
    /// Of the receivers in an R1 line only the first has coordinates B and C.
    void CoordinateFields(auto &f) {
        f("CRS A Coordinate 1", CoordinateA1);
        f("CRS A Coordinate 2", CoordinateA2);
        f("CRS A Coordinate 3", CoordinateA3, MayBeBlank);
        f("CRS B Coordinate 1", CoordinateB1, FirstItemOnly);
        f("CRS B Coordinate 2", CoordinateB2, FirstItemOnly);
        f("CRS B Coordinate 3", CoordinateB3, FirstItemOnly | MayBeBlank);
        f("CRS C Coordinate 1", CoordinateC1, FirstItemOnly | MayBeBlank | FullOnly);
        f("CRS C Coordinate 2", CoordinateC2, FirstItemOnly | MayBeBlank | FullOnly);
        f("CRS C Coordinate 3", CoordinateC3, FirstItemOnly | MayBeBlank | FullOnly);
    }
    void QualityFields(auto &f) {
        f("Error Ellipse Horizontal Semi Major Axis or Radial Error Estimate", ErrorEllipseSemiMajorAxis,
          MayBeBlank | FullOnly);
        f("Error Ellipse Horizontal Semi Minor Axis", ErrorEllipseSemiMinorAxis, MayBeBlank | FullOnly);
        f("Error Ellipse Horizontal Azimuth", ErrorEllipseAzimuth, MayBeBlank | FullOnly);
        f("Error Ellipse Vertical Axis or Height Error Estimate", ErrorEllipseVerticalAxis, MayBeBlank | FullOnly);
        f("Additional Quality Measures", AdditionalQualityMeasures, MayBeBlank | FullOnly);
    }
};

/// P1 and S1: the position of a node, and of the source that fired.
template <RecordType Type> struct NodePositionEntityOf : PositionEntityOf<Type> {
    std::vector<std::int32_t> ObjectReferenceNumbers;
    std::vector<std::string> ObjectShortNames;

    void Fields(auto &f) {
        this->PointFields(f);
        f("Object Reference Number", ObjectReferenceNumbers);
        f("Object Short Name", ObjectShortNames);
        f("Record Type Number", this->RecordTypeNumber);
        f.Skip("(Dummy field)");
        this->CoordinateFields(f);
        this->QualityFields(f);
        f("Additional Data Fields", this->AdditionalDataFields, MayBeBlank);
    }
};

struct P1_PositionRecord : NodePositionEntityOf<RecordType::P1> {};

struct P1_FiredEnergySourcePositionRecord : NodePositionEntityOf<RecordType::S1> {};

/// One receiver of a line.
struct P1_ReceiverPositionRecord : PositionEntityOf<RecordType::R1> {
    std::int32_t ObjectReferenceNumber = NullInteger;
    std::string ObjectShortName;
    Variant ReceiverGroupNumber;

    void Fields(auto &f) {
        PointFields(f);
        f("Object Reference Number", ObjectReferenceNumber);
        f("Object Short Name", ObjectShortName);
        f("Record Type Number", RecordTypeNumber);
        f.Group();
        f("Receiver Group Number", ReceiverGroupNumber);
        CoordinateFields(f);
        QualityFields(f);
        f("Additional Data Fields", AdditionalDataFields, MayBeBlank | FullOnly);
    }
};

/// The channels and receivers that recorded a source event.
struct P1_ReceiverRelationRecord : EntityOf<RecordType::X1_0> {
    std::int32_t RecordTypeNumber = NullInteger;
    std::string FieldTapeNumber;
    std::int32_t FieldRecordNumber = NullInteger;
    std::int32_t FieldRecordIncrement = NullInteger;
    std::int32_t SystemReferenceNumber = NullInteger;
    std::string SourceAcquisitionLineName;
    Variant SourceAcqPointNumber;
    std::int32_t SourceIndexNumber = NullInteger;
    std::vector<std::int32_t> SourceRefNumbers;
    std::vector<std::string> SourceShortNames;
    std::int32_t FromChannelNumber = NullInteger;
    std::int32_t ToChannelNumber = NullInteger;
    std::int32_t ChannelIncrement = NullInteger;
    std::string ReceiverAcquisitionLineName;
    Variant FromReceiverAcqPointNumber;
    Variant ToReceiverAcqPointNumber;
    std::int32_t ReceiverIndexNumber = NullInteger;
    std::int32_t ReceiverTypeReferenceNumber = NullInteger;
    std::string ReceiverTypeShortName;
    REF RecordExtensionFields;

    void Fields(auto &f) {
        f("Record Type Number", RecordTypeNumber);
        f("Field Tape Number", FieldTapeNumber);
        f("Field Record Number", FieldRecordNumber);
        f("Field Record Increment", FieldRecordIncrement);
        f("System Reference Number", SystemReferenceNumber);
        f("Source Acquisition Line Name", SourceAcquisitionLineName);
        f("Source Acq. Point Number", SourceAcqPointNumber);
        f("Source Index Number", SourceIndexNumber);
        f("Source Ref. Number", SourceRefNumbers);
        f("Source Short Name", SourceShortNames);
        f("From Channel Number", FromChannelNumber);
        f("To Channel Number", ToChannelNumber);
        f("Channel Increment", ChannelIncrement);
        f("Receiver Acquisition Line Name", ReceiverAcquisitionLineName);
        f("From Receiver Acq. Point Number", FromReceiverAcqPointNumber);
        f("To Receiver Acq. Point Number", ToReceiverAcqPointNumber);
        f("Receiver Index Number", ReceiverIndexNumber);
        f("Receiver Type Reference Number", ReceiverTypeReferenceNumber);
        f("Receiver Type Short Name", ReceiverTypeShortName);
        f("Record Extension Fields", RecordExtensionFields, MayBeBlank);
    }
};

/// The source events that a receiver recorded.
struct P1_SourceRelationRecord : EntityOf<RecordType::X1_1> {
    std::int32_t RecordTypeNumber = NullInteger;
    std::string FieldTapeNumber;
    std::int32_t FieldRecordNumber = NullInteger;
    std::int32_t FieldRecordIncrement = NullInteger;
    std::int32_t SystemReferenceNumber = NullInteger;
    std::string ReceiverAcquisitionLineName;
    Variant ReceiverAcqPointNumber;
    std::int32_t ReceiverIndexNumber = NullInteger;
    std::int32_t ReceiverTypeReferenceNumber = NullInteger;
    std::string ReceiverTypeShortName;
    std::int32_t FromChannelNumber = NullInteger;
    std::int32_t ToChannelNumber = NullInteger;
    std::int32_t ChannelIncrement = NullInteger;
    std::string SourceAcquisitionLineName;
    Variant FromSourceAcqPointNumber;
    Variant ToSourceAcqPointNumber;
    std::int32_t SourceIndexNumber = NullInteger;
    std::int32_t SourceRefNumber = NullInteger;
    std::string SourceShortName;
    REF RecordExtensionFields;

    void Fields(auto &f) {
        f("Record Type Number", RecordTypeNumber);
        f("Field Tape Number", FieldTapeNumber);
        f("Field Record Number", FieldRecordNumber);
        f("Field Record Increment", FieldRecordIncrement);
        f("System Reference Number", SystemReferenceNumber);
        f("Receiver Acquisition Line Name", ReceiverAcquisitionLineName);
        f("Receiver Acq. Point Number", ReceiverAcqPointNumber);
        f("Receiver Index Number", ReceiverIndexNumber);
        f("Receiver Type Reference Number", ReceiverTypeReferenceNumber);
        f("Receiver Type Short Name", ReceiverTypeShortName);
        f("From Channel Number", FromChannelNumber);
        f("To Channel Number", ToChannelNumber);
        f("Channel Increment", ChannelIncrement);
        f("Source Acquisition Line Name", SourceAcquisitionLineName);
        f("From Source Acq. Point Number", FromSourceAcqPointNumber);
        f("To Source Acq. Point Number", ToSourceAcqPointNumber);
        f("Source Index Number", SourceIndexNumber);
        f("Source Ref. Number", SourceRefNumber);
        f("Source Short Name", SourceShortName);
        f("Record Extension Fields", RecordExtensionFields, MayBeBlank);
    }
};

} // namespace Domain::Px11

namespace Domain {

using PxRecord_A1 = PxRecordOf<Px11::P1_ProductionSystemAttributeRecord>;
using PxRecord_D1 = PxRecordOf<Px11::P1_CurrentPredictionDataRecord>;
using PxRecord_K10 = PxRecordOf<Px11::P1_ShotEditsRecordDefinition>;
using PxRecord_K11 = PxRecordOf<Px11::P1_ReceiverEditsRecord>;
using PxRecord_M1 = PxRecordOf<Px11::P1_SurveyPerimeterPositions>;
using PxRecord_P1 = PxRecordOf<Px11::P1_PositionRecord>;
using PxRecord_R1 = PxRecordOf<Px11::P1_ReceiverPositionRecord>;
using PxRecord_S1 = PxRecordOf<Px11::P1_FiredEnergySourcePositionRecord>;
using PxRecord_X10 = PxRecordOf<Px11::P1_ReceiverRelationRecord>;
using PxRecord_X11 = PxRecordOf<Px11::P1_SourceRelationRecord>;

} // namespace Domain
