/*
 * Describes the header records for acquisition lines and preplots as values whose `Fields` lists
 * follow the order of the line. The preplot records build on each other: a type definition has a
 * PreplotTypeReferenceNumber, line details name that type and add a PreplotLineReferenceNumber,
 * and the point records name that line. Nothing here checks these links, so code that follows them
 * has to. Records with a `Group` call hold several points or receivers per line, with one entity
 * for each. The segment records take fields from shared bases and set their order here.
 */
#pragma once

#include "px11/entities_p2_environment.h"
#include "px11/entities_p2_positioning.h"
#include "px11/entities_p2_vessels.h"
#include "px11/entities_preplot.h"
#include "px11/px11_entity.h"

#include <cstdint>
#include <string>
#include <vector>

/// The records in the header of a P2/11 file: here those of acquisition lines and preplots. The other subjects have
/// headers of their own.
namespace Domain::Px11 {

/// I, J and K name the record that the comment is about.
struct P2_P2SpecificHeaderComment : EntityOf<RecordType::C2> {
    std::int32_t I = NullInteger;
    std::int32_t J = NullInteger;
    std::int32_t K = NullInteger;
    std::string Comment;

    void Fields(auto &f) {
        // The first number may be blank while the other two may not, so a comment can name its
        // record by j and k alone.
        f("i", I, MayBeBlank);
        f("j", J);
        f("k", K);
        f.Comment(Comment);
    }
};

struct P2_AcquisitionLinePrefix : EntityOf<RecordType::H2_0_0_0> {
    std::string Description = "Line Prefix";
    std::string Prefix;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Prefix", Prefix);
    }
};

struct P2_AcquisitionLineDetails : EntityOf<RecordType::H2_0_0_1> {
    std::string Description = "Acquisition Line Details";
    std::int32_t AcqLineReferenceNumber = NullInteger;
    std::string LineName;
    std::int32_t LineSequenceNumber = NullInteger;
    std::string LineDescription;
    std::int32_t PointNumberFormatCode = NullInteger;

    void Fields(auto &f) {
        f.Fixed(Description);
        // A line may come without a reference number, so code that looks lines up by it has to
        // allow for that; the name is not optional.
        f("Acq. Line Reference Number", AcqLineReferenceNumber, MayBeBlank);
        f("Line name", LineName);
        f("Line sequence number", LineSequenceNumber, MayBeBlank);
        f("Line description", LineDescription, MayBeBlank);
        // This field ends the line, so below Version20 it is simply absent, no other field moves,
        // and PointNumberFormatCode stays NullInteger unless something else sets it.
        if (f.revision >= Px11Revision::Version20) {
            f("Point Number Format Code", PointNumberFormatCode);
        }
    }
};

