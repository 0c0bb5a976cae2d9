/*
 * Turns a binary or text NTv2 file into the sub files of an `NTv2GridFile`, and raises an
 * `NTv2Exception` as soon as something doesn't fit. Both ways run alike: the overview header gives
 * the unit of the angles, which has to be known before a grid's header can be turned into degrees,
 * and that header gives the number of nodes behind it. The grids are linked once all headers are
 * read, because the vector moves its elements while it grows. A binary file is first scanned for
 * headers alone, then cut to the wanted region, and only then are shifts loaded, so nodes that
 * were cut away cost no memory.
 */
#include "epsg/transformations/ntv2_binary_file.h"
#include "epsg/transformations/ntv2_records.h"
#include "foundation/files/file_utils.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string_view>

namespace Domain::EPSG {

namespace {

constexpr int RecordsPerHeader = 11;

[[noreturn]] void Fail(NTv2Code code) { throw NTv2Exception{code}; }

void Require(bool condition, NTv2Code code) {
    if (!condition) {
        Fail(code);
    }
}

/// Reads the headers of a binary file one record after the other.
class HeaderReader {
  public:
    /// The first record tells the byte order, and whether integers are padded to 8 bytes.
    explicit HeaderReader(NTv2BinaryFile &file) : file_(file) {
        // The second value is the padding of the first integer or, without padding, the start of
        // the next record's name, which is text and so not 0. `position_` stays 0, so `Read` takes
        // the whole record again.
        std::array<std::int32_t, 2> values{};
        Require(file_.Read(8, std::span<std::int32_t>(values)), NTv2Code::IOError);
        if (values[0] != RecordsPerHeader) {
            // The two values were read before the flag was set and have to be swapped by hand. An
            // 11 in the other byte order arrives as 0x0B000000; what isn't 11 after swapping
            // either is refused.
            file_.SetSwapped(true);
            SwapBytes(std::span<std::int32_t>(values));
        }
        Require(values[0] == RecordsPerHeader, NTv2Code::InvalidNumOrec);
        isPadded_ = values[1] == 0;
    }

    // The place of a record decides how its value is read. The name is stored as it was found and
    // not compared with the expected one, so a misspelt name doesn't stop the opening.
    void Read(const std::array<NTv2RecordType, 11> &types, NTv2Header &header) {
        for (std::size_t i = 0; i < types.size(); ++i) {
            NTv2Record &record = header[i];
            record.name.resize(8);
            Take(std::span(record.name));
            switch (types[i].kind) {
            case NTv2RecordKind::Text:
                record.text.resize(8);
                Take(std::span(record.text));
                break;
            case NTv2RecordKind::Real:
                Take(std::span(&record.number, 1));
                break;
            case NTv2RecordKind::Integer:
                std::int32_t value = 0;
                Take(std::span(&value, 1));
                record.number = value;
                // A padded integer record has 8 + 4 + 4 = 16 bytes, as the others have, an
                // unpadded one 12. A wrong step here would shift all records and nodes behind it.
                Skip(isPadded_ ? 4 : 0);
                break;
            }
        }
    }

    std::int64_t GetPosition() const { return position_; }
    // Moves the place without looking at the size of the file, so it may end up behind the last
    // byte; `LoadShifts` checks that the nodes are there.
    void Skip(std::int64_t bytes) { position_ += bytes; }

  private:
    template <class Value> void Take(std::span<Value> values) {
        Require(file_.Read(position_, values), NTv2Code::IOError);
        Skip(static_cast<std::int64_t>(values.size_bytes()));
    }

    NTv2BinaryFile &file_;
    std::int64_t position_ = 0;
    bool isPadded_ = true;
};

/// Hands out the lines of a text file that hold something, without comments.
class LineReader {
  public:
    // The lines handed out are views into this text, which has to outlive the reader and them.
    explicit LineReader(std::string_view text) : rest_(text) {}

