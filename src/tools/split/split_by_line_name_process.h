#pragma once

#include "foundation/process/line_files_process.h"
#include "foundation/streams/run_output.h"
#include "foundation/text/date_time.h"
#include "p1/p190/p190_lines.h"
#include "p1/p1_header_record.h"
#include "tools/split/line_head.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// What the run makes of P1 files in a folder that QC watches, for the question before it. Reads those to their ends
/// whose parts go there.
App::OutputCheck ListPartsIn(const std::string &watchedFolder, const std::vector<std::string> &paths);

/// Cuts P1/90, P1/11 and SPS files where the line name changes. Each part has the header of its input and the lines of
/// its shots unchanged, with whatever stands between them; P1/11 notes ahead of a line's first shot go with it. The
/// parts of "day.p190" are "day_lines/NAME.0.p190" and so on; the number counts up, so that no file is ever replaced.
/// An input that fails or is stopped leaves no parts.
class SplitByLineNameProcess : public App::LineFilesProcess {
  public:
    explicit SplitByLineNameProcess(std::vector<std::string> paths);

    /// The number of parts of each input.
    const std::vector<int> &GetOutputCounts() const { return outputCounts_; }

  private:
    struct Input {
        DataFormat format = DataFormat::None;
        std::string folder;
        std::string extension; ///< with its dot
        std::vector<P1HeaderRecord> header;
        P190LineParser parser; ///< tells broken positions of P1/90, whose names may stand beside the columns
        bool hasEOF = false;
        std::optional<ShotAtHand> shot;
        std::vector<std::string> waiting; ///< a note on another line, and all behind it up to the next position
        std::string lineName;             ///< of the part at hand
        std::vector<std::string> completeParts;
        std::map<std::string, int> nextNumbers; ///< by the start of the part's name
    };

    bool BeginFile(App::IStreamSource &source) override;
    bool ReadMore(App::IStreamSource &source) override;
    bool EndFile() override;
    void DropFile() override;
    std::string UnableToOpenText(const std::string &path) const override { return "Unable to open file: " + path; }

    /// Nothing for a line that goes with the one before it.
    std::optional<std::string_view> LineNameOf(std::string_view line);
    std::optional<std::string_view> LineNameOfP111Line(std::string_view line);
    /// Reads the header that begins here, and begins the part that follows it.
    bool ReadHeader(App::IStreamSource &source);
    /// Of the next shot; none without one. The source stays where it is.
    std::optional<std::string> NextLineName(App::IStreamSource &source);
    bool TakeLine(std::string_view line);
    /// Writes the waiting lines ahead of the first note on that line; without a name, all.
    void WriteWaiting(std::optional<std::string_view> upToLine = {});
    bool BeginPart(std::string_view lineName);
    std::string NextPartPath();
    bool CompletePart();
    bool FailOutput() { return Fail("OUTPUT FILE ERROR\n\n" + output_.ErrorText()); }

    std::vector<int> outputCounts_;
    const App::DateTime startTime_ = App::DateTime::Now(); ///< stamps all parts, so that their headers agree
    Input input_;
    App::RunOutput output_{false, GetOutputChoice()};
    App::StreamWriter *part_ = nullptr;
};

} // namespace Domain
