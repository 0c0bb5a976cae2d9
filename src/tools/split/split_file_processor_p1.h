#pragma once

#include "p1/lines/p1_lines.h"
#include "p1/p190/p190_lines.h"
#include "p1/reader/p1_reader.h"
#include "tools/split/line_head.h"
#include "tools/split/split_file_processor.h"

#include <map>
#include <span>

namespace Domain {

/// What P1/90 and P1/11 have in common. The reader supplies the positions. The lines are read beside it, so that those
/// without a record find their place too: they are held until their shot is complete, and then written in their order.
class SplitFileProcessorP1 : public SplitFileProcessor {
  public:
    using SplitFileProcessor::SplitFileProcessor;

    void Open() override;
    void Step() override;
    std::vector<App::IInputFile *> Inputs() override { return {reader_.get(), &*file_}; }
    std::int64_t GetFileSize() const override { return file_->Size(); }
    std::int64_t GetFilePosition() const override { return file_->Position(); }
    std::vector<std::string> Warnings() const override;

  protected:
    /// The part of a line that belongs to one receiver.
    struct Receiver {
        std::string_view text;
        const P1Record *record; ///< null when the reader made none
        Sides side = Sides::None;
    };

    /// Where files have been joined; called ahead of the first shot behind it.
    virtual void TakeLaterHeader(const std::vector<P1HeaderRecord> &) {}
    /// False when a line that gave so many records can't have other receivers.
    virtual bool MayLackRecords(std::size_t count) const = 0;
    virtual void FindReceivers(std::string_view line, std::span<const P1Record> records,
                               std::vector<Receiver> &receivers) const = 0;
    /// The line with the receivers of one side alone; it has some.
    virtual std::string CutLine(std::string_view line, const std::vector<Receiver> &receivers, Sides side) = 0;

    std::unique_ptr<IP1Reader> reader_;
    std::optional<int> headerSequence_;

  private:
    struct HeldLine {
        std::size_t begin; ///< in `text_`
        std::size_t end;   ///< behind its CR LF
        std::span<const P1Record> records;
        LineOwner owner;
        Sides sides = Sides::None; ///< of its receivers; none when one of them wasn't tested
    };

    LineHead ReadHead(std::string_view line) const { return HeadOfLine(job_.input.dataFormat, line); }
    void CopyHeader();
    void TakeLine(std::string_view line, std::span<const P1Record> records);
    void EndShot(bool endsFile);
    void NoteShot(Sides sides);
    /// Whether a latitude and longitude of the shot show that its grid isn't that of the selected CRS.
    bool IsInOtherGrid() const;
    /// The held lines ahead of the notes that may speak of the next shot.
    std::size_t CountLinesOfShot() const;
    void WriteLines(std::size_t count, Sides shotSides);
    std::string_view TextOf(const HeldLine &line) const;
    /// Nothing while that shot hasn't come.
    std::optional<Sides> SidesOfNote(const HeldLine &line) const;

    bool TestsReceivers() const;
    bool HasPosition(const P1Record &record) const;
    Sides TestShot();
    /// Of the receiver, or of its midpoints with the sources; none when it can't be tested.
    Sides TestReceiver(const P1Record &record) const;
    /// Writes a line whose receivers may go different ways.
    void WriteReceivers(const HeldLine &line, Sides shotSides);

    std::optional<P1Lines> file_;
    P190LineParser parser_; ///< tells broken positions of P1/90
    std::string text_;
    std::vector<HeldLine> held_;
    bool hasShot_ = false; ///< some held line has positions or receivers
    ShotAtHand shot_;
    std::vector<P1HeaderRecord> laterHeader_; ///< while it is being read
    std::vector<App::Coord2D> sources_;
    std::vector<Receiver> receivers_;
    std::map<std::pair<std::string, int>, Sides> earlierShots_;
    std::int64_t untestedReceivers_ = 0;
    std::optional<std::string> lineInOtherGrid_; ///< the first
};

} // namespace Domain
