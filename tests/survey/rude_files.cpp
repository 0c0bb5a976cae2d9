/*
 * Spoils sound P1/90 and P1/11 texts and keeps beside each text the line that a reader should
 * still get from it. The helpers for damaged records first write a whole line as text, then let an
 * `Edit` change one text line, and last take the same loss out of the shots. Text and truth must
 * therefore change together: an edit that costs a reader more or fewer positions needs another
 * helper. `skippedLines` and `firstSkippedLine` are 0 where every text line still counts as
 * readable.
 */
#include "foundation/text/number_text.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"

#include <algorithm>
#include <functional>
#include <numbers>
#include <span>
#include <stdexcept>

namespace Survey {

namespace {

using Edit = std::function<void(std::string &line)>;

// Three receivers on one streamer make a single receiver line for each shot, which `DamageLine`
// and `InGrads` count on.
const LineParms Short = {.streamers = 1, .groups = 3, .shots = 6};
constexpr std::size_t DamagedShot = 5; // the last one

// "p111" picks the P1/11 writer, any other extension P1/90.
File MakeFile(const std::string &name, const LineParms &parms, const std::string &extension) {
    File file{.name = name, .line = MakeLine(parms), .text = {}, .extension = extension};
    file.text = extension == "p111" ? P111Text(file.line) : P190Text(file.line);
    return file;
}

// `first` counts from 1, and the text overwrites as many bytes as it has, so the line keeps its
// length: `Columns(22, "10x2")` fills offsets 21 to 24. The arguments are captured by copy because
// the edit runs after this call has returned.
Edit Columns(std::size_t first, const std::string &text) {
    return [=](std::string &line) { line.replace(first - 1, text.size(), text); };
}

// Fields count from 1 and may change their length. `Field(5, "")` passes four commas and removes
// what stands before the fifth. In the last field no further comma is found, and the rest of the
// line is replaced. The line must have at least `number` - 1 commas.
Edit Field(int number, const std::string &text) {
    return [=](std::string &line) {
        std::size_t begin = 0;
        for (int i = 1; i < number; ++i) {
            begin = line.find(',', begin) + 1;
        }
        line.replace(begin, line.find(',', begin) - begin, text);
    };
}

// The line of the vessel, or that of the receivers, of one shot.
void DamageLine(File &file, std::size_t damagedShot, char kind, const Edit &edit) {
    // The vessel's mark in P1/11 lies inside its line, while the other two begin with the line
    // feed ahead of it. The backward search below finds the start of the line from either.
    const std::string mark = kind == 'R' ? "\nR" : file.extension == "p111" ? ",1,V1,1,,5" : "\nV"; // one in each shot
    std::size_t at = file.text.find(mark);
    // Passes `damagedShot` marks, so 0 stands for the first shot and 5 for the sixth.
    for (std::size_t shot = 0; shot < damagedShot; ++shot) {
        at = file.text.find(mark, at + 1);
    }
    const std::size_t begin = file.text.rfind('\n', at) + 1;
    const std::size_t end = file.text.find('\n', begin);
    std::string line = file.text.substr(begin, end - begin);
    edit(line);
    file.text.replace(begin, end - begin, line);
    // Counts from 1: with 12 line feeds ahead of it, the damaged line is number 13. The edit
    // leaves the text before `begin` alone, so it doesn't matter that it ran earlier.
    file.firstSkippedLine =
        static_cast<int>(std::count(file.text.begin(), file.text.begin() + static_cast<std::ptrdiff_t>(begin), '\n')) +
        1;
}

// Damages the text only. The shots are still whole, and callers take out what the edit makes
// unreadable.
File WithDamagedLine(const std::string &name, const std::string &extension, char kind, const Edit &edit) {
    File file = MakeFile(name, Short, extension);
    DamageLine(file, DamagedShot, kind, edit);
    return file;
}

// It can't be read at all.
File WithoutLine(const std::string &name, const std::string &extension, char kind, const Edit &edit) {
    File file = WithDamagedLine(name, extension, kind, edit);
    // The shot stays with its other nodes. For 'R' it loses all receivers, as they share the
    // damaged line.
    std::erase_if(file.line.shots[DamagedShot].positions, [&](const Position &p) { return p.node.kind == kind; });
    file.skippedLines = 1;
    return file;
}

// Of a vessel, and receivers that name no shot. P1/11 headers have more nodes, which the last two shots show.
File OfVesselAndReceivers(const std::string &name, const std::string &extension) {
    File file = MakeFile(name, Short, extension);
    for (Shot &shot : std::span(file.line.shots).first(extension == "p111" ? 4 : 6)) {
        std::erase_if(shot.positions, [](const Position &p) { return p.node.kind != 'V' && p.node.kind != 'R'; });
    }
    file.text = extension == "p111" ? P111Text(file.line) : P190Text(file.line);
    // Empties the fifth field, the SP, in the lines of receivers. `at` rests on the line feed
    // ahead of such a line, hence the search for its end from `at + 1`; the step at the end of the
    // loop keeps the same line from being found again.
    for (std::size_t at = 0; extension == "p111" && (at = file.text.find("\nR1,", at)) != file.text.npos; ++at) {
        const std::size_t end = file.text.find('\n', at + 1);
        std::string line = file.text.substr(at, end - at);
        Field(5, "")(line);
        file.text.replace(at, end - at, line);
    }
    return file;
}

// Its vessel can't be read, so nobody knows whose the receivers are.
File WithoutShot(const std::string &name, const std::string &extension, const Edit &edit, std::size_t shot = 3) {
    File file = OfVesselAndReceivers(name, extension);
    DamageLine(file, shot, 'V', edit);
    // The SP has to be noted before the shot is erased.
    file.line.parms.missingSPs = {file.line.shots[shot].sp};
    file.line.shots.erase(file.line.shots.begin() + static_cast<std::ptrdiff_t>(shot));
    // The line of the vessel and that of its receivers.
    file.skippedLines = 2;
    return file;
}

// P1/11 readers have another count for lines of unknown kind.
File WithoutLetterOfShot() {
    File file = WithoutShot("a vessel alone without its letter", "p111", [](std::string &line) { line.erase(0, 1); });
    file.skippedLines = 1;
    // Moves on from the vessel to the next line, that of the receivers, which is the only one
    // counted here.
    ++file.firstSkippedLine;
    return file;
}

// Only one receiver has no position.
File WithoutReceiver(const std::string &name, const std::string &extension, const Edit &edit, int receiver = 1) {
    File file = WithDamagedLine(name, extension, 'R', edit);
    std::erase_if(file.line.shots[DamagedShot].positions,
                  [&](const Position &p) { return p.node.receiver == receiver; });
    // The line as a whole is still read, so the number that `DamageLine` has set must go.
    file.firstSkippedLine = 0;
    return file;
}

// Goes on behind each replacement, so a `to` that contains `from` isn't replaced again. `from`
// must not be empty.
void ReplaceAll(std::string &text, const std::string &from, const std::string &to) {
    for (std::size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) {
        text.replace(at, from.size(), to);
    }
}

// A bad depth costs nothing but the depth: the vessel keeps its position, and its line isn't
// counted as skipped. The vessel has to be the first position of the shot.
File WithoutDepth() {
    File file = WithDamagedLine("letter in a depth", "p190", 'V', Columns(65, " 12x.1"));
    file.line.shots[DamagedShot].positions[0].depth = 0;
    file.firstSkippedLine = 0;
    return file;
}

// Adds an empty line at the very start, and a sentence between two empty lines ahead of the first
// "H1400". Nothing is taken out of the line, as no data are lost.
File WithOddHeader() {
    File file = MakeFile("odd lines in the header", Short, "p190");
    file.text.insert(file.text.find("H1400"), "\nACCEPTED BY THE CLIENT\n\n");
    file.text.insert(0, "\n");
    return file;
}

// 02:19:07 on day 122 is written "122021907 ". Without the zero of the hour, and with a blank more
// at the end, it becomes "12221907  " in the same ten columns; cut at fixed columns, that would be
// hour 21 and minute 90. Records of other times don't match and stay as they are.
File WithTimeToTheLeft() {
    LineParms parms = Short;
    parms.start = App::DateTime::Encode(2024, 5, 1, 2, 19, 7);
    File file = MakeFile("time to the left", parms, "p190");
    ReplaceAll(file.text, "122021907 ", "12221907  ");
    return file;
}

// Replaces the angles in place, each by a text of the same width, so that no column moves. The
// central meridian of 3 degrees becomes 3 / 0.9 = 3.3333333 grads.
File InGrads() {
    File file = MakeFile("grads", Short, "p190");
    ReplaceAll(file.text, "1Degrees", "2Grads  ");
    ReplaceAll(file.text, "0030000.000E", Utils::StrFormat("%11.7fE", 3 / 0.9)); // the central meridian
    // From here `at` is the start of the record that belongs to the current position, so the
    // positions must come in the order of the records.
    std::size_t at = file.text.find("\nV") + 1;
    for (const Shot &shot : file.line.shots) {
        for (const Position &position : shot.positions) {
            if (position.node.kind != 'R') {
                const LatLon place = ToLatLon(file.line.parms.grid, position.easting, position.northing);
                const double grads = 200 / std::numbers::pi;
                // Latitude and longitude take 10 + 11 = 21 bytes from column 26 on. `ToLatLon`
                // gives radians, of which pi are 200 grads.
                file.text.replace(at + 25, 21,
                                  Utils::StrFormat("%9.6fN%10.6fE", place.latitude * grads, place.longitude * grads));
                at = file.text.find('\n', at) + 1;
            } else if (position.node.receiver == 1) {
                // Receiver 1 stands for the whole receiver line; the others of the shot must not
                // move `at` again.
                at = file.text.find('\n', at) + 1;
            }
        }
    }
    return file;
}

// Shot with falling SPs.
File SortedOverMidnight() {
    // Shoots the SPs 1006 to 1001, starting 20 seconds before midnight, and then turns the shots
    // around. The SPs rise in the file while the times fall, hence the new `spStep`. The text has
    // to be written again after the reversal.
    LineParms parms = Short;
    parms.firstSP = 1006;
    parms.spStep = -1;
    parms.start = App::DateTime::Encode(2024, 5, 1, 23, 59, 40);
    File file = MakeFile("sorted over midnight", parms, "p190");
    std::ranges::reverse(file.line.shots);
    file.line.parms.spStep = 1;
    file.text = P190Text(file.line);
    return file;
}

File TwoLinesAtOneSP() {
    LineParms parms = Short;
    parms.names = {"L1001P1001", "L1002P1002"};
    File file = MakeFile("two lines meet", parms, "p111");
    // The second line begins behind the first `Short.shots` shots. Turned around, it starts with
    // the SP that it would otherwise end on.
    std::reverse(file.line.shots.begin() + Short.shots, file.line.shots.end());
    file.text = P111Text(file.line);
    return file;
}

File CutWithinAReceiver() {
    File file = MakeFile("cut within a northing", Short, "p111");
    const std::size_t last = file.text.rfind(",3,5");
    // `last + 3` is the first digit of the easting, so the next comma is the one before the
    // northing. That comma and four digits behind it are kept.
    file.text.resize(file.text.find(',', last + 3) + 5);
    std::erase_if(file.line.shots.back().positions, [](const Position &p) { return p.node.kind == 'R'; });
    file.skippedLines = 1;
    // The cut line has no line feed of its own, hence the 1.
    file.firstSkippedLine = static_cast<int>(std::ranges::count(file.text, '\n')) + 1;
    return file;
}

File CutWithoutLineFeeds() {
    File file = MakeFile("cut within a northing without line feeds", Short, "p190");
    file.text = P190Text(file.line, {.lineEnd = "", .eofRecord = false});
    // Records are counted by their 80 bytes, and this must happen before the cut: 40 records have
    // 3200 bytes and give 40, but the 3190 left after it would give 39.
    file.firstSkippedLine = static_cast<int>(file.text.size() / 80);
    file.text.resize(file.text.size() - 10);
    std::erase_if(file.line.shots.back().positions, [](const Position &p) { return p.node.kind == 'R'; });
    file.skippedLines = 1;
    return file;
}

std::vector<File> MakeRudeFiles() {
    // This edit and the next strike in the easting, at column 51, and leave records of 81 and 79
    // bytes.
    const Edit tooLong = [](std::string &line) { line.insert(50, "2"); };
    const Edit tooShort = [](std::string &line) { line.erase(50, 1); };
    const Edit withoutLetter = [](std::string &line) { line.erase(0, 1); };
    // The size is what is kept: of an SP such as 1002 in columns 22 to 25, 23 leaves "10" and 25
    // all of it.
    const auto cutAt = [](std::size_t size) { return [=](std::string &line) { line.resize(size); }; };
    return {
        WithoutLine("letter in an SP", "p190", 'V', Columns(22, "10x2")),
        WithoutLine("letter in a latitude", "p190", 'V', Columns(26, "6O")),
        WithoutLine("sixty minutes", "p190", 'V', Columns(28, "60")),
        WithoutLine("letter in an easting", "p190", 'V', Columns(49, "x")),
        WithoutLine("decimal comma", "p190", 'V', Columns(63, ",")),
        WithoutLine("a column too many", "p190", 'V', tooLong),
        WithoutLine("a column too few", "p190", 'V', tooShort),
        WithoutLine("a column too many ahead of the SP", "p190", 'V', [](std::string &line) { line.insert(14, " "); }),
        WithoutLine("a column too many in the line name", "p190", 'V', [](std::string &line) { line.insert(3, "x"); }),
        WithoutLine("no point in a northing", "p190", 'V',
                    [](std::string &line) {
                        // Takes out the decimal point in column 63 and adds a blank, so the length
                        // of 80 bytes gives nothing away.
                        line.erase(62, 1);
                        line += ' ';
                    }),
        WithoutLine("zero bytes in an easting", "p190", 'V', Columns(47, std::string(5, '\0'))),
        WithoutLine("zero bytes in a day", "p190", 'V', Columns(72, std::string(2, '\0'))),
        WithoutReceiver("no receiver number", "p190", Columns(2, "    ")),
        WithoutLine("letter in a receiver", "p190", 'R', Columns(34, "x")),
        WithoutLine("receivers a column too many", "p190", 'R', [](std::string &line) { line.insert(8, "5"); }),
        WithoutLine("receivers a column too few", "p190", 'R',
                    [](std::string &line) {
                        line.erase(66, 1);
                        line += ' ';
                    }),
        WithoutLine("receivers cut and filled up", "p190", 'R', [](std::string &line) { line.replace(72, 8, 8, ' '); }),
        WithoutReceiver("a northing without room", "p190", Columns(15, "*********")),
        WithoutDepth(),
        WithOddHeader(),
        WithTimeToTheLeft(),
        InGrads(),
        SortedOverMidnight(),
        WithoutLine("letter in an SP", "p111", 'V', Field(5, "10O2")),
        WithoutReceiver("letter in a receiver number", "p111", Field(12, "1x")),
        WithoutReceiver("letter in the second receiver number", "p111", Field(28, "2x"), 2),
        WithoutLine("decimal comma in a receiver", "p111", 'R',
                    [](std::string &line) { line[line.find('.', 80)] = ','; }),
        WithoutLine("zero bytes in a northing", "p111", 'V', Field(14, std::string(4, '\0') + "23.9")),
        WithoutShot("letter in the SP of a vessel alone", "p190", Columns(22, "10x2")),
        WithoutShot("letter in the easting of a vessel alone", "p190", Columns(49, "x")),
        WithoutShot("a vessel alone without its letter", "p190", withoutLetter),
        WithoutShot("a vessel alone with another letter", "p190", Columns(1, "W")),
        WithoutShot("a vessel alone cut in its name", "p190", cutAt(5)),
        WithoutShot("a vessel alone cut in its SP", "p190", cutAt(23)),
        WithoutShot("a vessel alone cut behind its SP", "p190", cutAt(25)),
        WithoutShot("a vessel alone cut in its northing", "p190", cutAt(60)),
        WithoutShot("the first vessel alone without its letter", "p190", withoutLetter, 0),
        WithoutShot("letter in the SP of a vessel alone", "p111", Field(5, "10O2")),
        WithoutLetterOfShot(),
        WithoutShot("a vessel alone cut in its SP", "p111", cutAt(20)),
        WithoutShot("a vessel alone cut in its northing", "p111", cutAt(70)),
        TwoLinesAtOneSP(),
        CutWithinAReceiver(),
        CutWithoutLineFeeds(),
    };
}

} // namespace

// Made at the first call and kept until the program ends, so references to the files stay valid.
const std::vector<File> &RudeFiles() {
    static const std::vector<File> files = MakeRudeFiles();
    return files;
}

} // namespace Survey
