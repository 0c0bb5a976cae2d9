/*
 * Declares one overload of Check for each kind of data record, so that the type of the record
 * selects its checks. The records are taken by reference because a check also changes them: it
 * sets data types and can fill in missing values.
 */
#pragma once

#include "px11/checks/check_context.h"
#include "px11/entities/entities_t2.h"

#include <vector>

/// The checks of the records in the data section of P2/11 files.
namespace Domain::Px11 {

void Check(P2_GeneralEventData &e, CheckContext &c);
void Check(P2_EventAttributeData &e, CheckContext &c);
void Check(P2_TidalCorrectionRealtimeCorrectionData &e, CheckContext &c);
void Check(P2_AuxiliarySeismicChannelData &e, CheckContext &c);
void Check(P2_SteeredStreamerReferenceUpdate &e, CheckContext &c);
void Check(P2_SteeredStreamerReferenceUpdatev2 &e, CheckContext &c);
void Check(P2_SteeredSourceArrayReferenceUpdate &e, CheckContext &c);
void Check(P2_SourceFiredEvent_SeismicRecordIdandLocalOffset &e, CheckContext &c);
void Check(P2_SourceFiredEventandGunFiringData &e, CheckContext &c);
// Takes the observations together because one without a time gets that of the first.
void Check(std::vector<P2_ObservationData> &observations, CheckContext &c);
void Check(P2_ObservationParametersUpdate &e, CheckContext &c);
void Check(P2_OnlineObservationDefinition &e, CheckContext &c);
void Check(P2_PositionData &e, CheckContext &c);
void Check(P2_GNSSReceiverRawData &e, CheckContext &c);
void Check(P2_CorrectionSourceRawData &e, CheckContext &c);

} // namespace Domain::Px11
