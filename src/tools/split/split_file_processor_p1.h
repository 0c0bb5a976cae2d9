#pragma once

#include "p1/reader/p1_reader.h"
#include "tools/split/split_file_processor.h"

#include <map>
#include <span>

namespace Domain {

/// What P1/90 and P1/11 have in common. The reader supplies the positions. The lines are read beside it, so that those
/// without a record find their place too: they are held until their shot is complete, and then written in their order.
class SplitFileProcessorP1 : public SplitFileProcessor {
  public:
    using SplitFileProcessor::SplitFileProcessor;

    void Step() override;
    std::vector<App::IInputFile *> Inputs() override { return {reader_.get(), source_.get()}; }
    std::vector<std::string> Warnings() const override;

  protected:
    enum class LineKind : unsigned char {
        Position,
        Receivers,
        Note,   ///< on the shot that it names, wherever it stands
        Other,  ///< goes with the shot that it stands in
        Header, ///< and comments: go to both files, as the next
        Shared  ///< but ends the header
    };
    /// What a line says of its shot, as far as it does.
    struct LineHead {
        LineKind kind;
        std::optional<int> sp = {};
        std::string_view lineName = {};
        std::string_view time = {};
    };
    /// The part of a line that belongs to one receiver.
    struct Receiver {
        std::string_view text;
        const P1Record *record; ///< null when the reader made none
        Sides side = Sides::None;
    };

    virtual LineHead ReadHead(std::string_view line) const = 0;
    /// Whether a line of positions or receivers ends the shot whose last such line said `last`.
    virtual bool BeginsShot(const LineHead &head, const LineHead &last) const = 0;
    /// Asked only of records with a coordinate of 0, which some readers give for a blank.
    virtual bool HasBlankCoordinate(const P1Record &) const { return false; }
    /// False when a line that gave so many records can't have other receivers.
    virtual bool MayLackRecords(std::size_t count) const = 0;
    virtual void FindReceivers(std::string_view line, std::span<const P1Record> records,
                               std::vector<Receiver> &receivers) const = 0;
    /// The line with the receivers of one side alone; it has some.
    virtual std::string CutLine(std::string_view line, const std::vector<Receiver> &receivers, Sides side) = 0;

    void OpenInput() override;

    std::unique_ptr<IP1Reader> reader_;

  private:
    struct HeldLine {
        std::size_t begin; ///< in `text_`
        std::size_t end;   ///< behind its CR LF
        std::span<const P1Record> records;
        LineKind kind;
        Sides sides = Sides::None; ///< of its receivers; none when one of them wasn't tested
    };

    void CopyHeader();
    void TakeLine(std::string_view line, std::span<const P1Record> records);
    void EndShot(bool endsFile);
    void NoteShot(Sides sides);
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

    std::optional<int> headerSequence_;
    std::string text_;
    std::vector<HeldLine> held_;
    bool hasShot_ = false; ///< some held line has positions or receivers
    std::optional<int> sp_;
    std::string lineName_; ///< the shot's first
    std::string lastName_;
    std::string lastTime_;
    std::vector<App::Coord2D> sources_;
    std::vector<Receiver> receivers_;
    std::map<std::pair<std::string, int>, Sides> earlierShots_;
    std::int64_t untestedReceivers_ = 0;
};

} // namespace Domain
