/*
 * Describes header records as plain values, one struct per record type. `Fields` hands the members
 * to a visitor `f` in the order of the line, and the visitor decides what is done with them, so
 * the order of these calls is the file format and must not be changed for looks. Some lists depend
 * on `f.revision`, which can shift the fields that follow. Numbers start as NullInteger or
 * NullReal until something sets them. The aliases at the end name the `PxRecordOf` class of each
 * entity.
 */
#pragma once

#include "px11/px11_entity.h"

#include <cstdint>
#include <string>
#include <vector>

/// The common header: identification, comments and HC records.
namespace Domain::Px11 {

// The identification record that the export picks when IsPx11Version2 holds. It differs from the
// OGP record below in its record type and in FormatCode, which is a single number here and a list
// there.
struct HC_FileIdentificationRecordv2 : EntityOf<RecordType::IOGP> {
    std::string ContentsDescription;
    std::int32_t FormatCode = NullInteger;
    double FormatVersionNumber = NullReal;
    std::int32_t FileIssueNumber = NullInteger;
    App::DateTime DateFileWritten;
    App::DateTime TimeFileWritten;
    std::string NameOfFile;
    std::string PreparedBy;

    void Fields(auto &f) {
        f("Contents Description", ContentsDescription);
        f("Format Code", FormatCode);
        f("Format Version Number", FormatVersionNumber);
        f("File Issue Number", FileIssueNumber);
        f("Date File Written", DateFileWritten);
        // TimeFileWritten has the same type as DateFileWritten, so a plain call to `f` could not
        // tell them apart by type; `Time` marks this one as a time.
        f.Time("Time File Written", TimeFileWritten);
        f("Name of File", NameOfFile);
        f("Prepared By", PreparedBy);
    }
};

struct HC_FileIdentificationRecord : EntityOf<RecordType::OGP> {
    std::string ContentsDescription;
    // A list, so one file can name several formats. The export fills it with `{formatCode}`, a
    // list of one.
    std::vector<std::int32_t> FormatCode;
    double FormatVersionNumber = NullReal;
    std::int32_t FileIssueNumber = NullInteger;
    App::DateTime DateFileWritten;
    App::DateTime TimeFileWritten;
    std::string NameOfFile;
    std::string PreparedBy;

    void Fields(auto &f) {
        f("Contents Description", ContentsDescription);
        f("Format Code", FormatCode);
        f("Format Version Number", FormatVersionNumber);
        f("File Issue Number", FileIssueNumber);
        f("Date File Written", DateFileWritten);
        f.Time("Time File Written", TimeFileWritten);
        f("Name of File", NameOfFile);
        f("Prepared By", PreparedBy);
    }
};

// Introduces a CRS under its number in the file. The export writes these records first and then,
// for each of them, the definitions with the same CRSNumber; a definition whose number has no such
// record is left out.
struct HC_CoordinateReferenceSystemImplicitIdentification : EntityOf<RecordType::HC_1_3_0> {
    std::string Description = "CRS Number/EPSG Code/Name/Source";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGCRSCode = NullInteger;
    std::string CRSName;
    std::string EPSGDatabaseVersion;
    App::DateTime EPSGDatabaseDate;
    std::string EPSGDatabaseSource;
    std::string AnyOtherDetails;

    // Without a code this gives NullInteger, whereas types that do not override it give 0; callers
    // have to expect both.
    std::int32_t GetRefNumber() const override { return EPSGCRSCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumber);
        f("EPSG CRS Code", EPSGCRSCode, MayBeBlank);
        f("CRS Name", CRSName);
        f("Version of EPSG-compliant database referenced", EPSGDatabaseVersion, MayBeBlank);
        f("Date of EPSG-compliant database referenced", EPSGDatabaseDate, MayBeBlank);
        f("Source of EPSG-compliant database referenced", EPSGDatabaseSource, MayBeBlank);
        f("Any Other Details", AnyOtherDetails, MayBeBlank);
    }
};

// Comes first among the definitions of a CRS, ahead of datum and coordinate system, because the
// export's list CRSDefinitions starts with it.
struct HC_CoordinateReferenceSystemDetails_ExplicitDefinition : EntityOf<RecordType::HC_1_4_0> {
    std::string Description = "CRS Number/EPSG Code/Type/Name";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGCRSCode = NullInteger;
    std::int32_t CRSTypeCode = NullInteger;
    std::string CRSType;
    std::string CRSName;

