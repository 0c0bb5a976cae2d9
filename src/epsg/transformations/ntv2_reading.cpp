#include "epsg/transformations/ntv2_binary_file.h"
#include "epsg/transformations/ntv2_records.h"
#include "foundation/file_utils.h"
#include "foundation/number_text.h"
#include "foundation/string_utils.h"

#include <algorithm>
#include <cmath>
#include <string_view>

namespace Domain::EPSG {

namespace {

constexpr int RecordsPerHeader = 11;

/// Reads the headers of a binary file one record after the other.
class HeaderReader {
  public:
    explicit HeaderReader(NTv2BinaryFile &file) : file_(file) {}

    /// The first record tells the byte order, and whether integers are padded to 8 bytes.
    NTv2Code DetectLayout() {
        std::array<std::int32_t, 2> values{};
        if (!file_.Read(8, std::span<std::int32_t>(values))) {
            return NTv2Code::IOError;
        }
        if (values[0] != RecordsPerHeader) {
            file_.SetSwapped(true);
            SwapBytes(std::span<std::int32_t>(values));
        }
        isPadded_ = values[1] == 0;
        return values[0] == RecordsPerHeader ? NTv2Code::Ok : NTv2Code::InvalidNumOrec;
    }

    bool Read(const std::array<NTv2RecordType, 11> &types, NTv2Header &header) {
        for (std::size_t i = 0; i < types.size(); ++i) {
            if (!Read(types[i].kind, header[i])) {
                return false;
            }
        }
        return true;
    }

    std::int64_t GetPosition() const { return position_; }
    void Skip(std::int64_t bytes) { position_ += bytes; }

  private:
    bool Read(NTv2RecordKind kind, NTv2Record &record) {
        record.name.resize(8);
        if (!Take(std::span(record.name))) {
            return false;
        }
        switch (kind) {
        case NTv2RecordKind::Text:
            record.text.resize(8);
            return Take(std::span(record.text));
        case NTv2RecordKind::Real:
            return Take(std::span(&record.number, 1));
        case NTv2RecordKind::Integer:
            break;
        }
        std::int32_t value = 0;
        if (!Take(std::span(&value, 1))) {
            return false;
        }
        record.number = value;
        position_ += isPadded_ ? 4 : 0;
        return true;
    }

    template <class Value> bool Take(std::span<Value> values) {
        const bool isRead = file_.Read(position_, values);
        position_ += static_cast<std::int64_t>(values.size_bytes());
        return isRead;
    }

    NTv2BinaryFile &file_;
    std::int64_t position_ = 0;
    bool isPadded_ = true;
};

/// Hands out the lines of a text file that hold something, without comments.
class LineReader {
  public:
    explicit LineReader(std::string_view text) : rest_(text) {}

    bool Next(std::string_view &line) {
        while (!rest_.empty()) {
            const std::size_t end = std::min(rest_.find('\n'), rest_.size());
            line = rest_.substr(0, end);
            rest_.remove_prefix(std::min(end + 1, rest_.size()));
            line = Utils::Trim(line.substr(0, line.find('#')));
            if (!line.empty()) {
                return true;
            }
        }
        return false;
    }

    std::size_t GetRestSize() const { return rest_.size(); }

