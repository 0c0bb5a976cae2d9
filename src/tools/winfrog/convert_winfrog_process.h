#pragma once

#include "foundation/files/output_check.h"
#include "foundation/process/line_files_process.h"
#include "foundation/streams/run_output.h"
#include "p1/edit/file_header.h"
#include "p1/edit/line_count.h"
#include "p1/ukooa/ukooa_file_builder.h"
#include "project/winfrog_parms.h"

#include <memory>
#include <string>
#include <vector>

namespace Domain {

/// "a.dat" gives "a.p190" beside it or in the folder, which must be no input and not the header file.
App::OutputCheck CheckWinFrogOutputs(const WinFrogParms &parms, const std::vector<std::string> &paths,
                                     const std::string &folder = {});

/// Turns each WinFrog log into a P1/90 file: the header of a chosen file, then a data line for each point and each
/// object of the mapping. Grid positions and depths pass through as numbers; latitude and longitude are written as 0.
class ConvertWinFrogProcess : public App::LineFilesProcess {
  public:
    ConvertWinFrogProcess(WinFrogParms parms, std::vector<std::string> paths);

  private:
    void BeginRun() override;
    bool BeginFile(App::IStreamSource &source) override;
    bool ReadMore(App::IStreamSource &source) override;
    bool EndFile() override;
    void DropFile() override;
    std::string UnableToOpenText(const std::string &path) const override;

    void ConvertLine(std::string_view text, int lineNumber);
    void WarnOf(const LineCount &tally, std::string_view singular, std::string_view plural, const std::string &outcome);

    const WinFrogParms parms_;
    HeaderFile header_;
    std::vector<std::string> outputPaths_;
    App::RunOutput output_{false, GetOutputChoice()};

    // Of the open file.
    std::unique_ptr<UkooaFileBuilder> builder_;
    std::string lineName_;
    std::vector<bool> isFound_; ///< for each row of the mapping
    LineCount unreadableNumbers_;
    LineCount unreadableDates_;
    LineCount wholeNorthings_;
};

} // namespace Domain
