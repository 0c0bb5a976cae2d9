#include "external_data/external_data_reader.h"

#include "external_data/external_data_record.h"
#include "foundation/files/paths.h"
#include "foundation/streams/stream_source.h"
#include "foundation/text/string_utils.h"
#include "graphics/graphics_file_reader.h"
#include "p1/edit/line_count.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace Domain {

namespace {

/// The records that were left out for one reason.
struct Rejections : LineCount {
    /// Returns the condition.
    bool AddIf(bool condition, int line) {
        Add(line, condition);
        return condition;
    }
    void Warn(App::ModuleErrorHandler &messages, const std::string &start) const {
        if (count > 0) {
            messages.AddWarning(start + ", first is record " + std::to_string(firstLine) +
                                ", these records were not imported.");
        }
    }
};

/// The first two records give the direction, which holds from the fourth on. Less than a whole shot is no step.
bool RunsAgainstDirection(const std::vector<ExdatData> &data, double shotPoint) {
    return data.size() > 2 && std::trunc(data[1].SP - data[0].SP) * std::trunc(shotPoint - data.back().SP) < 0;
}

/// The number goes on in columns that aren't imported: a picture is made from a file's first lines, and a later "-0.25"
/// is wider than their "1.2". The texts are views of the line.
bool CutsValue(const ExternalDataFormat &format, std::string_view line, const std::vector<std::string_view> &texts) {
    const std::vector<ExdatField> &fields = format.Fields;
    const std::size_t index = std::ranges::find(fields, ExdatFieldKind::Value, &ExdatField::Kind) - fields.begin();
    if (format.Parms.Delimited || index == fields.size()) {
        return false;
    }
    const auto isFree = [&](std::size_t at) { return at == fields.size() || fields[at].Kind == ExdatFieldKind::None; };
    const auto isDigit = [&](std::size_t at) {
        return at < line.size() && (line[at] == '.' || (line[at] >= '0' && line[at] <= '9'));
    };
    const std::size_t begin = texts[index].data() - line.data();
    const std::size_t end = begin + texts[index].size();
    return (index > 0 && isFree(index - 1) && isDigit(begin) && (isDigit(begin - 1) || line[begin - 1] == '-')) ||
           (isFree(index + 1) && isDigit(end - 1) && isDigit(end));
}

bool ClosesRing(const ExdatData &last, const ExdatData &first) {
    // What is a millimetre in a grid would be some 100 m in degrees.
    constexpr double GridTolerance = 0.001;
    const double distance = std::max(std::abs(last.X - first.X), std::abs(last.Y - first.Y));
    return last.IsGeographic ? distance == 0 : distance < GridTolerance;
}

/// One field of a shapefile's attributes, which need not exist.
class AttributeColumn {
  public:
    AttributeColumn(App::GraphicsFileReader &graphics, const std::string &name) : graphics_(graphics) {
        std::vector<std::string> names;
        graphics.GetAttributeFieldNames(names);
        field_ = static_cast<int>(names.rend() - std::find(names.rbegin(), names.rend(), name)) - 1;
    }

    std::optional<double> Number(int record) const {
        double value = 0;
        return field_ >= 0 && graphics_.ReadAttributeDouble(record, field_, value) ? std::optional(value)
                                                                                   : std::nullopt;
    }
    std::optional<std::string> Text(int record) const {
        std::string value;
        return field_ >= 0 && graphics_.ReadAttributeString(record, field_, value) ? std::optional(value)
                                                                                   : std::nullopt;
    }

  private:
    App::GraphicsFileReader &graphics_;
    int field_ = -1;
};

} // namespace

ExternalDataReader::ExternalDataReader(const ExdatParms &parms) : parms_(parms) { SetDefaultYear(0); }

int ExternalDataReader::SetDefaultYear(int year) {
    defaultYear_ = year == 0 ? App::DateTime::Now().Decode().year : year;
    return defaultYear_;
}

bool ExternalDataReader::Read(std::vector<ExdatData> &data) {
    data.clear();
    ringEnds_.clear();
    Clear();
    if (!Utils::FileExists(parms_.DataFilePath)) {
        AddError(parms_.DataFilePath + ": data file not found");
        return false;
    }
    if (!(IsExdatGraphicsFile(parms_.DataFilePath) ? ReadGraphicsFile(data) : ReadTextFile(data))) {
        data.clear();
        return false;
    }
    if (parms_.Type == ExdatType::Points) {
        EndRing(data);
    }
    return true;
}

std::vector<std::vector<ExdatData>> ExternalDataReader::Rings(const std::vector<ExdatData> &data) const {
    std::vector<std::vector<ExdatData>> rings;
    std::size_t start = 0;
    for (const std::size_t end : ringEnds_) {
        if (end <= data.size()) {
            rings.emplace_back(data.data() + start, data.data() + end);
        }
        start = end;
    }
    return rings;
}

void ExternalDataReader::EndRing(std::vector<ExdatData> &data) {
    const std::size_t start = ringEnds_.empty() ? 0 : ringEnds_.back();
    if (data.size() > start + 1 && ClosesRing(data.back(), data[start])) {
        data.pop_back();
    }
    if (data.size() > start) {
        ringEnds_.push_back(data.size());
    }
}

