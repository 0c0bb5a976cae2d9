#pragma once

#include "foundation/streams/run_output.h"
#include "p1/files/p1_lines_process.h"
#include "tools/convert/convert_coords_processor.h"

#include <memory>
#include <string>
#include <vector>

namespace App {
class OrderedPieces;
}

namespace Domain {

/// The run of the conversion tool: writes each file anew with its positions in another CRS. The lines of each step are
/// a piece; the pieces are converted on all cores.
class ConvertCoordsProcess final : public P1LinesProcess {
  public:
    /// Copies the entities of the selection: make it on the thread of their databases.
    explicit ConvertCoordsProcess(ConvertCoordsProcessParms parms);
    ~ConvertCoordsProcess() override;

  protected:
    void BeginRun() override;
    bool BeginLines(IP1Reader &reader, const P1Header &header) override;
    void TakeLine(const P1Line &line) override;
    /// Fails a file that was joined from parts in different CRSs.
    void TakeLaterHeader(const std::vector<P1HeaderRecord> &header) override;
    void EndStep() override;
    Place CurrentPlace() const override { return {processor_->shotPoint, processor_->lineName}; }
    bool EndFile(IP1Reader &reader) override;
    void DropFile() override;

  private:
    struct Piece;

    /// Between CRS A and a CRS of the file.
    void LogDifferences(EPSG::EPSG_DB *file, int code);
    /// Finds how the file defines CRS A. Fails a file whose positions are in another one.
    bool FindInputCRS(IP1Reader &reader);
    void LogTally();

    ConvertCoordsProcessParms parms_;
    std::vector<std::string> outputPaths_;
    App::RunOutput output_{false, GetOutputChoice()};
    App::StreamWriter *writer_ = nullptr;
    std::unique_ptr<ConvertCoordsProcessor> processor_;
    std::shared_ptr<Piece> piece_; ///< that is being read
    ConvertTally tally_;
    std::unique_ptr<App::OrderedPieces> pieces_; ///< ends first
};

} // namespace Domain
