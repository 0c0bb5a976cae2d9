#pragma once

#include "foundation/files/output_check.h"
#include "foundation/process/line_files_process.h"
#include "foundation/streams/run_output.h"
#include "foundation/text/date_time.h"
#include "p1/edit/file_header.h"
#include "p1/edit/lost_record_types.h"

#include <string>
#include <vector>

namespace Domain {

struct UpdateHeaderOptions {
    std::string HeaderFile;
    std::vector<std::string> InputFiles;
    std::string OutputFileNameModifier;             ///< may be empty
    App::DateTime StampTime = App::DateTime::Now(); ///< one for all outputs, so that their headers agree
    std::vector<std::string> LineNames = {};        ///< of the input files, for the questions before the run
};

/// One output beside each input, or all in a folder, none of which may be an input or the header file.
App::OutputCheck CheckUpdatedFiles(const UpdateHeaderOptions &options, const std::string &folder = {});

/// Writes each P1/90 or P1/11 file anew with the header of another file, a stamp, and its own data lines unchanged.
/// What stood before the data and is no header line, such as the preplot, stays; so does a second header in
/// mid-file, with a warning. A file that has been begun is completed when the run is stopped.
class UpdateHeaderProcess : public App::LineFilesProcess {
  public:
    explicit UpdateHeaderProcess(UpdateHeaderOptions options);

    /// "L1.p190" gives "L1.updated.p190" beside it, "a.zip > L1.p190" gives "a.L1.updated.p190" beside the archive.
    static std::string MakeOutputFileName(const std::string &inputPath, const std::string &modifier);

  private:
    void BeginRun() override;
    bool BeginFile(App::IStreamSource &source) override;
    bool ReadMore(App::IStreamSource &source) override;
    bool EndFile() override;
    void DropFile() override { output_.TakeBack(); }
    std::string UnableToOpenText(const std::string &path) const override;
    std::string FileDetail(int index) const override { return Paths()[static_cast<std::size_t>(index)]; }

    void ReplaceHeader(App::IStreamSource &source, DataFormat format);

    const UpdateHeaderOptions options_;
    HeaderFile header_;
    LostRecordTypes lostTypes_;
    std::vector<std::string> outputPaths_;
    App::RunOutput output_{false, GetOutputChoice()};
    App::StreamWriter *file_ = nullptr;
};

} // namespace Domain
