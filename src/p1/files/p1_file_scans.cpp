#include "p1/files/p1_file_scans.h"

#include "foundation/text/string_utils.h"
#include "p1/columns.h"
#include "p1/file_years.h"
#include "p1/p190/p190_lines.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <string>
#include <string_view>

namespace Domain {

namespace {

constexpr std::int64_t SearchLimit = 64 * 1024 * 1024; ///< for the first shot
constexpr std::int64_t TailSize = 10'000'000;          ///< read for the last shot

/// Where a format keeps what the details tell.
struct RecordLayout {
    std::string_view yearHeader;
    Columns lineName;
    Columns point;
    Columns day;  ///< of the year
    Columns time; ///< hhmmss
    Columns easting;
    Columns northing;
};

constexpr RecordLayout P190Layout{.yearHeader = "H0200",
                                  .lineName = {2, 13},
                                  .point = {20, 25},
                                  .day = {71, 73},
                                  .time = {74, 79},
                                  .easting = {47, 55},
                                  .northing = {56, 64}};
constexpr RecordLayout SPS10Layout{.yearHeader = "H02",
                                   .lineName = {2, 17},
                                   .point = {20, 25},
                                   .day = {72, 74},
                                   .time = {75, 80},
                                   .easting = {47, 55},
                                   .northing = {56, 65}};
constexpr RecordLayout SPS21Layout = [] {
    RecordLayout layout = SPS10Layout;
    layout.lineName = {2, 11};
    layout.point = {12, 21};
    return layout;
}();

/// The last number that can be a year, 0 without one. Headers write dates in every way there is.
int FindYear(std::string_view headerLine) {
    const int thisYear = App::DateTime::Now().Decode().year;
    int year = 0;
    for (std::size_t column = 33; column <= 77; ++column) {
        const int number = Columns{column, column + 3}.IntegerIn(headerLine);
        if (number > 1980 && number <= thisYear) {
            year = number;
        }
    }
    return year;
}

/// Fills the details from the header, the first shot and, if asked to, the last one.
class DetailsScan {
  public:
    DetailsScan(const RecordLayout &layout, App::IStreamSource &source, P1FileDetails &details)
        : layout_(layout), source_(source), details_(details), isSPS_(IsSPSFormat(details.dataFormat)) {
        parser_.SetAllowShortLines(true); // whatever the option, files are listed by all their shots
    }
    void Run(bool readToEnd);

  private:
    void MoveToLineAt(std::int64_t position);
    /// Where a file holds lines of several days, through what wasn't read.
    void FollowDays(FileYears &years);
    bool ReadPosition(std::string_view &line, std::int64_t limit);
    void ReadHeader(std::string_view line);
    bool IsPosition(std::string_view line);
    /// Of the line that was read from there. The end of a file may be cut off.
    bool IsWhole(std::string_view line, std::int64_t start);
    bool TakeFirstShot(std::string_view line);
    void TakeLastShot(std::string_view line);
    int PointOf(std::string_view line) const { return Utils::SaturatedToInt(layout_.point.NumberIn(line)); }
    P1FileTime TimeOf(std::string_view line) const;

