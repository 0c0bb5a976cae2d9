/*
 * Fills the summary of a P1/11 file from its header, its first shot and, on request, its last
 * 10,000,000 bytes. One loop reads both kinds of lines: header lines go into maps by number or
 * record type, and data lines look up their time system and axis order there, so a definition has
 * to stand before the data that uses it. Lines that cannot be read are skipped, and without one
 * good data line the summary keeps its defaults for shots and times.
 */
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "p1/edit/p111_line.h"
#include "p1/files/p1_file_scans.h"
#include "p1/lines/p1_line.h"
#include "p1/p111/p111_line_decoder.h"
#include "p1/p111/trs_summary.h"
#include "px11/mapping/axis_order.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

namespace {

constexpr std::int64_t SearchLimit = 64 * 1024 * 1024; ///< for the first shot
constexpr std::int64_t TailSize = 10'000'000;          ///< read for the last shot
constexpr std::size_t PositionSize = 200;              ///< what matters of a data line lies within

/// Reads the few fields that file lists show. File lists scan every file, so the record layer is left out.
class P111DetailsScan {
  public:
    P111DetailsScan(App::IStreamSource &source, P1FileDetails &details) : source_(source), details_(details) {}
    void Run(bool readToEnd);

  private:
    /// The fields of a line; they count from 1, as the format's description has them.
    class Fields {
      public:
        explicit Fields(std::string_view line) : texts_(Utils::SplitCommaList(line, true)) {}
        std::size_t Count() const { return texts_.size(); }
        // `number` runs from 1 to `Count()`; it is not checked, so callers make sure of the count
        // first.
        const std::string &Text(std::size_t number) const { return texts_[number - 1]; }
        int Integer(std::size_t number) const { return Utils::TextToIntDef(Text(number), 0); }
        double Number(std::size_t number) const { return Utils::TextToFloatDef(Text(number), 0); }

      private:
        std::vector<std::string> texts_;
    };

    void ReadHeaderLine(std::string_view line);
    void ReadTimeSystem(const Fields &fields);
    bool ReadDataLine(std::int64_t limit, Fields &fields);
    void TakePosition(const Fields &fields, double &easting, double &northing) const;
    App::DateTime TimeOf(const Fields &fields) const;

