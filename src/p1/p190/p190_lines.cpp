/*
 * Reads the fixed columns of P1/90 lines: helpers cut out fields and sort lines by kind, and
 * P190LineParser turns data lines into records. Position lines go through ParseDataLine and
 * ParsePosition, receiver lines through ParseReceiverLine, and both read easting and northing with
 * ReadGrid. The parser carries state from line to line: the angle unit and false northing of the
 * header, whether the file's angles can be read, and the lowest northing to expect of a receiver.
 * Header facts therefore have to be set before data lines are parsed, and data lines should come
 * in file order.
 */
#include "p1/p190/p190_lines.h"

#include "foundation/app_constants.h"
#include "foundation/math/angles.h"
#include "foundation/text/string_utils.h"
#include "p1/plain_number.h"

#include <algorithm>
#include <cmath>

namespace Domain {

namespace {

constexpr std::size_t LineLength = 80;
/// Stands for an easting or northing that isn't known.
constexpr double NoPosition = 9999999.9;
/// Metres between two places that no survey has both.
constexpr double FarAway = 5000000;
// A sphere is good enough here, because northings estimated with it need to be right only within
// 1000 km.
constexpr double EarthRadius = 6371000;

// A line has millions of receivers: what reads one is inlined.
template <int Width> [[gnu::always_inline]] inline FieldKind ReadColumns(const char *column, double &value) {
    const char *const end = column + Width;
    const char *first = column;
    while (first != end && *first == ' ') {
        ++first;
    }
    if (first == end) {
        return FieldKind::Blank;
    }
    // ReadPlainNumber is tried first. Where it stops before the end of the columns, ReadField
    // looks at the whole field and decides what kind it is.
    return ReadPlainNumber(first, end, value) == end ? FieldKind::Number : ReadField({column, Width}, value);
}

/// 0 for a depth that is no number; counts those that can't be read.
template <int Width> double ReadDepth(const char *column, bool &isBlank, int &unreadable) {
    double depth = 0;
    const FieldKind kind = ReadColumns<Width>(column, depth);
    isBlank = kind != FieldKind::Number;
    // A blank depth is normal and isn't counted; filler and unreadable text are.
    unreadable += isBlank && kind != FieldKind::Blank;
    return depth;
}

/// Of easting and northing, 9 columns each, of which the last holds their one decimal. Where a line has lost or gained
/// a character ahead of them, other digits stand there: "505188.56" and "706678.3 ", or "  505188." and "56706678."
/// with a digit behind. The same goes for a northing of seven digits without its point: " 505188.5" and "67066783 ".
///
/// Some writers' numbers end like that, too: "707000.0 ", or "10211108." ahead of a long depth.
bool SeemBesideTheirColumns(const char *grid) {
    const char *const northing = grid + 9;
    const char endOfEasting = grid[8];
    const char endOfNorthing = grid[17];
    if (endOfNorthing == ' ') {
        // A northing that starts in its first column may be a shifted one that lost its point, so
        // a point in the easting is enough for suspicion. A shorter northing must contain the
        // point itself.
        const bool isLong = northing[0] != ' ';
        return endOfEasting != ' ' && std::find(isLong ? grid : northing, northing + 9, '.') != northing + 9;
    }
    // Index 18 is the first column behind the northing. In position lines and in receiver groups
    // alike, that is where the depth begins.
    return endOfNorthing == '.' && Utils::IsDigit(grid[18]) && (endOfEasting != '.' || northing[0] != ' ');
}

/// Where nothing follows the northing, its decimals tell whether it is whole.
bool HaveSameDecimals(const char *grid) {
    const auto decimalsOf = [](std::string_view columns) {
        const std::string_view number = Utils::Trim(columns);
        const std::size_t point = number.find('.');
        return point == number.npos ? 0 : number.size() - point - 1;
    };
    return decimalsOf({grid, 9}) == decimalsOf({grid + 9, 9});
}

/// A lost or gained character moves what follows the northing, too.
bool HasRestInPlace(std::string_view positionLine) {
    constexpr std::size_t EndOfGrid = 64;
    constexpr std::size_t EndOfDepth = 70;
    constexpr std::size_t EndOfTime = 79;
    // Indexes 64 to 69 hold the depth, 70 to 78 day and time.
    const bool hasTime = !IsBlankLine(positionLine.substr(EndOfDepth, EndOfTime - EndOfDepth));
    if (!hasTime && IsBlankLine(positionLine.substr(EndOfGrid))) {
        return HaveSameDecimals(positionLine.data() + 46);
    }
    const std::size_t end = hasTime ? EndOfTime : EndOfDepth;
    // The last field must end exactly in its last column. A lost character would leave no digit
    // there, and a gained one would push a digit into the column behind.
    return Utils::IsDigit(positionLine[end - 1]) && !Utils::IsDigit(positionLine[end]);
}

bool HasDepthInPlace(const char *receiver) {
    const std::string_view depth(receiver + 22, 4);
    // The depth ends in the last column of its group when nothing has moved. If it is blank, only
    // the decimals of the grid coordinates can tell.
    return Utils::IsDigit(depth.back()) || (IsBlankLine(depth) && HaveSameDecimals(receiver + 4));
}

/// Both are numbers only where that is what it returns.
[[gnu::always_inline]] inline FieldKind ReadGrid(const char *grid, double &easting, double &northing,
                                                 auto hasRestInPlace) {
    const FieldKind first = ReadColumns<9>(grid, easting);
    const FieldKind second = ReadColumns<9>(grid + 9, northing);
    if (first == FieldKind::Number && second == FieldKind::Number) {
        // Most of the work is spared by this look at the northing's last column: just a blank or a
        // point there calls for the closer tests. The caller's test comes last and can clear a
        // pair that merely looks shifted.
        const bool hasOddEnd = grid[17] == ' ' || grid[17] == '.';
        return hasOddEnd && SeemBesideTheirColumns(grid) && !hasRestInPlace() ? FieldKind::Unreadable
                                                                              : FieldKind::Number;
    }
    const auto either = [&](FieldKind kind) { return first == kind || second == kind; };
    // The worse kind wins: one unreadable coordinate spoils the pair, and filler outranks a blank.
    return either(FieldKind::Unreadable) ? FieldKind::Unreadable
           : either(FieldKind::Filler)   ? FieldKind::Filler
                                         : FieldKind::Blank;
}

/// -1 for a blank one.
[[gnu::always_inline]] inline FieldKind ReadReceiverNumber(const char *column, int &number) {
    const char *const end = column + 4;
    const char *next = column;
    while (next != end && *next == ' ') {
        ++next;
    }
    number = next == end ? -1 : 0;
    for (; next != end; ++next) {
        const unsigned digit = static_cast<unsigned char>(*next) - unsigned{'0'};
        if (digit >= 10) {
            // Anything but a digit leaves the fast path, and ReadField judges the whole field
            // anew. Four digits can't overflow an int.
            return ReadField({column, 4}, number);
        }
        number = number * 10 + static_cast<int>(digit);
    }
    return number < 0 ? FieldKind::Blank : FieldKind::Number;
}

NodeType TypeOfRecordLetter(char letter) {
    constexpr std::string_view RecordLetters = "VSZCAETGO";
    if (letter == 'Q') {
        return NodeType::TypeQ;
    }
    // Letters outside the list are Unknown here, whatever NodeTypeFromLetter would make of them.
    return RecordLetters.find(letter) == std::string_view::npos ? NodeType::Unknown : NodeTypeFromLetter(letter);
}

bool HasLetter(std::string_view line, std::size_t column, std::string_view letters) {
    // The column counts from 1, and a line that ends before it has no letter there.
    return line.size() >= column && letters.find(line[column - 1]) != std::string_view::npos;
}

bool IsHemisphere(char letter) {
    return letter != ' ' && std::string_view("NSEWnsew").find(letter) != std::string_view::npos;
}

/// Of an angle and the column of its letter: whether it is one that some programs write in place of degrees, minutes
/// and seconds. It may have decimal degrees or minutes, the letter in front or none, or nines where it isn't known.
bool IsOfOtherNotation(std::string_view columns) {
    std::string_view text = Utils::Trim(columns);
    const bool hasLetterInFront = !text.empty() && IsHemisphere(text.front());
    text.remove_prefix(hasLetterInFront);
    text.remove_suffix(!text.empty() && IsHemisphere(text.back()));
    double number = 0;
    if (ReadField(text, number) != FieldKind::Number) {
        return false;
    }
    // Four columns for a latitude, five for a longitude. In "5130.25" the point at index 4 shows
    // decimal minutes and in "51.504" the one at index 2 decimal degrees, whereas in "513015.25"
    // it stands at index 6, behind whole seconds.
    const std::size_t degreesAndMinutes = columns.size() - 6;
    const std::size_t point = Utils::Trim(text).find('.');
    return hasLetterInFront || Utils::IsDigit(columns.back()) || point <= degreesAndMinutes ||
           text.find_first_not_of("9.") == text.npos;
}

/// Latitude and longitude.
bool HasGeographicPosition(std::string_view line) { return HasLetter(line, 35, "NS") && HasLetter(line, 46, "EW"); }

/// Where only blanks were cut off, a position is either whole or not there. Other lines have lost their end.
bool EndsInPosition(std::string_view line) { return line.size() < 46 || (line.size() > 46 && line.size() < 64); }

/// Where a file was cut off, the last group of a receiver line may have no northing.
std::size_t EndOfWholeGroups(std::string_view line) { return (line.size() + 3) / 26 * 26 + 1; }

} // namespace

std::string FullLine(std::string_view line) {
    std::string full(line);
    // Longer lines keep their length, since columns beyond 80 may hold microseconds.
    full.resize(std::max(full.size(), LineLength), ' ');
    return full;
}

std::string_view ColumnText(std::string_view line, int first, int width) {
    const auto start = static_cast<std::size_t>(first - 1);
    const auto length = static_cast<std::size_t>(width);
    // A field that is cut off counts as absent, so that "12" left over from "1234" isn't taken for
    // a number. The first column must be at least 1.
    return line.size() < start + length ? std::string_view() : line.substr(start, length);
}

int ColumnInt(std::string_view line, int first, int width) {
    int value = -1;
    // A result of -1 stands for blank, cut off or no integer. Callers that accept negative numbers
    // can't tell these apart from a written -1.
    return Utils::ParseInt(ColumnText(line, first, width), value) ? value : -1;
}

FieldKind ReadShotPoint(std::string_view line, int &sp) {
    constexpr double Most = 999999; // of its columns
    const std::string_view text = ColumnText(line, 20, 6);
    const FieldKind kind = ReadField(text, sp);
    double number = 0;
    // A text that fails as an integer gets a second chance as a decimal number if it is whole. The
    // limit also keeps the conversion to int within range.
    if (kind != FieldKind::Unreadable || ReadField(text, number) != FieldKind::Number || std::abs(number) > Most ||
        number != std::floor(number)) {
        return kind;
    }
    sp = static_cast<int>(number); // "1001.0"
    return FieldKind::Number;
}

int ShotPointOfLine(std::string_view line) {
    int sp = -1;
    return ReadShotPoint(line, sp) == FieldKind::Number ? sp : -1;
}

bool HasShotPointAndEasting(std::string_view line) {
    double easting = 0;
    return ShotPointOfLine(line) != -1 && Utils::ParseDouble(ColumnText(line, 47, 9), easting);
}

std::string_view LineNameOfLine(std::string_view line) { return Utils::Trim(ColumnText(line, 2, 12)); }

bool HasHemisphere(std::string_view line) { return HasLetter(line, 35, "NSEW") || HasLetter(line, 46, "NSEW"); }

P1LineKind KindOfP190Line(std::string_view line) {
    if (line.empty()) {
        return P1LineKind::Blank;
    }
    // Receiver lines are sorted by their letter alone; whether they are sound is found out when
    // they are parsed.
    if (line[0] == 'R') {
        return P1LineKind::Receivers;
    }
    // Headers come before positions because "O" begins both comments and records.
    if (IsP190HeaderLine(line)) {
        return P1LineKind::Header;
    }
    // Has to precede the test for positions, as "E" is a record letter too.
    if (Utils::BeginsWithText(line, "EOF") && Utils::Trim(line.substr(3)).empty()) {
        return P1LineKind::EndOfFile;
    }
    // A known letter needs either a shot point or a geographic position. A line with an unknown
    // letter must have both shot point and easting to be reported as OtherLetter.
    if (TypeOfRecordLetter(line[0]) != NodeType::Unknown &&
        (ShotPointOfLine(line) != -1 || HasGeographicPosition(line))) {
        return P1LineKind::Position;
    }
    return HasShotPointAndEasting(line) ? P1LineKind::OtherLetter
           : Utils::Trim(line).empty()  ? P1LineKind::Blank
                                        : P1LineKind::Other;
}

bool ReadTimeColumns(std::string_view text, int &hour, int &minute, int &second) {
    std::array<char, 6> digits;
    digits.fill('0');
    const std::string_view time = Utils::Trim(text);
    if (time.empty() || text.size() != digits.size()) {
        return false;
    }
    const bool isBroken = time.find(' ') != time.npos; // " 2 1 7", each part for itself
    // Without blanks inside, the digits are set against the right end and filled up with zeros:
    // "217" becomes "000217", which is 0:02:17. With blanks inside, all six columns are copied in
    // place, and " 2 1 7" is 2:01:07.
    std::ranges::copy(isBroken ? text : time, isBroken ? digits.begin() : digits.end() - std::ssize(time));
    const std::string_view whole(digits.data(), digits.size());
    return ReadField(whole.substr(0, 2), hour) == FieldKind::Number &&
           ReadField(whole.substr(2, 2), minute) == FieldKind::Number &&
           ReadField(whole.substr(4, 2), second) == FieldKind::Number;
}

void P190LineParser::SetNodeDetails(std::vector<P190NodeDetails> details) {
    nodeDetails_ = std::move(details);
    streamerVessels_.fill(0);
    for (const P190NodeDetails &node : nodeDetails_) {
        if (node.kind == P190NodeDetails::Kind::Streamer && node.id >= 0) {
            // Indexed by the id that stands in column 80 of receiver lines. A vessel that isn't
            // given becomes 0, and of two descriptions with one id the later counts.
            streamerVessels_[static_cast<std::size_t>(node.id)] = std::max(node.firstNumber, 0);
        }
    }
}

// Has to see the H2002 line before the first angle is parsed; until then angles are taken as
// degrees, minutes and seconds, unless the member was set otherwise.
void P190LineParser::TakeHeaderLine(std::string_view line) {
    if (line.starts_with("H2002")) {
        anglesInGrads_ = ColumnText(line, 33, 1) == "2";
    }
}

void P190LineParser::SetFalseNorthing(double falseNorthing, double latitudeOfOrigin) {
    // Northings have nine columns, enough for 9999999.9. North of the equator, a grid with a false
    // northing of ten million needs one digit more, and the leading 1 may be dropped. Everything
    // below serves to put it back.
    if (falseNorthing < FarAway) { // no northing of this grid is that large
        return;
    }
    // Further south, "51° N" is a wrong letter and fits no northing.
    lowestNorthing_ = falseNorthing - 6000000;
    // For an origin on the equator this is the false northing itself; for one in the south, whose
    // latitude is negative, it is larger.
    northingOfEquator_ = falseNorthing - latitudeOfOrigin * EarthRadius;
    // Receivers have no latitude. Until an object with one was seen, only what lies beyond 70° south counts.
    lowestReceiverNorthing_ = falseNorthing - 7772180;
}

bool P190LineParser::FitsWithAnotherDigit(const P1Record &record) const {
    constexpr double Near = 1000000; // in any projection
    // At 1° N with a false northing of 10000000, about 10111195 is expected. A written 110600
    // becomes 10110600 with the added digit, which is near enough.
    const double northingOfLatitude = northingOfEquator_ + record.latitude * EarthRadius;
    return std::abs(record.northing + App::TenMillion - northingOfLatitude) < Near;
}

bool P190LineParser::IsComplete(std::string_view line) const {
    // A short line passes only if the caller allows them and it wasn't cut within the position.
    return line.size() >= LineLength || (allowShortLines_ && !EndsInPosition(line));
}

bool P190LineParser::TellsShot(std::string_view line) {
    // The record is thrown away, but what ParsePosition notes in the parser's members stays.
    P1Record record;
    return !EndsInPosition(line) && ParsePosition(line, record);
}

void P190LineParser::PassOver(std::string_view line, std::int64_t position) {
    if (const int day = ColumnInt(line, 71, 3); surveyYear_ != 0 && day >= 0) {
        // The year itself isn't needed. The call lets years_ see the day of a line that isn't
        // parsed, so that it gets the days of such lines along with the others.
        years_.YearOf(day, position);
    }
}

bool P190LineParser::ParsePosition(std::string_view line, P1Record &record) {
    if (line.size() < LineLength) {
        // The padded text lives until the inner call returns, and the inner call can't come here
        // again.
        return ParsePosition(FullLine(line), record);
    }
    int sp = 0;
    const FieldKind kind = ReadShotPoint(line, sp);
    // A blank shot point is accepted, as the record's number comes from the caller's place.
    // ParseAngles must run before ParseGrid, which uses hasGeographic and the latitude to judge
    // the northing.
    return !HasZeroBytes(line) && (kind == FieldKind::Number || kind == FieldKind::Blank) &&
           ParseAngles(line, record) && ParseGrid(line, record);
}

bool P190LineParser::ParseDataLine(std::string_view line, const P1LinePlace &place, P1Record &record) {
    if (line.size() < LineLength) {
        return ParseDataLine(FullLine(line), place, record);
    }
    record.nodeType = TypeOfRecordLetter(line[0]);
    record.formatCode = DataFormat::P190;
    record.sp = place.sp;
    record.lineNumber = place.lineNumber;
    record.streamPosition = place.position;
    // Uses the node type set above and may refine it, so it has to follow TypeOfRecordLetter.
    ParseNumbers(line, record);
    if (!ParsePosition(line, record)) {
        return false;
    }
    record.depth = ReadDepth<6>(line.data() + 64, record.hasBlankDepth, leftOutCount_);
    const int day = ColumnInt(line, 71, 3);
    record.day = static_cast<std::int16_t>(day);
    record.time = ParseRecordTime(ColumnText(line, 74, 6), day, place.position);
    // Columns 81 to 86 lie beyond the standard line. Where they are missing or blank, ColumnInt
    // gives -1 and the result is 0.
    record.microseconds = std::max(ColumnInt(line, 81, 6), 0);
    return true;
}

void P190LineParser::ParseNumbers(std::string_view line, P1Record &record) const {
    const auto isBlank = [&](int column) { return line[static_cast<std::size_t>(column - 1)] == ' '; };
    const auto digit = [&](int column) { return Utils::CharToDigit(line[static_cast<std::size_t>(column - 1)]); };
    record.SetVesselNumber(ColumnInt(line, 17, 1));
    switch (record.nodeType) {
    case NodeType::Vessel:
        record.SetNodeNumber(ColumnInt(line, 17, 1));
        break;
    case NodeType::FiringSource:
        record.SetSourceNumber(digit(18));
        record.SetNodeNumber(digit(18));
        break;
    case NodeType::Antenna:
    case NodeType::Echo:
        // A number in column 19 goes before the one in column 18.
        record.SetNodeNumber(digit(isBlank(19) ? 18 : 19));
        break;
    case NodeType::CMP:
        record.SetSourceNumber(digit(18));
        record.SetStreamerNumber(digit(19));
        break;
    case NodeType::Gun:
    case NodeType::Other:
        record.SetSourceNumber(digit(18));
        record.SetNodeNumber(digit(19));
        break;
    case NodeType::Tailbuoy: {
        record.SetSourceNumber(digit(18));
        record.SetNodeNumber(digit(19));
        // A tail buoy's line doesn't name its streamer. The header does, by giving the buoy's id
        // in the description of the streamer; without a match, the streamer number isn't set here.
        const auto streamer = std::ranges::find_if(nodeDetails_, [&](const P190NodeDetails &node) {
            return node.kind == P190NodeDetails::Kind::Streamer && node.secondId == record.numbers.nodeNumber;
        });
        if (streamer != nodeDetails_.end()) {
            record.SetStreamerNumber(streamer->id);
        }
        break;
    }
    case NodeType::Source: {
        // Small objects share the letter "Z". Some vessels mark them in columns 14 to 16, others by columns 18 and 19.
        record.SetSourceNumber(digit(18));
        record.SetNodeNumber(digit(18));
        const bool hasSource = !isBlank(17) && !isBlank(18);
        // Nothing in column 18 means that no source is named, so column 19 numbers a float.
        if (isBlank(18) && !isBlank(19)) {
            record.nodeType = NodeType::Float;
            record.SetNodeNumber(digit(19));
        } else if (hasSource && !isBlank(15) && (line[13] == 'G' || line[13] == 'H')) {
            // "G1211" in columns 14 to 18 is gun 12 of source 1 on vessel 1. This case must come
            // before the next one, which would take the same line for another object.
            record.nodeType = line[13] == 'G' ? NodeType::Gun : NodeType::NFH;
            record.SetNodeNumber(ColumnInt(line, 15, 2));
        } else if (hasSource && !isBlank(16)) {
            record.nodeType = NodeType::Other;
            record.SetNodeNumber(ColumnInt(line, 15, 2));
        } else if (isBlank(14) && isBlank(15) && isBlank(16) && !isBlank(19)) {
            // Column 18 is filled here, because the first case has taken the lines in which it is
            // blank.
            record.nodeType = NodeType::NFH;
            record.SetNodeNumber(digit(19));
        }
        break;
    }
    default:
        break;
    }
}

FieldKind P190LineParser::ReadAngle(std::string_view columns, double &angle) const {
    constexpr double Circle = 400; // grads
    const std::string_view text = columns.substr(0, columns.size() - 1);
    const char letter = columns.back();
    double number = 0;
    const FieldKind whole = ReadField(text, number);
    // A digit in the letter's column shows that the field isn't empty after all, so such a text
    // goes on to the tests below.
    if (!Utils::IsDigit(letter) && (whole == FieldKind::Blank || whole == FieldKind::Filler)) {
        return whole;
    }
    // An angle in another known notation is treated as blank: it isn't used, but it doesn't make
    // the line unreadable either.
    const auto kindOfOther = [&] { return IsOfOtherNotation(columns) ? FieldKind::Blank : FieldKind::Unreadable; };
    if (letter != ' ' && !IsHemisphere(letter)) {
        return kindOfOther();
    }
    if (anglesInGrads_) {
        angle = Utils::DMSToDegrees(number, 0, 0, letter) * App::GradToRad;
        return whole == FieldKind::Number && number <= Circle ? whole : kindOfOther();
    }
    // Two columns for a latitude and three for a longitude, as minutes take two and seconds five
    // in both: "513015.25N" is 51° 30' 15.25" north.
    const std::size_t degreeColumns = text.size() - 7;
    const std::string_view secondsText = text.substr(degreeColumns + 2);
    int degrees = 0;
    int minutes = 0;
    double seconds = 0;
    const auto isSound = [](FieldKind kind) { return kind == FieldKind::Number || kind == FieldKind::Blank; };
    // Blank parts count as 0. Seconds that begin with a point are really the decimals of minutes,
    // as in "5130.2515", and are sent to the other notations.
    const bool isReadable = isSound(ReadField(text.substr(0, degreeColumns), degrees)) &&
                            isSound(ReadField(text.substr(degreeColumns, 2), minutes)) &&
                            isSound(ReadField(secondsText, seconds)) && secondsText.front() != '.';
    // 59.996 seconds may have been rounded to 60.00.
    if (!isReadable || minutes < 0 || minutes > 59 || seconds < 0 || seconds > 60) {
        return kindOfOther();
    }
    angle = Utils::DMSToRadians(degrees, minutes, seconds, letter);
    return FieldKind::Number;
}

bool P190LineParser::ParseAngles(std::string_view line, P1Record &record) {
    record.latitude = record.longitude = 0;
    const FieldKind latitude = ReadAngle(line.substr(25, 10), record.latitude);
    const FieldKind longitude = ReadAngle(line.substr(35, 11), record.longitude);
    leftOutCount_ += latitude == FieldKind::Filler || longitude == FieldKind::Filler;
    // Zero for both stands for "not known", while a single zero is a place on the equator or on
    // the prime meridian.
    record.hasGeographic = HasGeographicPosition(line) && latitude == FieldKind::Number &&
                           longitude == FieldKind::Number && (record.latitude != 0 || record.longitude != 0);
    const bool isReadable = latitude != FieldKind::Unreadable && longitude != FieldKind::Unreadable;
    // The first line with a latitude or with unreadable angles settles this for the whole file.
    if (!hasReadableAngles_ && (latitude == FieldKind::Number || !isReadable)) {
        hasReadableAngles_ = isReadable;
    }
    // If the file's angles could be read at first, a line where they can't is damaged and refused.
    // If they were unreadable from the start, lines are accepted for their grid coordinates. The
    // optional is sure to be set here, since an unreadable line has set it above if nothing did
    // before.
    return isReadable || !*hasReadableAngles_;
}

bool P190LineParser::ParseGrid(std::string_view line, P1Record &record) {
    record.easting = record.northing = 0;
    const FieldKind grid =
        ReadGrid(line.data() + 46, record.easting, record.northing, [line] { return HasRestInPlace(line); });
    if (grid == FieldKind::Unreadable) {
        return false;
    }
    // Just south of the equator, nines are a northing.
    const bool hasNines = record.easting == NoPosition || (record.northing == NoPosition && lowestNorthing_ == Never);
    // Where neither field holds anything, both stay 0. One coordinate without the other is of no
    // use, so both become NoValue.
    const bool isEmpty = grid == FieldKind::Blank && record.easting == 0 && record.northing == 0;
    if (hasNines || (grid != FieldKind::Number && !isEmpty)) {
        record.easting = record.northing = NoValue;
        leftOutCount_ += grid == FieldKind::Filler;
    }
    if (lowestNorthing_ == Never || !record.HasGrid()) {
        return true;
    }
    // With a latitude, a low northing is changed only if the added digit brings it near the
    // expected place. Without one, the limit alone decides.
    const bool lacksDigit = record.hasGeographic ? record.northing < lowestNorthing_ && FitsWithAnotherDigit(record)
                                                 : record.northing < lowestReceiverNorthing_;
    record.northing += lacksDigit ? App::TenMillion : 0;
    if (record.hasGeographic) {
        // Receivers are near the objects of their vessel, so the limit follows the last northing
        // with a latitude: after 10100000 it is 5100000, and a receiver's 100050 is read as
        // 10100050.
        lowestReceiverNorthing_ = record.northing - FarAway;
    }
    return true;
}

App::DateTime P190LineParser::ParseRecordTime(std::string_view text, int day, std::int64_t position) {
    int hour = 0;
    int minute = 0;
    int second = 0;
    if (!ReadTimeColumns(text, hour, minute, second) || hour < 0 || minute < 0 || second < 0 || day < 0) {
        return {};
    }
    // Has to be worked out before ClampTimeOfDay, which gets the same variables.
    const bool endsDay = hour * 3600 + minute * 60 + second >= 86400; // a leap second, or "240000"
    Utils::ClampTimeOfDay(hour, minute, second);
    if (surveyYear_ == 0) {
        // Without a survey year the day of the year gives no date, so just the time of day is
        // kept.
        return App::DateTime(Utils::SecondsToDays(hour * 3600 + minute * 60 + second));
    }
    // YearOf gets the day as written; the step to the next day applies to the finished date alone.
    return Utils::DateTimeFromDayOfYear(years_.YearOf(day, position), endsDay ? day + 1 : day, hour, minute, second);
}

bool P190LineParser::IsCompleteReceiverLine(std::string_view line) {
    if (line.size() < LineLength) {
        // The id stands in column 80, so in a file that has ids a short line has lost its own.
        // EndOfWholeGroups counts a group from its northing on: 49 characters hold two groups and
        // pass with an end of 53, while 48 hold one, end at 27 and fail.
        return allowShortLines_ && !hasStreamerIds_ && line.size() <= EndOfWholeGroups(line);
    }
    FollowStreamerId(Utils::CharToDigit(line[79]));
    return true;
}

FieldKind P190LineParser::ReadReceiver(const char *group, int &number, double &easting, double &northing) const {
    // A group has 26 columns: 4 for the number, 9 each for easting and northing, 4 for the depth.
    // A blank number is let through for the caller to judge.
    const FieldKind numberKind = ReadReceiverNumber(group, number);
    if (numberKind != FieldKind::Number && numberKind != FieldKind::Blank) {
        return FieldKind::Unreadable;
    }
    const FieldKind kind =
        ReadGrid(group + 4, easting, northing, [&] { return HasDepthInPlace(group) && !lacksStreamerId_; });
    if (kind != FieldKind::Number) {
        return kind;
    }
    // Nines and a pair of zeros are numbers to ReadGrid but mean that the receiver has no
    // position.
    if (easting == NoPosition || northing == NoPosition || (easting == 0 && northing == 0)) {
        return FieldKind::Blank;
    }
    if (northing < lowestReceiverNorthing_) {
        northing += App::TenMillion;
    }
    return kind;
}

bool P190LineParser::IsSoundReceiverLine(std::string_view line) {
    if (!IsCompleteReceiverLine(line)) {
        return false;
    }
    // A copy is made just for short lines. It must stay alive as long as the pointer into it is
    // used below.
    const std::string full = line.size() < LineLength ? FullLine(line) : std::string();
    const char *const groups = (full.empty() ? line.data() : full.data()) + 1;
    int receiver = 0;
    double easting = 0;
    double northing = 0;
    // The three groups begin at columns 2, 28 and 54. Blank and filler groups are sound; the first
    // unreadable one ends the search.
    return std::ranges::none_of(std::array{0, 26, 52}, [&](int group) {
        return ReadReceiver(groups + group, receiver, easting, northing) == FieldKind::Unreadable;
    });
}

bool P190LineParser::ParseReceiverLine(std::string_view line, const P1LinePlace &place, P1ShotFiller &shot) {
    if (line.size() < LineLength) {
        if (!allowShortLines_ || hasStreamerIds_) { // the id stood at the end of the line
            return false;
        }
        const std::size_t groupsEnd = EndOfWholeGroups(line);
        // The padded line has 80 columns, so the inner call goes straight to the groups.
        return line.size() <= groupsEnd && ParseReceiverLine(FullLine(line), place, shot);
    }
    const int streamer = Utils::CharToDigit(line[79]);
    FollowStreamerId(streamer);
    const int vessel = streamerVessels_[static_cast<std::size_t>(streamer)];
    // The shot may already hold records of other lines. This count marks where those of the
    // present line begin.
    const int countBefore = shot.Count();
    int leftOut = 0;
    for (const char *group = line.data() + 1; group != line.data() + 79; group += 26) {
        int receiver = 0;
        double easting = 0;
        double northing = 0;
        const FieldKind kind = ReadReceiver(group, receiver, easting, northing);
        if (kind != FieldKind::Number) {
            if (kind == FieldKind::Unreadable) {
                // One unreadable group puts the whole line in doubt, so the records added from its
                // earlier groups are taken back. The local count is dropped with them and
                // leftOutCount_ stays as it was.
                while (shot.Count() > countBefore) {
                    shot.RemoveLastRecord();
                }
                return false;
            }
            leftOut += kind == FieldKind::Filler;
            easting = northing = NoValue;
        }
        leftOut += receiver < 0 && kind == FieldKind::Number; // whose it is, isn't known
        // A receiver without a number can't be stored. One without a position is kept, with
        // NoValue for its coordinates, if the caller wants all receivers.
        if (receiver < 0 || (kind != FieldKind::Number && !keepsAllReceivers_)) {
            continue;
        }
        P1Record &record = shot.AddRecord();
        record.nodeType = NodeType::Receiver;
        record.formatCode = DataFormat::P190;
        record.sp = place.sp;
        record.lineNumber = place.lineNumber;
        record.streamPosition = place.position;
        record.latitude = 0;
        record.longitude = 0;
        record.easting = easting;
        record.northing = northing;
        // A depth that is neither a number nor blank is counted as left out, but the receiver
        // stays with depth 0.
        record.depth = ReadDepth<4>(group + 22, record.hasBlankDepth, leftOut);
        record.numbers.vesselNumber = vessel;
        record.numbers.streamerNumber = streamer;
        record.SetReceiverNumber(receiver);
    }
    leftOutCount_ += leftOut;
    return true;
}

} // namespace Domain