    std::int32_t GetRefNumber() const override { return EPSGCRSCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumber);
        f("EPSG CRS Code", EPSGCRSCode, MayBeBlank);
        f("CRS Type Code", CRSTypeCode);
        f("CRS Type", CRSType);
        f("CRS Name", CRSName);
    }
};

struct HC_CompoundCRSHorizontalCRSIdentification : EntityOf<RecordType::HC_1_4_1> {
    std::string Description = "Compound Horizontal CRS";
    // GroupOf in the export looks for a member of this name. Under another name the code would
    // still compile, but the record would belong to no group and drop out of the common header.
    std::int32_t CompoundCRSNumber = NullInteger;
    std::int32_t HorizontalCRSNumber = NullInteger;
    std::int32_t EPSGHorizontalCRSCode = NullInteger;
    std::string HorizontalCRSName;

    std::int32_t GetRefNumber() const override { return EPSGHorizontalCRSCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Compound CRS Number", CompoundCRSNumber);
        f("Horizontal CRS Number", HorizontalCRSNumber);
        // Below Version11 the line has no code and the name directly follows the CRS number.
        // Compound CRS 3 with horizontal CRS 1 gives 3, 1, name on an older line and 3, 1, code,
        // name on a newer one.
        if (f.revision >= Px11Revision::Version11) {
            f("EPSG Horizontal CRS Code", EPSGHorizontalCRSCode, MayBeBlank);
        }
        f("Horizontal CRS Name", HorizontalCRSName);
    }
};

struct HC_CompoundCRSVerticalCRSIdentification : EntityOf<RecordType::HC_1_4_2> {
    std::string Description = "Compound Vertical CRS";
    std::int32_t CompoundCRSNumber = NullInteger;
    std::int32_t VerticalCRSNumber = NullInteger;
    std::int32_t EPSGVerticalCRSCode = NullInteger;
    std::string VerticalCRSName;

    std::int32_t GetRefNumber() const override { return EPSGVerticalCRSCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Compound CRS Number", CompoundCRSNumber);
        f("Vertical CRS Number", VerticalCRSNumber);
        // As in the horizontal record, a lower revision skips the code, which leaves the member as
        // it was, and the name moves up one field.
        if (f.revision >= Px11Revision::Version11) {
            f("EPSG Vertical CRS Code", EPSGVerticalCRSCode, MayBeBlank);
        }
        f("Vertical CRS Name", VerticalCRSName);
    }
};

struct HC_GeodeticDatumDetails : EntityOf<RecordType::HC_1_4_4> {
    std::string Description = "Geodetic Datum";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGDatumCode = NullInteger;
    std::string DatumName;
    App::DateTime RealizationEpoch;
    App::DateTime PublicationDate;
    double FrameReferenceEpoch = NullReal; ///< given for dynamic datums

    std::int32_t GetRefNumber() const override { return EPSGDatumCode; }

    void Fields(auto &f) {
        const bool isVersion2 = f.revision >= Px11Revision::Version20;
        // The description stands before the epoch in the line, so its wording has to be settled
        // before the epoch is visited: from the member if that is filled already, or else from
        // what `HasText` reports. An epoch of 2010.0 gives "Dynamic Geodetic Datum" at Version20;
        // at Version11 the same entity gives "Geodetic Datum" and its epoch is not visited.
        const bool isDynamic = isVersion2 && (FrameReferenceEpoch != NullReal || f.HasText(11));
        f.Fixed(Description, isDynamic ? "Dynamic Geodetic Datum" : "Geodetic Datum");
        f("CRS Number", CRSNumber);
        f("EPSG Datum Code", EPSGDatumCode, MayBeBlank);
        f("Datum name", DatumName);
        // The fields that depend on the revision stand at the end, so no other field moves: the
        // list has four fields below Version11, five from Version11 and seven from Version20.
        if (f.revision >= Px11Revision::Version11) {
            f("Realization Epoch", RealizationEpoch, MayBeBlank);
        }
        if (isVersion2) {
            f("Publication Date", PublicationDate, MayBeBlank);
            f("Frame Reference Epoch", FrameReferenceEpoch, MayBeBlank);
        }
    }
};

