#pragma once

#include "p1/p111/p111_line_decoder.h"
#include "p1/p111/p111_record_extractor.h"
#include "p1/p111/p111_ref_cache.h"
#include "p1/p111/p111_stray_messages.h"
#include "p1/reader/p1_reader_base.h"
#include "px11/header_decoder.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// Reads P1/11 files. A shot is a run of P1, S1 and R1 lines of one survey line whose shot points have the same whole
/// number; see `ShotAtHand`. Other lines may stand anywhere.
class P111Reader : public P1ReaderBase {
  public:
    explicit P111Reader(const std::string &fileName);

    bool HasFaultyPositions() const override;
    std::string GetSkippedLinesText() const override;
    int FindSequenceNumber(const App::SeqParms &seqParms, bool &fromHeader) override;
    /// All lines before the first data line but blank ones.
    const std::vector<P1HeaderRecord> &GetHeaderRecords() override { return headerRecords_; }
    std::vector<std::string> GetVerticalDatums() override;
    std::vector<P1Node> GetNodes() override;
    std::string GetGeodeticsFault() override;

    P1ShotPtr ReadShotAtPosition(const P1NodeRegistry *nodes) override;
    bool ReadNextQRecord(P1Record &) override { return false; }

  protected:
    void ScanFile() override;
    void ScanLastShot() override;
    P1ReaderWaypoints ReadWaypoints() override;
    P1Geodetics MapGeodetics() override;
    int FindNextSP(std::int64_t end, std::int64_t &position) override;

  private:
    /// Where the data lines of one shot stand.
    struct Run {
        std::optional<int> sp; ///< none when no line has one
        std::string lineName;  ///< as the file has it; only of the last shot
        std::int64_t position = -1;
        int lineNumber = 0;
        bool isReadable = false; ///< some line of it is
        App::DateTime time;
        int day = -1;

        bool IsFound() const { return position >= 0; }
    };

    void ReadHeader();
    /// Of lines that stand between data lines, where the options allow that.
    void ReadLatePreplotLines();
    /// Of a kind that belongs in the header, as preplot lines do.
    static bool IsHeaderRecordType(Px11::RecordType type);
    /// The messages of a line behind the header that is no data line. Checking a header line adds its definitions, so
    /// that is done once, however often the line is read.
    std::vector<std::string> CheckOtherLine(PxRecord &record, std::int64_t position);
    /// Those that a jump has passed over: a line may use what they define.
    void CheckLateHeaderLinesBefore(std::int64_t end);

    Run ReadRun(P1Shot &shot, const P1NodeRegistry *nodes);
    /// This and `DecodeLine` are false when the line makes no sense.
    bool ReadDataLine(std::string_view line, const P1LinePlace &place, const P1NodeRegistry *nodes, Run &run,
                      P1ShotFiller &shot);
    bool DecodeLine(std::string_view line, const P1LinePlace &place, P1ShotFiller &shot);
    /// A line whose shot can't be told.
    void SkipLine(const P1Line &line, P1ShotFiller &shot);
    void CountSkippedLine(int lineNumber);
    void ReadOtherLine(const P1Line &line, P1ShotFiller &shot);
    Run FindLastRun();

    P1Streamers FindStreamers() const;
    std::vector<P1Node> FindFiringSources();

    std::vector<P1HeaderRecord> headerRecords_;
    Px11HeaderDecoder decoded_;
    std::unique_ptr<P111RefCache> refs_;
    std::unique_ptr<P111ReaderRecordExtractor> extractor_;
    std::unique_ptr<P111LineDecoder> decoder_;
    P1ShotPool spareShots_;
    P111StrayMessages strayMessages_; ///< of the shot that is being read
    bool latePreplotLinesRead_ = false;
    std::map<std::int64_t, std::vector<std::string>> lateLineMessages_; ///< by position in the file
    std::int64_t checkedEnd_ = 0; ///< all header lines before it have been checked
    int nodesShotCount_ = -1;     ///< for which `nodes_` was made
};

/// The line's sequence number, where the header has it among its attributes.
std::optional<int> StatedSequenceNumber(const Px11Header &header);

} // namespace Domain
