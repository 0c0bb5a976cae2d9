/*
 * Writes collected positions as shapefiles, each with an attribute table and a projection file.
 * The common base opens and closes the file, passes on its first error and turns a position into a
 * vertex with the depth as Z and the SP as measure. The point writer picks positions from the
 * portions it gets in `WritePoints`, the polyline writer cuts whole tracks into lines in
 * `WriteTrack`. Both write a shape and then its attribute record, and have to keep the two in
 * step, since a reader matches them by their order.
 */
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "graphics/shapefiles/prj_writer.h"
#include "graphics/shapefiles/shape_file_writer.h"
#include "p1/p1_record.h"
#include "tools/postplot/map_geodesy.h"
#include "tools/postplot/postplot_track_writer.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace Domain {

namespace {

using namespace App::Shapefiles;

// Shapefile readers take a measure below -1e38 as "no data", so a vertex with this value shows no
// SP.
constexpr double NoMeasure = -1e40;

// The SP is saturated first, so that a huge one can't leave the range of an int.
bool IsOnInterval(int interval, const TrackShot &shot) {
    return Utils::IsOnShotInterval(interval, true, shot.counter, Utils::SaturatedToInt(shot.sp));
}

/// Whether the point or vertex of this number has its SP as its measure.
bool IsLabelled(int interval, std::size_t number) {
    // The number stands for both the counter and the SP, so labels are spaced by what has been
    // written, not by the shots of the survey.
    return Utils::IsOnShotInterval(interval, true, static_cast<int>(number), static_cast<int>(number));
}

// Second 3725 gives "01:02:05": 3725 / 3600 is 1, 62 % 60 is 2, 3725 % 60 is 5. Each part adds a
// colon, and the last one is removed. A negative second means no time and leaves the text empty.
void SetTimeText(std::string &text, int second) {
    text.clear();
    if (second >= 0) {
        for (const int part : {second / 3600, second / 60 % 60, second % 60}) {
            text += {static_cast<char>('0' + part / 10), static_cast<char>('0' + part % 10), ':'};
        }
        text.pop_back();
    }
}

// The record is only borrowed for its formatting of angles. A NaN latitude leaves both texts as
// they were.
void SetAngleTexts(const TrackPoint &point, std::string &latitude, std::string &longitude) {
    if (!std::isnan(point.latitude)) {
        P1Record record;
        record.latitude = point.latitude;
        record.longitude = point.longitude;
        latitude = record.GetLatitudeText();
        longitude = record.GetLongitudeText();
    }
}

class PostplotShapefileWriter : public PostplotTrackWriter {
  protected:
    PostplotShapefileWriter(const TrackOutput &output, ShapeKind kind)
        : PostplotTrackWriter("Shapefile", output), kind_(kind) {}

    bool Open() override {
        file_.emplace(GetOutputPath(), kind_, ShapeDimension::XYZM);
        const bool isLeg = kind_ == ShapeKind::Polyline;
        file_->CreateAttributeTable(isLeg ? AttributeLayout::LineLeg : AttributeLayout::P1Point, isLeg);
        file_->WriteProjectionFile(MakeProjectionText(parms_.geodesy->summary, parms_.geodesy->datumShift));
        if (file_->HasErrors()) {
            AddError("Unable to create shapefiles. " + file_->GetErrors().front());
        }
        return !HasErrors();
    }

    // The files go to the group, which puts them in place later. Closing can fail too, so the
    // error is taken after it.
    void Close() override {
        file_->Close(group_);
        TakeError();
    }

    // Called after each portion, so it adds an error only if the writer has none yet; otherwise
    // the same one would pile up.
    void TakeError() {
        if (file_->HasErrors() && !HasErrors()) {
            AddError(file_->GetErrors().front());
        }
    }

    // A vertex needs a number for Z, so an unknown depth becomes 0. In the point's attribute
    // record it stays empty instead.
    shPoint_struct VertexOf(const TrackPoint &point, bool isLabelled) const {
        return {point.easting, point.northing, std::isnan(point.depth) ? 0 : point.depth,
                isLabelled ? tracks_.ShotOf(point).sp : NoMeasure};
    }

    std::optional<ShapeFileWriter> file_;
    std::size_t count_ = 0; ///< of the shapes written

  private:
    const ShapeKind kind_;
};

// Writes the positions on the SP interval, and the very last one in any case. `pending_` carries a
// skipped position from one portion to the next as a copy, because the span is not kept after the
// call. A written position clears it, so only a skipped one at the end is left for `Close`.
class PostplotShapefilePointWriter final : public PostplotShapefileWriter {
  public:
    explicit PostplotShapefilePointWriter(const TrackOutput &output)
        : PostplotShapefileWriter(output, ShapeKind::Point) {}

    void WritePoints(std::span<const TrackPoint> points) override {
        hasPoints = hasPoints || !points.empty();
        for (const TrackPoint &point : points) {
            if (IsOnInterval(parms_.postplot.ShapefilePointSPInterval, tracks_.ShotOf(point))) {
                WritePoint(point);
                pending_.reset();
            } else {
                pending_ = point;
            }
        }
        TakeError();
    }

