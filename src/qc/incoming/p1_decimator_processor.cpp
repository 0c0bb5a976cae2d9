/*
 * Converts P1 receiver lines between full positions and differences from the receiver before.
 * ProcessReceiverLine offers each line to the Convert of the processor at hand, and copies it when
 * that refuses. P1/90 needs state from line to line: both directions keep the last position in
 * previous_, and the way back also holds receivers until Flush. P1/11 records are converted one by
 * one, as each has its own first position. A Convert must therefore check a line fully before it
 * changes state or writes.
 */
#include "qc/incoming/p1_decimator_processor.h"

#include "foundation/app_types.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/string_utils.h"
#include "p1/ukooa/ukooa_file_builder.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

namespace Domain {

namespace {

using Fields = std::vector<std::string_view>;

// Gives one field more than there are commas: "1,,2" has three, and an empty line has one empty
// field. The fields are views into the line and are valid only as long as its text.
void Split(std::string_view line, Fields &fields) {
    fields.clear();
    for (std::size_t comma; (comma = line.find(',')) != line.npos; line.remove_prefix(comma + 1)) {
        fields.push_back(line.substr(0, comma));
    }
    fields.push_back(line);
}

bool IsBlank(std::string_view text) { return Utils::Trim(text).empty(); }

bool ReadNumber(std::string_view text, double &value) {
    return Utils::ParseDouble(text, value) && std::isfinite(value);
}

bool ReadReceiver(std::string_view number, std::string_view easting, std::string_view northing, std::string_view depth,
                  UkooaRxRecord &receiver) {
    receiver.depth = NoValue;
    // A blank depth is accepted and leaves NoValue, while one with other text that isn't a number
    // refuses the receiver.
    return Utils::ParseInt(number, receiver.receiverNumber) && ReadNumber(easting, receiver.easting) &&
           ReadNumber(northing, receiver.northing) && (IsBlank(depth) || ReadNumber(depth, receiver.depth));
}

class ProcessorP190Decimate final : public P1DecimatorProcessor {
    static constexpr std::size_t GroupWidth = 26;

    /// It comes back as it is: in tenths, within its columns, and not as a northing beyond the equator. The last also
    /// keeps the nines that stand for a dead group.
    static bool SurvivesTheWayBack(const UkooaRxRecord &receiver) {
        // Both limits are exclusive. A value with more than one decimal fails: 505231.45 is 0.05
        // away from its rounded form, far more than 1e-6.
        const auto fits = [](double value, double low, double high) {
            return value > low && value < high && std::abs(value - Utils::RoundToDecimals(value, 1)) < 1e-6;
        };
        // The coordinates have nine columns, which both 9999999.9 and -999999.9 fill exactly.
        return receiver.receiverNumber > 0 && fits(receiver.easting, -1e6, 1e7) &&
               fits(receiver.northing, -1e6, 9999999.85) &&
               (receiver.depth == NoValue || fits(receiver.depth, -10, 1e4));
    }

    bool ReadRecord(std::string_view line) {
        // The record is "R", three groups of 26 and the streamer in column 80, which makes 80
        // characters. The streamer must come back from its digit as the same character, because
        // the way back holds receivers by that digit.
        if (line.size() < 80 || !IsBlank(line.substr(80)) ||
            (line[79] != ' ' && Utils::DigitToChar(Utils::CharToDigit(line[79])) != line[79])) {
            return false;
        }
        receivers_.clear();
        // Ends at the first point where only blanks follow, so one or two receivers are fine. A
        // blank group with a filled one after it still goes to ReadReceiver.
        for (std::string_view rest = line.substr(1, 3 * GroupWidth); !IsBlank(rest); rest.remove_prefix(GroupWidth)) {
            UkooaRxRecord &receiver = receivers_.emplace_back();
            if (!ReadReceiver(rest.substr(0, 4), rest.substr(4, 9), rest.substr(13, 9), rest.substr(22, 4), receiver) ||
                !SurvivesTheWayBack(receiver)) {
                return false;
            }
        }
        return !receivers_.empty();
    }

    bool Convert(std::string_view line, bool continuation, App::StreamWriter &writer) override {
        if (!ReadRecord(line)) {
            return false;
        }
        // Starting from zero makes the first difference of a block the position itself. A copied
        // line leaves previous_ alone, so the next line counts from the last receiver that was
        // converted.
        previous_ = continuation ? previous_ : App::Coord2D();
        compact_ = "R";
        for (const UkooaRxRecord &receiver : receivers_) {
            compact_.append(std::to_string(receiver.receiverNumber)).append(",");
            // After easting 505231.4, a receiver at 505243.9 is written as 12.5.
            compact_.append(Utils::FormatFixed(receiver.easting - previous_.x, 1)).append(",");
            compact_.append(Utils::FormatFixed(receiver.northing - previous_.y, 1)).append(",");
            compact_.append(receiver.depth == NoValue ? "" : Utils::FormatFixed(receiver.depth, 1)).append(",");
            previous_ = {receiver.easting, receiver.northing};
        }
        writer.WriteLine(compact_ += line[79]);
        return true;
    }

