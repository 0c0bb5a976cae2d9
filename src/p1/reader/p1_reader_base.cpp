/*
 * Holds what the readers of both formats share: general information, geodetics, waypoints, the
 * texts on errors and skipped lines, and the switch for format checking. Costly results are made
 * on first use and kept, while the format-specific work is left to functions such as `ScanFile`,
 * `MapGeodetics` and `ReadWaypoints`. General information comes in two stages, a first scan and,
 * only on request, the last shot.
 */
#include "p1/reader/p1_reader_base.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/files/zip_path.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "p1/edit/line_count.h"
#include "p1/reader/header_geodetics.h"

#include <algorithm>
#include <utility>

namespace Domain {

namespace {

// A missing file gives a default time, so `HasFileChanged` can compare times even when the file
// has gone or appeared.
App::DateTime ModifiedTime(const std::string &path) {
    return Utils::FileExists(path) ? Utils::GetFileModifiedTime(path) : App::DateTime();
}

} // namespace

// The waypoints are grouped by kind, not sorted along the line.
std::vector<P1Waypoint> P1ReaderWaypoints::GetAll() const {
    std::vector<P1Waypoint> all;
    for (const auto *list : {&singlePositions, &lineSegments, &arcSegments, &spiralSegments}) {
        all.insert(all.end(), list->begin(), list->end());
    }
    return all;
}

P1ReaderBase::P1ReaderBase(const std::string &fileName, DataFormat dataFormat)
    : fileName_(fileName), lines_(fileName, dataFormat), fileTime_(ModifiedTime(fileName)) {
    generalInfo_.dataFormat = dataFormat;
}

const P1Geodetics &P1ReaderBase::Geodetics() {
    if (!geodetics_) {
        geodetics_ = MapGeodetics();
    }
    return *geodetics_;
}

// Compares each later header with the CRS of the file's own header, not with that of the header
// before it. Once a line number is stored, further headers are ignored, so the first change is the
// one reported.
void P1ReaderBase::FollowHeader(const P1Line &line) {
    if (otherCRSLine_ > 0 || !lines_.FollowLaterHeader(line, place_.lateHeader)) {
        return;
    }
    // Taking the records out leaves the list empty for the next header in mid-file.
    const std::vector<P1HeaderRecord> header = std::exchange(place_.lateHeader, {});
    if (ChangesCRS(header, Geodetics().PositionsCRS(), parms_.DatabasesFolder)) {
        otherCRSLine_ = std::max(header.front().lineNumber, 0); // a jump may not have counted lines
    }
}

std::string P1ReaderBase::ErrorText() const { return !error_.empty() ? fileName_ + ": " + error_ : lines_.ErrorText(); }

std::string P1ReaderBase::GetSkippedLinesText() const {
    std::vector<std::string> sentences;
    if (otherCRSLine_ > 0) {
        sentences.push_back(OtherCRSText(otherCRSLine_));
    }
    if (place_.skipped.count > 0) {
        sentences.push_back(UnreadableLinesText(place_.skipped.count, place_.skipped.firstLine));
    }
    if (const int count = place_.partlyRead.count; count > 0) {
        const std::string first = "line " + std::to_string(place_.partlyRead.firstLine);
        sentences.push_back("In " +
                            (count == 1 ? first : std::to_string(count) + " lines, the first is " + first + ",") +
                            " some positions or depths were left out because they can't be read.");
    }
    if (!place_.cutOffText.empty()) {
        sentences.push_back(place_.cutOffText);
    }
    return Utils::JoinStrings(sentences, " ");
}

P1GeneralInfo P1ReaderBase::GetGeneralInfo(bool full) {
    if (full) {
        return ScannedInfo();
    }
    if (!generalInfo_.IsFilled()) {
        ScanFile();
    }
    return generalInfo_;
}

bool P1ReaderBase::ScanFirstShots() {
    P1ShotPtr shot = GetFirstShot();
    if (!shot) {
        return false;
    }
    generalInfo_.lineName = shot->GetLineName();
    generalInfo_.firstSP = shot->GetSP();
    generalInfo_.firstTime = shot->GetTime();
    // Comes last because the shot is moved away here; its line name, SP and time must be copied
    // before.
    generalInfo_.streamers.BuildFromReceiverRecords(ReceiversFrom(std::move(shot)));
    return true;
}

const P1GeneralInfo &P1ReaderBase::ScannedInfo() {
    if (!generalInfo_.IsFilled()) {
        ScanFile();
    }
    if (hasShots_ && !isLastShotScanned_) {
        // Set before the scan, so a call back into this function returns at once, and a scan that
        // finds nothing isn't repeated.
        isLastShotScanned_ = true;
        ScanLastShot();
    }
    return generalInfo_;
}

int P1ReaderBase::GetSequenceNumber(const App::SeqParms &seqParms) {
    bool fromHeader = false;
    return FindSequenceNumber(seqParms, fromHeader);
}

int P1ReaderBase::GetLineSequence(const App::SeqParms &seqParms) {
    return seqParms.ExtractInt(GetGeneralInfo(false).lineName);
}

std::string P1ReaderBase::GetDataFileName() const { return App::GetZipMemberName(fileName_); }

// Stores the new time as well, so a change is reported once: a second call without another change
// returns false.
bool P1ReaderBase::HasFileChanged() {
    const App::DateTime before = fileTime_;
    fileTime_ = ModifiedTime(fileName_);
    return fileTime_ != before;
}

const P1ReaderWaypoints &P1ReaderBase::Waypoints() {
    if (!waypoints_) {
        waypoints_ = ReadWaypoints();
    }
    return *waypoints_;
}

// Lists `nodes_` as it stands and starts no search for nodes itself. The ID is the position in the
// full list, so it has gaps when receivers are left out: a vessel at 0, a receiver at 1 and a
// tailbuoy at 2 give 0 and 2.
std::string P1ReaderBase::WriteNodesText(const std::string &fileName, bool withReceivers) {
    std::string text = "   ID,   shortname, type chr,       vsl,  src, strm,   nd,   rx,     hash\n";
    for (std::size_t i = 0; i < nodes_.size(); ++i) {
        const P1Node &node = nodes_[i];
        if (withReceivers || !node.IsReceiver()) {
            text += Utils::StrFormat("%5d,%12s,%9c,     %5d,%5d,%5d,%5d,%5d,     %10s\n", static_cast<int>(i),
                                     node.GetShortName().c_str(), node.GetTypeLetter(), node.GetVesselNumber(),
                                     node.GetSourceNumber(), node.GetStreamerNumber(), node.GetIdNumber(),
                                     node.GetReceiverNumber(), node.GetKeyText().c_str());
        }
    }
    App::SafeFile::WriteAll(fileName, text);
    return text;
}

void P1ReaderBase::StartFormatChecking(const P1FormatCheckParms &checkParms) {
    ScannedInfo(); // what it reads is checked when its turn comes
    // A copy, so that `PrepareFormatChecking` can adapt the parameters without touching the
    // caller's.
    P1FormatCheckParms parms = checkParms;
    PrepareFormatChecking(parms);
    // Needs the data format from the scan and the databases folder from `SetParms`. The result may
    // be null although `formatChecking_` is set, so uses of the checker have to test the pointer.
    formatChecker_ = CreateFormatChecker(generalInfo_.dataFormat, revision_, parms_.DatabasesFolder, parms);
    formatChecking_ = true;
}

// Drops the findings kept in the checker: both message functions below return nothing afterwards,
// so they have to be called before this.
void P1ReaderBase::StopFormatChecking() {
    formatChecker_.reset();
    formatChecking_ = false;
}

std::vector<std::string> P1ReaderBase::GetHeaderCheckMessages() {
    return formatChecker_ ? formatChecker_->GetHeaderMessages(GetHeaderRecords()) : std::vector<std::string>();
}

std::vector<std::string> P1ReaderBase::GetMissingRecordKinds() {
    return formatChecker_ ? formatChecker_->GetMissingRecordKinds() : std::vector<std::string>();
}

} // namespace Domain
