/*
 * Turns header records of a P1/11 file into plain structs, whose Fields method passes the members
 * one by one to a visitor f with their labels and options. The visitor is a template parameter
 * taken by reference, so a single list can serve different kinds of processing, and the order of
 * the calls is the order of the fields in the record. Records refer to one another by number, not
 * by pointer, and nothing here checks that a number exists. The aliases at the end wrap the
 * structs in PxRecordOf under names made from the record code: H1_0_2_0 becomes PxRecord_H1020.
 */
#pragma once

#include "px11/entities/px11_entity.h"

#include <cstdint>
#include <string>
#include <vector>

/// The records in the header of a P1/11 file that say what the file holds and how to read its other records: C1 and H1,
/// without those of preplot lines.
namespace Domain::Px11 {

// Adds nothing to its base, which gets the record code C1 and supplies the whole content of the
// comment record.
struct P1_P1SpecificHeaderComment : RecordCommentEntityOf<RecordType::C1> {};

struct P1_FileContentsDescription : EntityOf<RecordType::H1_0_0_0> {
    std::string Description = "File Contents Description";
    // The free text of the record. Description above is the constant heading that identifies the
    // record, so the two must not be swapped.
    std::string ContentsDescription;
    std::string AnyOtherDetails;

    // The heading goes first through Fixed, because its text is given by the struct and is not
    // data of the file. Moving a later call moves that field in the record; moving a member
    // declaration does not.
    void Fields(auto &f) {
        f.Fixed(Description);
        f("Description", ContentsDescription);
        // MayBeBlank marks a field that can be left empty. A field passed without it, such as the
        // one before, is expected to have a value.
        f("Any Other Details", AnyOtherDetails, MayBeBlank);
    }
};

struct P1_FileProcessingDetails : EntityOf<RecordType::H1_0_1_0> {
    std::string Description = "Processing Details";
    std::string Details;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Details", Details);
    }
};

struct P1_FileContentsAttribute : EntityOf<RecordType::H1_0_2_0> {
    std::string AttributeName;
    // NullInteger stands for "no value", so a missing number stays distinct from a real 0. The
    // other integer members start the same way, and the real ones with NullReal.
    std::int32_t AttributeReferenceNumber = NullInteger;
    // A Variant because the type of the value depends on the attribute, which may be a number in
    // one record and text in another.
    Variant AttributeValue;
    std::int32_t AttributeUnits = NullInteger;
    std::string AttributeUnitName;

    void Fields(auto &f) {
        // The attribute's name takes the place that the fixed heading has in other records. It
        // differs from record to record, so it goes through Description with a label, and the
        // struct has no default text for it.
        f.Description("Attribute Name", AttributeName);
        f("Attribute Reference Number", AttributeReferenceNumber);
        f("Attribute Value", AttributeValue, MayBeBlank);
        f("Attribute Units", AttributeUnits, MayBeBlank);
        f("Attribute Unit Name", AttributeUnitName, MayBeBlank);
    }
};

