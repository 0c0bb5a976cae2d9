#pragma once

#include "foundation/text/date_time.h"
#include "p1/field.h"
#include "p1/file_years.h"
#include "p1/lines/p1_line.h"
#include "p1/p190/p190_header.h"
#include "p1/p1_record.h"
#include "p1/p1_shot_filler.h"

#include <array>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Data lines of P1/90 files. Columns count from 1, as the format's description has them.
namespace Domain {

/// Filled with blanks up to column 80.
std::string FullLine(std::string_view line);
/// Empty when the line ends before the last of the columns.
std::string_view ColumnText(std::string_view line, int first, int width);
/// -1 when the columns hold no whole number.
int ColumnInt(std::string_view line, int first, int width);
FieldKind ReadShotPoint(std::string_view line, int &sp);
/// -1 without one.
int ShotPointOfLine(std::string_view line);
std::string_view LineNameOfLine(std::string_view line);

/// Whether a letter tells north from south or east from west where data lines have one.
bool HasHemisphere(std::string_view line);
/// What tells a position without latitude and longitude from a text.
bool HasShotPointAndEasting(std::string_view line);

/// See `KindOfLine`. Tells comments and words of other texts that begin with a record letter from positions.
P1LineKind KindOfP190Line(std::string_view line);
/// False without a time. "21907 " and " 21907" are 02:19:07.
bool ReadTimeColumns(std::string_view text, int &hour, int &minute, int &second);

/// Turns data lines into records, with what the header has said about them.
class P190LineParser {
  public:
    void SetAllowShortLines(bool allow) { allowShortLines_ = allow; }
    void KeepReceiversWithoutPosition() { keepsAllReceivers_ = true; }
    void SetNodeDetails(std::vector<P190NodeDetails> details);
    /// Any line of the header; one tells whether angles are in grads. Otherwise they have degrees, minutes and seconds.
    void TakeHeaderLine(std::string_view line);
    /// Times have no date before.
    void SetSurveyYear(int year, std::string_view surveyDate) {
        surveyYear_ = year;
        years_ = FileYears(year, surveyDate);
    }
    /// Northings of 10,000,000 and more have no room in their columns and are written without their first digit. With
    /// a false northing in metres the parser gives it back.
    void SetFalseNorthing(double falseNorthing, double latitudeOfOrigin);
    bool RestoresNorthings() const { return lowestNorthing_ != Never; }

    /// Day of the year of the first time that was parsed, 0 before.
    int FirstDay() const { return years_.FirstDay(); }
    /// For a line that is passed over, since later ones may lie in the next year.
    void PassOver(std::string_view line, std::int64_t position);

    /// Whether the line is long enough to be read.
    bool IsComplete(std::string_view line) const;
    /// Whether a position can be read, and so tells whose the receivers behind it are.
    bool TellsShot(std::string_view line);
    /// False when the shot point, the easting or the northing is neither a number nor blank, or an angle unlike those
    /// of the file's first position, or when all stand beside their columns. Easting and northing are 0 where both are
    /// blank, and `NoValue` where one is blank, all nines or a filler.
    bool ParseDataLine(std::string_view line, const P1LinePlace &place, P1Record &record);
    /// Adds the receivers that have a whole position; none, and false, when some part of the line makes no sense.
    bool ParseReceiverLine(std::string_view line, const P1LinePlace &place, P1ShotFiller &shot);
    /// Positions that were left out for a filler or without a receiver's number, and depths that can't be read, so far.
    int LeftOutCount() const { return leftOutCount_; }

    /// For callers that read the groups themselves: whether no part of a receiver line was cut off.
    bool IsCompleteReceiverLine(std::string_view line);
    /// Whether readers would take its receivers.
    bool IsSoundReceiverLine(std::string_view line);
    /// Of the group of 26 columns that begins there. A blank number is -1: there is no receiver.
    FieldKind ReadReceiver(const char *group, int &number, double &easting, double &northing) const;

  private:
    void FollowStreamerId(int id) {
        hasStreamerIds_ = hasStreamerIds_ || id != 0;
        lacksStreamerId_ = hasStreamerIds_ && id == 0;
    }
    /// Whether a northing in these columns and 10,000,000 more lie at the record's latitude.
    bool FitsWithAnotherDigit(const P1Record &record) const;
    void ParseNumbers(std::string_view line, P1Record &record) const;
    bool ParseAngles(std::string_view line, P1Record &record);
    bool ParseGrid(std::string_view line, P1Record &record);
    /// Radians; the last column has the letter of the hemisphere.
    FieldKind ReadAngle(std::string_view columns, double &angle) const;
    /// All but depth and time.
    bool ParsePosition(std::string_view line, P1Record &record);
    App::DateTime ParseRecordTime(std::string_view text, int day, std::int64_t position);

    static constexpr double Never = -std::numeric_limits<double>::infinity();

    bool allowShortLines_ = false;
    bool keepsAllReceivers_ = false;
    bool anglesInGrads_ = false;
    /// By the first line that has any. Where they aren't, that is how the file was written, and no line is damaged for
    /// its angles.
    std::optional<bool> hasReadableAngles_;
    std::vector<P190NodeDetails> nodeDetails_;
    std::array<int, 62> streamerVessels_{}; ///< by streamer id
    bool hasStreamerIds_ = false;
    bool lacksStreamerId_ = false; ///< the line at hand, unlike others
    int surveyYear_ = 0;
    FileYears years_;
    int leftOutCount_ = 0;
    double lowestNorthing_ = Never; ///< what lies below lacks its first digit
    double northingOfEquator_ = 0;
    double lowestReceiverNorthing_ = Never;
};

} // namespace Domain
