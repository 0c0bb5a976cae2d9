#include "p1/p190/p190_lines.h"

#include "foundation/app_constants.h"
#include "foundation/math/angles.h"
#include "foundation/text/string_utils.h"
#include "p1/plain_number.h"

#include <algorithm>

namespace Domain {

namespace {

constexpr std::size_t LineLength = 80;
/// Stands for an easting or northing that isn't known.
constexpr double NoPosition = 9999999.9;
/// Metres between two places that no survey has both.
constexpr double FarAway = 5000000;

template <int Width> double ColumnDouble(const char *column) {
    const char *const end = column + Width;
    const char *first = column;
    while (first != end && *first == ' ') {
        ++first;
    }
    double value = 0;
    return ReadPlainNumber(first, end, value) == end ? value : Utils::LeadingDouble({column, Width});
}

/// Whether the 9 columns that were read as this value hold blanks or a word.
bool LacksCoordinate(const char *column, double value) {
    return value == 0 && !Utils::ParseDouble(Utils::Trim({column, 9}), value);
}

/// -1 when the columns hold no whole number.
int ReceiverNumber(const char *column) {
    int number = 0;
    const char *const end = column + 4;
    while (column != end && *column == ' ') {
        ++column;
    }
    if (column == end) {
        return -1;
    }
    for (; column != end; ++column) {
        const unsigned digit = static_cast<unsigned char>(*column) - unsigned{'0'};
        if (digit >= 10) {
            return ColumnInt({end - 4, 4}, 1, 4);
        }
        number = number * 10 + static_cast<int>(digit);
    }
    return number;
}

NodeType TypeOfRecordLetter(char letter) {
    constexpr std::string_view RecordLetters = "VSZCAETGO";
    if (letter == 'Q') {
        return NodeType::TypeQ;
    }
    return RecordLetters.find(letter) == std::string_view::npos ? NodeType::Unknown : NodeTypeFromLetter(letter);
}

bool HasLetter(std::string_view line, std::size_t column, std::string_view letters) {
    return line.size() >= column && letters.find(line[column - 1]) != std::string_view::npos;
}

/// Latitude and longitude.
bool HasGeographicPosition(std::string_view line) { return HasLetter(line, 35, "NS") && HasLetter(line, 46, "EW"); }

/// Where a file was cut off, the last group of a receiver line may have no northing.
std::size_t EndOfWholeGroups(std::string_view line) { return (line.size() + 3) / 26 * 26 + 1; }

} // namespace

std::string FullLine(std::string_view line) {
    std::string full(line);
    full.resize(std::max(full.size(), LineLength), ' ');
    return full;
}

std::string_view ColumnText(std::string_view line, int first, int width) {
    const auto start = static_cast<std::size_t>(first - 1);
    const auto length = static_cast<std::size_t>(width);
    return line.size() < start + length ? std::string_view() : line.substr(start, length);
}

int ColumnInt(std::string_view line, int first, int width) {
    int value = -1;
    return Utils::ParseInt(ColumnText(line, first, width), value) ? value : -1;
}

int ShotPointOfLine(std::string_view line) { return ColumnInt(line, 20, 6); }

bool HasShotPointAndEasting(std::string_view line) {
    double easting = 0;
    return ShotPointOfLine(line) != -1 && Utils::ParseDouble(ColumnText(line, 47, 9), easting);
}

std::string_view LineNameOfLine(std::string_view line) { return Utils::Trim(ColumnText(line, 2, 12)); }

bool HasHemisphere(std::string_view line) { return HasLetter(line, 35, "NSEW") || HasLetter(line, 46, "NSEW"); }

P190LineKind KindOfLine(std::string_view line) {
    if (line.empty()) {
        return P190LineKind::Blank;
    }
    if (line[0] == 'R') {
        return P190LineKind::Receivers;
    }
    if (IsP190HeaderLine(line)) {
        return P190LineKind::Header;
    }
    if (Utils::BeginsWithText(line, "EOF") && Utils::Trim(line.substr(3)).empty()) {
        return P190LineKind::EndOfFile;
    }
    if (TypeOfRecordLetter(line[0]) != NodeType::Unknown &&
        (ShotPointOfLine(line) != -1 || HasGeographicPosition(line))) {
        return P190LineKind::Data;
    }
    return Utils::Trim(line).empty() ? P190LineKind::Blank : P190LineKind::Unknown;
}

void P190LineParser::SetNodeDetails(std::vector<P190NodeDetails> details) {
    nodeDetails_ = std::move(details);
    streamerVessels_.fill(0);
    for (const P190NodeDetails &node : nodeDetails_) {
        if (node.kind == P190NodeDetails::Kind::Streamer && node.id >= 0) {
            streamerVessels_[static_cast<std::size_t>(node.id)] = std::max(node.firstNumber, 0);
        }
    }
}

void P190LineParser::SetFalseNorthing(double falseNorthing, double latitudeOfOrigin) {
    if (falseNorthing < FarAway) { // no northing of this grid is that large
        return;
    }
    lowestNorthing_ = falseNorthing - FarAway;
    lowestLatitude_ = latitudeOfOrigin - 10 * App::DegToRad;
    // Receivers have no latitude. Until an object with one was seen, only what lies beyond 70° south counts.
    lowestReceiverNorthing_ = falseNorthing - 7772180;
}

bool P190LineParser::IsComplete(std::string_view line) const {
    if (line.size() >= LineLength) {
        return true;
    }
    // Where only blanks were cut off, a position is either whole or not there. Other lines end a file that was cut.
    const bool endsInPosition = line.size() < 46 || (line.size() > 46 && line.size() < 64);
    return allowShortLines_ && !endsInPosition;
}

void P190LineParser::ParseDataLine(std::string_view line, const P1LinePlace &place, P1Record &record) {
    if (line.size() < LineLength) {
        ParseDataLine(FullLine(line), place, record);
        return;
    }
    record.nodeType = TypeOfRecordLetter(line[0]);
    record.formatCode = DataFormat::P190;
    record.sp = place.sp;
    record.lineNumber = place.lineNumber;
    record.streamPosition = place.position;
    ParseNumbers(line, record);
    ParsePositionFields(line, record);
    const int day = ColumnInt(line, 71, 3);
    record.day = static_cast<std::int16_t>(day);
    record.time = ParseRecordTime(ColumnText(line, 74, 6), day);
    record.microseconds = std::max(ColumnInt(line, 81, 6), 0);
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
        if (isBlank(18) && !isBlank(19)) {
            record.nodeType = NodeType::Float;
            record.SetNodeNumber(digit(19));
        } else if (hasSource && !isBlank(15) && (line[13] == 'G' || line[13] == 'H')) {
            record.nodeType = line[13] == 'G' ? NodeType::Gun : NodeType::NFH;
            record.SetNodeNumber(ColumnInt(line, 15, 2));
        } else if (hasSource && !isBlank(16)) {
            record.nodeType = NodeType::Other;
            record.SetNodeNumber(ColumnInt(line, 15, 2));
        } else if (isBlank(14) && isBlank(15) && isBlank(16) && !isBlank(19)) {
            record.nodeType = NodeType::NFH;
            record.SetNodeNumber(digit(19));
        }
        break;
    }
    default:
        break;
    }
}