struct P1_P1S1PositionRecordTypeDefinitions : EntityOf<RecordType::H1_1_0_0> {
    std::string Description = "Position Record Type Definition";
    // The number by which other records can refer to this definition, such as the quality
    // definition, which has a field with the same label.
    std::int32_t RecordTypeNumber = NullInteger;
    std::int32_t CRSNumberA = NullInteger;
    std::int32_t CRSNumberB = NullInteger;
    std::int32_t CRSNumberC = NullInteger;
    std::int32_t TRSNumber = NullInteger;
    std::int32_t PointNumberFormatCode = NullInteger;
    // A member of its own, not computed from the vector below: adding a definition to the vector
    // leaves this count as it was, so code that builds a record has to set both.
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Record Type Number", RecordTypeNumber);
        f("CRS A Number", CRSNumberA);
        f("CRS B Number", CRSNumberB);
        f("CRS C Number", CRSNumberC, MayBeBlank);
        f("TRS Number", TRSNumber);
        f("Point Number Format Code", PointNumberFormatCode);
        f("Number of Record Extension Fields Recorded Per Record", NumberOfRecordExtensionFields);
        // May be blank, since a record type can have no extension fields; the count before it has
        // no such option and is then given as 0.
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

/// The quality values of P1 and S1, and of R1 records.
template <RecordType Type> struct QualityDefinitionEntityOf : EntityOf<Type> {
    std::int32_t RecordTypeNumber = NullInteger;
    double ConfidenceLevel = NullReal;
    std::string AdditionalQualityInformation;
    std::int32_t ErrorEllipseLinearUnitCode = NullInteger;
    std::int32_t ErrorEllipseAngleUnitCode = NullInteger;
    std::int32_t NumberOfAdditionalQualityMeasures = NullInteger;
    std::vector<REFDefinition> AdditionalQualityMeasureDefinitions;

  protected:
    // Called by a derived Fields after its own Fixed call; calling it first would put the heading
    // behind the data. It is protected because alone it gives an incomplete record. The options
    // for the two unit codes are a parameter, as they are the one point in which the two records'
    // lists differ.
    void QualityFields(auto &f, unsigned unitOptions) {
        f("Record Type Number", RecordTypeNumber);
        f("Confidence Level", ConfidenceLevel);
        f("Additional Information on Quality Values", AdditionalQualityInformation, MayBeBlank);
        f("Error Ellipse Linear Unit Code", ErrorEllipseLinearUnitCode, unitOptions);
        f("Error Ellipse Angle Unit Code", ErrorEllipseAngleUnitCode, unitOptions);
        f("Number of Additional Quality Measures Recorded Per Record", NumberOfAdditionalQualityMeasures);
        f("Additional Quality Measure Definition", AdditionalQualityMeasureDefinitions, MayBeBlank);
    }
};

struct P1_P1S1PositionRecordQualityDefinition : QualityDefinitionEntityOf<RecordType::H1_1_0_1> {
    std::string Description = "Position Record Quality Definition";

    void Fields(auto &f) {
        f.Fixed(Description);
        // Here the error ellipse units can be left out: MayBeBlank reaches both the linear and the
        // angle unit code.
        QualityFields(f, MayBeBlank);
    }
};

struct P1_R1ReceiverRecordQualityDefinition : QualityDefinitionEntityOf<RecordType::H1_2_0_1> {
    std::string Description = "Receiver Record Quality Definition";

