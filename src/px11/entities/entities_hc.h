#pragma once

#include "px11/entities/entities_crs.h"
#include "px11/entities/px11_entity.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// The common header: identification, comments and HC records. Those of coordinate reference systems and
/// transformations, HC,1,3,0 to HC,1,9,1, are in entities_crs.h.
namespace Domain::Px11 {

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
        f.Time("Time File Written", TimeFileWritten, WholeSeconds);
        f("Name of File", NameOfFile);
        f("Prepared By", PreparedBy);
    }
};

struct HC_FileIdentificationRecord : EntityOf<RecordType::OGP> {
    std::string ContentsDescription;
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
        f.Time("Time File Written", TimeFileWritten, WholeSeconds);
        f("Name of File", NameOfFile);
        f("Prepared By", PreparedBy);
    }
};

struct HC_CommonHeaderComment_contextsensitive : RecordCommentEntityOf<RecordType::CC> {};

struct HC_Comment_general : EntityOf<RecordType::CC_0_0_0> {
    std::string Comment;

    void Fields(auto &f) { f.Comment(Comment, MayBeBlank); }
};

struct HC_AdditionalInformation : EntityOf<RecordType::CC_1_0_0> {
    std::string Comment;

    void Fields(auto &f) { f.Comment(Comment, MayBeBlank); }
};

struct HC_Fileversionhistory : EntityOf<RecordType::HC_0_0_0> {
    std::string Description = "File Version History";
    std::int32_t VersionIdentifier = NullInteger;
    std::string VersionDescription;
    std::string VersionDataSummary;
    std::string FilePurpose;
    double VersionNumber = NullReal;
    App::DateTime DateFileWritten;
    std::string IssuedBy;
    std::string AnyOtherDetails;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Version Identifier", VersionIdentifier);
        f("Version Description", VersionDescription);
        f("Version Data Summary", VersionDataSummary);
        f("File Purpose", FilePurpose, MayBeBlank);
        f("Version Number", VersionNumber);
        f("Date File Written", DateFileWritten);
        f("Issued By", IssuedBy);
        f("Any Other Details", AnyOtherDetails);
    }
};

struct HC_ProjectName : EntityOf<RecordType::HC_0_1_0> {
    std::string Description = "Project Name";
    std::string ProjectIdentifier;
    std::string ProjectName;
    App::DateTime StartDateOfProject;
    App::DateTime EndDateOfProject;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Project identifier", ProjectIdentifier);
        f("Project name", ProjectName);
        f("Start Date of Project", StartDateOfProject);
        f("End Date of Project", EndDateOfProject, MayBeBlank);
    }
};

struct HC_SurveyDescription : EntityOf<RecordType::HC_0_2_0> {
    std::string Description = "Survey Description";
    std::string SurveyGeneralType;
    std::string SurveyLayoutDescription;
    std::string SurveyLocation;
    std::vector<std::int32_t> NumericCountryCodes;
    std::vector<std::string> TextCountryCodes;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Survey General Type", SurveyGeneralType);
        f("Survey Layout Description", SurveyLayoutDescription);
        f("Survey Location", SurveyLocation);
        f("Numeric Country Codes", NumericCountryCodes);
        f("Text Country Codes", TextCountryCodes);
    }
};

struct HC_GeographicExtent : EntityOf<RecordType::HC_0_3_0> {
    std::string Description = "Geographic Extent";
    double WesternmostLongitude = NullReal;
    double EasternmostLongitude = NullReal;
    double SouthernmostLatitude = NullReal;
    double NorthernmostLatitude = NullReal;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Bounding Box Westernmost Longitude", WesternmostLongitude, TwoDecimals);
        f("Bounding Box Easternmost Longitude", EasternmostLongitude, TwoDecimals);
        f("Bounding Box Southernmost Latitude", SouthernmostLatitude, TwoDecimals);
        f("Bounding Box Northernmost Latitude", NorthernmostLatitude, TwoDecimals);
    }
};

