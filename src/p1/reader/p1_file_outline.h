#pragma once

#include "p1/p1_node.h"
#include "p1/p1_streamers.h"
#include "project/reader_parms.h"

#include <string>
#include <vector>

namespace Domain {

/// What a window wants to know of a survey file before a run or an edit, as a value that may cross threads.
struct P1FileOutline {
    bool isRead = false; ///< otherwise the rest is empty
    std::vector<P1Node> nodes;
    std::vector<P1Streamer> streamers;
    std::string skippedLinesText; ///< of the first shots; the nodes of such lines are lacking
};

/// May have to read the whole file: windows call `Gui::WaitForOutline`.
P1FileOutline ReadP1FileOutline(const P1ReaderParms &parms, const std::string &fileName);

} // namespace Domain