void P190LineParser::ParsePositionFields(std::string_view line, P1Record &record) {
    const auto number = [&](int first, int width) { return Utils::LeadingDouble(ColumnText(line, first, width)); };
    record.latitude = Utils::DMSToRadians(number(26, 2), number(28, 2), number(30, 5), line[34]);
    record.longitude = Utils::DMSToRadians(number(36, 3), number(39, 2), number(41, 5), line[45]);
    record.hasGeographic = HasGeographicPosition(line);
    record.easting = ColumnDouble<9>(line.data() + 46);
    record.northing = ColumnDouble<9>(line.data() + 55);
    if (record.HasGrid()) {
        // Just south of the equator, nines are a northing.
        const bool hasNines =
            record.easting == NoPosition || (record.northing == NoPosition && lowestNorthing_ == Never);
        if (hasNines || LacksCoordinate(line.data() + 46, record.easting) ||
            LacksCoordinate(line.data() + 55, record.northing)) {
            record.easting = record.northing = NoValue;
        }
    }
    record.depth = ColumnDouble<6>(line.data() + 64);
    record.hasBlankDepth = record.depth == 0 && Utils::Trim(ColumnText(line, 65, 6)).empty();

    if (lowestNorthing_ != Never && record.HasGrid() && record.hasGeographic) {
        if (record.northing < lowestNorthing_ && record.latitude > lowestLatitude_) {
            record.northing += App::TenMillion;
        }
        lowestReceiverNorthing_ = record.northing - FarAway;
    }
}

