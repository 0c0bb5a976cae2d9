#pragma once

#include "p1/lines/p1_lines.h"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// N1, or H2,0,2 as P2/11 has it.
bool IsP111PreplotLine(std::string_view line);

/// A line among the data of a P1/11 file that readers pass over, and that may stand anywhere: an attribute, an edit or
/// a relation of some shots (A1, K1, X1), or a line of the preplot.
struct ShotNote {
    ShotPlace place;
    bool isPreplot = false;
    int lowestSP = 0; ///< of the shots that it speaks of
    int highestSP = 0;

    bool SpeaksOf(int sp) const { return !isPreplot && sp >= lowestSP && sp <= highestSP; }
};

/// Where the data of a P1 file lie, for tools that copy shots with all their lines. A reader can't tell: its last shot
/// is that of the first line name.
class FileLayout {
  public:
    /// Reads the two ends of a file that has shots.
    FileLayout(const std::string &path, DataFormat format);

    std::vector<P1HeaderRecord> header; ///< without the notes on the first shots
    ShotPlace data;                     ///< without the last "EOF" record
    std::vector<ShotNote> notes;        ///< in the file's order, once they are found
    std::string error;

    /// Reads all data of a P1/11 file.
    void FindNotes();
    /// Where the shot that a reader has at this position begins, and the one before it ends, once the notes between
    /// the two that speak only of the later one count as its lines.
    std::int64_t BeginOfShot(std::int64_t position) const;

  private:
    void FindEnd();

    const DataFormat format_;
    P1Lines lines_;
    std::map<std::int64_t, std::int64_t> earlierBegins_; ///< by the position of a shot
};

} // namespace Domain