struct HC_Client : EntityOf<RecordType::HC_0_4_0> {
    std::string Description = "Client";
    std::string ClientCompanyName;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Client Company Name", ClientCompanyName);
    }
};

struct HC_GeophysicalContractor : EntityOf<RecordType::HC_0_5_0> {
    std::string Description = "Geophysical Contractor";
    std::string GeophysicalContractorCompanyName;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Geophysical Contractor Company Name", GeophysicalContractorCompanyName);
    }
};

struct HC_PositioningContractor : EntityOf<RecordType::HC_0_6_0> {
    std::string Description = "Positioning Contractor";
    std::string PositioningContractorCompanyName;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Positioning Contractor Company Name", PositioningContractorCompanyName);
    }
};

struct HC_PositionProcessingContractor : EntityOf<RecordType::HC_0_7_0> {
    std::string Description = "Position Processing Contractor";
    std::string PositionProcessingContractorCompanyName;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Position Processing Contractor Company Name", PositionProcessingContractorCompanyName);
    }
};

struct HC_PreplotProducer : EntityOf<RecordType::HC_0_8_0> {
    std::string Description = "Preplot Producer";
    std::string PreplotProducerCompanyName;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Preplot Producer Contractor/Company Name", PreplotProducerCompanyName);
    }
};

struct HC_BinGridProducer : EntityOf<RecordType::HC_0_9_0> {
    std::string Description = "Bin Grid Producer";
    std::string BinGridProducerCompanyName;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Bin Grid Producer Contractor/Company Name", BinGridProducerCompanyName);
    }
};

struct HC_ReferenceSystemsSummaryInformation : EntityOf<RecordType::HC_1_0_0> {
    std::string Description = "Reference Systems Summary";
    std::int32_t NumberOfUnitsOfMeasureDefined = NullInteger;
    std::int32_t NumberOfTimeReferenceSystemsDefined = NullInteger;
    std::int32_t NumberOfCoordinateReferenceSystemsDefined = NullInteger;
    std::int32_t NumberOfCoordinateOperationsDefined = NullInteger;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Number of Units of Measure defined", NumberOfUnitsOfMeasureDefined);
        f("Number of Time Reference Systems defined", NumberOfTimeReferenceSystemsDefined);
        f("Number of Coordinate Reference Systems defined", NumberOfCoordinateReferenceSystemsDefined);
        f("Number of Coordinate Operations defined", NumberOfCoordinateOperationsDefined);
    }
};

struct HC_UnitsofMeasureDefinition : EntityOf<RecordType::HC_1_1_0> {
    std::string Description = "Unit of Measure";
    std::int32_t UnitNumber = NullInteger;
    std::string UnitName;
    std::string QuantityTypeName;
    std::int32_t DataTypeReference = NullInteger;
    std::int32_t BaseUnitNumber = NullInteger;
    double ConversionFactorA = NullReal;
    double ConversionFactorB = NullReal;
    double ConversionFactorC = NullReal;
    double ConversionFactorD = NullReal;
    std::string UnitDescription;
    std::int32_t EPSGUnitCode = NullInteger;
    std::string SourceDescription;
    std::string SourceVersionDetails;
    Variant SourceUnitCode;

    std::int32_t GetRefNumber() const override { return EPSGUnitCode; }

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Unit Number", UnitNumber);
        f("Unit Name", UnitName);
        f("Quantity Type Name", QuantityTypeName);
        f("Data Type Reference", DataTypeReference);
        f("Base Unit Number", BaseUnitNumber, MayBeBlank);
        f("Conversion Factor A", ConversionFactorA, MayBeBlank | AllDigits);
        f("Conversion Factor B", ConversionFactorB, MayBeBlank | AllDigits);
        f("Conversion Factor C", ConversionFactorC, MayBeBlank | AllDigits);
        f("Conversion Factor D", ConversionFactorD, MayBeBlank | AllDigits);
        f("Description", UnitDescription);
        f("EPSG Unit Code", EPSGUnitCode, MayBeBlank);
        f("Source Description", SourceDescription);
        f("Source Version Details", SourceVersionDetails);
        f("Source Unit Code", SourceUnitCode);
    }
};

