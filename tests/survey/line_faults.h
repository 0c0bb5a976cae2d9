#pragma once

#include "tests/survey/survey_line.h"

// Single faults for a line that has none. `LineParms::missingSPs` leaves shots out. An SP or a node that the line lacks
// raises an exception.
namespace Survey {

void DeepenReceiver(Line &line, int streamer, int receiver, int sp, double metres);
// The source whose turn it is not fires; the CMPs follow it.
void FireOtherSource(Line &line, int sp);
// As another processing would place all nodes, by each shot's heading; only the receivers' depths change.
void MoveLine(Line &line, double ahead, double right, double deeper);

} // namespace Survey
