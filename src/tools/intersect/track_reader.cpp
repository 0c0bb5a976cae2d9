/*
 * Reads the positions of one file and groups them into lines. There is one reader for P1 files,
 * which goes from shot to shot, and one for SPS files, which takes the values from fixed columns;
 * OpenTrackReader chooses by the data format. Both deliver their points through
 * TrackReader::AddPoint. The caller repeats ReadPoints until it returns false and then takes the
 * lines, the header and the texts.
 */
#include "tools/intersect/track_reader.h"

#include "foundation/streams/stream_source.h"
#include "p1/columns.h"
#include "p1/field.h"
#include "p1/reader/p1_reader.h"

#include <algorithm>

namespace Domain {

namespace {

// An empty or unknown size gives 0 instead of a division by zero.
double Share(std::int64_t position, std::int64_t size) {
    return size > 0 ? std::clamp(static_cast<double>(position) / static_cast<double>(size), 0.0, 1.0) : 0;
}

/// The track of one kind of node: of each shot its first such record.
class P1TrackReader final : public TrackReader {
  public:
    P1TrackReader(std::unique_ptr<IP1Reader> reader, NodeType node) : reader_(std::move(reader)), node_(node) {}

    bool ReadNextPoints() override {
        // The first call has to start the reader, later ones go on from there.
        const P1ShotPtr shot = begun_ ? reader_->GetNextShot() : reader_->GetFirstShot();
        begun_ = true;
        if (!shot) {
            return false;
        }
        const auto &records = shot->GetRecords();
        const auto record = std::ranges::find(records, node_, &P1Record::nodeType);
        // A shot without such a record, or whose record has no grid position, adds no point, but
        // the reading goes on.
        if (record != records.end() && record->HasGrid()) {
            AddPoint(record->GetLineName(), record->GetLineName(),
                     {record->sp, ' ', record->easting, record->northing});
        }
        return true;
    }
    App::IInputFile &Input() const override { return *reader_; }
    std::string SkippedText() const override { return reader_->GetSkippedLinesText(); }
    std::vector<P1HeaderRecord> Header() const override { return reader_->GetHeaderRecords(); }
    double Progress() const override { return Share(reader_->GetCurrentPosition(), reader_->GetFileSize()); }

  private:
    std::unique_ptr<IP1Reader> reader_;
    const NodeType node_;
    bool begun_ = false;
};

/// All source or receiver points.
class SpsTrackReader final : public TrackReader {
  public:
    // `shownName_` takes its end from `lineName_`, which therefore must stay declared before it.
    SpsTrackReader(std::unique_ptr<App::IStreamSource> source, bool isVersion21, bool includeType)
        : source_(std::move(source)), isVersion21_(isVersion21), lineName_{2, isVersion21 ? std::size_t{11} : 17},
          shownName_{includeType ? std::size_t{2} : 3, lineName_.last} {}

    bool ReadNextPoints() override {
        // Limits the work of one call, so that the process can show progress and stop between
        // calls.
        constexpr int LinesAtOnce = 1000;
        std::string_view line;
        for (int i = 0; i < LinesAtOnce; ++i) {
            if (!source_->ReadLineView(line)) {
                return false;
            }
            if (line.starts_with('S') || line.starts_with('R')) {
                ReadPoint(line);
            } else if (line.starts_with('H')) {
                header_.push_back({.text = std::string(line)});
            }
        }
        return true;
    }
    App::IInputFile &Input() const override { return *source_; }
    std::vector<P1HeaderRecord> Header() const override { return header_; }
    std::string SkippedText() const override {
        return skippedLines_ == 0 ? std::string()
                                  : std::to_string(skippedLines_) +
                                        " lines without coordinates or point number were left out, the first is line " +
                                        std::to_string(firstSkippedLine_) + ".";
    }
    double Progress() const override { return Share(source_->Position(), source_->Size()); }

  private:
    void ReadPoint(std::string_view line) {
        i_point_struct point;
        const auto isNumber = [&](const Columns &columns, double &value) {
            return ReadField(columns.Of(line), value) == FieldKind::Number;
        };
        if (!isNumber({47, 55}, point.x) || !isNumber({56, 65}, point.y) ||
            !isNumber(isVersion21_ ? Columns{12, 21} : Columns{18, 25}, point.sp)) {
            // Keeps the number of the first line left out; later ones only raise the count.
            firstSkippedLine_ = skippedLines_++ == 0 ? source_->LinesRead() : firstSkippedLine_;
            return;
        }
        // The index counts from 0, unlike the columns. It is within the line, because the
        // coordinates read above are further to the right.
        point.ndx = line[isVersion21_ ? 23 : 25];
        // Points are grouped by the full name, with the type column. Two lines that differ only
        // there stay apart, even when both are shown under the same name.
        AddPoint(lineName_.Of(line), shownName_.Of(line), point);
    }

    std::unique_ptr<App::IStreamSource> source_;
    const bool isVersion21_;
    const Columns lineName_;
    const Columns shownName_; ///< without the first column, where some systems put a type
    std::vector<P1HeaderRecord> header_;
    int skippedLines_ = 0;
    int firstSkippedLine_ = 0;
};

} // namespace

bool TrackReader::ReadPoints() {
    // Once the points are at their end, ReadNextPoints isn't called again. Further calls only go
    // on with VerifyMore, and false is returned when that has nothing left either.
    hasAllPoints_ = hasAllPoints_ || !ReadNextPoints();
    return !hasAllPoints_ || Input().VerifyMore();
}

void TrackReader::AddPoint(std::string_view lineName, std::string_view shownName, const i_point_struct &point) {
    // Compares only with the name of the previous point: points of A, B and again A make three
    // lines. The test for no lines is needed because a first point with a blank name would
    // otherwise equal the initial name.
    if (lines_.empty() || lineName_ != lineName) {
        lineName_ = lineName;
        lines_.emplace_back().name = shownName;
    }
    lines_.back().points.push_back(point);
}

std::unique_ptr<TrackReader> OpenTrackReader(const IntersectProcessParms &parms, const P1FileDetails &file,
                                             std::string &reason) {
    if (IsSPSFormat(file.dataFormat)) {
        auto source = App::CreateStreamSource(file.GetFullPathName());
        if (!source || !source->IsOpen()) {
            // Both ways to fail must fill in the reason, which IntersectProcess::OpenFile puts
            // into its message.
            reason = source ? source->ErrorText() : "No file given";
            return nullptr;
        }
        return std::make_unique<SpsTrackReader>(std::move(source), file.dataFormat == DataFormat::SPS21,
                                                parms.intersect.intersect_include_sps_type);
    }
    auto reader = OpenP1Reader(parms.reader, file.GetFullPathName(), &reason);
    return reader ? std::make_unique<P1TrackReader>(std::move(reader),
                                                    static_cast<NodeType>(parms.intersect.intersect_rec_type))
                  : nullptr;
}

} // namespace Domain
