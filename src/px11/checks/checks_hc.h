#pragma once

#include "px11/checks/check_context.h"
#include "px11/entities_hc.h"

/// The checks of the common header records. `Register` is the second pass, after the last line of the header: it sees
/// definitions that stand further down.
namespace Domain::Px11 {

void Check(HC_FileIdentificationRecordv2 &e, CheckContext &c);
void Check(HC_FileIdentificationRecord &e, CheckContext &c);
void Check(HC_CoordinateReferenceSystemImplicitIdentification &e, CheckContext &c);
void Check(HC_CoordinateReferenceSystemDetails_ExplicitDefinition &e, CheckContext &c);
void Check(HC_CompoundCRSHorizontalCRSIdentification &e, CheckContext &c);
void Check(HC_CompoundCRSVerticalCRSIdentification &e, CheckContext &c);
void Check(HC_GeodeticDatumDetails &e, CheckContext &c);
void Check(HC_CoordinateSystemDetails &e, CheckContext &c);
void Check(HC_ObjectSummaryInformation &e, CheckContext &c);

void Register(HC_CompoundCRSHorizontalCRSIdentification &e, CheckContext &c);
void Register(HC_CompoundCRSVerticalCRSIdentification &e, CheckContext &c);
void Register(HC_ObjectSummaryInformation &e, CheckContext &c);

} // namespace Domain::Px11
