#pragma once

#include "p1/files/p1_files_process.h"
#include "p1/lines/p1_lines.h"

#include <optional>
#include <string_view>
#include <vector>

namespace Domain {

/// The base of tools that write P1 files anew line by line, so that none gets lost. It opens, reads and verifies the
/// lines. In place of the calls that `P1FilesProcess` has for a file, a tool has these, in their order:
///
///     BeginLines, TakeLine for each line behind the header, with an EndStep now and then, then EndFile or DropFile
class P1LinesProcess : public P1FilesProcess {
  public:
    using P1FilesProcess::P1FilesProcess;

  protected:
    /// The reader is open, and knows what the header says. False when it has to `Fail`.
    virtual bool BeginLines(IP1Reader &reader, const P1Header &header) = 0;
    virtual void TakeLine(const P1Line &line) = 0;
    /// Where files have been joined, another header stands between the positions. Warns of the first that
    /// states another CRS.
    virtual void TakeLaterHeader(const std::vector<P1HeaderRecord> &header);
    /// Every megabyte, and at the end.
    virtual void EndStep() {}
    /// Of the last position that was taken; none before the first.
    struct Place {
        std::optional<int> shotPoint;
        std::string_view lineName;
    };
    virtual Place CurrentPlace() const = 0;

  private:
    bool BeginFile(IP1Reader &reader) final;
    void ReadMore() final;
    App::IInputFile *OwnInput() final { return lines_ ? &*lines_ : nullptr; }

    std::optional<P1Lines> lines_;
    std::vector<P1HeaderRecord> laterHeader_; ///< since the last position
    bool isCRSKnownToChange_ = false;         ///< within the file
};

} // namespace Domain
