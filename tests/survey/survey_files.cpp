/*
 * Builds small survey files in memory, each with one oddity in its parameters, its layout or its
 * text, together with the line that a reader should find. The line is made first and the text
 * written from it, so a change to the shots has to come before the writing, and a cut in the text
 * must be repeated in the shots. The lists are built once and shared by all callers; nothing
 * reaches the disk before `File::Write`.
 */
#include "tests/survey/survey_files.h"

#include "foundation/files/safe_file.h"
#include "tests/support/zip_file.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"

#include <algorithm>
#include <stdexcept>

namespace Survey {

namespace {

// Trimmed lines are shorter than 80 bytes, so such a file is marked for readers that have to be
// told.
File MakeFile(std::string name, const LineParms &parms, const P190Layout &layout = {}) {
    File file{std::move(name), MakeLine(parms), {}};
    file.text = P190Text(file.line, layout);
    file.shortLines = layout.trimmed;
    return file;
}

// Ends in the middle of the last receiver line, as when a disk was full.
File MakeCutFile() {
    // Without the EOF record the text ends with receivers, so the cut hits them.
    File file = MakeFile("cut", {}, {.eofRecord = false});
    file.text.resize(file.text.size() - 40);
    // The last three receivers share the cut line. Of its 81 bytes, line feed included, 41 are
    // left, and the whole line counts as unreadable.
    file.line.shots.back().positions.resize(file.line.shots.back().positions.size() - 3);
    file.skippedLines = 1;
    // The cut has also taken the last line feed, so the damaged line is one more than the line
    // feeds that remain.
    file.firstSkippedLine = static_cast<int>(std::count(file.text.begin(), file.text.end(), '\n')) + 1;
    return file;
}

// Two parts of a line that were shot towards each other.
File MakeTurningFile() {
    File file{"turning", MakeLine(), {}};
    // The first 20 shots keep their order and the others follow from the far end. The text is
    // written afterwards and shows the new order.
    std::reverse(file.line.shots.begin() + 20, file.line.shots.end());
    file.text = P190Text(file.line);
    return file;
}

std::vector<File> MakeP190Files() {
    std::vector<File> files;
    files.push_back(MakeFile("plain", {}));
    files.push_back(MakeFile("falling SPs", {.firstSP = 1040, .spStep = -1}));
    files.push_back(MakeFile("every third SP", {.spStep = 3}));
    // Single SPs and a run of five, 1010 to 1014.
    files.push_back(MakeFile("gaps", {.missingSPs = {1002, 1010, 1011, 1012, 1013, 1014, 1039}}));
    files.push_back(MakeTurningFile());
    files.push_back(MakeFile("two lines", {.names = {"L1001P1001", "L1002P1002"}}));
    files.push_back(MakeFile("New Year", {.start = App::DateTime::Encode(2023, 12, 31, 23, 58)}));
    // Across the equator in a southern zone: what lies north of it is written less 10,000,000.
    files.push_back(MakeFile("equator", {.grid = {.south = true, .northing = 10000300}}));
    files.push_back(MakeFile("whole metres", {.grid = {.south = true, .decimals = 0, .northing = 10000300}}));
    const double foot = 0.304800609601;
    files.push_back(MakeFile(
        "feet", {.grid = {.zone = 15, .unit = foot, .decimals = 0, .easting = 612345.6, .northing = 3112345.6}}));
    files.push_back(
        MakeFile("tenths of feet", {.grid = {.zone = 15, .unit = foot, .easting = 612345.6, .northing = 3012345.6}}));
    files.push_back(MakeFile("small objects", {.smallObjects = true}));
    files.push_back(MakeFile("CR LF", {}, {.lineEnd = "\r\n"}));
    files.push_back(MakeFile("no last line feed", {}, {.lastLineEnd = false}));
    files.push_back(MakeFile("no line feeds", {}, {.lineEnd = ""}));
    files.push_back(MakeFile("no EOF record", {}, {.eofRecord = false}));
    files.push_back(MakeFile("trimmed", {}, {.trimmed = true}));
    files.push_back(MakeFile("comments", {}, {.comments = true}));
    files.push_back(MakeFile("microseconds", {}, {.microseconds = true}));
    files.push_back(MakeFile("careless", {.grid = {.easting = 505560}, .mixedOrder = true}, {.careless = true}));
    files.push_back(MakeCutFile());
    files.push_back(MakeFile("zipped", {}));
    // Marks the file just added, so it has to follow its `push_back` directly.
    files.back().zipped = true;
    return files;
}

// Takes the shots of the P1/90 file and replaces its text. The extension must change too, as it
// goes into the path.
File MakeTurningP111File() {
    File file = MakeTurningFile();
    file.text = P111Text(file.line);
    file.extension = "p111";
    return file;
}

// The extension has to be set here because a `File` is "p190" unless told otherwise.
File MakeP111File(std::string name, const LineParms &parms, const P111Layout &layout = {}) {
    File file{std::move(name), MakeLine(parms), {}};
    file.text = P111Text(file.line, layout);
    file.extension = "p111";
    return file;
}

std::vector<File> MakeP111Files() {
    std::vector<File> files;
    files.push_back(MakeP111File("version 1.1", {}));
    files.push_back(MakeP111File("version 1.0", {}, {.version = 10}));
    files.push_back(MakeP111File("version 2.0", {}, {.version = 20}));
    files.push_back(MakeP111File("falling SPs", {.firstSP = 1040, .spStep = -1}));
    files.push_back(MakeP111File("every third SP", {.spStep = 3}));
    files.push_back(MakeP111File("gaps", {.missingSPs = {1002, 1010, 1011, 1012, 1013, 1014, 1039}}));
    files.push_back(MakeTurningP111File());
    files.push_back(MakeP111File("two lines", {.names = {"L1001P1001", "L1002P1002"}}));
    files.push_back(MakeP111File("New Year", {.start = App::DateTime::Encode(2023, 12, 31, 23, 58)}));
    files.push_back(MakeP111File("equator", {.grid = {.south = true, .northing = 10000300}}));
    const double foot = 0.304800609601;
    files.push_back(
        MakeP111File("feet", {.grid = {.zone = 15, .unit = foot, .easting = 612345.6, .northing = 3012345.6}}));
    files.push_back(MakeP111File("CR LF", {}, {.lineEnd = "\r\n"}));
    files.push_back(MakeP111File("no last line feed", {}, {.lastLineEnd = false}));
    files.push_back(MakeP111File("several lines of a streamer", {}, {.receiversPerLine = 5}));
    files.push_back(MakeP111File("one receiver in a line", {}, {.receiversPerLine = 1}));
    files.push_back(MakeP111File("comments", {}, {.comments = true}));
    // Starts two minutes before New Year, so times relative to a fixed moment have to carry over
    // into another year.
    files.push_back(MakeP111File("relative times", {.start = App::DateTime::Encode(2023, 12, 31, 23, 58)},
                                 {.relativeTimes = true}));
    files.push_back(MakeP111File("other notations", {}, {.otherNotations = true}));
    files.push_back(MakeP111File("careless", {.mixedOrder = true}, {.careless = true}));

    // Ends in the middle of the last receiver line.
    File cut = MakeP111File("cut", {});
    cut.text.resize(cut.text.size() - 40);
    // A line of P1/11 holds all receivers of a streamer here, so the cut costs the last shot
    // `groups` positions, not three as in P1/90.
    cut.line.shots.back().positions.resize(cut.line.shots.back().positions.size() -
                                           static_cast<std::size_t>(cut.line.parms.groups));
    cut.skippedLines = 1;
    cut.firstSkippedLine = static_cast<int>(std::count(cut.text.begin(), cut.text.end(), '\n')) + 1;
    files.push_back(std::move(cut));

    files.push_back(MakeP111File("zipped", {}));
    files.back().zipped = true;
    return files;
}

} // namespace

// Returns the path with its extension, or for an archive both the archive and the member, as in
// "zipped.zip > lines/L1001.p190" behind the folder. The readme comes first in the archive, so a
// reader can't just take the first member. Raises an exception when the plain file can't be
// written.
std::string File::Write(const std::string &folder) const {
    const std::string path = folder + "/" + name;
    if (zipped) {
        const std::string member = "lines/L1001." + extension;
        WriteZip(path + ".zip", {{"readme.txt", "Final positions\n"}, {member, text}});
        return path + ".zip > " + member;
    }
    std::string error;
    if (!App::SafeFile::WriteAll(path + "." + extension, text, &error)) {
        throw std::runtime_error(error);
    }
    return path + "." + extension;
}

// The list is made at the first call and lives until the program ends, which keeps the references
// from `P190File` valid.
const std::vector<File> &P190Files() {
    static const std::vector<File> files = MakeP190Files();
    return files;
}

const std::vector<File> &P111Files() {
    static const std::vector<File> files = MakeP111Files();
    return files;
}

// Looks through the P1/90 list only. An unknown name raises an exception, so a misspelt one can't
// pass unnoticed.
const File &P190File(std::string_view name) {
    for (const File &file : P190Files()) {
        if (file.name == name) {
            return file;
        }
    }
    throw std::invalid_argument("there is no survey file \"" + std::string(name) + "\"");
}

std::vector<NamedText> ForeignFiles() {
    std::string noise(5000, '\0');
    unsigned state = 1;
    for (char &byte : noise) {
        // The start value is fixed and unsigned numbers wrap around, so each run gives the same
        // bytes. The top byte of the 32 bits is taken, as the low bits of such a sequence repeat
        // after a few steps.
        byte = static_cast<char>((state = state * 1664525 + 1013904223) >> 24);
    }
    return {{"empty", ""},
            {"letter", "Dear client,\r\n\r\nplease find the final positions attached.\r\n"},
            {"raw data", "H0000P2/94 RAW DATA\n"},
            {"raw data of our days", "IOGP,IOGP P2,2,1.1,1,2024:05:01\n"},
            {"noise", noise}};
}

// The members keep the order in which they are given.
void WriteZip(const std::string &path, const std::vector<NamedText> &members) {
    std::vector<ZipEntry> entries;
    for (const NamedText &member : members) {
        entries.push_back({member.name, member.text});
    }
    WriteZipFile(path, entries);
}

} // namespace Survey