  private:
    std::string_view rest_;
};

std::string_view WithoutQuotes(std::string_view field) {
    const bool isQuoted =
        field.size() > 1 && field.front() == field.back() && (field.front() == '"' || field.front() == '\'');
    return isQuoted ? field.substr(1, field.size() - 2) : field;
}

/// Cuts the first field off the line.
std::string_view TakeField(std::string_view &line) {
    constexpr std::string_view Blanks = " \t\r\v\f";
    std::size_t end = 0;
    for (bool isQuoted = false; end < line.size() && (isQuoted || Blanks.find(line[end]) == std::string_view::npos);
         ++end) {
        isQuoted ^= line[end] == '"';
    }
    const std::string_view field = line.substr(0, end);
    line = Utils::Trim(line.substr(end));
    return WithoutQuotes(field);
}

std::string EightCharacters(std::string_view text) {
    std::string result(text.substr(0, 8));
    result.resize(8, ' ');
    return result;
}

NTv2Code ReadHeader(LineReader &lines, const std::array<NTv2RecordType, 11> &types, NTv2Header &header) {
    for (std::size_t i = 0; i < types.size(); ++i) {
        std::string_view line;
        if (!lines.Next(line)) {
            return NTv2Code::UnexpectedEof;
        }
        header[i].name = EightCharacters(TakeField(line));
        const std::string_view value = WithoutQuotes(line);
        if (types[i].kind == NTv2RecordKind::Text) {
            header[i].text = EightCharacters(value);
        } else if (!Utils::ParseDouble(value, header[i].number)) {
            return NTv2Code::InvalidLine;
        }
    }
    return NTv2Code::Ok;
}

NTv2Code ReadNode(std::string_view line, NTv2Shift &shift, NTv2Shift &accuracy) {
    std::array<double, 4> values{};
    std::size_t count = 0;
    while (!line.empty()) {
        if (count == values.size() || !Utils::ParseDouble(TakeField(line), values[count++])) {
            return NTv2Code::InvalidLine;
        }
    }
    shift = {static_cast<float>(values[0]), static_cast<float>(values[1])};
    accuracy = {static_cast<float>(values[2]), static_cast<float>(values[3])};
    return count == 2 || count == 4 ? NTv2Code::Ok : NTv2Code::InvalidLine;
}

int CountNodes(double length, double spacing) { return Utils::SaturatedToInt(std::round(length / spacing) + 1); }

} // namespace

std::string NormaliseNTv2Name(std::string_view name, bool strict) {
    std::string result;
    for (const char character : name.substr(0, 8)) {
        const bool isLetter = (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
        if (static_cast<signed char>(character) < ' ' ||
            (strict && !isLetter && character != ' ' && character != '_')) {
            break;
        }
        result += character;
    }
    result.resize(8, ' ');
    return strict ? Utils::UpperCase(result) : result;
}

NTv2Code NTv2GridFile::TakeOverview() {
    if (overview_[OverviewRecord::NumOrec].number != RecordsPerHeader) {
        return NTv2Code::InvalidNumOrec;
    }
    if (overview_[OverviewRecord::NumSrec].number != RecordsPerHeader) {
        return NTv2Code::InvalidNumSrec;
    }
    if (!(overview_[OverviewRecord::NumFile].number > 0)) {
        return NTv2Code::InvalidNumFile;
    }
    const std::string unit = NormaliseNTv2Name(overview_[OverviewRecord::GSType].text, true);
    if (unit == "SECONDS ") {
        degreesPerUnit_ = 1. / 3600;
    } else if (unit == "MINUTES ") {
        degreesPerUnit_ = 1. / 60;
    } else if (unit == "DEGREES ") {
        degreesPerUnit_ = 1;
    } else {
        return NTv2Code::InvalidGSType;
    }
    overview_[OverviewRecord::GSType].text = unit;
    return NTv2Code::Ok;
}

NTv2Code NTv2GridFile::TakeHeader(NTv2SubFile &subFile) const {
    const NTv2Header &header = subFile.header;
    const auto degrees = [&](int record) { return header[record].number * degreesPerUnit_; };
    subFile.index = static_cast<int>(subFiles_.size()) - 1;
    subFile.name = NormaliseNTv2Name(header[SubFileRecord::SubName].text, false);
    subFile.parentName = NormaliseNTv2Name(header[SubFileRecord::Parent].text, false);
    subFile.region = {-degrees(SubFileRecord::WLong), degrees(SubFileRecord::SLat), -degrees(SubFileRecord::ELong),
                      degrees(SubFileRecord::NLat)};
    subFile.latitudeSpacing = degrees(SubFileRecord::LatInc);
    subFile.longitudeSpacing = degrees(SubFileRecord::LongInc);

    const auto &[west, south, east, north] = subFile.region;
    const double count = header[SubFileRecord::GSCount].number;
    if (!(count > 0)) {
        return NTv2Code::InvalidGSCount;
    }
    if (!(south < north)) {
        return NTv2Code::LatMinAboveLatMax;
    }
    if (!(west < east)) {
        return NTv2Code::LonMinAboveLonMax;
    }
    if (!(subFile.latitudeSpacing > 0 && subFile.longitudeSpacing > 0)) {
        return NTv2Code::InvalidDelta;
    }
    subFile.rows = CountNodes(north - south, subFile.latitudeSpacing);
    subFile.columns = subFile.fileColumns = CountNodes(east - west, subFile.longitudeSpacing);
    const bool isConsistent =
        subFile.rows > 1 && subFile.columns > 1 && static_cast<double>(subFile.rows) * subFile.columns == count;
    return isConsistent ? NTv2Code::Ok : NTv2Code::InvalidGSCount;
}

NTv2Code NTv2GridFile::ReadBinary(const OpenOptions &options) {
    file_ = std::make_unique<NTv2BinaryFile>(path_);
    if (!file_->IsOpen()) {
        return NTv2Code::CannotOpen;
    }
    HeaderReader reader(*file_);
    NTv2Code code = reader.DetectLayout();
    isSwapped_ = file_->IsSwapped();
    if (code == NTv2Code::Ok) {
        code = reader.Read(NTv2OverviewRecords, overview_) ? TakeOverview() : NTv2Code::IOError;
    }
    const double count = overview_[OverviewRecord::NumFile].number;
    while (code == NTv2Code::Ok && static_cast<double>(subFiles_.size()) < count) {
        NTv2SubFile &subFile = subFiles_.emplace_back();
        code = reader.Read(NTv2SubFileRecords, subFile.header) ? TakeHeader(subFile) : NTv2Code::IOError;
        subFile.firstNode = reader.GetPosition();
        reader.Skip(static_cast<std::int64_t>(subFile.rows) * subFile.columns * NTv2RecordSize);
    }
    if (code == NTv2Code::Ok) {
        code = Link();
    }
    if (code == NTv2Code::Ok && options.region) {
        code = Clip(*options.region);
    }
    if (!options.loadNow) {
        return code;
    }
    for (std::size_t i = 0; code == NTv2Code::Ok && i < subFiles_.size(); ++i) {
        code = subFiles_[i].active ? LoadShifts(subFiles_[i]) : NTv2Code::Ok;
    }
    file_.reset();
    return code;
}

NTv2Code NTv2GridFile::LoadShifts(NTv2SubFile &subFile) const {
    const std::int64_t rowSize = static_cast<std::int64_t>(subFile.fileColumns) * NTv2RecordSize;
    const std::int64_t lastRow = subFile.firstNode + (subFile.rows - 1) * rowSize;
    if (lastRow + static_cast<std::int64_t>(subFile.columns) * NTv2RecordSize > file_->GetSize()) {
        return NTv2Code::IOError; // before memory is taken for nodes that aren't there
    }
    const std::size_t count = static_cast<std::size_t>(subFile.rows) * subFile.columns;
    subFile.shifts.reserve(count);
    subFile.accuracies.reserve(keepOriginals_ ? count : 0);
    std::vector<float> numbers(4 * static_cast<std::size_t>(subFile.columns));
    for (int row = 0; row < subFile.rows; ++row) {
        if (!file_->Read(subFile.firstNode + row * rowSize, std::span(numbers))) {
            return NTv2Code::IOError;
        }
        for (std::size_t i = 0; i < numbers.size(); i += 4) {
            subFile.shifts.push_back({numbers[i], numbers[i + 1]});
            if (keepOriginals_) {
                subFile.accuracies.push_back({numbers[i + 2], numbers[i + 3]});
            }
        }
    }
    return NTv2Code::Ok;
}

NTv2Code NTv2GridFile::ReadText() {
    std::string text;
    if (!Utils::ReadWholeFile(path_, text)) {
        return NTv2Code::CannotOpen;
    }
    LineReader lines(text);
    NTv2Code code = ReadHeader(lines, NTv2OverviewRecords, overview_);
    if (code == NTv2Code::Ok) {
        code = TakeOverview();
    }
    const double files = overview_[OverviewRecord::NumFile].number;
    while (code == NTv2Code::Ok && static_cast<double>(subFiles_.size()) < files) {
        NTv2SubFile &subFile = subFiles_.emplace_back();
        code = ReadHeader(lines, NTv2SubFileRecords, subFile.header);
        if (code == NTv2Code::Ok) {
            code = TakeHeader(subFile);
        }
        const std::size_t count = static_cast<std::size_t>(subFile.rows) * subFile.columns;
        // A node takes "0 0" and a line feed at least.
        if (code == NTv2Code::Ok && count > lines.GetRestSize() / 4 + 1) {
            code = NTv2Code::UnexpectedEof;
        }
        for (std::size_t node = 0; code == NTv2Code::Ok && node < count; ++node) {
            std::string_view line;
            NTv2Shift shift;
            NTv2Shift accuracy;
            code = lines.Next(line) ? ReadNode(line, shift, accuracy) : NTv2Code::UnexpectedEof;
            subFile.shifts.push_back(shift);
            if (keepOriginals_) {
                subFile.accuracies.push_back(accuracy);
            }
        }
    }
    return code == NTv2Code::Ok ? Link() : code;
}

/// Cuts whole cells of the parent grids away, so that the edges of a grid stay on the lines of its parent.
NTv2Code NTv2GridFile::Clip(const NTv2Region &wanted) {
    if (NTv2Equal(wanted.west, wanted.east) || NTv2Equal(wanted.south, wanted.north)) {
        return NTv2Code::Ok;
    }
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
        if (!NTv2Less(wanted.west, east) || !NTv2Less(west, wanted.east) || !NTv2Less(wanted.south, north) ||
            !NTv2Less(south, wanted.north)) {
            deactivate(deactivate, subFile);
            continue;
        }
        const NTv2SubFile &steps = subFile.parent ? *subFile.parent : subFile;
        // Own cells between two grid lines of the parent, times the lines that fit into a surplus.
        const auto cut = [](double surplus, double spacing, double step) {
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
        subFile.firstNode += (static_cast<std::int64_t>(atSouth) * subFile.fileColumns + atEast) * NTv2RecordSize;
        subFile.header[SubFileRecord::WLong].number = -west / degreesPerUnit_;
        subFile.header[SubFileRecord::ELong].number = -east / degreesPerUnit_;
        subFile.header[SubFileRecord::SLat].number = south / degreesPerUnit_;
        subFile.header[SubFileRecord::NLat].number = north / degreesPerUnit_;
        subFile.header[SubFileRecord::GSCount].number = static_cast<double>(subFile.rows) * subFile.columns;
    }
    const auto active = std::ranges::count_if(subFiles_, &NTv2SubFile::active);
    overview_[OverviewRecord::NumFile].number = static_cast<double>(active);
    return active == 0 ? NTv2Code::InvalidExtent : Link();
}

} // namespace Domain::EPSG
