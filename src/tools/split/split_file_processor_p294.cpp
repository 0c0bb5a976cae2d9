/*
 * Splits a P2/94 file by holding the lines of an event until its end, when the side of the whole
 * event is known. Step reads lines and hands them to TakeLine, which gathers owners and nodes from
 * the header, opens events and looks for the deciding E12 position. Before the first line that
 * isn't shared, the nodes of the known owners must be settled; if one is missing, Step asks for
 * it, goes back to the line and waits over later calls. EndEvent writes the held lines and notes
 * the shot in the statistics of the current line.
 */
#include "tools/split/split_file_processor_p294.h"

#include "foundation/math/angles.h"
#include "foundation/text/number_text.h"
#include "p1/files/p294_file.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Domain {

namespace {

int IntegerIn(std::string_view line, Columns columns) { return Utils::LeadingInt(columns.Of(line)); }
double NumberIn(std::string_view line, Columns columns) { return Utils::LeadingDouble(columns.Of(line)); }

// The line must reach the last column, so that a number cut off at the line's end isn't taken for
// a smaller one.
bool HasNumber(std::string_view line, Columns columns) {
    return line.size() >= columns.last && std::ranges::any_of(columns.Of(line), Utils::IsDigit);
}

/// Degrees, minutes, seconds and the hemisphere, from that column on.
double AngleIn(std::string_view line, std::size_t first) {
    // From column 13 on, degrees are in 13 to 15, minutes in 16 and 17, seconds in 18 to 23 and
    // the hemisphere in 24. That is index 23, hence first + 10. The caller must have checked the
    // length.
    return Utils::DMSToRadians(NumberIn(line, {first, first + 2}), NumberIn(line, {first + 3, first + 4}),
                               NumberIn(line, {first + 5, first + 10}), line[first + 10]);
}

bool IsShared(std::string_view line) {
    return line.starts_with('H') || line.starts_with('C') || Utils::BeginsWithText(line, "EOF") ||
           Utils::Trim(line).empty();
}

} // namespace

void SplitFileProcessorP294::Open() {
    source_ = App::CreateStreamSource(job_.input.GetFullPathName());
    CheckInput(source_ && source_->IsOpen(), source_ ? source_->ErrorText() : "");
    source_->SetStripBOM();
}

void SplitFileProcessorP294::Step() {
    constexpr int LinesPerStep = 1000;
    // The future stays valid until its answer is fetched, so no line is read while a question is
    // open.
    if (answer_.valid() && !TakeAnswer()) {
        return;
    }
    std::string_view line;
    for (int i = 0; i < LinesPerStep; ++i) {
        const std::int64_t position = source_->Position();
        if (!source_->ReadLineView(line)) {
            // The last event has no E1000 line behind it to end it.
            EndEvent();
            finished_ = true;
            return;
        }
        if (!knowsNodes_ && !IsShared(line) && AskForNode()) {
            // The line is read again once the answer is there; if another node is missing, it then
            // prompts the next question.
            source_->Seek(position);
            return;
        }
        TakeLine(line);
    }
}

void SplitFileProcessorP294::TakeLine(std::string_view line) {
    if (line.starts_with('H')) {
        ReadHeaderLine(line);
    } else if (line.starts_with("E1000")) {
        // The event begins before the line is held below, so an E1000 line belongs to the event it
        // opens.
        BeginEvent(line);
    } else if (inEvent_ && side_ == Sides::None && line.starts_with("E12") && IntegerIn(line, {8, 11}) == node_) {
        // The first position with a side decides; after an unreadable one, a later E12 line of the
        // node still can. An empty `node_` equals no number, so such an event stays undecided.
        side_ = SideOfPosition(line);
    }

    if (inEvent_) {
        Hold(line, text_, held_.size());
        held_.push_back({text_.size(), IsShared(line)});
    } else {
        job_.outputs.WriteLine(Sides::Both, line);
    }
}

void SplitFileProcessorP294::ReadHeaderLine(std::string_view line) {
    if (line.starts_with("H0000")) { // files may have been joined
        EndEvent();
        lines_.push_back({std::string(P294Columns::LineName.Of(line)), IntegerIn(line, P294Columns::Sequence)});
    } else if (line.starts_with("H021") && !UsesSources()) {
        // A new vessel replaces the old one, whereas sources add up below. Either way the nodes
        // have to be checked again.
        owners_ = {IntegerIn(line, {43, 44})};
        knowsNodes_ = false;
    } else if (line.starts_with("H31") && Columns{5, 5}.Of(line) == "0" && UsesSources()) {
        if (const int source = IntegerIn(line, {7, 9}); std::ranges::count(owners_, source) == 0) {
            owners_.push_back(source);
            knowsNodes_ = false;
        }
    } else if (line.starts_with("H51") && NumberIn(line, {33, 39}) == 0 && NumberIn(line, {41, 47}) == 0) {
        // Both offsets are zero, so the node lies at its owner. A later line for the same owner
        // replaces the earlier node.
        coLocatedNodes_[IntegerIn(line, {29, 31})] = IntegerIn(line, {7, 10});
    }
}

