#pragma once

#include "p1/p1_shot.h"

#include <string_view>
#include <vector>

namespace Domain {

/// What all positions of a line have in common.
struct P1LinePlace {
    double sp = -1;
    int lineNumber = -1;
    std::int64_t position = -1;
};

/// Fills a shot with the records of a reader. A shot that was used before gives its memory, which makes reading several
/// times faster:
///
///     P1ShotPtr shot = pool.Take();
///     P1ShotFiller filler(*shot);
///     filler.SetLineName(lineName);
///     for each line:
///         filler.SetLine(line);
///         filler.AddRecord().easting = ...; // once for each position in the line
///
/// The shot is complete when the filler is gone. Until then `GetLineName` and the like are good up to the next line.
class P1ShotFiller {
  public:
    explicit P1ShotFiller(P1Shot &shot);
    ~P1ShotFiller();
    P1ShotFiller(const P1ShotFiller &) = delete;
    P1ShotFiller &operator=(const P1ShotFiller &) = delete;

    /// For the records added from now on.
    void SetLineName(std::string_view name);
    void SetLine(std::string_view line);
    /// A record with default values, the line and its name. Good until the next call.
    P1Record &AddRecord();
    void RemoveLastRecord();
    int Count() const { return static_cast<int>(count_); }
    /// One that was added, from 0.
    P1Record &Record(int index) { return shot_.records_[static_cast<std::size_t>(index)]; }

  private:
    P1Shot &shot_;
    std::size_t count_ = 0;
    std::uint32_t lineOffset_ = 0;
    std::uint32_t lineLength_ = 0;
    std::uint32_t lineNameOffset_ = 0;
    std::uint32_t lineNameLength_ = 0;
};

/// A reader's spare shots: those that nobody holds any more are handed out again.
class P1ShotPool {
  public:
    /// A shot to be filled; its old records are still in it.
    P1ShotPtr Take();

  private:
    std::vector<P1ShotPtr> shots_;
};

} // namespace Domain
