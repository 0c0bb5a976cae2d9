#include "tests/survey/survey_files.h"

#include "foundation/safe_file.h"
#include "tests/survey/p190_text.h"

#include <algorithm>
#include <stdexcept>

#include <zip.h>

namespace Survey {
namespace {

File MakeFile(std::string name, const LineParms &parms, const P190Layout &layout = {}) {
    File file{std::move(name), MakeLine(parms), {}};
    file.text = P190Text(file.line, layout);
    file.shortLines = layout.trimmed;
    return file;
}

// Ends in the middle of the last receiver line, as when a disk was full.
File MakeCutFile() {
    File file = MakeFile("cut", {}, {.eofRecord = false});
    file.text.resize(file.text.size() - 40);
    file.line.shots.back().positions.resize(file.line.shots.back().positions.size() - 3);
    file.skippedLines = 1;
    file.firstSkippedLine = static_cast<int>(std::count(file.text.begin(), file.text.end(), '\n')) + 1;
    return file;
}

// Two parts of a line that were shot towards each other.
File MakeTurningFile() {
    File file{"turning", MakeLine(), {}};
    std::reverse(file.line.shots.begin() + 20, file.line.shots.end());
    file.text = P190Text(file.line);
    return file;
}

std::vector<File> MakeP190Files() {
    std::vector<File> files;
    files.push_back(MakeFile("plain", {}));
    files.push_back(MakeFile("falling SPs", {.firstSP = 1040, .spStep = -1}));
    files.push_back(MakeFile("every third SP", {.spStep = 3}));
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
    files.back().zipped = true;
    return files;
}

} // namespace

std::string File::Write(const std::string &folder) const {
    const std::string path = folder + "/" + name;
    if (zipped) {
        WriteZip(path + ".zip", {{"readme.txt", "Final positions\n"}, {"lines/L1001.p190", text}});
        return path + ".zip > lines/L1001.p190";
    }
    std::string error;
    if (!App::SafeFile::WriteAll(path + ".p190", text, &error))
        throw std::runtime_error(error);
    return path + ".p190";
}

const std::vector<File> &P190Files() {
    static const std::vector<File> files = MakeP190Files();
    return files;
}

const File &P190File(std::string_view name) {
    for (const File &file : P190Files()) {
        if (file.name == name)
            return file;
    }
    throw std::invalid_argument("there is no survey file \"" + std::string(name) + "\"");
}

std::vector<NamedText> ForeignFiles() {
    std::string noise(5000, '\0');
    unsigned state = 1;
    for (char &byte : noise)
        byte = static_cast<char>((state = state * 1664525 + 1013904223) >> 24);
    return {{"empty", ""},
            {"letter", "Dear client,\r\n\r\nplease find the final positions attached.\r\n"},
            {"raw data", "H0000P2/94 RAW DATA\n"},
            {"raw data of our days", "IOGP,IOGP P2,2,1.1,1,2024:05:01\n"},
            {"noise", noise}};
}

void WriteZip(const std::string &path, const std::vector<NamedText> &members) {
    const zipFile zip = zipOpen64(path.c_str(), APPEND_STATUS_CREATE);
    bool good = zip != nullptr;
    for (const NamedText &member : members) {
        good = good &&
               zipOpenNewFileInZip64(zip, member.name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                                     Z_DEFAULT_COMPRESSION, 1) == ZIP_OK &&
               zipWriteInFileInZip(zip, member.text.data(), static_cast<unsigned>(member.text.size())) == ZIP_OK &&
               zipCloseFileInZip(zip) == ZIP_OK;
    }
    if (!zip || zipClose(zip, nullptr) != ZIP_OK || !good)
        throw std::runtime_error("cannot write " + path);
}

} // namespace Survey