    const RecordLayout &layout_;
    App::IStreamSource &source_;
    P1FileDetails &details_;
    const bool isSPS_;
    P190LineParser parser_;
    int year_ = 0;
    std::string surveyDate_;
    bool hasFirstPoint_ = false;    ///< the first position's
    std::int64_t positionSize_ = 0; ///< bytes of the first line with a position, without blanks at its end
};

void DetailsScan::Run(bool readToEnd) {
    std::string_view line;
    while (ReadPosition(line, SearchLimit) && !TakeFirstShot(line)) {
    }
    FileYears years(year_, surveyDate_);
    const int firstYear = details_.hasFirstPosition ? years.YearOf(details_.firstTime.GetDayOfYear(), 0) : year_;
    if (readToEnd && details_.hasFirstPosition) {
        MoveToLineAt(std::max<std::int64_t>(0, source_.Size() - TailSize));
        while (ReadPosition(line, source_.Size())) {
            TakeLastShot(line);
            years.YearOf(details_.lastTime.GetDayOfYear(), source_.Position());
        }
    }
    if (year_ > 0) {
        const int lastDay = details_.lastTime.GetDayOfYear();
        if (details_.hasLastPosition && std::abs(lastDay - details_.firstTime.GetDayOfYear()) > 1) {
            FollowDays(years);
        }
        details_.firstTime.SetYear(firstYear);
        details_.lastTime.SetYear(details_.hasLastPosition ? years.YearOf(lastDay, source_.Size()) : firstYear);
    }
}

void DetailsScan::MoveToLineAt(std::int64_t position) {
    std::string_view line;
    source_.Seek(position);
    source_.ReadPreviousLineView(line);
}

void DetailsScan::FollowDays(FileYears &years) {
    constexpr std::int64_t MostPlaces = 32;
    const std::int64_t step = std::max(TailSize, source_.Size() / MostPlaces);
    std::string_view line;
    for (std::int64_t place = step; place < source_.Size() - TailSize; place += step) {
        MoveToLineAt(place);
        if (ReadPosition(line, place + step)) {
            years.YearOf(TimeOf(line).GetDayOfYear(), place);
        }
    }
}

/// The next line with a position; false at the end of the data.
bool DetailsScan::ReadPosition(std::string_view &line, std::int64_t limit) {
    for (std::int64_t start = source_.Position(); start < limit && source_.ReadLineView(line);
         start = source_.Position()) {
        if (Utils::BeginsWithText(line, "EOF") && Utils::Trim(line.substr(3)).empty()) {
            return false;
        }
        if (IsPosition(line) && IsWhole(line, start)) {
            details_.hasBrokenPositionsOnly = false;
            return true;
        }
        if (!isSPS_ && !details_.hasFirstPosition && KindOfP190Line(line) == P1LineKind::Position) {
            details_.hasBrokenPositionsOnly = true;
        }
        ReadHeader(line);
    }
    return false;
}

void DetailsScan::ReadHeader(std::string_view line) {
    parser_.TakeHeaderLine(line);
    if (year_ == 0 && Utils::BeginsWithText(line, layout_.yearHeader)) {
        year_ = FindYear(line);
        surveyDate_ = Columns{33, 80}.Of(line);
    }
    if (details_.dataFormat == DataFormat::SPS21 && Utils::BeginsWithText(line, "H023")) {
        const std::string value = Utils::RemoveText(Columns{33, 110}.Of(line), ";");
        details_.sequenceNumber = Utils::TextToIntDef(value, 0);
    }
}

bool DetailsScan::IsPosition(std::string_view line) {
    const char letter = line.empty() ? ' ' : Utils::UpperCase(line.substr(0, 1))[0];
    if (isSPS_) {
        constexpr std::string_view Kinds = "SRX";
        const std::size_t kind = Kinds.find(letter);
        if (kind == Kinds.npos) {
            return false;
        }
        if (details_.spsRecordKind < 0) {
            details_.spsRecordKind = static_cast<int>(kind);
        }
        if (letter == 'X') {
            return false;
        }
    } else if (letter < 'A' || letter > 'Z' || letter == 'H' || letter == 'R') {
        return false;
    }
    double point = 0;
    if (!Utils::TryTextToFloat(layout_.point.Of(line), point) &&
        (isSPS_ || details_.hasFirstPosition || KindOfP190Line(line) != P1LineKind::Position)) {
        return false; // one without a shot point is the first until another comes
    }
    P1Record record;
    return isSPS_ || (parser_.IsComplete(line) && parser_.ParseDataLine(line, {}, record));
}

bool DetailsScan::IsWhole(std::string_view line, std::int64_t start) {
    if (positionSize_ == 0) {
        positionSize_ = std::ssize(Utils::TrimRight(line));
    }
    return source_.Position() - start >= positionSize_ || !source_.IsEof(); // a record may have been filled up
}

/// True when the shot is certain: a P1/90 file may begin with a record of another line, or without a line name.
bool DetailsScan::TakeFirstShot(std::string_view line) {
    const std::string name = Utils::UpperCase(layout_.lineName.Of(line));
    const bool certain = isSPS_ || !details_.lineName.empty();
    if (!hasFirstPoint_ || (!name.empty() && name != details_.lineName)) {
        hasFirstPoint_ = !layout_.point.Of(line).empty();
        details_.lineName = name;
        details_.firstSP = PointOf(line);
        details_.firstTime = TimeOf(line);
        details_.firstEasting = layout_.easting.NumberIn(line);
        details_.firstNorthing = layout_.northing.NumberIn(line);
        details_.hasFirstPosition = true;
    }
    return certain;
}

/// The position is that of the shot's first record.
void DetailsScan::TakeLastShot(std::string_view line) {
    const int point = PointOf(line);
    if (!details_.hasLastPosition || point != details_.lastSP) {
        details_.lastEasting = layout_.easting.NumberIn(line);
        details_.lastNorthing = layout_.northing.NumberIn(line);
        details_.hasLastPosition = true;
    }
    details_.lastSP = point;
    details_.lastTime = TimeOf(line);
}

P1FileTime DetailsScan::TimeOf(std::string_view line) const {
    P1FileTime time;
    int hour = 0;
    int minute = 0;
    int second = 0;
    ReadTimeColumns(ColumnText(line, static_cast<int>(layout_.time.first), 6), hour, minute, second);
    time.SetDayOfYear(layout_.day.IntegerIn(line), hour, minute, second);
    return time;
}

} // namespace

void P1FileP190::ScanDetails(App::IStreamSource &source) { DetailsScan(P190Layout, source, details_).Run(readToEnd_); }

void P1FileSPS1::ScanDetails(App::IStreamSource &source) { DetailsScan(SPS10Layout, source, details_).Run(readToEnd_); }

void P1FileSPS2::ScanDetails(App::IStreamSource &source) { DetailsScan(SPS21Layout, source, details_).Run(readToEnd_); }

} // namespace Domain