    std::string_view Next() {
        std::string_view line;
        while (line.empty()) {
            // Empty lines and mere comments keep the loop going, so a file that has nothing else
            // left ends here too.
            Require(!rest_.empty(), NTv2Code::UnexpectedEof);
            // A last line without a line feed reaches to the end of the text; `remove_prefix` is
            // limited for the same reason.
            const std::size_t end = std::min(rest_.find('\n'), rest_.size());
            line = rest_.substr(0, end);
            line = Utils::Trim(line.substr(0, line.find('#')));
            rest_.remove_prefix(std::min(end + 1, rest_.size()));
        }
        return line;
    }

  private:
    std::string_view rest_;
};

std::string_view WithoutQuotes(std::string_view field) {
    // The size is checked so that a lone quotation mark, which is its own front and back, stays as
    // it is.
    const bool isQuoted =
        field.size() > 1 && field.front() == field.back() && (field.front() == '"' || field.front() == '\'');
    return isQuoted ? field.substr(1, field.size() - 2) : field;
}

/// Cuts the first field off the line.
std::string_view TakeField(std::string_view &line) {
    constexpr std::string_view Blanks = " \t\r\v\f";
    std::size_t end = 0;
    // Blanks inside double quotes belong to the field. The line has to start with the field
    // itself, or the result is empty; `Next` and the trimming below see to that.
    for (bool isQuoted = false; end < line.size() && (isQuoted || Blanks.find(line[end]) == std::string_view::npos);
         ++end) {
        isQuoted ^= line[end] == '"';
    }
    const std::string_view field = line.substr(0, end);
    line = Utils::Trim(line.substr(end));
    return WithoutQuotes(field);
}

// Longer texts are cut and shorter ones filled with blanks, so that they compare equal to those of
// a binary file: "NONE" becomes "NONE    ".
std::string EightCharacters(std::string_view text) {
    std::string result(text.substr(0, 8));
    result.resize(8, ' ');
    return result;
}

void ReadHeader(LineReader &lines, const std::array<NTv2RecordType, 11> &types, NTv2Header &header) {
    for (std::size_t i = 0; i < types.size(); ++i) {
        std::string_view line = lines.Next();
        header[i].name = EightCharacters(TakeField(line));
        // The value is all that follows the name, not just the next field, so a text with blanks
        // in it needs no quotes.
        const std::string_view value = WithoutQuotes(line);
        if (types[i].kind == NTv2RecordKind::Text) {
            header[i].text = EightCharacters(value);
        } else {
            Require(Utils::ParseDouble(value, header[i].number), NTv2Code::InvalidLine);
        }
    }
}

void ReadNode(std::string_view line, double degreesPerUnit, NTv2Shift &shift, NTv2Shift &accuracy) {
    std::array<double, 4> values{};
    std::size_t count = 0;
    while (!line.empty()) {
        // The count is checked first: a fifth number is refused before it could be written behind
        // the array.
        Require(count < values.size() && Utils::ParseDouble(TakeField(line), values[count]), NTv2Code::InvalidLine);
        ++count;
    }
    Require(count == 2 || count == 4, NTv2Code::InvalidLine); // accuracies may be missing
    Require(IsNTv2Shift(values[0], values[1], degreesPerUnit), NTv2Code::InvalidShift);
    // Converting a double beyond the range of float is undefined. The comparison also fails for
    // NaN. Missing accuracies are 0 here and pass.
    const auto fitsFloat = [](double value) { return std::abs(value) <= std::numeric_limits<float>::max(); };
    Require(fitsFloat(values[2]) && fitsFloat(values[3]), NTv2Code::InvalidLine);
    shift = {static_cast<float>(values[0]), static_cast<float>(values[1])};
    accuracy = {static_cast<float>(values[2]), static_cast<float>(values[3])};
}

// Rounding absorbs the small errors of decimal spacings, and one is added because both edges have
// nodes: 2 degrees in steps of 0.5 give 5. Saturation keeps an absurd quotient within int.
int CountNodes(double length, double spacing) { return Utils::SaturatedToInt(std::round(length / spacing) + 1); }

} // namespace

std::string NormaliseNTv2Name(std::string_view name, bool strict) {
    std::string result;
    for (const char character : name.substr(0, 8)) {
        const bool isLetter = (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
        // As signed char, bytes from 0x80 on are negative, so they end the name just as control
        // characters do. A strict name also ends at a digit: "Seconds1" becomes "SECONDS ".
        if (static_cast<signed char>(character) < ' ' ||
            (strict && !isLetter && character != ' ' && character != '_')) {
            break;
        }
        result += character;
    }
    result.resize(8, ' ');
    return strict ? Utils::UpperCase(result) : result;
}

void NTv2GridFile::TakeOverview() {
    Require(overview_[OverviewRecord::NumOrec].number == RecordsPerHeader, NTv2Code::InvalidNumOrec);
    Require(overview_[OverviewRecord::NumSrec].number == RecordsPerHeader, NTv2Code::InvalidNumSrec);
    Require(overview_[OverviewRecord::NumFile].number > 0, NTv2Code::InvalidNumFile);
    // A reference, so the header keeps the normalised unit as well.
    std::string &unit = overview_[OverviewRecord::GSType].text;
    unit = NormaliseNTv2Name(unit, true);
    if (unit == "SECONDS ") {
        degreesPerUnit_ = 1. / 3600;
    } else if (unit == "MINUTES ") {
        degreesPerUnit_ = 1. / 60;
    } else if (unit == "DEGREES ") {
        degreesPerUnit_ = 1;
    } else {
        Fail(NTv2Code::InvalidGSType);
    }
}

void NTv2GridFile::TakeHeader(NTv2SubFile &subFile) const {
    const NTv2Header &header = subFile.header;
    const auto degrees = [&](int record) { return header[record].number * degreesPerUnit_; };
    // Counts on the caller having just appended this sub file to `subFiles_`.
    subFile.index = static_cast<int>(subFiles_.size()) - 1;
    subFile.name = NormaliseNTv2Name(header[SubFileRecord::SubName].text, false);
    subFile.parentName = NormaliseNTv2Name(header[SubFileRecord::Parent].text, false);
    // The file counts longitudes positive west, hence the signs: in seconds, W_LONG 36000 and
    // E_LONG 18000 become west -10 and east -5.
    subFile.region = {-degrees(SubFileRecord::WLong), degrees(SubFileRecord::SLat), -degrees(SubFileRecord::ELong),
                      degrees(SubFileRecord::NLat)};
    subFile.latitudeSpacing = degrees(SubFileRecord::LatInc);
    subFile.longitudeSpacing = degrees(SubFileRecord::LongInc);

    // Nothing is taken on trust: a count that doesn't fit would lead beyond the nodes.
    const auto &[west, south, east, north] = subFile.region;
    const double count = header[SubFileRecord::GSCount].number;
    // The conditions here state what must hold, so that a NaN, for which comparisons are false, is
    // refused too.
    Require(count > 0, NTv2Code::InvalidGSCount);
    Require(south < north, NTv2Code::LatMinAboveLatMax);
    Require(west < east, NTv2Code::LonMinAboveLonMax);
    Require(subFile.latitudeSpacing > 0 && subFile.longitudeSpacing > 0, NTv2Code::InvalidDelta);
    subFile.rows = CountNodes(north - south, subFile.latitudeSpacing);
    subFile.columns = subFile.fileColumns = CountNodes(east - west, subFile.longitudeSpacing);
    // Two rows and columns are the least that enclose a cell. The product is taken as double
    // because it could overflow an int: 5 rows of 3 columns need a GS_COUNT of 15.
    Require(subFile.rows > 1 && subFile.columns > 1 && static_cast<double>(subFile.rows) * subFile.columns == count,
            NTv2Code::InvalidGSCount);
}

void NTv2GridFile::ReadBinary(const OpenOptions &options) {
    file_ = std::make_unique<NTv2BinaryFile>(path_);
    Require(file_->IsOpen(), NTv2Code::CannotOpen);
    HeaderReader reader(*file_);
    reader.Read(NTv2OverviewRecords, overview_);
    TakeOverview();
    isSwapped_ = file_->IsSwapped();
    // Nothing is reserved for the promised number of grids: if it is too high, reading the next
    // header fails instead.
    while (static_cast<double>(subFiles_.size()) < overview_[OverviewRecord::NumFile].number) {
        NTv2SubFile &subFile = subFiles_.emplace_back();
        reader.Read(NTv2SubFileRecords, subFile.header);
        TakeHeader(subFile);
        subFile.firstNode = reader.GetPosition();
        reader.Skip(static_cast<std::int64_t>(subFile.rows) * subFile.columns * NTv2RecordSize);
    }
    // `Clip` needs the parents for its steps and the children for switching off whole branches, so
    // linking comes first.
    Link();
    if (options.region) {
        Clip(*options.region);
    }
    if (options.loadNow) {
        for (NTv2SubFile &subFile : subFiles_) {
            if (subFile.active) {
                LoadShifts(subFile);
            }
        }
        // Without `loadNow` the file stays open and the shifts stay empty.
        file_.reset();
    }
}

void NTv2GridFile::LoadShifts(NTv2SubFile &subFile) const {
    // Rows are as far apart as in the file, though fewer columns may be read. With 100 columns in
    // the file, 40 wanted and 3 rows, the rows start 1600 bytes apart and the last one ends 3840
    // bytes behind the first node.
    const std::int64_t rowSize = static_cast<std::int64_t>(subFile.fileColumns) * NTv2RecordSize;
    const std::int64_t lastRow = subFile.firstNode + (subFile.rows - 1) * rowSize;
    const std::int64_t end = lastRow + static_cast<std::int64_t>(subFile.columns) * NTv2RecordSize;
    Require(end <= file_->GetSize(), NTv2Code::IOError); // before memory is taken for nodes that aren't there
    const std::size_t count = static_cast<std::size_t>(subFile.rows) * subFile.columns;
    subFile.shifts.reserve(count);
    subFile.accuracies.reserve(keepOriginals_ ? count : 0);
    // One row of nodes, each with two shifts and then two accuracies. The accuracies are read in
    // any case, as they lie between the shifts.
    std::vector<float> numbers(4 * static_cast<std::size_t>(subFile.columns));
    for (int row = 0; row < subFile.rows; ++row) {
        Require(file_->Read(subFile.firstNode + row * rowSize, std::span(numbers)), NTv2Code::IOError);
        for (std::size_t i = 0; i < numbers.size(); i += 4) {
            Require(IsNTv2Shift(numbers[i], numbers[i + 1], degreesPerUnit_), NTv2Code::InvalidShift);
            subFile.shifts.push_back({numbers[i], numbers[i + 1]});
            if (keepOriginals_) {
                subFile.accuracies.push_back({numbers[i + 2], numbers[i + 3]});
            }
        }
    }
}

void NTv2GridFile::ReadText() {
    std::string text;
    Require(Utils::ReadWholeFile(path_, text), NTv2Code::CannotOpen);
    LineReader lines(text);
    ReadHeader(lines, NTv2OverviewRecords, overview_);
    TakeOverview();
    while (static_cast<double>(subFiles_.size()) < overview_[OverviewRecord::NumFile].number) {
        NTv2SubFile &subFile = subFiles_.emplace_back();
        ReadHeader(lines, NTv2SubFileRecords, subFile.header);
        TakeHeader(subFile);
        const std::size_t count = static_cast<std::size_t>(subFile.rows) * subFile.columns;
        // Memory grows with the lines that are really there; a count that is too high ends in
        // `UnexpectedEof`.
        for (std::size_t node = 0; node < count; ++node) {
            NTv2Shift accuracy;
            ReadNode(lines.Next(), degreesPerUnit_, subFile.shifts.emplace_back(), accuracy);
            if (keepOriginals_) {
                subFile.accuracies.push_back(accuracy);
            }
        }
    }
    Link();
}

/// Cuts whole cells of the parent grids away, so that the edges of a grid stay on the lines of its parent.
void NTv2GridFile::Clip(const NTv2Region &wanted) {
    // A region without width or height means no clipping: all grids stay whole.
    if (NTv2Equal(wanted.west, wanted.east) || NTv2Equal(wanted.south, wanted.north)) {
        return;
    }
    // A lambda can't name itself, so it is handed to itself for the recursion. Finer grids go with
    // the one that holds them.
    const auto deactivate = [](auto &&self, NTv2SubFile &subFile) -> void {
        subFile.active = false;
        for (NTv2SubFile *const child : subFile.children) {
            self(self, *child);
        }
    };
    for (NTv2SubFile &subFile : subFiles_) {
        if (!subFile.active) {
            continue;
        }
        auto &[west, south, east, north] = subFile.region;
        // Grids that merely touch the region at an edge count as outside.
        if (!NTv2Less(wanted.west, east) || !NTv2Less(west, wanted.east) || !NTv2Less(wanted.south, north) ||
            !NTv2Less(south, wanted.north)) {
            deactivate(deactivate, subFile);
            continue;
        }
        const NTv2SubFile &steps = subFile.parent ? *subFile.parent : subFile;
        // Own cells between two grid lines of the parent, times the lines that fit into a surplus.
        const auto cut = [](double surplus, double spacing, double step) {
            // Rounding down leaves the grid covering the wanted region. With own spacing 0.25,
            // parent spacing 1 and a surplus of 2.6, 4 * 2 = 8 cells go, which is 2 degrees; the
            // other 0.6 stays. A grid without a parent steps by its own cells.
            return surplus > 0 ? Utils::SaturatedToInt(std::round(step / spacing) * std::floor(surplus / step)) : 0;
        };
        const int atWest = cut(wanted.west - west, subFile.longitudeSpacing, steps.longitudeSpacing);
        const int atEast = cut(east - wanted.east, subFile.longitudeSpacing, steps.longitudeSpacing);
        const int atSouth = cut(wanted.south - south, subFile.latitudeSpacing, steps.latitudeSpacing);
        const int atNorth = cut(north - wanted.north, subFile.latitudeSpacing, steps.latitudeSpacing);
        subFile.rows -= atSouth + atNorth;
        subFile.columns -= atWest + atEast;
        if (subFile.rows < 2 || subFile.columns < 2) {
            deactivate(deactivate, subFile);
            continue;
        }
        west += atWest * subFile.longitudeSpacing;
        east -= atEast * subFile.longitudeSpacing;
        south += atSouth * subFile.latitudeSpacing;
        north -= atNorth * subFile.latitudeSpacing;
        // The first node is the south-eastern one, so cuts in the south and east move it, while
        // those in the north and west only shorten the grid. 2 rows of 100 file columns and 3
        // columns in the east skip 203 nodes, or 3248 bytes. `fileColumns` must stay as it was.
        subFile.firstNode += (static_cast<std::int64_t>(atSouth) * subFile.fileColumns + atEast) * NTv2RecordSize;
        // The header follows the cut grid, back in the file's unit and positive west.
        subFile.header[SubFileRecord::WLong].number = -west / degreesPerUnit_;
        subFile.header[SubFileRecord::ELong].number = -east / degreesPerUnit_;
        subFile.header[SubFileRecord::SLat].number = south / degreesPerUnit_;
        subFile.header[SubFileRecord::NLat].number = north / degreesPerUnit_;
        subFile.header[SubFileRecord::GSCount].number = static_cast<double>(subFile.rows) * subFile.columns;
    }
    const auto active = std::ranges::count_if(subFiles_, &NTv2SubFile::active);
    // Inactive grids remain in `subFiles_`, so from here on this number can be smaller than the
    // size of the vector.
    overview_[OverviewRecord::NumFile].number = static_cast<double>(active);
    Require(active > 0, NTv2Code::InvalidExtent);
    Link();
}

} // namespace Domain::EPSG
