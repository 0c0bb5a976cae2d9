#pragma once

#include "px11/checks/check_context.h"
#include "px11/entities_p1.h"

/// The checks of the P1/11 records.
namespace Domain::Px11 {

void Check(P1_PositionRecord &e, CheckContext &c);
void Check(P1_FiredEnergySourcePositionRecord &e, CheckContext &c);
void Check(std::vector<P1_ReceiverPositionRecord> &receivers, CheckContext &c);

} // namespace Domain::Px11
