/*
 * Declares the checks of the P6/11 entities as overloads picked by the entity type; the empty ones
 * accept a record unchanged.
 */
#pragma once

#include "px11/checks/check_context.h"
#include "px11/entities/entities_p6.h"

/// The checks of the P6/11 records.
namespace Domain::Px11 {

inline void Check(P6_P6SpecificHeaderComment &, CheckContext &) {}
inline void Check(P6_FileContentsDescription &, CheckContext &) {}
inline void Check(P6_FileProcessingDetails &, CheckContext &) {}
void Check(P6_FileContentsAttribute &e, CheckContext &c);
void Check(P6_BinNodePositionRecordTypeDefinitions &e, CheckContext &c);
void Check(P6_M6SurveyPerimeterDefinition &e, CheckContext &c);
void Check(P6_BinGridAttributes &e, CheckContext &c);
void Check(P6_BinNodePositionRecord &e, CheckContext &c);
void Check(P6_SurveyPerimeterPositions &e, CheckContext &c);
// Holds the typing of the coordinates, which needs the CRS numbers stored by the check of the
// perimeter definition.
void Register(P6_SurveyPerimeterPositions &e, CheckContext &c);

} // namespace Domain::Px11
