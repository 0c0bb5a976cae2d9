#pragma once

#include "foundation/streams/stream_source.h"
#include "tools/split/split_file_processor.h"

#include <map>

namespace Domain {

/// Cuts P2/94 files. An event runs from one E1000 line to the next, and its side is that of one node's E12 position:
/// of the node that lies on the vessel, or on the source that fired. Where the header names none, the user is asked.
class SplitFileProcessorP294 final : public SplitFileProcessor {
  public:
    using SplitFileProcessor::SplitFileProcessor;

    void Open() override;
    void Step() override;
    std::vector<App::IInputFile *> Inputs() override { return {source_.get()}; }
    std::int64_t GetFileSize() const override { return source_->Size(); }
    std::int64_t GetFilePosition() const override { return source_->Position(); }

  private:
    struct HeldLine {
        std::size_t end; ///< in `text_`
        bool isShared;
    };

    void TakeLine(std::string_view line);
    void ReadHeaderLine(std::string_view line);
    /// Asks for the first node that isn't known. False when all are.
    bool AskForNode();
    /// False while the user hasn't answered.
    bool TakeAnswer();
    void BeginEvent(std::string_view line);
    /// None for a position that can't be read.
    Sides SideOfPosition(std::string_view line) const;
    void EndEvent();

    bool UsesSources() const { return job_.parms.P2Pos == P2Position::Source; }

    std::unique_ptr<App::IStreamSource> source_;
    static constexpr int UnnamedVessel = -1;
    std::vector<int> owners_;           ///< the numbers of the sources, or of the one vessel
    std::map<int, int> coLocatedNodes_; ///< by their owners
    bool knowsNodes_ = false;
    std::future<std::optional<int>> answer_;
    int askedOwner_ = 0;

    bool inEvent_ = false;
    std::optional<int> node_; ///< that decides the event
    Sides side_ = Sides::None;
    std::string text_;
    std::vector<HeldLine> held_;
};

} // namespace Domain
