#pragma once

#include "px11/checks/check_context.h"
#include "px11/entities_p1.h"

/// The checks of the P1/11 records.
namespace Domain::Px11 {

void Check(P1_PositionRecord &e, CheckContext &c);
void Check(P1_FiredEnergySourcePositionRecord &e, CheckContext &c);
void Check(std::vector<P1_ReceiverPositionRecord> &receivers, CheckContext &c);

inline void Check(P1_P1SpecificHeaderComment &, CheckContext &) {}
inline void Check(P1_FileContentsDescription &, CheckContext &) {}
inline void Check(P1_FileProcessingDetails &, CheckContext &) {}
inline void Check(P1_FileContentsAttribute &, CheckContext &) {}
inline void Check(P1_P1S1PositionRecordTypeDefinitions &, CheckContext &) {}
inline void Check(P1_P1S1PositionRecordQualityDefinition &, CheckContext &) {}
inline void Check(P1_R1ReceiverRecordTypeDefinition &, CheckContext &) {}
inline void Check(P1_R1ReceiverRecordQualityDefinition &, CheckContext &) {}
inline void Check(P1_SeismicReceiverGroupDefinition &, CheckContext &) {}
inline void Check(P1_X1RelationRecordDefinition &, CheckContext &) {}
inline void Check(P1_N1PreplotRecordTypeDefinition &, CheckContext &) {}
inline void Check(P1_N1PreplotRecordTypeAttributes &, CheckContext &) {}
inline void Check(P1_N1PreplotAdditionalDataFieldsDefinition &, CheckContext &) {}
inline void Check(P1_M1SurveyPerimeterDefinition &, CheckContext &) {}
inline void Check(P1_M1SurveyPerimeterAttributes &, CheckContext &) {}
inline void Check(P1_D1CurrentPredictionRecordDefinition &, CheckContext &) {}
inline void Check(P1_ProductionSystemAttributeRecord &, CheckContext &) {}
inline void Check(P1_CurrentPredictionDataRecord &, CheckContext &) {}
inline void Check(P1_ShotEditsRecordDefinition &, CheckContext &) {}
inline void Check(P1_ReceiverEditsRecord &, CheckContext &) {}
inline void Check(P1_SurveyPerimeterPositions &, CheckContext &) {}
inline void Check(P1_PreplotLineDetails &, CheckContext &) {}
inline void Check(P1_PreplotLine_SinglePositionRecord &, CheckContext &) {}
inline void Check(P1_PreplotLine_StraightLineSegmentRecord &, CheckContext &) {}
inline void Check(P1_PreplotLine_ArcSegmentRecord &, CheckContext &) {}
inline void Check(P1_PreplotLine_SpiralSegmentRecord &, CheckContext &) {}
inline void Check(P1_PreplotLine_additionaldatafields_onlyrecorddefinition &, CheckContext &) {}
inline void Check(P1_Receiver_streamermountedpreplotline_pointpositionrecorddefinition &, CheckContext &) {}
inline void Check(P1_ReceiverRelationRecord &, CheckContext &) {}
inline void Check(P1_SourceRelationRecord &, CheckContext &) {}
inline void Register(P1_SeismicReceiverGroupDefinition &, CheckContext &) {}
inline void Register(P1_N1PreplotRecordTypeDefinition &, CheckContext &) {}
inline void Register(P1_PreplotLine_SinglePositionRecord &, CheckContext &) {}
inline void Register(P1_PreplotLine_StraightLineSegmentRecord &, CheckContext &) {}
inline void Register(P1_PreplotLine_ArcSegmentRecord &, CheckContext &) {}
inline void Register(P1_PreplotLine_SpiralSegmentRecord &, CheckContext &) {}
inline void Register(P1_ReceiverRelationRecord &, CheckContext &) {}
inline void Register(P1_SourceRelationRecord &, CheckContext &) {}

} // namespace Domain::Px11
