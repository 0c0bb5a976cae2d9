#pragma once

#include "p1/lines/p1_lines.h"
#include "p1/p1_shot_filler.h"
#include "p1/reader/p1_format_checker.h"
#include "p1/reader/p1_reader.h"

#include <algorithm>
#include <optional>

namespace Domain {

namespace EPSG {
class CoordRefSys;
}

/// The waypoints that a file carries itself.
struct P1ReaderWaypoints {
    std::vector<P1Waypoint> singlePositions;
    std::vector<P1Waypoint> lineSegments;
    std::vector<P1Waypoint> arcSegments;
    std::vector<P1Waypoint> spiralSegments;

    /// In the order above.
    std::vector<P1Waypoint> GetAll() const;
};

/// The header's geodetics as EPSG entities, in a database of their own: datum shifts of other files would be mistaken
/// for those of this one.
struct P1Geodetics {
    std::shared_ptr<EPSG::EPSG_DB> database; ///< null when the header has none
    int projectedCRSCode = 0;
    std::map<int, int> refCodes; ///< codes in the database by the numbers that a P1/11 header gives its CRSs

    /// That of the positions; null when the header has none.
    const EPSG::CoordRefSys *PositionsCRS() const;
};

/// What the readers of all formats have in common: their state, and everything that works by reading shots. A format
/// adds how to find and read one.
class P1ReaderBase : public IP1Reader {
  public:
    bool IsOpen() const override { return lines_.IsOpen(); }
    bool VerifyMore() override { return error_.empty() && lines_.VerifyMore(); }
    bool Failed() const override { return !error_.empty() || lines_.Failed(); }
    std::string ErrorText() const override;
    int GetSkippedLineCount() const override { return place_.skipped.count; }
    int GetFirstSkippedLine() const override { return place_.skipped.firstLine; }
    bool HasFaultyPositions() const override {
        return place_.skipped.count > 0 || place_.partlyRead.count > 0 || otherCRSLine_ > 0 ||
               !place_.cutOffText.empty();
    }
    std::string GetSkippedLinesText() const override;

    void SetParms(const P1ReaderParms &parms) override { parms_ = parms; }
    P1GeneralInfo GetGeneralInfo(bool full) override;
    bool HasOtherLineWithin() override;
    int GetSequenceNumber(const App::SeqParms &seqParms) override;
    std::string GetDataFileName() const override;
    std::int64_t GetFileSize() const override { return lines_.Size(); }
    std::int64_t GetCurrentPosition() const override { return lines_.Position(); }
    int GetCurrentLineNumber() const override { return lines_.LineNumber(); }
    int GetStrayLineCount() const override { return place_.strayLines; }
    bool IsEndOfData() const override { return place_.endOfData; }
    bool HasEOFRecord() const override { return place_.eofRecordFound; }
    bool HasFileChanged() override;
    void KeepChecksum() override { lines_.KeepChecksum(); }
    std::optional<std::uint32_t> Checksum() const override { return lines_.Checksum(); }

    bool IsReceiverNumberingReversed(int streamer, bool &reversed) override;
    std::string WriteNodesText(const std::string &fileName, bool withReceivers) override;

    std::vector<P1Waypoint> GetWaypoints() override { return Waypoints().singlePositions; }
    std::vector<P1Waypoint> GetLineSegmentWaypoints() override { return Waypoints().lineSegments; }
    std::vector<P1Waypoint> GetArcSegmentWaypoints() override { return Waypoints().arcSegments; }
    std::vector<P1Waypoint> GetSpiralSegmentWaypoints() override { return Waypoints().spiralSegments; }
    std::vector<P1Waypoint> GetJoinedWaypoints() override { return Waypoints().GetAll(); }

    void SetIdentityOnlyRecords() override { identityOnlyRecords_ = true; }
    void SetReadErrorEllipses(bool on) override { readErrorEllipses_ = on; }

    P1ShotPtr GetFirstShot() override { return GetFirstShotOfNodes(nullptr); }
    P1ShotPtr GetNextShot() override { return ReadShotAtPosition(nullptr); }
    P1ShotPtr GetShotAtSP(int sp) override { return GetShotAtSPOfNodes(sp, nullptr); }
    P1ShotPtr GetLastShot(bool countLines) override;
    P1ShotPtr GetFirstShotOfNodes(const P1NodeRegistry *nodes) override;
    P1ShotPtr GetShotAtSPOfNodes(int sp, const P1NodeRegistry *nodes) override;
    P1ShotPtr GetFirstShotWithReceivers() override;
    std::vector<P1Record> GetFirstReceivers(int firstSP, int lastSP) override;

    P1ShotPtr FindShotForward(int sp, int count) override;
    P1ShotPtr FindShotBackward(int sp, int count) override;
    P1ShotPtr StepShots(int sp, int steps) override;
    std::int64_t GetShotStartPosition(int sp) override;
    std::int64_t GetShotEndPosition(int sp) override;
    bool FindLastRecord(const P1Record &first, P1Record &last) override;
    const ShotsInfo &GetShotsInfo() const override { return shotsInfo_; }

    void StartFormatChecking(const P1FormatCheckParms &checkParms) override;
    void StopFormatChecking() override;
    std::vector<std::string> GetHeaderCheckMessages() override;
    std::vector<std::string> GetMissingRecordKinds() override;

