#pragma once

#include "p1/p190/p190_geodetics.h"
#include "p1/p190/p190_lines.h"
#include "p1/p1_shot_filler.h"
#include "p1/reader/p1_reader_base.h"

namespace Domain {

/// Reads P1/90 files. A shot is a run of data lines with one shot point and one line name, and the receivers among
/// them.
class P190Reader : public P1ReaderBase {
  public:
    explicit P190Reader(const std::string &fileName);

    void SetParms(const P1ReaderParms &parms) override;
    std::string GetSkippedLinesText() const override;
    int FindSequenceNumber(const App::SeqParms &seqParms, bool &fromHeader) override;
    const std::vector<P1HeaderRecord> &GetHeaderRecords() override;
    std::vector<std::string> GetVerticalDatums() override;
    std::vector<P1Node> GetNodes() override;
    std::string GetGeodeticsFault() override { return geodeticsFault_; }

    /// From now on they are records too, without `HasGrid`, as those of P1/11 always are.
    void KeepReceiversWithoutPosition() { parser_.KeepReceiversWithoutPosition(); }
    P1ShotPtr ReadShotAtPosition(const P1NodeRegistry *nodes) override;
    bool ReadNextQRecord(P1Record &record) override;

  protected:
    void ScanFile() override;
    void ScanLastShot() override;
    P1ReaderWaypoints ReadWaypoints() override;
    P1Geodetics MapGeodetics() override;
    void PrepareFormatChecking(P1FormatCheckParms &checkParms) const override;
    int FindNextSP(std::int64_t end, std::int64_t &position) override;

  private:
    /// Where the data lines of one shot stand.
    struct Run {
        int sp = -1;
        std::string lineName;
        std::int64_t position = -1; ///< of the first data line
        int lineNumber = 0;

        Run() = default;
        explicit Run(const P1Line &dataLine);
        bool IsFound() const { return position >= 0; }
        bool Holds(std::string_view dataLine) const {
            return IsFound() && sp == ShotPointOfLine(dataLine) && lineName == LineNameOfLine(dataLine);
        }
    };

    /// Reads on to the end of the next run that has records; false without any.
    bool ReadRun(P1Shot &shot, Run &run);
    /// Adds what the line says to a shot, and what the format checker says of the line.
    void ParseLine(const P1Line &line, const P1LinePlace &place, P1ShotFiller &shot);

    /// The last run of a line that has records.
    Run FindLastRun(const std::string &lineName);

    void ApplyNodeOffsets();
    void ApplyStreamerOffsets();

    std::vector<P1HeaderRecord> headerRecords_;
    std::string geodeticsFault_; ///< why the header defines no projected CRS
    P190Units units_;
    P190LineParser parser_;
    P1ShotPool spareShots_;
    int nodesShotCount_ = -1; ///< for which `nodes_` was made
};

} // namespace Domain