    void Fields(auto &f) {
        f.Fixed(Description);
        // With 0 no option is set, so for receivers both unit codes are required, unlike in the
        // position record's definition.
        QualityFields(f, 0);
    }
};

struct P1_R1ReceiverRecordTypeDefinition : EntityOf<RecordType::H1_2_0_0> {
    std::string Description = "Receiver Record Type Definition";
    std::int32_t RecordTypeNumber = NullInteger;
    // Has no counterpart in the position record definition: a line of receiver records can hold
    // several receivers, and this is the upper limit for one line.
    std::int32_t MaximumReceiversPerLine = NullInteger;
    std::int32_t CRSNumberA = NullInteger;
    std::int32_t CRSNumberB = NullInteger;
    std::int32_t CRSNumberC = NullInteger;
    std::int32_t TRSNumber = NullInteger;
    std::int32_t PointNumberFormatCode = NullInteger;
    // Separate from the point number format, so that receiver groups and points can be numbered in
    // different ways.
    std::int32_t ReceiverGroupNumberFormatCode = NullInteger;
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Record Type Number", RecordTypeNumber);
        f("Maximum Receivers per File Record Line", MaximumReceiversPerLine);
        f("CRS A Number", CRSNumberA);
        f("CRS B Number", CRSNumberB);
        // Of the three CRS numbers just this one is optional. When it is absent the member keeps
        // NullInteger, which must not be looked up as a CRS.
        f("CRS C Number", CRSNumberC, MayBeBlank);
        f("TRS Number", TRSNumber);
        f("Point Number Format Code", PointNumberFormatCode);
        f("Receiver Group Number Format Code", ReceiverGroupNumberFormatCode);
        f("Number of Record Extension Fields Recorded Per Record", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

/// One section of a streamer in which the receiver groups are evenly spaced.
struct P1_SeismicReceiverGroupDefinition : EntityOf<RecordType::H1_2_2_0> {
    std::string Description = "Receiver Group Definition";
    std::int32_t RecordTypeNumber = NullInteger;
    std::int32_t StreamerReferenceNumber = NullInteger;
    // Group numbers are Variants, unlike the integer reference numbers above, so code that counts
    // from first to last has to look at the type of the value first.
    Variant FirstGroupNumber;
    double FirstGroupAcrossOffset = NullReal;
    double FirstGroupAlongOffset = NullReal;
    double FirstGroupAboveOffset = NullReal;
    Variant LastGroupNumber;
    double LastGroupAcrossOffset = NullReal;
    double LastGroupAlongOffset = NullReal;
    double LastGroupAboveOffset = NullReal;
    std::int32_t NumberOfGroupsInSection = NullInteger;
    // A list although the label speaks of one distance, so that a single field can carry several
    // values.
    std::vector<double> DistancesBetweenGroupCentres;
    std::int32_t ReceiverTypeReferenceNumber = NullInteger;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Record Type Number", RecordTypeNumber);
        f("Streamer reference number", StreamerReferenceNumber);
        // Starts the part of the line that repeats. What comes before is shared: a line for
        // streamer 2 with two sections gives two entities, both with StreamerReferenceNumber 2 and
        // each with its own offsets and group numbers. A field added above this call becomes
        // common to the line, one added below it belongs to a section.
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

/// In version 1.0 there is one type of relation, without a number.
struct P1_X1RelationRecordDefinition : EntityOf<RecordType::H1_3_0_0> {
    std::string Description = "Relation Record Definition";
    // This and the next two members are passed from version 1.1 on. For an older file they are
    // left at NullInteger, so code that matches relations by number has to allow for that.
    std::int32_t RecordTypeNumber = NullInteger;
    std::int32_t SourceRecordTypeNumber = NullInteger;
    std::int32_t ReceiverRecordTypeNumber = NullInteger;
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    // The layout depends on the visitor's revision, so that has to be set before this is called.
    // From version 1.1 on five fields follow the heading; in version 1.0 the three numbers are
    // skipped and two follow, the count and the definitions.
    void Fields(auto &f) {
        const bool hasNumbers = f.revision >= Px11Revision::Version11;
        f.Fixed(Description);
        if (hasNumbers) {
            f("Record Type Number", RecordTypeNumber);
            f("Source Record Type Number", SourceRecordTypeNumber);
            f("Receiver Record Type Number", ReceiverRecordTypeNumber);
        }
        f("Number of Record Extension Fields Recorded Per Position Record", NumberOfRecordExtensionFields);
        // The definitions may be blank from version 1.1 on, while in version 1.0 the options are 0
        // and the field is required.
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, hasNumbers ? MayBeBlank : 0);
    }
};

struct P1_M1SurveyPerimeterDefinition : EntityOf<RecordType::H1_5_0_0> {
    std::string Description = "Survey Perimeter Definition";
    std::int32_t PerimeterNumber = NullInteger;
    std::string PerimeterName;
    std::int32_t CRSNumberA = NullInteger;
    std::int32_t CRSNumberB = NullInteger;
    // The type is given twice, as a code here and in words in the next member. Both are required,
    // and nothing here keeps them in step.
    std::int32_t PerimeterType = NullInteger;
    std::string PerimeterTypeDescription;
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Perimeter Number", PerimeterNumber);
        f("Perimeter Name", PerimeterName);
        f("CRS A Number", CRSNumberA);
        f("CRS B Number", CRSNumberB);
        f("Perimeter Type", PerimeterType);
        f("Perimeter Type Description", PerimeterTypeDescription);
        f("Number of Record Extension Fields Recorded Per Position Record", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

/// One attribute, which may belong to several perimeters.
struct P1_M1SurveyPerimeterAttributes : EntityOf<RecordType::H1_5_0_1> {
    std::string AttributeName;
    // The perimeters the attribute applies to, by their PerimeterNumber. An attribute shared by
    // perimeters 1 and 3 is one entity with both numbers in this list, so a search for a
    // perimeter's attributes has to look through the whole list.
    std::vector<std::int32_t> PerimeterNumbers;
    std::int32_t AttributeReferenceNumber = NullInteger;
    Variant AttributeValue;
    std::int32_t AttributeUnits = NullInteger;
    std::string AttributeUnitName;

    void Fields(auto &f) {
        f.Description("Attribute Name", AttributeName);
        f("Perimeter Number", PerimeterNumbers);
        f("Attribute Reference Number", AttributeReferenceNumber);
        // Required here, whereas the attribute of the file contents may have a blank value.
        f("Attribute Value", AttributeValue);
        f("Attribute Units", AttributeUnits, MayBeBlank);
        f("Attribute Unit Name", AttributeUnitName);
    }
};

struct P1_D1CurrentPredictionRecordDefinition : EntityOf<RecordType::H1_6_0_0> {
    std::string Description = "Current Prediction Record Type Definition";
    std::int32_t CurrentRecordTypeNumber = NullInteger;
    std::string CountryCode;
    std::string AcquisitionAreaName;
    // A single CRS, where the position, receiver and perimeter definitions have an A and a B
    // number.
    std::int32_t CRSNumber = NullInteger;
    std::int32_t TimeReference = NullInteger;
    std::int32_t UnitCode = NullInteger;
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Current Record Type Number", CurrentRecordTypeNumber);
        f("Country Code", CountryCode);
        f("Acquisition Area Name", AcquisitionAreaName);
        f("CRS Number", CRSNumber);
        f("Time Reference", TimeReference);
        f("Unit Code", UnitCode);
        f("Number of Record Extension Fields Recorded Per Record", NumberOfRecordExtensionFields);
        // As in the other definitions, the list comes last, after its count, since its length
        // varies from record to record.
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

} // namespace Domain::Px11

namespace Domain {

using PxRecord_C1 = PxRecordOf<Px11::P1_P1SpecificHeaderComment>;
using PxRecord_H1000 = PxRecordOf<Px11::P1_FileContentsDescription>;
using PxRecord_H1010 = PxRecordOf<Px11::P1_FileProcessingDetails>;
using PxRecord_H1020 = PxRecordOf<Px11::P1_FileContentsAttribute>;
using PxRecord_H1100 = PxRecordOf<Px11::P1_P1S1PositionRecordTypeDefinitions>;
using PxRecord_H1101 = PxRecordOf<Px11::P1_P1S1PositionRecordQualityDefinition>;
using PxRecord_H1200 = PxRecordOf<Px11::P1_R1ReceiverRecordTypeDefinition>;
using PxRecord_H1201 = PxRecordOf<Px11::P1_R1ReceiverRecordQualityDefinition>;
using PxRecord_H1220 = PxRecordOf<Px11::P1_SeismicReceiverGroupDefinition>;
using PxRecord_H1300 = PxRecordOf<Px11::P1_X1RelationRecordDefinition>;
using PxRecord_H1500 = PxRecordOf<Px11::P1_M1SurveyPerimeterDefinition>;
using PxRecord_H1501 = PxRecordOf<Px11::P1_M1SurveyPerimeterAttributes>;
using PxRecord_H1600 = PxRecordOf<Px11::P1_D1CurrentPredictionRecordDefinition>;

} // namespace Domain