  private:
    // The pending position must be written while the file is still open. Its shot and node are
    // looked up in the tracks, so these must still be there as well.
    void Close() override {
        if (pending_) {
            WritePoint(*pending_);
        }
        PostplotShapefileWriter::Close();
    }

    void WritePoint(const TrackPoint &point) {
        const TrackShot &shot = tracks_.ShotOf(point);
        const P1Node &node = tracks_.NodeOf(point);
        const bool isSource = node.Is(NodeType::Source) || node.Is(NodeType::FiringSource);
        const bool isCMP = node.Is(NodeType::CMP);
        row_.record = node.GetTypeLetter();
        row_.lineName = *shot.lineName;
        row_.vesselId = point.vesselNumber;
        // Source 2 gives the IDs 2 and 0, a CMP of firing source 1 on streamer 3 gives 1 and 3,
        // and another node with ID 7 gives 0 and 7.
        row_.sourceId = isSource ? point.idNumber : isCMP ? shot.firingSource : 0;
        row_.otherId = isSource ? 0 : isCMP ? node.GetStreamerNumber() : point.idNumber;
        row_.sp = shot.sp;
        row_.easting = point.easting;
        row_.northing = point.northing;
        row_.waterDepth = std::isnan(point.depth) ? std::nullopt : std::optional(point.depth);
        row_.dayOfYear = point.day < 0 ? std::nullopt : std::optional(point.day);
        SetTimeText(row_.time, point.second);
        // The first point has number 0. The label interval affects only the measure; the record
        // has the SP of each point.
        file_->WritePoint(VertexOf(point, IsLabelled(parms_.postplot.ShapefilePointLabelInterval, count_++)));
        file_->WritePointRecord(row_);
    }

    std::optional<TrackPoint> pending_; ///< the latest position, when it was skipped: the file ends with it
    // Reused for each point, so `WritePoint` has to set every field anew. One that is set only on
    // a condition would keep the value of the point before.
    DBRecordP1Point row_;
};

class PostplotShapefilePolylineWriter final : public PostplotShapefileWriter {
  public:
    explicit PostplotShapefilePolylineWriter(const TrackOutput &output)
        : PostplotShapefileWriter(output, ShapeKind::Polyline) {}

    void WriteTrack(std::span<const TrackPoint> track) override {
        hasPoints = true;
        while (!track.empty()) {
            // The first position matches its own line name, so `end` is always beyond it: the loop
            // advances, and `std::prev(end)` is valid. Positions on lines A, A, B give two
            // polylines and two legs.
            const auto end = std::ranges::find_if(track, [&](const TrackPoint &point) {
                return tracks_.ShotOf(point).lineName != tracks_.ShotOf(track.front()).lineName;
            });
            WritePolyline({track.begin(), end});
            WriteLeg(track.front(), *std::prev(end));
            track = {end, track.end()};
        }
        TakeError();
    }

  private:
    void WritePolyline(std::span<const TrackPoint> line) {
        const PostPlotParms &options = parms_.postplot;
        shPolyline_struct polyline;
        for (const TrackPoint &point : line) {
            // The first position is taken whatever its SP. The vertex number is the count so far,
            // so labels start anew with each polyline.
            if (polyline.points.empty() || IsOnInterval(options.ShapefilePolylineSPInterval, tracks_.ShotOf(point))) {
                polyline.points.push_back(
                    VertexOf(point, IsLabelled(options.ShapefilePolylineLabelInterval, polyline.points.size())));
            } else if (&point == &line.back()) {
                // The last position ends the line even off the interval, and then always has its
                // SP as measure. Comparing addresses finds the last element itself, not an equal
                // position before it.
                polyline.points.push_back(VertexOf(point, true));
            }
        }
        file_->WritePolyline(polyline);
    }

    // The ends come from the track itself and agree with the ends of the polyline, which keeps
    // both. Legs are numbered from 0 through the whole file, over nodes and lines.
    void WriteLeg(const TrackPoint &first, const TrackPoint &last) {
        DBRecordPolylineLeg leg;
        leg.record = tracks_.NodeOf(first).GetTypeLetter();
        leg.lineName = *tracks_.ShotOf(first).lineName;
        leg.leg = static_cast<int>(count_++);
        leg.firstSP = tracks_.ShotOf(first).sp;
        SetAngleTexts(first, leg.solLatitude, leg.solLongitude);
        leg.solEasting = first.easting;
        leg.solNorthing = first.northing;
        leg.lastSP = tracks_.ShotOf(last).sp;
        SetAngleTexts(last, leg.eolLatitude, leg.eolLongitude);
        leg.eolEasting = last.easting;
        leg.eolNorthing = last.northing;
        file_->WriteLegRecord(leg);
    }
};

} // namespace

std::unique_ptr<PostplotTrackWriter> MakeShapefilePointWriter(const TrackOutput &output) {
    return std::make_unique<PostplotShapefilePointWriter>(output);
}

std::unique_ptr<PostplotTrackWriter> MakeShapefilePolylineWriter(const TrackOutput &output) {
    return std::make_unique<PostplotShapefilePolylineWriter>(output);
}

} // namespace Domain
