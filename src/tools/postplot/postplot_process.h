#pragma once

#include "p1/files/p1_files_process.h"
#include "p1/p1_node_registry.h"
#include "tools/postplot/postplot_file_writer.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace App {
struct OutputCheck;
}

namespace Domain {

class TrackOutputs;

/// The run of the postplot tool. The DXF map is drawn while the files are read; shapefiles and KML are written from the
/// collected tracks in further steps, after each input and after the last. Only complete outputs replace old ones.
/// Its errors are the first twenty and a count of the rest: the log has them all.
class PostplotFileWriterProcess final : public P1FilesProcess {
  public:
    explicit PostplotFileWriterProcess(PostplotProcessParms parms);
    ~PostplotFileWriterProcess() override;

    /// What the run is going to write. Before it begins.
    App::OutputCheck CheckMaps();

    void Begin() override;
    void Step() override;

  protected:
    void BeginRun() override;
    bool BeginFile(IP1Reader &reader) override;
    void TakeShot(const P1ShotPtr &shot) override;
    bool EndFile(IP1Reader &reader) override;
    void DropFile() override;
    void EndRun(bool stopped) override;
    bool NeedsShots() override;
    std::string DescribeUnopened(const std::string &reason) override;

  private:
    void NameOutputs();
    bool HasPlannedLines() const;
    void ReportMap();
    void ShowPercent();
    void ShortenErrors();

    const PostplotProcessParms parms_;
    const P1NodeRegistry registry_;
    std::unique_ptr<PostplotShotWriter> map_; ///< null without DXF
    std::unique_ptr<TrackOutputs> tracks_;
    bool isEnding_ = false; ///< all inputs are done with

    std::vector<NodeRecord> records_; ///< of the shot at hand
    std::int64_t positionCount_ = 0;  ///< of the file
    std::int64_t blankCount_ = 0;     ///< of the file
    IP1Reader *reader_ = nullptr;     ///< of the file at hand
    double percent_ = 0;
};

} // namespace Domain