bool SplitFileProcessorP294::AskForNode() {
    if (owners_.empty() && !UsesSources()) {
        // Gives the question an owner to file its answer under when the header names no vessel.
        owners_ = {UnnamedVessel};
    }
    const auto owner = std::ranges::find_if(owners_, [this](int number) { return !coLocatedNodes_.contains(number); });
    knowsNodes_ = owner == owners_.end();
    if (knowsNodes_) {
        return false;
    }
    // Sources are counted in the order of the header, not called by their numbers: if 5 is missing
    // in 3, 5, the question is about source 2.
    const std::string what = UsesSources() ? "source " + std::to_string(owner - owners_.begin() + 1) : "vessel";
    job_.log("Cannot identify " + what + " co-located node for E12@0 records");
    if (!job_.parms.AskForNode) {
        throw std::runtime_error("No co-located node was given.");
    }
    askedOwner_ = *owner;
    answer_ = job_.parms.AskForNode("Enter " + what + " co-located node number (max 4 digits):");
    return true;
}

bool SplitFileProcessorP294::TakeAnswer() {
    // The short wait keeps repeated steps from spinning while the user thinks.
    if (answer_.wait_for(std::chrono::milliseconds(40)) != std::future_status::ready) {
        return false;
    }
    // Fetching also makes the future invalid, which lets Step read on.
    const std::optional<int> node = answer_.get();
    if (!node) {
        throw std::runtime_error("No co-located node was given.");
    }
    coLocatedNodes_[askedOwner_] = *node;
    return true;
}

void SplitFileProcessorP294::BeginEvent(std::string_view line) {
    EndEvent();
    inEvent_ = true;
    currentSP_ = IntegerIn(line, P294Columns::ShotPoint);
    // Step has settled the nodes before an E1000 line gets here, so the vessel exists and at()
    // finds a node for a known owner. A source the header didn't list leaves the event without a
    // node.
    const int owner = UsesSources() ? IntegerIn(line, {68, 70}) : owners_.front();
    node_ = std::ranges::count(owners_, owner) > 0 ? std::optional(coLocatedNodes_.at(owner)) : std::nullopt;
}

Sides SplitFileProcessorP294::SideOfPosition(std::string_view line) const {
    constexpr Columns Northing{13, 23};
    constexpr Columns Easting{25, 35};
    constexpr Columns Latitude{13, 24};
    constexpr Columns Longitude{25, 36};
    // A 0 in column 12 marks latitude and longitude, which have to be projected first; otherwise
    // the columns hold northing and easting.
    if (Columns{12, 12}.Of(line) != "0") {
        return HasNumber(line, Northing) && HasNumber(line, Easting)
                   ? SideOf(NumberIn(line, Easting), NumberIn(line, Northing))
                   : Sides::None;
    }
    if (!job_.parms.Projection) {
        throw std::runtime_error(
            "The positions are latitudes and longitudes, and the selected CRS gives no projection.");
    }
    App::Coord2D point;
    return HasNumber(line, Latitude) && HasNumber(line, Longitude) &&
                   job_.parms.ToGrid(AngleIn(line, Latitude.first), AngleIn(line, Longitude.first), point)
               ? SideOf(point.x, point.y)
               : Sides::None;
}

void SplitFileProcessorP294::EndEvent() {
    // Joined headers, new events and the end of the file all call this, so a call without an open
    // event must do nothing.
    if (!std::exchange(inEvent_, false)) {
        return;
    }
    std::size_t begin = 0;
    for (const HeldLine &line : held_) {
        // Shared lines go to both sides even if the event is undecided, and keep their place among
        // its other lines.
        job_.outputs.Write(line.isShared ? Sides::Both : side_,
                           std::string_view(text_).substr(begin, line.end - begin));
        begin = line.end;
    }

    // An event ahead of any H0000 line still needs an entry for its notes.
    SplitLine &line = lines_.empty() ? lines_.emplace_back() : lines_.back();
    line.untested.Note(currentSP_, side_ == Sides::None);
    if (side_ != Sides::None) { // an undecided event ends no run
        line.inside.Note(currentSP_, side_ == Sides::Inside);
        line.outside.Note(currentSP_, side_ == Sides::Outside);
    }
    text_.clear();
    held_.clear();
    side_ = Sides::None;
}

} // namespace Domain
