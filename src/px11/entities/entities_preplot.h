/*
 * Describes preplot types, lines, points, segments and receivers once as templates over the
 * RecordType, and then binds most of them to a P1/11 and a P2/11 record. A Fields template in each
 * shape passes the members to a visitor f in record order, so a change to a shape changes both
 * formats. Numbers link the records: a line names its preplot type, and points, segments and
 * receivers name their line by its reference number. Segments build on each other, from straight
 * line to arc to spiral, with the extension fields kept for the end. Nothing here checks the links
 * or computes points.
 */
#pragma once

#include "px11/entities/px11_entity.h"

#include <cstdint>
#include <string>
#include <vector>

/// The records that describe preplot lines: H1,4 and N1 of P1/11 files, H2,0,1 and H2,0,2 of P2/11 files. Both formats
/// say the same, so that each record of the one has the shape of a record of the other.
namespace Domain::Px11 {

// The members and Fields are shared by H1,4,0,0 and H2,0,1,0, so a field that one format alone has
// cannot simply be added here: it would appear in the other as well.
template <RecordType Type> struct PreplotTypeEntityOf : EntityOf<Type> {
    std::string Description = "Preplot Record Type Definition";
    std::int32_t PreplotTypeReferenceNumber = NullInteger;
    // Each of the two lists goes to the visitor in a single call, so a list of three numbers is
    // still one named field, and the calls after it stay the same whatever its length. Either list
    // may be blank.
    std::vector<std::int32_t> PhysicalPositionReferenceNumbers;
    std::vector<std::int32_t> LogicalPositionReferenceNumbers;
    std::int32_t LineDimensionType = NullInteger;
    std::string SurveyType;
    std::int32_t CRSNumberA = NullInteger;
    std::int32_t CRSNumberB = NullInteger;
    std::int32_t LineType = NullInteger;
    std::int32_t PointNumberFormatCode = NullInteger;
    std::int32_t PointDistanceIntervalUnitCode = NullInteger;
    std::int32_t AngularUnitCode = NullInteger;
    // Concerns the extension fields of the line records, as the label in Fields says. Those of
    // other preplot records are defined by PreplotExtensionEntityOf, per Preplot Data Type.
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Preplot Type Reference Number", PreplotTypeReferenceNumber);
        f("Physical Position Reference Number", PhysicalPositionReferenceNumbers, MayBeBlank);
        f("Logical Position Reference Number", LogicalPositionReferenceNumbers, MayBeBlank);
        f("Line Dimension Type", LineDimensionType);
        f("Survey Type", SurveyType);
        f("CRS A Number", CRSNumberA);
        f("CRS B Number", CRSNumberB);
        f("Line Type", LineType);
        f("Point Number Format Code", PointNumberFormatCode);
        f("Point Distance Interval Unit Code", PointDistanceIntervalUnitCode, MayBeBlank);
        f("Angular Unit Code", AngularUnitCode, MayBeBlank);
        f("Number of Record Extension Fields Recorded Per Preplot Line", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

// The structs add nothing to the template; Fields is inherited as it stands. They give each format
// a name of its own that PxRecordOf can be bound to.
struct P1_N1PreplotRecordTypeDefinition : PreplotTypeEntityOf<RecordType::H1_4_0_0> {};
struct P2_PreplotRecordTypeDefinition : PreplotTypeEntityOf<RecordType::H2_0_1_0> {};

// Attributes refer to their preplot type by number, so one type can have many of them. Unlike in
// the P6 attributes, no field is marked MayBeBlank, not even the units.
template <RecordType Type> struct PreplotAttributeEntityOf : EntityOf<Type> {
    std::string AttributeName;
    std::int32_t PreplotTypeReferenceNumber = NullInteger;
    std::int32_t AttributeReferenceNumber = NullInteger;
    Variant AttributeValue;
    std::int32_t AttributeUnits = NullInteger;
    std::string AttributeUnitName;

    void Fields(auto &f) {
        f.Description("Attribute Name", AttributeName);
        f("Preplot Type Reference Number", PreplotTypeReferenceNumber);
        f("Attribute Reference Number", AttributeReferenceNumber);
        f("Attribute Value", AttributeValue);
        f("Attribute Units", AttributeUnits);
        f("Attribute Unit Name", AttributeUnitName);
    }
};

struct P1_N1PreplotRecordTypeAttributes : PreplotAttributeEntityOf<RecordType::H1_4_0_1> {};
struct P2_PreplotRecordTypeAttributes : PreplotAttributeEntityOf<RecordType::H2_0_1_1> {};

template <RecordType Type> struct PreplotExtensionEntityOf : EntityOf<Type> {
    // Left empty on purpose, because the two formats use different texts. A struct that derives
    // from this template has to set it in its constructor; otherwise Fields passes an empty text
    // to f.Fixed.
    std::string Description;
    std::int32_t PreplotTypeReferenceNumber = NullInteger;
    std::int32_t PreplotDataType = NullInteger;
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Preplot Type Reference Number", PreplotTypeReferenceNumber);
        f("Preplot Data Type", PreplotDataType);
        f("Number of Record Extension Fields Recorded Per Preplot Record", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

struct P1_N1PreplotAdditionalDataFieldsDefinition : PreplotExtensionEntityOf<RecordType::H1_4_1_0> {
    // The text is assigned in a constructor because the member belongs to the base. Declaring a
    // second Description here with a default would hide the first, and the inherited Fields would
    // go on using the empty one.
    P1_N1PreplotAdditionalDataFieldsDefinition() { Description = "N1 Record Extension Field Definition"; }
};
struct P2_PreplotAdditionalDataFieldsDefinition : PreplotExtensionEntityOf<RecordType::H2_0_1_2> {
    P2_PreplotAdditionalDataFieldsDefinition() { Description = "Preplot Record Extension Field Definition"; }
};

// Has no Fields of its own, as the two formats begin differently: P2 puts a fixed description in
// front and P1 does not. Each derived struct supplies Fields and calls LineFields for the common
// part.
template <RecordType Type> struct PreplotLineEntityOf : EntityOf<Type> {
    std::int32_t PreplotTypeReferenceNumber = NullInteger;
    std::int32_t PreplotLineReferenceNumber = NullInteger;
    std::string PreplotLineName;
    Variant FirstPointNumber;
    Variant LastPointNumber;
    REF RecordExtensionFields;

  protected:
    void LineFields(auto &f) {
        f("Preplot Type Reference Number", PreplotTypeReferenceNumber);
        f("Preplot Line Reference Number", PreplotLineReferenceNumber);
        f("Preplot Line Name", PreplotLineName);
        f("First Point Number", FirstPointNumber);
        f("Last Point Number", LastPointNumber);
        // The extension fields exist from revision 2.0 on. For an older revision they are not
        // passed to the visitor at all, which differs from a blank field: N1,0 then has five
        // fields instead of six. A value that is set in RecordExtensionFields stays unvisited in
        // that case, so it is not written either. The visitor must offer a revision member for
        // this test.
        if (f.revision >= Px11Revision::Version20) {
            f("Record Extension Fields", RecordExtensionFields, MayBeBlank);
        }
    }
};

struct P1_PreplotLineDetails : PreplotLineEntityOf<RecordType::N1_0> {
    void Fields(auto &f) { LineFields(f); }
};
struct P2_PreplotLineDetails : PreplotLineEntityOf<RecordType::H2_0_2_0> {
    // Declared here and not in the shared base, since the N1,0 record has no such text.
    std::string Description = "Preplot Line Details";

    void Fields(auto &f) {
        // Has to come before LineFields, because the description opens the record.
        f.Fixed(Description);
        LineFields(f);
    }
};

/// One point of a line.
template <RecordType Type> struct PreplotPointEntityOf : EntityOf<Type> {
    std::int32_t PreplotLineReferenceNumber = NullInteger;
    std::int32_t SegmentNumber = NullInteger;
    Variant PreplotPointNumber;
    Variant CoordinateA1, CoordinateA2, CoordinateA3;
    Variant CoordinateB1, CoordinateB2, CoordinateB3;
    REF RecordExtensionFields;

    void Fields(auto &f) {
        f("Preplot Line Reference Number", PreplotLineReferenceNumber);
        f("Segment Number", SegmentNumber);
        // What stands before this call is shared by the points of a record, and what follows is
        // repeated for each point. With points 101 and 102 in one record there are two entities,
        // both with the same line and segment number, each with its own coordinates. Moving a
        // field across this call changes the layout of the record.
        f.Group();
        f("Preplot Point Number", PreplotPointNumber);
        f("CRS A Coordinate 1", CoordinateA1);
        f("CRS A Coordinate 2", CoordinateA2);
        f("CRS A Coordinate 3", CoordinateA3, MayBeBlank);
        // B1 and B2 are required here, while the third coordinate may be blank in both systems.
        f("CRS B Coordinate 1", CoordinateB1);
        f("CRS B Coordinate 2", CoordinateB2);
        f("CRS B Coordinate 3", CoordinateB3, MayBeBlank);
        f("Record Extension Fields", RecordExtensionFields, MayBeBlank);
    }
};

struct P1_PreplotLine_SinglePositionRecord : PreplotPointEntityOf<RecordType::N1_1> {};
struct P2_PreplotLine_SinglePositionRecord : PreplotPointEntityOf<RecordType::H2_0_2_1> {};

/// Points at even distances between two given ones, on a straight line.
template <RecordType Type> struct SegmentEntityOf : EntityOf<Type> {
    std::int32_t PreplotLineReferenceNumber = NullInteger;
    std::int32_t SegmentNumber = NullInteger;
    // The points between start and end are not stored but described. Start 101, end 109 and
    // increment 2, for instance, stand for the numbers 101, 103, 105, 107 and 109.
    Variant PointNumberIncrement;
    Variant PointDistanceInterval;
    std::int32_t PointComputationMethod = NullInteger;
    Variant StartPointNumber;
    Variant StartPointCoordinateA1, StartPointCoordinateA2, StartPointCoordinateA3;
    Variant StartPointCoordinateB1, StartPointCoordinateB2, StartPointCoordinateB3;
    Variant EndPointNumber;
    Variant EndPointCoordinateA1, EndPointCoordinateA2, EndPointCoordinateA3;
    Variant EndPointCoordinateB1, EndPointCoordinateB2, EndPointCoordinateB3;
    REF RecordExtensionFields;

    // Split in two parts so that derived segments can put their own fields in between. For a
    // straight line that makes 19 fields and then the extension fields as the twentieth.
    void Fields(auto &f) {
        SegmentFields(f);
        ExtensionFields(f);
    }

  protected:
    // Common start of the straight, arc and spiral records. A field added at its end moves the
    // centre point of arcs and spirals back by one, and the extension fields of all three.
    void SegmentFields(auto &f) {
        f("Preplot Line Reference Number", PreplotLineReferenceNumber);
        f("Segment Number", SegmentNumber);
        f("Point Number Increment", PointNumberIncrement);
        f("Point Distance Interval", PointDistanceInterval);
        f("Point Computation Method", PointComputationMethod);
        f("Start Point Number", StartPointNumber);
        f("Start Point CRS A Coordinate 1", StartPointCoordinateA1);
        f("Start Point CRS A Coordinate 2", StartPointCoordinateA2);
        f("Start Point CRS A Coordinate 3", StartPointCoordinateA3, MayBeBlank);
        f("Start Point CRS B Coordinate 1", StartPointCoordinateB1);
        f("Start Point CRS B Coordinate 2", StartPointCoordinateB2);
        f("Start Point CRS B Coordinate 3", StartPointCoordinateB3, MayBeBlank);
        f("End Point Number", EndPointNumber);
        f("End Point CRS A Coordinate 1", EndPointCoordinateA1);
        f("End Point CRS A Coordinate 2", EndPointCoordinateA2);
        f("End Point CRS A Coordinate 3", EndPointCoordinateA3, MayBeBlank);
        f("End Point CRS B Coordinate 1", EndPointCoordinateB1);
        f("End Point CRS B Coordinate 2", EndPointCoordinateB2);
        f("End Point CRS B Coordinate 3", EndPointCoordinateB3, MayBeBlank);
    }
    // Kept apart from SegmentFields because it must be called last: the arc and the spiral insert
    // their fields before it.
    void ExtensionFields(auto &f) { f("Record Extension Fields", RecordExtensionFields, MayBeBlank); }
};

struct P1_PreplotLine_StraightLineSegmentRecord : SegmentEntityOf<RecordType::N1_2> {};
struct P2_PreplotLine_LineSegmentRecord : SegmentEntityOf<RecordType::H2_0_2_2> {};

/// A segment around a centre.
template <RecordType Type> struct ArcSegmentEntityOf : SegmentEntityOf<Type> {
    // The centre is given in CRS A only, although the start and end points have coordinates in
    // both systems.
    Variant CentrePointCoordinateA1, CentrePointCoordinateA2, CentrePointCoordinateA3;
    Variant AngularDistance;

    // Hides the Fields of SegmentEntityOf and does not override it, as a member template cannot be
    // virtual. Called through a reference to the base, Fields would leave out the centre point and
    // the angle, so visitors have to be given the actual type.
    void Fields(auto &f) {
        ArcFields(f);
        this->ExtensionFields(f);
    }

  protected:
    // Leaves out the extension fields so that the spiral can still add to it. It adds four fields
    // to the 19 of the segment, which puts the extension fields of an arc in place 24.
    void ArcFields(auto &f) {
        // The base depends on Type, so its members are not found by their plain name inside the
        // template. Without this-> the call does not compile.
        this->SegmentFields(f);
        f("Centre Point CRS A Coordinate 1", CentrePointCoordinateA1);
        f("Centre Point CRS A Coordinate 2", CentrePointCoordinateA2);
        f("Centre Point CRS A Coordinate 3", CentrePointCoordinateA3, MayBeBlank);
        f("Angular Distance", AngularDistance);
    }
};

struct P1_PreplotLine_ArcSegmentRecord : ArcSegmentEntityOf<RecordType::N1_3> {};
struct P2_PreplotLine_ArcSegmentRecord : ArcSegmentEntityOf<RecordType::H2_0_2_3> {};

template <RecordType Type> struct SpiralSegmentEntityOf : ArcSegmentEntityOf<Type> {
    Variant RadiusAdjustment;

    void Fields(auto &f) {
        // Calls ArcFields and not the Fields of the arc, which would already end with the
        // extension fields. The radius adjustment thus becomes field 24 and the extension fields
        // field 25.
        this->ArcFields(f);
        f("Radius Adjustment", RadiusAdjustment);
        this->ExtensionFields(f);
    }
};

struct P1_PreplotLine_SpiralSegmentRecord : SpiralSegmentEntityOf<RecordType::N1_4> {};
struct P2_PreplotLine_SpiralSegmentRecord : SpiralSegmentEntityOf<RecordType::H2_0_2_4> {};

/// Additional data of one point of a line.
struct P1_PreplotLine_additionaldatafields_onlyrecorddefinition : EntityOf<RecordType::N1_5> {
    // Written as a plain struct and not as a template, since N1,5 is the one record here with this
    // shape. Line, segment and point number say which point the extension fields belong to.
    std::int32_t PreplotLineReferenceNumber = NullInteger;
    std::int32_t SegmentNumber = NullInteger;
    Variant PreplotPointNumber;
    REF RecordExtensionFields;

    void Fields(auto &f) {
        f("Preplot Line Reference Number", PreplotLineReferenceNumber);
        f("Segment Number", SegmentNumber);
        // Line and segment number are shared by the points of the record; the point number and its
        // extension fields repeat.
        f.Group();
        f("Preplot Point Number", PreplotPointNumber);
        f("Record Extension Fields", RecordExtensionFields, MayBeBlank);
    }
};

/// One receiver at a point of a line. Only the first of a line has coordinates B.
template <RecordType Type> struct PreplotReceiverEntityOf : EntityOf<Type> {
    std::int32_t PreplotLineReferenceNumber = NullInteger;
    std::int32_t SegmentNumber = NullInteger;
    Variant PreplotPointNumber;
    std::int32_t StreamerReferenceNumber = NullInteger;
    Variant ReceiverGroupNumber;
    Variant CoordinateA1, CoordinateA2, CoordinateA3;
    Variant CoordinateB1, CoordinateB2, CoordinateB3;
    REF RecordExtensionFields;

    void Fields(auto &f) {
        f("Preplot Line Reference Number", PreplotLineReferenceNumber);
        f("Segment Number", SegmentNumber);
        f("Preplot Point Number", PreplotPointNumber);
        // The point number stands before the group here, unlike in the point records, because one
        // record lists several receivers of a single point. Three receivers make three entities
        // with the same line, segment and point number.
        f.Group();
        f("Streamer Reference Number", StreamerReferenceNumber);
        f("Receiver Group Number", ReceiverGroupNumber);
        f("CRS A Coordinate 1", CoordinateA1);
        f("CRS A Coordinate 2", CoordinateA2);
        f("CRS A Coordinate 3", CoordinateA3, MayBeBlank);
        // FirstItemOnly limits the B coordinates to the first receiver of the group. Of three
        // receivers in a record, the second and third have none, so code that uses B must not
        // expect them in every entity. B3 combines both flags, as it may be blank even for the
        // first one.
        f("CRS B Coordinate 1", CoordinateB1, FirstItemOnly);
        f("CRS B Coordinate 2", CoordinateB2, FirstItemOnly);
        f("CRS B Coordinate 3", CoordinateB3, FirstItemOnly | MayBeBlank);
        f("Record Extension Fields", RecordExtensionFields, MayBeBlank);
    }
};

struct P1_Receiver_streamermountedpreplotline_pointpositionrecorddefinition
    : PreplotReceiverEntityOf<RecordType::N1_6> {};
struct P2_Receiver_StreamermountedPreplotLine_PointPositionRecord : PreplotReceiverEntityOf<RecordType::H2_0_2_6> {};

} // namespace Domain::Px11

namespace Domain {

using PxRecord_H1400 = PxRecordOf<Px11::P1_N1PreplotRecordTypeDefinition>;
using PxRecord_H1401 = PxRecordOf<Px11::P1_N1PreplotRecordTypeAttributes>;
using PxRecord_H1410 = PxRecordOf<Px11::P1_N1PreplotAdditionalDataFieldsDefinition>;
using PxRecord_N10 = PxRecordOf<Px11::P1_PreplotLineDetails>;
using PxRecord_N11 = PxRecordOf<Px11::P1_PreplotLine_SinglePositionRecord>;
using PxRecord_N12 = PxRecordOf<Px11::P1_PreplotLine_StraightLineSegmentRecord>;
using PxRecord_N13 = PxRecordOf<Px11::P1_PreplotLine_ArcSegmentRecord>;
using PxRecord_N14 = PxRecordOf<Px11::P1_PreplotLine_SpiralSegmentRecord>;
using PxRecord_N15 = PxRecordOf<Px11::P1_PreplotLine_additionaldatafields_onlyrecorddefinition>;
using PxRecord_N16 = PxRecordOf<Px11::P1_Receiver_streamermountedpreplotline_pointpositionrecorddefinition>;
using PxRecord_H2010 = PxRecordOf<Px11::P2_PreplotRecordTypeDefinition>;
using PxRecord_H2011 = PxRecordOf<Px11::P2_PreplotRecordTypeAttributes>;
using PxRecord_H2012 = PxRecordOf<Px11::P2_PreplotAdditionalDataFieldsDefinition>;
using PxRecord_H2020 = PxRecordOf<Px11::P2_PreplotLineDetails>;
using PxRecord_H2021 = PxRecordOf<Px11::P2_PreplotLine_SinglePositionRecord>;
using PxRecord_H2022 = PxRecordOf<Px11::P2_PreplotLine_LineSegmentRecord>;
using PxRecord_H2023 = PxRecordOf<Px11::P2_PreplotLine_ArcSegmentRecord>;
using PxRecord_H2024 = PxRecordOf<Px11::P2_PreplotLine_SpiralSegmentRecord>;
using PxRecord_H2026 = PxRecordOf<Px11::P2_Receiver_StreamermountedPreplotLine_PointPositionRecord>;

} // namespace Domain
