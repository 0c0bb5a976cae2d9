#pragma once

#include "p1/edit/p111_line.h"
#include "p1/p111/trs_summary.h"
#include "tools/tide/tide_processor.h"
#include "tools/tide/vertical_crs_editing.h"

#include <map>
#include <set>

namespace Domain {

class Px11HeaderRewriter;

/// Corrects all values of a P1/11 file that refer to the existing vertical CRS: third coordinates and water depths, and
/// where the tide is replaced, the tide fields. The header is written anew, on request with another vertical CRS.
class TideP111Processor final : public TideProcessor {
  public:
    using TideProcessor::TideProcessor;
    void WriteHeader(const std::vector<P1HeaderRecord> &header) override;

  private:
    struct RecordType {
        VerticalFields fields;
        TRSSummary timeSystem;
    };
    using RecordTypes = std::map<int, RecordType>;

    /// The first value of a kind sets the least decimals of all; files leave out the zeros at the end of later ones.
    struct Decimals {
        int least = 0;
        int For(std::string_view text);
    };

    void CorrectLine(P1LineKind kind, std::string_view line) override;
    std::string SearchedPlaces() const override;

    void SetUpTypes(Px11HeaderRewriter &rewriter, const CRSNumbers &vertical);
    /// Returns the new unit.
    HeightUnit ReplaceCRS(Px11HeaderRewriter &rewriter, const CRSNumbers &vertical, const HeightUnit &unit);
    void WarnOfTideReplacement() const;
    void CheckOtherLine(std::string_view line) const;

    /// Null for a line that can't be read. Sets shot and time.
    const RecordType *BeginDataLine(std::string_view line);
    App::DateTime ReadTime(std::string_view text, const TRSSummary &system);
    /// As `ReadValue`; also false for one with which the file ends, short of the decimals of its kind.
    bool ReadWholeValue(std::string_view text, const Decimals &decimals, double &value);
    /// False when the line has to stay as it is.
    bool PrepareTideReplacement(const VerticalFields &fields);
    void CorrectFields(const VerticalFields &fields, bool isReceiverLine);
    void CorrectCoordinateField(int number);
    void CorrectExtensionValues(int number, const VerticalFields &fields);
    void CorrectValue(std::string_view text, Decimals &decimals, bool isWaterDepth);
    /// Appends the line up to this part of it, and the value in its place. Parts come in their order.
    void Replace(std::string_view part, double value, int decimals);

    RecordTypes positions_;
    RecordTypes receivers_;
    std::set<std::string, std::less<>> definitions_; ///< the header's lines that the corrections rest on

    ShotOfReceivers shotOfReceivers_{DataFormat::P111};
    ShotAtHand shot_;
    App::DateTime shotTime_; ///< for receivers without one
    P111Line line_;
    const char *uncopied_ = nullptr; ///< in the line at hand
    double recordedTide_ = 0;
    double dataTide_ = 0;
    int tidePlaces_ = 1;
    Decimals coordinateDecimals_;
    Decimals heightDecimals_;
    Decimals tideDecimals_;

    std::string timeText_;
    TRSSummary timeSystem_;
    App::DateTime time_;
    std::optional<int> yearShift_; ///< when the user has given the file another year
};

} // namespace Domain
