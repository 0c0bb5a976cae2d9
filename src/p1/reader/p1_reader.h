#pragma once

#include "foundation/app_types.h"
#include "foundation/streams/input_file.h"
#include "p1/p1_general_info.h"
#include "p1/p1_header_record.h"
#include "p1/p1_node.h"
#include "p1/p1_node_registry.h"
#include "p1/p1_shot.h"
#include "project/format_check_parms.h"
#include "project/reader_parms.h"
#include "project/waypoint_parms.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Domain {

namespace EPSG {
class EPSG_DB;
}

/// Reads the survey data of a P1/90 or P1/11 file. Get one from `OpenP1Reader`, set switches, ask for nodes, then take
/// shots until there is none:
///
///     auto reader = Domain::OpenP1Reader(parms, path);
///     for (auto shot = reader->GetFirstShot(); shot; shot = reader->GetNextShot()) { ... }
///     if (reader->Failed()) { ... reader->ErrorText() ... }
///
/// A null shot means the end of the file; `Failed` tells whether the end was an error. A run that keeps what it made
/// of the file calls `VerifyMore` before. A reader belongs to one thread and has one read position. Shots outlive it.
class IP1Reader : public App::IInputFile {
  public:
    virtual bool IsOpen() const = 0;
    /// Data lines that could not be decoded so far, and the number of the first one.
    virtual int GetSkippedLineCount() const = 0;
    virtual int GetFirstSkippedLine() const = 0;
    /// Some positions of the file weren't read, or are in another CRS than the header says, since files were joined.
    virtual bool HasFaultyPositions() const = 0;
    /// For the log, on both, empty when there is nothing to say; names the option that would read skipped lines.
    virtual std::string GetSkippedLinesText() const = 0;

    virtual void SetParms(const P1ReaderParms &parms) = 0;
    /// The last SP and the direction may be unknown without `full`, which reads a zipped file to its end.
    virtual P1GeneralInfo GetGeneralInfo(bool full) = 0;
    /// Of a file that begins and ends with one line: whether another stands between, as when a line was shot in two
    /// parts. A large file is looked at in places only, so a few shots may be missed.
    virtual bool HasOtherLineWithin() = 0;
    virtual int GetSequenceNumber(const App::SeqParms &seqParms) = 0;
    virtual int FindSequenceNumber(const App::SeqParms &seqParms, bool &fromHeader) = 0;
    virtual std::string GetDataFileName() const = 0;
    virtual std::int64_t GetFileSize() const = 0;
    virtual std::int64_t GetCurrentPosition() const = 0;
    /// Of the next line to be read; 0 after a jump that didn't count lines.
    virtual int GetCurrentLineNumber() const = 0;
    /// The lines since the last position that are no record at all, such as blank ones. "EOF" is one of them.
    virtual int GetStrayLineCount() const = 0;
    virtual bool IsEndOfData() const = 0;
    /// The file has an "EOF" record of its own.
    virtual bool HasEOFRecord() const = 0;
    virtual bool HasFileChanged() = 0;
    /// Like those of `IStreamSource`.
    virtual void KeepChecksum() = 0;
    virtual std::optional<std::uint32_t> Checksum() const = 0;

    virtual const std::vector<P1HeaderRecord> &GetHeaderRecords() = 0;
    virtual std::vector<std::string> GetVerticalDatums() = 0;

    /// The nodes of the file, from its header and first shots. The read position stays. A P1/11 file is read until each
    /// of its sources has fired, to its end if need be: not for the UI thread.
    virtual std::vector<P1Node> GetNodes() = 0;
    virtual bool IsReceiverNumberingReversed(int streamer, bool &reversed) = 0;
    virtual std::string WriteNodesText(const std::string &fileName, bool withReceivers) = 0;

    virtual std::vector<P1Waypoint> GetWaypoints() = 0;
    virtual std::vector<P1Waypoint> GetLineSegmentWaypoints() = 0;
    virtual std::vector<P1Waypoint> GetArcSegmentWaypoints() = 0;
    virtual std::vector<P1Waypoint> GetSpiralSegmentWaypoints() = 0;
    virtual std::vector<P1Waypoint> GetJoinedWaypoints() = 0;

    /// Switches, before the first shot. P1/90 files have neither.
    virtual void SetIdentityOnlyRecords() = 0;
    virtual void SetReadErrorEllipses(bool on) = 0;

    virtual P1ShotPtr GetFirstShot() = 0;
    virtual P1ShotPtr GetNextShot() = 0;
    virtual P1ShotPtr GetLastShot(bool countLines) = 0;
    virtual P1ShotPtr GetShotAtSP(int sp) = 0;
    virtual P1ShotPtr GetFirstShotWithReceivers() = 0;
    /// All receivers of the first shots together, from `firstSP` to `lastSP` at most: the first shot with receivers and
    /// as many after it as are searched for nodes. Any single one may lack a streamer.
    virtual std::vector<P1Record> GetFirstReceivers(int firstSP, int lastSP) = 0;
    /// With a registry a reader may leave out records of nodes that aren't in it.
    virtual P1ShotPtr GetFirstShotOfNodes(const P1NodeRegistry *nodes) = 0;
    virtual P1ShotPtr GetShotAtSPOfNodes(int sp, const P1NodeRegistry *nodes) = 0;
    virtual P1ShotPtr ReadShotAtPosition(const P1NodeRegistry *nodes) = 0;

    /// The nearest existing shot from an SP on, in or against the line's direction; looks at `count` more SPs.
    virtual P1ShotPtr FindShotForward(int sp, int count) = 0;
    virtual P1ShotPtr FindShotBackward(int sp, int count) = 0;
    /// So many existing shots further on, over gaps of up to 10 SPs.
    virtual P1ShotPtr StepShots(int sp, int steps) = 0;
    virtual std::int64_t GetShotStartPosition(int sp) = 0;
    virtual std::int64_t GetShotEndPosition(int sp) = 0;
    /// Of the same node on the same line.
    virtual bool FindLastRecord(const P1Record &first, P1Record &last) = 0;
    virtual bool ReadNextQRecord(P1Record &record) = 0;
    virtual const ShotsInfo &GetShotsInfo() const = 0;

    /// Switch on before the first shot.
    virtual void StartFormatChecking(const P1FormatCheckParms &checkParms) = 0;
    virtual void StopFormatChecking() = 0;
    virtual std::vector<std::string> GetHeaderCheckMessages() = 0;
    virtual std::vector<std::string> GetMissingRecordKinds() = 0;

    /// The header's geodetics as EPSG entities, mapped on first use. Null, 0 or empty when the header has none.
    virtual EPSG::EPSG_DB *GetEPSGDB() = 0;
    /// When there is no projected CRS, or none to compute with: names the header record to blame. Empty when the reader
    /// can't tell.
    virtual std::string GetGeodeticsFault() = 0;
    /// For callers that keep the database when the reader is gone.
    virtual std::shared_ptr<EPSG::EPSG_DB> ReleaseEPSGDB() = 0;
    virtual int GetProjectedCRSCode() = 0;
    virtual std::map<int, int> GetRefCodeMap() = 0;
};

/// An open reader; null when the file is missing or is no P1 file, with a reason to
/// show. A path whose format can't be recognised is read as P1/90.
std::unique_ptr<IP1Reader> OpenP1Reader(const P1ReaderParms &parms, const std::string &fileName,
                                        std::string *reason = nullptr);

} // namespace Domain
