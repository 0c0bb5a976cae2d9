#pragma once

#include "tools/intersect/intersect_process_parms.h"
#include "tools/intersect/line_intersection.h"

#include <memory>
#include <string>
#include <vector>

namespace Domain {

/// Reads the lines of one input file as points, piece by piece. Positions without coordinates are left out.
class TrackReader {
  public:
    virtual ~TrackReader() = default;

    /// Adds some points, and lines where another name begins. False at the end of the file.
    virtual bool ReadPoints() = 0;
    /// Empty unless reading has failed.
    virtual std::string ErrorText() const = 0;
    /// What could not be read, for the log; empty without any.
    virtual std::string SkippedText() const = 0;
    /// Read so far, from 0 to 1.
    virtual double Progress() const = 0;

    std::vector<LineSummary> &Lines() { return lines_; }

  protected:
    void AddPoint(std::string_view lineName, const i_point_struct &point);

  private:
    std::vector<LineSummary> lines_;
};

/// Null, with the reason, when the file can't be opened.
std::unique_ptr<TrackReader> OpenTrackReader(const IntersectProcessParms &parms, const P1FileDetails &file,
                                             std::string &reason);

} // namespace Domain