App::DateTime P190LineParser::ParseRecordTime(std::string_view text, int day) {
    int hour = ColumnInt(text, 1, 2);
    int minute = ColumnInt(text, 3, 2);
    int second = ColumnInt(text, 5, 2);
    if (hour < 0 || minute < 0 || second < 0 || day < 0) {
        return {};
    }
    const bool endsDay = hour * 3600 + minute * 60 + second >= 86400; // a leap second, or "240000"
    Utils::ClampTimeOfDay(hour, minute, second);
    if (surveyYear_ == 0) {
        return App::DateTime(Utils::SecondsToDays(hour * 3600 + minute * 60 + second));
    }
    if (firstDay_ == 0) {
        firstDay_ = day;
    }
    const int year = surveyYear_ + (day < firstDay_ ? 1 : 0);
    return Utils::DateTimeFromDayOfYear(year, endsDay ? day + 1 : day, hour, minute, second);
}

bool P190LineParser::IsCompleteReceiverLine(std::string_view line) {
    if (line.size() < LineLength) {
        return allowShortLines_ && !hasStreamerIds_ && line.size() <= EndOfWholeGroups(line);
    }
    hasStreamerIds_ = hasStreamerIds_ || Utils::CharToDigit(line[79]) != 0;
    return true;
}

bool P190LineParser::ReadReceiverPosition(const char *group, double &easting, double &northing) const {
    easting = ColumnDouble<9>(group + 4);
    northing = ColumnDouble<9>(group + 13);
    if (easting == NoPosition || northing == NoPosition || (easting == 0 && northing == 0)) {
        return false;
    }
    if (northing < lowestReceiverNorthing_ && !LacksCoordinate(group + 13, northing)) {
        northing += App::TenMillion;
    }
    return true;
}

bool P190LineParser::ParseReceiverLine(std::string_view line, const P1LinePlace &place, P1ShotFiller &shot) {
    if (line.size() < LineLength) {
        if (!allowShortLines_ || hasStreamerIds_) { // the id stood at the end of the line
            return false;
        }
        const std::size_t groupsEnd = EndOfWholeGroups(line);
        return ParseReceiverLine(FullLine(line.substr(0, groupsEnd)), place, shot) && line.size() <= groupsEnd;
    }
    const int streamer = Utils::CharToDigit(line[79]);
    hasStreamerIds_ = hasStreamerIds_ || streamer != 0;
    const int vessel = streamerVessels_[static_cast<std::size_t>(streamer)];
    bool readable = true;
    for (const char *group = line.data() + 1; group != line.data() + 79; group += 26) {
        if (group[3] == ' ' && Utils::Trim({group, 4}).empty()) {
            continue;
        }
        const int receiver = ReceiverNumber(group);
        double easting = 0;
        double northing = 0;
        readable = readable && receiver >= 0;
        if (!ReadReceiverPosition(group, easting, northing) || LacksCoordinate(group + 4, easting) ||
            LacksCoordinate(group + 13, northing)) {
            if (!keepsAllReceivers_) {
                continue;
            }
            easting = northing = NoValue;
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
        record.depth = ColumnDouble<4>(group + 22);
        record.hasBlankDepth = group[25] == ' ' && Utils::Trim({group + 22, 4}).empty();
        record.numbers.vesselNumber = vessel;
        record.numbers.streamerNumber = streamer;
        record.SetReceiverNumber(receiver);
    }
    return readable;
}

} // namespace Domain
