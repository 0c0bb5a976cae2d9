/*
 * Writes the header of a Px11 file from entities in memory. Lists of record types fix which
 * records are written and in what order; HeaderWriter walks such a list, takes the entities of
 * each type from the header and turns them into lines. Definitions of a CRS or transformation
 * follow their identifications, group by group. The write methods of Px11Export each add one part,
 * so the caller sets the order of the parts: WriteCommonHeader includes neither the file
 * identification nor the P1 records or comments.
 */
#include "px11/export/px11_export.h"

#include "foundation/app_constants.h"
#include "foundation/files/paths.h"
#include "foundation/streams/stream_writer.h"
#include "foundation/text/text_encoding.h"
#include "px11/entities/entities_hc.h"
#include "px11/entities/entities_p1_definitions.h"
#include "px11/entities/entities_preplot.h"
#include "px11/header.h"

#include <optional>

namespace Domain {

namespace {

using namespace Px11;

/// Record types in the order in which they are written.
template <class... Entity> struct Records {
    static bool Has(RecordType type) { return ((type == Entity::type) || ...); }
};

using GeneralRecords =
    Records<HC_ProjectName, HC_SurveyDescription, HC_GeographicExtent, HC_Client, HC_GeophysicalContractor,
            HC_PositioningContractor, HC_PositionProcessingContractor, HC_ReferenceSystemsSummaryInformation,
            HC_UnitsofMeasureDefinition, HC_ExampleUnitConversion, HC_TimeReferenceSystem, HC_ExampleTimeConversions>;
using CRSIdentifications = Records<HC_CoordinateReferenceSystemImplicitIdentification>;
using CRSDefinitions =
    Records<HC_CoordinateReferenceSystemDetails_ExplicitDefinition, HC_CompoundCRSHorizontalCRSIdentification,
            HC_CompoundCRSVerticalCRSIdentification, HC_BaseCRSDetails, HC_GeodeticDatumDetails,
            HC_PrimeMeridianDetails, HC_EllipsoidDetails, HC_VerticalDatumDetails, HC_EngineeringDatumDetails,
            HC_ProjectionConversionDetails, HC_ProjectionConversionMethodDetails,
            HC_ProjectionConversionParameterDetails, HC_CoordinateSystemDetails, HC_CoordinateAxisDetails>;
using TransformationIdentifications = Records<HC_CoordinateTransformationImplicitIdentification>;
using TransformationDefinitions = Records<HC_CoordinateTransformationName, HC_CoordinateTransformationDetails,
                                          HC_CoordinateTransformationMethodDetails,
                                          HC_TransformationParameterFileDetails, HC_TransformationParameterDetails>;
using ExamplePoints = Records<HC_ExamplePointConversion>;
using SurveyConfigurationRecords =
    Records<HC_GeneralSurveyConfigurationInformation, HC_ProductionSystemInformation, HC_ProductionSystemAttributes,
            HC_AuxiliaryChannelDefinition, HC_AttributeRecordTypeDefinition, HC_ReceiverTypeDefinition,
            HC_ReceiverAttributes_LandandOBSseismic, HC_ObjectSummaryInformation, HC_PositioningObjectAttributes>;
using P1Records =
    Records<P1_FileContentsDescription, P1_FileProcessingDetails, P1_FileContentsAttribute,
            P1_P1S1PositionRecordTypeDefinitions, P1_P1S1PositionRecordQualityDefinition,
            P1_R1ReceiverRecordTypeDefinition, P1_R1ReceiverRecordQualityDefinition, P1_SeismicReceiverGroupDefinition,
            P1_X1RelationRecordDefinition, P1_N1PreplotRecordTypeDefinition, P1_N1PreplotRecordTypeAttributes,
            P1_N1PreplotAdditionalDataFieldsDefinition, P1_M1SurveyPerimeterDefinition, P1_M1SurveyPerimeterAttributes,
            P1_D1CurrentPredictionRecordDefinition>;
using Comments = Records<HC_Comment_general, HC_AdditionalInformation>;

/// The CRS or transformation that a definition belongs to.
template <class Entity> std::optional<int> GroupOf(const Entity &entity) {
    // Members are looked up by name at compile time, and the first name found decides. An HC_1_4_1
    // record with compound CRS 3 and horizontal CRS 1 is in group 3, so it is written with the
    // compound CRS and not with its horizontal part.
    if constexpr (requires { entity.CompoundCRSNumber; }) {
        return entity.CompoundCRSNumber;
    } else if constexpr (requires { entity.CoordinateTransformationNumber; }) {
        return entity.CoordinateTransformationNumber;
    } else if constexpr (requires { entity.CRSNumber; }) {
        return entity.CRSNumber;
    } else {
        // Equal to no given group, so such records are written just where no group is asked for.
        return std::nullopt;
    }
}

template <class Entity> void WriteRecord(const Entity &entity, Px11Revision revision, App::StreamWriter &stream) {
    // Passes this one entity, so entities are not gathered into a common line. An empty result
    // writes nothing, not even a blank line.
    if (const std::string line = WriteLine<Entity>({entity}, revision); !line.empty()) {
        stream.WriteLine(Utils::ToAnsi(line));
    }
}

// Keeps references, so it must not outlive the header and the stream; the methods below build one
// on the spot and drop it on return.
struct HeaderWriter {
    const Px11Header &header;
    Px11Revision revision;
    App::StreamWriter &stream;

