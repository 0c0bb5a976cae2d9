#pragma once

#include "foundation/process/threadable_process.h"
#include "project/reader_parms.h"
#include "qc/replay/streamer_shape_data.h"

#include <memory>
#include <string>

namespace Domain {

class IP1Reader;

/// Reads a P1/90 or P1/11 file, a shot a step, and turns it so that the line points up. What went wrong or was left out
/// stands in the errors and warnings; a file that breaks off gives the shots before that place.
class StreamerShapeFileReadProcess : public App::ThreadableProcess {
  public:
    StreamerShapeFileReadProcess(std::string path, P1ReaderParms parms);
    ~StreamerShapeFileReadProcess() override;

    void Begin() override;
    void Step() override;
    void End() override;

    /// Once, after the run. Without shots when it was stopped.
    StreamerShapeData TakeData() { return std::move(data_); }

  private:
    class Collector;

    void Finish();

    const std::string path_;
    const P1ReaderParms parms_;
    std::unique_ptr<IP1Reader> reader_;
    std::unique_ptr<Collector> collector_;
    bool isAtEnd_ = false;
    StreamerShapeData data_;
};

} // namespace Domain
