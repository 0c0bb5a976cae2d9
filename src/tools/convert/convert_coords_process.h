#pragma once

#include "foundation/streams/run_output.h"
#include "p1/files/p1_files_process.h"
#include "tools/convert/convert_coords_processor.h"

#include <memory>
#include <string>
#include <vector>

namespace App {
class IStreamSource;
class OrderedPieces;
} // namespace App

namespace Domain {

/// The run of the conversion tool: writes each file anew with its positions in another CRS. It reads the lines itself,
/// a piece at each step, and has the pieces converted on all cores.
class ConvertCoordsProcess final : public P1FilesProcess {
  public:
    /// Copies the entities of the selection: make it on the thread of their databases.
    explicit ConvertCoordsProcess(ConvertCoordsProcessParms parms);
    ~ConvertCoordsProcess() override;

  protected:
    void BeginRun() override;
    bool BeginFile(IP1Reader &reader) override;
    App::IInputFile *OwnInput() override;
    void ReadMore() override;
    bool EndFile(IP1Reader &reader) override;
    void DropFile() override;

  private:
    void LogDifferences(IP1Reader &reader);
    void LogTally();

    ConvertCoordsProcessParms parms_;
    std::vector<std::string> outputPaths_;
    App::RunOutput output_{false};
    App::StreamWriter *writer_ = nullptr;
    std::unique_ptr<App::IStreamSource> source_;
    std::unique_ptr<ConvertCoordsProcessor> processor_;
    int lineNumber_ = 0; ///< of the last line read
    ConvertTally tally_;
    std::unique_ptr<App::OrderedPieces> pieces_; ///< ends first
};

} // namespace Domain
