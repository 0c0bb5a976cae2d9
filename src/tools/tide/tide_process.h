#pragma once

#include "foundation/streams/run_output.h"
#include "p1/files/p1_lines_process.h"
#include "project/tide_parms.h"
#include "tools/tide/height_unit.h"
#include "tools/tide/tide_processor.h"
#include "tools/tide/tide_table.h"

#include <memory>
#include <string>
#include <vector>

namespace Domain {

/// The run of the tide tool: writes each file anew beside itself, with corrected depths. All files have the format of
/// `TideParms::InputFormat`.
class TideProcess final : public P1LinesProcess {
  public:
    /// Copies the two vertical CRSs: make it on the thread of their database.
    TideProcess(TideParms parms, P1ReaderParms readerParms, std::vector<P1FileDetails> files);
    ~TideProcess() override;

    void Begin() override;

  protected:
    void BeginRun() override;
    bool BeginLines(IP1Reader &reader, const P1Header &header) override;
    void TakeLine(const P1Line &line) override { processor_->ProcessLine(line); }
    void EndStep() override;
    Place CurrentPlace() const override { return {processor_->ShotPoint(), processor_->LineName()}; }
    bool EndFile(IP1Reader &reader) override;
    void DropFile() override;

  private:
    TideParms parms_;
    std::vector<std::shared_ptr<EPSG::Entity>> entities_; ///< what `parms_` points to
    const TideTable table_;
    const App::DateTime startTime_ = App::DateTime::Now();
    std::vector<std::string> outputPaths_;
    HeightUnit unitOfRun_;
    App::RunOutput output_{false, GetOutputChoice()};
    std::unique_ptr<TideProcessor> processor_;
};

} // namespace Domain