    App::IStreamSource &source_;
    P1FileDetails &details_;
    std::map<int, int> unitTypes_;
    std::map<int, TRSSummary> timeSystems_;
    std::map<int, int> positionTimeSystems_; ///< by record type
    std::map<int, int> receiverTimeSystems_;
    std::map<int, int> positionCRSs_;
    std::map<int, int> horizontalCRSs_; ///< of compound CRSs
    bool hasPosition_ = false;          ///< one that can be read
    std::set<int> northFirstCRSs_;      ///< whose first coordinate is the northing
};

void P111DetailsScan::Run(bool readToEnd) {
    Fields fields("");
    std::optional<int> sp; // of the position that was taken last
    if (!ReadDataLine(SearchLimit, fields)) {
        return;
    }
    details_.lineName = fields.Text(3);
    details_.firstSP = Utils::SaturatedToInt(fields.Number(5));
    details_.firstTime.SetDateTime(TimeOf(fields));
    details_.lastTime = details_.firstTime;
    // A shot may begin with its source.
    bool isFirstShot = true;
    // Goes on to the first P1 line of the same shot; a blank SP counts as the same. After another
    // record with SP 1001, a P1 line with 1001 gives the first position, but any line with 1002
    // ends the search without one.
    while (fields.Text(1) != "P1" && isFirstShot && ReadDataLine(SearchLimit, fields)) {
        isFirstShot = fields.Text(5).empty() || Utils::SaturatedToInt(fields.Number(5)) == details_.firstSP;
    }
    if (fields.Text(1) == "P1" && isFirstShot) {
        TakePosition(fields, details_.firstEasting, details_.firstNorthing);
        details_.hasFirstPosition = true;
        // Remembered so that the first shot is not taken as the last one again: a file with a
        // single shot gets no last position.
        sp = details_.firstSP;
    }
    if (!readToEnd) {
        return;
    }
    // A file of 25,000,000 bytes goes on at 15,000,000. In one shorter than the tail the
    // difference is negative, and reading goes on from here, never backwards.
    if (source_.Position() < source_.Size() - TailSize) {
        std::string_view line;
        source_.Seek(source_.Size() - TailSize);
        source_.ReadPreviousLineView(line); // to the start of a line
    }
    details_.lastSP = details_.firstSP;
    while (ReadDataLine(source_.Size(), fields)) {
        if (!fields.Text(5).empty()) {
            details_.lastSP = Utils::SaturatedToInt(fields.Number(5));
        }
        details_.lastTime.SetDateTime(TimeOf(fields));
        // Only the first P1 line of a shot is taken, while SP and time follow every line returned.
        if (fields.Text(1) == "P1" && sp != details_.lastSP) {
            TakePosition(fields, details_.lastEasting, details_.lastNorthing);
            details_.hasLastPosition = true;
            sp = details_.lastSP;
        }
    }
}

/// The next one that is long enough; false at the end.
bool P111DetailsScan::ReadDataLine(std::int64_t limit, Fields &fields) {
    // Coordinates stand in fields 13 and 14, so callers may use any field up to 14 without a test.
    constexpr std::size_t FewestFields = 14;
    std::string_view line;
    while (source_.Position() < limit && source_.ReadLineView(line)) {
        if (!IsP111DataLine(line)) {
            ReadHeaderLine(line);
            continue;
        }
        // Stays true only while data lines have appeared and none could be read; one good line
        // clears it for the whole scan.
        details_.hasBrokenPositionsOnly = !hasPosition_;
        if (!HeadOfP111Line(line).isReadable) {
            continue;
        }
        // The last line of the file may be cut short, so it is checked whole even when it is a
        // receiver line.
        if (line[0] != 'R' || source_.IsEof()) { // receivers are long, and give no more than their shot
            P111Line whole;
            whole.Assign(line);
            if (IsBroken(whole)) {
                continue;
            }
        }
        // `Fields` holds strings of its own, so the result outlives the view of the line.
        Fields found(line.substr(0, PositionSize));
        if (found.Count() >= FewestFields) {
            fields = std::move(found);
            details_.hasBrokenPositionsOnly = false;
            hasPosition_ = true;
            return true;
        }
    }
    return false;
}

void P111DetailsScan::ReadHeaderLine(std::string_view line) {
    const auto is = [line](std::string_view identifier) { return line.starts_with(identifier); };
    if (!is("OGP,") && !is("IOGP,") && !is("HC,1,") && !is("H1,")) {
        return;
    }
    const Fields fields(line);
    const auto has = [&](std::string_view identifier, std::size_t count) {
        return is(identifier) && fields.Count() >= count;
    };
    if ((has("OGP,", 4) || has("IOGP,", 4)) && !fields.Text(4).empty()) {
        details_.revision = Px11VersionToRevision(fields.Number(4));
    } else if (has("HC,1,1,0,", 10)) {
        unitTypes_[fields.Integer(6)] = fields.Integer(9);
    } else if (has("HC,1,2,0,", 12)) {
        ReadTimeSystem(fields);
    } else if (has("HC,1,4,1,", 7)) {
        horizontalCRSs_[fields.Integer(6)] = fields.Integer(7);
    } else if (has("HC,1,6,1,", 10) && fields.Integer(7) == 1 && PointsNorth(fields.Text(9), fields.Text(10))) {
        northFirstCRSs_.insert(fields.Integer(6));
    } else if (has("H1,0,2,0,", 8) && fields.Text(6) == "8") {
        details_.sequenceNumber = fields.Integer(7);
    } else if (has("H1,1,0,0,", 11)) {
        positionCRSs_[fields.Integer(6)] = fields.Integer(7);
        positionTimeSystems_[fields.Integer(6)] = fields.Integer(10);
    } else if (has("H1,2,0,0,", 12)) {
        receiverTimeSystems_[fields.Integer(6)] = fields.Integer(11);
    }
}

// The unit has to be defined before: its type is looked up at once, and an unknown unit counts as
// type 0. A number defined twice keeps the later definition.
void P111DetailsScan::ReadTimeSystem(const Fields &fields) {
    TRSSummary &system = timeSystems_[fields.Integer(6)];
    system.type = Px11::VariantDataType(unitTypes_[fields.Integer(12)]);
    system.referenceDate = {};
    const std::vector<std::string> date = Utils::SplitString(fields.Text(11), ':', true);
    // "2020:03:15" gives 15 March 2020; with other than three parts, or another number in field
    // 10, the date stays empty.
    if (fields.Integer(10) == 1 && date.size() == 3) {
        system.referenceDate = App::DateTime::Encode(Utils::TextToIntDef(date[0], 0), Utils::TextToIntDef(date[1], 0),
                                                     Utils::TextToIntDef(date[2], 0));
    }
}

void P111DetailsScan::TakePosition(const Fields &fields, double &easting, double &northing) const {
    const auto find = [](const std::map<int, int> &numbers, int key, int valueOfNone) {
        const auto found = numbers.find(key);
        return found == numbers.end() ? valueOfNone : found->second;
    };
    const int crs = find(positionCRSs_, fields.Integer(11), 0);
    // A compound CRS has its axes under its horizontal part: with `horizontalCRSs_` leading from 3
    // to 2, CRS 3 looks for 2 in the set. Another CRS stands for itself.
    const bool northFirst = northFirstCRSs_.contains(find(horizontalCRSs_, crs, crs));
    easting = fields.Number(northFirst ? 14 : 13);
    northing = fields.Number(northFirst ? 13 : 14);
}

// Takes three steps: field 11 names the record type, that gives the time system, and the system
// reads field 8. A gap in the first two gives an empty time.
App::DateTime P111DetailsScan::TimeOf(const Fields &fields) const {
    const auto &systems = fields.Text(1) == "R1" ? receiverTimeSystems_ : positionTimeSystems_;
    const auto number = systems.find(fields.Integer(11));
    const auto system = number == systems.end() ? timeSystems_.end() : timeSystems_.find(number->second);
    return system == timeSystems_.end() ? App::DateTime() : system->second.Read(fields.Text(8)).time;
}

} // namespace

void P1FileP111::ScanDetails(App::IStreamSource &source) { P111DetailsScan(source, details_).Run(readToEnd_); }

} // namespace Domain