    App::Coord2D previous_{};
    std::vector<UkooaRxRecord> receivers_;
    std::string compact_;
};

class ProcessorP190UnDecimate final : public P1DecimatorProcessor {
    bool Convert(std::string_view line, bool continuation, App::StreamWriter &) override {
        Split(line.substr(1), fields_);
        // The last field is the streamer and each receiver takes four: 13 fields make (13 - 1) / 4
        // = 3 receivers, and fewer than 5 fields make none.
        const std::size_t count = std::min<std::size_t>((fields_.size() - 1) / 4, 3);
        // Filled completely before previous_ or held_ changes, so a bad third receiver doesn't
        // leave the first two behind.
        UkooaRxRecord receivers[3];
        for (std::size_t i = 0; i < count; ++i) {
            const std::string_view *field = &fields_[4 * i];
            if (!ReadReceiver(field[0].empty() ? "1" : field[0], field[1], field[2], field[3], receivers[i])) {
                return false;
            }
        }
        if (count == 0) {
            return false;
        }
        previous_ = continuation ? previous_ : App::Coord2D();
        // Receivers are gathered by streamer over all lines of the block; a missing streamer
        // counts as 1.
        auto &ofStreamer = held_[fields_.back().empty() ? 1 : Utils::CharToDigit(fields_.back().front())];
        for (std::size_t i = 0; i < count; ++i) {
            // Rounded, so that a sum of thousands of tenths that is 0 isn't written as "-0.0".
            previous_ = {Utils::RoundToDecimals(previous_.x + receivers[i].easting, 6),
                         Utils::RoundToDecimals(previous_.y + receivers[i].northing, 6)};
            ofStreamer.push_back({receivers[i].receiverNumber, previous_.x, previous_.y, receivers[i].depth});
        }
        return true;
    }

    void Flush(App::StreamWriter &writer) override {
        if (!held_.empty()) {
            // Writes the whole block at once, so the new records needn't be divided as the
            // decimated lines were. Clearing held_ lets Flush be called before every other line
            // without writing anything twice.
            MakeUkooaFileBuilder(UkooaFormat::P190, writer, {})->WriteShotReceivers(held_);
            held_.clear();
        }
    }

    App::Coord2D previous_{};
    UkooaRxRecordsForShot held_;
    Fields fields_;
};

/// Both directions. A blank coordinate stays blank, and the next one counts from the last that was given.
class ProcessorP111 final : public P1DecimatorProcessor {
  public:
    explicit ProcessorP111(DecimatorMode mode) : mode_(mode) {}

  private:
    // Fields from 0.
    static constexpr std::size_t FirstEasting = 12;
    // Fields 12 and 13 have the first position and stay as they are. The pairs to convert are 28
    // and 29, 38 and 39, and so on.
    static constexpr std::size_t SecondEasting = 28;
    static constexpr std::size_t FieldsPerReceiver = 10;
    static constexpr std::size_t FewestFields = 26;

    bool Convert(std::string_view line, bool, App::StreamWriter &writer) override {
        Split(line, fields_);
        if (fields_.size() < FewestFields) {
            return false;
        }
        double previous[2] = {};
        // Starts anew with each record and only grows within it. After 505231.41, an easting of
        // 505243.9 becomes 12.49, with two decimals; with one it would be 12.5, and the sum would
        // be off.
        decimals_ = 1;
        Read(fields_[FirstEasting], previous[0]);
        Read(fields_[FirstEasting + 1], previous[1]);
        converted_.clear();
        for (std::size_t i = 0; i < fields_.size(); ++i) {
            // FieldsPerReceiver itself means "no coordinate" here, as a remainder can't reach it.
            // Only 0 and 1 may get to previous[axis], which has two elements.
            const std::size_t axis = i < SecondEasting ? FieldsPerReceiver : (i - SecondEasting) % FieldsPerReceiver;
            // An easting in the very last field has no northing after it, and is copied as text.
            const bool isCoordinate = axis == 1 || (axis == 0 && i + 1 < fields_.size());
            if (double value = 0; isCoordinate && Read(fields_[i], value)) {
                AddCoordinate(value, previous[axis]);
            } else {
                converted_ += fields_[i];
            }
            converted_ += ',';
        }
        // Takes away the comma after the last field, so the record keeps its number of fields.
        converted_.pop_back();
        writer.WriteLine(converted_);
        return true;
    }

    /// No coordinate loses a decimal to one before it that has fewer.
    bool Read(std::string_view text, double &value) {
        if (!ReadNumber(text, value)) {
            return false;
        }
        decimals_ = std::max(decimals_, Utils::CountDecimalsInText(Utils::Trim(text)));
        return true;
    }

    void AddCoordinate(double value, double &previous) {
        if (mode_ == DecimatorMode::Decimate) {
            converted_ += Utils::FormatFixed(value - previous, decimals_);
            // When decimating, the values read are positions and the last one replaces previous;
            // when undecimating they are differences, and previous is the running sum.
            previous = value;
        } else {
            previous += value;
            converted_ += Utils::PadText(Utils::FormatFixed(previous, decimals_), 9, true);
        }
    }

    const DecimatorMode mode_;
    int decimals_ = 1;
    Fields fields_;
    std::string converted_;
};

} // namespace

void P1DecimatorProcessor::ProcessReceiverLine(std::string_view line, bool continuation, App::StreamWriter &writer) {
    if (!Convert(line, continuation, writer)) {
        // Keeps the order of the lines: receivers held from earlier ones go out before the copy.
        Flush(writer);
        writer.WriteLine(line);
        ++copiedLines_;
    }
}

// P1/90 has a class for each direction, since only the way back holds receivers; P1/11 has one
// class that is told the mode.
std::unique_ptr<P1DecimatorProcessor> MakeDecimatorProcessor(DataFormat format, DecimatorMode mode) {
    if (format == DataFormat::P111) {
        return std::make_unique<ProcessorP111>(mode);
    }
    if (format != DataFormat::P190) {
        return nullptr;
    }
    if (mode == DecimatorMode::Decimate) {
        return std::make_unique<ProcessorP190Decimate>();
    }
    return std::make_unique<ProcessorP190UnDecimate>();
}

} // namespace Domain
