/*
 * Renders a survey line as P1/90 text: fixed-width records made of a header, the positions shot by
 * shot, and an end. Both public functions drive one P190Builder, which appends to its `text` and
 * must be called in the order AddHeader, AddShot for the shots, AddEnd. P190Text keeps the whole
 * file in memory, while WriteLargeP190 makes the shots itself and empties `text` after handing
 * each one to the file. The layout decides on variations such as blank padding, comments and
 * careless notation, and the columns have to stay aligned in each of them.
 */
#include "tests/survey/p190_text.h"

#include "foundation/files/safe_file.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <cmath>
#include <numbers>
#include <stdexcept>
#include <string_view>

using Utils::DigitToChar;
using Utils::StrFormat;

namespace Survey {

namespace {

// "603000.74N"; degrees take 2 columns of a latitude, 3 of a longitude.
std::string AngleText(double radians, int degreeColumns, char positive, char negative, bool blankPadded) {
    // Rounds once, to hundredths of a second, before splitting. A value just below a full minute
    // thus carries over instead of showing 60.00 seconds. 21780074 hundredths give 60 degrees, 30
    // minutes and 0.74 seconds, which is the example above.
    const long hundredths = std::lround(std::abs(radians) * 180 / std::numbers::pi * 360000);
    const long seconds = hundredths / 100 % 60;
    // The seconds' tens digit is chosen separately because it may be a blank: "603000.74N" becomes
    // "6030 0.74N".
    return StrFormat("%0*ld%02ld%s%ld.%02ld%c", degreeColumns, hundredths / 360000, hundredths / 6000 % 60,
                     seconds > 9   ? ""
                     : blankPadded ? " "
                                   : "0",
                     seconds, hundredths % 100, radians < 0 ? negative : positive);
}

// Right-aligned up to `end`. Large lines have too many numbers for `printf`.
void PutNumber(char *end, double value, int decimals, int leastDigits = 1) {
    // Works on an integer scaled by ten, so `decimals` has to be 0 or 1. Digits are written
    // backwards from `end` without a check on the left: the caller provides a buffer filled with
    // blanks and a field wide enough for digits and sign.
    long rest = std::lround(std::abs(value) * (decimals == 0 ? 1 : 10));
    if (decimals == 1) {
        *--end = static_cast<char>('0' + rest % 10);
        *--end = '.';
        // 0.5 is down to 0 here, and `leastDigits` still puts a zero before the point.
        rest /= 10;
    }
    for (int digits = 0; rest > 0 || digits < leastDigits; ++digits, rest /= 10) {
        *--end = static_cast<char>('0' + rest % 10);
    }
    if (value < 0) {
        *--end = '-';
    }
}

// Collects the file's text. `offsetLines_` carries on from one header line to the next, so a
// builder serves for one file.
class P190Builder {
  public:
    P190Builder(const LineParms &parms, const P190Layout &layout) : parms_(parms), layout_(layout) {}

    // Public so that the caller can take it, or write it out and clear it between shots.
    std::string text;

    void AddHeader();
    void AddShot(const Shot &shot);
    void AddEnd();

  private:
    void AddLine(std::string line, std::size_t width = 80);
    void AddHeaderLine(std::string_view id, std::string_view label, const std::string &value);
    void AddWaypoint(double easting, double northing);
    void AddWaypoint(int index);
    void AddNodeOffset(const std::string &name, double across, double ahead);
    void AddDataLine(const Shot &shot, const Position &position);
    void AddReceivers(const Position *begin, const Position *end);

    // A number of 4 columns in the header.
    std::string Code(int number) const { return StrFormat(layout_.careless ? "%04d" : "%4d", number); }
    // Northings of 10,000,000 and more have no room for a decimal.
    double NorthingInFile(double northing) const {
        // Seven digits, the point and one decimal fill the 9 columns, so 10000012.3 is written as
        // 12.3. Without decimals the eight digits fit and the value stays as it is.
        return parms_.grid.decimals > 0 && northing >= 9999999.9 ? northing - 10000000 : northing;
    }