    EPSG::EPSG_DB *GetEPSGDB() override { return Geodetics().database.get(); }
    std::shared_ptr<EPSG::EPSG_DB> ReleaseEPSGDB() override { return Geodetics().database; }
    int GetProjectedCRSCode() override { return Geodetics().projectedCRSCode; }
    std::map<int, int> GetRefCodeMap() override { return Geodetics().refCodes; }

  protected:
    P1ReaderBase(const std::string &fileName, DataFormat dataFormat);

    /// Fills the general information but for the last SP. `hasShots_` tells whether there is one.
    virtual void ScanFile() = 0;
    /// The rest of it. A zipped file has to be read to its end for this.
    virtual void ScanLastShot() = 0;
    virtual P1ReaderWaypoints ReadWaypoints() = 0;
    virtual P1Geodetics MapGeodetics() { return {}; }
    /// Lets the reader tell its checker what the header says.
    virtual void PrepareFormatChecking(P1FormatCheckParms &) const {}
    /// Reads on to the next data line with an SP, and returns that. `position` becomes that of the line, -1 when there
    /// is none before `end`.
    virtual int FindNextSP(std::int64_t end, std::int64_t &position) = 0;

    void MoveTo(std::int64_t position, int lineNumber);

    /// For header lines and positions behind the header. Where files have been joined, the CRS may change.
    void FollowHeader(const P1Line &line);

    /// Adds a shot that was read from `start` up to the present position.
    void IndexShot(int sp, std::int64_t start, std::int64_t position, int lineNumber, App::DateTime time, int day);
    /// For `ScanFile`: the line name, the first SP, and the streamers' receivers. False for a file without shots.
    bool ScanFirstShots();
    /// The general information, after a scan if need be.
    const P1GeneralInfo &ScannedInfo();
    /// Of this shot and those behind it, see `GetFirstReceivers`. What can't be read there is no error yet.
    std::vector<P1Record> ReceiversFrom(P1ShotPtr shot, std::optional<int> lastSP = {});
    /// As many shots as are searched for nodes, and some more.
    int MostShotsToSearch() const;
    /// The number that the parameters cut out of the line name.
    int GetLineSequence(const App::SeqParms &seqParms);

    P1ReaderParms parms_;
    std::string fileName_;
    P1Lines lines_;
    P1GeneralInfo generalInfo_;
    Px11Revision revision_ = Px11Revision::Version11;
    ShotsInfo shotsInfo_;
    std::int64_t dataStart_ = 0; ///< behind the header
    int dataStartLine_ = 1;
    bool hasShots_ = false;
    std::int64_t lastShotPosition_ = -1; ///< of the last shot with the line's last SP; -1 without shots
    std::vector<P1Node> nodes_;
    bool formatChecking_ = false;
    std::unique_ptr<P1FormatChecker> formatChecker_; ///< while format checking is on; not every format has one
    bool identityOnlyRecords_ = false;
    bool readErrorEllipses_ = false;

    struct LineCount {
        int count = 0;
        int firstLine = 0;
        int lastLine = 0;

        void Add(int lineNumber) {
            if (lineNumber > 0 && lineNumber <= lastLine) {
                return; // read once more, after a jump back
            }
            lastLine = std::max(lastLine, lineNumber);
            if (count++ == 0) {
                firstLine = std::max(lineNumber, 0);
            }
        }
    };
    /// What changes as a file is read.
    struct ReadPlace {
        bool endOfData = false;
        bool eofRecordFound = false;
        LineCount skipped;
        int shortLines = 0;                     ///< of those skipped
        LineCount partlyRead;                   ///< without some of their positions
        LineCount otherLines;                   ///< P1/11: between data lines, of kinds that no shot has
        int strayLines = 0;                     ///< behind the last line that could be read
        std::string cutOffText;                 ///< see `P1Lines`
        std::vector<P1HeaderRecord> lateHeader; ///< in mid-file, since the last position
    };
    ReadPlace place_;
    std::string error_; ///< of the reader itself; the stream has its own

    /// Brings the reader back to where it was, after reading elsewhere.
    class PlaceKeeper {
      public:
        explicit PlaceKeeper(P1ReaderBase &reader)
            : reader_(reader), place_(reader.place_), position_(reader.lines_.Position()),
              lineNumber_(reader.lines_.LineNumber()) {}
        ~PlaceKeeper() {
            reader_.place_ = place_;
            reader_.lines_.MoveTo(position_, lineNumber_);
        }
        PlaceKeeper(const PlaceKeeper &) = delete;
        PlaceKeeper &operator=(const PlaceKeeper &) = delete;

      private:
        P1ReaderBase &reader_;
        const ReadPlace place_;
        const std::int64_t position_;
        const int lineNumber_;
    };

  private:
    const P1ReaderWaypoints &Waypoints();
    const P1Geodetics &Geodetics();
    /// -1 when the file has no such shot. Adds the shots up to there to the index.
    std::int64_t FindShotPosition(int sp);
    P1ShotPtr FindShot(int sp, int step, int count);

    App::DateTime fileTime_;
    bool isLastShotScanned_ = false;
    std::int64_t indexEnd_ = 0; ///< all shots before it are in `shotsInfo_`
    int indexEndLine_ = 0;
    int otherCRSLine_ = 0; ///< of the header from which on the positions are in another CRS; 0 when none was met
    std::optional<P1ReaderWaypoints> waypoints_;
    std::optional<P1Geodetics> geodetics_;
    std::map<int, bool> receiverOrders_; ///< by streamer: whether its numbering is reversed
};

} // namespace Domain
