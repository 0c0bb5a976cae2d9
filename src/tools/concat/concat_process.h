#pragma once

#include "foundation/files/output_check.h"
#include "foundation/files/safe_file.h"
#include "foundation/process/threadable_process.h"
#include "p1/reader/p1_reader.h"
#include "tools/concat/concat_file_info.h"

#include <optional>
#include <string>
#include <vector>

namespace Domain {

/// Whatever keeps the run from starting, and whether it replaces a file. A folder takes the output in place of its own.
App::OutputCheck CheckConcat(const std::vector<P1FileDetails> &files, const std::string &output,
                             const std::string &folder = {});

/// Joins P1 files end to end: the header of the first that is accepted, then the shots of each within its SP range,
/// byte for byte. An input that is refused is left out with an error; one that fails while it is copied fails the file.
class ConcatProcess final : public App::ThreadableProcess {
  public:
    ConcatProcess(std::vector<P1FileDetails> files, P1ReaderParms readerParms, std::string outputFileName);

    void Begin() override;
    void Step() override;
    void End() override;

  private:
    void PrepareFile(const P1FileDetails &file);
    std::optional<ConcatFileInfo> FindShots(IP1Reader &reader, const P1FileDetails &file);
    bool IsHeaderCompatible(const ConcatFileInfo &candidate);
    void WriteHeader();
    void CopyBlock();
    /// Warns when the positions behind a header in the block that was just copied from there are in another CRS.
    void LookForOtherCRS(std::int64_t begin);
    void ShowFile(const P1FileDetails &file, const std::string &status);
    void Report(const std::string &error);
    void Abandon(const std::string &error);

    const std::vector<P1FileDetails> files_;
    const P1ReaderParms readerParms_;
    std::string outputPath_;
    std::optional<App::SafeFile> output_;
    std::size_t prepared_ = 0;
    std::vector<ConcatFileInfo> accepted_;
    std::size_t copied_ = 0;
    std::optional<P1Lines> input_; ///< while it is copied
    bool hasOtherCRS_ = false;     ///< the input goes on in another CRS, and the log says so
    std::int64_t bytesToCopy_ = 0;
};

} // namespace Domain