    /// All records of these types, or those of one group.
    template <class... Entity> void Write(Records<Entity...>, std::optional<int> group = {}) const {
        (WriteType<Entity>(group), ...);
    }

    template <class Identification, class Definitions>
    void WriteGroups(Records<Identification> identifications, Definitions definitions) const {
        // The identifications come first, then the definitions for each in turn: with CRS 1 and 2,
        // both identifications, what defines 1, then what defines 2. Numbers should be unique,
        // since a number that two identifications share has its definitions written twice. A
        // definition whose number no identification has is not written.
        Write(identifications);
        for (const Identification &identification : header.All<Identification>()) {
            Write(definitions, GroupOf(identification));
        }
    }

    template <class Entity> void WriteType(std::optional<int> group) const {
        for (const Entity &entity : header.All<Entity>()) {
            if (!group || GroupOf(entity) == group) {
                WriteRecord(entity, revision, stream);
            }
        }
    }
};

} // namespace

Px11Export::Px11Export(std::string outputPath, Px11Revision revision)
    : outputPath_(std::move(outputPath)), revision_(revision) {}

bool Px11Export::Writes(RecordType type) const {
    // The lists are empty objects, passed for their types alone. A list that is added to the write
    // methods has to be added here too, or this method would deny records that are written.
    const auto isIn = [type](auto... lists) { return (lists.Has(type) || ...); };
    // The file identifications are in none of the lists, since they are made by this class and not
    // taken from the header. They are accepted without a look at the revision.
    return type == RecordType::IOGP || type == RecordType::OGP ||
           (ExistsInRevision(type, revision_) &&
            isIn(GeneralRecords(), CRSIdentifications(), CRSDefinitions(), TransformationIdentifications(),
                 TransformationDefinitions(), ExamplePoints(), SurveyConfigurationRecords(), P1Records(), Comments()));
}

void Px11Export::WriteFileIdentificationRecord(App::StreamWriter &stream, int formatCode, App::DateTime time) const {
    // Generic, so that both record types share one body: the braces fill FormatCode as a number in
    // one and as a list of one in the other. Format code 1 gives a description that ends in " P1".
    const auto write = [&](auto record) {
        record.ContentsDescription = std::string(RecordTypeIdentifier(record.type)) + " P" + std::to_string(formatCode);
        record.FormatCode = {formatCode};
        record.FormatVersionNumber = Px11RevisionToVersion(revision_);
        record.FileIssueNumber = 1;
        record.DateFileWritten = time;
        record.TimeFileWritten = time;
        record.NameOfFile = Utils::ExtractFileName(outputPath_);
        record.PreparedBy = App::MakerFullName;
        WriteRecord(record, revision_, stream);
    };
    if (IsPx11Version2(revision_)) {
        write(HC_FileIdentificationRecordv2());
    } else {
        write(HC_FileIdentificationRecord());
    }
}

void Px11Export::WriteCommonHeader(const Px11Header &header, App::StreamWriter &stream) const {
    const HeaderWriter writer{header, revision_, stream};
    writer.Write(GeneralRecords());
    writer.WriteGroups(CRSIdentifications(), CRSDefinitions());
    writer.WriteGroups(TransformationIdentifications(), TransformationDefinitions());
    writer.Write(ExamplePoints());
    writer.Write(SurveyConfigurationRecords());
}

void Px11Export::WriteP1HeaderRecords(const Px11Header &header, App::StreamWriter &stream) const {
    // No groups here: the records come type by type in the order of the list, and within a type in
    // the order in which the header gives them.
    HeaderWriter{header, revision_, stream}.Write(P1Records());
}

void Px11Export::WriteCommentRecords(const Px11Header &header, App::StreamWriter &stream) const {
    HeaderWriter{header, revision_, stream}.Write(Comments());
}

} // namespace Domain
