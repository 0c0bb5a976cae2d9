#pragma once

#include "foundation/log/message_count.h"
#include "foundation/text/column_line.h"
#include "p1/edit/line_count.h"
#include "p1/files/p1_file_details.h"
#include "p1/lines/p1_line.h"
#include "p1/p1_header_record.h"
#include "tools/tide/depth_correction.h"
#include "tools/tide/height_unit.h"
#include "tools/tide/tide_table.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace App {
class StreamWriter;
class ThreadableProcess;
} // namespace App

namespace Domain {

class IP1Reader;

/// What a processor works with; all of it outlives the processor.
struct TideFile {
    const TideParms &parms;
    const TideTable &table;
    const P1FileDetails &details;
    IP1Reader &reader; ///< for the geodetics of the header
    App::StreamWriter &output;
    App::ThreadableProcess &log;
    HeightUnit &unitOfRun;   ///< of the first output whose unit is known
    App::DateTime stampTime; ///< one for all outputs of a run, so that their headers agree
};

/// Corrects the depths of one file of one format, and leaves all other bytes of its data lines alone:
///
///     processor.WriteHeader(header);
///     processor.ProcessLine(line) ...   // all other lines, with a `Flush` now and then
///     ... processor.Gaps();
///     processor.Finish();
///
/// Each of them raises a `std::runtime_error` with the reason when the file must not be kept.
class TideProcessor {
  public:
    explicit TideProcessor(const TideFile &file);
    virtual ~TideProcessor() = default;

    virtual void WriteHeader(const std::vector<P1HeaderRecord> &header) = 0;
    void ProcessLine(const P1Line &line);
    /// Writes the lines that were processed.
    void Flush();
    void Finish();
    /// What was left as it is, for the log.
    std::vector<std::string> Gaps() const;

    const std::string &LineName() const { return lineName_; }
    std::optional<int> ShotPoint() const { return sp_; }

  protected:
    /// Appends the line to `text_`, without a line end.
    virtual void CorrectLine(P1LineKind kind, std::string_view line) = 0;
    /// Where the values were looked for, when none was found: "in records VE".
    virtual std::string SearchedPlaces() const = 0;

    /// These two hold for all values until their next call. True when another shot begins.
    bool SetShot(std::string_view lineName, std::optional<int> sp);
    /// None for a record without a time.
    void SetTime(App::DateTime time);
    /// For the value at hand; none outside the table, which is logged once a shot.
    std::optional<double> FindTideValue() {
        if (!isTideLookedUp_) {
            LookUpTide();
        }
        valuesWithTide_ += tide_.has_value();
        return tide_;
    }
    double CorrectDepth(double depth) {
        ++values_;
        return correction_.CorrectDepth(depth, correction_.UsesTide() ? FindTideValue() : std::nullopt);
    }
    /// What a blank water depth becomes; none when it stays blank.
    std::optional<double> FillBlankDepth();
    /// Of a text without outer blanks. One that is no number is counted.
    bool ReadValue(std::string_view text, double &value);

    /// With how many decimals a corrected value is written at least.
    static int DecimalsOf(std::string_view text) {
        constexpr std::size_t Most = 9;
        const std::size_t point = text.find('.');
        return point == text.npos ? 1 : static_cast<int>(std::clamp<std::size_t>(text.size() - point - 1, 1, Most));
    }

    /// The year of the file's first record, as far as anybody knows it.
    int FirstYear() const;
    /// What the run does, each line with today's date.
    std::vector<std::string> DatedComments() const;
    void LogUnit(const HeightUnit &unit) const;

    const TideFile file_;
    DepthCorrection correction_;
    Utils::ColumnLine text_;
    int lineNumber_ = 0;
    const char *openEnd_ = nullptr; ///< behind the line at hand when it has no line end, as in a file that was cut off
    std::int64_t positionLines_ = 0;
    LineCount unreadableValues_;
    LineCount unreadableLines_;

  private:
    void LookUpTide();
    void WarnOfShot();

    std::string lineName_;
    std::optional<int> sp_;
    App::DateTime time_;
    bool isTideLookedUp_ = false;
    std::optional<double> tide_;
    std::optional<double> firstKey_;
    bool isShotWithoutTide_ = false;
    App::MessageCount shotsWithoutTide_;
    std::int64_t values_ = 0;
    std::int64_t valuesWithTide_ = 0;
};

} // namespace Domain