    // Only a reference, so the caller's parameters must outlive the builder. The layout is a copy
    // because WriteLargeP190 passes a temporary.
    const LineParms &parms_;
    const P190Layout layout_;
    // Numbers the H09 lines from 0.
    int offsetLines_ = 0;
};

// The width counts bytes, not characters, and is applied before trimming, so a trimmed layout can
// have shorter lines.
void P190Builder::AddLine(std::string line, std::size_t width) {
    Utils::FitBytes(line, width);
    text += layout_.trimmed ? Utils::TrimRight(line) : line;
    text += layout_.lineEnd;
}

void P190Builder::AddHeaderLine(std::string_view id, std::string_view label, const std::string &value) {
    std::string line(id);
    line += label;
    // The value starts in column 33. The longest labels, such as "DATUM SHIFT SURVEY TO WGS84",
    // end exactly in column 32; a longer one would be cut.
    line.resize(32, ' ');
    AddLine(line + value);
}

void P190Builder::AddWaypoint(double easting, double northing) {
    AddLine(StrFormat("%-45s%10.1f%10.1f", "H2600 WAYPOINT (E, N)", easting, northing));
}

// Takes the vessel's position at the shot with this index, computed afresh from the parameters.
void P190Builder::AddWaypoint(int index) {
    const Shot shot = MakeShot(parms_, index);
    const Position &vessel = shot.Vessel();
    AddWaypoint(vessel.easting, vessel.northing);
}

void P190Builder::AddNodeOffset(const std::string &name, double across, double ahead) {
    // The same counter gives the record's id, from 0, and the number in its value, from 1: the
    // first line is H0900 with code 1, the next H0901 with code 2.
    const int line = offsetLines_++;
    AddHeaderLine(StrFormat("H09%02d", line), name, Code(line + 1) + Code(2) + StrFormat("%8.2f%8.2f", across, ahead));
}

void P190Builder::AddHeader() {
    const bool careless = layout_.careless;
    const Grid &grid = parms_.grid;
    const App::DateTimeFields date = parms_.start.Decode();
    // A careless header keeps these records but leaves their values empty.
    const auto unlessCareless = [&](const char *value) { return careless ? std::string() : std::string(value); };
    const Ellipsoid ellipsoid;
    const std::string datum =
        StrFormat("%-12s%-12s%12.3f%12.7f", "WGS 84", "WGS 84", ellipsoid.semiMajorAxis, ellipsoid.inverseFlattening);
    const std::string noShift = "   0.0   0.0   0.0 0.000 0.000 0.000 0.0000000";

    // In a careless file the first waypoint comes before everything else, next to an H2600 record
    // that is no waypoint. It is written here even if the layout brings its own waypoints.
    if (careless) {
        AddLine("H2600 LINE ACCEPTED BY CLIENT REP");
        AddWaypoint(0);
    }
    AddHeaderLine("H0100", "SURVEY AREA", "EXAMPLE AREA");
    AddHeaderLine("H0101", "SURVEY DETAILS", "3D, TWO SOURCES");
    AddHeaderLine("H0102", "VESSEL DETAILS", StrFormat("%-24s", "MV EXAMPLE") + Code(1));
    for (int source = 1; source <= 2; ++source) {
        // "SOURCE " and 17 columns make 24, as for the vessel and the streamers, so the codes
        // behind the names start in column 57 in all three.
        AddHeaderLine("H0103", "SOURCE DETAILS", StrFormat("SOURCE %-17d", source) + Code(1) + Code(source));
    }
    // The streamer lines come from the 'T' positions of the first shot, so a streamer without such
    // a position gets none.
    for (const Position &position : MakeShot(parms_, 0).positions) {
        const NodeId &id = position.node;
        if (id.kind == 'T') {
            AddHeaderLine("H0104", "STREAMER DETAILS",
                          StrFormat("STREAMER %-15d%s%8c%4c", id.streamer, Code(1).c_str(), DigitToChar(id.streamer),
                                    DigitToChar(id.number)));
        }
    }
    AddHeaderLine("H0105", "OTHER DETAILS", unlessCareless("N/A"));
    AddHeaderLine("H0200", "SURVEY DATE", StrFormat("%04d-%02d-%02d", date.year, date.month, date.day));
    AddHeaderLine("H0201", "TAPE DATE", unlessCareless("2024-05-03"));
    AddHeaderLine("H0202", "TAPE VERSION", "UKOOA P1/90");
    AddHeaderLine("H0203", "LINE PREFIX", unlessCareless("L"));
    AddHeaderLine("H0300", "CLIENT", careless ? "NORDSJ\xD8" : "EXAMPLE OIL"); // Windows-1252
    AddHeaderLine("H0400", "GEOPHYSICAL CONTRACTOR", unlessCareless("EXAMPLE SEISMIC"));
    AddHeaderLine("H0500", "POSITIONING CONTRACTOR", unlessCareless("EXAMPLE NAVIGATION"));
    AddHeaderLine("H0600", "POSITIONING PROCESSING", unlessCareless("EXAMPLE NAVIGATION"));
    AddHeaderLine("H0700", "POSITIONING SYSTEM", "DIFFERENTIAL GPS, ACOUSTICS, COMPASSES");
    AddHeaderLine("H0800", "COORDINATE POSITION", "CENTRE OF SOURCE");
    AddNodeOffset("E/S 1", NominalNode(parms_, {'E', 1, 0, 0, 1}).across, NominalNode(parms_, {'E', 1, 0, 0, 1}).ahead);
    for (int source = 1; source <= 2; ++source) {
        const Node node = NominalNode(parms_, {'S', 1, source, 0, source});
        AddNodeOffset(StrFormat("SOURCE %d", source), node.across, node.ahead);
    }
    for (int streamer = 1; streamer <= parms_.streamers; ++streamer) {
        // A streamer's offset is the nominal one of its receiver 1.
        const Node node = NominalNode(parms_, {'R', 1, 0, streamer, 0, 1});
        AddNodeOffset(StrFormat("STREAMER %d", streamer), node.across, node.ahead);
    }
    if (careless) { // no echo sounder and no streamer, though their names contain "ES" and "STR"
        AddNodeOffset("VESSEL 1", 77, 77);
        AddNodeOffset("GUN STRING 1", 88, 88);
        AddLine("H2600");
    }
    AddHeaderLine("H1000", "CLOCK TIME", "GMT");
    AddHeaderLine("H1100", "RECEIVER GROUPS PER SHOT", Code(parms_.streamers * parms_.groups));
    AddHeaderLine("H1400", "GEODETIC DATUM AS SURVEYED", datum);
    AddHeaderLine("H1401", "DATUM SHIFT SURVEY TO WGS84", noShift);
    AddHeaderLine("H1500", "GEODETIC DATUM AS PLOTTED", careless ? "" : datum);
    AddHeaderLine("H1501", "DATUM SHIFT PLOT TO WGS84", careless ? "" : noShift);
    AddHeaderLine("H1510", "TOWNSHIP SYSTEM", unlessCareless("N/A"));
    AddHeaderLine("H1600", "DATUM SHIFT SURVEY TO PLOT", careless ? "" : noShift);
    AddHeaderLine("H1700", "VERTICAL DATUM", "MEAN SEA LEVEL");
    AddHeaderLine("H1800", "PROJECTION TYPE", grid.south ? "   2UTM South" : "   1UTM North");
    AddHeaderLine("H1810", "TOWNSHIP RELATIVE COORDS", unlessCareless("N/A"));
    AddHeaderLine("H1900", "PROJECTION ZONE",
                  careless ? StrFormat("%d%c", grid.zone, grid.south ? 'S' : 'N') : Code(grid.zone));
    AddHeaderLine("H1910", "TOWNSHIP PRINCIPLE MERIDIAN", unlessCareless("N/A"));
    AddHeaderLine("H2000", "GRID UNITS",
                  grid.unit == 1 ? StrFormat("1%-24s%15.12f", "Metres", 1.0)
                                 : StrFormat("2%-24s%15.12f", "US survey feet", grid.unit));
    AddHeaderLine("H2001", "HEIGHT UNITS", StrFormat("1%-24s%15.12f", "Metres", 1.0));
    AddHeaderLine("H2002", "ANGULAR UNITS", "1Degrees");
    // Zone 31 gives 3 and thus "0030000.000E", zone 30 gives -3 and thus "0030000.000W". The sign
    // goes into the letter, hence the absolute value.
    const int meridian = grid.zone * 6 - 183;
    AddHeaderLine("H2200", "LONGITUDE OF CM",
                  StrFormat("%03d0000.000%c", std::abs(meridian), meridian < 0 ? 'W' : 'E'));
    // Waypoints of the layout replace the computed ones at the end of the header, and an empty
    // list leaves none there. Because of the return, records needed in every header belong above.
    if (layout_.waypoints) {
        for (const auto &[easting, northing] : *layout_.waypoints) {
            AddWaypoint(easting, northing);
        }
        return;
    }
    if (!careless) {
        AddWaypoint(0);
    }
    // Uses the last index even if that shot is missing from the file.
    AddWaypoint(ShotCount(parms_) - 1);
}

void P190Builder::AddDataLine(const Shot &shot, const Position &position) {
    const NodeId &id = position.node;
    char letter = id.kind;
    std::string qualifier = "   ";
    char source = id.source > 0 ? DigitToChar(id.source) : ' ';
    char other = ' ';
    // Picks the record's letter and what stands in column 19. Kinds not listed keep their own
    // letter and a blank there.
    switch (id.kind) {
    case 'A':
    case 'E':
    case 'T':
        other = DigitToChar(id.number);
        break;
    case 'C':
        other = DigitToChar(id.streamer);
        break;
    case 'F': // has no letter of its own
        letter = 'Z';
        other = DigitToChar(id.number);
        break;
    case 'G':
    case 'N':
    // With source 1, number 3 of kind 'N' becomes 'Z' with '3' in column 19; with another source
    // it becomes 'Z' with "H03" in columns 14 to 16 and a blank in column 19.
    case 'O':
        // Both ways are in use: the object's number in column 19, or behind a mark in columns 14 to 16.
        if (id.source == 1) {
            letter = id.kind == 'N' ? 'Z' : id.kind;
            other = DigitToChar(id.number);
        } else {
            letter = 'Z';
            qualifier = StrFormat("%c%02d", id.kind == 'N' ? 'H' : id.kind == 'G' ? 'G' : ' ', id.number);
        }
        break;
    default:
        break;
    }
    // Computed from the full northing; only the printed one may lose its ten million.
    const LatLon place = ToLatLon(parms_.grid, position.easting, position.northing);
    const App::DateTimeFields time = shot.time.Decode();
    const int decimals = parms_.grid.decimals;
    std::string line =
        StrFormat(layout_.careless ? "%c%-12s%s%c%c%c%06d" : "%c%-12s%s%c%c%c%6d", letter, shot.lineName.c_str(),
                  qualifier.c_str(), DigitToChar(id.vessel), source, other, shot.sp);
    line += AngleText(place.latitude, 2, 'N', 'S', layout_.careless);
    line += AngleText(place.longitude, 3, 'E', 'W', layout_.careless);
    line += StrFormat("%9.*f%9.*f%6.1f%03d%02d%02d%02d", decimals, position.easting, decimals,
                      NorthingInFile(position.northing), position.depth, shot.day, time.hour, time.minute, time.second);
    // The record has 79 columns up to here. The point and six digits bring it to 86, so the usual
    // width of 80 would cut them off.
    if (layout_.microseconds) {
        AddLine(line + StrFormat(".%06d", shot.microseconds), 86);
    } else {
        AddLine(line);
    }
}

// All of one streamer, three to a line.
void P190Builder::AddReceivers(const Position *begin, const Position *end) {
    // Read before the loop, so the range must not be empty.
    const char streamer = DigitToChar(begin->node.streamer);
    while (begin != end) {
        std::string line(80, ' ');
        line.front() = 'R';
        line.back() = streamer;
        // Three groups of 26 columns (number 4, easting 9, northing 9, depth 4) lie between the
        // 'R' in column 1 and the streamer in column 80. Seven receivers make lines of 3, 3 and 1,
        // with the unused groups left blank.
        for (char *group = line.data() + 1; group + 26 < line.data() + 80 && begin != end; group += 26, ++begin) {
            PutNumber(group + 4, begin->node.receiver, 0, layout_.careless ? 4 : 1);
            PutNumber(group + 13, begin->easting, parms_.grid.decimals);
            PutNumber(group + 22, NorthingInFile(begin->northing), parms_.grid.decimals);
            // A depth of zero leaves its columns blank.
            if (begin->depth != 0) {
                PutNumber(group + 26, begin->depth, 1);
            }
        }
        AddLine(std::move(line));
    }
    if (layout_.careless) { // a dead group
        // Stands on a line of its own, numbered one past the last group, with nines for
        // coordinates and no depth. The 56 blanks put the streamer in column 80 again.
        AddLine(StrFormat("R%04d9999999.99999999.9%56s%c", parms_.groups + 1, "", streamer));
    }
}

void P190Builder::AddShot(const Shot &shot) {
    if (layout_.comments && shot.sp % 5 == 0) {
        AddLine(StrFormat("H2600 SP %d: STRONG CURRENT", shot.sp));
        // Bypasses AddLine, which would pad the empty line.
        text += layout_.lineEnd;
    }
    const Position *const end = shot.positions.data() + shot.positions.size();
    for (const Position *position = shot.positions.data(); position != end;) {
        const Position *next = position + 1;
        if (position->node.kind == 'R') {
            // Compares streamers, not kinds, so a streamer's receivers must be followed by a
            // position with another streamer number or by the end of the shot.
            while (next != end && next->node.streamer == position->node.streamer) {
                ++next;
            }
            AddReceivers(position, next);
        } else {
            AddDataLine(shot, *position);
        }
        position = next;
    }
}

void P190Builder::AddEnd() {
    if (layout_.eofRecord) {
        AddLine("EOF", layout_.careless ? 3 : 80);
    }
    // Has to be the last step, and `text` must still hold the final line, since its end is cut off
    // there.
    if (!layout_.lastLineEnd) {
        text.resize(text.size() - layout_.lineEnd.size());
    }
}

} // namespace

std::string P190Text(const Line &line, const P190Layout &layout) {
    P190Builder builder(line.parms, layout);
    builder.AddHeader();
    for (const Shot &shot : line.shots) {
        builder.AddShot(shot);
    }
    builder.AddEnd();
    // A member isn't moved implicitly on return; without the move the whole text would be copied.
    return std::move(builder.text);
}

void WriteLargeP190(const std::string &path, const LineParms &parms) {
    App::SafeFile file(path);
    P190Builder builder(parms, {});
    builder.AddHeader();
    for (int i = 0; i < ShotCount(parms); ++i) {
        if (IsMissing(parms, i)) {
            continue;
        }
        // One shot at a time is held in memory. The header is still in `text` and goes out with
        // the first shot that isn't missing.
        builder.AddShot(MakeShot(parms, i));
        file.Write(builder.text);
        builder.text.clear();
    }
    builder.AddEnd();
    // Writes what AddEnd left, and the header too if every shot was missing. Commit isn't reached
    // when this write fails; either failure raises the exception.
    if (!file.Write(builder.text) || !file.Commit()) {
        throw std::runtime_error(file.ErrorText());
    }
}

} // namespace Survey
