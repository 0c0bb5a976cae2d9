#pragma once

#include "tests/survey/survey_line.h"

#include <string>
#include <string_view>
#include <vector>

namespace Survey {

// One small survey file with its truth.
struct File {
    std::string name;
    Line line; // what a reader finds
    std::string text;
    std::string extension = "p190";
    bool zipped = false;     // a member of an archive, behind another file
    bool shortLines = false; // readable only where lines below 80 bytes are allowed
    int skippedLines = 0;    // data lines that can't be read
    int firstSkippedLine = 0;
    bool hasAngles = true; // of all its positions, and readable ones

    // Returns the path to open.
    std::string Write(const std::string &folder) const;
};

// A P1/90 file for every oddity that readers have to cope with.
const std::vector<File> &P190Files();
// The same for P1/11.
const std::vector<File> &P111Files();
// One for each way in which a line or a field may be broken, of both formats. What can't be read is left out.
const std::vector<File> &RudeFiles();
// Sound P1/90 files of programs with habits of their own.
const std::vector<File> &HabitFiles();
// A P1/90 file by its name, such as "careless".
const File &P190File(std::string_view name);

struct NamedText {
    std::string name;
    std::string text;
};
// What users add to file lists by mistake.
std::vector<NamedText> ForeignFiles();

// A zip archive of texts; the names are those of its members.
void WriteZip(const std::string &path, const std::vector<NamedText> &members);

} // namespace Survey
