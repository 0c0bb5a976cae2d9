#pragma once

#include "p1/p111/p111_record_extractor.h"

#include <string_view>
#include <vector>

namespace Domain {

/// "P1", "S1" and "R1" lines make shots, whatever else may stand between them.
bool IsP111DataLine(std::string_view line);

/// Reads plain data lines: all numbers are decimal, texts are ASCII, a position has one object. That is ten times as
/// fast as by way of the record layer, and gives the same records.
class P111LineDecoder {
  public:
    /// Both must live as long.
    P111LineDecoder(const P111RefCache &refs, P111ReaderRecordExtractor &extractor)
        : refs_(refs), extractor_(extractor) {}

    /// Field 9 of an R1 line as a streamer number, 0 for an unknown object.
    int StreamerOfLine(std::string_view line) const;
    /// Like `P111ReaderRecordExtractor::AddRecords`, but false and without records for a line that isn't plain. Such a
    /// line may be good all the same.
    bool AddRecords(std::string_view line, const P1LinePlace &place, bool firstOnly, bool withErrorEllipses,
                    P1ShotFiller &shot);

  private:
    const P111RefCache &refs_;
    P111ReaderRecordExtractor &extractor_;
    std::vector<ErrorEllipse> ellipses_; ///< of the line at hand; kept for its memory
};

} // namespace Domain
