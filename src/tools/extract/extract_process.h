#pragma once

#include "foundation/streams/run_output.h"
#include "p1/files/p1_files_process.h"
#include "p1/p1_node_registry.h"
#include "p1/shared_header.h"
#include "tools/extract/extract_process_parms.h"
#include "tools/extract/extract_processor.h"
#include "tools/extract/extract_shot_selection.h"

#include <memory>
#include <string>
#include <vector>

namespace Domain {

/// The run of the extract tool: writes the positions of configured nodes, at chosen shots, as delimited text or as new
/// P1 files. The first and the last shot of every line are always taken.
class ExtractProcess final : public P1FilesProcess {
  public:
    explicit ExtractProcess(ExtractProcessParms parms);
    ~ExtractProcess() override;

  protected:
    void BeginRun() override;
    bool BeginFile(IP1Reader &reader) override;
    P1ShotPtr ReadFirstShot(IP1Reader &reader) override;
    void TakeShot(const P1ShotPtr &shot) override;
    bool EndFile(IP1Reader &reader) override;
    void DropFile() override;
    void EndRun(bool stopped) override;

  private:
    void WarnOfMissingNodes(const std::vector<P1Node> &fileNodes, DataFormat format);
    /// Writes the waiting shot if it is selected. The next one tells whether its line goes on; null at the end.
    void EndWaiting(const P1Shot *next);
    void WriteShot(const P1Shot &shot);

    const ExtractProcessParms parms_;
    const P1NodeRegistry registry_;
    ExtractShotSelection selection_;
    std::vector<std::string> outputPaths_; ///< one for each file, or one for all
    App::RunOutput output_;
    std::unique_ptr<ExtractProcessor> processor_; ///< lives as long as its output is open
    DataFormat outputFormat_ = DataFormat::None;
    SharedHeader outputHeader_; ///< of P1 output
    bool endsWithEOF_ = false;

    P1ShotPtr waitingShot_;
    std::string lineName_;     ///< of the shot before
    bool isInRange_ = false;   ///< so is the shot before, of the same line
    bool endsInRange_ = false; ///< the rest of the file wasn't read
    int shotCount_ = 0;
    int takenCount_ = 0;
    int positionCount_ = 0;
};

} // namespace Domain
