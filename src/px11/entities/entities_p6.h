/*
 * Gives the C6, H6, B6 and M6 records plain members and, apart from C6, a Fields template that
 * passes them by reference to a visitor f, in record order and with their field names. The visitor
 * decides what is done with a member, so one list can serve reading as well as writing. Header and
 * data records meet through numbers: B6 carries the Record Type Number that H6,1 also has, M6 the
 * Perimeter Number of H6,2. Nothing here checks that such a number exists. The aliases at the end
 * wrap each struct in PxRecordOf.
 */
#pragma once

#include "px11/entities/px11_entity.h"

#include <cstdint>
#include <string>
#include <vector>

/// The records that only P6/11 files have: bin grids and survey perimeters.
namespace Domain::Px11 {

// The body is empty because the content comes from RecordCommentEntityOf; the struct ties that
// base to record type C6 and gives it a name.
struct P6_P6SpecificHeaderComment : RecordCommentEntityOf<RecordType::C6> {};

struct P6_FileContentsDescription : EntityOf<RecordType::H6_0_0_0> {
    std::string Description = "File Contents Description";
    // Not to be confused with Description, which holds the fixed text that opens the record. The
    // field that is named "Description" in Fields fills this member, so the two must not be
    // swapped.
    std::string ContentsDescription;
    std::string AnyOtherDetails;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Description", ContentsDescription);
        f("Any Other Details", AnyOtherDetails, MayBeBlank);
    }
};

struct P6_FileProcessingDetails : EntityOf<RecordType::H6_0_1_0> {
    std::string Description = "Processing Details";
    std::string Details;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Details", Details);
    }
};

struct P6_FileContentsAttribute : EntityOf<RecordType::H6_0_2_0> {
    std::string AttributeName;
    std::int32_t UniqueAttributeNumber = NullInteger;
    Variant AttributeValue;
    std::int32_t AttributeUnits = NullInteger;
    std::string AttributeUnitName;

    void Fields(auto &f) {
        // The opening slot, which holds a fixed text in the records above, carries the name of the
        // attribute here. It therefore goes through f.Description with a label instead of f.Fixed,
        // and the struct has no Description member.
        f.Description("Attribute Name", AttributeName);
        f("Unique Attribute Number", UniqueAttributeNumber);
        f("Attribute Value", AttributeValue);
        f("Attribute Units", AttributeUnits, MayBeBlank);
        f("Attribute Unit Name", AttributeUnitName, MayBeBlank);
    }
};

struct P6_BinNodePositionRecordTypeDefinitions : EntityOf<RecordType::H6_1_0_0> {
    std::string Description = "Bin Node Position Record Definition";
    std::int32_t RecordTypeNumber = NullInteger;
    std::int32_t CRSNumberA = NullInteger;
    std::int32_t CRSNumberB = NullInteger;
    // The count is a field of its own and is not derived from the list here. Code that adds or
    // removes a definition has to set it too: two definitions go with a count of 2. The list may
    // be blank, which fits a count of 0.
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Record Type Number", RecordTypeNumber);
        f("CRS A Number", CRSNumberA);
        // The second CRS has to be given here, even though the B6 records may leave their B
        // coordinates blank.
        f("CRS B Number", CRSNumberB);
        f("Number of Record Extension Fields Recorded Per Record", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

struct P6_M6SurveyPerimeterDefinition : EntityOf<RecordType::H6_2_0_0> {
    std::string Description = "Survey Perimeter Definition";
    std::int32_t PerimeterNumber = NullInteger;
    std::string Name;
    std::int32_t CRSNumberA = NullInteger;
    std::int32_t CRSNumberB = NullInteger;
    std::int32_t PerimeterType = NullInteger;
    std::string PerimeterTypeDescription;
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Perimeter Number", PerimeterNumber);
        f("Name", Name);
        f("CRS A Number", CRSNumberA);
        f("CRS B Number", CRSNumberB);
        f("Perimeter Type", PerimeterType);
        f("Perimeter Type Description", PerimeterTypeDescription);
        // Counts the extension fields of the M6 position records, not those of this header record.
        f("Number of Record Extension Fields Recorded Per Position Record", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

struct P6_BinGridAttributes : EntityOf<RecordType::H6_3_0_0> {
    std::string AttributeName;
    std::int32_t UniqueAttributeNumber = NullInteger;
    std::int32_t CRSNumber = NullInteger;
    Variant AttributeValue;
    std::int32_t AttributeUnits = NullInteger;
    std::string AttributeUnitName;

    void Fields(auto &f) {
        f.Description("Attribute Name", AttributeName);
        f("Unique Attribute Number", UniqueAttributeNumber);
        f("CRS Number", CRSNumber);
        // May be blank here, unlike the value in P6_FileContentsAttribute, so code that handles
        // both kinds of attribute must expect an empty one from a bin grid.
        f("Attribute Value", AttributeValue, MayBeBlank);
        f("Attribute Units", AttributeUnits, MayBeBlank);
        f("Attribute Unit Name", AttributeUnitName, MayBeBlank);
    }
};

struct P6_BinNodePositionRecord : EntityOf<RecordType::B6> {
    std::int32_t RecordVersion = NullInteger;
    // Links the node to the H6,1 definition with the same number, which gives the two CRS numbers
    // and the layout of the extension fields.
    std::int32_t RecordTypeNumber = NullInteger;
    Variant CoordinateA1, CoordinateA2, CoordinateA3;
    Variant CoordinateB1, CoordinateB2, CoordinateB3;
    REF RecordExtensionFields;

    void Fields(auto &f) {
        f("Record Version", RecordVersion);
        f("Record Type Number", RecordTypeNumber);
        f("CRS A Coordinate 1", CoordinateA1);
        f("CRS A Coordinate 2", CoordinateA2);
        f("CRS A Coordinate 3", CoordinateA3, MayBeBlank);
        // Any B coordinate may be blank, whereas A1 and A2 are required. A node given in CRS A
        // alone is thus a complete record.
        f("CRS B Coordinate 1", CoordinateB1, MayBeBlank);
        f("CRS B Coordinate 2", CoordinateB2, MayBeBlank);
        f("CRS B Coordinate 3", CoordinateB3, MayBeBlank);
        f("Record Extension Fields", RecordExtensionFields, MayBeBlank);
    }
};

/// One corner of a perimeter.
struct P6_SurveyPerimeterPositions : EntityOf<RecordType::M6> {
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
        f("Point Number", PointNumber);
        // The method belongs to the stretch from this point to the next one, not to the point
        // itself, and may be blank.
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

} // namespace Domain::Px11

namespace Domain {

using PxRecord_C6 = PxRecordOf<Px11::P6_P6SpecificHeaderComment>;
using PxRecord_H6000 = PxRecordOf<Px11::P6_FileContentsDescription>;
using PxRecord_H6010 = PxRecordOf<Px11::P6_FileProcessingDetails>;
using PxRecord_H6020 = PxRecordOf<Px11::P6_FileContentsAttribute>;
using PxRecord_H6100 = PxRecordOf<Px11::P6_BinNodePositionRecordTypeDefinitions>;
using PxRecord_H6200 = PxRecordOf<Px11::P6_M6SurveyPerimeterDefinition>;
using PxRecord_H6300 = PxRecordOf<Px11::P6_BinGridAttributes>;
using PxRecord_B6 = PxRecordOf<Px11::P6_BinNodePositionRecord>;
using PxRecord_M6 = PxRecordOf<Px11::P6_SurveyPerimeterPositions>;

} // namespace Domain