/// The value in one of the units that the line converts between.
struct HC_ExampleUnitConversion : EntityOf<RecordType::HC_1_1_1> {
    std::string Description = "Example Unit Conversion";
    std::int32_t ExampleNumber = NullInteger;
    std::int32_t UnitNumber = NullInteger;
    Variant Value;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Example number", ExampleNumber);
        f.Group();
        f("Unit Number", UnitNumber);
        f("Value", Value, AllDigits);
    }
};

struct HC_TimeReferenceSystem : EntityOf<RecordType::HC_1_2_0> {
    std::string Description = "Time Reference System";
    std::int32_t TRSNumber = NullInteger;
    std::int32_t TimeReferenceCode = NullInteger;
    double TimeReferenceOffsetFromUTC = NullReal;
    std::string ReferenceDescription;
    std::int32_t RelativeFlag = NullInteger;
    App::DateTime ReferenceDate;
    std::int32_t UnitCode = NullInteger;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("TRS Number", TRSNumber);
        f("Time Reference Code", TimeReferenceCode);
        f("Time Reference Offset from UTC", TimeReferenceOffsetFromUTC);
        f("Reference Description", ReferenceDescription);
        f("Relative Flag", RelativeFlag);
        f("Reference Date", ReferenceDate, MayBeBlank);
        f("Unit Code", UnitCode);
    }
};

/// The time in one of the systems that the line converts between.
struct HC_ExampleTimeConversions : EntityOf<RecordType::HC_1_2_1> {
    std::string Description = "Example Time Conversion";
    std::int32_t ExampleNumber = NullInteger;
    std::int32_t TRSNumber = NullInteger;
    Variant TimeValue;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Example Number", ExampleNumber);
        f.Group();
        f("TRS Number", TRSNumber);
        f("Time Value", TimeValue);
    }
};

struct HC_GeneralSurveyConfigurationInformation : EntityOf<RecordType::HC_2_0_0> {
    std::string Description = "Survey Configuration";
    std::int32_t NumberOfProductionSystemsDefined = NullInteger;
    std::int32_t NumberOfReceiverTypesDefined = NullInteger;
    std::int32_t NumberOfPositioningObjectsDefined = NullInteger;
    std::int32_t OffsetModeUnitCode = NullInteger;
    std::string OffsetModeUnitName;

    void Fields(auto &f) {
        f.Fixed(Description);
        f("Number of Production Systems Defined", NumberOfProductionSystemsDefined);
        f("Number of Receiver Types Defined", NumberOfReceiverTypesDefined);
        f("Number of Positioning Objects Defined", NumberOfPositioningObjectsDefined);
        f("Offset Mode Unit Code", OffsetModeUnitCode);
        f("Offset Mode Unit Name", OffsetModeUnitName);
    }
};

struct HC_ProductionSystemInformation : EntityOf<RecordType::HC_2_1_0> {
    std::string SystemName;
    std::int32_t SystemReferenceNumber = NullInteger;
    std::string SystemType;
    std::string SystemModelDetails;
    std::string SoftwareVersion;
    App::DateTime SoftwareVersionDate;

    void Fields(auto &f) {
        f.Description("System Name", SystemName);
        f("System Reference Number", SystemReferenceNumber);
        f("System Type", SystemType);
        f("System Model Details", SystemModelDetails);
        f("Software Version", SoftwareVersion);
        f("Software Version Date", SoftwareVersionDate);
    }
};

