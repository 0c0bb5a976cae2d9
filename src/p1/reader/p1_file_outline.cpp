/*
 * Opens a survey file, collects its nodes and streamers, then reads the first shots so that the
 * text on skipped lines covers them.
 */
#include "p1/reader/p1_file_outline.h"

#include "p1/reader/p1_reader.h"

namespace Domain {

P1FileOutline ReadP1FileOutline(const P1ReaderParms &parms, const std::string &fileName) {
    const auto reader = OpenP1Reader(parms, fileName);
    if (!reader) {
        return {};
    }
    P1FileOutline outline;
    outline.isRead = true;
    outline.nodes = reader->GetNodes();
    outline.streamers = reader->GetGeneralInfo(false).streamers.GetStreamers();
    // The search for nodes doesn't count the lines that it skips.
    bool hasShot = reader->GetFirstShot() != nullptr;
    // The first shot is already read, so the count starts at 1: with a limit of 3, two more shots
    // follow.
    for (int count = 1; hasShot && count < parms.NumShotsForNodeSearch; ++count) {
        hasShot = reader->GetNextShot() != nullptr;
    }
    outline.skippedLinesText = reader->GetSkippedLinesText();
    return outline;
}

} // namespace Domain
