#pragma once

#include "foundation/streams/input_file.h"
#include "p1/p1_header_record.h"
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

    /// Adds some points, and lines where another name begins. False when the file is read and verified.
    bool ReadPoints();
    /// Empty unless reading has failed.
    std::string ErrorText() const { return Input().ErrorText(); }
    /// What could not be read, for the log; empty without any.
    virtual std::string SkippedText() const = 0;
    /// Read so far, from 0 to 1.
    virtual double Progress() const = 0;

    std::vector<LineSummary> &Lines() { return lines_; }
    /// As far as the file has been read.
    virtual std::vector<P1HeaderRecord> Header() const = 0;

  protected:
    /// False at the end of the data.
    virtual bool ReadNextPoints() = 0;
    virtual App::IInputFile &Input() const = 0;
    /// Another line name begins a line; the report has the name to show, which may be a part of it.
    void AddPoint(std::string_view lineName, std::string_view shownName, const i_point_struct &point);

  private:
    std::vector<LineSummary> lines_;
    std::string lineName_; ///< of the last one
    bool hasAllPoints_ = false;
};

/// Null, with the reason, when the file can't be opened.
std::unique_ptr<TrackReader> OpenTrackReader(const IntersectProcessParms &parms, const P1FileDetails &file,
                                             std::string &reason);

} // namespace Domain