/// What the attributes of production systems, receiver types and objects have in common.
template <RecordType Type> struct AttributeEntityOf : EntityOf<Type> {
    std::string AttributeName;
    std::int32_t AttributeReferenceNumber = NullInteger;
    Variant AttributeValue;
    std::int32_t AttributeUnits = NullInteger;
    std::string AttributeUnitName;

  protected:
    void AttributeFields(auto &f, std::string_view ownerName, std::int32_t &owner) {
        f.Description("Attribute Name", AttributeName);
        f(ownerName, owner);
        f("Attribute Reference Number", AttributeReferenceNumber);
        f("Attribute Value", AttributeValue, MayBeBlank);
        f("Attribute Units", AttributeUnits, MayBeBlank);
        f("Attribute Unit Name", AttributeUnitName, MayBeBlank);
    }
};

struct HC_ProductionSystemAttributes : AttributeEntityOf<RecordType::HC_2_1_1> {
    std::int32_t SystemReferenceNumber = NullInteger;

    void Fields(auto &f) { AttributeFields(f, "System Reference Number", SystemReferenceNumber); }
};

struct HC_AuxiliaryChannelDefinition : EntityOf<RecordType::HC_2_1_2> {
    std::string AuxiliaryGroupDescription;
    std::int32_t RecordingSystemRefNumber = NullInteger;
    std::int32_t GroupNumber = NullInteger;
    std::int32_t ChannelNumber = NullInteger;
    std::string ChannelType;
    std::string ChannelDescription;
    std::int32_t TRSNumber = NullInteger;
    std::int32_t UnitCode = NullInteger;
    std::string UnitName;

    void Fields(auto &f) {
        f.Description("Auxiliary Group Description", AuxiliaryGroupDescription);
        f("Recording System Ref. Number", RecordingSystemRefNumber);
        f("Group Number", GroupNumber, MayBeBlank);
        f("Channel Number", ChannelNumber);
        f("Channel Type", ChannelType);
        f("Channel Description", ChannelDescription, MayBeBlank);
        f("TRS Number", TRSNumber);
        f("Unit Code", UnitCode, MayBeBlank);
        f("Unit Name", UnitName, MayBeBlank);
    }
};

struct HC_AttributeRecordTypeDefinition : EntityOf<RecordType::HC_2_1_3> {
    std::string AttributeRecordTypeDefinition;
    std::int32_t SystemReferenceNumber = NullInteger;
    std::int32_t AttributeRecordTypeNumber = NullInteger;
    std::int32_t TRSNumber = NullInteger;
    std::int32_t PointNumberFormatCode = NullInteger;
    std::int32_t NumberOfRecordExtensionFields = NullInteger;
    std::vector<REFDefinition> RecordExtensionFieldDefinitions;

    void Fields(auto &f) {
        f("Attribute Record Type Definition", AttributeRecordTypeDefinition);
        f("System Reference Number", SystemReferenceNumber);
        f("Attribute Record Type Number", AttributeRecordTypeNumber);
        f("TRS Number", TRSNumber);
        f("Point Number Format Code", PointNumberFormatCode);
        f("Number of Record Extension Fields Recorded per Record", NumberOfRecordExtensionFields);
        f("Record Extension Field Definition", RecordExtensionFieldDefinitions, MayBeBlank);
    }
};

struct HC_ReceiverTypeDefinition : EntityOf<RecordType::HC_2_2_0> {
    std::string ReceiverTypeFullName;
    std::int32_t ReceiverTypeReferenceNumber = NullInteger;
    std::string ReceiverTypeShortName;
    std::int32_t ReceiverTypeReferenceCode = NullInteger;
    std::string ReceiverType;
    std::string ReceiverModelDetails;

    void Fields(auto &f) {
        f.Description("Receiver Type Full Name", ReceiverTypeFullName);
        f("Receiver Type Reference Number", ReceiverTypeReferenceNumber);
        f("Receiver Type Short Name", ReceiverTypeShortName);
        if (f.revision >= Px11Revision::Version20) {
            f("Receiver Type Reference Code", ReceiverTypeReferenceCode);
        }
        f("Receiver Type", ReceiverType);
        f("Receiver Model Details", ReceiverModelDetails);
    }
};

