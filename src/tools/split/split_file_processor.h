#pragma once

#include "foundation/math/prepared_polygon.h"
#include "foundation/streams/input_file.h"
#include "tools/split/split_files_process_parms.h"
#include "tools/split/split_outputs.h"
#include "tools/split/split_ranges.h"

namespace Domain {

/// What a processor borrows from the run.
struct SplitJob {
    const SplitFilesProcessParms &parms;
    const Utils::PreparedPolygon &polygon;
    const P1FileDetails &input;
    SplitOutputs &outputs;
    std::function<void(const std::string &)> log;
};

/// Cuts one file of one format at the polygon: `Open`, then `Step` until it is finished. The caller verifies the
/// `Inputs`, commits the outputs and reports the `Lines`. What fails the file raises an exception.
class SplitFileProcessor {
  public:
    explicit SplitFileProcessor(SplitJob job) : job_(std::move(job)) {}
    virtual ~SplitFileProcessor() = default;

    virtual void Open() = 0;
    /// A shot, or as much.
    virtual void Step() = 0;
    virtual std::vector<App::IInputFile *> Inputs() = 0;

    bool IsFinished() const { return finished_; }
    virtual std::int64_t GetFileSize() const = 0;
    virtual std::int64_t GetFilePosition() const = 0;
    int GetCurrentSP() const { return currentSP_; }
    /// One for each run of shots with the same line name.
    const std::vector<SplitLine> &Lines() const { return lines_; }
    /// Besides those on untested shots.
    virtual std::vector<std::string> Warnings() const { return {}; }

  protected:
    /// Raises unless the file is open and holds something.
    void CheckInput(bool isOpen, const std::string &error) const;

    Sides SideOf(double easting, double northing) const {
        return job_.polygon.Place(easting, northing) == Utils::PointPlace::Inside ? Sides::Inside : Sides::Outside;
    }
    /// Appends a line and its end to the `count` lines that wait for the side of their shot.
    static void Hold(std::string_view line, std::string &held, std::size_t count);

    const SplitJob job_;
    std::vector<SplitLine> lines_;
    int currentSP_ = 0;
    bool finished_ = false;
};

} // namespace Domain