// The record that other preplot records refer to: attributes, extension fields and line details
// name it by PreplotTypeReferenceNumber.
struct P2_PreplotRecordTypeDefinition : EntityOf<RecordType::H2_0_1_0> {
    std::string Description = "Preplot Record Type Definition";
    std::int32_t PreplotTypeReferenceNumber = NullInteger;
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
        // The count and the list are separate members, and nothing here keeps them in step. Code
        // that adds a definition must also set the count, so two definitions go with a count of 2.
        // Without extensions the list may be blank, but the count may not.
        f("Number of Record Extension Fields Recorded Per Preplot Line", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

struct P2_PreplotRecordTypeAttributes : EntityOf<RecordType::H2_0_1_1> {
    std::string AttributeName;
    std::int32_t PreplotTypeReferenceNumber = NullInteger;
    std::int32_t AttributeReferenceNumber = NullInteger;
    Variant AttributeValue;
    std::int32_t AttributeUnits = NullInteger;
    std::string AttributeUnitName;

    void Fields(auto &f) {
        // The attribute's name takes the place of the fixed description, so what the record is
        // about can be told from its text as well as from its reference number.
        f.Description("Attribute Name", AttributeName);
        f("Preplot Type Reference Number", PreplotTypeReferenceNumber);
        f("Attribute Reference Number", AttributeReferenceNumber);
        f("Attribute Value", AttributeValue);
        f("Attribute Units", AttributeUnits);
        f("Attribute Unit Name", AttributeUnitName);
    }
};

// The list in the type definition is counted per preplot line, this one per preplot record. It
// therefore names a PreplotDataType besides the preplot type.
struct P2_PreplotAdditionalDataFieldsDefinition : EntityOf<RecordType::H2_0_1_2> {
    std::string Description = "Preplot Record Extension Field Definition";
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

struct P2_PreplotLineDetails : EntityOf<RecordType::H2_0_2_0> {
    std::string Description = "Preplot Line Details";
    std::int32_t PreplotTypeReferenceNumber = NullInteger;
    std::int32_t PreplotLineReferenceNumber = NullInteger;
    std::string PreplotLineName;
    Variant FirstPointNumber;
    Variant LastPointNumber;
    REF RecordExtensionFields;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Preplot Type Reference Number", PreplotTypeReferenceNumber);
        f("Preplot Line Reference Number", PreplotLineReferenceNumber);
        f("Preplot Line Name", PreplotLineName);
        f("First Point Number", FirstPointNumber);
        f("Last Point Number", LastPointNumber);
        // Below Version20 the line ends with the last point number. Extension fields that an
        // entity holds are then not visited, so they do not get into a line of such a revision.
        if (f.revision >= Px11Revision::Version20) {
            f("Record Extension Fields", RecordExtensionFields, MayBeBlank);
        }
    }
};

/// One point of a line.
struct P2_PreplotLine_SinglePositionRecord : EntityOf<RecordType::H2_0_2_1> {
    std::int32_t PreplotLineReferenceNumber = NullInteger;
    std::int32_t SegmentNumber = NullInteger;
    Variant PreplotPointNumber;
    Variant CoordinateA1, CoordinateA2, CoordinateA3;
    Variant CoordinateB1, CoordinateB2, CoordinateB3;
    REF RecordExtensionFields;

    void Fields(auto &f) {
        f("Preplot Line Reference Number", PreplotLineReferenceNumber);
        f("Segment Number", SegmentNumber);
        // Line and segment number stand once, before the group; what follows repeats for each
        // point. A line with points 101, 102 and 103 gives three entities that agree in those two
        // numbers and have their own point number and coordinates.
        f.Group();
        f("Preplot Point Number", PreplotPointNumber);
        f("CRS A Coordinate 1", CoordinateA1);
        f("CRS A Coordinate 2", CoordinateA2);
        f("CRS A Coordinate 3", CoordinateA3, MayBeBlank);
        // No FirstItemOnly here: each point has its own coordinates B, unlike the receivers in the
        // H2_0_2_6 record.
        f("CRS B Coordinate 1", CoordinateB1);
        f("CRS B Coordinate 2", CoordinateB2);
        f("CRS B Coordinate 3", CoordinateB3, MayBeBlank);
        f("Record Extension Fields", RecordExtensionFields, MayBeBlank);
    }
};

struct P2_PreplotLine_LineSegmentRecord : SegmentEntityOf<RecordType::H2_0_2_2> {
    void Fields(auto &f) {
        SegmentFields(f);
        // The extension fields come last in the three segment records, so a field that belongs to
        // one kind of segment has to go before this call, as RadiusAdjustment does.
        ExtensionFields(f);
    }
};

// Adds nothing to its base but the record type and the order of the two parts; the spiral has the
// same base and one more field.
struct P2_PreplotLine_ArcSegmentRecord : CurvedSegmentEntityOf<RecordType::H2_0_2_3> {
    void Fields(auto &f) {
        CurveFields(f);
        ExtensionFields(f);
    }
};

struct P2_PreplotLine_SpiralSegmentRecord : CurvedSegmentEntityOf<RecordType::H2_0_2_4> {
    Variant RadiusAdjustment;

    void Fields(auto &f) {
        CurveFields(f);
        // Stands between two parts that come from the base, which is why the base offers them as
        // separate calls and not as one finished list.
        f("Radius Adjustment", RadiusAdjustment);
        ExtensionFields(f);
    }
};

/// One receiver at a point of a line. Only the first of a line has coordinates B.
struct P2_Receiver_StreamermountedPreplotLine_PointPositionRecord : EntityOf<RecordType::H2_0_2_6> {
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
        // The point number stands before the group here, unlike in H2_0_2_1, because such a line
        // holds several receivers at one point. With point 101 and three receivers, three entities
        // carry 101, each with its own streamer, group number and coordinates A.
        f.Group();
        f("Streamer Reference Number", StreamerReferenceNumber);
        f("Receiver Group Number", ReceiverGroupNumber);
        f("CRS A Coordinate 1", CoordinateA1);
        f("CRS A Coordinate 2", CoordinateA2);
        f("CRS A Coordinate 3", CoordinateA3, MayBeBlank);
        f("CRS B Coordinate 1", CoordinateB1, FirstItemOnly);
        f("CRS B Coordinate 2", CoordinateB2, FirstItemOnly);
        // Even the first receiver may leave this coordinate blank, while its other two coordinates
        // B are expected.
        f("CRS B Coordinate 3", CoordinateB3, FirstItemOnly | MayBeBlank);
        // Belongs to the group and has no FirstItemOnly, so each receiver can have extension
        // fields of its own.
        f("Record Extension Fields", RecordExtensionFields, MayBeBlank);
    }
};

} // namespace Domain::Px11

namespace Domain {

using PxRecord_C2 = PxRecordOf<Px11::P2_P2SpecificHeaderComment>;
using PxRecord_H2000 = PxRecordOf<Px11::P2_AcquisitionLinePrefix>;
using PxRecord_H2001 = PxRecordOf<Px11::P2_AcquisitionLineDetails>;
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
