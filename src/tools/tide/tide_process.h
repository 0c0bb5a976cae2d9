#pragma once

#include "foundation/streams/run_output.h"
#include "p1/files/p1_files_process.h"
#include "project/tide_parms.h"
#include "tools/tide/height_unit.h"
#include "tools/tide/tide_table.h"

#include <memory>
#include <string>
#include <vector>

namespace App {
class IStreamSource;
}

namespace Domain {

class TideProcessor;

/// The run of the tide tool: writes each file anew beside itself, with corrected depths. It reads the lines itself, so
/// that none gets lost. All files have the format of `TideParms::InputFormat`.
class TideProcess final : public P1FilesProcess {
  public:
    /// Copies the two vertical CRSs: make it on the thread of their database.
    TideProcess(TideParms parms, P1ReaderParms readerParms, std::vector<P1FileDetails> files);
    ~TideProcess() override;

    void Begin() override;

  protected:
    void BeginRun() override;
    bool BeginFile(IP1Reader &reader) override;
    App::IInputFile *OwnInput() override;
    void ReadMore() override;
    bool EndFile(IP1Reader &reader) override;
    void DropFile() override;

  private:
    TideParms parms_;
    std::vector<std::shared_ptr<EPSG::Entity>> entities_; ///< what `parms_` points to
    const TideTable table_;
    const App::DateTime startTime_ = App::DateTime::Now();
    std::vector<std::string> outputPaths_;
    HeightUnit unitOfRun_;
    App::RunOutput output_{false};
    std::unique_ptr<App::IStreamSource> source_;
    std::unique_ptr<TideProcessor> processor_;
    int lineNumber_ = 0; ///< of the last line read
};

} // namespace Domain
