#pragma once

#include "foundation/process/threadable_process.h"
#include "foundation/streams/stream_source.h"
#include "foundation/streams/stream_writer.h"
#include "qc/incoming/p1_decimator_processor.h"

#include <memory>
#include <string>

namespace Domain {

/// The extension of a decimated file, and that of a full one that hasn't got its final name yet.
inline constexpr char DecimatedMark[] = "~decimated_v1";
inline constexpr char UndecimatedMark[] = "~undecimated";

/// Writes the decimated form of a P1/90 or P1/11 file, or the full form of a decimated one, beside it or its archive.
/// The output appears only when all of the input was read without an error, and never replaces the input.
class P1DecimatorProcess : public App::ThreadableProcess {
  public:
    P1DecimatorProcess(std::string input, DecimatorMode mode);

    bool MarkUndecimated = true; ///< "L1.p190.~undecimated", else "L1.p190"
    bool ZipOutput = false;      ///< the only member of an archive of that name and ".zip"
    bool MarkZipMember = true;   ///< the member's name has the mark, too

    /// "archive > member" with `ZipOutput`. Needs no run.
    std::string GetOutputFileName() const;
    /// After the run: the output is in its place.
    bool IsComplete() const { return complete_; }

    void Begin() override;
    void Step() override;
    void End() override;

  private:
    bool OpenFiles();
    void ProcessLine(std::string_view line);
    void Finish();

    const std::string input_;
    const DecimatorMode mode_;
    std::unique_ptr<P1DecimatorProcessor> processor_;
    std::unique_ptr<App::IStreamSource> source_;
    std::unique_ptr<App::StreamWriter> writer_;
    bool afterReceiverLine_ = false;
    bool complete_ = false;
};

} // namespace Domain
