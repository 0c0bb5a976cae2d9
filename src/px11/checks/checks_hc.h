/*
 * Declares an overload set in which the static type of a header record picks its checks. Whatever
 * one record tells another goes through the CheckContext that is handed along, since the functions
 * take nothing else but the record itself. The record comes as a non-const reference, which leaves
 * a check free to write to it, for instance to set the data type of a value. Types with nothing to
 * compare have empty inline bodies, and a few types have a `Register` overload beside their
 * `Check` for the work that has to wait for the end of the header.
 */
#pragma once

#include "px11/checks/check_context.h"
#include "px11/entities/entities_hc.h"

/// The checks of the common header records. `Register` is the second pass, after the last line of the header: it sees
/// definitions that stand further down.
namespace Domain::Px11 {

// The two forms of the file identification are separate types with an overload each, so a caller
// must hold the record as the form that was read for the right one to be picked.
void Check(HC_FileIdentificationRecordv2 &e, CheckContext &c);
void Check(HC_FileIdentificationRecord &e, CheckContext &c);
void Check(HC_Fileversionhistory &e, CheckContext &c);
void Check(HC_UnitsofMeasureDefinition &e, CheckContext &c);
void Check(HC_ExampleUnitConversion &e, CheckContext &c);
void Check(HC_TimeReferenceSystem &e, CheckContext &c);
void Check(HC_ExampleTimeConversions &e, CheckContext &c);
void Check(HC_CoordinateReferenceSystemImplicitIdentification &e, CheckContext &c);
void Check(HC_CoordinateReferenceSystemRelatedFileVersion &e, CheckContext &c);
void Check(HC_CoordinateReferenceSystemDetails_ExplicitDefinition &e, CheckContext &c);
void Check(HC_CompoundCRSHorizontalCRSIdentification &e, CheckContext &c);
void Check(HC_CompoundCRSVerticalCRSIdentification &e, CheckContext &c);
void Check(HC_BaseCRSDetails &e, CheckContext &c);
void Check(HC_GeodeticDatumDetails &e, CheckContext &c);
void Check(HC_PrimeMeridianDetails &e, CheckContext &c);
void Check(HC_EllipsoidDetails &e, CheckContext &c);
void Check(HC_VerticalDatumDetails &e, CheckContext &c);
void Check(HC_EngineeringDatumDetails &e, CheckContext &c);
void Check(HC_ProjectionConversionDetails &e, CheckContext &c);
void Check(HC_ProjectionConversionMethodDetails &e, CheckContext &c);
void Check(HC_ProjectionConversionParameterDetails &e, CheckContext &c);
void Check(HC_CoordinateSystemDetails &e, CheckContext &c);
void Check(HC_CoordinateAxisDetails &e, CheckContext &c);
void Check(HC_CoordinateTransformationImplicitIdentification &e, CheckContext &c);
void Check(HC_CoordinateTransformationName &e, CheckContext &c);
void Check(HC_CoordinateTransformationDetails &e, CheckContext &c);
void Check(HC_CoordinateTransformationMethodDetails &e, CheckContext &c);
void Check(HC_TransformationParameterFileDetails &e, CheckContext &c);
void Check(HC_TransformationParameterDetails &e, CheckContext &c);
void Check(HC_ExamplePointConversion &e, CheckContext &c);
void Check(HC_Examplepointconversion_involvingadynamicCRS &e, CheckContext &c);
void Check(HC_GeneralSurveyConfigurationInformation &e, CheckContext &c);
void Check(HC_ProductionSystemInformation &e, CheckContext &c);
void Check(HC_ProductionSystemAttributes &e, CheckContext &c);
void Check(HC_AuxiliaryChannelDefinition &e, CheckContext &c);
void Check(HC_AttributeRecordTypeDefinition &e, CheckContext &c);
void Check(HC_ReceiverTypeDefinition &e, CheckContext &c);
void Check(HC_ReceiverAttributes_LandandOBSseismic &e, CheckContext &c);
void Check(HC_ObjectSummaryInformation &e, CheckContext &c);
void Check(HC_PositioningObjectAttributes &e, CheckContext &c);

// These have nothing to be checked against.
inline void Check(HC_CommonHeaderComment_contextsensitive &, CheckContext &) {}
// The bodies are empty but must exist: code that calls `Check` for whatever record type it holds
// would not compile for a type without an overload. They are `inline` because several source files
// may include this header, which would otherwise define them more than once.
inline void Check(HC_Comment_general &, CheckContext &) {}
inline void Check(HC_AdditionalInformation &, CheckContext &) {}
inline void Check(HC_ProjectName &, CheckContext &) {}
inline void Check(HC_SurveyDescription &, CheckContext &) {}
inline void Check(HC_GeographicExtent &, CheckContext &) {}
inline void Check(HC_Client &, CheckContext &) {}
inline void Check(HC_GeophysicalContractor &, CheckContext &) {}
inline void Check(HC_PositioningContractor &, CheckContext &) {}
inline void Check(HC_PositionProcessingContractor &, CheckContext &) {}
inline void Check(HC_PreplotProducer &, CheckContext &) {}
inline void Check(HC_BinGridProducer &, CheckContext &) {}
inline void Check(HC_ReferenceSystemsSummaryInformation &, CheckContext &) {}

// These seven types go through both passes: each has a `Check` above as well. A new reference to
// something that may stand further down in the header belongs in `Register`, since `Check` would
// look for it too early.
void Register(HC_CompoundCRSHorizontalCRSIdentification &e, CheckContext &c);
void Register(HC_CompoundCRSVerticalCRSIdentification &e, CheckContext &c);
void Register(HC_ExamplePointConversion &e, CheckContext &c);
void Register(HC_Examplepointconversion_involvingadynamicCRS &e, CheckContext &c);
void Register(HC_ReceiverAttributes_LandandOBSseismic &e, CheckContext &c);
void Register(HC_ObjectSummaryInformation &e, CheckContext &c);
void Register(HC_PositioningObjectAttributes &e, CheckContext &c);

} // namespace Domain::Px11
