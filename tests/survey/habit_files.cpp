/*
 * Makes small P190 files that each write some fields in an unusual way, together with the true
 * line. MakeFile writes the line as text and hands each record of a position or of receivers to an
 * edit, which the other helpers supply. Edits work on fixed columns, counted from 0, and have to
 * keep the width of what they replace, or the fields behind it shift.
 */
#include "foundation/text/number_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"

#include <algorithm>
#include <functional>
#include <numbers>

namespace Survey {

namespace {

using Edit = std::function<void(std::string &line, const File &file)>;

// Four receivers, at three to a record, leave two places blank in the second one, which WithGrid
// has to skip.
LineParms Short(const Grid &grid = {}) { return {.streamers = 1, .groups = 4, .shots = 6, .grid = grid}; }

// Of all positions and receivers.
File MakeFile(const std::string &name, const LineParms &parms, const Edit &edit, bool hasAngles = false) {
    File file{.name = name, .line = MakeLine(parms), .text = {}, .hasAngles = hasAngles};
    const std::string text = P190Text(file.line);
    for (std::size_t begin = 0, end = 0; begin < text.size(); begin = end + 1) {
        // The search relies on a line feed behind every line, the last one too.
        end = text.find('\n', begin);
        std::string line = text.substr(begin, end - begin);
        if (line[0] != 'H' && !line.starts_with("EOF")) {
            edit(line, file);
        }
        file.text += line + '\n';
    }
    return file;
}

// In the place of the angles, which are 21 columns wide.
File WithAngles(const std::string &name, const std::string &angles, const LineParms &parms = Short()) {
    return MakeFile(name, parms, [=](std::string &line, const File &) {
        if (line[0] != 'R') {
            // Every point gets the same text, which must be exactly 21 characters long: 10 for the
            // latitude and 11 for the longitude.
            line.replace(25, 21, angles);
        }
    });
}

File WithoutAnglesOfTailBuoys() {
    File file = MakeFile("nines for the angles of tail buoys", Short(), [](std::string &line, const File &) {
        if (line[0] == 'T') {
            line.replace(25, 21, "999999.99N9999999.99E");
        }
    });
    return file;
}

File WithDecimalDegrees() {
    return MakeFile("decimal degrees", Short(), [](std::string &line, const File &file) {
        if (line[0] != 'R') {
            // Worked out from the easting and northing already in the record; ToLatLon gives
            // radians.
            const LatLon place =
                ToLatLon(file.line.parms.grid, std::stod(line.substr(46, 9)), std::stod(line.substr(55, 9)));
            const double degrees = 180 / std::numbers::pi;
            // 9 + 1 + 10 + 1 columns fill the 21, and 60.5 becomes 60.500000N. The letters are
            // fixed, so the grid must lie north and east.
            line.replace(25, 21,
                         Utils::StrFormat("%9.6fN%10.6fE", place.latitude * degrees, place.longitude * degrees));
        }
    });
}

File WithLettersInFront() {
    return MakeFile("letters in front of the angles", Short(), [](std::string &line, const File &) {
        if (line[0] != 'R') {
            // The letter moves to the front and the digits one column right: 603000.74N becomes
            // N603000.74. The next line does so for the longitude.
            std::rotate(line.begin() + 25, line.begin() + 34, line.begin() + 35);
            std::rotate(line.begin() + 35, line.begin() + 45, line.begin() + 46);
        }
    });
}

// Changes eastings and northings, 9 columns each, with the depth behind them.
File WithGrid(const std::string &name, const LineParms &parms, const std::function<void(char *grid)> &edit) {
    return MakeFile(
        name, parms,
        [=](std::string &line, const File &) {
            if (line[0] != 'R') {
                return edit(line.data() + 46);
            }
            for (const std::size_t grid : {5, 31, 57}) {
                if (line[grid + 17] != ' ') { // there is a receiver
                    edit(line.data() + grid);
                }
            }
        },
        true);
}

// Turns leading blanks into trailing ones within 9 columns: " 707000.0" becomes "707000.0 ". A
// number without leading blanks and an all-blank field stay as they are.
void MoveToLeft(char *number) {
    std::rotate(number, std::find_if(number, number + 9, [](char c) { return c != ' '; }), number + 9);
}

} // namespace

const std::vector<File> &HabitFiles() {
    // Six digits, the point and one decimal leave one of the 9 columns free.
    constexpr Grid SixDigits = {.northing = 707000};
    static const std::vector<File> files = {
        WithoutAnglesOfTailBuoys(),
        WithDecimalDegrees(),
        WithLettersInFront(),
        WithAngles("nines for all angles", "999999.99N9999999.99E"),
        WithAngles("angles to the left", "603000.7N 0030542.8E "),
        WithAngles("colons in angles", "60:30:00N 003:05:42E "),
        WithAngles("a digit in the letters columns", "603000.7410030542.834"),
        WithAngles("zeros for angles far south", "000000.00N0000000.00E", Short({.south = true, .northing = 4270000})),
        WithAngles("blanks for angles far south", std::string(21, ' '), Short({.south = true, .northing = 4270000})),
        WithAngles("zeros for angles north of the equator", "000000.00N0000000.00E",
                   Short({.south = true, .northing = 10211108})),
        MakeFile(
            "shot points with a decimal", Short(),
            [](std::string &line, const File &) {
                if (line[0] != 'R') {
                    // Columns 19 to 24 hold the SP: "  1001" becomes "1001.0". Only the last four
                    // digits are kept.
                    line.replace(19, 6, line.substr(21, 4) + ".0");
                }
            },
            true),
        WithAngles("degrees with decimal minutes", "6030.0123N00305.7138E"),
        WithGrid("points that fill the northings", Short({.south = true, .decimals = 0, .northing = 10211108}),
                 [](char *grid) {
                     MoveToLeft(grid + 9);
                     // Eight digits moved left leave the ninth column for the point. Zeros then
                     // replace blanks in the two columns behind it, where the depth begins.
                     grid[17] = '.';
                     std::replace(grid + 18, grid + 20, ' ', '0');
                 }),
        WithGrid("a blank behind the northings", Short(SixDigits), [](char *grid) { MoveToLeft(grid + 9); }),
        WithGrid("numbers to the left", Short(SixDigits),
                 [](char *grid) {
                     MoveToLeft(grid);
                     // The move has freed this column: a number such as 505000.0 becomes
                     // 505000.00.
                     grid[8] = '0'; // another decimal
                     MoveToLeft(grid + 9);
                 }),
    };
    return files;
}

} // namespace Survey