bool ExternalDataReader::ReadTextFile(std::vector<ExdatData> &data) {
    const auto source = App::CreateStreamSource(parms_.DataFilePath);
    if (!source || !source->IsOpen()) {
        AddError(parms_.DataFilePath + ": unable to open file.");
        return false;
    }
    source->SetStripBOM();
    source->SetHasLineBreaks();
    ExternalDataFormat format(parms_);
    if (format.HasErrors()) {
        Merge(format, false);
        return false;
    }
    spBased_ = format.HasShotPoint;

    Rejections fieldCounts, times, shotPoints, unreadable;
    LineCount cutValues;
    std::string_view line;
    for (int number = 1; source->ReadLineView(line); ++number) {
        const std::vector<std::string_view> texts = format.SplitRecord(line);
        if (number < parms_.StartRecord || fieldCounts.AddIf(texts.size() < format.Fields.size(), number)) {
            continue;
        }
        const ExdatRecord record = ReadExdatRecord(format, texts, defaultYear_);
        if (unreadable.AddIf(record.isUnreadable, number)) {
            continue;
        }
        const App::DateTime time = record.data.Time;
        const bool isLater = !time.IsNone() && (data.empty() || time > data.back().Time);
        const bool badTime = times.AddIf(record.hasTime && !isLater, number);
        const bool badShot =
            shotPoints.AddIf(record.hasShotPoint && RunsAgainstDirection(data, record.data.SP), number);
        if (!badTime && !badShot) {
            data.push_back(record.data);
            cutValues.Add(number, CutsValue(format, line, texts));
        }
    }
    if (source->Failed()) {
        AddError(source->ErrorText());
        return false;
    }

    fieldCounts.Warn(*this, "Wrong number of fields found " + Utils::FormatCount(fieldCounts.count, "time"));
    times.Warn(*this, Utils::FormatCount(times.count, "time exception") + " found");
    shotPoints.Warn(*this, Utils::FormatCount(shotPoints.count, "shot increment exception") + " found");
    unreadable.Warn(*this, Utils::FormatCount(unreadable.count, "unreadable record") + " found");
    if (cutValues.count > 0) {
        AddWarning(cutValues.Text("Values that lose their sign or digits, being wider than their field") +
                   " Widen the field in the format.");
    }
    if (data.empty()) {
        AddWarning(parms_.DataFilePath + ": no data found in file.");
    }
    return true;
}

bool ExternalDataReader::ReadGraphicsFile(std::vector<ExdatData> &data) {
    if (!parms_.IsCoordinateType()) {
        return true;
    }
    const auto graphics = App::CreateGraphicsFileReader(parms_.DataFilePath);
    const bool loaded = graphics->Load();
    if (graphics->HasErrorsOrWarnings()) {
        Merge(*graphics, false);
    }
    if (!loaded) {
        if (!HasErrors()) {
            AddError(parms_.DataFilePath + ": unable to open file.");
        }
        return false;
    }
    if (parms_.Type == ExdatType::Lines) {
        ReadGraphicsLines(*graphics, data);
    } else {
        ReadGraphicsPoints(*graphics, data);
    }
    return true;
}

void ExternalDataReader::ReadGraphicsLines(App::GraphicsFileReader &graphics, std::vector<ExdatData> &data) const {
    graphics.MergePolyLinesIntoLines();
    const AttributeColumn names(graphics, parms_.SHPDBLineNameField);
    const AttributeColumn firstShots(graphics, parms_.SHPDBFSPField);
    const AttributeColumn lastShots(graphics, parms_.SHPDBLSPField);
    for (int index = 0; index < std::ssize(graphics.Lines); ++index) {
        std::vector<App::GR_Point> &vertices = graphics.Lines[index].Vertices;
        if (vertices.empty()) {
            continue;
        }
        if (parms_.PolylineEndpointsOnly) {
            vertices = {vertices.front(), vertices.back()};
        }
        std::optional<double> firstShot = firstShots.Number(index);
        std::optional<double> lastShot = lastShots.Number(index);
        if (firstShot && lastShot && *firstShot > *lastShot) {
            std::swap(firstShot, lastShot);
            std::ranges::reverse(vertices);
        }
        const std::string name = names.Text(index).value_or(std::to_string(index + 1));
        const std::size_t first = data.size();
        for (const App::GR_Point &vertex : vertices) {
            data.push_back({.LineName = name, .X = vertex.X, .Y = vertex.Y});
        }
        data[first].SP = firstShot.value_or(0);
        if (parms_.PolylineEndpointsOnly) {
            data.back().SP = lastShot.value_or(0);
        }
    }
}

void ExternalDataReader::ReadGraphicsPoints(App::GraphicsFileReader &graphics, std::vector<ExdatData> &data) {
    const AttributeColumn shotPoints(graphics, parms_.SHPDBSPField);
    int record = 0;
    const auto addRing = [&](const std::vector<App::GR_Point> &points) {
        for (const App::GR_Point &point : points) {
            data.push_back({.SP = shotPoints.Number(record++).value_or(0), .X = point.X, .Y = point.Y});
        }
        EndRing(data);
    };
    addRing(graphics.Points);
    for (const App::GR_Polygon &polygon : graphics.Polygons) {
        addRing(polygon.Vertices);
    }
}

} // namespace Domain
