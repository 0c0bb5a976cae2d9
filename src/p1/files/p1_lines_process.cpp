/*
 * Goes through a file by lines instead of shots, in steps of about a megabyte. BeginFile opens the
 * lines beside the reader, which still serves for general information and the CRS. ReadMore then
 * gives each line to the tool, notes the shots that the tool reports through CurrentPlace, and
 * watches for further headers among the positions.
 */
#include "p1/files/p1_lines_process.h"

#include "epsg/database/epsg_db.h"
#include "p1/reader/header_geodetics.h"

#include <utility>

namespace Domain {

bool P1LinesProcess::BeginFile(IP1Reader &reader) {
    const P1FileDetails &file = Files()[static_cast<std::size_t>(CurrentFileIndex())];
    lines_.emplace(file.GetFullPathName(), reader.GetGeneralInfo(false).dataFormat);
    if (!lines_->IsOpen()) {
        return Fail("Unable to open input file: " + lines_->ErrorText());
    }
    laterHeader_.clear();
    isCRSKnownToChange_ = false;
    return BeginLines(reader, lines_->Header());
}

void P1LinesProcess::TakeLaterHeader(const std::vector<P1HeaderRecord> &header) {
    EPSG::EPSG_DB *const database = Reader().GetEPSGDB();
    const auto *crs = database ? database->DAO<EPSG::CoordRefSys>().GetByCode(Reader().GetProjectedCRSCode()) : nullptr;
    // The flag is tested first, so a file of many joined parts is warned about once and not
    // compared again.
    if (!isCRSKnownToChange_ && ChangesCRS(header, crs, ReaderParms().DatabasesFolder)) {
        isCRSKnownToChange_ = true;
        LogWarning(OtherCRSText(header.front().lineNumber));
    }
}

void P1LinesProcess::ReadMore() {
    constexpr std::int64_t BytesOfStep = 1 << 20;
    const std::int64_t start = lines_->Position();
    // The limit is checked before a line is read, so a step may run past it by part of a line.
    for (P1Line line; lines_->Position() < start + BytesOfStep && lines_->Next(line);) {
        if (lines_->FollowLaterHeader(line, laterHeader_)) {
            // The exchange leaves the collection empty for the next header.
            TakeLaterHeader(std::exchange(laterHeader_, {}));
            if (FileProcess().Failed()) {
                return;
            }
        }
        TakeLine(line);
        // Lines without positions give an empty place. Otherwise the previous shot would be noted
        // again for them.
        const Place place = HasPositions(line.kind) ? CurrentPlace() : Place();
        if (place.shotPoint) {
            NoteWritten(*place.shotPoint, place.lineName);
        }
    }
    EndStep();
    const Place place = CurrentPlace();
    FileProcess().SetPosition(lines_->Position());
    FileProcess().SetCurrentShot(place.shotPoint.value_or(0));
    FileProcess().SetDetailText(std::string(place.lineName));
    // A step that moved nothing forward marks the end, so the last lines are followed by one more
    // step, with its own EndStep.
    if (lines_->Position() == start) {
        if (const std::string cut = lines_->CutOffText(); !cut.empty()) {
            LogWarning(cut);
            NoteGap();
        }
        FileProcess().SetFinished();
    }
}

} // namespace Domain