struct HC_ReceiverAttributes_LandandOBSseismic : AttributeEntityOf<RecordType::HC_2_2_1> {
    std::int32_t ReceiverTypeReferenceNumber = NullInteger;

    void Fields(auto &f) { AttributeFields(f, "Receiver Type Reference Number", ReceiverTypeReferenceNumber); }
};

struct HC_ObjectSummaryInformation : EntityOf<RecordType::HC_2_3_0> {
    std::string ObjectFullName;
    std::int32_t ObjectReferenceNumber = NullInteger;
    std::string ObjectShortName;
    std::int32_t ObjectTypeReferenceCode = NullInteger;
    std::string ObjectType;
    std::string ObjectModelDetails;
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

struct HC_PositioningObjectAttributes : AttributeEntityOf<RecordType::HC_2_3_1> {
    std::int32_t ObjectReferenceNumber = NullInteger;

    void Fields(auto &f) { AttributeFields(f, "Object Reference Number", ObjectReferenceNumber); }
};

} // namespace Domain::Px11

namespace Domain {

using PxRecord_IOGP = PxRecordOf<Px11::HC_FileIdentificationRecordv2>;
using PxRecord_OGP = PxRecordOf<Px11::HC_FileIdentificationRecord>;
using PxRecord_CC = PxRecordOf<Px11::HC_CommonHeaderComment_contextsensitive>;
using PxRecord_CC000 = PxRecordOf<Px11::HC_Comment_general>;
using PxRecord_CC100 = PxRecordOf<Px11::HC_AdditionalInformation>;
using PxRecord_HC000 = PxRecordOf<Px11::HC_Fileversionhistory>;
using PxRecord_HC010 = PxRecordOf<Px11::HC_ProjectName>;
using PxRecord_HC020 = PxRecordOf<Px11::HC_SurveyDescription>;
using PxRecord_HC030 = PxRecordOf<Px11::HC_GeographicExtent>;
using PxRecord_HC040 = PxRecordOf<Px11::HC_Client>;
using PxRecord_HC050 = PxRecordOf<Px11::HC_GeophysicalContractor>;
using PxRecord_HC060 = PxRecordOf<Px11::HC_PositioningContractor>;
using PxRecord_HC070 = PxRecordOf<Px11::HC_PositionProcessingContractor>;
using PxRecord_HC080 = PxRecordOf<Px11::HC_PreplotProducer>;
using PxRecord_HC090 = PxRecordOf<Px11::HC_BinGridProducer>;
using PxRecord_HC100 = PxRecordOf<Px11::HC_ReferenceSystemsSummaryInformation>;
using PxRecord_HC110 = PxRecordOf<Px11::HC_UnitsofMeasureDefinition>;
using PxRecord_HC111 = PxRecordOf<Px11::HC_ExampleUnitConversion>;
using PxRecord_HC120 = PxRecordOf<Px11::HC_TimeReferenceSystem>;
using PxRecord_HC121 = PxRecordOf<Px11::HC_ExampleTimeConversions>;
using PxRecord_HC200 = PxRecordOf<Px11::HC_GeneralSurveyConfigurationInformation>;
using PxRecord_HC210 = PxRecordOf<Px11::HC_ProductionSystemInformation>;
using PxRecord_HC211 = PxRecordOf<Px11::HC_ProductionSystemAttributes>;
using PxRecord_HC212 = PxRecordOf<Px11::HC_AuxiliaryChannelDefinition>;
using PxRecord_HC213 = PxRecordOf<Px11::HC_AttributeRecordTypeDefinition>;
using PxRecord_HC220 = PxRecordOf<Px11::HC_ReceiverTypeDefinition>;
using PxRecord_HC221 = PxRecordOf<Px11::HC_ReceiverAttributes_LandandOBSseismic>;
using PxRecord_HC230 = PxRecordOf<Px11::HC_ObjectSummaryInformation>;
using PxRecord_HC231 = PxRecordOf<Px11::HC_PositioningObjectAttributes>;

} // namespace Domain
