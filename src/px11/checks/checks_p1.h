/*
 * Declares the overloads by which a P1/11 record, or the list of receivers from one line, is
 * checked against the definitions of the header. Definitions store properties in the CheckContext
 * under their type numbers, and data records fetch them from there, so the calls have to follow
 * the order of the file. Each type with a `Register` overload also has a `Check`, and `Register`
 * has to run after it.
 */
#pragma once

#include "px11/checks/check_context.h"
#include "px11/entities/entities_p1.h"

/// The checks of the P1/11 records; those of preplot lines are in checks_preplot.cpp. `Register` is the second pass: it
/// sees definitions that stand further down, and the axes of compound CRSs.
namespace Domain::Px11 {

// Free text and descriptions hold no references and no values to be typed, but still need an
// overload so that a caller can treat all record types alike.
inline void Check(P1_P1SpecificHeaderComment &, CheckContext &) {}
inline void Check(P1_FileContentsDescription &, CheckContext &) {}
inline void Check(P1_FileProcessingDetails &, CheckContext &) {}
void Check(P1_FileContentsAttribute &e, CheckContext &c);

// The position and receiver type definitions come before the records that name them: quality,
// group and X1 definitions refer to their numbers.
void Check(P1_P1S1PositionRecordTypeDefinitions &e, CheckContext &c);
void Check(P1_P1S1PositionRecordQualityDefinition &e, CheckContext &c);
void Check(P1_R1ReceiverRecordTypeDefinition &e, CheckContext &c);
void Check(P1_R1ReceiverRecordQualityDefinition &e, CheckContext &c);
void Check(P1_SeismicReceiverGroupDefinition &e, CheckContext &c);
void Register(P1_SeismicReceiverGroupDefinition &e, CheckContext &c);
void Check(P1_X1RelationRecordDefinition &e, CheckContext &c);
void Check(P1_M1SurveyPerimeterDefinition &e, CheckContext &c);
void Check(P1_M1SurveyPerimeterAttributes &e, CheckContext &c);
void Check(P1_D1CurrentPredictionRecordDefinition &e, CheckContext &c);

void Check(P1_N1PreplotRecordTypeDefinition &e, CheckContext &c);
void Register(P1_N1PreplotRecordTypeDefinition &e, CheckContext &c);
void Check(P1_N1PreplotRecordTypeAttributes &e, CheckContext &c);
void Check(P1_N1PreplotAdditionalDataFieldsDefinition &e, CheckContext &c);
void Check(P1_PreplotLineDetails &e, CheckContext &c);
void Check(P1_PreplotLine_SinglePositionRecord &e, CheckContext &c);
void Register(P1_PreplotLine_SinglePositionRecord &e, CheckContext &c);
void Check(P1_PreplotLine_StraightLineSegmentRecord &e, CheckContext &c);
void Register(P1_PreplotLine_StraightLineSegmentRecord &e, CheckContext &c);
void Check(P1_PreplotLine_ArcSegmentRecord &e, CheckContext &c);
void Register(P1_PreplotLine_ArcSegmentRecord &e, CheckContext &c);
void Check(P1_PreplotLine_SpiralSegmentRecord &e, CheckContext &c);
void Register(P1_PreplotLine_SpiralSegmentRecord &e, CheckContext &c);
void Check(P1_PreplotLine_additionaldatafields_onlyrecorddefinition &e, CheckContext &c);
// The receivers of one line are handed over together, because the further ones may depend on the
// first. The same holds for the receiver positions below.
void Check(std::vector<P1_Receiver_streamermountedpreplotline_pointpositionrecorddefinition> &receivers,
           CheckContext &c);
void Register(std::vector<P1_Receiver_streamermountedpreplotline_pointpositionrecorddefinition> &receivers,
              CheckContext &c);

void Check(P1_ProductionSystemAttributeRecord &e, CheckContext &c);
void Check(P1_CurrentPredictionDataRecord &e, CheckContext &c);
void Check(P1_ShotEditsRecordDefinition &e, CheckContext &c);
void Check(P1_ReceiverEditsRecord &e, CheckContext &c);
void Check(P1_SurveyPerimeterPositions &e, CheckContext &c);
void Register(P1_SurveyPerimeterPositions &e, CheckContext &c);
// Position records have no second pass: their coordinates are typed at once, with the header
// already complete.
void Check(P1_PositionRecord &e, CheckContext &c);
void Check(P1_FiredEnergySourcePositionRecord &e, CheckContext &c);
void Check(std::vector<P1_ReceiverPositionRecord> &receivers, CheckContext &c);
void Check(P1_ReceiverRelationRecord &e, CheckContext &c);
void Register(P1_ReceiverRelationRecord &e, CheckContext &c);
void Check(P1_SourceRelationRecord &e, CheckContext &c);
void Register(P1_SourceRelationRecord &e, CheckContext &c);

} // namespace Domain::Px11