struct HC_CoordinateSystemDetails : EntityOf<RecordType::HC_1_6_0> {
    std::string Description = "Coordinate System";
    std::int32_t CRSNumber = NullInteger;
    std::int32_t EPSGCoordinateSystemCode = NullInteger;
    std::string CoordinateSystemName;
    std::int32_t CoordinateSystemTypeReference = NullInteger;
    std::string CoordinateSystemTypeName;
    std::int32_t Dimension = NullInteger;

    // The code of the coordinate system, not of the CRS that uses it; CRSNumber makes that link.
    std::int32_t GetRefNumber() const override { return EPSGCoordinateSystemCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("CRS Number", CRSNumber);
        f("EPSG Coordinate System Code", EPSGCoordinateSystemCode, MayBeBlank);
        f("Coordinate System Name", CoordinateSystemName);
        f("Coordinate System Type Reference", CoordinateSystemTypeReference);
        f("Coordinate System Type Name", CoordinateSystemTypeName);
        f("Dimension", Dimension);
    }
};

// Has no CRSNumber, so it belongs to no CRS, and the export writes it with the survey
// configuration. It carries no EPSG code either and keeps the 0 of the base class.
struct HC_ObjectSummaryInformation : EntityOf<RecordType::HC_2_3_0> {
    std::string ObjectFullName;
    std::int32_t ObjectReferenceNumber = NullInteger;
    std::string ObjectShortName;
    std::int32_t ObjectTypeReferenceCode = NullInteger;
    std::string ObjectType;
    std::string ObjectModelDetails;
    // An object can carry several systems and be towed by several others. Each list is still
    // handed to the visitor in one call.
    std::vector<std::int32_t> SystemsOnThisObject;
    std::vector<std::int32_t> TowedByObjectRefNumbers;
    double AcrossOffset = NullReal;
    double AlongOffset = NullReal;
    double AboveOffset = NullReal;
    std::string DescriptionOfLocalReferencePoint;
    std::int32_t NumberOfObjectsTowed = NullInteger;
    std::int32_t NumberOfExternalPositionSensors = NullInteger;
    std::int32_t NumberOfNetworkNodes = NullInteger;

    void Fields(auto &f) {
        // The name stands where other records have their fixed description. It varies from object
        // to object, hence `Description` and not `Fixed`.
        f.Description("Object Full Name", ObjectFullName);
        f("Object Reference Number", ObjectReferenceNumber);
        f("Object Short Name", ObjectShortName);
        f("Object Type Reference Code", ObjectTypeReferenceCode);
        f("Object Type", ObjectType);
        f("Object Model Details", ObjectModelDetails, MayBeBlank);
        f("Systems On This Object", SystemsOnThisObject, MayBeBlank);
        f("Towed By Object Ref. Numbers", TowedByObjectRefNumbers, MayBeBlank);
        f("Across Offset", AcrossOffset, MayBeBlank);
        f("Along Offset", AlongOffset, MayBeBlank);
        f("Above Offset", AboveOffset, MayBeBlank);
        f("Description of Local Reference Point", DescriptionOfLocalReferencePoint);
        f("Number of Objects Towed By this Object", NumberOfObjectsTowed, MayBeBlank);
        f("Number of External Position Sensors", NumberOfExternalPositionSensors, MayBeBlank);
        f("Number of Network Nodes Located on this Object", NumberOfNetworkNodes, MayBeBlank);
    }
};

} // namespace Domain::Px11

namespace Domain {

using PxRecord_IOGP = PxRecordOf<Px11::HC_FileIdentificationRecordv2>;
using PxRecord_OGP = PxRecordOf<Px11::HC_FileIdentificationRecord>;
using PxRecord_HC130 = PxRecordOf<Px11::HC_CoordinateReferenceSystemImplicitIdentification>;
using PxRecord_HC140 = PxRecordOf<Px11::HC_CoordinateReferenceSystemDetails_ExplicitDefinition>;
using PxRecord_HC141 = PxRecordOf<Px11::HC_CompoundCRSHorizontalCRSIdentification>;
using PxRecord_HC142 = PxRecordOf<Px11::HC_CompoundCRSVerticalCRSIdentification>;
using PxRecord_HC144 = PxRecordOf<Px11::HC_GeodeticDatumDetails>;
using PxRecord_HC160 = PxRecordOf<Px11::HC_CoordinateSystemDetails>;
using PxRecord_HC230 = PxRecordOf<Px11::HC_ObjectSummaryInformation>;

} // namespace Domain
